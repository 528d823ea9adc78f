/*
 * Checks how the size of PNG, WebP and JPEG images is read, on headers built by hand and on a few
 * real files. Small builders write the width and height where each format keeps them; the bytes
 * then go raw to tailleImage, or as a data: address to estImage. Further cases place misleading
 * bytes before a large JPEG frame, or spoil one byte of a signature.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { estImage, tailleImage } from './image.ts';

const adresse = (type: string, octets: Buffer) =>
  `data:image/${type};base64,${octets.toString('base64')}`;
const fichier = (...chemin: string[]) => readFileSync(join(import.meta.dirname, ...chemin));

const png = (l: number, h: number) => {
  const tete = Buffer.from('89504e470d0a1a0a0000000d494844520000000000000000', 'hex');
  tete.writeUInt32BE(l, 16);
  tete.writeUInt32BE(h, 20);
  return tete;
};
const webpSansPerte = (l: number, h: number) => {
  const tete = Buffer.from('RIFF....WEBPVP8L....\x2f....', 'latin1');
  // Each side is stored less one, on fourteen bits: 1280 × 720 becomes 1279 | (719 << 14) =
  // 11,781,375. The reader adds the one back.
  tete.writeUInt32LE(((l - 1) | ((h - 1) << 14)) >>> 0, 21);
  return tete;
};
const webpEtendu = (l: number, h: number) => {
  const tete = Buffer.from('RIFF....WEBPVP8X..............', 'latin1');
  tete.writeUIntLE(l - 1, 24, 3);
  tete.writeUIntLE(h - 1, 27, 3);
  return tete;
};
/** Un segment d'appareil photo d'abord, où des octets imitent une autre taille. */
const jpeg = (l: number, h: number) => {
  const tete = Buffer.from('ffd8ffe1000affc0000801000100ffc2001108000000000300', 'hex');
  // The first segment gives its length as 10, so the walk goes from byte 2 to 2 + 2 + 10 = 14,
  // past the imitation inside it. From there the height is at 14 + 5 = 19 and the width at 14 + 7
  // = 21.
  tete.writeUInt16BE(h, 19);
  tete.writeUInt16BE(l, 21);
  return tete;
};

it.each([
  { type: 'png', faire: png },
  { type: 'webp', faire: webpSansPerte },
  { type: 'webp', faire: webpEtendu },
  { type: 'jpeg', faire: jpeg },
])('$type : 1 280 pixels de côté, pas un de plus', ({ type, faire }) => {
  expect(tailleImage(faire(1280, 720))).toEqual([1280, 720]);
  const acceptees = [
    [1280, 1280],
    [1281, 1],
    [1, 16_383],
  ].map(([l, h]) => estImage(adresse(type, faire(l!, h!))));
  // One side too long is enough to refuse, however short the other.
  expect(acceptees).toEqual([true, false, false]);
  // Le type annoncé ne cache pas ce que le navigateur ouvrira.
  expect(estImage(adresse('jpeg', faire(16_000, 16_000)))).toBe(false);
  // At 14 bytes the PNG and WebP signatures are incomplete and no longer match. The JPEG one still
  // does, and the read past the end is what turns into null.
  expect(estImage(adresse(type, faire(10, 10).subarray(0, 14)))).toBe(false);
});

/** Ce que le navigateur ouvre en seize mille pixels de côté, sous l'en-tête d'une petite image. */
const SOF = 'ffc0000b083fff3fff01012200';
const hex = (...morceaux: string[]) => Buffer.from(morceaux.join(''), 'hex');
/**
 * A frame of 16 by 16 pixels: finding this size means the walk took the wrong path.
 */
const PETIT = 'ffc0000b0800100010010122';
it.each([
  {
    cas: 'un commentaire de JPEG qui imite un WebP',
    octets: Buffer.concat([
      hex('ffd8fffe0020', '0000'),
      Buffer.from('WEBPVP8X'),
      Buffer.alloc(20),
      hex(SOF),
    ]),
  },
  {
    cas: 'un octet de remplissage, puis une fausse taille là où il ferait sauter',
    // Lu comme une longueur, `0xe000` mène au petit cadre caché dans le segment.
    octets: Buffer.concat([
      hex('ffd8ffffe000040000', SOF),
      Buffer.alloc(0xe000 + 4 - 22),
      hex(PETIT),
    ]),
  },
  {
    cas: 'une marque sans longueur',
    octets: Buffer.concat([hex('ffd8ff01', SOF), Buffer.alloc(0x10000), hex(PETIT)]),
  },
])('$cas ne cache pas la vraie taille', ({ octets }) => {
  // In the padding case, the extra 0xff moves the walk from 2 to 3, the length 4 leads to 3 + 2 +
  // 4 = 9, and the large frame is there. Without that step, 0xe000 would be taken as the length
  // and lead to 2 + 2 + 0xe000, right on the small one.
  expect(tailleImage(octets)).toEqual([16_383, 16_383]);
  expect(estImage(adresse('jpeg', octets))).toBe(false);
});

it('une signature entamée n’est pas une image', () => {
  // Works on a copy, so the next position starts again from an intact image.
  const abimer = (octets: Buffer, place: number) => Buffer.from(octets).fill('x', place, place + 1);
  // The numbers after each image are the positions spoiled, one at a time.
  const images = [
    [png(10, 10), 0, 1, 4, 7, 12],
    [webpSansPerte(10, 10), 0, 3, 8, 20],
    [jpeg(10, 10), 0, 1, 2],
  ] as const;
  for (const [octets, ...places] of images) {
    expect(tailleImage(octets)).toEqual([10, 10]);
    for (const place of places) expect(tailleImage(abimer(octets, place))).toBeNull();
  }
});

it('lit de vraies images', () => {
  expect(tailleImage(fichier('..', 'public', 'icons', 'icon-192.png'))).toEqual([192, 192]);
  for (const nom of ['preuve-wave.webp', 'affiche-evenement.webp']) {
    expect(estImage(adresse('webp', fichier('semence', nom)))).toBe(true);
  }
});
