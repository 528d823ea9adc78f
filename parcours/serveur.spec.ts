/*
 * Opens the sign-in page with its listeners already attached, then expects no request outside the
 * server's address, `data:` and `blob:` aside, and no console message about the Content Security
 * Policy.
 */
import { expect, test } from './base.ts';

test('la page s’ouvre sous la politique de sécurité, sans rien demander à un autre site', async ({
  page,
  serveur,
}) => {
  const ailleurs: string[] = [];
  const plaintes: string[] = [];
  page.on('request', (r) => {
    if (!/^(data|blob):/.test(r.url()) && !r.url().startsWith(serveur.adresse))
      ailleurs.push(r.url());
  });
  page.on('console', (m) => {
    if (/Content Security Policy/.test(m.text())) plaintes.push(m.text());
  });
  await page.goto('/connexion');
  await expect(page.locator('app-root > *').first()).toBeAttached();
  expect({ ailleurs, plaintes }).toEqual({ ailleurs: [], plaintes: [] });
});
