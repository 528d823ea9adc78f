/*
 * Checks how the built application is served, using real files in a temporary folder and requests
 * passed straight to the application. One server is shared by most tests and closed at the end,
 * while the test on cached files builds its own `Site` so that its count starts at zero. Covered
 * are page addresses, missing files, paths leading out of the folder, caching, compression and the
 * group manifest.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { creerApplication } from './application.ts';
import { Magasin } from './magasin.ts';
import { Site } from './site.ts';

const dossier = mkdtempSync(join(tmpdir(), 'site-'));
const dossierSite = join(dossier, 'dist');
mkdirSync(dossierSite);
// Padded to 2000 characters so that compression has something to gain; the table test trims the
// padding before comparing.
writeFileSync(join(dossierSite, 'index.html'), '<app-root>'.padEnd(2000));
// The eight characters before the extension match the fingerprint pattern, which earns this file
// the long cache lifetime.
writeFileSync(join(dossierSite, 'main-ABCD2345.js'), 'let a;'.padEnd(2000));
// Placed beside the served folder, not in it: the two paths that climb with `..` aim at this file
// and must get a 404.
writeFileSync(join(dossier, 'secret.txt'), 'secret');
/**
 * Relative addresses on purpose, since the last test expects them rewritten from the root.
 */
const manifeste = { id: './', start_url: './', icons: [{ src: 'icons/icon-192.png' }] };
writeFileSync(join(dossierSite, 'manifest.webmanifest'), JSON.stringify(manifeste));

const serveur = creerApplication({
  magasin: new Magasin(),
  dossierSite,
  turnstile: { cle: 'cle', origine: 'https://verification.example' },
});
// The server is closed before the folder it serves is deleted.
afterAll(() => {
  serveur.fermer();
  rmSync(dossier, { recursive: true });
});

/**
 * What a browser sends when opening a page; a missing address then gets the application instead of
 * a 404.
 */
const page = { Accept: 'text/html,*/*' };

// `attendu` holds the status, the start of the body and, where it matters, the cache header;
// without a third value that header is not checked.
it.each<{ chemin: string; headers?: Record<string, string>; attendu: [number, string, string?] }>([
  { chemin: '/', headers: page, attendu: [200, '<app-root>', 'no-cache'] },
  { chemin: '/g/membres', headers: page, attendu: [200, '<app-root>', 'no-cache'] },
  // La clé d'un lien porte un point, comme un nom de fichier.
  { chemin: '/reinit/abcdef.0123456789abcdef', headers: page, attendu: [200, '<app-root>'] },
  { chemin: '/main-ABCD2345.js', attendu: [200, 'let a;', 'public, max-age=31536000, immutable'] },
  { chemin: '/main-PERDU234.js', attendu: [404, 'Introuvable'] },
  { chemin: '/..%2fsecret.txt', attendu: [404, 'Introuvable'] },
  { chemin: '/%2e%2e/secret.txt', attendu: [404, 'Introuvable'] },
  { chemin: '/api/inconnu', headers: page, attendu: [404, '{"code"', 'no-store'] },
])('$chemin', async ({ chemin, headers = {}, attendu: [statut, debut, cache] }) => {
  const reponse = await serveur.app.request(chemin, { headers });
  expect(reponse.status).toBe(statut);
  expect((await reponse.text()).trimEnd()).toMatch(new RegExp(`^${debut}`));
  if (cache) expect(reponse.headers.get('cache-control')).toBe(cache);
  const politique = reponse.headers.get('content-security-policy');
  // Checked on every row, so errors and API answers must carry the policy too, with the captcha
  // origin configured above.
  expect(politique).toContain("script-src 'self' https://verification.example;");
});

it('compresse les fichiers et ne les renvoie pas à qui les a déjà', async () => {
  const chemin = '/main-ABCD2345.js';
  const reponse = await serveur.app.request(chemin, { headers: { 'Accept-Encoding': 'gzip, br' } });
  expect(reponse.headers.get('content-encoding')).toBe('br');
  // The 2000 bytes are nearly all spaces, so a body under 200 bytes shows that compression really
  // took place.
  expect((await reponse.arrayBuffer()).byteLength).toBeLessThan(200);
  const etag = reponse.headers.get('etag') ?? '';
  // Sending back the tag just received must yield a 304 with an empty body.
  const encore = await serveur.app.request(chemin, { headers: { 'If-None-Match': etag } });
  expect([encore.status, await encore.text()]).toEqual([304, '']);
});

it('garde un fichier une fois, de quelque façon que son adresse s’écrive', async () => {
  const site = new Site(dossierSite);
  // All four spellings resolve to the same file on disk: the last decodes to
  // `/x/../main-ABCD2345.js`, for instance.
  for (const chemin of [
    '/main-ABCD2345.js',
    '//main-ABCD2345.js',
    '/%2e/main-ABCD2345.js',
    '/x%2f..%2fmain-ABCD2345.js',
  ]) {
    expect((await site.servir(new Request(`http://site${chemin}`))).status).toBe(200);
  }
  // One entry for four requests, because the cache key is the resolved path.
  expect(site.gardes).toBe(1);
});

it('n’ouvre pas de flux à une demande qui n’en lira rien', async () => {
  // The spy leaves the real method in place and only counts its calls; a HEAD request must succeed
  // without subscribing.
  const ecouter = vi.spyOn(serveur.magasin, 'ecouter');
  const reponse = await serveur.app.request('/api/public/reglages', { method: 'HEAD' });
  expect([reponse.status, ecouter.mock.calls.length]).toEqual([200, 0]);
});

it('le manifeste d’un groupe nomme ses adresses depuis la racine', async () => {
  const reponse = await serveur.app.request('/.netlify/functions/manifest?g=g1');
  expect(await reponse.json()).toEqual({
    id: '/',
    start_url: '/',
    icons: [{ src: '/icons/icon-192.png' }],
  });
});
