/**
 * Ce que plusieurs parcours font dans les écrans. Quand un bouton change de place, seule sa fonction
 * change, ici.
 */
import { expect, type Locator, type Page } from '@playwright/test';
import { MDP_ESSAI } from '../serveur/banc.ts';

export const bouton = (ou: Page | Locator, name: string | RegExp): Locator =>
  ou.getByRole('button', { name });

/** « 35 000 FCFA » : 35000. */
export const enNombre = (texte: string): number => Number(texte.replace(/\D/g, ''));

/** Remplit la page de connexion et l'envoie ; le matricule, s'il est donné. */
export async function seConnecter(
  page: Page,
  { code, identifiant }: { code?: string; identifiant: string },
  mdp = MDP_ESSAI,
): Promise<void> {
  if (code) await page.locator('#matricule').fill(code);
  await page.locator('#identifiant').fill(identifiant);
  await page.locator('#mdp').fill(mdp);
  await bouton(page, 'Se connecter').click();
}

/** L'un des deux espaces est ouvert, et rien ne le cache. */
export async function attendreEspace(page: Page): Promise<void> {
  await expect(page).toHaveURL(/\/[gm]\//);
  await expect(page.getByRole('navigation').first()).toBeVisible();
}

/** Le dialogue « Sécurité » : la page dessous a ses propres listes et ses propres boutons. */
export const securite = (page: Page): Locator => page.getByRole('dialog', { name: 'Sécurité' });

/** Le menu de l'espace, par la barre du téléphone. */
export async function ouvrirMenu(page: Page): Promise<void> {
  await attendreEspace(page);
  const barre = page.getByRole('navigation', { name: 'Navigation principale' });
  await barre.getByRole('link', { name: 'Menu' }).click();
  await expect(page).toHaveURL(/\/[gm]\/menu/);
}

export async function ouvrirSecurite(page: Page): Promise<Locator> {
  await ouvrirMenu(page);
  await bouton(page, 'Sécurité').click();
  return prete(securite(page));
}

export async function ouvrirSons(page: Page): Promise<Locator> {
  await attendreEspace(page);
  if (page.url().includes('/m/')) {
    // Un membre les trouve dans son profil, sur tous les écrans.
    await page.getByRole('link', { name: 'Mon profil' }).first().click();
    await expect(page).toHaveURL(/\/m\/profil/);
  } else await ouvrirMenu(page);
  await bouton(page, /^Son( des clics|$)/)
    .last()
    .click();
  return prete(page.getByRole('dialog', { name: 'Son/animation' }));
}

/** L'écran où chacun veille sur son compte : mot de passe, appareils, départ. */
export async function ouvrirCompte(page: Page): Promise<void> {
  await attendreEspace(page);
  if (page.url().includes('/g/')) {
    await ouvrirMenu(page);
    await page.getByRole('link', { name: 'Réglages' }).click();
    // Sous 768 px, le menu des réglages mène d'abord à cette vue.
    await bouton(page, 'Supprimer mon compte').click();
    await expect(page.getByRole('heading', { name: 'Données du groupe' })).toBeVisible();
  } else if (!page.url().endsWith('/m/profil')) await page.goto('/m/profil');
}

/** Son code est arrivé et le focus y est entré : un clic, une touche ou l'heure peuvent suivre. */
async function prete(fenetre: Locator): Promise<Locator> {
  await expect(fenetre.locator(':focus')).toBeAttached();
  return fenetre;
}

/**
 * La demande arrive au serveur, qui la fait ; la page n'en sait rien. Contrairement à
 * `essais.perdreReponse`, le navigateur ne la refait pas de lui-même.
 */
export const perdre = (page: Page, chemin: string, fois = 1) =>
  page.route(
    `**${chemin}`,
    async (route) => {
      await route.fetch();
      await route.abort();
    },
    { times: fois },
  );

/** Le compte que ce navigateur garde : son identifiant, son jeton, et la fiche de l'appareil. */
export function sessionGardee(page: Page): Promise<{ uid?: string; jeton?: string; sid?: string }> {
  return page.evaluate(
    () => JSON.parse(localStorage.getItem('wonsara_session') ?? '{}') as { uid?: string },
  );
}

/** Le bloc du paiement que le membre n'a pas fini. */
export const paiementEnCours = (ou: Page | Locator): Locator =>
  ou.getByRole('region', { name: /^(Paiement en cours|En vérification)$/ });

/** Joint la capture de la page Wave au paiement de ce bloc. */
export async function prouver(bloc: Locator, wave: Page): Promise<void> {
  const image = { name: 'capture.png', mimeType: 'image/png', buffer: await wave.screenshot() };
  await bloc.locator('input[type=file]').setInputFiles(image);
  await bouton(bloc, 'Envoyer la preuve').click();
  await expect(bloc).toContainText('Capture envoyée');
}
