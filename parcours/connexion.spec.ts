/*
 * Follows people through the login page, from the link they receive to their own space, and
 * through what may hold them back: wrong passwords, too many devices, an installation guide. Most
 * sign-ins go through seConnecter, and the tests then look at the address reached, the browser's
 * storage or the server's session records. Waiting periods pass by moving the clock forward. The
 * tests for a new device sit in their own group, because the guide opens there over the form.
 */
import { AxeBuilder } from '@axe-core/playwright';
import type { Page } from '@playwright/test';
import { DEMO, bouton, expect, seConnecter, test } from './base.ts';

const champ = (page: Page, nom: string) => page.getByRole('textbox', { name: nom, exact: true });

test('un membre suit son lien et entre ; un responsable retrouve ses champs remplis @strict', async ({
  page,
  serveur,
}) => {
  const { code, identifiant } = serveur.acces.membre;
  await page.goto(`/connexion?code=${code}&id=${identifiant}`);
  await expect(champ(page, 'Matricule du groupe')).toHaveValue(code);
  // The code and identifiant fill the fields, then leave the address, so they do not stay in the
  // address bar.
  await expect(page).toHaveURL(/\/connexion$/);
  // The link supplied everything except the password, so that is the only thing the page may ask
  // for.
  await bouton(page, 'Se connecter').click();
  await expect(page.getByText('Saisissez votre mot de passe.')).toBeVisible();
  await seConnecter(page, { identifiant });
  await expect(page).toHaveURL(/\/m\/accueil$/);

  const autre = await serveur.nouvellePage();
  await autre.goto('/connexion');
  // Typed key by key, unlike fill, which sets the whole value at once: the field has to bring
  // these lower-case characters to the group's code as they come in.
  await champ(autre, 'Matricule du groupe').pressSequentially('dah7k2p');
  await expect(champ(autre, 'Matricule du groupe')).toHaveValue(code);
  await seConnecter(autre, { identifiant: serveur.acces.admin.identifiant });
  await expect(autre).toHaveURL(/\/g\/accueil$/);
  // Removes the session alone. What the page remembers for the next sign-in stays, and that is
  // what refills both fields below.
  await autre.evaluate(() => localStorage.removeItem('wonsara_session'));
  await autre.goto('/connexion');
  await expect(champ(autre, 'Matricule du groupe')).toHaveValue(code);
  await expect(champ(autre, 'Téléphone ou e-mail')).toHaveValue(serveur.acces.admin.identifiant);
});

test('cinq mots de passe faux font attendre, même après un rechargement', async ({
  page,
  serveur,
}) => {
  const { code, identifiant } = serveur.acces.membre;
  await page.goto(`/connexion?code=${code}`);
  for (let essai = 1; essai <= 5; essai++) {
    // Le refus d'avant est encore là quand on touche : sa réponse dit que cet essai a compté.
    const reponse = page.waitForResponse('**/api/v2/connexion');
    await seConnecter(page, { identifiant }, `faux-${essai}`);
    await reponse;
    const refus = page.getByText('Téléphone, e-mail ou mot de passe incorrect');
    await expect(refus).toBeVisible();
  }
  await expect(bouton(page, /^Réessayez dans 0:/)).toBeDisabled();
  await page.reload();
  // The delay has to outlive the page: if it were held in memory only, a reload would be enough to
  // try again.
  await expect(bouton(page, /^Réessayez dans 0:/)).toBeDisabled();
  await expect(page.getByText("Trop d'essais infructueux.")).toBeVisible();

  await serveur.avancer(30_000);
  // The matricule came from the link, whose parameters left the address, so it is typed again
  // after the reload.
  await champ(page, 'Matricule du groupe').fill(code);
  await seConnecter(page, { identifiant }, 'faux-6');
  // The sixth failure brings a longer delay, of one minute. Both forms are accepted because the
  // countdown may have started before the check: 1:00, then 0:59.
  await expect(bouton(page, /^Réessayez dans (1:00|0:5)/)).toBeDisabled();
  await serveur.avancer(60_000);
  await seConnecter(page, { identifiant });
  await expect(page).toHaveURL(/\/m\/accueil$/);
  // A successful sign-in clears the failures, so the next mistake does not inherit the long delay.
  expect(await page.evaluate(() => localStorage.getItem('dunevarosi_essais'))).toBeNull();
});

test('le troisième appareil renonce, ou prend la place d’un autre', async ({ page, serveur }) => {
  const { code, identifiant } = serveur.acces.tresoriere;
  await page.goto(`/connexion?code=${code}`);
  await seConnecter(page, { identifiant });
  // This account starts with two devices already connected, so the page under test is the third.
  const dialogue = page.getByRole('alertdialog', { name: '2 appareils déjà connectés' });
  await expect(dialogue).toContainText('Android · Chrome App installée');
  await dialogue.getByRole('button', { name: 'Annuler' }).click();
  const refus = 'Connexion annulée : 2 appareils sont déjà connectés à ce compte';
  await expect(page.getByRole('alert')).toHaveText(refus);
  const retenu = await page.evaluate(() => [
    localStorage.getItem('wonsara_session'),
    localStorage.getItem('dunevarosi_acces'),
  ]);
  // Giving up must leave no trace: neither a session nor the access remembered for a later visit.
  expect(retenu).toEqual([null, null]);

  // The fields kept their content after the refusal, so one press is enough to bring the dialog
  // back.
  await bouton(page, 'Se connecter').click();
  serveur.essais.refuser('/api/bd/ecrire', 'refus', 500, 'Le serveur est occupé', 2);
  const pc = dialogue.getByRole('listitem').filter({ hasText: 'Windows · Edge' });
  await pc.getByRole('button', { name: 'Déconnecter' }).click();
  // A disconnection that fails keeps the dialog open with its message, so that the same button can
  // be pressed again.
  await expect(dialogue.getByRole('alert')).toBeVisible();
  serveur.essais.retablir();
  await pc.getByRole('button', { name: 'Déconnecter' }).click();
  await expect(page).toHaveURL(/\/g\/accueil$/);
  const fiches = serveur.magasin.chercher({
    collection: 'sessions',
    filtres: [['uid', '==', DEMO.tresoriere]],
  });
  const revoquees = fiches.filter(({ data }) => data['revoquee']);
  // The device that gave up its place keeps its record, marked as revoked with a reason. Comparing
  // the whole list also proves that the other device was spared.
  expect(revoquees.map(({ data }) => [data['appareil'], data['motif']])).toEqual([
    ['Windows', 'appareil'],
  ]);
});

test('sur une tablette, le bouton suit le formulaire, dans la même colonne d’une page à l’autre', async ({
  page,
}) => {
  await page.setViewportSize({ width: 1000, height: 1024 });
  const largeurs = new Set<number>();
  for (const [chemin, nom] of [
    ['/connexion', 'Se connecter'],
    ['/inscription', 'Continuer'],
  ] as const) {
    await page.goto(chemin);
    const touche = bouton(page, nom);
    // The last input that is not hidden from assistive tools, in other words the field right above
    // the button.
    const champ = page.locator('form input:not([aria-hidden])').last();
    await expect(touche).toBeVisible();
    // La feuille globale arrive en différé : la page se mesure après elle.
    await expect(page.locator('link[data-differe]')).toHaveAttribute('media', 'all');
    const [dessous, dessus] = [(await touche.boundingBox())!, (await champ.boundingBox())!];
    // The gap runs from the bottom of the field to the top of the button: with a field at 400 that
    // is 48 high and a button at 470, it is 22.
    expect(dessous.y - dessus.y - dessus.height).toBeLessThan(100);
    largeurs.add(dessous.width);
  }
  // A set keeps one copy of equal values, so a single entry means that both pages gave the button
  // exactly the same width.
  expect(largeurs.size).toBe(1);
});

test.describe('sur un appareil neuf, l’animation passée', () => {
  test.use({ appareilNeuf: true });
  // Marks the introduction as seen before the page's own scripts run; written after loading, it
  // would come too late.
  test.beforeEach(({ page }) =>
    page.addInitScript(() => sessionStorage.setItem('wonsara_intro_vue', '1')),
  );

  test('le guide d’installation s’ouvre une fois, installe d’un geste, et ne revient plus', async ({
    page,
  }) => {
    await page.addInitScript(() => {
      const invitation = Object.assign(new Event('beforeinstallprompt', { cancelable: true }), {
        prompt: () => Promise.resolve(),
        userChoice: Promise.resolve({ outcome: 'accepted' }),
      });
      // Waits for the load event, which leaves the page's scripts time to start listening.
      addEventListener('load', () => dispatchEvent(invitation));
    });
    await page.goto('/connexion');
    const guide = page.getByRole('dialog', { name: 'Installer Wonsara' });
    await expect(guide).toContainText('Étape 1 sur 4 · Ordinateur');
    await guide.getByRole('tab', { name: 'iPhone / iPad' }).click();
    for (let etape = 1; etape < 4; etape++) await bouton(page, 'Suivant').click();
    await expect(bouton(page, 'Terminer')).toBeVisible();
    // Changing tab starts again from the first step: three more presses are needed to reach the
    // fourth.
    await guide.getByRole('tab', { name: 'Android' }).click();
    for (let etape = 1; etape < 4; etape++) await bouton(page, 'Suivant').click();
    await bouton(page, 'Installer maintenant').click();
    await expect(page.getByText('Wonsara est installée')).toBeVisible();
    await expect(guide).toBeHidden();
    await page.reload();
    await expect(champ(page, 'Mot de passe')).toBeVisible();
    // Moves the page's clock so that a guide opening after a delay would have had time to appear;
    // checking at once would prove little.
    await page.clock.runFor(2_000);
    await expect(guide).toBeHidden();
  });

  for (const width of [360, 1280]) {
    test(`la page de connexion se lit sans la voir, à ${width} px`, async ({ page }) => {
      await page.setViewportSize({ width, height: 760 });
      // À mi-chemin d'un fondu, un texte paraîtrait trop pâle.
      await page.emulateMedia({ reducedMotion: 'reduce' });
      await page.goto('/connexion');
      const guide = page.getByRole('dialog', { name: 'Installer Wonsara' });
      await expect(guide).toBeVisible();
      // Returns each broken rule with the HTML of the elements concerned, so a failed comparison
      // with the empty list shows directly what to correct.
      const defauts = async () => {
        const { violations } = await new AxeBuilder({ page })
          .disableRules('meta-viewport')
          .analyze();
        return violations.map(({ id, nodes }) => [id, nodes.map((n) => n.html)]);
      };
      expect(await defauts()).toEqual([]);
      await page.keyboard.press('Escape');
      await expect(guide).toBeHidden();
      await bouton(page, 'Se connecter').click();
      await bouton(page, "Qu'est-ce que le matricule du groupe ?").click();
      // The second pass covers what was not on screen at first: the messages of a form sent empty
      // and the help about the matricule.
      expect(await defauts()).toEqual([]);
    });
  }
});
