/*
 * Exercises the reminders page: in-app notifications, phone alerts and WhatsApp messages,
 * including sends that are cut, retried or resumed. Most tests read the number of recipients from
 * the button, send, then compare that number with the messages deposited in the store and with the
 * entries added to the sent list. Entries are counted against a snapshot taken before the send, so
 * that snapshot has to come first. Failures are staged either on the server, by losing replies, or
 * in the browser, by holding or aborting requests.
 */
import type { Page } from '@playwright/test';
import type {
  LigneJournal,
  MessageBoite,
  MessageEnvoye,
} from '../commun/regles/enregistrements.ts';
import { bouton, expect, GROUPES, test, type ServeurEssai } from './base.ts';

const groupeId = GROUPES.dahira.id;
/**
 * Used in two ways: as the path whose replies the server loses, and as the end of a URL pattern
 * when a test intercepts the request in the browser.
 */
const ECRIRE = '/api/bd/ecrire';

/** Les messages que la page a déposés ; ceux de la démonstration n'ont pas d'auteur. */
const deposes = (serveur: ServeurEssai) =>
  serveur
    .lire<MessageBoite>('rappels')
    .filter(({ envoiId }) => envoiId && serveur.magasin.champs('rappelsEnvois', envoiId)?.['par']);
/** Les envois qui s'ajoutent à ceux d'avant. */
function suivreEnvoyes(serveur: ServeurEssai): () => MessageEnvoye[] {
  const tous = () => serveur.lire<MessageEnvoye>('messagesEnvoyes');
  // The ids are frozen here, while the returned function reads the store afresh. Call this before
  // sending: an entry already present at this point is never reported.
  const avant = new Set(tous().map(({ id }) => id));
  return () => tous().filter(({ id }) => !avant.has(id));
}

/** Un membre qui n'a rien payé. */
const NDELLA = 'ndella00000000000001';
/**
 * The id is fixed, so a test can find the member again. Only the phone varies: a full number
 * allows WhatsApp, an empty one makes the list offer to add it.
 */
const ecrireNdella = (serveur: ServeurEssai, tel: string) =>
  serveur.ecrire('members', NDELLA, {
    groupeId,
    prenom: 'Ndella',
    nom: 'Sy',
    matricule: '0',
    montant: 2000,
    actif: true,
    profil: 'membre',
    tel,
    indicatif: '221',
  });

/**
 * Matches only while the button shows a count. During a send or with nobody ticked its label
 * differs, so finding this button also tells that the page is ready.
 */
const notifier = (page: Page) => bouton(page, /^Notifier \d+ membres?$/);
const confirmer = async (page: Page) => {
  await notifier(page).click();
  await bouton(page.getByRole('alertdialog'), 'Notifier').click();
};
/**
 * Takes the first run of digits: « Notifier 12 membres » gives 12. Without digits the result is
 * NaN, which equals no expected count.
 */
const nombre = async (page: Page) => Number(/\d+/.exec(await notifier(page).innerText())?.[0]);

test('un rappel dont la réponse se perd se renvoie : chaque retardataire le reçoit une fois', async ({
  page,
  serveur,
}) => {
  const envoyes = suivreEnvoyes(serveur);
  await serveur.connecter(page, 'tresoriere', '/g/rappels');
  const retards = await nombre(page);
  // With a single recipient, « each one once » would prove little, and the plural notice expected
  // below would not match.
  expect(retards).toBeGreaterThan(1);
  // Le message est déposé, mais la page ne le sait pas, même après ses propres essais.
  serveur.essais.perdreReponse(ECRIRE, 20);
  await confirmer(page);
  // The page cannot report success here, so the store is asked whether everything was deposited
  // before the failure message is awaited.
  await expect.poll(() => deposes(serveur).length).toBe(retards);
  await serveur.avancerJusqua(page.getByText('Le serveur ne répond pas'));
  await serveur.retablir();

  await confirmer(page);
  await expect(page.getByText(/^Message déposé dans l'app de \d+ membres/)).toBeVisible();
  const recus = deposes(serveur);
  expect(recus).toHaveLength(retards);
  // Both counts are needed. With 5 late members, 10 messages would fail the length check, and 5
  // messages to 4 people would fail this one.
  expect(new Set(recus.map(({ membreId }) => membreId)).size).toBe(retards);
  // Two confirmations, yet one entry: the second completes the first send instead of opening
  // another.
  await expect.poll(envoyes).toHaveLength(1);
  expect(envoyes()[0]).toMatchObject({ type: 'rappel', nb: retards, portee: 'groupe' });
});

test('un message que le navigateur refait de lui-même alerte aussi les téléphones', async ({
  page,
  serveur,
}) => {
  const envoyes = suivreEnvoyes(serveur);
  await serveur.connecter(page, 'tresoriere', '/g/rappels');
  const retards = await nombre(page);
  serveur.essais.perdreReponse(ECRIRE);
  // Listening starts before the click; a request that left earlier would be missed.
  const alertes = page.waitForRequest('**/notifier-rappel');
  await confirmer(page);
  // There is no second confirmation in this test: the page has to get past the lost reply by
  // itself.
  await expect(page.getByText(`Message déposé dans l'app de ${retards} membres`)).toBeVisible();
  expect((await alertes).postDataJSON()).toMatchObject({ groupeId });
  expect(deposes(serveur)).toHaveLength(retards);
  await expect.poll(envoyes).toHaveLength(1);
});

test('coupé après le dépôt, un rappel repris ne double personne, et le journal le dit', async ({
  page,
  serveur,
}) => {
  const envoyes = suivreEnvoyes(serveur);
  const notes = () =>
    serveur
      .lire<LigneJournal>('journal')
      .filter(({ texte }) => /^Notification «/.test(texte ?? ''));
  const avant = notes().length;
  await serveur.connecter(page, 'tresoriere', '/g/rappels');
  const retards = await nombre(page);
  // Only the phone alert is cut; the deposit goes through, as the counts checked after the notice
  // show.
  await page.route('**/notifier-rappel', (route) => route.abort());
  await confirmer(page);
  await serveur.avancerJusqua(page.getByText(/l'alerte sur les téléphones n'a pas pu partir$/));
  await page.unroute('**/notifier-rappel');
  expect([deposes(serveur).length, envoyes().length]).toEqual([retards, 1]);

  // Un autre mois est dû, et quelqu'un de plus est en retard : les messages ne sont plus les mêmes.
  ecrireNdella(serveur, '77 123 45 67');
  const [premier] = deposes(serveur);
  // The name and the amount change for someone already served, so a message rebuilt now would
  // differ from the one received. Recognising repeats by their text would send a second one.
  serveur.ecrire('members', premier!.membreId!, { montant: 99_000, prenom: 'Adama' });
  // The page must have taken in the new member before the confirmation, or the send would go to
  // the former list.
  await expect(notifier(page)).toHaveText(`Notifier ${retards + 1} membres`);
  await confirmer(page);
  const avis = page.getByText(`Message déposé dans l'app de ${retards + 1} membres`);
  await expect(avis).toBeVisible();
  // Il laisse voir le bouton collé en bas de la page.
  const sousAvis = async () => {
    const [dit, touche] = await Promise.all([avis.boundingBox(), notifier(page).boundingBox()]);
    // Top of the button minus bottom of the notice. A notice at 500 with a height of 40 and a
    // button at 560 leave 20; zero or less means they touch or overlap.
    return touche!.y - dit!.y - dit!.height;
  };
  // Polled, so that a notice still moving has time to settle.
  await expect.poll(sousAvis).toBeGreaterThan(0);
  const recus = deposes(serveur).map(({ membreId }) => membreId);
  expect([recus.length, new Set(recus).size]).toEqual([retards + 1, retards + 1]);
  // La ligne du premier envoi ne compte pas Ndella : le sien a la sienne.
  expect(envoyes().map(({ nb, cible }) => [nb, cible?.id])).toEqual(
    expect.arrayContaining([
      [retards, undefined],
      [1, NDELLA],
    ]),
  );
  // The check above ignores extra entries, so the exact number is fixed here: two sends and two
  // journal lines.
  expect([envoyes().length, notes().length - avant]).toEqual([2, 2]);
});

test('quitter la page pendant l’envoi et y revenir : la notification finit, et ne part qu’une fois', async ({
  page,
  serveur,
}) => {
  const envoyes = suivreEnvoyes(serveur);
  await serveur.connecter(page, 'tresoriere', '/g/rappels');
  const retards = await nombre(page);
  let laisserPasser = () => {};
  // The executor runs at once, so the empty function above is replaced by the real release before
  // any request can be held.
  const retenue = new Promise<void>((passer) => (laisserPasser = passer));
  await page.route(`**${ECRIRE}`, async (route) => {
    // Only writes that mention the messages wait; the others go through, so the rest of the page
    // keeps working.
    if (route.request().postData()?.includes('"rappels"')) await retenue;
    await route.continue();
  });
  await confirmer(page);
  await expect(bouton(page, 'Envoi…')).toBeDisabled();
  await page.getByRole('link', { name: 'Accueil' }).first().click();
  await expect(page).toHaveURL(/accueil/);
  await page.goBack();
  // Still sending after the round trip: the state of the send must outlive the page that started
  // it.
  await expect(bouton(page, 'Envoi…')).toBeDisabled();
  laisserPasser();
  await expect(notifier(page)).toBeEnabled();
  await expect(page.getByText(/^Message déposé dans l'app de \d+ membres/)).toBeVisible();
  expect(deposes(serveur)).toHaveLength(retards);
  await expect.poll(envoyes).toHaveLength(1);
});

test('WhatsApp s’ouvre au bon numéro, avec le message de ce membre', async ({ page, serveur }) => {
  ecrireNdella(serveur, '77 123 45 67');
  const envoyes = suivreEnvoyes(serveur);
  // Set on the context and not on the page, so that it also answers the new window, without
  // leaving the machine.
  await page.context().route('https://wa.me/**', (route) => route.fulfill({ body: 'WhatsApp' }));
  await serveur.connecter(page, 'tresoriere', '/g/rappels');
  await page.getByRole('radio', { name: /^Les deux/ }).click();
  const ouverte = page.waitForEvent('popup');
  await bouton(page, /^Envoyer par WhatsApp à Ndella/).click();
  const discussion = await ouverte;
  await discussion.waitForURL(/wa\.me/);
  const adresse = new URL(discussion.url());
  // Country code 221 followed by 77 123 45 67 without its spaces, and no plus sign.
  expect(adresse.pathname).toBe('/221771234567');
  expect(adresse.searchParams.get('text')).toMatch(
    /^Bonjour Ndella, ici Dahira .* Il vous reste \d+ mois de cotisation/,
  );
  await expect(bouton(page, /^Renvoyer par WhatsApp à Ndella/)).toBeVisible();
  await expect.poll(envoyes).toHaveLength(1);
  expect(envoyes()[0]).toMatchObject({ type: 'whatsapp', cible: { id: NDELLA } });
  // La journée continue après un rechargement, et un second message ne s'ajoute pas à la liste.
  await page.reload();
  // Chosen again because the reload brings back the default view. The button must still say «
  // Renvoyer », which shows that the earlier send was remembered.
  await page.getByRole('radio', { name: /^Les deux/ }).click();
  await bouton(page, /^Renvoyer par WhatsApp à Ndella/).click();
  await expect(page.getByText(/^1\/\d+ envoyé par WhatsApp/)).toBeVisible();
  // Sending twice to the same person leaves one entry, as the progress above still counts one.
  expect(envoyes()).toHaveLength(1);
});

test('ce qu’un membre lit chez lui se voit lu dans les messages envoyés @strict', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'tresoriere', '/g/rappels');
  await page.getByLabel('Modèle').selectOption('Événement à venir');
  await page.getByLabel('Tout cocher pour la notification').uncheck();
  // With nobody ticked, the button changes its label and is disabled, so an empty send cannot
  // start.
  await expect(bouton(page, 'Cochez au moins un membre')).toBeDisabled();
  await page.getByLabel('Rechercher un destinataire').fill('diop khady');
  await page.getByRole('checkbox', { name: 'Notifier Khady Diop' }).check();
  await confirmer(page);
  await expect(page.getByText(/^Message déposé dans l'app de 1 membre/)).toBeVisible();
  await page.getByRole('link', { name: 'Envoyés' }).click();
  const envoi = page.getByRole('listitem').filter({ hasText: 'à Khady Diop' }).first();
  await expect(envoi.getByLabel('pas lu par le membre')).toBeVisible();

  const chezElle = await serveur.nouvellePage('membre', '/m/notifications');
  await bouton(chezElle, /Bonjour Khady, .* vous rappelle/)
    .first()
    .click();
  // Exact, because « pas lu par le membre » contains « lu par le membre » and would match too
  // early. The treasurer's page is not reloaded: the change has to reach it by itself.
  await expect(envoi.getByLabel('lu par le membre', { exact: true })).toBeVisible();
});

test('un numéro manquant s’ajoute depuis la liste', async ({ page, serveur }) => {
  ecrireNdella(serveur, '');
  await serveur.connecter(page, 'tresoriere', '/g/rappels');
  await bouton(page, /^Ajouter le numéro de Ndella/).click();
  const volet = page.getByRole('dialog', { name: 'Ajouter le numéro' });
  const champ = volet.getByLabel('Numéro de téléphone');
  await expect(champ).toBeFocused();
  // Eight digits, one short of what this country expects.
  await champ.pressSequentially('77123456');
  await champ.press('Enter');
  await expect(volet.getByRole('alert')).toHaveText(
    'Le numéro doit avoir 9 chiffres pour ce pays (8 saisis).',
  );
  // Typed after what is already there, where fill would replace it: 77123456 becomes 771234567,
  // nine digits.
  await champ.pressSequentially('7');
  await champ.press('Enter');
  await expect(volet).toBeHidden();
  await expect(page.getByText('+221 77 123 45 67')).toBeVisible();
  expect(serveur.magasin.champs('members', NDELLA)).toMatchObject({
    tel: '77 123 45 67',
    indicatif: '221',
  });
});

test.describe('2 000 destinataires', () => {
  // Applies to this block only; the other tests keep the usual data.
  test.use({ semence: { taille: 2000, mois: 2 } });

  test('la liste se remplit en défilant, et un envoi interrompu reprend où il était', async ({
    page,
    serveur,
  }) => {
    test.slow();
    await serveur.connecter(page, 'tresoriere', '/g/rappels');
    await bouton(page, 'En retard').click();
    await page.getByRole('option', { name: 'Tous les membres' }).click();
    const total = await nombre(page);
    expect(total).toBeGreaterThan(1900);
    const rangs = page.getByRole('checkbox', { name: /^Notifier / });
    await expect(rangs).toHaveCount(30);
    await bouton(page, 'Voir les destinataires suivants').click();
    // The list scrolls inside its own element, so the page's scroll position would not load more
    // rows.
    await page.locator('w-wa-liste ul').evaluate((ul) => ul.scrollTo(0, ul.scrollHeight));
    await expect(rangs).toHaveCount(70);

    // Le deuxième lot n’arrive pas : l'envoi s'arrête au premier.
    let lots = 0;
    // The counter moves only for writes that carry messages, thanks to the order of the
    // conditions. The second is aborted; the third and later ones pass, so the same route can stay
    // in place for the resumed send.
    await page.route(`**${ECRIRE}`, (route) =>
      route.request().postData()?.includes('"rappels"') && ++lots === 2
        ? route.abort()
        : route.continue(),
    );
    await confirmer(page);
    await expect(page.getByText('Le serveur ne répond pas')).toBeVisible();
    expect(deposes(serveur).length).toBeLessThan(500);
    // The reload wipes the page's memory, so the resumed send cannot rely on variables kept there.
    await page.reload();
    await confirmer(page);
    await expect(page.getByText(`Message déposé dans l'app de ${total} membres`)).toBeVisible({
      timeout: 30_000,
    });
    // Distinct people and total messages must both equal the announced number: nobody forgotten by
    // the cut, nobody served twice.
    expect(new Set(deposes(serveur).map(({ membreId }) => membreId)).size).toBe(total);
    expect(deposes(serveur)).toHaveLength(total);
  });
});
