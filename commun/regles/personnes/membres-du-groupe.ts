import type { Membre } from '../enregistrements.ts';
import { comparerMatricules } from './membres.ts';

/** Les membres actifs du groupe, et ses administrateurs montrés comme des membres. */
export function membresDuGroupe(
  groupeId: string,
  fiches: readonly Membre[],
  admins: readonly Membre[],
): Membre[] {
  const membres = fiches.filter((m) => !m.supprime && m.actif !== false && m.profil !== 'admin');
  const pris = new Set(membres.map((m) => m.id));
  const siens = admins.filter(
    (a) => !pris.has(a.id) && (!a.groupeId || a.groupeId === groupeId || a.proprietaire),
  );
  return [...membres, ...siens.map((a) => enMembre(a, groupeId, fiches))].sort(comparerMatricules);
}

/**
 * Toutes les personnes du groupe, parties comprises. Un membre nommé administrateur y est tel que sa
 * fiche d'administrateur le dit : son montant et ses liés n'y changent plus que là.
 */
export function personnesDuGroupe(fiches: readonly Membre[], membres: readonly Membre[]): Membre[] {
  const actuels = new Map(membres.map((m) => [String(m.id), m]));
  const connus = new Set(fiches.map(({ id }) => String(id)));
  return [
    ...fiches.map((fiche) => actuels.get(String(fiche.id)) ?? fiche),
    ...membres.filter(({ id }) => !connus.has(String(id))),
  ];
}

function enMembre(admin: Membre, groupeId: string, fiches: readonly Membre[]): Membre {
  const fiche = fiches.find((m) => m.id === admin.id);
  const montant = admin.montants?.[groupeId];
  return {
    ...admin,
    groupeId,
    profil: 'admin',
    actif: true,
    montant: montant === undefined ? admin.montant : Number(montant),
    champs: { ...admin.champs, ...fiche?.champs },
    email: admin.email ?? fiche?.email ?? '',
  };
}
