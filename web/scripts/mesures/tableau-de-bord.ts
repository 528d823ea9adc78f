// Les accueils sur un téléphone lent : quand ils montrent leurs vrais chiffres, à la première
// connexion puis au démarrage suivant, et combien de temps une cotisation qui arrive retient la page.
// Échoue au-delà de ce qu'il s'est promis.
/* eslint-disable boundaries/dependencies -- la mesure sert l'application avec le vrai serveur */
import { chromium, type Browser, type Page } from '@playwright/test';
import { formatNombre } from '../../../commun/src/lib/regles/argent/montants.ts';
import { navigateur } from '../../../parcours/navigateur.mjs';
import { creerApplication } from '../../../serveur/application.ts';
import { ecouter } from '../../../serveur/ecoute.ts';
import { Magasin } from '../../../serveur/magasin.ts';
import { DEMO, GROUPES, semer } from '../../../serveur/semence/index.ts';

const RALENTI = 4;
const DEBIT = (1.6 * 1024 * 1024) / 8;
const ALLER_RETOUR_MS = 150;
const MOIS = 24;
const ESSAIS = 3;
const MDP = 'baobab 2026';
const PROMIS = {
  ...{ connexion: 4000, demarrage: 2500, arrivee: 100 },
  ...{ connexionMembre: 3000, demarrageMembre: 2000 },
};

const horloge = { maintenant: () => Date.now() };

async function servir(taille: number) {
  const magasin = new Magasin(':memory:', horloge);
  const serveur = creerApplication({ magasin, horloge, dossierSite: 'dist' });
  const comptes = await semer({ ...serveur, mdp: MDP, taille, mois: MOIS });
  const ecoute = await ecouter(serveur);
  const fermer = async () => {
    await ecoute.arreter();
    serveur.fermer();
  };
  const adresse = `http://localhost:${ecoute.port}`;
  return { magasin, adresse, fermer, ...comptes };
}

/** Un téléphone neuf ; les nombres s'écrivent d'un coup, sans compter jusqu'à leur valeur. */
async function telephone(ouvert: Browser) {
  const contexte = await ouvert.newContext({
    viewport: { width: 360, height: 740 },
    reducedMotion: 'reduce',
  });
  await contexte.addInitScript((uid) => {
    sessionStorage.setItem('wonsara_intro_vue', '1');
    localStorage.setItem('dunevarosi_guide_vu', '1');
    sessionStorage.setItem(`wonsara_code_plus_tard_${uid}`, '1');
  }, DEMO.admin);
  return contexte;
}

async function ralentir(page: Page): Promise<void> {
  const cdp = await page.context().newCDPSession(page);
  await cdp.send('Network.enable');
  await cdp.send('Network.emulateNetworkConditions', {
    offline: false,
    latency: ALLER_RETOUR_MS,
    downloadThroughput: DEBIT,
    uploadThroughput: DEBIT,
  });
  await cdp.send('Emulation.setCPUThrottlingRate', { rate: RALENTI });
}

const CAISSE = 'w-carte-caisse .w-gros';
const MOIS_PAYES = 'w-carte-mes-cotisations .w-gros';

/** Attend que ce chiffre soit un nombre, et rend ce qu'il montre. */
async function lire(page: Page, chiffre: string): Promise<string> {
  const chiffres = await page.waitForFunction(
    (selecteur) => /\d[\d\s]*/.exec(document.querySelector(selecteur)?.textContent ?? '')?.[0],
    chiffre,
    { polling: 'raf', timeout: 60_000 },
  );
  return (await chiffres.jsonValue())!.trim();
}

async function ouvertures(
  ouvert: Browser,
  qui: 'admin' | 'membre',
  chiffre: string,
): Promise<{ connexion: number; demarrage: number }> {
  const { adresse, fermer, ...comptes } = await servir(200);
  const contexte = await telephone(ouvert);
  const page = await contexte.newPage();
  await ralentir(page);
  await page.goto(`${adresse}/connexion`);
  await page.locator('#matricule').fill(comptes[qui].code);
  await page.locator('#identifiant').fill(comptes[qui].identifiant);
  await page.locator('#mdp').fill(MDP);
  await page.waitForLoadState('networkidle');
  let debut = performance.now();
  await page.getByRole('button', { name: 'Se connecter' }).click();
  const premiere = await lire(page, chiffre);
  const connexion = performance.now() - debut;

  // Le temps que l'application se garde elle-même, et ses listes, sur l'appareil.
  await page.waitForLoadState('networkidle');
  await page.waitForTimeout(3000);
  await page.close();
  const suivante = await contexte.newPage();
  await ralentir(suivante);
  debut = performance.now();
  await suivante.goto(`${adresse}/`, { waitUntil: 'commit' });
  const seconde = await lire(suivante, chiffre);
  const demarrage = performance.now() - debut;
  if (premiere !== seconde) throw new Error(`Le chiffre a changé : ${premiere}, puis ${seconde}`);
  await contexte.close();
  await fermer();
  return { connexion, demarrage };
}

/** La plus longue tâche de la page pendant qu'une cotisation y arrive. */
async function arrivees(ouvert: Browser): Promise<number[]> {
  const { adresse, magasin, admin, fermer } = await servir(2000);
  const contexte = await telephone(ouvert);
  const page = await contexte.newPage();
  await page.goto(`${adresse}/connexion`);
  await page.locator('#matricule').fill(admin.code);
  await page.locator('#identifiant').fill(admin.identifiant);
  await page.locator('#mdp').fill(MDP);
  await page.getByRole('button', { name: 'Se connecter' }).click();
  let avant = Number((await lire(page, CAISSE)).replace(/\s/g, ''));
  // « À faire » s'est repliée, et la copie hors ligne est écrite.
  await page.waitForTimeout(8000);
  const cdp = await contexte.newCDPSession(page);
  await cdp.send('Emulation.setCPUThrottlingRate', { rate: RALENTI });
  await page.evaluate(() => {
    const durees: number[] = [];
    Object.assign(window, { durees });
    new PerformanceObserver((vues) =>
      durees.push(...vues.getEntries().map(({ duration }) => duration)),
    ).observe({ type: 'longtask' });
  });
  const mesures: number[] = [];
  for (let n = 1; n <= ESSAIS; n++) {
    const date = new Date().toISOString().slice(0, 10);
    const data = { groupeId: GROUPES.dahira.id, membreId: DEMO.membre, mois: 'Mars', date };
    magasin.ecrire([
      { collection: 'cotisations', id: `mesure${n}`, type: 'set', data: { ...data, montant: 500 } },
    ]);
    avant += 500;
    await page.waitForFunction(
      ([selecteur, voulu]) => document.querySelector(selecteur!)?.textContent?.includes(voulu!),
      [CAISSE, formatNombre(avant)],
    );
    await page.waitForTimeout(1500);
    mesures.push(
      await page.evaluate(() => {
        const { durees } = window as unknown as { durees: number[] };
        return Math.max(0, ...durees.splice(0));
      }),
    );
  }
  await contexte.close();
  await fermer();
  return mesures;
}

const ouvert = await chromium.launch(await navigateur());

/** L'essai le plus court, le moins gêné par la machine. */
async function auMieux(qui: 'admin' | 'membre', chiffre: string) {
  const essais: { connexion: number; demarrage: number }[] = [];
  for (let n = 0; n < ESSAIS; n++) essais.push(await ouvertures(ouvert, qui, chiffre));
  return {
    connexion: Math.min(...essais.map(({ connexion }) => connexion)),
    demarrage: Math.min(...essais.map(({ demarrage }) => demarrage)),
  };
}
const gestion = await auMieux('admin', CAISSE);
const membre = await auMieux('membre', MOIS_PAYES);
const attentes = await arrivees(ouvert);
await ouvert.close();

const mesures = {
  ...gestion,
  ...{ connexionMembre: membre.connexion, demarrageMembre: membre.demarrage },
  arrivee: Math.min(...attentes),
};
const ms = (valeur: number) => `${Math.round(valeur)} ms`;
console.table({
  '200 membres, à la première connexion': {
    mesure: ms(mesures.connexion),
    promis: ms(PROMIS.connexion),
  },
  '200 membres, au démarrage suivant': {
    mesure: ms(mesures.demarrage),
    promis: ms(PROMIS.demarrage),
  },
  'un membre, à la première connexion': {
    mesure: ms(mesures.connexionMembre),
    promis: ms(PROMIS.connexionMembre),
  },
  'un membre, au démarrage suivant': {
    mesure: ms(mesures.demarrageMembre),
    promis: ms(PROMIS.demarrageMembre),
  },
  // Sous 50 ms, le navigateur ne compte pas la tâche.
  '2 000 membres, une cotisation arrive': {
    mesure: mesures.arrivee ? ms(mesures.arrivee) : 'moins de 50 ms',
    promis: ms(PROMIS.arrivee),
  },
});
if (Object.entries(mesures).some(([quoi, valeur]) => valeur > PROMIS[quoi as keyof typeof PROMIS]))
  process.exitCode = 1;
