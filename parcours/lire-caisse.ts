import { readFileSync } from 'node:fs';
import { read } from '@e965/xlsx';
import { expect, type Page } from '@playwright/test';
import { bouton, enNombre } from './ecrans.ts';

/**
 * La caisse du groupe ouvert, que le tableau de bord, l'état financier et le classeur exporté doivent
 * dire pareille. Sur une page sans mouvement : le montant se lit d'un coup, sans compter jusqu'à lui.
 */
export async function lireCaisse(page: Page): Promise<number> {
  const somme = async (chemin: string, ou: string) => {
    await page.goto(chemin);
    const montant = page.locator(`${ou} .w-gros`).first();
    await expect(montant).toHaveText(/\d/);
    return enNombre(await montant.innerText());
  };
  const caisse = await somme('/g/accueil', 'w-carte-caisse');
  const etat = await somme('/g/etat-financier', '.w-carte-nuit');
  const remis = page.waitForEvent('download');
  await bouton(page, /^Exporter/).click();
  const { Sheets } = read(readFileSync(await (await remis).path()), { dense: true });
  const lignes = Sheets['État financier']?.['!data'] ?? [];
  const total = lignes.find((ligne) => ligne?.[0]?.v === 'Total en caisse')?.[1]?.v;
  expect({ etat, classeur: total }).toEqual({ etat: caisse, classeur: caisse });
  return caisse;
}
