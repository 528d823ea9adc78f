// Le code à 4 chiffres qui rouvre l'application : un par compte, le même sur tous ses appareils.
import type { Champs } from '../commun/regles/documents.ts';
import { COLLECTION_REGLAGES } from '../commun/regles/acces/regles-compte.ts';
import { ESSAIS_CODE_MAX } from '../commun/regles/acces/ouvrir-verrou.ts';
import { exigerTempsDeLire, hacherMdp, mdpCorrespond } from './comptes.ts';
import type { Magasin } from './magasin.ts';

/** Aucun droit n'ouvre cette collection : elle n'appartient qu'au serveur. */
const COLLECTION = 'codesVerrou';

export interface CodeGarde {
  h: string;
  le: number;
  /** Codes faux depuis le dernier bon, ou depuis la dernière entrée par le mot de passe. */
  essais: number;
  /** Le code que celui-ci a remplacé : qui le redonne répète une demande déjà faite. */
  avant?: string;
}

export type Essai = { ok: true; le: number } | { aucun: true } | { bloque: true } | Restant;
interface Restant {
  restant: number;
}

export function codeGarde(magasin: Magasin, uid: string): CodeGarde | null {
  return magasin.champs(COLLECTION, uid) as unknown as CodeGarde | null;
}

/** Compare un code. Au troisième faux, tous sont refusés jusqu'à une entrée par le mot de passe. */
export async function essayerCode(magasin: Magasin, uid: string, code: string): Promise<Essai> {
  const garde = codeGarde(magasin, uid);
  if (!garde) return { aucun: true };
  if (garde.essais >= ESSAIS_CODE_MAX) return { bloque: true };
  exigerTempsDeLire();
  // Compté avant d'être comparé : cent envois à la fois ne font pas cent essais.
  const essais = garde.essais + 1;
  compter(magasin, uid, essais);
  if (await mdpCorrespond(code, garde.h)) {
    if (codeGarde(magasin, uid)?.h === garde.h) compter(magasin, uid, 0);
    return { ok: true, le: garde.le };
  }
  return essais < ESSAIS_CODE_MAX ? { restant: ESSAIS_CODE_MAX - essais } : { bloque: true };
}

/**
 * Ce code est-il déjà celui du compte, par la même demande dont la réponse s'est perdue ? `actuel` est
 * celui d'avant, vide s'il n'y en avait pas. Le deviner compte comme tout autre essai.
 */
export async function dejaGarde(
  magasin: Magasin,
  uid: string,
  code: string,
  actuel: string,
): Promise<boolean> {
  const avant = codeGarde(magasin, uid)?.avant;
  const repetee = actuel ? !!avant && (await mdpCorrespond(actuel, avant)) : avant === '';
  return repetee && 'ok' in (await essayerCode(magasin, uid, code));
}

export async function garderCode(
  magasin: Magasin,
  uid: string,
  code: string,
  le: number,
): Promise<void> {
  const avant = codeGarde(magasin, uid)?.h ?? '';
  const data = { h: await hacherMdp(code), le, essais: 0, avant };
  magasin.ecrire([
    { collection: COLLECTION, id: uid, type: 'set', data },
    annonce(uid, { defini: true, le, retire: false }),
  ]);
}

export function retirerCode(magasin: Magasin, uid: string, le: number): void {
  magasin.ecrire([
    { collection: COLLECTION, id: uid, type: 'delete' },
    annonce(uid, { defini: false, le, retire: true }),
  ]);
}

/** La personne vient de donner son mot de passe : ses codes faux sont pardonnés. */
export function pardonnerCodesFaux(magasin: Magasin, uid: string): void {
  if (codeGarde(magasin, uid)?.essais) compter(magasin, uid, 0);
}

function compter(magasin: Magasin, uid: string, essais: number): void {
  magasin.ecrire([{ collection: COLLECTION, id: uid, type: 'update', data: { essais } }]);
}

/** Les appareils du compte l'apprennent par ses réglages. */
const annonce = (id: string, code: Champs) =>
  ({ collection: COLLECTION_REGLAGES, id, type: 'set', merge: true, data: { code } }) as const;
