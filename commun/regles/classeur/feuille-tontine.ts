// Une tontine : son cycle en cours, puis les cycles terminés.
import { lireMontant } from '../argent/montants.ts';
import { jourTontine } from '../tontine/caisse.ts';
import type { CycleHistorique, Tontine, TourTontine } from '../tontine/enregistrements.ts';
import { nomTontine } from '../tontine/liste.ts';
import { jourLimiteTontine, moisEnClair } from '../tontine/mois-tontine.ts';
import { MODES_TONTINE } from '../tontine/saisie.ts';
import {
  estRemis,
  etatTour,
  LIBELLES_TOUR,
  nomBeneficiaire,
  toursRemis,
} from '../tontine/tours.ts';
import { cagnotteAttendue, tontineDuGroupe } from '../tontine/versements.ts';
import {
  celluleCompte,
  celluleDate,
  celluleNombre,
  celluleSomme,
  type FeuilleClasseur,
  type LigneClasseur,
  texte,
  vides,
} from './cellules.ts';
import { dateJuste } from '../mois/heure-juste.ts';

/**
 * Describes one tontine on a single sheet: its settings, the rounds of the current cycle, then the
 * finished cycles if there are any. The sections are appended in turn to one shared array of rows,
 * and the length of that array gives the row numbers used in the sum formulas. The order of the
 * calls therefore sets both the layout and the ranges, and a row must not be inserted at the top
 * once a section has been written.
 */
const mois = (cle?: string) => moisEnClair(texte(cle));

/**
 * A draw takes precedence over a manual choice when a round holds both. With neither, the cell
 * stays empty.
 */
function designePar({ tirage, affecte }: TourTontine): string {
  if (tirage) return `Tirage au sort (${tirage.parNom || '—'})`;
  return affecte ? `Choisi par ${affecte.parNom || '—'}` : '';
}

export function feuilleTontine(
  tontine?: Tontine | null,
  maintenant = dateJuste(),
): FeuilleClasseur {
  if (!tontine) {
    return {
      nom: 'Tontine',
      lignes: [["La tontine n'a pas encore commencé."]],
      largeurs: [40],
    };
  }
  const lignes: LigneClasseur[] = [['Tontine', nomTontine(tontine)]];
  // These two rows are left out for a tontine that tontineDuGroupe recognises, which moves
  // everything below up by two rows. That is why later ranges are measured instead of fixed.
  if (!tontineDuGroupe(tontine)) {
    lignes.push(
      ['Versement par tour', celluleNombre(tontine.montant)],
      ['Date limite', `le ${jourLimiteTontine(tontine)} du mois`],
    );
  }
  // A mode absent from the list falls back to its stored value.
  const mode = MODES_TONTINE.find(({ id }) => id === tontine.mode);
  lignes.push(
    ['Cycle', tontine.cycle || 1],
    ['Désignation des bénéficiaires', mode?.nom ?? texte(tontine.mode)],
    ['Premier tour', mois(tontine.debut)],
    ['Participants', tontine.participants.length],
    ['Cagnotte attendue par mois', celluleNombre(cagnotteAttendue(tontine))],
    [],
  );
  ajouterTours(lignes, tontine, maintenant);
  if (tontine.historique.length) ajouterCyclesTermines(lignes, tontine.historique);
  return { nom: 'Tontine', lignes, largeurs: [26, 24, 26, 13, 15, 12, 15, 20] };
}

function ajouterTours(lignes: LigneClasseur[], tontine: Tontine, maintenant: Date): void {
  lignes.push([
    'Mois',
    'Bénéficiaire',
    'Désigné par',
    'État',
    'Cagnotte remise',
    'Remise le',
    'Mode de remise',
    'Remise par',
  ]);
  // Spreadsheet rows start at 1, so the next row to be written is the length plus one. With the
  // two optional rows above, the titles are on row 10 and the first round on row 11; five rounds
  // end on row 15.
  const premiere = lignes.length + 1;
  let total = 0;
  for (const tour of tontine.tours) {
    const { remis } = tour;
    // Only rounds already handed over enter the total, and the same test fills or blanks the four
    // payout cells below, so the computed total matches the visible column.
    if (estRemis(tour)) total += lireMontant(remis?.montant);
    lignes.push([
      mois(tour.mois),
      nomBeneficiaire(tontine, tour) || 'Pas encore désigné',
      designePar(tour),
      LIBELLES_TOUR[etatTour(tour, maintenant)],
      ...(estRemis(tour)
        ? [
            celluleNombre(remis?.montant),
            celluleDate(jourTontine(remis?.le)),
            texte(remis?.mode),
            texte(remis?.parNom),
          ]
        : vides(4)),
    ]);
  }
  const { remis, total: tours } = toursRemis(tontine);
  // lignes.length is read before the push takes effect, so it is still the last round's row and
  // the sum does not include itself.
  lignes.push([
    'TOTAL du cycle',
    `${remis}/${tours} remis`,
    ...vides(2),
    celluleSomme('E', premiere, lignes.length, total),
    ...vides(3),
  ]);
}

function ajouterCyclesTermines(lignes: LigneClasseur[], cycles: readonly CycleHistorique[]): void {
  lignes.push(
    [],
    ['Cycles terminés'],
    ['Cycle', 'Premier mois', 'Dernier mois', 'Tours', 'Total remis'],
  );
  // Taken after the blank row, the heading and the column titles, so that the range begins at the
  // first finished cycle.
  const premiere = lignes.length + 1;
  for (const c of cycles) {
    lignes.push([
      celluleCompte(c.cycle),
      mois(c.debut),
      mois(c.fin),
      celluleCompte(c.nb),
      celluleNombre(c.total),
    ]);
  }
  const total = cycles.reduce((somme, c) => somme + lireMontant(c.total), 0);
  lignes.push(['TOTAL', ...vides(3), celluleSomme('E', premiere, lignes.length, total)]);

  // A cycle may have no detail of its rounds; it then adds nothing here but keeps its line in the
  // table above.
  const tours = cycles.flatMap((c) =>
    (c.tours ?? []).map((tour) => [
      celluleCompte(c.cycle),
      mois(tour.mois),
      texte(tour.nom) || 'Membre',
      celluleNombre(tour.montant),
      celluleDate(jourTontine(tour.le)),
    ]),
  );
  // Without any detail the second table is dropped altogether, its heading included.
  if (!tours.length) return;
  lignes.push(
    [],
    ['Bénéficiaires des cycles terminés'],
    ['Cycle', 'Mois', 'Bénéficiaire', 'Cagnotte remise', 'Remise le'],
    ...tours,
  );
}
