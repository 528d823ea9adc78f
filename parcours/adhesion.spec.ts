/*
 * Plays the joining of a group from both sides: an administrator's page creates the link, a second
 * page opens it as the newcomer. `inviter` passes the link through the clipboard, then `seDecrire`
 * and `choisirMdp` fill the two steps in that order. The tests cover joining with a WhatsApp code,
 * joining with a responsible's approval, and a link switched off midway. Two more cover the
 * group's share message and the public visiting card. Many steps write to or read from the test
 * server's store directly, so the order of writes and clicks matters.
 */
import type { Page } from '@playwright/test';
import { DEMO, GROUPES, expect, perdre, test, type ServeurEssai } from './base.ts';

const MDP = 'tabaski-2026';
const { id: groupeId, code: matricule } = GROUPES.dahira;

test.beforeEach(async ({ context }) => {
  // `inviter` reads the copied message back from the real clipboard, which the browser refuses
  // without these permissions.
  await context.grantPermissions(['clipboard-read', 'clipboard-write']);
});

/** L'administrateur crée le lien sur sa carte et copie le message ; rend la fin de l'adresse. */
async function inviter(page: Page, serveur: ServeurEssai): Promise<string> {
  await serveur.connecter(page, 'admin', '/g/accueil');
  await page.getByRole('button', { name: 'Créer le lien' }).click();
  await expect(page.getByText('Lien créé : 12 heures, 50 personnes au plus')).toBeVisible();
  const carte = page.getByRole('region', { name: "Lien d'adhésion" });
  await carte.getByRole('button', { name: 'Copier' }).click();
  await expect(page.getByText('Message et lien copiés')).toBeVisible();
  const message = await page.evaluate(() => navigator.clipboard.readText());
  expect(message).toContain('Devenez membre de «\u00a0Dahira Nouroul Houda\u00a0»');
  // Keeps the path and the fragment up to the first blank, without the host; empty when the
  // message holds no link.
  return /\/adhesion#\S+/.exec(message)?.[0] ?? '';
}

/**
 * `fill` replaces what a field already holds, so this also overwrites a number typed earlier in
 * the test.
 */
async function seDecrire(page: Page): Promise<void> {
  await page.getByLabel('Prénom et nom').fill('Ndèye Coumba Thiam');
  await page.getByLabel('Numéro WhatsApp').fill('78 123 45 67');
}

async function choisirMdp(page: Page, mdp = MDP): Promise<void> {
  // Without `exact`, the label would match any longer one containing the same words.
  await page.getByLabel('Mot de passe', { exact: true }).fill(mdp);
  await page.getByLabel('Confirmez-le').fill(mdp);
  await page.getByRole('button', { name: 'Créer mon compte' }).click();
}

test('un lien partagé, un code reçu : le nouveau membre est chez lui', async ({
  page,
  serveur,
}) => {
  // `page` stays open on the administrator's side until the end, where it must show the new
  // registration.
  const lien = await inviter(page, serveur);
  const invitee = await serveur.nouvellePage();
  // Le réseau manque un instant : le lien, lui, est bon.
  await perdre(invitee, '/.netlify/functions/adhesion');
  await invitee.goto(lien);
  await expect(invitee.getByRole('heading', { name: 'Chargement impossible' })).toBeVisible();
  await invitee.getByRole('button', { name: 'Réessayer' }).click();
  await expect(invitee.getByRole('heading', { name: /^Devenir membre/ })).toBeVisible();
  // Le jeton a quitté l'adresse, et la page rechargée continue.
  await expect(invitee).toHaveURL(/\/adhesion$/);
  // The address no longer holds the token, so the form filled below proves that the page kept it
  // elsewhere.
  await invitee.reload();

  const numero = invitee.getByLabel('Numéro WhatsApp');
  // Typed key by key, with the number of an existing member: the warning must come before anything
  // is submitted.
  await numero.pressSequentially(serveur.acces.membre.identifiant);
  await expect(invitee.getByText('Ce numéro a déjà un compte dans ce groupe')).toBeVisible();
  await seDecrire(invitee);
  await invitee.getByRole('button', { name: 'Recevoir le code sur WhatsApp' }).click();
  await expect(invitee.getByText('+221 78 123 45 67')).toBeVisible();
  await invitee.getByLabel('Code reçu sur WhatsApp').fill('000000');
  await expect(invitee.getByRole('alert')).toContainText('Code incorrect ou expiré');
  // The mailbox files the message under the digits with the country code: 78 123 45 67 becomes
  // 221781234567. With no message, the field gets an empty text and the next step fails.
  await invitee
    .getByLabel('Code reçu sur WhatsApp')
    .fill(serveur.boite.dernier('221781234567')?.code ?? '');
  // La réponse se perd, et elle en choisit un autre : son compte existe déjà, avec le premier.
  await perdre(invitee, '/.netlify/functions/adhesion');
  await choisirMdp(invitee, 'premier-choix-1');
  await expect(invitee.getByRole('alert')).toContainText('Le serveur ne répond pas');
  await choisirMdp(invitee);
  // The second password is not the one kept: the account was created by the request whose answer
  // was lost.
  await expect(invitee.getByText('que vous aviez choisi d’abord')).toBeVisible();
  await invitee.getByRole('button', { name: 'Aller à la connexion' }).click();
  await expect(invitee).toHaveURL(/\/m\/accueil$/);
  // Two submissions, a single registration counted; the administrator's page was not reloaded in
  // between.
  await expect(page.getByText('1 / 50 inscrit')).toBeVisible();
});

test.describe('sans code', () => {
  test.use({ reglages: { turnstile: { cle: 'cle', origine: 'https://exemple.sn' } } });

  test('l’inscription attend un responsable, puis ouvre l’espace du membre', async ({
    page,
    serveur,
  }) => {
    // Written before the link is used, so the newcomer meets the path without a code: the button
    // reads 'Continuer' and a responsible must accept.
    serveur.ecrire('groupes', groupeId, { whatsapp: { acces: false } });
    const lien = await inviter(page, serveur);
    const invitee = await serveur.nouvellePage();
    // La vérification anti-robot donne un jeton neuf après chaque envoi.
    await invitee.addInitScript(() => {
      // The counter lives in the loaded document: it starts again at 1 on a full page load, and
      // grows with every token given.
      let n = 0;
      let donner: (jeton: string) => void;
      const turnstile = {
        render: (_: HTMLElement, { callback }: { callback: typeof donner }) => {
          // `reset` has no callback of its own, so the one received by `render` is kept for it.
          donner = callback;
          donner(`jeton-${++n}`);
          return 'un';
        },
        reset: () => donner(`jeton-${++n}`),
        remove: () => undefined,
      };
      Object.assign(window, { turnstile });
    });
    const jetons: unknown[] = [];
    invitee.on('request', (r) => {
      // A request without a body gives null, hence the empty object.
      const { turnstile } = (r.postDataJSON() ?? {}) as { turnstile?: string };
      if (turnstile) jetons.push(turnstile);
    });
    await invitee.goto(lien);
    await expect(invitee.getByText('Un responsable du groupe acceptera')).toBeVisible();
    await seDecrire(invitee);
    await invitee.getByRole('button', { name: 'Continuer' }).click();
    // Set after 'Continuer', so the loss falls on the creation of the account and not on the step
    // before.
    await perdre(invitee, '/.netlify/functions/adhesion');
    await choisirMdp(invitee);
    await expect(invitee.getByRole('alert')).toContainText('Le serveur ne répond pas');
    await invitee.getByRole('button', { name: 'Créer mon compte' }).click();
    await expect(invitee.getByRole('heading', { name: 'Inscription enregistrée' })).toBeVisible();
    await expect(invitee.getByText(`avec le matricule ${matricule}`)).toBeVisible();
    // No token is sent twice: the attempt after the lost answer carries a new one.
    expect(jetons).toEqual(['jeton-1', 'jeton-2', 'jeton-3']);

    await invitee.getByRole('button', { name: 'Aller à la connexion' }).click();
    await expect(invitee.getByLabel('Matricule du groupe', { exact: true })).toHaveValue(matricule);
    const mdp = invitee.locator('#mdp');
    await mdp.fill(MDP);
    // The password is right, but the account is still waiting: sign-in must be refused with the
    // reason.
    await mdp.press('Enter');
    await expect(invitee.getByRole('alert')).toContainText('accepter votre inscription');

    // La fiche des membres n'est pas encore construite : l'acceptation s'écrit ici.
    const [membre] = serveur.magasin
      .chercher({ collection: 'members' })
      .filter(({ data }) => data['adhesionAttente']);
    // Without this write the second Enter would meet the same refusal; the form keeps its values,
    // so pressing the key again is enough.
    serveur.ecrire('members', membre?.id ?? '', {
      actif: true,
      adhesionAttente: { __fv: 'delete' },
    });
    await mdp.press('Enter');
    await expect(invitee).toHaveURL(/\/m\/accueil$/);
  });
});

test('un lien désactivé se dit, et ne se garde pas', async ({ page, serveur }) => {
  // The newcomer opens the link and fills the form while it is still valid; only then is it
  // switched off.
  const lien = await inviter(page, serveur);
  const invitee = await serveur.nouvellePage();
  await invitee.goto(lien);
  await seDecrire(invitee);
  await page.getByRole('button', { name: 'Désactiver' }).click();
  // The confirmation has a button of the same name as the card's, so the search is limited to the
  // dialog.
  await page.getByRole('alertdialog').getByRole('button', { name: 'Désactiver' }).click();
  await expect(page.getByText('Lien désactivé')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Créer le lien' })).toBeVisible();

  await invitee.getByRole('button', { name: 'Recevoir le code sur WhatsApp' }).click();
  await expect(invitee.getByRole('heading', { name: 'Lien non valable' })).toBeVisible();
  // The first test reloads and continues; here the refused token must have been forgotten, and the
  // page finds none.
  await invitee.reload();
  await expect(invitee.getByText("Ce lien n'est pas complet")).toBeVisible();
});

test('le message du matricule s’enregistre seul, et part avec le lien du groupe', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'tresoriere', '/g/reglages');
  await page.getByRole('button', { name: 'Modifier le message envoyé au groupe' }).click();
  const texte = page.getByLabel('Texte', { exact: true });
  // Two blanks before the colon: from the end, position 12, two steps left put the cursor at 10,
  // between them. The inserted `{groupe}` therefore has a blank on each side.
  await texte.fill('Rejoignez  :');
  await texte.press('ArrowLeft');
  await texte.press('ArrowLeft');
  await page.getByRole('button', { name: '{groupe}' }).click();
  // Typed without clicking the field again: focus must have returned to it, with the cursor right
  // after the inserted word.
  await page.keyboard.type('!');
  await expect(texte).toHaveValue('Rejoignez {groupe}! :');
  // No save button is pressed: closing the dialog must not lose the text.
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toHaveCount(0);

  const lien = page.getByRole('link', { name: 'Partager le message du groupe' });
  // Le texte sans `{groupe}` a pu partir d'abord : le lien suit le dernier.
  await expect
    .poll(async () => new URL((await lien.getAttribute('href'))!).searchParams.get('text'))
    .toBe(`Rejoignez Dahira Nouroul Houda! :\n${serveur.adresse}/acces?code=${matricule}`);
  // The store keeps `{groupe}` as written; only the shared link carries the group's name in its
  // place.
  expect(serveur.magasin.champs('groupes', groupeId)?.['messagesAuto']).toEqual({
    partageGroupe: 'Rejoignez {groupe}! :',
  });
});

test('le QR code d’un responsable dit vrai, sans session', async ({ page, serveur }) => {
  // A member is signed in on purpose: the card must be requested without that session.
  await serveur.connecter(page, 'membre');
  serveur.ecrire('cartesVisite', 'A'.repeat(22), { uid: DEMO.tresoriere, groupeId });
  const demandes: (string | undefined)[] = [];
  page.on('request', (r) => {
    // Notes the header of each card request; `undefined` means that none was sent.
    if (r.url().includes('carte-visite?')) demandes.push(r.headers()['authorization']);
  });
  await page.goto(`/cm/${'A'.repeat(22)}`);
  await expect(page.getByRole('article')).toHaveAccessibleName(
    'Carte de visite de Awa Fall, Trésorier(e), Dahira Nouroul Houda',
  );
  // The expected text stops after the hour, so the minutes do not matter.
  await expect(page.getByText('Vérifiée par Wonsara le 10 mars 2026 à 10:')).toBeVisible();
  await expect(page.locator('meta[name=robots]')).toHaveAttribute('content', 'noindex, nofollow');
  expect(demandes).toEqual([undefined]);

  // The first has the right length but no card, so it is requested; the second is one character
  // short. With the valid card, that makes two requests.
  for (const jeton of ['B'.repeat(22), 'A'.repeat(21)]) {
    await page.goto(`/cm/${jeton}`);
    await expect(page.getByRole('alert')).toContainText('Carte non valide');
  }
  // Un jeton mal formé ne se demande même pas.
  expect(demandes).toHaveLength(2);
});
