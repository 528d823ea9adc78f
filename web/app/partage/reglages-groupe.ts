import { type Signal, computed, inject } from '@angular/core';
import { TypesGroupe } from '@commun/donnees/types-groupe';
import type { Groupe } from '@commun/regles/enregistrements';
import { suppressionDemandee } from '@commun/regles/groupe/groupe-choisi';
import { debutAnneeDe, exerciceCourant } from '@commun/regles/mois/mois';

/** Ce que le groupe ouvert permet, et son exercice. */
export class ReglagesGroupe {
  private readonly types = inject(TypesGroupe);
  private readonly groupe: Signal<Groupe | null | undefined>;
  private readonly heure: () => number;

  readonly typeGroupe = computed(() => this.types.type(this.groupe()?.type));
  readonly fonctions = computed(() => this.typeGroupe().fonctions);
  readonly estTontine = computed(() => this.typeGroupe().id === 'tontine');
  /** Ses membres versent à des tours, et non chaque mois à la caisse. */
  readonly parTours = computed(() => this.estTontine() && this.fonctions().tontine);
  /** Premier mois de l'exercice, de 0 à 11. */
  readonly debutAnnee = computed(() => debutAnneeDe(this.groupe()));
  /** L'exercice en cours. */
  readonly anCot = computed(() => exerciceCourant(new Date(this.heure()), this.debutAnnee()));
  readonly moisLibres = computed(() => this.groupe()?.moisLibres === true);
  readonly groupeSupprime = computed(() => suppressionDemandee(this.groupe()));

  constructor(groupe: Signal<Groupe | null | undefined>, heure: () => number) {
    this.groupe = groupe;
    this.heure = heure;
    this.types.suivre();
  }
}
