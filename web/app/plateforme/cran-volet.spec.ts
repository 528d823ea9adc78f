/*
 * Checks where a dragged panel settles, closed or at 700 or 400, given its height, its starting
 * height and its speed.
 */
import { crantVolet, seuilFermetureVolet } from './cran-volet';

// Positive speed means downwards. A throw needs some distance too: 35 px at 0.6 closes, 28 px at 2
// does not.
it.each([
  { cas: 'tiré de 80 px', hauteur: 320, attendu: 'fermer' },
  { cas: 'tiré de 60 px', hauteur: 340, attendu: 400 },
  { cas: 'lancé vers le bas', hauteur: 365, vitesse: 0.6, attendu: 'fermer' },
  { cas: 'lancé trop court', hauteur: 372, vitesse: 2, attendu: 400 },
  { cas: 'lancé vers le haut', hauteur: 435, vitesse: -0.6, attendu: 700 },
  { cas: 'monté de 50 px', hauteur: 450, attendu: 400 },
  { cas: 'monté de 60 px', hauteur: 460, attendu: 700 },
  { cas: 'agrandi, lancé vers le bas', depart: 700, hauteur: 660, vitesse: 0.6, attendu: 400 },
  { cas: 'agrandi, baissé de 60 px', depart: 700, hauteur: 640, attendu: 400 },
  { cas: 'agrandi, baissé très bas', depart: 700, hauteur: 300, attendu: 'fermer' },
])('volet $cas : $attendu', ({ hauteur, depart = 400, vitesse = 0, attendu }) => {
  expect(crantVolet(hauteur, depart, vitesse, [700, 400])).toBe(attendu);
});

it('un petit volet se ferme plus tôt', () => {
  // The expected values fit 18 % of the height with a floor of 60: 400 gives 72, while 150 would
  // give 27.
  expect([150, 400, 600].map(seuilFermetureVolet)).toEqual([60, 72, 108]);
});
