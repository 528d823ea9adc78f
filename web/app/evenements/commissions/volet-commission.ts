/*
 * Shows one commission in a sheet, its members split into three role sections with a count each.
 * The sections are recomputed whenever the line changes, and a section without entries shows its
 * own sentence instead of a list. Touches on a member are passed up as an id, and closing is
 * passed up too, so the parent owns both states.
 */
import { Component, booleanAttribute, computed, input, output } from '@angular/core';
import { Volet } from '@commun/kit/volet';
import type { LigneCommission } from '@commun/regles/personnes/lignes-commissions';
import { pluriel } from '@commun/regles/textes/pluriel';
import { MembresCommission } from './membres-commission';

/**
 * The order here is the order on screen. An entry is placed by strict equality with role, so a
 * role absent from this table would appear in no section.
 */
const SECTIONS = [
  { role: 'responsable', titre: 'Responsable', vide: 'Aucun responsable désigné.' },
  { role: 'adjoint', titre: 'Adjoint', vide: 'Aucun adjoint désigné.' },
  { role: 'membre', titre: 'Membres', vide: 'Aucun autre membre.' },
];

/** Les membres d'une commission, par rôle. La fiche d'un membre s'ouvre par-dessus. */
@Component({
  selector: 'w-volet-commission',
  imports: [MembresCommission, Volet],
  template: `
    <w-volet
      retour="Commissions"
      [titre]="ligne().cm.nom ?? ''"
      [sousTitre]="nb()"
      (ferme)="ferme.emit()"
    >
      @for (s of sections(); track s.role) {
        <h3>{{ s.titre }} · {{ s.entrees.length }}</h3>
        @if (s.entrees.length) {
          <w-membres-commission detail [entrees]="s.entrees" (ouvrir)="membre.emit($event)" />
        } @else {
          <p class="w-discret">{{ s.vide }}</p>
        }
      }
      @if (gestion()) {
        <p class="w-discret roles">
          Les rôles se règlent dans la fiche de chaque membre (Modifier › Commissions).
        </p>
      }
    </w-volet>
  `,
  styles: `
    .roles {
      margin-top: var(--e5);
    }
  `,
})
export class VoletCommission {
  readonly ligne = input.required<LigneCommission>();
  readonly gestion = input(false, { transform: booleanAttribute });
  readonly ferme = output<void>();
  /** L'id du membre touché. */
  readonly membre = output<string>();

  protected readonly nb = computed(() => pluriel(this.ligne().membres.length, 'membre'));
  /**
   * Filtering keeps the order of membresTries within each section.
   */
  protected readonly sections = computed(() =>
    SECTIONS.map((section) => ({
      ...section,
      entrees: this.ligne().membresTries.filter(({ role }) => role === section.role),
    })),
  );
}
