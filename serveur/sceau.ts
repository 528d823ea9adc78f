// Ce que le serveur signe pour le reconnaître quand on le lui rend, et ce qu'il garde sous clé.
import {
  createCipheriv,
  createDecipheriv,
  createHmac,
  randomBytes,
  timingSafeEqual,
} from 'node:crypto';
import type { Magasin } from './magasin.ts';

const CLE = 'cle-sceaux';

const cleServeur = (magasin: Magasin): string => {
  let cle = magasin.lireReglage(CLE);
  if (!cle) magasin.ecrireReglage(CLE, (cle = randomBytes(32).toString('base64url')));
  return cle;
};

/** 43 signes qui ne vont qu'à ce texte, pour cet usage. */
export function sceller(magasin: Magasin, usage: string, texte: string): string {
  return createHmac('sha256', cleServeur(magasin)).update(`${usage}\n${texte}`).digest('base64url');
}

export function sceauJuste(magasin: Magasin, usage: string, texte: string, sceau: string): boolean {
  const [attendu, recu] = [sceller(magasin, usage, texte), sceau].map((s) => Buffer.from(s));
  return attendu!.length === recu!.length && timingSafeEqual(attendu!, recu!);
}

const cleCoffre = (magasin: Magasin): Buffer =>
  createHmac('sha256', cleServeur(magasin)).update('coffre').digest();

/** Chiffre un secret que le serveur devra relire ; il ne se rouvre que pour le même usage. */
export function enfermer(magasin: Magasin, usage: string, secret: string): string {
  const iv = randomBytes(12);
  const chiffre = createCipheriv('aes-256-gcm', cleCoffre(magasin), iv).setAAD(Buffer.from(usage));
  const corps = Buffer.concat([chiffre.update(secret, 'utf8'), chiffre.final()]);
  return [iv, chiffre.getAuthTag(), corps].map((part) => part.toString('base64url')).join('.');
}

export function rouvrir(magasin: Magasin, usage: string, enferme: string): string {
  const [iv, marque, corps] = enferme.split('.').map((part) => Buffer.from(part, 'base64url'));
  const clair = createDecipheriv('aes-256-gcm', cleCoffre(magasin), iv!, { authTagLength: 16 })
    .setAAD(Buffer.from(usage))
    .setAuthTag(marque!);
  return Buffer.concat([clair.update(corps!), clair.final()]).toString('utf8');
}
