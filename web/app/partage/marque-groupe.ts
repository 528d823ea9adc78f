/*
 * Draws a decorative badge from a group's logo or name. The template tries the logo first and
 * turns to the initials without one. The host is hidden from screen readers, so the badge cannot
 * be the sole place where the group is named.
 */
import { Component, computed, input } from '@angular/core';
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
  styles: `
    /* Dans l'en-tête, devant le titre de la page. */
    :host(.petite) {
      display: inline-grid;
      width: 28px;
      height: 28px;
      margin-right: var(--e2);
      font-size: 11px;
      vertical-align: middle;
    }
  `,
  host: { class: 'w-groupe-logo', 'aria-hidden': 'true' },
})
export class MarqueGroupe {
  /**
   * Must be bound, but may be null or undefined, for instance while the group is still loading.
   */
  readonly groupe = input.required<Pick<Groupe, 'nom' | 'logo'> | null | undefined>();
  protected readonly initiales = computed(() => initialesGroupe(this.groupe()?.nom));
}
