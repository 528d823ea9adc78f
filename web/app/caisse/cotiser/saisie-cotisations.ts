/*
 * Runs the payment side of a member's record: entering monthly contributions or membership cards,
 * sending them, showing the receipt, and cancelling a payment. The `mode` signal picks the screen,
 * and the helper objects share one `cotisant` built on `membreId`. Both entry paths check the
 * member's rights, turn the screen's choices into one line per payment, and hand them to
 * `enregistrerLignes`, which sends them and passes the outcome to `conclure`. A proposal prepared
 * by the guide follows the same path: it fills the form first, then is either sent at once or left
 * for the user to confirm. `membreId` has to be set before anything else, since the actions do
 * nothing useful without a member.
 */
import { Injectable, inject, signal } from '@angular/core';
import { dateDansExercice, idAEnregistrer } from '@commun/regles/argent/cotiser';
import { tresorierDuPaiement } from '@commun/regles/personnes/signataires';
import { formatMontant } from '@commun/regles/argent/montants';
import { modeAvecRecu } from '@commun/regles/argent/moyens-paiement';
import type { Cotisation, Membre } from '@commun/regles/enregistrements';
import { dateJuste } from '@commun/regles/mois/heure-juste';
import { CARTE_DE_MEMBRE, anneeCivileDuMois, exerciceDe, dateIso } from '@commun/regles/mois/mois';
import { nomComplet } from '@commun/regles/personnes/noms';
import { estCarte, paiementsDuMembre } from '@commun/regles/personnes/statuts';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { Plateforme } from '../../plateforme/plateforme';
import { GuideTuvo } from '../../guide/guide-tuvo';
import { conformeProposition } from '../../guide/proposition-tuvo';
import { SuppressionCaisse } from '../suppression-caisse';
import { CartesAPayer } from './cartes-a-payer';
import { Cotisant } from './cotisant';
import { type Annonces, type Conclusion, EnvoiVersement } from './envoi-versement';
import { FormulaireCotisation } from './formulaire-cotisation';
import { direCartes, direMois } from './phrases-versement';
import { RecusRemis } from './recus-remis';
import { anneeDeCarte } from './suites-versement';
import type { FicheCotisation, LignePayee, RecuCree, Versement } from './versement';

export type ModeSaisie = 'histo' | 'cotiser' | 'cm' | 'recu';

/**
 * Gives the French plural ending: 0 and 1 return an empty string, 2 returns "s".
 */
const pluriel = (n: number) => (n > 1 ? 's' : '');

/**
 * L'enregistrement des cotisations d'un membre, et de ceux pour qui il paie. L'onglet de sa fiche le
 * fournit ; chaque matière a sa petite classe :
 *
 *   cotisant  le membre : ce qu'il a payé, ce qu'il peut payer
 *   form      les mois qu'on enregistre     cartes  les cartes de membre     recus  les reçus remis
 */
@Injectable()
export class SaisieCotisations {
  private readonly g = inject(EspaceGestion);
  private readonly plateforme = inject(Plateforme);
  private readonly guide = inject(GuideTuvo);

  readonly membreId = signal('');
  readonly mode = signal<ModeSaisie>('histo');
  /** Un enregistrement est en cours. */
  readonly envoi = signal(false);
  /**
   * Declared ahead of `arme` and `retire`, which read it: class fields are initialised from top to
   * bottom.
   */
  private readonly suppression = new SuppressionCaisse();
  /** Le versement dont la croix est montrée, et celui qu'on annule. */
  readonly arme = this.suppression.arme;
  readonly retire = this.suppression.retire;

  /**
   * Receives the signal itself rather than its current value, so the same object can serve when
   * another member is opened. The next three helpers depend on it and must stay below.
   */
  readonly cotisant = new Cotisant(this.g, this.membreId);
  readonly form = new FormulaireCotisation(this.g, this.cotisant);
  readonly cartes = new CartesAPayer(this.cotisant);
  readonly recus = new RecusRemis(this.g, this.cotisant);

  readonly m = this.cotisant.m;
  readonly peut = this.cotisant.peut;
  readonly peutCM = this.cotisant.peutCM;
  readonly modes = this.g.modesPaiement;
  /** Hors connexion, ou groupe en cours de suppression. */
  readonly bloque = this.g.lectureSeule;
  /**
   * Worked out once, at construction, whereas `bloque` is called again at each check and can
   * change while the screen is open.
   */
  readonly gestion = !this.g.lectureSeuleRole;

  private readonly versements = new EnvoiVersement(this.g, this.recus);
  /**
   * Marks an entry that came from the guide, and travels with the payment. Opening a form by hand,
   * cancelling or concluding puts it back to false, so the mark can't leak onto the next manual
   * entry.
   */
  private parTuvo = false;

  // ——— Cotiser

  afficherFormCot(): void {
    if (!this.m()) return;
    // The reason is told only to someone who may manage payments; for other roles the form simply
    // stays closed.
    if (!this.peut()) {
      if (this.gestion) this.dire(this.refus(), true);
      return;
    }
    this.parTuvo = false;
    this.form.ouvrir();
    this.mode.set('cotiser');
  }

  annulerCot(): void {
    this.parTuvo = false;
    this.mode.set('histo');
  }

  async enregistrer(): Promise<void> {
    const payeur = this.m();
    // A second tap stops here: nothing is awaited between this test and the moment
    // `enregistrerLignes` raises `envoi`.
    if (!payeur || this.envoi() || this.bloque()) return;
    if (!this.gestion) {
      this.dire("Action réservée à l'administrateur ou au trésorier", true);
      return;
    }
    // Tested again because the member's situation may have changed since the form was opened.
    if (!this.peut()) {
      // L'argent est peut-être déjà dans sa main : il doit savoir que rien n'est écrit.
      this.mode.set('histo');
      this.dire(`Rien n’a été enregistré. ${this.refus()}`, true);
      return;
    }
    const faute = this.form.faute();
    if (faute) {
      this.dire(faute, true);
      return;
    }
    const debut = this.cotisant.debut();
    const type = this.form.typeCot();
    // Computed once, so all the lines of this payment carry the same date, which
    // `enregistrerLignes` relies on.
    const date = dateDansExercice(this.form.anneeCot(), dateJuste(), debut);
    const lignes = this.form
      .lecture()
      .lignes.map(({ p, montant, mois }) => this.ligne(p, { date, montant, type, mois }));
    // These callbacks word the outcome. With 1 line written out of 3, the stop message starts
    // "Seulement 1 enregistrée sur 3"; with 2, the word becomes "enregistrées".
    await this.enregistrerLignes(payeur, lignes, {
      arret: (n, raison) =>
        `Seulement ${n} enregistrée${pluriel(n)} sur ${lignes.length} : ${raison}. ` +
        'Les autres mois ne sont pas enregistrés, réessayez.',
      deja: (deja) => {
        const mois = deja.map(({ p, fiche }) => `${nomComplet(p)} ${fiche.mois}`);
        return `Déjà payé (enregistré entre-temps, non recotisé) : ${mois.join(', ')}`;
      },
      succes: direMois,
    });
  }

  /** Pourquoi ce membre ne cotise pas. */
  private refus(): string {
    const m = this.m();
    // Only an explicit `false` counts as inactive; a record without `actif` is treated as active
    // and gets the message about the settled year.
    return m?.supprime || m?.actif === false
      ? `${nomComplet(m)} ne fait plus partie des membres actifs : il ne cotise plus`
      : `Année ${this.libAn(this.cotisant.an())} réglée : rien à cotiser avant l'année prochaine`;
  }

  // ——— La carte de membre

  ouvrirCM(): void {
    this.parTuvo = false;
    this.cartes.ouvrir();
    this.mode.set('cm');
  }

  async enregistrerCM(): Promise<void> {
    const payeur = this.m();
    if (!payeur || this.envoi() || this.bloque()) return;
    const personnes = this.cartes.aPayerCM();
    // Nothing can be sent, and the cases differ. If no card can be paid any more, the history
    // comes back. If payment is still possible but no ticked person has already paid, the user is
    // asked to tick someone. Ticked people who have already paid are named in both situations.
    if (!this.peutCM() || !personnes.length) {
      const payees = this.cotisant
        .personnesCM()
        .filter(({ p, payee }) => payee && this.cartes.cocheCM(p.id));
      if (!this.peutCM()) this.mode.set('histo');
      else if (!payees.length) this.dire('Cochez au moins une personne', true);
      if (payees.length) {
        const noms = payees.map(({ p }) => nomComplet(p)).join(', ');
        const annee = this.libAn(this.cotisant.an());
        this.dire(`Carte de membre ${annee} déjà payée (non recomptée) : ${noms}`, true);
      }
      return;
    }
    const date = dateIso();
    const annee = anneeDeCarte({ date, groupe: this.g.groupe() ?? null });
    // The price and payment method are read once and apply to each person: three people ticked
    // give three lines with the same amount.
    const [montant, type] = [this.cotisant.prixCM(), this.cartes.typeCM()];
    const carte = { date, montant, type, mois: CARTE_DE_MEMBRE, nature: 'carte' };
    const lignes = personnes.map((p) => this.ligne(p, carte));
    await this.enregistrerLignes(payeur, lignes, {
      arret: (n, raison) =>
        `Seulement ${n} carte${pluriel(n)} sur ${lignes.length} enregistrée${pluriel(n)} : ` +
        `${raison}. Réessayez pour les autres.`,
      deja: (deja) => {
        const noms = deja.map(({ p }) => nomComplet(p)).join(', ');
        return `Carte de membre ${annee} déjà payée (non recomptée) : ${noms}`;
      },
      succes: (faites) => direCartes(faites, annee),
    });
  }

  // ——— Enregistrer

  private async enregistrerLignes(
    payeur: Membre,
    lignes: readonly LignePayee[],
    annonces: Annonces,
  ): Promise<void> {
    // The first line speaks for the whole payment, which holds because both callers give their
    // lines a common date and type. An empty list would give an empty date and no type.
    const { date = '', type } = lignes[0]?.fiche ?? {};
    // Gathered before the first wait, so the payer, the treasurer's name and the guide's mark stay
    // those of the moment of sending, even if another member is opened meanwhile.
    const versement: Versement = {
      payeur,
      date,
      tresorier: this.nomTresorier(),
      groupe: this.g.groupeTextes(),
      groupeDuRecu: this.groupeDe(payeur),
      avecRecu: modeAvecRecu(type) && this.recus.recevable(payeur),
      parTuvo: this.parTuvo,
    };
    this.envoi.set(true);
    // `finally` lowers `envoi` even when sending throws; otherwise both save actions would stay
    // blocked.
    try {
      const conclusion = await this.versements.envoyer(versement, lignes, annonces);
      // Without a conclusion the screen and the guide's mark are left as they were.
      if (conclusion) this.conclure(payeur, conclusion);
    } finally {
      this.envoi.set(false);
    }
  }

  private conclure(payeur: Membre, { recu, arret }: Conclusion): void {
    this.parTuvo = false;
    // Said before the member check below, so a partial save is reported even if the user has moved
    // to another record.
    if (arret) this.dire(arret, true);
    // Une autre fiche a pu s'ouvrir dans l'onglet.
    if (this.m()?.id !== payeur.id) return;
    // A receipt is shown even after a partial stop. A stop without a receipt leaves the entry
    // screen open for another try, and a full success without a receipt returns to the history.
    if (recu) this.montrerRecu(recu);
    else if (!arret) this.mode.set('histo');
  }

  /**
   * The treasurer fields come after the spread, so they win over anything in `quoi`. The id is
   * computed last because it depends on the completed record.
   */
  private ligne(p: Membre, quoi: Partial<FicheCotisation>): LignePayee {
    const fiche: FicheCotisation = {
      groupeId: this.groupeDe(p),
      membreId: String(p.id),
      ...quoi,
      tresorier: this.nomTresorier(),
      tresorierId: this.g.uid,
    };
    return { id: this.idDe(fiche), p, fiche };
  }

  idDe(fiche: FicheCotisation): string {
    // The search for an existing id is limited to the payments of the member named in the record,
    // who may differ from the payer.
    const siennes = paiementsDuMembre(this.cotisant.cots(), fiche.membreId ?? '');
    return idAEnregistrer(
      fiche,
      (id) => siennes.find((c) => c.id === id),
      dateJuste(),
      this.g.debutAnneeDu(fiche.groupeId ?? ''),
    );
  }

  /**
   * Keeps the member's own group only if it is among the loaded ones. With groups A and B loaded
   * and A open, a member of B gets B, while a member of C gets A. If the list isn't loaded, the
   * open group is used too.
   */
  groupeDe(p: Membre): string {
    const sien = this.g.groupes()?.some(({ id }) => id === p.groupeId);
    return (sien ? p.groupeId : this.g.groupeId()) ?? '';
  }

  // ——— Les reçus

  montrerRecu(recu: RecuCree): void {
    this.recus.recuCree.set(recu);
    this.mode.set('recu');
  }

  terminerRecu(): void {
    this.recus.recuCree.set(null);
    this.mode.set('histo');
  }

  // ——— Annuler un versement

  armer(id: string): void {
    if (this.g.estAdmin) this.suppression.armer(id);
  }

  desarmer(): void {
    this.suppression.desarmer();
  }

  async annulerVersement(cotisation: Cotisation): Promise<void> {
    if (!this.g.estAdmin || this.bloque()) return;
    // Months have to stay contiguous: cancelling February while March remains paid would leave a
    // gap.
    if (!this.cotisant.retirables().has(cotisation.id)) {
      const raison = 'un mois plus ancien laisserait un trou';
      this.dire(`Seul le dernier mois cotisé peut être annulé : ${raison}`, true);
      return;
    }
    // The wording is prepared before the deletion, while the payment and its member are still at
    // hand. If no member is found, the journal says "membre" and `cible` is left out altogether.
    const m = this.m();
    const quoi = this.libelle(cotisation);
    const montant = formatMontant(cotisation.montant);
    await this.suppression.supprimer(cotisation.id, {
      collection: 'cotisations',
      fiche: cotisation,
      dit: `${quoi} annulée (${montant})`,
      journal: `${quoi} de ${m ? nomComplet(m) : 'membre'} annulée (${montant})`,
      ...(m && { cible: { id: String(m.id), nom: nomComplet(m) } }),
    });
  }

  /** « Cotisation de Mars 2026 », « Carte de membre 2026 ». */
  private libelle(cotisation: Cotisation): string {
    const debut = this.cotisant.debut();
    // This is the group's year, which may straddle two calendar years. A card is labelled with it
    // directly, while a month needs the conversion below to show its calendar year.
    const annee = exerciceDe(cotisation.date, this.cotisant.an(), debut);
    if (estCarte(cotisation)) return `Carte de membre ${this.libAn(annee)}`;
    const mois = cotisation.mois ?? '';
    return `Cotisation de ${mois} ${anneeCivileDuMois(annee, mois, debut)}`;
  }

  // ——— Ce que le guide a préparé

  /** Vrai quand une saisie attendait ce membre : elle remplit l'écran, ou dit pourquoi elle ne peut pas. */
  appliquerTuvo(): boolean {
    const m = this.m();
    if (!m || !this.guide.attendPour(m.id)) return false;
    // The contribution is tried first; the card is considered only if no contribution was waiting.
    return this.cotisationPreparee(m) || this.cartePreparee(m);
  }

  /** Dans une tontine, l'argent va à un tour : la personne doit savoir que rien n'est écrit ici. */
  refuserTuvo(): void {
    const id = this.membreId();
    // Stays silent when neither kind of entry was waiting for this member.
    if (!this.guide.prendre('cotisation', id) && !this.guide.prendre('carte', id)) return;
    this.dire('Rien n’a été enregistré : notez ce versement dans la page Tontine.', true);
  }

  private cotisationPreparee(m: Membre): boolean {
    const preparee = this.guide.prendre('cotisation', String(m.id));
    if (!preparee) return false;
    this.afficherFormCot();
    // Still returns true, because the proposal has been taken; returning false would make
    // `appliquerTuvo` go on to the card.
    if (!this.peut()) return true;
    const { p, auto } = preparee;
    this.form.preparer(m, p, this.modes());
    // Must follow `afficherFormCot`, which resets the mark.
    this.parTuvo = true;
    if (!auto) return true;
    // Reads the form back after filling it, so the comparison bears on what would really be saved
    // and not on what was asked for.
    const { pers, mois, lignes } = this.form.lecture();
    const conforme = conformeProposition(p, {
      personnes: pers.map((l) => String(l.p.id)),
      mois,
      annee: this.form.anneeCot(),
      montants: pers.map(({ montant }) => montant),
      mode: this.form.typeCot(),
    });
    // Automatic sending also needs as many lines as proposed months: a proposal for 3 months that
    // yields 2 lines is left for the user to check.
    const prete = conforme && lignes.length === p.mois.length && !this.bloque();
    // Not awaited: the caller learns at once that the proposal was handled, and `enregistrer`
    // applies its own checks again.
    if (prete) void this.enregistrer();
    else this.informer('Vérifiez la cotisation préparée par Tuvo, puis touchez « Cotiser ».');
    return true;
  }

  private cartePreparee(m: Membre): boolean {
    const preparee = this.guide.prendre('carte', String(m.id));
    if (!preparee) return false;
    if (!this.peutCM()) {
      const annee = this.libAn(this.cotisant.an());
      this.dire(`La carte de membre ${annee} de ${nomComplet(m)} est déjà payée`, true);
      return true;
    }
    const { p, auto } = preparee;
    this.ouvrirCM();
    // Placed after `ouvrirCM` so that this member alone ends up ticked, whatever the opening had
    // selected.
    this.cartes.cochesCM.set(new Set([String(m.id)]));
    // A payment method the group doesn't offer is ignored, leaving the one already chosen on the
    // screen.
    if (this.modes().includes(p.mode)) this.cartes.typeCM.set(p.mode);
    this.parTuvo = true;
    if (!auto) return true;
    // L'écran ne paie que la carte de l'année en cours.
    const conforme = p.annee === this.cotisant.an() && p.montant === this.cotisant.prixCM();
    // Exactly one card must be payable, since the proposal concerns this member alone; any
    // mismatch in year or price also hands the decision back to the user.
    const prete = conforme && this.cartes.aPayerCM().length === 1 && !this.bloque();
    if (prete) void this.enregistrerCM();
    else this.informer('Vérifiez la carte de membre préparée par Tuvo, puis enregistrez.');
    return true;
  }

  // ——— Dire

  libAn(annee: number): string {
    return this.cotisant.libAn(annee);
  }

  nomTresorier(): string {
    return this.g.nomTresorier();
  }

  /** Qui a reçu ce versement. */
  treso(paiement: Pick<Cotisation, 'tresorier' | 'tresorierId'>): string {
    return tresorierDuPaiement(paiement, this.cotisant.tous());
  }

  dire(texte: string, erreur = false): void {
    if (erreur) this.plateforme.erreur(texte);
    else this.plateforme.succes(texte);
  }

  private informer(texte: string): void {
    this.plateforme.montrerAvis(texte, 4000);
  }
}
