import { ChangeDetectionStrategy, Component, inject, output, resource } from '@angular/core';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { businessConfigure } from '@commun/regles/perso/business';
import { AssistantBusiness } from '../assistant/assistant-business';
import { DonneesPerso } from '../donnees-perso';

/**
 * La première mise en place du commerce. Le serveur dit d'abord qu'il n'y en a pas : un profil qui
 * n'a pas pu se charger ressemble à un profil qui manque, et celui-là serait remplacé.
 */
@Component({
  selector: 'w-mise-en-place',
  imports: [AssistantBusiness],
  template: `
    @if (profil.error(); as erreur) {
      <div class="w-vide" role="alert">
        <b>Chargement impossible</b>
        <span>{{ texte(erreur) }}</span>
        <button type="button" class="w-btn" (click)="profil.reload()">Réessayer</button>
      </div>
    } @else if (profil.hasValue() && !enPlace(profil.value())) {
      <h2 class="w-section">Configurez votre business</h2>
      <p class="w-discret">
        Quelques questions sur votre activité, puis suivez vos ventes, vos achats, votre loyer et
        votre bénéfice chaque mois.
      </p>
      <w-assistant-business
        [initial]="profil.value() ?? null"
        [premiere]="true"
        (fini)="fini.emit($event)"
      />
    } @else {
      <div class="w-chargement" role="status">Chargement…</div>
    }
  `,
  styles: `
    .w-discret {
      margin-bottom: var(--e4);
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class MiseEnPlace {
  readonly fini = output<string | undefined>();

  private readonly d = inject(DonneesPerso);
  protected readonly profil = resource({ loader: () => this.d.lireBusiness() });
  protected readonly enPlace = businessConfigure;
  protected readonly texte = texteErreurAppel;
}
