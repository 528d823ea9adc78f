/*
 * Displays a loan's repayment schedule as a numbered list, one row per instalment. It accepts bare
 * instalments from a simulation as well as instalments with a follow-up state, and a computed
 * signal brings both to one row shape, so the template needs no knowledge of where they come from.
 */
import { Component, computed, input } from '@angular/core';
import { Icone } from '@commun/kit/icone';
import { formatNombre } from '@commun/regles/argent/montants';
import type { EcheancePret } from '@commun/regles/prets/enregistrements';
import { moisLisible } from '@commun/regles/prets/mois-prets';
import { LIBELLE_ECHEANCE, type EcheanceSuivie } from '@commun/regles/prets/suivi';

/** Ce qui est à rendre chaque mois : la petite calebasse se remplit quand il est payé. */
@Component({
  selector: 'w-echeancier',
  imports: [Icone],
  template: `
    <h3>Échéancier</h3>
    <ol>
      @for (e of lignes(); track $index; let i = $index) {
        <li>
          <span [class]="'w-tour petit ' + e.classe">
            @if (e.etat === 'paye') {
              <w-icone nom="coche" [taille]="16" [trait]="3" />
            } @else {
              {{ i + 1 }}
            }
          </span>
          <div>
            {{ mois(e.mois) }}
            @if (e.note) {
              <small [class.w-sort]="e.etat === 'retard'">{{ e.note }}</small>
            }
          </div>
          <b class="w-montant">{{ nombre(e.montant) }}{{ unite() }}</b>
        </li>
      }
    </ol>
  `,
  styleUrl: './echeancier.css',
})
export class Echeancier {
  /** Avec leur état, pour un prêt accordé. */
  readonly echeances = input.required<readonly (EcheancePret | EcheanceSuivie)[]>();
  /** Écrite après chaque montant. */
  readonly unite = input('');

  protected readonly mois = moisLisible;
  protected readonly nombre = formatNombre;
  protected readonly lignes = computed(() =>
    this.echeances().map((e) => {
      // A bare instalment has no state, so it gets neutral values: its row shows its number,
      // without a special class or a note.
      if (!('etat' in e)) return { ...e, etat: null, classe: '', note: '' };
      // Only a partial payment adds the amount already covered. With 2 of 5 paid, the label is
      // followed by « · 2 payés », while the row's main amount stays 5.
      const verse = e.etat === 'partiel' ? ` · ${formatNombre(e.couvert)} payés` : '';
      return {
        ...e,
        classe: e.etat === 'encours' ? 'a-payer' : e.etat,
        note: e.etat === 'avenir' ? '' : LIBELLE_ECHEANCE[e.etat] + verse,
      };
    }),
  );
}
