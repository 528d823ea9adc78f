/*
 * Plays one month of bookkeeping on three dates, for an admin who keeps two groups. The test does
 * its own sums beside the app: a running total for the first group and a plain calculation for the
 * second, both compared with the screens at the end. Pages are closed between dates and the clock
 * moved forward, so each date starts from what was stored. The helpers follow an order: open the
 * sheet from the home page, fill it, then wait for it to close.
 */
import type { Page } from '@playwright/test';
import { bouton, DEMO, enNombre, expect, GROUPES, ouvrirMenu, test } from './base.ts';
import { lireCaisse } from './lire-caisse.ts';

// The dates in the scenario follow from this start: 14 days later is the 15th, and 16 more is the
// 31st.
test.use({ depart: '2026-03-01T09:00:00Z' });

const YOFF = { id: 'groupeDeYoff00000001', nom: 'Amicale de Yoff' };
const JOUR_MS = 86_400_000;

async function caisseAffichee(page: Page): Promise<number> {
  const caisse = page.locator('w-carte-caisse .w-gros');
  // Text is read only once below, so a digit must be there first; otherwise a card still loading
  // would be read.
  await expect(caisse).toHaveText(/\d/);
  return enNombre(await caisse.innerText());
}

async function passerA(page: Page, groupe: string): Promise<void> {
  await ouvrirMenu(page);
  const ligne = bouton(page, groupe);
  await ligne.click();
  // The switch must have taken effect before the next step, or the entry could land in the other
  // group's books.
  await expect(ligne).toHaveAttribute('aria-current', 'true');
}

/** Depuis l'accueil, l'action rapide, et sa feuille. */
async function commencer(page: Page, action: string): Promise<void> {
  const barre = page.getByRole('navigation', { name: 'Navigation principale' });
  // Going through the home page first lets the helper start from any page that shows the main
  // navigation.
  await barre.getByRole('link', { name: 'Accueil' }).click();
  await page.getByRole('link', { name: `Ajouter : ${action}` }).click();
  await expect(page.getByRole('dialog')).toBeVisible();
}

async function depenser(page: Page, montant: number, motif: string): Promise<void> {
  // Expects the expense sheet to be open already; it waits for the sheet to close, so the caller
  // can navigate at once.
  await page.getByLabel('Montant').fill(String(montant));
  await page.getByLabel('Événement ou motif').fill(motif);
  await bouton(page, 'Ajouter').click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
}

/** Rend ce que le membre a payé : le mois proposé. */
async function recevoirCotisation(page: Page, nom: string): Promise<number> {
  await commencer(page, 'Cotiser');
  await bouton(page, "Cotisation d'un membre").click();
  await page.getByRole('dialog').getByRole('listitem').filter({ hasText: nom }).click();
  const cotiser = bouton(page, /^Cotiser [\d\s]+FCFA/);
  // Read before the click, while the button still shows the amount. The pattern accepts spaces
  // between digits, as in « 2 000 FCFA ».
  const montant = enNombre(/[\d\s]+FCFA/.exec(await cotiser.innerText())![0]);
  await cotiser.click();
  await expect(page.getByText(/^Reçu n° \d+ · /)).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  return montant;
}

test('un mois de trésorerie au téléphone : deux groupes, dont l’un est fermé par quelqu’un d’autre', async ({
  page,
  context,
  serveur,
}) => {
  test.slow();
  const dahira = String(serveur.magasin.champs('groupes', GROUPES.dahira.id)?.['nom']);
  const type = { type: 'association', code: 'ASS-77AB', clientUid: DEMO.admin };
  serveur.ecrire('groupes', YOFF.id, { nom: YOFF.nom, ...type });
  const binta = { prenom: 'Binta', nom: 'Sow', matricule: '1', montant: 2000, profil: 'membre' };
  serveur.ecrire('members', 'binta', { groupeId: YOFF.id, actif: true, ...binta });

  // Le 1er : chaque groupe a ses livres.
  await serveur.connecter(page, 'admin', '/g/accueil');
  // Running total for the first group: what it held, plus the contribution, minus 4,000. It is
  // compared only at the very end.
  let caisse = await caisseAffichee(page);
  caisse += await recevoirCotisation(page, 'Khady Diop');
  await commencer(page, 'Dépense');
  await depenser(page, 4000, 'Eau');
  caisse -= 4000;
  await passerA(page, YOFF.nom);
  await commencer(page, 'Cotiser');
  await page.getByLabel('Montant').fill('50000');
  await bouton(page, 'Ajouter').click();
  await expect(page.getByRole('dialog')).toHaveCount(0);

  // Le 15 : le téléphone rouvre le dernier groupe. Le dahira ferme pendant qu'on y note une dépense.
  await page.close();
  await serveur.avancer(14 * JOUR_MS);
  // Same browser context, so what the closed page stored is still there and the last group opened
  // can be found again.
  const tel = await context.newPage();
  await serveur.connecter(tel, 'admin', '/g/accueil');
  await expect(tel.getByText(YOFF.nom).first()).toBeVisible();
  await passerA(tel, dahira);
  await commencer(tel, 'Dépense');
  await tel.getByLabel('Montant').fill('35000');
  await tel.getByLabel('Événement ou motif').fill('Bâche');
  // Written straight to the store while the sheet is filled but not sent. The 35,000 is never
  // subtracted from the expected total, so a draft saved anyway would show up.
  serveur.ecrire('groupes', GROUPES.dahira.id, { suppression: { statut: 'demandee' } });
  const ferme = `« ${dahira} » n'est plus ouvert pour vous. Vous êtes maintenant dans « ${YOFF.nom} ».`;
  await expect(tel.getByText(ferme)).toBeVisible();
  await expect(tel.getByRole('dialog')).toHaveCount(0);

  // La vie continue dans l'autre : une demande à traiter, puis la bâche, cette fois la sienne.
  const expireMs = serveur.horloge.maintenant() + 3 * JOUR_MS;
  const demande = { groupeId: YOFF.id, uid: 'binta', statut: 'attente', creeMs: expireMs - 1 };
  serveur.ecrire('demandesMdp', 'deBinta', { ...demande, expireMs });
  await bouton(tel, /a oublié son mot de passe/).click();
  const oublies = tel.getByRole('dialog', { name: 'Mots de passe oubliés' });
  await expect(oublies).toContainText('Binta Sow');
  await commencer(tel, 'Dépense');
  await expect(oublies).toHaveCount(0);
  await depenser(tel, 15_000, 'Bâche');

  // Le 31 : les comptes tombent juste, dans l'un comme dans l'autre.
  await tel.close();
  await serveur.avancer(16 * JOUR_MS);
  const fin = await context.newPage();
  await serveur.connecter(fin, 'admin', '/g/accueil');
  // The second group's only member owes 2,000 a month, which is the amount proposed.
  const recu = await recevoirCotisation(fin, 'Binta Sow');
  expect(recu).toBe(2000);
  // 50,000 − 15,000 + 2,000 = 37,000. The helper also checks that the financial statement and the
  // exported workbook give the same figure.
  expect(await lireCaisse(fin)).toBe(50_000 - 15_000 + recu);
  // The admin was moved out of the first group, so its cash is read by the treasurer.
  const tresoriere = await serveur.nouvellePage('tresoriere', '/g/accueil');
  expect(await caisseAffichee(tresoriere)).toBe(caisse);
});
