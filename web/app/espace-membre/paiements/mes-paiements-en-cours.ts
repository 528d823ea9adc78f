import { Component, computed, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { evenementNonPasse, moyensEnLigne } from '@commun/regles/argent/moyens-paiement';
import type { Paiement } from '@commun/regles/enregistrements';
import { EspaceMembre } from '../../etat/membre/espace-membre';
import { PaiementsEnCours } from '../../paiements/en-cours/paiements-en-cours';

/** Ce que le membre paie en ce moment à son groupe, au-dessus de ce qu'une page lui demande. */
@Component({
  selector: 'w-mes-paiements-en-cours',
  imports: [PaiementsEnCours],
  template: `
    <w-paiements-en-cours
      [pour]="pour()"
      [debut]="e.debutAnnee()"
      [payable]="payable"
      (payer)="repayer($event)"
    />
  `,
})
export class MesPaiementsEnCours {
  protected readonly e = inject(EspaceMembre);
  private readonly routeur = inject(Router);

  /** Ceux d'une seule sorte : « cotisation », « evenement » ou « tontine ». */
  readonly type = input<string>();

  protected readonly pour = computed(() => {
    const [groupeId, type] = [this.e.groupeId, this.type()];
    return type ? { groupeId, type } : { groupeId };
  });

  /** Depuis le refus, ses mois ont pu se régler autrement, ou son événement passer. */
  protected readonly payable = ({ type, mois = [], evenementId }: Paiement): boolean => {
    if (this.e.lectureSeule() || !moyensEnLigne(this.e.groupe()).length) return false;
    if (type === 'evenement') {
      const evenement = dejaLa(this.e.evenements()).find(({ id }) => id === evenementId);
      return !!evenement && evenementNonPasse(evenement, this.e.jourIso());
    }
    const dus = this.e.moisAPayer();
    return type !== 'cotisation' || mois.every((m) => dus.includes(m));
  };

  protected repayer({ type, mois, evenementId, tontineId, montant }: Paiement): void {
    if (type === 'evenement') {
      const queryParams = { evt: evenementId, cotiser: 1, montant };
      void this.routeur.navigate(['/m/evenements'], { queryParams });
    } else if (type === 'tontine') {
      const queryParams = { t: tontineId, cotiser: 1 };
      void this.routeur.navigate(['/m/tontine'], { queryParams });
    } else {
      this.e.commencerCotise(mois);
      void this.routeur.navigateByUrl('/m/cotisations');
    }
  }
}
