import { Injectable } from '@angular/core';
import { ecrireJson, lireJson } from '@commun/donnees/stockage';

const CLE_ACTIVITE = 'dunevarosi_verrou_activite';
const CLE_CACHEE = 'dunevarosi_verrou_cachee';
const ENTRE_DEUX_ECRITURES_MS = 5_000;

const lireHeure = (cle: string): number => Number(lireJson(cle, 'session')) || 0;

/** Quand la personne a touché l'application, et quand elle l'a quittée des yeux. Survit à une recharge. */
@Injectable({ providedIn: 'root' })
export class Activite {
  derniere = lireHeure(CLE_ACTIVITE) || Date.now();
  /** 0 quand la page est visible. */
  cacheeDepuis = lireHeure(CLE_CACHEE);
  private ecriteLe = 0;

  noter(forcer = false, moment = Date.now()): void {
    this.derniere = moment;
    if (!forcer && Date.now() - this.ecriteLe <= ENTRE_DEUX_ECRITURES_MS) return;
    this.ecriteLe = Date.now();
    ecrireJson(CLE_ACTIVITE, moment, 'session');
  }

  noterCachee(moment: number): void {
    this.cacheeDepuis = moment;
    ecrireJson(CLE_CACHEE, moment || null, 'session');
  }
}
