/*
 * Condenses the member's tontines into one card that links to their page: when his turn comes, who
 * receives this month's pot, and whether a vote awaits him. The constructor tells the shared store
 * which group to follow, and `vue` is computed again from what the store holds. Details come from
 * the first of his active tontines; the others only add to the number shown.
 */
import { Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { TontinesGroupe } from '@commun/donnees/tontines';
import { Faits } from '@commun/kit/faits';
import { Icone } from '@commun/kit/icone';
import { formatMontant } from '@commun/regles/argent/montants';
import { nomTontine, tontinesActives, tontinesDuMembre } from '@commun/regles/tontine/liste';
import { moisAbrege, moisEnClair } from '@commun/regles/tontine/mois-tontine';
import {
  cycleFini,
  nomBeneficiaire,
  texteMonTour,
  tourCourant,
  tourDuMembre,
} from '@commun/regles/tontine/tours';
import { cagnotteAttendue } from '@commun/regles/tontine/versements';
import { doitVoter } from '@commun/regles/tontine/votes';
import { EspaceMembre } from '../../etat/membre/espace-membre';

/** Sa tontine : quand vient son tour, et à qui est celui du mois. */
@Component({
  selector: 'w-carte-tontine-membre',
  imports: [Faits, Icone, RouterLink],
  template: `
    @if (vue(); as v) {
      <a class="w-carte" routerLink="/m/tontine" data-tuvo="tontine">
        <span class="tete">
          <w-icone nom="cycle" />
          <b [wFaits]="v.nombre > 1 ? v.nom + ' · ' + v.nombre + ' tontines' : v.nom"></b>
          @if (v.vote) {
            <span class="w-etiquette or">Votre vote</span>
          }
          <w-icone class="fin" nom="chevron-right" [taille]="20" />
        </span>
        <span class="tour">
          @if (v.monTour; as tour) {
            <span class="w-tour" [class.paye]="tour.remis"
              >{{ tour.mois }}<small>{{ tour.annee }}</small></span
            >
          } @else {
            <span class="w-tour"><w-icone nom="de" [taille]="22" /></span>
          }
          <span>
            <b>{{ v.phrase }}</b>
            @if (v.courant) {
              <span class="w-discret">{{ v.courant }}</span>
            }
          </span>
        </span>
      </a>
    }
  `,
  styleUrl: './carte-lien.css',
})
export class CarteTontineMembre {
  private readonly e = inject(EspaceMembre);
  private readonly store = inject(TontinesGroupe);

  protected readonly vue = computed(() => {
    const toutes = this.store.tontines();
    if (!toutes) return null;
    const { uid } = this.e;
    const maintenant = new Date(this.e.aujourdhui());
    const siennes = tontinesActives(tontinesDuMembre(toutes, uid), maintenant);
    // Undefined when he has no active tontine, which is why the values below test `t` before using
    // it. The card still shows then, under the name 'Tontine'.
    const t = siennes[0];
    // An error counts as a refusal only if the list is empty; tontines already there are shown in
    // spite of it.
    const refusee = !!this.store.erreur() && !toutes.length;
    const tour = t && tourDuMembre(t, uid);
    // A finished cycle has no current turn, so the line about this month stays empty.
    const courant = t && !cycleFini(t) ? tourCourant(t, maintenant) : null;
    // Names who receives the current turn: 'vous' if the id is the member's own, the beneficiary's
    // name otherwise, and a fallback text while nobody is designated.
    const benef = (id?: string | null) => {
      if (!t || !courant || !id) return 'bénéficiaire à désigner';
      return id === uid ? 'vous' : nomBeneficiaire(t, courant);
    };
    // `vote` looks through all the group's tontines, whereas `nombre` counts his active ones. In
    // `monTour`, the abbreviation is cut at its first space, along with a full stop just before
    // it: a text such as 'janv. 2025' leaves 'janv'. The year is characters 2 and 3 of the month
    // key, '25' for '2025-01'.
    return {
      nom: t ? nomTontine(t) : 'Tontine',
      nombre: siennes.length,
      vote: toutes.some((une) => doitVoter(une, uid, maintenant)),
      monTour: tour && {
        mois: moisAbrege(tour.mois).split(/\.? /)[0],
        annee: tour.mois.slice(2, 4),
        remis: tour.statut === 'remis',
      },
      phrase: refusee ? 'Chargement impossible' : texteMonTour(t, uid, maintenant),
      courant:
        t && courant
          ? `${moisEnClair(courant.mois)} : ${benef(courant.membreId)} · ${formatMontant(cagnotteAttendue(t))}`
          : '',
    };
  });

  constructor() {
    // The function reads signals and returns null while the tontine feature is off, so no group is
    // named to the store in that case.
    this.store.suivre(() => (this.e.fonctions().tontine ? this.e.groupeId : null));
  }
}
