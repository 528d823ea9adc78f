/*
 * Sums up the group's loans: what is still owed, what is due this month, and how many are running
 * or late. The constructor starts the store's tracking for the current group, `bilan` condenses
 * the loans it holds, and the template chooses between error, loading, empty and figures. The
 * error is tested first, so a failed load does not stay on the loading text.
 */
import { Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { PretsGroupe } from '@commun/donnees/prets';
import { Icone } from '@commun/kit/icone';
import { formatNombre } from '@commun/regles/argent/montants';
import { resumePrets } from '@commun/regles/prets/bilan';
import { pluriel } from '@commun/regles/textes/pluriel';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';

/** L'argent que le groupe a prêté, et ce qui doit revenir. */
@Component({
  selector: 'w-carte-prets-gestion',
  imports: [Icone, RouterLink],
  template: `
    <a class="w-carte" routerLink="/g/prets" aria-label="Prêts aux membres">
      <h2>
        <w-icone nom="main-pieces" /> Prêts
        @if (bilan().demandes) {
          <span class="w-etiquette or">{{ pluriel(bilan().demandes, 'demande') }}</span>
        }
        <w-icone class="fin" nom="chevron-right" />
      </h2>
      @if (store.erreur()) {
        <p class="w-discret">Chargement impossible</p>
      } @else if (!store.docs()) {
        <p class="w-discret">Chargement…</p>
      } @else if (!store.docs()?.length) {
        <p class="w-discret">
          Aucun prêt pour le moment. Les membres font leur demande depuis leur espace.
        </p>
      } @else {
        <div class="chiffres">
          <span class="w-chiffre">
            <small>Reste à rembourser</small>
            <span class="w-gros">{{ nombre(bilan().encours) }} <small>FCFA</small></span>
          </span>
          <span class="w-chiffre">
            <small>Ce mois-ci</small>
            <span class="w-gros">{{ nombre(bilan().aRembourserCeMois) }} <small>FCFA</small></span>
          </span>
        </div>
        <p class="w-discret">
          {{ bilan().enCours }} en cours
          @if (bilan().enRetard) {
            · <b class="w-sort">{{ bilan().enRetard }} en retard</b>
          }
          · {{ nombre(bilan().prete) }} FCFA prêtés en tout
        </p>
      }
    </a>
  `,
  styles: `
    :host {
      display: block;
    }
    h2 {
      display: flex;
      align-items: center;
      gap: var(--e2);
    }
    .fin {
      margin-left: auto;
      color: var(--muted);
    }
    .chiffres {
      display: flex;
      flex-wrap: wrap;
      gap: var(--e3) var(--e8);
      margin-bottom: var(--e3);
    }
  `,
})
export class CartePretsGestion {
  private readonly g = inject(EspaceGestion);
  protected readonly store = inject(PretsGroupe);

  protected readonly nombre = formatNombre;
  protected readonly pluriel = pluriel;
  /**
   * The heading reads this before the documents arrive, to decide on the requests label, so the
   * computation has to work with no loans yet. The time comes from `minute()` rather than a bare
   * `new Date()`, which gives the computed a value it can follow.
   */
  protected readonly bilan = computed(() =>
    resumePrets(dejaLa(this.store.prets()), new Date(this.g.minute())),
  );

  constructor() {
    // Field initialisers run before this body, so `store` and `g` are ready here. Without this
    // call the card would not ask the store to follow the group.
    this.store.suivre(this.g.groupeId);
  }
}
