import type { Evenements, Fenetre, Portee } from '../portee';
import { installerTravailleur } from '../travailleur';

const SITE = 'https://wonsara.example';

/** Les caches en mémoire ; une entrée est rangée sous son chemin. */
class FauxCaches {
  readonly contenu = new Map<string, Map<string, Response>>();
  /** Tout accès échoue, comme sur un appareil plein. */
  refuses = false;

  open(nom: string) {
    if (this.refuses) return Promise.reject(new Error('QuotaExceededError'));
    const cache = this.contenu.get(nom) ?? new Map<string, Response>();
    this.contenu.set(nom, cache);
    const cle = (r: string | Request) => new URL(typeof r === 'string' ? r : r.url, SITE).pathname;
    return Promise.resolve({
      match: (r: string) => Promise.resolve(cache.get(cle(r))?.clone()),
      put: (r: string, reponse: Response) => Promise.resolve(cache.set(cle(r), reponse)),
      add: (r: Request) => Promise.resolve(cache.set(cle(r), new Response('page hors ligne'))),
      delete: (r: string) => Promise.resolve(cache.delete(cle(r))),
    });
  }
  keys = () => Promise.resolve([...this.contenu.keys()]);
  delete = (nom: string) => Promise.resolve(this.contenu.delete(nom));
}

/** Le navigateur vu du travailleur, et le cadriciel qu'il charge. */
export class FaussePortee {
  readonly location = { href: `${SITE}/sw.js`, origin: SITE };
  readonly caches = new FauxCaches();
  readonly montrees: { titre: string; options: Record<string, unknown> }[] = [];
  readonly registration = {
    showNotification: (titre: string, options: object) =>
      Promise.resolve(this.montrees.push({ titre, options: { ...options } })),
  };
  Notification = { maxActions: 2 };
  fenetres: Fenetre[] = [];
  readonly ouvertes: string[] = [];
  readonly clients = {
    matchAll: () => Promise.resolve(this.fenetres),
    openWindow: (adresse: string) => Promise.resolve(this.ouvertes.push(adresse)),
  };
  /** Ce que répond le réseau à une requête que le cadriciel lui laisse. */
  fetch: (r: Request) => Promise<Response> = () => Promise.reject(new TypeError('réseau'));
  /** Ce que répond le cadriciel ; rien : il se tait. */
  cadriciel: () => Promise<Response> | undefined = () => undefined;
  readonly vuesDuCadriciel: string[] = [];

  private readonly ecouteurs: [string, (e: never) => void][] = [];

  addEventListener(nom: string, ecouteur: (e: never) => void): void {
    this.ecouteurs.push([nom, ecouteur]);
  }

  importScripts(): void {
    (this as unknown as Portee).addEventListener('fetch', (e) => {
      this.vuesDuCadriciel.push(e.request.url);
      const reponse = this.cadriciel();
      if (reponse) e.respondWith(reponse);
    });
  }

  constructor() {
    installerTravailleur(this as unknown as Portee);
  }

  /** Envoie un événement et attend que le travailleur en ait fini ; rend sa réponse. */
  async envoyer<N extends keyof Evenements>(
    nom: N,
    champs: Partial<Record<keyof Evenements[N], unknown>> = {},
  ): Promise<Response | undefined> {
    const travaux: unknown[] = [];
    let reponse: Response | Promise<Response> | undefined;
    let arrete = false;
    const evenement = {
      ...champs,
      waitUntil: (travail: unknown) => travaux.push(travail),
      respondWith: (r: Response | Promise<Response>) => (reponse = r),
      stopImmediatePropagation: () => (arrete = true),
    };
    for (const [ecoute, ecouteur] of this.ecouteurs) {
      if (ecoute === nom && !arrete) ecouteur(evenement as never);
    }
    await Promise.all(travaux);
    return reponse;
  }
}
