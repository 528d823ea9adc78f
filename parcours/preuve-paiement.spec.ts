/*
 * Makes a heavy noisy photo inside the page, hands it to the proof field as if it had been chosen,
 * then measures the preview and sends it.
 */
import { expect, test } from './base-galerie.ts';

test('une photo lourde part réduite sous 200 Ko', async ({ page }) => {
  await page.goto('/');
  const preuve = page.locator('w-preuve-paiement').first();
  await preuve.locator('input').evaluate(async (champ: HTMLInputElement) => {
    const surface = new OffscreenCanvas(3000, 2000);
    const dessin = surface.getContext('2d')!;
    // Du bruit : rien ne se comprime plus mal.
    const { data } = dessin.createImageData(3000, 2000);
    // getRandomValues refuses more than 65 536 bytes at a time. The image holds 3000 × 2000 × 4 =
    // 24 000 000 bytes, filled in place slice by slice; the last slice is shorter.
    for (let i = 0; i < data.length; i += 65_536) {
      crypto.getRandomValues(data.subarray(i, i + 65_536));
    }
    dessin.putImageData(new ImageData(data, 3000, 2000), 0, 0);
    const blob = await surface.convertToBlob({ type: 'image/jpeg' });
    // An input takes only a FileList, which DataTransfer can build. Setting it fires no event,
    // hence the dispatch.
    const choix = new DataTransfer();
    choix.items.add(new File([blob], 'photo.jpg', { type: blob.type }));
    champ.files = choix.files;
    champ.dispatchEvent(new Event('change'));
  });
  const apercu = preuve.getByAltText('Aperçu de la preuve de paiement');
  await expect(apercu).toBeVisible();
  const adresse = await apercu.getAttribute('src');
  expect(adresse).toMatch(/^data:image\/(webp|jpeg);base64,/);
  // 200 × 1024 = 204 800 bytes become 273 068 base64 characters; the 23-character prefix brings
  // this to 273 091.
  expect(adresse!.length).toBeLessThan(273_100);

  await preuve.getByRole('button', { name: 'Envoyer la preuve' }).click();
  await expect(preuve).toContainText('Preuve envoyée');
  await expect(preuve).toContainText('Remplacer la capture');
});
