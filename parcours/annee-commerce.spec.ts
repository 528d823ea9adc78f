/*
 * Plays one shop's life from March 2026 to March 2027 and checks what the month view says about
 * rent, wages and stock. Each jump in time goes through `revenir`, which moves the server clock
 * and opens a new page. Entries go through the screens with `changer` and `noter`, except eleven
 * ordinary months written straight to the store. The steps build on one another: each expected
 * line depends on amounts and dates set earlier.
 */
import type { Locator, Page } from '@playwright/test';
import { bouton, expect, GROUPES, test, type ServeurEssai } from './base.ts';
import { mettreEnPlace, sansCommerce } from './boutique.ts';

const groupeId = GROUPES.perso.id;
const STOCK = /Stock/;

/** Cheikh ouvre l'application un autre jour : la session d'un téléphone a expiré depuis. */
async function revenir(serveur: ServeurEssai, jour: string, avant?: Page): Promise<Page> {
  await avant?.close();
  // `avancer` takes a duration, so the target date is turned into a gap from the current time:
  // from 10 March to 3 April it is 24 days. Only the server clock moves here; the page opened next
  // takes its time from it, so this must come first.
  serveur.horloge.avancer(Date.parse(`${jour}T10:00:00Z`) - serveur.horloge.maintenant());
  return serveur.nouvellePage('perso', '/g/business');
}

/** Change le commerce à cette étape, puis enregistre. */
async function changer(page: Page, etape: string, faire: () => Promise<void>): Promise<void> {
  await bouton(page, 'Modifier mon business').click();
  // The dot stands for the step's number, so callers give only the start of its title.
  await bouton(page, new RegExp(`^Étape . : ${etape}`)).click();
  await faire();
  await bouton(page, 'Étape 6 : Récapitulatif').click();
  await bouton(page, 'Enregistrer').click();
  await expect(page.getByText('Business enregistré')).toBeVisible();
}

async function noter(
  page: Page,
  operation: string,
  remplir: (feuille: Locator) => Promise<void>,
): Promise<void> {
  await bouton(page, operation).last().click();
  const feuille = page.getByRole('dialog');
  await remplir(feuille);
  await bouton(feuille, 'Enregistrer').click();
  // The sheet must be gone before the caller goes on, or the next `getByRole('dialog')` could find
  // this one again.
  await expect(feuille).toHaveCount(0);
}

test('une année de boutique : un loyer qui monte, une première employée, un stock recompté', async ({
  serveur,
}) => {
  test.slow();
  sansCommerce(serveur);
  const charges = (p: Page) => p.locator('.echeances li b');

  // Mars 2026 : la boutique ouvre, paie son premier loyer et vend.
  let page = await revenir(serveur, '2026-03-10');
  await mettreEnPlace(page, { Stock: '20' });
  await bouton(page, 'Commencer').click();
  await noter(page, 'Payer le loyer', () => Promise.resolve());
  await noter(page, 'Vente', async (feuille) => {
    await bouton(feuille, 'Wax').click();
    await feuille.getByLabel('Quantité').fill('12');
  });
  // 20 in stock less 12 sold leaves 8. Without `exact`, "stock 80" would match too.
  await expect(page.getByText('stock 8', { exact: true })).toBeVisible();

  // Avril : le loyer est payé quand il augmente, et une employée arrive ; personne ne doit rien de plus.
  page = await revenir(serveur, '2026-04-03', page);
  await noter(page, 'Payer le loyer', () => Promise.resolve());
  await expect(charges(page)).toHaveText(["Loyer d'avril payé"]);
  // April's rent is already paid when the amount rises to 60 000; the check below proves that no
  // difference is claimed for that month.
  await changer(page, 'Capital', () => page.getByLabel('Loyer par mois').fill('60000'));
  await changer(page, 'Forme', async () => {
    await bouton(page, "J'ai des employés").click();
    await page.getByLabel("Nombre d'employés").fill('1');
    await page.getByLabel('Salaires par mois').fill('90000');
  });
  await expect(charges(page)).toHaveText(["Loyer d'avril payé", 'Salaires à payer avant le 28']);
  await bouton(page, 'Mois précédent').click();
  await expect(charges(page)).toHaveText(['Loyer de mars payé']);
  await bouton(page, 'Mois précédent').click();
  await expect(page.getByRole('heading', { name: 'Février 2026' })).toBeVisible();
  // The shop opened in March, so February must list no charge at all, not a late one.
  await expect(charges(page)).toHaveCount(0);
  await page.goto('/g/accueil');
  await bouton(page, /^À faire/).click();
  // On 3 April the wages are due but not late, and they must not show up as a task yet.
  await expect(page.getByRole('dialog').getByText('Rien à faire pour le moment.')).toBeVisible();

  // Elle compte ses tissus : il en reste 7, et le livre le dit.
  await page.goto('/g/business');
  await changer(page, 'Vos produits', async () => {
    await expect(page.getByLabel(STOCK)).toHaveValue('8');
    await page.getByLabel(STOCK).fill('7');
  });
  await expect(page.getByText('stock 7', { exact: true })).toBeVisible();

  // Les mois ordinaires, notés depuis un autre téléphone ; décembre ne paie pas tout son loyer.
  const mois = Array.from({ length: 11 }, (_, n) => new Date(Date.UTC(2026, 4 + n, 4)));
  for (const [rang, le] of mois.entries()) {
    const date = le.toISOString().slice(0, 10);
    const commun = { groupeId, date, libelle: '', createdAt: { __ts: le.getTime() } };
    const loyer = date.startsWith('2026-12') ? 35_000 : 60_000;
    // `ecrire` merges into an existing id, so the prefixes `l` and `s` keep a month's rent and
    // wages as two records.
    serveur.ecrire('operationsBusiness', `l${rang}`, { ...commun, type: 'loyer', montant: loyer });
    const salaire = { ...commun, type: 'salaire', montant: 90_000 };
    // Wages stop after February 2027, which leaves March's still to pay when the page opens on the
    // 10th.
    if (le.getTime() < Date.UTC(2027, 2)) serveur.ecrire('operationsBusiness', `s${rang}`, salaire);
  }
  page = await revenir(serveur, '2027-03-10', page);
  await expect(charges(page)).toHaveText(['Loyer de mars payé', 'Salaires à payer avant le 28']);
  for (const nom of ['Février 2027', 'Janvier 2027', 'Décembre 2026']) {
    await bouton(page, 'Mois précédent').click();
    await expect(page.getByRole('heading', { name: nom, exact: true })).toBeVisible();
  }
  await expect(charges(page)).toHaveText([
    'Loyer en retard : 25 000 à payer',
    'Salaires de décembre payés',
  ]);
  await noter(page, 'Payer le loyer', async (feuille) => {
    // The sheet must offer what is left, 60 000 - 35 000 = 25 000, and not the full rent. The dot
    // accepts whichever character separates the thousands.
    await expect(feuille.getByLabel('Montant')).toHaveValue(/^25.000$/);
  });
  await expect(charges(page).first()).toHaveText('Loyer de décembre payé');
  // Eight months back from December 2026 is April 2026, whose wages were announced but never paid:
  // what was "à payer" has become "en retard".
  for (let n = 0; n < 8; n++) await bouton(page, 'Mois précédent').click();
  await expect(page.getByRole('heading', { name: 'Avril 2026', exact: true })).toBeVisible();
  await expect(charges(page)).toHaveText([
    "Loyer d'avril payé",
    'Salaires en retard : 90 000 à payer',
  ]);
});
