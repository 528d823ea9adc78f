/*
 * Touches the same point of a small emulated phone twice and checks that the second tap does not
 * set off what the first one has just put there. Each test signs in, freezes the page clock, then
 * gives a shared helper the target, the gap in milliseconds and a check to await between the two
 * taps. The verdict comes from counting records on the test server, because the screen alone would
 * not show an unwanted write.
 */
import type { Locator, Page } from '@playwright/test';
import type { Cotisation, Paiement } from '../commun/regles/enregistrements.ts';
import { bouton, DEMO, expect, GROUPES, test, type ServeurEssai } from './base.ts';

test.use({ hasTouch: true, isMobile: true, viewport: { width: 360, height: 740 } });

/** Le temps de la page ne passe plus que par `runFor` : l'écart entre deux appuis est exact. */
async function figer(page: Page): Promise<void> {
  // The target is taken from the page's own clock, plus one second: `pauseAt` only moves forward,
  // so an instant already passed by the time the call arrives would not do.
  await page.clock.pauseAt((await page.evaluate(() => Date.now())) + 1_000);
}

/** Touche deux fois le même point de l'écran ; entre les deux, ce que le premier promettait est là. */
async function doubleAppui(
  page: Page,
  cible: Locator,
  ecart: number,
  promis: () => Promise<void>,
): Promise<void> {
  // The box is measured once, before the first tap, so the second lands on the same pixels even if
  // the target has moved or gone. The target must be visible here, otherwise there is no box to
  // read.
  const { x, y, width, height } = (await cible.boundingBox())!;
  // Near the right edge, at mid-height: a box at x = 16 that is 328 wide is touched at x = 320.
  const [px, py] = [x + width - 24, y + height / 2];
  await page.touchscreen.tap(px, py);
  await page.clock.runFor(ecart);
  // The clock is still stopped here, so however long this wait takes in real time, the page sees a
  // gap of exactly `ecart`.
  await promis();
  await page.touchscreen.tap(px, py);
  await page.clock.resume();
}

const cotisations = (serveur: ServeurEssai) =>
  serveur.lire<Cotisation>('cotisations').filter((c) => c.membreId === DEMO.jamaisVenu).length;

for (const ecart of [120, 450]) {
  test(`« Cotiser » touché deux fois en ${ecart} ms ouvre la saisie, et n’enregistre rien`, async ({
    page,
    serveur,
  }) => {
    const avant = cotisations(serveur);
    await serveur.connecter(page, 'tresoriere', '/g/cotisations');
    await bouton(page, 'Aïssatou Gueye').first().click();
    const ouvrir = bouton(page.getByRole('dialog'), 'Cotiser');
    // The amount in the pattern tells the button that sends from the one that merely opens the
    // form.
    const envoyer = bouton(page, /^Cotiser [\d\s]+FCFA/);
    await expect(ouvrir).toBeEnabled();
    await figer(page);
    await doubleAppui(page, ouvrir, ecart, () => expect(envoyer).toBeVisible());
    // Le bouton répond ensuite, et une seule fois.
    await envoyer.click();
    await expect(page.getByText(/^Reçu n° \d+ · /)).toBeVisible();
    // One more, not two: the explicit click counts, the second tap must not.
    expect(cotisations(serveur)).toBe(avant + 1);
  });
}

test('la croix d’une ligne qu’on vient d’armer ne prend ni un second appui, ni Entrée tenue', async ({
  page,
  serveur,
}) => {
  const depenses = () => serveur.lire('depenses').length;
  const avant = depenses();
  await serveur.connecter(page, 'admin', '/g/depenses');
  const ligne = page.locator('w-depenses-liste .w-ligne').first();
  const croix = bouton(ligne, 'Supprimer la dépense');
  await expect(ligne).toBeVisible();
  await figer(page);
  await doubleAppui(page, ligne, 120, () => expect(croix).toBeVisible());
  await expect(croix).toBeEnabled();
  await page.keyboard.press('Escape');
  await ligne.getByRole('button').first().click();
  await expect(croix).toHaveCount(0);

  await ligne.getByRole('button').first().focus();
  // Pressed without being released: the next `down` of the same key reaches the page as an
  // auto-repeat.
  await page.keyboard.down('Enter');
  await expect(croix).toBeFocused();
  await expect(croix).toBeEnabled();
  // Tenue, la touche se répète.
  await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');
  await expect(croix).toBeVisible();
  expect(depenses()).toBe(avant);
  // After the release, a fresh press does delete: the guard stops the held key, not the keyboard.
  await page.keyboard.press('Enter');
  await expect.poll(depenses).toBe(avant - 1);
});

for (const ecart of [120, 900]) {
  test(`un paiement validé garde sa place : ${ecart} ms après, le suivant n’est pas sous le doigt`, async ({
    page,
    serveur,
  }) => {
    const qui = { groupeId: GROUPES.dahira.id, type: 'cotisation', annee: 2026, montant: 2000 };
    const lien = { statut: 'en_attente', fournisseur: 'wave-lien', moyen: 'wave-lien' };
    const noms = ['Khady Diop', 'Aïssatou Gueye'];
    [DEMO.membre, DEMO.jamaisVenu].forEach((membreId, i) => {
      const champs = { membreId, membreNom: noms[i], mois: ['Juin'], creeLe: { __ts: i + 1 } };
      serveur.ecrire('paiements', `paiementDouble0${i}`, { ...qui, ...lien, ...champs });
    });
    const payes = () =>
      serveur.lire<Paiement>('paiements').filter((p) => p.statut === 'paye').length;
    await serveur.connecter(page, 'tresoriere');
    const [premier, second] = noms.map((nom) => bouton(page, `Valider le paiement de ${nom}`));
    await expect(premier!).toBeEnabled();
    await premier!.scrollIntoViewIfNeeded();
    await figer(page);
    await doubleAppui(page, premier!, ecart, () => expect.poll(payes).toBe(1));
    await expect(page.getByText('Paiement de Khady Diop validé')).toBeVisible();
    await expect(second!).toBeEnabled();
    // The validated payment has left, yet the second one must still be waiting: the count below
    // stays at 1.
    await expect(premier!).toBeHidden();
    expect(payes()).toBe(1);
  });
}
