/*
 * Checks enChiffres on whole strings, then the document listeners on a field that gets input
 * events without beforeinput.
 */
import { enChiffres, garderLesNombres } from './champs-nombre';

it.each([
  ['5.000', '5000'],
  ['1.250.000', '1250000'],
  ['5 000,00', '5000'],
  ['12\u202f500', '12500'],
  ['.', ''],
  ['-40', '-40'],
])('« %s » entre comme « %s »', (tape, garde) => expect(enChiffres(tape)).toBe(garde));

it('un clavier qui n’annonce rien n’écrit pas cinq francs pour cinq mille', () => {
  garderLesNombres();
  const champ = document.body.appendChild(document.createElement('input'));
  champ.type = 'number';
  // 5 then .0 reads 5.0; the point goes at once, leaving 50, then 500 and 5000.
  for (const chiffre of ['5', '.0', '0', '0']) {
    champ.value += chiffre;
    champ.dispatchEvent(new InputEvent('input', { bubbles: true }));
  }
  expect(champ.value).toBe('5000');
  champ.remove();
});
