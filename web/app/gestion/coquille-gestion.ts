import { ChangeDetectionStrategy, Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { EspaceGestion } from './espace-gestion';

/** L'espace de gestion : son état, partagé par tous ses écrans. */
@Component({
  selector: 'w-coquille-gestion',
  imports: [RouterOutlet],
  providers: [EspaceGestion],
  template: '<router-outlet />',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoquilleGestion {}
