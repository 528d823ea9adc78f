import { formaterCodeSaisi } from '@commun/regles/acces/acces';

/** Met le matricule tapé en forme dans son champ, curseur compris, et rend sa nouvelle valeur. */
export function saisirCodeGroupe(champ: HTMLInputElement, avant: string): string {
  const { valeur, curseur } = formaterCodeSaisi(champ.value, champ.selectionStart, avant);
  if (champ.value !== valeur) champ.value = valeur;
  champ.setSelectionRange(curseur, curseur);
  return valeur;
}
