/*
 * Runs a small shop from setup to daily sales and checks that its cash, the personal finances, the
 * home page and the stored records agree. Most amounts build on those before them: 500 000 of
 * capital, wax at 15 000 and a rent of 50 000, so the order of the steps matters. The tests also
 * lose server answers, use two devices on one account, refuse a read and leave a date half erased,
 * to see that nothing is counted twice or recorded wrongly.
 */
import type { Locator, Page } from '@playwright/test';
import { bouton, enNombre, expect, GROUPES, test, type ServeurEssai } from './base.ts';
import { mettreEnPlace, sansCommerce } from './boutique.ts';

const ECRIRE = '/api/bd/ecrire';
const SEMAINE_MS = 7 * 86_400_000;
const groupeId = GROUPES.perso.id;

const fiches = (serveur: ServeurEssai, collection: string) =>
  serveur.magasin.chercher({ collection, filtres: [['groupeId', '==', groupeId]] });

/** Le serveur garde, sa réponse se perd : l'application redemande, et n'enregistre qu'une fois. */
async function sansReponse(
  page: Page,
  serveur: ServeurEssai,
  geste: Locator,
  dit: string,
): Promise<void> {
  // The loss must be set up before the click, so that it falls on the write this gesture triggers.
  serveur.essais.perdreReponse(ECRIRE);
  await geste.click();
  await serveur.avancerJusqua(page.getByText(dit, { exact: true }));
}

async function somme(ou: Locator): Promise<number> {
  // innerText does not retry, so the amount must have a digit before it is read.
  await expect(ou).toHaveText(/\d/);
  const texte = await ou.innerText();
  // The sign may be a typographic minus or a plain hyphen; either one makes the result negative.
  return /[−-]/.test(texte) ? -enNombre(texte) : enNombre(texte);
}

const solde = (page: Page) => page.locator('.w-carte-nuit .w-gros');
/**
 * Names match by substring unless exact is set, so asking for Vente could otherwise find a longer
 * label too.
 */
const operation = (page: Page, nom: string) =>
  page.getByRole('group', { name: 'Enregistrer' }).getByRole('button', { name: nom, exact: true });

test('ouvrir boutique, vendre à crédit, encaisser, payer le loyer en retard, prendre pour la maison : tout concorde', async ({
  page,
  serveur,
}) => {
  test.slow();
  sansCommerce(serveur);
  await serveur.connecter(page, 'perso', '/g/finances');
  // Taken after sansCommerce, which also removes the personal entries linked to the shop, so later
  // differences come from this test alone.
  const avant = await somme(solde(page));
  await page.goto('/g/business');
  await mettreEnPlace(page, { 'Il vous coûte': '10000' });
  await sansReponse(page, serveur, bouton(page, 'Commencer'), 'Votre business est prêt');
  // The dot in the pattern accepts whichever space character separates the thousands.
  await expect(solde(page)).toHaveText(/^500.000 FCFA$/);

  await operation(page, 'Vente').click();
  const feuille = page.getByRole('dialog');
  await bouton(feuille, 'Wax').click();
  await bouton(feuille, 'Plus un').click();
  await bouton(feuille, 'À crédit').click();
  await feuille.getByLabel('Nom du client').fill('Khady Gueye');
  const enregistrer = bouton(feuille, 'Enregistrer');
  await sansReponse(page, serveur, enregistrer, 'Vente à crédit enregistrée');
  // Two pieces at 15 000 make 30 000 owed. Nothing has been paid, so the cash stays at 500 000.
  await expect(page.getByText(/^Ventes à crédit · 30.000 FCFA$/)).toBeVisible();
  await expect(solde(page)).toHaveText(/^500.000 FCFA$/);

  // Une semaine plus tard, de la boîte « À faire ».
  serveur.horloge.avancer(SEMAINE_MS);
  // A new page on the same account starts after the clock has moved, when the rent has become
  // late.
  const apres = await serveur.nouvellePage('perso', '/g/accueil');
  await bouton(apres, /^À faire et notifications/).click();
  await bouton(apres, /Loyer en retard : 50.000 à payer/).click();
  await expect(apres).toHaveURL(/\/g\/business$/);
  await sansReponse(apres, serveur, bouton(apres, /^Payée : Wax × 2/), 'Vente marquée payée');
  // The credit is now cash: 500 000 + 30 000 = 530 000.
  await expect(solde(apres)).toHaveText(/^530.000 FCFA$/);

  await bouton(apres, 'Payer le loyer').click();
  const saisie = apres.getByRole('dialog');
  await expect(saisie.getByLabel('Montant')).toHaveValue(/^50.000$/);
  await sansReponse(apres, serveur, bouton(saisie, 'Enregistrer'), 'Enregistré');
  await expect(apres.getByText('Loyer de mars payé')).toBeVisible();

  await operation(apres, 'Vers mes finances').click();
  await saisie.getByLabel('Montant').fill('20000');
  await sansReponse(apres, serveur, bouton(saisie, 'Enregistrer'), 'Versé dans vos finances');
  // Rent and withdrawal both leave the cash: 530 000 - 50 000 - 20 000 = 460 000.
  await expect(solde(apres)).toHaveText(/^460.000 FCFA$/);
  // Sale, rent and withdrawal make three records. Settling the credit must not add a fourth, nor
  // must a resend after a lost answer.
  expect(fiches(serveur, 'operationsBusiness')).toHaveLength(3);

  // Les finances, l'accueil et son graphique disent la même chose que le livre.
  await apres.goto('/g/finances');
  await expect(bouton(apres, /^Entrée Retrait de Awa Tissus, 20.000 FCFA$/)).toBeVisible();
  // Of all the shop's movements, only the 20 000 withdrawn reaches the personal balance.
  expect(await somme(solde(apres))).toBe(avant + 20_000);
  const lignes = apres.locator('.w-tableau tbody tr');
  const parMois = async () => {
    const textes = await lignes.locator('td:nth-child(-n + 3)').allInnerTexts();
    return textes.map(enNombre);
  };
  await expect(lignes).toHaveCount(3);
  const cetteAnnee = await parMois();
  await bouton(apres, '2025').click();
  // Wait for October to head the table before reading, or the rows of the current year could be
  // read a second time.
  await expect(lignes.first()).toContainText('Oct');
  // 2025 goes first, although it was read second, to follow the order of the points on the chart.
  const mois = [...(await parMois()), ...cetteAnnee];

  await apres.goto('/g/accueil');
  expect(await somme(solde(apres))).toBe(avant + 20_000);
  const total = apres.getByText('Avec la caisse de mon business').locator('b');
  // The withdrawal has moved from one purse to the other, so the total holds it once: in the
  // personal part, and already gone from the 460 000.
  expect(await somme(total)).toBe(avant + 20_000 + 460_000);
  const titres = apres.locator('w-graphique-lignes circle title');
  await expect(titres).toHaveCount(mois.length);
  // Only what follows the colon is converted, which keeps digits in the point's label out of the
  // amount.
  expect((await titres.allTextContents()).map((t) => enNombre(t.slice(t.indexOf(':'))))).toEqual(
    mois,
  );
  expect(await somme(apres.locator('.courbe .w-total dd'))).toBe(avant + 20_000);
});

test('deux appareils tiennent le même commerce sans rien se prendre', async ({ page, serveur }) => {
  test.slow();
  sansCommerce(serveur);
  await serveur.connecter(page, 'perso', '/g/business');
  const autre = await serveur.nouvellePage('perso', '/g/business');
  // The second device is left in the middle of its own setup, and must give way to the shop
  // created by the first.
  await autre.getByLabel('Nom de votre business').fill('Boutique oubliée');
  await mettreEnPlace(page, { 'Il vous coûte': '10000' });
  await bouton(page, 'Commencer').click();
  // Le premier en place reste : l'autre appareil le voit arriver.
  for (const p of [page, autre]) await expect(p.getByText('Awa Tissus')).toBeVisible();

  const vendre = async (p: Page, client: string) => {
    await operation(p, 'Vente').click();
    const feuille = p.getByRole('dialog');
    await bouton(feuille, 'Wax').click();
    await bouton(feuille, 'À crédit').click();
    await feuille.getByLabel('Nom du client').fill(client);
    await bouton(feuille, 'Enregistrer').click();
    await expect(feuille).toHaveCount(0);
  };
  // Both sales start together, and each device must end up with both clients, so neither write may
  // replace the other.
  await Promise.all([vendre(page, 'Khady Gueye'), vendre(autre, 'Ousmane Faye')]);
  for (const p of [page, autre]) {
    await expect(p.getByRole('heading', { name: 'Clients · 2' })).toBeVisible();
  }

  // La même vente réglée des deux côtés, l'un des deux encore sans nouvelles de l'autre.
  serveur.essais.taireFlux();
  await bouton(page, /^Payée : Wax, .*/)
    .first()
    .click();
  await expect(page.getByText('Vente marquée payée')).toBeVisible();
  await bouton(autre, /^Payée : Wax, .*/)
    .first()
    .click();
  await expect(autre.getByText('Vente marquée payée')).toBeVisible();
  serveur.essais.couperFlux();
  // One sale settled twice counts once: 500 000 + 15 000 = 515 000. Counted twice, it would give
  // 530 000.
  for (const p of [page, autre]) await expect(solde(p)).toHaveText(/^515.000 FCFA$/);

  // Corrigé là-bas, le versement change ici ; supprimé ici, il quitte les finances ouvertes là-bas.
  await operation(page, 'Vers mes finances').click();
  await page.getByLabel('Montant').fill('20000');
  await bouton(page.getByRole('dialog'), 'Enregistrer').click();
  await autre.goto('/g/finances');
  // The name is matched without its amount, so the same locator still finds the entry once 20 000
  // has become 30 000.
  const recu = bouton(autre, /^Entrée Retrait de Awa Tissus/);
  await recu.click();
  await autre.getByLabel('Montant').fill('30000');
  await sansReponse(autre, serveur, bouton(autre, 'Enregistrer'), 'Modification enregistrée');
  // The correction replaces the first amount and is not added to it: 515 000 - 30 000 = 485 000.
  // Deleting the withdrawal later brings back 515 000.
  await expect(solde(page)).toHaveText(/^485.000 FCFA$/);
  await bouton(page, 'Retrait de Awa Tissus').click();
  await bouton(page, 'Supprimer cette opération').click();
  await bouton(page.getByRole('alertdialog'), 'Supprimer').click();
  await expect(recu).toHaveCount(0);
  await expect(solde(page)).toHaveText(/^515.000 FCFA$/);
});

test('un profil refusé ne se prend pas pour un commerce à créer', async ({ page, serveur }) => {
  await serveur.connecter(page, 'perso', '/g/finances');
  await expect(solde(page)).toBeVisible();
  // The shop is really gone, yet the first read is refused. Setup may be offered only after a read
  // succeeds and finds nothing, which is what the retry shows.
  sansCommerce(serveur);
  serveur.essais.refuser('/api/bd/get', 'unavailable', 503, 'Service occupé');
  await page.getByRole('link', { name: 'Business' }).last().click();
  await expect(page.getByText('Chargement impossible')).toBeVisible();
  await expect(page.getByText('Étape 1 sur 6')).toHaveCount(0);
  await bouton(page, 'Réessayer').click();
  await expect(page.getByText('Étape 1 sur 6')).toBeVisible();
});

test('une dépense dont la date est effacée à moitié ne part pas avec celle d’avant', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'perso', '/g/finances');
  await expect(solde(page)).toBeVisible();
  await bouton(page, 'Dépense').first().click();
  await page.getByLabel('Montant').fill('777');
  // Delete clears one part of the date, leaving it incomplete. The form must then ask for a date
  // instead of using the one shown before.
  await page.getByLabel('Date', { exact: true }).press('Delete');
  await bouton(page, 'Ajouter').click();
  await expect(page.getByRole('alert')).toHaveText('Indiquez la date');
  await page.getByLabel('Date', { exact: true }).fill('2026-03-09');
  await bouton(page, 'Ajouter').click();
  await expect(page.getByText('Dépense enregistrée')).toBeVisible();
  const notees = fiches(serveur, 'financesPerso').filter(({ data }) => data['montant'] === 777);
  // A single record with the retyped date shows that the refused click stored nothing; the unusual
  // amount, 777, is what singles it out.
  expect(notees.map(({ data }) => data['date'])).toEqual(['2026-03-09']);
});
