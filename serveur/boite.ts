// Ce que le serveur aurait envoyé : ici, rien ne part, tout se garde et se lit.
import type { Horloge } from './horloge.ts';

export type Canal = 'whatsapp' | 'email' | 'telephone';

export interface Envoi {
  canal: Canal;
  /** Numéro complet, adresse, ou uid pour une alerte de téléphone. */
  a: string;
  texte: string;
  /** Le code ou le lien qu'il porte, quand quelqu'un l'attend pour continuer. */
  code?: string;
  lien?: string;
  /** Les boutons d'une alerte, comme le travailleur de service les lit. */
  actions?: { action: string; title: string; url: string }[];
  le: number;
}

const MAX = 1000;

export class BoiteEnvois {
  readonly envois: Envoi[] = [];
  readonly #horloge: Horloge;
  readonly #surEnvoi: ((envoi: Envoi) => void) | undefined;

  constructor(horloge: Horloge, surEnvoi?: (envoi: Envoi) => void) {
    this.#horloge = horloge;
    this.#surEnvoi = surEnvoi;
  }

  deposer(envoi: Omit<Envoi, 'le'>): void {
    const date = { ...envoi, le: this.#horloge.maintenant() };
    this.envois.push(date);
    if (this.envois.length > MAX) this.envois.shift();
    this.#surEnvoi?.(date);
  }

  dernier(a?: string): Envoi | undefined {
    return this.envois.findLast((envoi) => !a || envoi.a === a);
  }
}
