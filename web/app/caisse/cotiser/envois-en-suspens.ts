import { type EffectRef, Injectable, Injector, effect, inject, untracked } from '@angular/core';
import { EcrituresArgent } from '@commun/donnees/ecritures-argent';
import type { Cotisation } from '@commun/regles/enregistrements';

type Liste = () => readonly Cotisation[] | undefined;

/**
 * Les versements dont aucune réponse n'est revenue. L'un d'eux a pu arriver : quand la liste du groupe
 * le montre, même volet fermé, ce qui suit un enregistrement se fait enfin.
 */
@Injectable({ providedIn: 'root' })
export class EnvoisEnSuspens {
  private readonly argent = inject(EcrituresArgent);
  private readonly injector = inject(Injector);
  private readonly veilles = new Map<string, EffectRef>();

  /** La fiche de cet envoi, si la liste la montre déjà. */
  trouver(liste: Liste, id: string): Cotisation | null {
    const vue = untracked(liste)?.find((fiche) => fiche.id === id);
    return vue && this.argent.reconnaitre('cotisations', vue) ? vue : null;
  }

  attendre(liste: Liste, id: string, arrivee: (fiche: Cotisation) => void): void {
    this.oublier(id);
    const veille = effect(
      () => {
        if (!liste()?.some((fiche) => fiche.id === id)) return;
        this.oublier(id);
        const fiche = this.trouver(liste, id);
        if (fiche) untracked(() => arrivee(fiche));
      },
      { injector: this.injector, manualCleanup: true },
    );
    this.veilles.set(id, veille);
  }

  /** La personne l'envoie de nouveau : ce second essai dira ce qu'il en est. */
  oublier(id: string): void {
    this.veilles.get(id)?.destroy();
    this.veilles.delete(id);
  }
}
