/*
 * Tests the operation sheet against a hand-made `DonneesPerso` whose signals and spies each test
 * controls. `monter` registers that fake, mounts the component and returns the handles; a test
 * then types or taps, waits for stability, and reads the fields, the resulting cash or the
 * recorded calls. The clock is set to 12 March 2026 and the expected dates depend on it.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { SAISIE_PRECEDENTE } from '@commun/donnees/ecritures-argent';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { formatNombre } from '@commun/regles/argent/montants';
import type { OperationBusiness, TypeOperation } from '@commun/regles/perso/operations';
import { DonneesPerso } from '../donnees-perso';
import { VoletOperation } from './volet-operation';

/**
 * The expected sums come from here: 1 500 per Wax sold, a starting cash of 100 000, and a rent of
 * 50 000 from which earlier payments are deducted.
 */
const PROFIL = {
  id: 'g',
  nom: 'Wax Awa',
  configureLe: 1,
  capital: 100_000,
  loyer: 50_000,
  jourLoyer: 5,
  produits: [{ id: 'wax', nom: 'Wax', prix: 1500, cout: 900, stock: 2 }],
  clients: [{ id: 'fatou', nom: 'Fatou Sène', tel: '' }],
};

beforeEach(() => {
  // Only `Date` is faked: real timers keep running for `whenStable` and `vi.waitFor`. Months count
  // from 0, so 2 is March.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 12, 10) });
});
afterEach(() => vi.useRealTimers());

async function monter(type: TypeOperation) {
  // The same signal is served as `operations` and inside `listes`, so one `set` in a test updates
  // both ways of reading the list.
  const docs = signal<OperationBusiness[] | undefined>([]);
  const d = {
    devise: signal('FCFA'),
    lectureSeule: signal(false),
    business: signal(PROFIL),
    operations: docs,
    listes: { operations: { docs, erreur: signal(null) } },
    nb: formatNombre,
    // An unknown amount prints as "…", which lets a test tell it apart from a real zero.
    fmt: (n?: number) => (n === undefined ? '…' : `${formatNombre(n)} FCFA`),
    envoyee: vi.fn<DonneesPerso['envoyee']>(),
    ajouterOperation: vi.fn<DonneesPerso['ajouterOperation']>(() => Promise.resolve()),
    verserDansFinances: vi.fn<DonneesPerso['verserDansFinances']>(() => Promise.resolve()),
  };
  TestBed.configureTestingModule({ providers: [{ provide: DonneesPerso, useValue: d }] });
  const ecran = TestBed.createComponent(VoletOperation);
  // `type` is a required input: reading it before it is set throws, so this comes before the first
  // change detection.
  ecran.componentRef.setInput('type', type);
  // Subscribed before any tap, because an output does not replay what it has already emitted.
  const ferme = new Promise((fini) => ecran.componentInstance.fermer.subscribe(fini));
  const stable = () => ecran.whenStable();
  const e = new EcranMonte(ecran);
  const toucher = async (texte: string) => {
    e.bouton(texte)!.click();
    await stable();
  };
  ecran.autoDetectChanges();
  await stable();
  return { d, docs, e, ecran, ferme, stable, toucher };
}

/**
 * `\s` also matches non-breaking spaces, so the expected figures can be written with ordinary
 * ones.
 */
const lisible = (texte: string) => texte.replace(/\s/g, ' ');

it('propose le prix du produit, laisse le changer, et note la vente à crédit d’un client connu', async () => {
  const { d, e, ferme, stable, toucher } = await monter('vente');
  await toucher('Wax');
  e.taper({ op_qte: '3' });
  await stable();
  expect(lisible(e.champ('op_mt').value)).toBe('4 500');
  expect(e.dit()).toContain('Stock : 2');
  e.taper({ op_mt: '4000' });
  await stable();
  // The typed 4 000 replaces the proposal, while the help line keeps the unit price and flags the
  // change.
  expect(e.dit()).toContain('1 500 FCFA × 3 (modifié)');
  // Going from 3 to 4 drops the typed 4 000, and the proposal returns: 4 × 1 500 = 6 000.
  await toucher('+');
  expect(lisible(e.champ('op_mt').value)).toBe('6 000');

  await toucher('À crédit');
  // An unpaid sale brings in no cash, so the total stays at the capital.
  expect(e.textes('.w-total b')).toEqual(['100 000 FCFA']);
  await toucher('Enregistrer');
  expect(e.textes('[role=alert]')).toEqual(['Une vente à crédit a besoin du nom du client']);
  await toucher('Fatou Sène');
  // Deux appuis, une seule vente.
  e.bouton('Enregistrer')!.click();
  e.bouton('Enregistrer')!.click();
  expect(await ferme).toBe('Vente à crédit enregistrée');
  // On arrays `toMatchObject` also compares the length, so this single entry proves the second tap
  // sent nothing.
  expect(d.ajouterOperation.mock.calls.map(([vente]) => vente)).toMatchObject([
    {
      type: 'vente',
      date: '2026-03-12',
      montant: 6000,
      payee: false,
      clientId: 'fatou',
      produitId: 'wax',
      quantite: 4,
      prixUnitaire: 1500,
    },
  ]);
});

it('propose ce qui reste du loyer d’un mois passé, une fois les opérations connues', async () => {
  const { d, docs, e, ecran, stable } = await monter('loyer');
  ecran.componentRef.setInput('an', 2026);
  ecran.componentRef.setInput('mois', 1);
  // `undefined` means the list has not arrived: the field must stay empty and the total unknown,
  // not show the full rent.
  docs.set(undefined);
  await stable();
  expect(e.champ('op_mt').value).toBe('');
  expect(e.textes('.w-total b')).toEqual(['…']);

  // 50 000 of rent less 20 000 already paid leaves 30 000, and the cash becomes 100 000 − 20 000 −
  // 30 000 = 50 000.
  docs.set([{ id: 'a', type: 'loyer', date: '2026-02-03', montant: 20_000 }]);
  await stable();
  expect(lisible(e.champ('op_mt').value)).toBe('30 000');
  expect(e.champ('op_date').value).toBe('2026-02-28');
  expect(e.dit()).toContain('Reste à payer pour février');
  expect(e.textes('.w-total b')).toEqual(['50 000 FCFA']);

  // La liste l'apporte avant la réponse : il ne se paie pas deux fois, et la somme ne s'efface pas.
  d.envoyee.mockReturnValue('b');
  // This promise never settles, which holds the sheet in the moment between the list update and
  // the reply.
  d.ajouterOperation.mockReturnValueOnce(new Promise(() => undefined));
  e.bouton('Enregistrer')!.click();
  // Counted twice, the payment would bring the cash down to 20 000, and the rent left to propose
  // would fall to 0.
  docs.update((docs) => [
    ...docs!,
    { id: 'b', type: 'loyer', date: '2026-02-28', montant: 30_000 },
  ]);
  await stable();
  expect([lisible(e.champ('op_mt').value), ...e.textes('.w-total b')]).toEqual([
    '30 000',
    '50 000 FCFA',
  ]);
});

it('reste ouverte pendant l’envoi, et quand c’est la saisie d’avant qui était passée', async () => {
  const { d, e, ecran, stable, toucher } = await monter('retrait');
  e.taper({ op_mt: '20000', op_lib: ' Pour la maison ' });
  let echouer: (cause: Error) => void = () => undefined;
  // The promise runs its callback at once, so `echouer` is the real rejection before the tap on
  // "Enregistrer".
  d.verserDansFinances.mockReturnValueOnce(new Promise((_, refuser) => (echouer = refuser)));
  await toucher('Enregistrer');
  // Cancelling during the send must not close the sheet; the disabled button checked next shows it
  // is still there.
  await toucher('Annuler');
  expect(e.bouton('Enregistrement…')!.disabled).toBe(true);
  echouer(new ErreurApi('precedente', SAISIE_PRECEDENTE));
  await stable();
  await vi.waitFor(() =>
    expect(e.textes('[role=alert]')[0]).toMatch(/^Votre saisie précédente était bien/),
  );
  expect(d.verserDansFinances).toHaveBeenCalledExactlyOnceWith(
    20_000,
    '2026-03-12',
    'Pour la maison',
    ecran.componentInstance,
  );
});
