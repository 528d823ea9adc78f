import type { Groupe, Membre } from '../enregistrements.ts';
import { parentDe } from './lies.ts';
import { PAYS, type Pays } from './pays.ts';
import { normaliserRecherche } from '../textes/recherche.ts';

export const INDICATIF_DEFAUT = '221';

/** Les indicatifs du monde, dans l'ordre de `PAYS` ; aucun n'est le début d'un autre. */
export const INDICATIFS_CONNUS: readonly string[] = [...new Set(PAYS.map((p) => p.c))];
const CONNUS = new Set(INDICATIFS_CONNUS);

/** Groupes de chiffres d'un numéro national ; leur somme est sa longueur. */
export const GROUPEMENTS_TEL: Readonly<Record<string, readonly number[]>> = {
  221: [2, 3, 2, 2],
  220: [3, 4],
  222: [2, 2, 2, 2],
  223: [2, 2, 2, 2],
  224: [3, 2, 2, 2],
  225: [2, 2, 2, 2, 2],
  226: [2, 2, 2, 2],
  227: [2, 2, 2, 2],
  228: [2, 2, 2, 2],
  229: [2, 2, 2, 2, 2],
  1: [3, 3, 4],
  245: [3, 3, 3],
  237: [1, 2, 2, 2, 2],
  212: [1, 2, 2, 2, 2],
  213: [3, 2, 2, 2],
  216: [2, 3, 3],
  33: [1, 2, 2, 2, 2],
  32: [3, 2, 2, 2],
  41: [2, 3, 2, 2],
  39: [3, 3, 4],
  34: [3, 3, 3],
  44: [4, 6],
};

const INDICATIFS_PAR_DEVISE: Record<string, string> = {
  FCFA: '221 223 225 226 227 228 229 245 235 236 237 240 241 242',
  '€': '33 32 34 39 49 351 352 353 30 31 43 358 377 356 357 370 371 372 385 386 421 262 590 594 596',
  $: '1',
  '£': '44',
  CHF: '41',
  MAD: '212',
  TND: '216',
  DZD: '213',
  GNF: '224',
  GMD: '220',
  MRU: '222',
  GHS: '233',
  NGN: '234',
  KMF: '269',
  MGA: '261',
  CVE: '238',
};
export const DEVISES_PAR_INDICATIF: ReadonlyMap<string, string> = new Map(
  Object.entries(INDICATIFS_PAR_DEVISE).flatMap(([devise, codes]) =>
    codes.split(' ').map((code) => [code, devise] as const),
  ),
);

/** Un numéro lu : indicatif et chiffres nationaux. */
export interface TelLu {
  ind: string;
  num: string;
  /** Faux quand « + » ou « 00 » n'est suivi d'aucun indicatif connu. */
  trouve: boolean;
}

/** Un numéro en cours de saisie, avec ses chiffres groupés. */
export interface TelSaisi extends TelLu {
  tel: string;
}

type Joignable = Pick<Membre, 'tel' | 'indicatif'>;

type TexteLu = string | number | null | undefined;

const chiffres = (texte: TexteLu): string => String(texte ?? '').replace(/\D/g, '');
const estInternational = (texte: string): boolean => /^\s*(\+|00)/.test(texte);
const indicatifConnu = (code: TexteLu): string => {
  const c = chiffres(code);
  return CONNUS.has(c) ? c : INDICATIF_DEFAUT;
};

/** Longueur d'un numéro national, 0 quand elle n'est pas connue. */
export function longueurNationale(code: string): number {
  return (GROUPEMENTS_TEL[code] ?? []).reduce((somme, n) => somme + n, 0);
}

export function longueurMaxNationale(code: string): number {
  return longueurNationale(code) || Math.max(6, 15 - code.length);
}

/** « 0612345678 » : le 0 de tête s'efface, mais seulement devant un numéro entier. */
function sansZeroDeTete(num: string, code: string): string {
  const longueur = longueurNationale(code);
  return longueur && num.length === longueur + 1 && num.startsWith('0') ? num.slice(1) : num;
}

export function lireTelephone(texte: string, codeDefaut: string): TelLu {
  const defaut = indicatifConnu(codeDefaut);
  const saisie = String(texte ?? '').trim();
  let num = chiffres(saisie);
  if (estInternational(saisie)) {
    if (!saisie.startsWith('+')) num = num.slice(2);
    for (let n = 1; n <= 4; n++) {
      const ind = num.slice(0, n);
      if (CONNUS.has(ind)) return { ind, num: sansZeroDeTete(num.slice(n), ind), trouve: true };
    }
    return { ind: defaut, num, trouve: false };
  }
  const longueur = longueurNationale(defaut);
  if (longueur && num.startsWith(defaut) && num.length === defaut.length + longueur) {
    num = num.slice(defaut.length);
  }
  return { ind: defaut, num: sansZeroDeTete(num, defaut), trouve: true };
}

/** Le numéro pendant la frappe : les chiffres en trop tombent. */
export function normaliserSaisieTel(texte: string, code: string): TelSaisi {
  const lu = lireTelephone(texte, code);
  const { ind } = lu;
  const longueur = longueurNationale(ind);
  let num = lu.num;
  if (!longueur) {
    num = num.slice(0, longueurMaxNationale(ind));
  } else if (!estInternational(texte) && num.startsWith(ind) && num.length > longueur) {
    // L'indicatif se tape sans « + » : il ne s'efface qu'une fois le numéro entier.
    const entier = ind.length + longueur;
    num = num.slice(0, entier);
    if (num.length === entier) num = num.slice(ind.length);
  } else {
    num = sansZeroDeTete(num.slice(0, num.startsWith('0') ? longueur + 1 : longueur), ind);
  }
  return { ...lu, num, tel: grouperChiffres(num, ind) };
}

export function grouperChiffres(nombre: string, code = INDICATIF_DEFAUT): string {
  const num = chiffres(nombre);
  let tailles: readonly number[] = GROUPEMENTS_TEL[code] ?? [];
  if (num.length > longueurNationale(code)) {
    tailles = num.length <= 4 ? [num.length] : [num.length % 2 ? 3 : 2];
  }
  const groupes: string[] = [];
  for (let debut = 0, i = 0; debut < num.length; i++) {
    const taille = tailles[i] ?? 2;
    groupes.push(num.slice(debut, debut + taille));
    debut += taille;
  }
  return groupes.join(' ');
}

export function indicatifDe(membre: Joignable | null | undefined): string {
  return indicatifConnu(membre?.indicatif);
}

/** Les deux champs sous lesquels une fiche garde un numéro. */
export function telEtIndicatif(texte: string, code: string): { tel: string; indicatif: string } {
  const { ind, num } = lireTelephone(texte, chiffres(code));
  return { tel: grouperChiffres(num, ind), indicatif: ind };
}

/** Le numéro d'une fiche, comme un champ le montre : les anciennes gardent l'indicatif dans `tel`. */
export function telGarde(membre: Joignable | null | undefined): { tel: string; indicatif: string } {
  return telEtIndicatif(membre?.tel ?? '', indicatifDe(membre));
}

export function telInternational(texte: string, code: string): string {
  const { tel, indicatif } = telEtIndicatif(texte, code);
  return tel && `+${indicatif} ${tel}`;
}

/** Le numéro à montrer ; l'indicatif du Sénégal est tu, sauf demande. */
export function telAffiche(membre: Joignable | null | undefined, avecIndicatif = false): string {
  const { ind, num } = lireTelephone(membre?.tel ?? '', indicatifDe(membre));
  if (!num) return '';
  const tel = grouperChiffres(num, ind);
  return avecIndicatif || ind !== INDICATIF_DEFAUT ? `+${ind} ${tel}` : tel;
}

/** Ce qui distingue deux personnes du même nom : son matricule, sinon son numéro ; vide sans l'un ni l'autre. */
export const repereDe = (membre: Joignable & Pick<Membre, 'matricule'>): string =>
  membre.matricule || telAffiche(membre);

/** Chiffres internationaux : liens WhatsApp et recherche des doublons. */
export function numeroComplet(membre: Joignable | null | undefined): string {
  const { ind, num } = lireTelephone(membre?.tel ?? '', indicatifDe(membre));
  const national = longueurNationale(ind) ? num : num.replace(/^0+/, '');
  return national.length < 6 ? '' : ind + national;
}

export function erreurTelephone(texte: string, code: string): string {
  const { ind, num } = lireTelephone(texte, chiffres(code));
  const n = num.length;
  if (!n) return 'Saisissez le numéro.';
  const longueur = longueurNationale(ind);
  if (longueur) {
    if (n === longueur) return '';
    return `Le numéro doit avoir ${longueur} chiffres pour ce pays (${n} saisi${n > 1 ? 's' : ''}).`;
  }
  const max = longueurMaxNationale(ind);
  return n < 6 || n > max ? `Numéro de 6 à ${max} chiffres pour ce pays.` : '';
}

/** L'autre membre qui a déjà ce numéro. Une famille, et les deux fiches d'un responsable, le partagent. */
export function doublonTelephone<M extends Membre>(
  texte: string,
  code: string,
  membres: readonly M[],
  enCours?: Partial<Pick<Membre, 'id' | 'lies' | 'adminId'>> | null,
): M | null {
  if (erreurTelephone(texte, code)) return null;
  const numero = numeroComplet(telEtIndicatif(texte, code));
  if (!numero) return null;
  const id = String(enCours?.id ?? '');
  const parent = id ? parentDe({ id }, membres) : null;
  const famille = [id, ...(enCours?.lies ?? []), parent?.id ?? '', ...(parent?.lies ?? [])];
  const exclus = new Set([...famille, enCours?.adminId ?? ''].map(String));
  return (
    membres.find(
      (m) =>
        !m.supprime &&
        !exclus.has(String(m.id)) &&
        !(id && String(m.adminId ?? '') === id) &&
        numeroComplet(m) === numero,
    ) ?? null
  );
}

export function texteDoublonTel(autre: Membre): string {
  const nom = `${autre.prenom ?? ''} ${autre.nom ?? ''}`.replace(/\s+/g, ' ').trim();
  const matricule = autre.matricule ? ` (matricule\u00a0${autre.matricule})` : '';
  const inactif = autre.actif === false || autre.desactiveLe ? ', membre désactivé' : '';
  return `Ce numéro est déjà celui de ${nom || 'un autre membre'}${matricule}${inactif}.`;
}

/** Au plus 5 numéros parmi les contacts que l'appareil a rendus. */
export function telephonesDistincts(contacts: unknown): string[] {
  const numeros = new Map<string, string>();
  for (const contact of Array.isArray(contacts) ? (contacts as unknown[]) : []) {
    const liste = (contact as { tel?: unknown } | null)?.tel;
    for (const entree of Array.isArray(liste) ? (liste as unknown[]) : []) {
      if (typeof entree !== 'string') continue;
      const texte = entree.replace(/[\u00a0\u202f]/g, ' ').trim();
      const nombre = chiffres(texte);
      const cle = nombre.replace(/^00/, '');
      if (nombre.length < 4 || nombre.length > 20 || numeros.has(cle)) continue;
      const propre = texte
        .replace(/[^\d ]/g, ' ')
        .replace(/ +/g, ' ')
        .trim();
      numeros.set(cle, (texte.startsWith('+') ? '+' : '') + propre);
      if (numeros.size === 5) return [...numeros.values()];
    }
  }
  return [...numeros.values()];
}

/** Les pays d'une recherche par nom ou par indicatif, et le rang de celui à mettre en avant. */
export function chercherPays(
  pays: readonly Pays[],
  recherche: string,
  code: string,
): { vus: Pays[]; actif: number } {
  const q = normaliserRecherche(recherche)
    .replace(/^(\+|00)/, '')
    .trim();
  if (!q) {
    return {
      vus: [...pays],
      actif: Math.max(
        0,
        pays.findIndex((p) => p.c === code),
      ),
    };
  }
  if (/^\d+$/.test(q)) return { vus: pays.filter((p) => p.c.startsWith(q)), actif: 0 };
  const mots = q.split(/\s+/);
  const debut: Pays[] = [];
  const reste: Pays[] = [];
  for (const p of pays) {
    const nom = normaliserRecherche(p.n);
    if (mots.every((mot) => nom.includes(mot))) (nom.startsWith(q) ? debut : reste).push(p);
  }
  return { vus: [...debut, ...reste], actif: 0 };
}

export function deviseDe(groupe: Pick<Groupe, 'devise'> | null | undefined, code: string): string {
  return groupe?.devise || (DEVISES_PAR_INDICATIF.get(chiffres(code)) ?? 'FCFA');
}
