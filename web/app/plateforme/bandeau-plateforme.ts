import {
  Component,
  ElementRef,
  afterEveryRender,
  afterRenderEffect,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  signal,
} from '@angular/core';
import { Router } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { type Avis, AvisCourant } from '@commun/kit/avis';
import { IconeDepart } from '@commun/kit/icone-depart';
import { adresseCourante, dansUnEspace } from '../partage/chemins';
import { Plateforme } from './plateforme';

const ECART_PX = 8;
const VEILLE_MS = 250;

/** Au-dessus de tout écran : l'absence de réseau, une nouvelle version, l'avis du moment. */
@Component({
  selector: 'w-bandeau-plateforme',
  imports: [IconeDepart],
  templateUrl: './bandeau-plateforme.html',
  styleUrl: './bandeau-plateforme.css',
  host: { '[class.verrouille]': 'verrouille()' },
})
export class BandeauPlateforme {
  protected readonly k = inject(ClientDonnees);
  protected readonly plateforme = inject(Plateforme);
  protected readonly courant = inject(AvisCourant);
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

  /** Hors connexion, un volet est ouvert : la pastille laisse lire son pied. */
  protected readonly volet = signal(false);

  constructor() {
    afterEveryRender(() => {
      if (this.k.horsLigne()) this.volet.set(!!document.querySelector('.t-pied'));
    });
    const hote = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterRenderEffect((quandIlPart) => {
      const avis = this.plateforme.avis() && hote.querySelector<HTMLElement>('.avis');
      if (!avis) return;
      avis.style.bottom = '';
      eleverAvis(avis);
      let ouvertes = nombreCouches();
      const veille = setInterval(() => {
        // Ce dont il parle s'ouvre parfois après lui.
        eleverAvis(avis);
        // Une autre question s'ouvre : le bouton de l'avis couvrirait longtemps les siens.
        const couches = nombreCouches();
        if (couches > ouvertes && this.courant.avis()?.geste) this.courant.fermer();
        ouvertes = couches;
      }, VEILLE_MS);
      quandIlPart(() => clearInterval(veille));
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

/** Lu dans la page : le code des volets ne vient qu'avec les écrans. */
const nombreCouches = () => document.querySelectorAll('[aria-modal]').length;

/** L'avis parle souvent de ce qu'on vient de toucher, un pied de volet ou le guide : il se met au-dessus. */
function eleverAvis(avis: HTMLElement): void {
  // Il arrive en glissant : sa place est celle de son style, pas encore celle où il se voit.
  const bas = innerHeight - parseFloat(getComputedStyle(avis).bottom);
  const haut = bas - avis.offsetHeight;
  const { left, right } = avis.getBoundingClientRect();
  const couverts = Array.from(document.querySelectorAll('.t-pied, [data-sous-avis]'), (e) =>
    e.getBoundingClientRect(),
  ).filter((r) => r.top < bas && r.bottom > haut && r.left < right && r.right > left);
  const sommet = Math.min(...couverts.map((r) => r.top));
  const place = sommet - ECART_PX - avis.offsetHeight >= 0;
  if (couverts.length && place) avis.style.bottom = `${innerHeight - sommet + ECART_PX}px`;
}
