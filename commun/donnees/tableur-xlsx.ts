// Tout ce que l'application demande à la bibliothèque de classeurs. Ce fichier la charge :
// seul l'atelier l'importe, hors de la page.
import { read, utils, write, type CellObject, type WorkSheet } from '@e965/xlsx';
import type { Cellule, FeuilleClasseur } from '@commun/regles/classeur/cellules';
import { TROP } from './limites-fichier.ts';

/** Valeur brute d'une cellule lue ; vide : un texte vide. */
export type ValeurLue = string | number | boolean;

const TEXTE_MAX = 32_767;

/** Un demi-émoji ou un texte trop long rendraient le fichier illisible. */
const texteAdmis = (texte: string) =>
  texte.slice(0, TEXTE_MAX).replace(/[\p{Surrogate}\ufffe\uffff]/gu, '\ufffd');

function celluleXlsx(cellule: Cellule): CellObject | null {
  if (typeof cellule === 'number') return { t: 'n', v: cellule };
  if (typeof cellule === 'string') return cellule ? { t: 's', v: texteAdmis(cellule) } : null;
  return { t: 'n', v: cellule.valeur, z: cellule.format, f: cellule.formule };
}

export function ecrireClasseur(feuilles: readonly FeuilleClasseur[]): ArrayBuffer {
  const classeur = utils.book_new();
  for (const { nom, lignes, largeurs } of feuilles) {
    const cellules = lignes.map((ligne) => ligne.map(celluleXlsx));
    const feuille: WorkSheet = utils.aoa_to_sheet(cellules, { dense: true });
    feuille['!cols'] = largeurs.map((wch) => ({ wch }));
    utils.book_append_sheet(classeur, feuille, nom);
  }
  return write(classeur, {
    type: 'array',
    bookType: 'xlsx',
    compression: true,
    bookSST: true,
  }) as ArrayBuffer;
}

/** Débuts des classeurs : .xlsx, .xls et leurs formes en texte balisé. */
const SIGNATURES = ['PK', '\xd0\xcf', '\t\x00', '\t\x02', '\t\x04', '\t\x08', '<', '\xef\xbb\xbf<'];

// La bibliothèque prendrait tout le reste, même une image, pour du texte.
function estClasseur(octets: Uint8Array): boolean {
  const debut = String.fromCharCode(...octets.subarray(0, 4));
  return SIGNATURES.some((signature) => debut.startsWith(signature));
}

/** Un petit classeur peut se déplier en gigaoctets, ou porter une cellule à la colonne 16 384. */
const DEPLIE_MAX_MO = 64;
const COLONNES_MAX = 100;

/** Ce que pèsera un classeur .xlsx une fois déplié, d'après la table de ses fichiers. */
function poidsDeplie(octets: Uint8Array): number {
  const vue = new DataView(octets.buffer, octets.byteOffset, octets.byteLength);
  let fin = octets.length - 22;
  while (fin >= 0 && vue.getUint32(fin, true) !== 0x06054b50) fin--;
  if (fin < 0) return 0;
  let poids = 0;
  let place = vue.getUint32(fin + 16, true);
  for (let reste = vue.getUint16(fin + 10, true); reste > 0; reste--) {
    const local = vue.getUint32(place + 42, true);
    // Chaque fichier redit sa taille devant ses octets : la plus grande des deux compte.
    poids += Math.max(vue.getUint32(place + 24, true), vue.getUint32(local + 22, true));
    const [nom, extra, note] = [28, 30, 32].map((ou) => vue.getUint16(place + ou, true));
    place += 46 + nom! + extra! + note!;
  }
  return poids;
}

/**
 * Les lignes de la première feuille d'un classeur (octets) ou d'un texte délimité, sans lire plus
 * loin que `max`.
 */
export function lirePremiereFeuille(source: ArrayBuffer | string, max: number): ValeurLue[][] {
  const octets = typeof source === 'string' ? null : new Uint8Array(source);
  if (octets && !estClasseur(octets)) throw new Error('Ce fichier n’est pas un classeur.');
  if (octets && octets[0] === 0x50 && poidsDeplie(octets) > DEPLIE_MAX_MO * 1024 * 1024) {
    throw new Error(`${TROP} gros une fois ouvert (${DEPLIE_MAX_MO} Mo au plus)`);
  }
  const classeur = read(octets ?? source, {
    type: octets ? 'array' : 'string',
    // Dans un texte, « 007 » et « 2.500 » restent ce qui est écrit.
    raw: !octets,
    dense: true,
    sheets: 0,
    sheetRows: max,
    cellText: false,
    cellFormula: false,
    cellHTML: false,
  });
  const feuille = classeur.Sheets[classeur.SheetNames[0] ?? ''];
  const lignes = feuille?.['!data'] ?? [];
  if (lignes.some((ligne) => (ligne?.length ?? 0) > COLONNES_MAX)) {
    throw new Error(`${TROP} large (${COLONNES_MAX} colonnes au plus)`);
  }
  return Array.from(lignes, (ligne) => Array.from(ligne ?? [], valeurLue));
}

function valeurLue(cellule: CellObject | undefined): ValeurLue {
  const { t, v } = cellule ?? {};
  return t === 'e' || v === undefined || v instanceof Date ? '' : v;
}
