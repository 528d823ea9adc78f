import { expect, test } from './base.ts';

test('chaque écran commence à son titre, sauf s’il a choisi son champ ou qu’un volet est ouvert', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'admin', '/g/menu');
  const titre = (name: string) => page.getByRole('heading', { level: 1, name });
  const barre = page.getByRole('navigation', { name: 'Navigation principale' });
  await barre.getByRole('link', { name: 'Accueil' }).press('Enter');
  await expect(titre('Accueil'), 'lu sans être montré').toBeFocused();
  await barre.getByRole('link', { name: 'Membres' }).press('Enter');
  await expect(titre('Membres')).toBeFocused();

  // La liste demande la même page avec une requête : la personne reste où elle est.
  const recherche = page.getByRole('searchbox').first();
  await recherche.fill('Awa');
  await expect(recherche).toBeFocused();

  // Une fiche ouverte d'un lien a son titre ; refermée, l'écran reprend au sien.
  await barre.getByRole('link', { name: 'Menu' }).press('Enter');
  await expect(titre('Menu')).toBeFocused();
  await page.getByRole('button', { name: /^À faire et notifications/ }).press('Enter');
  const boite = page.getByRole('dialog', { name: 'À faire' });
  await boite.getByRole('button', { name: /en retard/ }).press('Enter');
  await expect(page).toHaveURL(/\/g\/rappels$/);
  await expect(boite).toHaveCount(0);
  await expect(titre('Messages')).toBeFocused();
});
