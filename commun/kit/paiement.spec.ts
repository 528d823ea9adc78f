/*
 * Renders four payment components with chosen inputs and compares what they expose: accessible
 * names, checked states, image alt texts, classes and drawn widths. Every case goes through
 * montrer, which gives back a fixture already rendered once, and reads its host element through
 * hoteDe. The clipboard case also replaces the global navigator, and puts it back at its end.
 */
import { type Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { InstructionsOm } from './etapes-orange-money';
import { Etoiles } from './etoiles';
import { LogoMode } from './logo-mode';
import { ChoixMode } from './modes-paiement';

function montrer<T>(composant: Type<T>, entrees: Record<string, unknown>) {
  const vue = TestBed.createComponent(composant);
  // Inputs go in before the first detectChanges: Angular throws when a required input is read
  // while still unset.
  for (const [nom, valeur] of Object.entries(entrees)) vue.componentRef.setInput(nom, valeur);
  vue.detectChanges();
  return vue;
}
const hoteDe = (vue: { nativeElement: unknown }) => vue.nativeElement as HTMLElement;

describe('les modes de paiement', () => {
  const choix = (entrees: Record<string, unknown>) =>
    [...hoteDe(montrer(ChoixMode, entrees)).querySelectorAll('button')].map((bouton) =>
      [bouton.ariaLabel, bouton.ariaChecked, bouton.className].join('|'),
    );

  it('met après les autres ceux qui donnent un reçu', () => {
    const modes = ['Espèces', 'Wave', 'Orange Money', 'Virement Bancaire'];
    expect(choix({ modes, valeur: 'Wave' })).toEqual([
      'Wave|true|',
      'Orange Money|false|',
      'Espèces, reçu à confirmer|false|',
      'Virement Bancaire, reçu à confirmer|false|',
    ]);
    // No valeur is given, so no button is checked. sansRecu drops the receipt wording but keeps
    // the order, and the last of three buttons takes a class that none of the four above has.
    expect(choix({ modes: modes.slice(0, 3), sansRecu: true })).toEqual([
      'Wave|false|',
      'Orange Money|false|',
      'Espèces|false|seule',
    ]);
  });

  // Here tuile is the expected result, not the input, which is true in all four cases: the class
  // is wanted only where logos are drawn.
  it.each([
    { mode: 'Mode paie Wave', attendu: 'Wave', tuile: true },
    { mode: 'Carte bancaire', attendu: 'Visa Mastercard', tuile: true },
    { mode: 'Virement Bancaire', attendu: 'Virement', tuile: false },
    { mode: 'Chèque', attendu: 'Chèque', tuile: false },
  ])('montre « $mode »', ({ mode, attendu, tuile }) => {
    const hote = hoteDe(montrer(LogoMode, { mode, tuile: true }));
    const marques = [...hote.querySelectorAll('img')].map((image) => image.alt).join(' ');
    expect(marques || hote.textContent?.trim()).toBe(attendu);
    expect(hote.className).toBe(tuile ? 'tuile-logo' : '');
  });
});

// Notes go to the nearest half: 4.26 doubles to 8.52, rounds to 9 and gives 4,5, so four widths of
// 24 and one of 12. A note of 7 keeps its text but draws five stars.
it.each([
  { note: 4.26, texte: '4,5', pleines: '24 24 24 24 12' },
  { note: 4.24, texte: '4', pleines: '24 24 24 24' },
  { note: 0, texte: '0', pleines: '' },
  { note: 7, texte: '7', pleines: '24 24 24 24 24' },
])('dit une assiduité de $note', ({ note, texte, pleines }) => {
  const hote = hoteDe(montrer(Etoiles, { note }));
  expect(hote.ariaLabel).toBe(`Assiduité : ${texte} sur 5`);
  const largeurs = [...hote.querySelectorAll('svg svg')].map((svg) => svg.getAttribute('width'));
  expect(largeurs.join(' ')).toBe(pleines);
});

it('dit à qui envoyer par Orange Money, et copie les seuls chiffres du numéro', () => {
  // The copy is refused on purpose: a rejection left unhandled by the component would be reported
  // by Vitest as an error.
  const writeText = vi.fn().mockRejectedValue(new Error('refusé'));
  vi.stubGlobal('navigator', { userAgent: 'iPhone', clipboard: { writeText } });
  const hote = hoteDe(montrer(InstructionsOm, { numero: '+221 77 000', titulaire: 'Awa' }));
  expect(hote.textContent?.replace(/\s+/g, ' ').trim()).toBe(
    'Envoyez la somme à+221 77 000Awa Copier',
  );
  expect(hote.querySelector('a')).toBeNull();
  hote.querySelector('button')!.click();
  expect(writeText).toHaveBeenCalledWith('+22177000');
  vi.unstubAllGlobals();
});
