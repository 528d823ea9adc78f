/*
 * Lists what a member has paid, one year at a time, with a filter by kind. The full history is
 * computed once from the member, contributions and events, then cut down to the chosen year; both
 * the filter counts and the displayed lines start from that cut. Only the year and the filter are
 * set here, and everything else follows from them and from `EspaceMembre`.
 */
import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { Signataires } from '@commun/donnees/signataires';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { Cascade } from '@commun/kit/directives/cascade';
import { Choix } from '@commun/kit/directives/choix';
import { Faits } from '@commun/kit/faits';
import { Suivi } from '@commun/kit/suivi';
import { formatNombre } from '@commun/regles/argent/montants';
import { anneesDeLHistorique } from '@commun/regles/argent/moyens-paiement';
import { jourEtMoisAbrege, dateEnChiffres } from '@commun/regles/mois/dates-fr';
import { type LigneHistorique, historiqueMembre } from '@commun/regles/personnes/statuts';
import { EnteteMembre } from '../../etat/membre/entete-membre';
import { EspaceMembre } from '../../etat/membre/espace-membre';
import { MesPaiementsEnCours } from '../paiements/mes-paiements-en-cours';
import { EtatCotisations } from './etat-cotisations';

/**
 * The empty string filters nothing.
 */
type Filtre = '' | 'mensuelle' | 'evenement';

/** Une carte de membre compte avec les mois. */
const garde = (filtre: Filtre, { nature }: LigneHistorique): boolean =>
  !filtre || (nature === 'evenement') === (filtre === 'evenement');

const COULEURS: Readonly<Record<string, string>> = { carte: 'or', evenement: 'violet' };

/** Les mois du membre, et tout ce qu'il a versé, année par année. */
@Component({
  selector: 'w-mes-cotisations',
  imports: [Faits, Cascade, Choix, EnteteMembre, EtatCotisations, MesPaiementsEnCours, Suivi],
  templateUrl: './mes-cotisations.html',
  styleUrl: './mes-cotisations.css',
})
export class MesCotisations {
  protected readonly e = inject(EspaceMembre);
  private readonly signataires = inject(Signataires);

  /**
   * The member can pick another year, but the choice returns to the current contribution year
   * whenever that one changes.
   */
  protected readonly annee = linkedSignal(() => this.e.anCot());
  protected readonly filtre = signal<Filtre>('');

  /**
   * Without a member the history is empty rather than null, so the computations below need no
   * special case.
   */
  private readonly tous = computed(() => {
    const membre = this.e.membre();
    if (!membre) return [];
    const [cotisations, evenements] = [dejaLa(this.e.cotisations()), dejaLa(this.e.evenements())];
    const date = new Date(this.e.aujourdhui());
    const personnes = this.signataires.personnes();
    return historiqueMembre(membre, cotisations, evenements, date, this.e.debutAnnee(), personnes);
  });
  protected readonly annees = computed(() => anneesDeLHistorique(this.tous(), this.e.anCot()));
  private readonly delAn = computed(() =>
    this.tous().filter(({ annee }) => annee === this.annee()),
  );
  /**
   * Counted on the whole year, not on the filtered lines, so the numbers stay put when the filter
   * changes. Two months, one card and one event give 4, 3 and 1.
   */
  protected readonly filtres = computed(() =>
    [
      { cle: '' as const, nom: 'Tout' },
      { cle: 'mensuelle' as const, nom: 'Mensuelles' },
      { cle: 'evenement' as const, nom: 'Événements' },
    ].map(({ cle, nom }) => ({
      cle,
      nom,
      nb: this.delAn().filter((ligne) => garde(cle, ligne)).length,
    })),
  );
  protected readonly lignes = computed(() =>
    this.delAn().filter((ligne) => garde(this.filtre(), ligne)),
  );

  protected readonly nombre = formatNombre;
  protected readonly date = dateEnChiffres;
  protected readonly dateCourte = jourEtMoisAbrege;
  /**
   * A nature absent from the table, such as a monthly payment, is green.
   */
  protected readonly couleur = (nature: string) => COULEURS[nature] ?? 'vert';
}
