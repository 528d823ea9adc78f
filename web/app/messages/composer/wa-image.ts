/*
 * Attaches an image to an event reminder, or shows the attached one with a button to remove it.
 * The image itself is held by ServiceRappels; this component keeps just a flag for the time the
 * chosen file is being prepared. That flag and the service's own lock disable the file input, so a
 * second file cannot be picked through it meanwhile.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { Dialogues } from '@commun/kit/dialogues';
import { Icone } from '@commun/kit/icone';
import { finVisibiliteEvenement } from '@commun/regles/evenements/echeances';
import { jourEnToutesLettres } from '@commun/regles/mois/dates-fr';
import { ServiceRappels } from './service-rappels';

/** L'image qui part avec le rappel d'un événement, et devient son affiche. */
@Component({
  selector: 'w-wa-image',
  imports: [Icone],
  template: `
    <h3 class="w-legende">Image de l'événement</h3>
    @if (c.imageActive(); as image) {
      <div class="jointe">
        <img [src]="image.data" alt="" />
        <div>
          Image jointe
          <small>Visible jusqu'au {{ fin() }}, 3 jours après l'événement</small>
        </div>
        <button
          type="button"
          class="w-rond"
          aria-label="Retirer l'image"
          title="Retirer l'image"
          [disabled]="c.bloque()"
          (click)="c.retirerImage()"
        >
          <w-icone nom="close" [taille]="20" />
        </button>
      </div>
    } @else {
      <label class="w-btn" [class.eteint]="c.bloque() || charge()">
        <w-icone nom="photo" [taille]="20" />
        {{ charge() ? 'Préparation…' : 'Joindre une image' }}
        <input
          type="file"
          accept="image/*"
          class="w-hors-vue"
          [disabled]="c.bloque() || charge()"
          (change)="choisir($event)"
        />
      </label>
      <p class="w-discret">
        Elle part avec le message dans l'application (jamais par WhatsApp) et devient l'affiche de
        l'événement, vue de tous les membres jusqu'à 3 jours après l'événement.
      </p>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    .jointe {
      display: flex;
      align-items: center;
      gap: var(--e3);
      line-height: 1.3;

      > div {
        flex: 1;
        min-width: 0;
      }
    }
    small {
      display: block;
      color: var(--muted);
      font-size: var(--t-aide);
    }
    img {
      flex: none;
      width: 52px;
      height: 52px;
      border-radius: 10px;
      object-fit: cover;
    }
    label {
      position: relative;
      cursor: pointer;

      &:focus-within {
        outline: 2px solid var(--accent);
        outline-offset: 2px;
      }
    }
    .eteint {
      opacity: 0.55;
      cursor: default;
    }
    p {
      margin-top: var(--e2);
    }
  `,
})
export class WaImage {
  protected readonly c = inject(ServiceRappels);
  private readonly dialogues = inject(Dialogues);

  /**
   * True from the moment a file is accepted until joindreImage settles; the template uses it for
   * the label and for disabling the input.
   */
  protected readonly charge = signal(false);
  /**
   * Gives the last day of visibility written out in words, or an empty string when there is no
   * attached image or no event.
   */
  protected readonly fin = computed(() => {
    const evenement = this.c.imageActive() && this.c.evenement();
    return evenement ? jourEnToutesLettres(new Date(finVisibiliteEvenement(evenement))) : '';
  });

  async choisir(changement: Event): Promise<void> {
    const champ = changement.target as HTMLInputElement;
    // The File is taken out before the field is cleared, because clearing the value empties its
    // file list; the File object itself stays usable.
    const fichier = champ.files?.[0];
    // La même image peut se choisir deux fois de suite.
    champ.value = '';
    // Covers a cancelled file dialog, which leaves no file, and a lock that came on while the
    // dialog was open.
    if (!fichier || this.c.bloque()) return;
    this.charge.set(true);
    try {
      // A false result means the image could not be attached, and the user is told. A thrown error
      // is not caught here and goes on to the caller.
      if (!(await this.c.joindreImage(fichier)))
        this.dialogues.dire('Image illisible : choisissez une photo (JPEG, PNG…)', true);
    } finally {
      // In a finally block so that the button comes back after a success, a false result or an
      // exception alike.
      this.charge.set(false);
    }
  }
}
