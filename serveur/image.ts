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

/** D'après les octets, non le type annoncé : c'est ainsi que l'ouvrent les navigateurs. */
export function tailleImage(octets: Buffer): Taille | null {
  try {
    if (octets.toString('latin1', 1, 4) === 'PNG') {
      return [octets.readUInt32BE(16), octets.readUInt32BE(20)];
    }
    if (octets.toString('latin1', 8, 12) === 'WEBP') return tailleWebp(octets);
    return octets.readUInt16BE(0) === 0xffd8 ? tailleJpeg(octets) : null;
  } catch (erreur) {
    // L'en-tête s'arrête avant la taille.
    if (erreur instanceof RangeError) return null;
    throw erreur;
  }
}

function tailleWebp(octets: Buffer): Taille | null {
  const genre = octets.toString('latin1', 12, 16);
  if (genre === 'VP8X') return [octets.readUIntLE(24, 3) + 1, octets.readUIntLE(27, 3) + 1];
  if (genre === 'VP8 ') return [octets.readUInt16LE(26) & 0x3fff, octets.readUInt16LE(28) & 0x3fff];
  if (genre !== 'VP8L') return null;
  const cotes = octets.readUInt32LE(21);
  return [(cotes & 0x3fff) + 1, ((cotes >>> 14) & 0x3fff) + 1];
}

/** De segment en segment, jusqu'à celui qui ouvre l'image. */
function tailleJpeg(octets: Buffer): Taille | null {
  for (let place = 2; octets.readUInt8(place) === 0xff;) {
    const marque = octets.readUInt8(place + 1);
    const ouvre = marque >= 0xc0 && marque <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marque);
    if (ouvre) return [octets.readUInt16BE(place + 7), octets.readUInt16BE(place + 5)];
    // L'image commence ou finit sans avoir dit sa taille.
    if (marque === 0xda || marque === 0xd9) return null;
    place += 2 + octets.readUInt16BE(place + 2);
  }
  return null;
}
