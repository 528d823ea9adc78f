/*
 * Pulls the page down with a simulated finger and follows the status disc through each outcome: a
 * pull too short, a successful refresh, a server that is off and an open modal. The clock is
 * paused only for the success case, whose messages are brief, then resumed.
 */
import { expect, test } from './base.ts';
import { poserDoigt } from './doigt.ts';

test.use({ hasTouch: true, isMobile: true, contextOptions: {} });

test('tirer la page redemande les données, et ne dit « À jour » que si elles sont venues', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'membre');
  const disque = page.locator('w-tirer-actualiser').getByRole('status');
  const doigt = await poserDoigt(page);
  const haut = { x: 180, y: 200 };
  const tirer = async (px: number) => {
    await doigt.poser(haut);
    await doigt.glisser(haut, { x: 180, y: 200 + px });
  };
  await expect(page.locator('w-tirer-actualiser')).toBeAttached();
  // Ce que le doigt touche ne se redessine plus : il emporterait la suite du geste.
  await expect(page.getByText('mois payés')).toBeVisible();

  // The trigger lies between the two distances: at 120 px the disc is only `tire` and release
  // drops it, at 128 px it is `pret`.
  await tirer(120);
  await expect(disque).toHaveClass(/tire/);
  await doigt.lever();
  await expect(disque).toHaveCount(0);

  await tirer(128);
  await expect(disque).toHaveClass(/pret/);
  // L'heure avance pas à pas : sinon une machine occupée manquerait ce qui ne dure qu'un instant.
  await page.clock.pauseAt(serveur.horloge.maintenant() + 60_000);
  const pasAPas = (attendu: string[]) =>
    expect
      .poll(
        async () => {
          // Each poll moves the clock by 50 ms, then reads the labels.
          await page.clock.runFor(50);
          return disque.evaluateAll((vus) => vus.map((e) => e.ariaLabel));
        },
        { intervals: [20] },
      )
      .toEqual(attendu);
  await doigt.lever();
  await pasAPas(['Actualisation…']);
  await pasAPas(['À jour']);
  await pasAPas([]);
  await page.clock.resume();

  await serveur.eteindre();
  await tirer(300);
  await doigt.lever();
  await serveur.avancer(8_000);
  await expect(
    page.getByText('Le serveur ne répond pas : réessayez dans un instant'),
  ).toBeVisible();
  await expect(disque).toHaveCount(0);
  await serveur.rallumer();

  // Marks the body as modal; the 300 px pull must now show no disc.
  await page.evaluate(() => document.body.setAttribute('aria-modal', 'true'));
  await tirer(300);
  await expect(disque).toHaveCount(0);
  await doigt.lever();
});
