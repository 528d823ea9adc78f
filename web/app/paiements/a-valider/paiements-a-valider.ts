/*
 * Shows a short preview of the payments to approve, with ways to open the complete list.
 * Everything visible derives from one computed value: when it is null the section is not rendered,
 * and the host style then removes the empty block from the layout. The heading link, the button
 * under the list and a tapped row without a capture all emit the same output, leaving navigation
 * to the parent.
 */
import { Component, computed, inject, output } from '@angular/core';
import { Icone } from '@commun/kit/icone';
import { apercuPaiementsEnAttente } from '@commun/regles/argent/paiements-suivis';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { ListePaiements } from './liste-paiements';

/** La carte de l'accueil : les plus anciens paiements par lien à vérifier. Sans eux, rien. */
@Component({
  selector: 'w-paiements-a-valider',
  imports: [Icone, ListePaiements],
  template: `
    @if (carte(); as c) {
      <section aria-labelledby="titre-a-valider">
        <h2 class="w-section" id="titre-a-valider">
          <span>
            Paiements à valider
            <span class="w-pastille-nb" role="img" [attr.aria-label]="c.reste + ' en attente'">{{
              c.reste
            }}</span>
          </span>
          <button type="button" class="lien-btn" (click)="ouvrir.emit()">
            Tout voir <w-icone nom="chevron-right" [taille]="14" />
          </button>
        </h2>
        <w-liste-paiements [paiements]="c.lignes" indice="carte" (voir)="ouvrir.emit()" />
        @if (c.total > c.lignes.length) {
          <button type="button" class="w-btn w-btn-plein" (click)="ouvrir.emit()">
            Voir les {{ c.reste }} paiements
          </button>
        }
      </section>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    :host:not(:has(section)) {
      display: none;
    }
    .w-section {
      min-height: 44px;
      margin: var(--e1) 0 var(--e2);
    }
    .w-section > span {
      display: flex;
      align-items: center;
      gap: var(--e2);
    }
    .lien-btn {
      flex: none;
    }
    .w-btn {
      margin-top: var(--e3);
    }
  `,
})
export class PaiementsAValider {
  readonly ouvrir = output<void>();

  private readonly g = inject(EspaceGestion);
  protected readonly carte = computed(() => {
    const paiements = this.g.paiementsAValider();
    // Called without a limit, unlike in the full panel, so lignes may hold fewer entries than
    // total; the template compares the two to decide whether to offer the button.
    const apercu = apercuPaiementsEnAttente(paiements);
    const decisions = this.g.paiements.decisions();
    // Un paiement décidé garde un instant sa place, mais n'attend plus.
    const reste = paiements.filter(({ id }) => !decisions.has(id)).length;
    // total still counts payments just decided, while reste leaves them out. With five payments
    // and one decided, the badge says 4 and the card stays up until the list itself empties.
    return this.g.estGestion && apercu.total ? { ...apercu, reste } : null;
  });
}
