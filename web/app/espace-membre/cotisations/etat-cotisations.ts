/*
 * Shows the member's months for the viewed year, and lets them choose and pay those still due.
 * Almost everything is computed from the signals of `EspaceMembre`: the member, the group and the
 * contributions give the grid, the means of payment and the months available, which in turn filter
 * the shared choice. Touches write back to that shared state, so the screen keeps no copy of the
 * months. `commencer` enters the choice, `basculer` changes it, `valider` sends it, and `annuler`
 * leaves it, also after a successful payment.
 */
import {
  Component,
  DestroyRef,
  ElementRef,
  Injector,
  afterNextRender,
  computed,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { dejaLa, estLa } from '@commun/donnees/listes-suivies';
import { copier } from '@commun/kit/copier';
import { TempsDeVoir } from '@commun/kit/directives/temps-de-voir';
import { Icone } from '@commun/kit/icone';
import { choisirMois } from '@commun/regles/argent/cotiser';
import { formatNombre, lireMontant } from '@commun/regles/argent/montants';
import {
  MOYEN_WAVE_LIEN,
  compteVirement,
  libelleMoyen,
  moisChoisisDansLOrdre,
  moyensEnLigneDuMembre,
  premiereAnneeCotisee,
} from '@commun/regles/argent/moyens-paiement';
import { dateEnChiffres } from '@commun/regles/mois/dates-fr';
import { anneeCivileDuMois } from '@commun/regles/mois/mois';
import { type CaseMois, grilleDesMois } from '@commun/regles/personnes/statuts';
import { ChoixMoyen } from '../../paiements/choix-moyen';
import { DemandePaiement } from '../../paiements/demande-paiement';
import { EnVue } from '../../partage/en-vue';
import { Plateforme } from '../../plateforme/plateforme';
import { EspaceMembre } from '../../etat/membre/espace-membre';
import { JeCotise } from './je-cotise';

/**
 * Où en est le membre, mois par mois, et le paiement en ligne de ses mois. Sans entrée : le choix en
 * cours est celui de `EspaceMembre`, que l'accueil partage.
 */
@Component({
  selector: 'w-etat-cotisations',
  imports: [ChoixMoyen, EnVue, Icone, TempsDeVoir],
  templateUrl: './etat-cotisations.html',
  styleUrl: './etat-cotisations.css',
})
export class EtatCotisations {
  protected readonly e = inject(EspaceMembre);
  private readonly avis = inject(Plateforme);
  private readonly injecteur = inject(Injector);
  private readonly fin = inject(DestroyRef);
  private readonly carte = viewChild<ElementRef<HTMLElement>>('carte');
  protected readonly paiement = new DemandePaiement();
  /**
   * Created in a field initialiser because its own fields call `inject()`, which throws outside an
   * injection context, for instance in a click handler.
   */
  private readonly jeCotise = new JeCotise();

  protected readonly an = this.e.anCot;
  protected readonly r = computed(() => {
    const [membre, cotisations] = [this.e.membre(), this.e.cotisations()];
    // Sans elles, tous les mois sembleraient en retard.
    if (!membre || !cotisations || !estLa(this.e.listes.siennes)) return null;
    const date = new Date(this.e.aujourdhui());
    return grilleDesMois(membre, cotisations, this.e.anneeVue(), this.e.groupe(), date);
  });
  /**
   * Lower bound for `aller`. Without a member it equals the current contribution year, so there is
   * no earlier year to go to.
   */
  protected readonly premiere = computed(() => {
    const membre = this.e.membre();
    const cotisations = dejaLa(this.e.cotisations());
    const debut = this.e.debutAnnee();
    return membre ? premiereAnneeCotisee(membre, cotisations, this.an(), debut) : this.an();
  });
  protected readonly mensuel = computed(() => lireMontant(this.e.membre()?.montant));
  protected readonly rib = computed(() => compteVirement(this.e.groupe()));

  protected readonly moyens = computed(() =>
    moyensEnLigneDuMembre(this.e.groupe(), this.e.membre()),
  );
  protected readonly nomsMoyens = computed(() =>
    this.moyens()
      .map((moyen) => libelleMoyen(moyen).lib)
      .join(', '),
  );
  protected readonly choix = signal('');
  /**
   * Falls back to the first means offered when nothing was chosen, or when the chosen one is no
   * longer offered. It is empty when there is none, and `valider` then stops.
   */
  protected readonly moyen = computed(
    () => this.moyens().find((moyen) => moyen === this.choix()) ?? this.moyens()[0] ?? '',
  );

  /** Les mois qu'il peut choisir. */
  protected readonly dispo = computed<ReadonlySet<string>>(() => {
    // Only the current contribution year can be paid. Looking at another year empties the set,
    // which also suspends `enChoix`, but the shared choice itself is kept.
    const payable = this.e.anneeVue() === this.an() && this.moyens().length > 0;
    return new Set(payable ? this.e.moisAPayer() : []);
  });
  /** Sans mois à payer, il n'y a rien à choisir, ni de quoi sortir du choix. */
  protected readonly enChoix = computed(() => this.e.cotiseMode() && this.dispo().size > 0);
  /** Sans ceux qu'un responsable vient d'enregistrer pendant le choix. */
  protected readonly choisis = computed(() => {
    // Filtered on reading, without rewriting the shared choice: if February is recorded while
    // February, March and April are chosen, two months are left to pay.
    const encore = [...this.e.cotiseChoix()].filter((mois) => this.dispo().has(mois));
    return moisChoisisDansLOrdre(encore, this.e.debutAnnee());
  });

  protected readonly nombre = formatNombre;
  protected readonly waveLien = MOYEN_WAVE_LIEN;

  /**
   * Stays between the first year and the current one. With 2024 and 2026 as bounds, a step forward
   * from 2026 stays on 2026, and a step back from 2024 stays on 2024.
   */
  protected aller(pas: -1 | 1): void {
    const annee = this.e.anneeVue() + pas;
    this.e.anneeVue.set(Math.min(this.an(), Math.max(this.premiere(), annee)));
  }

  /**
   * `choisirMois` fills the gap up to the touched month, skipping those that `pris` rejects. With
   * February and March being paid and April chosen, touching June adds May and June; touching
   * March adds March, but not February.
   */
  protected basculer(mois: string): void {
    // Un mois en cours de paiement ne se choisit que si on le touche lui-même.
    const pris = (m: string) => !this.dispo().has(m) || (m !== mois && this.e.moisEnCours().has(m));
    const { debutAnnee, moisLibres } = this.e;
    this.e.cotiseChoix.update((choix) =>
      choisirMois(choix, mois, pris, debutAnnee(), moisLibres()),
    );
    // The message concerned the previous selection.
    this.paiement.erreur.set('');
  }

  /** Appelé dans le toucher même : la fenêtre du paiement s'ouvre avant toute attente. */
  protected async valider(): Promise<void> {
    // Read before the wait, so the request keeps the months, means and year seen at the touch,
    // even if a list changes meanwhile.
    const [mois, moyen, annee] = [this.choisis(), this.moyen(), this.e.anneeVue()];
    if (this.e.groupeSupprime()) {
      this.paiement.erreur.set('Ce groupe a été supprimé par son administrateur.');
      return;
    }
    // The choice can empty itself between display and touch, when its months have just been
    // recorded.
    if (!mois.length || !moyen) return;
    const demande = { groupeId: this.e.groupeId, annee, mois, moyen };
    // After a refusal the mode and the months stay, so the member can read the error and try
    // again.
    if (await this.paiement.payer('cotisation', demande)) this.annuler();
  }

  /**
   * With no month wished for, `JeCotise` takes the first one due that is not being paid. The focus
   * moves only when the choice really opens, which may be after a question about an earlier
   * payment.
   */
  protected commencer(): void {
    this.jeCotise.commencer([], () => this.garderFocus());
  }

  protected annuler(): void {
    this.e.annulerCotise();
    this.garderFocus();
  }

  /** Le bouton touché vient de disparaître : le clavier reprend au début de la carte. */
  private garderFocus(): void {
    // Le paiement a pu s'ouvrir une fois la page quittée.
    if (this.fin.destroyed) return;
    // The card is looked up when the focus is given, after rendering, and the page does not jump
    // to it.
    const focus = () => this.carte()?.nativeElement.focus({ preventScroll: true });
    // The injector is passed explicitly because this runs from event handlers, outside any
    // injection context.
    afterNextRender(focus, { injector: this.injecteur });
  }

  protected async copierRib(rib: string): Promise<void> {
    if (!('clipboard' in navigator)) return;
    if (await copier(rib)) this.avis.succes('RIB copié');
    else this.avis.erreur('Copie impossible : sélectionnez le RIB');
  }

  protected choisissable(mois: string): boolean {
    return this.enChoix() && this.dispo().has(mois);
  }

  /**
   * Months are known by name alone: without the test on the year, a November under verification
   * would also mark the November of past years.
   */
  protected enVerif(mois: string): boolean {
    return this.e.anneeVue() === this.an() && this.e.moisEnVerification().has(mois);
  }

  /**
   * A paid month stays paid even if another payment for it is being verified; any other state
   * gives way to the verification.
   */
  protected classe({ mois, etat }: CaseMois): string {
    return etat !== 'paye' && this.enVerif(mois) ? 'verif' : etat;
  }

  /**
   * Every state other than the two tested falls to « À venir », paid ones included, so this label
   * suits only months with nothing paid.
   */
  protected libelle({ etat }: CaseMois, jourLimite: number): string {
    if (etat === 'retard') return 'En retard';
    return etat === 'a-payer' ? `Avant le ${jourLimite}` : 'À venir';
  }

  /**
   * January of a period begun in September 2025, paid on 3 October, gives « Janvier 2026 — versé
   * le 03/10/2025 ». Several dates are separated by commas, and without any the text ends at the
   * year.
   */
  protected detail({ mois, dates }: CaseMois): string {
    const annee = anneeCivileDuMois(this.e.anneeVue(), mois, this.e.debutAnnee());
    const verse = dates.length ? ` — versé le ${dates.map(dateEnChiffres).join(', ')}` : '';
    return `${mois} ${annee}${verse}`;
  }
}
