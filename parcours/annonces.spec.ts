/*
 * Checks that an event's announcement reaches each active member once, whether two devices are
 * open, someone tries to hold it back too late, or the network drops midway. The tests act through
 * the pages, then read the server's store directly to see who received what. `finie` waits for the
 * log of sent messages, and only then are `boites` and `membres` compared. The last two tests
 * cover the automatic reminder rules and the deletion of a sent reminder.
 */
import type { Champs } from '../commun/regles/documents.ts';
import type { ServeurEssai } from './base.ts';
import { DEMO, GROUPES, attendreEspace, bouton, expect, test } from './base.ts';

const NOM = 'Journée de don de sang';
const MINUTE_MS = 60_000;

const duGroupe = (serveur: ServeurEssai, collection: string) =>
  serveur.magasin.chercher({ collection, filtres: [['groupeId', '==', GROUPES.dahira.id]] });

/**
 * Searched again at each call, so `annonce` gives the status as stored now and not as it was when
 * the test began.
 */
const evenement = (serveur: ServeurEssai) =>
  duGroupe(serveur, 'evenements').find(({ data }) => data['nom'] === NOM)!;
const annonce = (serveur: ServeurEssai) => evenement(serveur).data['annonce'] as Champs;

/** À qui l'annonce est arrivée, une fois par message. */
function boites(serveur: ServeurEssai): string[] {
  // A reminder doesn't name its event: the path goes from the event to its sendings, then from
  // `envoiId` to the reminders. Duplicates are kept on purpose, since a member served twice must
  // make the comparison with `membres` fail.
  const envois = duGroupe(serveur, 'rappelsEnvois')
    .filter(({ data }) => data['evenementId'] === evenement(serveur).id)
    .map(({ id }) => id);
  return duGroupe(serveur, 'rappels')
    .filter(({ data }) => envois.includes(String(data['envoiId'])))
    .map(({ data }) => String(data['membreId']));
}
/**
 * A member without the `actif` field counts as active; only an explicit `false` leaves someone
 * out.
 */
const membres = (serveur: ServeurEssai) =>
  duGroupe(serveur, 'members')
    .filter(({ data }) => data['actif'] !== false)
    .map(({ id }) => id);

/** La ligne des messages envoyés est la dernière écrite. */
const finie = (serveur: ServeurEssai) =>
  expect
    .poll(
      () =>
        duGroupe(serveur, 'messagesEnvoyes').filter(({ data }) =>
          String(data['titre']).includes(NOM),
        ).length,
      { timeout: 20_000 },
    )
    .toBe(1);

test('deux appareils ouverts : chaque membre reçoit une seule annonce', async ({ serveur }) => {
  const pages = await Promise.all([
    serveur.nouvellePage('admin', '/g/accueil'),
    serveur.nouvellePage('tresoriere', '/g/menu'),
  ]);
  for (const page of pages) await attendreEspace(page);
  await serveur.avancer(10 * MINUTE_MS);
  await finie(serveur);
  // Celui qui n'a pas envoyé regarde encore la liste une minute.
  await serveur.avancer(MINUTE_MS);
  // Both lists are sorted because the order of arrival doesn't matter. Equality then rules out a
  // forgotten member as well as a second copy.
  expect(boites(serveur).sort()).toEqual(membres(serveur).sort());
  expect(annonce(serveur)['statut']).toBe('envoyee');
});

test('« Ne pas envoyer » touché trop tard ne défait pas l’envoi d’un autre appareil', async ({
  serveur,
}) => {
  const [celuiQuiRetient, celleQuiEnvoie] = await Promise.all([
    serveur.nouvellePage('admin', '/g/evenements'),
    serveur.nouvellePage('tresoriere', '/g/evenements'),
  ]);
  const retenir = celuiQuiRetient.getByRole('button', { name: 'Ne pas envoyer' });
  await expect(retenir).toBeEnabled();
  // Les membres arrivent après l'événement : sans eux, rien ne s'envoie.
  await expect(celleQuiEnvoie.getByText('2/12 participants')).toBeVisible();
  // Sa page ne verra pas que l'annonce part.
  serveur.essais.taireFlux(DEMO.admin);
  await celleQuiEnvoie.getByRole('button', { name: 'Envoyer maintenant' }).click();
  await finie(serveur);
  // The sending is already complete, but this page's feed was silenced, so its button is still
  // there to be clicked. The click must end in the message below and leave the stored status
  // alone.
  await retenir.click();
  await expect(celuiQuiRetient.getByText(`L'annonce de « ${NOM} » vient de partir`)).toBeVisible();
  expect(annonce(serveur)['statut']).toBe('envoyee');
  expect(boites(serveur).sort()).toEqual(membres(serveur).sort());
});

test('un événement qu’on modifie dit que son annonce vient de partir sans ces changements', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'tresoriere', '/g/evenements');
  const prevue = page.locator('w-annonces-prevues');
  await prevue.getByRole('button', { name: 'Modifier' }).click();
  await expect(page.getByText("L'annonce partira avec ces informations")).toBeVisible();
  // Only the status changes, as if another device had sent the announcement; no reminder is
  // written. The spread carries over the announcement's other fields.
  serveur.ecrire('evenements', evenement(serveur).id, {
    annonce: { ...annonce(serveur), statut: 'envoyee' },
  });
  await expect(page.getByText("L'annonce est partie, avec les informations d'avant")).toBeVisible();
});

test.describe('un grand groupe', () => {
  // This replaces the whole default `semence`, so both values have to be given.
  test.use({ semence: { taille: 2000, mois: 1 } });

  test('un envoi coupé au milieu reprend où il s’était arrêté, même rechargé', async ({
    page,
    serveur,
  }) => {
    test.slow();
    await serveur.connecter(page, 'tresoriere', '/g/menu');
    await attendreEspace(page);
    serveur.essais.retarder('/api/bd/ecrire', 150, 20);
    // D'un seul saut, jusqu'à son heure : un second couperait l'envoi déjà en route.
    await serveur.avancer(Number(annonce(serveur)['prevueMs']) - serveur.horloge.maintenant());
    // Assez souvent pour couper avant la fin : les lots se suivent vite.
    await expect
      .poll(() => boites(serveur).length, { intervals: [20], timeout: 30_000 })
      .toBeGreaterThan(0);
    serveur.essais.couperReseau();
    // With the poll above, this proves the cut fell midway, with more than 0 and fewer than 2000
    // served. Otherwise the test could pass without resuming anything.
    expect(boites(serveur).length).toBeLessThan(2000);
    // La page répond pendant l'envoi.
    await page.getByRole('link', { name: 'Accueil' }).first().click();
    await expect(page).toHaveURL(/accueil/);
    serveur.essais.retablir();
    // Reloading throws away what the page held in memory, so the sending can't rely on that to
    // find where it stopped.
    await page.reload();
    await finie(serveur);
    expect(boites(serveur).sort()).toEqual(membres(serveur).sort());
  });
});

test('les règles des rappels automatiques gardent le dernier geste de qui part aussitôt', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'tresoriere', '/g/rappels?onglet=auto');
  const jeudi = page.getByRole('button', { name: 'jeudi' });
  // Ce bandeau vient après, et descend la page : le clic tomberait à côté.
  await expect(page.getByText('Un membre a oublié son mot de passe')).toBeVisible();
  await jeudi.click();
  await expect(jeudi).toHaveAttribute('aria-pressed', 'true');
  // Leaves straight after the click, with no wait for the save: that is the case under test.
  await page.getByRole('link', { name: 'Accueil' }).first().click();
  await expect(page).toHaveURL(/accueil/);
  // A function, so that `poll` reads the store again at each try; a missing group gives
  // `undefined` and the wait goes on.
  const regles = () =>
    serveur.magasin.champs('groupes', GROUPES.dahira.id)?.['rappelAuto'] as Champs;
  // 0 is Sunday and 4 is Thursday. The click added only Thursday, so Sunday must have survived.
  // `toMatchObject` ignores the other rules but wants exactly these two days.
  await expect.poll(regles).toMatchObject({ cotisation: { jours: [0, 4] } });

  // Le serveur envoie : la page le dit.
  await page.goto('/g/rappels?onglet=auto');
  await expect(page.getByText('chaque jeudi et dimanche à 12 h')).toBeVisible();
  serveur.essais.envoyerRappelsAuto(GROUPES.dahira.id, 'cotisation', 'Pensez au mois de mars');
  await expect(page.getByText('Dernier envoi : mardi 10 mars')).toBeVisible();
});

test('la cloche montre ce qui fut envoyé, et un administrateur le supprime partout', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'admin', '/g/accueil');
  await page.getByRole('button', { name: /^À faire et notifications/ }).click();
  const cloche = page.getByRole('dialog');
  await cloche.getByRole('tab', { name: /Notifications/ }).click();
  await cloche.getByRole('button', { name: 'Rappel des cotisations en retard' }).click();
  // Taken before the deletion, so that the count afterwards still looks for the same sending.
  const { envoiId } = duGroupe(serveur, 'messagesEnvoyes').find(
    ({ data }) => data['titre'] === 'Rappel des cotisations en retard',
  )!.data;
  const siens = () =>
    duGroupe(serveur, 'rappels').filter(({ data }) => data['envoiId'] === envoiId).length;
  // Without this, the zero expected after the deletion would prove nothing.
  expect(siens()).toBeGreaterThan(0);
  await cloche.getByRole('button', { name: 'Supprimer partout' }).click();
  // The confirmation has a button of the same name as the bell's, hence the search inside the
  // `alertdialog`.
  await bouton(page.getByRole('alertdialog'), 'Supprimer partout').click();
  await expect(page.getByText('Rappel supprimé (aussi des boîtes des membres)')).toBeVisible();
  // Read once, without polling: the reminders must be gone from the store by the time the message
  // shows.
  expect(siens()).toBe(0);
  await expect(cloche.getByText('Rappel des cotisations en retard')).toHaveCount(0);
});
