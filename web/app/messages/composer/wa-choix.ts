/*
 * Lets the user pick a message model and its recipients, and previews the text as one member would
 * get it. The state sits in ServiceRappels, which the template reads through signals and which the
 * child components share, so a change of model or recipients refreshes the preview by itself. An
 * obstacle reported by the service takes the place of the preview, and so does a notice when there
 * is no member to show.
 */
import { Component, computed, inject } from '@angular/core';
import { modelesProposes } from '@commun/regles/messages/destinataires';
import { type CleModele, MODELES_WA } from '@commun/regles/messages/modeles';
import { ServiceRappels } from './service-rappels';
import { WaDestinataires } from './wa-destinataires';
import { WaImage } from './wa-image';

/** Le modèle et les destinataires, avec le message tel qu'un membre le recevra. */
@Component({
  selector: 'w-wa-choix',
  imports: [WaDestinataires, WaImage],
  template: `
    <section class="w-carte">
      <label class="w-champ">
        <span>Modèle</span>
        <select #choix (change)="choisir(choix)">
          @for (m of modeles(); track m.cle) {
            <option [value]="m.cle" [selected]="m.cle === c.modele()">{{ m.nom }}</option>
          }
        </select>
      </label>
      <div class="w-champ">
        <span id="wa_dest">Destinataires</span>
        <w-wa-destinataires />
      </div>
      @if (c.imagePermise()) {
        <w-wa-image />
      }
      @if (c.obstacle()) {
        <p class="w-discret">
          {{ c.obstacle() }} : créez un événement, ou choisissez un autre modèle.
        </p>
      } @else if (exemple(); as membre) {
        <figure>
          <figcaption class="w-legende">Aperçu du message</figcaption>
          @if (c.imageActive(); as image) {
            <img [src]="image.data" alt="Image jointe (notification de l'application)" />
          }
          <p class="w-bulle">{{ c.message(membre) }}</p>
        </figure>
      } @else {
        <p class="w-discret">Aucun membre ne correspond à ces destinataires.</p>
      }
    </section>
  `,
  styles: `
    :host {
      display: block;
      min-width: 0;
    }
    section {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--e4);
    }
    figure {
      margin: 0;
    }
    img {
      display: block;
      width: 100%;
      max-height: 220px;
      margin-bottom: 6px;
      border-radius: 12px;
      object-fit: cover;
    }
    .w-bulle {
      overflow-wrap: anywhere;
    }
    /* Sur téléphone, les champs sont posés sur la page ; la bulle garde son bord. */
    @media (max-width: 767px) {
      section {
        padding: 0;
        border: 0;
        background: none;
      }
      .w-bulle {
        border: 1px solid var(--bord);
        background: var(--carte);
      }
    }
  `,
})
export class WaChoix {
  /**
   * Protected rather than private because the template reads it directly.
   */
  protected readonly c = inject(ServiceRappels);

  /**
   * The proposed keys depend on the functions signal, so the options are recomputed when it
   * changes; each key is paired with its display name from MODELES_WA.
   */
  protected readonly modeles = computed(() =>
    modelesProposes(this.c.e.fonctions()).map((cle) => ({ cle, nom: MODELES_WA[cle].nom })),
  );
  /**
   * The preview uses the next member to write to, or else the first recipient. With an empty
   * recipient list this is undefined, and the template falls through to its last branch.
   */
  protected readonly exemple = computed(() => this.c.suivant() ?? this.c.destinataires()[0]);

  /** Le champ montre le modèle qui sert, même quand ce n'est pas celui qu'on y a pris. */
  protected choisir(champ: HTMLSelectElement): void {
    // The cast is sound because the option values come from modeles(), whose keys are model keys.
    this.c.choisirModele(champ.value as CleModele);
    // This must come after choisirModele, which may settle on another model. If the service keeps
    // the model it had, the [selected] bindings see no change and would leave the select on the
    // refused option, so the value is put back by hand.
    champ.value = this.c.modele();
  }
}
