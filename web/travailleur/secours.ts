import type { EvenementRequete, Portee } from './portee';

const CACHE_SECOURS = 'wonsara-secours';
const PAGE_SECOURS = 'hors-ligne.html';
const SANS_RESEAU = 504;

type EcouteurRequetes = (e: EvenementRequete) => void;

export async function garderPageDeSecours({ caches, location }: Portee): Promise<void> {
  const cache = await caches.open(CACHE_SECOURS);
  await cache.add(new Request(new URL(PAGE_SECOURS, location.href), { cache: 'reload' }));
}

/** La page hors ligne ; sans elle, ce que le cadriciel a obtenu, réponse ou échec. */
export async function pageDeSecours(
  { caches }: Portee,
  obtenu: Promise<Response>,
): Promise<Response> {
  const page = await caches
    .open(CACHE_SECOURS)
    .then((cache) => cache.match(PAGE_SECOURS))
    .catch(() => undefined);
  return page ?? obtenu;
}

/** L'écouteur du cadriciel, avec la page hors ligne pour toute page qu'il ne peut pas ouvrir. */
export function avecSecours(portee: Portee, ecouteur: EcouteurRequetes): EcouteurRequetes {
  return (e) => {
    if (e.request.mode !== 'navigate') {
      ecouteur(e);
      return;
    }
    const repondre = e.respondWith.bind(e);
    let reponse: Response | Promise<Response> | undefined;
    e.respondWith = (donnee) => {
      reponse = donnee;
    };
    ecouteur(e);
    // Quand ses caches sont perdus, le cadriciel se tait et laisse le réseau répondre.
    const obtenu = Promise.resolve(reponse ?? portee.fetch(e.request));
    const bonne = obtenu.then(({ status }) => status !== SANS_RESEAU).catch(() => false);
    repondre(bonne.then((ouverte) => (ouverte ? obtenu : pageDeSecours(portee, obtenu))));
  };
}
