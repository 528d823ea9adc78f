/*
 * Checks what the service worker does for the installed application: opening it with the server
 * off, explaining a missing connection, holding a shared image and offering a new version. Each
 * test begins with `installer`, which waits until the worker controls the page and the first asset
 * group is cached; cutting the server earlier would test a half-finished installation.
 */
import { cp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { Page } from '@playwright/test';
import { ecrireVersion } from '../web/scripts/travailleur.mjs';
import { expect, test } from './base.ts';
import { installer } from './travailleur-installe.ts';

const ecran = (page: Page) => page.locator('app-root > router-outlet + *');

test('installée, l’application s’ouvre sans le serveur', async ({ page, serveur }) => {
  await installer(page);
  await serveur.eteindre();
  await page.reload();
  await expect(ecran(page)).toBeVisible();
  // La clé d'un lien porte un point, comme un nom de fichier.
  await page.goto('/reinit/abcdef.0123456789abcdef');
  await expect(ecran(page)).toBeVisible();
});

test('pas encore gardée, elle dit qu’il faut une connexion', async ({ page, serveur }) => {
  await installer(page);
  await page.evaluate(async () => {
    // Only the framework's caches go, recognised by their `ngsw:` prefix. The worker stays
    // registered but loses the files it would serve.
    const duCadriciel = (await caches.keys()).filter((nom) => nom.startsWith('ngsw:'));
    await Promise.all(duCadriciel.map((nom) => caches.delete(nom)));
  });
  const outils = await page.context().newCDPSession(page);
  await outils.send('ServiceWorker.enable');
  // A running worker could still hold state in memory. Once stopped, it has to start again from
  // the emptied caches.
  await outils.send('ServiceWorker.stopAllWorkers');
  await serveur.eteindre();
  // Une seconde fois : le cadriciel a renoncé, et laisserait le navigateur montrer sa propre erreur.
  for (const essai of [1, 2]) {
    await page.goto(`/m/accueil?essai=${essai}`);
    await expect(page.getByRole('heading', { name: 'Pas de connexion' })).toBeVisible();
  }
});

test('une capture partagée attend sur sa page', async ({ page }) => {
  await installer(page);
  await page.evaluate(() => {
    const formulaire = document.createElement('form');
    Object.assign(formulaire, {
      method: 'post',
      enctype: 'multipart/form-data',
      action: '/partage-preuve',
    });
    formulaire.innerHTML = '<input type="file" name="capture" aria-label="Capture">';
    document.body.append(formulaire);
  });
  const buffer = await readFile('public/icons/icon-192.png');
  await page
    .getByLabel('Capture')
    .setInputFiles({ name: 'reçu.png', mimeType: 'image/png', buffer });
  // The last form of the document is the one just appended. Submitting it makes a real POST
  // navigation, as opposed to a `fetch`.
  await page.evaluate(() => document.forms[document.forms.length - 1]!.submit());
  await page.waitForURL('/partage-preuve');
  await expect(ecran(page)).toBeVisible();
  const gardee = await page.evaluate(async () => {
    const cache = await caches.open('wonsara-partage');
    const image = await cache.match('/partage-preuve/capture');
    const { size, type } = await image!.blob();
    // The name is percent-encoded in the header, so `reçu.png` is compared after decoding. The
    // size is checked against the bytes of the file sent.
    return [decodeURIComponent(image!.headers.get('X-Nom')!), type, size];
  });
  expect(gardee).toEqual(['reçu.png', 'image/png', buffer.length]);
});

test.describe('une nouvelle version', () => {
  // The process id keeps test processes running side by side from sharing, or deleting, the same
  // folder.
  const site = path.join(tmpdir(), `wonsara-version-${process.pid}`);
  test.use({ reglages: { dossierSite: site } });
  test.beforeAll(() => cp('dist', site, { recursive: true }));
  test.afterAll(() => rm(site, { recursive: true }));

  test('se propose à l’ouverture, et se prend', async ({ page }) => {
    await installer(page);
    const coquille = path.join(site, 'index.html');
    const neuve = (await readFile(coquille, 'utf8')).replace('<html', '<html data-neuve');
    await writeFile(coquille, neuve);
    // Runs after the shell is rewritten, so that the version it writes covers the changed file.
    await ecrireVersion(site);
    await page.reload();
    // The reload still shows the old shell, without the marker. The new one appears only once the
    // person accepts it.
    await expect(page.locator('html:not([data-neuve])')).toBeAttached();
    await page.getByRole('button', { name: 'Mettre à jour' }).click();
    await expect(page.locator('html[data-neuve]')).toBeAttached();
    await expect(page.getByText('Nouvelle version')).toBeHidden();
  });
});
