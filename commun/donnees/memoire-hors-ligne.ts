import type { DocumentBrut, SpecRequete } from '@commun/regles/documents';
import { JOUR_MS } from '@commun/regles/mois/durees';
import { ecart, estRangee, fusionner } from './documents-suivis';
import type { Ecart } from './documents-suivis';

const BASE = 'wonsara-hors-ligne';
const MAGASIN = 'donnees';
/** Index des heures d'écriture : purger n'a pas à relire les copies, parfois grandes. */
const AGE = 'le' satisfies keyof Entree;
const VIDER_MS = 2_500;
const FRAICHEUR_MS = 30 * JOUR_MS;
const AVANCE_HORLOGE_MS = 60_000;

/** Ce qui ne doit jamais rester sur l'appareil : appareils, adresses de notification, mots de passe de départ. */
const JAMAIS_COPIEES = ['sessions', 'jetonsPush', 'diagnosticsPush', 'motsDePasse'];

export type GenreCopie = 'doc' | 'requete' | 'moi' | 'flux';

interface Entree {
  v: unknown;
  le: number;
  /** La même pour une grande liste, ses tranches et ce qui y a changé depuis : l'une sans les autres ne vaut rien. */
  marque?: number;
}

export function memorisable(spec: SpecRequete): boolean {
  return !!spec.collection && !JAMAIS_COPIEES.includes(spec.collection);
}

/** Clé d'une copie ; `diff` ne change pas la réponse, donc pas la clé. */
export function cleMemoire(uid: string, genre: GenreCopie, spec: SpecRequete | null): string {
  return `${uid}|${genre}|${spec ? JSON.stringify({ ...spec, diff: undefined }) : ''}`;
}

export function entreeFraiche(entree: Entree | undefined, maintenant = Date.now()): boolean {
  const le = entree?.le;
  return (
    typeof le === 'number' &&
    le > 0 &&
    le <= maintenant + AVANCE_HORLOGE_MS &&
    maintenant - le < FRAICHEUR_MS
  );
}

/** À côté d'une grande liste, ce qui y a changé depuis : la recopier entière figerait un téléphone. */
const SUITE = '|suite';
const GRANDE_LISTE = 500;
/**
 * Une grande liste se copie par tranches, chacune dans sa tâche : vingt mille cotisations d'un coup
 * figeraient un téléphone plus d'une seconde. Sous sa clé, il n'y a que leur nombre.
 */
const TRANCHE = 250;
const cleTranche = (cle: string, rang: number) => `${cle}|t${String(rang).padStart(6, '0')}`;
const tranchesDe = (cle: string) => IDBKeyRange.bound(`${cle}|t`, `${cle}|t\uffff`);

/** La copie, sur l'appareil, de ce que le compte a lu. Elle ne fait jamais échouer personne. */
export class MemoireHorsLigne {
  private readonly attente = new Map<string, unknown>();
  /** Les grandes listes, telles qu'elles ont été rangées entières. */
  private readonly entieres = new Map<string, { docs: DocumentBrut[]; marque: number }>();
  private minuteur: ReturnType<typeof setTimeout> | undefined;
  private base: Promise<IDBDatabase | null> | undefined;

  /** Ouvre la base une fois ; `null` quand l'appareil n'en a pas ou la refuse. */
  ouvrir(): Promise<IDBDatabase | null> {
    return (this.base ??= new Promise((resoudre) => {
      try {
        const demande = indexedDB.open(BASE, 1);
        demande.onupgradeneeded = () => {
          const base = demande.result;
          if (!base.objectStoreNames.contains(MAGASIN)) {
            base.createObjectStore(MAGASIN).createIndex(AGE, AGE);
          }
        };
        demande.onsuccess = () => {
          // Une version future de la base n'attend pas cet onglet.
          demande.result.onversionchange = () => demande.result.close();
          resoudre(demande.result);
        };
        demande.onerror = demande.onblocked = () => resoudre(null);
      } catch {
        resoudre(null);
      }
    }));
  }

  async lire(cle: string): Promise<unknown> {
    if (this.attente.has(cle)) return this.attente.get(cle);
    const base = await this.ouvrir();
    if (!base) return undefined;
    return new Promise((resoudre) => {
      try {
        const magasin = base.transaction(MAGASIN).objectStore(MAGASIN);
        const entiere = magasin.get(cle) as IDBRequest<Entree | undefined>;
        const suite = magasin.get(cle + SUITE) as IDBRequest<Entree | undefined>;
        const tranches = magasin.getAll(tranchesDe(cle)) as IDBRequest<Entree[]>;
        tranches.onsuccess = () =>
          resoudre(valeurFraiche(entiere.result, tranches.result, suite.result));
        entiere.onerror = suite.onerror = tranches.onerror = () => resoudre(undefined);
      } catch {
        resoudre(undefined);
      }
    });
  }

  ecrire(cle: string, valeur: unknown): void {
    this.attente.set(cle, valeur);
    this.minuteur ??= setTimeout(() => void this.vider(), VIDER_MS);
  }

  /** Range tout ce qui attend, en une transaction. */
  async vider(): Promise<void> {
    clearTimeout(this.minuteur);
    this.minuteur = undefined;
    if (!this.attente.size) return;
    await this.modifier((magasin) => {
      const le = Date.now();
      for (const [cle, v] of this.attente) this.ranger(magasin, cle, v, le);
      this.attente.clear();
    });
  }

  /** Oublie tout ce qu'un compte a lu. */
  async effacer(uid: string): Promise<void> {
    const [debut, fin] = bornes(uid);
    for (const table of [this.attente, this.entieres]) {
      for (const cle of [...table.keys()]) if (cle.startsWith(debut)) table.delete(cle);
    }
    await this.modifier((magasin) => {
      magasin.delete(IDBKeyRange.bound(debut, fin));
    });
  }

  /** Ne garde que les copies fraîches de ce compte ; sans compte, rien. */
  async purger(uid: string | null, maintenant = Date.now()): Promise<void> {
    await this.modifier((magasin) => {
      if (uid === null) {
        magasin.clear();
        return;
      }
      const [debut, fin] = bornes(uid);
      magasin.delete(IDBKeyRange.upperBound(debut, true));
      magasin.delete(IDBKeyRange.lowerBound(fin, true));
      for (const perimees of [
        IDBKeyRange.upperBound(maintenant - FRAICHEUR_MS),
        IDBKeyRange.lowerBound(maintenant + AVANCE_HORLOGE_MS, true),
      ]) {
        const parcours = magasin.index(AGE).openKeyCursor(perimees);
        parcours.onsuccess = () => {
          if (!parcours.result) return;
          magasin.delete(parcours.result.primaryKey);
          parcours.result.continue();
        };
      }
    });
  }

  private ranger(magasin: IDBObjectStore, cle: string, v: unknown, le: number): void {
    const grande = Array.isArray(v) && v.length > GRANDE_LISTE ? (v as DocumentBrut[]) : null;
    const entiere = this.entieres.get(cle);
    const suite = grande && entiere && ecart(entiere.docs, grande, entiere.docs.length / 10);
    if (!suite) {
      this.rangerEntiere(magasin, cle, v, le);
      return;
    }
    // Un autre onglet a pu effacer ou remplacer la liste entière ; elle a pu ne pas se ranger.
    const presente = magasin.getKey(cle);
    const derniere = magasin.get(cle + SUITE) as IDBRequest<Entree | undefined>;
    derniere.onsuccess = () => {
      const { marque } = entiere;
      if (presente.result !== undefined && derniere.result?.marque === marque) {
        poser(magasin, cle + SUITE, { v: suite, le, marque });
      } else this.rangerEntiere(magasin, cle, v, le);
    };
  }

  private rangerEntiere(magasin: IDBObjectStore, cle: string, v: unknown, le: number): void {
    this.entieres.delete(cle);
    const grande = Array.isArray(v) && v.length > GRANDE_LISTE && estRangee(v as DocumentBrut[]);
    if (!grande) {
      poser(magasin, cle, { v, le }, () => {
        magasin.delete(cle + SUITE);
        magasin.delete(tranchesDe(cle));
      });
      return;
    }
    const docs = v as DocumentBrut[];
    const marque = Math.random();
    this.entieres.set(cle, { docs, marque });
    magasin.delete(cle);
    magasin.delete(tranchesDe(cle));
    const nombre = Math.ceil(docs.length / TRANCHE);
    const poserDepuis = (rang: number) => {
      if (rang < nombre) {
        // Un texte se range et se relit plusieurs fois plus vite que ses deux cent cinquante objets.
        const tranche = JSON.stringify(docs.slice(rang * TRANCHE, (rang + 1) * TRANCHE));
        poser(magasin, cleTranche(cle, rang), { v: tranche, le, marque }, () =>
          poserDepuis(rang + 1),
        );
        return;
      }
      const rien: Ecart = { docs: [], suppr: [] };
      poser(magasin, cle, { v: nombre, le, marque }, () =>
        poser(magasin, cle + SUITE, { v: rien, le, marque }),
      );
    };
    poserDepuis(0);
  }

  /** Une transaction d'écriture ; se termine quoi qu'il arrive. */
  private async modifier(agir: (magasin: IDBObjectStore) => void): Promise<void> {
    const base = await this.ouvrir();
    if (!base) {
      this.attente.clear();
      return;
    }
    await new Promise<void>((finir) => {
      try {
        const transaction = base.transaction(MAGASIN, 'readwrite');
        transaction.oncomplete = transaction.onerror = transaction.onabort = () => finir();
        agir(transaction.objectStore(MAGASIN));
      } catch {
        finir();
      }
    });
  }
}

/** Les clés d'un compte se suivent, de l'une à l'autre. */
function bornes(uid: string): [debut: string, fin: string] {
  return [`${uid}|`, `${uid}|\uffff`];
}

/** Range une valeur, puis fait la suite ; une qui ne se range pas n'empêche pas les autres. */
function poser(magasin: IDBObjectStore, cle: string, entree: Entree, suite?: () => void): void {
  try {
    const demande = magasin.put(entree, cle);
    demande.onsuccess = () => suite?.();
    demande.onerror = (echec) => {
      echec.preventDefault();
      echec.stopPropagation();
    };
  } catch {
    // Celle-ci ne se copie pas.
  }
}

function valeurFraiche(
  entiere: Entree | undefined,
  tranches: Entree[],
  suite: Entree | undefined,
): unknown {
  if (!entreeFraiche(entiere)) return undefined;
  const marque = entiere?.marque;
  if (marque === undefined) return entiere?.v;
  // Une copie d'avant les tranches est entière sous sa clé.
  const enTranches = !Array.isArray(entiere?.v);
  const siennes = tranches.filter((tranche) => tranche.marque === marque);
  if (enTranches && siennes.length !== entiere?.v) return undefined;
  const docs = (enTranches ? siennes.flatMap(lireTranche) : entiere?.v) as DocumentBrut[];
  if (suite?.marque !== marque) return docs;
  const { docs: changes, suppr } = suite.v as Ecart;
  return fusionner(docs, changes, suppr);
}

/** Celles d'avant sont des listes, et non leur texte. */
function lireTranche({ v }: Entree): DocumentBrut[] {
  return (typeof v === 'string' ? JSON.parse(v) : v) as DocumentBrut[];
}
