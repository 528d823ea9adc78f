/*
 * Builds what a member's page shows about his tontines. The clicked or linked id and his own list
 * together give the selected tontine `t`; his turn, the current month, the order of turns and the
 * past cycles are all computed from it, so changing `choisi` refreshes them together. The
 * constructor starts the subscription to the group's tontines, applies the URL parameters and
 * keeps the selected tab in view. Today's date comes from the signals of `EspaceMembre`, which
 * lets the page follow a change of day.
 */
import {
  Component,
  ElementRef,
  afterRenderEffect,
  computed,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { RouterLink } from '@angular/router';
import { dejaLa, estConnue } from '@commun/donnees/listes-suivies';
import { TontinesGroupe } from '@commun/donnees/tontines';
import { Cascade } from '@commun/kit/directives/cascade';
import { Choix } from '@commun/kit/directives/choix';
import { Fleches } from '@commun/kit/directives/fleches';
import { Icone } from '@commun/kit/icone';
import { Suivi } from '@commun/kit/suivi';
import { Volet } from '@commun/kit/volet';
import { sommeMontants } from '@commun/regles/argent/ecritures';
import { formatNombre, lireMontant } from '@commun/regles/argent/montants';
import { moyensEnLigne } from '@commun/regles/argent/moyens-paiement';
import { tontinePayee } from '@commun/regles/argent/objet-paye';
import { nomComplet } from '@commun/regles/personnes/noms';
import type { TourTontine } from '@commun/regles/tontine/enregistrements';
import {
  nomTontine,
  tontinesActives,
  tontinesDuMembre,
  tontinesParEtat,
} from '@commun/regles/tontine/liste';
import { moisEnClair, moisTontineDe, texteTegui } from '@commun/regles/tontine/mois-tontine';
import {
  COULEURS_ETAT_TOUR,
  jourDuGeste,
  moisSeul,
  partsTropTard,
} from '@commun/regles/tontine/phrases';
import {
  LIBELLES_TOUR,
  cagnottesRecues,
  estRemis,
  etatTour,
  nomBeneficiaire,
  participantsSansTour,
  texteMonTour,
  tourCourant,
  tourDuMembre,
  toursRemis,
} from '@commun/regles/tontine/tours';
import {
  cagnotteAttendue,
  cotisationsDuMoisTontine,
  doitSaPart,
  partDuMembre,
  tontineDuGroupe,
  versementsDuMois,
} from '@commun/regles/tontine/versements';
import { doitVoter } from '@commun/regles/tontine/votes';
import { surParametreUrl } from '../../partage/parametre-url';
import { TontineCotiser } from '../../tontine/cotiser/tontine-cotiser';
import { TontineRecu } from '../../tontine/recu/tontine-recu';
import { VoteTontine } from '../../tontine/vote/vote-tontine';
import { EnteteMembre } from '../../etat/membre/entete-membre';
import { EspaceMembre } from '../../etat/membre/espace-membre';
import { PaiementsSuivis } from '../../paiements/en-cours/paiements-suivis';
import { MesPaiementsEnCours } from '../paiements/mes-paiements-en-cours';

/** Ce qui tarde n'est pas la faute du membre. */
const COULEURS = { ...COULEURS_ETAT_TOUR, 'en-retard': 'orange' };

/** Les tontines d'un membre : son tour, ce qu'il verse ce mois-ci, l'ordre des tours. */
@Component({
  selector: 'w-tontine-membre',
  imports: [
    ...[Cascade, Choix, EnteteMembre, Fleches, Icone, RouterLink, Suivi],
    ...[MesPaiementsEnCours, TontineCotiser, TontineRecu, Volet, VoteTontine],
  ],
  templateUrl: './tontine-membre.html',
  styleUrl: './tontine-membre.css',
})
export class TontineMembre {
  protected readonly e = inject(EspaceMembre);
  protected readonly store = inject(TontinesGroupe);

  /**
   * Holds only the id that was asked for, not the tontine. An id set by a link before the list
   * arrives is therefore matched later by `t`, without setting it again.
   */
  private readonly choisi = signal<string | null>(null);
  protected readonly cotiser = signal(false);
  /** Ceux que la feuille propose d'elle-même. */
  protected readonly moisDemandes = signal<readonly string[]>([]);

  private readonly maintenant = computed(() => new Date(this.e.aujourdhui()));

  /**
   * Active tontines come before finished ones because `t` falls back to the first entry: with no
   * choice made, a running tontine is preferred to a finished one.
   */
  protected readonly mesTontines = computed(() => {
    const siennes = tontinesDuMembre(this.store.tontines(), this.e.uid);
    const maintenant = this.maintenant();
    return [
      ...tontinesActives(siennes, maintenant),
      ...tontinesParEtat(siennes, 'terminee', maintenant),
    ];
  });
  protected readonly mesVotes = computed(() => {
    // Read as a signal so that the votes are judged again as time passes, even when no tontine has
    // changed.
    const minute = this.e.minute();
    return dejaLa(this.store.tontines()).filter((t) => doitVoter(t, this.e.uid, minute));
  });
  /**
   * An id that is not among his own tontines, or no id at all, gives the first of the list; `null`
   * means the list is empty, and the computeds below each handle that case.
   */
  protected readonly t = computed(
    () => this.mesTontines().find((t) => t.id === this.choisi()) ?? this.mesTontines()[0] ?? null,
  );

  private readonly suivis = inject(PaiementsSuivis);
  /** Tant qu'un paiement attend sa preuve, l'or est à lui. */
  protected readonly enCours = computed(() =>
    this.suivis.enAttente().some((p) => {
      // A waiting payment counts only if it leads to a tontine and that tontine is the selected
      // one; a payment for another of his tontines changes nothing here.
      const payee = tontinePayee(p, this.store.tontines());
      return !!payee && payee.id === this.t()?.id;
    }),
  );
  protected readonly moyens = computed(() => moyensEnLigne(this.e.groupe()));
  protected readonly monNom = computed(() => {
    const membre = this.e.membre();
    return membre ? nomComplet(membre) : 'Moi';
  });

  /** Son tour. */
  protected readonly mien = computed(() => {
    const t = this.t();
    if (!t) return null;
    // He may have no turn yet: `tuile` and `etat` are then `null`, while `phrase` and `detail` are
    // still filled in.
    const tour = tourDuMembre(t, this.e.uid);
    return {
      phrase: texteMonTour(t, this.e.uid, this.maintenant()),
      tuile: tour && tuile(tour.mois),
      etat: tour && (estRemis(tour) ? 'Reçu' : LIBELLES_TOUR[etatTour(tour, this.maintenant())]),
      detail: this.detail(tour),
    };
  });

  /** Le tour du mois, et ce qu'il y verse. */
  protected readonly courant = computed(() => {
    const t = this.t();
    // `null` covers two cases, no tontine selected and no current turn in the selected one.
    const tour = t && tourCourant(t, this.maintenant());
    if (!tour) return null;
    const { uid } = this.e;
    // The pot shows the amount really handed over once the turn is settled, and the expected one
    // before that. `verse` has two sources: the member's own contributions when `tontineDuGroupe`
    // holds, otherwise the payments recorded in the tontine, filtered on his uid. Only the first
    // can be `undefined`, which must not be displayed as 0.
    return {
      titre: `Ce mois-ci · ${moisEnClair(tour.mois)}`,
      benef: (tour.membreId === uid ? 'Vous' : nomBeneficiaire(t, tour)) || 'À désigner',
      tegui: texteTegui(t, tour.mois).replace('Tegui ', ''),
      cagnotte: estRemis(tour)
        ? `${fcfa(tour.remis?.montant)} remis`
        : `${fcfa(cagnotteAttendue(t, tour.mois))} prévus`,
      maPart: doitSaPart(t, uid, tour.mois) ? partDuMembre(t, uid) : 0,
      ancienne: tontineDuGroupe(t),
      verse: tontineDuGroupe(t)
        ? this.mesCotisations(tour.mois)
        : sommeMontants(versementsDuMois(t, tour.mois).filter((v) => v.membreId === uid)),
    };
  });

  protected readonly tropTard = computed(() => {
    const t = this.t();
    return t ? partsTropTard(t, this.e.uid) : [];
  });

  protected readonly prog = computed(() => {
    const t = this.t();
    return t ? toursRemis(t) : { remis: 0, total: 0 };
  });
  protected readonly tours = computed(() => {
    const t = this.t();
    if (!t) return [];
    // Months are compared as text, so `ceMois` must keep the same format as `tour.mois`.
    const ceMois = moisTontineDe(this.maintenant());
    return t.tours.map((tour) => {
      // One state gives both label and colour, so the two cannot disagree; `COULEURS` needs an
      // entry for it just as `LIBELLES_TOUR` does.
      const etat = etatTour(tour, this.maintenant());
      const moi = tour.membreId === this.e.uid;
      return {
        mois: tour.mois,
        tuile: tuile(tour.mois),
        quand: moisEnClair(tour.mois),
        moi,
        actuel: tour.mois === ceMois,
        designe: !!tour.membreId,
        nom:
          (moi ? 'Vous' : nomBeneficiaire(t, tour)) ||
          (t.mode === 'tirage' ? 'Pas encore tiré' : 'À désigner'),
        lib: LIBELLES_TOUR[etat],
        couleur: COULEURS[etat],
      };
    });
  });

  /** Les cycles d'avant, et ce qu'il y a reçu. */
  protected readonly passes = computed(() => {
    const t = this.t();
    // Without a past cycle the result is `null`, not a sentence announcing 0 cycles.
    if (!t?.historique.length) return null;
    const n = t.historique.length;
    // Each stored total goes through `lireMontant` before the addition, so that numbers are
    // summed. Two cycles of 100000 and 150000 give a plural "2 cycles" and a total of 250000.
    const total = t.historique.reduce((somme, cycle) => somme + lireMontant(cycle.total), 0);
    return {
      resume: `${n} cycle${n > 1 ? 's' : ''} avant celui-ci, ${fcfa(total)} remis.`,
      recues: cagnottesRecues(t, this.e.uid).map(({ cycle, mois, montant }) => ({
        quand: `Cycle ${cycle} · ${moisEnClair(mois)}`,
        montant: fcfa(montant),
      })),
    };
  });

  /**
   * The template can reach only members of the class, hence these two fields for imported
   * functions.
   */
  protected readonly nombre = formatNombre;
  protected readonly nomTontine = nomTontine;

  private readonly onglets = viewChild<ElementRef<HTMLElement>>('onglets');
  /**
   * Reduces the tontine to its id: new data for the same tontine gives an equal value, so it does
   * not make the effect below scroll the tabs again.
   */
  private readonly ouverte = computed(() => this.t()?.id);

  constructor() {
    // Choisie par un lien, la sienne peut être au bout d'une rangée qui ne tient pas sur un téléphone.
    afterRenderEffect(() => {
      if (!this.ouverte()) return;
      // Queried after rendering, once `aria-selected` is on the new tab; earlier, the previous tab
      // would still be found. `block: 'nearest'` avoids vertical movement when the tab is already
      // visible.
      const onglet = this.onglets()?.nativeElement.querySelector('[aria-selected=true]');
      onglet?.scrollIntoView({ inline: 'center', block: 'nearest' });
    });
    // The group id is given only while the group has the tontine function; otherwise `null` is
    // given in its place.
    this.store.suivre(() => (this.e.fonctions().tontine ? this.e.groupeId : null));
    surParametreUrl('t', (id, demande) => {
      this.choisi.set(id);
      // The tontine is chosen first, so the sheet opens on the right one. With
      // `cotiser=1&mois=2026-02,2026-03` it receives two months; without `mois`, the default empty
      // list applies.
      if (demande.get('cotiser') === '1') this.ouvrirCotiser(demande.get('mois')?.split(','));
    });
  }

  protected ouvrirCotiser(mois: readonly string[] = []): void {
    // Replaced at each opening, even by an empty list, so that months from an earlier link do not
    // come back when the sheet is opened without any.
    this.moisDemandes.set(mois);
    this.cotiser.set(true);
  }

  protected choisir(id: string): void {
    this.choisi.set(id);
  }

  /** `undefined` tant que ses cotisations ne sont pas là. */
  private mesCotisations(mois: string): number | undefined {
    // Called from `courant`, so the signals read here become its dependencies and the sum follows
    // the list.
    const { siennes } = this.e.listes;
    if (!estConnue(siennes)) return undefined;
    return sommeMontants(cotisationsDuMoisTontine(siennes.docs(), mois, [this.e.uid]));
  }

  /**
   * Tries three cases in order: pot already handed over, turn planned, no turn yet. The first must
   * precede the second, since a settled turn is still a turn and would otherwise be announced as
   * expected.
   */
  private detail(tour: TourTontine | null): string {
    const t = this.t();
    if (!t) return '';
    if (tour?.remis) {
      const { montant, le, mode } = tour.remis;
      // Confirmée sans que personne ne l'ait notée, la remise n'a pas de mode.
      return `${fcfa(montant)} reçus le ${jourDuGeste(le)}${mode ? ` (${mode})` : ''}.`;
    }
    if (tour) {
      const prevue = fcfa(cagnotteAttendue(t, tour.mois));
      return `Cagnotte prévue : ${prevue} · ${texteTegui(t, tour.mois)}.`;
    }
    const restants = participantsSansTour(t).length;
    const quand =
      t.mode === 'tirage'
        ? 'tirage au sort le jour du Tegui, à 12\u00a0h'
        : 'mois fixé par le responsable';
    return `${restants} participant${restants > 1 ? 's' : ''} sans tour pour l'instant · ${quand}.`;
  }
}

/**
 * Accepts `unknown` because some callers pass a field that may be absent, such as
 * `tour.remis?.montant`. The non-breaking space keeps the amount and its currency on one line.
 * Being a `const` declared after the class, it can be called only once the module has loaded, not
 * from a static field.
 */
const fcfa = (montant: unknown) => `${formatNombre(lireMontant(montant))}\u00a0FCFA`;

/** La petite calebasse d'un mois : « Fév », « 26 ». */
const tuile = (mois: string) => ({
  mois: moisSeul(mois),
  an: mois.slice(2, 4),
});
