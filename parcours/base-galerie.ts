/**
 * Le socle des parcours du kit : la galerie, servie depuis ses fichiers construits, sans serveur.
 *
 *   import { expect, test } from './base-galerie.ts';
 *   test('…', async ({ page }) => { await page.goto('/'); … });
 *
 * `npm run parcours` la construit ; seule : `npx ng build galerie`.
 */
import { existsSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { test as socle } from '@playwright/test';

export { expect } from '@playwright/test';

const SITE = path.join(import.meta.dirname, 'galerie/dist');
const TYPES: Record<string, string> = {
  '.css': 'text/css',
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.woff2': 'font/woff2',
};

export const test = socle.extend({
  baseURL: 'http://galerie.localhost',
  context: async ({ context, baseURL }, use) => {
    await context.route(`${baseURL}/**`, (route) => {
      // Sans serveur, tout ce qu'on lui demande réussit.
      if (route.request().method() === 'POST') return route.fulfill({ json: {} });
      const demande = path.join(SITE, new URL(route.request().url()).pathname);
      const type = TYPES[path.extname(demande)];
      // Toute adresse qui n'est pas un fichier ouvre la page.
      const fichier = type && existsSync(demande) ? demande : path.join(SITE, 'index.html');
      const contentType = TYPES[path.extname(fichier)];
      return route.fulfill({ body: readFileSync(fichier), contentType });
    });
    await use(context);
  },
});
