/*
 * Follows a loan from request to last repayment, with replies lost on the way, and checks that a
 * repayment sent again is counted once. The association's page grants and collects, the borrower's
 * page asks and sees the result. The first test judges by the cash balance read before and after;
 * the other two start from a loan already under way and read the repayments in the store through
 * sommesRendues. In each, the reply is cut before the click and the amount is resent afterwards,
 * unchanged or corrected.
 */
import type { Pret } from '../commun/regles/prets/enregistrements.ts';
import { bouton, DEMO, expect, perdre, test, type ServeurEssai } from './base.ts';
import { lireCaisse } from './lire-caisse.ts';

const PRET = '/.netlify/functions/pret';

/** Rokhaya a déjà remboursé : elle peut redemander. */
function sansPretOuvert(serveur: ServeurEssai): void {
  // Only loans in the 'accorde' state are rewritten; the others keep theirs. It works on the store
  // directly, so it is called before any page is opened.
  const prets = serveur.magasin.chercher({
    collection: 'prets',
    filtres: [['membreId', '==', DEMO.emprunteuse]],
  });
  for (const { id, data } of prets)
    if (data['statut'] === 'accorde') serveur.ecrire('prets', id, { statut: 'annule' });
}

/**
 * Puts the amounts of all her loans in one list, in the order the store gives them. A loan without
 * repayments adds nothing. The store is read again at each call.
 */
const sommesRendues = (serveur: ServeurEssai) =>
  serveur.magasin
    .chercher({ collection: 'prets', filtres: [['membreId', '==', DEMO.emprunteuse]] })
    .flatMap(({ data }) => (data as Partial<Pret>).remboursements ?? [])
    .map(({ montant }) => montant);

test('un prêt demandé, accordé puis rendu en trois fois, une réponse perdue : les comptes tombent juste', async ({
  page,
  serveur,
}) => {
  // Triples the time limit, here from 120 to 360 seconds, as two pages go through the whole life
  // of a loan.
  test.slow();
  sansPretOuvert(serveur);
  await serveur.connecter(page, 'association', '/g/accueil');
  // Taken before the loan exists, as the last line compares the balance with this one.
  const avant = await lireCaisse(page);

  const elle = await serveur.nouvellePage('emprunteuse', '/m/prets');
  await bouton(elle, 'Demander un prêt').click();
  await elle.getByLabel('Montant voulu').fill('100000');
  await elle.getByLabel('À quoi servira-t-il ?').fill('Rentrée scolaire');
  await bouton(elle, 'Continuer').click();
  await elle.getByRole('radio', { name: '3 mois' }).click();
  await bouton(elle, 'Continuer').click();
  // Three payments of 35 000 make 105 000 for 100 000 lent: the 5 000 of difference is what the
  // cash box must have gained at the end.
  await expect(elle.getByText('35 000 FCFA × 3')).toBeVisible();
  await bouton(elle, 'Envoyer la demande').click();
  await expect(elle.getByText('Votre demande est envoyée')).toBeVisible();

  await page.goto('/g/prets');
  await bouton(page, /Rokhaya Sané/).click();
  await bouton(page, 'Accorder').click();
  await bouton(page.getByRole('alertdialog'), 'Accorder').click();
  const montant = page.getByLabel('Montant');
  const rembourser = bouton(page, 'Remboursement');
  // The field proposes one instalment by itself. The dot in the pattern accepts whatever separator
  // stands between the thousands.
  await expect(montant).toHaveValue(/^35.000$/);
  await rembourser.click();
  await expect(page.getByText('Remboursements · 1')).toBeVisible();

  // Le serveur l'a compté, personne ne l'a su : renvoyé tel quel, il ne compte pas deux fois.
  await page.getByLabel('Date').fill('2026-03-09');
  // With Infinity the replies stay lost until retablir is called, so no further attempt in between
  // can succeed quietly.
  serveur.essais.perdreReponse(PRET, Infinity);
  await rembourser.click();
  await expect(page.getByRole('alert')).toHaveText('Pas de connexion internet');
  // The count rises although the page has just reported a failure: the repayment was recorded, and
  // the page learns of it by another way than the lost reply.
  await expect(page.getByText('Remboursements · 2')).toBeVisible();
  await serveur.retablir();
  await rembourser.click();
  await expect(page.getByRole('alert')).toHaveCount(0);
  // Sa réponse remet le montant proposé : la saisie suivante vient après elle.
  await expect(rembourser).toBeEnabled();

  // Two instalments are in, 70 000 of 105 000, so 35 000 remains. One franc more must be refused,
  // and the exact remainder accepted just after.
  await montant.fill('35001');
  await rembourser.click();
  await expect(page.getByRole('alert')).toHaveText(/Le reste à rembourser est de 35.000 FCFA\./);
  await montant.fill('35000');
  await rembourser.click();
  await expect(page.getByText('Prêt entièrement remboursé')).toBeVisible();
  // Three and not four: the resent repayment was not added a second time.
  await expect(page.getByText('Remboursements · 3')).toBeVisible();
  await expect(rembourser).toHaveCount(0);

  await bouton(elle, 'Fermer').last().click();
  const precedent = elle.getByRole('listitem').filter({ hasText: 'Rentrée scolaire' });
  await expect(precedent).toContainText('Remboursé');
  // 100 000 FCFA sont sortis, 105 000 sont rentrés.
  expect(await lireCaisse(page)).toBe(avant + 5000);
});

test('un remboursement partiel sans réponse, puis un autre annulé : renvoyé, il ne compte qu’une fois', async ({
  page,
  serveur,
}) => {
  // Keeps only the amounts of 2 000, the sum typed in this test, so that her other repayments do
  // not disturb the count.
  const rendus = () => sommesRendues(serveur).filter((montant) => montant === 2000);
  await serveur.connecter(page, 'association', '/g/prets');
  await page.getByRole('tab', { name: 'En cours' }).click();
  await bouton(page, /Rokhaya Sané/).click();
  const rembourser = bouton(page, /^Remboursement$/);
  await page.getByLabel('Montant').fill('2000');
  await perdre(page, PRET);
  await rembourser.click();
  await expect(page.getByRole('alert')).toHaveText('Pas de connexion internet');
  expect(rendus()).toHaveLength(1);

  // The row opened here is another repayment, not the one just sent. Cancelling it alters the list
  // between the two sendings, and the resend must still be recognised.
  await page
    .getByRole('listitem')
    .filter({ hasText: 'reçu par' })
    .last()
    .getByRole('button')
    .click();
  await bouton(page, 'Annuler ce remboursement').click();
  await bouton(page.getByRole('alertdialog'), 'Annuler le remboursement').click();
  await expect(page.getByText('Remboursement annulé')).toBeVisible();
  // La liste qui change laisse le temps de la voir : un clic qu'elle surprendrait serait retenu.
  await expect(page.getByText('Remboursements · 2')).toBeVisible();

  await rembourser.click();
  await expect(page.getByText('Remboursement enregistré')).toBeVisible();
  // Still one: the page announces a recorded repayment, but the store holds the 2 000 of the first
  // sending and no second one.
  expect(rendus()).toHaveLength(1);
});

test('la somme corrigée après une réponse perdue ne s’ajoute pas à la première', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'association', '/g/prets');
  await page.getByRole('tab', { name: 'En cours' }).click();
  await bouton(page, /Rokhaya Sané/).click();
  const avant = sommesRendues(serveur);
  const rembourser = bouton(page, /^Remboursement$/);
  await page.getByLabel('Montant').fill('2000');
  await perdre(page, PRET);
  await rembourser.click();
  await expect(page.getByRole('alert')).toHaveText('Pas de connexion internet');
  // The page must have learned of the first 2 000 before the amount is changed; otherwise the
  // correction would be tested in another situation.
  await expect(page.getByText('Remboursements · 3')).toBeVisible();
  await page.getByLabel('Montant').fill('3000');
  await rembourser.click();
  await expect(page.getByRole('alert')).toContainText('Votre saisie précédente était bien');
  // The first click with 3 000 adds nothing: it only tells that the previous entry had gone
  // through. It takes the second click, made knowingly, to add 3 000 beside the 2 000.
  expect(sommesRendues(serveur)).toEqual([...avant, 2000]);
  await rembourser.click();
  await expect(page.getByText('Remboursement enregistré')).toBeVisible();
  expect(sommesRendues(serveur)).toEqual([...avant, 2000, 3000]);
});
