import type { Horloge } from './horloge.ts';
import { Refus } from './refus.ts';

/** Compte les essais ratés d'une même clé, et refuse les suivants le temps d'une pause. */
export class Limiteur {
  readonly #essais = new Map<string, { nb: number; jusquA: number }>();
  readonly #horloge: Horloge;
  readonly #max: number;
  readonly #pauseMs: number;

  constructor(horloge: Horloge, max: number, pauseMs: number) {
    this.#horloge = horloge;
    this.#max = max;
    this.#pauseMs = pauseMs;
  }

  verifier(cle: string, max = this.#max): void {
    const essai = this.#essais.get(cle);
    if (!essai) return;
    if (essai.jusquA <= this.#horloge.maintenant()) this.#essais.delete(cle);
    else if (essai.nb >= max) {
      const minutes = Math.ceil(this.#pauseMs / 60_000);
      const message = `Trop d’essais : réessayez dans ${minutes} minutes`;
      throw new Refus(429, 'auth/too-many-requests', message);
    }
  }

  noterEchec(cle: string): void {
    const nb = (this.#essais.get(cle)?.nb ?? 0) + 1;
    this.#essais.set(cle, { nb, jusquA: this.#horloge.maintenant() + this.#pauseMs });
  }

  oublier(cle: string): void {
    this.#essais.delete(cle);
  }
}
