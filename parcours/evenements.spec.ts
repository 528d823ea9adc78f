/*
 * Puts the management of events and commissions through lost answers, simultaneous writes and a
 * deletion that crosses a payment. The tests act on the screen, disturb the write request or the
 * store at a chosen moment, then count the records to show that nothing was lost or doubled. Some
 * screens wait on the server's time, so the tests move it forward themselves until the expected
 * text appears.
 */
import type { Evenement, MessageBoite } from '../commun/regles/enregistrements.ts';
import { DEMO, GROUPES, bouton, expect, test, type ServeurEssai } from './base.ts';

const ECRIRE = '/api/bd/ecrire';

/**
 * Gives a list rather than one event, so that a test can see a duplicate as well as an absence.
 */
const evenement = (serveur: ServeurEssai, nom: string) =>
  serveur.lire<Evenement>('evenements').filter((e) => e.nom === nom);

/** Elle n'a encore rien reçu. */
const CONFERENCE = 'Conférence de fin d’année';

test('créer un événement avec son affiche, malgré une réponse perdue', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'tresoriere', '/g/evenements?creer=1&date=2026-04-18');
  const volet = page.getByRole('dialog', { name: 'Créer un événement' });
  await expect(volet.getByLabel('Nom de l')).toBeFocused();
  // Le volet s'ouvre avant que le groupe soit arrivé.
  await expect(page.getByText('Ndogou du dahira').first()).toBeVisible();
  // Sent without a name on purpose: the panel must stay open and say what is missing.
  await bouton(volet, 'Créer l').click();
  await expect(volet.getByRole('alert')).toHaveText("Donnez un nom à l'événement.");

  await volet.getByLabel('Nom de l').fill('Gamou de Keur Salam');
  await volet.getByRole('textbox', { name: 'Date limite' }).fill('2026-04-10');
  await volet.getByLabel('Montant demandé').fill('5000');
  const image = { name: 'a.png', mimeType: 'image/png', buffer: await page.screenshot() };
  await volet.locator('input[type=file]').setInputFiles(image);
  // The date was never typed, it comes from the address: 18 April, and the text announces the
  // 21st, three days later.
  await expect(volet.getByText(/jusqu.au mardi 21 avril/)).toBeVisible();
  serveur.essais.perdreReponse(ECRIRE);
  await bouton(volet, 'Créer l').click();
  await serveur.avancerJusqua(page.getByText('Événement créé — annonce aux membres'));

  const crees = evenement(serveur, 'Gamou de Keur Salam');
  // Compared with a list of one, the result must hold exactly one event: a request repeated after
  // the lost answer must not create a second.
  expect(crees).toMatchObject([
    { montant: 5000, date: '2026-04-18', dateLimite: '2026-04-10', annonce: { statut: 'prevue' } },
  ]);
  // The poster is a separate record, stored under the event's own identifier.
  expect(serveur.magasin.lire('affichesEvenements', crees[0]!.id).exists).toBe(true);
  await bouton(page, /^Agrandir l.affiche de Gamou de Keur Salam/).click();
  await expect(page.getByRole('dialog', { name: 'Affiche de Gamou' })).toBeVisible();
});

test('trois participations enregistrées au même instant comptent toutes', async ({
  page,
  serveur,
}) => {
  const [{ id } = { id: '' }] = evenement(serveur, CONFERENCE);
  const adresse = `/g/evenements?evt=${id}&participer=1`;
  await serveur.connecter(page, 'tresoriere', adresse);
  const pages = [page, await serveur.nouvellePage('admin', adresse)];
  for (const [i, p] of pages.entries()) {
    const membre = p.getByRole('combobox', { name: 'Membre *' });
    await expect(membre).toBeFocused();
    // Chacun prend un autre membre de la liste.
    for (let rang = 0; rang < i; rang++) await membre.press('ArrowDown');
    await membre.press('Enter');
    await expect(membre).toHaveValue(/ · /);
    // The amounts differ, 1000 for the first page and 2000 for the second, so that a missing one
    // can be named at the end.
    await p.getByLabel('Montant versé').fill(`${i + 1}000`);
  }
  // Le troisième a payé en ligne : le serveur ajoute sa part de lui-même.
  const enLigne = { id: 'p1', membreId: DEMO.membre, montant: 3000, date: '2026-03-10' };
  // A union adds its element to the list already stored; a plain list would replace the other
  // contributions.
  const contributions = { __fv: 'arrayUnion', v: [enLigne] };
  // The clicks are started but not awaited, so the server's own write goes out while they are
  // under way. Awaiting them here would put the three writes in a row and test nothing.
  const ajouts = pages.map((p) => bouton(p, 'Enregistrer').click());
  serveur.magasin.ecrire([
    { collection: 'evenements', id, type: 'update', data: { contributions } },
  ]);
  await Promise.all(ajouts);
  // Both pages must reach 1000 + 2000 + 3000 = 6000, including the shares they did not enter
  // themselves.
  for (const p of pages) await expect(p.getByText('Total collecté')).toContainText(/6\s000/);
  const [conference] = evenement(serveur, CONFERENCE);
  // The default sort compares text, which gives the right order here since the three amounts have
  // the same number of digits.
  expect(conference?.contributions?.map((c) => c.montant).sort()).toEqual([1000, 2000, 3000]);
  const journal = serveur.magasin.chercher({
    collection: 'journal',
    filtres: [['groupeId', '==', GROUPES.dahira.id]],
  });
  const racontees = journal.map(({ data }) => String(data['texte']));
  for (const somme of [
    /^Participation de .* : 1\s000\sFCFA$/,
    /^Participation de .* : 2\s000\sFCFA$/,
  ]) {
    // One line of the journal for each participation entered by hand: saving again after a
    // conflict must not tell it twice.
    expect(racontees.filter((texte) => somme.test(texte))).toHaveLength(1);
  }
});

test('une participation que le navigateur refait de lui-même compte une fois, et se dit au membre @strict', async ({
  page,
  serveur,
}) => {
  const [{ id } = { id: '' }] = evenement(serveur, CONFERENCE);
  await serveur.connecter(page, 'tresoriere', `/g/evenements?evt=${id}&participer=1`);
  const membre = page.getByRole('combobox', { name: 'Membre *' });
  await expect(membre).toBeFocused();
  await membre.fill('Khady Diop');
  await membre.press('Enter');
  // Le point des milliers n'en fait pas sept francs.
  await page.getByLabel('Montant versé').fill('');
  // Typed key by key, so the field handles the point as it would from a keyboard; the stored
  // amount must be 7000.
  await page.getByLabel('Montant versé').pressSequentially('7.000');
  serveur.essais.perdreReponse(ECRIRE);
  await bouton(page, 'Enregistrer').click();
  await expect(page.getByText('Participation de Khady Diop enregistrée')).toBeVisible();
  const avis = () =>
    serveur
      .lire<MessageBoite>('rappels')
      .filter((m) => m.membreId === DEMO.membre && m.texte?.includes(CONFERENCE));
  // The member's message may come after the confirmation on screen, hence the polling. One message
  // is expected, even though the request was repeated.
  await expect.poll(avis).toHaveLength(1);
  expect(evenement(serveur, CONFERENCE)[0]?.contributions).toMatchObject([{ montant: 7000 }]);
});

test("un versement qui arrive pendant la suppression de l'événement n'est pas perdu", async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'admin', '/g/evenements');
  await bouton(page, CONFERENCE).click();
  await bouton(page, "Supprimer l'événement").click();
  const [{ id } = { id: '' }] = evenement(serveur, CONFERENCE);
  const versement = { id: 'p1', membreId: DEMO.membre, montant: 2000, date: '2026-03-10' };
  // Le serveur reçoit le versement entre la dernière vérification et la suppression.
  let arrive = false;
  await page.route(`**${ECRIRE}`, async (route) => {
    // The body is searched for a deletion, and the flag lets the payment in only once. It is
    // written before the request continues, so the server already holds it when the deletion
    // arrives.
    if (!arrive && route.request().postData()?.includes('"delete"')) {
      arrive = true;
      serveur.ecrire('evenements', id, { contributions: [versement] });
    }
    await route.continue();
  });
  const question = page.getByRole('alertdialog');
  await bouton(question, 'Supprimer').click();
  await serveur.avancerJusqua(page.getByText('contient 1 cotisation'));
  await expect(question).toBeHidden();
  await expect(page.getByText('Khady Diop')).toBeVisible();
  // The deletion must have been refused: the event is still there, with the payment that the page
  // now shows.
  expect(evenement(serveur, CONFERENCE)).toHaveLength(1);
});

test("retenir une annonce : elle ne part pas, et l'événement reste", async ({ page, serveur }) => {
  await serveur.connecter(page, 'tresoriere', '/g/evenements');
  await bouton(page, 'Ne pas envoyer').click();
  await expect(page.getByText('ne sera pas envoyée')).toBeVisible();
  await expect(page.getByText('Envoi automatique dans')).toBeHidden();
  // Holding back the announcement changes its status alone; the event itself must remain, in one
  // copy.
  expect(evenement(serveur, 'Journée de don de sang')).toMatchObject([
    { annonce: { statut: 'annulee' } },
  ]);
});

test('une commission créée sans réponse ne se crée pas deux fois', async ({ page, serveur }) => {
  // Elle touche « + » pendant que la liste charge : le champ l'attend dès qu'il se montre.
  let repondre: () => void = () => undefined;
  // The promise hands its resolver to `repondre` straight away, so the subscription stays blocked
  // until the test calls it, after the button has been touched.
  const touche = new Promise<void>((fini) => (repondre = fini));
  await page.route('**/api/flux/abonner', async (route) => {
    await touche;
    await route.continue();
  });
  await serveur.connecter(page, 'tresoriere', '/g/commissions');
  await bouton(page, 'Créer une commission').click();
  repondre();
  const nom = page.getByLabel('Nom de la commission');
  await expect(nom).toBeFocused();
  // The outer spaces must not be stored: the final search looks for the exact name without them.
  await nom.fill('  Accueil des invités ');
  serveur.essais.perdreReponse(ECRIRE);
  await nom.press('Enter');
  await expect(async () => {
    // Each round moves the server's time by 1.5 seconds, then looks briefly at the field. It
    // empties once the creation is confirmed; the short timeout leaves room for further rounds.
    await serveur.avancer(1_500);
    await expect(nom).toHaveValue('', { timeout: 300 });
  }).toPass();
  await expect(page.locator('b', { hasText: 'Accueil des invités' }).first()).toBeAttached();
  // Toutes les réponses se perdent : la liste la montre, et la toucher encore n'est pas refusé.
  await nom.fill('Transport');
  serveur.essais.perdreReponse(ECRIRE, Infinity);
  await nom.press('Enter');
  await serveur.avancerJusqua(page.getByRole('alert'));
  await expect(page.locator('b', { hasText: 'Transport' }).first()).toBeAttached();
  await serveur.retablir();
  await expect(nom).toBeEnabled();
  // The same name is sent again after a failure that hid a successful creation: it must be
  // accepted as the same request, and not refused as a duplicate.
  await nom.press('Enter');
  await expect(nom).toHaveValue('');
  // In capitals, the name is still the one already taken: the comparison ignores case, and this
  // time the refusal is expected.
  await nom.fill('ACCUEIL DES INVITÉS');
  await nom.press('Enter');
  await expect(page.getByRole('alert')).toHaveText('Cette commission existe déjà dans ce groupe');
  const creees = serveur.magasin.chercher({
    collection: 'commissions',
    filtres: [['nom', 'in', ['Accueil des invités', 'Transport']]],
  });
  // One record for each name: a repeated request that created its commission again would give
  // three.
  expect(creees).toHaveLength(2);
});
