/*
 * Gathers the group's cash movements, works out the result for a year or for all years, and feeds
 * the statement, entries and events views. Data flows one way through computed signals: lists to
 * `mouvements`, then the effective period, then the result and the texts that explain it. `choix`
 * holds what was asked for, while `periode` holds what can be shown, and the calculations read the
 * latter. Exporting waits until the lists are known, and event details open from a local signal.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { dejaLa, estConnue } from '@commun/donnees/listes-suivies';
import { PretsGroupe } from '@commun/donnees/prets';
import { TontinesGroupe } from '@commun/donnees/tontines';
import { Boites } from '@commun/kit/boites';
import { Dialogues } from '@commun/kit/dialogues';
import { Cascade } from '@commun/kit/directives/cascade';
import { Choix } from '@commun/kit/directives/choix';
import { Icone } from '@commun/kit/icone';
import { ecranLarge } from '@commun/kit/largeur-ecran';
import { Suivi } from '@commun/kit/suivi';
import {
  type Periode,
  anneesEtat,
  calculerEtat,
  evenementsDeLaPeriode,
  mouvementsAutres,
  mouvementsEtat,
} from '@commun/regles/argent/etat-financier';
import { formatNombre, nombreSecable, totalContributions } from '@commun/regles/argent/montants';
import { lireNatures } from '@commun/regles/argent/natures';
import { effectifEvenement, nbParticipants } from '@commun/regles/evenements/evenements';
import { dateEnChiffres } from '@commun/regles/mois/dates-fr';
import { dateJuste } from '@commun/regles/mois/heure-juste';
import { anneeDe } from '@commun/regles/mois/mois';
import { pluriel } from '@commun/regles/textes/pluriel';
import { autresListesCaisse } from '../../etat/gestion/autres-mouvements';
import { EnteteGestion } from '../../etat/gestion/entete-gestion';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { VoletEvenement } from '../../evenements/volet/volet-evenement';
import { CodeManquant } from '../../partage/code-manquant';
import { ExportGroupe } from '../../reglages/export-groupe';
import { EfBas } from './ef-bas';
import { EfEntrees } from './ef-entrees';
import { EfReleve, uniteSortie } from './ef-releve';

/** L'état financier d'une année, ou de toutes : ce que l'assemblée générale demande. */
@Component({
  selector: 'w-etat-financier',
  imports: [
    Boites,
    Cascade,
    Choix,
    CodeManquant,
    EfBas,
    EfEntrees,
    EfReleve,
    EnteteGestion,
    Icone,
    Suivi,
    VoletEvenement,
  ],
  providers: [Dialogues],
  templateUrl: './etat-financier.html',
  styleUrl: './etat-financier.css',
})
export class EtatFinancier {
  protected readonly g = inject(EspaceGestion);
  private readonly prets = inject(PretsGroupe);
  private readonly tontines = inject(TontinesGroupe);
  /**
   * The component provides its own `Dialogues`, so this instance belongs to the page, and nested
   * components that provide none, such as the entries view, receive it too.
   */
  private readonly dialogues = inject(Dialogues);
  private readonly routeur = inject(Router);
  protected readonly large = ecranLarge();

  /**
   * Read once at creation: the movements, the offered years and the result all share the same
   * reference date.
   */
  private readonly maintenant = dateJuste();
  /** Une seule liste qui manque, et le relevé serait faux. */
  private readonly autresListes = autresListesCaisse();
  /**
   * Contributions are not in this list; `complet` adds them before checking that each list is
   * known.
   */
  protected readonly avec = computed(() => {
    const { depenses, evenements, membres } = this.g.listes;
    return [depenses, evenements, membres, ...this.autresListes];
  });
  private readonly complet = computed(() =>
    [this.g.listes.cotisations, ...this.avec()].every(estConnue),
  );

  /**
   * Tontines, loans and cash entries are first merged into extra movements, then joined with
   * contributions, events and spending. Any change in one of these sources recomputes the whole
   * chain.
   */
  private readonly mouvements = computed(() => {
    const autres = mouvementsAutres({
      tontines: this.tontines.tontines(),
      prets: this.prets.prets(),
      entrees: this.g.entrees(),
      natures: lireNatures(this.g.groupe()?.naturesEntree),
    });
    const { cotisations, evenements, depenses } = this.g;
    return mouvementsEtat(cotisations(), evenements(), depenses(), this.maintenant, autres);
  });
  /**
   * Starts on the current year. It is kept as chosen even when `periode` cannot honour it.
   */
  protected readonly choix = signal<Periode>(this.maintenant.getFullYear());
  /** Celle choisie, tant qu'elle a un mouvement : le dernier supprimé, elle ne se propose plus. */
  protected readonly periode = computed((): Periode => {
    // With 2062 chosen and its only entry deleted, 2062 leaves `annees` and the current year is
    // shown. `choix` still says 2062, so the page returns there if a movement of that year
    // reappears. `tout` is accepted without looking at the years.
    const choix = this.choix();
    const annees: Periode[] = anneesEtat(this.mouvements(), this.maintenant);
    return choix === 'tout' || annees.includes(choix) ? choix : this.maintenant.getFullYear();
  });
  protected readonly r = computed(() =>
    calculerEtat(this.mouvements(), this.periode(), this.maintenant),
  );
  /**
   * The period is the effective one, so the events always match the statement beside them. The
   * headcount of each event depends on the members list and is recomputed when that list changes.
   */
  protected readonly evenements = computed(() =>
    evenementsDeLaPeriode(dejaLa(this.g.evenements()), this.periode(), this.maintenant).map(
      (evenement) => ({
        evenement,
        date: dateEnChiffres(evenement.date),
        nb: nbParticipants(evenement),
        effectif: effectifEvenement(evenement, dejaLa(this.g.membres())),
        collecte: totalContributions(evenement),
      }),
    ),
  );

  /** L'événement dont la fiche est ouverte. */
  protected readonly evenement = signal<string | null>(null);

  protected readonly motSorties = computed(() => (this.r().sorties > 0 ? 'Sorties' : 'Dépenses'));
  /**
   * Spending comes first, even at zero, then each other outflow with its own unit, so a loan is
   * counted as a `prêt` and not as spending.
   */
  protected readonly detailSorties = computed(() =>
    [
      pluriel(this.r().nbDeps, 'dépense'),
      ...this.r().autresSorties.map(({ nom, nb }) => pluriel(nb, uniteSortie(nom))),
    ].join(' · '),
  );
  /**
   * Spells out the sum behind the balance. For one year with nothing but spending and no later
   * movements, it reads « solde au 1er janvier + entrées − dépenses ». For all years the opening
   * balance disappears, as there is none to carry over.
   */
  protected readonly calcul = computed(() => {
    const report = this.r().tout ? '' : 'solde au 1er janvier + ';
    const suivantes = this.r().suivantes ? ' + années suivantes' : '';
    return `${report}entrées − ${this.motSorties().toLowerCase()}${suivantes}`;
  });

  protected readonly exportation = new ExportGroupe();
  /**
   * Also false while an export is running, which prevents a second one from starting alongside it.
   */
  protected readonly exportPossible = computed(() => this.complet() && !this.exportation.enCours());
  protected readonly nombre = formatNombre;
  protected readonly nombreSecable = nombreSecable;

  /**
   * Someone viewing all years already sees the new entry, so that choice is kept. Otherwise the
   * year of the date becomes the choice, with the current choice passed as fallback: `2025-11-02`
   * leads to 2025. If that year has no movement yet, `periode` shows the current year until the
   * list brings the entry.
   */
  protected montrer(date: string): void {
    this.choix.update((choix) => (choix === 'tout' ? choix : anneeDe(date, choix)));
  }

  /**
   * A null or empty sentence closes the event without a message.
   */
  protected fermerEvenement(dit: string | null): void {
    this.evenement.set(null);
    if (dit) this.dialogues.dire(dit);
  }

  /** Un événement se modifie sur sa page. */
  protected modifierEvenement(evt: string): void {
    // The sheet is closed before leaving, and the event's id travels in the `evt` query parameter.
    this.evenement.set(null);
    void this.routeur.navigate(['/g/evenements'], { queryParams: { evt } });
  }
}
