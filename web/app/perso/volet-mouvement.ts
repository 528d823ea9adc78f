/*
 * Lets the user add, correct or delete one income or expense, with the balance it would leave.
 * `ngOnInit` fills the `saisie` signal from the inputs, the form edits that same signal, and the
 * computed values follow it. Submission goes through `valider` and deletion through `supprimer`;
 * when a write succeeds, both end in `finir`, which records the phrase and closes the `Volet`.
 */
import {
  Component,
  type OnInit,
  computed,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { FormField, FormRoot, form, maxLength } from '@angular/forms/signals';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { ECRITURE_IMPOSSIBLE } from '@commun/donnees/texte-erreur';
import { Dialogues } from '@commun/kit/dialogues';
import { Choix } from '@commun/kit/directives/choix';
import { Fleches } from '@commun/kit/directives/fleches';
import { Montant } from '@commun/kit/directives/montant';
import { TempsDeVoir } from '@commun/kit/directives/temps-de-voir';
import { Icone } from '@commun/kit/icone';
import { Volet } from '@commun/kit/volet';
import { dateIso } from '@commun/regles/mois/mois';
import {
  AIDES_CATEGORIE,
  LIMITES_MOUVEMENT,
  type MouvementPerso,
  type SaisieMouvement,
  type Sens,
  categoriesMouvement,
  iconeCategorie,
  montantSigne,
  verifierMouvement,
} from '@commun/regles/perso/mouvements';
import { nombreOuZero } from '@commun/regles/perso/valeurs';
import { DonneesPerso } from './donnees-perso';
import { erreurPassagere } from './erreur-passagere';

/** Noter, corriger ou supprimer une entrée ou une dépense ; `fermer` porte la phrase d'un succès. */
@Component({
  selector: 'w-volet-mouvement',
  imports: [Choix, Fleches, FormField, FormRoot, Icone, Montant, TempsDeVoir, Volet],
  templateUrl: './volet-mouvement.html',
  styleUrl: './volet-mouvement.css',
})
export class VoletMouvement implements OnInit {
  readonly sensInitial = input<Sens>('depense');
  readonly existant = input<MouvementPerso | null>(null);
  /** Celui qui part : sans réponse, la liste dira s'il est arrivé. */
  readonly parti = output<SaisieMouvement>();
  readonly fermer = output<string | undefined>();

  protected readonly d = inject(DonneesPerso);
  /**
   * Optional: where no `Dialogues` is provided this is null, and `supprimer` has no question to
   * ask.
   */
  private readonly dialogues = inject(Dialogues, { optional: true });
  private readonly volet = viewChild.required(Volet);
  protected readonly envoi = new ActionEnCours();
  protected dit: string | undefined;

  /**
   * Starting values that `ngOnInit` replaces, because the inputs are not readable yet when fields
   * are initialised.
   */
  private readonly saisie = signal<SaisieMouvement>({
    sens: 'depense',
    montant: 0,
    categorie: '',
    libelle: '',
    date: dateIso(),
  });
  /**
   * Valid or not, a submission ends in `valider`, which runs its own checks and shows the message.
   * Without `onInvalid`, a form with an unreadable date would refuse in silence.
   */
  protected readonly f = form(
    this.saisie,
    (champ) => maxLength(champ.libelle, LIMITES_MOUVEMENT.libelle),
    { submission: { action: () => this.valider(), onInvalid: () => void this.valider() } },
  );

  protected readonly sens = computed(() => this.saisie().sens);
  protected readonly categories = computed(() =>
    categoriesMouvement(this.sens()).map((nom) => ({
      nom,
      icone: iconeCategorie(nom),
      aide: AIDES_CATEGORIE[nom] ?? null,
    })),
  );
  protected readonly titre = computed(
    () =>
      (this.existant() ? 'Modifier ' : 'Nouvelle ') +
      (this.sens() === 'entree' ? 'entrée' : 'dépense'),
  );
  /** Le solde avec ce mouvement, à la place de ce qu'il était. */
  protected readonly soldeApres = computed(() => {
    // An unknown balance stays unknown; the entry alone would look like a real total.
    const solde = this.d.solde();
    if (solde === undefined) return undefined;
    // A correction already has its id; a new movement has the one `DonneesPerso` gives for this
    // sheet's send.
    const id = this.existant()?.id ?? this.d.envoyee(this);
    const compte = this.d.mouvements()?.find((mouvement) => mouvement.id === id);
    // Removes the listed version before adding the typed one. Correcting 300 to 500 gives 300 −
    // 300 + 500, and 500 − 500 + 500 once the list has caught up. A new movement not yet listed
    // subtracts nothing.
    return solde - montantSigne(compte ?? {}) + montantSigne(this.saisie());
  });

  constructor() {
    erreurPassagere(this.envoi.erreur);
  }

  /**
   * Runs once, so a later change of `existant` does not overwrite what the user is typing.
   */
  ngOnInit(): void {
    const vu = this.existant();
    const sens = vu?.sens ?? this.sensInitial();
    // A correction keeps its own category and date, even empty, rather than receiving a default
    // that would pass for the recorded value. A new movement starts with the first category of its
    // direction and today's date.
    this.saisie.set({
      sens,
      montant: nombreOuZero(vu?.montant),
      categorie: vu ? (vu.categorie ?? '') : categoriesMouvement(sens)[0]!,
      libelle: vu?.libelle ?? '',
      date: vu ? (vu.date ?? '').slice(0, 10) : dateIso(),
    });
  }

  protected choisirSens(sens: Sens): void {
    const permises = categoriesMouvement(sens);
    // The category survives a change of direction if the new one allows it; otherwise the first
    // allowed category replaces it, so the pair stays consistent.
    this.saisie.update((s) => ({
      ...s,
      sens,
      categorie: permises.includes(s.categorie) ? s.categorie : permises[0]!,
    }));
  }

  protected quitter(): void {
    this.volet().quitter();
  }

  private async valider(): Promise<void> {
    // Un second appui peut arriver pendant que la feuille s'en va.
    if (this.dit || this.envoi.enCours() || this.d.lectureSeule()) return;
    const vu = this.existant();
    // Effacée à moitié, la date ne se lit plus : celle d'avant ne vaut pas pour elle.
    const saisie = { ...this.saisie(), ...(this.f.date().invalid() && { date: '' }) };
    const manque = verifierMouvement(saisie);
    if (manque) return this.envoi.erreur.set(manque);
    // Emitted after the checks but before the wait, so the parent knows what left even if no reply
    // comes.
    this.parti.emit(saisie);
    // Adding passes `this` so that `d.envoyee(this)` can later find the new id; a correction is
    // already identified by `vu`.
    const fait = await this.envoi.faire(
      () => (vu ? this.d.modifierMouvement(vu, saisie) : this.d.ajouterMouvement(saisie, this)),
      ECRITURE_IMPOSSIBLE,
    );
    // After a failure the sheet stays open with the entry intact, ready to be sent again.
    if (!fait) return;
    const ajoute = saisie.sens === 'entree' ? 'Entrée enregistrée' : 'Dépense enregistrée';
    this.finir(vu ? 'Modification enregistrée' : ajoute);
  }

  protected async supprimer(): Promise<void> {
    const vu = this.existant();
    if (!vu || this.envoi.enCours() || this.d.lectureSeule()) return;
    const oui = await this.dialogues?.demander({
      titre: 'Supprimer ce mouvement ?',
      texte: vu.lien
        ? 'Il vient d’un retrait de votre business : le retrait sera supprimé aussi.'
        : 'Il disparaît de vos finances et de votre solde.',
      bouton: 'Supprimer',
      danger: true,
    });
    // Compares with `false` and not with any falsy value: without a dialogue service the answer is
    // `undefined`, and the deletion goes on.
    if (oui === false) return;
    const fait = await this.envoi.faire(() => this.d.supprimerMouvement(vu), ECRITURE_IMPOSSIBLE);
    if (fait) this.finir(vu.lien ? 'Supprimé (le retrait lié du business aussi)' : 'Supprimé');
  }

  private finir(dit: string): void {
    // Set before closing, since `valider` reads it to ignore a tap made while the sheet is
    // leaving.
    this.dit = dit;
    this.volet().fermer();
  }
}
