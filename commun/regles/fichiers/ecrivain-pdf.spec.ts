/*
 * Checks the PDF writer from the bottom up: character encoding, text widths, cutting to a width,
 * then a whole two-page file. That last test reads the bytes back as text and follows the file's
 * own offsets and lengths, which must match exactly for a reader to find its objects.
 */
import { couperTexte, EcrivainPdf, largeurTexte, versWinAnsi } from './ecrivain-pdf.ts';

/**
 * One character per byte, so a position in this string is also a position in the file.
 */
const enTexte = (octets: Uint8Array) => Array.from(octets, (o) => String.fromCharCode(o)).join('');

describe('versWinAnsi', () => {
  it.each([
    ['Été à Saint-Louis, ça va', 'Été à Saint-Louis, ça va'],
    ['12\u202f450\u00a0€ — « l’été »…', '12\u00a0450\u00a0\x80 \x97 « l\x92été »\x85'],
    ['ŋaaw 🎉\tfin', '?aaw ? fin'],
    ['\u2212500', '-500'],
  ])('%s', (texte, attendu) => expect(versWinAnsi(texte)).toBe(attendu));
});

it('mesure les lettres accentuées comme leur lettre, et le gras à part', () => {
  expect(largeurTexte('été', 10)).toBe(largeurTexte('ete', 10));
  expect(largeurTexte('Ÿ', 10)).toBe(largeurTexte('Y', 10));
  // At size 1000 the result is the plain sum of the character widths: l, apostrophe, a, n.
  expect(largeurTexte("l'an", 1000)).toBe(222 + 191 + 556 + 556);
  expect(largeurTexte("l'an", 1000, true)).toBe(278 + 238 + 556 + 611);
});

it('coupe un texte trop large sans laisser d’espace devant les points', () => {
  expect(couperTexte('Tabaski', 100, 10)).toBe('Tabaski');
  const coupe = couperTexte('Achat de nattes pour la mosquée', 78, 10);
  // This measures 74.49 points; one more "s" would make 79.49, over the 78 allowed.
  expect(coupe).toBe('Achat de natte…');
  expect(largeurTexte(coupe, 10)).toBeLessThanOrEqual(78);
  expect(couperTexte('Achat de nattes', 52, 10)).toBe('Achat de…');
  // Even the ellipsis alone is 10 points wide, but it is returned once no letters are left.
  expect(couperTexte('Achat', 1, 10)).toBe('…');
});

it('écrit des positions et des longueurs qui comptent les octets', () => {
  const pdf = new EcrivainPdf('Reçu — (mars)');
  pdf.page();
  pdf.texte('Été (a\\b) 🎉', 100, 54, { gras: true, droite: true, couleur: [0.08, 0.25, 0.18] });
  pdf.page();
  pdf.filet(48, 547.28, 60);
  // Writes to page 1 although page 2 is already open.
  pdf.texte('Retour', 48, 841.89, { page: 1 });
  const fichier = enTexte(pdf.octets());

  expect(fichier).toContain(String.raw`(Été \(a\\b\) ?) Tj ET`);
  // Heights are turned over, since PDF counts from the bottom: 841.89 minus 60 is 781.89.
  expect(fichier).toContain('0.6 w 0.8 0.8 0.8 RG 48 781.89 m 547.28 781.89 l S\n');
  // Le tiret du titre, dans le codage que les lecteurs attendent à cet endroit.
  expect(fichier).toContain('/Title (Reçu \x84 \\(mars\\))');

  const debutTable = Number(/startxref\n(\d+)\n%%EOF\n$/.exec(fichier)?.[1]);
  const table = fichier.slice(debutTable).split('\n');
  // Nine objects plus the reserved entry 0: catalogue, page list, two fonts, two objects for each
  // page, and the document information.
  expect(table.slice(0, 3)).toEqual(['xref', '0 10', '0000000000 65535 f ']);
  for (let n = 1; n <= 9; n++) {
    const position = Number(table[n + 2]?.slice(0, 10));
    expect(fichier.slice(position)).toMatch(new RegExp(`^${n} 0 obj\n`));
  }
  const flux = [...fichier.matchAll(/<< \/Length (\d+) >>\nstream\n([^]*?)endstream/g)];
  expect(flux.map(([, longueur]) => Number(longueur))).toEqual(flux.map((f) => f[2]?.length));
  expect(flux[0]?.[2]).toContain('48 0 Td (Retour)');
});
