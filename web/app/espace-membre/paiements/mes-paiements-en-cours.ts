/*
 * Chooses which of the member's online payments to list and what may be done with each, and leaves
 * the display to `PaiementsEnCours`. That child receives functions to call with a payment, and
 * they read the member space at the time of the call. When it emits `payer`, `repayer` opens the
 * page that suits the payment's type, with its amount or months carried over.
 */
import { Component, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { TontinesGroupe } from '@commun/donnees/tontines';
import { dejaLa, estConnue } from '@commun/donnees/listes-suivies';
import { encoreDu, partVersee } from '@commun/regles/argent/encore-du';
import { evenementNonPasse, moyensEnLigne } from '@commun/regles/argent/moyens-paiement';
import { evenementPaye, tontinePayee } from '@commun/regles/argent/objet-paye';
import type { Paiement } from '@commun/regles/enregistrements';
import { EspaceMembre } from '../../etat/membre/espace-membre';
import { PaiementsEnCours } from '../../paiements/en-cours/paiements-en-cours';
import { JeCotise } from '../cotisations/je-cotise';
import { dettesDe } from './dettes';

/** Ce que le membre paie en ce moment à son groupe, au-dessus de ce qu'une page lui demande. */
@Component({
  selector: 'w-mes-paiements-en-cours',
  imports: [PaiementsEnCours],
  template: `
    <w-paiements-en-cours
      [pour]="pour"
      [debut]="e.debutAnnee()"
      [payable]="payable"
      [clos]="clos"
      [versee]="versee"
      (payer)="repayer($event)"
    />
  `,
})
export class MesPaiementsEnCours {
  protected readonly e = inject(EspaceMembre);
  private readonly tontines = inject(TontinesGroupe);
  private readonly routeur = inject(Router);
  private readonly jeCotise = new JeCotise();

  /** Ceux d'une seule sorte : « cotisation », « evenement » ou « tontine ». */
  readonly type = input<string>();

  /**
   * Handed to the child as a value, hence an arrow function that keeps `this`. Without a `type`
   * input the payment's own type is compared with itself, so every sort passes.
   */
  protected readonly pour = ({ groupeId, type }: Paiement): boolean =>
    groupeId === this.e.groupeId && type === (this.type() ?? type);

  /**
   * `dettesDe` leaves the tontines out, so they are added here before asking whether the payment
   * is still owed.
   */
  protected readonly payable = (p: Paiement): boolean =>
    !this.e.lectureSeule() &&
    moyensEnLigne(this.e.groupe()).length > 0 &&
    encoreDu(p, { ...dettesDe(this.e), tontines: this.tontines.tontines() });

  /** Passé, ou supprimé, lui ou son groupe : personne ne recevrait plus son argent. */
  protected readonly clos = (p: Paiement): boolean => {
    // Tested first: a deleted group closes its payments whatever their type, even before the
    // events have arrived.
    if (this.e.groupeSupprime()) return true;
    const evenement = this.evenement(p);
    if (evenement) return !evenementNonPasse(evenement, this.e.jourIso());
    // An event that is not found counts as deleted only once the list is known; while it loads,
    // the payment stays open.
    return p.type === 'evenement' && estConnue(this.e.listes.evenements);
  };

  protected readonly versee = (p: Paiement): boolean => partVersee(p, dettesDe(this.e));

  protected repayer(p: Paiement): void {
    const { type, mois = [], montant } = p;
    if (type === 'evenement') {
      const queryParams = { evt: this.evenement(p)?.id, cotiser: 1, montant };
      void this.routeur.navigate(['/m/evenements'], { queryParams });
    } else if (type === 'tontine') {
      const t = tontinePayee(p, this.tontines.tontines())?.id;
      // The months travel as one parameter: `['Avril', 'Mai']` becomes `Avril,Mai`.
      const queryParams = { t, cotiser: 1, mois: mois.join(',') };
      void this.routeur.navigate(['/m/tontine'], { queryParams });
    } else {
      // The months are handed over before the page opens, since its address does not carry them.
      this.jeCotise.commencer(mois);
      void this.routeur.navigateByUrl('/m/cotisations');
    }
  }

  private readonly evenement = (p: Paiement) => evenementPaye(p, dejaLa(this.e.evenements()));
}
