import type { Page } from '@playwright/test';
import { build } from 'esbuild';
import type { ServeurEssai } from '../base.ts';
import type { NomDemo } from '../../serveur/semence/index.ts';
import type {} from './entree.ts';

const script = build({
  entryPoints: ['parcours/client-seul/entree.ts'],
  bundle: true,
  write: false,
  format: 'esm',
  logLevel: 'error',
}).then(({ outputFiles }) => outputFiles[0]!.text);

/** Une page vide du site où `window.w` est le client de données. */
export async function ouvrirClient(
  serveur: ServeurEssai,
  page: Page,
  qui?: NomDemo,
): Promise<void> {
  // Servie par l'essai et non par le serveur, dont la politique refuse le code compilé sur place.
  const corps = `<!doctype html><script type="module">${await script}</script>`;
  await page.route('**/client-seul', (route) =>
    route.fulfill({ contentType: 'text/html; charset=utf-8', body: corps }),
  );
  if (qui) await serveur.connecter(page, qui, '/client-seul');
  else await page.goto(`${serveur.adresse}/client-seul`);
  await page.waitForFunction(() => 'w' in window);
}
