/*
 * Draws a bell with a count, as a button or as a link depending on `estGestion`. Managers get the
 * number and the opening action from the injected `CLOCHE`; others get the unopened messages
 * counted by `EspaceGestion`.
 */
import { Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { estConnue } from '@commun/donnees/listes-suivies';
import { Icone } from '@commun/kit/icone';
import { pastilleNombre } from '@commun/regles/messages/messages-envoyes';
import { CLOCHE } from './attentes';
import { EspaceGestion } from './espace-gestion';

/** La cloche : un responsable y ouvre ce qu'il reste à faire, un superviseur les messages envoyés. */
@Component({
  selector: 'w-cloche-gestion',
  imports: [Icone, RouterLink],
  template: `
    @if (g.estGestion) {
      <button
        type="button"
        class="w-rond"
        title="À faire et notifications"
        [attr.aria-label]="
          'À faire et notifications' +
          (nb() || connu() ? ', ' + (nb() || 'rien') + ' en attente' : '')
        "
        (click)="cloche.ouvrir()"
      >
        <w-icone nom="bell" />
        <span class="w-pastille-nb" [class.zero]="!nb()">{{ pastille() }}</span>
      </button>
    } @else {
      <a
        class="w-rond"
        routerLink="/g/messages"
        title="Messages envoyés"
        [attr.aria-label]="'Messages envoyés' + (nb() ? ', ' + nb() + ' pas encore ouverts' : '')"
      >
        <w-icone nom="bell" />
        <span class="w-pastille-nb" [class.zero]="!nb()">{{ pastille() }}</span>
      </a>
    }
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class ClocheGestion {
  protected readonly g = inject(EspaceGestion);
  protected readonly cloche = inject(CLOCHE);

  protected readonly nb = computed(() =>
    this.g.estGestion ? this.cloche.nb() : this.g.envoisNonVus(),
  );
  /**
   * Tells a real zero from a list still loading. Both roles need the sent messages; a manager also
   * needs the list behind `CLOCHE`, unless it is `null`, which counts as known. With zero and an
   * unknown list, the button's label leaves out "rien en attente".
   */
  protected readonly connu = computed(() => {
    const aFaire = this.g.estGestion ? this.cloche.liste : null;
    return estConnue(this.g.listes.envois) && (!aFaire || estConnue(aFaire));
  });
  /**
   * Takes `connu` as well as the number, since zero alone does not say whether the lists have
   * answered.
   */
  protected readonly pastille = computed(() => pastilleNombre(this.nb(), this.connu()));
}
