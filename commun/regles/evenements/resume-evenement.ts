// Un événement tel que la page des événements le montre : une ligne de tableau ou une carte.
import { lireMontant, totalContributions } from '../argent/montants.ts';
import type { Entree, Evenement, Membre } from '../enregistrements.ts';
import { dateEnChiffres, jourEnToutesLettres } from '../mois/dates-fr.ts';
import {
  type EtatEvenement,
  MOIS_ABREGES,
  dateLocale,
  etatEvenement,
  joursAvant,
} from '../mois/mois.ts';
import type { ImagesEvenements } from './affiches.ts';
import { dateLimiteDe } from './echeances.ts';
import {
  LIBELLES_ETAT_EVENEMENT,
  effectifEvenement,
  limiteDepassee,
  nbParticipants,
  texteMontantDemande,
} from './evenements.ts';

/** Ce dont les lignes dépendent, lu une fois pour toutes. */
export interface SourcesResume {
  membres: readonly Pick<Membre, 'id'>[];
  /** Les dons de chaque événement ; `undefined` quand on ne les connaît pas. */
  dons: ReadonlyMap<string, number> | undefined;
  affiches: ImagesEvenements;
  maintenant: Date;
}

export interface ResumeEvenement {
  e: Evenement;
  etat: EtatEvenement;
  lib: string;
  /** Ceux qui ont participé, sur tous ceux qui le peuvent. */
  nb: number;
  eff: number;
  pct: number;
  /** `undefined` tant que les dons ne sont pas connus. */
  total: number | undefined;
  image: string | undefined;
}

export interface LigneEvenement extends ResumeEvenement {
  date: string;
  limite: string;
  depassee: boolean;
}

export interface CarteEvenement extends ResumeEvenement {
  mois: string;
  jour: number;
  /** « mardi 24 mars », avec l'année quand il est passé. */
  quand: string;
  /** « Jour J − 12 », ou la date d'un événement passé. */
  jj: string;
  demande: string;
}

/** Ce que chaque événement a reçu hors de ses participations. */
export function donsParEvenement(entrees: readonly Entree[]): Map<string, number> {
  const dons = new Map<string, number>();
  for (const { nature, evenementId, montant } of entrees) {
    if (nature !== 'evenement') continue;
    const id = String(evenementId);
    dons.set(id, (dons.get(id) ?? 0) + lireMontant(montant));
  }
  return dons;
}

function resumer(e: Evenement, sources: SourcesResume): ResumeEvenement {
  const { membres, dons, affiches, maintenant } = sources;
  const [nb, eff] = [nbParticipants(e), effectifEvenement(e, membres)];
  const etat = etatEvenement(e, maintenant);
  return {
    e,
    etat,
    lib: LIBELLES_ETAT_EVENEMENT[etat],
    nb,
    eff,
    pct: eff ? Math.round((nb / eff) * 100) : 0,
    total: dons && totalContributions(e) + (dons.get(String(e.id)) ?? 0),
    image: affiches.get(String(e.id)),
  };
}

export function ligneEvenement(e: Evenement, sources: SourcesResume): LigneEvenement {
  return {
    ...resumer(e, sources),
    date: dateEnChiffres(e.date),
    limite: dateEnChiffres(dateLimiteDe(e)),
    depassee: limiteDepassee(e, sources.maintenant),
  };
}

export function carteEvenement(e: Evenement, sources: SourcesResume): CarteEvenement {
  const date = dateLocale(e.date);
  const jours = joursAvant(e, sources.maintenant);
  const rebours = jours ? `Jour J \u2212 ${jours}` : "Jour J — aujourd'hui";
  return {
    ...resumer(e, sources),
    mois: (MOIS_ABREGES[date.getMonth()] ?? '').toLocaleUpperCase('fr'),
    jour: date.getDate(),
    quand: jourEnToutesLettres(date) + (jours < 0 ? ` ${date.getFullYear()}` : ''),
    jj: jours < 0 ? dateEnChiffres(e.date) : rebours,
    demande: texteMontantDemande(e),
  };
}
