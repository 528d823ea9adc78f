/*
 * Turns the group's members into account rows and sorts them into categories. Data flows one way
 * through computed signals: members become rows, the search keeps some of them, and from these
 * come the counts per category, the active list and the deactivated list. The search text and the
 * open category belong to the caller, which passes them as signals, so a change in either
 * refreshes the lists by itself. An instance must be created in an injection context.
 */
import { type Signal, computed, inject } from '@angular/core';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { lireMontant } from '@commun/regles/argent/montants';
import type { Membre } from '@commun/regles/enregistrements';
import { dateCourteFr } from '@commun/regles/mois/dates-fr';
import { avecRepere } from '@commun/regles/personnes/homonymes';
import { identifiantConnexion } from '@commun/regles/personnes/identite';
import {
  type Profil,
  ROLES_COMMISSION,
  chercheMembres,
  commissionsDuMembre,
  dureeAnciennete,
  nomCommission,
  parMatricule,
  profilNormalise,
} from '@commun/regles/personnes/membres';
import { initialesMembre, nomComplet } from '@commun/regles/personnes/noms';
import { paiementsDuMembre } from '@commun/regles/personnes/statuts';
import { telAffiche } from '@commun/regles/personnes/telephone';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { SIEGES_COMPTES, type SiegeComptes } from './textes-comptes';

export interface LigneCompte {
  id: string;
  m: Membre;
  /** La fiche telle que la recherche la lit : par son identifiant de connexion. */
  cherche: Membre;
  /** Numéro ou adresse par où la personne se connecte. */
  connexion: string;
  nom: string;
  /** Ce qui la distingue d'une autre du même nom, et son nom tel qu'un bouton le dit alors. */
  repere: string;
  /**
   * The name together with what tells it apart, for labels read out of their row.
   */
  qui: string;
  ini: string;
  matricule: string;
  profil: Profil;
  /**
   * True for an administrator whatever the record says; for others, false only when the record
   * holds an explicit false.
   */
  actif: boolean;
  /** Un administrateur que la personne connectée ne gère pas. */
  protege: boolean;
}

export interface LigneCompteDesactive extends LigneCompte {
  tel: string;
  anc: string;
  comms: string;
  /** Cotisations de toutes les années. */
  nb: number;
  /**
   * Sum of the amounts of the payments counted in nb, 0 without any.
   */
  total: number;
  /** JJ/MM/AAAA, ou « — ». */
  le: string;
}

/** Les comptes du groupe, par catégorie, tels que la recherche les retient. */
export class ListeComptes {
  private readonly g = inject(EspaceGestion);
  private readonly q: Signal<string>;
  private readonly ouvert: Signal<SiegeComptes>;

  /**
   * Administrators come from one list and everyone else from the other, with admins filtered out
   * of the second, so nobody shows up twice. Deleted records are dropped from the second list.
   */
  readonly comptes = computed((): LigneCompte[] => {
    const admins = dejaLa(this.g.membres()).filter(({ profil }) => profil === 'admin');
    const fiches = dejaLa(this.g.membresTous()).filter((m) => !m.supprime && m.profil !== 'admin');
    return parMatricule([...admins, ...fiches]).map((m) => this.ligne(m));
  });
  /**
   * The test is built once per search text, then applied to the searchable copy of the record and
   * not to the stored one.
   */
  private readonly cherches = computed(() => {
    const convient = chercheMembres(this.q());
    return this.comptes().filter(({ cherche }) => convient(cherche));
  });
  /**
   * Counted after the search, so the cards show where the matches are: one active treasurer found
   * gives 1 under tresorier and 0 elsewhere.
   */
  readonly sieges = computed(() =>
    SIEGES_COMPTES.map((siege) => ({
      ...siege,
      nb: this.cherches().filter((c) => siegeDe(c) === siege.cle).length,
    })),
  );
  /**
   * Empty while the deactivated category is open, since no profile bears that name.
   */
  readonly actifs = computed(() =>
    this.cherches().filter((c) => c.actif && c.profil === this.ouvert()),
  );
  /**
   * Latest first, by comparing the dates as text: '2024-05-01' comes before '2024-03-10', and a
   * missing date, read as '', goes last. Sorting in place is harmless here because filter has just
   * made a new array.
   */
  readonly desactives = computed(() => {
    const depuis = ({ m }: LigneCompte) => texte(m.desactiveLe);
    return this.cherches()
      .filter(({ actif }) => !actif)
      .sort((a, b) => (depuis(a) < depuis(b) ? 1 : depuis(a) > depuis(b) ? -1 : 0))
      .map((compte) => this.ligneDesactivee(compte));
  });

  constructor(q: Signal<string>, ouvert: Signal<SiegeComptes>) {
    this.q = q;
    this.ouvert = ouvert;
  }

  private ligne(m: Membre): LigneCompte {
    // The rest of the row relies on this normalised profile, not on the raw field, which may be
    // absent.
    const profil = profilNormalise(m);
    const admin = profil === 'admin';
    const [nom, repere] = [nomComplet(m), this.g.repere(m.id)];
    return {
      id: String(m.id),
      m,
      cherche: { ...m, identifiant: identifiantConnexion(m) },
      connexion: telAffiche(m) || m.email || '',
      nom,
      repere,
      qui: avecRepere(nom, repere),
      ini: initialesMembre(m),
      matricule: String(m.matricule ?? ''),
      profil,
      actif: admin || m.actif !== false,
      protege: admin && !this.g.adminGerable(String(m.id)),
    };
  }

  /**
   * Payments and commissions are gone through only for these rows, not for the whole group. A
   * commission whose name cannot be found is left out of the text instead of leaving a gap between
   * commas.
   */
  private ligneDesactivee(compte: LigneCompte): LigneCompteDesactive {
    const { m } = compte;
    const versements = paiementsDuMembre(dejaLa(this.g.cotisations()), m.id);
    return {
      ...compte,
      tel: telAffiche(m),
      anc: dureeAnciennete(m.anciennete, new Date(this.g.minute()).getFullYear(), m.inactifJours),
      comms: commissionsDuMembre(m)
        .flatMap(({ commissionId, role }) => {
          const nom = this.g.commissions()?.find(({ id }) => id === commissionId)?.nom;
          return nom ? [`${nomCommission(nom)} (${ROLES_COMMISSION[role]})`] : [];
        })
        .join(', '),
      nb: versements.length,
      total: versements.reduce((somme, { montant }) => somme + lireMontant(montant), 0),
      le: dateCourteFr(texte(m.desactiveLe)) || '—',
    };
  }
}

/**
 * Being deactivated wins over the profile: a treasurer with actif false is filed under desactive,
 * so an account falls into one category only.
 */
const siegeDe = ({ actif, profil }: LigneCompte): SiegeComptes => (actif ? profil : 'desactive');
/**
 * Record fields may hold something other than text; anything else becomes '', which sorts and
 * formats without failing.
 */
const texte = (valeur: unknown): string => (typeof valeur === 'string' ? valeur : '');
