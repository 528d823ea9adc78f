import { DestroyRef, computed, inject, signal } from '@angular/core';
import { chiffresCodeSix, codeSixValide, minutesSecondes } from '@commun/regles/acces/acces';

const ENTRE_DEUX_ENVOIS_MS = 30_000;
export const CODE_FAUX = 'Code incorrect ou expiré : vérifiez-le, ou demandez un nouveau code.';

/**
 * Un code à 6 chiffres envoyé à la personne : sa référence, ce qu'elle en tape, et l'attente avant
 * d'en redemander un. À créer avec la page ; `w-saisie-code` le montre.
 */
export class CodeRecu {
  /** Référence du dernier code envoyé ; vide quand aucun n'est attendu. */
  ref = '';
  readonly codeSaisi = signal('');
  readonly codeComplet = computed(() => codeSixValide(this.codeSaisi()));
  readonly erreurCode = signal('');
  readonly infoCode = signal('');

  private readonly renvoiFin = signal(0);
  private readonly maintenant = signal(0);
  /** Secondes avant de pouvoir redemander un code. */
  readonly attente = computed(() =>
    Math.max(0, Math.ceil((this.renvoiFin() - this.maintenant()) / 1000)),
  );
  readonly rebours = computed(() => minutesSecondes(this.attente()));

  private dernierEssai = '';
  private minuteur: ReturnType<typeof setInterval> | undefined;

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      clearInterval(this.minuteur);
      this.ref = '';
    });
  }

  /** Un code vient de partir ; il remplace le précédent. */
  attendre(ref: string, renvoi: boolean): void {
    this.oublier();
    this.ref = ref;
    this.dernierEssai = '';
    if (renvoi) this.infoCode.set('Nouveau code envoyé : seul le dernier code reçu est valable.');
    this.maintenant.set(Date.now());
    this.renvoiFin.set(Date.now() + ENTRE_DEUX_ENVOIS_MS);
    clearInterval(this.minuteur);
    this.minuteur = setInterval(() => {
      this.maintenant.set(Date.now());
      if (!this.attente()) clearInterval(this.minuteur);
    }, 1000);
  }

  /** Garde les chiffres tapés ; vrai quand ils font un code qui n'a pas encore été essayé. */
  saisir(texte: string): boolean {
    this.codeSaisi.set(chiffresCodeSix(texte));
    this.erreurCode.set('');
    return this.codeComplet() && this.codeSaisi() !== this.dernierEssai;
  }

  /** Le code à vérifier, ou `null` s'il manque des chiffres ou si aucun code n'est attendu. */
  essayer(): { ref: string; code: string } | null {
    if (!this.codeComplet()) return null;
    if (!this.ref) {
      // Le code a déjà servi, mais la suite s'est perdue en route : il en faut un autre.
      this.erreurCode.set(CODE_FAUX);
      return null;
    }
    this.dernierEssai = this.codeSaisi();
    this.erreurCode.set('');
    this.infoCode.set('');
    return { ref: this.ref, code: this.codeSaisi() };
  }

  /** Le code a servi, ou la personne revient en arrière. */
  oublier(): void {
    this.ref = '';
    this.codeSaisi.set('');
    this.erreurCode.set('');
    this.infoCode.set('');
  }
}
