import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { RecuPopup } from '../paiements/recus/recu-popup';
import { SourceRecus } from '../partage/recus-suivis';
import { EspaceAVenir } from '../provisoire/espace-a-venir';
import { EspaceGestion } from './etat/espace-gestion';

/** L'espace de gestion : son état, partagé par tous ses écrans. */
@Component({
  selector: 'w-coquille-gestion',
  imports: [EspaceAVenir, RecuPopup],
  providers: [EspaceGestion, { provide: SourceRecus, useExisting: EspaceGestion }],
  template: `
    <w-espace-a-venir [ouvert]="g.groupe()" />
    @defer (when g.recusAConfirmer().length) {
      <w-recu-popup />
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoquilleGestion {
  protected readonly g = inject(EspaceGestion);
}
