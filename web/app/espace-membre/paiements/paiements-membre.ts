import { Component, inject } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { listeTiree, dejaLa } from '@commun/donnees/listes-suivies';
import { TontinesGroupe } from '@commun/donnees/tontines';
import { Faits } from '@commun/kit/faits';
import { LogoMode } from '@commun/kit/logo-mode';
import { Suivi } from '@commun/kit/suivi';
import { formatMontant } from '@commun/regles/argent/montants';
import { lignesPaiementsMembre } from '@commun/regles/argent/paiements-membre';
import { EnteteMembre } from '../../etat/membre/entete-membre';
import { EspaceMembre } from '../../etat/membre/espace-membre';
import { MesPaiementsEnCours } from './mes-paiements-en-cours';

/** Tout ce que le membre a payé, et ce qui attend encore. */
@Component({
  selector: 'w-paiements-membre',
  imports: [Faits, EnteteMembre, LogoMode, MesPaiementsEnCours, Suivi],
  templateUrl: './paiements-membre.html',
  styleUrl: './paiements-membre.css',
})
export class PaiementsMembre {
  private readonly e = inject(EspaceMembre);

  protected readonly enLigne = inject(ClientDonnees).ecouterSelon(() => {
    const { uid } = this.e;
    return uid ? { collection: 'paiements', filtres: [['membreId', '==', uid]] } : null;
  });
  /** Les paiements en ligne s'y ajoutent dès qu'ils arrivent, et manquent sans la cacher. */
  protected readonly lignes = listeTiree(
    [this.e.listes.siennes, this.e.listes.evenements],
    (siennes, evenements) =>
      lignesPaiementsMembre(this.e.uid, siennes, evenements, dejaLa(this.enLigne.docs())),
  );
  protected readonly montant = formatMontant;

  constructor() {
    // Une part refusée ne se repaie que si elle est encore due.
    inject(TontinesGroupe).suivre(() => (this.e.fonctions().tontine ? this.e.groupeId : null));
  }
}
