import { signal } from '@angular/core';

const CONFIRMER_MS = 400;
const SONDER_MS = 20_000;

/** Le serveur répond-il ? Un échec seul ne suffit pas à le dire perdu : un second essai confirme. */
export class EtatReseau {
  private readonly _horsLigne = signal(appareilHorsLigne());
  readonly horsLigne = this._horsLigne.asReadonly();
  /** Ce que font, en passant hors ligne, les écoutes qui n'ont encore rien reçu. */
  readonly sansResultat = new Set<() => void>();

  private echecs = 0;
  private confirmation: ReturnType<typeof setTimeout> | undefined;
  private sonde: ReturnType<typeof setInterval> | undefined;
  private readonly essayer: () => void;
  private readonly surRetour: () => void;

  /** `essayer` fait une requête dont l'issue revient par `noter`. */
  constructor(essayer: () => void, surRetour: () => void) {
    this.essayer = essayer;
    this.surRetour = surRetour;
  }

  /** Issue de chaque requête : vrai dès qu'une réponse est venue, même une erreur. */
  noter(joint: boolean): void {
    if (joint) this.noterReponse();
    else this.noterEchec();
  }

  sonder(): void {
    if (!appareilHorsLigne()) this.essayer();
  }

  fermer(): void {
    clearTimeout(this.confirmation);
    clearInterval(this.sonde);
  }

  private noterReponse(): void {
    this.echecs = 0;
    clearInterval(this.sonde);
    this.sonde = undefined;
    if (!this._horsLigne()) return;
    this._horsLigne.set(false);
    this.surRetour();
  }

  private noterEchec(): void {
    this.echecs++;
    if (!appareilHorsLigne() && !this._horsLigne() && this.echecs === 1) {
      this.confirmation = setTimeout(() => this.sonder(), CONFIRMER_MS);
      return;
    }
    this._horsLigne.set(true);
    for (const montrerCopie of [...this.sansResultat]) montrerCopie();
    this.sonde ??= setInterval(() => {
      if (document.visibilityState === 'visible') this.sonder();
    }, SONDER_MS);
  }
}

function appareilHorsLigne(): boolean {
  return navigator.onLine === false;
}
