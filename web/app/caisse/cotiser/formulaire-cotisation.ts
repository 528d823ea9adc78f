/*
 * Holds what is typed in the contribution form as signals, and derives from them the month grid,
 * the lines to save and the texts shown. `ouvrir` or `preparer` sets a starting point, then the
 * toggles and `changerMontant` alter it. The grid crosses the chosen months with the payments
 * known so far, `lecture` turns the result into lines, and `faute` reads those lines to say what
 * blocks a save. As all of this is computed, a payment arriving in the list changes the form
 * without any call.
 */
import { computed, signal } from '@angular/core';
import {
  choisirMois,
  lignesAEnregistrer,
  moisSautes,
  premierMoisImpaye,
  quiAPayeLeMois,
} from '@commun/regles/argent/cotiser';
import { formatMontant, lireMontant } from '@commun/regles/argent/montants';
import { MODE_ESPECES } from '@commun/regles/argent/moyens-paiement';
import type { Membre } from '@commun/regles/enregistrements';
import { dateJuste } from '@commun/regles/mois/heure-juste';
import { MOIS, MOIS_COURTS, anneeCivileDuMois, moisDeLExercice } from '@commun/regles/mois/mois';
import { nomComplet } from '@commun/regles/personnes/noms';
import type { EspaceGestion } from '../../etat/gestion/espace-gestion';
import type { PropositionCotisation } from '../../guide/proposition-tuvo';
import type { Cotisant } from './cotisant';

/** Un mois de la grille. */
export interface CaseSaisie {
  mois: string;
  court: string;
  /** Tous ceux qu'on a cochés l'ont payé. */
  tous: boolean;
  /** Certains seulement. */
  partie: boolean;
  /**
   * False as soon as everyone concerned has paid, even if the month is still in `moisChoisis`.
   */
  choisi: boolean;
  titre: string;
}

/** Ce que le trésorier saisit : pour qui, quels mois, combien, comment. */
export class FormulaireCotisation {
  private readonly g: EspaceGestion;
  private readonly c: Cotisant;

  readonly typeCot = signal(MODE_ESPECES);
  readonly anneeCot = signal(dateJuste().getFullYear());
  /**
   * The raw choice: it can still hold months paid since then, so the lines are built from
   * `moisRetenus` instead.
   */
  readonly moisChoisis = signal<ReadonlySet<string>>(new Set());
  /**
   * Keeping the unticked people means that someone newly added to the family starts ticked.
   */
  readonly nonCoches = signal<ReadonlySet<string>>(new Set());
  /**
   * Holds just the amounts set in the form or by the guide; the others come from the member's
   * record through `montantDe`.
   */
  readonly montants = signal<ReadonlyMap<string, number>>(new Map());

  constructor(g: EspaceGestion, cotisant: Cotisant) {
    this.g = g;
    this.c = cotisant;
  }

  readonly persCochees = computed(() => this.c.pers().filter((p) => this.coche(p.id)));

  readonly grille = computed((): CaseSaisie[] => {
    const [debut, annee] = [this.c.debut(), this.anneeCot()];
    const cochees = this.persCochees();
    // With nobody ticked, the grid falls back on the first person rather than judging the months
    // for an empty group.
    const personnes = cochees.length ? cochees : this.c.pers().slice(0, 1);
    return moisDeLExercice(debut).map((mois) => {
      const paye = quiAPayeLeMois(personnes, this.c.cots(), mois, annee, debut);
      const titre = `${mois} ${anneeCivileDuMois(annee, mois, debut)}`;
      const noms = personnes.filter((p) => paye.ont.includes(p.id)).map(nomComplet);
      // Names are given for a partly paid month alone; when everyone has paid, the title stops at
      // « déjà payé ».
      const par = paye.partie ? ` par ${noms.join(', ')}` : '';
      return {
        mois,
        court: MOIS_COURTS[MOIS.indexOf(mois)] ?? mois,
        tous: paye.tous,
        partie: paye.partie,
        choisi: this.moisChoisis().has(mois) && !paye.tous,
        titre: paye.tous || paye.partie ? `${titre} — déjà payé${par}` : titre,
      };
    });
  });
  /**
   * Follows the order of the grid, not the order of the clicks.
   */
  readonly moisRetenus = computed(() =>
    this.grille()
      .filter(({ choisi }) => choisi)
      .map(({ mois }) => mois),
  );

  /**
   * Adds `lignes` and `ecartes` to the selection: two people and three months, one of them already
   * paid by one person, give five lines and one set aside.
   */
  readonly lecture = computed(() => {
    const pers = this.persCochees().map((p) => ({ p, montant: this.montantDe(p) }));
    const mois = this.moisRetenus();
    const debut = this.c.debut();
    return { pers, mois, ...lignesAEnregistrer(pers, mois, this.anneeCot(), this.c.cots(), debut) };
  });
  /**
   * Counts the selection, not the lines: two people and three months read « 2 personnes × 3 mois »
   * even if one month is set aside.
   */
  readonly recapGauche = computed(() => {
    const { pers, mois } = this.lecture();
    const [premier] = pers;
    if (!premier || !mois.length) return 'Choisissez au moins un mois';
    return pers.length > 1
      ? `${pers.length} personnes × ${mois.length} mois`
      : `${mois.length} mois × ${formatMontant(premier.montant)}`;
  });
  readonly ecartesTexte = computed(() =>
    this.lecture()
      .ecartes.map(({ p, mois }) => {
        const annee = anneeCivileDuMois(this.anneeCot(), mois, this.c.debut());
        return `${nomComplet(p)} — ${mois} ${annee}`;
      })
      .join(', '),
  );

  /** Repart de rien, au premier mois à payer de l'exercice en cours. */
  ouvrir(): void {
    this.nonCoches.set(new Set());
    this.montants.set(new Map());
    this.typeCot.set(MODE_ESPECES);
    this.choisirAnnee(this.c.an());
  }

  /** Ce que le guide a lu ou entendu, pour ce seul membre. */
  preparer(m: Membre, p: PropositionCotisation, modes: readonly string[]): void {
    const autres = this.c.pers().filter(({ id }) => id !== m.id);
    // The year is set directly: `choisirAnnee` would replace the proposed months with the first
    // unpaid one.
    this.anneeCot.set(p.annee);
    this.moisChoisis.set(new Set(p.mois));
    this.nonCoches.set(new Set(autres.map(({ id }) => String(id))));
    this.montants.set(new Map([[String(m.id), p.montantParMois]]));
    // A mode the group doesn't have leaves the current one in place.
    if (modes.includes(p.mode)) this.typeCot.set(p.mode);
  }

  choisirAnnee(annee: number): void {
    this.anneeCot.set(annee);
    // Looks at the whole family, unticked people included; when no month is due, the choice
    // becomes empty.
    const premier = premierMoisImpaye(this.c.pers(), this.c.cots(), annee, this.c.debut());
    this.moisChoisis.set(new Set(premier ? [premier] : []));
  }

  basculerMois(mois: string): void {
    const [debut, libres] = [this.c.debut(), this.g.moisLibres()];
    // With free months off, choosing March while January and February are unpaid selects all
    // three.
    this.moisChoisis.update((avant) =>
      choisirMois(avant, mois, (m) => this.payeParTous(m), debut, libres),
    );
  }

  basculerPersonne(id: string, cochee: boolean): void {
    this.nonCoches.update((avant) => {
      // A signal compares references, so changing the same Set in place would notify nobody.
      const apres = new Set(avant);
      if (cochee) apres.delete(String(id));
      else apres.add(String(id));
      return apres;
    });
  }

  changerMontant(id: string, montant: number): void {
    this.montants.update((avant) => new Map(avant).set(String(id), montant));
  }

  coche(id: string): boolean {
    return !this.nonCoches().has(String(id));
  }

  montantDe(p: Membre): number {
    // `??` keeps a typed zero, which `faute` then refuses; `||` would quietly bring back the usual
    // amount.
    return this.montants().get(String(p.id)) ?? lireMontant(p.montant);
  }

  /** Ce qui empêche d'enregistrer ; vide quand tout est prêt. */
  faute(): string {
    const { pers, mois, lignes } = this.lecture();
    if (!pers.length) return 'Cochez au moins une personne';
    // If the chosen months have all been paid meanwhile, `mois` is empty but the raw choice is
    // not, and the checks below answer instead.
    if (!mois.length && !this.moisChoisis().size) return 'Choisissez au moins un mois';
    // March chosen alone, with January and February unpaid, names those two; groups with free
    // months skip this check.
    const sautes = this.g.moisLibres()
      ? []
      : moisSautes(new Set(mois), (m) => this.payeParTous(m), this.c.debut());
    if (sautes.length)
      return `Cotisez d'abord ${sautes.join(', ')} : les mois se paient dans l'ordre`;
    if (!lignes.length)
      return "Ces mois sont déjà payés : un membre ne cotise qu'une fois par mois";
    if (pers.some(({ montant }) => montant <= 0))
      return 'Saisissez le montant de chaque personne cochée';
    return '';
  }

  /**
   * Judged on the ticked people, like the grid it reads, so unticking someone can change the
   * answer.
   */
  private payeParTous(mois: string): boolean {
    return this.grille().some((c) => c.mois === mois && c.tous);
  }
}
