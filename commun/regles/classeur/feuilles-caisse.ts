// Ce qui entre et sort de la caisse : dépenses, événements, cotisations et autres entrées.
import { tresorierDuPaiement } from '../personnes/signataires.ts';
import { sommeMontants, trierParDateEtId, trierParDateEtRang } from '../argent/ecritures.ts';
import type { Depense, Entree, Evenement } from '../enregistrements.ts';
import { dateLimiteDe } from '../evenements/echeances.ts';
import { contributionsDe, lireMontant, totalContributions } from '../argent/montants.ts';
import { lireNatures, natureDeLEntree } from '../argent/natures.ts';
import {
  celluleDate,
  celluleFormule,
  celluleNombre,
  celluleSomme,
  type FeuilleClasseur,
  type LigneClasseur,
  texte,
  vides,
} from './cellules.ts';
import { type DonneesClasseur, type MembresParId, nomEntier, trierParDate } from './donnees.ts';

/**
 * Builds the four cash sheets: expenses, events, dues and other entries. Each sorts its records by
 * date, turns them into rows and closes with a total cell that pairs a formula with a value
 * computed in code. For expenses and dues that value is received from the caller, while events and
 * entries add up their own. The events sheet differs in having a variable number of rows per
 * event, so it tracks row numbers as it goes.
 */
export function feuilleDepenses(depenses: readonly Depense[], total: number): FeuilleClasseur {
  return {
    nom: 'Dépenses',
    lignes: [
      ['Date', 'Événement / Motif', 'Catégorie', 'Montant'],
      ...trierParDate(depenses).map((d) => [
        celluleDate(d.date),
        texte(d.evenement),
        texte(d.categorie),
        celluleNombre(d.montant),
      ]),
      ['TOTAL', '', '', celluleSomme('D', 2, depenses.length + 1, total)],
    ],
    largeurs: [12, 34, 16, 14],
  };
}

export function feuilleEvenements(
  evenements: readonly Evenement[],
  membres: MembresParId,
): FeuilleClasseur {
  const lignes: LigneClasseur[] = [
    [
      'Événement',
      "Date de l'événement",
      'Date limite',
      'Montant demandé',
      'Matricule',
      'Membre',
      'Montant versé',
      'Date du versement',
      'Mode de paiement',
    ],
  ];
  for (const evenement of trierParDate(evenements)) {
    const nom = texte(evenement.nom);
    // These four cells are repeated on every row of the event, so a payment row can be read or
    // filtered by itself.
    const tete = [
      nom,
      celluleDate(evenement.date),
      celluleDate(dateLimiteDe(evenement)),
      lireMontant(evenement.montant) > 0 ? celluleNombre(evenement.montant) : 'Libre',
    ];
    const versees = trierParDate(contributionsDe(evenement));
    const premiere = lignes.length + 1;
    for (const versee of versees) {
      // Ids are turned into strings on both sides, since the map is keyed that way and a number
      // would never match. A payment whose member is not found keeps its row and its amount.
      const membre = membres.get(String(versee.membreId));
      lignes.push([
        ...tete,
        texte(membre?.matricule),
        membre ? nomEntier(membre) : 'Membre supprimé',
        celluleNombre(versee.montant),
        celluleDate(versee.date),
        texte(versee.type),
      ]);
    }
    // Read before the "Aucun participant" row is added, so that filler stays out of the subtotal.
    // Without payments derniere is premiere minus one, which means an empty range.
    const derniere = lignes.length;
    if (!versees.length) lignes.push([...tete, '', 'Aucun participant', ...vides(3)]);
    // Counts people, not payments: two payments by one member and one by another give 2
    // participants for three rows.
    const participants = new Set(versees.map((versee) => String(versee.membreId))).size;
    // The "Sous-total" prefix is what the grand total searches for in column A, so changing this
    // wording means changing the formula too.
    lignes.push(
      [
        `Sous-total ${nom}`,
        ...vides(4),
        `${participants} participant(s)`,
        celluleSomme('G', premiere, derniere, totalContributions(evenement)),
        ...vides(2),
      ],
      [],
    );
  }
  // The last row so far is the blank one after the final subtotal. One event with two payments
  // gives a subtotal on row 4 and r = 5; the grand total goes on row 6, outside its own range.
  const r = lignes.length;
  const total = evenements.reduce((somme, e) => somme + totalContributions(e), 0);
  // Sans événement, la plage contiendrait la cellule du total elle-même.
  const formule = evenements.length ? `SUMIF(A2:A${r},"Sous-total*",G2:G${r})` : '0';
  lignes.push([
    'TOTAL',
    ...vides(4),
    `${evenements.length} événement(s)`,
    celluleFormule(formule, total),
    ...vides(2),
  ]);
  return { nom: 'Événements', lignes, largeurs: [28, 14, 13, 15, 12, 24, 14, 15, 18] };
}

export function feuilleCotisations(
  { cotisations, membres }: DonneesClasseur,
  parId: MembresParId,
  total: number,
): FeuilleClasseur {
  // An unknown member leaves the number and name blank, but the payment stays listed and remains
  // within the summed range. The range ends at the count plus one because the titles take row 1.
  return {
    nom: 'Cotisations',
    lignes: [
      ['Date', 'Matricule', 'Membre', 'Mois', 'Montant', 'Mode de paiement', 'Trésorier'],
      ...trierParDateEtRang(cotisations).map((c) => {
        const membre = parId.get(String(c.membreId));
        return [
          celluleDate(c.date),
          texte(membre?.matricule),
          nomEntier(membre),
          texte(c.mois),
          celluleNombre(c.montant),
          texte(c.type),
          tresorierDuPaiement(c, membres),
        ];
      }),
      ['TOTAL', ...vides(3), celluleSomme('E', 2, cotisations.length + 1, total), ...vides(2)],
    ],
    largeurs: [12, 12, 22, 12, 12, 18, 20],
  };
}

export function feuilleEntrees(
  entrees: readonly Entree[],
  naturesEntree: unknown,
): FeuilleClasseur {
  // Read once before the rows, as each entry is matched against the same list to get its label.
  const natures = lireNatures(naturesEntree);
  return {
    nom: 'Entrées',
    lignes: [
      ['Date', 'Nature', 'Motif', 'Montant'],
      ...trierParDateEtId(entrees).map((entree) => [
        celluleDate(entree.date),
        natureDeLEntree(entree, natures).releve,
        texte(entree.motif),
        celluleNombre(entree.montant),
      ]),
      ['TOTAL', '', '', celluleSomme('D', 2, entrees.length + 1, sommeMontants(entrees))],
    ],
    largeurs: [12, 18, 34, 14],
  };
}
