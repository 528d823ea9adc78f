/*
 * Checks the geometry of the tour with plain numbers on a 360 by 740 screen: the frame around an
 * element, the side where the card goes, and the path of the veil. The cases sit around the limits
 * where the result switches, so changing a margin or a minimum in the geometry changes the figures
 * expected here.
 */
import { BAS_CARTE, cadrer, placer, tracerVoile } from './place-visite';

const ecran = { l: 360, h: 740 };
const boite = (left: number, top: number, width: number, height: number) =>
  new DOMRect(left, top, width, height);

// For the too long one, the bottom edge 2106 is cut to 740 - 8 = 732, and 732 - 94 leaves 638. The
// thin one would be 14 high and is raised to 24.
it.each([
  { cas: 'au milieu', b: boite(20, 100, 200, 50), cadre: { x: 14, y: 94, l: 212, h: 62 } },
  { cas: 'tout en haut', b: boite(20, 0, 200, 50), cadre: { x: 14, y: 8, l: 212, h: 48 } },
  { cas: 'mince', b: boite(20, 100, 8, 2), cadre: { x: 14, y: 94, l: 20, h: 24 } },
  { cas: 'trop large', b: boite(-10, 100, 400, 50), cadre: { x: 4, y: 94, l: 352, h: 62 } },
  { cas: 'trop long', b: boite(20, 100, 200, 2000), cadre: { x: 14, y: 94, l: 212, h: 638 } },
])('garde le projecteur dans l’écran : élément $cas', ({ b, cadre }) => {
  expect(cadrer(b, ecran)).toEqual(cadre);
});

// At y 180 and height 400, 160 px remain below and 180 above, both under the 200 minimum, so the
// card goes to the bottom of the screen.
it.each([
  { cas: 'sous un élément du haut', y: 94, h: 62, haut: '168px', bas: 'auto' },
  { cas: 'dessous aussi quand il commence haut', y: 100, h: 400, haut: '512px', bas: 'auto' },
  { cas: 'sur un élément du bas', y: 600, h: 60, haut: 'auto', bas: '152px' },
  { cas: 'au bas de l’écran, faute de place', y: 180, h: 400, haut: 'auto', bas: BAS_CARTE },
])('pose la carte $cas', ({ y, h, haut, bas }) => {
  expect(placer({ x: 14, y, l: 200, h }, ecran)).toEqual({ haut, bas });
});

it('ne pose pas une carte haute là où son texte serait coupé', () => {
  const cadre = { x: 14, y: 230, l: 200, h: 60 };
  const petit = { l: 360, h: 540 };
  // A card of 180 needs 204 with its gaps, and 250 are free below. At 260 it needs 284, more than
  // the 250 below or the 230 above.
  expect(placer(cadre, petit, 180)).toEqual({ haut: '302px', bas: 'auto' });
  expect(placer(cadre, petit, 260)).toEqual({ haut: 'auto', bas: BAS_CARTE });
});

it('perce le voile de coins ronds, plus petits sur un petit élément', () => {
  expect(tracerVoile(ecran, null)).toBe('M0 0H360V740H0Z');
  expect(tracerVoile(ecran, { x: 10, y: 20, l: 100, h: 50 })).toContain(
    'M26 20h68a16 16 0 0 1 16 16',
  );
  // Half the width caps the radius at 10, so the straight top edge shrinks to 0.
  expect(tracerVoile(ecran, { x: 10, y: 20, l: 20, h: 24 })).toContain(
    'M20 20h0a10 10 0 0 1 10 10',
  );
});
