import type { SpecRequete } from '@commun/regles/documents';

const BASE = 'wonsara-hors-ligne';
const MAGASIN = 'donnees';
const VIDER_MS = 2_500;
const FRAICHEUR_MS = 30 * 24 * 3600 * 1000;
const AVANCE_HORLOGE_MS = 60_000;

/** Ce qui ne doit jamais rester sur l'appareil : appareils, adresses de notification, mots de passe de départ. */
const JAMAIS_COPIEES = ['sessions', 'jetonsPush', 'diagnosticsPush', 'motsDePasse'];

export type GenreCopie = 'doc' | 'requete' | 'moi' | 'flux';

interface Entree {
  v: unknown;
  le: number;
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

/** La copie, sur l'appareil, de ce que le compte a lu. Elle ne fait jamais échouer personne. */
export class MemoireHorsLigne {
  private readonly attente = new Map<string, unknown>();
  private minuteur: ReturnType<typeof setTimeout> | undefined;
  private base: Promise<IDBDatabase | null> | undefined;

  /** Ouvre la base une fois ; `null` quand l'appareil n'en a pas ou la refuse. */
  ouvrir(): Promise<IDBDatabase | null> {
    return (this.base ??= new Promise((resoudre) => {
      try {
        const demande = indexedDB.open(BASE, 1);
        demande.onupgradeneeded = () => {
          const base = demande.result;
          if (!base.objectStoreNames.contains(MAGASIN)) base.createObjectStore(MAGASIN);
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
        const demande = base.transaction(MAGASIN).objectStore(MAGASIN).get(cle);
        demande.onsuccess = () => {
          const entree = demande.result as Entree | undefined;
          resoudre(entreeFraiche(entree) ? entree?.v : undefined);
        };
        demande.onerror = () => resoudre(undefined);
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
      for (const [cle, v] of this.attente) {
        // Une valeur qui ne se range pas n'empêche pas les autres.
        try {
          magasin.put({ v, le } satisfies Entree, cle).onerror = (echec) => {
            echec.preventDefault();
            echec.stopPropagation();
          };
        } catch {
          continue;
        }
      }
      this.attente.clear();
    });
  }

  /** Oublie tout ce qu'un compte a lu. */
  async effacer(uid: string): Promise<void> {
    const debut = `${uid}|`;
    for (const cle of [...this.attente.keys()]) {
      if (cle.startsWith(debut)) this.attente.delete(cle);
    }
    await this.modifier((magasin) => {
      magasin.delete(IDBKeyRange.bound(debut, `${debut}\uffff`));
    });
  }

  /** Ne garde que les copies fraîches de ce compte ; sans compte, rien. */
  async purger(uid: string | null, maintenant = Date.now()): Promise<void> {
    await this.modifier((magasin) => {
      const parcours = magasin.openCursor();
      parcours.onsuccess = () => {
        const curseur = parcours.result;
        if (!curseur) return;
        const garder =
          uid !== null &&
          (curseur.key as string).startsWith(`${uid}|`) &&
          entreeFraiche(curseur.value as Entree, maintenant);
        if (!garder) curseur.delete();
        curseur.continue();
      };
    });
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
