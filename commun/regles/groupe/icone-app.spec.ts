/*
 * Checks the links, background, placement and fingerprint of the icons made from a group's logo.
 */
import { empreinte, fondDesCoins, idIcone, liensIconeApp, placementIcone } from './icone-app.ts';

it('ne met dans un lien que l’id sûr d’un groupe qui a un logo', () => {
  // The last three fail on the dot, on 65 characters where 64 is the limit, and on the space.
  const ids = ['g_1-A', 'a.b', 'a'.repeat(65), 'a b'].map((id) => idIcone({ id, logo: 'data:' }));
  expect(ids).toEqual(['g_1-A', '', '', '']);
  expect(idIcone({ id: 'g1' })).toBe('');
  expect(liensIconeApp('g1').apple).toBe('/.netlify/functions/logo-groupe?g=g1&t=192');
  expect(liensIconeApp('').manifeste).toBe('manifest.webmanifest');
});

it('prolonge la couleur des coins, sauf transparents', () => {
  expect(
    fondDesCoins([
      [10, 0, 0, 255],
      [11, 0, 0, 255],
    ]),
  ).toBe('rgb(11, 0, 0)');
  // One corner under an opacity of 200 is enough to give up the average and fall back to white.
  expect(
    fondDesCoins([
      [10, 0, 0, 255],
      [0, 0, 0, 199],
    ]),
  ).toBe('#ffffff');
  expect(fondDesCoins([])).toBe('#ffffff');
});

it('couvre la zone et centre le logo', () => {
  // The maskable zone is 0.62 × 512 = 317.44, rounded to 317, which leaves (512 − 317) / 2 = 97.5
  // on each side.
  expect(placementIcone(512, 100, 100, true)).toMatchObject({
    zone: 317,
    o: 97.5,
    w: 317,
    x: 97.5,
  });
  // The larger ratio wins, 192 / 100 = 1.92, so the width becomes 384 and overflows by 96 on both
  // sides.
  expect(placementIcone(192, 200, 100)).toEqual({ zone: 192, o: 0, x: -96, y: 0, w: 384, h: 192 });
});

it('marque un logo sans tenir compte des blancs ni des capitales', () => {
  expect(empreinte(' LoGo ')).toBe(empreinte('logo'));
  // Valeur que portent les icônes déjà faites.
  expect(empreinte('logo')).toBe('1au2ju0dtme');
});
