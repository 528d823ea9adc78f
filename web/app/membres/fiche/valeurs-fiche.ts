/*
 * Derives, as read-only signals, what a member's sheet says: identity, contact details, card of
 * the year and requests awaiting an answer. Everything comes from the single socle object given at
 * construction, so a change in its signals reaches these values without any method call. Some
 * computeds feed others: the current profile drives the label, the meta line and the role on the
 * card. While a new member is being entered, the profile and the email come from the draft instead
 * of a stored account.
 */
import { computed } from '@angular/core';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { etiquetteExercice } from '@commun/regles/mois/mois';
import { colonnesExtras } from '@commun/regles/personnes/colonnes-import';
import {
  badgeCommission,
  badgeMembre,
  demandeMontantDe,
  gradeProfil,
  libelleDuProfil,
} from '@commun/regles/personnes/membres';
import { initialesMembre, nomComplet } from '@commun/regles/personnes/noms';
import { paiementCarte } from '@commun/regles/personnes/statuts';
import {
  deviseDe,
  indicatifDe,
  numeroComplet,
  telAffiche,
} from '@commun/regles/personnes/telephone';
import { dateNumerique, lireMoment } from '@commun/regles/mois/dates-fr';
import type { SocleFiche } from './socle-fiche';

/**
 * Gives an empty string when no moment can be read, so the request dates below can be tested as
 * plain truthy text.
 */
const jour = (valeur: unknown): string => {
  const moment = lireMoment(valeur);
  return moment ? dateNumerique(moment) : '';
};

/** Ce que les blocs de la fiche disent du compte montré. */
export class ValeursFiche {
  /**
   * The computed fields below are initialised before the constructor body assigns this one. That
   * works because their callbacks run only when a signal is first read; reading this.s directly in
   * an initialiser would find undefined.
   */
  private readonly s: SocleFiche;

  readonly nom = computed(() => nomComplet(this.s.compte()));
  readonly initiales = computed(() => initialesMembre(this.s.compte()));
  readonly profilActuel = computed(() =>
    this.s.nouveau() ? this.s.brouillon().profil : this.s.qui.profil(),
  );
  readonly libelleProfil = computed(() => libelleDuProfil(this.profilActuel()));
  /**
   * Number 12 with the label "Membre" gives "Matricule 12 · Membre". Without a number,
   * filter(Boolean) drops the first part, so no stray separator is left.
   */
  readonly meta = computed(() => {
    const matricule = this.s.compte()?.matricule;
    return [matricule && `Matricule ${matricule}`, this.libelleProfil()]
      .filter(Boolean)
      .join(' · ');
  });

  /** La monnaie du groupe, sinon celle du pays de son titulaire. */
  readonly devise = computed(() => {
    // The || matters: an empty dialling code, not just a missing one, falls back to that of the
    // member flagged proprietaire.
    const { client } = this.s.e;
    const titulaire = this.s.e.membres()?.find((m) => m.proprietaire);
    return deviseDe(this.s.e.groupe(), client()?.indicatif || indicatifDe(titulaire));
  });
  readonly colonnes = computed(() => colonnesExtras(this.s.e.groupe()?.colonnesMembres));

  // ——— Ses coordonnées

  readonly emailAff = computed(() =>
    this.s.nouveau() ? this.s.brouillon().email : (this.s.compte()?.email ?? ''),
  );
  readonly numWa = computed(() => numeroComplet(this.s.compte()));
  readonly telComplet = computed(() => telAffiche(this.s.compte(), true));

  /** Sur sa propre fiche, celui que sa nomination a écarté, tant qu'il ne l'a pas reconnu. */
  readonly contactEcarte = computed((): 'tel' | 'email' | null => {
    // The account stores the contact itself, not its kind. A value equal to the full number means
    // the phone; anything else is taken as the email.
    const compte = this.s.compte();
    if (!compte?.contactEcarte || !this.s.qui.soi()) return null;
    return compte.contactEcarte === numeroComplet(compte) ? 'tel' : 'email';
  });

  // ——— Sa carte

  readonly an = computed(() => this.s.e.anCot());
  readonly libAn = computed(() => etiquetteExercice(this.an(), this.s.e.debutAnnee()));
  /** Le versement de sa carte de l'année. */
  readonly carte = computed(() => {
    // Without an account the && stops before the payment lookup, and ?? null turns undefined into
    // null, so readers have a single "nothing" to test.
    const compte = this.s.compte();
    const cotisations = dejaLa(this.s.e.cotisations());
    return (compte && paiementCarte(compte, cotisations, this.an(), this.s.e.debutAnnee())) ?? null;
  });
  readonly pastilleCarte = computed(() => badgeMembre(this.s.compte() ?? {}));
  readonly commissionCarte = computed(() =>
    badgeCommission(this.s.compte(), dejaLa(this.s.e.commissions())),
  );
  readonly roleCarte = computed(() => gradeProfil(this.profilActuel()));

  // ——— Ce qui attend une réponse

  /** Un autre montant mensuel, demandé par le membre. */
  readonly demande = computed(() =>
    this.s.qui.adminCompte() || this.s.qui.soiMembre() ? null : demandeMontantDe(this.s.compte()),
  );
  /**
   * Follows demande, so it is also empty where that signal hides the request, even if the account
   * holds one.
   */
  readonly dateDemande = computed(() => jour(this.demande()?.le));
  readonly adhesionAttente = computed(() => jour(this.s.compte()?.adhesionAttente?.le));
  readonly demandeReactivation = computed(() => jour(this.s.compte()?.demandeReactivation?.le));
  /**
   * A pending registration alone decides the wording, so it wins when a reactivation request is
   * present too.
   */
  readonly libelleReactiver = computed(() =>
    this.s.compte()?.adhesionAttente ? 'Accepter l’inscription' : 'Réactiver ce membre',
  );

  constructor(socle: SocleFiche) {
    this.s = socle;
  }
}
