/*
 * Derives everything the payment screen knows about one member from two sources, the group's data
 * in EspaceGestion and the id signal. m finds the member among tous, and the other values are
 * computed from it and from the contributions in cots, so a new payment or another id updates them
 * without any call. Nothing here writes to the group's data.
 */
import { type Signal, computed } from '@angular/core';
import { dejaLa } from '@commun/donnees/listes-suivies';
import {
  carteDeLAnnee,
  cartePossible,
  cartesDesPersonnes,
  cotisationPossible,
  cotisationsParAnnee,
  cotisationsRetirables,
  membreEtLies,
  moisEnRetardCourant,
  payeurDe,
} from '@commun/regles/argent/cotiser';
import { sommeMontants } from '@commun/regles/argent/ecritures';
import { lireMontant } from '@commun/regles/argent/montants';
import type { Membre } from '@commun/regles/enregistrements';
import { etiquetteExercice } from '@commun/regles/mois/mois';
import { liesDe } from '@commun/regles/personnes/lies';
import { anneeReglee } from '@commun/regles/personnes/membres';
import { personnesDuGroupe } from '@commun/regles/personnes/membres-du-groupe';
import { paiementsDuMembre } from '@commun/regles/personnes/statuts';
import type { EspaceGestion } from '../../etat/gestion/espace-gestion';

/** Le membre dont la fiche est ouverte : ce qu'il a payé, pour qui il paie, ce qu'il peut payer. */
export class Cotisant {
  private readonly g: EspaceGestion;
  private readonly membreId: Signal<string>;

  constructor(g: EspaceGestion, membreId: Signal<string>) {
    this.g = g;
    this.membreId = membreId;
  }

  /**
   * Follows the minute signal instead of calling new Date() alone, which a computed would keep
   * frozen; late months and removable payments thus move on while the page stays open.
   */
  private readonly aujourdhui = computed(() => new Date(this.g.minute()));
  readonly an = computed(() => this.g.anCot());
  readonly debut = computed(() => this.g.debutAnnee());
  /** Toutes les fiches, puis les administrateurs, qui cotisent sans en avoir. */
  readonly tous = computed(() =>
    personnesDuGroupe(dejaLa(this.g.membresTous()), dejaLa(this.g.membres())),
  );
  /**
   * Ids are compared as strings because the signal holds one. The result is undefined when no
   * person has that id, a case the values below must handle.
   */
  readonly m = computed(() => this.tous().find(({ id }) => String(id) === this.membreId()));

  readonly cots = computed(() => dejaLa(this.g.cotisations()));
  readonly siennes = computed(() => paiementsDuMembre(this.cots(), this.membreId()));
  /**
   * The member's own amount is passed along, read through lireMontant even when no member is
   * found.
   */
  readonly histo = computed(() =>
    cotisationsParAnnee(
      this.siennes(),
      this.aujourdhui(),
      this.debut(),
      lireMontant(this.m()?.montant),
    ),
  );
  readonly totalMembre = computed(() => sommeMontants(this.siennes()));
  /**
   * Empty unless the user is an administrator and the space is not read-only, so a reader can test
   * an id without checking rights again.
   */
  readonly retirables = computed((): ReadonlySet<string> =>
    this.g.estAdmin && !this.g.lectureSeule()
      ? cotisationsRetirables(this.siennes(), this.aujourdhui(), this.debut(), this.g.moisLibres())
      : new Set(),
  );

  readonly lies = computed(() => this.pour((m) => liesDe(m, this.tous()), []));
  /** Qui paie pour lui. */
  readonly parent = computed(() => this.pour((m) => payeurDe(m, this.tous()), undefined));
  /** Lui, puis les personnes actives pour qui il paie. */
  readonly pers = computed(() => this.pour((m) => membreEtLies(m, this.tous()), []));
  /** Change quand un versement de la famille arrive : ce qu'il reste à payer change de lui-même. */
  readonly nbVersements = computed(() =>
    this.pers().reduce((nb, { id }) => nb + paiementsDuMembre(this.cots(), String(id)).length, 0),
  );
  /**
   * Falls back to 0 months when there is no member, just as reglee falls back to false.
   */
  readonly retard = computed(() =>
    this.pour((m) => moisEnRetardCourant(m, this.cots(), this.g.groupe(), this.aujourdhui()), 0),
  );
  readonly reglee = computed(() =>
    this.pour((m) => anneeReglee(m, this.tous(), this.cots(), this.an(), this.debut()), false),
  );
  readonly peut = computed(() =>
    cotisationPossible(
      this.m(),
      this.tous(),
      this.cots(),
      this.an(),
      !this.g.lectureSeuleRole,
      this.debut(),
    ),
  );

  readonly prixCM = computed(() => lireMontant(this.g.groupe()?.prixCarte));
  readonly carte = computed(() =>
    carteDeLAnnee(this.cots(), this.membreId(), this.an(), this.debut()),
  );
  /**
   * CartesAPayer builds its unpaid list from this and sets the first entry apart from the linked
   * people, so the order matters.
   */
  readonly personnesCM = computed(() =>
    this.pour((m) => cartesDesPersonnes(m, this.tous(), this.cots(), this.an(), this.debut()), []),
  );
  /**
   * When the group has no membership cards, the && stops there and cartePossible is not evaluated.
   */
  readonly peutCM = computed(
    () =>
      this.g.fonctions().carteMembre &&
      cartePossible(
        this.m(),
        this.tous(),
        this.cots(),
        this.prixCM(),
        this.an(),
        !this.g.lectureSeuleRole,
        this.debut(),
      ),
  );

  /** « 2026 », ou « 2026-2027 » quand l'exercice ne commence pas en janvier. */
  libAn(annee: number): string {
    return etiquetteExercice(annee, this.debut());
  }

  /**
   * Runs the calculation only if the member exists, otherwise gives back sinon. Since m is read
   * inside the calling computed, the fallback gives way to the real value as soon as the member
   * appears in the lists.
   */
  private pour<T>(calcul: (m: Membre) => T, sinon: T): T {
    const m = this.m();
    return m ? calcul(m) : sinon;
  }
}
