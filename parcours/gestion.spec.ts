import { GROUPES, expect, test } from './base.ts';

// Comme la plupart des appareils : les écrans glissent et les volets montent.
test.use({ contextOptions: {} });

test('une adresse ouvre les paiements à vérifier du groupe qu’elle nomme, puis se vide', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'admin', `/g/accueil?verifier=wave&groupe=${GROUPES.dahira.id}`);
  const boite = page.getByRole('dialog', { name: 'À faire' });
  await expect(boite.getByText('Paiements Wave et Orange Money à vérifier')).toBeVisible();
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

  await page.goto('/g/menu');
  await cloche.click();
  await expect(retard.getByRole('img', { name: 'Lu' })).toBeVisible();
});
