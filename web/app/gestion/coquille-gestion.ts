import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { SourceRecus } from '../partage/recus-suivis';
import { EspaceAVenir } from '../provisoire/espace-a-venir';
import { EspaceGestion } from './etat/espace-gestion';

/** L'espace de gestion : son état, partagé par tous ses écrans. */
@Component({
  selector: 'w-coquille-gestion',
  imports: [EspaceAVenir],
  providers: [EspaceGestion, { provide: SourceRecus, useExisting: EspaceGestion }],
  template: '<w-espace-a-venir [ouvert]="g.groupe()" />',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoquilleGestion {
  protected readonly g = inject(EspaceGestion);
}
