import { Component, computed, inject, output } from '@angular/core';
import { Icone } from '@commun/kit/icone';
import { Suivi } from '@commun/kit/suivi';
import { Volet } from '@commun/kit/volet';
import { apercuPaiementsEnAttente } from '@commun/regles/argent/paiements-suivis';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { ListePaiements } from './liste-paiements';

/** Tous les paiements par lien à vérifier, avec leurs captures. */
@Component({
  selector: 'w-volet-paiements',
  imports: [Icone, ListePaiements, Suivi, Volet],
  template: `
    <w-volet #volet libelle="Paiements à valider" (ferme)="ferme.emit()">
      <header class="t-tete">
        <button
          type="button"
          class="lien-btn t-retour"
          aria-label="Retour : Accueil"
          (click)="volet.revenir()"
        >
          <w-icone nom="chevron-left" />
        </button>
        <div>
          <h2>Paiements à valider</h2>
          <p class="w-discret" role="status">{{ sous() }}</p>
        </div>
        <button
          type="button"
          class="w-rond croix"
          title="Fermer"
          aria-label="Fermer"
          (click)="volet.quitter()"
        >
          <w-icone nom="close" [taille]="20" />
        </button>
      </header>
      <w-suivi [liste]="liste">
        @if (tous().length) {
          <w-liste-paiements [paiements]="tous()" [captures]="true" indice="volet" />
        } @else {
          <div class="w-vide">
            <w-icone nom="check-circle" [taille]="28" />
            <b>Aucun paiement à valider.</b>
          </div>
        }
      </w-suivi>
    </w-volet>
  `,
  styles: `
    w-liste-paiements {
      margin-top: calc(var(--e2) * -1);
    }
    .w-vide > w-icone {
      color: var(--ok);
    }
    /* Le titre reste au milieu : la croix cachée garde la place du bouton retour. */
    @media (max-width: 767px) {
      .t-tete {
        padding-inline: var(--e2);
        text-align: center;
      }
      .t-tete p {
        margin-inline: -8px;
      }
      .t-retour {
        width: 44px;
        margin: 0;
      }
      .croix {
        visibility: hidden;
      }
    }
    @media (min-width: 768px) {
      .t-retour {
        display: none;
      }
    }
  `,
})
export class VoletPaiements {
  readonly ferme = output<void>();

  private readonly g = inject(EspaceGestion);
  protected readonly liste = this.g.paiements.enAttente;
  protected readonly tous = computed(
    () => apercuPaiementsEnAttente(this.g.paiementsAValider(), Infinity).lignes,
  );
  protected readonly sous = computed(() => {
    const decisions = this.g.paiements.decisions();
    const n = this.tous().filter(({ id }) => !decisions.has(id)).length;
    if (n) return `${n} en attente · les plus anciens d'abord`;
    // Une liste qui manque ne dit pas que tout est fait.
    return this.liste.docs() && !this.liste.erreur() ? 'Tout est vérifié' : '';
  });
}
