import { Component, inject, output, signal } from '@angular/core';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { type Profil, businessConfigure } from '@commun/regles/perso/business';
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
    @if (echec(); as erreur) {
      <div class="w-vide" role="alert">
        <b>Chargement impossible</b>
        <span>{{ texte(erreur) }}</span>
        <button type="button" class="w-btn" (click)="lire()">Réessayer</button>
      </div>
    } @else if (profil() !== undefined && !enPlace(profil())) {
      <header>
        <h2>Configurez votre business</h2>
        <p class="w-discret">
          Quelques questions sur votre activité, puis suivez vos ventes, vos achats, votre loyer et
          votre bénéfice chaque mois.
        </p>
      </header>
      <w-assistant-business
        [initial]="profil() ?? null"
        [premiere]="true"
        (fini)="fini.emit($event)"
      />
    } @else {
      <div class="w-chargement" role="status">Chargement…</div>
    }
  `,
  styles: `
    header {
      max-width: 640px;
      margin: 0 auto var(--e4);
    }
    h2 {
      margin-bottom: 4px;
      color: var(--accent-dark);
    }
    /* Sur téléphone, la présentation ne sert qu'à la première étape. */
    @media (max-width: 767px) {
      header:has(+ [data-recule]) {
        display: none;
      }
    }
  `,
})
export class MiseEnPlace {
  readonly fini = output<string | undefined>();

  private readonly d = inject(DonneesPerso);
  /** Rien avant la réponse ; `null` : il n'y en a pas. */
  protected readonly profil = signal<Profil>(undefined);
  protected readonly echec = signal<unknown>(null);
  protected readonly enPlace = businessConfigure;
  protected readonly texte = texteErreurAppel;

  constructor() {
    void this.lire();
  }

  protected async lire(): Promise<void> {
    this.echec.set(null);
    try {
      this.profil.set(await this.d.lireBusiness());
    } catch (erreur) {
      this.echec.set(erreur);
    }
  }
}
