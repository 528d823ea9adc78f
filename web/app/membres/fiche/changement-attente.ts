/*
 * Shows the e-mail address or phone number that still waits for the person's confirmation, with a
 * button to withdraw the request. The `champ` input picks which of the two sets of state is read
 * from the injected sheet, and an empty text hides the whole note. The button about the former
 * number stands outside that note, so it can stay on screen after the pending request itself has
 * gone.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Icone } from '@commun/kit/icone';
import { FicheMembre } from './fiche-membre';

/** Une adresse ou un numéro proposés, que la personne n'a pas encore confirmés. */
@Component({
  selector: 'w-changement-attente',
  imports: [Icone],
  template: `
    @if (!f.soi() && texte(); as texte) {
      <div class="w-note orange">
        <w-icone nom="clock" [taille]="20" />
        <div>
          <b>{{ texte.valeur }}</b>
          <span class="w-etiquette orange">En attente</span>
          <small>{{ texte.suite }}</small>
        </div>
        @if (modifiable()) {
          <button
            type="button"
            class="w-rond"
            aria-label="Annuler la demande"
            title="Annuler la demande"
            [disabled]="f.envoiCoord()"
            (click)="f.demanderAnnulation(changement())"
          >
            <w-icone nom="close" [taille]="18" />
          </button>
        }
      </div>
    }
    @if (!email() && f.reprise.possible()) {
      <button type="button" class="lien-btn" (click)="f.reprise.demander()">
        L'ancien numéro n'est pas à lui
      </button>
    }
  `,
  styles: `
    b {
      overflow-wrap: anywhere;
    }
  `,
})
export class ChangementAttente {
  protected readonly f = inject(FicheMembre);
  readonly champ = input.required<'email' | 'tel'>();

  protected readonly email = computed(() => this.champ() === 'email');
  /**
   * Passed as it is to `demanderAnnulation`, so the cancel button acts on the very request the
   * note describes.
   */
  protected readonly changement = computed(() =>
    this.email() ? this.f.attenteEmail() : this.f.attenteTel(),
  );
  protected readonly texte = computed(() =>
    this.email() ? this.f.texteAttenteEmail() : this.f.texteAttenteTel(),
  );
  /**
   * Decides whether the cancel button exists at all; `envoiCoord` only disables it for a while.
   */
  protected readonly modifiable = computed(() =>
    this.email() ? this.f.emailModifiable() : this.f.telModifiable(),
  );
}
