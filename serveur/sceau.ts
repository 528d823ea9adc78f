// Ce que le serveur signe pour le reconnaître quand on le lui rend : rien à garder, rien à voler.
import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import type { Magasin } from './magasin.ts';

const CLE = 'cle-sceaux';

/** 43 signes qui ne vont qu'à ce texte, pour cet usage. */
export function sceller(magasin: Magasin, usage: string, texte: string): string {
  let cle = magasin.lireReglage(CLE);
  if (!cle) magasin.ecrireReglage(CLE, (cle = randomBytes(32).toString('base64url')));
  return createHmac('sha256', cle).update(`${usage}\n${texte}`).digest('base64url');
}

export function sceauJuste(magasin: Magasin, usage: string, texte: string, sceau: string): boolean {
  const [attendu, recu] = [sceller(magasin, usage, texte), sceau].map((s) => Buffer.from(s));
  return attendu!.length === recu!.length && timingSafeEqual(attendu!, recu!);
}
