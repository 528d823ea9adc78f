// Les comptes d'une même personne, un par groupe, et le groupe qu'elle a choisi pour principal.
import type { GroupePrincipal } from '../../commun/regles/groupe/groupe-choisi.ts';
import type { Outils } from '../fonction.ts';
import { texte } from '../lecture.ts';
import type { Magasin } from '../magasin.ts';

/** Aucun droit n'ouvre cette collection : elle n'appartient qu'au serveur. */
const PRINCIPAUX = 'groupesPrincipaux';

type OutilsPersonne = Pick<Outils, 'magasin' | 'comptes'>;

/** Les uid de la personne, celui-ci compris, même s'il n'a encore jamais servi. */
export const comptesDe = ({ comptes }: Pick<Outils, 'comptes'>, uid: string): Set<string> =>
  new Set([uid, ...comptes.delaPersonne(uid).map((compte) => compte.uid)]);

export function lirePrincipal(outils: OutilsPersonne, uid: string): GroupePrincipal | null {
  for (const sien of comptesDe(outils, uid)) {
    const garde = outils.magasin.champs(PRINCIPAUX, sien);
    if (garde) return { uid: sien, groupeId: texte(garde, 'groupeId') };
  }
  return null;
}

export function choisirPrincipal(outils: OutilsPersonne, { uid, groupeId }: GroupePrincipal): void {
  const autres = [...comptesDe(outils, uid)].filter((sien) => sien !== uid);
  outils.magasin.ecrire([
    ...autres.map((id) => ({ collection: PRINCIPAUX, id, type: 'delete' as const })),
    { collection: PRINCIPAUX, id: uid, type: 'set', data: { groupeId } },
  ]);
}

/** Ses autres groupes ont quitté son menu sans qu'elle l'ait demandé : sa prochaine connexion le dit. */
const LIENS_FINIS = 'liensFinis';

export const noterLiensFinis = (magasin: Magasin, id: string): void =>
  magasin.ecrire([{ collection: LIENS_FINIS, id, type: 'set', data: {} }]);

export const sesLiensOntFini = (magasin: Magasin, uid: string): boolean =>
  magasin.lire(LIENS_FINIS, uid).exists;

/** Une fois connectée, elle l'a lu. */
export function oublierLiensFinis(magasin: Magasin, id: string): void {
  if (!sesLiensOntFini(magasin, id)) return;
  magasin.ecrire([{ collection: LIENS_FINIS, id, type: 'delete' }]);
}

/** Relie deux comptes, et tous ceux qu'ils avaient déjà ; `ici` garde son groupe principal. */
export function relierComptes(outils: OutilsPersonne, ici: string, ailleurs: string): void {
  const { comptes } = outils;
  for (const uid of [ici, ailleurs]) if (!comptes.compte(uid)) comptes.creer(uid, {});
  const principal = lirePrincipal(outils, ici);
  comptes.relier(ailleurs, ici);
  if (principal) choisirPrincipal(outils, principal);
}
