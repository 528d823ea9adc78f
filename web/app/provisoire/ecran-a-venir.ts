import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { PageProvisoire } from './page-provisoire';

/** Tient la place d'un écran qui n'est pas encore construit. */
@Component({
  selector: 'w-ecran-a-venir',
  imports: [PageProvisoire],
  template: `
    <w-page-provisoire [titre]="titre">
      <p class="w-vide">Cet écran arrive bientôt.</p>
    </w-page-provisoire>
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class EcranAVenir {
  protected readonly titre =
    String(inject(ActivatedRoute).snapshot.title ?? '').split(' — ')[0] ?? '';
}
