/*
 * Hosts the side panel for one member and coordinates its two tabs, its footer and its closing.
 * Member data and edit state live in FicheMembre, provided here so that each panel has its own
 * instance shared with its children. The constructor hands that instance a set of callbacks,
 * through which it can close the panel, switch to editing or request a contribution. The inputs
 * that choose the first tab are applied after the first render, and delayed steps go through one
 * timer list that is emptied of effect on destruction.
 */
import {
  Component,
  DestroyRef,
  ElementRef,
  afterNextRender,
  computed,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { Confirmation } from '@commun/kit/confirmation';
import { Fleches } from '@commun/kit/directives/fleches';
import { sansAnimation } from '@commun/kit/directives/mouvement';
import { Icone } from '@commun/kit/icone';
import { Suivi } from '@commun/kit/suivi';
import { Volet } from '@commun/kit/volet';
import { FicheCotisations } from '../../caisse/cotiser/fiche-cotisations';
import { suivreVolet } from '../../guide/guide-tuvo';
import { FicheFormulaire } from './fiche-formulaire';
import { FicheLecture } from './fiche-lecture';
import { FicheMembre } from './fiche-membre';
import { MdpMembre } from './mdp-membre';
import { MembreCree } from './membre-cree';

export type OngletFiche = 'fiche' | 'cotisations';

/**
 * Ids of the fields that may receive focus from `viser`; other targets are only scrolled into
 * view.
 */
const SAISISSABLES = ['fi-prenom', 'fi-nom', 'fi-tel', 'fi-montant'];

/**
 * Le panneau d'un membre : sa fiche et ses cotisations, ou le formulaire d'un nouveau.
 *
 *   @if (ouverte(); as id) {
 *     <w-fiche [compteId]="id" retour="Membres" (fermer)="ouverte.set(null)" />
 *   }
 */
@Component({
  selector: 'w-fiche',
  imports: [
    Confirmation,
    FicheCotisations,
    FicheFormulaire,
    FicheLecture,
    Fleches,
    Icone,
    MdpMembre,
    MembreCree,
    Suivi,
    Volet,
  ],
  providers: [FicheMembre],
  templateUrl: './fiche.html',
  styleUrl: './fiche.css',
})
export class Fiche {
  protected readonly f = inject(FicheMembre);
  private readonly hote: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** Rien : un nouveau membre. */
  readonly compteId = input<string | null>();
  /** Où ramène le bouton de retour, sur téléphone. */
  readonly retour = input('Membres');
  readonly ongletDepart = input<OngletFiche>('fiche');
  /** Demande tout de suite une cotisation. */
  readonly cotiserDirect = input(false);

  readonly fermer = output<void>();

  protected readonly onglet = signal<OngletFiche>('fiche');
  /** Le dernier appui a changé d'onglet : le contenu arrive de son côté. */
  protected readonly bascule = signal(false);
  /** Grandit à chaque cotisation demandée ; 0 : aucune. */
  protected readonly demandeCotiser = signal(0);
  /**
   * Tabs need an existing account. They disappear on the confirmation shown after a creation and
   * on one's own member profile.
   */
  protected readonly avecOnglets = computed(
    () => !!this.f.compte() && !this.f.cree() && !this.f.soiMembre(),
  );
  /**
   * Checks the tabs too, because `onglet` can still hold 'cotisations' when no tabs are displayed.
   */
  protected readonly surCotisations = computed(
    () => this.avecOnglets() && this.onglet() === 'cotisations',
  );
  /**
   * The footer belongs to the form: it needs edit mode, and either a new member or an account that
   * is already loaded.
   */
  protected readonly pied = computed(
    () =>
      this.f.enEdition() &&
      !this.f.cree() &&
      !this.surCotisations() &&
      (this.f.nouveau() || !!this.f.compte()),
  );
  /**
   * True while `valider` waits for the save; a second press during that time is ignored.
   */
  protected readonly validation = signal(false);
  /**
   * Outside the phone reading layout, the title is the member's name, or the group's when there is
   * no account. In that layout, one's own profile comes first, then a known name, then the name of
   * the current tab.
   */
  protected readonly titre = computed(() => {
    if (!this.f.lectureTel()) return this.f.compte() ? this.f.nom() : this.groupe();
    if (this.f.soiMembre()) return 'Mon profil';
    return this.nomConnu() || (this.surCotisations() ? 'Cotisations' : 'Carte');
  });
  protected readonly groupe = computed(() => this.f.e.groupe()?.nom ?? '…');
  /**
   * Turns the '—' placeholder into an empty string, so that `titre` can fall back with a plain
   * `||`.
   */
  private readonly nomConnu = computed(() => {
    const nom = this.f.compte() ? this.f.nom() : '—';
    return nom === '—' ? '' : nom;
  });

  private readonly volet = viewChild.required(Volet);
  private readonly minuteurs: ReturnType<typeof setTimeout>[] = [];

  constructor() {
    // `entree` receives the input signal itself, not its value, so later changes remain visible.
    // The callbacks read `volet()` only when called, because a required view query has no result
    // yet in the constructor.
    this.f.cadre.set({
      entree: this.compteId,
      hote: this.hote,
      fermer: () => this.volet().fermer(),
      editer: (champ) => this.editer(champ),
      surCotiser: (id) => this.surCotiser(id),
    });
    // The guide key exists only while a new member is being entered; it becomes null once the
    // member is created.
    suivreVolet(() => (this.f.nouveau() && !this.f.cree() ? 'v-membre' : null));
    // Pending timers are cancelled so that none touches the panel after it is gone.
    inject(DestroyRef).onDestroy(() => this.minuteurs.forEach(clearTimeout));
    afterNextRender(() => {
      // Inputs are not yet bound in the constructor, hence the reading here.
      this.onglet.set(this.ongletDepart());
      if (this.cotiserDirect()) this.demandeCotiser.set(1);
      // Le temps que le panneau se peigne.
      this.apres(50, () => {
        this.f.montree.set(true);
        void this.f.whatsapp.chargerWa();
      });
      // Le clavier du téléphone, ouvert pendant la montée du panneau, la couperait.
      if (this.f.nouveau()) {
        this.apres(260, () => {
          // Sur un téléphone lent, la personne tape déjà ailleurs : la suite irait dans le nom.
          if (!document.activeElement?.matches('input, select, textarea')) this.viser('fi-prenom');
        });
      }
    });
  }

  /** Quitte le champ en cours, attend que tout soit enregistré, puis referme. */
  async valider(): Promise<void> {
    if (this.validation()) return;
    const actif = document.activeElement;
    // Leaving the field first lets its blur handlers run before `finir` is awaited; focus outside
    // the panel is left alone.
    if (actif instanceof HTMLElement && this.hote.contains(actif)) actif.blur();
    this.validation.set(true);
    const enregistre = await this.f.finir();
    this.validation.set(false);
    // Looked up after the save, when validation marks are in place. An invalid field wins even
    // over a successful save: the panel stays open and shows it.
    const faux = this.hote.querySelector<HTMLElement>('[aria-invalid="true"]');
    if (faux) this.montrer(faux);
    else if (enregistre) this.volet().quitter();
  }

  protected quitter(): void {
    this.volet().quitter();
  }

  protected recommencer(): void {
    this.f.nouvelleSaisie();
    // A zero delay lets the form come back into the page before its first field is looked up.
    this.apres(0, () => this.viser('fi-prenom'));
  }

  protected voirFiche(): void {
    // Computed before the tab is set, otherwise the comparison would always say nothing changed.
    this.bascule.set(this.onglet() !== 'fiche');
    this.onglet.set('fiche');
    // Clears earlier requests, so coming back to the contributions by the tab does not carry an
    // old one.
    this.demandeCotiser.set(0);
  }

  protected voirCotisations(): void {
    this.bascule.set(this.onglet() !== 'cotisations');
    this.onglet.set('cotisations');
  }

  /**
   * Without tabs there is nowhere to switch to, so the request goes to the default handling in
   * FicheMembre. With them, the counter moves: two requests in a row give 1 then 2, and the second
   * still notifies, which setting the same value again would not do.
   */
  private surCotiser(membreId: string): void {
    if (!this.avecOnglets()) {
      this.f.surCotiserDefaut(membreId);
      return;
    }
    this.onglet.set('cotisations');
    this.demandeCotiser.update((n) => n + 1);
  }

  private editer(champ?: string): void {
    this.f.edition.set(true);
    this.hote.querySelector('.t-corps')?.scrollTo({ top: 0 });
    // The delay leaves time for the form to replace the reading view; the field does not exist
    // before that.
    if (champ) this.apres(60, () => this.viser(champ));
  }

  private viser(id: string): void {
    const cible = this.hote.querySelector<HTMLElement>(`#${CSS.escape(id)}`);
    if (cible) this.montrer(cible, SAISISSABLES.includes(id));
  }

  /** Au milieu : la phrase sous le champ se lit aussi. */
  private montrer(champ: HTMLElement, saisir = true): void {
    champ.scrollIntoView({ block: 'center', behavior: sansAnimation() ? 'instant' : 'smooth' });
    // Scrolling is already under way, so focus must not trigger the browser's own jump.
    if (saisir) champ.focus({ preventScroll: true });
  }

  private apres(ms: number, faire: () => void): void {
    this.minuteurs.push(setTimeout(faire, ms));
  }
}
