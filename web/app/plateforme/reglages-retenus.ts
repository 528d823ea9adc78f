import { Injectable, inject } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { ecrireJson, lireJson } from '@commun/donnees/stockage';
import type { ReglagesEcrits } from '@commun/regles/acces/regles-compte';

const CLE_ATTENTE = 'wonsara_reglages_attente';

/** Les changements d'un compte que le serveur n'a pas encore. */
export interface AttenteReglages {
  uid: string;
  r: ReglagesEcrits;
}

/**
 * Retient les réglages changés sur cet appareil jusqu'à ce que le compte les ait. Le code qui les
 * envoie vient après le premier écran : ce qui change avant lui l'attend ici.
 */
@Injectable({ providedIn: 'root' })
export class ReglagesRetenus {
  private readonly k = inject(ClientDonnees);
  private _attente = lireJson<AttenteReglages>(CLE_ATTENTE);

  get attente(): AttenteReglages | null {
    return this._attente;
  }

  /** Sans compte ouvert, le changement reste à cet appareil. */
  noter(partiel: ReglagesEcrits): void {
    const uid = this.k.session()?.uid;
    if (!uid) return;
    const avant = this.attente?.uid === uid ? this.attente.r : {};
    this.garder({ uid, r: { ...avant, ...partiel } });
  }

  garder(attente: AttenteReglages | null): void {
    this._attente = attente;
    ecrireJson(CLE_ATTENTE, attente);
  }
}
