// Le reçu d'un versement remis en main propre : le membre le confirme ou le conteste.
import { jourEtMois } from '../mois/dates-fr.ts';
import type { Membre } from '../enregistrements.ts';
import { JOUR_MS } from '../mois/durees.ts';
import { enumerer } from '../textes/enumerer.ts';
import { anneeCivileDuMois, etiquetteExercice, exerciceDe } from '../mois/mois.ts';
import { formatMontant } from './montants.ts';
import { MODE_ESPECES, MODE_VIREMENT } from './moyens-paiement.ts';
import { nomComplet } from '../personnes/noms.ts';
import { heureJuste } from '../mois/heure-juste.ts';

export type StatutRecu =
  | 'attente'
  | 'confirme'
  | 'conteste'
  | 'non_confirme'
  /** Gardé par un administrateur malgré la contestation. */
  | 'maintenu'
  | 'annule';

/** Le statut à montrer : `auto` quand le délai a tenu lieu de réponse. */
export type EtatRecu = StatutRecu | 'auto';

export interface LigneRecu {
  cotisationId?: string;
  membreId?: string;
  nom?: string;
  montant?: number;
  /** AAAA-MM-JJ */
  date?: string;
  /** Une carte peut n'en avoir aucun. */
  mois?: string | null;
  nature?: string;
}

/** Document de `recus`, écrit par le serveur. */
export interface Recu {
  id: string;
  groupeId?: string;
  /** Qui a payé, et répond. */
  membreId?: string;
  membreNom?: string;
  numero?: number | string;
  total?: number;
  mode?: string;
  /** Qui a reçu l'argent. */
  parNom?: string;
  creeMs?: number;
  statut?: StatutRecu;
  /** Ce que le membre conteste. */
  motif?: string;
  /** Qui a tranché, après une contestation. */
  decision?: { par: string; parNom: string; le: number };
  expireMs?: number;
  /** Confirmé par le serveur, faute de réponse. */
  auto?: boolean;
  lignes?: LigneRecu[];
  destinataire?: Pick<Membre, 'prenom' | 'nom'>;
}

/** Le membre a ce temps pour répondre ; après, son reçu est validé. */
export const DELAI_REPONSE_MS = JOUR_MS;
export const MOTIF_RECU_MAX = 140;

export const LIBELLES_RECU: Readonly<Record<EtatRecu, string>> = {
  attente: 'En attente du membre',
  confirme: 'Confirmé par le membre',
  conteste: 'Contesté par le membre',
  auto: 'Autovalidation (24h)',
  non_confirme: 'Non confirmé',
  maintenu: "Maintenu par l'administrateur",
  annule: 'Annulé',
};

export const COULEURS_RECU: Readonly<Record<EtatRecu, 'or' | 'vert' | 'rouge' | 'gris'>> = {
  attente: 'or',
  confirme: 'vert',
  conteste: 'rouge',
  auto: 'vert',
  non_confirme: 'gris',
  maintenu: 'vert',
  annule: 'rouge',
};

export function etatRecu(
  recu: Pick<Recu, 'statut' | 'expireMs' | 'auto'> | null | undefined,
  maintenant = heureJuste(),
): EtatRecu | null {
  if (!recu?.statut) return null;
  const echu = recu.statut === 'attente' && !!recu.expireMs && maintenant > recu.expireMs;
  return echu || (recu.statut === 'confirme' && recu.auto === true) ? 'auto' : recu.statut;
}

const recentsDabord = (recus: Recu[]) => recus.sort((a, b) => (b.creeMs ?? 0) - (a.creeMs ?? 0));

export function recusAConfirmerDe(
  recus: readonly Recu[],
  membreId: string,
  maintenant = heureJuste(),
): Recu[] {
  return recentsDabord(
    recus.filter(
      (recu) =>
        String(recu.membreId) === String(membreId) && etatRecu(recu, maintenant) === 'attente',
    ),
  );
}

export function recusContestesDe(recus: readonly Recu[]): Recu[] {
  return recentsDabord(recus.filter((recu) => recu.statut === 'conteste'));
}

/** « novembre et décembre 2024 ; janvier 2025 » */
export function moisDuRecu(recu: Pick<Recu, 'lignes'>, debut = 0): string {
  const parPeriode = new Map<string, Set<string>>();
  for (const { date, mois, nature } of recu.lignes ?? []) {
    const carte = nature === 'carte';
    const nom = mois ?? '';
    const exercice = date?.[3] && exerciceDe(date, Number(date.slice(0, 4)), debut);
    let periode = '';
    if (exercice)
      periode = carte
        ? etiquetteExercice(exercice, debut)
        : String(anneeCivileDuMois(exercice, nom, debut));
    const noms = parPeriode.get(periode) ?? new Set();
    parPeriode.set(periode, noms.add(carte ? 'carte de membre' : nom.toLowerCase()));
  }
  return [...parPeriode]
    .map(([periode, noms]) => `${enumerer([...noms])} ${periode}`.trim())
    .join(' ; ');
}

/** « 5 janvier 2025 » */
export function dateEnLettres(ms: number): string {
  const date = new Date(ms);
  return `${jourEtMois(date)} ${date.getFullYear()}`;
}

const EN_MODE: ReadonlyMap<string | undefined, string> = new Map([
  [MODE_ESPECES, 'en espèces'],
  [MODE_VIREMENT, 'par virement'],
]);

/** Ce que le membre confirme : « Vous avez remis 5 000 FCFA en espèces à … » */
export function phraseRecu(recu: Omit<Recu, 'id'>, debut = 0): string {
  const verbe = recu.mode === MODE_VIREMENT ? 'avez viré' : 'avez remis';
  const jour = recu.creeMs ? ` le ${dateEnLettres(recu.creeMs)}` : '';
  const mois = moisDuRecu(recu, debut);
  return (
    `Vous ${verbe} ${formatMontant(recu.total)} ${EN_MODE.get(recu.mode) ?? ''}` +
    ` à ${recu.parNom || 'la gestion'}${jour}${mois && `, pour ${mois}`}.`
  ).replace(/\s+/g, ' ');
}

/** Message WhatsApp au membre ; `debut` est le premier mois de l'exercice de son groupe. */
export function messageRecu(
  recu: Omit<Recu, 'id'>,
  membre: Pick<Membre, 'prenom' | 'nom' | 'matricule'> | null | undefined,
  nomGroupe: string | null | undefined,
  lien: string,
  debut = 0,
): string {
  return (
    `Bonjour ${membre?.prenom || nomComplet(membre)}, ${nomGroupe ? `${nomGroupe} : ` : ''}` +
    `reçu n° ${recu.numero}. ${phraseRecu(recu, debut)} Merci de confirmer (ou de contester) dans ` +
    `l'application, sous 24 heures (sans réponse, il est validé) : ${lien}`
  );
}
