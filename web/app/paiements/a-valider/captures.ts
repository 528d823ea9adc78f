import { inject, signal } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { estCapture } from '@commun/regles/argent/decisions-paiement';
import type { Paiement } from '@commun/regles/enregistrements';

/** Les captures que les membres ont jointes à leurs paiements, lues une fois par écran. */
export class CapturesPaiement {
  private readonly k = inject(ClientDonnees);
  private readonly demandees = new Set<string>();
  private readonly _images = signal<ReadonlyMap<string, string>>(new Map());
  /** Par id de paiement. */
  readonly images = this._images.asReadonly();

  /** Lit celles qui n'ont pas encore été demandées ; un échec ne se dit pas. */
  preparer(paiements: readonly Paiement[]): void {
    for (const { id, preuve } of paiements) {
      if (!preuve || this.demandees.has(id)) continue;
      this.demandees.add(id);
      void this.charger(id);
    }
  }

  /** Rend ce qui a manqué, vide quand la capture est là. */
  async charger(id: string): Promise<string> {
    try {
      const { data } = (await this.k.lire('preuvesPaiement', id)).data;
      if (!estCapture(data)) return 'Capture illisible';
      this._images.update((images) => new Map(images).set(id, data));
      return '';
    } catch {
      return 'Capture introuvable';
    }
  }
}
