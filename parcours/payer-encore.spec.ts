// Un paiement qui attend, et ce que le membre, les responsables et les comptes en disent ensuite.
import type { Page } from '@playwright/test';
import type { Champs } from '../commun/regles/documents.ts';
import type { Cotisation, Evenement, Paiement } from '../commun/regles/enregistrements.ts';
import type { Tontine } from '../commun/regles/tontine/enregistrements.ts';
import {
  bouton,
  DEMO,
  expect,
  GROUPES,
  paiementEnCours,
  prouver,
  test,
  type ServeurEssai,
} from './base.ts';

test.use({ viewport: { width: 360, height: 740 } });

const groupeId = GROUPES.dahira.id;
/**
 * `payer` writes this one id, so a test can later change or read back the same payment.
 */
const ID = 'paiementKhady0001';
/**
 * Matches on part of the text, so the short "Avr" is enough to find April's box.
 */
const caseDu = (page: Page, mois: string) => page.locator('.w-case').filter({ hasText: mois });
const aValider = (gestion: Page) => bouton(gestion, 'Valider le paiement de Khady Diop');

/** Khady a payé par le lien Wave du groupe, et joint sa capture. */
function payer(serveur: ServeurEssai, champs: Champs): void {
  // These are defaults: `champs` comes last in the write, so a caller can pass `preuve: null` for
  // a payment without a capture, or another group and member.
  const par = { groupeId, membreId: DEMO.membre, membreNom: 'Khady Diop' };
  const moyen = { fournisseur: 'wave-lien', moyen: 'wave-lien', statut: 'en_attente' };
  const creeLe = { __ts: serveur.horloge.maintenant() };
  serveur.ecrire('paiements', ID, { ...par, ...moyen, creeLe, preuve: { le: 1 }, ...champs });
}
const AVRIL = { type: 'cotisation', annee: 2026, mois: ['Avril'], montant: 2000 };
/**
 * `noter` writes April under this id, and a test deletes it by the same id to undo the entry made
 * by hand.
 */
const idAvril = `cot_${groupeId}_${DEMO.membre}_2026_avril`;
/** En espèces, par la trésorière, sur un autre appareil. */
const noter = (serveur: ServeurEssai) =>
  serveur.ecrire('cotisations', idAvril, {
    ...{ groupeId, membreId: DEMO.membre, mois: 'Avril', montant: 2000, date: '2026-03-10' },
    ...{ type: 'Espèces', tresorier: 'Awa Fall', tresorierId: DEMO.tresoriere },
  });
/**
 * Lists how April was paid, one item for each entry, so a double count would show as two. Dates
 * are compared as text: "2026-03-10" is greater than "2026" because it is longer, while a 2025
 * date or a missing one is left out.
 */
const modesAvril = (serveur: ServeurEssai) =>
  serveur
    .lire<Cotisation>('cotisations')
    .filter(
      ({ membreId, mois, date = '' }) =>
        membreId === DEMO.membre && mois === 'Avril' && date > '2026',
    )
    .map(({ type }) => type);

test('son paiement Wave a échoué : « Je cotise » reprend avril, et mai ne se paie pas à sa place', async ({
  page,
  serveur,
}) => {
  const gestion = await serveur.nouvellePage('tresoriere', '/g/accueil');
  await serveur.connecter(page, 'membre', '/m/cotisations');
  await bouton(page, 'Je cotise').click();
  // The wait for the popup and the click start together, so the opening cannot be missed.
  const [wave] = await Promise.all([
    page.waitForEvent('popup'),
    bouton(page, /^Valider · 1 mois/).click(),
  ]);
  await bouton(wave, 'Faire échouer le paiement').click();
  await expect(wave.getByText('Aucun montant n’a été débité.')).toBeVisible();
  // A failed payment on Wave's side does not remove the request: it still waits for the treasurer
  // until the member says it was not paid.
  await expect(aValider(gestion)).toBeVisible();

  await bouton(page, 'Je cotise').click();
  // `\s` also accepts the no-break spaces used in French numbers, which a plain space would not
  // match.
  await expect(page.getByText(/Avez-vous payé ces 2\s000\sFCFA/)).toBeInViewport();
  await bouton(page, 'Non, pas payé').click();
  // The answer frees April, which is offered again. If May were selected instead, April would stay
  // unpaid without the member noticing.
  await expect(caseDu(page, 'Avr')).toHaveAttribute('aria-pressed', 'true');
  await expect(caseDu(page, 'Mai')).toHaveAttribute('aria-pressed', 'false');
  await expect(aValider(gestion)).toBeHidden();

  await page.getByRole('radio', { name: 'Orange Money' }).click();
  await bouton(page, /^Valider · 1 mois/).click();
  await expect(paiementEnCours(page)).toContainText('Avril 2026');
  await prouver(paiementEnCours(page), page);
  await aValider(gestion).click();
  await expect(caseDu(page, 'Avr')).toContainText(/✓ 2\s000\sFCFA/);
  // A single entry, from the second attempt: the Wave payment that failed left nothing in the
  // accounts.
  expect(modesAvril(serveur)).toEqual(['Orange Money']);
});

test('payé sans capture, il le dit une fois, et paie le mois suivant', async ({
  page,
  serveur,
}) => {
  // `preuve: null` replaces the capture that `payer` adds by default, which is what makes the
  // application ask its question.
  payer(serveur, { ...AVRIL, preuve: null });
  await serveur.connecter(page, 'membre', '/m/cotisations');
  await bouton(page, 'Je cotise').click();
  await bouton(page, 'Oui, payé').click();
  await bouton(page, 'Continuer sans capture').click();
  await expect(caseDu(page, 'Mai')).toHaveAttribute('aria-pressed', 'true');
  await bouton(page, 'Annuler').click();
  // The reload checks that the answer outlives the page: on the second opening May is selected
  // straight away, without asking about April again.
  await page.reload();
  await bouton(page, 'Je cotise').click();
  await expect(caseDu(page, 'Mai')).toHaveAttribute('aria-pressed', 'true');
});

test('depuis l’accueil, la question vient avant le mois suivant', async ({ page, serveur }) => {
  const dus = serveur
    .lire<Cotisation>('cotisations')
    .filter(({ membreId, mois = '' }) => membreId === DEMO.membre && /Février|Mars/.test(mois));
  // Removing February and March makes both months due, so the pending payment for February has an
  // unpaid month after it.
  serveur.magasin.ecrire(dus.map(({ id }) => ({ collection: 'cotisations', id, type: 'delete' })));
  payer(serveur, { ...AVRIL, mois: ['Février'], preuve: null });
  await serveur.connecter(page, 'membre', '/m/accueil');
  // Home offers March because February already has a payment waiting. Pressing the button must
  // still settle the question about February first.
  await expect(page.getByText(/^Mars · 2\s000/)).toBeVisible();
  await bouton(page, 'Payer').click();
  await expect(page).toHaveURL('/m/cotisations');
  await bouton(page, 'Non, pas payé').click();
  // Once the member says February was not paid, it becomes the month to pay again, ahead of March.
  await expect(caseDu(page, 'Fév')).toHaveAttribute('aria-pressed', 'true');
  await expect(caseDu(page, 'Mar')).toHaveAttribute('aria-pressed', 'false');
});

test('le mois noté à la main s’annule : le paiement qu’il avait réglé attend de nouveau', async ({
  page,
  serveur,
}) => {
  payer(serveur, AVRIL);
  const gestion = await serveur.nouvellePage('tresoriere', '/g/accueil');
  await expect(aValider(gestion)).toBeVisible();
  await serveur.connecter(page, 'membre', '/m/cotisations');
  await expect(caseDu(page, 'Avr')).toContainText('En vérification');
  // The entry made by hand covers the same month as the pending payment, so the payment is shown
  // as approved and leaves the treasurer's list without a click.
  noter(serveur);
  await expect(page.getByRole('region', { name: 'Paiement validé' })).toBeVisible();
  await expect(aValider(gestion)).toBeHidden();

  // With that entry gone, nothing settles the payment any more: it returns to waiting with its
  // capture, and can be approved in its own right.
  serveur.magasin.ecrire([{ collection: 'cotisations', id: idAvril, type: 'delete' }]);
  await expect(paiementEnCours(page)).toContainText('Capture envoyée');
  await expect(caseDu(page, 'Avr')).toContainText('En vérification');
  await aValider(gestion).click();
  await expect(caseDu(page, 'Avr')).toContainText(/✓ 2\s000\sFCFA/);
  // One entry, and by Wave this time, since the cash one was deleted.
  expect(modesAvril(serveur)).toEqual(['Wave']);
});

test('un don noté à la main est le même argent : il ne compte qu’une fois', async ({
  page,
  serveur,
}) => {
  const ziarra = serveur
    .lire<Evenement>('evenements')
    .find(({ nom }) => nom === 'Ziarra de Tivaouane')!;
  // Same member and same 1500 as the payment written below: this is what leads the treasurer to be
  // asked whether both are the same money.
  const don = {
    ...{ id: 'pdondekhady01', membreId: DEMO.membre, montant: 1500, date: '2026-03-10' },
    ...{ type: 'Espèces', tresorier: 'Awa Fall', tresorierId: DEMO.tresoriere },
  };
  const verses = page.getByText(/^Mes versements · \d$/);
  serveur.ecrire('evenements', ziarra.id, { contributions: [don] });
  const quoi = { evenementId: ziarra.id, evenementNom: ziarra.nom };
  payer(serveur, { type: 'evenement', ...quoi, montant: 1500 });
  await serveur.connecter(page, 'membre', `/m/evenements?evt=${ziarra.id}`);
  const gestion = await serveur.nouvellePage('tresoriere', '/g/accueil');
  await aValider(gestion).click();
  const question = gestion.getByRole('alertdialog', { name: 'Est-ce le même argent ?' });
  await expect(question).toContainText(/Awa Fall a déjà noté 1\s500\sFCFA de Khady Diop/);
  // Answering yes ties the payment to the donation already noted instead of adding another, so the
  // member still sees one contribution and not two.
  await bouton(question, 'Oui').click();
  await expect(gestion.getByText('Paiement de Khady Diop validé')).toBeVisible();
  await expect(page.getByRole('region', { name: 'Paiement validé' })).toBeVisible();
  await expect(verses).toHaveText('Mes versements · 1');
  await expect(aValider(gestion)).toBeHidden();

  // Emptying the contributions removes what had settled the payment, which waits again. The next
  // approval asks nothing and creates the contribution itself, now marked as Wave.
  serveur.ecrire('evenements', ziarra.id, { contributions: [] });
  await expect(paiementEnCours(page)).toContainText('Capture envoyée');
  await aValider(gestion).click();
  await expect(verses).toHaveText('Mes versements · 1');
  await expect(page.getByRole('listitem')).toContainText(/Wave · versé à .*1\s500/);
});

test('refusé puis enregistré à la main, un mois ne se paie plus de nouveau', async ({
  page,
  serveur,
}) => {
  payer(serveur, AVRIL);
  const gestion = await serveur.nouvellePage('tresoriere', '/g/accueil');
  await serveur.connecter(page, 'membre', '/m/cotisations');
  await expect(paiementEnCours(page)).toBeVisible();
  await gestion.setViewportSize({ width: 1280, height: 800 });
  // `last()` settles on one button where several could carry this name; a click on a locator with
  // several matches would fail.
  await bouton(gestion, 'Refuser le paiement de Khady Diop').last().click();
  const refus = page.getByRole('region', { name: 'Paiement refusé' });
  await expect(bouton(refus, /^Payer 2\s000/)).toBeVisible();
  // The month is now paid in cash although the payment was refused. The offer to pay again must
  // disappear, or the member could pay April twice.
  noter(serveur);
  await expect(caseDu(page, 'Avr')).toContainText(/✓ 2\s000\sFCFA/);
  await expect(bouton(refus, /^Payer/)).toBeHidden();
  await expect(refus).toContainText('Montrez le reçu Wave à votre trésorier');
  expect(modesAvril(serveur)).toEqual(['Espèces']);
  // The entry made by hand does not reopen a refused payment: its status stays as decided, unlike
  // a pending one, which would be settled.
  expect(serveur.lire<Paiement>('paiements').find(({ id }) => id === ID)?.statut).toBe('refuse');
});

test('refusée, une part de tontine se repaie pour ses mois', async ({ page, serveur }) => {
  const { id: tontineId, nom } = serveur.lire<Tontine>('tontines', GROUPES.tontine.id)[0]!;
  // These replace the group and member that `payer` sets by default, so the payment belongs to the
  // tontine.
  const qui = { groupeId: GROUPES.tontine.id, membreId: DEMO.membreTontine };
  const quoi = { type: 'tontine', tontineId, tontineNom: nom, mois: ['2026-05'], montant: 25_000 };
  payer(serveur, { ...qui, ...quoi });
  await serveur.connecter(page, 'membreTontine', '/m/accueil');
  await expect(paiementEnCours(page)).toBeVisible();
  // The refusal is written straight to the store while the member's page is open, and the page
  // must react to it live.
  serveur.ecrire('paiements', ID, {
    statut: 'refuse',
    verification: { leMs: 1, decision: 'refuse' },
  });
  await bouton(page, /^Payer 25\s000/).click();
  const feuille = page.getByRole('dialog', { name: 'Cotiser' });
  // The month was stored as "2026-05", and the box for May must come back already selected, with
  // the same 25,000 to pay.
  await expect(caseDu(page, 'Mai')).toHaveAttribute('aria-pressed', 'true');
  await expect(bouton(feuille, /^Payer 25\s000/)).toBeEnabled();
});
