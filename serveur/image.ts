// Les images reçues en adresse `data:`. Quelques octets peuvent s'ouvrir en seize mille pixels de côté et
// prendre des gigaoctets chez qui les regarde : la taille se lit dans leur en-tête, avant de les garder.
import { COTE_MAX_PREUVE } from '../commun/regles/argent/preuve.ts';

const ADRESSE = /^data:image\/(png|jpeg|webp);base64,([A-Za-z0-9+/]+={0,2})$/;

type Taille = readonly [largeur: number, hauteur: number];

/** Une image que l'application a pu envoyer : lisible, et pas plus grande que ce qu'elle réduit. */
export function estImage(adresse: unknown, types = ['png', 'jpeg', 'webp']): adresse is string {
  const [, type = '', texte = ''] = (typeof adresse === 'string' && ADRESSE.exec(adresse)) || [];
  const taille = types.includes(type) && tailleImage(Buffer.from(texte, 'base64'));
  return !!taille && taille.every((cote) => cote > 0 && cote <= COTE_MAX_PREUVE);
}

const PNG = /^\x89PNG\r\n\x1a\n\0\0\0\rIHDR/;
const WEBP = /^RIFF[^]{4}WEBPVP8(?:X|L[^]{4}\x2f| [^]{7}\x9d\x01\x2a)/;
const JPEG = /^\xff\xd8\xff/;

/** D'après les octets, non le type annoncé : c'est ainsi que l'ouvrent les navigateurs. */
export function tailleImage(octets: Buffer): Taille | null {
  // Toute la signature : un commentaire de JPEG peut en imiter un morceau.
  const debut = octets.toString('latin1', 0, 32);
  try {
    if (PNG.test(debut)) return [octets.readUInt32BE(16), octets.readUInt32BE(20)];
    if (WEBP.test(debut)) return tailleWebp(octets, debut.charAt(15));
    return JPEG.test(debut) ? tailleJpeg(octets) : null;
  } catch (erreur) {
    // L'en-tête s'arrête avant la taille.
    if (erreur instanceof RangeError) return null;
    throw erreur;
  }
}

function tailleWebp(octets: Buffer, genre: string): Taille {
  if (genre === 'X') return [octets.readUIntLE(24, 3) + 1, octets.readUIntLE(27, 3) + 1];
  if (genre === ' ') return [octets.readUInt16LE(26) & 0x3fff, octets.readUInt16LE(28) & 0x3fff];
  const cotes = octets.readUInt32LE(21);
  return [(cotes & 0x3fff) + 1, ((cotes >>> 14) & 0x3fff) + 1];
}

/** Une marque sans rien derrière elle ; les autres disent leur longueur. */
const seule = (marque: number) => marque === 0x01 || (marque >= 0xd0 && marque <= 0xd7);

/** De segment en segment, jusqu'à celui qui ouvre l'image. */
function tailleJpeg(octets: Buffer): Taille | null {
  for (let place = 2; octets.readUInt8(place) === 0xff;) {
    // Des octets de remplissage peuvent précéder la marque.
    while (octets.readUInt8(place + 1) === 0xff) place++;
    const marque = octets.readUInt8(place + 1);
    const ouvre = marque >= 0xc0 && marque <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marque);
    if (ouvre) return [octets.readUInt16BE(place + 7), octets.readUInt16BE(place + 5)];
    // L'image commence ou finit sans avoir dit sa taille ; zéro n'est pas une marque.
    if ([0x00, 0xd8, 0xd9, 0xda].includes(marque)) return null;
    place += 2 + (seule(marque) ? 0 : octets.readUInt16BE(place + 2));
  }
  return null;
}
