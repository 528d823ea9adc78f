/*
 * Prepares what the card of the current turn displays: its place in the cycle, its state, the
 * money gathered and how its beneficiary gets chosen. The open tontine `o` supplies the shared
 * data and `tour` the turn to show; everything here is derived from them and from a clock that
 * moves by the minute. The component changes nothing in the tontine itself: two outputs ask the
 * parent to show the list of turns.
 */
import { Component, computed, input, output } from '@angular/core';
import { Barre } from '@commun/kit/directives/barre';
import { TempsDeVoir } from '@commun/kit/directives/temps-de-voir';
import { Faits } from '@commun/kit/faits';
import { Icone } from '@commun/kit/icone';
import { formatNombre } from '@commun/regles/argent/montants';
import { dateIso } from '@commun/regles/mois/mois';
import type { TourTontine } from '@commun/regles/tontine/enregistrements';
import {
  deMois,
  jourTirageAuto,
  moisEnClair,
  texteTirageAuto,
} from '@commun/regles/tontine/mois-tontine';
import {
  COULEURS_ETAT_TOUR,
  attenteTirage,
  jourDuGeste,
  origineTour,
} from '@commun/regles/tontine/phrases';
import { dureeDe, texteDureeTontine } from '@commun/regles/tontine/saisie';
import { LIBELLES_TOUR, estRemis, etatTour } from '@commun/regles/tontine/tours';
import { heureParMinute } from '../../partage/horloges';
import type { TontineOuverte } from './tontine-ouverte';
import { TontineRemise } from './tontine-remise';

/**
 * Twelve hours: 12 × 3,600 × 1,000 ms.
 */
const DEMI_JOUR_MS = 43_200_000;

/** La cagnotte du tour en cours : combien, pour qui, quand, et ce qu'un responsable doit en faire. */
@Component({
  selector: 'w-cagnotte-tour',
  imports: [Barre, Faits, Icone, TempsDeVoir, TontineRemise],
  templateUrl: './cagnotte-tour.html',
  styleUrl: './cagnotte-tour.css',
  host: { 'data-tuvo': 'tour' },
})
export class CagnotteTour {
  readonly o = input.required<TontineOuverte>();
  readonly tour = input.required<TourTontine>();
  /** Montrer ou cacher la liste des tours. */
  readonly tirages = output<void>();
  /** Désigner le bénéficiaire, dans la liste des tours. */
  readonly choisir = output<void>();

  private readonly heure = heureParMinute();

  protected readonly titre = computed(() => `TOUR ${deMois(this.tour().mois).toUpperCase()}`);
  /**
   * Label and colour come from the same computed state, so they cannot disagree.
   */
  protected readonly etat = computed(() => {
    const etat = etatTour(this.tour(), this.o().date());
    return { lib: LIBELLES_TOUR[etat], couleur: COULEURS_ETAT_TOUR[etat] };
  });
  protected readonly place = computed(() => {
    const t = this.o().t();
    if (!t) return '';
    // The turn is matched by month rather than by reference, so a refreshed list still finds it.
    // The index starts at 0, hence the + 1: the third of ten turns reads « tour 3 sur 10 ».
    const rang = t.tours.findIndex(({ mois }) => mois === this.tour().mois) + 1;
    const mode = t.mode === 'tirage' ? 'tirage au sort' : 'affectation';
    const duree = texteDureeTontine(dureeDe(t));
    return `Cycle ${t.cycle ?? 1} · tour ${rang} sur ${t.tours.length} · ${mode} · ${duree}`;
  });
  /**
   * The draw last seen may belong to another month; it is kept only when it concerns the turn on
   * this card.
   */
  protected readonly tire = computed(() => {
    const vu = this.o().tirage.vu();
    return vu?.mois === this.tour().mois ? vu : null;
  });
  protected readonly attente = computed(() => {
    // The tontine can be absent from `o`, and the text is then empty, as in `place`.
    const t = this.o().t();
    return t ? attenteTirage(t, this.tour().mois) : '';
  });
  /** Vide quand le serveur ne tirera pas : le mois est passé, ou quelqu'un choisit. */
  protected readonly tirageAuto = computed(() => {
    const [t, { mois }] = [this.o().t(), this.tour()];
    // In any other mode nobody is drawn, so there is no day to announce.
    if (t?.mode !== 'tirage') return '';
    // Midi passé, c'est pour demain.
    const jour = jourTirageAuto(t, mois, dateIso(new Date(this.heure() + DEMI_JOUR_MS)));
    // An empty day is returned as it is, so no sentence is built around a draw that will not
    // happen.
    return jour && texteTirageAuto(t, mois, jour);
  });
  protected readonly collecte = computed(() => {
    const collecte = this.o().collecte();
    // Only undefined gives the ellipsis, for an amount not known yet; a collection of 0 is a real
    // figure and is formatted like the others.
    return collecte === undefined ? '…' : formatNombre(collecte);
  });

  protected readonly nombre = formatNombre;
  protected readonly clair = moisEnClair;
  protected readonly jour = jourDuGeste;
  protected readonly origine = origineTour;
  protected readonly remis = estRemis;
}
