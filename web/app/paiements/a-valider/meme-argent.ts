/*
 * Asks whether a gift already noted by hand and an online payment are the same money. The caller
 * passes the payment, the gift and a callback in one object; the dialog keeps no answer of its own
 * and closes nothing itself, it only calls back. Yes gives true, No gives false, and leaving by
 * the backdrop or by the modal gives null.
 */
import { Component, computed, inject, input } from '@angular/core';
import { TempsDeVoir } from '@commun/kit/directives/temps-de-voir';
import { Fond } from '@commun/kit/fond';
import { Modale } from '@commun/kit/modale';
import type { DonNote } from '@commun/regles/argent/actions';
import { formatMontant } from '@commun/regles/argent/montants';
import { nomFournisseur } from '@commun/regles/argent/paiements-suivis';
import type { Paiement } from '@commun/regles/enregistrements';
import { jourEtMois } from '@commun/regles/mois/dates-fr';
import { dateLocale } from '@commun/regles/mois/mois';
import { avecRepere } from '@commun/regles/personnes/homonymes';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';

/**
 * Carries both sides of the comparison together with the way to answer, so a reply cannot be sent
 * to a different pair from the one displayed.
 */
export interface QuestionArgent {
  paiement: Paiement;
  don: DonNote;
  /** `null` : rien ne se décide. */
  repondre: (meme: boolean | null) => void;
}

/** Avant de valider : un don déjà noté à la main est-il l'argent de ce paiement ? */
@Component({
  selector: 'w-meme-argent',
  imports: [Fond, Modale, TempsDeVoir],
  template: `
    <div class="w-fond-flou" (wFond)="question().repondre(null)">
      <div
        class="w-dialogue"
        role="alertdialog"
        aria-labelledby="ma-titre"
        aria-describedby="ma-texte"
        wModale
        (quitter)="question().repondre(null)"
      >
        <h2 id="ma-titre">Est-ce le même argent ?</h2>
        <p id="ma-texte">{{ texte() }}</p>
        <footer>
          <button
            type="button"
            class="w-btn"
            [wTempsDeVoir]="question()"
            (click)="question().repondre(false)"
          >
            Non
          </button>
          <button
            type="button"
            class="w-btn w-btn-nuit"
            [wTempsDeVoir]="question()"
            (click)="question().repondre(true)"
          >
            Oui
          </button>
        </footer>
      </div>
    </div>
  `,
})
export class MemeArgent {
  readonly question = input.required<QuestionArgent>();
  private readonly g = inject(EspaceGestion);

  /**
   * Builds the sentence read out as the dialog's description. It follows the question signal, so a
   * new question rewrites it.
   */
  protected readonly texte = computed(() => {
    const { paiement, don } = this.question();
    const { membreId, membreNom = 'ce membre', evenementNom, montant } = paiement;
    // The marker from repere goes with the name, as in the payment list, so the manager reads the
    // same name in both places.
    const nom = avecRepere(membreNom, this.g.repere(membreId));
    // A gift without a mode is described as cash.
    const note = `${formatMontant(don.montant)} de ${nom} (${don.mode || 'Espèces'}, le ${jourEtMois(dateLocale(don.date))})`;
    const ou = evenementNom ? ` pour « ${evenementNom} »` : '';
    // The two amounts are given separately, since they may differ: the gift's comes from don, the
    // other from the payment, counted as 0 when absent.
    return `${don.parNom || 'Un responsable'} a déjà noté ${note}${ou}. Ce paiement ${nomFournisseur(paiement)} est de ${formatMontant(montant ?? 0)}.`;
  });
}
