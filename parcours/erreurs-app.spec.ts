/*
 * Breaks pages on purpose, with uncaught errors or script chunks that do not arrive, and checks
 * what the user reads and what the test server receives. Where a report is expected, the server's
 * time is moved on by three seconds before its error list is polled.
 */
import { readFileSync } from 'node:fs';
import { DEMO, expect, test } from './base.ts';

test('une panne de la page arrive au serveur, sans rien de personnel', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'membre');
  await expect(page).toHaveURL(/\/m\/accueil$/);
  await page.evaluate(() => {
    // Thrown from a microtask, the error escapes `evaluate` and becomes an uncaught error of the
    // page; thrown directly, it would fail the test instead.
    queueMicrotask(() => {
      throw new Error('Panne chez awa@exemple.sn au 77 123 45 67');
    });
    void Promise.reject(new Error('promesse perdue'));
  });
  await serveur.avancer(3_000);
  // Two failures, a single report: both must sit in the same `erreurs` list.
  await expect.poll(() => serveur.erreurs.length).toBe(1);
  expect(serveur.erreurs[0]).toMatchObject({
    uid: DEMO.membre,
    natif: false,
    erreurs: [
      { type: 'erreur', message: 'Uncaught Error: Panne chez [e-mail] au [numéro]' },
      { type: 'promesse', message: 'promesse perdue', page: '/m/accueil' },
    ],
  });
});

test('un écran dont le code ne vient pas : une seule recharge, une explication, un rapport', async ({
  page,
  serveur,
}) => {
  const accueil = readFileSync('dist/index.html', 'utf8');
  await page.route(/\/chunk-[\w-]+\.js/, (route) => {
    const fichier = route.request().url().split('/').pop() ?? '';
    const utile = readFileSync(`dist/${fichier}`, 'utf8').includes('/erreurs-app');
    // Chunks named in the home page and the one that mentions `/erreurs-app` still load, so the
    // application starts and can report; the others fail.
    return utile || accueil.includes(fichier) ? route.continue() : route.abort();
  });
  let ouvertures = 0;
  page.on('domcontentloaded', () => ouvertures++);
  await page.goto('/oubli');
  await expect(page.getByRole('alert')).toContainText('Cet écran n’a pas pu se charger');
  await serveur.avancer(3_000);
  await expect.poll(() => JSON.stringify(serveur.erreurs)).toContain('"type":"chargement"');
  // The first opening plus one reload. A third would mean that the page reloads in a loop.
  expect(ouvertures).toBe(2);
});

test('un message dont la visionneuse ne se charge pas le dit', async ({ page, serveur }) => {
  await serveur.connecter(page, 'membre', '/m/notifications');
  const message = page.getByRole('main').locator('.w-ligne').first();
  await expect(message).toBeVisible();
  // Blocked once the list is on screen, so that only code requested from now on is missing.
  await page.route(/\/chunk-[\w-]+\.js/, (route) => route.abort());
  await message.click();
  const manque = page.getByRole('dialog', { name: "Cette partie n'a pas pu se charger" });
  await expect(manque.getByRole('button', { name: 'Recharger' })).toBeVisible();
  await manque.getByRole('button', { name: 'Fermer' }).first().click();
  await expect(manque).toHaveCount(0);
});
