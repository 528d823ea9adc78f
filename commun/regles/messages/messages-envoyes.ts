// Les messages envoyés : ce qu'on en garde, qui les a vus, et si les membres les ont lus.
import type { NomIcone } from '../application/noms-icones.ts';
import { msHorodatage } from '../documents.ts';
import { estCleMois } from '../mois/cles-mois.ts';
import { lireMoment } from '../mois/dates-fr.ts';
import type { MessageBoite, MessageEnvoye } from '../enregistrements.ts';
import { JOUR_MS } from '../mois/durees.ts';
import { LIBELLES_PORTEE } from './journal.ts';
import { dateLocale } from '../mois/mois.ts';
import { dateJuste } from '../mois/heure-juste.ts';

export type TypeEnvoi = 'rappel' | 'whatsapp' | 'annonce' | 'activite';

export interface DescriptionEnvoi {
  /** Au pluriel, pour les filtres. */
  l: string;
  un: string;
  badge: string;
  icone: NomIcone;
  c: string;
}

export const TYPES_ENVOI: Readonly<Record<TypeEnvoi, DescriptionEnvoi>> = {
  rappel: { l: 'Rappels', un: 'Rappel', badge: 'Rappel', icone: 'bell', c: 'or' },
  whatsapp: {
    l: 'WhatsApp',
    un: 'Message WhatsApp',
    badge: 'WhatsApp',
    icone: 'message',
    c: 'vert',
  },
  annonce: { l: 'Annonces', un: 'Annonce', badge: 'Annonce', icone: 'calendar', c: 'violet' },
  activite: {
    l: 'Notifications',
    un: 'Notification',
    badge: 'Notification',
    icone: 'check-circle',
    c: 'orange',
  },
};

export function typeEnvoi(type: string | undefined): DescriptionEnvoi {
  // An absent or unknown type is presented as a plain notification.
  return TYPES_ENVOI[type as TypeEnvoi] ?? TYPES_ENVOI.activite;
}

export const joursConservationEnvois = 366;

export function texteConservation(jours: number): string {
  return `Effacés automatiquement après ${jours} jours.`;
}

export function dateEnvoi(envoi: MessageEnvoye): Date {
  // Falls back to 1970 rather than null, and ignores the month field, unlike the function below.
  return lireMoment(envoi.le) ?? lireMoment(envoi.leLocal) ?? new Date(0);
}

/** En millisecondes ; à défaut d'heure, le premier jour du mois de l'envoi. */
export function momentEnvoi(envoi: MessageEnvoye): number | null {
  // Server time is preferred, then the device's.
  const date = lireMoment(envoi.le) ?? lireMoment(envoi.leLocal);
  if (date) return date.getTime();
  // A send known only by "2025-12" counts as sent on 1 December at local midnight. Null means no
  // date can be established.
  return estCleMois(envoi.mois) ? dateLocale(`${envoi.mois}-01`).getTime() : null;
}

function estPerime(envoi: MessageEnvoye, jours: number, maintenant: Date): boolean {
  const moment = momentEnvoi(envoi);
  // Without a date nothing proves the send is old, so it is never treated as expired.
  return moment !== null && moment < maintenant.getTime() - jours * JOUR_MS;
}

/** Du plus récent au plus ancien ; un envoi sans heure reste, en tête. */
export function envoisConserves(
  envois: readonly MessageEnvoye[],
  jours: number,
  maintenant = dateJuste(),
): MessageEnvoye[] {
  // Each date is worked out once before sorting. MAX_VALUE puts undated sends first, and two of
  // them subtract to 0, which keeps their order; Infinity would give NaN.
  return envois
    .filter((envoi) => !estPerime(envoi, jours, maintenant))
    .map((envoi) => ({ envoi, moment: momentEnvoi(envoi) ?? Number.MAX_VALUE }))
    .sort((a, b) => b.moment - a.moment)
    .map(({ envoi }) => envoi);
}

export function envoisPerimes(
  envois: readonly MessageEnvoye[],
  jours: number,
  maintenant = dateJuste(),
): MessageEnvoye[] {
  // The exact complement of the kept sends for the same arguments, since both use the same test.
  return envois.filter((envoi) => estPerime(envoi, jours, maintenant));
}

/**
 * Ceux que le ménage efface. Il ne se rattrape pas, et l'horloge d'un appareil peut mentir : les jours
 * se comptent depuis l'envoi le plus récent, à l'heure du serveur.
 */
export function envoisAEffacer(envois: readonly MessageEnvoye[], jours: number): MessageEnvoye[] {
  // Only server timestamps count: a device time set in the future would move the reference forward
  // and condemn recent sends.
  const dernier = envois.reduce((max, { le }) => Math.max(max, msHorodatage(le)), 0);
  // A zero reference means no send has a server time, and then nothing is erased.
  return dernier ? envoisPerimes(envois, jours, new Date(dernier)) : [];
}

export function envoiVuPar(envoi: MessageEnvoye, uid: string): boolean {
  // The sender counts as having seen their own send.
  return [envoi.par, ...(envoi.vuPar ?? [])].some((id) => String(id) === String(uid));
}

export function nbEnvoisNonVus(
  envois: readonly MessageEnvoye[],
  uid: string,
  maintenant = dateJuste(),
  jours = joursConservationEnvois,
): number {
  // Expired sends are left out, so the badge does not count messages the list no longer shows.
  return envois.filter((e) => !estPerime(e, jours, maintenant) && !envoiVuPar(e, uid)).length;
}

/** « 9+ » après neuf. `connu` : faux tant qu'une liste manque, et que rien n'y dit « zéro ». */
export function pastilleNombre(nombre: number, connu = true): string {
  // Only a zero is doubtful while a list is still awaited; a positive count is shown at once.
  if (!nombre && !connu) return '…';
  return nombre > 9 ? '9+' : String(nombre);
}

export function texteDestinataires(envoi: MessageEnvoye): string {
  if (envoi.portee === 'individuel' && envoi.cible) return `à ${envoi.cible.nom ?? ''}`;
  const nb = Number(envoi.nb) || 0;
  // An absent or unknown scope reads as a group send, whereas the activity log shows an unknown
  // scope as stored.
  const portee = LIBELLES_PORTEE[envoi.portee ?? ''] ?? LIBELLES_PORTEE['groupe'];
  // French keeps the singular for zero, hence "0 membre" and "1 membre" but "2 membres".
  return `${nb} membre${nb > 1 ? 's' : ''} · ${portee}`;
}

/**
 * Three ways into the same messages, one for each way a send can be tied to what it delivered.
 */
interface IndexBoites {
  parId: Map<string, MessageBoite>;
  parEnvoi: Map<string, MessageBoite[]>;
  /** Les messages écrits un à un, par membre. */
  seulsParMembre: Map<string, MessageBoite[]>;
}

// Le journal demande les lectures de chaque envoi sur la même liste : un seul parcours par liste.
const index = new WeakMap<readonly MessageBoite[], IndexBoites>();

/**
 * Keys are turned into strings on writing, and lookups must do the same or numeric ids would be
 * missed.
 */
function ranger(groupes: Map<string, MessageBoite[]>, cle: unknown, message: MessageBoite): void {
  const groupe = groupes.get(String(cle));
  if (groupe) groupe.push(message);
  else groupes.set(String(cle), [message]);
}

function indexer(messages: readonly MessageBoite[]): IndexBoites {
  // The cache goes by array identity: adding to or changing a list in place would leave its old
  // index in use, so an updated mailbox must come as a new array. The weak map lets an index go
  // once its list is no longer referenced.
  const connu = index.get(messages);
  if (connu) return connu;
  const nouveau: IndexBoites = {
    parId: new Map(),
    parEnvoi: new Map(),
    seulsParMembre: new Map(),
  };
  for (const message of messages) {
    nouveau.parId.set(String(message.id), message);
    // A message tied to a send stays out of the per-member lists, so a text match cannot attribute
    // it to another send.
    if (message.envoiId) ranger(nouveau.parEnvoi, message.envoiId, message);
    else ranger(nouveau.seulsParMembre, message.membreId, message);
  }
  index.set(messages, nouveau);
  return nouveau;
}

/** Les messages que cet envoi a déposés dans les boîtes. */
export function rappelsDuMessage(
  envoi: MessageEnvoye,
  messages: readonly MessageBoite[],
): MessageBoite[] {
  // WhatsApp sends have no mailbox messages to look up, even if one carries a send id.
  if (envoi.type === 'whatsapp') return [];
  const { parId, parEnvoi, seulsParMembre } = indexer(messages);
  // The links are tried from surest to weakest. A send id settles the matter: if it finds nothing
  // the result is empty, with no attempt at the other links.
  if (envoi.envoiId) return parEnvoi.get(String(envoi.envoiId)) ?? [];
  // Ids whose message is gone contribute an empty array, which flatMap removes.
  if (envoi.rappelIds?.length) return envoi.rappelIds.flatMap((id) => parId.get(String(id)) ?? []);
  if (envoi.type !== 'activite' || !envoi.cible) return [];
  const duMembre = seulsParMembre.get(String(envoi.cible.id)) ?? [];
  // The last resort compares the exact text, so several identical messages to the same member all
  // match.
  return duMembre.filter((message) => message.texte === envoi.texte);
}

export function lecturesDuMessage(
  envoi: MessageEnvoye,
  messages: readonly MessageBoite[],
): { lus: number; total: number } | null {
  const envoyes = rappelsDuMessage(envoi, messages);
  // Null says no message was found, which differs from none read. It also keeps the total above
  // zero, so 0 read out of 0 cannot pass for "read by all".
  if (!envoyes.length) return null;
  return { lus: envoyes.filter((message) => message.lu).length, total: envoyes.length };
}

export interface EtatLecture {
  texte: string;
  ok: boolean;
  gris: boolean;
}

export function etatLecture(envoi: MessageEnvoye, messages: readonly MessageBoite[]): EtatLecture {
  const lectures = lecturesDuMessage(envoi, messages);
  // With no messages found, WhatsApp still reads as sent since its reading is not tracked here;
  // other types read as expired and greyed.
  if (!lectures)
    return envoi.type === 'whatsapp'
      ? { texte: 'envoyé', ok: false, gris: false }
      : { texte: 'expiré', ok: false, gris: true };
  const { lus, total } = lectures;
  const ok = lus === total;
  // The total counts messages found, not members addressed: a group send with a single remaining
  // message gets the one-member wording.
  if (total === 1)
    return { texte: ok ? 'lu par le membre ✓' : 'pas lu par le membre', ok, gris: false };
  return { texte: ok ? 'lu par tous ✓' : `lu par ${lus}/${total}`, ok, gris: false };
}

export interface CochesLecture {
  coches: 0 | 1 | 2;
  lu: boolean;
  /** « 2/5 » quand une partie des membres a lu. */
  compte: string;
  texte: string;
}

export function cochesLecture(
  envoi: MessageEnvoye,
  messages: readonly MessageBoite[],
): CochesLecture {
  const lectures = lecturesDuMessage(envoi, messages);
  const { texte, ok } = etatLecture(envoi, messages);
  // With one message this is never true, since a single reading already means all have read. For 1
  // read out of 3 it gives one tick and "1/3".
  const enPartie = lectures && lectures.lus > 0 && !ok;
  // Two ticks when all have read, one when messages exist or the send went by WhatsApp, none once
  // expired. The check mark is stripped from the text because the ticks already convey it.
  return {
    coches: ok ? 2 : lectures || envoi.type === 'whatsapp' ? 1 : 0,
    lu: ok,
    compte: enPartie ? `${lectures.lus}/${lectures.total}` : '',
    texte: texte.replace(' ✓', ''),
  };
}
