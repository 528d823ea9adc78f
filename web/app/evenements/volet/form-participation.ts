/*
 * Drives the entry form for a contribution, mainly its member search box with a suggestion list.
 * The entered data and the options live in the SaisieParticipation received as input; this
 * component keeps just the list's open state, the highlighted rank and its timers. Typing or arrow
 * keys open the list, and a choice, Escape or a lasting loss of focus closes it. Delayed steps go
 * through one helper, so destroying the component cancels them.
 */
import {
  Component,
  DestroyRef,
  ElementRef,
  computed,
  effect,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { FormField, FormRoot } from '@angular/forms/signals';
import { Fleches } from '@commun/kit/directives/fleches';
import { Montant } from '@commun/kit/directives/montant';
import { TempsDeVoir } from '@commun/kit/directives/temps-de-voir';
import { Icone } from '@commun/kit/icone';
import { ecranLarge } from '@commun/kit/largeur-ecran';
import { LogoMode } from '@commun/kit/logo-mode';
import { MODES_VERSEMENT } from '@commun/regles/evenements/evenements';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import type { OptionMembre, SaisieParticipation } from './saisie-participation';

/** Le temps que le volet soit en place. */
const ARRIVEE_MS = 260;
/** Un appui sur la liste passe avant la perte du focus qui la ferme. */
const DEPART_MS = 120;

/** Qui a versé, combien, quand et comment ; ce qui est saisi appartient à la fiche. */
@Component({
  selector: 'w-form-participation',
  imports: [Fleches, FormField, FormRoot, Icone, LogoMode, Montant, TempsDeVoir],
  templateUrl: './form-participation.html',
  styleUrl: './form-participation.css',
})
export class FormParticipation {
  readonly s = input.required<SaisieParticipation>();

  protected readonly g = inject(EspaceGestion);
  protected readonly large = ecranLarge();
  private readonly champ = viewChild.required<ElementRef<HTMLInputElement>>('membre');
  /**
   * Timers still pending; those that have fired remove themselves.
   */
  private readonly minuteurs = new Set<ReturnType<typeof setTimeout>>();

  protected readonly modes = MODES_VERSEMENT;
  protected readonly ouverte = signal(false);
  protected readonly curseur = signal(0);
  /**
   * The list can shrink under the cursor: rank 5 with 3 options left gives 2. With no options it
   * gives -1, which is why Enter checks the length before choosing.
   */
  protected readonly vise = computed(() => Math.min(this.curseur(), this.s().options().length - 1));

  constructor() {
    inject(DestroyRef).onDestroy(() => this.minuteurs.forEach(clearTimeout));
    effect(() => {
      // Reading demande() makes the effect run again on a new request.
      if (this.s().demande()) this.plusTard(() => this.arriver(), ARRIVEE_MS);
    });
  }

  protected taper(texte: string): void {
    this.s().taper(texte);
    // New text brings other options, so the highlight returns to the first.
    this.curseur.set(0);
    this.ouverte.set(true);
  }

  protected choisir(option: OptionMembre): void {
    this.s().choisir(option);
    this.ouverte.set(false);
  }

  protected vider(): void {
    this.s().taper('');
    // Pressing a clear button takes the focus away; giving it back lets the person type the next
    // name directly.
    this.champ().nativeElement.focus();
  }

  protected fermerListe(): void {
    this.plusTard(() => {
      // If the focus has come back to the field during the delay, the list stays open.
      if (document.activeElement !== this.champ().nativeElement) this.ouverte.set(false);
    }, DEPART_MS);
  }

  protected clavier(touche: KeyboardEvent): void {
    const options = this.s().options();
    // Any key other than the two arrows gives undefined and goes on to the cases that need an open
    // list.
    const pas = { ArrowDown: 1, ArrowUp: -1 }[touche.key];
    if (pas) {
      if (pas > 0) this.ouverte.set(true);
      const nb = options.length;
      // Wraps at both ends: with 3 options, going up from rank 0 gives (0 - 1 + 3) % 3 = 2. Adding
      // nb avoids a negative remainder, and an empty list stays at 0 rather than dividing by zero.
      this.curseur.update((rang) => (nb ? (rang + pas + nb) % nb : 0));
    } else if (!this.ouverte()) return;
    else if (touche.key === 'Enter' && options.length) this.choisir(options[this.vise()]!);
    else if (touche.key === 'Escape') this.ouverte.set(false);
    else return;
    // Une touche prise par la liste ne ferme pas la fiche, et n'envoie pas le formulaire.
    touche.preventDefault();
  }

  private arriver(): void {
    // Quelqu'un de plus rapide tape déjà ailleurs.
    if (document.activeElement?.matches('input, select, textarea')) return;
    const champ = this.champ().nativeElement;
    // The scroll position is set here, then the focus is told not to scroll, so the browser does
    // not move the sheet a second time.
    champ.closest('.t-corps')?.scrollTo({ top: 0 });
    champ.focus({ preventScroll: true });
  }

  private plusTard(action: () => void, ms: number): void {
    const minuteur = setTimeout(() => {
      this.minuteurs.delete(minuteur);
      action();
    }, ms);
    this.minuteurs.add(minuteur);
  }
}
