import {
  Component,
  DestroyRef,
  ElementRef,
  Injector,
  afterNextRender,
  booleanAttribute,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { dejaLa, estConnue } from '@commun/donnees/listes-suivies';
import { Signataires } from '@commun/donnees/signataires';
import { tresorierDuPaiement } from '@commun/regles/personnes/signataires';
import { Montant } from '@commun/kit/directives/montant';
import { TempsDeVoir } from '@commun/kit/directives/temps-de-voir';
import { Faits } from '@commun/kit/faits';
import { Icone } from '@commun/kit/icone';
import { Modale } from '@commun/kit/modale';
import { Vignette } from '@commun/kit/vignette';
import { Volet } from '@commun/kit/volet';
import { encoreDu, partVersee } from '@commun/regles/argent/encore-du';
import { formatNombre } from '@commun/regles/argent/montants';
import {
  MOYEN_WAVE_LIEN,
  erreurMontantEnLigne,
  evenementNonPasse,
  moyensEnLigne,
} from '@commun/regles/argent/moyens-paiement';
import { evenementPaye } from '@commun/regles/argent/objet-paye';
import type { Paiement } from '@commun/regles/enregistrements';
import { versementsDuMembre } from '@commun/regles/evenements/evenements';
import { jourEnToutesLettres, jourEtMois, jourEtMoisAbrege } from '@commun/regles/mois/dates-fr';
import { ChoixMoyen } from '../../paiements/choix-moyen';
import { DemandePaiement } from '../../paiements/demande-paiement';
import { PaiementsEnCours } from '../../paiements/en-cours/paiements-en-cours';
import { PaiementsSuivis } from '../../paiements/en-cours/paiements-suivis';
import { EnVue } from '../../partage/en-vue';
import { HaloOr } from '../../plateforme/halo';
import { EspaceMembre } from '../../etat/membre/espace-membre';
import { dettesDe } from '../paiements/dettes';
import { jourJMoins, vueEvenement } from './vue-evenement';

/** Un événement du côté du membre : où il en est, ce qu'il a versé, et le paiement en ligne de sa part. */
@Component({
  selector: 'w-volet-evenement-membre',
  imports: [
    Faits,
    ChoixMoyen,
    EnVue,
    HaloOr,
    Icone,
    Modale,
    Montant,
    PaiementsEnCours,
    TempsDeVoir,
    Vignette,
    Volet,
  ],
  templateUrl: './volet-evenement-membre.html',
  styleUrl: './volet-evenement-membre.css',
})
export class VoletEvenementMembre {
  protected readonly e = inject(EspaceMembre);
  private readonly injecteur = inject(Injector);
  private readonly fin = inject(DestroyRef);
  private readonly signataires = inject(Signataires);
  protected readonly paiement = new DemandePaiement();
  private readonly suivis = inject(PaiementsSuivis);

  readonly id = input.required<string>();
  /** S'ouvre sur le paiement, dès qu'il est possible. */
  readonly cotiser = input(false, { transform: booleanAttribute });
  /** Le montant qu'il propose alors ; 0 : ce qui reste à verser. */
  readonly propose = input(0);
  readonly fermer = output<void>();

  protected readonly v = computed(() => {
    const membre = this.e.membre();
    const evenement = this.e.evenements()?.find(({ id }) => id === this.id());
    if (!membre || !evenement) return null;
    const maintenant = new Date(this.e.aujourdhui());
    const vue = vueEvenement(evenement, membre.id, this.e.imagesEvenements(), maintenant);
    const { date, limite, jours } = vue;
    const enCours = jours > 0 ? jourJMoins(jours) : "Jour J — c'est aujourd'hui";
    return {
      ...vue,
      jour: `${jourEnToutesLettres(date)} ${date.getFullYear()}`,
      dateLimite: `${jourEtMois(limite)} ${limite.getFullYear()}`,
      quand: vue.etat === 'passe' ? 'Passé' : enCours,
      versements: versementsDuMembre(evenement, membre.id).map((versement) => ({
        ...versement,
        tresorier: tresorierDuPaiement(versement, this.signataires.personnes()),
      })),
    };
  });

  protected readonly moyens = computed(() => moyensEnLigne(this.e.groupe()));
  /** Pourquoi rien ne se paie ici ; vide quand il peut payer. */
  protected readonly raison = computed(() => {
    const vue = this.v();
    if (this.e.groupeSupprime()) return 'Ce groupe a été supprimé par son administrateur.';
    if (this.e.membre()?.actif === false) return 'Compte désactivé : lecture seule.';
    if (!vue || !evenementNonPasse(vue.e, this.e.jourIso()))
      return 'Événement passé : plus de versement en ligne.';
    return this.moyens().length
      ? ''
      : "Le paiement en ligne n'est pas activé par votre groupe : réglez votre participation auprès de votre trésorier.";
  });

  /** Ceux de cet événement. */
  protected readonly pour = (p: Paiement): boolean =>
    evenementPaye(p, dejaLa(this.e.evenements()))?.id === this.id();
  /** Tant qu'un paiement est en cours, l'or est à lui. */
  protected readonly enCours = computed(() => this.suivis.enAttente().some(this.pour));

  protected readonly payable = (p: Paiement): boolean =>
    !this.raison() && !this.e.horsLigne() && encoreDu(p, dettesDe(this.e));
  protected readonly clos = (): boolean =>
    this.e.groupeSupprime() || !evenementNonPasse(this.v()?.e ?? {}, this.e.jourIso());

  protected readonly versee = (p: Paiement): boolean => partVersee(p, dettesDe(this.e));

  private readonly ouvert = signal(false);
  /** Se referme si payer devient impossible. */
  protected readonly formulaire = computed(() => this.ouvert() && !this.raison());
  protected readonly montant = signal(0);
  /** Se lit sous le montant, que le clavier laisse voir. */
  protected readonly erreurMontant = linkedSignal({ source: this.montant, computation: () => '' });
  protected readonly choix = signal('');
  protected readonly moyen = computed(
    () => this.moyens().find((moyen) => moyen === this.choix()) ?? this.moyens()[0] ?? '',
  );
  private readonly champ = viewChild<ElementRef<HTMLInputElement>>('champ');
  private readonly cadre = viewChild<ElementRef<HTMLElement>>('titre');

  protected readonly nombre = formatNombre;
  protected readonly waveLien = MOYEN_WAVE_LIEN;

  constructor() {
    // Une seule fois : refermé, il ne se rouvre pas de lui-même.
    const seul = effect(() => {
      const connus = estConnue(this.e.listes.paiementsEnAttente);
      if (!this.cotiser() || !this.v() || !connus || this.raison() || this.e.horsLigne()) return;
      // Ce qui est déjà en cours ne se propose pas une seconde fois.
      if (!this.enCours()) untracked(() => this.ouvrirForm(this.propose() || undefined));
      seul.destroy();
    });
  }

  protected ouvrirForm(montant?: number): void {
    const vue = this.v();
    if (!vue || this.demanderSiPaye(montant)) return;
    this.suivis.laisserQuestion();
    this.montant.set(montant ?? vue.reste);
    this.paiement.erreur.set('');
    this.ouvert.set(true);
    this.mettreFocus(this.champ);
  }

  /** Avant d'en payer un autre : vrai quand il en a laissé un sans capture, `sauf` celui qu'il retrouvera. */
  private demanderSiPaye(
    montant: number | undefined,
    sauf: (p: Paiement) => boolean = () => false,
  ): boolean {
    const laisse = this.suivis.sansReponse().find((p) => this.pour(p) && !sauf(p));
    if (!laisse) return false;
    this.ouvert.set(false);
    this.suivis.demanderSiPaye(laisse.id, () => {
      if (!this.fin.destroyed) this.ouvrirForm(montant);
    });
    return true;
  }

  /** La page de paiement va s'ouvrir : revenir n'y changerait rien. */
  protected readonly reculer = (): boolean => this.paiement.envoi() || this.fermerForm();

  /** Faux quand il n'y avait rien à refermer. */
  protected readonly fermerForm = (): boolean => {
    if (!this.formulaire()) return false;
    this.ouvert.set(false);
    this.paiement.erreur.set('');
    this.mettreFocus(this.cadre);
    return true;
  };

  protected saisir(montant: number): void {
    this.montant.set(montant);
    this.paiement.erreur.set('');
  }

  /** Appelé dans le toucher même : la fenêtre du paiement s'ouvre avant toute attente. */
  protected async payer(): Promise<void> {
    const [montant, moyen, evenementId] = [this.montant(), this.moyen(), this.id()];
    if (!this.formulaire() || this.paiement.envoi()) return;
    const erreur = erreurMontantEnLigne(montant);
    if (erreur) {
      this.erreurMontant.set(erreur);
      this.mettreFocus(this.champ);
      return;
    }
    // La réponse du précédent a pu se perdre, et son montant changer depuis.
    if (this.demanderSiPaye(montant, (p) => p.montant === montant && p.moyen === moyen)) return;
    const demande = { groupeId: this.e.groupeId, evenementId, montant, moyen };
    // La suite se passe dans le bloc du paiement en cours.
    const attendu = await this.paiement.payer('evenement', demande);
    if (attendu && !this.fin.destroyed) this.fermerForm();
  }

  /** « 2 mars 2026 » */
  protected dateCourte(date = ''): string {
    const jour = jourEtMoisAbrege(date);
    return jour === date ? date : `${jour} ${date.slice(0, 4)}`;
  }

  /** Ce qu'on vient de toucher disparaît : le clavier ne doit pas repartir du début de la page. */
  private mettreFocus(element: () => ElementRef<HTMLElement> | undefined): void {
    const focus = () => element()?.nativeElement.focus({ preventScroll: true });
    afterNextRender(focus, { injector: this.injecteur });
  }
}
