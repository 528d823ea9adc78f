/*
 * Keeps a year, a month (or the whole year) and a direction in signals, and computes the totals,
 * day groups, categories and monthly table from them and from the list of movements. Totals and
 * categories follow the period alone, while the day list also follows the direction and is cut by
 * a counter of movements shown. Adding and editing share one panel signal, set by a URL parameter
 * or by the methods. After a movement is noted, the filters move so that it can be seen.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { Boites } from '@commun/kit/boites';
import { Dialogues } from '@commun/kit/dialogues';
import { Barre } from '@commun/kit/directives/barre';
import { Cascade } from '@commun/kit/directives/cascade';
import { Choix } from '@commun/kit/directives/choix';
import { Faits } from '@commun/kit/faits';
import { Icone } from '@commun/kit/icone';
import { Suivi } from '@commun/kit/suivi';
import { dateJuste } from '@commun/regles/mois/heure-juste';
import { MOIS, MOIS_COURTS, anneeDe, numeroMoisDe } from '@commun/regles/mois/mois';
import {
  type MouvementPerso,
  type SaisieMouvement,
  type Sens,
  anneesMouvements,
  filtrerMouvements,
  grouperParJour,
  iconeCategorie,
  moisParMois,
  montantSigne,
  parCategorie,
  premiersElements,
  totauxMouvements,
} from '@commun/regles/perso/mouvements';
import { positif } from '@commun/regles/perso/valeurs';
import { pluriel } from '@commun/regles/textes/pluriel';
import { EnteteGestion } from '../etat/gestion/entete-gestion';
import { ParEtapes, SuiteListe } from '../membres/liste/suite-liste';
import { surParametreUrl } from '../partage/parametre-url';
import { Plateforme } from '../plateforme/plateforme';
import { DonneesPerso } from './donnees-perso';
import { VoletMouvement } from './volet-mouvement';

/**
 * Narrows free text from the URL to `Sens`, so the callback in the constructor can use the value
 * without a cast.
 */
const estSens = (valeur: string): valeur is Sens => valeur === 'entree' || valeur === 'depense';

/** Ce qu'une personne gagne et dépense, par mois, par jour et par catégorie. */
@Component({
  selector: 'w-finances-perso',
  imports: [
    Faits,
    Barre,
    Boites,
    Cascade,
    Choix,
    EnteteGestion,
    Icone,
    SuiteListe,
    Suivi,
    VoletMouvement,
  ],
  templateUrl: './finances-perso.html',
  styleUrl: './finances-perso.css',
  providers: [DonneesPerso, Dialogues],
})
export class FinancesPerso {
  protected readonly d = inject(DonneesPerso);
  private readonly plateforme = inject(Plateforme);

  /**
   * Read once at creation: the starting year and month and the computed lists share this instant,
   * even if the page stays open past midnight.
   */
  private readonly maintenant = dateJuste();
  protected readonly an = signal(this.maintenant.getFullYear());
  /** De 0 à 11 ; `null` : toute l'année. */
  protected readonly mois = signal<number | null>(this.maintenant.getMonth());
  protected readonly sens = signal<Sens | null>(null);
  /**
   * `null` closes the panel. Inside the object, `mv: null` means a new movement and a filled `mv`
   * means editing that one.
   */
  protected readonly volet = signal<{ sens: Sens; mv: MouvementPerso | null } | null>(null);

  protected readonly filtres = [
    { sens: null, nom: 'Tout' },
    { sens: 'entree', nom: 'Entrées' },
    { sens: 'depense', nom: 'Dépenses' },
  ] as const;
  protected readonly moisDeLAnnee = MOIS.map((nom, m) => ({ nom, m, court: MOIS_COURTS[m] }));

  private readonly mvts = computed(() => dejaLa(this.d.mouvements()));
  protected readonly t = computed(() => totauxMouvements(this.mvts(), this.an(), this.mois()));
  protected readonly periode = computed(() => {
    const mois = this.mois();
    // The comparison with `null` must be strict: January is 0, and a truthiness test would label
    // it as the whole year.
    return mois === null ? String(this.an()) : `${MOIS_COURTS[mois]} ${this.an()}`;
  });
  protected readonly annees = computed(() => anneesMouvements(this.mvts(), this.maintenant));
  private readonly filtre = computed(() => ({
    an: this.an(),
    mois: this.mois(),
    sens: this.sens(),
  }));
  private readonly montres = computed(() => filtrerMouvements(this.mvts(), this.filtre()));
  private readonly tousLesJours = computed(() => grouperParJour(this.montres(), montantSigne));
  /**
   * The key is text so that it compares by content: the same three choices give the same string,
   * where a rebuilt object would count as different.
   */
  protected readonly etapes = new ParEtapes(this.montres, () => JSON.stringify(this.filtre()));
  /**
   * Days are grouped before the cut, so a day's total covers all its movements even when some are
   * not displayed yet.
   */
  protected readonly jours = computed(() =>
    premiersElements(this.tousLesJours(), this.etapes.visibles().length),
  );
  protected readonly cats = computed(() =>
    parCategorie(this.mvts(), 'depense', this.an(), this.mois()),
  );
  /**
   * A month with no income or spending stays while its running total is not zero: 0, 0 and 5 000
   * is kept, 0, 0 and 0 is dropped.
   */
  protected readonly lignes = computed(() =>
    moisParMois(this.mvts(), this.an(), this.maintenant).filter(
      ({ entrees, depenses, cumul }) => entrees || depenses || cumul,
    ),
  );

  protected readonly icone = iconeCategorie;
  protected readonly montant = positif;
  protected readonly compte = pluriel;

  constructor() {
    surParametreUrl('ajout', (sens) => this.volet.set({ sens, mv: null }), estSens);
  }

  protected pct(part: number): number {
    return Math.round(part * 100);
  }

  /** « +150 000 FCFA », « −18 500 FCFA » */
  protected signe(montant: number): string {
    return (montant > 0 ? '+' : '') + this.d.fmt(montant);
  }

  protected ouvrir(sens: Sens): void {
    if (!this.d.lectureSeule()) this.volet.set({ sens, mv: null });
  }

  protected modifier(mv: MouvementPerso): void {
    // A movement without a direction opens as a spending.
    this.volet.set({ sens: mv.sens ?? 'depense', mv });
  }

  /** Ce qui est choisi cacherait le mouvement noté, que la personne taperait de nouveau. */
  protected montrer({ date, sens }: SaisieMouvement): void {
    this.an.update((an) => anneeDe(date, an));
    this.mois.update((mois) => (mois === null ? null : numeroMoisDe(date)));
    // `null` (everything shown) stays `null`; a chosen direction becomes that of the noted
    // movement, so noting an "entree" while "depense" is chosen switches to "entree".
    this.sens.update((vu) => vu && sens);
  }

  protected fin(dit?: string): void {
    this.volet.set(null);
    if (dit) this.plateforme.succes(dit);
  }
}
