/*
 * Pins the hover and press colours computed for a background: white gets darker, dark green
 * lighter, and gold has its own pair.
 */
import { teintesHalo } from './teintes-halo';

/**
 * When the background is transparent or written in an unknown form, this ink comes back at 0.12
 * and 0.22 opacity.
 */
const ENCRE = 'rgb(20, 63, 46)';

it.each([
  {
    cas: 'blanc',
    fond: 'rgb(255, 255, 255)',
    attendu: ['rgba(224, 224, 224, 1)', 'rgba(199, 199, 199, 1)'],
  },
  { cas: 'vert sombre', fond: ENCRE, attendu: ['rgba(58, 94, 79, 1)', 'rgba(91, 121, 109, 1)'] },
  {
    cas: 'à demi transparent',
    fond: 'rgba(0, 0, 0, 0.5)',
    attendu: ['rgba(41, 41, 41, 0.9)', 'rgba(77, 77, 77, 0.9)'],
  },
  {
    cas: 'transparent',
    fond: 'rgba(0, 0, 0, 0)',
    attendu: ['rgba(20, 63, 46, 0.12)', 'rgba(20, 63, 46, 0.22)'],
  },
  {
    cas: 'écriture inconnue',
    fond: 'color(srgb 1 1 1)',
    attendu: ['rgba(20, 63, 46, 0.12)', 'rgba(20, 63, 46, 0.22)'],
  },
  {
    cas: 'or',
    fond: 'rgb(233, 185, 73)',
    attendu: ['rgb(217, 163, 34)', 'rgb(200, 150, 42)'],
  },
])('$cas', ({ fond, attendu: [survol, appui] }) => {
  expect(teintesHalo(fond, ENCRE)).toEqual({ survol, appui });
});
