/*
 * Mounts the book with made-up data and checks three things: the rent still owed with credit kept
 * out of the till, the deletion of a row including its failure, and the gradual display of a long
 * month. The data service and the dialogues are plain objects, while the totals, the grouping and
 * the child components are the real ones. `monter` builds each scene and returns helpers that
 * press a button or change the month.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { erreurReseau } from '@commun/donnees/erreur-api';
import { Dialogues } from '@commun/kit/dialogues';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { ProfilBusiness } from '@commun/regles/perso/business';
import type { OperationBusiness } from '@commun/regles/perso/operations';
import { DonneesPerso } from '../donnees-perso';
import { LivreBusiness } from './livre-business';

/**
 * The rent of 50 000, against the 20 000 paid in `OPERATIONS`, leaves the 30 000 expected for
 * February.
 */
const PROFIL: ProfilBusiness = {
  id: 'g',
  nom: 'Wax Awa',
  activite: 'Commerce',
  forme: 'individuel',
  capital: 100_000,
  loyer: 50_000,
  jourLoyer: 5,
  produits: [],
  clients: [],
  configureLe: 1,
};
const vente = { type: 'vente', libelle: 'Pagne', montant: 10_000 } as const;
/**
 * An unpaid sale, a partial rent payment and a withdrawal whose `lien` changes the confirmation
 * text. The first two fall in February, the last in March.
 */
const OPERATIONS: OperationBusiness[] = [
  { id: 'v', ...vente, date: '2026-02-14', payee: false, clientNom: 'Khady Gueye' },
  { id: 'l', type: 'loyer', montant: 20_000, date: '2026-02-20' },
  { id: 'r', type: 'retrait', montant: 5_000, date: '2026-03-02', lien: 'e' },
];

// Faking `Date` alone leaves the real timers running for Angular and `vi.waitFor`. Months count
// from 0, so today is 10 March 2026.
beforeEach(() => vi.useFakeTimers({ now: new Date(2026, 2, 10), toFake: ['Date'] }));
afterEach(() => vi.useRealTimers());

async function monter(mois: number, operations = OPERATIONS) {
  const supprimerOperation = vi.fn<DonneesPerso['supprimerOperation']>(() => Promise.resolve());
  const d = {
    business: signal(PROFIL),
    operations: signal(operations),
    devise: signal('FCFA'),
    lectureSeule: signal(false),
    nb: String,
    // No thousands separator, so the expected texts do not depend on a locale.
    fmt: (n: number) => `${n} FCFA`,
    supprimerOperation,
  };
  // Each confirmation is accepted, so pressing the cross leads straight to the deletion.
  const dialogues = {
    demander: vi.fn<Dialogues['demander']>(() => Promise.resolve(true)),
    dire: vi.fn<Dialogues['dire']>(),
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: DonneesPerso, useValue: d },
      { provide: Dialogues, useValue: dialogues },
    ],
  });
  const ecran = TestBed.createComponent(LivreBusiness);
  const montrer = async (numero: number) => {
    // These inputs are required: they must be set before the first change detection, or reading
    // them throws. `dernier` is true for month 2, the month of the faked clock.
    for (const [nom, valeur] of Object.entries({ an: 2026, mois: numero, dernier: numero === 2 })) {
      ecran.componentRef.setInput(nom, valeur);
    }
    ecran.autoDetectChanges();
    await ecran.whenStable();
  };
  await montrer(mois);
  const e = new EcranMonte(ecran);
  const toucher = async (texte: string) => {
    e.bouton(texte)!.click();
    await ecran.whenStable();
  };
  return { e, ecran, montrer, toucher, supprimerOperation, dialogues };
}

it('un mois passé montre le reste de son loyer, et son crédit hors de la caisse', async () => {
  const { e, ecran, toucher } = await monter(1);
  expect(e.textes('.echeances b')).toEqual(['Loyer en retard : 30 000 à payer']);
  // The latest day comes first: −20 000 for the rent of 20 February, then 0 for the 14th, because
  // a sale on credit brings no cash in.
  expect(e.textes('.w-jour > .w-montant')).toEqual(['-20000 FCFA', '0 FCFA']);
  expect(e.dit()).toContain('Vente · Khady Gueye · à crédit');
  const ouvrir = vi.fn();
  ecran.componentInstance.ouvrir.subscribe(ouvrir);
  await toucher('Payer');
  expect(ouvrir).toHaveBeenCalledWith('loyer');
});

it('une ligne armée se supprime, reste quand l’envoi échoue, et se désarme au mois suivant', async () => {
  const { e, montrer, toucher, supprimerOperation, dialogues } = await monter(2);
  const croix = () => e.hote.querySelector<HTMLElement>('[aria-label="Supprimer cette opération"]');
  expect(croix()).toBeNull();
  await toucher('Versé dans mes finances');

  // Rejects one call; the row must then stay armed so that the person can try again.
  supprimerOperation.mockRejectedValueOnce(erreurReseau());
  croix()!.click();
  await vi.waitFor(() => expect(dialogues.dire).toHaveBeenCalled());
  expect(dialogues.demander.mock.lastCall?.[0].texte).toContain('sera supprimée aussi');
  expect(dialogues.dire).toHaveBeenLastCalledWith('Pas de connexion au serveur : réessayez', true);
  expect(croix()).not.toBeNull();

  // Going away and coming back shows that arming is not remembered for a month.
  await montrer(1);
  await montrer(2);
  expect(croix()).toBeNull();
});

it('six cents opérations se montrent à mesure, et leur jour garde son total', async () => {
  const ventes = Array.from({ length: 600 }, (_, n) => ({
    ...vente,
    id: `v${n}`,
    date: '2026-03-05',
  }));
  const { e } = await monter(2, ventes);
  expect(e.textes('w-operations-mois .w-ligne')).toHaveLength(40);
  // The total covers the whole day, not just the 40 rows shown: 600 × 10 000 = 6 000 000, with 600
  // − 40 = 560 rows still to show.
  expect(e.textes('.w-jour > .w-montant')).toEqual(['+6000000 FCFA']);
  expect(e.bouton('Afficher la suite (560)')).toBeDefined();
});
