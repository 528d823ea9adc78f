import {
  Component,
  DestroyRef,
  ElementRef,
  type OnInit,
  afterEveryRender,
  afterRenderEffect,
  computed,
  effect,
  inject,
  input,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { TextesApp } from '@commun/donnees/textes-app';
import { AvisCourant } from '@commun/kit/avis';
import { Icone } from '@commun/kit/icone';
import { jusquaLaFin } from '@commun/kit/jusqua-la-fin';
import { ecranLarge } from '@commun/kit/largeur-ecran';
import type { TypeDeGroupe } from '@commun/regles/groupe/types-groupe';
import { CodeManquant } from '../../partage/code-manquant';
import { pageLibre } from '../../partage/page-libre';
import { Plateforme } from '../../plateforme/plateforme';
import { TuvoFiche } from '../fiche/tuvo-fiche';
import { GuideTuvo } from '../../guide/guide-tuvo';
import { tuvoAffiche } from '../../guide/modes-groupe';
import type { PageTuvo } from '../../guide/pages-tuvo';
import { texteBienvenue } from '../../guide/textes-aide';
import { etapesVisibles } from '../visite/cibles';
import { TuvoVisite } from '../visite/tuvo-visite';
import { TuvoVoix } from '../voix/tuvo-voix';

/** Le temps de découvrir la page avant que Tuvo se présente. */
const BULLE_MS = 1800;
const VOLET_DE_COTE = '.t-volet:not(.centre, .haut)';
const DEFILE_MS = 700;
/** Les champs où l'on écrit. */
const SAISIE = 'input:not([type=checkbox], [type=radio], [type=file]), textarea';

/**
 * Le guide, en bas à droite de toutes les pages : son bouton, la bulle qui présente une page nouvelle,
 * et ce qu'il ouvre. Une seule fois par coquille, chargé quand la page est utilisable.
 */
@Component({
  selector: 'w-tuvo',
  imports: [CodeManquant, Icone, TuvoFiche, TuvoVisite, TuvoVoix],
  templateUrl: './tuvo-bouton.html',
  styleUrl: './tuvo-bouton.css',
})
export class TuvoBouton implements OnInit {
  protected readonly guide = inject(GuideTuvo);
  protected readonly textes = inject(TextesApp);
  private readonly plateforme = inject(Plateforme);
  private readonly avis = inject(AvisCourant);
  private readonly fin = inject(DestroyRef);
  private readonly tete = viewChild<ElementRef<HTMLButtonElement>>('tete');
  private readonly presentation = viewChild<ElementRef<HTMLElement>>('presentation');

  readonly uid = input.required<string>();
  readonly gestion = input(false);
  readonly role = input('membre');
  /** Ce que le groupe a décidé du guide. */
  readonly reglageGroupe = input<string>();
  readonly typeGroupe = input<TypeDeGroupe | null>(null);
  readonly groupeId = input<string | null>(null);
  readonly groupeSupprime = input(false);
  /** Le premier mois de l'année du groupe, de 0 à 11. */
  readonly debutAnnee = input(0);

  /** Le guide est proposé dans ce groupe. */
  protected readonly actif = computed(
    () =>
      this.typeGroupe()?.fonctions.tuvo !== false &&
      tuvoAffiche(this.guide.general(), this.reglageGroupe(), this.groupeSupprime()),
  );
  /** Ce qu'il peut expliquer ici. */
  protected readonly aide = computed(() => {
    const id = this.guide.aide();
    return this.guide.aidePermise(this.gestion(), id) ? id : null;
  });
  private readonly page = computed(() => {
    const id = this.aide();
    return (id && this.guide.contenu().pages[id]) ?? null;
  });
  protected readonly accueil = computed(() => /^(m-)?accueil$/.test(this.aide() ?? ''));
  protected readonly vue = computed(() => !!this.guide.vues()[this.aide() ?? '']);
  protected readonly bulle = computed(() =>
    this.actif() && this.guide.bulle() === this.aide() ? this.page() : null,
  );
  protected readonly repos = computed(
    () => this.vue() && !this.bulle() && !this.guide.feuille() && !this.guide.panneauVoix(),
  );
  protected readonly micro = computed(() => {
    const ia = this.guide.ia();
    return ia?.disponible === true && ia.vocal !== false && this.guide.voixPossible;
  });

  /** La page défile : le bouton s'écarte. */
  protected readonly defile = signal(false);
  private minuteurDefile: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    // Le bouton de la page arrive parfois après la bulle, avec sa liste.
    afterEveryRender(() => {
      const bulle = this.presentation()?.nativeElement;
      if (bulle) degager(bulle);
    });
    this.direAuGuide();
    this.preparerBulle();
    this.laisserSaPlace();
    this.voirSesVoisins();
    this.suivreLeFocus();
    const options = { capture: true, passive: true, signal: jusquaLaFin() };
    document.addEventListener('scroll', () => this.surDefilement(), options);
    this.fin.onDestroy(() => {
      clearTimeout(this.minuteurDefile);
      this.guide.actif.set(false);
    });
  }

  ngOnInit(): void {
    this.guide.brancher(this.uid(), this.fin);
  }

  private direAuGuide(): void {
    effect(() => this.guide.typeGroupe.set(this.typeGroupe()));
    effect(() => this.guide.debutAnnee.set(this.debutAnnee()));
    effect(() => {
      const groupeId = this.groupeId();
      untracked(() => {
        this.guide.poserGroupe(groupeId);
        void this.guide.chargerIA();
      });
    });
    effect(() => {
      const actif = this.actif();
      this.guide.actif.set(actif);
      if (!actif) untracked(() => this.guide.toutFermer());
    });
  }

  private preparerBulle(): void {
    effect((annuler) => {
      const id = this.aide();
      const presentable = !!this.page() && this.actif() && !this.vue();
      untracked(() => {
        if (this.guide.bulle() !== id) this.guide.bulle.set(null);
      });
      if (!presentable) return;
      // Prête avec la bulle : Tuvo ne surgit pas après coup dans une place vide.
      if (this.accueil()) new Image().src = this.guide.imageDebout();
      const attente = new AbortController();
      let minuteur: ReturnType<typeof setTimeout> | undefined;
      const patienter = () => {
        clearTimeout(minuteur);
        minuteur = setTimeout(() => {
          // La personne écrit : Tuvo attend qu'elle ait quitté le champ.
          if (document.activeElement?.matches(SAISIE))
            document.addEventListener('focusout', patienter, {
              once: true,
              signal: attente.signal,
            });
          // L'avis du moment couvrirait ses boutons.
          else if (this.avis.avis()) patienter();
          else if (this.aide() === id && this.libre()) this.guide.bulle.set(id);
        }, BULLE_MS);
      };
      patienter();
      annuler(() => {
        clearTimeout(minuteur);
        attente.abort();
      });
    });
  }

  /** Rien n'occupe la personne. */
  private libre(): boolean {
    const { guide } = this;
    return !guide.feuille() && !guide.visite() && !guide.panneauVoix() && pageLibre();
  }

  /** Les pages laissent de la place en bas à droite tant que le bouton y est. */
  private laisserSaPlace(): void {
    const { classList } = document.documentElement;
    effect(() =>
      classList.toggle('tuvo-visible', this.actif() && !!this.aide() && !this.guide.visite()),
    );
    this.fin.onDestroy(() => classList.remove('tuvo-visible'));
  }

  /**
   * L'action du bas, à côté de lui, vient et part avec ce que montrent les pages et les volets. Un `:has`
   * depuis la racine la chercherait dans toute la page à chaque élément qui change.
   */
  private voirSesVoisins(): void {
    const { classList, style } = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const marquer = (classe: string, voisins: string) =>
      classList.toggle(classe, !!document.querySelector(voisins));
    // Plus étroit, le volet prend toute la largeur.
    const large = ecranLarge();
    let borde: HTMLElement | null = null;
    afterEveryRender({
      write: () => {
        const auPied = marquer('au-pied', 'footer.t-pied:not(.w-sans-tuvo), .w-pied-colle');
        marquer('sous-le-pouce', '.w-sous-le-pouce');
        // Un volet sans pied ne lui garde pas de place : il couvrirait les boutons de ses lignes.
        const seul = !auPied && large();
        const volet = seul ? document.querySelector<HTMLElement>(VOLET_DE_COTE) : null;
        if (volet === borde) return;
        borde = volet;
        // Sur un écran bas aussi, le volet prend tout : à côté, le guide sortirait de l'écran.
        const largeur = volet?.offsetWidth ?? 0;
        style.setProperty('--tuvo-volet', `${largeur < innerWidth ? largeur : 0}px`);
      },
    });
  }

  /** Ce que le guide a ouvert est parti avec le focus : il revient à son bouton. */
  private suivreLeFocus(): void {
    const hote = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    let chezLui = false;
    const surFocus = ({ target }: Event) => (chezLui = hote.contains(target as Node));
    document.addEventListener('focusin', surFocus, { signal: jusquaLaFin() });
    let ouvert = false;
    afterRenderEffect(() => {
      const { guide } = this;
      const avant = ouvert;
      ouvert = !!(guide.bulle() ?? guide.feuille() ?? guide.visite()) || guide.panneauVoix();
      const perdu = chezLui && document.activeElement === document.body;
      if (avant && !ouvert && perdu) this.rendreLeFocus();
    });
  }

  private rendreLeFocus(): void {
    this.tete()?.nativeElement.focus({ preventScroll: true });
  }

  private surDefilement(): void {
    const { guide } = this;
    if (guide.bulle() || guide.feuille() || guide.visite() || guide.panneauVoix()) return;
    this.defile.set(true);
    clearTimeout(this.minuteurDefile);
    this.minuteurDefile = setTimeout(() => this.defile.set(false), DEFILE_MS);
  }

  protected basculer(): void {
    if (this.guide.feuille()) this.guide.fermerFeuille();
    else this.guide.ouvrirFeuille();
  }

  protected parler(): void {
    // Sans reconnaissance, la dictée du clavier remplira le champ de l'aide.
    if (!this.guide.peutEcouter) this.guide.ouvrirFeuille();
    else if (!this.guide.panneauVoix()) this.guide.ouvrirVoix();
    this.guide.basculerEcoute();
  }

  protected texte(page: PageTuvo): string {
    return texteBienvenue(page, etapesVisibles(page.visite).length);
  }

  protected montrer(): void {
    const id = this.aide();
    const etapes = etapesVisibles(this.page()?.visite ?? []);
    if (!id) return;
    if (etapes.length) {
      this.guide.lancerVisite(id, etapes);
    } else {
      this.guide.marquerVue(id);
      this.guide.ouvrirFeuille();
    }
  }

  protected plusTard(): void {
    this.guide.marquerVue(this.aide() ?? '');
    this.guide.bulle.set(null);
    // La bulle met un instant à partir, avec le bouton touché.
    this.rendreLeFocus();
    this.plateforme.montrerAvis('Tuvo reste en bas à droite si besoin.', 2600);
  }
}

/** La bulle laisse libre ce qu'on est venu faire : elle se pose au-dessus du bouton d'or de la page. */
function degager(bulle: HTMLElement): void {
  const action = document.querySelector('main .w-btn-or')?.getBoundingClientRect();
  if (!action?.height) return;
  const { offsetTop: haut, offsetHeight: hauteur, offsetLeft: gauche } = bulle;
  const couvert = action.top < haut + hauteur && action.bottom > haut && action.right > gauche;
  const bas = innerHeight - action.top + 12;
  if (couvert && bas + hauteur < innerHeight) bulle.style.bottom = `${bas}px`;
}
