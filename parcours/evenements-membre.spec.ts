/*
 * Takes a member's payment for an event from the amount field to its arrival in the event's list,
 * with the accidents on the way: reload, refusal, lost answer, lost network. A shared helper
 * empties the event's contributions and opens the payment by its link, so these tests start from
 * no payment at all. A payment lives in its own record until the management validates it, and the
 * tests read it from the screen or straight from the store. The last two tests measure positions
 * on the screen.
 */
import type { Page } from '@playwright/test';
import type { Evenement } from '../commun/regles/enregistrements.ts';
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

const PAIEMENT = '/.netlify/functions/paiement';
const deLEvenement = ({ magasin }: ServeurEssai) =>
  magasin.chercher({
    collection: 'paiements',
    filtres: [
      ['membreId', '==', DEMO.membre],
      ['type', '==', 'evenement'],
    ],
  });

/** Le lien de l'accueil : l'événement, ouvert sur son paiement. */
async function ouvrirPaiement(page: Page, serveur: ServeurEssai): Promise<void> {
  const evenements = serveur.lire<Evenement>('evenements');
  const ziarra = evenements.find(({ nom }) => nom === 'Ziarra de Tivaouane')!;
  // Emptied before signing in: the counts that follow, none and then one, hold only if the member
  // starts with no contribution.
  serveur.ecrire('evenements', ziarra.id, { contributions: [] });
  await serveur.connecter(page, 'membre', `/m/evenements?evt=${ziarra.id}&cotiser=1`);
  await expect(page.getByLabel('Montant à verser')).toBeFocused();
}

test('verse une part par Wave, la retrouve après un rechargement, la prouve, et la voit arriver @strict', async ({
  page,
  serveur,
}) => {
  await ouvrirPaiement(page, serveur);
  await page.getByLabel('Montant à verser').fill('1500');
  await page.getByRole('radio', { name: 'Wave' }).click();
  const payer = bouton(page, /^Payer 1\s500\sFCFA/);
  // The wait for the new window starts before the click, as a window opened in between would be
  // missed.
  const [wave] = await Promise.all([page.waitForEvent('popup'), payer.click()]);
  await bouton(wave, 'Payer').click();
  await expect(wave.getByText('Envoyé à')).toBeVisible();

  const volet = page.getByRole('dialog', { name: 'Ziarra de Tivaouane' });
  await expect(paiementEnCours(volet)).toBeVisible();

  // Le téléphone recharge la page : elle ne redemande pas de payer.
  await page.reload();
  await expect(paiementEnCours(page)).toContainText('Ziarra de Tivaouane');
  // After the reload the panel is closed, so the unfinished payment has to show on the page
  // itself.
  await expect(volet).toBeHidden();
  await bouton(page, /^Ziarra de Tivaouane/).click();
  await prouver(paiementEnCours(volet), wave);
  // Sending the proof does not count as a payment: the list stays empty until the treasurer
  // validates.
  await expect(volet.getByText('Aucun versement pour cet événement.')).toBeVisible();

  const gestion = await serveur.nouvellePage('tresoriere', '/g/accueil');
  await bouton(gestion, 'Valider le paiement de Khady Diop').click();
  // The member's page is not reloaded: the validation made in the other session has to reach the
  // open panel.
  await expect(volet.getByText('Mes versements · 1')).toBeVisible();
  await expect(volet.getByRole('listitem')).toContainText(/Wave · versé à .*1\s500/);
  await page.keyboard.press('Escape');
  await expect(volet).toBeHidden();
});

test('un versement refusé se repaie du même montant, même touché hors de son événement', async ({
  page,
  serveur,
}) => {
  const [ziarra] = serveur.lire<Evenement>('evenements').filter((e) => /^Ziarra/.test(e.nom ?? ''));
  const { id: evenementId, nom: evenementNom } = ziarra!;
  const objet = { groupeId: GROUPES.dahira.id, type: 'evenement', evenementId, evenementNom };
  const wave = { fournisseur: 'wave-lien', moyen: 'wave-lien', montant: 1500 };
  const paiement = { ...objet, ...wave, membreId: DEMO.membre, statut: 'en_attente' };
  serveur.ecrire('paiements', 'versement01234', paiement);
  await serveur.connecter(page, 'membre', '/m/accueil');
  await expect(paiementEnCours(page)).toBeVisible();
  // Only the status is given here, while the page is open; the 1,500 written earlier must still be
  // what the button offers.
  serveur.ecrire('paiements', 'versement01234', { statut: 'refuse' });
  await bouton(page, /^Payer 1\s500\sFCFA/).click();
  // Touched from the home screen, the button leads to the event's form with the refused amount
  // already filled in.
  await expect(page.getByLabel('Montant à verser')).toHaveValue(/^1\s500$/);
});

test('une réponse perdue : le second essai retrouve le même versement, que l’on peut retirer', async ({
  page,
  serveur,
}) => {
  await ouvrirPaiement(page, serveur);
  await page.getByRole('radio', { name: 'Orange Money' }).click();
  // Le navigateur refait de lui-même une demande coupée, autant de fois qu'il a de connexions ouvertes.
  serveur.essais.perdreReponse(PAIEMENT, Infinity);
  await bouton(page, /^Payer 3\s000/).click();
  await expect(page.getByRole('alert')).toContainText('Le serveur ne répond pas');
  // The losses were set without limit, so answers have to be restored before the second press, or
  // it would fail like the first.
  await serveur.retablir();
  await bouton(page, /^Payer 3\s000/).click();
  await expect(paiementEnCours(page)).toContainText('Envoyez la somme à');
  // However many times the request was sent, a single payment must exist.
  expect(deLEvenement(serveur)).toHaveLength(1);

  // Avant d'en commencer un autre, il dit n'avoir pas payé celui-ci.
  await bouton(page, /^Cotiser$/).click();
  await expect(page.getByText(/Avez-vous payé ces 3\s000\sFCFA/)).toBeVisible();
  await bouton(page, 'Non, pas payé').click();
  await expect(page.getByLabel('Montant à verser')).toBeFocused();
  await expect(paiementEnCours(page)).toBeHidden();
  // Withdrawing keeps the record and marks it `annule`; nothing is deleted, and no second payment
  // has been created yet.
  expect(deLEvenement(serveur).map(({ data }) => data['statut'])).toEqual(['annule']);
});

test('hors connexion, la pastille laisse lire le pied du volet', async ({ page, serveur }) => {
  await ouvrirPaiement(page, serveur);
  const pied = page.getByRole('dialog').locator('footer');
  serveur.essais.couperFlux();
  await page.context().setOffline(true);
  const pastille = page.getByText(/^Pas de connexion/);
  await expect(pastille).toBeVisible();
  for (const width of [360, 768]) {
    await page.setViewportSize({ width, height: 740 });
    // Sans mouvement, elle prend sa place à l'image d'après.
    await expect(async () => {
      const [sous, sur] = [await pied.boundingBox(), await pastille.boundingBox()];
      // The badge must end above the footer or to its left. With a footer at y = 680, a badge at y
      // = 640 that is 32 high ends at 672 and passes.
      expect(sur!.y + sur!.height <= sous!.y || sur!.x + sur!.width <= sous!.x).toBe(true);
    }).toPass();
  }
});

test('sur un petit portable, le bouton d’un événement reste à côté de son état', async ({
  page,
  serveur,
}) => {
  await page.setViewportSize({ width: 1240, height: 800 });
  await serveur.connecter(page, 'membre', '/m/accueil');
  const carte = page.locator('w-carte-evenement');
  const payer = carte.getByTitle('Cotiser pour cet événement');
  await expect(payer).toBeVisible();
  const [geste, etat] = [
    await payer.boundingBox(),
    await carte.getByText('À cotiser', { exact: true }).boundingBox(),
  ];
  expect(etat!.y).toBeGreaterThan(geste!.y);
  // With the line above, this keeps the label within the button's height, hence on the same row:
  // for a button from 100 to 140, a label from 110 to 130 passes, while one wrapped below does
  // not.
  expect(etat!.y + etat!.height).toBeLessThan(geste!.y + geste!.height);
});
