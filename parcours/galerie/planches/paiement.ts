/*
 * Shows the payment pieces together: mode choice, logos, stars, transfer instructions and proof
 * upload. The class provides its own ClientDonnees, so calls made through it by the children end
 * in the local object below and not on a network. The proof blocks cover several starting points:
 * nothing sent, already sent, a drawn image and an unreadable one.
 */
import { Component, signal } from '@angular/core';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { InstructionsOm } from '@commun/kit/etapes-orange-money';
import { Etoiles } from '@commun/kit/etoiles';
import { LogoMode } from '@commun/kit/logo-mode';
import { LogoWhatsapp } from '@commun/kit/logo-whatsapp';
import { ChoixMode } from '@commun/kit/modes-paiement';
import { PreuvePaiement } from '@commun/kit/preuve-paiement';

/**
 * The order counts: the second choice in the template uses slice(1), which drops Espèces and keeps
 * the other three.
 */
const MODES = ['Espèces', 'Wave', 'Orange Money', 'Virement Bancaire'];

/** Le serveur : il reçoit la première preuve, et refuse la suivante. */
let recues = 0;
/**
 * The counter sits outside the object and the component, so all the proof blocks share it, and it
 * survives leaving and reopening the page until the module is loaded again.
 */
const serveur = {
  appel: async () => {
    // A wait of 600 ms leaves time to see the sending state.
    await new Promise((suite) => setTimeout(suite, 600));
    // The test reads the count before adding one: the first call sees 0 and passes, the second
    // sees 1 and throws the 409, as do those after it.
    if (recues++) throw new ErreurApi('deja-decide', 'Ce paiement n’attend plus de preuve.', 409);
    return { le: Date.now() };
  },
};

@Component({
  selector: 'g-paiement',
  imports: [ChoixMode, Etoiles, InstructionsOm, LogoMode, LogoWhatsapp, PreuvePaiement],
  providers: [{ provide: ClientDonnees, useValue: serveur }],
  template: `
    <w-choix-mode class="demi" [modes]="modes" [valeur]="mode()" (choisi)="mode.set($event)" />
    <w-choix-mode class="demi" [modes]="modes.slice(1)" valeur="Virement Bancaire" sansRecu />
    <div class="large rang">
      @for (nom of autres; track nom) {
        <w-logo-mode [mode]="nom" />
      }
    </div>
    <div class="w-carte w-carte-nuit large rang">
      @for (nom of autres; track nom) {
        <w-logo-mode [mode]="nom" tuile />
      }
    </div>
    <div class="large rang">
      @for (note of [5, 4.26, 2.5, 0]; track note) {
        <w-etoiles [note]="note" />
      }
      <w-etoiles [note]="3.5" [taille]="24" />
      <button type="button" class="w-btn w-btn-whatsapp">
        <w-logo-whatsapp /> Envoyer par WhatsApp
      </button>
    </div>
    <div class="w-carte demi">
      <w-instructions-om
        numero="+221 77 000 41 26"
        titulaire="Cheikh Ahmadou Bamba Mbacké Fall"
        url="/orange-money"
      />
    </div>
    <div class="w-carte demi"><w-instructions-om numero="77 000 41 26" /></div>
    <div class="w-carte demi"><w-preuve-paiement paiementId="a" pour="cotisation" /></div>
    <div class="w-carte demi">
      <w-preuve-paiement paiementId="b" pour="evenement" [deja]="1772719620000" />
    </div>
    <div class="w-carte demi"><w-preuve-paiement bref paiementId="e" pour="cotisation" /></div>
    <div class="w-carte demi">
      <w-preuve-paiement bref paiementId="f" pour="evenement" [deja]="1772719620000" />
    </div>
    <div class="w-carte demi">
      <w-preuve-paiement paiementId="c" pour="tontine" [fichier]="capture()" />
    </div>
    <div class="w-carte demi">
      <w-preuve-paiement paiementId="d" pour="cotisation" [fichier]="illisible" />
    </div>
  `,
})
export class Paiement {
  static readonly titre = 'Payer et prouver';
  static readonly aide = 'Comment un versement a été payé, et la preuve que le trésorier attend.';

  protected readonly modes = MODES;
  protected readonly autres = [...MODES, 'Carte bancaire', 'PayPal', 'Chèque'];
  protected readonly mode = signal('Wave');
  /**
   * Stays null until the constructor's drawing has been encoded, so the block bound to it first
   * renders without a file.
   */
  protected readonly capture = signal<File | null>(null);
  /**
   * Four letters under an image/png type: the name and type look right, but no decoder can read
   * the content.
   */
  protected readonly illisible = new File(['rien'], 'capture.png', { type: 'image/png' });

  /**
   * Draws a tall picture the size of a phone screenshot, so that no image file is needed.
   */
  constructor() {
    const surface = document.createElement('canvas');
    // Size comes before drawing, because setting a canvas's width or height wipes it.
    [surface.width, surface.height] = [1080, 2400];
    const dessin = surface.getContext('2d');
    if (!dessin) return;
    dessin.fillStyle = '#1dc4ff';
    dessin.fillRect(0, 0, 1080, 2400);
    dessin.fillStyle = '#fff';
    dessin.font = '120px sans-serif';
    dessin.fillText('5 000 F', 320, 1200);
    // toBlob answers later, and with null if encoding fails; capture then keeps its null. Passing
    // the blob as the options object gives the File its type, since that is the option read from
    // it.
    surface.toBlob((blob) => blob && this.capture.set(new File([blob], 'recu.png', blob)));
  }
}
