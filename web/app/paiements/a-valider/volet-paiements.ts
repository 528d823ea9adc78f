/*
 * Shows the complete list of payments to approve in a side panel, under a status line that counts
 * those still undecided. The rows come from the computed list, while the loading and error state
 * comes from the underlying enAttente source, which also drives the wrapper around the list.
 * Closing is left to the parent.
 */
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
    <w-volet
      titre="Paiements à valider"
      retour="Accueil"
      nomRetour="Retour : Accueil"
      (ferme)="ferme.emit()"
    >
      <p class="t-sous" role="status">{{ sous() }}</p>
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
  `,
})
export class VoletPaiements {
  readonly ferme = output<void>();

  private readonly g = inject(EspaceGestion);
  protected readonly liste = this.g.paiements.enAttente;
  /**
   * Infinity lifts the preview's limit, so the same helper returns every line here.
   */
  protected readonly tous = computed(
    () => apercuPaiementsEnAttente(this.g.paiementsAValider(), Infinity).lignes,
  );
  protected readonly sous = computed(() => {
    const decisions = this.g.paiements.decisions();
    // Decided payments can stay listed for a moment, so they are subtracted: three rows with one
    // decided read "2 en attente". With all three decided the count is 0 and the text below takes
    // over, even though rows remain.
    const n = this.tous().filter(({ id }) => !decisions.has(id)).length;
    if (n) return `${n} en attente · les plus anciens d'abord`;
    // Une liste qui manque ne dit pas que tout est fait.
    return this.liste.docs() && !this.liste.erreur() ? 'Tout est vérifié' : '';
  });
}
