/*
 * Checks a year's cash summary and arrears against small cases with hand-computed figures. The
 * first test and the dated table share the same members and payments, while the last brings its
 * own. Each call passes an explicit date, so no result depends on the clock.
 */
import type { Cotisation, Membre } from '../enregistrements.ts';
import { syntheseAnnee } from './synthese-annee.ts';

const verse = (membreId: string, mois: string, date: string, montant: number): Cotisation => ({
  id: date + mois,
  membreId,
  mois,
  date,
  montant,
});
const membres: Membre[] = [{ id: 'a', montant: 1000 }, { id: 'b', montant: 2000 }, { id: 'c' }];
const cotisations = [
  verse('a', 'Janvier', '2026-01-03', 1000),
  verse('a', 'Février', '2026-02-04', 1000),
  verse('a', 'Mars', '2026-03-02', 1000),
  verse('b', 'Janvier', '2026-01-20', 2000),
];

it('fait les comptes de la caisse et des retards', () => {
  const depenses = [
    { id: 'd1', montant: 1000 },
    { id: 'd2', montant: 500 },
  ];
  const evenements = [{ id: 'e', contributions: [{ membreId: 'a', montant: 2500 }] }];
  const autres = { entrees: 1000, sorties: -50 };
  const jour = new Date(2026, 2, 10);
  // The cash is 5000 + 2500 − 1500 + 1000 = 7000, since the −50 is clamped to 0. b owes February
  // and March, 4000, which is 36 % of 11,000 once rounded.
  expect(syntheseAnnee(membres, cotisations, depenses, evenements, {}, jour, autres)).toEqual({
    annee: 2026,
    entrees: 5000,
    evts: 2500,
    sorties: 1500,
    autresEntrees: 1000,
    autresSorties: 0,
    caisse: 7000,
    manque: 4000,
    attendu: 11_000,
    deficit: 36,
    aJour: 1,
    enRetard: 2,
    total: 3,
  });
});

// b has paid January alone: on 5 March it owes February, 2000, and from the 6th March is added. c
// has no amount, so it adds nothing to manque.
it.each([
  { cas: 'jour limite : mars n’est pas dû', jour: 5, debutAnnee: 0, manque: 2000 },
  { cas: 'lendemain', jour: 6, debutAnnee: 0, manque: 4000 },
  // D'octobre à mars : a doit trois mois, b en doit cinq.
  { cas: 'exercice ouvert en octobre', jour: 6, debutAnnee: 9, manque: 3 * 1000 + 5 * 2000 },
])('$cas', ({ jour, debutAnnee, manque }) => {
  const synthese = syntheseAnnee(
    membres,
    cotisations,
    [],
    [],
    { debutAnnee },
    new Date(2026, 2, jour),
  );
  expect(synthese.manque).toBe(manque);
});

it('tient pour à jour un membre sans montant fixe qui n’a payé que sa carte', () => {
  const carte = [verse('c', 'Carte de membre', '2026-01-02', 500)];
  const libre: Membre[] = [{ id: 'c', montant: 0 }];
  expect(syntheseAnnee(libre, carte, [], [], {}, new Date(2026, 2, 10)).aJour).toBe(1);
});
