/*
 * Plays the browser's back gesture on a touch-enabled mobile context. The first test leaves the
 * application with two back steps, once signed out and once signed in, through one shared helper.
 * The second opens and removes a modal layer and checks that the page beneath survives. Both watch
 * `wPrecedent` in `history.state`, the mark that an extra history entry is in place.
 */
import { expect, seConnecter, test } from './base.ts';

test.use({ hasTouch: true, isMobile: true });

test('ouverte sur l’accueil du site, l’application se quitte en deux retours, connectée ou non', async ({
  page,
  serveur,
}) => {
  const quitter = async () => {
    await expect.poll(() => page.evaluate(() => 'wPrecedent' in history.state)).toBe(true);
    // Le second geste a deux secondes : celles d'une machine occupée ne comptent pas.
    await page.clock.setFixedTime(serveur.horloge.maintenant());
    await page.goBack();
    await expect(page.getByText('Refaites le geste retour pour quitter Wonsara')).toBeVisible();
    await page.goBack();
    await expect(page).toHaveURL('/essais');
    // Ends the fixed time, so that the date moves again before the signed-in pass.
    await page.clock.setSystemTime(serveur.horloge.maintenant());
  };
  await page.goto('/essais');
  await page.goto('/');
  await expect(page).toHaveURL('/connexion');
  await quitter();

  await page.goto('/');
  await seConnecter(page, serveur.acces.membre);
  await expect(page).toHaveURL('/m/accueil');
  // La page de connexion, restée derrière, ramènerait aussitôt à l'accueil.
  await quitter();
});

test('ce qui s’ouvre et se ferme au-dessus d’un lien personnel laisse sa page en place', async ({
  page,
}) => {
  await page.goto('/reinit/abcdef.0123456789abcdef');
  const titre = page.getByRole('heading', { name: 'Lien expiré ou déjà utilisé' });
  await expect(titre).toBeVisible();
  await expect(page).toHaveURL('/reinit');
  // `in` throws on null, and a history entry may have a null state, hence the empty object.
  const garde = () => page.evaluate(() => 'wPrecedent' in (history.state ?? {}));
  await page.evaluate(() => {
    const couche = Object.assign(document.createElement('div'), { id: 'couche' });
    couche.setAttribute('aria-modal', 'true');
    document.body.append(couche);
  });
  await expect.poll(garde).toBe(true);
  await page.evaluate(() => document.getElementById('couche')?.remove());
  await expect.poll(garde).toBe(false);
  // Le routeur répond au retour par une navigation : la suivante vient après elle.
  await page.getByRole('link', { name: 'Mot de passe oublié' }).focus();
  await expect(titre).toBeVisible();
  await expect(page).toHaveURL('/reinit');
  // The address has already lost its token, so reloading leads to /oubli. The heading seen just
  // before therefore belongs to the page that stayed open.
  await page.reload();
  await expect(page).toHaveURL('/oubli');
});
