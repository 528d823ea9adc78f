/*
 * Checks where the keyboard focus lands after navigation and whether the focus outline of a
 * touchable row stays inside the row. Links and buttons are worked with keys, since a keyboard
 * user depends on the focus being moved to the new screen's title.
 */
import { expect, test } from './base.ts';

test('chaque écran commence à son titre, sauf s’il a choisi son champ ou qu’un volet est ouvert', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'admin', '/g/menu');
  const titre = (name: string) => page.getByRole('heading', { level: 1, name });
  const barre = page.getByRole('navigation', { name: 'Navigation principale' });
  // press first puts the focus on the link, so finding it on the title afterwards proves that it
  // was moved.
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

test('une ligne qui se touche montre tout son contour, dans une liste qui coupe ce qui dépasse', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'association', '/g/prets');
  const ligne = page.locator('button.w-ligne').first();
  // Shift gives the row keyboard focus without activating it.
  await ligne.press('Shift');
  const depasse = () =>
    ligne.evaluate((element) => {
      // An outline reaches outside by its width plus its offset: 2px with an offset of -2px gives
      // 0, which fits. NaN makes the check fail when there is no outline at all.
      const { outlineStyle, outlineWidth, outlineOffset } = getComputedStyle(element);
      return outlineStyle === 'none' ? NaN : parseFloat(outlineWidth) + parseFloat(outlineOffset);
    });
  await expect.poll(depasse).toBeLessThanOrEqual(0);
});
