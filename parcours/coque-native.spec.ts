/*
 * Tests the app as it behaves inside a phone shell, with a fake bridge in place of the native
 * side. The bridge is placed before the first navigation, so the page finds it as it starts. From
 * then on the tests announce native events through coque, such as the back button or an opened
 * link, choose what native calls answer, and read back the calls the page made. Moving the clock
 * covers the delays after which a gesture or link counts as new.
 */
import { attendreEspace, expect, test } from './base.ts';
import { poserPont } from './pont-factice.ts';

const QUITTER = 'Refaites le geste retour pour quitter Wonsara';

test.use({ hasTouch: true, isMobile: true });

test('les barres du téléphone prennent les couleurs de l’écran', async ({ page, serveur }) => {
  // The colour call is made to fail on purpose: the launch screen must still go away and the bars
  // still be painted.
  const coque = await poserPont(page, { echecs: ['BarreEtat.couleur'] });
  await serveur.connecter(page, 'tresoriere');
  await expect
    .poll(() => coque.appels('EcranLancement.cacher'))
    .toEqual([{ fadeOutDuration: 200 }]);
  // Only the last call matters, since the bars are painted again whenever the screen changes.
  const posees = async () => (await coque.appels('FondBarres.poser')).at(-1);
  await expect.poll(posees).toEqual({ haut: '#f3f7f4', bas: '#f3f7f4' });
  await expect
    .poll(() => coque.appels('BarreEtat.style'))
    .toEqual([{ style: 'DARK' }, { style: 'LIGHT' }]);

  await page.evaluate(() => {
    const entete = document.createElement('header');
    entete.style.cssText =
      'position:fixed;inset:0 0 auto;z-index:40;height:60px;background:rgb(20 63 46 / .5)';
    document.body.append(entete);
  });
  // The header's 20, 63, 46 is #143f2e. It is half transparent, yet the top bar takes the full
  // colour and not a mix with the page; the bottom bar, which it does not touch, keeps its own.
  await expect.poll(posees).toEqual({ haut: '#143f2e', bas: '#f3f7f4' });
  await expect
    .poll(async () => (await coque.appels('BarreEtat.style')).at(-1))
    .toEqual({ style: 'DARK' });
});

test('le bouton retour ferme, recule, puis propose de quitter', async ({ page, serveur }) => {
  const coque = await poserPont(page);
  const retour = (canGoBack = true) => coque.annoncer('Application.backButton', { canGoBack });
  await serveur.connecter(page, 'tresoriere', '/g/membres');
  await expect(page.getByText('Khady Diop').first()).toBeVisible();
  const avis = page.getByText(QUITTER);

  // Un panneau ouvert passe avant tout le reste.
  await page.evaluate(() =>
    addEventListener('wonsara:retour', (e) => e.preventDefault(), { once: true }),
  );
  // The listener cancels this first press, so the page stays. It serves only once, which leaves
  // the next press free to go back to the home page.
  await retour(false);
  await expect(page).toHaveURL(/\/g\/membres$/);
  await retour(false);
  await expect(page).toHaveURL(/\/g\/accueil$/);

  // Even with history behind it, the home page offers to quit instead of going back.
  await retour();
  await expect(avis).toBeVisible();
  // After 2.5 seconds the offer has lapsed, so the next press only makes it again. The one that
  // follows at once is the press that quits.
  await serveur.avancer(2_500);
  await retour();
  expect(await coque.appels('Application.quitter')).toHaveLength(0);
  await retour();
  expect(await coque.appels('Application.quitter')).toHaveLength(1);
});

test('un lien de l’application s’ouvre dedans, une seule fois', async ({ page, serveur }) => {
  const lien = 'https://localhost/oubli?de=lien';
  const coque = await poserPont(page, {
    reponses: { 'Application.lienDeLancement': { url: lien } },
  });
  await serveur.connecter(page, 'tresoriere');
  await expect(page).toHaveURL(/\/oubli\?de=lien$/);
  await page.goBack();
  const ouvrir = (url: string) => coque.annoncer('Application.appUrlOpen', { url });
  // None of these may open: the link just handled, another host, plain http, an address under
  // /api, and text that is not a full address.
  for (const url of [
    lien,
    'https://ailleurs.example/oubli',
    'http://localhost/oubli',
    'https://localhost/api/oubli',
    'oubli',
  ]) {
    await ouvrir(url);
  }
  // A real pause: the address is already the expected one, so checking without delay would pass
  // before a wrong navigation had time to happen.
  await page.waitForTimeout(200);
  await expect(page).toHaveURL(/\/g\/accueil$/);
  await serveur.avancer(5_000);
  // The same link is ignored only for a while; five seconds later it is a new request.
  await ouvrir(lien);
  await expect(page).toHaveURL(/\/oubli\?de=lien$/);
});

test('la page déjà ouverte lit aussi l’adresse d’un lien', async ({ page, serveur }) => {
  const coque = await poserPont(page);
  const ouvrir = (chemin: string) =>
    coque.annoncer('Application.appUrlOpen', { url: `https://localhost${chemin}` });
  const { code, identifiant } = serveur.acces.membre;
  await page.goto('/connexion');
  // The login page is already open, so the link has to fill a form on screen, then leave the
  // address as the ordinary path does.
  await ouvrir(`/connexion?code=${code}&id=${identifiant}`);
  await expect(page.locator('#identifiant')).toHaveValue(identifiant);
  await expect(page).toHaveURL(/\/connexion$/);

  // La page de paiement ramène à l'espace, que le téléphone a gardé.
  await serveur.connecter(page, 'membre', '/m/cotisations');
  await attendreEspace(page);
  await ouvrir('/?paiement=Abcdefghij12&annule=1');
  await expect(page.getByRole('dialog', { name: 'Paiement annulé' })).toBeVisible();
});

test('une image partagée mène à la page des preuves', async ({ page, serveur }) => {
  // The number tells one share from another; the page stores the last one seen, here as the text
  // 7.
  const partage = { present: true, le: 7 };
  const coque = await poserPont(page, { reponses: { 'PartageCapture.etat': partage } });
  // The key is passed as an argument because the function runs in the browser, where the test's
  // variables do not exist.
  const numero = (cle: string) => page.evaluate((c) => localStorage.getItem(c), cle);

  // Sans session : une seule fois.
  await page.goto('/connexion');
  await expect(page).toHaveURL(/\/partage-preuve$/);
  expect(await numero('wonsara_partage_vu_sans')).toBe('7');
  await page.goto('/connexion');
  await serveur.avancer(5_000);
  // The share still answers as present, but its number is already noted, so the login page is no
  // longer left.
  await expect(page).toHaveURL(/\/connexion$/);

  // Connectée : jusqu'à ce que la page soit restée ouverte 4 s.
  await serveur.connecter(page, 'membre');
  await expect(page).toHaveURL(/\/partage-preuve$/);
  await serveur.avancer(5_000);
  // Five seconds exceed the four required, and only then is the share noted as seen for a
  // connected person.
  await expect.poll(() => numero('wonsara_partage_vu')).toBe('7');
  await page.goto('/m/accueil');
  await serveur.avancer(5_000);
  await expect(page).toHaveURL(/\/m\/accueil$/);

  // Partagée quand la page est encore ouverte, la suivante y prend la place de la première.
  for (const [rang, le] of [8, 9].entries()) {
    await coque.repondre('PartageCapture.etat', { present: true, le });
    await coque.annoncer('Application.appStateChange', { isActive: true });
    // The rank starts at 0, so share 8 must bring the count to one reading and share 9 to two:
    // coming back to the app reads each new share once.
    await expect.poll(() => coque.appels('PartageCapture.lire')).toHaveLength(rang + 1);
  }
});
