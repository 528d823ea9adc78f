/*
 * Carries a tontine from input to server, in a mode worked out by SaisieTontine that sets the
 * title, the button, the notice and the request sent. A submission goes through `valider`, which
 * asks for confirmation when the step needs it, then `envoyer`, which picks the store action. The
 * result is kept in `fin` before the sheet closes. `fin` also marks the work as done, so nothing
 * is sent twice after a success.
 */
import { Component, computed, inject, input, output, viewChild } from '@angular/core';
import { FormField, FormRoot, MAX_LENGTH, form, metadata, validate } from '@angular/forms/signals';
import { RouterLink } from '@angular/router';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { TontinesGroupe } from '@commun/donnees/tontines';
import { Boites } from '@commun/kit/boites';
import { Dialogues } from '@commun/kit/dialogues';
import { Fleches } from '@commun/kit/directives/fleches';
import { Montant } from '@commun/kit/directives/montant';
import { Icone } from '@commun/kit/icone';
import { Suivi } from '@commun/kit/suivi';
import { Volet } from '@commun/kit/volet';
import { formatNombre } from '@commun/regles/argent/montants';
import type { Tontine } from '@commun/regles/tontine/enregistrements';
import { moisAbrege, moisEnClair } from '@commun/regles/tontine/mois-tontine';
import { moisSeul } from '@commun/regles/tontine/phrases';
import { MODES_TONTINE, UNITES_DUREE } from '@commun/regles/tontine/saisie';
import { decompteVote, seuilVote } from '@commun/regles/tontine/votes';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { ChercherParticipant } from './chercher-participant';
import { type ModeFormulaire, SaisieTontine, initiales } from './saisie-tontine';

/** Ce qui vient d'être fait, à dire, et la tontine à montrer. */
export interface FinFormTontine {
  /**
   * Sentence to show once the sheet has closed.
   */
  message: string;
  id: string;
}

/**
 * Keyed by ModeFormulaire, so a new mode does not compile until it has a title here and a label in
 * BOUTONS.
 */
const TITRES: Readonly<Record<ModeFormulaire, string>> = {
  creation: 'Nouvelle tontine',
  libre: 'Modifier la tontine',
  demande: 'Ajouter des participants',
  vote: 'Vote en cours',
  appliquer: 'Ajouter les participants',
  verrouillee: 'Tontine verrouillée',
};

const BOUTONS: Readonly<Record<ModeFormulaire, string>> = {
  creation: '✓ Créer la tontine',
  libre: '✓ Enregistrer',
  demande: "Demander l'accord des participants",
  vote: '',
  appliquer: '✓ Ajouter les participants',
  verrouillee: '',
};

/**
 * Créer une tontine, la régler avant son premier tour, ou y ajouter des participants avec l'accord
 * des autres : ce que la tontine permet encore décide de ce que le formulaire propose.
 *
 *   <w-form-tontine [edition]="tontine" retour="Tontine" (ferme)="fermerForm($event)" />
 */
@Component({
  selector: 'w-form-tontine',
  imports: [
    ...[Boites, ChercherParticipant, Fleches, FormField, FormRoot, Icone, Montant],
    ...[RouterLink, Suivi, Volet],
  ],
  templateUrl: './form-tontine.html',
  styleUrl: './form-tontine.css',
  providers: [Dialogues],
})
export class FormTontine {
  readonly edition = input<Tontine | null>(null);
  readonly retour = input('Tontines');
  readonly ferme = output<FinFormTontine | undefined>();

  protected readonly g = inject(EspaceGestion);
  private readonly store = inject(TontinesGroupe);
  private readonly dialogues = inject(Dialogues);
  private readonly volet = viewChild.required(Volet);
  /**
   * Receives the input signal itself, not its value, which is not yet set when the fields are
   * created. It must come before `f`, which reads `saisie` from it.
   */
  protected readonly s = new SaisieTontine(this.edition);
  protected readonly f = form(
    this.s.saisie,
    (champ) => {
      // Le nom d'une tontine ancienne peut être plus long : il ne l'empêche pas d'enregistrer.
      metadata(champ.nom, MAX_LENGTH, () => 60);
      // A single rule on the whole form: as long as `controle` reports something, the form is
      // invalid and its action does not run.
      validate(champ, () => (this.s.controle() ? { kind: 'controle' } : null));
    },
    { submission: { action: () => this.valider() } },
  );
  protected readonly envoi = new ActionEnCours();
  /**
   * Stays undefined until the server has accepted.
   */
  protected fin: FinFormTontine | undefined;

  protected readonly titre = computed(() => TITRES[this.s.mode()]);
  protected readonly bouton = computed(() => BOUTONS[this.s.mode()]);
  protected readonly avis = computed(() => {
    switch (this.s.mode()) {
      case 'demande':
        return "La tontine a commencé : ses réglages ne changent plus. Pour ajouter des membres, la majorité des participants doit être d'accord. Une seule demande : ensuite, la tontine est verrouillée.";
      case 'vote': {
        // With 3 in favour, 5 needed and 8 participants, the notice reads "Vote en cours : 3
        // accords sur les 5 nécessaires (8 participants)." The plural starts at 2, so 0 and 1 give
        // "accord".
        const { oui, seuil, total } = decompteVote(this.edition()?.demande);
        const accords = `${oui} accord${oui > 1 ? 's' : ''}`;
        return `Vote en cours : ${accords} sur les ${seuil} nécessaires (${total} participants).`;
      }
      case 'appliquer':
        return "La majorité des participants est d'accord. Ajoutez les membres acceptés : leur tour s'ajoute à la fin du cycle, puis la tontine est verrouillée.";
      case 'verrouillee':
        return 'Cette tontine est verrouillée : elle ne se modifie plus.';
      default:
        return '';
    }
  });

  protected readonly modes = MODES_TONTINE;
  protected readonly unites = UNITES_DUREE;
  /**
   * Days 1 to 28, the ones that exist in every month, February included.
   */
  protected readonly jours = Array.from({ length: 28 }, (_, i) => i + 1);
  protected readonly nombre = formatNombre;
  protected readonly clair = moisEnClair;
  protected readonly abrege = moisAbrege;
  protected readonly moisSeul = moisSeul;
  protected readonly initiales = initiales;

  protected taperDuree(champ: HTMLInputElement): void {
    // The cleaned text is written back into the field, so what is shown is what is counted: "12
    // mois" becomes "12", "123456" becomes "1234", and an emptied field gives 0.
    champ.value = champ.value.replace(/\D/g, '').slice(0, 4);
    this.s.dureeTapee.set(Number(champ.value));
  }

  protected toutLeGroupe(): void {
    // The ids are collected before `ajouter` runs, so adding people cannot disturb the list being
    // read.
    this.s.ajouter(...this.s.candidats().map(({ id }) => id));
  }

  private async valider(): Promise<void> {
    if (this.fin || this.g.lectureSeule()) return;
    // Read before the confirmation, so the people named in the dialogue are the ones sent.
    const nouveaux = this.s.nouveaux();
    const noms = nouveaux.map((l) => l.nom).join(', ');
    if (!(await this.confirmer(noms))) return;
    await this.envoi.faire(async () => {
      const ids = nouveaux.map((l) => l.id);
      // Assigned only once `envoyer` succeeds: an error skips both this and the closing, and
      // leaves the form open for another try.
      this.fin = await this.envoyer(ids, noms);
      this.volet().fermer();
    }, 'Enregistrement impossible : réessayez.');
  }

  private async confirmer(noms: string): Promise<boolean> {
    // Only two modes ask first, because both end with a locked tontine or may lead to one;
    // creating and editing go straight on.
    const mode = this.s.mode();
    if (mode === 'demande') {
      const nb = this.edition()?.participants.length ?? 0;
      return this.dialogues.demander({
        titre: "Demander l'accord des participants ?",
        texte: `${nb} participants reçoivent une notification pour accepter ou refuser l'ajout de ${noms}. Il faut ${seuilVote(nb)} accords. Une seule demande : si la majorité refuse, la tontine est verrouillée.`,
        bouton: 'Envoyer la demande',
      });
    }
    if (mode !== 'appliquer') return true;
    return this.dialogues.demander({
      titre: `Ajouter ${noms} ?`,
      texte:
        "Leur tour s'ajoute à la fin du cycle. Ensuite la tontine est verrouillée : elle ne se modifiera plus.",
      bouton: 'Ajouter',
    });
  }

  private async envoyer(nouveaux: string[], noms: string): Promise<FinFormTontine> {
    const cycle = this.s.cycle();
    const id = this.edition()?.id;
    // Without an id the tontine does not exist yet: the server creates it and returns the id to
    // show.
    if (!id) {
      const { tontineId } = await this.store.agir('creer', { ...cycle, ...this.s.reglages() });
      const message = `Tontine « ${cycle.nom} » créée : les participants sont prévenus`;
      return { message, id: tontineId };
    }
    if (this.s.mode() === 'demande') {
      // The request can be accepted at once, in which case the message invites the person to add
      // the participants instead of announcing a wait.
      const { statut } = await this.store.agir('demander-ajout', { tontineId: id, nouveaux });
      const message =
        statut === 'acceptee'
          ? "La majorité est déjà d'accord : ajoutez les participants"
          : 'Demande envoyée aux participants';
      return { message, id };
    }
    if (this.s.mode() === 'appliquer') {
      await this.store.agir('appliquer-ajout', { tontineId: id, nouveaux });
      const ajoutes = nouveaux.length > 1 ? 'ajoutés' : 'ajouté(e)';
      return { message: `${noms} ${ajoutes} : la tontine est verrouillée`, id };
    }
    // For a tontine that `ancienne` singles out, the settings are left out of the request and only
    // the cycle is sent.
    const reglages = this.s.ancienne() ? {} : this.s.reglages();
    await this.store.agir('modifier', { tontineId: id, ...cycle, ...reglages });
    return { message: 'Tontine enregistrée', id };
  }
}
