/*
 * Follows a person into the app by each way of setting a password: first sign-in, a code by e-mail
 * or WhatsApp, a link sent by a group manager, and a provisional password. Codes are read from the
 * server's test mailbox, and links from the text of the WhatsApp message. The helpers build on one
 * another: one fills and submits the two fields, another adds the expected arrival on the member's
 * home page, a third types the code first. Steps that must be refused or lose their reply use the
 * first one alone.
 */
import type { Page } from '@playwright/test';
import { DEMO, GROUPES, MDP_ESSAI, expect, perdre, test, type ServeurEssai } from './base.ts';

const NOUVEAU = 'tabaski-2026';
const { code: matricule } = GROUPES.dahira;

/** Le code arrive, se tape tout seul jusqu'au bout, et le mot de passe choisi fait entrer. */
async function finirAvecLeCode(page: Page, { boite }: ServeurEssai): Promise<void> {
  // The heading comes first: reading the mailbox earlier could return the previous code, or none.
  await expect(page.getByRole('heading', { name: 'Saisissez le code' })).toBeVisible();
  await page.getByLabel('Code à 6 chiffres').fill(boite.dernier()?.code ?? '');
  await choisirMdp(page);
}

async function remplirMdp(page: Page, mdp: string): Promise<void> {
  await page.locator('#nmNouv').fill(mdp);
  await page.locator('#nmConf').fill(mdp);
  // Enter in the confirmation field submits. What follows is left to the caller, since some
  // attempts are meant to fail.
  await page.locator('#nmConf').press('Enter');
}

async function choisirMdp(page: Page): Promise<void> {
  await remplirMdp(page, NOUVEAU);
  await expect(page).toHaveURL(/\/m\/accueil$/);
}

/** La trésorière l'apprend, et envoie le lien de son propre WhatsApp. */
async function lienDUnResponsable(serveur: ServeurEssai): Promise<string> {
  const page = await serveur.nouvellePage('tresoriere', '/g/accueil');
  // WhatsApp is answered locally; the rule covers the whole context, including the window that the
  // click opens.
  await page.context().route('https://wa.me/**', (route) => route.fulfill({ body: 'WhatsApp' }));
  await page.getByRole('button', { name: /oublié (son|leur) mot de passe/ }).click();
  const demande = page.getByRole('article').filter({ hasText: 'Khady Diop' });
  // Awaited only after the click, but created before it, so the window cannot open unnoticed.
  const ouverte = page.waitForEvent('popup');
  await demande.getByRole('button', { name: 'Envoyer le lien par WhatsApp' }).click();
  const whatsapp = await ouverte;
  await whatsapp.waitForURL(/wa\.me/);
  await expect(demande).toContainText('Lien envoyé par Awa Fall');
  const texte = new URL(whatsapp.url()).searchParams.get('text') ?? '';
  // The link is the first run from « http » up to a space. Only its path is returned: host, query
  // and fragment are dropped, and the caller opens it on the test server. A message without a link
  // makes the test stop here.
  return new URL(/http\S+/.exec(texte)![0]).pathname;
}

test('première connexion : le lien du groupe, un numéro, un code, un mot de passe', async ({
  page,
  serveur,
}) => {
  await page.goto(`/acces?code=${matricule}`);
  await expect(page.getByLabel('Matricule du groupe')).toHaveValue(matricule);
  const numero = page.getByLabel('Numéro WhatsApp');
  const envoyer = page.getByRole('button', { name: 'Se connecter' });
  // A number unknown to the group is refused first, and the same form must then accept the right
  // one.
  await numero.fill('70 999 99 99');
  await envoyer.click();
  await expect(page.getByText("vous n'êtes pas membre de ce groupe")).toBeVisible();
  await numero.fill(serveur.acces.jamaisVenu.identifiant);
  await envoyer.click();

  // Un code faux, puis un autre : seul le dernier reçu vaut.
  await expect(
    page.getByRole('button', { name: /Renvoyer un code dans 0:(30|2\d)/ }),
  ).toBeDisabled();
  // Kept before asking again, because the mailbox hands out only the latest code.
  const premier = serveur.boite.dernier()?.code ?? '';
  // 31 seconds, just past the countdown that starts at 0:30, so the button becomes usable.
  await serveur.avancer(31_000);
  await page.getByRole('button', { name: 'Renvoyer un code' }).click();
  await expect(page.getByText('seul le dernier code reçu est valable')).toBeVisible();
  await page.getByLabel('Code à 6 chiffres').fill(premier);
  await expect(page.getByRole('alert')).toContainText('Code incorrect ou expiré');
  // The refused code must leave the form usable: the latest one is typed in the same place.
  await finirAvecLeCode(page, serveur);
});

test('oublié, par e-mail : la saisie de la connexion suit, et l’autre appareil est déconnecté', async ({
  page,
  serveur,
}) => {
  // Opened before the reset, so there is a live session to end.
  const autre = await serveur.nouvellePage('membre', '/m/accueil');
  await page.goto('/connexion');
  await page.locator('#matricule').fill(matricule);
  await page.locator('#identifiant').fill('khady.diop@example.org');
  await page.getByRole('link', { name: 'Mot de passe oublié ?' }).click();
  // The address typed on the sign-in page must have followed: this tab is already chosen, and
  // nothing is typed again before asking for the code.
  await expect(page.getByRole('tab', { name: 'Mon e-mail' })).toHaveAttribute(
    'aria-selected',
    'true',
  );
  await page.getByRole('button', { name: 'Recevoir le code' }).click();
  // Elle avait d'abord essayé dix mots de passe : le nouveau la fait entrer sans attendre.
  await page.evaluate(() => {
    // Ten tries and a wait of 900,000 ms, or 15 minutes. If this record still counted after the
    // reset, the new password would not let the person in.
    const essais = { n: 10, jusqua: Date.now() + 900_000 };
    localStorage.setItem('dunevarosi_essais', JSON.stringify(essais));
  });
  await finirAvecLeCode(page, serveur);
  // Polled, since the other device learns of the change a moment later; its stored session must
  // then be gone.
  await expect.poll(() => autre.evaluate(() => localStorage.getItem('wonsara_session'))).toBeNull();
});

test('oublié, par numéro : le code part à l’e-mail de la fiche, ou sur WhatsApp', async ({
  page,
  serveur,
}) => {
  await page.goto('/oubli');
  // Typed in lower case, and the group must still be found.
  await page.getByLabel('Matricule du groupe').fill('dah7k2p');
  await page.getByRole('tab', { name: /WhatsApp/ }).click();
  const numero = page.getByLabel('Numéro WhatsApp');
  await numero.fill('70 999 99 99');
  await expect(page.getByText("n'est enregistré dans aucun compte")).toBeVisible();
  // For an unknown number the button is withdrawn, not just refused on click; correcting the
  // number brings it back.
  await expect(page.getByRole('button', { name: 'Recevoir le code' })).toBeHidden();
  await numero.fill(serveur.acces.membre.identifiant);
  await page.getByRole('button', { name: 'Recevoir le code' }).click();
  await expect(page.getByText('envoyé à k•••@example.org')).toBeVisible();
  // Cette adresse ne lui sert plus.
  await page.getByRole('button', { name: 'Recevoir le code sur WhatsApp' }).click();
  await expect(page.getByText('envoyé sur WhatsApp')).toBeVisible();
  // The screen alone could be mistaken, so the mailbox confirms which channel carried the last
  // code.
  expect(serveur.boite.dernier()?.canal).toBe('whatsapp');
  await finirAvecLeCode(page, serveur);
});

test('oublié, sans e-mail : un responsable envoie un lien, qui ne sert qu’une fois', async ({
  page,
  serveur,
}) => {
  // Without an address on the record, the same button leads to a request to the managers and not
  // to a code.
  serveur.ecrire('members', DEMO.membre, { email: '' });
  await page.goto('/oubli');
  await page.getByLabel('Matricule du groupe').fill(matricule);
  await page.getByRole('tab', { name: /WhatsApp/ }).click();
  await page.getByLabel('Numéro WhatsApp').fill(serveur.acces.membre.identifiant);
  await page.getByRole('button', { name: 'Recevoir le code' }).click();
  await expect(page.getByRole('heading', { name: 'Demande envoyée' })).toBeVisible();

  const lien = await lienDUnResponsable(serveur);
  // Même connectée, la personne peut s'en servir : son ancienne session s'arrête en route.
  await serveur.connecter(page, 'membre', lien);
  await expect(page.getByText('Pour Khady')).toBeVisible();
  await expect(page).toHaveURL(/\/reinit$/);
  // La réponse se perd, et la personne en choisit un autre : le premier a déjà usé le lien.
  await perdre(page, '/.netlify/functions/mdp-oublie');
  await remplirMdp(page, 'premier choix 1');
  await expect(page.getByRole('alert')).toContainText('Le serveur ne répond pas');
  // The second choice arrives on a link already used. The page must say that the first one was
  // kept, or the person would later try the wrong password.
  await remplirMdp(page, NOUVEAU);
  await expect(page.getByRole('heading')).toHaveText('Premier choix enregistré');
  await page.getByRole('button', { name: 'Se connecter' }).click();
  await expect(page).toHaveURL(/\/m\/accueil$/);
  // Un responsable a pu lire ce lien : il n'ouvre pas la tontine, où elle est aussi.
  await expect(page.getByText('Vos autres groupes ne sont plus reliés à celui-ci')).toBeVisible();
  // The same link again, now from someone who has already entered: it must be refused.
  await page.goto(lien);
  await expect(page.getByRole('alert')).toContainText('a expiré ou a déjà servi');
});

test('mot de passe provisoire : personne n’entre avant d’avoir choisi le sien', async ({
  page,
  serveur,
}) => {
  const { code, identifiant } = serveur.acces.provisoire;
  await page.goto('/connexion');
  await page.locator('#matricule').fill(code);
  await page.locator('#identifiant').fill(identifiant);
  await page.locator('#mdp').fill(MDP_ESSAI);
  await page.locator('#mdp').press('Enter');
  await expect(page.getByRole('heading')).toHaveText('Choisissez votre mot de passe, Moussa');
  // Just after sign-in the provisional password is not asked for again; the reload below makes the
  // same field appear.
  await expect(page.getByLabel('Mot de passe provisoire')).toBeHidden();

  // Après un rechargement, plus rien ne retient le mot de passe tapé.
  await page.goto('/m/cotisations');
  // Asking for another page leads back here until a password has been chosen.
  await expect(page).toHaveURL(/\/mdp-provisoire$/);
  const provisoire = page.getByLabel('Mot de passe provisoire');
  await provisoire.fill('autre chose 1');
  await page.getByLabel('Nouveau mot de passe').fill(NOUVEAU);
  await page.getByLabel('Confirmer le nouveau').fill(NOUVEAU);
  // Enter goes to the field filled last, which still has the focus.
  await page.keyboard.press('Enter');
  await expect(page.getByRole('alert')).toHaveText('Mot de passe provisoire incorrect');
  // Only the wrong field is corrected: the new password and its confirmation must have survived
  // the refusal.
  await provisoire.fill(MDP_ESSAI);
  await page.keyboard.press('Enter');
  await expect(page.getByText('vous seul le connaissez')).toBeVisible();
  await expect(page).toHaveURL(/\/m\/accueil$/);
});
