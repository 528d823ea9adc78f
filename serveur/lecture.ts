// Ce qui arrive du réseau : lu champ par champ, refusé dès qu'une forme n'est pas la bonne.
import type {
  Champs,
  Filtre,
  OperationEcriture,
  Precondition,
  SpecRequete,
} from '../commun/regles/documents.ts';
import { estFiche } from './champs.ts';
import { champMalForme, type Forme, type Lus } from './formes.ts';
import { illisible } from './refus.ts';

/** Un lot de l'application compte au plus 450 opérations. */
const MAX_OPERATIONS = 500;
const MAX_VALEURS_IN = 30;

export function texte(fiche: Champs, champ: string): string {
  const valeur = fiche[champ];
  return typeof valeur === 'string' ? valeur : '';
}

/**
 * Les champs d'une demande, dans leur forme et leurs bornes ; refuse la demande sinon :
 * `const { nom, montant } = lireChamps(corps, { nom: unTexte(60, 2), montant: unMontant });`
 */
export function lireChamps<F extends Record<string, Forme>>(corps: Champs, formes: F): Lus<F> {
  const refuse = champMalForme(corps, formes);
  if (refuse) throw illisible(`Demande illisible : « ${refuse} »`);
  return Object.fromEntries(Object.keys(formes).map((nom) => [nom, corps[nom]])) as Lus<F>;
}

function collection(valeur: unknown): string {
  if (typeof valeur !== 'string' || !/^[a-zA-Z]{1,40}$/.test(valeur)) throw illisible();
  return valeur;
}

function identifiant(valeur: unknown): string {
  if (typeof valeur !== 'string' || !/^[^\u0000-\u001f]{1,500}$/.test(valeur)) throw illisible();
  return valeur;
}

function liste(valeur: unknown, max: number): unknown[] {
  if (!Array.isArray(valeur) || valeur.length > max) throw illisible();
  return valeur;
}

const MARQUEURS = ['serverTimestamp', 'delete', 'arrayUnion', 'arrayRemove'];

/** Refuse les noms qui toucheraient autre chose que le document, et les marqueurs inconnus. */
function verifierValeur(valeur: unknown): void {
  if (Array.isArray(valeur)) valeur.forEach(verifierValeur);
  if (!estFiche(valeur)) return;
  if (Object.hasOwn(valeur, '__fv')) {
    const { __fv, v } = valeur as { __fv: unknown; v?: unknown };
    const connu = MARQUEURS.includes(__fv as string);
    if (!connu || (String(__fv).startsWith('array') && !Array.isArray(v))) throw illisible();
  }
  for (const [nom, dedans] of Object.entries(valeur)) {
    if (nom.split('.').includes('__proto__')) throw illisible();
    verifierValeur(dedans);
  }
}

function lireFiltre(valeur: unknown): Filtre {
  const [champ, operateur, attendu] = liste(valeur, 3);
  if (typeof champ !== 'string' || !champ || attendu === undefined) throw illisible();
  if (operateur !== '==' && operateur !== 'in' && operateur !== '>=') throw illisible();
  if (operateur === 'in') liste(attendu, MAX_VALEURS_IN);
  return [champ, operateur, attendu];
}

/** Un champ, seul ou suivi de son sens : `["date", "desc"]`. */
function lireOrdre(valeur: unknown): unknown {
  const [champ, ...sens] = Array.isArray(valeur) ? (valeur as unknown[]) : [valeur];
  if (typeof champ !== 'string' || !champ || sens.length > 1) throw illisible();
  return valeur;
}

export function lireSpec(corps: Champs): SpecRequete {
  const base = { collection: collection(corps['collection']) };
  if (corps['id'] !== undefined) return { ...base, id: identifiant(corps['id']) };
  const { orderBy, limit } = corps;
  if (limit !== undefined && !(Number.isInteger(limit) && Number(limit) > 0)) throw illisible();
  return {
    ...base,
    filtres: liste(corps['filtres'] ?? [], 20).map(lireFiltre),
    ...(orderBy === undefined ? {} : { orderBy: liste(orderBy, 5).map(lireOrdre) }),
    ...(limit === undefined ? {} : { limit: limit as number }),
    diff: corps['diff'] === true,
  };
}

export function lireOperations(corps: Champs): OperationEcriture[] {
  return liste(corps['ops'], MAX_OPERATIONS).map((op) => {
    if (!estFiche(op)) throw illisible();
    const { type, data = {} } = op;
    if (type !== 'set' && type !== 'update' && type !== 'delete') throw illisible();
    if (!estFiche(data) || Object.hasOwn(data, '__fv')) throw illisible();
    verifierValeur(data);
    return {
      collection: collection(op['collection']),
      id: identifiant(op['id']),
      type,
      creer: op['creer'] === true,
      merge: op['merge'] === true,
      data,
    };
  });
}

export function lirePreconditions(corps: Champs): Precondition[] {
  return liste(corps['preconditions'] ?? [], MAX_OPERATIONS).map((p) => {
    if (!estFiche(p) || typeof p['version'] !== 'number') throw illisible();
    return {
      collection: collection(p['collection']),
      id: identifiant(p['id']),
      version: p['version'],
    };
  });
}
