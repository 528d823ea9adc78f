/*
 * Checks the sound and animation settings from the panel down to the audio samples. Changes made
 * in one page are followed into a second page, into the stored `reglagesCompte` document and
 * across an offline reload. Other tests cover keyboard use, accessibility and vibration through a
 * fake native bridge. The last one needs no panel: it bundles the sound modules, injects them into
 * the page and measures what they render.
 */
import { AxeBuilder } from '@axe-core/playwright';
import type { Page } from '@playwright/test';
import { build } from 'esbuild';
import { DEMO, expect, ouvrirSons, test } from './base.ts';
import { poserPont } from './pont-factice.ts';

const reglageDuSon = (page: Page) => page.getByRole('switch', { name: 'Son des clics' });

test('un réglage changé sur un appareil arrive aussitôt sur l’autre, sans revenir', async ({
  page,
  serveur,
}) => {
  const autre = await serveur.nouvellePage('membre');
  await serveur.connecter(page, 'membre');
  // Seeds another field in the same settings document; the final check expects it intact, so
  // saving the sound must not overwrite its neighbours.
  const code = { defini: true, le: 1, retire: false };
  serveur.ecrire('reglagesCompte', DEMO.membre, { code });
  const compte = () => serveur.magasin.lire('reglagesCompte', DEMO.membre);

  await ouvrirSons(page);
  await ouvrirSons(autre);
  await page.getByRole('radio', { name: 'Goutte' }).click();
  await expect(page.getByText('Son des clics : « Goutte »')).toBeVisible();
  await expect(reglageDuSon(autre)).toContainText('Activé · Goutte');

  await reglageDuSon(autre).click();
  await expect(reglageDuSon(page)).toContainText('Coupé');
  // Taken once both pages agree. Finding the same version after the clock has advanced shows that
  // nothing was written again, which comparing the values alone could not tell.
  const { version } = compte();
  // Recevoir le réglage de l'autre n'est pas le changer : rien ne repart.
  await serveur.avancer(10_000);
  await expect(reglageDuSon(page)).toHaveAttribute('aria-checked', 'false');
  expect(compte()).toMatchObject({
    version,
    data: { son: { actif: false, type: 'goutte' }, code },
  });
});

test('hors ligne, le réglage attend, survit à un redémarrage et part au retour du réseau', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'membre');
  await ouvrirSons(page);
  serveur.essais.couperReseau();
  await page.getByRole('tab', { name: 'Animation' }).click();
  await page.getByRole('radio', { name: 'Discrète' }).click();
  await page.reload();
  await expect(page.locator('html')).toHaveAttribute('data-anim', 'discrete');
  // Nothing has reached the store yet, so the animation style seen after the reload came from the
  // device itself.
  expect(serveur.magasin.lire('reglagesCompte', DEMO.membre).exists).toBe(false);

  serveur.essais.retablir();
  // La page recharge encore : elle peut n'apprendre qu'après coup qu'elle était hors ligne.
  await expect
    .poll(
      async () => {
        await serveur.avancer(20_000);
        return serveur.magasin.lire('reglagesCompte', DEMO.membre).data['anim'];
      },
      { intervals: [1_000, 3_000] },
    )
    .toEqual({ actif: true, style: 'discrete' });
});

test('le volet se tient au clavier, et Échap le ferme', async ({ page, serveur }) => {
  await serveur.connecter(page, 'membre');
  await ouvrirSons(page);
  const verre = page.getByRole('radio', { name: 'Verre' });
  // Listening to a sound must not choose it: the radio stays unchecked until it receives Space
  // itself.
  await page.getByRole('button', { name: 'Écouter Verre' }).press('Enter');
  await expect(verre).toHaveAttribute('aria-checked', 'false');
  await verre.press('Space');
  await expect(verre).toHaveAttribute('aria-checked', 'true');

  for (const onglet of ['Son', 'Animation']) {
    await page.getByRole('tab', { name: onglet }).click();
    // À demi transparent pendant son entrée, le texte se lirait mal.
    const contenu = page.getByRole('tabpanel', { name: onglet });
    await contenu.evaluate((e) => Promise.all(e.getAnimations().map((a) => a.finished)));
    const { violations } = await new AxeBuilder({ page }).include('w-volet-sons').analyze();
    // Reduced to the rule and the first offending element, so that a failure can be read directly
    // in the diff.
    expect(violations.map(({ id, nodes }) => [id, nodes[0]?.html])).toEqual([]);
  }
  await page.getByRole('switch', { name: 'Animations' }).click();
  await expect(page.locator('html')).toHaveClass(/w-anim-off/);
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

test.describe('sur un iPhone', () => {
  test.use({ userAgent: 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X)' });

  test('seule l’application installée vibre, au toucher des menus', async ({ page, serveur }) => {
    await serveur.connecter(page, 'membre');
    await ouvrirSons(page);
    await expect(reglageDuSon(page)).toBeVisible();
    await expect(page.getByRole('switch', { name: 'Vibration' })).toHaveCount(0);

    const coque = await poserPont(page, { plateforme: 'ios' });
    await page.reload();
    await ouvrirSons(page);
    const onglet = page.getByRole('tab', { name: 'Animation' });
    // A click made by script is not a user gesture, and no vibration is expected from it. The real
    // click that follows must produce exactly one, of style LIGHT.
    await onglet.evaluate((bouton: HTMLElement) => bouton.click());
    expect(await coque.appels('Vibreur.impact')).toEqual([]);
    await onglet.click();
    expect(await coque.appels('Vibreur.impact')).toEqual([{ style: 'LIGHT' }]);
  });
});

test('chaque son s’entend, reste discret et bref', async ({ page }) => {
  // Bundles the two modules in memory as a script whose exports land in the global `sons`, which
  // the page code reads back below.
  const { outputFiles } = await build({
    stdin: {
      contents: `export { SONS } from './presets'; export { programmer } from './synthese';`,
      resolveDir: 'web/app/plateforme/sons',
    },
    bundle: true,
    write: false,
    format: 'iife',
    globalName: 'sons',
  });
  await page.addScriptTag({ content: outputFiles[0]!.text });
  const mesures = await page.evaluate(async () => {
    const { SONS, programmer } = (
      globalThis as unknown as {
        sons: typeof import('../web/app/plateforme/sons/presets') &
          typeof import('../web/app/plateforme/sons/synthese');
      }
    ).sons;
    return Promise.all(
      SONS.map(async ({ id, voix }) => {
        // One channel of 24,000 samples at 48,000 per second: half a second, rendered without
        // playing anything, which leaves room to see a sound overrun the 220 ms limit.
        const contexte = new OfflineAudioContext(1, 24_000, 48_000);
        voix.forEach((v) => programmer(contexte, 0, v));
        const points = (await contexte.startRendering()).getChannelData(0);
        const crete = points.reduce((max, x) => Math.max(max, Math.abs(x)), 0);
        // At 48 samples per millisecond, dividing the index by 48 gives milliseconds: a last
        // audible sample at 9,600 means 200 ms. A silent sound gives index -1 and would pass the
        // length limit; the minimum peak is what rejects it.
        return { id, crete, fin: points.findLastIndex((x) => Math.abs(x) > 0.001) / 48 };
      }),
    );
  });
  // A sound added to or removed from `SONS` must be matched here.
  expect(mesures).toHaveLength(10);
  for (const { id, crete, fin } of mesures) {
    expect(crete, id).toBeGreaterThan(0.015);
    expect(crete, id).toBeLessThan(0.15);
    expect(fin, id).toBeLessThan(220);
  }
});
