/*
 * Holds the form that records an expense, starting blank or from what the guide prepared. One
 * signal, saisie, feeds the fields, the validation and the preview of the cash left. Submission
 * passes the validators, then enregistrer announces the date, waits for the write, and closes the
 * panel with a sentence to say. An expense already accepted by the person takes the same path,
 * started by the constructor after the first rendering.
 */
import {
  Component,
  afterNextRender,
  computed,
  inject,
  output,
  signal,
  viewChild,
} from '@angular/core';
import {
  FormField,
  FormRoot,
  form,
  maxLength,
  min,
  required,
  submit,
  validate,
} from '@angular/forms/signals';
import { Choix } from '@commun/kit/directives/choix';
import { Montant } from '@commun/kit/directives/montant';
import { TempsDeVoir } from '@commun/kit/directives/temps-de-voir';
import { montrerErreurs } from '@commun/kit/formulaire';
import { Icone } from '@commun/kit/icone';
import { LONGUEUR_MOTIF_DEPENSE } from '@commun/regles/textes/longueurs';
import { Volet } from '@commun/kit/volet';
import { CATEGORIES_DEPENSE, STYLES_CATEGORIES, recitDepense } from '@commun/regles/argent/caisse';
import { erreurAnnee } from '@commun/regles/argent/ecritures';
import type { ChampsDe } from '@commun/regles/collections';
import { texteNotifDepense } from '@commun/regles/messages/messages-auto';
import { dateIso } from '@commun/regles/mois/mois';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { GuideTuvo, suivreVolet } from '../../guide/guide-tuvo';
import { SaisieCaisse } from '../saisie-caisse';

/**
 * Values as they stand in the fields. motif is trimmed at saving time and stored under the name
 * evenement.
 */
interface Saisie {
  montant: number;
  date: string;
  motif: string;
  categorie: string;
}

/** Noter une dépense ; `fermer` porte la phrase à dire quand elle est enregistrée. */
@Component({
  selector: 'w-nouvelle-depense',
  imports: [Choix, FormField, FormRoot, Icone, Montant, TempsDeVoir, Volet],
  templateUrl: './nouvelle-depense.html',
  styleUrl: '../saisie-caisse.css',
})
export class NouvelleDepense {
  /** Le jour de la dépense qui part : sans réponse, la liste dira si elle est arrivée. */
  readonly partie = output<string>();
  readonly fermer = output<string | undefined>();

  private readonly g = inject(EspaceGestion);
  protected readonly caisse = new SaisieCaisse();
  private readonly volet = viewChild.required(Volet);
  /**
   * Stays undefined until a save succeeds, so leaving the form earlier carries no success
   * sentence.
   */
  protected dit: string | undefined;

  protected readonly categories = CATEGORIES_DEPENSE.map((nom) => ({
    nom,
    ...STYLES_CATEGORIES[nom]!,
  }));

  private readonly guide = inject(GuideTuvo);
  /** Le guide a pu préparer la dépense ; « auto » : la personne a déjà dit oui. */
  private readonly preparee = this.guide.prendre('depense');
  private parTuvo = !!this.preparee;
  /**
   * Fields are initialised from top to bottom and depart() reads preparee, so this line must stay
   * below it.
   */
  private readonly saisie = signal<Saisie>(this.depart());

  /** Les champs se signalent dans cet ordre. */
  protected readonly f = form(
    this.saisie,
    (champ) => {
      // A blank form starts at 0, so it is refused until an amount has been entered.
      min(champ.montant, 1, { message: 'Indiquez le montant.' });
      required(champ.date, { message: 'Choisissez la date.' });
      validate(champ.date, ({ value }) => {
        const message = erreurAnnee(value());
        return message ? { kind: 'annee', message } : null;
      });
      maxLength(champ.motif, LONGUEUR_MOTIF_DEPENSE);
      // required would accept a motif made of spaces; trimming first refuses it, in line with the
      // trim done on saving.
      validate(champ.motif, ({ value }) =>
        value().trim() ? null : { kind: 'vide', message: 'Indiquez le motif de la dépense.' },
      );
    },
    {
      submission: {
        action: () => this.enregistrer(),
        // Field errors are pointed out only when groupePermis() gives a group, the same condition
        // enregistrer puts on writing.
        onInvalid: (f) => this.caisse.groupePermis() && montrerErreurs(f),
      },
    },
  );
  protected readonly apres = computed(() => this.caisse.texteCaisseApres(-this.saisie().montant));
  /**
   * An unknown balance counts as 0 and raises no shortage: a result of -5 000 gives true, 0 or
   * null gives false.
   */
  protected readonly manque = computed(
    () => (this.caisse.caisseApres(-this.saisie().montant) ?? 0) < 0,
  );

  constructor() {
    suivreVolet(() => 'v-depense');
    // The panel is a required view child, unreadable before the view exists, and a successful save
    // ends by closing it; hence the wait for the first rendering. submit still runs the
    // validators, so a prepared expense with an amount of 0 is not written.
    if (this.preparee?.auto) afterNextRender(() => void submit(this.f));
  }

  protected quitter(): void {
    this.volet().quitter();
  }

  /**
   * Prepared values are adapted to what the form accepts. A field's length limit does not shorten
   * a value set by code, so a motif of 300 letters is cut here, to 200, or maxLength would make
   * the form invalid. A category outside the list, such as "Voyage", becomes "Autre".
   */
  private depart(): Saisie {
    const vide = { montant: 0, date: dateIso(), motif: '', categorie: 'Événement' };
    if (!this.preparee) return vide;
    const { montant, date, motif, categorie } = this.preparee.p;
    const connue = CATEGORIES_DEPENSE.includes(categorie);
    return {
      montant,
      date,
      motif: motif.slice(0, LONGUEUR_MOTIF_DEPENSE),
      categorie: connue ? categorie : 'Autre',
    };
  }

  private async enregistrer(): Promise<void> {
    const groupeId = this.caisse.groupePermis();
    if (!groupeId) return;
    const { montant, date, motif, categorie } = this.saisie();
    const evenement = motif.trim();
    const depense: ChampsDe<'depenses'> = { date, evenement, montant, categorie };
    const par = this.parTuvo ? ' — préparée par Tuvo' : '';
    // Captured before the await: the person may open another group while the write is pending, and
    // the notice must go to the group that was debited.
    const [groupe, membres] = [this.g.groupe(), this.g.membres()];
    const ensuite = () => {
      if (this.preparee) this.guide.noterEnregistree(this.preparee.p);
      const avis = texteNotifDepense('depenseAjout', depense, this.g.nomTresorier());
      void this.g.notifierResponsables('depenseAjout', avis, groupe, membres);
    };
    this.partie.emit(date);
    const recit = recitDepense(depense) + par;
    // On failure the panel stays open with the values intact, and parTuvo still true, so a second
    // attempt keeps its mention in the journal.
    if (!(await this.caisse.enregistrer('depenses', groupeId, depense, recit, { ensuite }))) return;
    this.parTuvo = false;
    // Set before the panel closes, so the sentence is ready by then.
    this.dit = 'Dépense enregistrée avec succès';
    this.volet().fermer();
  }
}
