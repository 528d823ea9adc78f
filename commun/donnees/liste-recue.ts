import { sommeVersions, type DocumentBrut } from '@commun/regles/documents';
import { derniereVersion, estRangee, fusionner, ranger } from './documents-suivis';
import type { Evenement } from './protocole-flux';

/** La première demande n'attend pas davantage la copie : sur un appareil occupé, elle vient ensuite. */
const COPIE_MS = 1_000;

/** Ce que l'appareil a gardé d'une liste, et qu'il est en train de lire. */
export type CopieListe = Promise<DocumentBrut[] | undefined>;

/**
 * Une liste suivie par ses changements, telle que le serveur la donne : entière, ou la suite de ce que
 * l'application en connaît, d'un coup ou par parts. Une coupure ne perd rien de ce qui est arrivé.
 */
export class ListeRecue {
  /** Rangée par id ; `null` tant qu'il en manque. */
  entiere: DocumentBrut[] | null = null;
  /** D'un flux d'avant, de l'appareil, ou des parts déjà venues. */
  private connus: DocumentBrut[] | null = null;
  /** Le dernier document de la dernière part : d'autres de sa version peuvent le suivre. */
  private dernier: DocumentBrut | undefined;
  /** Le flux ouvert a commencé à répondre : ses changements s'y ajoutent. */
  commencee = false;
  /** Il a repris la liste du début. */
  private neuve = false;
  /** Partie du début, elle n'a pas fait le compte : la demander d'un bloc. */
  private enBloc = false;
  /** Combien de documents une liste venue par parts doit avoir. */
  total = 0;
  /** Celle de l'appareil, attendue avant la première demande. */
  private copie: CopieListe | undefined;
  /** La même, lue après. */
  private tardive: DocumentBrut[] | undefined;

  constructor(copie?: CopieListe) {
    this.copie = copie;
  }

  /** Ce qu'il en manque encore vient par parts. */
  get enRoute(): boolean {
    return !this.entiere && this.total > 0;
  }

  /** Combien en sont là. */
  get recus(): number {
    return (this.entiere ?? this.connus)?.length ?? 0;
  }

  oublier(): void {
    this.vider();
    this.copie = this.tardive = undefined;
  }

  /** Le flux va être interrogé : ce qu'on avait attend d'être complété. */
  attendre(): void {
    this.connus = this.entiere ?? this.connus;
    this.entiere = null;
    this.commencee = this.neuve = false;
  }

  /** Lit ce que l'appareil en avait gardé, s'il reste à lire. */
  retrouver(): Promise<void> | undefined {
    const { copie } = this;
    if (!copie) return undefined;
    return new Promise((finir) => {
      let tard = false;
      const minuteur = setTimeout(() => {
        tard = true;
        finir();
      }, COPIE_MS);
      void copie.then((lue) => {
        clearTimeout(minuteur);
        // Oubliée pendant qu'elle se lisait, elle ne sert plus.
        if (this.copie === copie) {
          this.copie = undefined;
          const rangee = lue && !estRangee(lue) ? ranger(lue) : lue;
          if (tard) this.tardive = rangee;
          else this.connus ??= rangee ?? null;
        }
        finir();
      });
    });
  }

  /**
   * Vrai quand la copie, lue trop tard pour la première demande, en sait plus que les parts déjà venues :
   * il n'en manque que la suite, à redemander.
   */
  rattraper(): boolean {
    const { tardive = [], dernier } = this;
    this.tardive = undefined;
    const version = derniereVersion(tardive);
    if (this.entiere || !dernier || version <= (dernier.version ?? 0)) return false;
    this.connus = fusionner(tardive, this.connus ?? [], []);
    this.dernier = tardive.find((doc) => doc.version === version);
    return true;
  }

  /** Ce que le serveur doit savoir pour n'envoyer que la suite. */
  get reprise(): { depuis?: number; apres?: string; parts?: true } {
    const depuis = this.dernier?.version ?? derniereVersion(this.connus ?? []);
    return {
      ...(!this.enBloc && { parts: true }),
      ...(depuis && { depuis }),
      ...(this.dernier && { apres: this.dernier.id }),
    };
  }

  recevoirEntiere(docs: DocumentBrut[]): void {
    this.commencee = true;
    this.finir(ranger(docs));
  }

  recevoirPart({ docs = [], total = 0, neuve }: Evenement): void {
    this.ajouter(docs, neuve);
    this.dernier = docs.at(-1) ?? this.dernier;
    this.total = total;
  }

  /** Faux quand le compte n'y est pas : une base restaurée, ou un document sorti de la liste pendant une coupure. */
  recevoirSuite({ docs = [], suppr, total, somme, neuve }: Evenement): boolean {
    const liste = this.ajouter(docs, neuve, suppr);
    if (liste.length === total && sommeVersions(liste) === somme) {
      this.finir(liste);
      return true;
    }
    this.enBloc = this.neuve;
    this.oublier();
    return false;
  }

  changer({ docs = [], suppr = [] }: Evenement): void {
    if (this.entiere) this.entiere = fusionner(this.entiere, docs, suppr);
    else this.connus = fusionner(this.connus ?? [], docs, suppr);
  }

  private ajouter(docs: DocumentBrut[], neuve = false, suppr: string[] = []): DocumentBrut[] {
    if (neuve) this.vider();
    this.neuve ||= neuve;
    this.commencee = true;
    const liste = fusionner(this.entiere ?? this.connus ?? [], docs, suppr);
    this.entiere = null;
    return (this.connus = liste);
  }

  private vider(): void {
    this.entiere = this.connus = null;
    this.dernier = undefined;
    this.total = 0;
  }

  private finir(liste: DocumentBrut[]): void {
    this.entiere = liste;
    this.connus = null;
    this.dernier = this.copie = this.tardive = undefined;
  }
}

/** Ce qui est là des listes venues par parts, sur cent ; `null` quand aucune n'est en route. */
export function partArrivee(ecoutes: Iterable<{ liste: ListeRecue | null }>): number | null {
  // Une liste finie compte tant qu'une autre vient : la part arrivée ne recule pas.
  const longues = [...ecoutes].flatMap(({ liste }) => (liste?.total ? [liste] : []));
  if (!longues.some((liste) => liste.enRoute)) {
    for (const liste of longues) liste.total = 0;
    return null;
  }
  const somme = (nombres: number[]) => nombres.reduce((a, b) => a + b, 0);
  const recus = somme(longues.map((liste) => Math.min(liste.recus, liste.total)));
  return Math.floor((100 * recus) / somme(longues.map((liste) => liste.total)));
}
