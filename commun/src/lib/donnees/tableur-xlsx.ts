// Tout ce que l'application demande à la bibliothèque de classeurs. Ce fichier la charge :
// seul l'atelier l'importe, hors de la page.
import { read, utils, write, type CellObject, type WorkSheet } from '@e965/xlsx';
import type { Cellule, FeuilleClasseur } from '@commun/regles/classeur/cellules';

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

/**
 * Les lignes de la première feuille d'un classeur (octets) ou d'un texte délimité, sans lire plus
 * loin que `max`.
 */
export function lirePremiereFeuille(source: ArrayBuffer | string, max: number): ValeurLue[][] {
  const octets = typeof source === 'string' ? null : new Uint8Array(source);
  if (octets && !estClasseur(octets)) throw new Error('Ce fichier n’est pas un classeur.');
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
  return Array.from(feuille?.['!data'] ?? [], (ligne) => Array.from(ligne ?? [], valeurLue));
}

function valeurLue(cellule: CellObject | undefined): ValeurLue {
  const { t, v } = cellule ?? {};
  return t === 'e' || v === undefined || v instanceof Date ? '' : v;
}
