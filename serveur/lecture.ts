// Ce qui arrive du réseau : lu champ par champ, refusé dès qu'une forme n'est pas la bonne.
import type {
  Champs,
  Filtre,
  OperationEcriture,
  Ordre,
  Precondition,
  SpecRequete,
} from '../commun/regles/documents.ts';
import { FILTRES_MAX, NOM_MAX } from './bornes.ts';
import { estFiche } from './champs.ts';
import { champMalForme, type Forme, type Lus } from './formes.ts';
import { illisible } from './refus.ts';

/** Un lot de l'application compte au plus 450 opérations. */
const MAX_OPERATIONS = 500;
const MAX_DEMANDES = 200;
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

/** Aucune fiche n'en a dix : sans fin, les lire arrête le programme. */
const MAX_ETAGES = 50;

/** Refuse les noms qui toucheraient autre chose que le document, et les marqueurs inconnus. */
function verifierValeur(valeur: unknown, etage = 0): void {
  if (etage > MAX_ETAGES) throw illisible();
  if (Array.isArray(valeur)) for (const une of valeur) verifierValeur(une, etage + 1);
  if (!estFiche(valeur)) return;
  if (Object.hasOwn(valeur, '__fv')) {
    const { __fv, v } = valeur as { __fv: unknown; v?: unknown };
    const connu = MARQUEURS.includes(__fv as string);
    if (!connu || (String(__fv).startsWith('array') && !Array.isArray(v))) throw illisible();
  }
  for (const [nom, dedans] of Object.entries(valeur)) {
    if (nom.length > NOM_MAX || nom.split('.').includes('__proto__')) throw illisible();
    verifierValeur(dedans, etage + 1);
  }
}

/** Un nom choisi par l'application : champ, abonnement. */
export function lireNom(valeur: unknown): string {
  if (typeof valeur !== 'string' || !valeur || valeur.length > NOM_MAX) throw illisible();
  return valeur;
}

/** Un texte court, un nombre, une heure : chaque document se compare à elle. */
function exigerCourte(valeur: unknown): void {
  const texte = typeof valeur === 'string' ? valeur : JSON.stringify(valeur);
  if (texte.length > NOM_MAX) throw illisible();
}

function lireFiltre(valeur: unknown): Filtre {
  const [champ, operateur, attendu] = liste(valeur, 3);
  if (attendu === undefined) throw illisible();
  if (operateur !== '==' && operateur !== 'in' && operateur !== '>=') throw illisible();
  const valeurs = operateur === 'in' ? liste(attendu, MAX_VALEURS_IN) : [attendu];
  valeurs.forEach(exigerCourte);
  return [lireNom(champ), operateur, attendu];
}

/** Un champ, seul ou suivi de son sens : `["date", "desc"]`. */
function lireOrdre(valeur: unknown): Ordre {
  const [champ, ...sens] = Array.isArray(valeur) ? (valeur as unknown[]) : [valeur];
  lireNom(champ);
  if (sens.length > 1) throw illisible();
  return valeur as Ordre;
}

export function lireSpec(corps: Champs): SpecRequete {
  const base = { collection: collection(corps['collection']) };
  if (corps['id'] !== undefined) return { ...base, id: identifiant(corps['id']) };
  const { orderBy, limit } = corps;
  if (limit !== undefined && !(Number.isInteger(limit) && Number(limit) > 0)) throw illisible();
  return {
    ...base,
    filtres: liste(corps['filtres'] ?? [], FILTRES_MAX).map(lireFiltre),
    ...(orderBy === undefined ? {} : { orderBy: liste(orderBy, 5).map(lireOrdre) }),
    ...(limit === undefined ? {} : { limit: limit as number }),
    diff: corps['diff'] === true,
  };
}

/** Ce que l'application dit savoir de la liste qu'elle demande. */
export interface Reprise {
  /** La dernière version connue, pour n'en recevoir que la suite. */
  depuis?: number;
  /** Le dernier document connu de cette version ; sans lui, elle les a tous. */
  apres?: string | undefined;
  /** Elle sait recevoir une longue liste par parts. */
  parts?: boolean;
}

/** Ce que l'application sait déjà de la liste qu'elle demande. */
export function lireReprise({ depuis, apres, parts }: Champs): Reprise {
  return {
    depuis: Number(depuis) || 0,
    apres: apres === undefined ? undefined : identifiant(apres),
    parts: parts === true,
  };
}

/** Les abonnements que porte une même demande. */
export function lireDemandes(corps: Champs): Champs[] {
  return liste(corps['demandes'], MAX_DEMANDES).map((une) => {
    if (!estFiche(une)) throw illisible();
    return une;
  });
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
