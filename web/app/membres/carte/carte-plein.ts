/*
 * Shows the membership card over the whole page as a modal dialog, handing its inputs on to the
 * card unchanged. After the first render the host element moves to the end of the body. A click or
 * the dialog's own quit signal only emits an event: the parent that opened the card has to remove
 * it.
 */
import { Component, ElementRef, afterNextRender, inject, input, output } from '@angular/core';
import { Icone } from '@commun/kit/icone';
import { Modale } from '@commun/kit/modale';
import { CarteMembre } from './carte-membre';

/** La carte de membre en grand, couchée sur la hauteur de l'écran. Un appui n'importe où la ferme. */
@Component({
  selector: 'w-carte-plein',
  imports: [CarteMembre, Icone, Modale],
  template: `
    <div
      class="fond"
      role="dialog"
      wModale
      [attr.aria-label]="'Carte de membre de ' + nom()"
      (quitter)="fermer.emit()"
    >
      <button type="button" class="w-rond" aria-label="Fermer la carte">
        <w-icone nom="close" [taille]="22" />
      </button>
      <w-carte-membre
        [groupe]="groupe()"
        [logo]="logo()"
        [nom]="nom()"
        [pastille]="pastille()"
        [role]="role()"
        [commission]="commission()"
        [grade]="grade()"
        [annee]="annee()"
        [qr]="qr()"
      />
    </div>
  `,
  styleUrl: './carte-plein.css',
  host: { '(click)': 'fermer.emit()' },
})
export class CartePlein {
  readonly groupe = input('');
  readonly logo = input<string | null>();
  readonly nom = input('');
  readonly pastille = input('');
  readonly role = input('');
  readonly commission = input('');
  readonly grade = input('');
  readonly annee = input<string | number>('');
  readonly qr = input<string | null>();

  /**
   * A click anywhere bubbles up to the host, which emits this; that is why the close button has no
   * handler of its own.
   */
  readonly fermer = output<void>();

  constructor() {
    // inject works only while the component is being built, so the element is taken here and kept
    // for the later callback.
    const hote = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // Dans son volet, elle resterait sous la barre d'onglets.
    afterNextRender(() => document.body.append(hote));
  }
}
