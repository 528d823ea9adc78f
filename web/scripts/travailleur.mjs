// Écrit le travailleur de service dans dist/, et la liste des fichiers qui forment cette version.
import { createHash } from 'node:crypto';
import { copyFile, readFile, readdir, writeFile } from 'node:fs/promises';
import path from 'node:path';
import { fileURLToPath } from 'node:url';
import { Generator } from '@angular/service-worker/config';
import { build } from 'esbuild';

const depuis = (adresse) => fileURLToPath(new URL(adresse, import.meta.url));

/** Le travailleur lui-même, et la page qu'il garde à part. */
const HORS_VERSION = ['!/sw.js', '!/ngsw*', '!/hors-ligne.html'];

export async function ecrireTravailleur(dist) {
  await build({
    entryPoints: [depuis('../travailleur/sw.ts')],
    outfile: path.join(dist, 'sw.js'),
    bundle: true,
    minify: true,
    target: 'es2022',
    logLevel: 'error',
  });
  await copyFile(
    fileURLToPath(import.meta.resolve('@angular/service-worker/ngsw-worker.js')),
    path.join(dist, 'ngsw-worker.js'),
  );
  await ecrireVersion(dist);
}

/** À refaire après tout changement d'un fichier : une page dont l'empreinte diffère est refusée. */
export async function ecrireVersion(dist) {
  const lire = (fichier) => readFile(path.join(dist, fichier));
  const fichiers = {
    async list() {
      const entrees = await readdir(dist, { recursive: true, withFileTypes: true });
      return entrees
        .filter((e) => e.isFile())
        .map((e) => `/${path.relative(dist, path.join(e.parentPath, e.name))}`)
        .map((chemin) => chemin.replaceAll(path.sep, '/'));
    },
    hash: async (fichier) =>
      createHash('sha1')
        .update(await lire(fichier))
        .digest('hex'),
  };
  const version = await new Generator(fichiers, '/').process({
    index: '/index.html',
    assetGroups: [
      {
        // Tous les écrans : une version se garde entière, et s'ouvre sans réseau.
        name: 'application',
        installMode: 'prefetch',
        resources: {
          files: [
            '/index.html',
            '/*.js',
            '/*.css',
            '/polices/*.woff2',
            '/icons/logo.svg',
            '!/worker-*.js',
            ...HORS_VERSION,
          ],
        },
      },
      {
        // Les images et le tableur pèsent, et beaucoup ne s'en servent jamais.
        name: 'a-la-demande',
        installMode: 'lazy',
        updateMode: 'prefetch',
        resources: { files: ['/**', '!/**/*.txt', ...HORS_VERSION] },
      },
    ],
    // Toute page est l'application, même quand son adresse porte un point, comme la clé d'un lien.
    navigationUrls: ['/**', '!/hors-ligne.html'],
  });
  // Sans l'heure de construction : les mêmes fichiers sont la même version, que personne n'a à prendre.
  await writeFile(path.join(dist, 'ngsw.json'), JSON.stringify({ ...version, timestamp: 0 }));
}
