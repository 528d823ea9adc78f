/*
 * Presents one Wave account of the payment form: what it has received against its ceiling, and
 * what is wrong with its link. The parent owns the account: values derive from the compte input,
 * and edits go back as partial changes through saisi.
 */
import { Component, booleanAttribute, computed, input, output } from '@angular/core';
import { Tel } from '@commun/kit/champ-tel';
import { Montant } from '@commun/kit/directives/montant';
import { Icone } from '@commun/kit/icone';
import { formatNombre } from '@commun/regles/argent/montants';
import {
  type CompteWaveSaisi,
  WAVE_SANS_LIEN,
  lienFaux,
  waveSansLien,
} from './formulaire-encaissement';

/** Un compte Wave Business du groupe : le principal, ou un de secours. */
@Component({
  selector: 'w-compte-wave',
  imports: [Icone, Montant, Tel],
  templateUrl: './compte-wave.html',
  styleUrl: './compte-wave.css',
  host: { '[class.eteint]': '!compte().actif' },
})
export class CompteWaveGroupe {
  readonly compte = input.required<CompteWaveSaisi>();
  /** 0 : le compte principal. */
  readonly rang = input.required<number>();
  readonly desactive = input(false, { transform: booleanAttribute });
  readonly saisi = output<Partial<CompteWaveSaisi>>();
  readonly retire = output();

  /**
   * A ceiling of 0 means none, so the account is never full; at 500 for 500 it is.
   */
  protected readonly plein = computed(() => {
    const { plafond, recu } = this.compte();
    return plafond > 0 && recu >= plafond;
  });
  /**
   * Capped, since receipts can pass the ceiling: 750 for 500 gives 150, returned as 100.
   */
  protected readonly part = computed(() =>
    Math.min(100, (this.compte().recu / this.compte().plafond) * 100),
  );
  /** Ce que le lien a de travers. */
  protected readonly defaut = computed(() => {
    if (lienFaux(this.compte().lien)) return 'Le lien commence par https://';
    return waveSansLien(this.compte()) ? WAVE_SANS_LIEN : '';
  });
  protected readonly nombre = formatNombre;
}
