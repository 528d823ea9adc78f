/*
 * La fiche d'un membre ouverte, ou celle d'un nouveau : `inject(FicheMembre)` dans chaque bloc du
 * panneau `w-fiche`, qui en fournit une par ouverture. Chaque matière a sa petite classe, à côté :
 *
 *   Qui         compteId, compte (`undefined` : pas encore là, `null` : n'existe plus), nouveau, soi…
 *   Ses droits  modifiable, telModifiable, emailModifiable, profilModifiable…      compte-montre.ts
 *   Le dire     nom, initiales, meta, telComplet, carte, demande…                  valeurs-fiche.ts
 *   Les champs  val, saisie, changer, changerEmail…                                saisies-fiche.ts
 *   Écrire      enregistrer ; etat : « ✓ … » ou « ⚠ … »                            sauvegardes.ts
 *
 * Une partie nouvelle reçoit le `SocleFiche`, jamais cette façade.
 */
import { Injectable, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { Verrou } from '../../verrou/verrou';
import { AccordWhatsapp } from './accord-whatsapp';
import { cibleDe } from './actions-compte';
import { CarteVisiteFiche } from './carte-visite-fiche';
import { CoordonneesAttente } from './coordonnees-attente';
import { CreationMembre } from './creation-membre';
import { DemandeMontant } from './demande-montant';
import { GestesCompte } from './gestes-compte';
import { LiensFiche } from './liens-fiche';
import { MdpFiche } from './mdp-fiche';
import { RepriseNumero } from './reprise-numero';
import { SaisiesFiche } from './saisies-fiche';
import { SituationFiche } from './situation-fiche';
import { SocleFiche } from './socle-fiche';
import { TelephoneFiche } from './telephone-fiche';
import { ValeursFiche } from './valeurs-fiche';

/**
 * Looks up the type of one public member of a helper class, so each forwarder below takes its
 * parameter and return types from the helper and follows its signature. An arrow function may name
 * fewer parameters than its type allows: an optional parameter added to a helper still compiles
 * here, yet is not passed on until the forwarder names it.
 */
type Methode<C, M extends keyof C> = C[M];

/**
 * Without `providedIn`, an instance exists only where an injector lists this class in its
 * providers, and whatever injects it from there shares that instance. Fields initialise from top
 * to bottom and later helpers receive earlier ones, so the order of the declarations is part of
 * the wiring.
 */
@Injectable()
export class FicheMembre {
  private readonly router = inject(Router);
  private readonly verrou = inject(Verrou);
  /**
   * One base per sheet: the helpers receive this same object, or pieces of it for the amount
   * request, so they work on common state. A second `new SocleFiche()` in this class would split
   * that state in two.
   */
  private readonly socle = new SocleFiche();

  /** L'état de l'espace de gestion. */
  readonly e = this.socle.e;
  /** Ce que le panneau prête à la fiche. */
  readonly cadre = this.socle.cadre;

  // ——— Le compte montré, et ce qu'on peut y faire

  private readonly qui = this.socle.qui;
  /**
   * Each alias copies a reference once, at construction. `compteId()` runs the very function held
   * in `qui.id`, so it stays current as long as the helper never puts another function in that
   * field.
   */
  readonly compteId = this.qui.id;
  readonly nouveau = this.qui.nouveau;
  readonly compte = this.qui.compte;
  readonly gestion = this.qui.gestion;
  readonly adminCompte = this.qui.adminCompte;
  readonly adminGere = this.qui.adminGere;
  readonly soi = this.qui.soi;
  readonly soiMembre = this.qui.soiMembre;
  readonly gereCommeMembre = this.qui.gereCommeMembre;
  readonly estTontine = this.qui.estTontine;
  readonly modifiable = this.qui.modifiable;
  readonly persoModifiable = this.qui.persoModifiable;
  readonly contactsAttendent = this.qui.contactsAttendent;
  readonly telModifiable = this.qui.telModifiable;
  readonly emailModifiable = this.qui.emailModifiable;
  readonly profilModifiable = this.qui.profilModifiable;
  readonly voitAppareils = this.qui.voitAppareils;
  readonly peutCotiser = this.qui.peutCotiser;
  readonly peutTraiter = this.qui.peutTraiter;
  readonly peutChangerEtat = this.qui.peutChangerEtat;
  readonly peutMdpAutre = this.qui.peutMdpAutre;
  readonly carteVisite = this.qui.carteVisite;
  readonly edition = this.qui.edition;
  readonly enEdition = this.qui.enEdition;
  readonly lectureTel = this.qui.lectureTel;

  // ——— Ce que la fiche en dit

  private readonly valeurs = new ValeursFiche(this.socle);
  /**
   * `CreationMembre` receives this same `valeurs` object further down, so creating a member and
   * displaying one rest on a single source.
   */
  readonly nom = this.valeurs.nom;
  readonly initiales = this.valeurs.initiales;
  readonly profilActuel = this.valeurs.profilActuel;
  readonly libelleProfil = this.valeurs.libelleProfil;
  readonly meta = this.valeurs.meta;
  readonly devise = this.valeurs.devise;
  readonly colonnes = this.valeurs.colonnes;
  readonly emailAff = this.valeurs.emailAff;
  readonly contactEcarte = this.valeurs.contactEcarte;
  readonly numWa = this.valeurs.numWa;
  readonly telComplet = this.valeurs.telComplet;
  readonly an = this.valeurs.an;
  readonly libAn = this.valeurs.libAn;
  readonly carte = this.valeurs.carte;
  readonly pastilleCarte = this.valeurs.pastilleCarte;
  readonly commissionCarte = this.valeurs.commissionCarte;
  readonly roleCarte = this.valeurs.roleCarte;
  readonly demande = this.valeurs.demande;
  readonly dateDemande = this.valeurs.dateDemande;
  readonly adhesionAttente = this.valeurs.adhesionAttente;
  readonly demandeReactivation = this.valeurs.demandeReactivation;
  readonly libelleReactiver = this.valeurs.libelleReactiver;

  private readonly bilan = new SituationFiche(this.socle);
  /** `undefined` tant qu'une liste manque. */
  readonly situation = this.bilan.situation;
  /** Celles dont la fiche a besoin en plus du membre. */
  readonly listes = this.bilan.listes;
  readonly assiduite = this.bilan.assiduite;
  readonly nbTontines = this.bilan.nbTontines;

  // ——— Enregistrer

  private readonly sauvegardes = this.socle.sauvegardes;
  /**
   * `sauvegardes` belongs to the base, and `finir()` calls that same object. What is shown as the
   * saving state and what closing the sheet waits for therefore come from one place.
   */
  readonly etat = this.sauvegardes.etat;
  readonly enregistre = this.sauvegardes.enregistre;
  readonly confirmation = this.socle.confirmation;
  readonly brouillon = this.socle.brouillon;
  /**
   * An arrow field keeps `this` bound even when a block passes `f.enregistrer` on as a callback.
   * The call goes through the base, not straight to `sauvegardes`, so whatever the base does
   * around a save still happens.
   */
  enregistrer: Methode<SocleFiche, 'enregistrer'> = (data, collection) =>
    this.socle.enregistrer(data, collection);
  noter: Methode<SocleFiche, 'noter'> = (change) => this.socle.noter(change);

  // ——— Les champs

  private readonly attente = new CoordonneesAttente(this.socle);
  /**
   * `attente` is also handed to `reprise`, `saisies` and `telephone`. It must be created before
   * them and stay a single instance, or a pending change of email or number known to one would be
   * unknown to the others.
   */
  readonly attenteEmail = this.attente.attenteEmail;
  readonly attenteTel = this.attente.attenteTel;
  readonly texteAttenteEmail = this.attente.texteAttenteEmail;
  readonly texteAttenteTel = this.attente.texteAttenteTel;
  readonly envoiCoord = this.attente.envoiCoord;
  demanderAnnulation: Methode<CoordonneesAttente, 'demanderAnnulation'> = (changement) =>
    this.attente.demanderAnnulation(changement);
  /** « L'ancien numéro n'est pas à lui » : `f.reprise.possible()`. */
  readonly reprise = new RepriseNumero(this.socle, this.attente);

  private readonly saisies = new SaisiesFiche(this.socle, this.attente);
  readonly erreurAnc = this.saisies.erreurAnc;
  readonly erreurEmail = this.saisies.erreurEmail;
  readonly fichesConnues = this.saisies.fichesConnues;
  readonly matSuivant = this.saisies.matSuivant;
  val: Methode<SaisiesFiche, 'val'> = (champ) => this.saisies.val(champ);
  valChamp: Methode<SaisiesFiche, 'valChamp'> = (colonne) => this.saisies.valChamp(colonne);
  saisie: Methode<SaisiesFiche, 'saisie'> = (champ, ev) => this.saisies.saisie(champ, ev);
  changer: Methode<SaisiesFiche, 'changer'> = (champ, ev) => this.saisies.changer(champ, ev);
  changerChamp: Methode<SaisiesFiche, 'changerChamp'> = (colonne, ev) =>
    this.saisies.changerChamp(colonne, ev);
  saisieEmail: Methode<SaisiesFiche, 'saisieEmail'> = (ev) => this.saisies.saisieEmail(ev);
  changerEmail: Methode<SaisiesFiche, 'changerEmail'> = (ev) => this.saisies.changerEmail(ev);

  private readonly telephone = new TelephoneFiche(this.socle, this.attente);
  readonly telAff = this.telephone.telAff;
  readonly indActuel = this.telephone.indActuel;
  readonly parents = this.telephone.parents;
  saisieTel: Methode<TelephoneFiche, 'saisieTel'> = (ev) => this.telephone.saisieTel(ev);
  /**
   * Takes the input element, not an event: `FicheTel` calls this when focus leaves the whole
   * block, and the element losing focus may then be the country picker, not the number field.
   */
  changerTel: Methode<TelephoneFiche, 'changerTel'> = (champ) => this.telephone.changerTel(champ);
  choisirInd: Methode<TelephoneFiche, 'choisirInd'> = (ind, champ) =>
    this.telephone.choisirInd(ind, champ);
  importerTel: Methode<TelephoneFiche, 'importerTel'> = (numero, champ) =>
    this.telephone.importerTel(numero, champ);

  /**
   * `parents` is the alias taken from `telephone` just above, so this line has to stay below it:
   * before that assignment the field holds no value to pass.
   */
  private readonly liens = new LiensFiche(this.socle, this.parents);
  readonly commissionsGroupe = this.liens.commissionsGroupe;
  readonly commissionsTexte = this.liens.commissionsTexte;
  readonly rechLie = this.liens.rechLie;
  readonly lies = this.liens.lies;
  readonly liesTexte = this.liens.liesTexte;
  readonly liesSaisis = this.liens.liesSaisis;
  readonly parent = this.liens.parent;
  readonly suggestionsLies = this.liens.suggestionsLies;
  readonly resteLies = this.liens.resteLies;
  roleDans: Methode<LiensFiche, 'roleDans'> = (id) => this.liens.roleDans(id);
  basculerCommission: Methode<LiensFiche, 'basculerCommission'> = (id, dedans) =>
    this.liens.basculerCommission(id, dedans);
  ajouterCommission: Methode<LiensFiche, 'ajouterCommission'> = (id, role) =>
    this.liens.ajouterCommission(id, role);
  roleCommission: Methode<LiensFiche, 'roleCommission'> = (id, role) =>
    this.liens.roleCommission(id, role);
  lier: Methode<LiensFiche, 'lier'> = (id) => this.liens.lier(id);
  retirerLie: Methode<LiensFiche, 'retirerLie'> = (id) => this.liens.retirerLie(id);

  // ——— Sa propre demande d'un autre montant

  private readonly montant = new DemandeMontant({
    compte: this.socle.compte,
    soiMembre: this.socle.qui.soiMembre,
    persoModifiable: this.socle.qui.persoModifiable,
    // `DemandeMontant` gets three readers and this writer in place of the whole base. The arrow
    // calls `ecrire` on `e` itself; passing `this.socle.e.ecrire` bare would lose its receiver.
    ecrire: (ops) => this.socle.e.ecrire(ops),
  });
  readonly montantSaisi = this.montant.montantSaisi;
  readonly montantDemande = this.montant.montantDemande;
  readonly demandeSoi = this.montant.demandeSoi;
  readonly actionDemande = this.montant.actionDemande;
  readonly avisDemande = this.montant.avisDemande;
  readonly envoiDemande = this.montant.envoiDemande;
  /**
   * No `Methode` type is needed here: without parameters there is nothing to type, and the return
   * type is inferred from the helper.
   */
  demanderMontant = () => this.montant.demanderMontant();
  annulerDemande = () => this.montant.annulerDemande();

  // ——— Son accès

  private readonly mdp = new MdpFiche(this.socle);
  readonly mdpOuvert = this.mdp.mdpOuvert;
  /**
   * Exposed under another name than in the helper: templates read `mdpDepart`, while `MdpFiche`
   * calls it `mdpGroupe`. A search for one name alone misses half of the uses.
   */
  readonly mdpDepart = this.mdp.mdpGroupe;
  readonly demandeMdp = this.mdp.demandeMdp;
  readonly texteDemandeMdp = this.mdp.texteDemandeMdp;
  readonly libelleMdp = this.mdp.libelleMdp;

  /** L'accord du membre pour WhatsApp et les envois de son accès : `f.whatsapp.waPret()`. */
  readonly whatsapp = new AccordWhatsapp(this.socle, this.mdp);

  private readonly gestes = new GestesCompte(this.socle);
  changerProfilFiche: Methode<GestesCompte, 'changerProfilFiche'> = (ev) =>
    this.gestes.changerProfilFiche(ev);
  changerEtatCompte: Methode<GestesCompte, 'changerEtatCompte'> = (reactiver) =>
    this.gestes.changerEtatCompte(reactiver);
  traiter: Methode<GestesCompte, 'traiter'> = (valider) => this.gestes.traiter(valider);

  // ——— Un nouveau membre

  private readonly creation = new CreationMembre(this.socle, {
    valeurs: this.valeurs,
    saisies: this.saisies,
    telephone: this.telephone,
    mdp: this.mdp,
    whatsapp: this.whatsapp,
  });
  /**
   * Creation works with the same `saisies`, `telephone`, `mdp` and `whatsapp` instances as the
   * fields on screen. Fresh ones would not hold what has been typed in this sheet.
   */
  readonly enCours = this.creation.enCours;
  readonly erreur = this.creation.erreur;
  /**
   * Held by the base and not by `creation`, so the helpers that receive the base can reach it too,
   * including those built before `creation`.
   */
  readonly cree = this.socle.cree;
  creer = () => this.creation.creer();
  nouvelleSaisie = () => this.creation.nouvelleSaisie();

  // ——— La carte en grand

  private readonly visite = new CarteVisiteFiche(this.socle);
  readonly cartePleine = this.visite.cartePleine;
  readonly qrCarte = this.visite.qrCarte;
  ouvrirCarte = () => this.visite.ouvrirCarte();

  // ——— Le panneau

  readonly montree = this.socle.montree;

  /**
   * `cadre()` is read at each call, so the panel's current functions are used. Without `champ`,
   * `undefined` is passed on and the panel decides what to open.
   */
  editer(champ?: string): void {
    this.cadre().editer(champ);
  }

  /** Tout est enregistré, après avoir refait ce qui avait échoué. */
  finir(): Promise<boolean> {
    // The promise is returned as it is: the caller gets the boolean, and a rejection reaches it
    // too.
    return this.sauvegardes.finir();
  }

  /**
   * Does nothing while there is no account id, which covers an empty one. Otherwise the panel's
   * own `surCotiser` takes precedence, and the contributions page is the fallback.
   */
  cotiser(): void {
    const id = this.compteId();
    if (!id) return;
    // Taken out of its object, `surCotiser` is called without the panel as `this`; whoever
    // supplies it must give a function that does not rely on its receiver.
    const { surCotiser } = this.cadre();
    if (surCotiser) surCotiser(id);
    else this.surCotiserDefaut(id);
  }

  /**
   * Closes the sheet first, then navigates without waiting for the result. For a member whose id
   * is `m12`, the address becomes `/g/cotisations?membre=m12`; the leading slash makes the route
   * absolute, whatever page the sheet was opened on.
   */
  surCotiserDefaut(membre: string): void {
    this.cadre().fermer();
    void this.router.navigate(['/g/cotisations'], { queryParams: { membre } });
  }

  /** De quoi noter un appareil de ce compte, même si la fiche se ferme avant qu'il soit déconnecté. */
  readonly appareilDeconnecte = computed(() => {
    // Gives `undefined` while the account is loading, when it no longer exists, or when it is the
    // user's own; callers must test for a function before using it.
    const compte = this.compte();
    if (!compte || this.soi()) return undefined;
    // Name and target are read now and kept by the returned function. Take that function before
    // starting the disconnection: once held, it no longer depends on the sheet, whereas asking
    // again after closing could give `undefined`. Calling it with `Tablette` journals « Appareil «
    // Tablette » de … déconnecté » with the captured name.
    const [nom, cible] = [this.nom(), cibleDe(compte)];
    return (appareil: string) =>
      this.e.journaliser('modification', `Appareil « ${appareil} » de ${nom} déconnecté`, cible);
  });

  /** Referme la fiche et quitte le compte. */
  async quitter(): Promise<void> {
    // Closing comes before the wait, so the sheet does not stay open while `verrou.quitter()`
    // runs. If that call fails, the sheet is already closed and the rejection goes to the caller.
    this.cadre().fermer();
    await this.verrou.quitter();
  }
}
