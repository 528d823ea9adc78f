import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { SourceRecus } from '../../partage/recus-suivis';
import { EspaceAVenir } from '../../provisoire/espace-a-venir';
import { EspaceMembre } from '../etat/espace-membre';

/** L'espace membre : son état, partagé par tous ses écrans. */
@Component({
  selector: 'w-coquille-membre',
  imports: [EspaceAVenir],
  providers: [EspaceMembre, { provide: SourceRecus, useExisting: EspaceMembre }],
  template: '<w-espace-a-venir [ouvert]="e.groupe()" />',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Coquille {
  protected readonly e = inject(EspaceMembre);
}
