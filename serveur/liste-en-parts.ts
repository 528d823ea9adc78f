// Une liste suivie, envoyée dans l'ordre des versions : ce qui change pendant qu'elle part revient à la
// fin. Chaque part se lit dans la base au moment de partir, et s'ajoute aux changements annoncés entre-temps.
import { sommeVersions, type SpecListe } from '../commun/regles/documents.ts';
import type { Appelant } from './appelant.ts';
import { estVoilee } from './droits.ts';
import type { Reprise } from './lecture.ts';
import type { Ligne, Magasin, Repere } from './magasin.ts';
import { texteVisible } from './vue.ts';

/** Ce que pèse une part, en caractères. */
const PART = 16 * 1024;
const DEBUT: Repere = { version: 0, id: '' };

export class ListeEnParts {
  readonly ab: string;
  /** L'application n'en sait rien qui vaille encore. */
  readonly neuve: boolean;
  finie = false;
  /** Chercher la part suivante, c'est peut-être tout lire. */
  readonly lente: boolean;
  readonly #magasin: Magasin;
  readonly #spec: SpecListe;
  readonly #poidsMax: number;
  /** Ce que l'application a reçu avant de demander. */
  readonly #depuis: number;
  #total: number | undefined;
  /** Le dernier document parti, ou connu d'avance. */
  #repere = DEBUT;
  #commencee = false;
  /** Lue d'un coup quand il faut la lire entière : la reconnaître, puis l'envoyer, ne la relisent pas. */
  #lue: readonly Ligne[] | null;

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
    this.lente = magasin.seLitEntiere(spec);
    this.#lue = this.lente ? [...magasin.apres(spec, DEBUT)] : null;
    const [premiere] = this.#lue ?? magasin.apres(spec, DEBUT);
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
    const lue = this.#lue;
    // Elle aura changé avant la part suivante.
    this.#lue = null;
    const restent =
      lue?.filter(vientApres(this.#repere)) ?? this.#magasin.apres(this.#spec, this.#repere);
    for (const ligne of restent) {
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
    const marque = this.finie
      ? { ...this.#marquer(lue), suppr: this.#retires() }
      : { total: (this.#total ??= this.#marquer(lue).total) };
    const tete = JSON.stringify({ ab: this.ab, neuve, ...marque });
    const data = `${tete.slice(0, -1)},"docs":[${docs.join(',')}]}`;
    return [this.finie ? 'suite' : 'part', data];
  }

  /** De quoi vérifier que rien ne manque. */
  #marquer(lue: readonly Ligne[] | null): { total: number; somme: number } {
    if (!lue) return this.#magasin.marque(this.#spec);
    return { total: lue.length, somme: sommeVersions(lue) };
  }

  /** Ce que l'application doit oublier. */
  #retires(): string[] {
    return this.neuve ? [] : this.#magasin.retires(this.#spec, this.#depuis);
  }
}

/** Après ce repère, dans l'ordre où la base range la liste : par version, puis par les octets de l'id. */
const vientApres = (repere: Repere) => (ligne: Repere) =>
  ligne.version === repere.version
    ? Buffer.compare(Buffer.from(ligne.id), Buffer.from(repere.id)) > 0
    : ligne.version > repere.version;
