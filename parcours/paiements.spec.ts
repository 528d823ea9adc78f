/*
 * Follows a payment from the member to the responsible person's decision, and checks what it
 * leaves in the store. Some tests write a pending payment directly, others create it through the
 * member's screens. The responsible people then approve or refuse it from their own page, and
 * `recues` counts the dues really recorded, which shows whether a race or a lost reply credited
 * the same months twice.
 */
import type { Champs, Filtre } from '../commun/regles/documents.ts';
import { bouton, DEMO, expect, GROUPES, test, type ServeurEssai } from './base.ts';
import { glisser } from './doigt.ts';

const groupeId = GROUPES.dahira.id;

/** Khady a payé mai et juin par le lien Wave du groupe, et joint sa capture. */
function payerParLien(serveur: ServeurEssai, id: string, champs: Champs = {}): void {
  // `champs` is spread last when the record is written, so a test can replace any value. Without
  // it there is no `preuve`, and the line reads "sans capture".
  const par = { groupeId, membreId: DEMO.membre, membreNom: 'Khady Diop' };
  const objet = { type: 'cotisation', annee: 2026, mois: ['Mai', 'Juin'], montant: 4000 };
  const moyen = { statut: 'en_attente', fournisseur: 'wave-lien', moyen: 'wave-lien' };
  const creeLe = { __ts: serveur.horloge.maintenant() };
  serveur.ecrire('paiements', id, { ...par, ...objet, ...moyen, creeLe, ...champs });
}

/**
 * Gives the amounts recorded for the member's May and June. It is empty before approval; after it,
 * 4000 for two months gives `[2000, 2000]`, and a double approval would show up as extra entries.
 */
const recues = (serveur: ServeurEssai) => {
  const filtres: Filtre[] = [
    ['membreId', '==', DEMO.membre],
    ['mois', 'in', ['Mai', 'Juin']],
  ];
  return serveur.magasin
    .chercher({ collection: 'cotisations', filtres })
    .map(({ data }) => data['montant']);
};

test('deux responsables valident au même moment : les mois ne comptent qu’une fois', async ({
  page,
  serveur,
}) => {
  payerParLien(serveur, 'paiementKhady01', { preuve: { le: 1 } });
  const autre = await serveur.nouvellePage('admin');
  await serveur.connecter(page, 'tresoriere');
  const boutons = [page, autre].map((p) => bouton(p, 'Valider le paiement de Khady Diop'));
  // Both buttons must be ready before either is clicked, or the two decisions would not compete.
  for (const valider of boutons) await expect(valider).toBeEnabled();
  // Un vrai clic attend que la ligne soit stable : la décision de l'autre l'aurait déjà retirée.
  await Promise.all(boutons.map((valider) => valider.dispatchEvent('click')));
  for (const valider of boutons) await expect(valider).toBeHidden();
  expect(recues(serveur)).toEqual([2000, 2000]);
  // Nothing fixes which of the two wins, so this page may show its own success or the name of the
  // other person.
  await expect(page.getByText(/Paiement de Khady Diop validé|Validé par /)).toBeVisible();
});

test('une réponse perdue, un second toucher : un seul paiement, et la vérité dite', async ({
  page,
  serveur,
}) => {
  payerParLien(serveur, 'paiementKhady01');
  await serveur.connecter(page, 'tresoriere');
  const valider = bouton(page, 'Valider le paiement de Khady Diop');
  await expect(valider).toBeEnabled();
  // Le direct se tait aussi : sans lui, la ligne reste.
  serveur.essais.taireFlux();
  // Le navigateur redemande parfois de lui-même : toutes ses réponses se perdent.
  serveur.essais.perdreReponse('/.netlify/functions/paiement-groupe', 10);
  await valider.click();
  await expect(page.getByText('Pas de connexion au serveur : réessayez')).toBeVisible();
  await serveur.retablir();
  // The same button is pressed again once the connection is back. The member's months must still
  // be recorded once, and the answer must be a success rather than an error.
  await valider.click();
  await expect(page.getByText('Paiement de Khady Diop validé')).toBeVisible();
  await expect(valider).toBeHidden();
  expect(recues(serveur)).toEqual([2000, 2000]);
});

test('un membre paie par le lien, joint sa capture, et voit ses mois payés dès la validation', async ({
  page,
  serveur,
}) => {
  const tresoriere = await serveur.nouvellePage('tresoriere');
  await serveur.connecter(page, 'membre', '/m/cotisations');
  const payes = page.getByText(/\d+\/12 mois payés/);
  // Keeps what follows the last "·", and `parseInt` stops at the slash: " 3/12 mois payés" gives
  // 3, so one more month must read 4/12.
  const avant = parseInt((await payes.textContent())!.split('·').at(-1)!);
  await bouton(page, 'Je cotise').click();
  const ouverture = page.waitForEvent('popup');
  await bouton(page, /^Valider · 1 mois/).click();
  const wave = await ouverture;
  await bouton(wave, 'Payer').click();
  await expect(wave.getByText('Faites une capture de cet écran')).toBeVisible();
  // The screenshot is taken while the popup is still open and stays in memory, so no file is
  // needed on disk.
  const capture = { name: 'recu.png', mimeType: 'image/png', buffer: await wave.screenshot() };
  await wave.close();

  await page.locator('input[type=file]').setInputFiles(capture);
  await bouton(page, /^Envoyer/).click();
  await expect(page.locator('.w-case').getByText('En vérification')).toBeVisible();
  await bouton(tresoriere, 'Valider le paiement de Khady Diop').click();
  await expect(payes).toContainText(`${avant + 1}/12`);
});

test('payé par carte, le retour le confirme et mène à ses cotisations', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'membre', '/m/cotisations');
  await bouton(page, 'Je cotise').click();
  await page.getByRole('radio', { name: 'Carte bancaire' }).click();
  await bouton(page, /^Valider · 1 mois/).click();
  // Card payment goes on in the same page, whereas the Wave link opens a popup.
  await bouton(page, 'Payer').click();
  const retour = page.getByRole('dialog', { name: 'Paiement confirmé' });
  await expect(retour).toContainText('Vos mois sont marqués payés.');
  await expect(page).toHaveURL(/\/m\/\w+$/);
  await bouton(retour, 'Continuer').click();
  await expect(page).toHaveURL(/\/m\/cotisations$/);
  await expect(retour).toBeHidden();
});

test.describe('au doigt', () => {
  test.use({ hasTouch: true, isMobile: true, viewport: { width: 360, height: 740 } });

  test('la ligne glisse, découvre le refus et se referme d’un toucher', async ({
    page,
    serveur,
  }) => {
    payerParLien(serveur, 'paiementKhady01');
    await serveur.connecter(page, 'tresoriere');
    await bouton(page, 'Tout voir').click();
    const ligne = page.getByRole('dialog').getByRole('listitem').filter({ hasText: 'Khady Diop' });
    const refuser = ligne.locator('[data-action-glissee]');
    await expect(ligne).toContainText('sans capture');
    // Swipes 90 px to the left from the middle of the row. Scrolling comes first because the box
    // is measured from the visible area. The row counts as open when the refusal button has lost
    // its `tabindex`, and as closed when it is back to -1.
    const ouvrir = async () => {
      await ligne.scrollIntoViewIfNeeded();
      const { x, y, width, height } = (await ligne.boundingBox())!;
      await glisser(page, { de: [x + width / 2, y + height / 2], dx: -90 });
      await expect(refuser).not.toHaveAttribute('tabindex');
    };
    await ouvrir();
    await serveur.avancer(400);
    // On an open row this tap closes it and approves nothing, which the empty list below confirms.
    await bouton(ligne, 'Valider le paiement').tap();
    await expect(refuser).toHaveAttribute('tabindex', '-1');
    expect(recues(serveur)).toEqual([]);
    await ouvrir();
    await serveur.avancer(400);
    await refuser.tap();
    await expect(page.getByText('Paiement refusé : le membre est prévenu')).toBeVisible();
    await expect(ligne).toBeHidden();
  });
});
