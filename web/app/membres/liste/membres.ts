/*
 * Runs the members page by holding what is open on it: a view of accounts, a member's sheet or a
 * confirmation, each null when closed. Search text and filters live in a separate TriMembres
 * object. URL parameters and the page's handlers all write to these same signals, so a link and a
 * click lead to the same state. Deactivating a member goes through a confirmation request first.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { Confirmation, type DemandeConfirmation } from '@commun/kit/confirmation';
import { Aimant } from '@commun/kit/directives/aimant';
import { Cascade } from '@commun/kit/directives/cascade';
import { OutilsColles } from '@commun/kit/directives/outils-colles';
import { Icone } from '@commun/kit/icone';
import { ecranLarge } from '@commun/kit/largeur-ecran';
import { Recherche } from '@commun/kit/recherche';
import { Suivi } from '@commun/kit/suivi';
import type { Membre } from '@commun/regles/enregistrements';
import { etiquetteExercice } from '@commun/regles/mois/mois';
import { EnteteGestion } from '../../etat/gestion/entete-gestion';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { CodeManquant } from '../../partage/code-manquant';
import { surParametreUrl } from '../../partage/parametre-url';
import { Comptes } from '../comptes/comptes';
import { texteDesactivation } from '../comptes/textes-comptes';
import { changerEtatMembre } from '../fiche/actions-compte';
import { Fiche } from '../fiche/fiche';
import { CarteMembreListe } from './carte-membre-liste';
import { LigneMembre } from './ligne-membre';
import { SuiteListe } from './suite-liste';
import { type EtatCherche, SANS_COMMISSION, TriMembres, type VueComptes } from './tri-membres';

/** La liste des membres : les trouver, voir où ils en sont, encaisser. */
@Component({
  selector: 'w-membres',
  imports: [
    ...[Aimant, CarteMembreListe, Cascade, CodeManquant, Comptes, Confirmation, EnteteGestion],
    ...[Fiche, Icone, LigneMembre, OutilsColles, Recherche, Suivi, SuiteListe],
  ],
  templateUrl: './membres.html',
  styleUrl: './membres.css',
})
export class Membres {
  protected readonly g = inject(EspaceGestion);
  private readonly serveur = inject(FonctionsServeur);

  protected readonly t = new TriMembres();
  /** Des comptes par profil, à la place de la liste. */
  protected readonly vue = signal<VueComptes | null>(null);
  /** La fiche ouverte ; sans `id`, celle d'un nouveau membre. */
  protected readonly fiche = signal<{ id: string | null; cotiser: boolean } | null>(null);
  protected readonly confirmation = signal<DemandeConfirmation | null>(null);

  protected readonly large = ecranLarge();
  protected readonly libAn = computed(() => etiquetteExercice(this.g.anCot(), this.g.debutAnnee()));
  /**
   * ajouter() tests this again before opening a sheet, so the 'nouveau' URL parameter obeys the
   * same rule as any other way in.
   */
  protected readonly peutAjouter = computed(
    () => this.g.estGestion && !this.g.lectureSeuleRole && !this.g.lectureSeule(),
  );
  protected readonly sansCommission = SANS_COMMISSION;

  constructor() {
    surParametreUrl('nouveau', () => this.ajouter());
    // A search coming from the URL also clears the state and commission filters; one left active
    // could hide the person being looked for.
    surParametreUrl('q', (q) => {
      this.t.q.set(q);
      this.t.etat.set('');
      this.t.comm.set('');
    });
    surParametreUrl('vue', (vue) => {
      // The parameter is free text: an unknown view, or a reader who is not an administrator,
      // leaves the current display as it is.
      if (this.g.estAdmin && estVue(vue)) this.vue.set(vue);
    });
  }

  protected ajouter(): void {
    if (this.peutAjouter()) this.fiche.set({ id: null, cotiser: false });
  }

  protected ouvrir(id: string): void {
    this.fiche.set({ id, cotiser: false });
  }

  /**
   * Opens the same sheet as ouvrir, with the payment flag raised. Each call sets a new object, so
   * asking again for the same member still notifies the readers of the signal.
   */
  protected cotiser(id: string): void {
    this.fiche.set({ id, cotiser: true });
  }

  /**
   * The repere goes into the question so that two members of the same name are not confused. The
   * final false asks for the inactive state.
   */
  protected desactiver(membre: Membre): void {
    this.confirmation.set({
      ...texteDesactivation(membre, this.g.repere(membre.id)),
      ok: changerEtatMembre(this.serveur, this.g, membre, false),
    });
  }

  /**
   * The accounts view takes the place of the list, so it is closed first; otherwise the chosen
   * filter would act on a list nobody sees.
   */
  protected choisirEtat(etat: EtatCherche): void {
    this.vue.set(null);
    this.t.etat.set(etat);
  }
}

/**
 * Typed as plain strings so that includes accepts any text from the URL, while satisfies still
 * checks each entry against VueComptes. It does not check that the array is complete: a view added
 * to the type must be added here too, or the URL will ignore it.
 */
const VUES: readonly string[] = [
  'admin',
  'tresorier',
  'superviseur',
  'desactive',
] satisfies VueComptes[];
/**
 * Declared after the class yet usable in its constructor, since the whole module has been
 * evaluated before a page is created.
 */
const estVue = (vue: string): vue is VueComptes => VUES.includes(vue);
