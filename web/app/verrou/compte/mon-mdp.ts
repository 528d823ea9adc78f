/*
 * Runs the password change form of an account page, from opening to the server's answer. Typing
 * fills one signal, from which a computed value derives the first mistake; enregistrer sends the
 * change only when there is none. A refusal, local or from the server, takes the same path: a
 * message, then focus on the field to correct if it is known. Closing wipes what was typed.
 */
import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  ElementRef,
  computed,
  inject,
  input,
  signal,
  viewChild,
  viewChildren,
} from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { enErreurApi, mdpRefuse } from '@commun/donnees/erreur-api';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { Icone } from '@commun/kit/icone';
import { IdConnexion } from '@commun/kit/id-connexion';
import { VoirMdp } from '@commun/kit/voir-mdp';
import type { Membre } from '@commun/regles/enregistrements';
import { erreurMotDePasse } from '@commun/regles/acces/mot-de-passe';
import { Acces } from '../../partage/acces';

type CleChamp = 'actuel' | 'nouveau' | 'conf';

/**
 * Serves as both the starting value and the reset value. It can be shared because saisir builds a
 * new object instead of changing this one.
 */
const VIDE: Readonly<Record<CleChamp, string>> = { actuel: '', nouveau: '', conf: '' };

/** La ligne « Mot de passe » d'une page de compte, et le formulaire qu'elle ouvre sur place. */
@Component({
  selector: 'w-mon-mdp',
  imports: [Icone, IdConnexion, NgTemplateOutlet, VoirMdp],
  templateUrl: './mon-mdp.html',
  styleUrl: './mon-mdp.css',
})
export class MonMdp {
  private readonly k = inject(ClientDonnees);
  private readonly acces = inject(Acces);

  /** La fiche de la personne : son mot de passe ne doit contenir ni son nom ni son numéro. */
  readonly compte = input<Membre | null>(null);

  /**
   * Each cle also names a key of valeurs and, prefixed with mm-, the input id that viser looks
   * for.
   */
  protected readonly champs = [
    { cle: 'actuel', libelle: 'Mot de passe actuel' },
    { cle: 'nouveau', libelle: 'Nouveau mot de passe' },
    { cle: 'conf', libelle: 'Confirmer le nouveau mot de passe' },
  ] as const;
  protected readonly valeurs = signal(VIDE);
  protected readonly ouvert = signal(false);
  protected readonly voir = signal(false);
  protected readonly enCours = signal(false);
  protected readonly fait = signal(false);
  /** Pourquoi rien n'est changé, et le champ à corriger quand on le connaît. */
  protected readonly avis = signal<{ t: string; champ: CleChamp | null } | null>(null);

  /** La première faute de la saisie ; `null` quand elle peut partir. */
  protected readonly probleme = computed(() => {
    // The order decides which mistake is shown. With 'abc' as current password and everything else
    // empty, the first test passes and the new password is judged next; the comparisons come last,
    // once that password is acceptable in itself.
    const { actuel, nouveau, conf } = this.valeurs();
    const faute = (champ: CleChamp, t: string) => ({ t, champ });
    if (!actuel) return faute('actuel', 'Saisissez votre mot de passe actuel');
    const refus = erreurMotDePasse(nouveau, this.compte());
    if (refus) return faute('nouveau', refus);
    if (nouveau !== conf) {
      return faute('conf', 'Les deux nouveaux mots de passe ne sont pas identiques');
    }
    if (nouveau === actuel) {
      return faute('nouveau', "Le nouveau mot de passe doit être différent de l'actuel");
    }
    return null;
  });

  private readonly saisies = viewChildren<ElementRef<HTMLInputElement>>('saisie');
  private readonly ligne = viewChild<ElementRef<HTMLElement>>('ligne');

  ouvrir(): void {
    this.ouvert.set(true);
    this.fait.set(false);
    this.avis.set(null);
    // Deferred because the inputs are not on the page yet when ouvert has just changed; viser
    // would find nothing to focus.
    setTimeout(() => this.viser('actuel'));
  }

  fermer(): void {
    this.ouvert.set(false);
    this.voir.set(false);
    // The passwords typed do not outlive the form, whether it closes after a success or is
    // abandoned.
    this.valeurs.set(VIDE);
    this.avis.set(null);
    // Le focus est parti avec le formulaire, sauf si la personne est déjà ailleurs.
    setTimeout(() => {
      if (document.activeElement === document.body) this.ligne()?.nativeElement.focus();
    });
  }

  protected val(cle: CleChamp): string {
    return this.valeurs()[cle];
  }

  protected saisir(cle: CleChamp, evenement: Event): void {
    const { value } = evenement.target as HTMLInputElement;
    // A new object is needed for the signal to notify, and so for probleme to be computed again.
    this.valeurs.update((valeurs) => ({ ...valeurs, [cle]: value }));
    // The message spoke of the previous input, so it goes at the first keystroke.
    this.avis.set(null);
  }

  async enregistrer(): Promise<void> {
    // A second submission while the first is still waiting is ignored; the finally block below
    // lifts this bar after success and failure alike.
    if (this.enCours()) return;
    const probleme = this.probleme();
    if (probleme) {
      this.refuser(probleme);
      return;
    }
    this.enCours.set(true);
    this.avis.set(null);
    const { actuel, nouveau } = this.valeurs();
    try {
      await this.k.changerMonMdp(actuel, nouveau);
      // Gardé depuis la connexion, l'ancien ferait refuser un nouveau code de verrou.
      this.acces.oublierMdpPourCode();
      this.fermer();
      this.fait.set(true);
    } catch (cause) {
      this.refuser(refusDuServeur(cause));
    } finally {
      this.enCours.set(false);
    }
  }

  private refuser(avis: { t: string; champ: CleChamp | null }): void {
    this.avis.set(avis);
    if (avis.champ) this.viser(avis.champ);
  }

  /**
   * Does nothing when no input has the wanted id, for instance if the form has closed in the
   * meantime.
   */
  private viser(cle: CleChamp): void {
    this.saisies()
      .find((saisie) => saisie.nativeElement.id === `mm-${cle}`)
      ?.nativeElement.focus();
  }
}

function refusDuServeur(cause: unknown): { t: string; champ: CleChamp | null } {
  const { code } = enErreurApi(cause);
  // Tested first because a wrong current password is the one server refusal tied to a field. The
  // others return a null champ, and refuser then leaves the focus where it is.
  if (mdpRefuse(cause)) {
    return { t: 'Mot de passe actuel incorrect', champ: 'actuel' };
  }
  if (code === 'auth/too-many-requests') {
    return { t: "Trop d'essais : réessayez dans quelques minutes", champ: null };
  }
  return { t: texteErreurAppel(cause, 'Changement impossible'), champ: null };
}
