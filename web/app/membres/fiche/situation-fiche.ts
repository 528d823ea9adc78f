import { type Signal, computed, inject } from '@angular/core';
import { type Suivie, calculSur, estConnue } from '@commun/donnees/listes-suivies';
import { TontinesGroupe } from '@commun/donnees/tontines';
import { sommeMontants } from '@commun/regles/argent/ecritures';
import { contributionsDuMembre } from '@commun/regles/argent/montants';
import type { Cotisation, Evenement, Membre } from '@commun/regles/enregistrements';
import { dateCourteFr } from '@commun/regles/mois/dates-fr';
import { exerciceDe } from '@commun/regles/mois/mois';
import { moisEnRetard, moisPayesAnnee } from '@commun/regles/personnes/membres';
import { paiementsDuMembre } from '@commun/regles/personnes/statuts';
import { tontinesDuMembre } from '@commun/regles/tontine/liste';
import { etoilesPonctualite } from '@commun/regles/tontine/ponctualite';
import type { SocleFiche } from './socle-fiche';

export interface SituationMembre {
  /** Tout ce qu'il a cotisé, et en combien de versements. */
  total: number;
  paiements: number;
  /** Mois en retard de l'exercice. */
  retard: number;
  /** Événements auxquels il a participé. */
  parts: number;
  /** JJ/MM/AAAA, ou « — ». */
  derniere: string;
  nbMois: number;
  /** Versé dans l'exercice. */
  anV: number;
}

/** Où en est le membre : ses versements, ses retards, ses tontines. */
export class SituationFiche {
  private readonly s: SocleFiche;
  private readonly tontinesGroupe = inject(TontinesGroupe);

  /** Ce dont la fiche a besoin en plus du membre. */
  readonly listes = computed((): readonly Suivie[] => {
    const { cotisations, evenements, commissions } = this.s.e.listes;
    const tontines = this.s.qui.estTontine() ? [this.tontinesGroupe] : [];
    return [cotisations, evenements, commissions, ...tontines];
  });
  /** `undefined` tant qu'une liste manque : un zéro passerait pour une dette, ou pour rien. */
  readonly situation: Signal<SituationMembre | undefined>;

  private readonly tontines = computed(() => {
    const compte = this.s.compte();
    return compte && this.s.qui.estTontine()
      ? tontinesDuMembre(this.tontinesGroupe.tontines(), compte.id)
      : [];
  });
  /** « … » tant que la liste manque. */
  readonly nbTontines = computed(() =>
    estConnue(this.tontinesGroupe) ? this.tontines().length : '…',
  );
  /** `null` : un nouveau membre, ou une liste qui manque. */
  readonly assiduite = computed(() => {
    const compte = this.s.compte();
    if (!compte || !this.s.qui.estTontine() || !estConnue(this.tontinesGroupe)) return null;
    return etoilesPonctualite(this.tontines(), compte.id, new Date(this.s.e.minute()));
  });

  constructor(socle: SocleFiche) {
    this.s = socle;
    const { cotisations, evenements } = socle.e.listes;
    this.situation = calculSur([cotisations, evenements], (versements, tous) => {
      const compte = socle.compte();
      return compte ? this.bilan(compte, versements, tous) : undefined;
    });
    this.tontinesGroupe.suivre(() => (socle.qui.estTontine() ? socle.e.groupeId() : null));
  }

  private bilan(
    compte: Membre,
    cotisations: readonly Cotisation[],
    evenements: readonly Evenement[],
  ): SituationMembre {
    const { e } = this.s;
    const [exercice, debut] = [e.anCot(), e.debutAnnee()];
    const siennes = paiementsDuMembre(cotisations, compte.id);
    const derniere = siennes.reduce((max, { date = '' }) => (date > max ? date : max), '');
    return {
      total: sommeMontants(siennes),
      paiements: siennes.length,
      retard: moisEnRetard(compte, cotisations, exercice, e.groupe(), new Date(e.minute())),
      parts: evenements.filter((ev) => contributionsDuMembre(ev, compte.id).length).length,
      derniere: dateCourteFr(derniere) || '—',
      nbMois: moisPayesAnnee(compte, cotisations, exercice, debut),
      anV: sommeMontants(
        siennes.filter(({ date }) => exerciceDe(date, exercice, debut) === exercice),
      ),
    };
  }
}
