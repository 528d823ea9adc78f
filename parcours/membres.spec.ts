/*
 * Drives the members and accounts pages in a browser against a test server, then checks both what
 * the screen shows and what the store holds. Tests reach the store directly: they seed records
 * before signing in and read them back after the clicks, so a screen that merely looks right does
 * not pass. Several tests lose a server reply on purpose or use a second signed-in page, which
 * makes the order of steps matter: the loss is set up before the click it affects.
 */
import type { Locator, Page } from '@playwright/test';
import { bouton, DEMO, expect, perdre, test, type ServeurEssai } from './base.ts';

// Comme la plupart des appareils : les volets glissent.
test.use({ contextOptions: {} });

/**
 * A missing record reads as an empty object, so looking up a field gives undefined instead of
 * throwing.
 */
const fiche = ({ magasin }: ServeurEssai, id: string) => magasin.champs('members', id) ?? {};
/**
 * Playwright matches names by substring unless told otherwise: without exact, « Khady Diop » would
 * also find the button « Désactiver Khady Diop ».
 */
const exact = (ou: Page | Locator, name: string) => ou.getByRole('button', { name, exact: true });
const dansListe = (page: Page, nom: string) =>
  exact(page.getByRole('list', { name: 'Membres' }), nom);

/** Cherche un membre, ouvre sa fiche et la met en saisie. */
async function corriger(page: Page, nom: string): Promise<Locator> {
  await page.getByRole('searchbox', { name: 'Rechercher un membre' }).fill(nom);
  await dansListe(page, nom).click();
  const volet = page.getByRole('dialog', { name: `Fiche de ${nom}` });
  await bouton(volet, 'Modifier la fiche').click();
  // Callers fill fields straight away, so the form must be on screen before the dialog is handed
  // back.
  await expect(volet.locator('#fi-prenom')).toBeVisible();
  return volet;
}

test('deux responsables corrigent la même fiche sans se défaire', async ({ page, serveur }) => {
  await serveur.connecter(page, 'tresoriere', '/g/membres');
  const autre = await serveur.nouvellePage('admin', '/g/membres');
  // Both pages are in edit mode before either one writes, so each starts from the same record.
  // Promise.all keeps the input order: the first dialog belongs to the treasurer, the second to
  // the admin.
  const [sienne, lautre] = await Promise.all([page, autre].map((p) => corriger(p, 'Khady Diop')));
  const avant = fiche(serveur, DEMO.membre)['commissions'] as unknown[];

  // Les deux écritures partent avant que l'une ait pu voir l'autre.
  await sienne!.getByLabel('Commission à ajouter').selectOption({ index: 1 });
  // A different option from the other page's, so the two additions cannot be taken for one.
  await lautre!.getByLabel('Commission à ajouter').selectOption({ index: 2 });
  await Promise.all([
    bouton(sienne!, 'Ajouter la commission').click(),
    bouton(lautre!, 'Ajouter la commission').click(),
  ]);
  // No save button is pressed for these two fields: leaving the field is what has to send the
  // value.
  await sienne!.locator('#fi-mat').fill('K-77');
  await sienne!.locator('#fi-mat').blur();
  await lautre!.locator('#fi-anc').fill('2019');
  await lautre!.locator('#fi-anc').blur();

  // Polled because the writes reach the store after the clicks return. If one page saved its own
  // stale list over the other's, the count would be one more than before, not two. The year is
  // typed as text but must be stored as the number 2019.
  await expect
    .poll(() => {
      const { commissions, matricule, anciennete } = fiche(serveur, DEMO.membre);
      return { nb: (commissions as unknown[]).length, matricule, anciennete };
    })
    .toEqual({ nb: avant.length + 2, matricule: 'K-77', anciennete: 2019 });
  // Chacun voit ce que l'autre vient de changer.
  await expect(lautre!.locator('#fi-mat')).toHaveValue('K-77');
  await expect(sienne!.locator('#fi-anc')).toHaveValue('2019');
});

test('un membre désactivé se réactive, puis se supprime en gardant son historique', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'admin', '/g/comptes');
  // For confirmations that must succeed: the question has to close before the next step touches
  // the page.
  const confirmer = async (nom: string) => {
    const question = page.getByRole('alertdialog');
    await exact(question, nom).click();
    await expect(question).toBeHidden();
  };
  // Queries the store again at each call, so the count before and the count after can be compared.
  const versements = () =>
    serveur.magasin.chercher({
      collection: 'cotisations',
      filtres: [['membreId', '==', DEMO.membre]],
    }).length;
  const avant = versements();

  await bouton(page, 'Désactiver Khady Diop').click();
  await confirmer('Désactiver');
  await page.getByRole('tab', { name: /Désactivés/ }).click();
  await bouton(page, 'Réactiver Khady Diop').click();
  // Fait, mais la réponse s'est perdue : la personne confirme de nouveau.
  await perdre(page, '/.netlify/functions/compte');
  // Clicked without the helper above, because this time the question must stay open and show an
  // alert.
  await exact(page.getByRole('alertdialog'), 'Réactiver').click();
  await expect(page.getByRole('alertdialog').getByRole('alert')).toBeVisible();
  await confirmer('Réactiver');
  await expect(exact(page, 'Khady Diop')).toBeHidden();
  // Accepts true as well as an absent field; only an explicit false means still deactivated.
  expect(fiche(serveur, DEMO.membre)['actif']).not.toBe(false);

  await page.getByRole('tab', { name: /Membres/ }).click();
  await bouton(page, 'Désactiver Khady Diop').click();
  await confirmer('Désactiver');
  await page.getByRole('tab', { name: /Désactivés/ }).click();
  await bouton(page, 'Supprimer définitivement Khady Diop').click();
  await confirmer('Supprimer définitivement');
  await expect(exact(page, 'Khady Diop')).toBeHidden();
  // The record remains, marked as deleted and with its phone emptied, and the contributions that
  // point to it keep their number.
  expect(fiche(serveur, DEMO.membre)).toMatchObject({ supprime: true, tel: '' });
  expect(versements()).toBe(avant);
});

test('la recherche de l’en-tête, vidée, rend toute la liste', async ({ page, serveur }) => {
  await page.setViewportSize({ width: 1280, height: 800 });
  await serveur.connecter(page, 'tresoriere', '/g/membres');
  const champ = page.locator('.w-entete').getByRole('searchbox', { name: 'Rechercher un membre' });
  const [khady, autre] = ['Khady Diop', 'Aïssatou Gueye'].map((nom) =>
    page.getByRole('article').filter({ hasText: nom }),
  ) as [Locator, Locator];
  // Seen first, so that its absence after the search proves the filter worked and not that the
  // list was still loading.
  await expect(autre).toBeVisible();
  await champ.fill('Khady Diop');
  await champ.press('Enter');
  await expect(autre).toHaveCount(0);
  await expect(khady).toBeVisible();
  // Nothing is typed between the two presses: this one submits whatever the box holds after the
  // first search, and the whole list must return.
  await champ.press('Enter');
  await expect(autre).toBeVisible();
});

test('un enfant se lie à son père, qui peut alors cotiser pour lui', async ({ page, serveur }) => {
  await serveur.connecter(page, 'tresoriere', '/g/membres');
  const pere = await corriger(page, 'Moussa Ba');
  const champ = pere.getByRole('combobox', { name: 'Chercher un membre à lier' });
  await champ.fill('gueye aïss');
  const propositions = pere.getByRole('listbox', { name: 'Membres à lier' });
  // Surname first, lower case and cut short, the text must still leave a single proposal, so Enter
  // has only one possible choice.
  await expect(propositions.getByRole('option')).toHaveCount(1);
  // La première touche choisit, la seconde lie.
  await champ.press('Enter');
  // Waiting here keeps the second Enter from being pressed before the first has filled the field.
  await expect(champ).toHaveValue(/^Aïssatou Gueye · /);
  await champ.press('Enter');
  await expect(bouton(pere, 'Délier Aïssatou Gueye')).toBeVisible();
  await bouton(pere, 'Valider').click();
  await expect(pere).toBeHidden();

  await page.getByRole('searchbox', { name: 'Rechercher un membre' }).fill('gueye');
  await dansListe(page, 'Aïssatou Gueye').click();
  const enfant = page.getByRole('dialog', { name: 'Fiche de Aïssatou Gueye' });
  await expect(enfant.getByText('Lié à')).toBeVisible();
  await expect(enfant.getByText('Moussa Ba')).toBeVisible();
  await bouton(enfant, 'Modifier la fiche').click();
  await expect(enfant.getByText('ce parent peut cotiser pour lui')).toBeVisible();
  // Checked after the hint above is visible: an absent element also counts as hidden, so an
  // earlier check could pass before the form was drawn.
  await expect(enfant.getByRole('combobox', { name: 'Chercher un membre à lier' })).toBeHidden();
});

// With true, the live updates keep running and must settle the question without a reply. With
// false they are silenced, so the page shows an alert and a second click has to finish the job.
for (const direct of [true, false]) {
  test(`« Oui, je confirme » sans réponse : ${direct ? 'la fiche dit que c’est fait' : 'la question reste, et se redemande'}`, async ({
    page,
    serveur,
  }) => {
    const [id, email] = ['changementKhady', 'khady.neuve@exemple.sn'];
    // One hour ahead on the server's clock, not the machine's, since the tests can move the
    // former.
    const expireMs = serveur.horloge.maintenant() + 3_600_000;
    serveur.ecrire('changementsContact', id, { uid: DEMO.membre, champ: 'email' });
    // The pending address carries the same id as the change record above; both are written before
    // sign-in, so the question is there on arrival.
    serveur.ecrire('members', DEMO.membre, { emailAttente: { id, email, expireMs } });
    await serveur.connecter(page, 'membre');
    const question = page.getByRole('alertdialog', { name: 'Changer votre adresse e-mail' });
    await expect(question).toBeVisible();
    if (!direct) serveur.essais.taireFlux();
    await perdre(page, '/.netlify/functions/coordonnees');
    await bouton(question, 'Oui, je confirme').click();
    if (!direct) {
      await expect(question.getByRole('alert')).toBeVisible();
      await bouton(question, 'Oui, je confirme').click();
    }
    await expect(page.getByText('Adresse e-mail confirmée')).toBeVisible();
    await expect(question).toBeHidden();
    expect(fiche(serveur, DEMO.membre)['email']).toBe(email);
  });
}
