/*
 * Delivers a push message through the browser's debugging protocol and checks that the service
 * worker shows it.
 */
import { expect, test } from './base.ts';
import { navigateur } from './navigateur.mjs';
import { installer } from './travailleur-installe.ts';

// The path is awaited at module level because launch options must be known before the browser
// starts.
test.use({ launchOptions: await navigateur(true) });

test('un message du serveur se montre en notification', async ({ page, serveur }) => {
  await page.context().grantPermissions(['notifications']);
  await installer(page);
  const montre = await page.evaluate(() => Notification.permission === 'granted');
  test.skip(!montre, 'Ce navigateur ne montre pas de notification');
  const outils = await page.context().newCDPSession(page);
  // The listener is attached before `ServiceWorker.enable`, which sets off the reports; attached
  // later, it could miss the registration id.
  const inscription = new Promise<string>((trouver) => {
    outils.on('ServiceWorker.workerRegistrationUpdated', ({ registrations }) => {
      if (registrations[0]) trouver(registrations[0].registrationId);
    });
  });
  await outils.send('ServiceWorker.enable');
  await outils.send('ServiceWorker.deliverPushMessage', {
    origin: serveur.adresse,
    registrationId: await inscription,
    data: JSON.stringify({
      title: 'Dahira',
      body: 'Il vous reste 2 mois à payer',
      url: '/?rappel=abcdef',
    }),
  });
  // Sending does not wait for the notification to be shown, so the list is polled.
  await expect
    .poll(() =>
      page.evaluate(async () => {
        const montrees = await (await navigator.serviceWorker.ready).getNotifications();
        return montrees.map(({ title, body }) => [title, body]);
      }),
    )
    .toEqual([['Dahira', 'Il vous reste 2 mois à payer']]);
});
