// Le banc d'essai du serveur : une base en mémoire, deux petits groupes, et de quoi parler comme l'application.
// Les essais d'une fonction serveur s'en servent : `const banc = await ouvrirBanc()`.
import type { Champs } from '../commun/regles/documents.ts';
import { creerApplication, type Options, type Serveur } from './application.ts';
import { hacherSansProteger } from './comptes.ts';
import { HorlogeReglable } from './horloge.ts';
import { Magasin } from './magasin.ts';
import { DEMO, semer, type CompteDemo, type NomDemo } from './semence/index.ts';

export const MDP_ESSAI = 'baobab 2026';
/** Un pixel. */
export const IMAGE_ESSAI =
  'data:image/webp;base64,UklGRhoAAABXRUJQVlA4TA0AAAAvAAAAEAcQERGIiP4HAA==';
const DEPART = '2026-03-10T10:00:00Z';

export interface Reponse {
  statut: number;
  corps: Champs;
}

export interface Evenement {
  nom: string;
  data: Champs;
}

export interface Banc {
  serveur: Serveur;
  horloge: HorlogeReglable;
  comptes: Record<NomDemo, CompteDemo>;
  /** Un jeton neuf, sans passer par la page de connexion. */
  jeton(qui: NomDemo): Promise<string>;
  /** `qui` : un compte de démonstration, un jeton, ou rien. */
  demander(qui: string | null, chemin: string, corps?: Champs): Promise<Reponse>;
  flux(qui: string): Promise<FluxLu>;
}

export async function ouvrirBanc(options: Partial<Options> = {}): Promise<Banc> {
  hacherSansProteger();
  const horloge = new HorlogeReglable(DEPART);
  const magasin = new Magasin(':memory:', horloge);
  const serveur = creerApplication({ magasin, horloge, ...options });
  const { comptes: portes } = serveur;
  const graine = { magasin, horloge, comptes: portes, mdp: MDP_ESSAI, taille: 12, mois: 4 };
  const comptes = await semer(graine);
  const jetons = new Map<string, string>();

  const jeton = async (qui: NomDemo) => (await portes.ouvrir(DEMO[qui])).jeton;
  const jetonDe = async (qui: string) => {
    if (!(qui in DEMO)) return qui;
    const garde = jetons.get(qui) ?? (await jeton(qui as NomDemo));
    jetons.set(qui, garde);
    return garde;
  };

  return {
    serveur,
    horloge,
    comptes,
    jeton,
    async demander(qui, chemin, corps) {
      const headers = new Headers({ 'Content-Type': 'application/json' });
      if (qui) headers.set('Authorization', `Bearer ${await jetonDe(qui)}`);
      const reponse = await serveur.app.request(chemin, {
        headers,
        ...(corps ? { method: 'POST', body: JSON.stringify(corps) } : {}),
      });
      return { statut: reponse.status, corps: (await reponse.json()) as Champs };
    },
    async flux(qui) {
      const { body } = await serveur.app.request(`/api/flux?jeton=${await jetonDe(qui)}`);
      if (!body) throw new Error('flux sans corps');
      return new FluxLu(body);
    },
  };
}

/** Lit un flux d'événements un par un. */
export class FluxLu {
  readonly #lecteur: ReadableStreamDefaultReader<Uint8Array>;
  readonly #decodeur = new TextDecoder();
  #reste = '';

  constructor(corps: ReadableStream<Uint8Array>) {
    this.#lecteur = corps.getReader();
  }

  /** Le prochain événement, `null` quand le serveur a fermé le flux. */
  async suivant(): Promise<Evenement | null> {
    while (!this.#reste.includes('\n\n')) {
      const { value, done } = await this.#lecteur.read();
      if (done) return null;
      this.#reste += this.#decodeur.decode(value, { stream: true });
    }
    const fin = this.#reste.indexOf('\n\n');
    const [nom = '', data = ''] = this.#reste.slice(0, fin).split('\n');
    this.#reste = this.#reste.slice(fin + 2);
    return {
      nom: nom.replace('event: ', ''),
      data: JSON.parse(data.replace('data: ', '')) as Champs,
    };
  }

  fermer(): Promise<void> {
    return this.#lecteur.cancel();
  }
}
