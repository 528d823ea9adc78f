/*
 * Shows the accents as a radio group and writes the picked one to the group's record. A pick is
 * first parked in a map keyed by group, then a single running call drains that map through
 * EcritureReglage, so a pick made during a write waits for it. The ticked swatch is derived from
 * the open group, not from the parked pick.
 */
import { Component, booleanAttribute, computed, inject, input } from '@angular/core';
import {
  ACCENTS,
  type Accent,
  NOMS_ACCENTS,
  accentDuGroupe,
  couleurAccent,
} from '@commun/kit/accents';
import { Choix } from '@commun/kit/directives/choix';
import { Fleches } from '@commun/kit/directives/fleches';
import { Icone } from '@commun/kit/icone';
import { EspaceGestion } from '../etat/gestion/espace-gestion';
import { EcritureReglage } from './ecriture-reglage';

/** La couleur du groupe, pour tous ses comptes : les coquilles la suivent d'elles-mêmes. */
@Component({
  selector: 'w-apparence',
  imports: [Choix, Fleches, Icone],
  template: `
    @if (!compacte()) {
      <h2>Apparence</h2>
      <p class="w-discret">
        Couleur du groupe « {{ g.groupe()?.nom }} » : elle s'applique à tout son espace, pour tous
        ses comptes.
      </p>
    }
    <div class="teintes" role="radiogroup" aria-label="Couleur du groupe">
      @for (accent of accents; track accent.id) {
        <button
          [wChoix]="accent.id"
          [choisi]="actuel()"
          [attr.aria-label]="accent.nom"
          [title]="accent.nom"
          [disabled]="bloque()"
          (choisiChange)="choisir($event)"
        >
          <span class="teinte" [style.color]="accent.couleur">
            @if (accent.id === actuel()) {
              <w-icone nom="coche" [taille]="20" />
            }
          </span>
          @if (!compacte()) {
            <small>{{ accent.nom }}</small>
          }
        </button>
      }
    </div>
  `,
  styleUrl: './apparence.css',
  host: { '[class.w-carte]': '!compacte()', '[class.compacte]': 'compacte()' },
})
export class Apparence {
  protected readonly g = inject(EspaceGestion);
  private readonly ecriture = new EcritureReglage();

  /** Les seules pastilles, pour une ligne du menu. */
  readonly compacte = input(false, { transform: booleanAttribute });
  readonly lectureSeule = input(false, { transform: booleanAttribute });

  protected readonly accents = ACCENTS.map((id) => ({
    id,
    nom: NOMS_ACCENTS[id],
    couleur: couleurAccent(id),
  }));
  protected readonly actuel = computed(() => accentDuGroupe(this.g.groupe()));
  /**
   * The template disables its buttons on this, and choisir tests it again before parking anything.
   */
  protected readonly bloque = computed(() => this.lectureSeule() || !this.g.estAdmin);

  /** La dernière touchée dans chaque groupe, tant qu'elle n'est pas partie. */
  private readonly voulues = new Map<string, { accent: Accent; dit: string }>();

  protected async choisir(accent: Accent): Promise<void> {
    const groupe = this.g.groupe();
    if (!groupe || this.bloque()) return;
    const libre = !this.ecriture.enCours();
    // Skipped while a write runs: with blue shown and red being written, a tap on blue must still
    // be parked, or red would win.
    if (libre && accent === this.actuel()) return;
    const dit = `Accent ${NOMS_ACCENTS[accent]} pour « ${groupe.nom ?? ''} »`;
    // One entry per group, so a newer tap replaces the waiting one. The sentence is built now,
    // while the group it names is still the open one.
    this.voulues.set(groupe.id, { accent, dit });
    // Essayées vite l'une après l'autre : celle qui s'écrit sera suivie de la dernière.
    if (!libre) return;
    // A Map also visits entries set during its own loop, so a pick parked during the await gets
    // its turn here.
    for (const [groupeId, voulue] of this.voulues) {
      // Removed before the await: removing it afterwards would also drop a newer pick parked under
      // the same group meanwhile.
      this.voulues.delete(groupeId);
      await this.ecriture.ecrire({ accent: voulue.accent }, voulue.dit, { groupeId });
    }
  }
}
