/*
 * L'état de l'espace de gestion : `inject(EspaceGestion)` dans toute page et tout volet de /g.
 *
 *   Qui        uid, role, profil, moi, nomTresorier() ; estAdmin, estGestion, lectureSeuleRole (montrer) ;
 *              lectureSeule et texteLectureSeule (désactiver ce qui écrit)
 *   Le groupe  groupe, groupeId, groupes, ouvrirGroupe() ; typeGroupe, fonctions, estTontine,
 *              parTours, debutAnnee, anCot, moisLibres, modesPaiement, groupeTextes
 *   Ses listes membres, membresTous, cotisations, depenses, evenements, entrees, commissions, envois,
 *              journal (après demanderJournal()) : `undefined` avant la réponse ; `pret`, `erreur`
 *              listes.cotisations… : les mêmes, pour `<w-suivi>` et `calculSur` qui savent leur refus ;
 *              refusées, elles sont vides : commencer par là
 *              parGroupe('collection') : une liste que cette page est seule à suivre
 *              repere(id) : ce qui distingue un membre de ses homonymes, après son nom (`w-repere`)
 *   L'argent   paiementsAValider, wavesSuivis, decidePaiementWave() ; recusParId, recusContestes
 *   Écrire     ecritureNotee() : un lot et sa ligne au journal ; ecrire(), appel() sans elle
 *              ligneJournal(), avisMembre() dans le lot lui-même ; journaliser(), notifierMembre(),
 *              notifierResponsables() après ce qu'ils racontent
 *   Le reste   page, retour, revenir() ; minute ; affiches, afficheGrande
 */
import { Injectable, computed, inject, signal } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import type { Ecoute } from '@commun/donnees/ecoutes';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { TextesMessages } from '@commun/donnees/textes-messages';
import { VisionneuseAffiche } from '@commun/kit/visionneuse-affiche';
import { modesPaiementGroupe } from '@commun/regles/argent/moyens-paiement';
import type {
  ChampsDe,
  Collections,
  Ecriture,
  Exacte,
  ListeDe,
  NomCollection,
} from '@commun/regles/collections';
import type { Champs, DocumentBrut } from '@commun/regles/documents';
import { affichesParEvenement, affichesVisiblesDe } from '@commun/regles/evenements/affiches';
import {
  type HistoriqueVersements,
  donneesHistorique,
} from '@commun/regles/fichiers/pdf-historique';
import { racinesDe } from '@commun/regles/groupe/pages-gestion';
import { appliquerTextesMessages } from '@commun/regles/messages/messages-auto';
import { nbEnvoisNonVus } from '@commun/regles/messages/messages-envoyes';
import { debutAnneeDe } from '@commun/regles/mois/mois';
import { heureParMinute } from '../../partage/horloges';
import { RecusSuivis, type SourceRecus } from '../../partage/recus-suivis';
import { ReglagesGroupe } from '../../partage/reglages-groupe';
import { AvisGroupe } from './avis-groupe';
import { CompteGerant } from './compte-gerant';
import { GroupeOuvert } from './groupe-ouvert';
import { HistoriquePages } from './historique-pages';
import { JournalActivite } from './journal-activite';
import { ListesGroupe } from './listes-groupe';
import { PaiementsAVerifier } from './paiements-a-verifier';

/** La coquille en fournit un, qui vit autant qu'elle ; chaque matière a sa petite classe. */
@Injectable()
export class EspaceGestion implements SourceRecus {
  private readonly k = inject(ClientDonnees);
  /** L'heure, renouvelée à chaque minute. */
  readonly minute = heureParMinute();

  // ——— Qui gère

  private readonly compte = new CompteGerant();
  readonly session = this.compte.session;
  readonly uid = this.compte.uid;
  readonly role = this.compte.role;
  readonly estAdmin = this.compte.estAdmin;
  readonly estGestion = this.compte.estGestion;
  /** Un superviseur lit tout et n'écrit rien. */
  readonly lectureSeuleRole = this.compte.lectureSeuleRole;
  /** Le profil du compte, `null` avant sa réponse. */
  readonly profil = this.compte.profil;
  readonly moi = this.compte.moi;
  readonly officiel = this.compte.officiel;
  readonly clientUid = this.compte.clientUid;
  /** La fiche de la personne elle-même est ouverte, au-dessus de la page. */
  readonly profilOuvert = signal(false);

  // ——— Le groupe ouvert

  private readonly ouvert = new GroupeOuvert(this.compte);
  readonly idGroupeSeul = this.ouvert.idSeul;
  readonly groupes = this.ouvert.groupes;
  readonly choixPerdu = this.ouvert.choixPerdu;
  readonly groupe = this.ouvert.groupe;
  readonly groupeId = this.ouvert.id;
  readonly idDemande = this.ouvert.idDemande;
  readonly groupeFerme = this.ouvert.ferme;

  private readonly reglages = new ReglagesGroupe(this.groupe, this.minute);
  readonly typeGroupe = this.reglages.typeGroupe;
  readonly fonctions = this.reglages.fonctions;
  readonly estTontine = this.reglages.estTontine;
  readonly parTours = this.reglages.parTours;
  readonly debutAnnee = this.reglages.debutAnnee;
  readonly anCot = this.reglages.anCot;
  readonly moisLibres = this.reglages.moisLibres;
  readonly groupeSupprime = this.reglages.groupeSupprime;
  readonly modesPaiement = computed(() => modesPaiementGroupe(this.groupe()));

  readonly textes = inject(TextesMessages).textes;
  /** Le groupe, avec les textes de message de la plateforme. */
  readonly groupeTextes = computed(() => appliquerTextesMessages(this.groupe(), this.textes()));

  readonly horsLigne = this.k.horsLigne;
  /** On lit tout, mais rien ne s'enregistre. */
  readonly lectureSeule = computed(() => this.horsLigne() || this.groupeSupprime());
  readonly texteLectureSeule = computed(() => {
    if (this.horsLigne()) return 'Pas de connexion internet';
    return this.groupeSupprime()
      ? "Suppression du groupe demandée : lecture seule jusqu'à la validation par l'équipe Wonsara"
      : '';
  });

  // ——— Ses listes

  readonly listes = new ListesGroupe(this.ouvert);
  readonly pret = this.listes.pret;
  readonly erreur = this.listes.erreur;
  /** Toutes les fiches du groupe, parties et désactivées comprises. */
  readonly membresTous = this.listes.membresTous.docs;
  /** Les membres actifs, et les administrateurs du groupe. */
  readonly membres = this.listes.membres.docs;
  /** Personne d'autre dans le groupe : il n'y a que soi à relancer. */
  readonly seul = computed(() => dejaLa(this.membres()).every(({ id }) => id === this.uid));
  /**
   * « Mat. 12 », ou son numéro : ce qui distingue ce membre d'un autre du même nom. Vide pour qui n'a pas
   * d'homonyme, et pour un superviseur : dans une tontine tout membre en est un, et n'a pas à le lire.
   */
  readonly repere = (id?: string | null): string =>
    (this.estGestion && id && this.listes.reperes().get(String(id))) || '';
  readonly cotisations = this.listes.cotisations.docs;
  readonly depenses = this.listes.depenses.docs;
  readonly evenements = this.listes.evenements.docs;
  readonly entrees = this.listes.entrees.docs;
  readonly commissions = this.listes.commissions.docs;
  readonly envois = this.listes.envois.docs;
  readonly recus = this.listes.recus.docs;
  readonly client = this.listes.client;
  readonly journalDemande = this.listes.journalDemande;
  readonly journal = computed(() =>
    this.journalDemande() ? this.listes.journal.docs() : undefined,
  );
  readonly envoisNonVus = computed(() => nbEnvoisNonVus(dejaLa(this.envois()), this.uid));

  readonly affiches = computed(() => affichesParEvenement(this.listes.affiches.docs()));
  readonly affichesVisibles = computed(() =>
    affichesVisiblesDe(this.affiches(), this.evenements(), new Date(this.minute())),
  );
  readonly afficheGrande = inject(VisionneuseAffiche);

  // ——— Les paiements à vérifier et les reçus

  readonly paiements = new PaiementsAVerifier(this.compte, this.ouvert, this.minute);
  readonly paiementsWave = this.paiements.aVerifier;
  readonly paiementsAValider = this.paiements.aValider;
  readonly wavesSuivis = this.paiements.suivis;

  private readonly recusSuivis = new RecusSuivis(this.listes.recus, this.uid, this.minute);
  readonly recusParId = this.recusSuivis.parId;
  readonly recusContestes = this.recusSuivis.contestes;
  readonly recusAConfirmer = this.recusSuivis.aConfirmer;

  // ——— Les pages

  readonly racines = computed(() => racinesDe(this.estTontine()));
  private readonly pages = new HistoriquePages(this.racines);
  readonly page = this.pages.page;
  readonly histo = this.pages.histo;
  readonly retour = this.pages.retour;

  private readonly activite = new JournalActivite(this.compte, this.groupeId);
  private readonly avis = new AvisGroupe(this.compte, this.groupe, this.membres);

  nomTresorier(): string {
    return this.compte.nomTresorier();
  }

  /** Un autre administrateur du compte, dont on peut changer l'accès. */
  adminGerable(id: string): boolean {
    if (!this.officiel() || id === this.uid) return false;
    return !!this.listes.admins.docs()?.some((admin) => admin.id === id && !admin.proprietaire);
  }

  /** Passe à un autre groupe de la liste, et le retient sur l'appareil. */
  ouvrirGroupe(id: string): void {
    this.ouvert.ouvrir(id);
  }

  quitterGroupe(id: string | null): void {
    this.ouvert.quitter(id);
  }

  /** Premier mois de l'exercice d'un groupe du compte. */
  debutAnneeDu(groupeId: string): number {
    const groupe = this.groupes()?.find(({ id }) => id === groupeId);
    return groupe ? debutAnneeDe(groupe) : this.debutAnnee();
  }

  /** Suit une collection du groupe ouvert, et change avec lui. */
  parGroupe<C extends NomCollection>(collection: C): Ecoute<Collections[C]> {
    return this.ouvert.suivre(collection);
  }

  demanderJournal(): void {
    this.journalDemande.set(true);
  }

  revenir(): void {
    this.pages.revenir();
  }

  /** Ses propres versements, par année ; `null` tant qu'une liste manque, ou qu'elle est refusée. */
  historiqueMoi(): HistoriqueVersements | null {
    const { cotisations, evenements } = this.listes;
    const moi = this.membres()?.find(({ id }) => id === this.uid);
    const [versees, tenus] = [cotisations.docs(), evenements.docs()];
    if (!moi || !versees || !tenus || cotisations.erreur() || evenements.erreur()) return null;
    return donneesHistorique(moi, this.groupe(), versees, tenus);
  }

  noterPaiementDecide: PaiementsAVerifier['noterDecide'] = (id, decision) =>
    this.paiements.noterDecide(id, decision);
  voirPaiementsWave: PaiementsAVerifier['voir'] = (ids) => this.paiements.voir(ids);
  decidePaiementWave: PaiementsAVerifier['decider'] = (...decision) =>
    this.paiements.decider(...decision);
  repondreRecu: RecusSuivis['repondre'] = (id, reponse, motif) =>
    this.recusSuivis.repondre(id, reponse, motif);

  // ——— Le serveur

  appel<T = Champs>(chemin: string, corps?: unknown): Promise<T> {
    return this.k.appel<T>('POST', chemin, corps);
  }

  /** Écrit un lot, entier ou pas du tout. */
  ecrire<Op extends Ecriture>(ops: readonly Exacte<Op>[]): Promise<void> {
    return this.k.ecrire(ops);
  }

  lireDocs<C extends NomCollection>(spec: ListeDe<C>): Promise<DocumentBrut<ChampsDe<C>>[]> {
    return this.k.requete(spec);
  }

  /** Note au journal ce qu'un responsable vient de faire. */
  journaliser: JournalActivite['noter'] = (type, texte, complement) =>
    this.activite.noter(type, texte, complement);
  /** Sa ligne, pour l'écrire avec l'argent qu'elle raconte. */
  ligneJournal: JournalActivite['ligne'] = (type, texte, complement, id) =>
    this.activite.ligne(type, texte, complement, id);
  ecritureNotee: JournalActivite['ecritureNotee'] = (type, texte, complement) =>
    this.activite.ecritureNotee(type, texte, complement);
  notifierMembre: AvisGroupe['aMembre'] = (...avis) => this.avis.aMembre(...avis);
  /** L'avis, pour l'écrire avec ce qu'il annonce. */
  avisMembre: AvisGroupe['pourMembre'] = (...avis) => this.avis.pourMembre(...avis);
  notifierResponsables: AvisGroupe['auxResponsables'] = (...avis) =>
    this.avis.auxResponsables(...avis);
}
