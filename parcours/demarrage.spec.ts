/*
 * Loads the application under controlled conditions and checks what covers the page until a
 * screen, or an explanation, is ready. The covers are classes on the root element: an injected
 * observer keeps the value found at the very start, because it may be gone by the time a test can
 * look. Other scenarios hold back scripts, styles or the network to see how startup recovers.
 * Injected scripts act only on documents loaded after them, so they are registered before the
 * navigation under test.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './base.ts';

/** Retient les voiles posés avant la première image : ils partent vite. */
const noterLeDebut = (page: Page) =>
  page.addInitScript(() => {
    // It watches the document itself because the root element may not exist yet. The first
    // callback that finds a body stores the class and disconnects, so later changes cannot
    // overwrite it. The value lives on the window, so each new document records its own.
    new MutationObserver((_, o) => {
      if (!document.body) return;
      (window as { auDebut?: string }).auDebut = document.documentElement.className;
      o.disconnect();
    }).observe(document, { childList: true, subtree: true });
  });
const classesAuDebut = (page: Page) =>
  page.evaluate(() => (window as { auDebut?: string }).auDebut);

/**
 * A single reading with no retry, unlike the toHaveClass assertions: use it only where the state
 * must already be settled.
 */
const classes = (page: Page) => page.evaluate(() => document.documentElement.className);

test.describe('sur un appareil neuf', () => {
  test.use({ appareilNeuf: true });

  test('l’animation d’ouverture joue une fois par onglet et se passe d’un toucher', async ({
    page,
    serveur,
  }) => {
    await noterLeDebut(page);
    // Le guide d'installation, qui s'ouvre seul, ne doit pas s'y mêler.
    await page.addInitScript(() => {
      // Leaves a lasting trace if the guide's dialog ever appears inside the intro, even for an
      // instant. Nothing removes the id, so the later count of zero covers the whole opening.
      new MutationObserver(() => {
        if (document.querySelector('.intro [role=dialog]')) document.documentElement.id = 'meles';
        // Elle dure alors tout ce qu'elle peut, même sur une machine où le guide tarde.
        for (const a of document.getElementById('introApp')?.getAnimations() ?? []) a.pause();
      }).observe(document, { childList: true, subtree: true });
    });
    await page.goto(serveur.adresse);
    expect(await classesAuDebut(page)).toContain('intro');
    await expect(page.getByRole('dialog', { name: 'Installer Wonsara' })).toBeVisible();
    await expect(page.locator('#meles')).toHaveCount(0);
    await expect(page.locator('html')).not.toHaveClass(/intro/);

    // Rejouée, l'heure et l'image arrêtées : seul le toucher peut la finir.
    await page.clock.pauseAt(serveur.horloge.maintenant() + 120_000);
    await page.evaluate(() => {
      (window as unknown as { wonsaraIntro(): void }).wonsaraIntro();
      for (const animation of document.getAnimations()) animation.pause();
    });
    // Le nom n'est pas encore sorti de la tuile : rien n'en dépasse, même sans sa police.
    await expect(page.locator('.intro-nom')).toBeHidden();
    await page.locator('#introApp').click();
    // The clock is stopped, so timers started by the touch advance only here: the intro must be
    // gone within 320 ms of page time.
    await page.clock.runFor(320);
    expect(await classes(page)).not.toContain('intro');
    await page.clock.resume();
    await page.reload();
    expect(await classes(page)).not.toContain('intro');
  });
});

test('une session gardée montre la reprise, puis l’écran', async ({ page, serveur }) => {
  // Signing in loads pages too, but the reload creates a fresh document, so the class read below
  // is the one seen with a session already stored.
  await noterLeDebut(page);
  await serveur.connecter(page, 'membre');
  await page.reload();
  expect(await classesAuDebut(page)).toContain('reprise');
  await expect(page.locator('html')).not.toHaveClass(/reprise/);
  await expect(page).toHaveURL(/\/m\/accueil$/);
});

test('après un plantage, la page attend sous un voile au lieu de rester figée', async ({
  page,
  serveur,
}) => {
  await page.addInitScript(() => {
    // Chooses the age of the last sign of life from the address: 90 seconds must bring up the
    // waiting cover, 180 seconds must not. It is rewritten before the page's own scripts run.
    const vu = Date.now() - (location.hash === '#ancien' ? 180_000 : 90_000);
    sessionStorage.setItem('wonsara_vivant', JSON.stringify({ vu }));
  });
  await noterLeDebut(page);
  await page.goto(`${serveur.adresse}/connexion`);
  expect(await classesAuDebut(page)).toContain('patienter');
  // Going straight to the same address with only a hash added would stay in the same document, and
  // neither the injected scripts nor the startup code would run again.
  await page.goto('about:blank');
  await page.goto(`${serveur.adresse}/connexion#ancien`);
  expect(await classesAuDebut(page)).not.toContain('patienter');
});

test('une attente qui dure propose de recharger, et le bouton recharge', async ({ page }) => {
  await page.addInitScript(() => {
    sessionStorage.setItem('wonsara_vivant', JSON.stringify({ vu: Date.now() - 90_000 }));
  });
  // L'application ne démarre jamais.
  await page.route(/\/main-[\w-]+\.js/, () => undefined);
  // The route handler neither answers nor aborts, so the main script stays pending and the load
  // event would not come. Waiting for the commit alone lets the test go on.
  await page.goto('/connexion', { waitUntil: 'commit' });
  const recharger = page.locator('#patienterRecharger');
  await expect(recharger).toBeAttached();
  await expect(recharger).toBeHidden();
  await page.clock.runFor(12_000);
  // Listening starts before the click so the request cannot be missed. Only the request is
  // awaited, since the reloaded page would hang on the same script.
  const suivante = page.waitForRequest((demande) => demande.isNavigationRequest());
  await recharger.click();
  await suivante;
});

test('la page ne charge rien d’un autre site et respecte sa politique de sécurité', async ({
  page,
  serveur,
}) => {
  const ailleurs: string[] = [];
  const refus: string[] = [];
  page.on('request', (r) => {
    if (!r.url().startsWith(serveur.adresse) && !r.url().startsWith('data:'))
      ailleurs.push(r.url());
  });
  // Browsers report content blocked by the security policy as console errors, so any error at all
  // fails the test.
  page.on('console', (m) => {
    if (m.type() === 'error') refus.push(m.text());
  });
  await page.goto(`${serveur.adresse}/connexion`);
  // La feuille globale arrive en différé, puis vaut pour tous les médias.
  await expect(page.locator('link[data-differe]')).toHaveAttribute('media', 'all');
  expect({ ailleurs, refus }).toEqual({ ailleurs: [], refus: [] });
});

test('la feuille globale manquée est redemandée une seule fois', async ({ page, serveur }) => {
  let demandes = 0;
  await page.route(/styles-\w+\.css/, (route) => {
    demandes += 1;
    return route.abort();
  });
  // Installed before the page loads so that its retry timer runs on the controlled clock. The
  // count goes from 1 to 2 after 3 seconds, then must still be 2 ten seconds later.
  await page.clock.install();
  await page.goto(`${serveur.adresse}/connexion`);
  await expect.poll(() => demandes).toBe(1);
  await page.clock.runFor(3000);
  await expect.poll(() => demandes).toBe(2);
  await page.clock.runFor(10_000);
  expect(demandes).toBe(2);
  expect(await page.locator('link[data-reessai]').count()).toBe(1);
});

test.describe('un écran dont le code ne se charge pas', () => {
  const couper = async (page: Page) => {
    // Notes the scripts the loaded page already refers to, as absolute addresses comparable with
    // request URLs. Those still pass while every other chunk is aborted: the application starts,
    // but a screen loaded on demand fails. Call it once a page is loaded; the route then survives
    // navigations.
    const principaux = await page.evaluate(() =>
      [...document.querySelectorAll('script[src],link[rel=modulepreload]')].map(
        (e) => (e as HTMLScriptElement).src || (e as HTMLLinkElement).href,
      ),
    );
    await page.route(/chunk-[\w-]+\.js$/, (route) =>
      principaux.includes(route.request().url()) ? route.continue() : route.abort(),
    );
  };

  test('recharge la page une fois, puis s’explique', async ({ page, serveur }) => {
    await page.goto(`${serveur.adresse}/connexion`);
    await couper(page);
    await page.goto(`${serveur.adresse}/oubli`);
    await expect(page.getByRole('alert')).toContainText('Cet écran n’a pas pu se charger');
    // The pattern must be the same as the one given to the route, or the chunks would stay cut and
    // the retry would fail again.
    await page.unroute(/chunk-[\w-]+\.js$/);
    await page.getByRole('button', { name: 'Réessayer' }).click();
    await expect(page.getByRole('heading', { name: 'Mot de passe oublié' })).toBeVisible();
  });

  test('garde son voile tant que la page rechargée n’est pas là', async ({ page, serveur }) => {
    // Saves the root class at the moment a page is left. Session storage survives the reload, so
    // the next document can read what its predecessor was showing.
    await page.addInitScript(() =>
      addEventListener('pagehide', () =>
        sessionStorage.setItem('enPartant', document.documentElement.className),
      ),
    );
    await page.goto(`${serveur.adresse}/connexion`);
    await couper(page);
    // The first request is the navigation itself and the second is the automatic reload. Delaying
    // the latter by 500 ms leaves time for a cover removed too early to show up in the saved
    // class.
    let demandes = 0;
    await page.route('**/oubli', async (route) => {
      // La seconde demande, le rechargement, traîne comme sur un réseau lent.
      if (++demandes === 2) await new Promise((suite) => setTimeout(suite, 500));
      await route.continue();
    });
    await page.goto(`${serveur.adresse}/oubli`);
    await expect(page.getByRole('alert')).toBeVisible();
    expect(await page.evaluate(() => sessionStorage.getItem('enPartant'))).toContain('patienter');
  });

  test('hors ligne, s’explique puis s’ouvre seul au retour du réseau', async ({
    page,
    serveur,
    context,
  }) => {
    await page.goto(`${serveur.adresse}/connexion`);
    const lien = page.getByRole('link', { name: 'Mot de passe oublié' });
    await expect(lien).toBeVisible();
    await context.setOffline(true);
    await lien.click();
    await expect(page.getByRole('alert')).toContainText('Pas de connexion internet');
    // No click follows: the screen has to open on its own once the network is back.
    await context.setOffline(false);
    await expect(page.getByRole('heading', { name: 'Mot de passe oublié' })).toBeVisible();
  });
});

test('un navigateur trop ancien l’apprend, au lieu d’une page vide', async ({ page, serveur }) => {
  // Removing this interface before startup makes a current browser look like one without CSS
  // cascade layers.
  await page.addInitScript(
    () => delete (window as { CSSLayerBlockRule?: unknown }).CSSLayerBlockRule,
  );
  await serveur.connecter(page, 'membre');
  await expect(page.getByRole('alert')).toHaveText(/trop ancien pour Wonsara : mettez-le à jour/);
  expect(await classes(page), 'aucun voile ne le couvre').not.toMatch(/reprise|intro|patienter/);
});
