/*
 * Drives the mounted assistant through its rendered page, with a small hand-made object in place
 * of DonneesPerso. monter() builds the component and hands back helpers that act as a person would
 * (press, type, jump to a step) and wait for the page to settle, so an assertion after an await
 * sees the updated screen. What leaves the assistant is read from two mocks: enregistrer for the
 * profile sent and fini for the closing sentence. The scenarios cover a first setup, a change to
 * an existing business, and a stock correction.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { erreurReseau } from '@commun/donnees/erreur-api';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { ProfilBusiness, SaisieBusiness } from '@commun/regles/perso/business';
import type { OperationBusiness } from '@commun/regles/perso/operations';
import { DonneesPerso } from '../donnees-perso';
import { AssistantBusiness } from './assistant-business';

type Enregistrer = DonneesPerso['enregistrerBusiness'];

const produit = (id: string, nom: string) => ({ id, nom, prix: 5000, cout: 3000, stock: null });

beforeEach(() => {
  // A plain assignment, not a spy, so restoring mocks does not undo it.
  Element.prototype.scrollIntoView = () => undefined;
  // aller() calls scrollTo(0, 0) after each accepted move; the stub keeps these tests independent
  // of the DOM's own scrolling.
  vi.spyOn(window, 'scrollTo').mockImplementation(() => undefined);
});

/**
 * Without a profile the assistant runs as a first setup, because premiere is derived from initial;
 * passing one switches it to edit mode.
 */
async function monter(
  initial: ProfilBusiness | null = null,
  operations: readonly OperationBusiness[] = [],
) {
  // Saving succeeds by default; a test that needs a failure overrides a single call.
  const enregistrer = vi.fn<Enregistrer>(() => Promise.resolve());
  const d = {
    devise: signal('FCFA'),
    lectureSeule: signal(false),
    operations: signal(operations),
    enregistrerBusiness: enregistrer,
    nb: String,
    fmt: (n: number) => `${n} FCFA`,
  };
  TestBed.configureTestingModule({ providers: [{ provide: DonneesPerso, useValue: d }] });
  const ecran = TestBed.createComponent(AssistantBusiness);
  // Inputs are set before change detection starts, so the first render already shows the right
  // profile.
  ecran.componentRef.setInput('initial', initial);
  ecran.componentRef.setInput('premiere', !initial);
  const fini = vi.fn<(dit?: string) => void>();
  ecran.componentInstance.fini.subscribe(fini);
  ecran.autoDetectChanges();
  await ecran.whenStable();
  const e = new EcranMonte(ecran);
  const toucher = async (texte: string) => {
    e.bouton(texte)!.click();
    await ecran.whenStable();
  };
  const taper = async (valeurs: Record<string, string>) => {
    e.taper(valeurs);
    await ecran.whenStable();
  };
  // n counts from 1, like the « Étape 4 sur 6 » on screen, while the node list counts from 0.
  const etape = async (n: number) => {
    e.hote.querySelectorAll<HTMLElement>('.etapes button')[n - 1]!.click();
    await ecran.whenStable();
  };
  return { e, ecran, enregistrer, fini, toucher, taper, etape };
}

it('met un commerce en place ; un envoi sans réponse se refait tel quel', async () => {
  const { e, enregistrer, fini, toucher, taper } = await monter();
  await taper({ ab_nom: 'A' });
  await toucher('Continuer');
  expect(e.textes('[role=alert]')).toEqual(['Donnez un nom à votre business']);
  expect(e.champ('ab_nom').getAttribute('aria-invalid')).toBe('true');

  // « Commerce » est une activité proposée : la suite tapée n'en est pas coupée.
  await taper({ ab_nom: 'Wax Awa', ab_act: 'Commerce' });
  expect(e.textes('[role=alert]')).toEqual([]);
  expect(e.champ('ab_act').value).toBe('Commerce');
  await taper({ ab_act: 'Commerce de tissus' });
  await toucher('Continuer');
  await toucher('Continuer');
  await taper({ ab_cap: '12a34' });
  expect(e.champ('ab_cap').value).toBe('1\u00a0234');
  await toucher('Continuer');
  await toucher('Ajouter un produit');
  await toucher('Continuer');
  await toucher('Passer');
  expect(e.dit()).toContain('Wax Awa · Commerce de tissus');

  // Just the first save is rejected; the second press falls back to the resolving default.
  enregistrer.mockRejectedValueOnce(erreurReseau());
  await toucher('Commencer');
  expect(e.textes('[role=alert]')).toEqual(['Pas de connexion au serveur : réessayez']);
  await toucher('Commencer');
  expect(fini).toHaveBeenCalledExactlyOnceWith('Votre business est prêt');
  // Both attempts must carry equal arguments, which shows that a failed send leaves the form
  // untouched.
  const [perdu, refait] = enregistrer.mock.calls;
  expect(refait).toEqual(perdu);
  // La ligne restée sans nom ne part pas.
  expect(refait![0]).toMatchObject({ nom: 'Wax Awa', capital: 1234, produits: [] });
  expect(refait![1]).toBe(true);
});

it('change un commerce : un saut s’arrête à la première étape en faute', async () => {
  const initial = {
    id: 'g',
    configureLe: 1,
    nom: 'Wax Awa',
    activite: 'Couture',
    jourLoyer: 5,
    produits: [produit('s', 'Sucre'), produit('a', 'Thé'), produit('b', 'Café')],
    clients: [],
  } satisfies ProfilBusiness & Partial<SaisieBusiness>;
  const { e, ecran, enregistrer, fini, toucher, taper, etape } = await monter(initial);
  await etape(4);
  // « the » equals « Thé » once case and accents are ignored, so product b becomes the duplicate.
  // The move back to step 1 that follows still works, since going backwards checks nothing.
  await taper({ ab_b: 'the' });
  await etape(1);
  // Ce qui arrive d'ailleurs ne défait pas la saisie commencée.
  ecran.componentRef.setInput('initial', { ...initial, nom: 'Autre' });
  await etape(5);
  expect(e.dit()).toContain('Étape 4 sur 6');
  expect(e.textes('[role=alert]')).toEqual(['Deux produits portent le même nom']);
  expect(e.champ('ab_b').getAttribute('aria-invalid')).toBe('true');

  // Removes the first row so the others shift: the next edit must still reach product b by its id.
  e.hote.querySelector<HTMLElement>('[aria-label="Retirer Sucre"]')!.click();
  await ecran.whenStable();
  await taper({ ab_b: 'Bissap' });
  await etape(6);
  await toucher('Enregistrer');
  expect(fini).toHaveBeenCalledExactlyOnceWith('Business enregistré');
  // The third argument is the profile the form started from, not the « Autre » one that came in
  // later.
  expect(enregistrer.mock.calls[0]).toMatchObject([
    { nom: 'Wax Awa', produits: [{ nom: 'Thé' }, { nom: 'Bissap' }] },
    false,
    initial,
  ]);
});

it('le stock se corrige par ce qu’il en reste', async () => {
  const suivis = ['Thé', 'Lait'].map((nom) => ({ ...produit(nom, nom), stock: 24 }));
  const initial = {
    id: 'g',
    configureLe: 1,
    nom: 'Wax Awa',
    activite: 'Couture',
    produits: suivis,
  };
  const notee = (type: 'vente' | 'achat', quantite: number): OperationBusiness[] =>
    suivis.map(({ id }) => ({ id: type + id, type, produitId: id, quantite }));
  const { e, enregistrer, toucher, etape } = await monter(initial, [
    ...notee('vente', 17),
    ...notee('achat', 40),
  ]);
  await etape(4);
  const stocks = [...e.hote.querySelectorAll<HTMLInputElement>('.prix label:last-child input')];
  // 24 at the start − 17 sold + 40 bought = 47 left.
  expect(stocks.map(({ value }) => value)).toEqual(['47', '47']);
  stocks[0]!.value = '3';
  // Chiffres reads the field on its input event; setting value alone would change nothing in the
  // form.
  stocks[0]!.dispatchEvent(new Event('input'));
  await etape(6);
  await toucher('Enregistrer');
  // 24 au départ, 3 comptés : il en manque 44.
  expect(enregistrer.mock.calls[0]![0].produits.map(({ stock }) => stock)).toEqual([-20, 24]);
});
