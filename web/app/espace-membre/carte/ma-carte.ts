/*
 * Builds the member's card for the contribution year and sends the member back to the home page
 * when that card is not paid. Everything hangs on `carte`, computed from the member, their
 * contributions and the group's commissions. Its `null` covers both "not loaded yet" and "not
 * paid", so the effect in the constructor checks that the data is known before it navigates.
 */
import { Component, computed, effect, inject } from '@angular/core';
import { Router } from '@angular/router';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { Barre } from '@commun/kit/directives/barre';
import { Suivi } from '@commun/kit/suivi';
import { formatMontant } from '@commun/regles/argent/montants';
import { jourEnLettres } from '@commun/regles/mois/dates-fr';
import {
  badgeCommission,
  badgeMembre,
  commissionsDuMembre,
  gradeProfil,
  moisPayesAnnee,
  profilNormalise,
  texteAnciennete,
} from '@commun/regles/personnes/membres';
import { nomComplet } from '@commun/regles/personnes/noms';
import { paiementCarte } from '@commun/regles/personnes/statuts';
import { NOM_PRODUIT } from '@commun/regles/produit';
import { CarteMembre } from '../../membres/carte/carte-membre';
import { suivreCommissions } from '../commissions/commissions-suivies';
import { EnteteMembre } from '../../etat/membre/entete-membre';
import { EspaceMembre } from '../../etat/membre/espace-membre';

/** La carte de membre de l'année, une fois payée. */
@Component({
  selector: 'w-ma-carte',
  imports: [Barre, CarteMembre, EnteteMembre, Suivi],
  templateUrl: './ma-carte.html',
  styleUrl: './ma-carte.css',
})
export class MaCarte {
  protected readonly e = inject(EspaceMembre);
  protected readonly marque = NOM_PRODUIT;

  /**
   * Commissions are only listened to for an active member who belongs to at least one. A missing
   * `actif` counts as active; an unknown member gives `false`, so nothing is requested until the
   * member arrives.
   */
  protected readonly commissions = suivreCommissions(() => {
    const membre = this.e.membre();
    return !!membre && membre.actif !== false && commissionsDuMembre(membre).length > 0;
  });

  /** Ce que porte la carte, et ce qui la suit ; `null` tant qu'elle n'est pas payée. */
  protected readonly carte = computed(() => {
    const [membre, cotisations] = [this.e.membre(), this.e.cotisations()];
    // Contributions not loaded yet are not the same as an empty list, but both end in `null` here;
    // the effect below tells them apart.
    if (!membre || !cotisations) return null;
    const [annee, debut] = [this.e.anCot(), this.e.debutAnnee()];
    const paiement = paiementCarte(membre, cotisations, annee, debut);
    if (!paiement) return null;
    // Seniority is counted against today's calendar year, while the payment and the months paid
    // use the contribution year `annee`.
    const cetteAnnee = new Date(this.e.aujourdhui()).getFullYear();
    return {
      annee,
      nom: nomComplet(membre),
      pastille: badgeMembre(membre),
      role: gradeProfil(profilNormalise(membre)),
      commission: badgeCommission(membre, dejaLa(this.commissions.docs())),
      anciennete: texteAnciennete(membre.anciennete, cetteAnnee, membre.inactifJours),
      mensuel: formatMontant(membre.montant),
      payeeLe: jourEnLettres(paiement.date ?? ''),
      payes: moisPayesAnnee(membre, cotisations, annee, debut),
    };
  });

  constructor() {
    const routeur = inject(Router);
    effect(() => {
      // Une liste refusée est vide : la carte y semblerait ne plus être payée.
      const connue = this.e.pret() && !!this.e.membre() && !this.e.listes.siennes.erreur();
      // `replaceUrl` takes the card out of the history; otherwise the back button would return to
      // it and be redirected again.
      if (connue && !this.carte()) void routeur.navigateByUrl('/m/accueil', { replaceUrl: true });
    });
  }
}
