// Un petit écrivain de PDF : des lignes de texte et des filets sur des pages A4, sans police incorporée.
import { NOM_PRODUIT } from '../produit.ts';

export type Couleur = readonly [rouge: number, vert: number, bleu: number];

export const LARGEUR_PAGE = 595.28;
export const HAUTEUR_PAGE = 841.89;

interface OptionsTexte {
  corps?: number;
  gras?: boolean;
  couleur?: Couleur;
  /** Vrai : x est le bord droit du texte. */
  droite?: boolean;
  /** À partir de 1 ; par défaut, la dernière page. */
  page?: number;
}

interface OptionsFilet {
  couleur?: Couleur;
  epaisseur?: number;
  page?: number;
}

// Les signes que WinAnsi range ailleurs que l'Unicode, et ceux qu'un signe voisin remplace.
const VERS_WINANSI = new Map<string, number>([
  ['€', 128],
  ['‚', 130],
  ['„', 132],
  ['…', 133],
  ['Œ', 140],
  ['‘', 145],
  ['’', 146],
  ['“', 147],
  ['”', 148],
  ['•', 149],
  ['–', 150],
  ['—', 151],
  ['œ', 156],
  ['Ÿ', 159],
  ['\u202f', 160],
  ['\u2009', 32],
  ['\u2212', 45],
]);

// Dans les informations du document, les lecteurs suivent un autre codage : sans cela,
// le tiret du titre se lirait « Š ».
const VERS_TITRE = new Map<number, number>([
  [128, 160],
  [130, 145],
  [132, 140],
  [133, 131],
  [140, 150],
  [145, 143],
  [146, 144],
  [147, 141],
  [148, 142],
  [149, 128],
  [150, 133],
  [151, 132],
  [159, 152],
  [160, 32],
]);

function codeWinAnsi(caractere: string): number {
  const code = caractere.codePointAt(0) ?? 0;
  if (code < 32) return 32;
  if (code <= 126 || (code >= 160 && code <= 255)) return code;
  return VERS_WINANSI.get(caractere) ?? 63;
}

/** Le texte en signes d'un seul octet ; « ? » pour ceux qui n'existent pas dans ce codage. */
export function versWinAnsi(texte: string): string {
  return Array.from(texte, (c) => String.fromCharCode(codeWinAnsi(c))).join('');
}

// Chasses des signes 32 à 126, en millièmes du corps.
const CHASSES = {
  normal:
    '278 278 355 556 556 889 667 191 333 333 389 584 278 333 278 278 ' +
    '556 556 556 556 556 556 556 556 556 556 278 278 584 584 584 556 ' +
    '1015 667 667 722 722 667 611 778 722 278 500 667 556 833 722 778 ' +
    '667 778 722 667 611 722 667 944 667 667 611 278 278 278 469 556 ' +
    '333 556 556 500 556 556 278 556 556 222 222 500 222 833 556 556 ' +
    '556 556 333 500 278 556 500 722 500 500 500 334 260 334 584',
  gras:
    '278 333 474 556 556 889 722 238 333 333 389 584 278 333 278 278 ' +
    '556 556 556 556 556 556 556 556 556 556 333 333 584 584 584 611 ' +
    '975 722 722 722 722 667 611 778 722 278 556 722 611 833 722 778 ' +
    '667 778 722 667 611 722 667 944 667 667 611 333 278 333 584 556 ' +
    '333 556 611 556 611 556 333 611 611 278 278 556 278 889 611 611 ' +
    '611 611 389 556 333 611 556 778 556 556 500 389 280 389 584',
};
const CHASSES_COMMUNES: Record<number, number> = {
  128: 556,
  133: 1000,
  140: 1000,
  145: 222,
  146: 222,
  147: 333,
  148: 333,
  149: 350,
  150: 556,
  151: 1000,
  156: 944,
  160: 278,
  171: 556,
  176: 400,
  183: 278,
  187: 556,
};

/** Les 256 chasses d'une police ; une lettre accentuée a celle de sa lettre. */
function tableDesChasses(ascii: string): number[] {
  const chasses = ascii.split(' ').map(Number);
  return Array.from({ length: 256 }, (_, code) => {
    const lettre = code === 159 ? 'Y' : String.fromCharCode(code).normalize('NFD');
    return (
      chasses[code - 32] ?? CHASSES_COMMUNES[code] ?? chasses[lettre.charCodeAt(0) - 32] ?? 556
    );
  });
}
const NORMAL = tableDesChasses(CHASSES.normal);
const GRAS = tableDesChasses(CHASSES.gras);

export function largeurTexte(texte: string, corps: number, gras = false): number {
  const chasses = gras ? GRAS : NORMAL;
  const signes = versWinAnsi(texte);
  let largeur = 0;
  for (let i = 0; i < signes.length; i++) largeur += chasses[signes.charCodeAt(i)] ?? 0;
  return (largeur * corps) / 1000;
}

/** Le texte, coupé par « … » quand il dépasse la largeur. */
export function couperTexte(texte: string, largeur: number, corps: number, gras = false): string {
  if (largeurTexte(texte, corps, gras) <= largeur) return texte;
  const signes = Array.from(texte);
  do signes.pop();
  while (signes.length && largeurTexte(`${signes.join('')}…`, corps, gras) > largeur);
  return `${signes.join('').trimEnd()}…`;
}

const nombre = (n: number) => String(Math.round(n * 100) / 100);
const teinte = (couleur: Couleur) => couleur.map(nombre).join(' ');
const proteger = (signes: string) => signes.replace(/[\\()]/g, '\\$&');

function texteDInformation(texte: string): string {
  const signes = versWinAnsi(texte).replace(/[\x80-\xa0]/g, (signe) => {
    const code = signe.charCodeAt(0);
    return String.fromCharCode(VERS_TITRE.get(code) ?? code);
  });
  return proteger(signes);
}

/** Toutes les positions se mesurent depuis le coin supérieur gauche, en points. */
export class EcrivainPdf {
  /** Le contenu de chaque page, un caractère par octet. */
  readonly pages: string[] = [];
  readonly titre: string;
  readonly auteur: string;

  constructor(titre = '', auteur = NOM_PRODUIT) {
    this.titre = titre;
    this.auteur = auteur;
  }

  get nbPages(): number {
    return this.pages.length;
  }

  /** Ajoute une page vide et donne leur nombre. */
  page(): number {
    return this.pages.push('');
  }

  /** Ajoute des opérateurs à une page, par défaut la dernière. */
  ajouter(page: number | undefined, contenu: string): void {
    if (!this.nbPages) this.page();
    const i = (page ?? this.nbPages) - 1;
    this.pages[i] = (this.pages[i] ?? '') + contenu;
  }

  texte(texte: string, x: number, y: number, options: OptionsTexte = {}): void {
    const { corps = 10, gras = false, couleur = [0, 0, 0], droite, page } = options;
    const gauche = droite ? x - largeurTexte(texte, corps, gras) : x;
    this.ajouter(
      page,
      `BT /${gras ? 'F2' : 'F1'} ${nombre(corps)} Tf ${teinte(couleur)} rg ` +
        `${nombre(gauche)} ${nombre(HAUTEUR_PAGE - y)} Td (${proteger(versWinAnsi(texte))}) Tj ET\n`,
    );
  }

  filet(x1: number, x2: number, y: number, options: OptionsFilet = {}): void {
    const { couleur = [0.8, 0.8, 0.8], epaisseur = 0.6, page } = options;
    const bas = nombre(HAUTEUR_PAGE - y);
    this.ajouter(
      page,
      `${nombre(epaisseur)} w ${teinte(couleur)} RG ${nombre(x1)} ${bas} m ${nombre(x2)} ${bas} l S\n`,
    );
  }

  octets(): Uint8Array<ArrayBuffer> {
    if (!this.nbPages) this.page();
    const objets = this.objets();
    let fichier = '%PDF-1.4\n%\xe2\xe3\xcf\xd3\n';
    let table = '0000000000 65535 f \n';
    objets.forEach((objet, i) => {
      table += `${String(fichier.length).padStart(10, '0')} 00000 n \n`;
      fichier += `${i + 1} 0 obj\n${objet}\nendobj\n`;
    });
    const taille = objets.length + 1;
    const debutTable = fichier.length;
    fichier +=
      `xref\n0 ${taille}\n${table}trailer\n` +
      `<< /Size ${taille} /Root 1 0 R /Info ${objets.length} 0 R >>\n` +
      `startxref\n${debutTable}\n%%EOF\n`;
    // Un caractère, un octet : les positions de la table comptent juste.
    return Uint8Array.from(fichier, (c) => c.charCodeAt(0));
  }

  private objets(): string[] {
    const police = (nom: string) =>
      `<< /Type /Font /Subtype /Type1 /BaseFont /${nom} /Encoding /WinAnsiEncoding >>`;
    const enfants = this.pages.map((_, i) => `${5 + 2 * i} 0 R`).join(' ');
    return [
      '<< /Type /Catalog /Pages 2 0 R >>',
      `<< /Type /Pages /Count ${this.nbPages} /Kids [${enfants}] >>`,
      police('Helvetica'),
      police('Helvetica-Bold'),
      ...this.pages.flatMap((contenu, i) => [
        `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${LARGEUR_PAGE} ${HAUTEUR_PAGE}] ` +
          `/Resources << /Font << /F1 3 0 R /F2 4 0 R >> >> /Contents ${6 + 2 * i} 0 R >>`,
        `<< /Length ${contenu.length} >>\nstream\n${contenu}endstream`,
      ]),
      `<< /Title (${texteDInformation(this.titre)}) /Producer (${texteDInformation(this.auteur)}) >>`,
    ];
  }
}
