import {
  Directive,
  ElementRef,
  afterRenderEffect,
  booleanAttribute,
  inject,
  input,
} from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { sansAnimation } from '@commun/kit/directives/mouvement';

/** Un message qui vient d'apparaître se fait voir, même derrière les boutons collés en bas. */
@Directive({
  selector: '[wEnVue]',
  host: { '[style.scroll-margin-block]': '"80px calc(150px + var(--place-hors-ligne, 0px))"' },
})
export class EnVue {
  /** Faux : le message n'est pas assez important pour bouger la page. */
  readonly wEnVue = input(true, { transform: booleanAttribute });

  constructor() {
    const { nativeElement: message } = inject<ElementRef<HTMLElement>>(ElementRef);
    const k = inject(ClientDonnees);
    afterRenderEffect(() => {
      if (!this.wEnVue()) return;
      // Un envoi qui échoue annonce souvent la coupure : sa pastille fait alors monter les boutons.
      k.horsLigne();
      message.scrollIntoView({
        block: 'nearest',
        behavior: sansAnimation() ? 'instant' : 'smooth',
      });
    });
  }
}
