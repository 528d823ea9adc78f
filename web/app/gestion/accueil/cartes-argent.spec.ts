/*
 * Mounts the cash card and the monthly card with fixed data and checks the text they display. The
 * main concern is the difference between a known zero, an input that does not apply and data that
 * has not arrived. `montrer` does the mounting, while `ETAT` and `STATS` are computed once by the
 * real rules from the same members and contributions.
 */
import { type Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { TextesApp } from '@commun/donnees/textes-app';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { syntheseAnnee } from '@commun/regles/argent/synthese-annee';
import { statsMois } from '@commun/regles/argent/tableau-de-bord';
import { CarteCaisse } from './carte-caisse';
import { CarteCotisationsMois } from './carte-cotisations-mois';

/**
 * Months count from 0 in `Date`, so this is 10 March 2026.
 */
const LE = new Date(2026, 2, 10);
const MEMBRES = [
  { id: 'a', montant: 1000 },
  { id: 'b', montant: 2000 },
];
/**
 * Member `a` pays 1 000 in each of three months and `b` pays nothing, which gives the expected `50
 * % en retard` and `1/2`.
 */
const COTISATIONS = ['Janvier', 'Février', 'Mars'].map((mois, i) => ({
  id: mois,
  membreId: 'a',
  mois,
  montant: 1000,
  date: `2026-0${i + 1}-03`,
}));
/**
 * The extra 500 brings the total to 3 500: three payments of 1 000 plus 500.
 */
const ETAT = syntheseAnnee(MEMBRES, COTISATIONS, [], [], null, LE, { entrees: 500 });
const STATS = statsMois(MEMBRES, COTISATIONS, [], LE);

function montrer<C>(carte: Type<C>, entrees: object): EcranMonte {
  TestBed.configureTestingModule({
    providers: [provideRouter([]), { provide: TextesApp, useValue: { t: () => 'Caisse' } }],
  });
  const ecran = TestBed.createComponent(carte);
  // Inputs are set before the first `detectChanges`, since reading a required input that has no
  // value throws.
  for (const [nom, valeur] of Object.entries(entrees)) ecran.componentRef.setInput(nom, valeur);
  ecran.detectChanges();
  return new EcranMonte(ecran);
}

beforeEach(() => document.documentElement.classList.add('w-anim-off'));

it.each([
  { cas: 'connue', entrees: { etat: ETAT }, gros: '3 500 FCFA', parts: ['3 000', '0', '0'] },
  {
    cas: 'une liste manque',
    entrees: { etat: undefined, legende: undefined },
    gros: '… FCFA',
    parts: ['…', '…', '…'],
  },
  {
    cas: 'en tontine',
    entrees: { etat: ETAT, remis: 1500 },
    gros: '3 500 FCFA',
    parts: ['3 500', '1 500'],
  },
  {
    cas: 'les tontines manquent',
    entrees: { etat: undefined, remis: undefined },
    gros: '… FCFA',
    parts: ['…', '…'],
  },
])('la caisse, $cas : jamais un zéro à la place d’un inconnu', ({ entrees, gros, parts }) => {
  const vue = montrer(CarteCaisse, entrees);
  expect([vue.textes('.w-gros'), vue.textes('dd')]).toEqual([[gros], parts]);
  expect(vue.textes('.w-etiquette')).toEqual(entrees.etat ? ['50 % en retard'] : []);
});

// 9 000 against 6 000 is a rise of 50 %. `null` falls back to the contributions, 1 000 in February
// and in March, hence `= stable`.
it.each([
  { cas: 'toutes les entrées', entrees: { mois: 9000, prec: 6000 }, gros: '9 000', vs: '▲ 50 %' },
  { cas: 'une liste manque', entrees: undefined, gros: '…', vs: undefined },
  { cas: 'les seules cotisations', entrees: null, gros: '1 000', vs: '= stable' },
])('le mois, avec $cas', ({ entrees, gros, vs }) => {
  const vue = montrer(CarteCotisationsMois, { stats: STATS, entrees });
  expect(vue.textes('.w-gros')).toEqual([`${gros} FCFA`]);
  expect(vue.textes('.w-etiquette')).toEqual(vs ? [`${vs} vs Fév`] : []);
  expect(vue.dit()).toContain('Cotisations du mois : 1 000 sur 3 000 FCFA');
  expect(vue.dit()).toContain('1/2 membres ont cotisé');
});

it('le mois d’une tontine compte les parts versées', () => {
  // `entrees` stays unknown here, yet the sum appears, as a tontine takes it from `encaisse`. A
  // previous total of 0 gives `nouveau` instead of a percentage.
  const encaisse = { total: 75_000, totalPrec: 0, attendu: 100_000, ontVerse: 3, effectif: 4 };
  const vue = montrer(CarteCotisationsMois, { stats: STATS, encaisse, entrees: undefined });
  expect(vue.dit()).toMatch(
    /^Encaissé - Mar ▲ nouveau vs Fév ?75 000 FCFA ?sur 100 000 FCFA attendus ?3\/4 membres ont versé/,
  );
});
