/*
 * Exercises the data client exposed as window.w: live documents, writes, sessions and the local
 * copy, with two pages open when one must react to the other. Most scenarios open it through
 * ouvrirClient and call it from the page; the last goes through the application's own screen and
 * watches its subscription requests. A page must call suivre before prenom, which reads the getter
 * left on the window. Polling covers the delay between a server event and its effect in a page.
 */
import type { Page } from '@playwright/test';
import { abonnementsDe } from './abonnements.ts';
import { DEMO, expect, GROUPES, MDP_ESSAI, test } from './base.ts';
import { ouvrirClient } from './client-seul/ouvrir.ts';

const MEMBRE = DEMO.membre;
const dahira = GROUPES.dahira.id;

/** Suit la fiche du membre ; son prénom se lit ensuite avec `prenom`. */
const suivre = (page: Page) =>
  page.evaluate((id) => {
    const { doc } = window.w.ecouterDoc('members', id);
    // A function cannot be returned from evaluate, so the getter stays on the page's window and
    // reads the current value at every call. Following again replaces it.
    Object.assign(window, { prenom: () => doc()?.prenom });
  }, MEMBRE);
const prenom = (page: Page) =>
  page.evaluate(() => (window as unknown as { prenom: () => string | undefined }).prenom());
const renommer = (page: Page, nouveau: string) =>
  page.evaluate(
    ([id, valeur]) =>
      window.w.ecrire([
        { collection: 'members', id: id!, type: 'update', data: { prenom: valeur } },
      ]),
    [MEMBRE, nouveau],
  );
const fin = (page: Page) => page.evaluate(() => window.w.finDeSession());

test('une écriture arrive aussitôt chez les autres, même après une coupure du flux', async ({
  page,
  serveur,
}) => {
  const autre = await serveur.nouvellePage();
  await ouvrirClient(serveur, page, 'tresoriere');
  await ouvrirClient(serveur, autre, 'membre');
  await suivre(autre);
  // The first value must be in before anything is written; otherwise the new name could come with
  // the initial load and prove nothing about live updates.
  await expect.poll(() => prenom(autre)).toBeTruthy();

  await renommer(page, 'Ndeye');
  await expect.poll(() => prenom(autre)).toBe('Ndeye');

  // The write follows the cut at once, so the change must still arrive if it was made while no
  // stream was open.
  serveur.essais.couperFlux(MEMBRE);
  await renommer(page, 'Coumba');
  await expect.poll(() => prenom(autre)).toBe('Coumba');
});

test('serveur éteint, l’application se dit hors ligne et montre sa copie', async ({
  page,
  serveur,
}) => {
  await ouvrirClient(serveur, page, 'membre');
  const lire = () =>
    page.evaluate((id) => window.w.lire('groupes', id).then((d) => d.data['nom']), dahira);
  const horsLigne = () => page.evaluate(() => window.w.horsLigne());
  const nom = await lire();
  // The record is received once while the server is up, so that a local copy exists to compare
  // with after the shutdown.
  await suivre(page);
  await expect.poll(() => prenom(page)).toBeTruthy();
  const connu = await prenom(page);

  await serveur.eteindre();
  expect(await lire()).toBe(nom);
  await expect.poll(horsLigne).toBe(true);
  // A new subscription made with the server down replaces the earlier getter, so the name it gives
  // comes from the copy and not from the first subscription's memory.
  await suivre(page);
  await expect.poll(() => prenom(page)).toBe(connu);
  // The catch turns the refusal into its message. A write that went through would return no such
  // text, and the assertion would fail.
  expect(await renommer(page, 'Perdu').catch((e: Error) => e.message)).toContain(
    'Pas de connexion',
  );

  await serveur.rallumer();
  // Une sonde partie juste avant échoue encore : la suivante vient vingt secondes après.
  await expect
    .poll(
      async () => {
        // Each attempt moves time forward by twenty seconds, enough for another probe, instead of
        // waiting that long for real.
        await serveur.avancer(20_000);
        return horsLigne();
      },
      { intervals: [200, 3_000] },
    )
    .toBe(false);
});

test('un mot de passe changé ferme les autres appareils, et dit pourquoi', async ({
  page,
  serveur,
}) => {
  const autre = await serveur.nouvellePage();
  await ouvrirClient(serveur, autre, 'membre');
  await expect.poll(() => autre.evaluate(() => window.w.session()?.sid)).toBeTruthy();
  // C'est par son flux qu'il apprend pourquoi.
  await suivre(autre);
  await expect.poll(() => prenom(autre)).toBeTruthy();
  await ouvrirClient(serveur, page, 'membre');

  const changer = (actuel: string) =>
    page.evaluate((mdp) => window.w.changerMonMdp(mdp, 'Nouveau-mdp-77'), actuel);
  // A wrong current password must be refused before the right one is tried. After the change, the
  // other device is signed out while this one stays connected.
  await expect(changer('pas le bon')).rejects.toThrow();
  await changer(MDP_ESSAI);
  await expect
    .poll(() => fin(autre))
    .toBe('Votre mot de passe a changé : reconnectez-vous avec le nouveau');
  expect(await page.evaluate(() => window.w.connecte())).toBe(true);
});

test('un appareil déconnecté à distance quitte le compte', async ({ page, serveur }) => {
  const autre = await serveur.nouvellePage();
  await ouvrirClient(serveur, autre, 'membre');
  await ouvrirClient(serveur, page, 'membre');
  const sid = () => autre.evaluate(() => window.w.session()?.sid);
  await expect.poll(sid).toBeTruthy();
  await page.evaluate((id) => window.w.revoquerSession(id!), await sid());
  await expect.poll(() => fin(autre)).toBe('Cet appareil a été déconnecté de votre compte');
});

test('deux onglets : un changement de groupe dans l’un ne mêle pas les comptes', async ({
  page,
  context,
  serveur,
}) => {
  await ouvrirClient(serveur, page, 'membre');
  // A page from the same context shares localStorage with the first, which is what makes the two
  // tabs compete for one stored session.
  const onglet = await context.newPage();
  await ouvrirClient(serveur, onglet);
  const uid = (p: Page) => p.evaluate(() => window.w.session()?.uid);
  const range = () =>
    page.evaluate(
      () => (JSON.parse(localStorage.getItem('wonsara_session')!) as { uid: string }).uid,
    );

  const { code, identifiant } = serveur.acces.membreTontine;
  await onglet.evaluate(
    ([c, i, m]) => window.w.connexion(c!, i!, m!),
    [code, identifiant, MDP_ESSAI],
  );
  // The stored session now belongs to the other account. Renewing must neither switch this tab to
  // it nor overwrite it: the first tab keeps MEMBRE, while the second tab and the storage keep
  // membreTontine.
  await page.evaluate(() => window.w.renouveler());
  expect([await uid(page), await uid(onglet), await range()]).toEqual([
    MEMBRE,
    DEMO.membreTontine,
    DEMO.membreTontine,
  ]);
});

test.describe('une grande liste', () => {
  // Elle seule est longue.
  test.use({ semence: { taille: 4, mois: 1 } });

  test('arrive par parts sur une ligne lente, et reprend où la coupure l’a laissée', async ({
    page,
    serveur,
  }) => {
    const depense = { groupeId: dahira, montant: 500, date: '2026-03-01', categorie: 'Divers' };
    // With 300 filler letters in each of 800 labels, the list exceeds 240,000 characters, long
    // enough to be interrupted midway on the slowed stream.
    serveur.magasin.ecrire(
      Array.from({ length: 800 }, (_, n) => ({
        collection: 'depenses',
        id: `achat${n}`,
        type: 'set',
        data: { ...depense, libelle: `Achat ${n} ${'a'.repeat(300)}` },
      })),
    );
    // Collects the resume point of each subscription to the expenses. The listener is attached
    // before signing in so that the very first request is counted.
    const demandes: unknown[] = [];
    page.on('request', (demande) => {
      if (!demande.url().endsWith('/api/flux/abonner')) return;
      for (const { collection, apres } of abonnementsDe(demande)) {
        if (collection === 'depenses') demandes.push(apres);
      }
    });

    serveur.essais.ralentirFlux(30_000);
    await serveur.connecter(page, 'tresoriere');
    const arrivee = page.getByRole('status').getByText(/\d\s%/);
    // Text such as "38 %" parses to 38. Passing 20 shows that part of the list has arrived before
    // the server is cut.
    await expect
      .poll(async () => Number.parseInt((await arrivee.textContent())!))
      .toBeGreaterThan(20);
    await serveur.eteindre();
    // Full speed is restored while the server is down, so the slowdown applies only to the first
    // part.
    serveur.essais.retablir();
    await serveur.rallumer();

    await expect(page.locator('w-carte-caisse')).toBeVisible();
    // Exactly two subscriptions are allowed: one from the beginning, with no resume point, then
    // one starting after an expense already received.
    expect(demandes).toEqual([undefined, expect.stringMatching(/^achat/)]);
  });
});
