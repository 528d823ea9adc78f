// Une liste suivie, envoyée dans l'ordre des versions : ce qui change pendant qu'elle part revient à la
// fin. Chaque part se lit dans la base au moment de partir, et s'ajoute aux changements annoncés entre-temps.
import type { SpecListe } from '../commun/regles/documents.ts';
import type { Appelant } from './appelant.ts';
import { estVoilee } from './droits.ts';
import type { Magasin, Repere } from './magasin.ts';
import { texteVisible } from './vue.ts';

/** Ce que pèse une part, en caractères. */
const PART = 16 * 1024;
const DEBUT: Repere = { version: 0, id: '' };

/** Ce que l'application dit savoir de la liste qu'elle demande. */
export interface Reprise {
  /** La dernière version connue, pour n'en recevoir que la suite. */
  depuis?: number;
  /** Le dernier document connu de cette version ; sans lui, elle les a tous. */
  apres?: string | undefined;
  /** Elle sait recevoir une longue liste par parts. */
  parts?: boolean;
}

export class ListeEnParts {
  readonly ab: string;
  /** L'application n'en sait rien qui vaille encore. */
  readonly neuve: boolean;
  finie = false;
  readonly #magasin: Magasin;
  readonly #spec: SpecListe;
  readonly #poidsMax: number;
  /** Ce que l'application a reçu avant de demander. */
  readonly #depuis: number;
  #total: number | undefined;
  /** Le dernier document parti, ou connu d'avance. */
  #repere = DEBUT;
  #commencee = false;

  constructor(
    magasin: Magasin,
    ab: string,
    spec: SpecListe,
    { depuis = 0, apres, parts }: Reprise,
  ) {
    this.#magasin = magasin;
    this.ab = ab;
    this.#spec = spec;
    this.#depuis = depuis;
    this.#poidsMax = parts ? PART : Infinity;
    const [premiere] = magasin.apres(spec, DEBUT);
    // D'une collection voilée, ce que chacun voit change sans que les documents changent.
    this.neuve = !premiere || premiere.version > depuis || estVoilee(spec.collection);
    if (this.neuve) return;
    this.#repere = apres ? { version: depuis, id: apres } : { version: depuis + 1, id: '' };
  }

  /** La part suivante, ou la fin, avec de quoi vérifier que rien ne manque. */
  suivante(qui: Appelant): [evenement: string, data: string] {
    const docs: string[] = [];
    let poids = 0;
    this.finie = true;
    for (const ligne of this.#magasin.apres(this.#spec, this.#repere)) {
      if (poids >= this.#poidsMax) {
        this.finie = false;
        break;
      }
      const texte = texteVisible(qui, this.#spec.collection, ligne);
      docs.push(texte);
      poids += texte.length;
      this.#repere = { version: ligne.version, id: ligne.id };
    }
    const neuve = this.neuve && !this.#commencee;
    this.#commencee = true;
    const marque = this.finie ? this.#marqueFinale() : { total: this.#compter() };
    const tete = JSON.stringify({ ab: this.ab, neuve, ...marque });
    const data = `${tete.slice(0, -1)},"docs":[${docs.join(',')}]}`;
    return [this.finie ? 'suite' : 'part', data];
  }

  /** De quoi vérifier que rien ne manque, et ce que l'application doit oublier. */
  #marqueFinale() {
    const suppr = this.neuve ? [] : this.#magasin.retires(this.#spec, this.#depuis);
    return { ...this.#magasin.marque(this.#spec), suppr };
  }

  #compter(): number {
    return (this.#total ??= this.#magasin.marque(this.#spec).total);
  }
}
