/*
 * Lets the user pick a picture of a payment, reduces it in the browser and shows a preview with
 * its size. The result lives in the two-way `capture` model, which the parent reads when it sends
 * its own data and can set back to null. A single `ActionEnCours` carries both the busy state that
 * disables the field and the error shown under it.
 */
import { Component, input, model } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { Icone } from '@commun/kit/icone';
import { type ImageReduite, reduireImage } from '@commun/kit/images';
import { erreurImagePreuve, tailleLisible } from '@commun/regles/argent/preuve';

/** Une capture choisie, réduite et gardée ici ; l'écran l'envoie avec le reste. */
@Component({
  selector: 'w-capture-avant',
  imports: [Icone],
  template: `
    <div [class.jointe]="capture()">
      @if (capture(); as image) {
        <img alt="Capture du paiement jointe" width="48" height="48" [src]="image.data" />
        <b>Capture jointe</b>
      } @else {
        <w-icone nom="photo" [taille]="24" />
        <b>{{ titre() }}</b>
      }
      <label class="w-btn">
        <input
          #champ
          type="file"
          accept="image/*"
          [disabled]="lecture.enCours()"
          (change)="choisir(champ)"
        />
        {{ lecture.enCours() ? 'Lecture…' : capture() ? 'Changer' : 'Joindre' }}
      </label>
      <small>{{ capture() ? poids(capture()!.apres) : aide() }}</small>
    </div>
    @if (lecture.erreur(); as erreur) {
      <p class="w-msg-champ" role="alert">{{ erreur }}</p>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    div {
      display: grid;
      grid-template-columns: auto minmax(0, 1fr) auto;
      align-items: center;
      gap: 4px 10px;
      padding: 10px 12px;
      border: 1.5px dashed var(--btn-or-bord);
      border-radius: var(--r-champ);
      line-height: 1.25;
    }
    .jointe {
      border-color: var(--ok);
      border-style: solid;
    }
    w-icone {
      color: var(--or-encre);
    }
    img {
      border-radius: 8px;
      object-fit: cover;
    }
    small {
      grid-column: 1 / -1;
      color: var(--muted);
      font-size: var(--t-aide);
    }
    label {
      position: relative;
      padding-inline: 14px;
      font-size: 15px;
    }
    /* Le champ couvre le bouton : il se touche, se vise au clavier et reçoit un fichier glissé. */
    input {
      position: absolute;
      inset: 0;
      width: 100%;
      opacity: 0;
      cursor: pointer;
    }
    label:has(:focus-visible) {
      outline: 2px solid var(--accent);
      outline-offset: 2px;
    }
  `,
})
export class CaptureAvant {
  /**
   * Null shows the invitation and the help text; an image switches the block to its preview, and «
   * Joindre » becomes « Changer ».
   */
  readonly capture = model<ImageReduite | null>(null);
  readonly titre = input('Capture du paiement *');
  readonly aide = input('Reçu Wave, SMS Orange Money, reçu des espèces…');

  protected readonly lecture = new ActionEnCours();
  protected readonly poids = tailleLisible;

  /**
   * The file must be taken before the field is emptied, because emptying it also clears `files`;
   * the `File` object itself stays usable.
   */
  protected async choisir(champ: HTMLInputElement): Promise<void> {
    const fichier = champ.files?.[0];
    // Vidé, le champ signale aussi le même fichier choisi une seconde fois.
    champ.value = '';
    // Without a file the method stops here, and the earlier capture and message stay as they are.
    if (!fichier) return;
    const refus = erreurImagePreuve(fichier.type, fichier.size);
    // Also writes an empty text when the file is accepted, which removes the message of an earlier
    // refusal. A refused file leaves the earlier capture in place.
    this.lecture.erreur.set(refus ?? '');
    if (refus) return;
    // The model is set only after the reduction has finished, so a picture that cannot be reduced
    // does not replace the one already attached.
    await this.lecture.faire(
      async () => this.capture.set(await reduireImage(fichier)),
      'Image illisible.',
    );
  }
}
