/*
 * Follows a member through their own space: paying a late month, editing the profile, leaving the
 * group, reading offline and answering two dialogs that overlap. Most tests prepare records
 * directly on the test server, act through the screen, then read the screen or the member's record
 * again. What is written before signing in is there for the first display; what is written
 * afterwards has to reach a page already open.
 */
import type { Page } from '@playwright/test';
import { idCotisation } from '../commun/regles/argent/cotiser.ts';
import {
  bouton,
  DEMO,
  expect,
  GROUPES,
  ouvrirMenu,
  perdre,
  test,
  type ServeurEssai,
} from './base.ts';

// Comme la plupart des téléphones : les écrans glissent et les volets montent.
test.use({ contextOptions: {} });

const groupeId = GROUPES.dahira.id;
const fiche = ({ magasin }: ServeurEssai) => magasin.champs('members', DEMO.membre) ?? {};

test('un retard se voit à l’accueil, et se paie de là', async ({ page, serveur }) => {
  for (const [mois, date] of [
    ['Février', '2026-02-03'],
    ['Mars', '2026-03-03'],
  ] as const) {
    const cotisation = { groupeId, membreId: DEMO.membre, date, mois };
    // The identifier comes from the same rule as the application's, with the server's clock for
    // the date, so the deletion hits the existing February and March records and leaves two months
    // unpaid.
    const id = idCotisation(cotisation, new Date(serveur.horloge.maintenant()));
    serveur.magasin.ecrire([{ collection: 'cotisations', id, type: 'delete' }]);
  }
  await page.setViewportSize({ width: 360, height: 740 });
  await serveur.connecter(page, 'membre');
  const carte = page.getByRole('link', { name: /MES COTISATIONS/ });
  await expect(carte).toContainText('2 mois de retard');
  await expect(page.getByText(/^Février · 2\s000\sFCFA/)).toBeVisible();
  await bouton(page, 'Payer').click();
  await expect(page).toHaveURL('/m/cotisations');
  await page.getByRole('radio', { name: 'Carte bancaire' }).click();
  // A single month is paid out of the two that are late, which is why the card must come down from
  // 2 to 1 at the end.
  await bouton(page, /^Valider · 1 mois/).click();
  await bouton(page, 'Payer').click();
  // The pattern accepts any button that has a name; the first one in the dialog is enough to move
  // on.
  await bouton(page.getByRole('dialog', { name: 'Paiement confirmé' }), /./)
    .first()
    .click();
  await page.getByRole('link', { name: 'Accueil' }).last().click();
  await expect(carte).toContainText('1 mois de retard');
});

const remplir = async (page: Page, champ: string, texte: string) => {
  await page.getByLabel(champ, { exact: true }).fill(texte);
  // Tab takes the focus out of the field, as a person does when moving on; no save button is
  // pressed.
  await page.keyboard.press('Tab');
};

test('il tient son profil, et demande un autre montant que la gestion valide', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'membre', '/m/profil');
  await remplir(page, 'Prénom Nom', '  Khady   <b>Diop Fall ');
  await expect(page.getByText('✓ Enregistré automatiquement')).toBeVisible();
  // Outer spaces go, inner runs shrink to one, and the angle brackets are dropped while the letter
  // between them stays: `<b>Diop` becomes `bDiop`. The whole name goes into `prenom`, and `nom` is
  // emptied.
  await expect.poll(() => fiche(serveur)).toMatchObject({ prenom: 'Khady bDiop Fall', nom: '' });
  await remplir(page, 'E-mail', 'khady@');
  await expect(page.getByText('⚠ Adresse e-mail invalide')).toBeVisible();
  await remplir(page, 'Téléphone', '781234567');
  // Typed without spaces, the number is stored in groups of 2, 3, 2 and 2 digits.
  await expect.poll(() => fiche(serveur)['tel']).toBe('78 123 45 67');

  await page.getByLabel('Demander un autre montant').fill('');
  // The field has to accept being empty, without putting an amount back, before another one is
  // typed.
  await expect(page.getByLabel('Demander un autre montant')).toHaveValue('');
  await page.getByLabel('Demander un autre montant').fill('3000');
  await bouton(page, /^Envoyer la demande \(3\s000\sFCFA\)/).click();
  await expect(page.getByText('Demande en attente')).toBeVisible();
  await expect.poll(() => fiche(serveur)['demandeMontant']).toMatchObject({ montant: 3000 });
  await bouton(page, 'Annuler la demande').click();
  await expect(page.getByText('Demande en attente')).toBeHidden();
});

test('désactivé, il demande à revenir, puis quitte le groupe', async ({ page, serveur }) => {
  serveur.ecrire('members', DEMO.membre, { actif: false });
  await serveur.connecter(page, 'membre');
  const demander = bouton(page, 'Demander la réactivation');
  await demander.click();
  await expect(page.getByText('Demande de réactivation envoyée')).toBeVisible();
  // The request must survive a reload: its message and the disabled button cannot come from the
  // page's memory alone.
  await page.reload();
  await expect(page.getByText('Demande de réactivation envoyée')).toBeVisible();
  await expect(demander).toBeDisabled();
  // La première réponse se perd : il est parti, et peut encore le redire.
  await perdre(page, '/.netlify/functions/espace');
  const quitter = async () => {
    await bouton(page, 'Quitter le groupe').click();
    await bouton(page, 'Oui, quitter le groupe').click();
  };
  await quitter();
  await expect(page.getByText('Le serveur ne répond pas')).toBeVisible();
  // The interception serves one request only, so this second attempt gets its answer. The first
  // did reach the server, which means that leaving twice must end like leaving once.
  await quitter();
  await expect(page).toHaveURL('/connexion');
  await expect(page.getByText('Vous avez quitté le groupe.')).toBeVisible();
  expect(fiche(serveur)['quitte']).toBe(true);
});

test('sans réseau, tout ce qu’il a ouvert se lit encore', async ({ page, serveur }) => {
  // The same route is walked twice, first online and then offline. It ends on the home screen
  // because the second walk starts from there without loading the page again.
  const lire = async () => {
    await expect(page.getByText(/mois payés/).first()).toBeVisible();
    await ouvrirMenu(page);
    await page.getByRole('link', { name: 'Commissions' }).click();
    await expect(page.getByText('Commission Khassida')).toBeVisible();
    await page.getByRole('link', { name: 'Mon profil' }).first().click();
    await expect(page.getByText('Total cotisé')).toBeVisible();
    await page.getByRole('link', { name: 'Accueil' }).last().click();
    await expect(page).toHaveURL('/m/accueil');
  };
  await page.setViewportSize({ width: 360, height: 740 });
  await serveur.connecter(page, 'membre');
  await lire();
  await page.context().setOffline(true);
  await lire();
  // Reading goes on without a network, but paying does not: the button must be disabled rather
  // than fail when touched.
  await expect(bouton(page, 'Payer')).toBeDisabled();
});

test('sous un reçu à confirmer, ce qui s’ouvre attend d’être vu pour répondre au clavier', async ({
  page,
  serveur,
}) => {
  // One hour ahead on the server's clock, not the computer's, so that neither the receipt nor the
  // e-mail change has expired during the test.
  const expireMs = serveur.horloge.maintenant() + 3_600_000;
  const recu = { groupeId, membreId: DEMO.membre, statut: 'attente', numero: 907, expireMs };
  serveur.ecrire('recus', 'recuAConfirmer', recu);
  await serveur.connecter(page, 'membre', '/m/menu');
  const recus = page.getByRole('alertdialog', { name: 'Paiement à confirmer' });
  // The focus must be inside the receipt before the second dialog arrives; otherwise the test
  // could not tell whether it was kept there.
  await expect(recus.locator(':focus')).toBeVisible();

  const email = 'autre@exemple.sn';
  serveur.ecrire('members', DEMO.membre, { emailAttente: { id: 'attente12345', email, expireMs } });
  const question = page.getByRole('alertdialog', { name: 'Changer votre adresse e-mail' });
  await expect(question).toBeVisible();
  await page.keyboard.press('Tab');
  await expect(recus.locator(':focus')).toBeVisible();
  // Escape must close neither dialog: the receipt is still there to be confirmed, and the question
  // receives the focus afterwards.
  await page.keyboard.press('Escape');
  await bouton(recus, 'Je confirme').click();
  await expect(recus).toBeHidden();
  await expect(question.locator(':focus')).toBeVisible();
});
