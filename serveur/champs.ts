// Ce qu'une écriture fait des champs d'un document, et ce qu'un filtre en lit.
import { isDeepStrictEqual } from 'node:util';
import type { Champs, Filtre, OperationEcriture, ValeurChamp } from '../commun/regles/documents.ts';
import { LISTES_LUES_MAX } from './bornes.ts';
import { tropDeTravail } from './refus.ts';

export function estFiche(valeur: unknown): valeur is Champs {
  return typeof valeur === 'object' && valeur !== null && !Array.isArray(valeur);
}

function marqueur(valeur: unknown): ValeurChamp | null {
  return estFiche(valeur) && typeof valeur['__fv'] === 'string' ? (valeur as ValeurChamp) : null;
}

/** La valeur au bout d'un chemin à points ; seuls les champs du document comptent, pas ceux de sa classe. */
export function lireChemin(champs: Champs, chemin: string): unknown {
  let ici: unknown = champs;
  for (const nom of chemin.split('.')) {
    if (!estFiche(ici) || !Object.hasOwn(ici, nom)) return undefined;
    ici = ici[nom];
  }
  return ici;
}

/** Le même texte pour deux valeurs de même contenu, dans quelque ordre que viennent leurs champs. */
export function empreinte(valeur: unknown): string {
  return JSON.stringify(valeur, (_, v: unknown) =>
    estFiche(v) ? Object.fromEntries(Object.entries(v).sort(([a], [b]) => (a < b ? -1 : 1))) : v,
  );
}

const EFFACE = Symbol('efface');

/** Ce qu'une empreinte coûte de plus par tant de caractères : un très long texte se lit moins vite. */
const PAS_EMPREINTE = 500;

/**
 * Le travail d'un lot. Cinq cents opérations peuvent viser la même fiche : elle ne se copie qu'une fois,
 * et ses listes ne se lisent pas sans fin.
 */
export class Travail {
  readonly maintenant: number;
  readonly #copiees = new WeakSet<Champs>();
  /** Les listes que ce lot a complétées, avec ce qu'elles contiennent. */
  readonly #completees = new WeakMap<unknown[], Set<string>>();
  #reste = LISTES_LUES_MAX;

  constructor(maintenant: number) {
    this.maintenant = maintenant;
  }

  /** De quoi changer cette fiche sur place : la version d'avant sert encore à savoir qui la suivait. */
  copier(fiche: unknown): Champs {
    if (estFiche(fiche) && this.#copiees.has(fiche)) return fiche;
    const copie = estFiche(fiche) ? { ...fiche } : {};
    this.#copiees.add(copie);
    return copie;
  }

  completer(liste: unknown[], valeurs: readonly unknown[]): unknown[] {
    let presentes = this.#completees.get(liste);
    if (!presentes) {
      presentes = new Set(this.#lire(liste));
      liste = [...liste];
      this.#completees.set(liste, presentes);
    }
    for (const [i, marque] of this.#lire(valeurs).entries()) {
      if (presentes.has(marque)) continue;
      presentes.add(marque);
      liste.push(valeurs[i]);
    }
    return liste;
  }

  retirer(liste: readonly unknown[], valeurs: readonly unknown[]): unknown[] {
    const retirees = new Set(this.#lire(valeurs));
    const marques = this.#lire(liste);
    return liste.filter((_, i) => !retirees.has(marques[i] ?? ''));
  }

  #lire(valeurs: readonly unknown[]): string[] {
    this.#compter(valeurs.length);
    return valeurs.map((valeur) => {
      const marque = empreinte(valeur);
      this.#compter(Math.floor(marque.length / PAS_EMPREINTE));
      return marque;
    });
  }

  #compter(lus: number): void {
    this.#reste -= lus;
    if (this.#reste < 0) throw tropDeTravail();
  }
}

/** Remplace les marqueurs par leur valeur, à toute profondeur ; `actuel` est ce que le champ contenait. */
function resoudre(valeur: unknown, actuel: unknown, travail: Travail): unknown {
  const m = marqueur(valeur);
  if (m) {
    if (m.__fv === 'serverTimestamp') return { __ts: travail.maintenant };
    if (m.__fv === 'delete') return EFFACE;
    const liste = Array.isArray(actuel) ? (actuel as unknown[]) : [];
    const valeurs = m.v.map((v) => resoudre(v, undefined, travail)).filter((v) => v !== EFFACE);
    return m.__fv === 'arrayRemove'
      ? travail.retirer(liste, valeurs)
      : travail.completer(liste, valeurs);
  }
  if (Array.isArray(valeur)) {
    return valeur.map((v) => resoudre(v, undefined, travail)).filter((v) => v !== EFFACE);
  }
  return estFiche(valeur) ? resoudreFiche(valeur, travail) : valeur;
}

function resoudreFiche(fiche: Champs, travail: Travail): Champs {
  const resultat: Champs = {};
  for (const [nom, valeur] of Object.entries(fiche)) {
    poser(resultat, nom, resoudre(valeur, undefined, travail));
  }
  return resultat;
}

function poser(fiche: Champs, nom: string, valeur: unknown): void {
  if (valeur === EFFACE) delete fiche[nom];
  else fiche[nom] = valeur;
}

const propre = (fiche: Champs, nom: string): unknown =>
  Object.hasOwn(fiche, nom) ? fiche[nom] : undefined;

/** Pose les champs par-dessus ceux du document ; les fiches imbriquées se mêlent, les listes se remplacent. */
function meler(dessous: unknown, dessus: Champs, travail: Travail): Champs {
  const resultat = travail.copier(dessous);
  for (const [nom, valeur] of Object.entries(dessus)) {
    const actuel = propre(resultat, nom);
    const simple = !estFiche(valeur) || marqueur(valeur) || '__ts' in valeur;
    if (simple) poser(resultat, nom, resoudre(valeur, actuel, travail));
    else resultat[nom] = meler(actuel, valeur, travail);
  }
  return resultat;
}

/** Change les seuls champs donnés ; un nom à points descend dans les fiches imbriquées. */
function changer(champs: Champs | null, changements: Champs, travail: Travail): Champs {
  const resultat = travail.copier(champs);
  for (const [chemin, valeur] of Object.entries(changements)) {
    const noms = chemin.split('.');
    const dernier = noms.pop() ?? '';
    const actuel = lireChemin(resultat, chemin);
    const nouvelle = resoudre(valeur, actuel, travail);
    if (nouvelle === EFFACE && actuel === undefined) continue;
    let ici = resultat;
    for (const nom of noms) ici = ici[nom] = travail.copier(propre(ici, nom));
    poser(ici, dernier, nouvelle);
  }
  return resultat;
}

/** Les champs du document après l'opération, ou `null` s'il n'existe plus. */
export function appliquer(
  op: OperationEcriture,
  actuels: Champs | null,
  travail: Travail,
): Champs | null {
  const data = op.data ?? {};
  if (op.type === 'delete') return null;
  if (op.type === 'update') return changer(actuels, data, travail);
  return op.merge ? meler(actuels, data, travail) : resoudreFiche(data, travail);
}

const comparable = (v: unknown): unknown => (estFiche(v) && '__ts' in v ? v['__ts'] : v);

/** Ordre de deux valeurs de même nature ; `null` quand elles ne se comparent pas. */
export function comparer(a: unknown, b: unknown): number | null {
  const [x, y] = [comparable(a), comparable(b)];
  if (typeof x === 'number' && typeof y === 'number') return x - y;
  if (typeof x === 'string' && typeof y === 'string') return x < y ? -1 : x > y ? 1 : 0;
  return null;
}

/** Chaque écriture se compare à tout ce qui est suivi : deux textes différents n'ont pas besoin de plus. */
const memeValeur = (a: unknown, b: unknown): boolean =>
  a === b || (typeof a === 'object' && typeof b === 'object' && isDeepStrictEqual(a, b));

export function correspond(champs: Champs, filtres: readonly Filtre[] = []): boolean {
  return filtres.every(([champ, operateur, attendu]) => {
    const valeur = lireChemin(champs, champ);
    if (valeur === undefined) return false;
    if (operateur === '==') return memeValeur(valeur, attendu);
    if (operateur === 'in') return (attendu as unknown[]).some((v) => memeValeur(valeur, v));
    return (comparer(valeur, attendu) ?? -1) >= 0;
  });
}
