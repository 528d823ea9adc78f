// La liste de 2 000 membres, sur un processeur quatre fois plus lent. Une lettre cherchée et une fiche
// ouverte se mesurent à ce que toute page y mettrait, sur la même machine et au même moment : les mêmes
// lignes, la même fiche, avec les mêmes styles, posées telles quelles par une page sans application.
import { type Page, chromium } from '@playwright/test';
import { PAGES_VUES, ServeurEssai } from '../../../parcours/base.ts';
import { poserDoigt } from '../../../parcours/doigt.ts';
import { navigateur } from '../../../parcours/navigateur.mjs';
import { essai, type Promesse, tenir } from '../promesses.ts';

const MEMBRES = essai ? 60 : 2_000;
const ESSAIS = essai ? 1 : 5;
const RALENTI = 4;
/** Pour 100 de ce que mettrait une page sans application. */
const LETTRE_MAX = 150;
const FICHE_MAX = 150;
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

const FICHE = 'w-fiche';
const OUVERTE = `${FICHE} .t-corps section`;

/** Cette page telle qu'elle se voit, sans application : rien que ses styles et ces deux éléments. */
const figer = (page: Page, cibles: string[]): Promise<string> =>
  page.evaluate((cibles) => {
    for (const cible of cibles) document.querySelector(cible)?.setAttribute('data-garde', '');
    const copie = document.documentElement.cloneNode(true) as HTMLElement;
    const gardes = [...copie.querySelectorAll('[data-garde]')];
    for (const element of copie.querySelectorAll('body *')) {
      if (!gardes.some((g) => g.contains(element) || element.contains(g))) element.remove();
    }
    for (const script of copie.querySelectorAll('script')) script.remove();
    return `<!doctype html>${copie.outerHTML}`;
  }, cibles);

interface Durees {
  /** Une par lettre tapée. */
  lettres: number[];
  fiches: number[];
}

const MOT = 'diop a';

/** Ce que toute page mettrait à poser ces lignes, puis cette fiche. */
async function mesurerSansApplication(
  page: Page,
  ligne: string,
  figee: string,
  etats: string[],
): Promise<Durees> {
  const adresse = `${serveur.adresse}/sans-application`;
  await page.route(adresse, (route) => route.fulfill({ contentType: 'text/html', body: figee }));
  await page.goto(adresse);
  await ralentir(page);
  await page.evaluate(
    ({ ligne, etats, fiche }) => {
      const liste = document.querySelector(ligne)!.parentElement!;
      const volet = document.querySelector(fiche)!;
      const [place, texte] = [volet.parentElement!, volet.outerHTML];
      volet.remove();
      addEventListener('keydown', () => (liste.innerHTML = etats.shift()!));
      addEventListener('click', () => place.insertAdjacentHTML('beforeend', texte));
    },
    { ligne, etats, fiche: FICHE },
  );
  const fiches: number[] = [];
  for (let n = 0; n < 3; n++) {
    fiches.push(await jusquaVoir(page, 'click', OUVERTE, () => page.mouse.click(5, 5)));
    await page.waitForTimeout(400);
    await page.evaluate((fiche) => document.querySelector(fiche)!.remove(), FICHE);
  }
  return { fiches, lettres: await taper(page, ligne) };
}

async function ralentir(page: Page): Promise<void> {
  const cdp = await page.context().newCDPSession(page);
  await cdp.send('Emulation.setCPUThrottlingRate', { rate: RALENTI });
}

/** `apres` chaque lettre, une fois ses lignes là. */
async function taper(
  page: Page,
  ligne: string,
  apres = (): Promise<unknown> => Promise.resolve(),
): Promise<number[]> {
  const lettres: number[] = [];
  let tape = '';
  for (const lettre of MOT) {
    tape += lettre;
    const presser = () => page.keyboard.press(lettre);
    lettres.push(await jusquaVoir(page, 'keydown', ligne, presser, tape.split(' ')[0]));
    await page.waitForTimeout(150);
    await apres();
  }
  return lettres;
}

async function essayer(large: boolean) {
  const taille = large ? { width: 1280, height: 800 } : { width: 360, height: 740 };
  const contexte = await fenetre.newContext({
    viewport: taille,
    hasTouch: !large,
    isMobile: !large,
    serviceWorkers: 'block',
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
  await ralentir(page);

  // La première fiche, pendant que l'application range encore ses listes.
  const fiches: number[] = [];
  let figee = '';
  for (let n = 0; n < 4; n++) {
    const bouton = page
      .locator(ligne)
      .nth(n + 4)
      .getByRole('button', large ? { name: /Modifier/ } : {});
    fiches.push(await jusquaVoir(page, 'click', OUVERTE, () => bouton.first().click()));
    await page.waitForTimeout(400);
    figee ||= await figer(page, [`:has(> ${ligne})`, FICHE]);
    await page.keyboard.press('Escape');
    await page.locator(FICHE).waitFor({ state: 'detached' });
  }
  const champ = page.getByRole('searchbox', { name: 'Rechercher un membre' }).last();
  await champ.focus();
  const etats: string[] = [];
  const lettres = await taper(page, ligne, async () => {
    const liste = page.locator(`:has(> ${ligne})`).first();
    etats.push(await liste.evaluate((element) => element.innerHTML));
  });
  await champ.fill('');
  const fluides = large || essai ? 1 : await defiler(page);
  await page.close();
  const nue = await contexte.newPage();
  const plancher = await mesurerSansApplication(nue, ligne, figee, etats);
  await contexte.close();
  return { lettres, premiere: fiches[0]!, fiches: fiches.slice(1), plancher, fluides };
}

type Essai = Awaited<ReturnType<typeof essayer>>;

/** Chaque geste à son essai le moins gêné par la machine ; le plus lent, pour 100 du plancher. */
function comparer(essais: Essai[], quoi: keyof Durees): { pour100: number; dit: string } {
  const mieux = (durees: number[][]) =>
    durees[0]!.map((_, n) => Math.min(...durees.map((d) => d[n]!)));
  const ici = mieux(essais.map((e) => e[quoi]));
  const plancher = mieux(essais.map((e) => e.plancher[quoi]));
  const parts = ici.map((duree, n) => (100 * duree) / plancher[n]!);
  const dire = (durees: number[]) => durees.map(Math.round).join(', ');
  return {
    pour100: Math.max(...parts),
    dit: `${dire(ici)} ms ; sans application ${dire(plancher)} ms`,
  };
}

try {
  const promesses: Record<string, Promesse> = {};
  for (const large of [false, true]) {
    const essais: Essai[] = [];
    for (let n = 0; n < ESSAIS; n++) essais.push(await essayer(large));
    const ici = `${MEMBRES} membres, ${large ? 'ordinateur' : 'téléphone'}`;
    const gestes = [
      ['lettres', 'une lettre cherchée', LETTRE_MAX],
      ['fiches', 'une fiche s’ouvre', FICHE_MAX],
    ] as const;
    for (const [quoi, geste, promis] of gestes) {
      const { pour100, dit } = comparer(essais, quoi);
      console.log(`${ici}, ${quoi} : ${dit}`);
      promesses[`${ici} : ${geste}`] = { mesure: pour100, promis, unite: '% du plancher' };
    }
    const premiere = Math.min(...essais.map((e) => e.premiere));
    console.log(`${ici} : la toute première fiche s’ouvre en ${Math.round(premiere)} ms`);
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
