/*
 * Turns commissions and members into display rows seen from one member. Absent people are removed
 * first, the shared `lignesCommissions` groups the rest, then the member's own role is added to
 * each row and used for sorting.
 */
import type { Commission, Membre } from '@commun/regles/enregistrements';
import { lignesCommissions } from '@commun/regles/personnes/lignes-commissions';
import { ROLES_COMMISSION, commissionsDuMembre } from '@commun/regles/personnes/membres';

export interface LigneCommissionMembre {
  id: string;
  nom: string;
  responsable: string;
  adjoint: string;
  /**
   * Present members only, those in charge included.
   */
  nb: number;
  /** Ce qu'y est la personne connectée ; vide quand elle n'en est pas. */
  monRole: string;
}

/** Les commissions du groupe, celles du membre d'abord. */
export function commissionsVuesPar(
  moi: Membre,
  commissions: readonly Commission[],
  membres: readonly Membre[],
): LigneCommissionMembre[] {
  const siennes = commissionsDuMembre(moi);
  // A missing `actif` counts as present; only an explicit `false` excludes.
  const presents = membres.filter(({ supprime, actif }) => !supprime && actif !== false);
  // In the final sort, `Number(!monRole)` is 0 for the member's own commissions and 1 for the
  // others; names decide between equals, in French order.
  return lignesCommissions(commissions, presents)
    .map(({ cm: { id, nom }, membres: dedans, resp, adj }) => {
      const mienne = siennes.find(({ commissionId }) => commissionId === id);
      return {
        id,
        nom: nom || 'Commission',
        responsable: resp,
        adjoint: adj,
        nb: dedans.length,
        monRole: mienne ? ROLES_COMMISSION[mienne.role] : '',
      };
    })
    .sort((a, b) => Number(!a.monRole) - Number(!b.monRole) || a.nom.localeCompare(b.nom, 'fr'));
}
