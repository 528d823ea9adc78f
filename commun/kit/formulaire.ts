import type { FieldTree } from '@angular/forms/signals';
import { marquerChampFaux } from './directives/erreurs-champ';

/**
 * Ce que fait un formulaire refusé : chaque champ faux se marque, la personne arrive au premier.
 * Le message de la règle se pose sous son champ ; avec `dire`, l'écran en annonce un seul à la place.
 *
 *   readonly f = form(this.saisie, regles, {
 *     submission: { action: () => this.enregistrer(), onInvalid: (f) => montrerErreurs(f) },
 *   });
 */
export function montrerErreurs(
  formulaire: FieldTree<unknown>,
  dire?: (message: string) => void,
): void {
  const erreurs = formulaire().errorSummary();
  const vus = new Set<HTMLElement>();
  for (const erreur of erreurs) {
    const { fieldTree } = erreur;
    const element = fieldTree().formFieldBindings()[0]?.element;
    if (!element || vus.has(element)) continue;
    vus.add(element);
    marquerChampFaux(element, dire ? '' : phrase(erreur));
  }
  erreurs[0]?.fieldTree().focusBoundControl();
  if (erreurs[0]) dire?.(phrase(erreurs[0]));
}

/** Sans message, c'est le navigateur qui n'a pas pu lire ce qui est tapé (« 15e », « 31/02 »). */
const phrase = ({ message }: { message?: string }): string => message || 'Vérifiez ce champ';
