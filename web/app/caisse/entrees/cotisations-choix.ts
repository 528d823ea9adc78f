/*
 * Offers a list of members to pick from, narrowed by a search text. The caller supplies the
 * members with their months behind; typing changes q, from which the filtered list and the message
 * for an empty list are computed. The choice and the closing are reported through outputs, and
 * nothing is saved here.
 */
import { Component, computed, input, output, signal, viewChild } from '@angular/core';
import { Cascade } from '@commun/kit/directives/cascade';
import { Icone } from '@commun/kit/icone';
import { Recherche } from '@commun/kit/recherche';
import { Volet } from '@commun/kit/volet';
import { formatNombre } from '@commun/regles/argent/montants';
import type { Membre } from '@commun/regles/enregistrements';
import { membreContient } from '@commun/regles/personnes/membres';
import { initialesMembre, nomComplet } from '@commun/regles/personnes/noms';
import { repereDe } from '@commun/regles/personnes/telephone';

export interface MembreACotiser {
  m: Membre;
  /** Mois de retard. */
  retard: number;
}

/** Qui cotise ? Les plus en retard d'abord. */
@Component({
  selector: 'w-cotisations-choix',
  imports: [Cascade, Icone, Recherche, Volet],
  templateUrl: './cotisations-choix.html',
  styleUrl: './cotisations-choix.css',
})
export class CotisationsChoix {
  /**
   * The order received is the order kept: filtering does not sort, so the caller must already have
   * put those furthest behind first.
   */
  readonly liste = input.required<readonly MembreACotiser[]>();
  readonly aucunActif = input(false);
  readonly choisir = output<string>();
  readonly fermer = output();

  private readonly volet = viewChild.required(Volet);
  protected readonly q = signal('');
  protected readonly filtres = computed(() =>
    this.liste().filter(({ m }) => membreContient(m, this.q())),
  );
  /**
   * The search is tested first: with a text typed, an empty result says nothing about
   * contributions being settled. Without one, aucunActif separates a group with no active member
   * from one where nobody has anything left to pay.
   */
  protected readonly vide = computed(() => {
    if (this.q()) return 'Aucun membre trouvé';
    return this.aucunActif()
      ? "Aucun membre actif : ajoutez d'abord vos membres."
      : 'Tous les membres ont réglé leur année.';
  });

  protected readonly nom = nomComplet;
  protected readonly repere = repereDe;
  protected readonly initiales = initialesMembre;
  protected readonly nombre = formatNombre;

  /**
   * Leaving goes through the panel itself rather than emitting fermer directly. The panel is a
   * required view child, so this can be called only once the view exists.
   */
  protected quitter(): void {
    this.volet().quitter();
  }
}
