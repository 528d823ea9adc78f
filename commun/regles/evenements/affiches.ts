// Les affiches des événements, et les images que les messages leur prêtent.
import { type Horodatage, HEURE_SERVEUR, type ValeurChamp } from '../documents.ts';
import { JOUR_MS, HEURE_MS } from '../mois/durees.ts';
import { evenementsAVenir, finVisibiliteEvenement } from './echeances.ts';
import type { Evenement, MessageBoite } from '../enregistrements.ts';
import { etatEvenement } from '../mois/mois.ts';
import { dateJuste, heureJuste } from '../mois/heure-juste.ts';

type EvenementDate = Pick<Evenement, 'id' | 'date'>;
type Messages = readonly Pick<MessageBoite, 'envoi'>[];

/** Image de chaque événement, par id. */
export type ImagesEvenements = ReadonlyMap<string, string>;

/** Longueur à laquelle le formulaire réduit une affiche, en caractères d'adresse `data:`. */
export const TAILLE_MAX_AFFICHE = 650_000;
const TAILLE_ACCEPTEE = 700_000;
const IMAGE_ACCEPTEE = /^data:image\/(?:jpeg|png|webp);base64,[A-Za-z0-9+/]+={0,2}$/;

const TRENTE_JOURS_MS = 30 * JOUR_MS;

/** Document de `affichesEvenements`, sous l'id de l'événement. */
export interface AfficheEvenement {
  id: string;
  groupeId?: string;
  image?: string;
  expireLe?: Horodatage | null;
  par?: string;
  majLe?: Horodatage | null;
}

export function imageAfficheValide(valeur: unknown): valeur is string {
  return (
    typeof valeur === 'string' && valeur.length <= TAILLE_ACCEPTEE && IMAGE_ACCEPTEE.test(valeur)
  );
}

/** Trois jours après l'événement, et jamais avant une heure. */
export function expirationAffiche(
  evenement: Pick<Evenement, 'date'>,
  maintenant = heureJuste(),
): number {
  const fin = finVisibiliteEvenement(evenement) || maintenant + TRENTE_JOURS_MS;
  return Math.max(fin, maintenant + HEURE_MS);
}

export function documentAffiche(
  groupeId: string,
  image: string,
  evenement: Pick<Evenement, 'date'>,
  par: string,
  maintenant = heureJuste(),
): Omit<AfficheEvenement, 'id' | 'majLe'> & { majLe: ValeurChamp } {
  const expireLe = { __ts: expirationAffiche(evenement, maintenant) };
  return { groupeId, image, expireLe, par, majLe: HEURE_SERVEUR };
}

export function affichesParEvenement(
  affiches: readonly Pick<AfficheEvenement, 'id' | 'image'>[] | null | undefined,
): ImagesEvenements {
  const images = new Map<string, string>();
  for (const { id, image } of affiches ?? [])
    if (imageAfficheValide(image)) images.set(String(id), image);
  return images;
}

/** Pour chaque événement qui n'est pas passé, l'image que `choisir` lui trouve. */
function imagesAVenir<E extends EvenementDate>(
  evenements: readonly E[] | null | undefined,
  date: Date,
  choisir: (evenement: E) => string | null | undefined,
): ImagesEvenements {
  const images = new Map<string, string>();
  for (const evenement of evenements ?? []) {
    if (etatEvenement(evenement, date) === 'passe') continue;
    const image = choisir(evenement);
    if (image) images.set(String(evenement.id), image);
  }
  return images;
}

export function affichesVisiblesDe(
  affiches: ImagesEvenements,
  evenements: readonly EvenementDate[] | null | undefined,
  date = dateJuste(),
): ImagesEvenements {
  return imagesAVenir(evenements, date, ({ id }) => affiches.get(String(id)));
}

/** Première image envoyée pour l'événement, ou sans en nommer aucun quand `sansNom` l'admet. */
export function imageDesEnvois(
  messages: Messages,
  evenementId: string,
  sansNom = true,
): string | null {
  const trouve = messages.find(({ envoi }) => {
    if (!envoi?.image) return false;
    return envoi.evenementId ? String(envoi.evenementId) === String(evenementId) : sansNom;
  });
  return trouve?.envoi?.image ?? null;
}

/** L'affiche de chaque événement ; à défaut, une image envoyée. Sans nom, elle va au prochain. */
export function imagesDesEvenements(
  messages: Messages,
  evenements: readonly EvenementDate[],
  date = dateJuste(),
  affiches: ImagesEvenements = new Map(),
): ImagesEvenements {
  const [prochain] = evenementsAVenir(evenements, date);
  return imagesAVenir(
    evenements,
    date,
    (evenement) =>
      affiches.get(String(evenement.id)) ??
      imageDesEnvois(messages, evenement.id, evenement === prochain),
  );
}
