import type { Commission, Membre } from '@commun/regles/enregistrements';
import {
  ROLES_COMMISSION,
  type RoleCommission,
  commissionsDuMembre,
} from '@commun/regles/personnes/membres';
import { nomComplet } from '@commun/regles/personnes/noms';

export interface LigneCommissionMembre {
  id: string;
  nom: string;
  responsable: string;
  adjoint: string;
  nb: number;
  /** Ce qu'y est la personne connectée ; vide quand elle n'en est pas. */
  monRole: string;
}

const parNom = (a: LigneCommissionMembre, b: LigneCommissionMembre) =>
  a.nom.localeCompare(b.nom, 'fr');

/** Les commissions du groupe, celles du membre d'abord. */
export function lignesCommissions(
  moi: Membre,
  commissions: readonly Commission[],
  membres: readonly Membre[],
): LigneCommissionMembre[] {
  const postes = new Map<string, { nom: string; role: RoleCommission }[]>();
  for (const membre of membres) {
    if (membre.supprime || membre.actif === false) continue;
    for (const { commissionId, role } of commissionsDuMembre(membre)) {
      const poste = { nom: nomComplet(membre), role };
      postes.set(commissionId, [...(postes.get(commissionId) ?? []), poste]);
    }
  }
  const miens = new Map(commissionsDuMembre(moi).map((c) => [c.commissionId, c.role]));
  const lignes = commissions.map(({ id, nom }): LigneCommissionMembre => {
    const dedans = postes.get(id) ?? [];
    const noms = (role: RoleCommission) =>
      dedans
        .filter((poste) => poste.role === role)
        .map((poste) => poste.nom)
        .join(', ');
    const mien = miens.get(id);
    return {
      ...{ id, nom: nom || 'Commission', nb: dedans.length },
      ...{ responsable: noms('responsable'), adjoint: noms('adjoint') },
      monRole: mien ? ROLES_COMMISSION[mien] : '',
    };
  });
  return lignes.sort((a, b) => Number(!a.monRole) - Number(!b.monRole) || parNom(a, b));
}
