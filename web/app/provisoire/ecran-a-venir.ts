/*
 * Shows a waiting message under the title of the current route. The title appears once: in the
 * member header when EspaceMembre can be injected, otherwise in the page itself, which receives an
 * empty title in the first case.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { EnteteMembre } from '../espace-membre/etat/entete-membre';
import { EspaceMembre } from '../espace-membre/etat/espace-membre';
import { PageProvisoire } from './page-provisoire';

/** Tient la place d'un écran qui n'est pas encore construit. */
@Component({
  selector: 'w-ecran-a-venir',
  imports: [EnteteMembre, PageProvisoire],
  template: `
    @if (membre) {
      <w-entete-membre [titre]="titre" />
    }
    <w-page-provisoire [titre]="membre ? '' : titre">
      <p class="w-vide">Cet écran arrive bientôt.</p>
    </w-page-provisoire>
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class EcranAVenir {
  /**
   * Null wherever no injector provides EspaceMembre; without `optional` the injection would throw
   * there.
   */
  protected readonly membre = inject(EspaceMembre, { optional: true });
  /**
   * Keeps what precedes the first spaced dash: "Prêts — Groupe" gives "Prêts".
   */
  protected readonly titre =
    String(inject(ActivatedRoute).snapshot.title ?? '').split(' — ')[0] ?? '';
}
