/*
 * Types into Tel through a small host form and compares the text shown, the international value
 * bound to the form, and the country and digits sent by detail. Characters go in one at a time,
 * because the field is regrouped after each and the next must land at the cursor it leaves. The
 * country list is then driven by keyboard and click, down to where focus returns.
 */
import { Component, signal } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { type DetailTel, Tel } from './champ-tel';

@Component({
  imports: [Tel],
  template: `<w-tel [(valeur)]="valeur" [indDefaut]="pays()" (detail)="detail = $event" />`,
})
class Formulaire {
  readonly valeur = signal('');
  readonly pays = signal('221');
  detail?: DetailTel;
}

let ecran: ComponentFixture<Formulaire>;
const hote = () => ecran.nativeElement as HTMLElement;
const numero = () => hote().querySelector<HTMLInputElement>('.w-tel-num')!;
const code = () => hote().querySelector('.code')!;

beforeEach(() => {
  Element.prototype.scrollIntoView = vi.fn();
  ecran = TestBed.createComponent(Formulaire);
  // Focus, document.activeElement and clicks on the body need the host in the page.
  document.body.append(hote());
  ecran.detectChanges();
});
afterEach(() => Reflect.deleteProperty(Element.prototype, 'scrollIntoView'));

/** Tape à l'endroit du curseur, comme un clavier. */
function taper(texte: string): void {
  for (const signe of texte) {
    const champ = numero();
    champ.focus();
    const debut = champ.selectionStart!;
    champ.setRangeText(signe, debut, champ.selectionEnd!, 'end');
    champ.dispatchEvent(new Event('input', { bubbles: true }));
    ecran.detectChanges();
  }
}

// A leading zero stays while the digits are too few and falls once the number is complete:
// 0701234567 gives 70 123 45 67. Digits past a full number are dropped, +33 moves to the country
// code, and +3 alone is text without a value.
it.each([
  { tape: '070123456', montre: '07 012 34 56', valeur: '+221 07 012 34 56' },
  { tape: '0701234567', montre: '70 123 45 67', valeur: '+221 70 123 45 67' },
  { tape: '70123456789', montre: '70 123 45 67', valeur: '+221 70 123 45 67' },
  { tape: '+33612345678', montre: '6 12 34 56 78', valeur: '+33 6 12 34 56 78' },
  { tape: '+3', montre: '+3', valeur: '' },
])('$tape se lit « $montre »', ({ tape, montre, valeur }) => {
  taper(tape);
  expect(numero().value).toBe(montre);
  expect(ecran.componentInstance.valeur()).toBe(valeur);
});

// detail keeps the country 221 with an empty number. The lone + must also survive the value
// turning empty, or the field would be reread as blank.
it('un « + » à la place du numéro ne laisse pas l’ancien au formulaire', () => {
  taper('701234567');
  numero().select();
  taper('+');
  const { valeur, detail } = ecran.componentInstance;
  expect([numero().value, valeur(), detail]).toEqual(['+', '', { indicatif: '221', tel: '' }]);
});

// The place is counted in digits, not characters: in 07 012 34 56, place 6 follows 07012; typing 9
// makes ten digits, the zero falls, and the cursor ends after 70 129.
it.each([
  { cas: 'un blanc se déplace', depart: '70 123 45', place: 2, tape: '98', apres: '70 98|' },
  { cas: 'le numéro est plein', depart: '70 123 45 67', place: 2, tape: '98', apres: '70 98|' },
  { cas: 'le zéro de tête tombe', depart: '07 012 34 56', place: 6, tape: '9', apres: '70 129|' },
])('garde le curseur après le chiffre tapé quand $cas', ({ depart, place, tape, apres }) => {
  taper(depart);
  numero().setSelectionRange(place, place);
  taper(tape);
  const { value, selectionStart } = numero();
  expect(`${value.slice(0, selectionStart!)}|`).toBe(apres);
});

it('relit une valeur venue d’ailleurs, jamais la sienne', () => {
  ecran.componentInstance.pays.set('33');
  ecran.componentInstance.valeur.set('0612345678');
  ecran.detectChanges();
  expect([code().textContent?.trim(), numero().value]).toEqual(['+33', '6 12 34 56 78']);

  // Once the form holds this value, a new default country is no reason to reread it: the code
  // stays +33.
  taper('9');
  ecran.componentInstance.pays.set('221');
  ecran.detectChanges();
  expect(code().textContent?.trim()).toBe('+33');
});

describe('la liste des pays', () => {
  const liste = () => hote().querySelector<HTMLInputElement>('[role=combobox]');
  const touche = (key: string) => {
    liste()!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
    ecran.detectChanges();
  };
  // The search box exists only while the list is open, hence the wait before filling it.
  const chercher = async (texte: string) => {
    (code() as HTMLElement).click();
    await ecran.whenStable();
    liste()!.value = texte;
    liste()!.dispatchEvent(new Event('input'));
    ecran.detectChanges();
  };

  // Eight digits regroup in pairs under 225. Setting a field's value from code fires no change
  // event, so Tel sends its own, once.
  it('regroupe le numéro pour le pays choisi au clavier, et prévient le formulaire', async () => {
    const change = vi.fn();
    hote().addEventListener('change', change);
    taper('70123456');
    await chercher('cote');
    touche('ArrowUp');
    touche('ArrowDown');
    touche('Enter');
    expect([liste(), document.activeElement]).toEqual([null, numero()]);
    expect(numero().value).toBe('70 12 34 56');
    expect(ecran.componentInstance.detail).toEqual({ indicatif: '225', tel: '70 12 34 56' });
    expect(change).toHaveBeenCalledOnce();
  });

  // volet plays a container listening on the document. It must receive no key at all, so the Enter
  // pressed on an empty result has to be stopped as well as Escape.
  it('ne ferme qu’elle-même avec Échap, et se ferme d’un clic ailleurs', async () => {
    const volet = vi.fn();
    document.addEventListener('keydown', volet);
    await chercher('zzz');
    touche('Enter');
    expect(hote().querySelector('[role=listbox]')?.textContent?.trim()).toBe('Aucun pays trouvé');
    touche('Escape');
    expect([liste(), document.activeElement]).toEqual([null, code()]);
    expect(volet).not.toHaveBeenCalled();
    document.removeEventListener('keydown', volet);

    await chercher('');
    document.body.click();
    ecran.detectChanges();
    expect(liste()).toBeNull();
  });
});
