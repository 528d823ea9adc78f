// Le groupe ouvert dans l'espace de gestion, quand un compte en tient plusieurs.
import type { Groupe } from '../enregistrements.ts';

type Suppression = Pick<Groupe, 'suppression'>;
type AvecId = Pick<Groupe, 'id'>;

/** Groupe principal du compte `uid`. */
export interface GroupePrincipal {
  uid: string;
  groupeId: string;
}

export function suppressionDemandee(groupe: Suppression | null | undefined): boolean {
  return groupe?.suppression?.statut === 'demandee';
}

export function sansGroupesSupprimes<G extends Suppression>(
  groupes: readonly G[],
  masquer: boolean,
): G[] {
  return groupes.filter((groupe) => !masquer || !suppressionDemandee(groupe));
}

/** Le groupe retenu n'est plus dans la liste, et il y en a plusieurs autres. */
export function choixGroupePerdu(
  groupes: readonly AvecId[] | null | undefined,
  choisi: string | null | undefined,
): boolean {
  return !!groupes && groupes.length > 1 && !groupes.some((groupe) => groupe.id === choisi);
}

/**
 * Le groupe à montrer, `null` quand le compte n'en a aucun. `undefined` tant qu'on ne sait pas :
 * mieux vaut attendre que d'ouvrir la caisse d'un autre groupe.
 */
export function groupeChoisi<G extends AvecId>(
  groupes: readonly G[] | null | undefined,
  choisi: string | null | undefined,
  principal: GroupePrincipal | null | undefined,
  uid: string | null | undefined,
  listeConnue: boolean,
): G | null | undefined {
  if (!groupes) return undefined;
  const retenu = groupes.find((groupe) => groupe.id === choisi);
  if (retenu) return retenu;
  const premier = groupes[0] ?? null;
  if (!choixGroupePerdu(groupes, choisi)) return premier;
  if (!listeConnue) return undefined;
  const sien = principal && principal.uid === uid ? principal.groupeId : null;
  return groupes.find((groupe) => groupe.id === sien) ?? premier;
}

/** Deux lettres au plus, à la place du logo. */
export function initialesGroupe(nom: string | null | undefined): string {
  const mots = (nom ?? '').split(/\s+/).filter(Boolean).slice(0, 2);
  return mots.map((mot) => [...mot][0]?.toUpperCase()).join('');
}
