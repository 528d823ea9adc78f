import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { Sons } from '../plateforme/sons/sons';

/** Tient la place d'un écran qui n'est pas encore construit. */
@Component({
  selector: 'w-ecran-a-venir',
  template: `
    <main class="w-page">
      <h1 class="w-titre-page">{{ titre }}</h1>
      <p class="w-vide">Cet écran arrive bientôt.</p>
      <button type="button" class="w-btn" (click)="son.ouvrir()">
        Son des clics : {{ son.actif() ? son.nomDuSon() : 'coupé' }}
      </button>
    </main>
  `,
  styles: '.w-titre-page { padding-block: var(--e5); }',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class EcranAVenir {
  protected readonly son = inject(Sons);
  protected readonly titre = String(inject(ActivatedRoute).snapshot.title ?? '').split(' — ')[0];
}
