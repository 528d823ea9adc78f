/*
 * Gathers the figures of the personal home screen from the lists held by DonneesPerso. Nearly
 * everything is derived: the lists feed computed values for the current month, the previous one
 * and a longer series, and the template reads the results. The only state of its own is which
 * entry panel is open; `noter` opens it and `fin` closes it.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { calculSur, dejaLa } from '@commun/donnees/listes-suivies';
import { Boites } from '@commun/kit/boites';
import { Dialogues } from '@commun/kit/dialogues';
import { Cascade } from '@commun/kit/directives/cascade';
import { Faits } from '@commun/kit/faits';
import { Icone } from '@commun/kit/icone';
import { Suivi } from '@commun/kit/suivi';
import { dateJuste } from '@commun/regles/mois/heure-juste';
import { MOIS } from '@commun/regles/mois/mois';
import { plusRecent } from '@commun/regles/argent/ecritures';
import { monSolde, totauxBusiness, valeurBusiness } from '@commun/regles/perso/bilan-business';
import { chargesDuMois } from '@commun/regles/perso/charges';
import {
  type Sens,
  enteteDuJour,
  iconeCategorie,
  sixMoisMouvements,
  totauxMouvements,
} from '@commun/regles/perso/mouvements';
import { positif } from '@commun/regles/perso/valeurs';
import { GraphiqueLignes } from '../partage/graphiques/graphique-lignes';
import { Plateforme } from '../plateforme/plateforme';
import { DonneesPerso } from './donnees-perso';
import { VoletMouvement } from './volet-mouvement';

const NB_DERNIERS = 5;

/** L'accueil d'une personne seule : son solde, son mois, son commerce, ses derniers mouvements. */
@Component({
  selector: 'w-accueil-perso',
  imports: [Faits, Boites, Cascade, GraphiqueLignes, Icone, RouterLink, Suivi, VoletMouvement],
  templateUrl: './accueil-perso.html',
  styleUrl: './accueil-perso.css',
  providers: [DonneesPerso, Dialogues],
})
export class AccueilPerso {
  protected readonly d = inject(DonneesPerso);
  private readonly router = inject(Router);
  private readonly plateforme = inject(Plateforme);

  /**
   * Read once at creation, so the year, the month and the calculations that take this date agree
   * with one another.
   */
  private readonly maintenant = dateJuste();
  private readonly an = this.maintenant.getFullYear();
  private readonly mois = this.maintenant.getMonth();
  protected readonly nomMois = MOIS[this.mois];
  /**
   * Null while the panel is closed, otherwise the direction of the movement being entered.
   */
  protected readonly volet = signal<Sens | null>(null);

  /**
   * An empty array until the list has arrived, so the totals below can be computed without testing
   * for undefined.
   */
  private readonly mvts = computed(() => dejaLa(this.d.mouvements()));
  protected readonly configure = computed(() => this.d.avecBusiness() && this.d.configure());

  /** Refusé, son profil n'est pas un commerce à créer. */
  protected readonly inconnu = computed(
    () => !!this.d.listes.business.erreur() && !this.d.business(),
  );

  protected readonly total = calculSur(
    [this.d.listes.mouvements, this.d.listes.operations],
    (mouvements, operations) =>
      monSolde(mouvements, this.d.business(), operations, this.configure()),
  );
  protected readonly cur = computed(() => totauxMouvements(this.mvts(), this.an, this.mois));
  private readonly prec = computed(() => {
    // Date carries a month of -1 into the previous year: in January 2025, (2025, -1, 1) is
    // December 2024. Day 1 avoids the overflow a 31st would cause in a shorter month.
    const avant = new Date(this.an, this.mois - 1, 1);
    return totauxMouvements(this.mvts(), avant.getFullYear(), avant.getMonth());
  });
  protected readonly ecartE = computed(() =>
    this.ecart(this.cur().entrees, this.prec().entrees, false),
  );
  /**
   * Same comparison as for income, with the last argument reversed because spending more is the
   * bad direction.
   */
  protected readonly ecartD = computed(() =>
    this.ecart(this.cur().depenses, this.prec().depenses, true),
  );

  /** Rien tant que les opérations manquent : un mois sans vente n'est pas un mois inconnu. */
  protected readonly commerce = calculSur([this.d.listes.operations], (ops) => {
    const profil = this.d.business();
    // The charges are computed first because the rent state below is picked from them; it is
    // undefined when no charge has the type `loyer`.
    const charges = chargesDuMois(profil, ops, this.an, this.mois, this.maintenant);
    return {
      ...totauxBusiness(ops, profil, this.an, this.mois),
      creances: valeurBusiness(profil, ops).creances,
      etatLoyer: charges.find(({ type }) => type === 'loyer'),
    };
  });

  protected readonly series = computed(() => sixMoisMouvements(this.mvts(), this.maintenant));
  /**
   * Totals over the whole series, not the current month: `cot` is summed into `e` and `dep` into
   * `d`.
   */
  protected readonly resume = computed(() => ({
    e: this.series().reduce((total, { cot }) => total + cot, 0),
    d: this.series().reduce((total, { dep }) => total + dep, 0),
  }));
  protected readonly derniers = computed(() =>
    [...this.mvts()].sort(plusRecent).slice(0, NB_DERNIERS),
  );

  protected readonly icone = iconeCategorie;
  protected readonly montant = positif;

  protected jour(date = ''): string {
    return enteteDuJour(date);
  }

  protected noter(sens: Sens): void {
    // In read-only mode the request is ignored and the panel stays closed.
    if (!this.d.lectureSeule()) this.volet.set(sens);
  }

  protected vente(): void {
    // The parameter asking for a new sale is added only when the business is set up; otherwise the
    // same page opens without it.
    const queryParams = this.configure() ? { ajout: 'vente' } : {};
    void this.router.navigate(['/g/business'], { queryParams });
  }

  protected fin(dit?: string): void {
    // The panel closes in both cases; a success message follows only if the panel supplied one.
    this.volet.set(null);
    if (dit) this.plateforme.succes(dit);
  }

  private ecart(mois: number, avant: number, hausseMauvaise: boolean) {
    // With nothing in either month there is no comparison to show. If just one is zero, the gap is
    // still given.
    if (!mois && !avant) return null;
    const ecart = mois - avant;
    if (!ecart) return { texte: 'comme le mois dernier', bon: true };
    const texte = `${ecart > 0 ? '+' : ''}${this.d.fmt(ecart)} vs mois dernier`;
    // Good means a rise where rises are welcome, or a fall where they are not. Spending 30,000
    // after 20,000 gives true !== true, so false; 20,000 after 30,000 gives false !== true, so
    // true. Equal amounts have already returned above.
    return { texte, bon: ecart > 0 !== hausseMauvaise };
  }
}
