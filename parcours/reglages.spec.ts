// Régler le groupe : ce qui s'enregistre au toucher, et qui arrive sur les autres appareils.
import { readFileSync } from 'node:fs';
import { read, utils } from '@e965/xlsx';
import type { Locator, Page } from '@playwright/test';
import {
  bouton,
  DEMO,
  expect,
  GROUPES,
  MDP_ESSAI,
  ouvrirCompte,
  perdre,
  test,
  type ServeurEssai,
} from './base.ts';

const groupeId = GROUPES.dahira.id;

test('couleur, année et jour limite changent aussitôt sur l’autre appareil', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'admin', '/g/reglages');
  // A second page for the same account, left untouched until the end: what changes on it has come
  // from the first one.
  const autre = await serveur.nouvellePage('admin', '/g/reglages');
  const couleur = page.getByRole('radio', { name: 'Prune' }).first();
  await couleur.click();
  await expect(couleur).toBeChecked();
  await expect(autre.locator('html')).toHaveAttribute('data-accent', 'prune');

  await bouton(page, /^Année des cotisations/).click();
  await page.getByLabel("L'année commence en").selectOption('Octobre');
  // A locator is looked up again at each use, so this one serves for both openings of the
  // question.
  const question = page.getByRole('alertdialog', { name: "Commencer l'année en octobre ?" });
  await bouton(question, 'Annuler').click();
  // Choosing a month only asks the question. After a refusal the list must return to the saved
  // value, '0' for January, or it would show a start that the group does not have.
  await expect(page.getByLabel("L'année commence en")).toHaveValue('0');
  await page.getByLabel("L'année commence en").selectOption('Octobre');
  await bouton(question, 'Changer').click();
  await expect(page.getByText("d'octobre 2025 à septembre 2026")).toBeVisible();
  await expect(bouton(autre, /^Année des cotisations/)).toContainText('Octobre');

  await bouton(page, 'Réglages').click();
  await bouton(page, /^Date limite mensuelle/).click();
  const jour = page.getByLabel('Date limite de la cotisation mensuelle');
  await expect(jour).toBeFocused();
  await jour.fill('12');
  // Leaving the field is what saves it: there is no button to press, and fill alone keeps the
  // focus inside.
  await jour.press('Tab');
  await expect(page.getByText('✓ Enregistré automatiquement')).toBeVisible();
  await expect(bouton(autre, /^Date limite mensuelle/)).toContainText('le 12');
  // Months count from zero, so October is 9. Only these three fields are compared, and the store
  // can be read once, as the screens above have already confirmed each change.
  expect(serveur.magasin.champs('groupes', groupeId)).toMatchObject({
    accent: 'prune',
    debutAnnee: 9,
    jourLimite: 12,
  });
});

test('un nouveau numéro Wave demande le mot de passe, puis se montre au membre @strict', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'admin', '/g/reglages?vue=paiement');
  const numero = page.getByLabel('Numéro qui reçoit', { exact: true }).first();
  await numero.fill('76 555 44 33');
  await numero.press('Tab');
  // The number is not saved on leaving the field, unlike the day limit: the password comes first,
  // and the confirmation of saving only after it.
  const question = page.getByRole('alertdialog', { name: 'Confirmez avec votre mot de passe' });
  await question.getByLabel('Votre mot de passe').fill(MDP_ESSAI);
  await bouton(question, 'Confirmer').click();
  await expect(page.getByText('✓ Enregistré automatiquement')).toBeVisible();
  await expect(page).toHaveURL(/\/g\/reglages$/);

  // Opened after the change, this page shows what a member really meets when paying: the new
  // number, at the moment of sending the money.
  const membre = await serveur.nouvellePage('membre', '/m/cotisations');
  await bouton(membre, 'Je cotise').click();
  await membre.getByRole('radio', { name: 'Wave' }).first().click();
  await bouton(membre, /^Valider/).click();
  await expect(membre.getByText(/76\s555\s44\s33/)).toBeVisible();
});

test('une capture partagée devient la preuve du paiement choisi', async ({ page, serveur }) => {
  // Writes a pending payment straight into the store. The given fields are spread last, so they
  // add to the defaults or replace them, as the supplier is for the card payment.
  const paiement = (id: string, champs: object) =>
    serveur.ecrire('paiements', id, {
      groupeId,
      membreId: DEMO.membre,
      membreNom: 'Khady Diop',
      type: 'cotisation',
      statut: 'en_attente',
      fournisseur: 'wave-lien',
      montant: 2000,
      annee: 2026,
      ...champs,
    });
  // Taken from the server's clock rather than the machine's, so that the ages of the payments
  // agree with the time the server lives in.
  const recent = serveur.horloge.maintenant();
  paiement('paiementAvril', {
    mois: ['Avril'],
    libelle: 'Cotisation avril',
    creeLe: { __ts: recent },
  });
  // 1e6 milliseconds earlier, nearly 17 minutes. April is thus the more recent of the two, and the
  // one expected to be checked in advance.
  paiement('paiementMai', {
    mois: ['Mai'],
    libelle: 'Cotisation mai',
    creeLe: { __ts: recent - 1e6 },
  });
  // Also pending, but through another supplier: it must not be among the choices. Three payments
  // are written and two are offered.
  paiement('paiementCarte', { libelle: 'Par carte', fournisseur: 'paytech' });

  // Sur une machine locale, l'application efface les caches d'un appareil qui ne le demande pas.
  await page.addInitScript(() => localStorage.setItem('wonsara_sw_local', '1'));
  // Caches belong to an origin, so a page of the application has to be open before the image can
  // be put there.
  await page.goto('/connexion');
  // Places a small image where the sharing page looks for the capture, without going through a
  // phone's share menu.
  await page.evaluate(async () => {
    const surface = new OffscreenCanvas(60, 80);
    surface.getContext('2d')!.fillRect(0, 0, 60, 80);
    const image = new Response(await surface.convertToBlob());
    await (await caches.open('wonsara-partage')).put('/partage-preuve/capture', image);
  });
  await page.goto('/partage-preuve');
  await expect(page.getByText("Connectez-vous d'abord")).toBeVisible();
  // Signing in comes after the first visit: the capture must survive that detour and still be
  // waiting.
  await serveur.connecter(page, 'membre', '/partage-preuve');
  await expect(page.getByRole('radio')).toHaveCount(2);
  await expect(page.getByRole('radio', { name: 'Cotisation avril' })).toBeChecked();
  // May is picked against the proposal. With April left as it was, a proof attached to the default
  // payment would go unnoticed.
  await page.getByRole('radio', { name: 'Cotisation mai' }).click();
  await bouton(page, 'Envoyer la preuve').click();
  await expect(page.getByText('Preuve jointe à votre paiement.')).toBeVisible();
  // A proof is stored under the id of its payment, so looking up both ids shows where the capture
  // went and where it did not.
  expect(serveur.magasin.champs('preuvesPaiement', 'paiementMai')?.['data']).toMatch(/^data:image/);
  expect(serveur.magasin.champs('preuvesPaiement', 'paiementAvril')).toBeNull();

  // La capture a servi : elle ne revient pas.
  await page.reload();
  await expect(page.getByText('Aucune capture reçue.')).toBeVisible();
});

test('les natures se rangent au clavier, et le groupe s’exporte en un classeur', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'admin', '/g/reglages');
  await bouton(page, /^Natures des entrées/).click();
  // The button's name carries the rank, which changes with each move. Matching only its beginning
  // keeps the same locator valid throughout.
  const dons = bouton(page, /^Déplacer Dons/);
  await dons.focus();
  await dons.press('ArrowDown');
  // One press moves it down one rank: announced at 3, it started from 2. The second press brings
  // it to 4 of 6.
  await expect(page.getByText('« Dons » placée au rang 3')).toBeVisible();
  // La poignée garde le focus : une touche de plus suffit.
  await expect(dons).toBeFocused();
  await dons.press('ArrowDown');
  await expect(bouton(page, /^Déplacer Dons \(rang 4 sur 6\)/)).toBeFocused();
  const rangees = () =>
    (serveur.magasin.champs('groupes', groupeId)?.['naturesEntree'] as { id: string }[])
      .map(({ id }) => id)
      .slice(0, 4);
  // Polled, because the screen may show the new order before the store has it. Two moves down have
  // let 'evenement' and 'vente' pass ahead of 'don'.
  await expect.poll(rangees).toEqual(['depot-initial', 'evenement', 'vente', 'don']);

  await bouton(page, 'Réglages').click();
  await bouton(page, 'Supprimer mon compte').click();
  await expect(page.getByText("Rien n'est effacé")).toBeVisible();
  // The wait is started before the click and awaited later, when the file is read, so that a quick
  // download is not missed.
  const remis = page.waitForEvent('download');
  await bouton(page, 'Exporter les données (Excel)').click();
  const { Sheets } = read(readFileSync(await (await remis).path()));
  // With header set to 1, rows come as plain arrays. The total is the first number in the last
  // row, so a sheet must end with its total line; without a number there, the result is undefined
  // and the comparison fails.
  const total = (feuille: string) =>
    utils
      .sheet_to_json<unknown[]>(Sheets[feuille]!, { header: 1 })
      .at(-1)
      ?.find((valeur) => typeof valeur === 'number');
  // Adds up the group's records directly from the store, independently of the export. A record
  // without an amount would make the sum NaN and fail the comparison.
  const somme = (collection: string) =>
    serveur.magasin
      .chercher({ collection, filtres: [['groupeId', '==', groupeId]] })
      .reduce((s, { data }) => s + Number(data['montant']), 0);
  expect(total('Cotisations')).toBe(somme('cotisations'));
  expect(total('Dépenses')).toBe(somme('depenses'));
});

/** Ouvre le départ du groupe de tontine, que l'administratrice a créé et tient seule. */
async function demanderDepart(page: Page, serveur: ServeurEssai): Promise<Locator> {
  const { tontine } = GROUPES;
  // Runs before the page's own scripts at each load, so it has to be registered before connecter
  // opens the first page. It makes the tontine the current group.
  await page.addInitScript((id) => localStorage.setItem('wonsara_groupe', id), tontine.id);
  await serveur.connecter(page, 'admin', '/g/reglages');
  // Makes sure that the right group is open before anything is closed: this account belongs to
  // more than one.
  await expect(bouton(page, /^Nom du groupe/)).toContainText('Tontine Jappo');
  await ouvrirCompte(page);
  await bouton(page, 'Supprimer mon compte').click();
  const fenetre = page.getByRole('dialog', { name: 'Supprimer mon compte' });
  await expect(fenetre).toContainText('Vous êtes seul à gérer ce groupe');
  await fenetre.getByLabel('Votre mot de passe').fill(MDP_ESSAI);
  // The password is filled in but nothing is sent, so that each test can arrange the loss of the
  // reply before it clicks.
  return fenetre;
}

const SUPPRIMER = '/.netlify/functions/compte-suppression';

test('qui a créé un groupe et le tient seul le ferme, même sans réponse, et continue dans un autre', async ({
  page,
  serveur,
}) => {
  const fenetre = await demanderDepart(page, serveur);
  await perdre(page, SUPPRIMER);
  await bouton(fenetre, 'Supprimer mon compte').click();
  await serveur.avancerJusqua(page.getByText('le groupe est retiré de vos groupes'));
  await expect(page).toHaveURL(/\/g\/accueil$/);
  // The account itself goes on: the home page now shows the other group.
  await expect(page.getByRole('main').getByText('Dahira Nouroul Houda').first()).toBeVisible();

  // Ses membres lisent encore leurs versements.
  const membre = await serveur.nouvellePage('membreTontine');
  await expect(membre.getByText('Ce groupe a été supprimé par son administrateur.')).toBeVisible();
});

test('un groupe fermé sans aucune réponse reste nommé, et se dit fermé à qui renonce', async ({
  page,
  serveur,
}) => {
  const fenetre = await demanderDepart(page, serveur);
  // Here the loss is set to last for 9, and the page ends on an alert, where the previous test
  // ended on a success.
  await perdre(page, SUPPRIMER, 9);
  await bouton(fenetre, 'Supprimer mon compte').click();
  await serveur.avancerJusqua(fenetre.getByRole('alert'));
  await expect(page.getByText('« Tontine Jappo »').first()).toBeVisible();
  // Cancelling does not undo the closure, which the server had carried out. The page must say so
  // rather than let her believe that nothing happened.
  await bouton(fenetre, 'Annuler').click();
  await expect(page.getByText('Votre compte est supprimé pour « Tontine Jappo »')).toBeVisible();
  await expect(page).toHaveURL(/\/g\/accueil$/);
});
