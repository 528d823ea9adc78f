// La boîte du membre : quels messages il voit, dans quel ordre, et comment ils se présentent.
import type { NomIcone } from '../application/noms-icones.ts';
import { dateNumerique, heureCourte, momentLisible } from '../mois/dates-fr.ts';
import { msHorodatage } from '../documents.ts';
import type { MessageBoite } from '../enregistrements.ts';
import { TITRES_NOTIFICATION, type TypeNotification } from './modeles.ts';
import { dateJuste, heureJuste } from '../mois/heure-juste.ts';

/** Une heure gardée, en millisecondes ; 0 quand elle est illisible. */
export function tempsDe(valeur: unknown): number {
  return (typeof valeur === 'number' ? valeur : msHorodatage(valeur)) || 0;
}

/** Ceux qui n'ont pas expiré, le plus récent d'abord. */
export function messagesVisibles<M extends MessageBoite>(
  messages: readonly M[] | null | undefined,
  maintenant = heureJuste(),
): M[] {
  return (messages ?? [])
    .filter(({ expireLe }) => expireLe == null || tempsDe(expireLe) > maintenant)
    .sort((a, b) => tempsDe(b.creeLe) - tempsDe(a.creeLe));
}

/** Les confirmations de paiement, que l'accueil ne répète pas. */
export const TYPES_PAIEMENT_BOITE: readonly string[] = [
  'cotisation',
  'carte',
  'participation',
  'recu',
];

export function sansPaiements<M extends MessageBoite>(messages: readonly M[]): M[] {
  return messages.filter(({ type }) => !TYPES_PAIEMENT_BOITE.includes(String(type)));
}

export function titreMessage({ titre, type }: Pick<MessageBoite, 'titre' | 'type'>): string {
  return titre || TITRES_NOTIFICATION[type as TypeNotification] || 'Message du trésorier';
}

type IconeMessage = readonly [icone: NomIcone, couleur: string];

const ICONE_RAPPEL: IconeMessage = ['message', 'or'];

export const ICONES_MESSAGES: Readonly<Record<string, IconeMessage>> = {
  rappel: ICONE_RAPPEL,
  annonce: ['calendar', 'violet'],
  cotisation: ['check-circle', 'vert'],
  carte: ['card', 'vert'],
  participation: ['calendar', 'violet'],
  evenement: ['calendar', 'violet'],
  validation: ['check-circle', 'vert'],
  rejet: ['close', 'rouge'],
  recu: ['coins', 'or'],
  compte: ['membre-plus', 'vert'],
  wonsara: ['refresh', 'vert'],
};

export function iconeMessage(type: string | null | undefined): IconeMessage {
  return ICONES_MESSAGES[type ?? 'rappel'] ?? ICONE_RAPPEL;
}

/** « Hier, 23:59 » ; vide sans heure. */
export function heureMessage(valeur: unknown, maintenant = dateJuste()): string {
  const temps = tempsDe(valeur);
  return temps ? momentLisible(new Date(temps), maintenant) : '';
}

/** « Visible jusqu'au 07/04/2026 à 23:59. » ; vide quand rien ne l'efface. */
export function finDeLecture(expireLe: unknown): string {
  const temps = tempsDe(expireLe);
  const date = new Date(temps);
  return temps ? `Visible jusqu'au ${dateNumerique(date)} à ${heureCourte(date)}.` : '';
}

/** La page de l'application où mène un message ; vide pour toute autre adresse. */
export function pageDuMessage(lien: unknown): string {
  const page = typeof lien === 'string' ? lien : '';
  return /^\/[gm]\/[a-z-]+(?:\?[\w=&%.-]+)?$/.test(page) ? page : '';
}

/** Le message demandé, sinon le premier non lu, sinon le premier. */
export function premierAMontrer(
  messages: readonly Pick<MessageBoite, 'id' | 'lu'>[],
  id?: string | null,
): number {
  const demande = id ? messages.findIndex((message) => String(message.id) === String(id)) : -1;
  return demande >= 0
    ? demande
    : Math.max(
        0,
        messages.findIndex((message) => !message.lu),
      );
}

/** Temps d'affichage d'une carte du carrousel, en millisecondes. */
export const INTERVALLE_DIAPORAMA = 10_000;

export function indiceCirculaire(indice: number, pas: number, nombre: number): number {
  return nombre < 1 ? 0 : (((indice + pas) % nombre) + nombre) % nombre;
}
