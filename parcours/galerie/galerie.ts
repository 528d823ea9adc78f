/*
 * Shows the sheets of PLANCHES one under another, below a row of accent chips and the current
 * notice when there is one. An entry is a component class: its static titre and aide fill the
 * heading, then NgComponentOutlet creates the component underneath. Touching a chip goes through
 * choisir, which moves the pressed mark and hands the accent to the kit.
 */
import { NgComponentOutlet } from '@angular/common';
import { Component, inject, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import { ACCENTS, type Accent, NOMS_ACCENTS, appliquerAccent } from '@commun/kit/accents';
import { AvisCourant } from '@commun/kit/avis';
import { PLANCHES } from './registre';

@Component({
  selector: 'g-galerie',
  imports: [NgComponentOutlet, RouterLink],
  template: `
    <main class="w-page">
      <h1 class="w-titre-page">Éléments communs</h1>
      <p class="w-discret">
        Chaque classe partagée, dans chacun de ses états. Le cadre des écrans :
        <a routerLink="/ecran" class="lien-btn">un écran entier</a>
      </p>
      <div class="w-chips accents" role="group" aria-label="Accent du groupe">
        @for (nom of accents; track nom) {
          <button
            type="button"
            class="w-chip"
            [class.on]="nom === accent()"
            [attr.aria-pressed]="nom === accent()"
            (click)="choisir(nom)"
          >
            {{ noms[nom] }}
          </button>
        }
      </div>
      @if (avis(); as a) {
        <p role="status" class="w-note">{{ a.texte }}</p>
      }
      @for (planche of planches; track planche) {
        <section class="planche">
          <header>
            <h2>{{ planche.titre }}</h2>
            <p class="w-discret">{{ planche.aide }}</p>
          </header>
          <ng-container *ngComponentOutlet="planche" />
        </section>
      }
    </main>
  `,
})
export class Galerie {
  protected readonly planches = PLANCHES;
  protected readonly accents = ACCENTS;
  protected readonly noms = NOMS_ACCENTS;
  /**
   * Decides which chip reads as pressed before the first touch; this class does not call
   * appliquerAccent for it.
   */
  protected readonly accent = signal<Accent>('foret');

  /** L'avis du moment, que l'application montre dans son bandeau. */
  protected readonly avis = inject(AvisCourant).avis;

  protected choisir(accent: Accent): void {
    // The signal only drives the chips' on class and aria-pressed, so the call after it is needed
    // for the accent to leave this component.
    this.accent.set(accent);
    appliquerAccent(accent);
  }
}
