import { IDBFactory } from 'fake-indexeddb';

// Avant chaque fichier d'essais de l'application : des plafonds larges. Une machine chargée prend son
// temps, un vrai défaut les atteint quand même.
vi.setConfig({ testTimeout: 30_000, hookTimeout: 30_000 });

const { waitFor, waitUntil } = vi;
vi.waitFor = (essai, options = { timeout: 10_000 }) => waitFor(essai, options);
vi.waitUntil = (essai, options = { timeout: 10_000 }) => waitUntil(essai, options);

// Les fichiers d'essais se suivent dans la même page : aucun ne laisse au suivant son horloge, ses
// doublures ni sa mémoire.
vi.useRealTimers();
vi.unstubAllGlobals();
// Ce qui part une fois son essai fini reste sans réponse : refusé, il recommencerait chez le suivant.
globalThis.fetch = () => new Promise(() => undefined);
localStorage.clear();
sessionStorage.clear();
// Une copie commencée sous une fausse horloge ne finit jamais : la base entière l'attendrait.
if ('indexedDB' in globalThis) globalThis.indexedDB = new IDBFactory();
document.documentElement.removeAttribute('class');
// Le verrou y cache toute la page : plus rien n'y prendrait le focus.
document.documentElement.removeAttribute('style');

// Un code encore en route quand la page s'en va manquerait à tous les fichiers suivants.
afterAll(() => vi.dynamicImportSettled());
