/*
 * Hands the menu template its parts and link prefix, both required inputs from the parent, and
 * answers taps on tiles that carry an action instead of a page. A tap goes straight to one of
 * three injected services, and nothing is kept here.
 */
import { Component, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { Icone } from '@commun/kit/icone';
import { Sons } from '../../plateforme/sons/sons';
import { GuideTuvo } from '../../guide/guide-tuvo';
import { Verrou } from '../../verrou/verrou';
import type { PartieMenu, TuileMenu } from './tuile-menu';

/** Les tuiles du menu d'un espace, partie par partie. `--tuiles` en change les colonnes. */
@Component({
  selector: 'w-parties-menu',
  imports: [Icone, RouterLink],
  templateUrl: './parties-menu.html',
  styleUrl: './parties-menu.css',
})
export class PartiesMenu {
  protected readonly son = inject(Sons);
  protected readonly guide = inject(GuideTuvo);
  private readonly verrou = inject(Verrou);

  readonly parties = input.required<readonly PartieMenu[]>();
  /** Où mènent les liens. */
  readonly espace = input.required<'/g/' | '/m/'>();

  protected agir({ action }: TuileMenu): void {
    // Security is the fallback, so a tile without an action would open it too.
    if (action === 'son') this.son.ouvrir();
    else if (action === 'tuvo') this.guide.ouvrirFeuille();
    else this.verrou.ouvrirSecurite();
  }
}
