// Les rappels que le serveur envoie seul : les règles du groupe, leur prochaine date, leur texte.
import { heureLisible, JOURS_SEMAINE } from '../mois/dates-fr.ts';
import type { Groupe } from '../enregistrements.ts';
import { JOUR_MS } from '../mois/durees.ts';
import { enumerer } from '../textes/enumerer.ts';
import { dateLocale, debutDuJour, jourLimiteDe, dateIso } from '../mois/mois.ts';
import { dateJuste } from '../mois/heure-juste.ts';

export type TypeRappelAuto = 'cotisation' | 'evenement';
export type RecurrenceRappel = 'semaine' | '2semaines' | 'mois';

/**
 * One rule as the rest of the module uses it, already normalised by lireRegle. `recurrence`
 * decides which fields count: `jourMois` for 'mois', `jours` for the other two, and `debut` for
 * '2semaines' alone.
 */
export interface RegleRappelAuto {
  actif: boolean;
  /** HH:00 */
  heure: string;
  recurrence: RecurrenceRappel;
  /** 0 pour dimanche. */
  jours: number[];
  /** 1 à 28. */
  jourMois: number;
  /** AAAA-MM-JJ : sa semaine est une semaine d'envoi, puis une sur deux. */
  debut: string;
}

export type ReglesRappelAuto = Record<TypeRappelAuto, RegleRappelAuto>;

/**
 * The order matters: erreurReglesRappel reports the first faulty type in this list, with the label
 * given here.
 */
export const TYPES_RAPPEL_AUTO: readonly (readonly [TypeRappelAuto, string])[] = [
  ['cotisation', 'Cotisation mensuelle'],
  ['evenement', 'Événement'],
];

/**
 * lireRegle accepts the keys listed here and nothing else; a recurrence added to the type but not
 * to this table would be read back as 'semaine'.
 */
export const RECURRENCES_RAPPEL: readonly (readonly [RecurrenceRappel, string])[] = [
  ['semaine', 'Chaque semaine'],
  ['2semaines', 'Une semaine sur deux'],
  ['mois', 'Chaque mois'],
];

export const HEURE_RAPPEL_DEFAUT = '12:00';

/**
 * `jourMois` and `debut` are absent because lireRegle works them out from the group and from what
 * is stored.
 */
export const REGLES_RAPPEL_DEFAUT: Readonly<
  Record<TypeRappelAuto, Omit<RegleRappelAuto, 'jourMois' | 'debut'>>
> = {
  cotisation: { actif: false, heure: HEURE_RAPPEL_DEFAUT, recurrence: 'semaine', jours: [0] },
  evenement: { actif: true, heure: HEURE_RAPPEL_DEFAUT, recurrence: 'semaine', jours: [0] },
};

type GroupeRappels = Pick<Groupe, 'rappelAuto' | 'heureRappels' | 'jourLimite'> | null | undefined;
type Fiche = Readonly<Record<string, unknown>>;

/**
 * Gate for stored data of unknown shape: null and primitives give null, so callers can use `?.`
 * and `??`. Arrays pass, being objects.
 */
const fiche = (valeur: unknown): Fiche | null =>
  typeof valeur === 'object' && valeur !== null ? (valeur as Fiche) : null;

/**
 * parseInt keeps the leading number, so '07:30' gives 7, then '07:00'. NaN fails both comparisons
 * and falls to the default.
 */
function lireHeure(valeur: unknown): string {
  const heure = parseInt(String(valeur), 10);
  return heure >= 0 && heure <= 23 ? `${String(heure).padStart(2, '0')}:00` : HEURE_RAPPEL_DEFAUT;
}

/**
 * A missing list means Sunday, but an empty array stays empty: the user has unticked everything,
 * and erreurReglesRappel must be able to see it.
 */
function lireJours(valeur: unknown): number[] {
  if (!Array.isArray(valeur)) return [0];
  const jours = valeur.map(Number).filter((jour) => JOURS_SEMAINE.some(([n]) => n === jour));
  return [...new Set(jours)];
}

/**
 * `actif` is passed in because the two stored forms decide it differently; the other fields are
 * read the same way for both.
 */
function lireRegle(stockee: Fiche, actif: boolean, groupe: GroupeRappels): RegleRappelAuto {
  // The day after the group's limit day, capped at 28 so that it exists in February too.
  const lendemain = Math.min(28, jourLimiteDe(groupe) + 1);
  // A missing, unreadable or zero day takes that default; other numbers are clamped to 1–28 below,
  // so 31 becomes 28.
  const jourMois = parseInt(String(stockee['jourMois']), 10) || lendemain;
  const recurrence = RECURRENCES_RAPPEL.find(([cle]) => cle === stockee['recurrence']);
  return {
    actif,
    heure: lireHeure(stockee['heure'] ?? groupe?.heureRappels ?? 12),
    recurrence: recurrence?.[0] ?? 'semaine',
    jours: lireJours(stockee['jours']),
    jourMois: Math.min(28, Math.max(1, jourMois)),
    debut: typeof stockee['debut'] === 'string' ? stockee['debut'] : '',
  };
}

/**
 * Accepts two stored forms. If either type holds an object, or if nothing is stored, each type is
 * read on its own, with its default when absent. Otherwise the flat older rule serves both types.
 */
export function reglesRappelAuto(groupe: GroupeRappels): ReglesRappelAuto {
  const auto = fiche(groupe?.rappelAuto);
  if (!auto || fiche(auto['cotisation']) || fiche(auto['evenement'])) {
    const lire = (type: TypeRappelAuto) => {
      const regle: Fiche = fiche(auto?.[type]) ?? { ...REGLES_RAPPEL_DEFAUT[type] };
      return lireRegle(regle, regle['actif'] === true, groupe);
    };
    return { cotisation: lire('cotisation'), evenement: lire('evenement') };
  }
  // Forme ancienne : une seule règle, et un drapeau pour chaque type.
  const actif = auto['actif'] === true;
  // In the older form, contributions need more than the absence of a refusal: a `modele` or `dest`
  // must be there too. `{ actif: true }` alone therefore activates events and not contributions.
  const cotisations = auto['cotisations'] !== false && !!(auto['modele'] || auto['dest']);
  return {
    cotisation: lireRegle(auto, actif && cotisations, groupe),
    evenement: lireRegle(auto, actif && auto['evenements'] !== false, groupe),
  };
}

export function rappelsEvenementAuto(groupe: GroupeRappels): boolean {
  return reglesRappelAuto(groupe).evenement.actif;
}

/** HH:MM ; les minutes des anciens groupes sont gardées. */
export function heureRappelsEvenement(groupe: GroupeRappels): string {
  const auto = fiche(groupe?.rappelAuto);
  // The first non-empty value is kept, then checked: an invalid one gives noon without trying the
  // next.
  const heure = fiche(auto?.['evenement'])?.['heure'] || auto?.['heure'] || groupe?.heureRappels;
  return typeof heure === 'string' && /^([01]\d|2[0-3]):[0-5]\d$/.test(heure)
    ? heure
    : HEURE_RAPPEL_DEFAUT;
}

/** Semaines entières depuis le lundi 5 janvier 1970, sur les dates seules. */
function numeroDeSemaine(date: Date): number {
  // Local year, month and day are placed in UTC, where days all last 24 hours, so clock changes
  // cannot shift the count. 5 January 1970 is day 4, hence the subtraction; Sunday the 11th is
  // still week 0, Monday the 12th is week 1.
  const jours = Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / JOUR_MS;
  return Math.floor((jours - 4) / 7);
}

export function jourDeRappel(regle: RegleRappelAuto, jour: Date): boolean {
  if (regle.recurrence === 'mois') return jour.getDate() === regle.jourMois;
  if (!regle.jours.includes(jour.getDay())) return false;
  if (regle.recurrence === 'semaine') return true;
  // If the start date cannot be read, NaN becomes 0 and the parity is taken from week 0.
  const debut = numeroDeSemaine(dateLocale(regle.debut)) || 0;
  // Also holds before the start: a gap of −2 gives −0, which equals 0, and −1 gives −1.
  return (numeroDeSemaine(jour) - debut) % 2 === 0;
}

/** `dernierEnvoi` : le jour du dernier envoi, AAAA-MM-JJ ; on n'envoie qu'une fois par jour. */
export function prochainRappel(
  regle: RegleRappelAuto | null | undefined,
  dernierEnvoi?: unknown,
  maintenant = dateJuste(),
): Date | null {
  if (!regle?.actif) return null;
  // 70 days exceed the longest wait, about a month for a monthly rule whose day has just passed.
  // Leaving the loop means no day can match, as with an empty `jours`.
  for (let i = 0; i < 70; i++) {
    const envoi = debutDuJour(maintenant);
    // Each turn starts again from today, so `i` is the full offset; setDate carries over month
    // ends.
    envoi.setDate(envoi.getDate() + i);
    envoi.setHours(parseInt(regle.heure, 10));
    // Strictly later: at 12:00 sharp, today's noon sending is no longer ahead.
    if (envoi > maintenant && dateIso(envoi) !== dernierEnvoi && jourDeRappel(regle, envoi))
      return envoi;
  }
  return null;
}

/** « chaque dimanche à 12 h » */
export function texteRappelAuto(regle: RegleRappelAuto): string {
  const heure = `à ${heureLisible(regle.heure)}`;
  if (regle.recurrence === 'mois') return `le ${regle.jourMois} de chaque mois ${heure}`;
  // Filtering the reference table puts the days in its order, Monday first, whatever order the
  // rule stores.
  const jours = JOURS_SEMAINE.filter(([numero]) => regle.jours.includes(numero));
  const noms = jours.map(([, , nom]) => nom);
  if (regle.recurrence === '2semaines')
    return `une semaine sur deux, ${enumerer(noms.map((nom) => `le ${nom}`))} ${heure}`;
  if (noms.length === 7) return `chaque jour ${heure}`;
  // Five days in that order ending on Friday can only be Monday to Friday.
  if (noms.length === 5 && noms.at(-1) === 'vendredi') return `du lundi au vendredi ${heure}`;
  return `chaque ${enumerer(noms)} ${heure}`;
}

export function texteReglesAuto({ cotisation, evenement }: ReglesRappelAuto): string {
  const texte = (regle: RegleRappelAuto) => (regle.actif ? texteRappelAuto(regle) : 'coupés');
  return `Rappels automatiques — cotisation mensuelle : ${texte(cotisation)} ; événements : ${texte(evenement)}`;
}

/**
 * Copies first, because sort would reorder the caller's array.
 */
const triees = (jours: readonly number[]) => [...jours].sort((a, b) => a - b);

export function reglesChangees(
  brouillon: ReglesRappelAuto | null | undefined,
  enregistrees: ReglesRappelAuto,
): boolean {
  if (!brouillon) return false;
  // Reduces a rule to what affects sending, for example « true|12:00|semaine|0,1 ». Days are
  // sorted so that ticking order is no change, and `debut` is left out.
  const empreinte = ({ actif, heure, recurrence, jours, jourMois }: RegleRappelAuto) =>
    [actif, heure, recurrence, recurrence === 'mois' ? jourMois : triees(jours)].join('|');
  return TYPES_RAPPEL_AUTO.some(
    ([type]) => empreinte(brouillon[type]) !== empreinte(enregistrees[type]),
  );
}

export function erreurReglesRappel(regles: ReglesRappelAuto): string {
  const fautive = TYPES_RAPPEL_AUTO.find(([type]) => {
    const { actif, recurrence, jours } = regles[type];
    // An inactive rule may have no day, and a monthly one does not use them.
    return actif && recurrence !== 'mois' && !jours.length;
  });
  return fautive ? `${fautive[1]} : cochez au moins un jour` : '';
}

export interface AuteurRappelAuto {
  uid: string;
  nom: string;
  /** Nom du fuseau horaire de l'appareil. */
  fuseau?: string;
}

/**
 * Both stored forms at once: the nested rules, and flat fields copied from the event rule.
 * `cotisations` is always false so that a reader of the flat form does not apply the event rule to
 * contributions.
 */
export interface RappelAuto extends ReglesRappelAuto, RegleRappelAuto {
  evenements: boolean;
  cotisations: false;
  fuseau: string;
  majPar: string;
  majParNom: string;
  majLe: string;
}

/** Le champ `rappelAuto` du groupe ; la règle des événements y est aussi sous sa forme ancienne. */
export function rappelAutoAEnregistrer(
  regles: ReglesRappelAuto,
  enregistrees: ReglesRappelAuto,
  { uid, nom, fuseau }: AuteurRappelAuto,
  maintenant = dateJuste(),
): RappelAuto {
  const preparer = (type: TypeRappelAuto): RegleRappelAuto => {
    const { actif, heure, recurrence, jours, jourMois } = regles[type];
    const avant = enregistrees[type];
    // Retoucher une règle d'une semaine sur deux ne doit pas décaler ses semaines.
    const suite = recurrence === '2semaines' && avant.recurrence === '2semaines';
    // Any other case, including an empty earlier date, starts from the current day.
    const debut = (suite && avant.debut) || dateIso(maintenant);
    return { actif: actif === true, heure, recurrence, jours: triees(jours), jourMois, debut };
  };
  const evenement = preparer('evenement');
  return {
    ...evenement,
    cotisation: preparer('cotisation'),
    evenement,
    evenements: evenement.actif,
    cotisations: false,
    fuseau: fuseau || 'Africa/Dakar',
    majPar: uid,
    majParNom: nom,
    majLe: maintenant.toISOString(),
  };
}

/**
 * Values stay `unknown` because they are passed on unchecked. prochainRappel compares
 * `dernierEnvoi` strictly with a date text, so anything else simply never matches.
 */
export interface DernierEnvoiAuto {
  /** AAAA-MM-JJ */
  dernierEnvoi?: unknown;
  dernierLe?: unknown;
  nb?: unknown;
}

/** Ce que le serveur a écrit de son dernier envoi ; vide s'il n'a rien envoyé. */
export function dernierEnvoiAuto(etat: unknown, type: TypeRappelAuto): DernierEnvoiAuto {
  const lu = fiche(etat);
  if (!lu) return {};
  // Without a nested record for the type, the flat fields are used: both types then share the same
  // date, and only the count has a field of its own.
  const { dernierEnvoi, dernierLe, nb } = fiche(lu[type]) ?? {
    dernierEnvoi: lu['dernierEnvoi'],
    dernierLe: lu['dernierLe'],
    nb: lu[type === 'cotisation' ? 'dernierNb' : 'dernierEvt'],
  };
  return { dernierEnvoi, dernierLe, nb };
}
