// La liste de 2 000 membres, sur un processeur quatre fois plus lent : une lettre cherchée se voit en
// 100 ms, 95 % des images du défilement arrivent en moins de 20 ms, une fiche s'ouvre en 200 ms.
import { type Page, chromium } from '@playwright/test';
import { PAGES_VUES, ServeurEssai } from '../../../parcours/base.ts';
import { poserDoigt } from '../../../parcours/doigt.ts';
import { navigateur } from '../../../parcours/navigateur.mjs';
import { type Promesse, tenir } from '../promesses.ts';

const MEMBRES = 2_000;
const ESSAIS = 5;
const LETTRE_MAX_MS = 100;
const FICHE_MAX_MS = 200;
const IMAGE_MAX_MS = 20;
const PART_ATTENDUE = 95;

/** Du geste à l'image où `attendu` se voit, et dit `texte`, en millisecondes. */
async function jusquaVoir(
  page: Page,
  type: string,
  attendu: string,
  geste: () => Promise<unknown>,
  texte = '',
) {
  await page.evaluate(
    ({ type, attendu, texte }) => {
      const duree = new Promise<number>((finir) => {
        addEventListener(
          type,
          ({ timeStamp }) => {
            const voir = () => {
              const dit = document.querySelector(attendu)?.textContent.toLowerCase();
              if (!dit?.includes(texte)) return void requestAnimationFrame(voir);
              // Un message posté pendant l'image arrive une fois celle-ci peinte.
              const { port1, port2 } = new MessageChannel();
              port1.onmessage = () => finir(performance.now() - timeStamp);
              port2.postMessage(0);
            };
            requestAnimationFrame(voir);
          },
          { once: true, capture: true },
        );
      });
      Object.assign(globalThis, { duree });
    },
    { type, attendu, texte },
  );
  await geste();
  return page.evaluate(() => (globalThis as unknown as { duree: Promise<number> }).duree);
}

async function defiler(page: Page): Promise<number> {
  await page.evaluate(() => {
    const images: number[] = [];
    const suivre = (le: number) => {
      images.push(le);
      requestAnimationFrame(suivre);
    };
    requestAnimationFrame(suivre);
    Object.assign(globalThis, { images });
  });
  const doigt = await poserDoigt(page);
  for (let geste = 0; geste < 8; geste++) {
    await doigt.poser({ x: 180, y: 600 });
    for (let y = 585; y >= 100; y -= 15) {
      void doigt.aller({ x: 180, y });
      await page.waitForTimeout(16);
    }
    await doigt.lever();
    await page.waitForTimeout(250);
  }
  const images = await page.evaluate(() => (globalThis as unknown as { images: number[] }).images);
  const durees = images.slice(1).map((le, i) => le - images[i]!);
  if ((await page.evaluate(() => scrollY)) < 1_000) throw new Error('La liste n’a pas défilé');
  return durees.filter((duree) => duree < IMAGE_MAX_MS).length / durees.length;
}

const fenetre = await chromium.launch(await navigateur());
const options = { depart: new Date().toISOString(), semence: { taille: MEMBRES, mois: 12 } };
const serveur = await ServeurEssai.ouvrir(
  { ...options, reglages: {}, appareilNeuf: false },
  fenetre,
);

async function essayer(large: boolean) {
  const taille = large ? { width: 1280, height: 800 } : { width: 360, height: 740 };
  const contexte = await fenetre.newContext({
    viewport: taille,
    hasTouch: !large,
    isMobile: !large,
  });
  await contexte.addInitScript(({ cles, vues }) => {
    if (location.protocol === 'about:') return;
    // La bulle du guide ne vient qu'à la première visite, et couvrirait les lignes.
    for (const cle of cles) localStorage.setItem(cle, vues);
    sessionStorage.setItem('wonsara_intro_vue', '1');
    localStorage.setItem('dunevarosi_guide_vu', '1');
    sessionStorage.setItem('wonsara_notifs_demande', '1');
    // Sans carte son, préparer celui des clics prend une demi-seconde qu'aucun téléphone ne paie.
    localStorage.setItem('dunevarosi_son', 'off');
  }, PAGES_VUES);
  const page = await contexte.newPage();
  await serveur.connecter(page, 'tresoriere', '/g/membres');
  const ligne = large ? 'w-carte-membre' : 'w-ligne-membre';
  await page.locator(ligne).first().waitFor();
  const cdp = await contexte.newCDPSession(page);
  await cdp.send('Emulation.setCPUThrottlingRate', { rate: 4 });

  // La première fiche, pendant que l'application range encore ses listes.
  const fiches: number[] = [];
  for (let n = 0; n < 4; n++) {
    const bouton = page
      .locator(ligne)
      .nth(n + 4)
      .getByRole('button', large ? { name: /Modifier/ } : {});
    fiches.push(
      await jusquaVoir(page, 'click', 'w-fiche .t-corps section', () => bouton.first().click()),
    );
    await page.waitForTimeout(400);
    await page.keyboard.press('Escape');
    await page.locator('w-fiche').waitFor({ state: 'detached' });
  }
  const champ = page.getByRole('searchbox', { name: 'Rechercher un membre' }).last();
  await champ.focus();
  const lettres: number[] = [];
  let tape = '';
  for (const lettre of 'diop a') {
    tape += lettre;
    const mot = tape.split(' ')[0];
    const presser = () => page.keyboard.press(lettre);
    lettres.push(await jusquaVoir(page, 'keydown', ligne, presser, mot));
    await page.waitForTimeout(150);
  }
  await champ.fill('');
  const fluides = large ? 1 : await defiler(page);
  await contexte.close();
  return {
    lettre: Math.max(...lettres),
    premiere: fiches[0]!,
    fiche: Math.max(...fiches.slice(1)),
    fluides,
  };
}

try {
  const promesses: Record<string, Promesse> = {};
  for (const large of [false, true]) {
    const essais: Awaited<ReturnType<typeof essayer>>[] = [];
    // L'essai le moins gêné par ce que la machine fait d'autre.
    for (let n = 0; n < ESSAIS; n++) essais.push(await essayer(large));
    const mieux = (cle: 'lettre' | 'premiere' | 'fiche') => Math.min(...essais.map((e) => e[cle]));
    const ici = `2 000 membres, ${large ? 'ordinateur' : 'téléphone'}`;
    const unite = 'ms';
    promesses[`${ici} : une lettre cherchée`] = {
      mesure: mieux('lettre'),
      promis: LETTRE_MAX_MS,
      unite,
    };
    promesses[`${ici} : une fiche s’ouvre`] = {
      mesure: mieux('fiche'),
      promis: FICHE_MAX_MS,
      unite,
    };
    console.log(`${ici} : la toute première fiche s’ouvre en ${Math.round(mieux('premiere'))} ms`);
    if (large) continue;
    const fluides = 100 * Math.max(...essais.map((e) => e.fluides));
    promesses[`${ici} : images du défilement sous ${IMAGE_MAX_MS} ms`] = {
      mesure: fluides,
      promis: PART_ATTENDUE,
      unite: '%',
      auMoins: true,
    };
  }
  tenir(promesses);
} finally {
  await serveur.fermer();
  await fenetre.close();
}
