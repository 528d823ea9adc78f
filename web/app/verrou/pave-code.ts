import { Component, ElementRef, inject, input, output } from '@angular/core';
import { Icone } from '@commun/kit/icone';
import { pluriel } from '@commun/regles/textes/pluriel';
import { ecouterAvantLaPage } from './avant-la-page';

/** Quatre points et leurs touches ; le clavier de l'ordinateur tape aussi. */
@Component({
  selector: 'w-pave-code',
  imports: [Icone],
  templateUrl: './pave-code.html',
  styleUrl: './pave-code.css',
})
export class PaveCode {
  /** Nombre de chiffres tapés. */
  readonly saisis = input(0);
  /** Chaque refus l'avance, et les points tremblent. */
  readonly secousse = input(0);
  /** Un chiffre, ou « x » pour effacer. */
  readonly touche = output<string>();

  protected readonly pluriel = pluriel;
  protected readonly chiffres = ['1', '2', '3', '4', '5', '6', '7', '8', '9'];
  private readonly hote: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    ecouterAvantLaPage('keydown', (e) => this.surClavier(e));
  }

  private surClavier(e: KeyboardEvent): void {
    // Recouvert par le verrou, le choix du code n'entend plus rien.
    if (this.hote.closest('[inert]') || e.ctrlKey || e.metaKey || e.altKey) return;
    if (e.target instanceof Element && e.target.matches('input, textarea, select')) return;
    if (e.key !== 'Backspace' && !/^\d$/.test(e.key)) return;
    e.preventDefault();
    this.touche.emit(e.key === 'Backspace' ? 'x' : e.key);
  }
}
