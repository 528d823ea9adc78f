// Les appareils où une personne est déjà entrée. Leurs essais se comptent à part : celui qui ne connaît
// que son numéro ne peut pas les user.
import type { Magasin } from './magasin.ts';

/** Aucun droit n'ouvre cette collection : elle n'appartient qu'au serveur. */
const COLLECTION = 'appareilsConnus';
const MAX = 10;

export const appareilsConnus = (magasin: Magasin, uid: string): string[] =>
  (magasin.champs(COLLECTION, uid)?.['ids'] ?? []) as string[];

export const estConnu = (magasin: Magasin, uid: string, appareilId: string): boolean =>
  !!appareilId && appareilsConnus(magasin, uid).includes(appareilId);

/** Le dernier d'abord ; le plus ancien fait place. */
export function noterAppareilConnu(magasin: Magasin, uid: string, appareilId: unknown): void {
  const connus = appareilsConnus(magasin, uid);
  if (typeof appareilId !== 'string' || !appareilId || connus[0] === appareilId) return;
  const ids = [appareilId, ...connus.filter((id) => id !== appareilId)].slice(0, MAX);
  magasin.ecrire([{ collection: COLLECTION, id: uid, type: 'set', data: { ids } }]);
}
