import { expect, test } from './base.ts';

test.use({ hasTouch: true, isMobile: true });

test('ouverte sur l’accueil du site, l’application se quitte en deux retours', async ({ page }) => {
  // Le guide d'installation prendrait un retour pour lui.
  await page.addInitScript(() => localStorage.setItem('dunevarosi_guide_vu', '1'));
  await page.goto('/essais');
  await page.goto('/');
  await expect(page).toHaveURL('/connexion');
  await expect.poll(() => page.evaluate(() => 'wPrecedent' in history.state)).toBe(true);
  await page.goBack();
  await expect(page.getByText('Refaites le geste retour pour quitter Wonsara')).toBeVisible();
  await page.goBack();
  await expect(page).toHaveURL('/essais');
});
