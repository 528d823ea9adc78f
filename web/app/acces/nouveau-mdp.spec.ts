/*
 * Exercises the new-password form as mounted in the page: choisir types into both fields and
 * clicks the button, vue reads back messages and fields, and choisis collects what the choisi
 * output emits. The setup rebuilds all three variables before each test, so no emission carries
 * over.
 */
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { NouveauMdp } from './nouveau-mdp';

let ecran: ComponentFixture<NouveauMdp>;
let choisis: string[];
let vue: EcranMonte;

beforeEach(() => {
  ecran = TestBed.createComponent(NouveauMdp);
  ecran.componentRef.setInput('prenom', 'Awa');
  vue = new EcranMonte(ecran);
  // The host has to be in the document: an element outside it cannot take focus, and the refusal
  // cases read document.activeElement.
  document.body.append(vue.hote);
  choisis = [];
  ecran.componentInstance.choisi.subscribe((mdp) => choisis.push(mdp));
  ecran.detectChanges();
});

function choisir(nmNouv: string, nmConf: string): void {
  vue.taper({ nmNouv, nmConf });
  ecran.detectChanges();
  vue.hote.querySelector<HTMLButtonElement>('.w-btn')!.click();
  ecran.detectChanges();
}

// The first row breaks two rules, too short and not confirmed, yet expects one message: the
// password is checked before its confirmation. The second contains the first name Awa given in the
// setup.
it.each([
  ['court1', 'autre', 'nmNouv', '8 caractères minimum'],
  ['tabaski-awa1', 'tabaski-awa1', 'nmNouv', 'Le mot de passe ne doit contenir ni votre nom'],
  ['tabaski-21', 'tabaski-12', 'nmConf', 'Les deux mots de passe ne sont pas identiques.'],
])('refuse « %s » sous le champ fautif seulement', (nouv, conf, fautif, message) => {
  choisir(nouv, conf);
  expect(vue.textes('.w-msg-champ')).toEqual([expect.stringContaining(message)]);
  expect(vue.champ(fautif).getAttribute('aria-invalid')).toBe('true');
  expect(document.activeElement).toBe(vue.champ(fautif));
  expect(choisis).toEqual([]);
});

it('rend le mot de passe une fois contrôlé, mais pas pendant un envoi', () => {
  choisir('tabaski-21', 'tabaski-21');
  expect(vue.textes('.tenue')).toHaveLength(3);
  expect(choisis).toEqual(['tabaski-21']);

  ecran.componentRef.setInput('envoi', true);
  ecran.detectChanges();
  // Called directly, so the guard on envoi inside valider is what keeps choisis at one entry.
  ecran.componentInstance.valider();
  expect(choisis).toHaveLength(1);
  expect(vue.textes('.w-btn')).toEqual(['Enregistrement…']);

  ecran.componentInstance.vider();
  ecran.detectChanges();
  expect([vue.champ('nmNouv').value, vue.champ('nmConf').value]).toEqual(['', '']);
});
