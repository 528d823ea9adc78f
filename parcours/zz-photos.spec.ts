/*
 * Photographs four steps of a member's payment at three window sizes, naming each image after its
 * step and width, so that sizes do not overwrite one another.
 */
import { bouton, expect, test, paiementEnCours } from './base.ts';
for (const [width, height] of [[360, 740], [768, 1024], [1280, 800]] as const) {
  test(`photos ${width}`, async ({ page, serveur }) => {
    await page.setViewportSize({ width, height });
    const photo = (nom: string) => page.screenshot({ path: `parcours/resultats/photos/q-${nom}-${width}.png` });
    await serveur.connecter(page, 'membre', '/m/cotisations');
    await bouton(page, 'Je cotise').click();
    // The wait for the popup starts along with the click; started afterwards, it could miss a
    // window already open.
    const [wave] = await Promise.all([page.waitForEvent('popup'), bouton(page, /^Valider/).click()]);
    await wave.close();
    await expect(paiementEnCours(page)).toBeVisible();
    await expect(paiementEnCours(page)).toContainText('Compte');
    await photo('1-bloc');
    await bouton(page, 'Je cotise').click();
    await photo('2-question');
    await page.waitForTimeout(600);
    await bouton(page, 'Oui, payé').click();
    await photo('3-oui');
    await page.waitForTimeout(600);
    await bouton(page, 'Continuer sans capture').click();
    await photo('4-suite');
  });
}
