/*
 * Checks that switching off a group's functions hides the means of adding money but leaves the
 * cash total whole. One set of amounts is served to three pages, whose text must still show sums
 * fed by the functions that are off. A last case separates an empty cash box from an unknown one,
 * for an account without a group.
 */
import type { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { Cotisations } from '../caisse/entrees/cotisations';
import { EtatFinancier } from '../caisse/etat-financier/etat-financier';
import { caisseDuGroupe } from '../etat/gestion/autres-mouvements';
import { GestionTenue } from '../etat/gestion/essais/gestion-tenue';
import { AnnoncesEvenements } from '../evenements/annonces-evenements';
import { AccueilGestion } from './accueil/accueil-gestion';

let tenue: GestionTenue;
beforeEach(() => {
  document.documentElement.classList.add('w-anim-off');
  tenue = new GestionTenue('admin');
});
afterEach(() => tenue.fermer());

const date = '2026-05-04';
/** 10 000 + 500 + 3 000 + 400 − 1 000 − 2 000 = 10 900. */
const ARGENT = {
  cotisations: [{ id: 'c', membreId: 'm', mois: 'Mai', montant: 10_000, date }],
  evenements: [{ id: 'e', date, contributions: [{ membreId: 'm', montant: 500, date }] }],
  entrees: [{ id: 'n', nature: 'don', motif: 'Don du maire', montant: 3000, date }],
  depenses: [{ id: 'd', categorie: 'Transport', montant: 1000, date }],
  prets: [
    {
      ...{ id: 'p', membreId: 'm', statut: 'accorde', montant: 2000, debut: '2026-05' },
      remboursements: [{ id: 'r', montant: 400, date }],
    },
  ],
  tontines: [],
};

// The first two pages show the balance, 10 900. The third shows what came in: 10 000 + 500 + 3 000
// = 13 500, without the 400 repaid on the loan.
it.each<{ page: Type<unknown>; dit: RegExp }>([
  { page: AccueilGestion, dit: /Caisse.*? 10 900 FCFA/ },
  { page: EtatFinancier, dit: /Montant total caisse ?10 900 FCFA.*Don du maire/ },
  { page: Cotisations, dit: /13 500 FCFA.*Don du maire/ },
])('$page.name : une fonction coupée ne retire rien de la caisse', async ({ page, dit }) => {
  await tenue.ouvrir({}, AnnoncesEvenements);
  const coupees = { depenses: false, prets: false, tontine: false, evenements: false };
  // The type is redefined with its functions off before the page is created, so the first render
  // already sees them closed.
  const types = [{ id: 'dahira', prefixe: 'DAH', nom: 'Dahira', fonctions: coupees }];
  tenue.repondre('parametres', [{ id: 'typesGroupe', types }], 'typesGroupe');
  const ecran = TestBed.createComponent(page);
  ecran.detectChanges();
  tenue.remplir(ARGENT);
  // These two lists are not in ARGENT, so they get their own empty answer.
  for (const liste of ['recus', 'paiements']) tenue.repondre(liste, []);
  ecran.detectChanges();
  const vue = new EcranMonte(ecran);
  // `\s` also covers the no-break spaces used in formatted amounts; turning them into plain spaces
  // lets the patterns be written normally.
  expect(vue.dit().replace(/\s/g, ' ')).toMatch(dit);
  // Ce qui ajouterait une entrée de caisse, lui, est fermé.
  expect(vue.textes('button').filter((b) => /^(Nouvelle e|E)ntrée$/.test(b))).toEqual([]);
});

it('un compte sans groupe a une caisse vide, et non inconnue', async () => {
  await tenue.ouvrir(null);
  tenue.repondre('groupes', []);
  // Zero is a known amount; undefined would mean that a list is still awaited.
  expect(TestBed.runInInjectionContext(caisseDuGroupe)()).toBe(0);
});
