// Deux personnes d'un groupe portent souvent le même nom : ce qui les distingue à l'écran.
import type { Membre } from '../enregistrements.ts';
import { normaliserRecherche } from '../textes/recherche.ts';
import { nomComplet } from './noms.ts';
import { repereDe } from './telephone.ts';

/** Deux noms qui se lisent pareil : la casse, les accents et les blancs ne les distinguent pas. */
const cleNom = (membre: Membre): string =>
  normaliserRecherche(nomComplet(membre)).replace(/\s+/g, ' ');

const repereLisible = (membre: Membre): string =>
  (membre.matricule ? 'Mat. ' : '') + repereDe(membre);

/**
 * Par id, « Mat. 12 » ou, sans matricule, son numéro, pour ceux dont un autre porte le nom entier. Qui est
 * parti compte : son argent et son nom restent dans les listes. Qui est supprimé pour de bon, non.
 */
export function reperesHomonymes(personnes: readonly Membre[]): ReadonlyMap<string, string> {
  const reperes = new Map<string, string>();
  const premiers = new Map<string, Membre>();
  for (const membre of personnes) {
    if (membre.supprime) continue;
    const cle = cleNom(membre);
    const premier = premiers.get(cle);
    if (!premier) premiers.set(cle, membre);
    else for (const m of [premier, membre]) reperes.set(String(m.id), repereLisible(m));
  }
  return reperes;
}

/** « Fatou Diop, Mat. 12 » : dans un choix, une question, ou ce qu'entend un lecteur d'écran. */
export const avecRepere = (nom: string, repere: string): string =>
  repere ? `${nom}, ${repere}` : nom;

/** Ce que montre un choix fermé sur un petit téléphone. */
const CHOIX_MAX = 30;

/** De même dans un choix, qui se coupe par la fin : c'est le nom qui se raccourcit. */
export function choixAvecRepere(nom: string, repere: string): string {
  const place = Math.max(8, CHOIX_MAX - repere.length - 2);
  const long = repere && nom.length > place;
  return avecRepere(long ? `${nom.slice(0, place - 1).trimEnd()}…` : nom, repere);
}
