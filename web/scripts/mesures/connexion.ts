// La page de connexion sur un téléphone lent : quand ses champs répondent, et ce qu'elle télécharge
// avant. Première visite, rien en réserve. Échoue au-delà de ce que la page s'est promis.
/* eslint-disable boundaries/dependencies -- la mesure sert l'application avec le vrai serveur */
import { chromium, type Browser } from '@playwright/test';
import { navigateur } from '../../../parcours/navigateur.mjs';
import { creerApplication } from '../../../serveur/application.ts';
import { ecouter } from '../../../serveur/ecoute.ts';
import { HorlogeReglable } from '../../../serveur/horloge.ts';
import { Magasin } from '../../../serveur/magasin.ts';
import { RALENTI, aBlanc, tenir } from '../promesses.ts';

const ESSAIS = aBlanc ? 1 : 5;
const DEBIT = (1.6 * 1024 * 1024) / 8;
const ALLER_RETOUR_MS = 150;
const REPONSE_MAX_MS = 2000;
const POIDS_MAX_KO = 140;

interface Mesure {
  ms: number;
  ko: number;
}

async function mesurer(navigateurOuvert: Browser, adresse: string): Promise<Mesure> {
  const contexte = await navigateurOuvert.newContext({ viewport: { width: 360, height: 740 } });
  const page = await contexte.newPage();
  const cdp = await contexte.newCDPSession(page);
  await cdp.send('Network.enable');
  await cdp.send('Network.emulateNetworkConditions', {
    offline: false,
    latency: ALLER_RETOUR_MS,
    downloadThroughput: DEBIT,
    uploadThroughput: DEBIT,
  });
  await cdp.send('Emulation.setCPUThrottlingRate', { rate: RALENTI });

  // Le champ répond quand ce qu'on y tape est mis en forme.
  await page.addInitScript(() => {
    const essayer = () => {
      const champ = document.querySelector<HTMLInputElement>('#matricule');
      if (champ) {
        champ.value = 'dah';
        champ.dispatchEvent(new Event('input', { bubbles: true }));
      }
      if (champ?.value !== 'DAH-') return void requestAnimationFrame(essayer);
      const recus = [
        ...performance.getEntriesByType('navigation'),
        ...performance.getEntriesByType('resource'),
      ] as PerformanceResourceTiming[];
      const octets = recus
        .filter(({ name }) => !name.endsWith('.woff2'))
        .reduce((somme, { encodedBodySize }) => somme + encodedBodySize, 0);
      Object.assign(window, { mesure: { ms: performance.now(), ko: octets / 1024 } });
    };
    requestAnimationFrame(essayer);
  });
  await page.goto(`${adresse}/connexion`, { waitUntil: 'commit' });
  const reponse = await page.waitForFunction(() => (window as { mesure?: Mesure }).mesure);
  const mesure = (await reponse.jsonValue())!;
  await contexte.close();
  return mesure;
}

const horloge = new HorlogeReglable('2026-03-10T10:00:00Z');
const magasin = new Magasin(':memory:', horloge);
const serveur = creerApplication({ magasin, horloge, dossierSite: 'dist' });
const ecoute = await ecouter(serveur);
const ouvert = await chromium.launch(await navigateur());

const mesures: Mesure[] = [];
for (let essai = 0; essai < ESSAIS; essai++) {
  mesures.push(await mesurer(ouvert, `http://localhost:${ecoute.port}`));
}
await ouvert.close();
await ecoute.arreter();
serveur.fermer();

// L'essai le plus court, le moins gêné par la machine ; le plus lourd, qui a tout téléchargé.
const ms = Math.min(...mesures.map((m) => m.ms));
const ko = Math.max(...mesures.map((m) => m.ko));
tenir({
  'Connexion : les champs répondent': { mesure: ms, promis: REPONSE_MAX_MS, unite: 'ms' },
  'Connexion : téléchargé avant, sans les polices': {
    mesure: ko,
    promis: POIDS_MAX_KO,
    unite: 'Ko',
  },
});
