import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { Icone } from '@commun/kit/icone';
import type { Groupe } from '@commun/regles/enregistrements';
import { initialesGroupe } from '@commun/regles/groupe/groupe-choisi';

/** Le rond d'un groupe : son logo, sinon ses initiales, sinon un bâtiment. */
@Component({
  selector: 'w-marque-groupe',
  imports: [Icone],
  template: `
    @if (groupe()?.logo; as logo) {
      <img alt="" [src]="logo" />
    } @else if (initiales()) {
      {{ initiales() }}
    } @else {
      <w-icone nom="landmark" />
    }
  `,
  host: { class: 'w-groupe-logo', 'aria-hidden': 'true' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class MarqueGroupe {
  readonly groupe = input.required<Pick<Groupe, 'nom' | 'logo'> | null | undefined>();
  protected readonly initiales = computed(() => initialesGroupe(this.groupe()?.nom));
}
