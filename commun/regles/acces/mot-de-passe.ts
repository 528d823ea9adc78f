/*
 * Decides whether a password is acceptable and returns the first reason for refusal, or an empty
 * string. Format checks come first, then the list of common passwords, then a search for words
 * drawn from the person's own details; both of these compare in lower case.
 */
import type { Membre } from '../enregistrements.ts';

/**
 * Entries must be in lower case, because the password is lowered before the lookup: 'DahIra123' is
 * caught by 'dahira123'.
 */
export const MOTS_DE_PASSE_COURANTS: readonly string[] = [
  'pass1234',
  'password1',
  'motdepasse1',
  'azerty123',
  'qwerty123',
  'abcd1234',
  '12345678a',
  'venokarilu1',
  'dahira123',
  'senegal221',
];

type Personne = Pick<Membre, 'identifiant' | 'matricule' | 'prenom' | 'nom'>;

/** Ce que chacun sait de la personne : ses noms et numéros, entiers et par morceaux. */
function motsConnus(p: Personne): string[] {
  return [p.identifiant, p.matricule, p.prenom, p.nom]
    .map((valeur) =>
      String(valeur ?? '')
        .trim()
        .toLowerCase(),
    )
    .flatMap((valeur) => [valeur, ...valeur.split(/[\s.\-_'’]+/)])
    .filter((mot) => mot.length >= 3);
}

/** Pourquoi ce mot de passe est refusé ; vide quand il convient. */
export function erreurMotDePasse(mdp: string, personne?: Personne | null): string {
  if (mdp.length < 8) return '8 caractères minimum';
  if (mdp.length > 128) return '128 caractères au plus';
  if (mdp !== mdp.trim()) return "Pas d'espace au début ni à la fin";
  if (!/[A-Za-zÀ-ÿ]/.test(mdp) || !/\d/.test(mdp)) return 'Au moins une lettre et un chiffre';
  const minuscules = mdp.toLowerCase();
  if (MOTS_DE_PASSE_COURANTS.includes(minuscules)) {
    return 'Mot de passe trop courant : choisissez-en un autre';
  }
  // Substring match: a name anywhere in the password is enough. Without a person this step is
  // skipped.
  if (personne && motsConnus(personne).some((mot) => minuscules.includes(mot))) {
    return 'Le mot de passe ne doit contenir ni votre nom ni votre numéro';
  }
  return '';
}
