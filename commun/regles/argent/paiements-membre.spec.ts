/*
 * Merges one member's recorded contributions, event contributions and online payments into a
 * single list, then compares the visible columns of each row in order. The same test checks that
 * row keys are unique and how payment modes are labelled.
 */
import { libelleModePaiement, lignesPaiementsMembre } from './paiements-membre.ts';

it('réunit ce qui est enregistré et ce qui est payé en ligne, le plus récent d’abord, sans doublon', () => {
  const cree = (date: string) => ({ __ts: Date.parse(date) });
  const lignes = lignesPaiementsMembre(
    'awa',
    [
      { id: '1', membreId: 'awa', mois: 'Mars', date: '2026-03-10', type: 'Wave', montant: 2500 },
      { id: '2', membreId: 'enfant', mois: 'Mars', date: '2026-03-11', montant: 1000 },
      { id: '3', membreId: 'awa', mois: 'Carte de membre', date: '2026-01-18', montant: 2000 },
      { id: '4', membreId: 'awa', montant: 500 },
    ],
    [
      {
        id: 'm',
        nom: 'Magal',
        contributions: [
          { membreId: 'awa', montant: 4000, date: '2026-03-02', type: 'Virement Bancaire' },
          { membreId: 'autre', montant: 9 },
        ],
      },
    ],
    [
      { id: 'a', type: 'cotisation', statut: 'paye', creeLe: cree('2026-03-10') },
      { id: 'b', type: 'evenement', statut: 'paye', libelle: 'Magal', creeLe: cree('2026-03-02') },
      { id: 'c', type: 'cotisation', statut: 'en_attente', moyen: 'om-lien', montant: 15000 },
      { id: 'd', type: 'cotisation', statut: 'inconnu', creeLe: cree('2026-03-10') },
      {
        ...{ id: 'e', type: 'cotisation', statut: 'paye', moyen: 'carte', montant: 4000 },
        ecart: { montant: 2000, raison: 'Mars est déjà enregistré.' },
      },
      { id: 'f', statut: 'annule', verification: { leMs: 1, decision: 'refuse' } },
      { id: 'g', statut: 'annule' },
    ],
  );
  // Rows of equal time keep the order of their sources, because the sort is stable; those without
  // a date have time 0 and come last. Payment "a" is absent, as a paid contribution with no gap.
  // Payment "e" stays for its gap, with 2000 rather than 4000. "f" and "g" are both cancelled, but
  // the refusal recorded on "f" changes its label.
  expect(lignes.map((l) => [l.date, l.quoi, l.mode, l.montant, l.etat, l.ton])).toEqual([
    ['10/03/2026', 'Mars', 'Wave', 2500, 'Enregistré', 'vert'],
    ['10/03/2026', 'Paiement', '—', 0, '—', 'gris'],
    ['02/03/2026', 'Magal', 'Virement Bancaire', 4000, 'Enregistré', 'vert'],
    ['02/03/2026', 'Magal', '—', 0, 'Validé', 'vert'],
    ['18/01/2026', 'Carte de membre', '—', 2000, 'Enregistré', 'vert'],
    ['—', 'Cotisation', '—', 500, 'Enregistré', 'vert'],
    ['—', 'Paiement', 'Orange Money', 15000, 'En attente', 'or'],
    ['—', 'Paiement', 'Carte bancaire', 2000, 'Pas enregistré', 'or'],
    ['—', 'Paiement', '—', 0, 'Refusé', 'rouge'],
    ['—', 'Paiement', '—', 0, 'Annulé', 'rouge'],
  ]);
  expect(new Set(lignes.map(({ cle }) => cle)).size).toBe(lignes.length);
  // The lookup ignores case, a mode with no entry is shown as written, and null becomes a dash.
  expect(['WAVE-lien', 'Espèces', null].map(libelleModePaiement)).toEqual(['Wave', 'Espèces', '—']);
});
