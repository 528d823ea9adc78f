// La liste de 2 000 membres : une lettre cherchée, une fiche ouverte, le défilement. Les deux premières
// se mesurent à ce qu'y mettrait une page sans application, sur la même machine et au même moment.
import { type BrowserContext, type Page, chromium } from '@playwright/test';
import { PAGES_VUES, ServeurEssai } from '../../../parcours/base.ts';
import { poserDoigt } from '../../../parcours/doigt.ts';
import { navigateur } from '../../../parcours/navigateur.mjs';
import { RALENTI, aBlanc, type Promesse, tenir } from '../promesses.ts';
import { type Geste, type Pose, chronometrer, figer, ouvrirFigee } from '../sans-application.ts';

const MEMBRES = aBlanc ? 60 : 2_000;
const ESSAIS = aBlanc ? 1 : 6;
const MOT = aBlanc ? 'd' : 'diop a';
const FICHES = aBlanc ? 1 : 4;
const IMAGE_MAX_MS = 20;
const PART_ATTENDUE = 95;

const FICHE = 'w-fiche';
const HAUT_FICHE = `${FICHE} .t-corps section`;

const fenetre = await chromium.launch(await navigateur());
const serveur = await ServeurEssai.ouvrir(
  {
    depart: new Date().toISOString(),
    semence: { taille: MEMBRES, mois: 12 },
    reglages: {},
    appareilNeuf: false,
  },
  fenetre,
);

interface Ecran {
  nom: string;
  large: boolean;
  /** Où sont les lignes. */
  liste: string;
  contexte: BrowserContext;
}

async function ouvrirEcran(large: boolean): Promise<Ecran> {
  const contexte = await fenetre.newContext({
    viewport: large ? { width: 1280, height: 800 } : { width: 360, height: 740 },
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
  return {
    nom: `${MEMBRES} membres, ${large ? 'ordinateur' : 'téléphone'}`,
    large,
    liste: large ? '.tuiles' : '[aria-label="Membres"]',
    contexte,
  };
}

/** La liste entière, et le champ de recherche prêt : personne ne le trouve en moins de temps. */
async function ouvrirListe({ contexte, liste }: Ecran): Promise<Page> {
  const page = await contexte.newPage();
  await serveur.connecter(page, 'tresoriere', '/g/membres');
  await page.locator(`${liste} > *`).first().waitFor();
  await page.waitForTimeout(aBlanc ? 100 : 2_000);
  await champ(page).focus();
  await page.waitForTimeout(200);
  return page;
}

const champ = (page: Page) => page.getByRole('searchbox', { name: 'Rechercher un membre' }).last();

async function fermerFiche(page: Page): Promise<void> {
  await page.keyboard.press('Escape');
  await page.locator(FICHE).waitFor({ state: 'detached' });
}

const ouvrirFiche =
  ({ large, liste }: Ecran, rang: number) =>
  (page: Page) =>
    page
      .locator(`${liste} > *`)
      .nth(rang)
      .getByRole('button', large ? { name: /Modifier/ } : {})
      .first()
      .click();

/** La part des images qui arrivent à temps sous le doigt, sur un processeur lent. */
async function defiler(page: Page): Promise<number> {
  const cdp = await page.context().newCDPSession(page);
  await cdp.send('Emulation.setCPUThrottlingRate', { rate: RALENTI });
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

interface Attendus {
  gestes: Geste[];
  /** Ce que la page sans application pose à chacun ; avant eux, la liste telle qu'elle s'ouvre. */
  poses: Pose[];
}

/** Ce que chaque lettre fait lire à l'écran : rien n'est chronométré. */
async function releverLettres(page: Page, liste: string): Promise<Attendus> {
  const selecteur = `${liste} > *`;
  const releve: Attendus = { gestes: [], poses: [] };
  for (const lettre of ['', ...MOT]) {
    if (lettre) await page.keyboard.press(lettre);
    await page.waitForTimeout(aBlanc ? 300 : 1_500);
    const lignes = await page
      .locator(selecteur)
      .evaluateAll((elements) =>
        elements
          .filter((element) => element.getBoundingClientRect().top < innerHeight)
          .map(({ textContent, outerHTML }) => ({ textContent, outerHTML })),
      );
    const textes = lignes.map(({ textContent }) => textContent);
    const faire = ({ keyboard }: Page) => keyboard.press(lettre);
    if (lettre) releve.gestes.push({ evenement: 'keydown', selecteur, textes, faire });
    releve.poses.push({ dans: liste, balisage: lignes.map(({ outerHTML }) => outerHTML).join('') });
  }
  await champ(page).fill('');
  return releve;
}

/** Ce que montre la première image de chaque fiche : le bas vient ensuite, sans la faire attendre. */
async function releverFiches(page: Page, ecran: Ecran): Promise<Attendus> {
  const releve: Attendus = { gestes: [], poses: [] };
  for (let rang = 4; rang < 4 + FICHES; rang++) {
    const ouverte = page.evaluate(
      ([fiche, haut]) =>
        new Promise<{ texte: string; balisage: string }>((finir) => {
          const voir = () => {
            const texte = document.querySelector(haut!)?.textContent;
            if (!texte) return void requestAnimationFrame(voir);
            finir({ texte, balisage: document.querySelector(fiche!)!.innerHTML });
          };
          voir();
        }),
      [FICHE, HAUT_FICHE],
    );
    const faire = ouvrirFiche(ecran, rang);
    await faire(page);
    const { texte, balisage } = await ouverte;
    releve.gestes.push({ evenement: 'click', selecteur: HAUT_FICHE, textes: [texte], faire });
    releve.poses.push({ dans: FICHE, balisage });
    if (rang < 3 + FICHES) await fermerFiche(page);
  }
  return releve;
}

interface Durees {
  lettres: number[];
  fiches: number[];
}

async function mesurerApplication(ecran: Ecran, lettres: Geste[], fiches: Geste[]) {
  const page = await ouvrirListe(ecran);
  const suite = () => page.waitForTimeout(aBlanc ? 0 : 300);
  const durees: Durees = {
    lettres: await chronometrer(fenetre, page, lettres, suite),
    fiches: [],
  };
  await champ(page).fill('');
  await suite();
  durees.fiches = await chronometrer(fenetre, page, fiches, async () => {
    await suite();
    await fermerFiche(page);
  });
  const fluides = ecran.large || aBlanc ? 1 : await defiler(page);
  await page.close();
  return { ...durees, fluides };
}

async function mesurerPlancher(
  { contexte }: Ecran,
  figee: string,
  lettres: Attendus,
  fiches: Attendus,
): Promise<Durees> {
  const page = await contexte.newPage();
  await ouvrirFigee(page, `${serveur.adresse}/figee`, figee, [...lettres.poses, ...fiches.poses]);
  const suite = () => page.waitForTimeout(aBlanc ? 0 : 100);
  const toucher = fiches.gestes.map(({ faire: _, ...geste }) => ({
    ...geste,
    faire: (page: Page) => page.mouse.click(5, 5),
  }));
  const durees = {
    lettres: await chronometrer(fenetre, page, lettres.gestes, suite),
    fiches: await chronometrer(fenetre, page, toucher, async () => {
      await suite();
      await page.locator(FICHE).evaluate((fiche) => fiche.replaceChildren());
    }),
  };
  await page.close();
  return durees;
}

/** Ces gestes ensemble, et ce qu'on s'en promet, pour 100 de ce que met la page figée. */
const GESTES: Record<string, { lire: (durees: Durees) => number[]; promis: number }> = {
  // Une seule fois par page : tout ce qu'elle fait là, elle le fait pour la première fois.
  'la première lettre cherchée': { lire: ({ lettres }) => lettres.slice(0, 1), promis: 300 },
  'les lettres suivantes': { lire: ({ lettres }) => lettres.slice(1), promis: 200 },
  // Créer les composants et leurs champs coûte autant que les mettre en place.
  'une fiche s’ouvre': { lire: ({ fiches }) => fiches, promis: 350 },
};

/** Chaque geste à son essai le moins gêné par la machine. */
const auMieux = (essais: number[][]) =>
  essais[0]?.map((_, geste) => Math.min(...essais.map((durees) => durees[geste]!))) ?? [];
const somme = (durees: number[]) => durees.reduce((total, duree) => total + duree, 0);
const dire = (durees: number[]) => durees.map((duree) => duree.toFixed(1)).join(', ');

try {
  const promesses: Record<string, Promesse> = {};
  for (const large of [false, true]) {
    const ecran = await ouvrirEcran(large);
    const page = await ouvrirListe(ecran);
    const lettres = await releverLettres(page, ecran.liste);
    const fiches = await releverFiches(page, ecran);
    const figee = await figer(page, [ecran.liste, FICHE]);
    await page.close();

    const essais: (Durees & { fluides: number })[] = [];
    const planchers: Durees[] = [];
    for (let n = 0; n < ESSAIS; n++) {
      essais.push(await mesurerApplication(ecran, lettres.gestes, fiches.gestes));
      planchers.push(await mesurerPlancher(ecran, figee, lettres, fiches));
    }
    await ecran.contexte.close();

    for (const [geste, { lire, promis }] of Object.entries(GESTES)) {
      const [ici, plancher] = [auMieux(essais.map(lire)), auMieux(planchers.map(lire))];
      if (!ici.length) continue;
      console.log(`${ecran.nom}, ${geste} : ${dire(ici)} ms ; page figée, ${dire(plancher)} ms`);
      promesses[`${ecran.nom} : ${geste}`] = {
        mesure: (100 * somme(ici)) / somme(plancher),
        promis,
        unite: '% de la page figée',
      };
    }
    if (large) continue;
    promesses[`${ecran.nom} : images du défilement sous ${IMAGE_MAX_MS} ms`] = {
      mesure: 100 * Math.max(...essais.map(({ fluides }) => fluides)),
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
