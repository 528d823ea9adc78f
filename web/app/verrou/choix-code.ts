/*
 * Drives the entry of a four-digit code for three purposes: typing the account's code, choosing a
 * new one, or changing it. The step is not stored: it is derived from the mode, the accepted
 * current code and the length of the first entry, so editing those values is what moves the
 * screen. Keys fill `c1` or `c2`, and the last digit sends the code by itself. A refusal clears
 * both entries.
 */
import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { TextesApp } from '@commun/donnees/textes-app';
import { Modale } from '@commun/kit/modale';
import { CodeCompte } from './code-compte';
import { FondVerrou } from './fond-verrou';
import { PaveCode } from './pave-code';
import { Propositions } from './propositions';
import { Verrou } from './verrou';

/** Chaque étape : son titre, son explication et l'aide sous les points. */
const ETAPES = {
  compte: ['compte-titre', 'compte-intro', 'Le même que sur vos autres appareils.'],
  actuel: ['actuel-titre', 'actuel-intro', 'Votre code actuel.'],
  premier: ['choisir-titre', 'choisir-intro', 'Vous le saisirez deux fois.'],
  second: ['confirmer-titre', 'choisir-intro', 'Saisissez-le une seconde fois.'],
} as const;

/** Choisir le code du compte, le saisir sur un nouvel appareil, ou le changer. */
@Component({
  selector: 'w-choix-code',
  imports: [FondVerrou, Modale, PaveCode],
  templateUrl: './choix-code.html',
  styleUrl: './choix-code.css',
})
export class ChoixCode {
  protected readonly v = inject(Verrou);
  protected readonly code = inject(CodeCompte);
  protected readonly propositions = inject(Propositions);
  private readonly textes = inject(TextesApp);

  // Une nouvelle étape repart de zéro.
  private readonly c1 = linkedSignal({ source: this.v.choixMode, computation: () => '' });
  private readonly c2 = linkedSignal({ source: this.v.choixMode, computation: () => '' });
  /** Le code actuel, une fois accepté. */
  private readonly actuel = signal('');
  protected readonly erreur = signal('');
  protected readonly aide = signal(false);
  protected readonly secousse = signal(0);
  /**
   * Checked by `taper` and `continuer`; a plain field suffices as no computed value depends on it.
   */
  private envoi = false;

  protected readonly changement = computed(() => this.v.choixMode() === 'changer');
  /**
   * When changing: "actuel" until the current code is accepted, then "premier", then "second" once
   * `c1` holds 4 digits. Erasing one of those digits leads back to "premier".
   */
  protected readonly etape = computed<keyof typeof ETAPES>(() => {
    if (this.v.choixMode() === 'saisir') return 'compte';
    if (this.changement() && !this.actuel()) return 'actuel';
    return this.c1().length === 4 ? 'second' : 'premier';
  });
  /** Un code déjà connu ne se tape qu'une fois. */
  protected readonly unique = computed(() => ['compte', 'actuel'].includes(this.etape()));
  protected readonly saisie = computed(() => (this.etape() === 'second' ? this.c2() : this.c1()));

  protected readonly titre = computed(() => {
    const nouveau = this.etape() === 'premier' && this.changement();
    return this.t(nouveau ? 'nouveau-titre' : ETAPES[this.etape()][0]);
  });
  protected readonly intro = computed(() => this.t(ETAPES[this.etape()][1]));
  protected readonly consigne = computed(() => ETAPES[this.etape()][2]);

  protected t(cle: string): string {
    return this.textes.t(`verrou.${cle}`);
  }

  protected taper(touche: string): void {
    if (this.envoi) return;
    this.erreur.set('');
    const effacer = touche === 'x';
    // Effacer au début du second code revient dans le premier.
    const second = this.etape() === 'second' && !(effacer && !this.c2());
    // Chosen before the update, since the update can itself change the step. With `c1` full and
    // `c2` empty, erasing takes the last digit of `c1`.
    const entree = second ? this.c2 : this.c1;
    entree.update((code) => (effacer ? code.slice(0, -1) : (code + touche).slice(0, 4)));
    // The fourth digit of a first choice sends nothing: filling `c1` is enough to move to the
    // second entry.
    if (effacer || entree().length < 4) return;
    if (this.unique()) void this.envoyer();
    else if (second) void this.enregistrer();
  }

  protected continuer(): void {
    if (this.envoi) return;
    // Unlike `taper`, which waits silently for more digits, this says what is missing.
    if (this.c1().length < 4) this.erreur.set('Le code doit faire 4 chiffres.');
    else if (this.unique()) void this.envoyer();
    else if (this.c2().length < 4) this.erreur.set('Saisissez-le une seconde fois.');
    else void this.enregistrer();
  }

  private async enregistrer(): Promise<void> {
    const refus = await this.attendre(
      this.code.enregistrerCode(this.c1(), this.c2(), this.actuel()),
    );
    if (refus) this.refuser(refus);
  }

  private async envoyer(): Promise<void> {
    // The code and the step are read before waiting, so the reply is handled according to what was
    // actually sent.
    const code = this.c1();
    const actuel = this.etape() === 'actuel';
    const refus = await this.attendre(
      actuel ? this.code.verifierCodeActuel(code) : this.code.saisirCodeCompte(code),
    );
    // This reply leaves the entry in place and shows neither error nor shake here.
    if (refus === 'bloque') return;
    if (refus) this.refuser(refus);
    else if (actuel) {
      this.actuel.set(code);
      // Once the current code is accepted, a `c1` still holding 4 digits would skip straight to
      // "second"; emptying it opens "premier".
      this.c1.set('');
    }
  }

  /** Un seul envoi à la fois : les touches attendent sa réponse. */
  private async attendre(envoi: Promise<string>): Promise<string> {
    this.envoi = true;
    try {
      // The `await` matters: returning the bare promise would run `finally` at once and let keys
      // through before the reply.
      return await envoi;
    } finally {
      this.envoi = false;
    }
  }

  private refuser(refus: string): void {
    this.erreur.set(refus);
    // Both entries go, so a refused new code starts again at the first one. The accepted current
    // code is kept and need not be retyped.
    this.c1.set('');
    this.c2.set('');
    // A counter rather than a flag, so two refusals in a row still produce a new value each time.
    this.secousse.update((n) => n + 1);
  }
}
