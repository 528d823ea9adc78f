// Les jours et les heures tels que les messages et les journaux les écrivent.
import { msHorodatage } from '../documents.ts';
import {
  type DateLisible,
  dateLocale,
  debutDuJour,
  joursAvant,
  MOIS_ABREGES,
  MOIS_MINUSCULES,
  dateIso,
} from './mois.ts';
import { dateJuste, heureJuste } from './heure-juste.ts';

/** Lundi d'abord : le numéro du jour (0 pour dimanche), sa lettre, son nom. */
export const JOURS_SEMAINE: readonly (readonly [number, string, string])[] = [
  [1, 'L', 'lundi'],
  [2, 'M', 'mardi'],
  [3, 'M', 'mercredi'],
  [4, 'J', 'jeudi'],
  [5, 'V', 'vendredi'],
  [6, 'S', 'samedi'],
  [0, 'D', 'dimanche'],
];

const deuxChiffres = (nombre: number) => String(nombre).padStart(2, '0');
const lisible = (date: Date) => !Number.isNaN(date.getTime());

/** « 14 mars » */
export function jourEtMois(date: Date): string {
  return `${date.getDate()} ${MOIS_MINUSCULES[date.getMonth()] ?? ''}`;
}

/** « samedi 14 mars » */
export function jourEnToutesLettres(date: Date): string {
  const nom = JOURS_SEMAINE.find(([numero]) => numero === date.getDay())?.[2];
  return `${nom} ${jourEtMois(date)}`;
}

/** « 2026-03-05 » se lit « 5 mars 2026 » ; tout autre texte reste tel quel. */
export function jourEnLettres(texte: string): string {
  const [, annee, mois, jour] = /^(\d{4})-(\d{2})-(\d{2})/.exec(texte) ?? [];
  const nom = MOIS_MINUSCULES[Number(mois) - 1];
  return nom ? `${Number(jour)} ${nom} ${annee}` : texte;
}

/** « 2026-01-05 » se lit « 5 janv. » ; tout autre texte reste tel quel. */
export function jourEtMoisAbrege(texte: string): string {
  const [, mois, jour] = /^\d{4}-(\d{2})-(\d{2})$/.exec(texte) ?? [];
  const nom = MOIS_ABREGES[Number(mois) - 1];
  return nom ? `${Number(jour)} ${nom}` : texte;
}

/** « 18 déc. 2025 », d'un instant en millisecondes ; vide sans lui. */
export function dateAbregee(ms: unknown): string {
  const date = new Date(typeof ms === 'number' && ms ? ms : NaN);
  return lisible(date)
    ? [date.getDate(), MOIS_ABREGES[date.getMonth()], date.getFullYear()].join('\u00a0')
    : '';
}

/** « 04/03/2026 » ; « — » sans date lisible. */
export function dateEnChiffres(date: DateLisible): string {
  const jour = date ? dateLocale(date) : null;
  if (!jour || Number.isNaN(jour.getTime())) return '—';
  const [numero, mois] = [jour.getDate(), jour.getMonth() + 1].map(deuxChiffres);
  return `${numero}/${mois}/${jour.getFullYear()}`;
}

/** « 05/04/2025 » */
export function dateNumerique(date: Date): string {
  return dateEnChiffres(date);
}

/** « samedi 14 mars » ; vide quand la date est illisible. */
export function dateLongueFr(texte: DateLisible): string {
  const date = dateLocale(texte);
  return lisible(date) ? jourEnToutesLettres(date) : '';
}

/** « 14/03/2026 » ; vide quand la date est illisible. */
export function dateCourteFr(texte: DateLisible): string {
  const date = dateLocale(texte);
  return lisible(date) ? dateNumerique(date) : '';
}

export function compteARebours(texte: string, maintenant = dateJuste()): string {
  const jours = joursAvant({ date: texte }, maintenant);
  return jours > 0 ? `J-${jours}` : 'Jour J';
}

/** « 14:05 » */
export function heureCourte(date: Date): string {
  return `${deuxChiffres(date.getHours())}:${deuxChiffres(date.getMinutes())}`;
}

/** « 5 mars à 14:07 », d'un instant en millisecondes. */
export function dateHeure(ms: number): string {
  const date = new Date(ms);
  return `${jourEtMois(date)} à ${heureCourte(date)}`;
}

/** « 19 déc. à 14:05 » */
export function dateHeureCourte(ms: number): string {
  const date = new Date(ms);
  return `${date.getDate()} ${MOIS_ABREGES[date.getMonth()]} à ${heureCourte(date)}`;
}

/** « aujourd'hui à 14:05 », sinon « 19 déc. à 14:05 ». */
export function dateHeureRelative(ms: number, maintenant = heureJuste()): string {
  const date = new Date(ms);
  const memeJour = date.toDateString() === new Date(maintenant).toDateString();
  return memeJour ? `aujourd'hui à ${heureCourte(date)}` : dateHeureCourte(ms);
}

/** « 07:30 » se lit « 7 h 30 ». */
export function heureLisible(heure: string): string {
  const [heures = '', minutes = '00'] = heure.split(':');
  return `${Number(heures)} h${minutes === '00' ? '' : ` ${minutes}`}`;
}

/** Heure du serveur, millisecondes ou date écrite ; rien quand la valeur est vide ou illisible. */
export function lireMoment(valeur: unknown): Date | null {
  const brut =
    typeof valeur === 'string' || typeof valeur === 'number' ? valeur : msHorodatage(valeur);
  const date = new Date(brut || NaN);
  return lisible(date) ? date : null;
}

/** Les jours proches portent un nom ; les autres, rien. */
function jourProche(date: Date, maintenant: Date): string {
  const jours = joursAvant({ date: dateIso(date) }, maintenant);
  if (jours === 0) return "Aujourd'hui";
  return jours === -1 ? 'Hier' : '';
}

export function libelleJour(date: Date, maintenant = dateJuste(), majuscule = false): string {
  const libelle = jourProche(date, maintenant) || jourEnToutesLettres(date);
  return majuscule ? libelle.charAt(0).toUpperCase() + libelle.slice(1) : libelle;
}

/** « Hier, 23:59 » ou « 12 janvier, 08:00 » */
export function momentLisible(date: Date, maintenant = dateJuste()): string {
  return `${jourProche(date, maintenant) || jourEtMois(date)}, ${heureCourte(date)}`;
}

export interface SectionJour<T> {
  /** AAAA-MM-JJ */
  cle: string;
  libelle: string;
  items: T[];
}

/** Un groupe par jour, dans l'ordre où chaque jour apparaît. */
export function sectionsParJour<T>(
  items: readonly T[],
  dateDe: (item: T) => Date,
  maintenant = dateJuste(),
  majuscule = false,
): SectionJour<T>[] {
  const sections = new Map<string, SectionJour<T>>();
  for (const item of items) {
    const jour = debutDuJour(dateDe(item));
    const cle = dateIso(jour);
    const section = sections.get(cle);
    if (section) section.items.push(item);
    else
      sections.set(cle, { cle, libelle: libelleJour(jour, maintenant, majuscule), items: [item] });
  }
  return [...sections.values()];
}
