/*
 * Follows the group dashboard while its data changes, is late or is refused. Figures are read
 * before a write made directly on the server, then polled until they show the exact difference,
 * without reloading. The second test holds back or refuses the loans list and expects the cash
 * balance to stay unknown rather than wrong. The last compares what a treasurer and a supervisor
 * are offered.
 */
import type { Page } from '@playwright/test';
import { retenirListe } from './abonnements.ts';
import { DEMO, GROUPES, enNombre, expect, test } from './base.ts';

// Les nombres comptent jusqu'à leur valeur, les graphiques se déploient.
test.use({ contextOptions: {} });

const groupeId = GROUPES.dahira.id;
const caisse = (page: Page) => page.locator('w-carte-caisse .w-gros');

test('ce qu’un autre responsable enregistre change la caisse, le mois et le graphique, sans recharger @strict', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'tresoriere', '/g/accueil');
  const mars = page
    .getByRole('img', { name: /^Évolution des cotisations/ })
    .locator('title')
    .last();
  await expect(mars).toContainText('Mars 2026');
  // Le nombre finit de compter jusqu'à sa valeur.
  await expect(caisse(page)).toHaveText(/\d/);
  await serveur.avancer(2000);
  const avant = enNombre(await caisse(page).innerText());
  // "Mars 2026" is nine characters long; cutting them keeps the year out of the number that is
  // read.
  const marsAvant = enNombre((await mars.textContent())!.slice(9));

  serveur.ecrire('cotisations', 'autreMain', {
    groupeId,
    membreId: DEMO.membre,
    mois: 'Mars',
    montant: 7000,
    date: '2026-03-10',
  });
  await expect.poll(async () => enNombre(await caisse(page).innerText())).toBe(avant + 7000);
  await expect
    .poll(async () => enNombre((await mars.textContent())!.slice(9)))
    .toBe(marsAvant + 7000);

  // Un don n'est pas une cotisation : il entre dans le mois et dans la courbe, pas dans les barres.
  const entrees = page.getByText('Entrées sur 6 mois').locator('xpath=following-sibling::dd');
  const entreesAvant = enNombre(await entrees.innerText());
  serveur.ecrire('entrees', 'don', { groupeId, montant: 900, date: '2026-03-10' });
  await expect.poll(async () => enNombre(await entrees.innerText())).toBe(entreesAvant + 900);
  // Read once, after the gift has shown up in the entries total: the page has taken it in by then,
  // so unchanged bars mean something.
  expect(enNombre((await mars.textContent())!.slice(9))).toBe(marsAvant + 7000);
  const courbe = page.getByRole('img', { name: /^Entrées et dépenses/ }).locator('title');
  // The last month's entries are the second title from the end. The pattern below confirms it, so
  // a change in the order of the series fails there and not on a puzzling amount.
  const entreesDeMars = (await courbe.nth(-2).textContent())!;
  expect(entreesDeMars).toMatch(/^Mars 2026 — Entrées\s:/);
  const carte = page.getByRole('link', { name: /^Entrées - Mar/ }).locator('.w-gros');
  expect(enNombre(entreesDeMars.slice(9))).toBe(enNombre(await carte.innerText()));
});

test('tant que les prêts manquent, la caisse d’une association reste inconnue', async ({
  page,
  serveur,
}) => {
  // Returns the function that lets the list through. It is called before the next hold is set up,
  // and the variable then carries the new one.
  let laisserVenir = await retenirListe(page, 'prets', false);
  await serveur.connecter(page, 'association', '/g/accueil');
  await expect(page.getByRole('link', { name: 'Prêts aux membres' })).toContainText('Chargement…');
  // The other card is already filled, so the loans alone keep the balance unknown.
  await expect(page.getByRole('link', { name: /^Entrées - Mar/ })).toContainText('ont cotisé');
  await expect(caisse(page)).toHaveText('… FCFA');

  // Refusés, ils se redemandent.
  laisserVenir();
  laisserVenir = await retenirListe(page, 'prets', true);
  await page.reload();
  const note = page.getByRole('alert').filter({ hasText: "Cette page n'est pas à jour." });
  await expect(note).toBeVisible();
  await expect(caisse(page)).toHaveText('… FCFA');
  // Lifted before pressing the button, otherwise the new attempt would be refused as well.
  laisserVenir();
  await note.getByRole('button', { name: 'Réessayer' }).click();
  await expect(caisse(page)).toContainText(/\d/);
  await expect(note).toBeHidden();
});

test('« À faire » s’efface après un coup d’œil ; un superviseur n’a que de quoi lire', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'tresoriere', '/g/accueil');
  const aFaire = page.getByRole('heading', { name: 'À faire' });
  await expect(aFaire).toBeVisible();
  await expect(caisse(page)).toContainText(/\d/);
  await serveur.avancer(5000);
  await expect(aFaire).toHaveCount(0);
  await expect(page.getByRole('navigation', { name: 'Actions rapides' })).toBeVisible();

  const autre = await serveur.nouvellePage('superviseur', '/g/accueil');
  await autre.getByRole('button', { name: 'Voir le calendrier des événements' }).click();
  const calendrier = autre.getByRole('dialog', { name: 'Calendrier des événements' });
  await calendrier.getByRole('button', { name: 'À venir ›' }).click();
  await calendrier
    .getByRole('button', { name: /Ndogou du dahira/ })
    .last()
    .click();
  await expect(autre).toHaveURL(/\/g\/evenements/);
  await expect(calendrier).toHaveCount(0);
  await autre.goto('/g/accueil');
  // Waits for a figure first: the two absences checked next would also hold on a page that has not
  // loaded yet.
  await expect(caisse(autre)).toHaveText(/\d/);
  await expect(autre.getByRole('navigation', { name: 'Actions rapides' })).toHaveCount(0);
  await expect(autre.getByRole('heading', { name: 'À faire' })).toHaveCount(0);
});
