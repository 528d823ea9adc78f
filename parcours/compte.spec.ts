// Chacun veille sur son compte : son mot de passe, ses appareils, son départ.
import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import {
  DEMO,
  GROUPES,
  MDP_ESSAI,
  bouton,
  expect,
  ouvrirCompte,
  perdre,
  sessionGardee,
  test,
  type ServeurEssai,
} from './base.ts';

/**
 * One day in milliseconds, the unit serveur.avancer takes: 29 * JOUR moves the clock forward by 29
 * days.
 */
const JOUR = 86_400_000;
const NOUVEAU = 'kaay demb 77';

/**
 * A page that keeps no token gives an empty string, so callers have a string to send in either
 * case.
 */
const jetonDe = async (page: Page) => (await sessionGardee(page)).jeton ?? '';
/**
 * Asks the server from the test process, outside the browser, so the status depends on the token
 * alone and not on what a page still shows: 200 while the token is accepted, 401 once it is
 * refused.
 */
const statut = async (serveur: ServeurEssai, jeton: string) => {
  const headers = { Authorization: `Bearer ${jeton}` };
  return (await fetch(`${serveur.adresse}/api/v2/moi`, { headers })).status;
};

test('le mot de passe changé ici déconnecte l’autre appareil, qui dit pourquoi', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'membre');
  await ouvrirCompte(page);
  const autre = await serveur.nouvellePage('membre');
  // Both devices must be counted before the password changes, otherwise the 1/2 expected at the
  // end could be the count from before the second one joined.
  await expect(page.getByText('2/2')).toBeVisible();
  await bouton(page, /^Mot de passe/).click();
  const changer = bouton(page, 'Changer mon mot de passe');
  // Refills the three fields on each attempt, so nothing typed earlier carries over. The
  // confirmation defaults to the new password, so a call needs only two values.
  const remplir = async (actuel: string, nouveau: string, conf = nouveau) => {
    await page.getByLabel('Mot de passe actuel').fill(actuel);
    // Label matching accepts a part of the text by default; exact keeps this locator from also
    // taking a longer label that contains the same words.
    await page.getByLabel('Nouveau mot de passe', { exact: true }).fill(nouveau);
    await page.getByLabel('Confirmer').fill(conf);
    await changer.click();
  };
  // The current password is right here: the refusal comes from the member's first name, Khady,
  // inside the new one.
  await remplir(MDP_ESSAI, 'khady 2026');
  await expect(page.getByText('ne doit contenir ni votre nom')).toBeVisible();
  await remplir('autre chose', NOUVEAU);
  await expect(page.getByText('Mot de passe actuel incorrect')).toBeVisible();
  await expect(page.getByLabel('Confirmer')).toHaveValue(NOUVEAU);
  // Sa réponse se perd, il est pourtant en place : un autre choix part encore de l'actuel.
  await perdre(page, '/api/auth/mdp');
  await remplir(MDP_ESSAI, 'premier choix 1');
  await expect(page.getByText('Le serveur ne répond pas')).toBeVisible();
  await remplir(MDP_ESSAI, NOUVEAU);
  await expect(page.getByText('Votre mot de passe a été changé.')).toBeVisible();

  await expect(autre).toHaveURL(/\/connexion/);
  await expect(autre.getByText('Votre mot de passe a changé : reconnectez-vous')).toBeVisible();
  await expect(page.getByText('1/2')).toBeVisible();
  // The token is read after the change, so the check holds whether this device kept its token or
  // received another one.
  expect(await statut(serveur, await jetonDe(page))).toBe(200);
});

test('un appareil perdu se déconnecte d’un autre, et son jeton ne vaut plus jamais rien', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'membre');
  await ouvrirCompte(page);
  const perdu = await serveur.nouvellePage('membre');
  // Taken while the device is still connected, so that it can be presented again later, whatever
  // the page does with its own copy.
  const jeton = await jetonDe(perdu);
  const autre = page.getByRole('listitem').filter({ hasNotText: 'Cet appareil' });
  // A closed row holds a single button, which the click relies on; opening the row brings up the
  // one that disconnects.
  await autre.getByRole('button').click();
  // La réponse se perd : la liste dit ce qu'il en est.
  await perdre(page, '/api/bd/ecrire');
  await bouton(autre, /^Déconnecter/).click();
  await expect(page.getByText(/^Android.* déconnecté$|^.* déconnecté$/)).toBeVisible();
  await expect(page.getByText('Le serveur ne répond pas')).toHaveCount(0);
  // The locator is evaluated again at each check, so a count of zero means that the row has really
  // left the list.
  await expect(autre).toHaveCount(0);
  await expect(perdu.getByText('Cet appareil a été déconnecté de votre compte')).toBeVisible();
  await expect.poll(() => statut(serveur, jeton)).toBe(401);
  // À 29 jours, le jeton n'a pas encore expiré : c'est bien la déconnexion qui le refuse.
  for (const jours of [29, 2]) {
    await serveur.avancer(jours * JOUR);
    // The two advances add up: the token is tried at 29 days, then at 31, and has to be refused
    // both times.
    expect(await statut(serveur, jeton)).toBe(401);
  }
});

test('quitter cet appareil depuis la liste mène à la connexion', async ({ page, serveur }) => {
  await serveur.connecter(page, 'membre');
  // Rechargé avant de savoir sa fiche enregistrée, l'appareil en fait une seconde.
  await expect.poll(async () => (await sessionGardee(page)).sid).toBeTruthy();
  await ouvrirCompte(page);
  const ici = page.getByRole('listitem').filter({ hasText: 'Cet appareil' });
  await ici.getByRole('button').click();
  await bouton(ici, /^Déconnecter/).click();
  await expect(page.getByText('Vous êtes déconnecté de cet appareil')).toBeVisible();
  // The session record itself must disappear: one that was only marked as revoked would still be
  // found and fail the comparison with an empty list.
  await expect
    .poll(() =>
      serveur.magasin.chercher({ collection: 'sessions', filtres: [['uid', '==', DEMO.membre]] }),
    )
    .toEqual([]);
});

test('un membre supprime son compte et emporte ses versements', async ({ page, serveur }) => {
  await serveur.connecter(page, 'membre');
  await ouvrirCompte(page);
  await bouton(page, 'Supprimer mon compte').click();
  const fenetre = page.getByRole('dialog', { name: 'Supprimer mon compte' });
  await expect(fenetre).toContainText('Votre compte sera fermé');
  const mdp = fenetre.getByLabel('Votre mot de passe');
  await expect(mdp).toBeFocused();
  const fichiers: string[] = [];
  // Collects each download until the end of the test, through the refused attempt and the accepted
  // one, so that a second copy of the history would be seen.
  page.on('download', (fichier) => {
    fichiers.push(fichier.suggestedFilename());
  });
  // Starts listening before the form is sent: a download that begins before anyone waits for it
  // would be missed.
  const remis = page.waitForEvent('download');
  await mdp.fill('autre chose');
  await mdp.press('Enter');
  await bouton(fenetre, 'Supprimer mon compte').click();
  await expect(fenetre.getByRole('alert')).toContainText('incorrect');
  // The history is handed over although the password was refused. Reading as latin1 turns each
  // byte into one character, so a binary file can be searched for its PDF signature.
  expect(readFileSync(await (await remis).path(), 'latin1')).toContain('%PDF');
  await mdp.fill(MDP_ESSAI);
  await bouton(fenetre, 'Supprimer mon compte').click();
  await expect(page).toHaveURL(/\/connexion/);
  await expect(page.locator('#mdp')).toBeVisible();
  // One name only: neither the second press nor the new attempt with the right password delivered
  // the file again.
  expect(fichiers).toEqual(['Historique-Khady-Diop_Dahira-Nouroul-Houda.pdf']);
});

test('un responsable passe la clé, et continue dans le groupe qui devient son principal', async ({
  page,
  serveur,
}) => {
  const { dahira, tontine } = GROUPES;
  // The group he is about to hand over starts as his main one, so his departure from it has to
  // settle which group comes next.
  serveur.ecrire('groupesPrincipaux', DEMO.admin, { groupeId: dahira.id });
  // Awa administre déjà ce groupe avec lui, et y est entrée.
  const awa = serveur.magasin.champs('members', DEMO.tresoriere) ?? {};
  // Her admin record reuses the fields of her member record and still names him in clientUid, the
  // field that must carry her own identifier at the end.
  const nommee = { ...awa, profil: 'admin', clientUid: DEMO.admin };
  serveur.ecrire('admins', DEMO.tresoriere, nommee);
  await serveur.connecter(page, 'admin');
  await ouvrirCompte(page);
  await bouton(page, 'Supprimer mon compte').click();
  const fenetre = page.getByRole('dialog', { name: 'Supprimer mon compte' });
  const supprimer = bouton(fenetre, 'Supprimer mon compte');
  await fenetre.getByLabel('Votre mot de passe').fill(MDP_ESSAI);
  await expect(fenetre).toContainText('« Dahira Nouroul Houda » seulement');
  // The password alone is not enough: the button stays disabled as long as nobody has been chosen
  // to receive the key.
  await expect(supprimer).toBeDisabled();
  await fenetre.getByLabel('Personne qui reçoit la clé').selectOption('Awa Fall · Administrateur');
  // The value joins the owner's identifier and the group's with a bar. The remaining group is
  // proposed without any choice being made here.
  await expect(fenetre.getByLabel('Nouveau groupe principal')).toHaveValue(
    `${DEMO.admin}|${tontine.id}`,
  );
  await supprimer.click();
  await expect(page.getByRole('main').getByText('Tontine Jappo').first()).toBeVisible();
  await expect(page.getByText('Dahira Nouroul Houda')).toHaveCount(0);

  const suivante = await serveur.nouvellePage('tresoriere');
  await ouvrirCompte(suivante);
  await expect(bouton(suivante, 'Supprimer mon compte')).toBeVisible();
  // Read from the store, because the change of owner has to be recorded and not merely shown on
  // her page.
  expect(serveur.magasin.champs('groupes', dahira.id)).toMatchObject({
    clientUid: DEMO.tresoriere,
  });
});
