import { expect, type Page } from '@playwright/test';

/** Ouvre l'application et attend que le travailleur de service la garde et la serve. */
export async function installer(page: Page): Promise<void> {
  // Sur une machine locale, il ne sert que si l'appareil le demande.
  await page.addInitScript(() => localStorage.setItem('wonsara_sw_local', '1'));
  await page.goto('/connexion');
  const version = await page.request.get('/ngsw.json');
  const { assetGroups } = (await version.json()) as { assetGroups: { urls: string[] }[] };
  await expect
    .poll(
      () =>
        page.evaluate(async (fichiers) => {
          const gardes = await Promise.all(fichiers.map((fichier) => caches.match(fichier)));
          return navigator.serviceWorker.controller !== null && gardes.every(Boolean);
        }, assetGroups[0]!.urls),
      // Toute l'application : sur une machine occupée, elle prend son temps.
      { timeout: 80_000 },
    )
    .toBe(true);
}
