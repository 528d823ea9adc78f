/*
 * Pins the exact French wording of a prepared entry before it is saved: its title, its amount, and
 * its label and value rows. The table runs one case per shape of entry, with two for the
 * contribution, because several months add a multiplication that a single month leaves out. The
 * last test covers a group year that straddles two calendar years.
 */
import { lignesProposition, montantProposition, titreProposition } from './presenter-proposition';
import type { PropositionTuvo } from '../guide/proposition-tuvo';

/**
 * Shared by the contribution and card cases; the expense case spells out its own fields.
 */
const pour = { membreId: 'm', nom: 'Awa Diop', annee: 2026, mode: 'Wave', date: '2026-03-10' };
const mois = { type: 'cotisation', ...pour, matricule: '7', montantParMois: 5000 } as const;

it.each<[PropositionTuvo, string, number, string[]]>([
  [
    { ...mois, mois: ['Janvier', 'Février', 'Mars'], total: 15_000 },
    'Cotisation à enregistrer',
    15_000,
    [
      'Membre : Awa Diop · mat. 7',
      'Mois : Janvier, Février et Mars 2026',
      'Montant : 5 000 FCFA × 3 = 15 000 FCFA',
      'Paiement : Wave',
    ],
  ],
  [
    { ...mois, mois: ['Mars'], total: 5000 },
    'Cotisation à enregistrer',
    5000,
    ['Membre : Awa Diop · mat. 7', 'Mois : Mars 2026', 'Montant : 5 000 FCFA', 'Paiement : Wave'],
  ],
  [
    { type: 'carte', ...pour, matricule: '', montant: 1000 },
    'Carte de membre à enregistrer',
    1000,
    ['Membre : Awa Diop', 'Carte : 2026', 'Montant : 1 000 FCFA', 'Paiement : Wave'],
  ],
  [
    { type: 'depense', motif: 'Eau', montant: 500, categorie: 'Autre', date: '2026-03-10' },
    'Dépense à enregistrer',
    500,
    ['Motif : Eau', 'Montant : 500 FCFA', 'Catégorie : Autre', 'Date : 10/03/2026'],
  ],
])('$type', (p, titre, montant, lignes) => {
  expect([titreProposition(p), montantProposition(p)]).toEqual([titre, montant]);
  const lues = lignesProposition(p).map(({ lib, val }) => `${lib} : ${val}`);
  // The expected rows are typed with ordinary spaces, so non-breaking ones are turned into those
  // before comparing.
  expect(lues.map((ligne) => ligne.replaceAll('\u00a0', ' '))).toEqual(lignes);
});

it('écrit chaque mois avec son année civile quand celle du groupe commence en octobre', () => {
  // Start month 9 is October counting from 0, and index 1 is the months row, just after the
  // member.
  const lu = (noms: string[]) =>
    lignesProposition({ ...mois, annee: 2025, mois: noms, total: 5000 }, 9)[1]?.val;
  expect(lu(['Février'])).toBe('Février 2026');
  // One year follows each run of months, not each month.
  expect(lu(['Novembre', 'Décembre', 'Janvier'])).toBe('Novembre et Décembre 2025 et Janvier 2026');
});
