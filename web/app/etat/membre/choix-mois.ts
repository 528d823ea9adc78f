import { type Signal, computed, inject, linkedSignal, untracked } from '@angular/core';
import { dejaLa, estConnue } from '@commun/donnees/listes-suivies';
import {
  moisAPayer,
  moisEnCoursDe,
  moisEnVerificationDe,
} from '@commun/regles/argent/moyens-paiement';
import { DitsDuPayeur } from '../../partage/dits-du-payeur';
import type { ReglagesGroupe } from '../../partage/reglages-groupe';
import { type ListesMembre, memeContenu } from './listes-membre';

interface Cadre {
  /** Renouvelée à minuit. */
  heure: Signal<number>;
  lectureSeule: Signal<boolean>;
}

/** Les mois que le membre choisit de payer en ligne : l'accueil et la page des cotisations les partagent. */
export class ChoixMois {
  private readonly listes: ListesMembre;
  private readonly reglages: ReglagesGroupe;
  private readonly groupeId: string;
  private readonly cadre: Cadre;
  private readonly dits = inject(DitsDuPayeur);

  /** Payés par lien, preuve jointe : le trésorier n'a pas encore validé. */
  readonly enVerification = computed<ReadonlySet<string>>(
    () =>
      moisEnVerificationDe(
        dejaLa(this.listes.paiementsEnAttente.docs()),
        this.groupeId,
        this.reglages.anCot(),
      ),
    { equal: memeContenu },
  );

  /** Ceux d'un paiement par lien déjà commencé, prouvé ou non ; pas celui qu'il dit n'avoir pas fait. */
  readonly enCours = computed<ReadonlySet<string>>(
    () =>
      moisEnCoursDe(
        dejaLa(this.listes.paiementsEnAttente.docs()).filter((p) => !this.dits.retire(p)),
        this.groupeId,
        this.reglages.anCot(),
      ),
    { equal: memeContenu },
  );

  /** Une liste refusée est vide : sans savoir ce qui est payé, les mêmes mois se paieraient deux fois. */
  private readonly connus = computed(() =>
    [this.listes.siennes, this.listes.paiementsEnAttente].every(estConnue),
  );
  readonly aPayer = computed<readonly string[]>(
    () => {
      const membre = this.listes.membre();
      if (!membre || this.listes.desactive() || !this.connus()) return [];
      const { anCot, debutAnnee } = this.reglages;
      return moisAPayer(
        membre,
        dejaLa(this.listes.siennes.docs()),
        anCot(),
        new Date(this.cadre.heure()),
        this.enVerification(),
        debutAnnee(),
      );
    },
    { equal: memeContenu },
  );

  // Un nouvel exercice, ou un autre premier mois : les mois choisis n'étaient pas ceux-là.
  readonly anneeVue = linkedSignal(() => this.reglages.anCot());
  readonly choisit = linkedSignal({
    source: () => this.reglages.anCot(),
    computation: () => false,
  });
  readonly choix = linkedSignal<number, ReadonlySet<string>>({
    source: () => this.reglages.anCot(),
    computation: () => new Set(),
  });

  constructor(listes: ListesMembre, reglages: ReglagesGroupe, groupeId: string, cadre: Cadre) {
    this.listes = listes;
    this.reglages = reglages;
    this.groupeId = groupeId;
    this.cadre = cadre;
  }

  /** Rien ne propose de lui-même de payer une seconde fois ce qui est en cours. */
  commencer(voulus: readonly string[] = []): void {
    untracked(() => {
      if (!this.listes.membre() || !this.connus() || this.cadre.lectureSeule()) return;
      this.anneeVue.set(this.reglages.anCot());
      const libres = this.aPayer().filter((mois) => !this.enCours().has(mois));
      const siens = libres.filter((mois) => voulus.includes(mois));
      this.choix.set(new Set(siens.length ? siens : libres.slice(0, 1)));
      this.choisit.set(true);
    });
  }

  annuler(): void {
    this.choisit.set(false);
    this.choix.set(new Set());
  }
}
