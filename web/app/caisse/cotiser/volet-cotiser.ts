/*
 * Prepares what the panel for entering months displays, from the shared `SaisieCotisations` and
 * its form. The class keeps no entry of its own: ticks and the chosen year go to the form, and the
 * computed values follow the signals they read.
 */
import { Component, computed, inject } from '@angular/core';
import { Montant } from '@commun/kit/directives/montant';
import { Icone } from '@commun/kit/icone';
import { ChoixMode } from '@commun/kit/modes-paiement';
import { formatMontant, formatNombre, lireMontant } from '@commun/regles/argent/montants';
import { modeAvecRecu } from '@commun/regles/argent/moyens-paiement';
import { dateJuste } from '@commun/regles/mois/heure-juste';
import { MOIS } from '@commun/regles/mois/mois';
import { avecRepere } from '@commun/regles/personnes/homonymes';
import { initialesMembre, nomComplet } from '@commun/regles/personnes/noms';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { AnnonceRecu } from './annonce-recu';
import { PayerCarte } from './payer-carte';
import { SaisieCotisations } from './saisie-cotisations';

/** Enregistrer des mois : pour qui, lesquels, comment, et combien en tout. */
@Component({
  selector: 'w-volet-cotiser',
  imports: [AnnonceRecu, ChoixMode, Icone, Montant, PayerCarte],
  templateUrl: './volet-cotiser.html',
  styleUrl: './volet-cotiser.css',
})
export class VoletCotiser {
  protected readonly g = inject(EspaceGestion);
  protected readonly c = inject(SaisieCotisations);
  protected readonly f = this.c.form;
  protected readonly q = this.c.cotisant;

  /**
   * Two exercises back and one ahead: 2026 gives 2024, 2025, 2026 and 2027.
   */
  protected readonly annees = computed(() => [-2, -1, 0, 1].map((n) => this.q.an() + n));
  protected readonly recuAnnonce = computed(
    () => modeAvecRecu(this.f.typeCot()) && this.c.recus.recevable(this.c.m()),
  );
  protected readonly mensuel = computed(() => lireMontant(this.c.m()?.montant));
  /** Sans montant sur sa fiche, il faut saisir ce qu'il remet. */
  protected readonly aSaisir = computed(() => this.q.pers().length > 1 || this.mensuel() <= 0);
  /** Le mois d'aujourd'hui, entouré quand on voit son exercice. */
  protected readonly moisCourant = computed(() =>
    this.f.anneeCot() === this.q.an() ? MOIS[dateJuste().getMonth()] : '',
  );

  protected readonly nomComplet = nomComplet;
  protected readonly avecRepere = avecRepere;
  protected readonly initiales = initialesMembre;
  protected readonly formatMontant = formatMontant;
  protected readonly formatNombre = formatNombre;

  protected cocher(id: string, { target }: Event): void {
    // Passes on the state of the box instead of flipping the form's, so the two cannot drift
    // apart.
    this.f.basculerPersonne(id, (target as HTMLInputElement).checked);
  }

  protected choisirAnnee({ target }: Event): void {
    // A select gives text; without `Number`, the strict comparison in `moisCourant` would fail.
    this.f.choisirAnnee(Number((target as HTMLSelectElement).value));
  }
}
