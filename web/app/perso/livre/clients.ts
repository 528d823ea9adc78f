import { MOIS_COURTS } from '@commun/regles/mois/mois';
import { lireDate } from '@commun/regles/perso/valeurs';

/** Un client n'a qu'un nom entier : « Cheikh Ahmadou Bamba Fall » donne « CF ». */
export function initialesClient(nom: string): string {
  const mots = nom.split(/\s+/).filter(Boolean);
  const lettres = [mots[0], mots.length > 1 ? mots.at(-1) : ''].map((mot) => [...(mot ?? '')][0]);
  return lettres.join('').toUpperCase();
}

/** « 6 mar » ; un texte qui n'est pas une date reste tel quel. */
export function jourCourt(texte = ''): string {
  const date = lireDate(texte);
  return date ? `${date.j} ${MOIS_COURTS[date.m]!.toLowerCase()}` : texte;
}
