import { recevoirPush, toucherNotification } from './notifications';
import type { Evenements, Portee } from './portee';
import { laisserPasser, recevoirPartage } from './requetes';
import { avecSecours, garderPageDeSecours } from './secours';

/** Celui du cadriciel : il garde des versions entières de l'application et annonce les nouvelles. */
const TRAVAILLEUR_CADRICIEL = 'ngsw-worker.js';

/**
 * Branche le travailleur de service. Ses écouteurs passent avant ceux du cadriciel, qui ne voit pas
 * ce qu'ils ont traité.
 */
export function installerTravailleur(portee: Portee): void {
  portee.addEventListener('fetch', (e) => recevoirPartage(portee, e));
  portee.addEventListener('fetch', (e) => laisserPasser(portee, e));
  portee.addEventListener('push', (e) => recevoirPush(portee, e));
  portee.addEventListener('notificationclick', (e) => toucherNotification(portee, e));
  // Un cache refusé ne doit empêcher ni l'installation ni la mise en service.
  portee.addEventListener('activate', (e) =>
    e.waitUntil(effacerAnciensCaches(portee).catch(() => undefined)),
  );
  portee.addEventListener('install', (e) =>
    e.waitUntil(garderPageDeSecours(portee).catch(() => undefined)),
  );
  chargerCadriciel(portee);
}

/** Ceux de l'application d'avant. */
async function effacerAnciensCaches({ caches }: Portee): Promise<void> {
  const anciens = (await caches.keys()).filter((nom) => /^dunevarosi-v\d+$/.test(nom));
  await Promise.all(anciens.map((nom) => caches.delete(nom)));
}

function chargerCadriciel(portee: Portee): void {
  const ecouter = portee.addEventListener.bind(portee);
  portee.addEventListener = <N extends keyof Evenements>(
    nom: N,
    ecouteur: (e: Evenements[N]) => void,
  ) => {
    const requetes = nom === 'fetch' ? avecSecours(portee, ecouteur as never) : ecouteur;
    ecouter(nom, requetes as typeof ecouteur);
  };
  try {
    portee.importScripts(TRAVAILLEUR_CADRICIEL);
  } finally {
    portee.addEventListener = ecouter;
  }
}
