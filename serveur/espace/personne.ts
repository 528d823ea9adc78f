// Les comptes d'une même personne, un par groupe, et le groupe qu'elle a choisi pour principal.
import type { LiensFinis } from '../../commun/regles/groupe/actions.ts';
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

/** Des groupes ont quitté son menu sans qu'elle l'ait demandé : sa prochaine liste le dit. */
const LIENS_FINIS = 'liensFinis';

/** `quoi` : ce compte a été séparé de tous les autres, ou l'un d'eux l'a été de lui. */
export const noterLiensFinis = (magasin: Magasin, id: string, quoi: LiensFinis): void =>
  magasin.ecrire([{ collection: LIENS_FINIS, id, type: 'set', data: { quoi } }]);

export function lireLiensFinis(magasin: Magasin, uid: string): LiensFinis | null {
  const note = magasin.champs(LIENS_FINIS, uid);
  return note && (note['quoi'] === 'un' ? 'un' : 'tous');
}

/** Elle l'a lu, ou ils sont revenus. */
export function oublierLiensFinis(magasin: Magasin, uids: Iterable<string>): void {
  const notes = [...uids].filter((id) => lireLiensFinis(magasin, id));
  magasin.ecrire(notes.map((id) => ({ collection: LIENS_FINIS, id, type: 'delete' })));
}

/** Relie deux comptes, et tous ceux qu'ils avaient déjà ; `ici` garde son groupe principal. */
export function relierComptes(outils: OutilsPersonne, ici: string, ailleurs: string): void {
  const { comptes } = outils;
  for (const uid of [ici, ailleurs]) if (!comptes.compte(uid)) comptes.creer(uid, {});
  const principal = lirePrincipal(outils, ici);
  comptes.relier(ailleurs, ici);
  oublierLiensFinis(outils.magasin, comptesDe(outils, ici));
  if (principal) choisirPrincipal(outils, principal);
}
