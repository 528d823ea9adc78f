/*
 * Checks that what a member types is saved at the right moment, with the right fields, and
 * outlives a changed record or a lost connection. The setup mounts the component on one record;
 * `changer` types in a field and leaves it, and `ecrits` reads back what the test server received.
 * Writes are asynchronous, so tests wait for them before comparing.
 */
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { Champs } from '@commun/regles/documents';
import type { EspaceMembre } from '../../etat/membre/espace-membre';
import { EspaceTenu } from '../../etat/membre/essais/espace-tenu';
import { MesInformations } from './mes-informations';

let tenu: EspaceTenu;
let e: EspaceMembre;
let monte: ComponentFixture<MesInformations>;
let ecran: EcranMonte;

beforeEach(() => {
  tenu = new EspaceTenu();
  e = tenu.ouvrir({ nom: 'Fall', tel: '77 000 11 22', indicatif: '221' });
  monte = TestBed.createComponent(MesInformations);
  ecran = new EcranMonte(monte);
  suivre();
});
afterEach(() => tenu.fermer());

/**
 * The record is an input here: a new server answer reaches the component only once it is copied in
 * and rendered.
 */
function suivre(): void {
  monte.componentRef.setInput('membre', e.membre());
  monte.detectChanges();
}
/**
 * `change` suits the name; the phone is kept on `focusout`, which has to bubble up to the host
 * that listens for it.
 */
function changer(id: string, valeur: string, fin = 'change'): void {
  ecran.taper({ [id]: valeur });
  ecran.champ(id).dispatchEvent(new FocusEvent(fin, { bubbles: true }));
}
const ecrits = (): Champs[] =>
  tenu.serveur.ecritures
    .filter(({ collection }) => collection === 'members')
    .map(({ data }) => data as Champs);

it('le pays reconnu en tapant reste, même si la fiche change entre-temps', async () => {
  ecran.taper({ 'p-tel': '+33 6 12' });
  tenu.repondre('members', [{ ...e.membre(), prenom: 'Awa Marie' }], 'awa');
  suivre();
  // Typing goes on from what the field now holds. The new record changes the first name but keeps
  // 221, so the recognised 33 must survive.
  changer('p-tel', `${ecran.champ('p-tel').value} 34 56 78`, 'focusout');
  await vi.waitUntil(() => ecrits().length);
  expect(ecrits()).toEqual([{ tel: '6 12 34 56 78', indicatif: '33' }]);
});

it('un pays choisi ne touche pas aux chiffres, et rien ne part avant d’avoir quitté les deux', async () => {
  // Sans mise en page, rien ne défile.
  Element.prototype.scrollIntoView = vi.fn();
  const champ = ecran.champ('p-tel');
  champ.focus();
  ecran.toucher('+221');
  ecran.toucher('Mali');
  expect([champ.value.replace(/ /g, ''), document.activeElement]).toEqual(['770001122', champ]);
  champ.blur();
  monte.detectChanges();
  // The nine digits of 770001122 are refused for Mali, which expects eight, and nothing is
  // written.
  expect(ecran.textes('.etat')).toEqual([expect.stringContaining('8 chiffres pour ce pays')]);

  champ.focus();
  ecran.toucher('+223');
  ecran.toucher('France');
  ecran.taper({ 'p-tel': '0612345678' });
  // The number is complete, but the focus is still in the field, so nothing may have left yet.
  expect(ecrits()).toEqual([]);
  champ.blur();
  await vi.waitUntil(() => ecrits().length);
  expect(ecrits()).toEqual([{ tel: '6 12 34 56 78', indicatif: '33' }]);
});

it('revenir à l’ancien nom s’enregistre quand le nouveau est déjà parti', async () => {
  changer('p-nom', 'Awa Diop');
  // The record still reads as before, so comparing with it alone would find nothing to save and
  // leave Diop on the server.
  changer('p-nom', 'Awa Fall');
  await vi.waitUntil(() => ecrits().length === 2);
  expect(ecrits().at(-1)).toEqual({ prenom: 'Awa Fall', nom: '' });
});

it('ce qui se tapait à la coupure part au retour du réseau', async () => {
  const { horsLigne } = TestBed.inject(ClientDonnees);
  const connecte = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('coupé')));
  window.dispatchEvent(new Event('offline'));
  await vi.waitUntil(() => horsLigne());
  changer('p-nom', 'Awa Diop');
  monte.detectChanges();
  expect(ecran.textes('.etat')).toEqual(['⚠ Pas de connexion internet']);

  vi.stubGlobal('fetch', tenu.serveur.fetch);
  connecte.mockReturnValue(true);
  window.dispatchEvent(new Event('online'));
  await vi.waitUntil(() => !horsLigne());
  // Rendering lets the component's effect run, and that effect resumes the save put aside during
  // the cut.
  monte.detectChanges();
  await vi.waitUntil(() => ecrits().length);
  expect(ecrits()).toEqual([{ prenom: 'Awa Diop', nom: '' }]);
  connecte.mockRestore();
});

it('ce qui suit se montre quand les noms sont là, ou refusés, et ne repart plus', () => {
  const posee = () => monte.componentInstance.posee();
  tenu.repondre('commissions', []);
  expect(posee()).toBe(false);
  tenu.refuser('members', 'g');
  expect(posee()).toBe(true);
  // Asking for the refused list again must not hide what was already shown.
  e.listes.membres.reessayer();
  TestBed.tick();
  expect(posee()).toBe(true);
});
