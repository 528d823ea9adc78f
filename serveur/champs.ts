// Ce qu'une écriture fait des champs d'un document, et ce qu'un filtre en lit.
import { isDeepStrictEqual } from 'node:util';
import type { Champs, Filtre, OperationEcriture, ValeurChamp } from '../commun/regles/documents.ts';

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

/** Remplace les marqueurs par leur valeur, à toute profondeur ; `actuel` est ce que le champ contenait. */
function resoudre(valeur: unknown, actuel: unknown, maintenant: number): unknown {
  const m = marqueur(valeur);
  if (m) {
    if (m.__fv === 'serverTimestamp') return { __ts: maintenant };
    if (m.__fv === 'delete') return EFFACE;
    const liste = Array.isArray(actuel) ? (actuel as unknown[]) : [];
    const valeurs = m.v.map((v) => resoudre(v, undefined, maintenant)).filter((v) => v !== EFFACE);
    if (m.__fv === 'arrayRemove') {
      const retirees = new Set(valeurs.map(empreinte));
      return liste.filter((v) => !retirees.has(empreinte(v)));
    }
    const presentes = new Set(liste.map(empreinte));
    const nouvelles = valeurs.filter((v) => {
      const e = empreinte(v);
      return !presentes.has(e) && presentes.add(e);
    });
    return [...liste, ...nouvelles];
  }
  if (Array.isArray(valeur)) {
    return valeur.map((v) => resoudre(v, undefined, maintenant)).filter((v) => v !== EFFACE);
  }
  return estFiche(valeur) ? resoudreFiche(valeur, maintenant) : valeur;
}

function resoudreFiche(fiche: Champs, maintenant: number): Champs {
  const resultat: Champs = {};
  for (const [nom, valeur] of Object.entries(fiche)) {
    poser(resultat, nom, resoudre(valeur, undefined, maintenant));
  }
  return resultat;
}

function poser(fiche: Champs, nom: string, valeur: unknown): void {
  if (valeur === EFFACE) delete fiche[nom];
  else fiche[nom] = valeur;
}

/** Pose les champs par-dessus ceux du document ; les fiches imbriquées se mêlent, les listes se remplacent. */
function meler(dessous: Champs, dessus: Champs, maintenant: number): Champs {
  const resultat = { ...dessous };
  for (const [nom, valeur] of Object.entries(dessus)) {
    const actuel = Object.hasOwn(dessous, nom) ? dessous[nom] : undefined;
    const simple = !estFiche(valeur) || marqueur(valeur) || '__ts' in valeur;
    if (simple) poser(resultat, nom, resoudre(valeur, actuel, maintenant));
    else resultat[nom] = meler(estFiche(actuel) ? actuel : {}, valeur, maintenant);
  }
  return resultat;
}

/** Change les seuls champs donnés ; un nom à points descend dans les fiches imbriquées. */
function changer(champs: Champs, changements: Champs, maintenant: number): Champs {
  const resultat = { ...champs };
  const copiees = new Set<unknown>();
  for (const [chemin, valeur] of Object.entries(changements)) {
    const noms = chemin.split('.');
    const dernier = noms.pop() ?? '';
    const nouvelle = resoudre(valeur, lireChemin(resultat, chemin), maintenant);
    if (nouvelle === EFFACE && lireChemin(resultat, chemin) === undefined) continue;
    let ici = resultat;
    for (const nom of noms) {
      const dedans = Object.hasOwn(ici, nom) ? ici[nom] : undefined;
      // Copier en descendant : la version d'avant sert encore à savoir qui suivait ce document. Une seule
      // fois : mille champs d'une même fiche la copieraient mille fois.
      if (!copiees.has(dedans)) copiees.add((ici[nom] = estFiche(dedans) ? { ...dedans } : {}));
      ici = ici[nom] as Champs;
    }
    poser(ici, dernier, nouvelle);
  }
  return resultat;
}

/** Les champs du document après l'opération, ou `null` s'il n'existe plus. */
export function appliquer(
  op: OperationEcriture,
  actuels: Champs | null,
  maintenant: number,
): Champs | null {
  const data = op.data ?? {};
  if (op.type === 'delete') return null;
  if (op.type === 'update') return changer(actuels ?? {}, data, maintenant);
  return op.merge ? meler(actuels ?? {}, data, maintenant) : resoudreFiche(data, maintenant);
}

const comparable = (v: unknown): unknown => (estFiche(v) && '__ts' in v ? v['__ts'] : v);

/** Ordre de deux valeurs de même nature ; `null` quand elles ne se comparent pas. */
export function comparer(a: unknown, b: unknown): number | null {
  const [x, y] = [comparable(a), comparable(b)];
  if (typeof x === 'number' && typeof y === 'number') return x - y;
  if (typeof x === 'string' && typeof y === 'string') return x < y ? -1 : x > y ? 1 : 0;
  return null;
}

export function correspond(champs: Champs, filtres: readonly Filtre[] = []): boolean {
  return filtres.every(([champ, operateur, attendu]) => {
    const valeur = lireChemin(champs, champ);
    if (valeur === undefined) return false;
    if (operateur === '==') return isDeepStrictEqual(valeur, attendu);
    if (operateur === 'in') return (attendu as unknown[]).some((v) => isDeepStrictEqual(valeur, v));
    return (comparer(valeur, attendu) ?? -1) >= 0;
  });
}
