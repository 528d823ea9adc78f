import { NgComponentOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import { ACCENTS, type Accent, NOMS_ACCENTS, appliquerAccent } from '@commun/kit/accents';
import { PLANCHES } from './registre';

@Component({
  selector: 'app-galerie',
  imports: [NgComponentOutlet],
  template: `
    <main class="w-page">
      <h1 class="w-titre-page">Éléments communs</h1>
      <p class="w-discret">Chaque classe partagée, dans chacun de ses états.</p>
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
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Galerie {
  protected readonly planches = PLANCHES;
  protected readonly accents = ACCENTS;
  protected readonly noms = NOMS_ACCENTS;
  protected readonly accent = signal<Accent>('foret');

  protected choisir(accent: Accent): void {
    this.accent.set(accent);
    appliquerAccent(accent);
  }
}
