/*
 * Plays role changes from both sides: a responsible person edits a member's sheet on one page, and
 * the person concerned signs in, reads the news or is sent to another space on a second one. The
 * helpers chain in a fixed order, because they rely on the screen the step before left open: add,
 * close the panel, edit the sheet, answer the question, then read the link out of the WhatsApp
 * message. What the screens cannot give, such as a starting password or the last code sent, is
 * read from the test server.
 */
import type { Locator, Page } from '@playwright/test';
import {
  bouton,
  DEMO,
  expect,
  GROUPES,
  ouvrirMenu,
  seConnecter,
  test,
  type ServeurEssai,
} from './base.ts';

// À 360 px, avec des personnes ajoutées par les écrans : elles n'ont que ce qu'on leur a donné.
const { dahira, tontine } = GROUPES;
/**
 * Written with spaces, as the screens show it after `+221`. The same number without spaces and
 * with 221 in front is what the mailbox records.
 */
const NUMERO = '77 123 98 76';
const MDP = 'tabaski-2026';
/**
 * The key ends with the demo member's id, so setting it says nothing about the other people of
 * these tests.
 */
const CODE_PLUS_TARD = `wonsara_code_plus_tard_${DEMO.membre}`;

/** Ajoute quelqu'un depuis la liste des membres, et rend le panneau qui le dit ajouté. */
async function ajouter(page: Page, champs: Record<string, string>): Promise<Locator> {
  // Sans la liste, son matricule ne se choisit pas encore.
  const liste = page.getByRole('list', { name: 'Membres' });
  await expect(liste.getByRole('listitem').first()).toBeVisible();
  await page.getByRole('button', { name: 'Ajouter un membre', exact: true }).click();
  const fiche = page.getByRole('dialog', { name: 'Nouveau membre' });
  // Keys are the ids of the inputs: `fi-tel` fills `#fi-tel`. A field that is left out stays as
  // the form opened it.
  for (const [id, valeur] of Object.entries(champs)) await fiche.locator(`#${id}`).fill(valeur);
  await bouton(fiche, 'Créer le membre').click();
  // `fi-prenom` has to be among the fields, or this would wait for a text containing "undefined".
  // Seeing the message also proves the creation has been answered before the caller reads the
  // store.
  await expect(fiche.getByText(`Membre ${champs['fi-prenom']} ajouté`)).toBeVisible();
  return fiche;
}

/** Sa fiche, en train de se remplir. */
async function modifier(page: Page, nom: string): Promise<Locator> {
  // The name must be the whole label of the button, and the panel left by `ajouter` must be closed
  // with "Terminé" first.
  await page.getByRole('button', { name: nom, exact: true }).click();
  const fiche = page.getByRole('dialog', { name: `Fiche de ${nom}` });
  await bouton(fiche, 'Modifier la fiche').click();
  // The profile list shows once the sheet is in edit mode. Callers choose in it straight away, so
  // the switch is awaited here.
  await expect(fiche.getByLabel('Profil')).toBeVisible();
  return fiche;
}

/** Répond à la question par ce bouton. */
async function repondre(page: Page, nom: string): Promise<void> {
  const question = page.getByRole('alertdialog');
  await expect(question).toBeVisible();
  await bouton(question, nom).click();
  // Waiting for the question to go keeps the next step from acting underneath it, and lets the
  // next call find a single `alertdialog`.
  await expect(question).toBeHidden();
}

/** Le message que prépare dans WhatsApp ce que propose l'avis de la nomination. */
async function messageDe(page: Page, nom: string): Promise<string> {
  // Set on the context because a route set on the page would not catch the first request of a
  // popup. It has to be there before the click, so that the test never depends on the real site.
  await page.context().route('https://wa.me/**', (route) => route.fulfill({ body: 'WhatsApp' }));
  // Listening starts before the click and is awaited after it; otherwise a popup that opens
  // quickly would be missed.
  const ouverte = page.waitForEvent('popup');
  await bouton(page.locator('w-bandeau-plateforme'), nom).click();
  const whatsapp = await ouverte;
  // A popup can be announced while it is still blank, and its address would then carry no message.
  await whatsapp.waitForURL(/wa\.me/);
  // `searchParams` decodes the text, so callers compare plain words. A missing parameter gives an
  // empty string, on which `adresseDans` would throw.
  return new URL(whatsapp.url()).searchParams.get('text') ?? '';
}

/**
 * Takes the first run of characters without a space that starts with "http". The message must hold
 * a link: without one the match is null and reading `[0]` throws.
 */
const adresseDans = (message: string) => new URL(/http\S+/.exec(message)![0]);

/**
 * Fills both fields with the same value and submits with Enter. It serves the page opened by a
 * link as well as the one reached with a code, since both use these ids.
 */
async function choisirMdp(page: Page, mdp: string): Promise<void> {
  await page.locator('#nmNouv').fill(mdp);
  await page.locator('#nmConf').fill(mdp);
  await page.locator('#nmConf').press('Enter');
}

/** De la page de connexion à son espace, par un code. */
async function retrouverMdp(page: Page, serveur: ServeurEssai, mdp: string): Promise<void> {
  // The sign-in page must already know the group and the identifier, because nothing here fills
  // them in. Callers type the identifier or open an address that carries what is needed.
  await page.getByRole('link', { name: 'Mot de passe oublié ?' }).click();
  await bouton(page, 'Recevoir le code').click();
  // The code is read from the mailbox after this heading appears. Read sooner, `dernier()` could
  // still return an earlier message, or nothing.
  await expect(page.getByRole('heading', { name: 'Saisissez le code' })).toBeVisible();
  await page.getByLabel('Code à 6 chiffres').fill(serveur.boite.dernier()?.code ?? '');
  await choisirMdp(page, mdp);
}

test('un membre d’une tontine entre avec le mot de passe de départ', async ({ page, serveur }) => {
  // An init script runs before the page's own scripts, so the stored group is in place when the
  // application starts. It must be registered before `connecter` navigates.
  await page.addInitScript((id) => localStorage.setItem('wonsara_groupe', id), tontine.id);
  await serveur.connecter(page, 'admin', '/g/membres');
  const fiche = await ajouter(page, {
    'fi-prenom': 'Binta Sow',
    'fi-email': 'binta@exemple.sn',
  });
  // The starting password is kept under the group's id, not the member's. If the record were
  // missing, `String(mdp)` would be "undefined" and the check on the panel would fail.
  const { mdp } = serveur.magasin.champs('motsDePasse', `groupe_${tontine.id}`) ?? {};
  await expect(fiche.getByText(String(mdp))).toBeVisible();

  const binta = await serveur.nouvellePage();
  await binta.goto(`/connexion?code=${tontine.code}`);
  // The group code is already in the address, so the identifier is enough here.
  await seConnecter(binta, { identifiant: 'binta@exemple.sn' }, String(mdp));
  // The starting password leads to this screen, not to the group's space: a personal one has to be
  // chosen first.
  await expect(binta.getByRole('heading')).toContainText('Choisissez votre mot de passe');
  await binta.getByLabel('Nouveau mot de passe').fill(MDP);
  await binta.getByLabel('Confirmer le nouveau').fill(MDP);
  await binta.getByLabel('Confirmer le nouveau').press('Enter');
  await expect(binta).toHaveURL(/\/g\/accueil$/);
});

test('un membre devient trésorier, puis administrateur, et entre chaque fois', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'admin', '/g/membres');
  const ajoute = await ajouter(page, {
    'fi-prenom': 'Modou Sarr',
    'fi-tel': NUMERO,
    'fi-email': 'modou@exemple.sn',
    'fi-montant': '2000',
  });
  await bouton(ajoute, 'Terminé').click();
  const fiche = await modifier(page, 'Modou Sarr');
  const profil = fiche.getByLabel('Profil');

  await profil.selectOption('tresorier');
  // The question shows the number the access will go to, which is the last chance to notice a
  // wrong one before the appointment.
  await expect(page.getByRole('alertdialog')).toContainText(`+221 ${NUMERO}`);
  await repondre(page, 'Nommer trésorier(e)');
  await expect(page.getByText('Modou Sarr est maintenant trésorier(e)')).toBeVisible();
  const message = await messageDe(page, 'Envoyer le lien');
  // Il n'a rien demandé : un lien à ignorer « si vous n'avez rien demandé » le laisserait dehors.
  expect(message).toContain('Voici votre accès');
  expect(message).toContain('du groupe « Dahira Nouroul Houda »');
  expect(message).toContain('valable 72 heures');
  expect(message).not.toContain('ignorez');
  const sienne = await serveur.nouvellePage();
  // Keeping the path alone drops the host written in the message, so the page opens on the test
  // server.
  await sienne.goto(adresseDans(message).pathname);
  await choisirMdp(sienne, MDP);
  await expect(sienne).toHaveURL(/\/g\/accueil$/);
  await bouton(sienne, 'Définir plus tard').click();

  // L'adresse que sa nomination a écartée est la sienne : il le dit sur sa fiche.
  await bouton(sienne, 'Mon profil').click();
  await expect(sienne.getByText('Ne sert pas à retrouver votre mot de passe')).toBeVisible();
  await bouton(sienne, "C'est bien le mien").click();
  await expect(sienne.getByText('Ne sert pas à retrouver votre mot de passe')).toBeHidden();
  // Son application est fermée quand il monte encore : elle le lui dit en s'ouvrant.
  await sienne.goto('about:blank');
  // The sheet was left open on the admin's side, and the locator is looked up again each time.
  // This makes sure the second promotion starts from treasurer.
  await expect(profil).toHaveValue('tresorier');
  await profil.selectOption('admin');
  await repondre(page, 'Nommer administrateur');
  await expect(page.getByText('est maintenant administrateur')).toBeVisible();
  await sienne.goto('/');
  await expect(sienne.getByText('Vous êtes maintenant administrateur du groupe')).toBeVisible();
  const acces = await messageDe(page, 'Envoyer sa fiche');
  expect(acces).toContain('« Mot de passe oublié »');
  const connexion = adresseDans(acces);
  // Unlike the first link, this address needs its query too: it leads to the sign-in page, and
  // `retrouverMdp` fills in neither group nor identifier.
  await sienne.goto(connexion.pathname + connexion.search);
  await retrouverMdp(sienne, serveur, 'korité-2027');
  // The code went to the phone and not to the email address: "77 123 98 76" loses its spaces and
  // becomes 221771239876.
  expect(serveur.boite.dernier()?.a).toBe(`221${NUMERO.replaceAll(' ', '')}`);
  await expect(sienne).toHaveURL(/\/g\/accueil$/);
  await expect(profil).toHaveValue('admin');
});

test('nommé pendant qu’il choisit son premier mot de passe, il entre sans en choisir deux', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'admin', '/g/membres');
  const champs = { 'fi-prenom': 'Modou Sarr', 'fi-tel': NUMERO, 'fi-montant': '2000' };
  await bouton(await ajouter(page, champs), 'Terminé').click();
  const { mdp } = serveur.magasin.champs('motsDePasse', `groupe_${dahira.id}`) ?? {};
  const sienne = await serveur.nouvellePage();
  await sienne.goto('/connexion');
  // He stops on the screen for his first password, and the appointment below happens while that
  // screen is open.
  await seConnecter(sienne, { code: dahira.code, identifiant: NUMERO }, String(mdp));
  await expect(sienne.getByRole('heading')).toContainText('Choisissez votre mot de passe');

  const fiche = await modifier(page, 'Modou Sarr');
  await fiche.getByLabel('Profil').selectOption('tresorier');
  await repondre(page, 'Nommer trésorier(e)');
  // His page learns of the appointment without being reloaded, and the password he was about to
  // choose is no longer asked for.
  await expect(sienne.getByText('Vous êtes maintenant trésorier(e) du groupe')).toBeVisible();
  // The identifier is typed again before the code is requested, since `retrouverMdp` starts from a
  // filled form.
  await sienne.locator('#identifiant').fill(NUMERO);
  await retrouverMdp(sienne, serveur, MDP);
  await expect(sienne).toHaveURL(/\/g\/accueil$/);
});

test('nommée pendant que son téléphone montre son autre groupe, elle lit pourquoi, et les relie', async ({
  page,
  serveur,
}) => {
  const { code, identifiant } = serveur.acces.membreTontine;
  const sienne = await serveur.nouvellePage();
  await sienne.goto('/connexion');
  await seConnecter(sienne, { code, identifiant });
  // The order matters: the dahira is opened first and the tontine last, so the phone knows both
  // groups but shows the other one when the dahira appoints her. Checking the header makes sure
  // one switch is over before the next begins.
  for (const nom of ['Dahira Nouroul Houda', 'Tontine Jappo']) {
    await ouvrirMenu(sienne);
    await bouton(sienne, new RegExp(nom)).click();
    await expect(sienne.locator('.w-entete-barre > .nom')).toContainText(nom);
  }
  // Un autre téléphone, entré dans la tontine par son mot de passe : il ne se ferme pas.
  const autre = await serveur.nouvellePage('membreTontine', '/m/accueil');

  await serveur.connecter(page, 'admin', '/g/membres');
  // The button is found by its exact label, so the full name is built from the stored record.
  const { prenom, nom } = serveur.magasin.champs('members', DEMO.membre) ?? {};
  const fiche = await modifier(page, `${String(prenom)} ${String(nom)}`);
  await fiche.getByLabel('Profil').selectOption('tresorier');
  await repondre(page, 'Nommer trésorier(e)');
  const raison = sienne.getByRole('alert');
  const phrase = 'Vous êtes maintenant trésorier(e) du groupe « Dahira Nouroul Houda »';
  await expect(raison).toContainText(phrase);
  // Lire son code dans WhatsApp a fermé l'application.
  await sienne.reload();
  await expect(raison).toContainText(phrase);
  // Elle était entrée par la tontine : « Mot de passe oublié » vise pourtant le groupe qui l'a nommée.
  await expect(sienne.locator('#matricule')).toHaveValue(dahira.code);
  // Un lien ouvre la page pour un autre groupe : elle y changerait le mot de passe qui l'ouvre encore.
  await sienne.goto(`/connexion?code=${code}`);
  await expect(sienne.locator('#matricule')).toHaveValue(code);
  await expect(raison).toBeHidden();
  await sienne.goto('/connexion');
  await expect(raison).toContainText(phrase);
  // Le choix de son code couvrirait ce qu'elle doit lire en entrant, et le ferait attendre.
  await sienne.evaluate((cle) => sessionStorage.setItem(cle, '1'), CODE_PLUS_TARD);
  // This is her identifier in the dahira, the group that appointed her. She had signed in with the
  // one from the tontine.
  await sienne.locator('#identifiant').fill(serveur.acces.membre.identifiant);
  await retrouverMdp(sienne, serveur, MDP);
  await expect(sienne).toHaveURL(/\/g\/accueil$/);
  await expect(sienne.getByText('Vos autres groupes ne sont plus reliés à celui-ci')).toBeVisible();

  // The other phone was not signed out; its notice is looked for after the menu is opened.
  await ouvrirMenu(autre);
  await expect(autre.getByText("Un de vos groupes n'est plus relié à celui-ci")).toBeVisible();
});

test('un numéro confirmé par erreur se corrige, une fois le rôle repris', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'admin', '/g/membres');
  const champs = { 'fi-prenom': 'Modou Sarr', 'fi-tel': '77 000 11 22', 'fi-montant': '2000' };
  await bouton(await ajouter(page, champs), 'Terminé').click();
  const fiche = await modifier(page, 'Modou Sarr');
  const profil = fiche.getByLabel('Profil');
  await profil.selectOption('admin');
  await repondre(page, 'Nommer administrateur');
  await expect(profil).toHaveValue('admin');
  const tel = fiche.locator('#fi-tel');
  // While he holds a role, the number cannot be edited on the sheet. The test therefore takes the
  // role back first, corrects the number, then appoints him again.
  await expect(tel).toBeDisabled();
  await expect(fiche.getByText("retirez-lui d'abord son rôle")).toBeVisible();

  await profil.selectOption('membre');
  await expect(page.getByRole('alertdialog')).toContainText('envoyez-lui le lien');
  await repondre(page, 'Retirer le rôle');
  await expect(tel).toBeEnabled();
  await tel.fill(NUMERO);
  // Leaving the field is what saves it; there is no button to press, and the status confirms the
  // write.
  await tel.blur();
  await expect(fiche.getByRole('status', { name: 'Enregistré' })).toBeVisible();
  // La question montre le numéro que tient la liste : la carte dit quand c'est le nouveau.
  await bouton(fiche, 'Voir la carte du membre').click();
  await expect(fiche.getByText(`+221 ${NUMERO}`)).toBeVisible();
  // Viewing the card left edit mode, so the profile list has to be brought back before choosing in
  // it.
  await bouton(fiche, 'Modifier la fiche').click();
  await profil.selectOption('tresorier');
  await expect(page.getByRole('alertdialog')).toContainText(`+221 ${NUMERO}`);
  await repondre(page, 'Nommer trésorier(e)');
  const message = await messageDe(page, 'Envoyer le lien');
  const sienne = await serveur.nouvellePage();
  await sienne.goto(adresseDans(message).pathname);
  await choisirMdp(sienne, MDP);
  await expect(sienne).toHaveURL(/\/g\/accueil$/);
});

test('le compte d’un trésorier est rendu par son vrai numéro, et celui qui y était entré reste dehors', async ({
  page,
  serveur,
}) => {
  // Despite its name, `SIENNE` is the address of the person who wrongly holds the account; the
  // page `sienne` below belongs to the real member.
  const [FAUX, SIENNE] = ['77 000 11 22', 'autre@exemple.sn'];
  await serveur.connecter(page, 'admin', '/g/membres');
  const champs = { 'fi-prenom': 'Modou Sarr', 'fi-tel': FAUX, 'fi-montant': '2000' };
  await bouton(await ajouter(page, champs), 'Terminé').click();
  const fiche = await modifier(page, 'Modou Sarr');
  await fiche.getByLabel('Profil').selectOption('tresorier');
  await repondre(page, 'Nommer trésorier(e)');

  // Un autre tient ce numéro : il entre, et ajoute son adresse.
  const autre = await serveur.nouvellePage();
  // The path is kept in a variable because the same link is opened again at the end, once the
  // account has been given back.
  const lien = adresseDans(await messageDe(page, 'Envoyer le lien')).pathname;
  await autre.goto(lien);
  await choisirMdp(autre, MDP);
  await bouton(autre, 'Définir plus tard').click();
  await bouton(autre, 'Mon profil').click();
  await bouton(autre, 'Modifier la fiche').click();
  await autre.locator('#fi-email').fill(SIENNE);
  await autre.locator('#fi-email').blur();
  await expect(autre.getByRole('status', { name: 'Enregistré' })).toBeVisible();

  // Le numéro corrigé lui demande son accord : il le refuse, et la fiche propose encore de s'en passer.
  const tel = fiche.locator('#fi-tel');
  await tel.fill(NUMERO);
  await tel.blur();
  await expect(fiche.getByText('En attente')).toBeVisible();
  // The refusal comes from the person who holds the old number. It ends the wait but does not
  // block the admin, who can still give the account back without that agreement.
  await bouton(autre, 'Non, ne rien changer').click();
  await expect(fiche.getByText('En attente')).toBeHidden();
  await bouton(fiche, "L'ancien numéro n'est pas à lui").click();
  await expect(page.getByRole('alertdialog')).toContainText(`+221 ${NUMERO}`);
  await repondre(page, 'Rendre son compte');
  const message = await messageDe(page, 'Envoyer le lien');
  await expect(tel).toHaveValue(NUMERO);
  await expect(bouton(fiche, "L'ancien numéro n'est pas à lui")).toBeHidden();

  // The page that was signed in is sent back to the sign-in screen by itself, before any attempt
  // to use it.
  await expect(autre).toHaveURL(/\/connexion/);
  // The password he chose is tried with the old number, the address he added and the corrected
  // number. All three must be refused, or he would keep a way into the account.
  for (const identifiant of [FAUX, SIENNE, NUMERO]) {
    // The wait is set up before signing in, so the response cannot slip by; the status is then
    // checked for this very attempt.
    const reponse = autre.waitForResponse(/v2\/connexion/);
    await seConnecter(autre, { code: dahira.code, identifiant }, MDP);
    expect((await reponse).status()).toBe(403);
  }
  await autre.goto(lien);
  await expect(autre.getByRole('heading', { name: 'Lien expiré' })).toBeVisible();

  const sienne = await serveur.nouvellePage();
  await sienne.goto(adresseDans(message).pathname);
  await choisirMdp(sienne, 'korité-2027');
  await expect(sienne).toHaveURL(/\/g\/accueil$/);
  // Losing the role moves the open page from the group's space to the member's, with no reload.
  await fiche.getByLabel('Profil').selectOption('membre');
  await expect(sienne).toHaveURL(/\/m\/accueil$/);
});

test('un rôle changé pendant que l’application était fermée ouvre le bon espace', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'tresoriere', '/g/accueil');
  await expect(page.getByText('Caisse actuelle')).toBeVisible();
  // The two passes follow on from each other: the treasurer first becomes a plain member and lands
  // in `/m`, then a supervisor and returns to `/g`. The second pass starts with the member's space
  // as the last one opened.
  for (const [profil, espace, texte] of [
    ['membre', /\/m\/accueil$/, 'Bonjour Awa'],
    ['superviseur', /\/g\/accueil$/, 'Caisse actuelle'],
  ] as const) {
    // The application is left before the write, so it cannot follow the change live and has to
    // find it out when it opens.
    await page.goto('about:blank');
    serveur.ecrire('members', DEMO.tresoriere, { profil, groupeId: dahira.id });
    await page.goto('/');
    await expect(page).toHaveURL(espace);
    // The text may be present in several places, some of them hidden, so the first visible one is
    // taken.
    await expect(page.getByText(texte).locator('visible=true').first()).toBeVisible();
    await expect(page.getByText('Chargement impossible')).toHaveCount(0);
  }
});
