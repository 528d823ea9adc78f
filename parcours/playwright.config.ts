import { defineConfig } from '@playwright/test';
import { navigateur } from './navigateur.mjs';

/** Les plus longs partent les premiers : aucun ne finit seul, les autres processeurs au repos. */
const LONGS =
  /(import|tontine|tuvo|commerce|mois-tresorier|messages|annonces|prets|verrou|travailleur)\.spec\.ts$/;

export default defineConfig({
  testDir: '.',
  projects: [
    { name: 'longs', testMatch: LONGS },
    { name: 'courts', testIgnore: LONGS },
  ],
  // Chaque page occupe aussi son serveur et son dessin : au-delà, rien ne finit plus tôt, et chacun attend plus.
  workers: '50%',
  outputDir: 'resultats',
  fullyParallel: true,
  forbidOnly: !!process.env['CI'],
  // Des plafonds, pas des attentes : une machine occupée par autre chose doit réussir aussi.
  timeout: 120_000,
  expect: { timeout: 15_000 },
  // Une machine chargée peut faire rater une attente ; un vrai défaut rate deux fois.
  retries: process.env['CI'] ? 1 : 0,
  // Le rapport JSON se lit dans `npm test`, qui dit où l'écrire.
  reporter: process.env['PLAYWRIGHT_JSON_OUTPUT_NAME'] ? [['line'], ['json']] : 'list',
  use: {
    locale: 'fr-SN',
    timezoneId: 'Africa/Dakar',
    viewport: { width: 360, height: 740 },
    // Un seul processus par personne : sinon chaque essai en démarre un de plus, pour une page vide.
    launchOptions: { ...(await navigateur()), args: ['--renderer-process-limit=1'] },
    screenshot: 'only-on-failure',
    // Une trace coûte la moitié du temps : `--trace on` la garde quand on cherche un défaut.
    trace: 'on-first-retry',
  },
});
