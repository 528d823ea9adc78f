import { Component, computed, input, output } from '@angular/core';
import { Cascade } from '@commun/kit/directives/cascade';
import { Faits } from '@commun/kit/faits';
import type { ResultatEtat } from '@commun/regles/argent/etat-financier';
import { formatNombre, lireMontant } from '@commun/regles/argent/montants';
import type { Evenement } from '@commun/regles/enregistrements';

/** Un événement de la période, et qui y a participé. */
export interface EvenementEtat {
  evenement: Evenement;
  date: string;
  nb: number;
  effectif: number;
  collecte: number;
}

/** La caisse mois par mois, ou année par année, et les événements de la période. */
@Component({
  selector: 'w-ef-bas',
  imports: [Faits, Cascade],
  templateUrl: './ef-bas.html',
  styleUrl: './ef-bas.css',
})
export class EfBas {
  readonly r = input.required<ResultatEtat>();
  readonly evenements = input.required<readonly EvenementEtat[]>();
  readonly ouvrir = output<string>();

  protected readonly nombre = formatNombre;
  protected readonly demande = ({ montant }: Evenement) => lireMontant(montant);
  protected readonly motSorties = computed(() => (this.r().sorties > 0 ? 'Sorties' : 'Dépenses'));
}
