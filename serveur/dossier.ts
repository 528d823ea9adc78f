// Le dossier des données : un seul programme à la fois s'en sert, et il peut y écrire.
import { accessSync, constants, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';

/** Un programme qui s'arrête peut encore finir d'écrire. */
const ATTENTE_MS = 2000;
const OCCUPE = 5;

/** Gardés ici : oubliée, une base se ferme et rend le dossier. */
const pris: DatabaseSync[] = [];

/**
 * Prend le dossier jusqu'à la fin du programme, même tué net : une transaction ouverte tombe avec lui.
 * Rend la phrase qui dit pourquoi il ne se prend pas, ou `null`.
 */
export function prendreDossier(dossier: string): string | null {
  const autre = 'ou choisissez un autre dossier : --donnees NOM';
  try {
    mkdirSync(dossier, { recursive: true, mode: 0o700 });
    accessSync(dossier, constants.W_OK);
    const verrou = new DatabaseSync(join(dossier, 'verrou.sqlite'), { timeout: ATTENTE_MS });
    pris.push(verrou);
    verrou.exec('BEGIN EXCLUSIVE');
    return null;
  } catch (erreur) {
    return (erreur as { errcode?: number }).errcode === OCCUPE
      ? `Le dossier « ${dossier} » sert déjà à un autre Wonsara. Arrêtez-le, ${autre}`
      : `Rien ne peut s’écrire dans le dossier « ${dossier} ». Ouvrez-le en écriture, ${autre}`;
  }
}
