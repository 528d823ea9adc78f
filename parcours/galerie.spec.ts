import { AxeBuilder } from '@axe-core/playwright';
import { expect, test } from './base-galerie.ts';

const ACCENTS = ['Forêt', 'Océan', 'Nuit', 'Prune', 'Pétrole', 'Ardoise', 'Noir'];

for (const width of [360, 1280]) {
  test.describe(`${width} px`, () => {
    test.use({ viewport: { width, height: 740 }, contextOptions: { reducedMotion: 'reduce' } });

    test('chaque élément se lit et s’emploie dans les sept accents', async ({ page }) => {
      test.slow();
      await page.goto('/');
      for (const accent of ACCENTS) {
        await page.getByRole('button', { name: accent, exact: true }).click();
        const { violations } = await new AxeBuilder({ page }).analyze();
        const graves = violations.filter(({ impact }) => /serious|critical/.test(impact ?? ''));
        const fautes = graves.flatMap(({ id, nodes }) => nodes.map((n) => `${id} ${n.html}`));
        expect.soft(fautes, accent).toEqual([]);
      }
      const debordement = await page.evaluate(
        () => document.documentElement.scrollWidth - document.documentElement.clientWidth,
      );
      expect(debordement, 'rien ne dépasse de l’écran').toBe(0);
    });

    test('les outils collent sous l’en-tête et une ligne s’arrête dessous', async ({ page }) => {
      await page.goto('/ecran');
      const outils = page.locator('.w-outils-colles');
      await expect(outils).not.toHaveClass(/colle /);
      await page.mouse.move(width / 2, 500);
      await page.mouse.wheel(0, 700);
      await expect(outils).toHaveClass(/ colle$/);
      // Le haut d'une ligne tombe juste sous les outils, à 12 px.
      await expect
        .poll(() =>
          page.evaluate(() => {
            const bas = document.querySelector('.w-outils-colles')!.getBoundingClientRect().bottom;
            const lignes = [...document.querySelectorAll('.w-ligne')];
            return lignes.some((l) => Math.abs(l.getBoundingClientRect().top - bas - 12) < 2);
          }),
        )
        .toBe(true);
      expect(await page.evaluate(() => scrollY)).toBeGreaterThan(300);
    });
  });
}
