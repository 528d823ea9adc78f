/*
 * Checks when the lock screen closes the app, what it keeps out of reach, and how a code, a
 * fingerprint or the password opens it again. Most tests log in, choose the code 2580 with
 * choisirCode, then make time pass: attendre15Minutes leaves the page in view, partirEtRevenir
 * hides it for a given time, and one test moves the hour alone. The server's clock and the page's
 * must move together, which these helpers see to. Other tests put a second page on the same
 * account, or cut the network, to see what each device still knows of the code.
 */
import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import {
  DEMO,
  attendreEspace,
  bouton,
  expect,
  ouvrirSecurite,
  ouvrirSons,
  perdre,
  seConnecter,
  securite,
  test,
  type ServeurEssai,
} from './base.ts';

const MINUTE = 60_000;
/**
 * The element exists only while the app is locked, so the tests read a count of 0 as open.
 */
const verrou = (page: Page) => page.locator('w-ecran-verrou');

/** Choisit le code du compte, comme la personne le ferait. */
async function choisirCode(page: Page, code = '2580'): Promise<void> {
  const reglages = await ouvrirSecurite(page);
  const code4 = reglages.getByRole('listitem').filter({ hasText: 'Code à 4 chiffres' });
  await bouton(code4, 'Activer').click();
  await expect(page.getByRole('heading', { name: 'Choisissez un code' })).toBeVisible();
  // The code goes in twice, to choose it and to repeat it: '2580' types 25802580.
  await page.keyboard.type(code + code);
  await expect(page.getByText('Code enregistré')).toBeVisible();
  await fermerSecurite(page);
}

async function fermerSecurite(page: Page): Promise<void> {
  await bouton(securite(page), 'Fermer').click();
  // Waits for the panel to be gone; otherwise the next keys could still land in it.
  await expect(securite(page)).toHaveCount(0);
}

async function attendre15Minutes(serveur: ServeurEssai, page: Page): Promise<void> {
  // 930,000 ms in all: the fifteen minutes and a margin of thirty seconds, so that the check does
  // not sit right on the limit.
  await serveur.avancer(15 * MINUTE + 30_000);
  await expect(verrou(page).getByRole('dialog')).toBeVisible();
}

test('quinze minutes sans activité ferment l’application, et rien de la page ne répond dessous', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'tresoriere', '/g/journal');
  await choisirCode(page);
  // The test brings its own field, and so depends on none of the page's.
  await page.locator('main').evaluate((main) => {
    main.append(Object.assign(document.createElement('textarea'), { id: 'note' }));
  });
  const note = page.locator('#note');

  await test.step('un champ en cours de saisie', async () => {
    await note.fill('Reçu de ');
    await attendre15Minutes(serveur, page);
    // These letters must reach neither the field nor the code: the four digits typed next are
    // enough to open.
    await page.keyboard.type('Awa');
    expect(await note.inputValue()).toBe('Reçu de ');
    await page.keyboard.type('2580');
    await expect(verrou(page)).toHaveCount(0);
    // Focus comes back to the field by itself, and the typing goes on without a click.
    await expect(note).toBeFocused();
    await page.keyboard.type('Awa');
    // One minute away is too short to lock. The field must keep both its focus and its text.
    await partirEtRevenir(serveur, page, MINUTE);
    await page.keyboard.type(' Fall');
    expect(await note.inputValue()).toBe('Reçu de Awa Fall');
  });

  await test.step('un volet, et un dialogue avec sa question', async () => {
    const sons = await ouvrirSons(page);
    await attendre15Minutes(serveur, page);
    await verifierFerme(page);
    await page.keyboard.type('2580');
    await expect(sons).toBeVisible();
    // Once the lock is open, Escape closes the panel again; under the lock, verifierFerme requires
    // the same key to do nothing.
    await page.keyboard.press('Escape');
    await expect(sons).toHaveCount(0);

    await ouvrirSecurite(page);
    await attendre15Minutes(serveur, page);
    await verifierFerme(page);
    await page.keyboard.type('2580');
    // The dialog gets its focus back, not just its place on screen.
    await expect(bouton(securite(page), 'Fermer')).toBeFocused();
  });
});

/** Ni vu, ni lu, ni atteint au clavier, ni touché, ni fermé par Échap ou le retour. */
async function verifierFerme(page: Page): Promise<void> {
  const cdp = await page.context().newCDPSession(page);
  // The browser's own accessibility tree, as a screen reader would receive it. Only landmark,
  // dialog and text field roles are kept, and the lock must supply the only two: a main or a
  // navigation left exposed would lengthen the list.
  const { nodes } = await cdp.send('Accessibility.getFullAXTree');
  const reperes = ['dialog', 'alertdialog', 'heading', 'main', 'navigation', 'textbox'];
  const lus = nodes.filter((n) => !n.ignored && reperes.includes(String(n.role?.value)));
  expect(lus.map((n) => `${n.role?.value} ${n.name?.value}`)).toEqual([
    'dialog Awa Fall',
    'heading Awa Fall',
  ]);
  await page.keyboard.press('Escape');
  const dehors = await page.evaluate(() => {
    // No element at all counts as inside, since nothing can be touched there.
    const dedans = (e: Element | null) => !e || e.closest('w-ecran-verrou') !== null;
    // A ten by ten grid over 360 by 740 pixels, in cells of 36 by 74: the first point is at (18,
    // 37), the last at (342, 703).
    const points = Array.from({ length: 100 }, (_, i) =>
      document.elementFromPoint(((i % 10) + 0.5) * 36, (Math.floor(i / 10) + 0.5) * 74),
    );
    // dispatchEvent returns false when a listener has cancelled the event. False therefore means
    // that the back gesture was caught and closed nothing.
    const retour = dispatchEvent(new Event('wonsara:retour', { cancelable: true }));
    return { touches: points.filter((e) => !dedans(e)).length, retour };
  });
  expect(dehors).toEqual({ touches: 0, retour: false });
  for (let i = 0; i < 16; i++) {
    await page.keyboard.press('Tab');
    const ou = await page.evaluate(
      () => document.activeElement?.closest('w-ecran-verrou, body')?.tagName,
    );
    expect(['W-ECRAN-VERROU', 'BODY']).toContain(ou);
  }
}

test('le premier geste après le sommeil de l’ordinateur ferme l’application, sans rien toucher', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'tresoriere');
  await choisirCode(page);
  // A button that keeps a trace of each click in its own text, so one that got through would still
  // show after unlocking.
  await page.locator('main').evaluate((main) => {
    const payer = Object.assign(document.createElement('button'), { textContent: 'Payer' });
    payer.onclick = () => payer.append(' !');
    main.prepend(payer);
  });
  const payer = bouton(page, 'Payer');
  // Both gestures are tried on the same page: the first round must end unlocked for the second to
  // start.
  for (const geste of ['souris', 'clavier']) {
    // Les minuteurs ont dormi aussi : seule l'heure a changé.
    serveur.horloge.avancer(60 * MINUTE);
    // The page's hour catches up with the server's without any timer running, so the gesture
    // itself has to reveal the hour that went by.
    await page.clock.setSystemTime(serveur.horloge.maintenant());
    if (geste === 'souris') await payer.click({ noWaitAfter: true });
    else await payer.press('Enter');
    await expect(verrou(page).getByRole('dialog')).toBeVisible();
    await page.keyboard.type('2580');
    await expect(verrou(page)).toHaveCount(0);
    // One click let through would have left "Payer !".
    await expect(payer).toHaveText('Payer');
  }
});

test('un onglet neuf et une recharge sous le verrou restent fermés, pas une recharge après', async ({
  page,
  serveur,
  context,
}) => {
  await serveur.connecter(page, 'tresoriere');
  await choisirCode(page);
  // Reloading an open app does not ask for the code; the same reload made under the lock, further
  // down, must stay closed.
  await page.reload();
  await attendreEspace(page);
  await expect(verrou(page)).toHaveCount(0);

  await attendre15Minutes(serveur, page);
  await page.reload();
  await expect(verrou(page).getByRole('dialog')).toBeVisible();

  // A new tab shares local storage with the first but has its own session storage, and it must not
  // offer a way round the lock.
  const onglet = await context.newPage();
  await onglet.goto('/g/accueil');
  await expect(verrou(onglet).getByRole('dialog')).toBeVisible();
  await bouton(onglet, '2').click();
  // If the erased digit remained, the next four would give 2258 and the lock would stay closed.
  await bouton(onglet, 'Effacer').click();
  for (const chiffre of '2580') await bouton(onglet, chiffre).click();
  await attendreEspace(onglet);
});

test('au retour de l’arrière-plan, le code attend l’inactivité et la biométrie cinq minutes', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'tresoriere');
  await choisirCode(page);
  // Ten minutes, under the fifteen allowed with a code alone.
  await partirEtRevenir(serveur, page, 10 * MINUTE);
  await expect(verrou(page)).toHaveCount(0);
  // Now the limit is reached, with the ten seconds partirEtRevenir adds before leaving.
  await partirEtRevenir(serveur, page, 15 * MINUTE);
  await expect(verrou(page).getByText('Saisissez votre code')).toBeVisible();
  await page.keyboard.type('2580');

  // The reader has to be there before activation, which registers a key in it.
  const doigt = await brancherDoigt(page);
  await activerBio(page);
  // L'appareil demande le doigt aussitôt ; son refus ne se dit pas, la personne n'a rien fait.
  await doigt(false);
  // 299 seconds away, then 301: the two absences frame the five minute limit that applies once the
  // fingerprint is active.
  await partirEtRevenir(serveur, page, 5 * MINUTE - 1_000);
  await expect(verrou(page)).toHaveCount(0);
  await partirEtRevenir(serveur, page, 5 * MINUTE + 1_000);
  await expect(bouton(verrou(page), /^Déverrouiller/)).toBeVisible();
  await expect(verrou(page).getByRole('alert')).toHaveCount(0);

  // The same refusal is announced this time, because the person pressed the button.
  await bouton(verrou(page), /^Déverrouiller/).click();
  await expect(verrou(page).getByRole('alert')).toContainText('Déverrouillage annulé');
  await doigt(true);
  await bouton(verrou(page), /^Déverrouiller/).click();
  await expect(verrou(page)).toHaveCount(0);

  // Beyond five minutes again, but the finger is now recognised: the request made on return is
  // enough, and no button is pressed.
  await partirEtRevenir(serveur, page, 6 * MINUTE);
  await attendreEspace(page);
});

/** Un lecteur d'empreinte dans l'appareil ; la fonction dit s'il reconnaît la personne. */
async function brancherDoigt(page: Page): Promise<(reconnu: boolean) => Promise<void>> {
  const cdp = await page.context().newCDPSession(page);
  await cdp.send('WebAuthn.enable');
  // An authenticator built into the device that answers requests for a touch by itself. Only the
  // recognition of the person is left to the tests.
  const { authenticatorId } = await cdp.send('WebAuthn.addVirtualAuthenticator', {
    options: {
      protocol: 'ctap2',
      transport: 'internal',
      hasUserVerification: true,
      isUserVerified: true,
      automaticPresenceSimulation: true,
    },
  });
  // Changes the answer without touching the registered key, so a test can go from refusal to
  // acceptance on the same reader.
  return async (isUserVerified) => {
    await cdp.send('WebAuthn.setUserVerified', { authenticatorId, isUserVerified });
  };
}

async function activerBio(page: Page): Promise<void> {
  const reglages = await ouvrirSecurite(page);
  // The fingerprint is the first line of the list, while choisirCode finds the code's line by its
  // text.
  await bouton(reglages.getByRole('listitem').first(), 'Activer').click();
  await expect(page.getByText('Activé sur tous vos appareils', { exact: true })).toBeVisible();
  await fermerSecurite(page);
}

async function partirEtRevenir(serveur: ServeurEssai, page: Page, ms: number): Promise<void> {
  // Plays the browser's part: changes the state, announces it, then returns the visibility of the
  // root at once, before a frame could pass.
  const montrer = (etat: 'hidden' | 'visible') =>
    page.evaluate((valeur) => {
      // Without configurable, the second call could not redefine the property and would throw.
      Object.defineProperty(document, 'visibilityState', { value: valeur, configurable: true });
      document.dispatchEvent(new Event('visibilitychange'));
      return getComputedStyle(document.documentElement).visibility;
    }, etat);
  // L'heure de la page s'arrête : l'absence dure `ms`, pas une de plus sur une machine lente, et une
  // page cachée ne reçoit pas d'images.
  serveur.horloge.avancer(10_000);
  const depart = serveur.horloge.maintenant();
  // pauseAt only goes forward; the ten seconds added just before give it room.
  await page.clock.pauseAt(depart);
  // The page must hide itself during the event, not later, since a hidden page may get no further
  // frame.
  expect(await montrer('hidden')).toBe('hidden');
  serveur.horloge.avancer(ms);
  // Counted from depart rather than read from the clock again, so the absence is exactly ms.
  await page.clock.setSystemTime(depart + ms);
  await montrer('visible');
  // Time runs again only after the page has learnt of its return, and must do so for the rest of
  // the test to have timers.
  await page.clock.resume();
}

test('code oublié : le mot de passe rouvre, et rien de l’espace ne reparaît entre-temps', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'admin');
  await choisirCode(page);
  await attendre15Minutes(serveur, page);
  // Un serveur qui tarde ne retient personne devant une page vide.
  await page.route('**/api/auth/deconnexion', () => undefined);
  // Set up before the click, this watch notes the address at each frame where the navigation is
  // visible. A single frame is enough to fail, where a check made afterwards would miss it.
  const vu = await page.evaluateHandle(() => {
    const chemins: string[] = [];
    const regarder = () => {
      const espace = document.querySelector('nav');
      if (espace && getComputedStyle(espace).visibility !== 'hidden') chemins.push(location.href);
      requestAnimationFrame(regarder);
    };
    regarder();
    return chemins;
  });
  await bouton(page, /^Code oublié/).click();
  await expect(page.locator('#mdp')).toBeVisible();
  // The list lives in the page and is read at the end. A full reload on the way to the login form
  // would have destroyed it.
  expect(await vu.jsonValue()).toEqual([]);
  await reentrer(serveur, page);
});

test('trois codes faux renvoient au mot de passe, qui rend ses essais au code', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'admin');
  await choisirCode(page);
  await attendre15Minutes(serveur, page);
  for (const reste of ['encore 2 essais', 'encore 1 essai.']) {
    // The right code is 2580, so each pass uses up one of the three tries: two are left, then one,
    // and the entry after the loop sends the person to the password.
    await page.keyboard.type('1470');
    await expect(verrou(page).getByRole('status')).toContainText(reste);
  }
  await page.keyboard.type('1470');
  // Dans la page, qui le garde : un avis couvrirait le champ du mot de passe.
  const raison = page.locator('form').getByRole('alert');
  await expect(raison).toContainText('3 codes faux : reconnectez-vous');
  await reentrer(serveur, page);
  // Changing the code first asks for the current one. With the tries still used up, 2580 would not
  // be recognised here.
  await bouton(await ouvrirSecurite(page), 'Changer').click();
  await expect(page.getByRole('heading', { name: 'Votre code' })).toBeVisible();
  await page.keyboard.type('2580');
  await expect(page.getByText('Code reconnu')).toBeVisible();
});

test('un code changé ailleurs vaut ici aussitôt, et l’ancien ne rouvre plus que hors ligne', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'tresoriere');
  await choisirCode(page);
  const autre = await serveur.nouvellePage('tresoriere');
  // Son premier verrou vérifie le code en ligne : cet appareil sait qu'il y en a un, pas lequel.
  await expect
    .poll(() => autre.evaluate(() => localStorage.getItem('wonsara_securite_compte')))
    .toContain('"code":true');
  // Ages both pages at once: autre locks now, and page is still locked when the old code is typed
  // into it further down.
  await serveur.avancer(15 * MINUTE + 30_000);
  await expect(verrou(autre).getByRole('dialog')).toBeVisible();
  await autre.context().setOffline(true);
  // Le flux, que le navigateur laisse ouvert, tombe aussi : une réponse partie avant ne dit plus la ligne revenue.
  serveur.essais.couperFlux(DEMO.tresoriere);
  await autre.keyboard.type('2580');
  // This device has yet to verify a code, so offline it can neither accept nor refuse this one.
  await expect(verrou(autre).getByRole('status')).toContainText('se vérifie en ligne');
  // Le verrou couvre tout, sauf ce qui dit pourquoi il ne s'ouvre pas.
  const etage = (selecteur: string) =>
    autre.locator(selecteur).evaluate((element) => Number(getComputedStyle(element).zIndex));
  // Une réponse en retard retire un instant la pastille.
  await expect(async () =>
    expect(await etage('w-bandeau-plateforme .hors')).toBeGreaterThan(await etage('w-fond-verrou')),
  ).toPass();
  await autre.context().setOffline(false);
  // The same digits open as soon as the network is back: the offline attempt did not count against
  // them.
  await autre.keyboard.type('2580');
  await expect(verrou(autre)).toHaveCount(0);

  await bouton(await ouvrirSecurite(autre), 'Changer').click();
  await expect(autre.getByRole('heading', { name: 'Code actuel' })).toBeVisible();
  await autre.keyboard.type('2580');
  await expect(autre.getByRole('heading', { name: 'Nouveau code' })).toBeVisible();
  await autre.keyboard.type('14701470');
  await expect(autre.getByText('Code enregistré')).toBeVisible();

  // Online, the old code is refused with the reason, not as an ordinary mistake.
  await page.keyboard.type('2580');
  await expect(verrou(page).getByRole('status')).toContainText('a changé sur un autre appareil');
  // Offline, page can only compare with what it knew before the change, so the old code still
  // opens.
  await page.context().setOffline(true);
  await page.keyboard.type('2580');
  await expect(verrou(page)).toHaveCount(0);
  await page.context().setOffline(false);
  await attendre15Minutes(serveur, page);
  // Back online and locked again, the device must accept the code chosen on the other one.
  await page.keyboard.type('1470');
  await expect(verrou(page)).toHaveCount(0);
});

test('un nouveau code dont la réponse se perd : l’ancien, tapé encore, permet d’en choisir un autre', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'tresoriere');
  await choisirCode(page);
  const reglages = await ouvrirSecurite(page);
  // Stops when the new code is asked for. It is used twice, and the second time proves that the
  // old code is still accepted after the failure.
  const changer = async () => {
    await bouton(reglages, 'Changer').click();
    await expect(page.getByRole('heading', { name: 'Code actuel' })).toBeVisible();
    await page.keyboard.type('2580');
    await expect(page.getByRole('heading', { name: 'Nouveau code' })).toBeVisible();
  };
  await changer();
  // Put in place after the current code has been accepted, so that the loss hits the saving of the
  // new one.
  await perdre(page, '/.netlify/functions/code-verrou');
  await page.keyboard.type('14701470');
  await expect(page.getByText('le code se choisit en ligne')).toBeVisible();
  // Leaves the failed choice, because changer starts from the button in the settings.
  await page.keyboard.press('Escape');
  await changer();
  await page.keyboard.type('36903690');
  await expect(page.getByText('Code enregistré')).toBeVisible();
  await fermerSecurite(page);
  await attendre15Minutes(serveur, page);
  // Neither 2580 nor 1470: the last code confirmed as saved is the one that counts.
  await page.keyboard.type('3690');
  await expect(verrou(page)).toHaveCount(0);
});

test('un code retiré ailleurs ne revient pas quand on le tape une dernière fois', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'membre');
  await choisirCode(page);
  await attendre15Minutes(serveur, page);
  // L'appareil n'entend plus rien : il ne sait pas que le code est retiré.
  await page.route('**/api/flux**', (route) => route.abort());
  // The route stops new connections only, so the stream already open is cut as well. In the other
  // order, the page could reconnect in between.
  serveur.essais.couperFlux(DEMO.membre);
  const autre = await serveur.nouvellePage('membre');
  await bouton(await ouvrirSecurite(autre), 'Retirer').click();
  await bouton(autre.getByRole('alertdialog'), 'Retirer').click();
  await expect(autre.getByText('Code à 4 chiffres retiré')).toBeVisible();

  // Unaware of the removal, the device still accepts the code it knows.
  await page.keyboard.type('2580');
  await attendreEspace(page);
  // Opening with the old code must not write it back to the server.
  expect(serveur.magasin.chercher({ collection: 'codesVerrou' })).toEqual([]);
  // Past the fifteen minutes, the space is still there: the device has learnt that no code
  // remains, and no longer locks.
  await serveur.avancer(16 * MINUTE);
  await attendreEspace(page);
});

test('un code tapé sur le verrou n’est pas entendu par le choix du code qu’il recouvre', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'tresoriere');
  await choisirCode(page);
  // The choice is left open on its first question, ready to listen to the same digits as the lock
  // that will cover it.
  await bouton(await ouvrirSecurite(page), 'Changer').click();
  await expect(page.getByRole('heading', { name: 'Code actuel' })).toBeVisible();
  await attendre15Minutes(serveur, page);
  await page.keyboard.type('1470');
  await expect(verrou(page).getByRole('status')).toContainText('encore 2 essais');
  // Under the lock, Escape must not close the choice either: its heading is checked after opening.
  await page.keyboard.press('Escape');
  await page.keyboard.type('2580');
  await expect(verrou(page)).toHaveCount(0);
  await expect(page.getByRole('heading', { name: 'Code actuel' })).toBeVisible();
  // Eight digits were typed on the lock, and not one may have been counted underneath.
  await expect(page.getByText('0 chiffre sur 4')).toBeVisible();
});

/**
 * Logs in with the admin's credentials, so it suits only the tests that use that account. The
 * address is checked first, to be sure the login page has replaced the space.
 */
async function reentrer(serveur: ServeurEssai, page: Page): Promise<void> {
  await expect(page).toHaveURL(/\/connexion$/);
  await seConnecter(page, serveur.acces.admin);
  await attendreEspace(page);
}

/**
 * Recognises the script that holds the lock screen by its content, read in dist, because its file
 * name does not tell. The app must have been built beforehand: a chunk absent from that folder
 * makes the reading throw. Addresses that are not chunks give false without any reading.
 */
const porteLeVerrou = (adresse: string) => {
  const { pathname } = new URL(adresse);
  const code = /\/chunk-[\w-]+\.js$/.test(pathname) && readFileSync(`dist${pathname}`, 'utf8');
  return !!code && code.includes('w-ecran-verrou');
};

test('le réseau perdu dès le premier écran, l’application se ferme et se rouvre pourtant', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'tresoriere');
  await choisirCode(page);
  // Listening starts before the reload, or the request could finish unnoticed.
  const venu = page.waitForEvent('requestfinished', (demande) => porteLeVerrou(demande.url()));
  await page.reload();
  await attendreEspace(page);
  // The network is cut only after the lock's script has arrived; from then on, the app must be
  // able to close and open without it.
  await venu;
  await page.context().setOffline(true);
  await attendre15Minutes(serveur, page);
  await page.keyboard.type('2580');
  await expect(verrou(page)).toHaveCount(0);
  // Une page dont les listes n'étaient pas arrivées le dit aussi.
  const bandeau = page.locator('w-bandeau-plateforme');
  await expect(bandeau.getByText('Pas de connexion internet', { exact: true })).toBeVisible();
});

test('sans le code de son écran, le verrou garde la page cachée et propose de recharger', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'tresoriere');
  await choisirCode(page);
  // Without this mark the reload is treated like a new tab, which opens locked. With it, an app
  // already opened would stay open, and the lock's script would not be needed.
  await page.evaluate(() => sessionStorage.removeItem('wonsara_onglet'));
  // Only the script of the lock fails; the others go through, so the app itself starts normally.
  await page.route(/\/chunk-[\w-]+\.js/, (route) =>
    porteLeVerrou(route.request().url()) ? route.abort() : route.continue(),
  );
  await page.reload();
  const message = page.getByRole('alert');
  await expect(message).toContainText("Un élément de l'application n'a pas pu se charger.");
  // getByRole ignores hidden elements, so 0 means that the navigation cannot be seen, even if it
  // is in the page.
  await expect(page.getByRole('navigation')).toHaveCount(0);
  // An expression with the same source is enough to remove the route. The next reload then gets
  // the script, and the lock appears.
  await page.unroute(/\/chunk-[\w-]+\.js/);
  await bouton(message, 'Recharger').click();
  await expect(verrou(page).getByRole('dialog')).toBeVisible();
});

test('l’empreinte activée sur un appareil se propose sur l’autre, et se coupe partout', async ({
  page,
  serveur,
}) => {
  await brancherDoigt(page);
  await serveur.connecter(page, 'admin');
  // Emptying session storage makes the reload start like a new session, where the proposal is
  // expected.
  await page.evaluate(() => sessionStorage.clear());
  await page.reload();
  await attendreEspace(page);
  // The proposal does not come with the page: time has to move on a little before it opens.
  await serveur.avancer(900);
  const proposition = page.getByRole('dialog', { name: 'Protégez votre compte' });
  await expect(proposition).toContainText('Administrateur et trésorier');
  await bouton(proposition, /^Activer/).click();
  await expect(page.getByText('Verrou activé sur cet appareil')).toBeVisible();

  // Opened without an account, because this device has to go through the login form itself.
  const autre = await serveur.nouvellePage();
  await brancherDoigt(autre);
  await autre.goto('/connexion');
  await reentrer(serveur, autre);
  await serveur.avancer(900);
  // The account is already protected elsewhere, so the second device gets another dialog, which
  // offers to activate the lock on it too.
  const suite = autre.getByRole('dialog', { name: 'Votre compte est protégé' });
  await bouton(suite, 'Activer sur cet appareil').click();
  await expect(autre.getByText('Verrou activé sur cet appareil')).toBeVisible();

  await bouton(await ouvrirSecurite(page), 'Désactiver').click();
  await bouton(page.getByRole('alertdialog'), 'Désactiver').click();
  // L'autre appareil vient d'écrire son choix : cinq secondes durant, il prend le refus pour un écho.
  await serveur.avancer(6_000);
  // The first line is the fingerprint's. Nothing was done on this device: the change made on the
  // other one must have reached it.
  await expect((await ouvrirSecurite(autre)).getByRole('listitem').first()).toContainText(
    'Pas activé',
  );
});
