/*
 * Sums up the member's contribution year: its label, the month grid, the total paid and a short
 * status. `grille` is computed from the member, the payments, the year and the group; `verse` adds
 * up its cells, and `etat` looks at its late months before asking for the overall status.
 */
import { Component, booleanAttribute, computed, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { Compteur } from '@commun/kit/directives/compteur';
import { Icone } from '@commun/kit/icone';
import { grilleDesMois, statutCotisation } from '@commun/regles/personnes/statuts';
import { EspaceMembre } from '../../etat/membre/espace-membre';

const ETAT_MOIS = {
  paye: 'payé',
  partiel: 'payé en partie',
  retard: 'en retard',
  'a-payer': 'à payer',
  futur: 'à venir',
} as const;

/** L'année en cours du membre, d'un coup d'œil. Large, elle laisse les mois à la grille d'à côté. */
@Component({
  selector: 'w-carte-mes-cotisations',
  imports: [Compteur, Icone, RouterLink],
  templateUrl: './carte-mes-cotisations.html',
  styleUrl: './carte-mes-cotisations.css',
})
export class CarteMesCotisations {
  private readonly e = inject(EspaceMembre);
  readonly large = input(false, { transform: booleanAttribute });

  protected readonly annee = computed(() => this.e.libAn(this.e.anCot()));
  /**
   * Null until both the member and the payments are there, so that missing payments are not taken
   * for unpaid months.
   */
  protected readonly grille = computed(() => {
    const [membre, cotisations] = [this.e.membre(), this.e.cotisations()];
    if (!membre || !cotisations) return null;
    const date = new Date(this.e.aujourdhui());
    return grilleDesMois(membre, cotisations, this.e.anCot(), this.e.groupe(), date);
  });
  protected readonly verse = computed(
    () => this.grille()?.cases.reduce((total, c) => total + c.total, 0) ?? 0,
  );
  /**
   * Late months come first: a `retard` of 2 gives '2 mois de retard'. Without any, 'termine' gives
   * 'Année réglée' and every other status reads 'À jour'. The text stays empty while there is no
   * grid, rather than claiming 'À jour' too early.
   */
  protected readonly etat = computed(() => {
    const grille = this.grille();
    if (!grille) return '';
    if (grille.retard) return `${grille.retard} mois de retard`;
    const date = new Date(this.e.aujourdhui());
    const statut = statutCotisation(
      this.e.membre(),
      dejaLa(this.e.cotisations()),
      this.e.anCot(),
      this.e.groupe(),
      date,
    );
    return statut === 'termine' ? 'Année réglée' : 'À jour';
  });
  protected readonly etats = ETAT_MOIS;
}
