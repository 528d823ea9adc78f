// Ce que disent les appareils d'une personne, déconnectés parce qu'elle est devenue responsable.
import type { Responsable } from '../commun/regles/personnes/nomination.ts';

export type MotifNomme = `nomme-${Responsable}`;
/** Le numéro par où un autre entrait a été repris : le compte attend un nouveau mot de passe. */
export type MotifRepris = 'numero-repris';

const ROLES: ReadonlyMap<unknown, string> = new Map<MotifNomme, string>([
  ['nomme-superviseur', 'superviseur'],
  ['nomme-tresorier', 'trésorier(e)'],
  ['nomme-admin', 'administrateur'],
]);

/** Ce qu'elle est devenue, et par où elle entre ; `null` : ce motif dit autre chose. */
export function phraseNomme(motif: unknown): string | null {
  const role = ROLES.get(motif);
  if (!role) return null;
  return `Vous êtes maintenant ${role} du groupe : pour entrer, touchez « Mot de passe oublié » et choisissez un nouveau mot de passe.`;
}
