/*
 * Audits the gallery and the full-screen example in a browser, at 360 px and again at 1280 px
 * wide. The first test collects serious accessibility faults through fautes on "/", accent after
 * accent, then on "/ecran" once its dialog is open. The second scrolls "/ecran" and waits for a
 * row to settle just below the stuck tools.
 */
import { AxeBuilder } from '@axe-core/playwright';
import type { Page } from '@playwright/test';
import { expect, test } from './base-galerie.ts';

const ACCENTS = ['Océan', 'Nuit', 'Prune', 'Pétrole', 'Ardoise', 'Noir'];

/** Ce qui gênerait sérieusement une personne, élément par élément. */
async function fautes(page: Page, regles?: string[]): Promise<string[]> {
  // A violation with no impact is read as '' and dropped. One rule broken by two elements gives
  // two strings, so a failed toEqual([]) shows both.
  const axe = new AxeBuilder({ page });
  const { violations } = await (regles ? axe.withRules(regles) : axe).analyze();
  return violations
    .filter(({ impact }) => /serious|critical/.test(impact ?? ''))
    .flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id} ${html}`));
}

for (const width of [360, 1280]) {
  test.describe(`${width} px`, () => {
    test.use({ viewport: { width, height: 740 }, contextOptions: { reducedMotion: 'reduce' } });

    test('chaque élément se lit et s’emploie dans les sept accents', async ({ page }) => {
      test.slow();
      await page.goto('/');
      // Covers the accent the page opens with, under the full rule set. The loop then reruns
      // contrast alone, softly, so one failing accent does not hide the next.
      expect(await fautes(page)).toEqual([]);
      // L'accent ne change que les couleurs.
      for (const accent of ACCENTS) {
        await page.getByRole('button', { name: accent, exact: true }).click();
        expect.soft(await fautes(page, ['color-contrast']), accent).toEqual([]);
      }
      const debordement = await page.evaluate(
        () => document.documentElement.scrollWidth - document.documentElement.clientWidth,
      );
      expect(debordement, 'rien ne dépasse de l’écran').toBe(0);

      await page.goto('/ecran');
      await page.getByRole('button', { name: 'Awa Ndiaye' }).first().click();
      await expect(page.getByRole('dialog')).toBeInViewport();
      expect(await fautes(page), 'un écran et son volet').toEqual([]);
    });

    test('les outils collent sous l’en-tête et une ligne s’arrête dessous', async ({ page }) => {
      await page.goto('/ecran');
      // Scrolling waits for a measured height: "64px" matches, "0px" does not.
      await expect(page.locator('html')).toHaveAttribute('style', /--hauteur-nav: [1-9]/);
      // The wheel acts on whatever lies under the pointer, so the pointer goes over the page
      // first.
      await page.mouse.move(width / 2, 500);
      await page.mouse.wheel(0, 700);
      // `waitForFunction` demande des images ; sans elles, un navigateur sans écran et très chargé
      // peut taire le défilement à la page.
      await page.waitForFunction(() => {
        const outils = document.querySelector('.w-outils-colles.colle');
        if (!outils || scrollY < 300) return false;
        // Le haut d'une ligne tombe juste sous les outils, à 12 px.
        const arret = outils.getBoundingClientRect().bottom + 12;
        // If the tools end at 120 px the stop is 132: a row top at 131 passes, one at 134 does not
        // and the wait goes on.
        return [...document.querySelectorAll('.w-ligne')].some(
          (ligne) => Math.abs(ligne.getBoundingClientRect().top - arret) < 2,
        );
      });
    });
  });
}
