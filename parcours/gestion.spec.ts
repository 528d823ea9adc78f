/*
 * Follows addresses and notices into the management screens and checks where they land. Each test
 * signs in through `serveur.connecter` with a role and a starting path, then reads the page as
 * that role sees it. Query parameters such as `groupe`, `verifier` or `vue` must take effect and
 * then leave the address. Two tests open the tontine first, so that landing in the dahira proves a
 * real change of group. The others cover the read marks in « À faire » and the position of the
 * side column.
 */
import type { MessageBoite } from '../commun/regles/enregistrements.ts';
import { DEMO, GROUPES, bouton, expect, test } from './base.ts';

// Comme la plupart des appareils : les écrans glissent et les volets montent.
test.use({ contextOptions: {} });

test('une adresse ouvre les paiements à vérifier du groupe qu’elle nomme, puis se vide', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'admin', `/g/accueil?verifier=wave&groupe=${GROUPES.dahira.id}`);
  const boite = page.getByRole('dialog', { name: 'À faire' });
  await expect(boite.getByText('Paiements Wave et Orange Money à vérifier')).toBeVisible();
  // The address must empty itself without closing what it opened, hence the second look at the
  // dialog just after.
  await expect(page).toHaveURL(/\/g\/accueil$/);
  await expect(boite).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(boite).toHaveCount(0);
});

test('ce qui fut touché dans « À faire » reste lu après une recharge', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'admin', '/g/menu');
  const cloche = page.getByRole('button', { name: /^À faire et notifications/ });
  const boite = page.getByRole('dialog', { name: 'À faire' });
  const retard = boite.getByRole('button', { name: /en retard/ });
  await cloche.click();
  await expect(retard.getByRole('img', { name: 'Nouveau' })).toBeVisible();
  await retard.click();
  await expect(page).toHaveURL(/\/g\/rappels$/);
  await expect(boite).toHaveCount(0);

  // A full load drops what the page held in memory, so « Lu » has to come from something that was
  // kept. The locators above still serve because they search the page again at each use.
  await page.goto('/g/menu');
  await cloche.click();
  await expect(retard.getByRole('img', { name: 'Lu' })).toBeVisible();
});

test('l’avis d’un reçu contesté mène où le trancher, dans le groupe dont il parle', async ({
  page,
  serveur,
}) => {
  // One hour ahead on the server's clock, so the receipt can still be contested when the member
  // opens it.
  const expireMs = serveur.horloge.maintenant() + 3_600_000;
  const recu = { groupeId: GROUPES.dahira.id, membreId: DEMO.membre, membreNom: 'Khady Diop' };
  serveur.ecrire('recus', 'recuConteste', { ...recu, statut: 'attente', numero: 907, expireMs });
  const membre = await serveur.nouvellePage('membre');
  await bouton(membre, 'Je conteste').click();
  await bouton(membre, 'Envoyer').click();
  await expect(membre.getByText("l'administrateur est prévenu")).toBeVisible();

  await serveur.connecter(page, 'admin', `/g/accueil?groupe=${GROUPES.tontine.id}`);
  await expect(page).toHaveURL(/\/g\/accueil$/);
  const avis = serveur.lire<MessageBoite>('rappels');
  // The notice's id is only known once the member has sent the contest, so it is read from the
  // server rather than written here.
  await page.goto(`/rappel/${avis.find(({ titre }) => titre === 'Reçu contesté')!.id}`);
  await bouton(page, 'Ouvrir').click();
  await expect(page.getByText('Reçu n° 907 contesté par Khady Diop')).toBeVisible();
  await expect(page).toHaveURL(/\/g\/cotisations$/);
});

test('l’adresse d’un avis ouvre la page du bon groupe et se vide toute, même à deux', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'admin', `/g/accueil?groupe=${GROUPES.tontine.id}`);
  await expect(page).toHaveURL(/\/g\/accueil$/);
  await page.goto(`/g/reglages?vue=paiement&groupe=${GROUPES.dahira.id}`);
  await expect(page).toHaveURL(/\/g\/reglages$/);
  await expect(page.getByText('Dahira Nouroul Houda').first()).toBeVisible();
});

test('rechargée sur un écran bas, la colonne montre la page ouverte sans bouger celle-ci', async ({
  page,
  serveur,
}) => {
  await page.setViewportSize({ width: 1280, height: 600 });
  await serveur.connecter(page, 'tresoriere', '/g/journal');
  // A ratio of 1 asks for the whole link in view. Together with `scrollY` at 0, it shows that the
  // column scrolled by itself and not the page.
  await expect(page.getByRole('link', { name: "Journal d'activité" })).toBeInViewport({ ratio: 1 });
  expect(await page.evaluate(() => scrollY)).toBe(0);
});
