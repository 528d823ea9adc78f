/*
 * Turns parsed file lines into member accounts, one by one, and records the cards marked as paid.
 * montrer loads the lines; importer asks for confirmation, captures the group's settings, retries
 * cards owed from an earlier run, then creates the lines still marked 'creer'. Results go back
 * into lignes, whose statuses serve as the resume point, while cartesDues and adresses hold what a
 * second run needs besides. A rate limit, a lost connection or a closed page stops the run; other
 * failures mark their line and let the next one proceed.
 */
import { DestroyRef, inject, signal } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { EcrituresArgent, reessayer } from '@commun/donnees/ecritures-argent';
import { enErreurApi } from '@commun/donnees/erreur-api';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { Dialogues } from '@commun/kit/dialogues';
import { idCotisation } from '@commun/regles/argent/cotiser';
import { formatMontant, lireMontant } from '@commun/regles/argent/montants';
import { MODE_ESPECES } from '@commun/regles/argent/moyens-paiement';
import type { Groupe } from '@commun/regles/enregistrements';
import { rendreMessageAuto } from '@commun/regles/messages/messages-auto';
import { dateEnChiffres } from '@commun/regles/mois/dates-fr';
import { dateJuste } from '@commun/regles/mois/heure-juste';
import { etiquetteExercice, dateIso } from '@commun/regles/mois/mois';
import { adresseInterneAleatoire } from '@commun/regles/personnes/identite';
import type { LigneImport } from '@commun/regles/personnes/import-membres';
import { INDICATIF_DEFAUT } from '@commun/regles/personnes/telephone';
import { pluriel } from '@commun/regles/textes/pluriel';
import { nettoyerSaisie } from '@commun/regles/textes/saisie';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import type { FicheNouvelle } from '../../membres/fiche/brouillon';
import { creerCompteMembre, lireMdpGroupe } from '../../membres/fiche/compte-connexion';

export const nomDeLigne = ({ prenom, nom }: LigneImport): string => `${prenom} ${nom}`.trim();

/** Ce qui arrête un import, et quand le reprendre : chaque ligne suivante échouerait de même. */
interface Arret {
  /**
   * Both texts are spliced into the closing message: raison is a full sentence with its stop,
   * quand completes « Relancez le même fichier … ».
   */
  raison: string;
  quand: string;
}
const LIMITE: Arret = {
  raison: 'le serveur limite le nombre de comptes créés à la suite depuis cette connexion.',
  quand: 'plus tard',
};
const COUPURE: Arret = {
  raison: 'le serveur ne répond plus.',
  quand: 'une fois la connexion revenue',
};

const PAGE_QUITTEE: Arret = { raison: 'la page a été quittée.', quand: 'ici' };

/**
 * Null means the failure concerns this line only. Limits are recognised by status 429 or by part
 * of the code, so 'auth/too-many-requests' matches, while a cut needs the whole code to be
 * 'reseau' or 'unavailable'.
 */
function arretDe(cause: unknown): Arret | null {
  const { code, statut } = enErreurApi(cause);
  if (statut === 429 || /too-many-requests|quota/.test(code)) return LIMITE;
  return /^(reseau|unavailable)$/.test(code) ? COUPURE : null;
}

/** Le groupe et l'année tels qu'au départ : rien de ce qui bouge ensuite ne change l'import. */
interface Depart {
  groupe: Groupe;
  textes: Groupe;
  mdp: string;
  profil: string;
  /** 0 : les cartes ne s'enregistrent pas. */
  prixCarte: number;
  debut: number;
  annee: string;
  tresorier: string;
}

/**
 * Crée les membres d'un fichier, l'un après l'autre. Relancée après un arrêt, elle reprend où elle en
 * était : une ligne garde son adresse interne, et une carte son id, donc rien ne se fait deux fois.
 */
export class CreationMembres {
  private readonly g = inject(EspaceGestion);
  private readonly k = inject(ClientDonnees);
  private readonly argent = inject(EcrituresArgent);
  private readonly dialogues = inject(Dialogues);

  readonly lignes = signal<readonly LigneImport[]>([]);
  readonly enCours = signal(false);
  readonly fini = signal(false);
  readonly progression = signal<{ pct: number; texte: string } | null>(null);
  /** Membres créés dont la carte payée n'est pas encore enregistrée, par numéro de ligne. */
  readonly cartesDues = signal<ReadonlyMap<number, string>>(new Map());

  /** L'adresse interne de chaque personne, gardée quand le même fichier est relu. */
  private readonly adresses = new Map<string, string>();
  private ouvert = true;

  constructor() {
    // Destroying the page does not cancel a running promise, so this only lowers a flag that
    // creerTous reads before each line.
    inject(DestroyRef).onDestroy(() => (this.ouvert = false));
  }

  /**
   * Owed cards are cleared because they are keyed by line numbers of the previous file. The
   * addresses are kept, so that reading the same file again finds them.
   */
  montrer(lignes: readonly LigneImport[]): void {
    this.lignes.set(lignes);
    this.progression.set(null);
    this.fini.set(false);
    this.cartesDues.set(new Map());
  }

  /**
   * 0 when the card function is off or the price is not positive, and 0 turns off both the
   * recording of cards and their mention in the question.
   */
  prixCarte(): number {
    const prix = this.g.fonctions().carteMembre ? lireMontant(this.g.groupe()?.prixCarte) : 0;
    return Math.max(0, prix);
  }

  annee(): string {
    return etiquetteExercice(this.g.anCot(), this.g.debutAnnee());
  }

  async importer(): Promise<void> {
    const groupe = this.g.groupe();
    const aCreer = this.lignes().filter(({ statut }) => statut === 'creer');
    // Owed cards are enough to start a run; with no member to create, no question is asked.
    if (!groupe || this.enCours() || !(aCreer.length || this.cartesDues().size)) return;
    if (aCreer.length && !(await this.confirmer(groupe, aCreer))) return;
    // Pendant la question, un autre import a pu partir, ou un autre groupe s'ouvrir.
    if (this.enCours() || this.g.groupeId() !== groupe.id) return;
    this.enCours.set(true);
    try {
      const depart = await this.preparer(groupe);
      // Owed cards go first, as their members already exist. A stop in there ends only the
      // catch-up: creerTous still runs, and with an empty list it goes straight to the closing
      // message.
      if (depart.prixCarte) await this.rattraperCartes(depart);
      await this.creerTous(depart, aCreer);
    } catch (cause) {
      // Mostly for a failure before the loop, such as reading the password: line failures are
      // handled inside creerTous.
      this.dialogues.dire(enErreurApi(cause).message, true);
    } finally {
      this.enCours.set(false);
    }
  }

  /**
   * Cards are counted only when they have a price. Three marked lines for 2026 add « 3 cartes de
   * membre 2026 enregistrées comme payées ».
   */
  private confirmer(groupe: Groupe, aCreer: readonly LigneImport[]): Promise<boolean> {
    const cartes = this.prixCarte() ? aCreer.filter(({ carte }) => carte).length : 0;
    const s = cartes > 1 ? 's' : '';
    const payees = cartes
      ? ` ; ${cartes} carte${s} de membre ${this.annee()} enregistrée${s} comme payée${s}`
      : '';
    return this.dialogues.demander({
      titre: `Importer ${pluriel(aCreer.length, 'membre')} ?`,
      texte: `Ils seront créés dans « ${groupe.nom ?? ''} », avec le mot de passe par défaut du groupe ; ils se connecteront avec le matricule du groupe et leur numéro de téléphone (ou leur e-mail)${payees}.`,
      bouton: 'Importer',
    });
  }

  private async preparer(groupe: Groupe): Promise<Depart> {
    // All of this is read before the await below, so a group change while the password loads
    // cannot mix two groups' settings.
    const depart = {
      groupe,
      textes: this.g.groupeTextes() ?? groupe,
      prixCarte: this.prixCarte(),
      debut: this.g.debutAnnee(),
      annee: this.annee(),
      tresorier: this.g.nomTresorier(),
      profil: this.g.fonctions().tontine ? 'superviseur' : 'membre',
    };
    return { ...depart, mdp: await lireMdpGroupe(this.k, groupe.id) };
  }

  private async creerTous(depart: Depart, aCreer: readonly LigneImport[]): Promise<void> {
    let crees = 0;
    let arret: Arret | null = null;
    // aCreer is a list fixed at the start: changer replaces rows in lignes, and the loop is not
    // affected.
    for (const [i, ligne] of aCreer.entries()) {
      // Les onglets du téléphone restent sous le doigt. Continué sans se voir, cet import doublerait
      // ceux que la personne relancerait en revenant.
      if (!this.ouvert) {
        arret = PAGE_QUITTEE;
        break;
      }
      // Counts the lines already done: the second of three shows 33. The value 100 is left to
      // conclure.
      const pct = Math.round((i / aCreer.length) * 100);
      const texte = `${i + 1} / ${aCreer.length} — ${nomDeLigne(ligne)}`;
      this.progression.set({ pct, texte });
      try {
        const fiche = this.ficheDe(depart, ligne);
        // The record is built once, outside the retry, so every attempt carries the same internal
        // address. A new address per attempt could open a second account after a lost reply.
        const uid = await reessayer(() => creerCompteMembre(this.k, fiche, depart.mdp));
        crees++;
        // Marked before the card is tried, so a stop on the card cannot send this member through
        // creation again.
        this.changer(ligne, { statut: 'cree' });
        // payerCarte returns its failures instead of throwing them, otherwise the catch below
        // would mark a created member as failed.
        if (ligne.carte && depart.prixCarte) arret = await this.payerCarte(depart, ligne, uid);
      } catch (cause) {
        arret = arretDe(cause);
        // La ligne arrêtée reste à créer : la reprise commence par elle.
        if (!arret) this.changer(ligne, { statut: 'erreur', alertes: [raisonDe(cause)] });
      }
      // Placed after the catch so that it serves both kinds of stop, from the account and from the
      // card.
      if (arret) break;
    }
    this.conclure(depart, crees, arret, aCreer.length);
  }

  private ficheDe({ groupe, profil }: Depart, ligne: LigneImport): FicheNouvelle {
    const { champs, tel = '', indicatif = INDICATIF_DEFAUT } = ligne;
    const [matricule, prenom, nom] = [ligne.mat, ligne.prenom, ligne.nom].map(nettoyerSaisie);
    // Group, line number and cleaned identity together: correcting a name in the file gives a new
    // key, hence a new address. Encoding as JSON keeps the fields apart, so 'Awa' + 'Diop Sy'
    // differs from 'Awa Diop' + 'Sy'.
    const cle = JSON.stringify([groupe.id, ligne.ligne, matricule, prenom, nom]);
    const emailAuth = this.adresses.get(cle) ?? adresseInterneAleatoire();
    // Stored before any call is made, so a line that fails or is interrupted finds the same
    // address on the next run.
    this.adresses.set(cle, emailAuth);
    return {
      groupeId: groupe.id,
      matricule,
      prenom,
      nom,
      identifiant: '',
      photo: null,
      montant: ligne.mensuel,
      anciennete: Number(ligne.anciennete ?? 0),
      tel,
      indicatif,
      profil,
      commissions: [],
      lies: [],
      emailAuth,
      ...(champs && Object.keys(champs).length && { champs }),
    };
  }

  // ——— Les cartes payées

  /** Le membre est créé : sans sa carte, il compte quand même. Rend ce qui arrête l'import. */
  private async payerCarte(depart: Depart, ligne: LigneImport, uid: string): Promise<Arret | null> {
    const { groupe, textes, prixCarte: montant, debut, annee, tresorier } = depart;
    const date = dateIso();
    const fiche = {
      groupeId: groupe.id,
      membreId: uid,
      date,
      montant,
      type: MODE_ESPECES,
      mois: 'Carte de membre',
      nature: 'carte',
      tresorier,
      tresorierId: this.g.uid,
    };
    try {
      // The id is derived from the card itself rather than drawn at random, as in
      // cot_g_m1_2026_carte for group g, member m1 and 2026. A retry therefore targets the same
      // record.
      const id = idCotisation(fiche, dateJuste(), debut);
      const { issue } = await this.argent.creerUnique('cotisations', id, fiche);
      this.noterCarte(ligne, null);
      // Puts back the alerts received. During a catch-up they come without the old failure, so
      // this is what removes the warning from the row.
      this.changer(ligne, { alertes: ligne.alertes });
      // Already on record: the card is settled, but no new message goes to the member.
      if (issue === 'deja') return null;
    } catch (cause) {
      // The member's id is kept with the line number because the row itself does not hold it, and
      // the catch-up needs it.
      this.noterCarte(ligne, uid);
      const raison = texteErreurAppel(cause, 'enregistrement impossible');
      const manque = `carte ${annee} payée, mais pas enregistrée : ${raison}`;
      // The alert must go last: rattraperCartes removes the final entry, counting on it being this
      // one.
      this.changer(ligne, { alertes: [...ligne.alertes, manque] });
      // Null when the failure concerns this card alone: the import goes on and the card stays
      // owed.
      return arretDe(cause);
    }
    const { prenom, nom, mat: matricule } = ligne;
    const membre = { id: uid, prenom, nom, matricule, groupeId: groupe.id };
    const valeurs = { annee, montant: formatMontant(montant), date: dateEnChiffres(date) };
    const texte = rendreMessageAuto('carte', membre, textes, { ...valeurs, tresorier });
    // Not awaited, so notifying one member does not hold up the next line.
    void this.g.notifierMembre(membre, 'carte', texte, groupe);
    return null;
  }

  private async rattraperCartes(depart: Depart): Promise<void> {
    // noterCarte replaces the map instead of editing it, so this loop keeps walking the one it
    // started with.
    for (const [numero, uid] of this.cartesDues()) {
      const ligne = this.lignes().find((autre) => autre.ligne === numero);
      if (!ligne) continue;
      // Drops the previous card alert, so a new failure replaces it rather than adding to it:
      // ['x', 'carte 2026 …'] becomes ['x'].
      const alertes = ligne.alertes.slice(0, -1);
      // Any stop would hit the remaining cards too, so they stay owed for the next run.
      if (await this.payerCarte(depart, { ...ligne, alertes }, uid)) return;
    }
  }

  private noterCarte({ ligne }: LigneImport, uid: string | null): void {
    // Copied because a signal compares references: editing the same map and setting it again would
    // notify nobody.
    const dues = new Map(this.cartesDues());
    if (uid) dues.set(ligne, uid);
    else dues.delete(ligne);
    this.cartesDues.set(dues);
  }

  /**
   * Finds the row by its line number, since each change replaces the row object and the caller may
   * hold an older copy.
   */
  private changer({ ligne }: LigneImport, champs: Partial<LigneImport>): void {
    this.lignes.update((lignes) =>
      lignes.map((autre) => (autre.ligne === ligne ? { ...autre, ...champs } : autre)),
    );
  }

  // ——— La fin

  private conclure({ groupe }: Depart, crees: number, arret: Arret | null, demandes: number): void {
    // Reached after a stop as well as after a full run; an error in preparer skips it.
    this.fini.set(true);
    const dues = this.cartesDues().size;
    const cartes = dues
      ? ` ${pluriel(dues, 'carte payée', 'cartes payées')} à enregistrer encore : relancez ici avant de fermer.`
      : '';
    const s = crees > 1 ? 's' : '';
    const texte = arret
      ? `${crees} créé${s} — import interrompu : ${arret.raison} Relancez le même fichier ${arret.quand} : les membres déjà créés seront ignorés.`
      : demandes
        ? `Terminé : ${crees} membre${s} créé${s}.`
        : 'Terminé.';
    // The reminder about owed cards is joined to either ending, so it remains visible even when
    // the dialogue below speaks only of members.
    this.progression.set({ pct: 100, texte: texte + cartes });
    // The first case that holds wins: a stop, then lines asked for, then cards still owed. The
    // last branch is a run that only had cards to catch up and settled them all.
    if (arret) this.dialogues.dire(`Import interrompu après ${crees} membres`, true);
    else if (demandes) this.dialogues.dire(`${crees} membre${s} importé${s}`);
    else if (dues) this.dialogues.dire(cartes.trim(), true);
    else this.dialogues.dire('Cartes enregistrées');
    // A run that created nobody leaves no journal line, even if it recorded cards.
    if (!crees) return;
    const interrompu = arret ? ' (import interrompu)' : '';
    const journal = `Import Excel : ${crees} membre${s} créé${s}${interrompu}`;
    // Addressed to the group the import began with, as another may have been opened since.
    this.g.journaliser('ajout', journal, { groupeId: groupe.id });
  }
}

/**
 * Words the failure for the row's alert. A code containing 'email-already' gets its own sentence;
 * the others go through texteErreurAppel with a fallback phrase.
 */
function raisonDe(cause: unknown): string {
  return enErreurApi(cause).code.includes('email-already')
    ? 'un compte de connexion existe déjà pour ce matricule'
    : texteErreurAppel(cause, 'création impossible');
}
