/*
 * Shows one member as a tile on wide screens, from a summary whose rights and figures are already
 * decided. The class only words the titles and tells whether there is anything to put among the
 * actions. Its outputs carry no data, so the parent must know which member the tile stands for.
 */
import { Component, computed, input, output } from '@angular/core';
import { Etoiles } from '@commun/kit/etoiles';
import { Icone } from '@commun/kit/icone';
import { formatMontant, formatNombre } from '@commun/regles/argent/montants';
import { dateJuste } from '@commun/regles/mois/heure-juste';
import { avecRepere } from '@commun/regles/personnes/homonymes';
import { CarteCm } from '../carte/carte-cm';
import type { ApercuMembre } from './apercu-membre';

/**
 * The empty state has no entry here; titre tests for it before looking up a label.
 */
const LIBELLES_ETAT = {
  'en-retard': 'En retard',
  'a-jour': 'À jour',
  termine: 'Terminé',
} as const;

/** Un membre de la liste, sur écran large. Elle mesure sa propre largeur. */
@Component({
  selector: 'w-carte-membre',
  imports: [CarteCm, Etoiles, Icone],
  templateUrl: './carte-membre-liste.html',
  styleUrl: './carte-membre-liste.css',
})
export class CarteMembreListe {
  readonly l = input.required<ApercuMembre>();
  readonly an = input(dateJuste().getFullYear());
  readonly libAn = input('');
  readonly ouvrir = output<void>();
  readonly cotiser = output<void>();
  readonly desactiver = output<void>();

  /**
   * A label given by the parent wins; otherwise the plain year is used, such as "2026".
   */
  private readonly annee = computed(() => this.libAn() || String(this.an()));
  protected readonly titre = computed(() => {
    const { etat } = this.l();
    return etat ? `Cotisations ${this.annee()} : ${LIBELLES_ETAT[etat]}` : '';
  });
  /**
   * The plural starts at two: "1 mois payé sur 12 en 2026", but "3 mois payés"; zero stays
   * singular.
   */
  protected readonly titrePayes = computed(() => {
    const { payes } = this.l();
    return `${payes} mois payé${payes > 1 ? 's' : ''} sur 12 en ${this.annee()}`;
  });
  /**
   * A paid card counts as well as the four rights, so this is true for a card holder on whom no
   * action is allowed.
   */
  protected readonly actions = computed(() => {
    const { cm, cotiser, modifier, voir, desactiver } = this.l();
    return cm || cotiser || modifier || voir || desactiver;
  });

  protected readonly avecRepere = avecRepere;
  protected readonly formatMontant = formatMontant;
  protected readonly formatNombre = formatNombre;
}
