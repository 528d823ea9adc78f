/*
 * Follows one member's tontine screen in a browser against a test server. One test pays two months
 * through a Wave popup, finds the payment again after a reload, proves it and has an admin
 * validate it from a second page. The other opens three tontines by link and checks that the
 * selected tab is entirely in view. Both start from the same seeded tontine and rewrite the store
 * before the member connects.
 */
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

const laTontine = (serveur: ServeurEssai): Tontine =>
  serveur
    .lire<Tontine>('tontines', GROUPES.tontine.id)
    .find(({ nom }) => nom === 'Tontine du marché')!;

test('deux mois payés par Wave, retrouvés après un rechargement, prouvés, puis validés par un responsable @strict', async ({
  page,
  serveur,
}) => {
  const { id, tours } = laTontine(serveur);
  // Tours without a `statut` lose this member's payments, so those months are owed again. Tours
  // that have one keep all of theirs.
  const sansKhady = tours.map((tour) => ({
    ...tour,
    versements: tour.versements?.filter((v) => tour.statut || v.membreId !== DEMO.membreTontine),
  }));
  serveur.ecrire('tontines', id, { tours: sansKhady });

  await serveur.connecter(page, 'membreTontine', `/m/tontine?t=${id}`);
  await bouton(page, 'Cotiser').click();
  const volet = page.getByRole('dialog', { name: 'Cotiser' });
  await volet.getByTitle('À verser').first().click();
  await bouton(volet, /^Avr/).click();
  await volet.getByRole('radio', { name: 'Wave' }).first().click();
  // The popup is awaited alongside the click, because a wait started afterwards could miss it. 50
  // 000 is two months at 25 000.
  const [wave] = await Promise.all([
    page.waitForEvent('popup'),
    bouton(volet, /^Payer 50\s000/).click(),
  ]);
  await bouton(wave, 'Payer').click();
  await expect(wave.getByText('Envoyé à')).toBeVisible();

  await expect(paiementEnCours(volet)).toBeVisible();
  await page.reload();
  await prouver(paiementEnCours(page), wave);
  await bouton(page, 'Cotiser').click();

  // Les mêmes mois, une seconde fois : le premier paiement les garde.
  await bouton(volet, /^Avr/).click();
  await bouton(volet, /^Payer 25\s000/).click();
  await expect(volet.getByRole('alert')).toContainText('paiement en cours de vérification');

  const gestion = await serveur.nouvellePage();
  await gestion.addInitScript((groupe) => {
    if (location.protocol !== 'about:') localStorage.setItem('wonsara_groupe', groupe);
  }, GROUPES.tontine.id);
  await serveur.connecter(gestion, 'admin', '/g/accueil');
  await bouton(gestion, 'Valider le paiement de Khady Diop').click();
  await expect(bouton(volet, /^Avr ✓/)).toBeDisabled();
  await bouton(volet, /Tontines|Fermer/)
    .first()
    .click();
  await expect(page.getByText(/✓ 25\s000 \/ 25\s000/)).toBeVisible();
});

test('une tontine ouverte par un lien montre son onglet, même au bout de la rangée', async ({
  page,
  serveur,
}) => {
  const { id, ...marche } = laTontine(serveur);
  for (const n of [1, 2, 3]) {
    // The copies differ from the original only by id and name, so the member belongs to them too
    // and the row of tabs grows longer.
    serveur.ecrire('tontines', `longue${n}`, { ...marche, nom: `Tontine des commerçantes ${n}` });
  }
  for (const ouverte of [id, 'longue1', 'longue3']) {
    await serveur.connecter(page, 'membreTontine', `/m/tontine?t=${ouverte}`);
    await expect(page.getByRole('tab', { selected: true })).toBeInViewport({ ratio: 1 });
  }
});
