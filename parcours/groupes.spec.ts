/*
 * Moves one person between groups and links accounts that belong to the same phone number.
 * Changing group changes the stored session's uid, so the tests compare the group shown in the
 * header with `sessionRangee`. The linking tests first call `ouvrirEnTontine` to create the second
 * record, then `chercher` to go from the group's code to the field for the received code. Listing,
 * opening and linking groups share one server address, which is why several tests wait for the
 * list before they disturb that address.
 */
import type { Page } from '@playwright/test';
import {
  DEMO,
  GROUPES,
  MDP_ESSAI,
  expect,
  perdre,
  sessionGardee,
  test,
  type ServeurEssai,
} from './base.ts';

const AUTRE = 'compteEnTontine00001';

const groupeOuvert = (page: Page) => page.locator('.w-entete-barre > .nom');
/**
 * Reads the stored session, not the screen: the two can differ while a second tab still shows its
 * earlier account.
 */
const sessionRangee = async (page: Page) => (await sessionGardee(page)).uid;

test('passer d’un groupe à l’autre : le second onglet garde son compte, puis suit', async ({
  page,
  context,
  serveur,
}) => {
  await serveur.connecter(page, 'membre', '/m/menu');
  // Opened in the same context, so both tabs share one browser storage and the first can change
  // the session under the second.
  const onglet = await context.newPage();
  await onglet.goto('/m/menu');
  await expect(groupeOuvert(onglet)).toContainText('Dahira Nouroul Houda');

  await page.getByLabel('Groupe principal').selectOption({ label: 'Tontine Jappo' });
  await expect(page.getByRole('button', { name: /Tontine Jappo/ })).toContainText('principal');
  await page.getByRole('button', { name: /Tontine Jappo/ }).click();
  await expect(groupeOuvert(page)).toContainText('Tontine Jappo');
  await expect(page).toHaveURL(/\/m\/accueil$/);

  // L'autre onglet agit encore pour le compte qu'il montre, sans le remettre à la place du nouveau.
  await onglet.getByLabel('Groupe principal').selectOption({ label: 'Dahira Nouroul Houda' });
  await expect(onglet.getByRole('button', { name: /Dahira/ })).toContainText('principal');
  await expect(groupeOuvert(onglet)).toContainText('Dahira Nouroul Houda');
  // The second tab has just acted for the dahira account, yet the stored session must still be the
  // tontine one chosen in the first tab. Only the reload makes this tab follow.
  expect(await sessionRangee(onglet)).toBe(DEMO.membreTontine);
  await onglet.reload();
  await expect(groupeOuvert(onglet)).toContainText('Tontine Jappo');
});

test('les autres groupes n’emportent aucun lien sous le doigt en arrivant', async ({
  page,
  serveur,
}) => {
  // The promise's function runs at once, so `repondre` is already the real release when the route
  // is set. Until it is called, requests for the groups hang and the loading text stays on screen.
  let repondre = () => undefined as void;
  const attente = new Promise<void>((fini) => (repondre = fini));
  await page.route('**/.netlify/functions/espace', async (route) => {
    await attente;
    await route.continue();
  });
  await serveur.connecter(page, 'membre', '/m/menu');
  await expect(page.getByText('Chargement de vos autres groupes…')).toBeVisible();
  const creer = page.getByRole('link', { name: 'Créer ou lier un groupe' });
  // A link shown before the groups arrive would be pushed down by them, under a finger about to
  // touch it.
  await expect(creer).toBeHidden();
  repondre();
  await expect(page.getByRole('button', { name: /Tontine Jappo/ })).toBeVisible();
  await expect(creer).toBeVisible();
});

test('un groupe qui ne s’ouvre pas le dit, et laisse où l’on était', async ({ page, serveur }) => {
  await serveur.connecter(page, 'membre', '/m/menu');
  const tontine = page.getByRole('button', { name: /Tontine Jappo/ });
  await expect(tontine).toBeVisible();
  // Set after the tontine is visible, because the list comes from the same address and an earlier
  // refusal would strike that request instead of the opening.
  serveur.essais.refuser('/.netlify/functions/espace', 'internal', 500, 'Le groupe ne répond pas');
  await tontine.click();
  await expect(page.getByRole('alert')).toHaveText('Le groupe ne répond pas');
  await expect(tontine).toBeEnabled();
  expect(await sessionRangee(page)).toBe(DEMO.membre);
});

/** Ousmane a aussi une fiche dans la tontine, où il n'est jamais entré. */
function ouvrirEnTontine(serveur: ServeurEssai): string {
  // The phone number is copied from the existing record, so both records answer to the same number
  // under two different ids.
  const { prenom, nom, tel } = serveur.magasin.champs('members', DEMO.superviseur) ?? {};
  const groupeId = GROUPES.tontine.id;
  serveur.ecrire('members', AUTRE, { groupeId, prenom, nom, tel, indicatif: '221' });
  // Il n'a encore reçu de code nulle part.
  serveur.ecrire('contactsProuves', DEMO.superviseur, { contacts: [] });
  return String(tel);
}

/**
 * Stops once the code has been requested and its field has focus. The caller must be on a screen
 * that shows the linking form, and types the code itself.
 */
async function chercher(page: Page, numero: string): Promise<void> {
  await page.getByLabel('Matricule du groupe').fill('ton4m8r');
  await page.getByLabel('Votre numéro de téléphone').fill(numero);
  await page.getByRole('button', { name: 'Continuer' }).click();
  await expect(page.getByText('Ce numéro est bien dans « Tontine Jappo ».')).toBeVisible();
  await page.getByRole('button', { name: 'Recevoir le code' }).click();
  await expect(page.getByLabel('Code reçu')).toBeFocused();
}

test('lier le compte d’un autre groupe : il faut le code que seul son titulaire reçoit', async ({
  page,
  serveur,
}) => {
  const numero = ouvrirEnTontine(serveur);
  // She gets a page of her own, so her session does not mix with that of the number's owner, who
  // signs in below on `page`.
  const curieuse = await serveur.nouvellePage('tresoriere', '/m/groupe?onglet=rejoindre');
  await chercher(curieuse, numero);
  await curieuse.getByLabel('Code reçu').fill('000000');
  await curieuse.keyboard.press('Enter');
  await expect(curieuse.getByRole('alert')).toContainText('Code incorrect');

  // Son menu demande ses groupes à la même adresse.
  const menu = page.waitForResponse((r) => !!r.request().postData()?.includes('"lister"'));
  // The wait above is registered before this sign-in, since the list could otherwise be answered
  // before anyone listens. It must be over before `perdre` acts on the same address further down.
  await serveur.connecter(page, 'superviseur', '/m/groupe?onglet=rejoindre');
  await menu;
  await chercher(page, numero);
  // The code is taken from the last message sent, so this has to come after `chercher`. With no
  // message the field stays empty and the next heading never appears.
  await page.getByLabel('Code reçu').fill(serveur.boite.dernier()?.code ?? '');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('heading', { name: 'Est-ce bien vous ?' })).toBeFocused();
  await page.getByLabel('Votre mot de passe actuel').fill('autre chose 1');
  await page.keyboard.press('Enter');
  // Un mot de passe refusé ne ferme pas la session.
  await expect(page.getByRole('alert')).toHaveText('Mot de passe actuel incorrect');
  await page.getByLabel('Votre mot de passe actuel').fill(MDP_ESSAI);
  // Lié, mais la réponse s'est perdue : la même demande le dit.
  await perdre(page, '/.netlify/functions/espace');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('alert')).toContainText('Le serveur ne répond pas');
  // The password is not typed again: the field must have kept it through the lost answer. The
  // repeated request must lead to the same success instead of failing because the link already
  // exists.
  await page.getByLabel('Votre mot de passe actuel').press('Enter');
  await page.getByRole('button', { name: 'Passer à ce groupe' }).click();
  await expect(groupeOuvert(page)).toContainText('Tontine Jappo');
  expect(await sessionRangee(page)).toBe(AUTRE);
});

// The same journey from the member side and from the management side. The role serves twice, to
// sign in and as a key of `DEMO`.
for (const [qui, chemin] of [
  ['superviseur', '/m/groupe'],
  ['tresoriere', '/g/nouveau-groupe'],
] as const) {
  test(`relié au compte d’un autre, on lie soi-même un groupe : ${chemin}`, async ({
    page,
    serveur,
  }) => {
    const numero = ouvrirEnTontine(serveur);
    // Khady's record names this account among its links. Being linked from someone else's record
    // must not take away the form for linking a group oneself.
    serveur.ecrire('members', DEMO.membre, { lies: [DEMO[qui]] });
    await serveur.connecter(page, qui, chemin);
    await expect(page.getByRole('heading', { name: 'Lier un groupe' })).toBeVisible();
    await chercher(page, numero);
  });
}

test('Entrée envoie ce qui vient d’être tapé, même avant que l’écran ne se redessine', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'membre', '/m/groupe?onglet=rejoindre');
  await page.getByLabel('Matricule du groupe').fill('ton4m8r');
  const numero = page.getByLabel('Votre numéro de téléphone');
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  // Plus rien ne se dessine : le bouton reste comme il était avant la saisie.
  await page.clock.pauseAt(serveur.horloge.maintenant() + 60_000);
  await numero.fill('701234567');
  // The number is complete, but the stopped clock keeps the button as it was. Enter must therefore
  // rely on the field's present value, not on the button's drawn state.
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  // Listening starts before the key press, so that a request sent at once is not missed.
  const envoi = page.waitForRequest(/\/espace$/);
  await numero.press('Enter');
  expect((await envoi).postDataJSON()).toMatchObject({ action: 'rejoindre-situer' });
});
