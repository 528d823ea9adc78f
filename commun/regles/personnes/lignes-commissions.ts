// Les commissions du groupe et ceux qui en sont, tels que leur page les montre.
import type { Commission, Membre } from '../enregistrements.ts';
import { ROLES_COMMISSION, type RoleCommission, commissionsDuMembre } from './membres.ts';
import { initialesMembre, nomComplet } from './noms.ts';
import { telAffiche } from './telephone.ts';

export interface EntreeCommission {
  m: Membre;
  role: RoleCommission;
  libRole: string;
  nom: string;
  ini: string;
  /** « Matricule 031 », ou rien. */
  ident: string;
  /** Son matricule et son téléphone, ceux qu'on connaît ; le numéro ne se coupe pas. */
  meta: string;
}

export interface LigneCommission {
  cm: Commission;
  /** Dans l'ordre des membres du groupe. */
  membres: EntreeCommission[];
  /** Les plus hauts postes d'abord, puis par nom. */
  membresTries: EntreeCommission[];
  /** Les noms des responsables et des adjoints ; vides quand il n'y en a pas. */
  resp: string;
  adj: string;
}

const RANGS = Object.keys(ROLES_COMMISSION);

function entree(m: Membre, role: RoleCommission): EntreeCommission {
  const ident = m.matricule ? `Matricule ${m.matricule}` : '';
  return {
    m,
    role,
    ident,
    libRole: ROLES_COMMISSION[role],
    nom: nomComplet(m),
    ini: initialesMembre(m),
    meta: [ident, telAffiche(m).replaceAll(' ', '\u00a0')].filter(Boolean).join(' · '),
  };
}

export function lignesCommissions(
  commissions: readonly Commission[],
  membres: readonly Membre[],
): LigneCommission[] {
  const parCommission = new Map<string, EntreeCommission[]>();
  for (const m of membres) {
    const vues = new Set<string>();
    for (const { commissionId, role } of commissionsDuMembre(m)) {
      // Inscrit deux fois, il garde son premier rôle.
      if (vues.has(commissionId)) continue;
      vues.add(commissionId);
      const entrees = parCommission.get(commissionId) ?? [];
      parCommission.set(commissionId, [...entrees, entree(m, role)]);
    }
  }
  return commissions.map((cm) => {
    const dedans = parCommission.get(String(cm.id)) ?? [];
    const noms = (role: RoleCommission) =>
      dedans
        .filter((e) => e.role === role)
        .map(({ nom }) => nom)
        .join(', ');
    const membresTries = [...dedans].sort(
      (a, b) => RANGS.indexOf(a.role) - RANGS.indexOf(b.role) || a.nom.localeCompare(b.nom, 'fr'),
    );
    return { cm, membres: dedans, membresTries, resp: noms('responsable'), adj: noms('adjoint') };
  });
}
