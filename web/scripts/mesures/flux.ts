// Ce que coûte un document changé dans une liste suivie, face à la première réponse entière :
// chez le serveur, qui l'annonce, dans l'application, qui le place dans sa liste, et dans la copie
// hors ligne de cette liste.
/* eslint-disable boundaries/dependencies -- la mesure tient tous les bouts du flux */
import { build } from 'esbuild';
import 'fake-indexeddb/auto';
import type { Ecoutes } from '../../../commun/donnees/ecoutes.ts';
import type { FluxTempsReel } from '../../../commun/donnees/flux-temps-reel.ts';
import type { MemoireHorsLigne } from '../../../commun/donnees/memoire-hors-ligne.ts';
import type { SpecListe } from '../../../commun/regles/documents.ts';
import { ouvrirBanc } from '../../../serveur/banc.ts';
import { GROUPES } from '../../../serveur/semence/index.ts';
import { aBlanc } from '../promesses.ts';

const TAILLES = aBlanc ? [5] : [200, 2_000, 10_000];
/**
 * Fewer passes than for changes, because each one handles the whole list again.
 */
const PREMIERES = 7;
const CHANGEMENTS = 60;

const groupeId = GROUPES.dahira.id;
const spec: SpecListe = {
  collection: 'entrees',
  filtres: [['groupeId', '==', groupeId]],
  diff: true,
};
const entree = (i: number, montant: number) => ({
  groupeId,
  montant,
  date: '2026-03-10',
  nature: 'don',
  natureNom: 'Don',
  par: 'demoTresoriere000001',
  note: `Versement numéro ${i}`,
  createdAt: { __ts: 1_773_136_800_000 + i },
});
/**
 * Zero padding makes text order match numeric order: id(42) gives e000042, which sorts before
 * e000100. This holds up to 999,999.
 */
const id = (i: number) => `e${String(i).padStart(6, '0')}`;

/** L'essai le plus court, le moins gêné par la machine, en millisecondes. */
async function chronometrer(fois: number, agir: (essai: number) => unknown): Promise<number> {
  let court = Infinity;
  for (let essai = 0; essai < fois; essai++) {
    const depart = performance.now();
    const suite = agir(essai);
    // Only a real promise is awaited. Awaiting a plain value would add a trip through the
    // microtask queue to the time, which would count against changes that take a fraction of a
    // millisecond.
    if (suite instanceof Promise) await suite;
    court = Math.min(court, performance.now() - depart);
  }
  return court;
}

/**
 * The list is written before anyone subscribes, so the first answer carries all of it. The changes
 * come last, while the subscription a1 is in place, so their time includes what the write triggers
 * for it synchronously.
 */
async function serveur(taille: number): Promise<[number, number]> {
  const banc = await ouvrirBanc();
  const { magasin, tempsReel, comptes } = banc.serveur;
  const ecrire = (i: number, montant: number) =>
    ({ collection: 'entrees', id: id(i), type: 'set', data: entree(i, montant) }) as const;
  magasin.ecrire(Array.from({ length: taille }, (_, i) => ecrire(i, 500)));
  const jeton = await banc.jeton('admin');
  const qui = await comptes.lireJeton(jeton);
  // The identifier of the stream is taken from its first message; abonner needs it to know which
  // open stream the list goes to.
  const flux = (await (await banc.flux(jeton)).suivant())?.data['flux'];
  const premiere = await chronometrer(PREMIERES, () => tempsReel.abonner(flux, 'a1', spec, qui));
  // taille >> 1 is the middle of the list: 100 for 200 documents, 2 for 5. The amount is the pass
  // number, 0 to 59, while the list was written with 500, so each write really changes the
  // document.
  const change = await chronometrer(CHANGEMENTS, (n) => magasin.ecrire([ecrire(taille >> 1, n)]));
  banc.serveur.fermer();
  return [premiere, change];
}

interface Client {
  Ecoutes: typeof Ecoutes;
  FluxTempsReel: typeof FluxTempsReel;
  MemoireHorsLigne: typeof MemoireHorsLigne;
}

/** Les classes de l'application, telles que Node peut les lire. */
async function lireClient(): Promise<Client> {
  // The three modules and what they import become a single text, kept in memory. Bundling is
  // required by the import below: a module loaded from a data: address has no folder against which
  // to resolve relative paths. Base64 avoids escaping the code inside that address.
  const { outputFiles } = await build({
    stdin: {
      contents: ['ecoutes', 'flux-temps-reel', 'memoire-hors-ligne']
        .map((fichier) => `export * from './${fichier}';`)
        .join(''),
      resolveDir: 'commun/donnees',
    },
    bundle: true,
    write: false,
    format: 'esm',
    logLevel: 'error',
  });
  const code = Buffer.from(outputFiles[0]!.contents).toString('base64');
  return (await import(`data:text/javascript;base64,${code}`)) as Client;
}

/**
 * An event source without a network. FluxTempsReel creates the instance itself, so the constructor
 * keeps the latest one in derniere, where the measurement can reach it to send messages.
 */
class Source extends EventTarget {
  static derniere: Source;
  constructor() {
    super();
    Source.derniere = this;
  }
  close(): void {
    // rien à fermer
  }
  emettre(type: string, data: string): void {
    // dispatchEvent runs the listeners before returning, so the time taken around emettre includes
    // their synchronous work.
    this.dispatchEvent(new MessageEvent(type, { data }));
  }
}

/**
 * The version also serves as the amount, so a newer version always carries different data.
 */
const doc = (i: number, version: number) => ({
  id: id(i),
  exists: true,
  version,
  data: entree(i, version),
});

async function application(
  { Ecoutes, FluxTempsReel }: Client,
  taille: number,
): Promise<[number, number]> {
  // Messages are serialized ahead of the timing, so that the cost of JSON.stringify, which belongs
  // to the sender, stays out of the client's figures.
  const tous = JSON.stringify({
    ab: 'a1',
    docs: Array.from({ length: taille }, (_, i) => doc(i, 1)),
  });
  // The full list is at version 1, so the changes go from 2 to 61, each newer than the one before.
  const changes = Array.from({ length: CHANGEMENTS }, (_, n) =>
    JSON.stringify({ ab: 'a1', docs: [doc(taille >> 1, n + 2)], suppr: [] }),
  );
  const flux = new FluxTempsReel(
    {
      adresseFlux: () => '/api/flux',
      appel: () => Promise.resolve({}),
      verifierSession: () => Promise.resolve(),
      sessionFinie: () => undefined,
      motifServeur: () => undefined,
    },
    { source: Source as unknown as typeof EventSource, environnement: false },
  );
  const ecoutes = new Ecoutes(
    (s, sur, err) => flux.abonner(s, sur, err),
    () => 'awa',
  );
  const { docs } = ecoutes.ecouter(spec);
  const recevoir = (type: string, data: string) => {
    Source.derniere.emettre(type, data);
    // Reading docs() inside the timed call includes any work left until the list is read. The
    // length must hold after a change too: the document is already in the list, so it must be
    // replaced, not added.
    if (docs()?.length !== taille) throw new Error('liste incomplète');
  };
  const premiere = await chronometrer(PREMIERES, () => recevoir('snap', tous));
  const change = await chronometrer(CHANGEMENTS, (n) => recevoir('chg', changes[n]!));
  flux.detruire();
  return [premiere, change];
}

async function copie({ MemoireHorsLigne }: Client, taille: number): Promise<[number, number]> {
  const memoire = new MemoireHorsLigne();
  // Returning the promise of vider makes chronometrer wait for it, so the time runs through the
  // flush and not just the call to ecrire.
  const garder = (liste: unknown) => {
    memoire.ecrire('awa|flux|entrees', liste);
    return memoire.vider();
  };
  const liste = Array.from({ length: taille }, (_, i) => doc(i, 1));
  // Each pass gets fresh copies of the documents, so none can be recognized as the same object as
  // in the pass before.
  const premiere = await chronometrer(PREMIERES, () => garder(liste.map((d) => ({ ...d }))));
  // This untimed save puts the original objects in place. Each list made by with then shares all
  // of them except the middle one, which is the situation of a single changed document.
  await garder(liste);
  const change = await chronometrer(CHANGEMENTS, (n) =>
    garder(liste.with(taille >> 1, doc(taille >> 1, n + 2))),
  );
  return [premiere, change];
}

// Les écoutes regardent si un doigt est posé ; ici, personne.
Object.assign(globalThis, { document: new EventTarget() });
const client = await lireClient();
const lignes: Record<string, Record<string, string>> = {};
for (const taille of TAILLES) {
  // Each await finishes before the next begins, so the three measurements never compete for the
  // processor.
  const bouts = {
    Serveur: await serveur(taille),
    Application: await application(client, taille),
    'Copie hors ligne': await copie(client, taille),
  };
  for (const [bout, [premiere, change]] of Object.entries(bouts)) {
    // A change of 0.05 ms against a first answer of 10 ms gives 0.50 %.
    const part = ((change / premiere) * 100).toFixed(2);
    // The row is created at the first size; later sizes add their column to it.
    (lignes[bout] ??= {})[`${taille} documents`] =
      `${premiere.toFixed(2)} ms, puis ${change.toFixed(3)} ms (${part} %)`;
  }
}
console.table(lignes);
