import {
  Component,
  ElementRef,
  afterRenderEffect,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
} from '@angular/core';
import { Router } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import type { Avis } from '@commun/kit/avis';
import { IconeDepart } from '@commun/kit/icone-depart';
import { adresseCourante, dansUnEspace } from '../partage/chemins';
import { Plateforme } from './plateforme';

const ECART_PX = 8;
/** Un pied plus haut que cela n'est pas au bas de l'écran : c'est celui d'une fenêtre centrée. */
const AU_BAS_PX = 110;

/** Au-dessus de tout écran : l'absence de réseau, une nouvelle version, l'avis du moment. */
@Component({
  selector: 'w-bandeau-plateforme',
  imports: [IconeDepart],
  templateUrl: './bandeau-plateforme.html',
  styleUrl: './bandeau-plateforme.css',
})
export class BandeauPlateforme {
  protected readonly k = inject(ClientDonnees);
  protected readonly plateforme = inject(Plateforme);
  private readonly routeur = inject(Router);

  /** Le verrou cache l'écran et ses onglets. */
  readonly verrouille = input.required<boolean>();
  /** Aucune barre d'onglets sous le bandeau. */
  protected readonly sansBarre = computed(
    () => this.verrouille() || !dansUnEspace(adresseCourante(this.routeur)),
  );
  /** L'avis garde son texte et sa couleur pendant qu'il s'en va. */
  protected readonly dernier = linkedSignal<Avis | null, Avis | null>({
    source: this.plateforme.avis,
    computation: (avis, avant) => avis ?? avant?.value ?? null,
  });

  constructor() {
    const hote = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // L'avis parle souvent du bouton qu'on vient de toucher, au pied d'un volet : il se met au-dessus.
    afterRenderEffect(() => {
      const avis = this.plateforme.avis() && hote.querySelector<HTMLElement>('.avis');
      if (!avis) return;
      const pied = Array.from(document.querySelectorAll('.t-pied')).at(-1)?.getBoundingClientRect();
      const auBas = pied && innerHeight - pied.bottom < AU_BAS_PX;
      avis.style.bottom = auBas ? `${innerHeight - pied.top + ECART_PX}px` : '';
    });
    // Les pages publiques laissent cette place sous leur pied.
    effect(() => {
      const { style } = document.documentElement;
      const pastille = this.k.horsLigne() || this.plateforme.nouvelleVersion();
      if (pastille && this.sansBarre()) style.setProperty('--place-hors-ligne', '58px');
      else style.removeProperty('--place-hors-ligne');
    });
  }
}
