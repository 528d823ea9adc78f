/*
 * Derives what the events page displays from the group's events and three choices: year, state and
 * mobile view. Rows go through the year and state filters, then an ordering; cards ignore both
 * filters and depend on the period instead. Both share the same sources and the same idea of
 * today, so they change together when the day does. The class calls inject in its fields, so it
 * must be created in an injection context, as a component field is.
 */
import { computed, inject, signal } from '@angular/core';
import { calculSur, dejaLa } from '@commun/donnees/listes-suivies';
import type { Evenement } from '@commun/regles/enregistrements';
import {
  LIBELLES_ETAT_EVENEMENT,
  aDateValide,
  anneesEvenements,
  evenementsFiltres,
  evenementsOrdonnes,
  evenementsSelonPeriode,
} from '@commun/regles/evenements/evenements';
import {
  type SourcesResume,
  carteEvenement,
  donsParEvenement,
  ligneEvenement,
} from '@commun/regles/evenements/resume-evenement';
import {
  type EtatEvenement,
  dateLocale,
  debutDuJour,
  etatEvenement,
  joursAvant,
} from '@commun/regles/mois/mois';
import { pluriel } from '@commun/regles/textes/pluriel';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { heureParJour } from '../../partage/horloges';

export type VueMobile = 'avenir' | 'passes' | 'cal';

/** Les événements que la page montre : tableau filtré sur écran large, cartes par période au téléphone. */
export class ListeEvenements {
  private readonly g = inject(EspaceGestion);
  private readonly heure = heureParJour();
  /** Midi : un changement d'heure ne déplace pas le jour. */
  private readonly maintenant = computed(() => {
    const midi = debutDuJour(new Date(this.heure()));
    midi.setHours(12);
    return midi;
  });

  readonly tous = computed(() => dejaLa(this.g.evenements()).filter(aDateValide));

  /** `null` : toutes les années. */
  readonly annee = signal<number | null>(this.maintenant().getFullYear());
  readonly etat = signal<EtatEvenement | ''>('');
  readonly vueMob = signal<VueMobile>('avenir');

  readonly annees = computed(() => anneesEvenements(this.tous(), this.maintenant()));
  /**
   * The counts follow the chosen year but not the chosen state: each button tells how many events
   * it would show if pressed.
   */
  readonly filtresEtat = computed(() =>
    (['', 'en-cours', 'a-venir'] as const).map((etat) => ({
      etat,
      nom: etat ? LIBELLES_ETAT_EVENEMENT[etat] : 'Tout',
      nb: this.selon(etat).length,
    })),
  );
  private readonly filtres = computed(() =>
    evenementsOrdonnes(this.selon(this.etat()), this.maintenant()),
  );
  readonly sousTitre = computed(() => {
    const [annee, etat] = [this.annee(), this.etat()];
    const periode = annee === null ? 'Toutes les années' : `Année ${annee}`;
    // With no state chosen, the empty string passes through and adds nothing to the subtitle.
    const choix = etat && ` · ${LIBELLES_ETAT_EVENEMENT[etat]}`;
    return `${periode}${choix} — ${pluriel(this.filtres().length, 'événement')}`;
  });

  /**
   * Kept apart from the sources, so a new day or a change of members does not by itself recompute
   * the gifts.
   */
  private readonly dons = calculSur([this.g.listes.entrees], donsParEvenement);
  private readonly sources = computed((): SourcesResume => ({
    membres: dejaLa(this.g.membres()),
    dons: this.dons(),
    affiches: this.g.affichesVisibles(),
    maintenant: this.maintenant(),
  }));
  readonly lignes = computed(() => this.filtres().map((e) => ligneEvenement(e, this.sources())));
  readonly cartes = computed(() => {
    const vue = this.vueMob();
    // The calendar view uses no cards, so none are built; past this line the view is a period.
    if (vue === 'cal') return [];
    return evenementsSelonPeriode(this.tous(), vue, this.maintenant()).map((e) =>
      carteEvenement(e, this.sources()),
    );
  });

  /** Change de période, et quitte l'état choisi, si un événement de ce jour ne s'y verrait pas. */
  montrer(date: string): void {
    const [jour, maintenant] = [dateLocale(date), this.maintenant()];
    // With 2025 chosen and a date of 2026-06-20, the year becomes 2026. When all years are shown,
    // the event is already within them and the choice stays.
    if (this.annee() !== null) this.annee.set(jour.getFullYear());
    // A chosen state that matches the event's own is kept; any other falls back to no state
    // filter.
    if (this.etat() !== etatEvenement({ date }, maintenant)) this.etat.set('');
    // The calendar view is left as it is. Otherwise yesterday's event gives a negative count and
    // selects 'passes', while today's gives 0 and stays in 'avenir'.
    if (this.vueMob() !== 'cal')
      this.vueMob.set(joursAvant({ date }, maintenant) < 0 ? 'passes' : 'avenir');
  }

  private selon(etat: EtatEvenement | ''): Evenement[] {
    return evenementsFiltres(this.tous(), this.annee(), etat, this.maintenant());
  }
}
