// Ce que le serveur signe pour le reconnaître quand on le lui rend, et ce qu'il garde sous clé.
import {
  createCipheriv,
  createDecipheriv,
  createHmac,
  randomBytes,
  timingSafeEqual,
} from 'node:crypto';
import { existsSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import type { Magasin } from './magasin.ts';

const CLE = 'cle-sceaux';

/** Les clés gardées hors de leur base. */
const aPart = new WeakMap<Magasin, string>();

/**
 * Une copie de la base ne doit pas ouvrir ce qu'elle enferme : la clé se garde dans ce fichier. Celle que
 * la base a encore est la bonne pour son contenu ; elle n'en sort qu'une fois écrite ailleurs.
 */
export function garderCleAPart(magasin: Magasin, fichier: string): void {
  const gardee = existsSync(fichier) ? readFileSync(fichier, 'utf8').trim() : '';
  const cle = magasin.lireReglage(CLE) ?? (gardee || nouvelleCle());
  if (cle !== gardee) {
    writeFileSync(`${fichier}.neuf`, cle, { mode: 0o600, flush: true });
    renameSync(`${fichier}.neuf`, fichier);
  }
  aPart.set(magasin, cle);
  magasin.effacerReglage(CLE);
}

const nouvelleCle = (): string => randomBytes(32).toString('base64url');

const cleServeur = (magasin: Magasin): string => {
  let cle = aPart.get(magasin) ?? magasin.lireReglage(CLE);
  if (!cle) magasin.ecrireReglage(CLE, (cle = nouvelleCle()));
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
