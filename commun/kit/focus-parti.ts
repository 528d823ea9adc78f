/**
 * Vrai quand le focus a quitté tout l'élément qui écoute ce `focusout`. Passer d'un de ses champs à
 * l'autre, ou à une autre fenêtre d'où l'on revient au même champ, n'est pas le quitter.
 */
export function focusParti({ currentTarget, relatedTarget }: FocusEvent): boolean {
  const ou = (relatedTarget as Node | null) ?? document.activeElement;
  return !(currentTarget as Node).contains(ou);
}
