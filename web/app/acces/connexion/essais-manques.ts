import { DestroyRef, computed, inject, signal } from '@angular/core';
import { CLES_STOCKAGE, ecrireJson, lireJson } from '@commun/donnees/stockage';
import {
  ATTENTE_MAX_S,
  type EssaisConnexion,
  minutesSecondes,
  secondesRestantes,
} from '@commun/regles/acces/acces';

const PAS_MS = 250;

/** Les connexions manquées sur cet appareil, et l'attente qu'elles imposent, même après un rechargement. */
export class EssaisManques {
  private readonly maintenant = signal(Date.now());
  private readonly _essais = signal(lireEssais());
  readonly essais = this._essais.asReadonly();
  /** Secondes à attendre encore. */
  readonly attente = computed(() => secondesRestantes(this._essais(), this.maintenant()));
  /** L'attente, en minutes et secondes. */
  readonly rebours = computed(() => minutesSecondes(this.attente()));

  private minuteur: ReturnType<typeof setInterval> | undefined;

  constructor() {
    this.demarrerAttente();
    inject(DestroyRef).onDestroy(() => clearInterval(this.minuteur));
  }

  /** Sans essais : la connexion a réussi, le compte repart de zéro. */
  majEssais(essais: EssaisConnexion | null): void {
    this._essais.set(essais ?? {});
    ecrireJson(CLES_STOCKAGE.essais, essais);
    this.demarrerAttente();
  }

  demarrerAttente(): void {
    this.maintenant.set(Date.now());
    if (this.minuteur || !this.attente()) return;
    this.minuteur = setInterval(() => {
      this.maintenant.set(Date.now());
      if (this.attente()) return;
      clearInterval(this.minuteur);
      this.minuteur = undefined;
    }, PAS_MS);
  }
}

function lireEssais(): EssaisConnexion {
  const { n = 0, jusqua = 0 } = lireJson<EssaisConnexion>(CLES_STOCKAGE.essais) ?? {};
  // L'horloge de l'appareil a pu reculer depuis : personne n'attend plus que la plus longue attente.
  return { n, jusqua: Math.min(jusqua, Date.now() + ATTENTE_MAX_S * 1000) };
}
