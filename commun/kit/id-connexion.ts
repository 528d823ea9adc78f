import { Component } from '@angular/core';
import { type AccesRapide, CLES_STOCKAGE, lireJson } from '@commun/donnees/stockage';

/** Champ caché qui dit aux gestionnaires de mots de passe à quel compte va celui du formulaire. */
@Component({
  selector: 'w-id-connexion',
  template: `<input
    type="text"
    name="username"
    autocomplete="username"
    tabindex="-1"
    aria-hidden="true"
    readonly
    [value]="id"
  />`,
  styles: ':host { display: none; }',
})
export class IdConnexion {
  readonly id = identifiantGarde();
}

function identifiantGarde(): string {
  const identifiant: unknown = lireJson<AccesRapide>(CLES_STOCKAGE.acces)?.identifiant;
  return typeof identifiant === 'string' ? identifiant : '';
}
