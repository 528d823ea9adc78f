/*
 * Checks the touch and pointer behaviours that the application adds to the page: loading them
 * again after a failure, keeping a field above the keyboard, replacing a lost click, and the halo.
 * Most tests open /oubli, then call poser to put their own markup in place of the screen while the
 * application's listeners stay alive. Time and the keyboard are simulated, so the limits are
 * tested exactly.
 */
import type { Locator, Page } from '@playwright/test';
import { expect, test } from './base.ts';

// Replaces the contextOptions inherited from the configuration or the base with an empty set, for
// the whole file.
test.use({ contextOptions: {} });

/** De quoi toucher ou écrire, à la place de l'écran : l'application garde ses gestes. */
async function poser(page: Page, contenu: string): Promise<void> {
  // Ils se chargent après le premier écran ; le style du halo arrive avec eux.
  await page.locator('style[data-w-halo]').waitFor({ state: 'attached' });
  // The markup travels as an argument because the function runs in the browser and cannot see
  // contenu. The application is hidden and not removed, and the section goes first in the body. A
  // second call adds another section above the first.
  await page.evaluate((html) => {
    document.querySelector<HTMLElement>('app-root')!.hidden = true;
    const cadre = document.createElement('section');
    cadre.innerHTML = html;
    document.body.prepend(cadre);
  }, contenu);
}

/** Un navigateur plus ancien retient l'échec d'un module : seule une page rechargée le redemande. */
async function redemandeUnModule(page: Page): Promise<boolean> {
  // The first request reads 0 and is aborted; the next reads 1 and gets an empty, valid module.
  // The second import thus succeeds if the browser really asks again, and fails if it kept the
  // first error.
  let demandes = 0;
  await page.route('**/module-manque.js', (route) =>
    demandes++ ? route.fulfill({ contentType: 'text/javascript', body: '' }) : route.abort(),
  );
  await page.goto('/oubli');
  return page.evaluate(async () => {
    const module = '/module-manque.js';
    await import(module).catch(() => undefined);
    return import(module).then(
      () => true,
      () => false,
    );
  });
}

test('les gestes dont le code a manqué une fois se redemandent', async ({ page, serveur }) => {
  // The probe runs on a page of its own, so its route and its failed module do not touch the page
  // under test.
  const redemande = await redemandeUnModule(await serveur.nouvellePage());
  test.skip(!redemande, 'Ce navigateur retient l’échec d’un module.');
  let manques = 0;
  await page.route('**/chunk-*.js', async (route) => {
    // Once one chunk has been lost, the others go straight through, including the new request for
    // the lost one.
    if (manques) return route.continue();
    // The chunk's name does not tell what it holds, so the answer is fetched first and recognised
    // by a string in its code.
    const response = await route.fetch();
    const desGestes = (await response.text()).includes('w-halo-surface');
    // manques is read again because other chunks may have been handled during the two awaits;
    // without this, two could be aborted.
    if (!desGestes || manques) return route.fulfill({ response });
    manques++;
    return route.abort();
  });
  // Listens before goto, so the first load counts as 1 and a reload would make it 2.
  let ouvertures = 0;
  page.on('load', () => ouvertures++);
  await page.goto('/oubli');
  // Waits for the loss to have happened; otherwise the style could be awaited in a run where
  // nothing failed.
  await expect.poll(() => manques).toBe(1);
  await expect
    .poll(async () => {
      // Each round moves the clock by 3 seconds before looking, so a delayed retry comes without a
      // real wait.
      await serveur.avancer(3_000);
      return page.locator('style[data-w-halo]').count();
    })
    .toBe(1);
  // Recharger la page les rendrait aussi, sans ce qui s'y tapait.
  expect(ouvertures).toBe(1);
  // A handler may still be waiting for its answer when the test ends; its error must not fail the
  // test.
  await page.unrouteAll({ behavior: 'ignoreErrors' });
});

test.describe('au doigt', () => {
  // tap() needs a context with touch enabled.
  test.use({ hasTouch: true, isMobile: true });

  test('le champ où l’on écrit reste visible au-dessus du clavier', async ({ page }) => {
    // Aucun clavier ici : la page croit celui-ci, de 340 px.
    await page.addInitScript(() => {
      // Installed before the page's own scripts run, so they find this object from the start. It
      // is a real EventTarget because they must be able to listen for resize on it.
      const vue = Object.assign(new EventTarget(), { offsetTop: 0, scale: 1, height: 740 });
      Object.defineProperty(globalThis, 'visualViewport', { value: vue });
    });
    const clavier = (height: number, scale = 1) =>
      page.evaluate(
        (mesures) => {
          // Changes the same object, so existing listeners stay attached, then sends the event by
          // hand, since nothing else would announce the new size.
          Object.assign(visualViewport!, mesures);
          visualViewport!.dispatchEvent(new Event('resize'));
        },
        { height, scale },
      );
    await page.goto('/oubli');
    await poser(page, '<input aria-label="Nom" style="display:block;margin:600px 0 500px">');
    const champ = page.getByLabel('Nom');
    const racine = page.locator('html');

    await champ.tap();
    await clavier(400);
    await expect(racine).toHaveClass(/w-clavier/);
    await expect(racine).toHaveCSS('--w-clavier', '340px');
    await expect(racine).toHaveCSS('--w-clavier-page', '580px');
    // True when the top is at or below haut and the bottom at or above 324, which is 400 minus 76.
    // A field at y 270 and 21 high ends at 291 and passes. It polls because scrolling takes time.
    const seVoit = (element: Locator, haut = 56) =>
      expect
        .poll(async () => {
          const { y, height } = (await element.boundingBox())!;
          return y >= haut && y + height <= 400 - 76;
        })
        .toBe(true);
    await seVoit(champ);

    // Same height, but the page is zoomed: a smaller viewport then does not mean a keyboard.
    await clavier(400, 1.1);
    await expect(racine, 'page agrandie').not.toHaveClass(/w-clavier/);
    // The two sides of the limit: 740 - 620 leaves 120 px, which is not taken for a keyboard; 619
    // leaves 121, which is.
    await clavier(620);
    await expect(racine, 'barre du navigateur').not.toHaveClass(/w-clavier/);
    await clavier(619);
    await expect(racine).toHaveClass(/w-clavier/);
    // The height stays at 619 here, so losing focus is enough to end the keyboard state.
    await champ.blur();
    await expect(racine).not.toHaveClass(/w-clavier/);
    await expect(racine).toHaveCSS('--w-clavier', '0px');

    // Dans un volet, c'est son contenu qui monte, et la page reste où elle est.
    await clavier(740);
    await poser(
      page,
      '<aside class="t-volet"><header class="t-tete">Cotiser</header><div class="t-corps"><p style="height:420px"></p><input aria-label="Note"></div></aside>',
    );
    const avant = await page.evaluate(() => scrollY);
    await page.getByLabel('Note').tap();
    await clavier(400);
    const entete = (await page.locator('.t-tete').boundingBox())!;
    // The panel's header covers its top, so the field must appear below the header's lower edge
    // and not merely below 56.
    await seVoit(page.getByLabel('Note'), entete.y + entete.height);
    // Au pixel près : le défilement d'avant peut finir juste après sa lecture.
    expect(Math.abs((await page.evaluate(() => scrollY)) - avant)).toBeLessThan(2);
  });

  test('un toucher sans clic agit quand même, une seule fois', async ({ page, serveur }) => {
    await page.goto('/oubli');
    await poser(
      page,
      '<button style="padding:20px">Normal</button><button style="padding:20px">Muet</button>' +
        '<button class="w-sans-secours" style="padding:20px">Exclu</button>',
    );
    await page.evaluate(() => {
      for (const bouton of document.querySelectorAll('section > button')) {
        // Comme un téléphone qui avale le clic.
        if (bouton.textContent !== 'Normal') {
          // Cancelling touchend keeps the browser from making a click out of the touch.
          bouton.addEventListener('touchend', (e) => e.preventDefault());
        }
        // Each click adds a mark to the label, so the text counts them and a double action would
        // show.
        bouton.addEventListener('click', () => (bouton.textContent += ' !'));
      }
    });
    const boutons = page.locator('section > button');
    // L'heure ne bouge plus d'elle-même : le clic manque pendant 350 ms, pas une de plus.
    await page.clock.pauseAt(serveur.horloge.maintenant() + 60_000);
    for (const nom of ['Normal', 'Muet', 'Exclu']) await page.getByText(nom).tap();
    // One millisecond before the limit: Normal has had its real click, and Muet still waits. At
    // 350 Muet gets its replacement, while Exclu, which bears w-sans-secours, gets none.
    await page.clock.runFor(349);
    await expect(boutons).toHaveText(['Normal !', 'Muet', 'Exclu']);
    await page.clock.runFor(1);
    await expect(boutons).toHaveText(['Normal !', 'Muet !', 'Exclu']);

    // Le vrai clic arrive après tout : un seul est de trop, le suivant est voulu.
    const muet = page.getByText('Muet');
    // Enter on a focused button makes a genuine click without a touch. The first is swallowed as
    // the late twin of the replacement, so the label does not change; the second adds its mark.
    await muet.press('Enter');
    await expect(muet).toHaveText('Muet !');
    await muet.press('Enter');
    await expect(muet).toHaveText('Muet ! !');
  });
});

test('le halo suit la souris et l’appui, dans les couleurs du bouton', async ({ page }) => {
  await page.goto('/oubli');
  await poser(
    page,
    '<button class="w-btn w-btn-or">Cotiser</button><button class="w-chip">Retard</button>' +
      '<button class="tuile"><span class="ti">P</span>Prêts</button>' +
      '<button style="background:linear-gradient(red, blue)">Dégradé</button>' +
      '<p class="w-sans-halo"><button class="w-btn">Sans</button></p>',
  );
  const or = page.getByText('Cotiser');
  await or.hover();
  await expect(or).toHaveClass(/w-halo/);
  // toHaveCSS compares strings, so the rgb( and rgba(…, 1) forms expected in this test are not
  // interchangeable.
  await expect(or).toHaveCSS('--w-hc', 'rgb(217, 163, 34)');
  await expect(or).toHaveCSS('--w-hi', '0px');
  await page.mouse.down();
  await expect(or).toHaveClass(/w-halo-on/);
  // Levée hors du bouton : l'appui finit aussi.
  await page.mouse.move(300, 700);
  // Released at 300, 700, away from the button, which therefore receives no mouseup of its own.
  await page.mouse.up();
  await expect(or).not.toHaveClass(/w-halo-on/);

  // Un filtre choisi devient sombre : sa teinte claire le rendrait illisible.
  const filtre = page.getByText('Retard');
  // The class changes during the click, with the pointer still on the button. The tint must then
  // be worked out again without a new hover: from light 224 to dark 58, 94, 79.
  await filtre.evaluate((e) => e.addEventListener('click', () => e.classList.add('on')));
  await filtre.hover();
  await expect(filtre).toHaveCSS('--w-hc', 'rgba(224, 224, 224, 1)');
  await filtre.click();
  await expect(filtre).toHaveCSS('--w-hc', 'rgba(58, 94, 79, 1)');

  // In a tile the halo goes to the inner square, even when the pointer is on the label; the button
  // itself stays without it.
  await page.getByText('Prêts').hover();
  await expect(page.locator('.ti')).toHaveClass(/w-halo/);
  await expect(page.getByText('Prêts')).not.toHaveClass(/w-halo/);
  await page.getByText('Dégradé').hover();
  // A gradient offers no single background colour to derive a tint from, and the button is marked
  // « non ».
  await expect(page.getByText('Dégradé')).toHaveAttribute('data-w-halo', 'non');
  // Here the refusal comes from the parent: the button has no special class, but its paragraph
  // bears w-sans-halo.
  await page.getByText('Sans').hover();
  await expect(page.getByText('Sans')).not.toHaveClass(/w-halo/);
});
