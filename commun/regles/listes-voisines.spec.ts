/*
 * Checks where two lists part, then that figures computed along a chain of slightly changed lists
 * equal those computed from scratch. The chain is read in order, each list next to its
 * predecessor, and is then read again with an unrelated list in between and cloned records.
 */
import { cotisationsParMois } from './argent/cotisations-par-mois.ts';
import type { Cotisation } from './enregistrements.ts';
import { partDifferente } from './listes-voisines.ts';
import { MOIS } from './mois/mois.ts';
import { paiementsDuMembre } from './personnes/statuts.ts';

it.each([
  ['pareilles', 'abc', 'abc', [3, 3, 3]],
  ['une de plus au milieu', 'abc', 'abxc', [2, 2, 3]],
  ['une de moins à la fin', 'abc', 'ab', [2, 3, 2]],
  ['une répétée', 'aab', 'aaab', [2, 2, 3]],
  ['rien de commun', 'ab', 'xyz', [0, 2, 3]],
])('trouve où deux listes diffèrent : %s', (_, avant, apres, [debut, finAvant, finApres]) => {
  // For « aab » and « aaab » the common start already takes both « a », so the walk back from the
  // end must stop at `debut` and not count them twice.
  expect(partDifferente([...avant], [...apres])).toEqual({ debut, finAvant, finApres });
});

/**
 * Seven members, `m0` to `m6`, and an empty date whenever `n` is a multiple of 10.
 */
const cotisation = (n: number, montant = 500): Cotisation => ({
  id: `c${String(n).padStart(3, '0')}`,
  membreId: `m${n % 7}`,
  mois: MOIS[n % 12]!,
  date: n % 10 ? `2026-0${(n % 9) + 1}-15` : '',
  montant,
});

/** Ce que donne une liste, sans rien reprendre de la précédente. */
const chiffres = (liste: readonly Cotisation[]) => ({
  sommes: cotisationsParMois(liste)
    .filter(({ montant }) => montant)
    .map(({ mois, date, montant }) => `${mois} ${date?.slice(0, 7)} ${montant}`)
    .sort(),
  membres: Array.from({ length: 9 }, (_, m) => paiementsDuMembre(liste, `m${m}`)),
});

it('donne les mêmes chiffres de changement en changement que d’une liste neuve', () => {
  // Even numbers only, which leaves room to insert 19 or 121 at its sorted place.
  let liste = Array.from({ length: 100 }, (_, n) => cotisation(2 * n));
  const suites: Cotisation[][] = [];
  const changer = (place: number, retirees: number, ...ajoutees: Cotisation[]) =>
    suites.push(
      (liste = [...liste.slice(0, place), ...ajoutees, ...liste.slice(place + retirees)]),
    );
  changer(10, 0, cotisation(19));
  changer(30, 1, { ...liste[30]!, montant: 750 });
  changer(50, 2);
  // The sole payment of `m8`, removed by the next change: the member must go back to having none.
  changer(0, 0, { ...cotisation(0), id: 'a', membreId: 'm8' });
  changer(0, 1);
  changer(60, 0, cotisation(121, 0.1), cotisation(121, 0.2));
  // Takes 0.2 away again. Subtracting it from the running sum would leave 0.10000000000000003, not
  // the 0.1 of a fresh list.
  changer(61, 1);
  const ajustes = suites.map(chiffres);
  // Entre deux, une liste toute autre : rien ne peut se reprendre.
  const neufs = suites.map((suite) => {
    chiffres(Array.from({ length: 50 }, (_, n) => cotisation(n)));
    // The clone has new records, so comparing by identity finds nothing in common.
    return chiffres(structuredClone(suite));
  });
  expect(ajustes).toEqual(neufs);
});
