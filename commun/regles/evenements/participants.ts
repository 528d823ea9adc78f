// Les membres qui ont versé pour un événement, tels que sa fiche les montre.
import type { ContributionEvenement, Evenement, Membre } from '../enregistrements.ts';
import { badgeStatutMembre } from '../personnes/membres.ts';
import { nomComplet } from '../personnes/noms.ts';
import { type VersementsMembre, versementsParMembre } from './evenements.ts';

/** Rend la fiche d'un membre, même parti ou supprimé ; rien quand il n'en reste pas. */
export type ChercherMembre = (id: unknown) => Membre | undefined;

export interface Participant extends VersementsMembre {
  nom: string;
  matricule: string;
  ini: string;
  /** Son état, quand il n'est plus un membre actif. */
  ancien: string;
  ancienRouge: boolean;
  /** Qui a reçu son dernier versement. */
  versePar: string;
}

export function nomDuMembre(membre: Membre | undefined): string {
  return membre ? nomComplet(membre) : 'Membre supprimé';
}

/** Un responsable qui a changé de nom se lit sous son nom d'aujourd'hui. */
export function tresorierDe(versement: ContributionEvenement, chercher: ChercherMembre): string {
  const membre = versement.tresorierId ? chercher(versement.tresorierId) : undefined;
  return membre ? nomComplet(membre) : (versement.tresorier ?? '').trim();
}

/** Celui qui a versé en dernier d'abord. */
export function participantsDe(
  evenement: Pick<Evenement, 'contributions'>,
  chercher: ChercherMembre,
): Participant[] {
  return versementsParMembre(evenement).map((groupe) => {
    const membre = chercher(groupe.membreId);
    const nom = nomDuMembre(membre);
    const badge = membre?.profil === 'admin' ? null : badgeStatutMembre(membre);
    const mots = nom.split(/\s+/).slice(0, 2);
    return {
      ...groupe,
      nom,
      matricule: membre?.matricule ?? '',
      ini: mots
        .map((mot) => [...mot][0] ?? '')
        .join('')
        .toLocaleUpperCase('fr'),
      ancien: badge && !badge.rouge ? 'désactivé' : (badge?.lib ?? ''),
      ancienRouge: !!badge?.rouge,
      versePar: tresorierDe(groupe.dernier, chercher),
    };
  });
}

const marque = (versement: object) => JSON.stringify(Object.entries(versement).sort());

/** Combien de versements sont en tout point celui-ci. */
export function nbPareils(
  versements: readonly ContributionEvenement[],
  versement: ContributionEvenement,
): number {
  const cherchee = marque(versement);
  return versements.filter((v) => marque(v) === cherchee).length;
}

/** La liste, moins un seul des versements pareils à celui-ci. */
export function sansUn(
  versements: readonly ContributionEvenement[],
  versement: ContributionEvenement,
): ContributionEvenement[] {
  const cherchee = marque(versement);
  const place = versements.findIndex((v) => marque(v) === cherchee);
  return versements.filter((_, i) => i !== place);
}
