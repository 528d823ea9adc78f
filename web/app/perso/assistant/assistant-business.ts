import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import type { ProfilBusiness } from '@commun/regles/perso/business';

/** Met en place un petit commerce, ou le change ; `fini` porte la phrase d'un enregistrement. */
@Component({
  selector: 'w-assistant-business',
  template: '',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AssistantBusiness {
  readonly initial = input<ProfilBusiness | null>(null);
  readonly premiere = input(true);
  readonly fini = output<string | undefined>();
}
