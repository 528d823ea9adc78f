import {
  CACHE_GESTE,
  ENTREE_GESTE,
  type Geste,
} from '../../commun/regles/application/remises-travailleur';
import type { EvenementPush, EvenementTouche, Fenetre, Portee } from './portee';

const NOM = 'Wonsara';
const ICONE = 'icons/icon-192.png';
const BOUTONS_MAX = 2;
const TITRE_BOUTON_MAX = 30;

/** Ce que le serveur envoie ; tout peut manquer. */
interface ContenuPush {
  title?: string;
  body?: string;
  icon?: string;
  badge?: string;
  image?: string;
  /** Adresse qu'ouvre la notification. */
  url?: string;
  tag?: string;
  /** `actions` : une liste de boutons, en JSON. */
  data?: { actions?: string };
}

interface Bouton {
  action: string;
  title: string;
  url: string;
}

/** Ce qu'une notification montrée garde pour le moment où on la touche. */
interface DonneesNotification {
  url: string;
  payload: ContenuPush;
  /** L'adresse de chaque bouton. */
  actions: Record<string, string>;
}

/** `actions` et `image` manquent aux types du navigateur. */
interface OptionsNotification extends NotificationOptions {
  image?: string;
  actions?: { action: string; title: string }[];
}

/** L'adresse complète, si elle est de l'application ; vide sinon. */
export function adresseIci(portee: Portee, adresse: unknown): string {
  if (typeof adresse !== 'string' || !adresse) return '';
  try {
    const { origin, href } = new URL(adresse, portee.location.href);
    return origin === portee.location.origin ? href : '';
  } catch {
    return '';
  }
}

export function recevoirPush(portee: Portee, e: EvenementPush): void {
  e.stopImmediatePropagation();
  e.waitUntil(montrer(portee, lireContenu(e.data)));
}

function lireContenu(recu: EvenementPush['data']): ContenuPush {
  try {
    const lu = recu?.json();
    if (lu && typeof lu === 'object') return lu;
  } catch {
    // Un texte seul : il tient lieu de message.
  }
  return { title: NOM, body: recu?.text() ?? '' };
}

async function montrer(portee: Portee, contenu: ContenuPush): Promise<void> {
  const { title, image, tag } = contenu;
  const icon = contenu.icon || ICONE;
  const boutons = lireBoutons(portee, contenu);
  const actions = Object.fromEntries(boutons.map((b) => [b.action, b.url]));
  const data: DonneesNotification = { url: contenu.url || './', payload: contenu, actions };
  const options: OptionsNotification = {
    body: contenu.body || '',
    icon,
    badge: contenu.badge || icon,
    data,
  };
  if (tag) options.tag = tag;
  if (image) options.image = image;
  const place = portee.Notification?.maxActions ?? 0;
  if (place > 0 && boutons.length) {
    options.actions = boutons
      .slice(0, place)
      .map((b) => ({ action: b.action, title: b.title.slice(0, TITRE_BOUTON_MAX) }));
  }
  await portee.registration.showNotification(title || NOM, options);
  for (const fenetre of await fenetres(portee)) {
    fenetre.postMessage({ type: 'PUSH', data: contenu });
  }
}

function lireBoutons(portee: Portee, { data }: ContenuPush): Bouton[] {
  let lus: unknown;
  try {
    lus = JSON.parse(data?.actions ?? '[]');
  } catch {
    return [];
  }
  if (!Array.isArray(lus)) return [];
  return (lus as (Partial<Bouton> | null)[])
    .map((b) => ({ action: b?.action, title: b?.title, url: adresseIci(portee, b?.url) }))
    .filter(
      (b): b is Bouton =>
        typeof b.action === 'string' && typeof b.title === 'string' && b.url !== '',
    )
    .slice(0, BOUTONS_MAX);
}

export function toucherNotification(portee: Portee, e: EvenementTouche): void {
  e.stopImmediatePropagation();
  e.notification.close();
  const { url, actions } = (e.notification.data ?? {}) as Partial<DonneesNotification>;
  const duBouton = e.action ? actions?.[e.action] : undefined;
  const adresse = duBouton ?? (adresseIci(portee, url) || adresseIci(portee, './'));
  const ouvrir = async () => {
    if (duBouton) await noterGeste(portee, { action: e.action, url: duBouton, t: Date.now() });
    await montrerApplication(portee, adresse);
  };
  e.waitUntil(ouvrir());
}

/** La preuve, pour l'application, que le choix vient du bouton et non d'un lien vers la même adresse. */
async function noterGeste({ caches }: Portee, geste: Geste): Promise<void> {
  try {
    const cache = await caches.open(CACHE_GESTE);
    await cache.put(ENTREE_GESTE, Response.json(geste));
  } catch {
    // Sans cette trace, l'application demandera de confirmer.
  }
}

async function montrerApplication(portee: Portee, adresse: string): Promise<void> {
  const fenetre = (await fenetres(portee)).find((f) => 'focus' in f);
  if (!fenetre) {
    await portee.clients.openWindow(adresse);
    return;
  }
  // Une fenêtre que ce travailleur ne sert pas encore refuse d'être menée ailleurs.
  const menee = await fenetre.navigate?.(adresse).catch(() => null);
  await (menee ?? fenetre).focus?.();
}

const fenetres = ({ clients }: Portee): Promise<readonly Fenetre[]> =>
  clients.matchAll({ type: 'window', includeUncontrolled: true });
