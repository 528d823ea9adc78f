/*
 * Builds the success sentences for months and for cards from the lines paid, with plural forms and
 * a total.
 */
import { sommeMontants } from '@commun/regles/argent/ecritures';
import { formatMontant } from '@commun/regles/argent/montants';
import { nomComplet } from '@commun/regles/personnes/noms';
import type { LignePayee } from './versement';

/**
 * Adds up the amounts on the records, so the sentence follows what was recorded even if the form
 * says otherwise.
 */
const totalDe = (lignes: readonly LignePayee[]): string =>
  formatMontant(sommeMontants(lignes.map(({ fiche }) => fiche)));

/** « 3 cotisations enregistrées — 6 000 FCFA » */
export function direMois(lignes: readonly LignePayee[]): string {
  const s = lignes.length > 1 ? 's' : '';
  return `${lignes.length} cotisation${s} enregistrée${s} — ${totalDe(lignes)}`;
}

/** « Carte de membre 2026 de Pape Diop payée — 1 000 FCFA » */
export const direCartes = (lignes: readonly LignePayee[], annee: string): string =>
  lignes.length > 1
    ? `${lignes.length} cartes de membre ${annee} payées — ${totalDe(lignes)}`
    : `Carte de membre ${annee} de ${nomComplet(lignes[0]?.p)} payée — ${totalDe(lignes)}`;
