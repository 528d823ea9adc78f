/*
 * Turns a chosen spreadsheet into a checked preview, then hands the import itself to
 * CreationMembres. lire() stores the rows with the group they were read for, and analyser()
 * combines those rows, the current member list and the column configuration into the preview that
 * the computed values derive from. The analysis runs again when the columns change and just before
 * an import, so that its result matches the current members. Once an import is running, the entry
 * points that would replace or clear the preview do nothing, and a finished import keeps its
 * result when columns change.
 */
import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  booleanAttribute,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { modeleImportMembres } from '@commun/donnees/modele-import';
import { lireFichierImport } from '@commun/donnees/tableur';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { Dialogues } from '@commun/kit/dialogues';
import { Icone } from '@commun/kit/icone';
import { Volet } from '@commun/kit/volet';
import { formatMontant } from '@commun/regles/argent/montants';
import {
  type ColonneAjoutee,
  type Inscrits,
  type LigneBrute,
  ETATS_LIGNE_IMPORT,
  analyserImport,
  associerColonnes,
  colonnesImport,
  resumeImport,
} from '@commun/regles/personnes/import-membres';
import { pluriel } from '@commun/regles/textes/pluriel';
import { Valeur } from '@commun/kit/directives/valeur';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { ParEtapes, SuiteListe } from '../../membres/liste/suite-liste';
import { ColonnesFichier } from './colonnes-fichier';
import { CreationMembres, nomDeLigne } from './creation-membres';

/** Crée d'un coup les membres d'un tableur : le fichier se lit et se vérifie ici, avant tout envoi. */
@Component({
  selector: 'w-import-membres',
  imports: [Icone, NgTemplateOutlet, SuiteListe, Valeur, Volet],
  templateUrl: './import-membres.html',
  styleUrl: './import-membres.css',
})
export class ImportMembres {
  protected readonly g = inject(EspaceGestion);
  private readonly dialogues = inject(Dialogues);
  protected readonly colonnes = new ColonnesFichier();
  protected readonly creation = new CreationMembres();

  readonly lectureSeule = input(false, { transform: booleanAttribute });
  readonly ferme = output<void>();

  /**
   * Two sources can block writing: the input given by the parent and the role held in the group.
   * refuse() picks its message according to which one applies.
   */
  protected readonly bloque = computed(() => this.lectureSeule() || this.g.lectureSeuleRole);
  protected readonly enCours = this.creation.enCours;

  /** Le dernier fichier lu, et le groupe pour qui il le fut. */
  private readonly fichier = signal<{ rows: readonly LigneBrute[]; groupeId: string } | null>(null);
  protected readonly lu = computed(() => !!this.fichier());
  /** Un import fini garde les colonnes avec lesquelles il fut lu. */
  protected readonly lecture = signal<ReturnType<typeof associerColonnes> | null>(null);
  protected readonly resume = computed(() => resumeImport(this.creation.lignes()));
  protected readonly apercu = new ParEtapes(
    computed(() => this.creation.lignes().map((ligne) => ({ id: String(ligne.ligne), ligne }))),
  );
  /** Celles qu'on voit seulement : un import en change une à la fois, parmi des milliers. */
  protected readonly visibles = computed(() =>
    this.apercu.visibles().map(({ id, ligne }) => ({
      ...ligne,
      id,
      qui: nomDeLigne(ligne),
      etat: ETATS_LIGNE_IMPORT[ligne.statut],
      passe: /^(existe|vide|erreur)$/.test(ligne.statut),
      alerte: ligne.alertes.join(' · '),
    })),
  );
  /**
   * Members to create come first, cards still due second. With 3 rows to create and 2 cards due,
   * the label is about importing 3 members; with 0 and 2 it is about recording 2 cards; with 0 and
   * 0 it is empty.
   */
  protected readonly action = computed(() => {
    const { aCreer } = this.resume();
    const dues = this.creation.cartesDues().size;
    if (aCreer) return `Importer ${pluriel(aCreer, 'membre')}`;
    return dues ? `Enregistrer ${pluriel(dues, 'carte')}` : '';
  });

  private readonly injecteur = inject(Injector);
  private readonly suite = viewChild<ElementRef<HTMLElement>>('suite');

  protected readonly fmt = formatMontant;
  protected readonly pluriel = pluriel;

  constructor() {
    // A file belongs to the group it was read for, so switching groups drops it. During an import
    // the drop is postponed: enCours() is read here as a dependency, so the effect runs again when
    // the import ends and clears the file then. annuler() is untracked to keep its own reads out
    // of the dependencies.
    effect(() => {
      const groupeId = this.g.groupeId();
      const fichier = this.fichier();
      if (fichier && fichier.groupeId !== groupeId && !this.enCours())
        untracked(() => this.annuler());
    });
    // Une colonne cochée, déplacée ou ajoutée : le même fichier se relit autrement.
    effect(() => {
      // Read just to subscribe to the configuration. The analysis below is untracked, otherwise
      // each live change to the member list would also rebuild the preview while it is being read.
      this.colonnes.config();
      untracked(() => {
        if (!this.enCours() && !this.creation.fini()) this.analyser();
      });
    });
  }

  protected async lire(champ: HTMLInputElement): Promise<void> {
    // The file is taken out before the value is emptied, since emptying it also clears the input's
    // file list. A cancelled choice gives undefined and stops at the next test.
    const [choisi] = champ.files ?? [];
    // Choisir de nouveau le même fichier doit le relire.
    champ.value = '';
    // refuse() comes last because it shows a message: nothing is said when no file was chosen or
    // an import is already running.
    if (!choisi || this.enCours() || this.refuse()) return;
    const groupeId = this.g.groupeId();
    try {
      const rows = await lireFichierImport(choisi);
      // Reading takes time, so the state is checked again. If the group changed or an import
      // started meanwhile, the rows are dropped without a message.
      if (!groupeId || this.enCours() || groupeId !== this.g.groupeId()) return;
      // Sans la liste, chacun semblerait nouveau et serait créé deux fois.
      if (!this.inscrits()) {
        // Thrown rather than shown on the spot, so that it ends in the same catch as an unreadable
        // file. The rows are not stored, and the file must be chosen again.
        throw new Error('Les membres du groupe ne sont pas encore là : réessayez dans un instant.');
      }
      // Must be set before analyser(), which takes its rows from this signal.
      this.fichier.set({ rows, groupeId });
      this.analyser();
      this.montrerSuite();
    } catch (cause) {
      this.dialogues.dire(texteErreurAppel(cause, 'Fichier illisible'), true);
    }
  }

  /** À l'étroit, l'aperçu est sous les colonnes ; et le bouton qui avait le focus a changé de place. */
  private montrerSuite(): void {
    // The element is looked up when this runs, not when it is defined, because the results area
    // may only appear with the coming render.
    const viser = () => {
      const suite = this.suite()?.nativeElement;
      suite?.scrollIntoView({ block: 'start' });
      // The scroll position was just set, and a plain focus() could move it again.
      suite?.focus({ preventScroll: true });
    };
    // The injector is passed explicitly because this is reached after an await, where no injection
    // context remains.
    afterNextRender({ read: viser }, { injector: this.injecteur });
  }

  private analyser(): void {
    const rows = this.fichier()?.rows;
    const inscrits = this.inscrits();
    // Does nothing without rows or without a usable member list, which leaves the previous preview
    // in place. The configuration effect relies on this when it first runs, before a file has been
    // chosen.
    if (!rows || !inscrits) return;
    // Read once, so the column matching and the row analysis are based on the same configuration.
    const config = this.colonnes.config();
    this.lecture.set(associerColonnes(rows, config));
    this.creation.montrer(analyserImport(rows, inscrits, config));
  }

  private inscrits(): Inscrits | null {
    // Two lists with two uses: membresTous() is the one the rows are compared with, while the
    // admins are taken from membres().
    const [membres, actifs] = [this.g.membresTous(), this.g.membres()];
    // Refusée, la liste est vide.
    if (!membres || !actifs || this.g.listes.membres.erreur()) return null;
    // Either mark is enough to count as an admin: the admin flag or the profile 'admin'.
    return { membres, admins: actifs.filter(({ profil, admin }) => admin || profil === 'admin') };
  }

  protected annuler(): void {
    // Clearing the rows during an import would take away the lines it is working on. The group
    // effect covers that case by calling again once the import is over.
    if (this.enCours()) return;
    this.fichier.set(null);
    this.lecture.set(null);
    this.creation.montrer([]);
  }

  /** Quitter la page arrêterait l'import. */
  retient(): boolean {
    // Returns true to hold the user on the page, and says why in that case only.
    if (this.enCours()) this.dialogues.dire('Import en cours : attendez la fin', true);
    return this.enCours();
  }

  protected importer(): void {
    if (this.enCours() || this.refuse()) return;
    // Un autre responsable a pu en ajouter depuis que le fichier est lu.
    if (!this.creation.fini()) this.analyser();
    // Not awaited: progress is followed through the signals of creation.
    void this.creation.importer();
  }

  protected async modele(): Promise<void> {
    // The headings come from the current configuration, so the downloaded model has the same
    // columns that the analysis will look for.
    const titres = colonnesImport(this.colonnes.config()).map(({ libelle }) => libelle);
    try {
      const nom = await modeleImportMembres(titres, this.g.groupe()?.nom);
      this.dialogues.dire(`Modèle téléchargé : ${nom}`);
    } catch (cause) {
      this.dialogues.dire(texteErreurAppel(cause, 'Téléchargement impossible'), true);
    }
  }

  protected async ajouter(): Promise<void> {
    // A blank name is ignored in silence, before refuse() can show its message.
    if (!this.colonnes.nouvelle().trim() || this.enCours() || this.refuse()) return;
    const libelle = await this.colonnes.ajouter();
    // No label means nothing was added, so success must not be announced.
    if (!libelle) return;
    this.dialogues.dire(
      `Colonne « ${libelle} » ajoutée : elle est aussi dans la fiche des membres`,
    );
  }

  protected async retirer(colonne: ColonneAjoutee): Promise<void> {
    if (this.refuse()) return;
    // Noted before the question, to be compared with the group in place when the answer comes.
    const groupeId = this.g.groupeId()!;
    const oui = await this.dialogues.demander({
      titre: `Retirer la colonne « ${colonne.libelle} » ?`,
      texte:
        'Elle ne sera plus lue dans le fichier et disparaît du formulaire et des fiches. Les valeurs déjà saisies restent gardées sur les fiches.',
      bouton: 'Retirer',
      danger: true,
    });
    // The dialog leaves time to change groups, and a yes given for one group must not remove a
    // column from another.
    if (!oui || groupeId !== this.g.groupeId()) return;
    // A failure is shown only when it left a message, which is then emptied so that it does not
    // linger after being told.
    if (!(await this.colonnes.retirer(colonne)) && this.colonnes.erreur()) {
      this.dialogues.dire(this.colonnes.erreur(), true);
      this.colonnes.erreur.set('');
    }
  }

  /** Dit pourquoi rien ne s'écrit ici, s'il y a lieu. */
  private refuse(): boolean {
    // Not a plain test: when writing is blocked it also shows the reason. Callers therefore use it
    // as the last condition before giving up.
    if (!this.bloque()) return false;
    const texte = this.lectureSeule()
      ? this.g.texteLectureSeule() || 'Groupe en lecture seule'
      : "Action réservée à l'administrateur ou au trésorier";
    this.dialogues.dire(texte, true);
    return true;
  }
}
