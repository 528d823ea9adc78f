// Ce que disent les appareils d'une personne dont le compte repart à neuf : elle est devenue responsable,
// ou un autre entrait par son numéro.
import { CODE_NOMME } from '../commun/regles/acces/motifs-session.ts';
import type { Role } from '../commun/regles/enregistrements.ts';
import type { Responsable } from '../commun/regles/personnes/nomination.ts';
import { Appelant } from './appelant.ts';
import { texte } from './lecture.ts';
import type { Magasin } from './magasin.ts';
import { Refus } from './refus.ts';
import { estSimpleMembre } from './simple-membre.ts';

export type MotifNomme = `nomme-${Responsable}`;
/** Le numéro par où un autre entrait a été repris : le compte attend un nouveau mot de passe. */
export type MotifRepris = 'numero-repris';

const MOTIFS: ReadonlySet<unknown> = new Set<MotifNomme | MotifRepris>([
  'nomme-superviseur',
  'nomme-tresorier',
  'nomme-admin',
  'numero-repris',
]);
/** Tout ce qui ouvrait le compte a fini : ses appareils disent par où y entrer. */
export const repartANeuf = (motif: unknown): motif is MotifNomme | MotifRepris => MOTIFS.has(motif);

const ROLES: Readonly<Partial<Record<Role, string>>> = {
  superviseur: 'superviseur',
  tresorier: 'trésorier(e)',
  admin: 'administrateur',
};

/** Son rôle se lit quand l'appareil le demande : il a pu changer depuis. `entree` : elle a choisi son mot de passe ailleurs. */
export function refusRepris(
  magasin: Magasin,
  uid: string,
  motif: MotifNomme | MotifRepris,
  entree: boolean,
): Refus {
  const groupeId = texte(magasin.champs('members', uid) ?? {}, 'groupeId');
  const groupe = magasin.champs('groupes', groupeId) ?? {};
  const duGroupe = `du groupe « ${texte(groupe, 'nom')} »`;
  const nomme = motif !== 'numero-repris';
  const role =
    nomme && !estSimpleMembre(magasin, uid) && ROLES[Appelant.titulaire(magasin, uid).role];
  const devenu = role
    ? `Vous êtes maintenant ${role} ${duGroupe}`
    : `Votre mot de passe n'ouvre plus votre compte ${duGroupe}`;
  // Un numéro repris a pu l'être à un autre : le nouveau mot de passe n'est pas le sien.
  const suite =
    nomme && entree
      ? 'connectez-vous avec votre nouveau mot de passe.'
      : `pour entrer, touchez « Mot de passe oublié » et choisissez${role ? ' un nouveau mot de passe' : '-en un nouveau'}.`;
  return new Refus(401, CODE_NOMME, `${devenu} : ${suite}`, texte(groupe, 'code'));
}
