// Refait les images de public/ à partir des dessins de ce dossier : `npm i --no-save sharp && node web/dessins/rendre.mjs`.
// Le logo est composé de trois calques au même cadre de 512 : tuile, calebasse, pièce. On dessine ces calques, jamais logo.svg ;
// l'animation d'ouverture (web/index.html) et le logo de l'écran de départ en portent une copie à refaire aussi.
import { readFile, writeFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import sharp from 'sharp';

const lire = (f) => readFile(fileURLToPath(new URL(f, import.meta.url)), 'utf8');
const sortie = (f) => fileURLToPath(new URL(`../../public/${f}`, import.meta.url));
const dedans = (svg) => svg.replace(/^\s*<svg[^>]*>\n?/, '').replace(/<\/svg>\s*$/, '');
const cadre = (contenu) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 512 512">\n${contenu}</svg>\n`;

const tuile = dedans(await lire('tuile.svg'));
const marque = dedans(await lire('calebasse.svg')) + dedans(await lire('piece.svg'));
const logo = cadre(tuile + marque);
// Fond sans coins arrondis, marque réduite autour du centre
const pleinCadre = (echelle) =>
  cadre(
    `${tuile.replace(' rx="116"', '')}<g transform="translate(256 256) scale(${echelle}) translate(-256 -254)">${marque}</g>`,
  );

await writeFile(sortie('icons/logo.svg'), logo);

// [dessin, image, largeur, hauteur]
const images = [
  [logo, 'icons/icon-192.png', 192, 192],
  [logo, 'icons/icon-512.png', 512, 512],
  [logo, 'icons/favicon-32.png', 32, 32],
  [pleinCadre(0.84), 'icons/icon-maskable-512.png', 512, 512],
  [pleinCadre(0.94), 'icons/apple-touch-icon.png', 180, 180],
  [await lire('apercu.svg'), 'icons/apercu-1200x630.png', 1200, 630],
  [await lire('wave.svg'), 'icons/moyens/wave.png', 368, 120],
  [await lire('tuvo/polo-icone.svg'), 'tuvo/galerie/polo-icone.webp', 256, 256],
  [
    await lire('tuvo/djellaba-salue-debout.svg'),
    'tuvo/galerie/djellaba-salue-debout.webp',
    288,
    480,
  ],
];

for (const [svg, fichier, largeur, hauteur] of images) {
  const image = sharp(Buffer.from(svg), { density: 288 }).resize(largeur, hauteur);
  const rendu = fichier.endsWith('.webp')
    ? image.webp({ quality: 92, alphaQuality: 100, effort: 6 })
    : image.png({ compressionLevel: 9 });
  const { size } = await rendu.toFile(sortie(fichier));
  console.log(`${fichier}  ${largeur}x${hauteur}  ${(size / 1024).toFixed(1)} Ko`);
}
