/**
 * Une fausse coque native : l'application se croit installée sur un téléphone.
 *
 *   const coque = await poserPont(page, { sans: ['Vibreur'] });       // avant d'ouvrir la page
 *   await coque.annoncer('Application.backButton', { canGoBack: true });
 *   expect(await coque.appels('BarreEtat.couleur')).toEqual([{ color: '#143F2E' }]);
 */
import { expect, type Page } from '@playwright/test';

const OPERATIONS = {
  EcranLancement: ['cacher'],
  BarreEtat: ['couleur', 'style'],
  Application: ['ecouter', 'lienDeLancement', 'quitter'],
  Notifications: ['verifier', 'demander', 'creerCanal', 'inscrire', 'desinscrire', 'ecouter'],
  NotificationsLocales: ['verifier', 'demander', 'programmer', 'enAttente', 'annuler'],
  Vibreur: ['impact'],
  FondBarres: ['poser'],
  PartageCapture: ['etat', 'lire', 'effacer'],
  EtatPush: ['pret'],
};

/** Les notifications sont déjà permises : leur invitation ne couvre pas l'écran de l'essai. */
const PERMISE = { 'Notifications.verifier': { receive: 'granted' } };

interface Options {
  plateforme?: 'android' | 'ios';
  /** Ce que rend une opération, par « Greffon.operation ». */
  reponses?: Record<string, unknown>;
  /** Les greffons que cette coque n'a pas, et les « Greffon.operation » qui échouent. */
  sans?: string[];
  echecs?: string[];
}

interface Pont {
  appels: [operation: string, valeur: unknown][];
  ecouteurs: [evenement: string, action: (valeur: unknown) => void][];
  reponses: Record<string, unknown>;
}

type Fenetre = Record<'pontFactice', Pont> & Record<'pontNatif' | 'URL_SERVEUR', unknown>;

export async function poserPont(page: Page, options: Options = {}): Promise<CoqueFactice> {
  const { plateforme = 'android', reponses = {}, sans = [], echecs = [] } = options;
  await page.addInitScript(installer, {
    operations: Object.entries(OPERATIONS).filter(([greffon]) => !sans.includes(greffon)),
    plateforme,
    reponses: { ...PERMISE, ...reponses },
    echecs,
  });
  return new CoqueFactice(page);
}

export class CoqueFactice {
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
  }

  /** Ce que l'application a donné à cette opération, appel après appel. */
  appels(operation: string): Promise<unknown[]> {
    return this.#page.evaluate((nom) => {
      const { appels } = (globalThis as unknown as Fenetre).pontFactice;
      return appels.filter(([autre]) => autre === nom).map(([, valeur]) => valeur);
    }, operation);
  }

  /** Le téléphone annonce « Greffon.evenement » à l'application, dès qu'elle l'écoute. */
  async annoncer(evenement: string, valeur: unknown = {}): Promise<void> {
    const dire = () =>
      this.#page.evaluate(
        ([nom, donnee]) => {
          const { ecouteurs } = (globalThis as unknown as Fenetre).pontFactice;
          const siens = ecouteurs.filter(([autre]) => autre === nom);
          for (const [, action] of siens) action(donnee);
          return siens.length;
        },
        [evenement, valeur] as const,
      );
    await expect.poll(dire, { message: `${evenement} est écouté` }).toBeGreaterThan(0);
  }

  /** Change ce qu'une opération rend, jusqu'au prochain chargement de la page. */
  async repondre(operation: string, valeur: unknown): Promise<void> {
    await this.#page.evaluate(
      ([nom, reponse]) => {
        (globalThis as unknown as Fenetre).pontFactice.reponses[nom] = reponse;
      },
      [operation, valeur] as const,
    );
  }
}

/** Dans la page, avant ses scripts. */
function installer(options: {
  operations: [greffon: string, operations: string[]][];
  plateforme: string;
  reponses: Record<string, unknown>;
  echecs: string[];
}): void {
  const fenetre = globalThis as unknown as Fenetre;
  const pont: Pont = { appels: [], ecouteurs: [], reponses: { ...options.reponses } };
  const ecouter =
    (greffon: string) =>
    (evenement: string, action: (valeur: unknown) => void): unknown => {
      const ecouteur: Pont['ecouteurs'][number] = [`${greffon}.${evenement}`, action];
      pont.ecouteurs.push(ecouteur);
      return Promise.resolve({
        remove: () => pont.ecouteurs.splice(pont.ecouteurs.indexOf(ecouteur), 1),
      });
    };
  const operation =
    (nom: string) =>
    (valeur: unknown): Promise<unknown> => {
      pont.appels.push([nom, valeur]);
      return options.echecs.includes(nom)
        ? Promise.reject(new Error(`${nom} a échoué`))
        : Promise.resolve(pont.reponses[nom]);
    };
  const greffons = options.operations.map(([greffon, noms]) => [
    greffon,
    Object.fromEntries(
      noms.map((nom) => [
        nom,
        nom === 'ecouter' ? ecouter(greffon) : operation(`${greffon}.${nom}`),
      ]),
    ),
  ]);
  fenetre.pontFactice = pont;
  fenetre.pontNatif = {
    natif: () => true,
    plateforme: () => options.plateforme,
    greffons: Object.fromEntries(greffons) as unknown,
  };
  // La coque sert ici les pages du serveur d'essai : les appels y reviennent.
  fenetre.URL_SERVEUR = location.origin;
}
