/*
 * Creates groups from the public form, from a signed-in member's account and from the management
 * space, then enters them with the matricule received. The shared helpers fill in the person in
 * charge, find the groups by name in the server's store, and sign in at the end. Much of the work
 * is in failures: answers are lost or refused after the form is sent, and the retry must keep what
 * was typed without creating a second group. The last test follows texts that change while the
 * form is open.
 */
import type { Page } from '@playwright/test';
import { DEMO, MDP_ESSAI, expect, test, type ServeurEssai } from './base.ts';

const MDP = 'tabaski-2026';
const FONCTION = '/.netlify/functions/inscription';

const creer = (page: Page) => page.getByRole('button', { name: 'Créer mon groupe' });
/**
 * Without `exact`, the search would also find « Confirmez le mot de passe », since labels match on
 * a part and ignore case.
 */
const champMdp = (page: Page) => page.getByLabel('Mot de passe', { exact: true });
/**
 * Returns the full list of groups with that name, so that callers can also notice a duplicate.
 */
const groupesDits = ({ magasin }: ServeurEssai, nom: string) =>
  magasin.chercher({ collection: 'groupes', filtres: [['nom', '==', nom]] });

async function remplirResponsable(page: Page): Promise<void> {
  await page.getByLabel('Prénom').fill('Astou');
  // `exact` is needed here too: « Prénom » contains « nom ».
  await page.getByLabel('Nom', { exact: true }).fill('Kane');
  // Typed with the country code on purpose: the first test later finds 76 123 45 67 in this field.
  await page.getByLabel('Téléphone (WhatsApp)').fill('+221 76 123 45 67');
  await page.getByLabel('E-mail').fill('astou@exemple.sn');
  await champMdp(page).fill(MDP);
  await page.getByLabel('Confirmez le mot de passe').fill(MDP);
}

/** Le matricule montré à la fin, puis la connexion qu'il remplit. */
async function entrerDansLeGroupe(page: Page, mdp: string): Promise<string> {
  // Must be read before the click, which leaves the page showing it. The sign-in form is then
  // expected to hold the same value.
  const matricule = (await page.locator('strong').textContent()) ?? '';
  await page.getByRole('button', { name: 'Se connecter' }).click();
  await expect(page.getByLabel('Matricule du groupe', { exact: true })).toHaveValue(matricule);
  await champMdp(page).fill(mdp);
  await champMdp(page).press('Enter');
  await expect(page).toHaveURL(/\/g\/accueil$/);
  return matricule;
}

test('créer un groupe, partager son matricule, entrer avec', async ({ page, context, serveur }) => {
  await page.goto('/connexion');
  await page.getByRole('link', { name: 'Créer un groupe' }).click();
  const continuer = page.getByRole('button', { name: 'Continuer' });
  // Sent empty to get both errors at once, in the order of the fields, with focus on the first one
  // at fault.
  await continuer.click();
  await expect(page.getByLabel('Nom du dahira')).toBeFocused();
  await expect(page.getByRole('alert')).toHaveText([
    'Nom du dahira : 3 caractères au moins.',
    'Indiquez le nombre de membres.',
  ]);
  await page.getByLabel('Nom du dahira').fill('Dahira Nour');
  const membres = page.getByLabel('Nombre de membres');
  await membres.fill('45');
  // Browsers let a number field take an « e » for exponents, which would make 45 an unfinished
  // number. The key must have no effect.
  await membres.press('e');
  await expect(membres).toHaveValue('45');
  await continuer.click();
  await remplirResponsable(page);
  // Le retour du téléphone rend l'étape d'avant, et garde ce qui est tapé dans les deux.
  await page.evaluate(() => dispatchEvent(new Event('wonsara:retour', { cancelable: true })));
  await expect(membres).toHaveValue('45');
  await continuer.click();
  await expect(page.getByLabel('Téléphone (WhatsApp)')).toHaveValue('76 123 45 67');

  // Chaque mention légale s'ouvre du doigt, sans que l'autre la couvre.
  for (const lien of await page.locator('w-mention-legale a').all())
    await lien.click({ trial: true });

  // Les réponses se perdent ; renvoyer, comme le navigateur le fait aussi de lui-même, ne crée pas
  // d'autre groupe.
  serveur.essais.perdreReponse(FONCTION, Infinity);
  await creer(page).click();
  await expect(page.getByRole('alert')).toHaveText(/Le serveur ne répond pas/);
  await serveur.retablir();
  await creer(page).click();
  await expect(page.getByRole('heading', { name: 'Votre groupe est prêt !' })).toBeFocused();
  // The lost answers hide attempts that may have reached the server. A single group shows that
  // sending again finds the first one.
  expect(groupesDits(serveur, 'Dahira Nour')).toHaveLength(1);

  // Answered here with an empty page, so the test never depends on the outside network.
  await context.route('https://wa.me/**', (route) => route.fulfill({ body: '' }));
  // The wait for the new tab starts along with the click; begun afterwards, it could miss a tab
  // that is already open.
  const [discussion] = await Promise.all([
    context.waitForEvent('page'),
    page.getByRole('button', { name: 'Partager' }).click(),
  ]);
  const matricule = await entrerDansLeGroupe(page, MDP);
  const message = new URL(discussion.url()).searchParams.get('text');
  // The parentheses may not contain a slash, so the site's address is shown there without its
  // scheme or a path.
  expect(message).toMatch(/^Rejoignez notre groupe sur Wonsara \([^/]+\) avec le matricule /);
  expect(message).toContain(`${matricule}.`);
});

test('« Copié » ne se dit qu’une fois le matricule copié', async ({ page, serveur }) => {
  await serveur.connecter(page, 'membre', '/inscription?type=personnel');
  await page.getByLabel('Nom de votre espace').fill('Finances de Khady');
  await expect(page.getByText('créé à votre nom : Khady Diop, avec votre mot')).toBeVisible();
  await creer(page).click();
  const copier = page.getByRole('button', { name: 'Copier' });
  // `configurable` is what allows the second definition below; without it, redefining the property
  // would throw.
  await page.evaluate(() =>
    Object.defineProperty(navigator, 'clipboard', { value: undefined, configurable: true }),
  );
  await copier.click();
  await expect(page.getByText('Copie impossible sur cet appareil')).toBeVisible();
  await expect(copier).toBeVisible();
  await page.evaluate(() => {
    const clipboard = { writeText: () => Promise.resolve() };
    Object.defineProperty(navigator, 'clipboard', { value: clipboard });
  });
  await copier.click();
  await expect(page.getByRole('button', { name: 'Copié' })).toBeVisible();
  // Two seconds on the test's clock are enough for « Copié » to turn back into « Copier ».
  await serveur.avancer(2000);
  await expect(copier).toBeVisible();
  // This group was created from Khady's existing account, so it opens with her usual password and
  // not with `MDP`.
  expect(await entrerDansLeGroupe(page, MDP_ESSAI)).toMatch(/^PER-/);
});

test.describe('sur un grand écran, avec la vérification anti-robot', () => {
  const origine = 'https://challenges.cloudflare.com';
  test.use({
    viewport: { width: 1280, height: 800 },
    reglages: { turnstile: { cle: 'cle-site', origine } },
  });

  test('la saisie survit à un refus, avec un nouveau jeton', async ({ page, serveur }) => {
    // Un jeton d'emblée ; le suivant se fait attendre.
    const widget = `turnstile = {
      render: (_, { callback }) => (setTimeout(() => callback('jeton-1')), (rendre = callback), 'w'),
      reset() {}, remove() {},
    }`;
    await page.route(`${origine}/**`, (route) =>
      route.fulfill({ contentType: 'text/javascript', body: widget }),
    );
    // Set before the page opens, so this refusal falls on the form's first request and brings up «
    // Réessayer ». The later one falls on the sending.
    serveur.essais.refuser(FONCTION, 'internal', 500);
    await page.goto('/inscription?type=tontine');
    await page.getByRole('button', { name: 'Réessayer' }).click();

    await page.getByLabel('Nom de la tontine').fill('Tontine Jokko');
    await page.getByLabel('Nombre de membres').fill('12');
    await remplirResponsable(page);
    serveur.essais.refuser(FONCTION, 'anti-robot', 400);
    await page.getByLabel('Confirmez le mot de passe').press('Enter');
    await expect(page.getByRole('alert')).toHaveText('Refusé pour l’essai');
    await expect(page.getByRole('button', { name: 'Vérification…' })).toBeDisabled();
    await expect(champMdp(page)).toHaveValue(MDP);

    // The method is checked as well as the address, because the page also calls this address when
    // it opens.
    const envoi = page.waitForRequest((r) => r.method() === 'POST' && r.url().endsWith(FONCTION));
    await page.evaluate("rendre('jeton-2')");
    await creer(page).click();
    expect((await envoi).postDataJSON()).toMatchObject({ turnstile: 'jeton-2', site_web: '' });
    expect(await entrerDansLeGroupe(page, MDP)).toMatch(/^TON-/);
  });
});

test('un groupe de plus, depuis l’espace de gestion', async ({ page, serveur }) => {
  await serveur.connecter(page, 'admin', '/g/nouveau-groupe');
  const nom = page.getByLabel('Nom du groupe');
  await page.getByLabel('Type de groupe').selectOption('association');
  // The name of an existing group, without its capitals: the refusal below shows that the
  // comparison ignores case.
  await nom.fill('dahira nouroul houda');
  await nom.press('Enter');
  await expect(page.getByText('le nom du groupe et le prix de la carte')).toBeVisible();
  await page.getByLabel('Prix de la carte').fill('1500');
  // Sent a second time with the price filled in, so the missing price no longer hides the check on
  // the name.
  await nom.press('Enter');
  await expect(page.getByText('Un groupe porte déjà ce nom')).toBeVisible();
  await nom.fill('Association Jappo');
  // Créé, mais sa réponse s'est perdue : le groupe de la liste est le sien, pas celui d'un autre.
  await page.setViewportSize({ width: 1280, height: 800 });
  const geres = page.getByRole('img', { name: /groupes? gérés?$/ });
  // Counted before sending, because the answer is about to be lost: only the list going up by one
  // tells that the group was created.
  const avant = Number(await geres.textContent());
  serveur.essais.perdreReponse('/.netlify/functions/gestion', Infinity);
  await nom.press('Enter');
  await expect(page.getByText(/Le serveur ne répond pas/)).toBeVisible();
  await expect(geres).toHaveText(String(avant + 1));
  await page.setViewportSize({ width: 360, height: 740 });
  serveur.essais.retablir();
  // Le journal n'attend pas que le nouveau groupe arrive par le flux.
  serveur.essais.couperFlux();
  // The same name was refused earlier when it belonged to another group. Here it must be
  // recognised as this person's own request and lead to the matricule.
  await nom.press('Enter');
  // `\s` also accepts the non-breaking spaces that French typography puts inside the quotation
  // marks.
  const cree = page.getByRole('main').getByText(/«\sAssociation Jappo\s» créé — matricule ASS-/);
  await expect(cree).toBeVisible();
  await page.getByRole('button', { name: 'Ouvrir le groupe' }).click();
  await expect(page).toHaveURL(/\/g\/accueil$/);
  await expect(page.getByRole('main').getByText('Association Jappo').first()).toBeVisible();

  const [groupe, double] = groupesDits(serveur, 'Association Jappo');
  // A second result would mean that the retry had created another group.
  expect(double).toBeUndefined();
  expect(groupe?.data).toMatchObject({ prixCarte: 1500, clientUid: DEMO.admin });
  const filtres: [string, '==', unknown][] = [['groupeId', '==', groupe?.id]];
  // Le journal s'écrit après, sans retenir personne.
  const journal = () => serveur.magasin.chercher({ collection: 'journal', filtres });
  // Polled because the entry may come after the group. The exact list also shows that two sendings
  // leave a single « ajout ».
  await expect.poll(() => journal().map(({ data }) => data['type'])).toEqual(['ajout']);
});

test('les textes changés pendant la demande sont là au retour à la connexion', async ({
  page,
  serveur,
}) => {
  await page.goto('/connexion');
  await page.getByRole('link', { name: 'Créer un groupe' }).click();
  const textes = { 'connexion.titre': 'Bon retour' };
  const gardes = () => page.evaluate(() => localStorage.getItem('wonsara_textes_app'));
  // La page ne fait que retenir le premier état du flux : un changement qui s'y mêle ne se relit pas.
  await expect(async () => {
    // Written again at each attempt, since a change that mixes with the stream's first state is
    // not picked up later.
    serveur.essais.ecrireParametre('textesApp', { textes });
    // The short limit ends a missed attempt after two seconds, so that `toPass` can write the text
    // again.
    await expect.poll(gardes, { timeout: 2_000 }).toContain('Bon retour');
  }).toPass();
  await page.getByRole('button', { name: /connexion/i }).click();
  await expect(page.getByRole('heading', { name: 'Bon retour' })).toBeVisible();
});
