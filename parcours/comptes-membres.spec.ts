/*
 * Drives the members' records of a group through the browser: adding someone, proposing another
 * phone number, giving and withdrawing the administrator role. Each test reaches the form through
 * ouvrirFiche, acts as a user would, then compares the screen with the server's store. That second
 * look matters because a write whose reply was lost may well have taken place. When the holder
 * must answer, a second page signed in as that person works against the same server while the
 * first stays open.
 */
import type { Locator, Page } from '@playwright/test';
import { bouton, DEMO, expect, GROUPES, perdre, test, type ServeurEssai } from './base.ts';

/**
 * The group's code is called matricule here; a member's own number has the same field name in the
 * store, hence the renaming to numero in the administrator test.
 */
const { id: groupeId, code: matricule } = GROUPES.dahira;

/** Ouvre la fiche d'un membre ; sans nom, celle d'un nouveau. */
async function ouvrirFiche(page: Page, nom?: string): Promise<Locator> {
  await page.getByRole('button', { name: nom ?? 'Ajouter un membre', exact: true }).click();
  const fiche = page.getByRole('dialog', { name: nom ? `Fiche de ${nom}` : 'Nouveau membre' });
  await expect(fiche).toBeVisible();
  const crayon = bouton(fiche, 'Modifier la fiche');
  const champ = fiche.locator('#fi-tel');
  // Waits for whichever comes first, the pencil or the phone field. The isVisible call that
  // follows answers at once without waiting, so asking too early would skip the pencil and leave
  // the form closed. The first() is needed because both may match together.
  await expect(crayon.or(champ).first()).toBeVisible();
  if (await crayon.isVisible()) await crayon.click();
  // Callers can fill the form straight away: the record is returned only once its phone field is
  // on screen.
  await expect(champ).toBeVisible();
  return fiche;
}

/**
 * Reads the store again at each call, so a value kept from before can be compared with the current
 * one. An absent record gives an empty object, whose fields read as undefined.
 */
const membre = ({ magasin }: ServeurEssai, id: string) => magasin.champs('members', id) ?? {};

test('un membre ajouté malgré des réponses perdues entre par un code et choisit son mot de passe', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'tresoriere', '/g/membres');
  // Sans la liste, son matricule ne se choisit pas encore.
  await expect(page.getByText('Khady Diop').first()).toBeVisible();
  const fiche = await ouvrirFiche(page);
  await fiche.locator('#fi-prenom').fill('Binta Sow');
  await fiche.locator('#fi-tel').fill('771239876');
  await fiche.locator('#fi-montant').fill('2000');
  const creer = bouton(fiche, 'Créer le membre');
  const ajoute = fiche.getByText('Membre Binta Sow ajouté');

  await perdre(page, '/api/auth/creer', 1);
  await creer.click();
  await expect(fiche.getByRole('alert')).toBeVisible();
  // Sa fiche est écrite, et rien ne le dit : ni la réponse, ni la relecture.
  let perdues = 0;
  await page.route('**/api/bd/{ecrire,get}', async (route) => {
    // Requests pass until the first write arrives. That write takes the counter to 1, and from
    // then on the re-readings are lost as well, which is why the test waits for a count above 1.
    if (!perdues && !route.request().url().endsWith('/ecrire')) return route.continue();
    perdues++;
    // Fetching first lets the server do the work; aborting afterwards hides the result from the
    // page. Aborting alone would simulate a request that never arrived.
    await route.fetch();
    await route.abort();
  });
  await creer.click();
  // Le refus d'avant est encore à l'écran quand on touche : attendre que cet essai-ci soit loin.
  await expect.poll(() => perdues).toBeGreaterThan(1);
  await expect(fiche.getByRole('alert')).toBeVisible();
  await page.unrouteAll();
  // Après deux échecs, l'application se dit hors ligne jusqu'à ce que le serveur lui réponde.
  await expect(async () => {
    // The button may be gone if an earlier pass succeeded, so it is pressed only when visible. The
    // short timeouts make a failed pass end quickly and let the block start again.
    if (await creer.isVisible()) await creer.click({ timeout: 1000 });
    await expect(ajoute).toBeVisible({ timeout: 3000 });
  }).toPass();
  const siens = serveur.magasin
    .chercher({ collection: 'members', filtres: [['groupeId', '==', groupeId]] })
    .filter(({ data }) => data['prenom'] === 'Binta Sow');
  // The form was sent at least twice and the write had already gone through once, yet the group
  // must hold a single record under this name.
  expect(siens).toHaveLength(1);
  // Set on the whole context because the link opens in another page, which a route placed on this
  // one would not cover. The canned answer keeps the test off the network.
  await page.context().route('https://wa.me/**', (route) => route.fulfill({ body: 'WhatsApp' }));
  const whatsapp = page.waitForEvent('popup');
  await bouton(fiche, 'Envoyer sa fiche').click();
  // The number typed as 771239876 gains the prefix 221 in the address.
  await (await whatsapp).waitForURL(/wa\.me\/221771239876.*reinit/);

  const sienne = await serveur.nouvellePage();
  await sienne.goto(`/acces?code=${matricule}`);
  // The same number as 771239876, with spaces: the grouping must not prevent the member from being
  // recognised.
  await sienne.getByLabel('Numéro WhatsApp').fill('77 123 98 76');
  await bouton(sienne, 'Se connecter').click();
  await expect(sienne.getByRole('heading', { name: 'Saisissez le code' })).toBeVisible();
  // Read once the screen asks for the code; earlier, the box might not hold it yet.
  await sienne.getByLabel('Code à 6 chiffres').fill(serveur.boite.dernier()?.code ?? '');
  await sienne.locator('#nmNouv').fill('tabaski-2026');
  await sienne.locator('#nmConf').fill('tabaski-2026');
  await sienne.locator('#nmConf').press('Enter');
  await expect(sienne).toHaveURL(/\/m\/accueil$/);
});

test('le numéro proposé ne change que par le bouton de la notification du titulaire', async ({
  page,
  serveur,
}) => {
  const avant = membre(serveur, DEMO.membre)['tel'];
  await serveur.connecter(page, 'tresoriere', '/g/membres');
  const fiche = await ouvrirFiche(page, 'Khady Diop');
  const tel = fiche.locator('#fi-tel');
  await tel.fill('771112233');
  // Leaving the field is what sends the proposal; typing alone sends nothing.
  await tel.blur();
  await expect(fiche.getByText('En attente')).toBeVisible();
  await expect(fiche.getByText('+221 77 111 22 33')).toBeVisible();
  // The proposed number appears as pending only, and the field returns to the one still in force.
  await expect(tel).toHaveValue(String(avant));

  // L'adresse du bouton, ouverte à la main, ne fait que poser la question.
  const { id } = membre(serveur, DEMO.membre)['telAttente'] as { id: string };
  const sienne = await serveur.nouvellePage('membre', `/?confirmer=${id}`);
  const question = sienne.getByRole('alertdialog', { name: 'Changer votre numéro' });
  await expect(question).toContainText('par +221 77 111 22 33');
  await sienne.keyboard.press('Escape');
  await expect(question).toBeHidden();
  // Closing the question with Escape must not count as consent, so the stored number is the one
  // from before.
  expect(membre(serveur, DEMO.membre)['tel']).toBe(avant);

  // Le travailleur de service retient le bouton touché, puis ouvre son adresse.
  await sienne.evaluate(async (url) => {
    const cache = await caches.open('wonsara-geste');
    // Sur une machine locale, l'application efface d'habitude ce que le travailleur laisse.
    localStorage.setItem('wonsara_sw_local', '1');
    // This entry takes the place of the one the worker would leave after a press: the action, the
    // address to open and the time of the gesture.
    const geste = { action: 'confirmer', url, t: Date.now() };
    await cache.put('/__geste', Response.json(geste));
  }, `${serveur.adresse}/?confirmer=${id}`);
  // The same address as the one that only asked the question; the difference is the gesture now
  // waiting in the cache.
  await sienne.goto(`/?confirmer=${id}`);
  await expect(sienne.getByText('Numéro de téléphone confirmé')).toBeVisible();
  // The treasurer's page was not touched or reloaded: the confirmed number has to reach it by
  // itself.
  await expect(tel).toHaveValue('77 111 22 33');
  await expect(fiche.getByText('En attente')).toBeHidden();
});

test('un administrateur se nomme, même sa réponse perdue, et se retire', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'admin', '/g/membres');
  const confirmer = (nom: string) => bouton(page.getByRole('alertdialog'), nom).click();

  const avant = membre(serveur, DEMO.superviseur);
  const fiche = await ouvrirFiche(page, 'Ousmane Sy');
  const profil = fiche.getByLabel('Profil');
  await profil.selectOption('admin');
  // Choosing a role only opens a question, and the list keeps showing the old role until the
  // answer.
  await expect(profil).toHaveValue('superviseur');
  // L'appareil note aussi sa fiche, puis sa ville, à la même adresse : ce n'est pas elle qui se perd.
  await expect
    .poll(() =>
      serveur.magasin.chercher({ collection: 'sessions', filtres: [['uid', '==', DEMO.admin]] }),
    )
    .toMatchObject([{ data: { lieu: { ville: 'Dakar' } } }]);
  // La réponse se perd : confirmer de nouveau finit, sans dire qu'il existe déjà.
  await perdre(page, '/api/bd/ecrire');
  await confirmer('Nommer administrateur');
  await expect(page.getByRole('alertdialog').getByRole('alert')).toBeVisible();
  // The role was recorded although its reply was lost, so the list already shows it while the
  // dialog still reports a failure.
  await expect(profil).toHaveValue('admin');
  await confirmer('Nommer administrateur');
  await expect(page.getByRole('alertdialog')).toBeHidden();
  expect(serveur.magasin.champs('admins', DEMO.superviseur)).toMatchObject({ groupeId });

  await profil.selectOption('tresorier');
  await confirmer('Retirer le rôle');
  await expect(profil).toHaveValue('tresorier');
  // Leaving the role removes the administrator record altogether: champs returns null when there
  // is no document.
  expect(serveur.magasin.champs('admins', DEMO.superviseur)).toBeNull();
  // Going up and back down must leave the phone, number and amount exactly as they were.
  const { tel, matricule: numero, montant } = avant;
  expect(membre(serveur, DEMO.superviseur)).toMatchObject({ tel, matricule: numero, montant });
});

test('le pays se choisit avant le numéro : c’est le numéro entier qui se propose', async ({
  page,
  serveur,
}) => {
  const avant = String(membre(serveur, DEMO.membre)['tel']);
  await serveur.connecter(page, 'tresoriere', '/g/membres');
  const fiche = await ouvrirFiche(page, 'Khady Diop');
  const tel = fiche.locator('#fi-tel');
  // Enter picks the country found by the search, and focus must come back to the number, so the
  // holder's number is not proposed again just because a country was chosen.
  const choisir = async (pays: string) => {
    await fiche.getByRole('button', { name: /^Indicatif du pays/ }).click();
    await fiche.getByLabel('Rechercher un pays').fill(pays);
    await fiche.getByLabel('Rechercher un pays').press('Enter');
    await expect(tel).toBeFocused();
  };
  await tel.focus();
  await choisir('Mali');
  await choisir('Sénégal');
  // Going to Mali and back to Sénégal must neither alter the number nor reformat it.
  await expect(tel).toHaveValue(avant);
  await choisir('France');
  await tel.fill('0612345678');
  // France and ten digits are already in place, but the field still has focus, so nothing may be
  // pending yet. Leaving it then proposes the whole number: 0612345678 becomes +33 6 12 34 56 78,
  // without its leading zero.
  expect(membre(serveur, DEMO.membre)['telAttente']).toBeUndefined();
  await tel.blur();
  await expect(fiche.getByText('+33 6 12 34 56 78')).toBeVisible();
  expect(membre(serveur, DEMO.membre)['tel']).toBe(avant);
});
