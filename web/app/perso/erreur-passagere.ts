import { type WritableSignal, effect } from '@angular/core';
import { SAISIE_PRECEDENTE } from '@commun/donnees/ecritures-argent';

const ERREUR_MS = 4_000;

/** Efface l'erreur d'une feuille après quatre secondes. À appeler dans son constructeur. */
export function erreurPassagere(erreur: WritableSignal<string>): void {
  effect((fin) => {
    const dite = erreur();
    // Celle-là change ce que la personne va faire : elle reste.
    if (!dite || dite === SAISIE_PRECEDENTE) return;
    const minuteur = setTimeout(() => erreur.set(''), ERREUR_MS);
    fin(() => clearTimeout(minuteur));
  });
}
