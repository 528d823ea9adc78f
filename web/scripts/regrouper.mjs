// Réunit les petits morceaux de code que l'entrée dans un espace demande ensemble : la construction
// en fait un par partage entre écrans, et soixante-dix allers-retours coûtent des secondes.
import { readFile, readdir, rm, writeFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import path from 'node:path';
import { pathToFileURL } from 'node:url';

/** Ce qui s'ouvre ensemble, par les composants qui s'y montrent. */
const ENTREES = {
  connexion: ['w-connexion'],
  public: [
    ...['w-mdp-oublie', 'w-mdp-provisoire', 'w-reinit', 'w-partage-preuve', 'w-rappel-public'],
    ...['w-carte-visite', 'w-adhesion', 'w-inscription'],
  ],
  g: ['w-coquille-gestion', 'w-accueil'],
  m: ['w-coquille-membre', 'w-accueil-membre'],
};
const ESPACES = ['g', 'm'];
const IMPORT = /\b(?:from|import)\s*["'`]\.\/(chunk-[\w-]+\.js)/g;

/** Ce que demande chaque entrée, et tout ce que cela importe. */
function fichiersParEntree(textes) {
  const fichierDe = (composant) => {
    const declare = new RegExp(`selectors:\\[\\[["'\`]${composant}["'\`]`);
    for (const [fichier, texte] of textes) if (declare.test(texte)) return fichier;
    throw new Error(`Le code de « ${composant} » manque dans dist/`);
  };
  return Object.entries(ENTREES).map(([entree, composants]) => {
    const tous = new Set(composants.map(fichierDe));
    for (const f of tous) for (const [, i] of textes.get(f).matchAll(IMPORT)) tous.add(i);
    return [entree, tous];
  });
}

async function lireCode(dist) {
  const noms = (await readdir(dist)).filter((f) => /^chunk-.*\.js$/.test(f));
  return new Map(
    await Promise.all(noms.map(async (f) => [f, await readFile(path.join(dist, f), 'utf8')])),
  );
}

/**
 * Réécrit le code de `dist` à partir de son module principal, et rend les noms qu'il a maintenant :
 * `principal`, puis les fichiers de chaque entrée.
 */
export async function regrouper(dist, principal) {
  const entrees = fichiersParEntree(await lireCode(dist));
  /**
   * Un groupe par ensemble d'entrées. Ce qu'un fichier importe sert au moins aux mêmes entrées que
   * lui : les groupes ne s'importent que dans un sens.
   */
  const groupe = (id) => {
    const siennes = entrees.filter(([, tous]) => tous.has(path.basename(id))).map(([nom]) => nom);
    return siennes.some((nom) => ESPACES.includes(nom)) ? siennes.join() : null;
  };
  // Celui dont se sert la construction elle-même.
  const depuisConstruction = createRequire(import.meta.resolve('@angular/build'));
  const { rolldown } = await import(pathToFileURL(depuisConstruction.resolve('rolldown')).href);
  const code = await rolldown({
    input: path.join(dist, principal),
    preserveEntrySignatures: 'allow-extension',
  });
  const { output } = await code.generate({
    // Les noms qui se heurtaient d'un fichier à l'autre ont pris un numéro : les raccourcir à nouveau.
    minify: { mangle: true, compress: false },
    codeSplitting: {
      groups: [{ debugName: 'entrees', name: groupe, includeDependenciesRecursively: false }],
    },
    entryFileNames: 'main-[hash].js',
    chunkFileNames: 'chunk-[hash].js',
  });
  await code.close();
  const anciens = (await readdir(dist)).filter((f) => /^(chunk|main)-.*\.js$/.test(f));
  await Promise.all(anciens.map((f) => rm(path.join(dist, f))));
  await Promise.all(output.map((f) => writeFile(path.join(dist, f.fileName), f.code)));
  const fichiers = fichiersParEntree(await lireCode(dist));
  return {
    principal: output.find((f) => f.isEntry).fileName,
    ...Object.fromEntries(fichiers.map(([nom, tous]) => [nom, [...tous]])),
  };
}
