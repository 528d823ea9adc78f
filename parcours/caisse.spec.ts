/*
 * Checks that the group's cash book stays exact when a write reaches the server but its answer is
 * lost, when a group closes during entry, and when an entry falls outside the chosen filters. The
 * usual path is to drop answers on the write address, submit the form, wait until the application
 * gives up, restore the server, then submit again. Results are compared on both sides: what the
 * page announces, and the records and journal lines read directly from the store by fiches.
 */
import type { Page } from '@playwright/test';
import { bouton, DEMO, enNombre, expect, GROUPES, test, type ServeurEssai } from './base.ts';

const ECRIRE = '/api/bd/ecrire';

/**
 * Reads the store and not the page, for the dahira group only; the identifiers are dropped, so
 * records are recognised by their content.
 */
const fiches = (serveur: ServeurEssai, collection: string) =>
  serveur.magasin
    .chercher({ collection, filtres: [['groupeId', '==', GROUPES.dahira.id]] })
    .map(({ data }) => data);

/** Après ses reprises, l'application renonce. */
async function attendreRenoncement(page: Page, serveur: ServeurEssai): Promise<void> {
  const hasText = 'Pas de connexion au serveur : réessayez';
  // The alert has to come before the server is restored. Restored sooner, a retry could be
  // answered and the application would never give up.
  await serveur.avancerJusqua(page.getByRole('alert').filter({ hasText }));
  await serveur.retablir();
}

/** Ce que le volet annonce de la caisse. Il s'ouvre avant que le groupe soit arrivé. */
async function caisseApres(page: Page): Promise<number> {
  const ligne = page.getByText('Caisse après cette dépense').locator('..');
  // innerText reads once without retrying, so the wait for a digit followed by FCFA must come
  // first, or an unfilled line could be read.
  await expect(ligne).toContainText(/\d\sFCFA/);
  return enNombre(await ligne.locator('b').innerText());
}

async function noterDepense(page: Page, montant: string, motif: string): Promise<void> {
  // Called for its wait alone, its result being unused: the fields are filled once the cash amount
  // is there.
  await caisseApres(page);
  await page.getByLabel('Montant').fill(montant);
  await page.getByLabel('Événement ou motif').fill(motif);
  await bouton(page, 'Ajouter').click();
}

test('une dépense restée sans réponse ne se perd pas et ne se double pas @strict', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'tresoriere', '/g/depenses?nouvelle=1');
  // Read while the amount is still empty, this is the cash before the expense, and the later check
  // subtracts 12 500 from it.
  const avant = await caisseApres(page);
  serveur.essais.perdreReponse(ECRIRE, Infinity);
  // The stray letter is deliberate: 12a500 must be kept as 12500, as the stored amounts confirm
  // further down.
  await noterDepense(page, '12a500', 'Location de bâches');
  await attendreRenoncement(page, serveur);
  // La liste l'apporte sans sa réponse : elle ne sort pas deux fois de la caisse.
  await expect.poll(() => caisseApres(page)).toBe(avant - 12_500);

  // Même si la personne s'en va, le journal raconte la dépense qui est en caisse.
  const ajouts = () =>
    fiches(serveur, 'journal').filter(({ texte }) =>
      /« (Eau|Location de b.*) »/.test(`${texte as string}`),
    );
  // The repeated sends must leave a single journal line. The pattern also accepts Eau, so the same
  // count reaches 2 once the second expense is saved.
  expect(ajouts()).toHaveLength(1);

  // Fermer et rouvrir ne fait pas oublier ce qui a été envoyé.
  await bouton(page, 'Annuler').click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await bouton(page, 'Nouvelle dépense').click();
  await noterDepense(page, '3000', 'Eau');
  // The first click on the new expense brings up the notice about the earlier one; it takes a
  // second click to reach the success message.
  await expect(page.getByRole('alert')).toContainText('Votre saisie précédente était bien');
  await bouton(page, 'Ajouter').click();
  await expect(page.getByText('Dépense enregistrée avec succès')).toBeVisible();

  const notees = fiches(serveur, 'depenses').filter(
    ({ evenement }) => evenement === 'Eau' || evenement === 'Location de bâches',
  );
  const lues = notees.map(
    ({ evenement, montant }) => `${evenement as string} : ${montant as number}`,
  );
  // Sorted because the order in which the store returns records does not matter; a duplicate would
  // add a third line and fail.
  expect(lues.sort()).toEqual(['Eau : 3000', 'Location de bâches : 12500']);
  // Chacune une fois.
  expect(ajouts()).toHaveLength(2);
});

test('le taxi de ce matin n’a pas eu de réponse ; celui de midi, au même prix, compte aussi', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'tresoriere', '/g/depenses?nouvelle=1');
  // Gives a pair, expenses then journal lines. Searching the whole record as text avoids depending
  // on which field holds the word in each collection.
  const taxis = () =>
    ['depenses', 'journal'].map(
      (collection) =>
        fiches(serveur, collection).filter((fiche) => JSON.stringify(fiche).includes('Taxi'))
          .length,
    );
  serveur.essais.perdreReponse(ECRIRE, Infinity);
  await noterDepense(page, '1000', 'Taxi');
  await attendreRenoncement(page, serveur);
  await bouton(page, 'Annuler').click();
  await expect(page.getByRole('dialog')).toHaveCount(0);

  // Three hours separate two expenses with the same amount and reason, so identical content alone
  // must not make the second one a repeat.
  await serveur.avancer(3 * 3_600_000);
  await bouton(page, 'Nouvelle dépense').click();
  await noterDepense(page, '1000', 'Taxi');
  await expect(page.getByRole('alert')).toContainText('Votre saisie précédente était bien');
  // The notice has stored nothing new: still one expense and one journal line. The next click
  // confirms the second taxi, which gives two of each.
  expect(taxis()).toEqual([1, 1]);
  await bouton(page, 'Ajouter').click();
  await expect(page.getByText('Dépense enregistrée avec succès')).toBeVisible();
  expect(taxis()).toEqual([2, 2]);
});

test('une entrée envoyée de nouveau, volet rouvert, reste une seule entrée', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'tresoriere', '/g/cotisations?cotiser=1');
  const noter = async () => {
    await page.getByLabel('Montant').fill('250000');
    await bouton(page, 'Dons').click();
    await page.getByLabel('Motif').fill('Famille Diagne');
    await bouton(page, 'Ajouter').click();
  };
  serveur.essais.perdreReponse(ECRIRE, Infinity);
  await noter();
  await attendreRenoncement(page, serveur);
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await bouton(page, 'Nouvelle entrée').click();
  await noter();
  await expect(page.getByRole('alert')).toContainText('Votre saisie précédente était bien');
  // Here the same entry was typed again after the lost answer, and the notice comes without a
  // second record being added.
  const dons = fiches(serveur, 'entrees').filter(({ motif }) => motif === 'Famille Diagne');
  expect(dons).toHaveLength(1);
  await expect(page.getByText('Famille Diagne')).toBeVisible();
});

test('une dépense supprimée sans réponse quitte la liste, et le journal dit par qui', async ({
  page,
  serveur,
}) => {
  const depense = { groupeId: GROUPES.dahira.id, date: '2026-03-09', montant: 700 };
  serveur.ecrire('depenses', 'aSupprimer', { ...depense, evenement: 'Saisie par erreur' });
  await serveur.connecter(page, 'admin', '/g/depenses');
  await bouton(page, 'Saisie par erreur').click();
  const croix = bouton(page, 'Supprimer la dépense');
  // Enter goes to whichever element has the focus, and a disabled button ignores it, so both
  // states are checked before the key is pressed.
  await expect(croix).toBeFocused();
  await expect(croix).toBeEnabled();
  serveur.essais.perdreReponse(ECRIRE);
  await page.keyboard.press('Enter');
  await serveur.avancerJusqua(page.getByText('« Saisie par erreur » supprimée'));
  await expect(bouton(page, 'Saisie par erreur')).toHaveCount(0);
  const suppressions = () =>
    fiches(serveur, 'journal').filter(({ type }) => type === 'suppression');
  // An array given to toMatchObject must also match in length, so this requires exactly one
  // deletion line, even after a resend. Polling leaves it time to arrive.
  await expect.poll(suppressions).toMatchObject([{ parRole: 'admin' }]);
  expect(suppressions()[0]?.['texte']).toContain('« Saisie par erreur » du 09/03/2026 supprimée');
});

test('le groupe se ferme pendant une saisie : elle ne s’écrit pas dans les livres du suivant', async ({
  page,
  serveur,
}) => {
  const suivant = 'groupeSuivant0000001';
  const type = { type: 'association', code: 'ASS-77AB', clientUid: DEMO.admin };
  // Owned by the same admin account, this second group gives the application somewhere to land
  // when the first one closes.
  serveur.ecrire('groupes', suivant, { nom: 'Amicale de Yoff', ...type });
  const nom = String(serveur.magasin.champs('groupes', GROUPES.dahira.id)?.['nom']);
  await page.setViewportSize({ width: 1280, height: 800 });
  // Avoir pensé à partir, puis renoncé, n'y change rien.
  await serveur.connecter(page, 'admin', '/g/reglages?vue=suppression');
  await bouton(page, 'Supprimer mon compte').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Annuler' }).click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await page.getByRole('navigation').getByRole('link', { name: 'Dépenses' }).first().click();
  await bouton(page, 'Nouvelle dépense').click();
  await page.getByLabel('Montant', { exact: true }).fill('35000');
  await page.getByLabel('Événement ou motif').fill('Bâche');
  // Changing the owner takes the group away from the admin while the form is filled in and not
  // submitted.
  serveur.ecrire('groupes', GROUPES.dahira.id, { clientUid: 'unAutreCompte' });
  await expect(page.getByText(`« ${nom} » n'est plus ouvert pour vous.`)).toBeVisible();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  expect(serveur.lire('depenses', suivant)).toHaveLength(0);
});

test('une entrée notée pour un autre mois que celui choisi se voit aussitôt', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'tresoriere', '/g/cotisations');
  const mois = page.getByRole('combobox', { name: 'Mois' });
  await mois.selectOption('Mars');
  // The new entry matches neither filter: it is dated December, not March, and its reason does not
  // contain Khady. It must be visible all the same.
  await page.getByLabel('Rechercher une entrée').fill('Khady');
  await bouton(page, 'Nouvelle entrée').click();
  await page.getByLabel('Montant').fill('15000');
  await page.getByRole('textbox', { name: 'Date' }).fill('2025-12-24');
  await page.getByLabel('Motif').fill('Famille Diagne');
  await bouton(page, 'Ajouter').click();
  await expect(page.getByText('Famille Diagne')).toBeVisible();
  // Month values count from zero, so 11 is December, the month of 2025-12-24.
  await expect(mois).toHaveValue('11');
});
