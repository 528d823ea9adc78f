import type { Page } from '@playwright/test';
import { bouton, GROUPES, type ServeurEssai } from './base.ts';

/** Cheikh n'a pas encore de commerce. */
export function sansCommerce({ magasin }: ServeurEssai): void {
  const groupeId = GROUPES.perso.id;
  const siennes = ['operationsBusiness', 'financesPerso'].flatMap((collection) =>
    magasin
      .chercher({ collection, filtres: [['groupeId', '==', groupeId]] })
      .filter(({ data }) => collection === 'operationsBusiness' || data['lien'])
      .map(({ id }) => ({ collection, id, type: 'delete' as const })),
  );
  magasin.ecrire([...siennes, { collection: 'business', id: groupeId, type: 'delete' }]);
}

/**
 * Met en place « Awa Tissus », 500 000 de capital et 50 000 de loyer, où le wax se vend 15 000 ;
 * `produit` : ce qu'on en dit de plus, par champ. Il reste à toucher « Commencer ».
 */
export async function mettreEnPlace(page: Page, produit: Record<string, string>): Promise<void> {
  const suite = bouton(page, /^(Continuer|Passer)$/);
  await page.getByLabel('Nom de votre business').fill('Awa Tissus');
  await bouton(page, 'Commerce').click();
  await suite.click();
  await bouton(page, 'Je travaille seul(e)').click();
  await suite.click();
  await page.getByLabel('Capital de départ').fill('500000');
  await page.getByLabel('Je loue un local').check();
  await page.getByLabel('Loyer par mois').fill('50000');
  await suite.click();
  await bouton(page, 'Ajouter un produit').click();
  await page.getByLabel('Produit 1').fill('Wax');
  await page.getByLabel('Prix de vente').fill('15000');
  for (const [champ, valeur] of Object.entries(produit)) {
    await page.getByLabel(champ).fill(valeur);
  }
  await suite.click();
  await suite.click();
}
