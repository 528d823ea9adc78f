import type { Horloge } from './horloge.ts';
import { Refus } from './refus.ts';

/** Compte les essais ratés d'une même clé, et refuse les suivants le temps d'une pause. */
export class Limiteur {
  readonly #essais = new Map<string, { nb: number; jusquA: number }>();
  readonly #horloge: Horloge;
  readonly #max: number;
  readonly pauseMs: number;

  constructor(horloge: Horloge, max: number, pauseMs: number) {
    this.#horloge = horloge;
    this.#max = max;
    this.pauseMs = pauseMs;
  }

  epuise(cle: string, max = this.#max): boolean {
    const essai = this.#essais.get(cle);
    if (essai && essai.jusquA <= this.#horloge.maintenant()) this.#essais.delete(cle);
    return (this.#essais.get(cle)?.nb ?? 0) >= max;
  }

  verifier(cle: string, max?: number): void {
    if (!this.epuise(cle, max)) return;
    const minutes = Math.ceil(this.pauseMs / 60_000);
    const message = `Trop d’essais : réessayez dans ${minutes} minutes`;
    throw new Refus(429, 'auth/too-many-requests', message);
  }

  /** Compte l'essai avant qu'on le juge : cent envois à la fois ne font pas cent essais. */
  essayer(cles: readonly string[], max?: number): void {
    for (const cle of cles) this.verifier(cle, max);
    for (const cle of cles) this.noterEchec(cle);
  }

  /** Cet essai-là n'en était pas un ; les autres restent comptés. */
  rendre(cle: string): void {
    const essai = this.#essais.get(cle);
    if (essai) essai.nb--;
  }

  noterEchec(cle: string): void {
    const maintenant = this.#horloge.maintenant();
    const nb = (this.#essais.get(cle)?.nb ?? 0) + 1;
    // Remise à la fin : les pauses finies sont devant, et s'oublient au passage.
    this.#essais.delete(cle);
    this.#essais.set(cle, { nb, jusquA: maintenant + this.pauseMs });
    for (const [ancienne, { jusquA }] of this.#essais) {
      if (jusquA > maintenant) break;
      this.#essais.delete(ancienne);
    }
  }

  oublier(cle: string): void {
    this.#essais.delete(cle);
  }
}
