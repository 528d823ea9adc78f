/**
 * Le socle des parcours : chaque essai a son serveur, sa base en mémoire, son port et son horloge.
 *
 *   import { expect, test } from './base.ts';
 *
 *   test('le mois enregistré par la trésorière arrive chez le membre', async ({ page, serveur }) => {
 *     await serveur.connecter(page, 'membre');                // session posée, application ouverte
 *     const autre = await serveur.nouvellePage('tresoriere'); // une autre personne, son navigateur
 *     await serveur.avancer(20 * 60_000);                     // toutes les horloges, sans attendre
 *     await serveur.avancerJusqua(page.getByText('Payé'));    // malgré les attentes entre deux essais
 *     serveur.essais.perdreReponse('/api/bd/ecrire');         // les pannes : serveur/essais.ts
 *     serveur.boite.dernier()?.code;                          // ce qui serait parti par WhatsApp
 *   });
 *
 * Les comptes et les groupes sont ceux de `DEMO` et `GROUPES` (serveur/semence). Pour passer par la
 * page de connexion : `seConnecter(page, serveur.acces.membre)`. Pour changer la taille du dahira ou
 * la date : `test.use({ semence: { taille: 2000, mois: 12 }, depart: '…' })`. Ce que plusieurs
 * parcours font dans les écrans, comme ouvrir la sécurité, est dans `ecrans.ts`.
 *
 * Une action attend ce que celle d'avant promettait, un texte, une réponse ou le focus ; jamais un
 * délai. L'horloge des pages n'avance qu'une fois arrivé ce qu'elle doit trouver.
 *
 * Les pages s'ouvrent sans mouvement ni préchargement : l'essai attend moins, et le processeur aussi.
 * Qui montre un mouvement le rend : `test.use({ contextOptions: {} })` ; un appareil neuf a tout.
 *
 * Un titre qui finit par `@strict` passe par un serveur qui ne sait que ce que l'application attend de
 * tous (`strict/contrat.ts`) : ce que celui-ci a de plus n'arrive pas. `STRICT=1` y fait tout passer.
 *
 * L'application servie est celle de `dist` : `npm run build` d'abord, puis `npm run parcours`.
 */
import { existsSync } from 'node:fs';
import {
  expect,
  test as socle,
  type Browser,
  type BrowserContext,
  type Locator,
  type Page,
} from '@playwright/test';
import { enFiches, type Champs, type DocAvecId } from '../commun/regles/documents.ts';
import {
  creerApplication,
  type Options as OptionsServeur,
  type Serveur,
} from '../serveur/application.ts';
import { MDP_ESSAI } from '../serveur/banc.ts';
import type { BoiteEnvois } from '../serveur/boite.ts';
import { hacherSansProteger } from '../serveur/comptes.ts';
import { ecouter, type Ecoute } from '../serveur/ecoute.ts';
import type { Essais } from '../serveur/essais.ts';
import { HorlogeReglable } from '../serveur/horloge.ts';
import { Magasin } from '../serveur/magasin.ts';
import { DEMO, GROUPES, semer, type CompteDemo, type NomDemo } from '../serveur/semence/index.ts';
import { AIDES } from '../web/app/guide/pages-tuvo.ts';
import { strictement } from './strict/serveur-strict.ts';

export { expect } from '@playwright/test';
export * from './ecrans.ts';
export { DEMO, GROUPES, MDP_ESSAI };

const SITE = 'dist';
/** Ces comptes connaissent déjà toutes les pages : le guide ne s'y présente plus. */
export const PAGES_VUES = {
  cles: Object.values(DEMO).map((uid) => `wonsara_tuvo_vues_${uid}`),
  vues: JSON.stringify(Object.fromEntries(AIDES.map((id) => [id, true]))),
};

interface Options {
  /** Date du serveur et des pages au début de l'essai. */
  depart: string;
  semence: { taille?: number; mois?: number };
  /** Un appareil qui n'a jamais ouvert l'application : l'animation et le guide d'installation. */
  appareilNeuf: boolean;
  /** Réglages du serveur, comme la vérification anti-robot. */
  reglages: Partial<OptionsServeur>;
}

export class ServeurEssai {
  readonly horloge: HorlogeReglable;
  readonly magasin: Magasin;
  readonly acces: Record<NomDemo, CompteDemo>;
  readonly #serveur: Serveur;
  readonly #browser: Browser;
  readonly #contextes: BrowserContext[] = [];
  /** Ceux que `nouvellePage` a ouverts : à elle de les fermer. */
  readonly #autres: BrowserContext[] = [];
  readonly #appareilNeuf: boolean;
  readonly #strict: boolean;
  /** Ce que l'application a demandé au serveur strict, et qu'un autre ne connaîtrait pas. */
  readonly inconnues: string[] = [];
  #ecoute: Ecoute | null = null;
  #port = 0;

  private constructor(
    serveur: Serveur,
    horloge: HorlogeReglable,
    acces: Record<NomDemo, CompteDemo>,
    browser: Browser,
    appareilNeuf: boolean,
    strict: boolean,
  ) {
    this.#serveur = serveur;
    this.#appareilNeuf = appareilNeuf;
    this.#strict = strict;
    this.#browser = browser;
    this.horloge = horloge;
    this.magasin = serveur.magasin;
    this.acces = acces;
  }

  static async ouvrir(
    { depart, semence, reglages, appareilNeuf }: Options,
    browser: Browser,
    strict = false,
  ): Promise<ServeurEssai> {
    if (!existsSync(SITE)) throw new Error('Pas d’application construite : « npm run build »');
    hacherSansProteger();
    const horloge = new HorlogeReglable(depart);
    const magasin = new Magasin(':memory:', horloge);
    const options = { magasin, horloge, dossierSite: SITE, essais: true };
    const serveur = creerApplication({ ...options, ...reglages });
    const acces = await semer({ ...serveur, mdp: MDP_ESSAI, ...semence });
    const essai = new ServeurEssai(serveur, horloge, acces, browser, appareilNeuf, strict);
    await essai.rallumer();
    return essai;
  }

  get adresse(): string {
    return `http://localhost:${this.#port}`;
  }

  get essais(): Essais {
    return this.#serveur.essais;
  }

  get boite(): BoiteEnvois {
    return this.#serveur.boite;
  }

  /** Lots d'erreurs que l'application a signalés. */
  get erreurs(): Champs[] {
    return this.#serveur.erreurs;
  }

  /** Le serveur ne répond plus du tout ; ses données restent. */
  async eteindre(): Promise<void> {
    await this.#ecoute?.arreter();
    this.#ecoute = null;
  }

  async rallumer(): Promise<void> {
    const devant = this.#strict
      ? strictement(this.#serveur, (demande) => this.inconnues.push(demande))
      : this.#serveur;
    this.#ecoute ??= await ecouter(devant, this.#port);
    this.#port = this.#ecoute.port;
  }

  async fermer(): Promise<void> {
    await Promise.all(this.#autres.map(oublierRoutes));
    await Promise.all(this.#autres.map((contexte) => contexte.close()));
    await this.eteindre();
    this.#serveur.fermer();
  }

  /** Met l'horloge de ces pages à l'heure du serveur ; elle tourne, et `avancer` la pousse. */
  async suivre(contexte: BrowserContext): Promise<void> {
    await contexte.clock.install({ time: this.horloge.maintenant() });
    // L'animation d'ouverture, le guide d'installation, la bulle de Tuvo et la demande d'activer les
    // notifications, que rien ne propose sans `PushManager`, couvriraient l'écran de l'essai.
    if (!this.#appareilNeuf) {
      await contexte.addInitScript(({ cles, vues }) => {
        if (location.protocol === 'about:') return;
        for (const cle of cles) if (!localStorage.getItem(cle)) localStorage.setItem(cle, vues);
        sessionStorage.setItem('wonsara_intro_vue', '1');
        localStorage.setItem('dunevarosi_guide_vu', '1');
        sessionStorage.setItem('wonsara_notifs_demande', '1');
        delete (globalThis as { PushManager?: unknown }).PushManager;
        // Ménager ses données : les pages où l'essai n'ira pas ne se chargent pas d'avance.
        Object.defineProperty(navigator, 'connection', { value: { saveData: true } });
      }, PAGES_VUES);
    }
    this.#contextes.push(contexte);
  }

  /** Ouvre l'application avec la session de ce compte, sans passer par la page de connexion. */
  async connecter(page: Page, qui: NomDemo, chemin = '/'): Promise<void> {
    const session = await this.#serveur.comptes.ouvrir(DEMO[qui]);
    // Avant les scripts de la page, et pour cette ouverture seulement : une recharge garde la sienne.
    const pose = await page.addInitScript((s) => {
      if (location.protocol === 'about:') return;
      localStorage.setItem('wonsara_session', JSON.stringify(s));
      // Un responsable sans code a remis ce choix à plus tard : il couvrirait l'écran de l'essai.
      sessionStorage.setItem(`wonsara_code_plus_tard_${s.uid}`, '1');
    }, session);
    await page.goto(this.adresse + chemin);
    await pose.dispose();
  }

  /** Une autre personne, dans son propre navigateur. */
  async nouvellePage(qui?: NomDemo, chemin = '/'): Promise<Page> {
    const contexte = await this.#browser.newContext({ baseURL: this.adresse });
    this.#autres.push(contexte);
    await this.suivre(contexte);
    const page = await contexte.newPage();
    if (qui) await this.connecter(page, qui, chemin);
    return page;
  }

  /**
   * Fait passer le temps pour le serveur et pour toutes les pages. Un navigateur sans page change
   * seulement d'heure : une page qui s'ouvrirait plus de 24 jours après son départ n'aurait plus aucun
   * minuteur, leur attente ne tenant plus sur 32 bits.
   */
  async avancer(ms: number): Promise<void> {
    this.horloge.avancer(ms);
    const le = this.horloge.maintenant();
    await Promise.all(
      this.#contextes.map((contexte) =>
        contexte.pages().length ? contexte.clock.fastForward(ms) : contexte.clock.setSystemTime(le),
      ),
    );
  }

  /**
   * L'application attend entre ses essais : l'heure avance jusqu'à ce que ceci se voie. À petits pas :
   * un grand ferait passer aussi l'avis attendu, qui ne dure que deux ou trois secondes.
   */
  async avancerJusqua(attendu: Locator): Promise<void> {
    await expect(async () => {
      await this.avancer(500);
      await expect(attendu).toBeVisible({ timeout: 300 });
    }).toPass({ intervals: [0] });
  }

  /**
   * Oublie les pannes armées. Après deux échecs, une page se dit hors ligne et n'interroge le serveur
   * que toutes les vingt secondes : elles passent, elle le sait. Une page en ligne garde son heure : un
   * si grand pas couperait la demande en route, et ce serait le second échec.
   */
  async retablir(): Promise<void> {
    this.essais.retablir();
    for (const page of this.#contextes.flatMap((contexte) => contexte.pages())) {
      const horsLigne = page.locator('w-bandeau-plateforme .hors');
      await expect(async () => {
        if (await horsLigne.count()) await this.avancer(20_000);
        await expect(horsLigne).toHaveCount(0, { timeout: 3_000 });
      }).toPass();
    }
  }

  /** Toutes les fiches d'un groupe, telles qu'elles sont gardées. */
  lire<T>(collection: string, groupeId: string = GROUPES.dahira.id): DocAvecId<T>[] {
    return enFiches(this.magasin.chercher({ collection, filtres: [['groupeId', '==', groupeId]] }));
  }

  /** Écrit comme l'aurait fait un autre appareil, sans contrôle de droits. */
  ecrire(collection: string, id: string, data: Champs): void {
    this.magasin.ecrire([{ collection, id, type: 'set', merge: true, data }]);
  }
}

/** L'essai est fini : une demande qu'une de ses routes tient encore ne le fait plus échouer. */
async function oublierRoutes(contexte: BrowserContext): Promise<void> {
  for (const lieu of [contexte, ...contexte.pages()]) {
    // Une page qui se ferme à cet instant n'en a plus.
    await lieu.unrouteAll({ behavior: 'ignoreErrors' }).catch(() => undefined);
  }
}

export const test = socle.extend<Options & { serveur: ServeurEssai }>({
  depart: ['2026-03-10T10:00:00Z', { option: true }],
  semence: [{ taille: 12, mois: 4 }, { option: true }],
  reglages: [{}, { option: true }],
  appareilNeuf: [false, { option: true }],
  contextOptions: async ({ appareilNeuf }, use) =>
    use(appareilNeuf ? {} : { reducedMotion: 'reduce' }),
  serveur: async ({ browser, depart, semence, reglages, appareilNeuf }, use, { tags }) => {
    const options = { depart, semence, reglages, appareilNeuf };
    const strict = tags.includes('@strict') || !!process.env['STRICT'];
    const serveur = await ServeurEssai.ouvrir(options, browser, strict);
    await use(serveur);
    await serveur.fermer();
    socle.expect(serveur.inconnues).toEqual([]);
  },
  baseURL: async ({ serveur }, use) => use(serveur.adresse),
  context: async ({ context, serveur }, use) => {
    await serveur.suivre(context);
    await use(context);
    await oublierRoutes(context);
  },
});
