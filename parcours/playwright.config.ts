import { defineConfig } from '@playwright/test';
import { navigateur } from './navigateur.mjs';

export default defineConfig({
  testDir: '.',
  outputDir: 'resultats',
  fullyParallel: true,
  forbidOnly: !!process.env['CI'],
  // Des plafonds, pas des attentes : une machine occupée par autre chose doit réussir aussi.
  timeout: 60_000,
  expect: { timeout: 10_000 },
  // Une machine chargée peut faire rater une attente ; un vrai défaut rate deux fois.
  retries: process.env['CI'] ? 1 : 0,
  // Le rapport JSON se lit dans `npm test`, qui dit où l'écrire.
  reporter: process.env['PLAYWRIGHT_JSON_OUTPUT_NAME'] ? [['line'], ['json']] : 'list',
  use: {
    locale: 'fr-SN',
    timezoneId: 'Africa/Dakar',
    viewport: { width: 360, height: 740 },
    launchOptions: await navigateur(),
    screenshot: 'only-on-failure',
    // Une trace coûte la moitié du temps : `--trace on` la garde quand on cherche un défaut.
    trace: 'on-first-retry',
  },
});
