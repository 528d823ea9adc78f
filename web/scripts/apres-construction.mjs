// Achève dist/ après « ng build » : adresse du site, style critique dans la page, logo dans la page hors ligne.
import { readFile, readdir, writeFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';
import { brotliCompress } from 'node:zlib';
import Beasties from 'beasties';
import { ADRESSE_PRODUIT } from '../../commun/regles/produit.ts';
import { regrouper } from './regrouper.mjs';
import { ecrireTravailleur } from './travailleur.mjs';

const dist = new URL('../../dist/', import.meta.url);
const lire = (fichier) => readFile(new URL(fichier, dist), 'utf8');
const ecrire = (fichier, texte) => writeFile(new URL(fichier, dist), texte);
/** Une marque absente du modèle ne doit pas passer inaperçue. */
function remplacer(texte, marque, valeur) {
  if (!texte.includes(marque)) throw new Error(`« ${marque} » manque dans la page construite`);
  return texte.replaceAll(marque, () => valeur);
}

/** Les règles de la feuille globale que la page vide emploie déjà : jetons, polices, corps. */
async function styleCritique(feuille) {
  const extracteur = new Beasties({
    path: dist.pathname,
    pruneSource: false,
    preloadFonts: false,
    logLevel: 'silent',
  });
  const page = await extracteur.process(
    `<html><head><link rel="stylesheet" href="/${feuille}"></head><body><app-root></app-root></body></html>`,
  );
  return /<style>(.*?)<\/style>/s.exec(page)[1];
}

const fichiers = await readdir(dist);
const feuille = fichiers.find((f) => /^styles-[A-Za-z0-9]+\.css$/.test(f));
if (!feuille) throw new Error('La feuille globale « styles-….css » manque dans dist/');

let page = await lire('index.html');
page = remplacer(page, 'ADRESSE_PRODUIT', ADRESSE_PRODUIT);
// Sans bloquer la première image : le script de démarrage l'étend à tous les médias une fois chargée.
page = remplacer(
  page,
  `<link rel="stylesheet" href="${feuille}">`,
  `<style>${await styleCritique(feuille)}</style>` +
    `<link rel="stylesheet" href="${feuille}" media="print" fetchpriority="high" data-differe>` +
    `<noscript><link rel="stylesheet" href="${feuille}"></noscript>`,
);
// L'application se demande avant tout le reste, et la page de connexion avec elle : la première
// visite y finit presque toujours. Pour qui est déjà connecté, le script de démarrage demande son espace.
const construit = /<script src="(main-[\w-]+\.js)"/.exec(page)?.[1];
if (!construit) throw new Error('Le module principal manque dans la page construite');
const code = await regrouper(fileURLToPath(dist), construit);
page = page.replaceAll(construit, code.principal);
const precharger = (f) => `<link rel="modulepreload" href="${f}">`;
page = remplacer(
  page,
  '<script src="demarrage.js">',
  `${precharger(code.principal)}<script src="demarrage.js" data-g="${code.g.join(' ')}" data-m="${code.m.join(' ')}">`,
);
page = remplacer(page, '</head>', `${code.connexion.map(precharger).join('')}</head>`);
await ecrire('index.html', page);

const logo = await lire('icons/logo.svg');
let secours = remplacer(await lire('hors-ligne.html'), 'ADRESSE_PRODUIT', ADRESSE_PRODUIT);
secours = remplacer(
  secours,
  'src="LOGO"',
  `src="data:image/svg+xml;base64,${Buffer.from(logo).toString('base64')}"`,
);
await ecrire('hors-ligne.html', secours);

// En dernier : la version porte l'empreinte des pages achevées.
await ecrireTravailleur(fileURLToPath(dist));

// Compressés au mieux une fois pour toutes : le serveur n'a qu'à les envoyer.
const compresser = promisify(brotliCompress);
await Promise.all(
  (await readdir(dist))
    .filter((f) => /\.(js|css|html)$/.test(f))
    .map(async (f) => ecrire(`${f}.br`, await compresser(await readFile(new URL(f, dist))))),
);
