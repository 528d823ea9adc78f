import { type ErrorHandler, Injectable, inject } from '@angular/core';
import { codeAttendu } from '@commun/donnees/erreurs-attendues';
import { SurveillanceErreurs } from '@commun/donnees/surveillance-erreurs';
import { ECHEC_CHARGEMENT } from '@commun/regles/application/erreurs-app';

/** Les erreurs que le cadriciel attrape : à la console, et signalées quand elles sont imprévues. */
@Injectable()
export class GestionnaireErreurs implements ErrorHandler {
  private readonly surveillance = inject(SurveillanceErreurs);

  handleError(recue: unknown): void {
    console.error(recue);
    // Une promesse rejetée porte la vraie erreur.
    const erreur = (recue as { rejection?: unknown } | null | undefined)?.rejection ?? recue;
    if (codeAttendu(erreur)) return;
    const { message, stack } = (erreur ?? {}) as Partial<Error>;
    const texte = String(message || erreur);
    const type = ECHEC_CHARGEMENT.test(texte) ? 'chargement' : 'erreur';
    this.surveillance.signaler(type, texte, stack);
  }
}
