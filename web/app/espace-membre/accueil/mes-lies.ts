/*
 * Shows the people the member pays for, one at a time, with their months for the year on view.
 * `place` keeps the position asked for, `index` holds it within the current list, and `vue`
 * gathers the name, amount and grid of the person found there. `aller` moves by one step and stops
 * at both ends.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { estLa } from '@commun/donnees/listes-suivies';
import { Suivi } from '@commun/kit/suivi';
import { formatMontant, formatNombre } from '@commun/regles/argent/montants';
import { anneeCivileDuMois } from '@commun/regles/mois/mois';
import { initialesMembre, nomComplet } from '@commun/regles/personnes/noms';
import { grilleDesMois } from '@commun/regles/personnes/statuts';
import { EspaceMembre } from '../../etat/membre/espace-membre';
import { Passages } from './passages';

/** Les personnes pour qui il paie, l'une après l'autre, mois par mois. */
@Component({
  selector: 'w-mes-lies',
  imports: [Passages, Suivi],
  templateUrl: './mes-lies.html',
  styleUrl: './mes-lies.css',
})
export class MesLies {
  protected readonly e = inject(EspaceMembre);

  private readonly place = signal(0);
  /**
   * Held within bounds on reading, since the list can shrink: a place of 3 with two people left
   * gives 1. An empty list gives 0, where `vue` finds nobody and returns null.
   */
  protected readonly index = computed(() =>
    Math.max(0, Math.min(this.place(), this.e.lies().length - 1)),
  );
  protected readonly vue = computed(() => {
    const lie = this.e.lies()[this.index()];
    if (!lie) return null;
    const date = new Date(this.e.aujourdhui());
    const { desLies } = this.e.listes;
    // Sans elles, tous les mois sembleraient en retard.
    const versements = estLa(desLies) ? desLies.docs() : undefined;
    // `r` stays undefined until the payments are there, while the name and the monthly amount can
    // already be shown.
    return {
      lie,
      nom: nomComplet(lie),
      initiales: initialesMembre(lie),
      mensuel: formatMontant(lie.montant),
      r: versements && grilleDesMois(lie, versements, this.e.anneeVue(), this.e.groupe(), date),
    };
  });
  protected readonly nombre = formatNombre;

  protected aller(pas: 1 | -1): void {
    const dernier = this.e.lies().length - 1;
    // Starts from `index()`, not from `place()`: with a place of 3 left over in a list of two, a
    // step back goes to 0. From 3 it would go to 2, held at 1, and nothing would move.
    this.place.set(Math.max(0, Math.min(this.index() + pas, dernier)));
  }

  protected titreMois(mois: string): string {
    return `${mois} ${anneeCivileDuMois(this.e.anneeVue(), mois, this.e.debutAnnee())}`;
  }
}
