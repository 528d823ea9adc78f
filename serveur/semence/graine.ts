// De quoi écrire des fiches plausibles : un hasard qui se répète, des dates comptées depuis aujourd'hui.
import type { Champs, OperationEcriture } from '../../commun/regles/documents.ts';
import { dateIso } from '../../commun/regles/mois/mois.ts';
import { idAleatoire } from '../../commun/regles/textes/id-aleatoire.ts';
import type { Magasin } from '../magasin.ts';

const TAILLE_LOT = 5000;

export class Graine {
  readonly aujourdhui: Date;
  readonly #magasin: Magasin;
  #lot: OperationEcriture[] = [];
  #etat = 20260305;

  constructor(magasin: Magasin, maintenant: number) {
    this.#magasin = magasin;
    this.aujourdhui = new Date(maintenant);
  }

  /** Nombre de [0, 1[, toujours la même suite : les essais retrouvent les mêmes personnes. */
  readonly hasard = (): number => {
    this.#etat = (this.#etat + 0x6d2b79f5) | 0;
    let t = Math.imul(this.#etat ^ (this.#etat >>> 15), 1 | this.#etat);
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t;
    return ((t ^ (t >>> 14)) >>> 0) / 2 ** 32;
  };

  id(): string {
    return idAleatoire(20, this.hasard);
  }

  chance(part: number): boolean {
    return this.hasard() < part;
  }

  entier(min: number, max: number): number {
    return min + Math.floor(this.hasard() * (max - min + 1));
  }

  parmi<T>(liste: readonly T[]): T {
    return liste[this.entier(0, liste.length - 1)] as T;
  }

  /** Le premier jour du mois, `n` mois avant celui d'aujourd'hui. */
  moisAvant(n: number): Date {
    return new Date(this.aujourdhui.getFullYear(), this.aujourdhui.getMonth() - n, 1);
  }

  /** AAAA-MM-JJ, `n` jours après aujourd'hui. */
  jour(n: number): string {
    const date = new Date(this.aujourdhui);
    date.setDate(date.getDate() + n);
    return dateIso(date);
  }

  /** Une heure de bureau de ce jour, telle que le serveur l'aurait écrite. */
  heure(jour: string): { __ts: number } {
    const [h, m] = [this.entier(9, 19), this.entier(0, 59)];
    const le = new Date(`${jour}T00:00:00`).setHours(h, m);
    return { __ts: Math.min(le, this.aujourdhui.getTime()) };
  }

  poser(collection: string, id: string, data: Champs): string {
    this.#lot.push({ collection, id, type: 'set', data });
    if (this.#lot.length >= TAILLE_LOT) this.verser();
    return id;
  }

  verser(): void {
    this.#magasin.ecrire(this.#lot);
    this.#lot = [];
  }
}
