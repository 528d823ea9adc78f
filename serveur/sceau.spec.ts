/*
 * Checks that the sealing key can leave the database without losing what it sealed. Payment keys
 * are sealed first, then `garderCleAPart` moves the sealing key to a file, and the same sealed
 * text is read after the move, after a reopening, and with another key file. The steps share one
 * database and depend on their order.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Magasin } from './magasin.ts';
import { enfermerCles, lireCles } from './paiements/cles.ts';
import { garderCleAPart } from './sceau.ts';

const dossier = mkdtempSync(join(tmpdir(), 'sceau-'));
afterAll(() => rmSync(dossier, { recursive: true }));

it('la clé quitte la base pour un fichier à elle, et rouvre ce qu’elle avait enfermé', () => {
  const [base, fichier] = [join(dossier, 'base.sqlite'), join(dossier, 'cle')];
  const cles = { apiKey: 'marchand' };
  let magasin = new Magasin(base);
  const enferme = enfermerCles(magasin, 'g1', 'paytech', cles);
  const cle = magasin.lireReglage('cle-sceaux')!;
  const lire = () => lireCles(magasin, 'g1', 'paytech', enferme);

  garderCleAPart(magasin, fichier);
  expect(lire()).toEqual(cles);
  // `latin1` keeps one character per byte, so the key's ASCII text can be searched for in binary
  // files.
  for (const nom of readdirSync(dossier).filter((nom) => nom.startsWith('base'))) {
    expect(readFileSync(join(dossier, nom), 'latin1')).not.toContain(cle);
  }
  expect(statSync(fichier).mode & 0o777).toBe(0o600);

  magasin.fermer();
  magasin = new Magasin(base);
  garderCleAPart(magasin, fichier);
  expect(lire()).toEqual(cles);

  // La base rendue sans ce fichier : les clés se redemandent, la page s'ouvre.
  garderCleAPart(magasin, join(dossier, 'neuve'));
  expect(lire()).toBeNull();
  magasin.fermer();
});
