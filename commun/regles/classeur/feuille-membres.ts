// Chaque membre et ce qu'il a payé, mois par mois.
import type { Cotisation, Membre } from '../enregistrements.ts';
import { dateEnChiffres } from '../mois/dates-fr.ts';
import { comparerMatricules, libelleDuProfil } from '../personnes/membres.ts';
import { debutAnneeDe, etiquetteExercice, exerciceDe, moisDeLExercice } from '../mois/mois.ts';
import { lireMontant } from '../argent/montants.ts';
import { moisDus, paiementsDuMembre } from '../personnes/statuts.ts';
import type { SyntheseCaisse } from '../argent/synthese-annee.ts';
import { telAffiche } from '../personnes/telephone.ts';
import {
  celluleNombre,
  celluleSomme,
  type FeuilleClasseur,
  lettreColonne,
  texte,
  vides,
} from './cellules.ts';
import type { DonneesClasseur } from './donnees.ts';

/**
 * Builds the members sheet: one row per member, one column per month of each financial year met in
 * the dues, then the total paid and the number of late months. Payments are summed in maps under a
 * key made of year and month name, and the columns carry the same keys, so a cell is a simple
 * lookup. The same summing runs once per member for the rows and once over all dues for the bottom
 * line.
 */
const COLONNES_FIXES = [
  'Matricule',
  'Prénom',
  'Nom',
  'Profil',
  'État',
  'Téléphone',
  'Cotisation mensuelle',
];

export function feuilleMembres(
  { groupe, membres, cotisations }: DonneesClasseur,
  { annee, entrees }: SyntheseCaisse,
  maintenant: Date,
): FeuilleClasseur {
  const debut = debutAnneeDe(groupe);
  const mois = moisDeLExercice(debut);
  // The months that count for lateness are the first ones of the year, as many as moisDus returns.
  const dus = mois.slice(0, moisDus(annee, groupe, maintenant));
  const cle = (exercice: number, nom: unknown) => `${exercice} ${texte(nom)}`;
  const parMois = (liste: readonly Cotisation[]) => {
    const sommes = new Map<string, number>();
    for (const c of liste) {
      // The year comes from the payment date and the month from the record, so the same month name
      // in two years stays in two separate columns.
      const paye = cle(exerciceDe(c.date, annee, debut), c.mois);
      sommes.set(paye, (sommes.get(paye) ?? 0) + lireMontant(c.montant));
    }
    return sommes;
  };

  // The current year is put in by hand, so its months appear even when nobody has paid yet. The
  // Set keeps each year once.
  const exercices = [
    ...new Set([annee, ...cotisations.map((c) => exerciceDe(c.date, annee, debut))]),
  ];
  // The year is added to the titles only when several years are present, as month names would
  // otherwise repeat.
  const colonnes = exercices
    .sort((a, b) => a - b)
    .flatMap((exercice) =>
      mois.map((nom) => ({
        cle: cle(exercice, nom),
        titre: exercices.length > 1 ? `${nom} ${etiquetteExercice(exercice, debut)}` : nom,
      })),
    );

  // Dans l'ordre des écrans.
  const lignes = [...membres].sort(comparerMatricules).map((membre) => {
    const siennes = paiementsDuMembre(cotisations, membre.id);
    const sommes = parMois(siennes);
    return [
      texte(membre.matricule),
      texte(membre.prenom),
      texte(membre.nom),
      libelleDuProfil(membre.profil),
      etatDuMembre(membre),
      telAffiche(membre, true),
      celluleNombre(membre.montant),
      ...colonnes.map((colonne) => {
        // A month with no payment, or one that sums to zero, is left blank rather than shown as 0.
        const somme = sommes.get(colonne.cle);
        return somme ? celluleNombre(somme) : '';
      }),
      celluleNombre(siennes.reduce((total, c) => total + lireMontant(c.montant), 0)),
      dus.filter((nom) => !sommes.has(cle(annee, nom))).length,
    ];
  });

  const totaux = parMois(cotisations);
  // The offset skips the seven fixed columns, and the titles take row 1, so 20 members fill rows 2
  // to 21. The totals row must keep the same number of leading cells, TOTAL plus six blanks, to
  // stay under its columns.
  const somme = (colonne: number, valeur: number) =>
    celluleSomme(lettreColonne(COLONNES_FIXES.length + colonne), 2, membres.length + 1, valeur);
  return {
    nom: 'Membres',
    lignes: [
      [
        ...COLONNES_FIXES,
        ...colonnes.map((colonne) => colonne.titre),
        'Total versé',
        `Mois en retard (${annee})`,
      ],
      ...lignes,
      [
        'TOTAL',
        ...vides(6),
        ...colonnes.map((colonne, i) => somme(i, totaux.get(colonne.cle) ?? 0)),
        somme(colonnes.length, entrees),
        '',
      ],
    ],
    largeurs: [12, 14, 16, 14, 20, 16, 12, ...colonnes.map(() => 11), 12, 14],
  };
}

function etatDuMembre(membre: Membre): string {
  const depuis = (date: unknown) => (date ? ` le ${dateEnChiffres(texte(date))}` : '');
  // Deletion is tested first, so a member both deleted and deactivated reads as deleted. A missing
  // actif counts as active.
  if (membre.supprime) return `Supprimé${depuis(membre.supprimeLe)}`;
  return membre.actif === false ? `Désactivé${depuis(membre.desactiveLe)}` : 'Actif';
}
