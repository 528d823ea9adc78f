/*
 * Gathers a member's situation for the history panel: payments, receipts, event contributions and
 * the card to pay. Everything is derived from `SaisieCotisations` and `EspaceGestion`, so the
 * panel follows the member chosen there. Ticks for cards go back to the shared card entry, and a
 * touched event opens its own page.
 */
import { Component, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { Confirmation } from '@commun/kit/confirmation';
import { EnFinDePage } from '@commun/kit/directives/en-fin-de-page';
import { TempsDeVoir } from '@commun/kit/directives/temps-de-voir';
import { Icone } from '@commun/kit/icone';
import { ChoixMode } from '@commun/kit/modes-paiement';
import { participationsDuMembre } from '@commun/regles/argent/cotiser';
import { formatMontant, lireMontant } from '@commun/regles/argent/montants';
import { MODE_ESPECES, modeAvecRecu } from '@commun/regles/argent/moyens-paiement';
import { type EtatRecu, etatRecu } from '@commun/regles/argent/recus';
import type { Cotisation } from '@commun/regles/enregistrements';
import { dateEnChiffres } from '@commun/regles/mois/dates-fr';
import { anneeCivileDuMois } from '@commun/regles/mois/mois';
import { nomComplet } from '@commun/regles/personnes/noms';
import { estCarte } from '@commun/regles/personnes/statuts';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { CarteCm } from '../../membres/carte/carte-cm';
import { FocusArme } from '../../partage/focus-arme';
import { AnnonceRecu } from './annonce-recu';
import { PayerCarte } from './payer-carte';
import { PiluleRecu } from './pilule-recu';
import { SaisieCotisations } from './saisie-cotisations';

/** Où en est un membre, ses reçus contestés, et tout ce qu'il a versé. */
@Component({
  selector: 'w-volet-histo',
  imports: [
    AnnonceRecu,
    CarteCm,
    ChoixMode,
    Confirmation,
    EnFinDePage,
    FocusArme,
    Icone,
    PayerCarte,
    PiluleRecu,
    TempsDeVoir,
  ],
  templateUrl: './volet-histo.html',
  styleUrl: './volet-histo.css',
})
export class VoletHisto {
  protected readonly c = inject(SaisieCotisations);
  protected readonly g = inject(EspaceGestion);
  private readonly router = inject(Router);

  protected readonly q = this.c.cotisant;
  protected readonly cm = this.c.cartes;
  protected readonly recus = this.c.recus;

  protected readonly mensuel = computed(() => lireMontant(this.c.m()?.montant));
  /**
   * Empty when the member has no linked people.
   */
  protected readonly liesTexte = computed(() => this.q.lies().map(nomComplet).join(', '));
  /**
   * Reads both the events and the member's id, so a change in either one recalculates the list.
   */
  protected readonly parts = computed(() =>
    participationsDuMembre(dejaLa(this.g.evenements()), this.c.membreId()),
  );
  /**
   * Looks at the payment mode of the card entry, not at the one chosen for months. The member must
   * also be able to receive a receipt.
   */
  protected readonly recuCM = computed(
    () => modeAvecRecu(this.cm.typeCM()) && this.recus.recevable(this.c.m()),
  );

  protected readonly nomComplet = nomComplet;
  protected readonly formatMontant = formatMontant;
  protected readonly dateEnChiffres = dateEnChiffres;
  protected readonly especes = MODE_ESPECES;

  protected etat({ recuId }: Cotisation): EtatRecu | null {
    // Reading `minute()` ties the state to the passing time: it is worked out again when the
    // minute changes, even if the receipt has not moved. A payment without `recuId` still gives
    // the lookup a string.
    return etatRecu(this.g.recusParId().get(recuId ?? ''), this.g.minute());
  }

  /** « Mars 2026 », ou l'exercice pour une carte. */
  protected titre(paiement: Cotisation, annee: number): string {
    // `||` also replaces an empty month with the dash, which `??` would let through.
    const mois = paiement.mois || '—';
    // A card covers the whole exercise and takes its label. A month needs its civil year: when an
    // exercise straddles two, the same `annee` can give different years for two months.
    return estCarte(paiement)
      ? `${mois} ${this.c.libAn(annee)}`
      : `${mois} ${anneeCivileDuMois(annee, paiement.mois ?? '', this.q.debut())}`;
  }

  protected cocher(id: string, { target }: Event): void {
    this.cm.basculerCM(id, (target as HTMLInputElement).checked);
  }

  protected ouvrirEvenement(evt: string): void {
    // The id travels in the address as `evt`. `void` marks that the result of the navigation is
    // not awaited.
    void this.router.navigate(['/g/evenements'], { queryParams: { evt } });
  }
}
