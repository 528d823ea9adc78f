// Les accueils sur un téléphone lent : quand ils montrent leurs vrais chiffres, à la première
// connexion puis au démarrage suivant, et combien de temps une cotisation qui arrive retient la page.
// Échoue au-delà de ce qu'il s'est promis.
/* eslint-disable boundaries/dependencies -- la mesure sert l'application avec le vrai serveur */
import { setTimeout as attendre } from 'node:timers/promises';
import { chromium, type Browser, type Page } from '@playwright/test';
import { navigateur } from '../../../parcours/navigateur.mjs';
import { creerApplication } from '../../../serveur/application.ts';
import { ecouter } from '../../../serveur/ecoute.ts';
import { Magasin } from '../../../serveur/magasin.ts';
import { DEMO, GROUPES, semer } from '../../../serveur/semence/index.ts';
import { RALENTI, aBlanc, tenir } from '../promesses.ts';
import { LigneLente, TelephoneLent } from '../telephone-lent.ts';

const MOIS = aBlanc ? 1 : 24;
const ESSAIS = aBlanc ? 1 : 3;
const [PETIT, GRAND] = aBlanc ? [12, 12] : [200, 2_000];
const MDP = 'baobab 2026';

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
  return { magasin, adresse, port: ecoute.port, fermer, ...comptes };
}

/** Sans l'animation d'ouverture, le guide d'installation, ni ce que l'on demande une fois par visite. */
function preparer(uid: string): void {
  sessionStorage.setItem('wonsara_intro_vue', '1');
  localStorage.setItem('dunevarosi_guide_vu', '1');
  sessionStorage.setItem(`wonsara_code_plus_tard_${uid}`, '1');
  sessionStorage.setItem('wonsara_notifs_demande', '1');
  // Sans carte son, préparer celui des clics prend une demi-seconde qu'aucun téléphone ne paie.
  localStorage.setItem('dunevarosi_son', 'off');
}

const CAISSE = 'w-carte-caisse .w-gros';
/** « À jour », « 2 mois de retard » : rien ne s'y écrit avant les vraies listes. */
const STATUT = 'w-carte-mes-cotisations .w-etiquette';

/** Attend que la caisse soit un nombre, celui-ci s'il est donné, et le rend. */
async function lireCaisse(page: Page, attendu?: number): Promise<number> {
  const caisse = await page.waitForFunction(
    ([selecteur, voulu]) => {
      const chiffres = document.querySelector(selecteur)?.textContent?.replace(/\D/g, '');
      return (!voulu || Number(chiffres) === voulu) && chiffres;
    },
    [CAISSE, attendu] as const,
    { polling: 'raf', timeout: 60_000 },
  );
  return Number(await caisse.jsonValue());
}

/** Attend que cet élément montre ce qu'on attend de lui, peint, et rend son texte. */
const montrer = (selecteur: string, attendu: RegExp) => `new Promise((finir) => {
  const voir = () => {
    const texte = document.querySelector(${JSON.stringify(selecteur)})?.textContent ?? '';
    if (!${String(attendu)}.test(texte)) return void requestAnimationFrame(voir);
    // Un message posté pendant l'image arrive une fois celle-ci peinte.
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => finir(texte.trim());
    port2.postMessage(0);
  };
  voir();
})`;

/** Une première connexion, puis le démarrage suivant, en millisecondes. */
async function ouvertures(
  qui: 'admin' | 'membre',
  chiffre: string,
): Promise<{ connexion: number; demarrage: number }> {
  const { port, fermer, ...comptes } = await servir(PETIT);
  const ligne = new LigneLente(port);
  const adresse = await ligne.ouvrir();
  const telephone = await TelephoneLent.ouvrir();
  telephone.avant = `if (location.protocol !== 'about:') (${String(preparer)})('${DEMO.admin}')`;
  try {
    const { code, identifiant } = comptes[qui];
    const page = await telephone.page();
    await page.aller(`${adresse}/connexion`);
    await page.faire(montrer('w-connexion', /Se connecter/));
    await page.faire(`for (const [id, valeur] of Object.entries(
        ${JSON.stringify({ matricule: code, identifiant, mdp: MDP })})) {
      const champ = document.getElementById(id);
      champ.value = valeur;
      champ.dispatchEvent(new Event('input', { bubbles: true }));
    }`);
    // Personne ne tape cela en moins de temps que la page n'en met à finir de se préparer.
    await ligne.silence();
    const attendu = /\d|À jour|Année réglée/;
    let debut = performance.now();
    await page.faire(
      `[...document.querySelectorAll('w-connexion button')]
        .find((bouton) => bouton.textContent.includes('Se connecter')).click()`,
    );
    const premiere = await page.faire(montrer(chiffre, attendu));
    const connexion = performance.now() - debut;

    // Le temps que l'application se garde elle-même, et ses listes, sur l'appareil.
    await attendre(aBlanc ? 100 : 4_000);
    await ligne.silence();
    await page.fermer();
    const suivante = await telephone.page();
    debut = performance.now();
    await suivante.aller(`${adresse}/`);
    const seconde = await suivante.faire(montrer(chiffre, attendu));
    const demarrage = performance.now() - debut;
    if (premiere !== seconde) {
      throw new Error(`Le chiffre a changé : ${String(premiere)}, puis ${String(seconde)}`);
    }
    return { connexion, demarrage };
  } finally {
    await telephone.fermer();
    ligne.fermer();
    await fermer();
  }
}

/** La plus longue tâche de la page pendant qu'une cotisation y arrive. */
async function arrivees(ouvert: Browser): Promise<number[]> {
  const { adresse, magasin, admin, fermer } = await servir(GRAND);
  const contexte = await ouvert.newContext({
    viewport: { width: 360, height: 740 },
    reducedMotion: 'reduce',
  });
  await contexte.addInitScript(preparer, DEMO.admin);
  const page = await contexte.newPage();
  await page.goto(`${adresse}/connexion`);
  await page.locator('#matricule').fill(admin.code);
  await page.locator('#identifiant').fill(admin.identifiant);
  await page.locator('#mdp').fill(MDP);
  await page.getByRole('button', { name: 'Se connecter' }).click();
  let avant = await lireCaisse(page);
  // « À faire » s'est repliée, et la copie hors ligne est écrite.
  await page.waitForTimeout(aBlanc ? 500 : 8_000);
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
    await lireCaisse(page, avant);
    await page.waitForTimeout(aBlanc ? 100 : 1_500);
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

/** L'essai le plus court, le moins gêné par la machine. */
async function auMieux(qui: 'admin' | 'membre', chiffre: string) {
  const essais: { connexion: number; demarrage: number }[] = [];
  for (let n = 0; n < ESSAIS; n++) essais.push(await ouvertures(qui, chiffre));
  return {
    connexion: Math.min(...essais.map(({ connexion }) => connexion)),
    demarrage: Math.min(...essais.map(({ demarrage }) => demarrage)),
  };
}

const gestion = await auMieux('admin', CAISSE);
const membre = await auMieux('membre', STATUT);
const ouvert = await chromium.launch(await navigateur());
const attentes = await arrivees(ouvert);
await ouvert.close();

const unite = 'ms';
tenir({
  'Tableau de bord de 200 membres, première connexion': {
    mesure: gestion.connexion,
    promis: 4000,
    unite,
  },
  'Tableau de bord de 200 membres, démarrage suivant': {
    mesure: gestion.demarrage,
    promis: 2500,
    unite,
  },
  'Accueil d’un membre, première connexion': { mesure: membre.connexion, promis: 3000, unite },
  'Accueil d’un membre, démarrage suivant': { mesure: membre.demarrage, promis: 2000, unite },
  // Sous 50 ms, le navigateur ne compte pas la tâche : 0.
  'Tableau de bord de 2 000 membres, une cotisation arrive': {
    mesure: Math.min(...attentes),
    promis: 100,
    unite,
  },
});
