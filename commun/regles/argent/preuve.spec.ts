/*
 * Checks the limits on a proof image: accepted type and weight, reduced size, and the weight as
 * text.
 */
import { dimensionsReduites, erreurImagePreuve, tailleLisible } from './preuve.ts';

const PAS_UNE_IMAGE = "Choisissez une image (capture d'écran ou photo).";

// An empty type skips the type check but not the weight check. The last size is exactly 25 ×
// 1,048,576, still accepted.
it.each([
  ['image/svg+xml', 10, PAS_UNE_IMAGE],
  ['application/pdf', 10, PAS_UNE_IMAGE],
  ['', 30_000_000, "Image trop lourde : choisissez une capture d'écran."],
  ['', 10, null],
  ['image/png', 26_214_400, null],
])('preuve de type « %s », %d octets : %s', (type, octets, attendu) => {
  expect(erreurImagePreuve(type, octets)).toBe(attendu);
});

// 1280 / 4000 = 0.32, so 3000 becomes 960. A side that would round to 0 is kept at 1.
it.each([
  [4000, 3000, 1280, 960],
  [800, 600, 800, 600],
  [100_000, 1, 1280, 1],
  [0, 600, 0, 0],
])('%d × %d se réduit à %d × %d', (largeur, hauteur, l, h) => {
  expect(dimensionsReduites(largeur, hauteur)).toEqual({ l, h });
});

it.each([
  [0, '1 Ko'],
  [1_048_575, '1024 Ko'],
  [1_048_576, '1 Mo'],
  [2_621_440, '2,5 Mo'],
])('%d octets : %s', (octets, attendu) => {
  expect(tailleLisible(octets)).toBe(attendu);
});
