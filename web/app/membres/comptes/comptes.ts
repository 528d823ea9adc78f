/*
 * Shows the group's accounts by category and lets a manager change a profile, deactivate,
 * reactivate or delete. The search text and the open category are local signals that follow the
 * inputs; ListeComptes reads them and yields the rows, which are then shown in steps. An action
 * first puts a question in the confirmation signal, and the write runs only once that question is
 * accepted. A profile change takes its own path, because the drop-down must go back to the old
 * value while the question is open and again if the server refuses.
 */
import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  booleanAttribute,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  signal,
} from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { AvisCourant } from '@commun/kit/avis';
import { Confirmation, type DemandeConfirmation } from '@commun/kit/confirmation';
import { Aimant } from '@commun/kit/directives/aimant';
import { Cascade } from '@commun/kit/directives/cascade';
import { Fleches } from '@commun/kit/directives/fleches';
import { sansAnimation } from '@commun/kit/directives/mouvement';
import { OutilsColles } from '@commun/kit/directives/outils-colles';
import { Faits } from '@commun/kit/faits';
import { Icone } from '@commun/kit/icone';
import { ecranLarge } from '@commun/kit/largeur-ecran';
import { Recherche } from '@commun/kit/recherche';
import { Suivi } from '@commun/kit/suivi';
import { formatMontant, formatNombre } from '@commun/regles/argent/montants';
import type { Membre } from '@commun/regles/enregistrements';
import { LIBELLES_PROFIL, type Profil, libelleDuProfil } from '@commun/regles/personnes/membres';
import { nomComplet } from '@commun/regles/personnes/noms';
import { texteErreurCompte } from '@commun/regles/textes/erreurs';
import { pluriel } from '@commun/regles/textes/pluriel';
import { EnteteGestion } from '../../etat/gestion/entete-gestion';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { changerEtatMembre, changerProfil, supprimerDefinitivement } from '../fiche/actions-compte';
import { ChangementProfil } from '../fiche/changement-profil';
import { Fiche } from '../fiche/fiche';
import { MdpMembre } from '../fiche/mdp-membre';
import { ParEtapes, SuiteListe } from '../liste/suite-liste';
import { type LigneCompte, ListeComptes } from './liste-comptes';
import {
  SIEGES_COMPTES,
  type SiegeComptes,
  VIDE_RECHERCHE,
  texteDesactivation,
  texteReactivation,
  texteSuppression,
} from './textes-comptes';

/**
 * Object.entries types its keys as plain strings, hence the cast; the choices keep the order of
 * LIBELLES_PROFIL.
 */
const PROFILS = Object.entries(LIBELLES_PROFIL) as [Profil, string][];

/**
 * Les comptes du groupe, rangés par profil : une page de l'administrateur, ou une vue de la liste des
 * membres, qui apporte alors sa recherche et ses catégories.
 *
 *   <w-comptes integre siege="desactive" [recherche]="q()" />
 */
@Component({
  selector: 'w-comptes',
  imports: [
    ...[Aimant, Cascade, Confirmation, EnteteGestion, Faits, Fiche, Fleches, Icone, MdpMembre],
    ...[NgTemplateOutlet, OutilsColles, Recherche, SuiteListe, Suivi],
  ],
  templateUrl: './comptes.html',
  styleUrl: './comptes.css',
})
export class Comptes {
  protected readonly g = inject(EspaceGestion);
  private readonly k = inject(ClientDonnees);
  private readonly serveur = inject(FonctionsServeur);
  private readonly avis = inject(AvisCourant);
  private readonly profil = new ChangementProfil();

  readonly integre = input(false, { transform: booleanAttribute });
  readonly siege = input<SiegeComptes | null>(null);
  // Pour une page, le routeur donne ce qui manque à l'adresse : rien.
  readonly recherche = input('', { transform: (texte?: string) => texte ?? '' });

  /**
   * Can be changed by a tap on a tab, yet goes back to the input's value whenever the parent gives
   * a new one. Without a value, the plain members open first.
   */
  protected readonly ouvert = linkedSignal<SiegeComptes>(() => this.siege() ?? 'membre');
  /**
   * Typing here does not reach the parent; a new value of the input replaces what was typed.
   */
  protected readonly q = linkedSignal(() => this.recherche());
  protected readonly fiche = signal<string | null>(null);
  protected readonly mdpPour = signal<Membre | null>(null);
  protected readonly confirmation = signal<DemandeConfirmation | null>(null);
  protected readonly erreur = signal('');

  /**
   * ListeComptes calls inject in its own fields, so it has to be created here, while the component
   * is built, and after the two signals it receives.
   */
  protected readonly liste = new ListeComptes(this.q, this.ouvert);
  protected readonly actifs = new ParEtapes(this.liste.actifs);
  protected readonly desactives = new ParEtapes(this.liste.desactives);
  /**
   * The two lists have different row types and each keeps its own stepper; this picks the one for
   * the open category.
   */
  protected readonly etapes = computed(() =>
    this.ouvert() === 'desactive' ? this.desactives : this.actifs,
  );
  protected readonly categorie = computed(() =>
    SIEGES_COMPTES.find(({ cle }) => cle === this.ouvert()),
  );
  /**
   * A search made of spaces counts as no search, so the category's own empty message is shown.
   */
  protected readonly vide = computed(() =>
    this.q().trim() ? VIDE_RECHERCHE : this.categorie()?.vide,
  );
  /**
   * Counts the accounts before the search, deactivated ones included, and stays blank until the
   * group is loaded.
   */
  protected readonly sousTitre = computed(() => {
    const nb = pluriel(this.liste.comptes().length, 'compte');
    return this.g.pret() ? `${this.g.groupe()?.nom ?? ''} · ${nb}` : '';
  });

  protected readonly large = ecranLarge();
  protected readonly formatMontant = formatMontant;
  protected readonly formatNombre = formatNombre;
  protected readonly libelleDuProfil = libelleDuProfil;

  constructor() {
    const hote = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const injector = inject(Injector);
    // Sur téléphone, la catégorie qui s'ouvre d'abord est hors de l'écran.
    const montrer = effect(() => {
      // Reading pret makes the effect run again when the data arrives; until then it leaves
      // without destroying itself.
      if (!this.g.pret()) return;
      const onglet = () => hote.querySelector('.sieges [aria-selected="true"]');
      const milieu = { inline: 'center', block: 'nearest', behavior: 'instant' } as const;
      // The selected tab is looked up after the render, once it can be in the page. This callback
      // runs outside the constructor's injection context, hence the injector passed by hand.
      afterNextRender(() => onglet()?.scrollIntoView(milieu), { injector });
      // Once is enough: later runs would pull the tabs back under the user's finger.
      montrer.destroy();
    });
  }

  protected profils({ profil }: LigneCompte): [Profil, string][] {
    // Seul le créateur du compte nomme un administrateur.
    const avecAdmin = this.g.officiel() || profil === 'admin';
    // An account that is already admin keeps the option, otherwise its drop-down could not show
    // its present value.
    return PROFILS.filter(([cle]) => cle !== 'admin' || avecAdmin);
  }

  protected choisir(siege: SiegeComptes, onglet: HTMLElement): void {
    this.ouvert.set(siege);
    // The centring is meant for narrow screens, where the tabs can run past the edge.
    if (this.large()) return;
    const behavior = sansAnimation() ? 'instant' : 'smooth';
    onglet.scrollIntoView({ inline: 'center', block: 'nearest', behavior });
  }

  protected changerProfilCompte(compte: LigneCompte, choix: HTMLSelectElement): void {
    const { m, profil: actuel } = compte;
    const profil = choix.value as Profil;
    // Picking the present profile again asks nothing and writes nothing.
    if (profil === actuel) return;
    this.erreur.set('');
    // La liste attend la réponse à la question.
    choix.value = actuel;
    // ChangementProfil decides which of these callbacks to use: ask a question, write, or open the
    // member's sheet for a correction. encore tells it whether the drop-down is still in the page,
    // since a search or a change of category may have removed the row meanwhile.
    this.profil.choisir(m, profil, {
      poser: (question) => this.confirmation.set(question),
      ecrire: () => void this.ecrireProfil(compte, profil, choix),
      corriger: () => this.fiche.set(compte.id),
      encore: () => choix.isConnected,
    });
  }

  private async ecrireProfil(
    { m, nom, profil: actuel }: LigneCompte,
    profil: Profil,
    choix: HTMLSelectElement,
  ): Promise<void> {
    // The list was set back to the old profile while the question was open; it now shows the one
    // being written.
    choix.value = profil;
    // Un autre choix fait avant la réponse se perdrait, ou arriverait le premier. Fait, la ligne s'en va.
    choix.disabled = true;
    try {
      // changerProfil returns the write as a function, and the second pair of brackets runs it.
      await changerProfil(this.g, m, profil)();
      this.avis.succes(`${nom} : profil ${libelleDuProfil(profil)}`);
    } catch (cause) {
      // The stored profile has not changed, so no new data would correct the drop-down; it is put
      // back by hand.
      choix.value = actuel;
      // Unlocked only if the space still allows writing: it may have become read-only during the
      // wait.
      choix.disabled = this.g.lectureSeule();
      this.erreur.set(texteErreurCompte(cause));
    }
  }

  protected desactiver(membre: Membre): void {
    // Prepares the action without running it; demander holds it until the question is accepted.
    const action = changerEtatMembre(this.serveur, this.g, membre, false);
    const question = texteDesactivation(membre, this.g.repere(membre.id));
    this.demander(question, action, `${nomComplet(membre)} désactivé`);
  }

  protected reactiver(membre: Membre): void {
    const action = changerEtatMembre(this.serveur, this.g, membre, true);
    this.demander(
      texteReactivation(membre, this.g.fonctions().tontine),
      action,
      `${nomComplet(membre)} réactivé`,
    );
  }

  protected supprimer(membre: Membre): void {
    const action = supprimerDefinitivement(this.k, this.g, membre);
    // The sentence is built now, while the member's name is still at hand, and shown only after
    // the deletion succeeds.
    const fait = `Membre « ${nomComplet(membre)} » supprimé — son historique est conservé`;
    this.demander(texteSuppression(membre, this.g.repere(membre.id)), action, fait);
  }

  private demander(
    question: Omit<DemandeConfirmation, 'ok'>,
    action: () => Promise<void>,
    fait: string,
  ): void {
    // If the action fails, the success notice is skipped and the error goes on to whoever called
    // ok.
    const ok = async () => {
      await action();
      this.avis.succes(fait);
    };
    this.confirmation.set({ ...question, ok });
  }
}
