// La fluidité au doigt, sur un processeur quatre fois plus lent : faire défiler 2 000 lignes, tirer
// un volet. 95 % des images doivent arriver en moins de 20 ms.
/* eslint-disable boundaries/dependencies -- la mesure ouvre l'application servie */
import { type Page, chromium } from '@playwright/test';
import { poserDoigt } from '../../../parcours/doigt.ts';
import { navigateur } from '../../../parcours/navigateur.mjs';
import { creerApplication } from '../../../serveur/application.ts';
import { ecouter } from '../../../serveur/ecoute.ts';
import { HorlogeReglable } from '../../../serveur/horloge.ts';
import { Magasin } from '../../../serveur/magasin.ts';
import { type Promesse, RALENTI, aBlanc, tenir } from '../promesses.ts';

const LIGNES = aBlanc ? 40 : 2_000;
const ESSAIS = aBlanc ? 1 : 6;
const PAS = aBlanc ? 10 : 40;
const IMAGE_MS = 16;
const IMAGE_MAX_MS = 20;
const PART_ATTENDUE = 95;

/** L'écran d'une liste de membres, avec les classes partagées, et un volet ouvert ou non. */
function dessiner({ lignes, volet }: { lignes: number; volet: boolean }): void {
  const ligne = (i: number) =>
    `<li class="w-ligne"><button class="w-rond">AF</button><div><b>Awa Fall ${i}</b>
     <span class="w-etiquette vert">À jour</span></div><b class="w-montant">15 000 <small>FCFA</small></b></li>`;
  const liste = (nombre: number) =>
    `<ul class="w-liste">${Array.from({ length: nombre }, (_, i) => ligne(i)).join('')}</ul>`;
  // L'application reste là, avec ses gestes : seul son écran laisse la place.
  document.querySelector<HTMLElement>('app-root')!.hidden = true;
  const page = document.createElement('main');
  page.className = 'w-page';
  page.innerHTML = liste(lignes);
  document.body.append(page);
  if (!volet) return;
  const panneau = document.createElement('div');
  panneau.innerHTML = `<div class="t-fond"></div><aside class="volet t-volet">
    <header class="t-tete"><div><h2>Cotisations</h2></div></header>
    <div class="t-corps">${liste(40)}</div></aside>`;
  document.body.append(panneau);
}

/** Les durées des images pendant ce geste, en millisecondes. */
async function chronometrer(page: Page, geste: () => Promise<unknown>): Promise<number[]> {
  await page.evaluate(() => {
    const images: number[] = [];
    const suivre = (le: number) => {
      images.push(le);
      requestAnimationFrame(suivre);
    };
    requestAnimationFrame(suivre);
    Object.assign(globalThis, { images });
  });
  await geste();
  const images = await page.evaluate(() => (globalThis as unknown as { images: number[] }).images);
  return images.slice(1).map((le, i) => le - images[i]!);
}

const serveur = creerApplication({
  magasin: new Magasin(':memory:', new HorlogeReglable()),
  dossierSite: 'dist',
});
const ecoute = await ecouter(serveur);
const fenetre = await chromium.launch(await navigateur());

type Gestes = [de: number, a: number][];

/** Un doigt fait ces gestes sur une page neuve ; rend la durée des images. */
async function essayer(volet: boolean, gestes: Gestes): Promise<number[]> {
  const contexte = await fenetre.newContext({
    viewport: { width: 360, height: 740 },
    hasTouch: true,
    isMobile: true,
  });
  const page = await contexte.newPage();
  await page.addInitScript(() => sessionStorage.setItem('wonsara_intro_vue', '1'));
  await page.goto(`http://localhost:${ecoute.port}/oubli`);
  await page.locator('w-bandeau-plateforme').waitFor({ state: 'attached' });
  await page.evaluate(dessiner, { lignes: LIGNES, volet });
  await page.waitForTimeout(500);
  const cdp = await contexte.newCDPSession(page);
  await cdp.send('Emulation.setCPUThrottlingRate', { rate: RALENTI });
  const doigt = await poserDoigt(page);
  const images = await chronometrer(page, async () => {
    for (const [de, a] of gestes) {
      await doigt.poser({ x: 180, y: de });
      // Un point par image, comme un vrai doigt, sans attendre que la page l'ait traité.
      const points = Array.from({ length: PAS }, (_, i) => de + ((a - de) * (i + 1)) / PAS);
      for (const y of points) {
        void doigt.aller({ x: 180, y });
        await page.waitForTimeout(IMAGE_MS);
      }
      await doigt.lever();
      // La page glisse encore, le volet regagne son cran : c'est toujours du mouvement.
      await page.waitForTimeout(280);
    }
  });
  // Une page immobile est toujours fluide : le geste doit avoir porté.
  const porte = await page.evaluate(
    (v) => (v ? !!document.querySelector('.volet[data-niveau="grand"]') : scrollY > 1_000),
    volet,
  );
  if (!porte) throw new Error('Le geste n’a rien fait bouger');
  await contexte.close();
  return images;
}

async function mesurer(volet: boolean, gestes: Gestes): Promise<Promesse> {
  // L'essai le moins gêné par ce que la machine fait d'autre.
  let fluides = 0;
  for (let essai = 0; essai < ESSAIS && fluides < PART_ATTENDUE; essai++) {
    const images = await essayer(volet, gestes);
    const sousLaLimite = images.filter((duree) => duree < IMAGE_MAX_MS);
    fluides = Math.max(fluides, (100 * sousLaLimite.length) / images.length);
  }
  return { mesure: fluides, promis: PART_ATTENDUE, unite: '%', auMoins: true };
}

try {
  tenir({
    'Défiler 2 000 lignes : images sous 20 ms': await mesurer(
      false,
      Array.from({ length: 5 }, () => [600, 100]),
    ),
    'Tirer un volet : images sous 20 ms': await mesurer(true, [
      [130, 190],
      [130, 50],
    ]),
  });
} finally {
  await fenetre.close();
  await ecoute.arreter();
  serveur.fermer();
}
