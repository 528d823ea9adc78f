/*
 * Checks how panels and dialogs take focus, hold the page, stack and close, by keyboard, mouse,
 * finger and the back gesture. Tests of the panel start with `ouvrir`, which returns once the
 * entry animation has ended, so positions read afterwards are stable. `retenir` then puts the
 * panel in the state where it must refuse to close, and unticking the same box releases it.
 * Refusals are checked after a fixed pause, closings by waiting for the element to be gone. The
 * last group runs with touch and mobile emulation, and drags with `glisser`.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './base-galerie.ts';
import { glisser } from './doigt.ts';

/**
 * The name is matched by its beginning, which keeps this panel apart from the receipt dialog
 * opened over it.
 */
const volet = (page: Page) => page.getByRole('dialog', { name: /^Cheikh/ });
const bouton = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/** Le volet dit lui-même, sous son titre, qu'il a appris qu'un envoi est en cours. */
async function retenir(page: Page): Promise<void> {
  await page.getByLabel('Envoi en cours').check();
  // Without this wait, a closing gesture could arrive before the panel knows it must stay, and the
  // result would depend on timing.
  await expect(volet(page).getByRole('paragraph').first()).toHaveText('Envoi en cours');
}

/**
 * The address must show the opening button, as the click follows the load. An animation cancelled
 * midway rejects its `finished` promise, and the test stops here.
 */
async function ouvrir(page: Page, adresse = '/'): Promise<void> {
  await page.goto(adresse);
  await bouton(page, 'Ouvrir un volet').click();
  // Le mouvement d'entrée fini, ses mesures ne changent plus.
  await volet(page).evaluate((e) => Promise.all(e.getAnimations().map((a) => a.finished)));
}

test('le volet garde le focus, retient la page et rend la main d’où l’on vient', async ({
  page,
}) => {
  await ouvrir(page);
  await expect(page.locator('html')).toHaveClass(/w-bloque/);
  await expect(bouton(page, 'Membres')).toBeFocused();
  // Going back from the first button must land on the last one, and forward again on the first:
  // focus loops inside the panel.
  await page.keyboard.press('Shift+Tab');
  await expect(bouton(page, 'Cotiser 15 000 FCFA').last()).toBeFocused();
  await page.keyboard.press('Tab');
  await expect(bouton(page, 'Membres')).toBeFocused();

  await retenir(page);
  await page.keyboard.press('Escape');
  await page.mouse.click(180, 20);
  // `toBeVisible` would pass at once on a panel that is already closing; the pause lets a wrong
  // closing finish first.
  await page.waitForTimeout(300);
  await expect(volet(page), 'un envoi le retient').toBeVisible();
  await page.getByLabel('Envoi en cours').uncheck();
  // Sur une machine chargée, la page n'a pas encore appris que l'envoi est fini.
  await expect(async () => {
    // Each round clicks again, then gives the panel one second to go, so a click that came too
    // early is repeated rather than lost.
    await page.mouse.click(180, 20);
    await expect(volet(page)).toHaveCount(0, { timeout: 1_000 });
  }).toPass();
  await expect(bouton(page, 'Ouvrir un volet')).toBeFocused();
  await expect(page.locator('html')).not.toHaveClass(/w-bloque/);
});

test('sur une page défilée, l’en-tête et la colonne restent en place sous un volet', async ({
  page,
}) => {
  await page.setViewportSize({ width: 1280, height: 740 });
  await page.goto('/ecran');
  await page.mouse.move(700, 400);
  await page.mouse.wheel(0, 900);
  // `wheel` returns without waiting for the scroll, so the test waits until the page has really
  // moved.
  await page.waitForFunction(() => scrollY > 600);
  await bouton(page, 'Awa Ndiaye').last().click();
  await expect(page.getByRole('dialog')).toBeInViewport();
  await expect(page.getByRole('heading', { name: 'Membres', level: 1 })).toBeInViewport();
  await expect(page.getByRole('navigation', { name: 'Navigation' })).toBeInViewport();
});

test('Échap et le retour ne touchent que la couche du dessus', async ({ page }) => {
  // `dispatchEvent` gives false once a listener has called `preventDefault`. Negated, true means
  // that a layer took the back gesture, and false that nothing was left to close.
  const retour = () =>
    page.evaluate(() => !dispatchEvent(new Event('wonsara:retour', { cancelable: true })));
  await ouvrir(page);
  await bouton(page, 'Cotiser 15 000 FCFA').last().click();
  const question = page.getByRole('alertdialog', { name: 'Supprimer cette entrée ?' }).last();
  await expect(question).toBeInViewport();
  await page.keyboard.press('Escape');
  // Two layers were open; one modal left means that Escape closed the question and spared the
  // panel.
  await expect(page.locator('[aria-modal="true"]')).toHaveCount(1);

  await bouton(page, 'Volet par-dessus').click();
  await expect(page.getByRole('dialog', { name: 'Reçu n° 214' })).toBeInViewport();
  expect(await retour()).toBe(true);
  await expect(page.locator('[aria-modal="true"]')).toHaveCount(1);

  await bouton(page, 'Suivante').click();
  await expect(volet(page)).toContainText('Étape 2');
  await retour();
  await expect(volet(page), 'une étape en arrière').toContainText('Étape 1');
  await retour();
  await expect(volet(page)).toHaveCount(0);
  expect(await retour(), 'plus rien à fermer').toBe(false);
});

test('une action sans retour part du bouton qui annule, et dit son échec', async ({ page }) => {
  await page.goto('/');
  await bouton(page, 'Confirmer une action').click();
  const question = page.getByRole('alertdialog', { name: 'Désactiver ce membre ?' });
  await expect(question.getByRole('button', { name: 'Annuler' })).toBeFocused();
  const desactiver = question.getByRole('button', { name: 'Désactiver' });
  await desactiver.click();
  await expect(question.getByRole('alert')).toHaveText(/vous n'avez pas les droits/);
  await expect(desactiver, 'éteint le temps de l’envoi, il reprend la main').toBeFocused();
  // The first attempt is refused and keeps the question open, the second closes it. `press`
  // focuses the button by itself, so the return of focus had to be checked before.
  await desactiver.press('Enter');
  await expect(question).toHaveCount(0);
});

test('le mot de passe se donne à la touche Entrée', async ({ page }) => {
  await page.goto('/');
  await bouton(page, 'Demander le mot de passe').click();
  const champ = page.getByLabel('Votre mot de passe').last();
  await expect(champ).toBeFocused();
  await page.keyboard.type('secret');
  // Tout sélectionner à la souris finit souvent hors du dialogue : il reste.
  await champ.hover();
  // Pressed inside and released outside, the mouse sends its click to a common ancestor, which a
  // dialog could take for a click beside it.
  await page.mouse.down();
  await page.mouse.move(5, 300);
  await page.mouse.up();
  await expect(champ).toHaveValue('secret');
  await page.keyboard.press('Enter');
  // The page answers with the length of what was typed: `secret` has 6 characters.
  await expect(page.getByRole('status').getByText('6 signes')).toBeVisible();
});

test.describe('au doigt', () => {
  test.use({ hasTouch: true, isMobile: true });

  test('le volet s’agrandit, revient et se ferme en le tirant', async ({ page }) => {
    await ouvrir(page);
    const haut = () => volet(page).evaluate((e) => Math.round(e.getBoundingClientRect().top));
    const repos = await haut();
    // By default the finger lands 30 pixels below the resting edge; a positive `dy` pulls down.
    // Once the panel has moved, the caller must give its own `y`.
    const tirer = (dy: number, y = repos + 30) => glisser(page, { de: [200, y], dy });

    await tirer(60);
    await expect.poll(haut, 'trop court').toBe(repos);
    await tirer(-70);
    await expect.poll(haut).toBe(10);
    // The enlarged panel has its top at 10, so 40 is again 30 pixels below the edge.
    await tirer(90, 40);
    await expect.poll(haut).toBe(repos);

    // Dans la liste, le doigt fait défiler ; en haut de la liste, il tire le volet.
    await tirer(-200, 500);
    await expect.poll(haut).toBe(repos);
    const liste = volet(page).locator('.t-corps');
    await expect.poll(() => liste.evaluate((e) => e.scrollTop)).toBeGreaterThan(100);
    // The scroll must be instant: the next pull moves the panel only if the list is already at its
    // top.
    await liste.evaluate((e) => e.scrollTo({ top: 0, behavior: 'instant' }));

    await retenir(page);
    await tirer(180, 320);
    await page.waitForTimeout(1100);
    await expect.poll(haut, 'retenu par un envoi').toBe(repos);
    await expect(volet(page)).toHaveCSS('opacity', '1');
    await page.getByLabel('Envoi en cours').uncheck();
    // The same pull that was refused above now closes the panel, which proves that the sending
    // held it, not too short a distance.
    await tirer(180, 320);
    await expect(volet(page)).toHaveCount(0);
  });

  test('le retour ferme d’abord, puis recule', async ({ page }) => {
    await page.goto('/g/cotisations');
    await ouvrir(page, '/g/membres');
    await page.goBack();
    await expect(volet(page)).toHaveCount(0);
    await expect(page).toHaveURL('/g/membres');
    // L'étape de garde s'en va d'elle-même.
    await expect.poll(() => page.evaluate(() => 'wPrecedent' in history.state)).toBe(false);
    // This second step back reaches the earlier page only if the guard entry has left the history.
    await page.goBack();
    await expect(page).toHaveURL('/g/cotisations');
  });

  test('sur l’accueil, quitter demande un second retour', async ({ page }) => {
    // The clock goes in before the first page loads, so that the page's timers obey `fastForward`.
    await page.clock.install();
    await page.goto('/g/cotisations');
    await page.goto('/g');
    const gardee = () => page.evaluate(() => 'wPrecedent' in history.state);
    await expect.poll(gardee).toBe(true);
    await page.goBack();
    await expect(page.getByRole('status').getByText(/^Refaites le geste retour/)).toBeVisible();
    await expect(page).toHaveURL('/g');
    // 2100 ms goes past the two seconds allowed, so the first gesture no longer counts and the
    // guard has to return.
    await page.clock.fastForward(2100);
    await page.touchscreen.tap(5, 5);
    await expect.poll(gardee, 'la garde revient').toBe(true);
    // Le second geste a deux secondes : celles d'une machine occupée ne comptent pas.
    await page.clock.setFixedTime(await page.evaluate(() => Date.now()));
    await page.goBack();
    await page.goBack();
    await expect(page).toHaveURL('/g/cotisations');
  });

  test('sur iPhone, glisser depuis le bord recule', async ({ page }) => {
    await page.addInitScript(() => {
      Object.defineProperty(navigator, 'userAgent', { value: 'iPhone' });
      Object.defineProperty(navigator, 'standalone', { value: true });
    });
    await ouvrir(page, '/g/membres');
    // Neither drag may close the panel: the first starts at the edge but covers only 80 pixels,
    // the second is long but starts at 30. The one that works starts at 10 and covers 130.
    await glisser(page, { de: [10, 300], dx: 80 });
    await glisser(page, { de: [30, 300], dx: 200 });
    await page.waitForTimeout(300);
    await expect(volet(page)).toBeVisible();
    await glisser(page, { de: [10, 300], dx: 130 });
    await expect(volet(page)).toHaveCount(0);
    await expect(page).toHaveURL('/g/membres');
  });
});
