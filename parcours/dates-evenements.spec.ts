/*
 * Drives the event form in a real page, then checks both what the screen shows and the record held
 * by the test server. The thread through the scenarios is the link between the event date and its
 * deadline: the deadline follows the date while the two agree, and stays put once it has been set
 * by hand. Two scenarios run at laptop size with the table or the keyboard, the last one outside
 * that group.
 */
import type { Locator } from '@playwright/test';
import type { Evenement } from '../commun/regles/enregistrements.ts';
import { bouton, expect, test, type ServeurEssai } from './base.ts';

const NOM = 'Conférence de fin d’année';
/**
 * Reads the server's data, not the page, so it proves that a save really landed. The match is on
 * the exact name: once a test renames the event, the default no longer finds it and the new name
 * must be passed.
 */
const garde = (serveur: ServeurEssai, nom = NOM) =>
  serveur.lire<Evenement>('evenements').find((e) => e.nom === nom)!;

/** Le curseur sur le jour, où que ce navigateur le range. */
async function viserJour(date: Locator): Promise<void> {
  const avant = await date.inputValue();
  // Lowers the trailing day number without padding it: 2026-03-31 gives 2026-03-30, but 2026-03-10
  // would give 2026-03-9, which no date field returns. The starting day must therefore be 11 or
  // later.
  const veille = avant.replace(/\d+$/, (jour) => String(Number(jour) - 1));
  await date.focus();
  // Tries up to three segments, whatever their order. From 2026-03-31, lowering the year gives
  // 2025-03-31 and lowering the month gives an impossible date, so only the day segment yields the
  // expected value. If none does, the function still returns normally and the caller's assertions
  // must catch it.
  for (let champ = 0; champ < 3; champ++) {
    await date.press('ArrowDown');
    const trouve = (await date.inputValue()) === veille;
    // Undoes the trial step before the result is used, so the field keeps its starting value on
    // both paths.
    await date.press('ArrowUp');
    if (trouve) return;
    await date.press('ArrowRight');
  }
}

test.describe('sur un portable', () => {
  test.use({ viewport: { width: 1366, height: 650 } });

  test('enregistré pour une autre année, un événement se voit dans le tableau', async ({
    page,
    serveur,
  }) => {
    await serveur.connecter(page, 'tresoriere', '/g/evenements');
    await page.getByRole('group', { name: 'Filtrer par état' }).getByText('En cours').click();
    await bouton(page, 'Créer un événement').click();
    const volet = page.getByRole('dialog', { name: 'Créer un événement' });
    // Un clic attend que le volet soit dessiné : la date limite se relit à ce moment-là.
    await volet.getByLabel('Nom de l').click();
    await volet.getByLabel('Nom de l').fill('Assemblée générale');
    await volet.getByLabel("Date de l'événement").fill('2025-01-09');
    await bouton(volet, 'Créer l').click();
    // Déjà passé, il n'est annoncé à personne.
    await expect(page.getByText('Événement créé', { exact: true })).toBeVisible();
    // The unescaped dots match any separator, so 09/01/2025 passes too.
    await expect(page.getByRole('row', { name: /09.01.2025 Assemblée générale/ })).toBeVisible();
    await expect(page.getByLabel('Filtrer par année')).toHaveValue('2025');
  });

  test('un événement déjà annoncé, reporté au clavier : sa date limite le suit, et les membres se préviennent', async ({
    page,
    serveur,
  }) => {
    const { id } = garde(serveur);
    const fin = { date: '2026-03-31', dateLimite: '2026-03-31' };
    serveur.ecrire('evenements', id, { ...fin, annonce: { statut: 'envoyee' } });
    await serveur.connecter(page, 'tresoriere', `/g/evenements?evt=${id}`);
    await bouton(page, "Modifier l'événement").click();
    const volet = page.getByRole('dialog', { name: "Modifier l'événement" });
    const date = volet.getByLabel("Date de l'événement");
    const limite = volet.getByRole('textbox', { name: 'Date limite' });
    await viserJour(date);
    // Chaque chiffre tapé donne déjà une date.
    await page.keyboard.press('3');
    await expect(date).toHaveValue('2026-03-03');
    await page.keyboard.press('0');
    await expect(date).toHaveValue('2026-03-30');
    // The deadline started equal to the date, at 31, and must end at 30 even though the first
    // digit passed through 03.
    await expect(limite).toHaveValue('2026-03-30');

    // Pendant ce temps, quelqu'un d'autre en corrige le nom.
    serveur.ecrire('evenements', id, { nom: 'Conférence annuelle' });
    // Waits for the other person's change to reach the open form, so that saving happens with both
    // the new name and the typed date in place.
    await expect(volet.getByLabel('Nom de l')).toHaveValue('Conférence annuelle');
    await bouton(volet, 'Enregistrer').click();
    await expect(page.getByText('Événement modifié')).toBeVisible();
    expect(garde(serveur, 'Conférence annuelle')).toMatchObject({
      date: '2026-03-30',
      dateLimite: '2026-03-30',
    });

    // Sa fiche s'est rouverte dessous : le bouton de l'avis s'atteint quand même au clavier.
    const fiche = page.getByRole('dialog', { name: 'Conférence annuelle' });
    const prevenir = bouton(page, 'Prévenir les membres');
    // Focus must have settled inside the reopened dialog first, or Shift+Tab would start from
    // somewhere else.
    await expect(fiche.locator(':focus')).toBeAttached();
    await page.keyboard.press('Shift+Tab');
    await expect(prevenir).toBeFocused();
    await page.keyboard.press('Tab');
    await expect(fiche).toBeFocused();
    await page.keyboard.press('Shift+Tab');
    // Un autre événement vient avant lui ; c'est de lui que parle le message.
    await page.keyboard.press('Enter');
    await expect(page.getByLabel('Modèle')).toHaveValue('evenement');
    await expect(page.locator('.w-bulle')).toContainText(
      '« Conférence annuelle » le lundi 30 mars',
    );
    await expect(bouton(page, /^Notifier \d+ membres$/)).toBeEnabled();
  });
});

test('au téléphone, la date limite suit le jour choisi, et l’événement créé se voit', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'tresoriere', '/g/evenements');
  // Nothing later in the test touches the tabs, so the final visibility check rests on what the
  // page does by itself.
  await page.getByRole('tab', { name: 'Passés' }).click();
  await bouton(page, 'Créer un événement').click();
  const volet = page.getByRole('dialog', { name: 'Créer un événement' });
  const date = volet.getByLabel("Date de l'événement");
  const limite = volet.getByRole('textbox', { name: 'Date limite' });
  await volet.getByLabel('Nom de l').fill('Sortie à Popenguine');
  // À sa première image, un champ de date relit ce qu'il montre : personne ne choisit un jour avant.
  await expect(async () => {
    // The short timeout on the deadline lets a lost entry fail quickly, and the whole block then
    // types the date again.
    await date.fill('2026-05-16');
    await expect(limite).toHaveValue('2026-05-16', { timeout: 500 });
  }).toPass();
  // Setting the deadline by hand breaks the link: the date moves from the 16th to the 23rd while
  // the deadline stays on the 2nd.
  await limite.fill('2026-05-02');
  await date.fill('2026-05-23');
  await expect(limite).toHaveValue('2026-05-02');
  await bouton(volet, 'Créer l').click();
  await expect(page.getByText('Événement créé — annonce aux membres')).toBeVisible();
  await expect(bouton(page, 'Sortie à Popenguine')).toBeVisible();
  expect(garde(serveur, 'Sortie à Popenguine')).toMatchObject({
    date: '2026-05-23',
    dateLimite: '2026-05-02',
  });
});
