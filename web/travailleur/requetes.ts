import { CACHE_PARTAGE, ENTREE_PARTAGE } from '../../commun/regles/application/remises-travailleur';
import type { EvenementRequete, Portee } from './portee';

const PAGE_PARTAGE = '/partage-preuve';
const TAILLE_MAX = 8 * 1024 * 1024;
/** Le serveur et la gestion de la plateforme, sur la même adresse que l'application. */
const HORS_APPLICATION = /^\/(api\/|\.netlify\/|sante$|gestion(\/|$))/;

/** Une image partagée depuis une autre application : la garder, puis ouvrir sa page. */
export function recevoirPartage(portee: Portee, e: EvenementRequete): void {
  const { origin, pathname } = new URL(e.request.url);
  if (e.request.method !== 'POST' || origin !== portee.location.origin) return;
  if (pathname !== PAGE_PARTAGE) return;
  e.stopImmediatePropagation();
  // Sans image, la page s'ouvre quand même, et le dit.
  const garde = garderImage(portee, e.request).catch(() => undefined);
  e.respondWith(garde.then(() => Response.redirect(portee.location.origin + PAGE_PARTAGE, 303)));
}

async function garderImage(portee: Portee, requete: Request): Promise<void> {
  const image = await imageDe(requete).catch(() => undefined);
  const cache = await portee.caches.open(CACHE_PARTAGE);
  // Même sans image nouvelle : l'ancienne passerait pour celle qu'on vient de partager.
  await cache.delete(ENTREE_PARTAGE);
  if (!image) return;
  const headers = {
    'Content-Type': image.type,
    'X-Nom': encodeURIComponent(image.name || 'capture'),
  };
  await cache.put(ENTREE_PARTAGE, new Response(image, { headers }));
}

async function imageDe(requete: Request): Promise<File | undefined> {
  const recus = (await requete.formData()).getAll('capture');
  return recus.find(
    (f): f is File =>
      typeof f !== 'string' && f.type.startsWith('image/') && f.size > 0 && f.size <= TAILLE_MAX,
  );
}

/** Les appels du serveur et les autres sites vont droit au réseau. */
export function laisserPasser(portee: Portee, e: EvenementRequete): void {
  const { origin, pathname } = new URL(e.request.url);
  const application = origin === portee.location.origin && !HORS_APPLICATION.test(pathname);
  if (e.request.method !== 'GET' || !application) e.stopImmediatePropagation();
}
