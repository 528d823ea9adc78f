// Ce que le serveur écrit dans les flux ouverts, et la mémoire que prend ce que personne ne lit.
import { NON_LU_MAX, NON_LU_TOTAL_MAX } from './bornes.ts';

/** Ce qu'un flux fermé peut encore laisser à lire : le mot de la fin. */
const RESTE_MAX = 1024 * 1024;
/** Une longue réponse part par morceaux de cette taille, en octets. */
const MORCEAU = 64 * 1024;
/** Ce qui attend d'avance, en octets : au-delà, la suite ne s'écrit qu'une fois ceci lu. */
const AVANCE = 16 * 1024;

export interface Sortie {
  corps: ReadableStream<Uint8Array>;
  envoyer(evenement: string, data: string): void;
  terminer(): void;
}

interface Ouverte {
  nonLu(): number;
  abandonner(): void;
}

export class Sorties {
  readonly #max: number;
  readonly #totalMax: number;
  readonly #ouvertes = new Set<Ouverte>();
  /** Jamais moins que ce qui attend vraiment : ce qui se lit ne se retire qu'au compte suivant. */
  #auPlus = 0;

  constructor(max = NON_LU_MAX, totalMax = NON_LU_TOTAL_MAX) {
    this.#max = max;
    this.#totalMax = totalMax;
  }

  /**
   * `surFin` : la page s'est fermée, le flux s'est terminé, ou plus personne ne le lit.
   * `surPlace` : presque rien n'attend plus, ce qui est long peut continuer.
   */
  ouvrir(surFin: () => void, surPlace: () => void | Promise<void> = () => undefined): Sortie {
    const encodeur = new TextEncoder();
    let ecrire!: ReadableStreamDefaultController<Uint8Array>;
    const finir = () => {
      if (this.#ouvertes.delete(ouverte)) surFin();
    };
    const ouverte: Ouverte = {
      nonLu: () => AVANCE - Number(ecrire.desiredSize),
      abandonner() {
        finir();
        // Une erreur jette ce qui attendait ; une fin le garderait en mémoire.
        ecrire.error(new Error('Flux abandonné'));
      },
    };
    const continuer = async () => {
      if (!this.#ouvertes.has(ouverte)) return;
      try {
        await surPlace();
      } catch (erreur) {
        finir();
        throw erreur;
      }
    };
    const source = {
      start: (sortie: ReadableStreamDefaultController<Uint8Array>) => void (ecrire = sortie),
      // Après ce qui se fait en ce moment : une transaction ouverte peut encore être défaite.
      pull: () => Promise.resolve().then(continuer),
      cancel: finir,
    };
    const file = new ByteLengthQueuingStrategy({ highWaterMark: AVANCE });
    const corps = new ReadableStream(source, file);
    this.#ouvertes.add(ouverte);
    return {
      corps,
      envoyer: (evenement, data) => {
        if (!this.#ouvertes.has(ouverte)) return;
        const octets = encodeur.encode(`event: ${evenement}\ndata: ${data}\n\n`);
        ecrire.enqueue(octets);
        this.#auPlus += octets.length;
        if (ouverte.nonLu() >= this.#max) ouverte.abandonner();
        else if (this.#auPlus > this.#totalMax) this.#alleger();
      },
      terminer: () => {
        if (!this.#ouvertes.has(ouverte)) return;
        if (ouverte.nonLu() > RESTE_MAX) return ouverte.abandonner();
        finir();
        ecrire.close();
      },
    };
  }

  /** Une longue réponse : ce qui n'en est pas encore lu compte avec les flux. */
  repondre(octets: Uint8Array<ArrayBuffer>): ReadableStream<Uint8Array<ArrayBuffer>> {
    let place = 0;
    let ecrire!: ReadableStreamDefaultController<Uint8Array<ArrayBuffer>>;
    const ouverte: Ouverte = {
      nonLu: () => octets.length - place,
      abandonner: () => {
        this.#ouvertes.delete(ouverte);
        ecrire.error(new Error('Réponse abandonnée'));
      },
    };
    const corps = new ReadableStream<Uint8Array<ArrayBuffer>>({
      start: (sortie) => void (ecrire = sortie),
      pull: () => {
        ecrire.enqueue(octets.subarray(place, (place += MORCEAU)));
        if (place < octets.length) return;
        this.#ouvertes.delete(ouverte);
        ecrire.close();
      },
      cancel: () => void this.#ouvertes.delete(ouverte),
    });
    this.#ouvertes.add(ouverte);
    this.#auPlus += octets.length;
    if (this.#auPlus > this.#totalMax) this.#alleger();
    return corps;
  }

  /** Celui qui lit le moins part le premier. */
  #alleger(): void {
    const files = [...this.#ouvertes].map((flux) => ({ flux, nonLu: flux.nonLu() }));
    files.sort((a, b) => b.nonLu - a.nonLu);
    this.#auPlus = files.reduce((total, { nonLu }) => total + nonLu, 0);
    for (const { flux, nonLu } of files) {
      if (this.#auPlus <= this.#totalMax) return;
      flux.abandonner();
      this.#auPlus -= nonLu;
    }
  }
}
