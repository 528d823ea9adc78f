/*
 * Pays two months of a member's dues by Wave, Orange Money, card and PayPal, up to the point where
 * they are recorded, refused or given up. The tests share choisirDeuxMois, which signs the member
 * in and stops at the button that validates April and May; what follows is the way of paying under
 * test. Screens are awaited first, then the server's store is read with siens, which does not
 * wait. Where the treasurer has a part, she gets a page of her own, and the member's page has to
 * follow what she does there.
 */
import type { Page } from '@playwright/test';
import { avecId } from '../commun/regles/documents.ts';
import type { Cotisation, Paiement } from '../commun/regles/enregistrements.ts';
import {
  bouton,
  DEMO,
  expect,
  GROUPES,
  paiementEnCours,
  perdre,
  prouver,
  test,
  type ServeurEssai,
} from './base.ts';

/**
 * Reads the store at the moment of the call, without retrying, so a count is only meaningful once
 * a screen has shown that the server finished. T is the caller's word: nothing checks the records
 * against it.
 */
const siens = <T>({ magasin }: ServeurEssai, collection: string) =>
  magasin
    .chercher({ collection, filtres: [['membreId', '==', DEMO.membre]] })
    .map((d) => avecId<T>(d));
/**
 * A string in hasText matches any part of the text, so 'Avr' is enough to find April's cell. It
 * must single out one cell, since a click on several matches fails.
 */
const caseDu = (page: Page, mois: string) => page.locator('.w-case').filter({ hasText: mois });

/** Khady a payé jusqu'en mars : avril est choisi d'avance, elle y ajoute mai. */
async function choisirDeuxMois(page: Page, serveur: ServeurEssai, moyen: string): Promise<void> {
  await serveur.connecter(page, 'membre', '/m/cotisations');
  await bouton(page, 'Je cotise').click();
  await caseDu(page, 'Mai').click();
  await page.getByRole('radio', { name: moyen }).first().click();
  // Two months at 2 000 make 4 000. Waiting for this total proves that April was indeed
  // preselected and that May was added, before a test clicks the button. The \s also accepts a
  // no-break space between the digits.
  await expect(valider(page)).toHaveText(/2 mois · 4\s000 FCFA/);
}
const valider = (page: Page) => bouton(page, /^Valider/);

test('deux mois payés par Wave, retrouvés après un rechargement, prouvés, puis validés', async ({
  page,
  serveur,
}) => {
  await choisirDeuxMois(page, serveur, 'Wave');
  // The wait for the popup starts before the click; begun afterwards, it could miss a window that
  // opened at once.
  const [wave] = await Promise.all([page.waitForEvent('popup'), valider(page).click()]);
  await bouton(wave, 'Payer').click();
  await expect(wave.getByText('Envoyé à')).toBeVisible();
  // The payment window holds no handle on the page that opened it, so it cannot navigate the
  // application away.
  expect(await wave.evaluate(() => opener === null)).toBe(true);
  await expect(paiementEnCours(page)).toContainText('Avril et mai 2026');

  await page.goto('/m/accueil');
  // The goto above loaded the application afresh, so the pending payment shown here cannot come
  // from the memory of the earlier page.
  const [encore] = await Promise.all([
    page.waitForEvent('popup'),
    bouton(paiementEnCours(page), 'Rouvrir Wave').click(),
  ]);
  await expect(encore.getByText(/4\s000\sFCFA/)).toBeVisible();
  await expect(bouton(page, 'Payer')).toBeHidden();
  await prouver(paiementEnCours(page), wave);

  await page.getByRole('link', { name: 'Mes cotisations', exact: true }).click();
  await expect(page.getByRole('heading', { name: 'État de mes cotisations' })).toBeVisible();
  await expect(caseDu(page, 'Avr')).toContainText('En vérification');
  await bouton(page, 'Je cotise').click();
  // April and May are still being verified, yet the next choice offered is already June: a pending
  // payment takes its months out of the proposal, so that they are not paid twice.
  await expect(caseDu(page, 'Juin')).toHaveAttribute('aria-pressed', 'true');

  const gestion = await serveur.nouvellePage('tresoriere', '/g/accueil');
  await bouton(gestion, 'Valider le paiement de Khady Diop').click();
  // The member's page is not reloaded after the treasurer's click; the validation has to reach it
  // by itself.
  await expect(caseDu(page, 'Avr')).toContainText(/✓ 2\s000\sFCFA/);
  await expect(page.getByRole('row', { name: 'Mai' })).toContainText('Wave');
  const issue = page.getByRole('region', { name: 'Paiement validé' });
  await expect(issue).toContainText('Validé par Awa Fall');
  await bouton(issue, 'Fermer').click();
  await expect(issue).toBeHidden();
});

test('une réponse perdue : le second essai retrouve le même paiement, qui se refait s’il est refusé', async ({
  page,
  serveur,
}) => {
  // The member may have payments already, so the test compares with this count rather than with a
  // fixed number.
  const avant = siens<Paiement>(serveur, 'paiements').length;
  await choisirDeuxMois(page, serveur, 'Orange Money');
  // Coupée par le serveur, le navigateur referait lui-même la demande.
  await perdre(page, '/.netlify/functions/paiement');
  await valider(page).click();
  await expect(page.getByRole('alert')).toContainText('Le serveur ne répond pas');
  await valider(page).click();
  await expect(paiementEnCours(page)).toContainText('Envoyez la somme à');
  // Two clicks, one more record: the second attempt took up the payment that the first had created
  // without the page knowing.
  expect(siens<Paiement>(serveur, 'paiements')).toHaveLength(avant + 1);

  // Refusé, il le dit, et se paie de nouveau pour les mêmes mois.
  const gestion = await serveur.nouvellePage('tresoriere', '/g/accueil');
  await gestion.setViewportSize({ width: 1280, height: 800 });
  await bouton(gestion, 'Refuser le paiement de Khady Diop').last().click();
  const refus = page.getByRole('region', { name: 'Paiement refusé' });
  await expect(refus).toContainText('Awa Fall');
  await bouton(refus, /^Payer 4\s000/).click();
  await expect(refus).toBeHidden();
  await expect(valider(page)).toHaveText(/2 mois · 4\s000 FCFA/);
});

// payes is the number of dues records the outcome must add, one per month: from a count of n,
// paying leads to n + 2, cancelling or failing leaves n. The outcome also goes into the test
// title, which keeps the three titles distinct, as Playwright requires within a file.
for (const { issue, titre, payes } of [
  { issue: 'Payer', titre: 'Paiement confirmé', payes: 2 },
  { issue: 'Annuler', titre: 'Paiement annulé', payes: 0 },
  { issue: 'Faire échouer le paiement', titre: 'Paiement non abouti', payes: 0 },
]) {
  test(`par carte, « ${issue} » : ${titre}`, async ({ page, serveur }) => {
    const avant = siens<Cotisation>(serveur, 'cotisations').length;
    await choisirDeuxMois(page, serveur, 'Carte bancaire');
    await valider(page).click();
    await bouton(page, issue).click();
    // This wait comes before the count below, which is read only once and could otherwise run
    // before the payment is settled.
    await expect(page.getByRole('dialog')).toContainText(titre);
    await expect(page).toHaveURL('/m/accueil');
    expect(siens(serveur, 'cotisations')).toHaveLength(avant + payes);
  });
}

test('par carte, pendant que la trésorière note le même mois en espèces : elle apprend qui rembourser', async ({
  page,
  serveur,
}) => {
  await choisirDeuxMois(page, serveur, 'Carte bancaire');
  await valider(page).click();
  // The payment must be open before the cash entry is written. Written earlier, April would
  // already be settled when she chooses her months, and the clash would not occur.
  await expect(bouton(page, 'Payer')).toBeVisible();
  const groupeId = GROUPES.dahira.id;
  const especes = { type: 'Espèces', tresorier: 'Awa Fall', tresorierId: DEMO.tresoriere };
  const avril = { groupeId, membreId: DEMO.membre, mois: 'Avril', montant: 2000 };
  // The id carries group, member, year and month, so this entry stands for her April 2026 and for
  // no other month.
  serveur.ecrire('cotisations', `cot_${groupeId}_${DEMO.membre}_2026_avril`, {
    ...{ ...avril, ...especes },
    date: '2026-03-10',
  });
  await bouton(page, 'Payer').click();
  await expect(page.getByRole('dialog')).toContainText('Payé, en partie enregistré');
  // The card paid 4 000 for April and May, but April is already settled in cash. May can be
  // recorded, and the 2 000 for April is left over: that is the amount the treasurer finds below.
  expect(siens<Paiement>(serveur, 'paiements').filter(({ ecart }) => ecart)).toHaveLength(1);

  const gestion = await serveur.nouvellePage('tresoriere', '/g/accueil');
  await bouton(gestion, /à faire/i)
    .first()
    .click();
  const boite = gestion.getByRole('dialog', { name: 'À faire' });
  await expect(boite).toContainText(/Khady Diop\s*2\s000 FCFA/);
  await expect(boite).toContainText('Avril est déjà enregistré.');
  await bouton(boite, 'C’est réglé').click();
  await expect(boite.getByText('Khady Diop')).toBeHidden();
  expect(siens<Paiement>(serveur, 'paiements').filter(({ ecart }) => ecart)).toEqual([]);
});

test('accepté chez PayPal, application fermée : ses mois sont payés quand elle revient', async ({
  page,
  serveur,
}) => {
  await choisirDeuxMois(page, serveur, 'PayPal');
  await valider(page).click();
  await expect(bouton(page, 'Payer')).toBeVisible();
  // Il accepte, et rien ne le ramène dans l'application.
  await page.route('**/api/guichet/**', async (route) => {
    // The acceptance does reach the server, but with maxRedirects at 0 the redirect that answers
    // it is not followed. The plain page served instead leaves the member outside the application.
    await route.fetch({ maxRedirects: 0 });
    await route.fulfill({ contentType: 'text/html', body: 'Merci' });
  });
  await bouton(page, 'Payer').click();
  await expect(page.getByText('Merci')).toBeVisible();
  // The server's clock moves on by one minute before she comes back.
  serveur.essais.avancerHorloge(60_000);
  await page.goto('/m/cotisations');
  await expect(caseDu(page, 'Avr')).toContainText(/✓ 2\s000\sFCFA/);
  await expect(page.getByRole('row', { name: 'Mai' })).toContainText('PayPal');
});
