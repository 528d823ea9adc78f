/*
 * Checks that a contribution enters the cash once, with a receipt that matches it, whatever
 * happens to the network, the server, the page or a second collector. A test usually counts the
 * payments in the store, provokes a fault, presses the send button, waits for a receipt or a
 * message, then counts again and calls verifierRecus. Faults are set up after the page is ready,
 * otherwise its loading could use them up. The clock is moved forward to get through the waits
 * between attempts.
 */
import type { Locator, Page } from '@playwright/test';
import type { Recu } from '../commun/regles/argent/recus.ts';
import type { Cotisation, LigneJournal } from '../commun/regles/enregistrements.ts';
import { bouton, DEMO, expect, test, type ServeurEssai } from './base.ts';

/** Aïssatou ne s'est jamais connectée : son reçu n'attend personne à l'écran. */
const CHEMIN = `/g/cotisations?membre=${DEMO.jamaisVenu}`;
const ECRIRE = '/api/bd/ecrire';
/**
 * Requires an amount in the label, as in Cotiser 10 000 FCFA, so the plain Cotiser button of a
 * member's record does not match. The class with \s also accepts the non-breaking spaces used
 * between thousands.
 */
const envoyer = (page: Page) => bouton(page, /^Cotiser [\d\s]+FCFA/);
const recuMontre = (page: Page) => page.getByText(/^Reçu n° \d+ · /);

/**
 * Reads the store afresh at each call, so a count taken before the action can be compared with one
 * taken after.
 */
const cotisations = (serveur: ServeurEssai, membreId: string = DEMO.jamaisVenu) =>
  serveur.lire<Cotisation>('cotisations').filter((c) => c.membreId === membreId);

/** Chaque reçu qui compte dit, au franc près, les versements qui le portent. */
function verifierRecus(serveur: ServeurEssai): void {
  const toutes = serveur.lire<Cotisation>('cotisations');
  // Cancelled receipts are left out: cancelling takes their payments away, so their total would no
  // longer match anything.
  for (const recu of serveur.lire<Recu>('recus').filter(({ statut }) => statut !== 'annule')) {
    const siennes = toutes.filter(({ recuId }) => recuId === recu.id);
    // A payment without an amount counts as zero. Three months at 10 000 on one receipt must give
    // a total of 30 000.
    expect(siennes.reduce((total, c) => total + (c.montant ?? 0), 0)).toBe(recu.total);
    // Both lists are sorted because only their content matters. A payment missing from the
    // receipt, or a line without its payment, makes them differ.
    expect(recu.lignes?.map((l) => l.cotisationId).sort()).toEqual(siennes.map((c) => c.id).sort());
  }
}

/** Chaque mois payé depuis `avant` est sur un reçu, et se lit une seule fois au journal. */
async function verifierSuites(serveur: ServeurEssai, avant: Cotisation[]): Promise<void> {
  // A function and not a list, so that payments arriving during the wait below are included.
  const nouvelles = () => cotisations(serveur).filter(({ id }) => !avant.some((c) => c.id === id));
  // Turns the journal back into payments: each line about this member that cites a receipt yields
  // the new payments whose month it mentions. Two months on one line give two identifiers; a month
  // noted on two lines gives its identifier twice, and the comparison then fails.
  const notes = () =>
    serveur
      .lire<LigneJournal>('journal')
      .filter(({ cible, texte }) => cible?.id === DEMO.jamaisVenu && /reçu n°/.test(texte ?? ''))
      .flatMap(({ texte }) => nouvelles().filter(({ mois }) => texte?.includes(mois ?? '')));
  // Repeated until it holds, since the journal line may be written after the receipt appears on
  // screen.
  await expect
    .poll(() =>
      notes()
        .map(({ id }) => id)
        .sort(),
    )
    .toEqual(
      nouvelles()
        .map(({ id }) => id)
        .sort(),
    );
  // Looked at after the wait, when the follow-up is done: by then no new payment may be left
  // without a receipt.
  expect(nouvelles().filter(({ recuId }) => !recuId)).toEqual([]);
  verifierRecus(serveur);
}

test('d’un nom à un versement enregistré : une touche, et son reçu est prêt à partir @strict', async ({
  page,
  serveur,
}) => {
  const avant = cotisations(serveur).length;
  await serveur.connecter(page, 'tresoriere', '/g/cotisations');
  await bouton(page, 'Aïssatou Gueye').first().click();
  await bouton(page.getByRole('dialog'), 'Cotiser').click();
  await envoyer(page).click();
  await expect(recuMontre(page)).toBeVisible();
  // This member has never signed in, so nobody can confirm and the receipt has to stay pending.
  await expect(page.getByText('En attente du membre')).toBeVisible();
  const lien = page.getByRole('link', { name: 'Envoyer le reçu' });
  // The link is read but not followed: a wa.me address with digits only, and a message that starts
  // with the greeting.
  await expect(lien).toHaveAttribute('href', /^https:\/\/wa\.me\/\d+\?text=Bonjour/);
  expect(cotisations(serveur)).toHaveLength(avant + 1);
  verifierRecus(serveur);
});

test('un téléphone resté en 2024 met l’argent dans l’année du serveur', async ({
  page,
  serveur,
}) => {
  // Keeps identifiers and not a count, because the new payment itself has to be found and its date
  // examined.
  const avant = new Set(cotisations(serveur).map(({ id }) => id));
  // Set before signing in, so that the page starts with the wrong date and has to learn the right
  // one from the server.
  await page.clock.setSystemTime('2024-01-02T10:00:00Z');
  await serveur.connecter(page, 'tresoriere', '/g/accueil');
  await expect(page.getByText('Total 2026')).toBeVisible();
  await page.goto('/g/depenses?nouvelle=1');
  await expect(page.getByLabel('Date', { exact: true })).toHaveValue('2026-03-10');
  await page.goto(CHEMIN);
  await envoyer(page).click();
  await expect(recuMontre(page)).toBeVisible();
  const [ajoutee] = cotisations(serveur).filter(({ id }) => !avant.has(id));
  expect(ajoutee).toMatchObject({ date: '2026-03-10' });
  // The identifier contains the year too, so a payment filed under the phone's date would show
  // here as well.
  expect(ajoutee?.id).toContain('2026');
});

test('ce qui manque se dit sans couvrir le bouton touché', async ({ page, serveur }) => {
  await serveur.connecter(page, 'tresoriere', CHEMIN);
  // Presses the month chosen in advance in order to release it, which leaves the form with nothing
  // selected.
  await page.locator('w-volet-cotiser [aria-pressed=true]').click();
  const cotiser = bouton(page.locator('.t-pied'), /^Cotiser/);
  const avis = page.locator('.avis.vu');
  // Il ne reste que deux secondes : le toucher le ramène, si la mesure vient trop tard.
  await expect(async () => {
    await cotiser.click();
    await expect(avis).toHaveText('Choisissez au moins un mois', { timeout: 2_000 });
    // Both boxes are measured together, to lower the risk of the notice disappearing between the
    // two.
    const [dit, touche] = await Promise.all([avis.boundingBox(), cotiser.boundingBox()]);
    // The bottom of the notice may touch the top of the button but not pass it: a notice at 600
    // that is 40 high ends at 640, so the button must start at 640 or lower down the screen.
    expect(dit!.y + dit!.height).toBeLessThanOrEqual(touche!.y);
  }).toPass();
});

// Each fault is a function of the server because the table is read before any test has one. The
// test calls it at the right moment, just before sending.
for (const { cas, panne } of [
  { cas: 'la réponse se perd', panne: (s: ServeurEssai) => s.essais.perdreReponse(ECRIRE) },
  {
    cas: 'quatre réponses se perdent',
    panne: (s: ServeurEssai) => s.essais.perdreReponse(ECRIRE, 4),
  },
  {
    cas: 'l’envoi n’arrive pas',
    // Unlike a lost reply, a refusal leaves nothing recorded: the new attempt has to create the
    // payment, not recognise one already there.
    panne: (s: ServeurEssai) => s.essais.refuser(ECRIRE, 'unavailable', 503),
  },
  {
    cas: 'la réponse du reçu se perd',
    // Here the payment goes through normally and the fault hits the next step, the one that
    // prepares the receipt.
    panne: (s: ServeurEssai) => s.essais.perdreReponse('/.netlify/functions/recu'),
  },
]) {
  test(`${cas} : le mois est payé une fois, avec un reçu`, async ({ page, serveur }) => {
    const avant = cotisations(serveur).length;
    await serveur.connecter(page, 'tresoriere', CHEMIN);
    await expect(envoyer(page)).toBeVisible();
    panne(serveur);
    await envoyer(page).click();
    // Moves the clock forward until the receipt shows, so the pauses between attempts do not slow
    // the test.
    await serveur.avancerJusqua(recuMontre(page));
    expect(cotisations(serveur)).toHaveLength(avant + 1);
    verifierRecus(serveur);
  });
}

test('rien n’est arrivé : la personne l’apprend, et recommence', async ({ page, serveur }) => {
  const avant = cotisations(serveur).length;
  await serveur.connecter(page, 'tresoriere', CHEMIN);
  await expect(envoyer(page)).toBeVisible();
  // The refusals have no end, so the page has to give up and say so instead of succeeding on a
  // later attempt.
  serveur.essais.refuser(ECRIRE, 'unavailable', 503, 'Serveur en pause', Infinity);
  await envoyer(page).click();
  await serveur.avancerJusqua(page.getByText('Serveur en pause'));
  await serveur.retablir();
  // Checked before the second press: the message must be true, with nothing in the cash yet.
  expect(cotisations(serveur)).toHaveLength(avant);
  // The form kept its selection, so the same button is enough to start again.
  await envoyer(page).click();
  await expect(recuMontre(page)).toBeVisible();
  expect(cotisations(serveur)).toHaveLength(avant + 1);
});

for (const { cas, recharger } of [
  { cas: 'fiche fermée', recharger: false },
  { cas: 'page rechargée', recharger: true },
]) {
  test(`le versement resté sans réponse reçoit son reçu dès que la liste le montre, ${cas}`, async ({
    page,
    serveur,
  }) => {
    await serveur.connecter(page, 'tresoriere', CHEMIN);
    await expect(envoyer(page)).toBeVisible();
    const recus = () => serveur.lire<Recu>('recus').length;
    const [avant, payes] = [recus(), cotisations(serveur).length];
    // L'envoi arrive, aucune réponse ne revient, puis plus rien ne passe.
    serveur.essais.taireFlux();
    // With the live updates silenced and the replies lost, the page has no way to learn that its
    // payment was recorded.
    serveur.essais.perdreReponse(ECRIRE, 20);
    await envoyer(page).click();
    // The network may be cut only once the payment is in the store; sooner, the test would be
    // about a send that never arrived.
    await expect.poll(() => cotisations(serveur).length).toBe(payes + 1);
    serveur.essais.couperReseau();
    await serveur.avancerJusqua(page.getByText('Pas de connexion au serveur : réessayez'));
    await bouton(page, 'Annuler').click();
    await page.keyboard.press('Escape');
    await expect(page.getByRole('dialog')).toHaveCount(0);
    // The situation to repair: a payment in the cash and no receipt for it.
    expect(recus()).toBe(avant);
    serveur.essais.retablir();
    // The reload drops whatever the page held in memory, so the receipt must be found again
    // without it.
    if (recharger) await page.reload();
    // Each pass moves the clock one second, then looks again, until the receipt has been made
    // without anyone pressing a button.
    await expect(async () => {
      await serveur.avancer(1_000);
      expect(recus()).toBe(avant + 1);
    }).toPass({ timeout: 20_000 });
    expect(cotisations(serveur)).toHaveLength(payes + 1);
    verifierRecus(serveur);
  });
}

test('trois mois coupés au milieu : tous en caisse, sur un reçu et au journal', async ({
  page,
  serveur,
}) => {
  const avant = cotisations(serveur);
  await serveur.connecter(page, 'tresoriere', CHEMIN);
  // Positions start at 0, so this is the third open month; pressing it extends the choice to
  // three, as the message below confirms.
  await page.locator('.w-mois .w-case:enabled').nth(2).click();
  // Le premier mois passe ; le deuxième arrive sans réponse, puis plus rien ne passe.
  serveur.essais.taireFlux();
  let envois = 0;
  await page.route(`**${ECRIRE}`, async (route) => {
    // Writes that do not concern payments pass without being counted. For the others the counter
    // is read, then raised: the first sees 0 and goes through, the second leaves it at 2 and is
    // stopped below, and so is any later one.
    if (!route.request().postData()?.includes('"cotisations"') || !envois++)
      return route.continue();
    // Only the second payment reaches the server before its reply is dropped. From the third on,
    // nothing is sent.
    if (envois === 2) await route.fetch();
    serveur.essais.couperReseau();
    return route.abort();
  });
  await envoyer(page).click();
  await serveur.avancerJusqua(page.getByText(/^Seulement 1 enregistrée sur 3/));
  // The route must go before service returns, otherwise it would keep stopping the payments the
  // page sends again.
  await page.unroute(`**${ECRIRE}`);
  await serveur.retablir();
  // La liste revient, et le bouton ne demande plus que le mois qui manque.
  await expect(envoyer(page)).toHaveText(/^\s*Cotiser 10\s000/);
  await envoyer(page).click();
  // The page had reported one payment out of three, but the second was in the cash too. Sending
  // the missing one therefore makes three, not four.
  await expect.poll(() => cotisations(serveur).length).toBe(avant.length + 3);
  await verifierSuites(serveur, avant);
});

test('le même mois dans deux onglets : une seule ligne au journal, et chaque mois a son reçu', async ({
  page,
  serveur,
}) => {
  const avant = cotisations(serveur);
  await serveur.connecter(page, 'tresoriere', CHEMIN);
  const autre = await page.context().newPage();
  const codePlusTard = `wonsara_code_plus_tard_${DEMO.tresoriere}`;
  // Session storage belongs to one tab, so the new tab needs this mark for itself, before its
  // scripts run.
  await autre.addInitScript((cle) => sessionStorage.setItem(cle, '1'), codePlusTard);
  await autre.goto(serveur.adresse + CHEMIN);
  await expect(envoyer(autre)).toBeVisible();
  // This tab takes two months while the other keeps the single month chosen in advance, so they
  // overlap on one.
  await page.locator('.w-mois .w-case:enabled').nth(1).click();
  serveur.essais.taireFlux();
  // Keeps the function that ends the wait, so the test decides when the receipt may leave. The
  // empty function gives it a value until the promise sets the real one.
  let laisser: () => void = () => undefined;
  const attente = new Promise<void>((fini) => (laisser = fini));
  // Placed on the first page only: the other tab can obtain its receipt while this one is held.
  await page.route('**/functions/recu', async (route) => {
    await attente;
    await route.continue();
  });
  await envoyer(page).click();
  await expect.poll(() => cotisations(serveur).length).toBe(avant.length + 2);
  // The other tab receives no updates and still believes the month is open, although both payments
  // are already in the cash.
  await envoyer(autre).click();
  // The locator accepts either outcome, then the text must be the first one. A wrong result is
  // thus reported with its own words instead of as a missing element.
  await expect(autre.getByText(/^(1 cotisation enregistrée|Déjà payé)/)).toHaveText(
    /^1 cotisation enregistrée/,
  );
  laisser();
  await expect(recuMontre(page)).toBeVisible();
  // Still two more: the other tab's send was matched with the existing payment and added none.
  expect(cotisations(serveur)).toHaveLength(avant.length + 2);
  await verifierSuites(serveur, avant);
});

test('le serveur s’arrête en plein envoi : revenu, il a le versement une fois et son reçu', async ({
  page,
  serveur,
}) => {
  const avant = cotisations(serveur).length;
  await serveur.connecter(page, 'tresoriere', CHEMIN);
  await expect(envoyer(page)).toBeVisible();
  serveur.essais.perdreReponse(ECRIRE);
  await envoyer(page).click();
  // The server may go down only after recording the payment, since what is tested is a page that
  // does not know it succeeded.
  await expect.poll(() => cotisations(serveur).length).toBe(avant + 1);
  await serveur.eteindre();
  // Lets some attempts fall while nobody answers, before the server comes back.
  await serveur.avancer(1_500);
  await serveur.rallumer();
  await serveur.avancerJusqua(recuMontre(page));
  expect(cotisations(serveur)).toHaveLength(avant + 1);
  verifierRecus(serveur);
});

test('deux trésoriers, le même mois, la même seconde : un seul versement, l’autre l’apprend', async ({
  page,
  serveur,
}) => {
  const avant = cotisations(serveur).length;
  await serveur.connecter(page, 'tresoriere', CHEMIN);
  const autre = await serveur.nouvellePage('admin', CHEMIN);
  for (const p of [page, autre]) await expect(envoyer(p)).toBeVisible();
  // Without updates, neither page can see the other's payment, so both really send the same month.
  serveur.essais.taireFlux();
  await Promise.all([page, autre].map((p) => envoyer(p).click()));
  // Each page ends with a receipt or with the message that the month was already paid; the value
  // returned says which.
  const issues = [page, autre].map(async (p) => {
    const deja = p.getByText(/^Déjà payé \(enregistré entre-temps.* Aïssatou Gueye /);
    await expect(recuMontre(p).or(deja)).toBeVisible();
    return recuMontre(p).isVisible();
  });
  // Either of them may win, so the results are sorted: false comes before true, and the pair
  // proves that there is exactly one receipt.
  expect((await Promise.all(issues)).sort()).toEqual([false, true]);
  expect(cotisations(serveur)).toHaveLength(avant + 1);
  verifierRecus(serveur);
});

test('la page fermée en plein envoi : rouverte, elle montre le mois payé et passe au suivant', async ({
  page,
  serveur,
}) => {
  const avant = cotisations(serveur).length;
  await serveur.connecter(page, 'tresoriere', CHEMIN);
  await expect(envoyer(page)).toBeVisible();
  const choisi = page.locator('.w-case[aria-pressed=true]');
  // The month is noted before sending, because the page is closed afterwards and this title is how
  // it is found again.
  const mois = (await choisi.getAttribute('title')) ?? '';
  serveur.essais.perdreReponse(ECRIRE, 4);
  await envoyer(page).click();
  await expect.poll(() => cotisations(serveur).length).toBe(avant + 1);
  // Closed only once the payment is stored, while its replies are still being lost.
  await page.close();
  serveur.essais.retablir();
  const rouverte = await serveur.nouvellePage('tresoriere', CHEMIN);
  await expect(rouverte.getByTitle(`${mois} — déjà payé`)).toBeDisabled();
  await envoyer(rouverte).click();
  await expect(recuMontre(rouverte)).toBeVisible();
  // Two more than at the start: the month sent before closing, and the next one, which the
  // reopened page chose by itself.
  expect(cotisations(serveur)).toHaveLength(avant + 2);
  verifierRecus(serveur);
});

/** Rien ne le couvre. Il laisse passer les doigts : on les lui rend le temps de regarder. */
const devant = (element: Locator) =>
  element.evaluate((e: HTMLElement) => {
    const { x, y, width, height } = e.getBoundingClientRect();
    e.style.pointerEvents = 'auto';
    // Finds the topmost element at the centre. An element that ignores the pointer is skipped by
    // this call, hence the style set just before and removed just after.
    const vu = document.elementFromPoint(x + width / 2, y + height / 2);
    e.style.pointerEvents = '';
    // A child at that point counts as the element itself. Outside the visible area nothing is
    // found, and contains then gives false.
    return e.contains(vu);
  });

test('un reçu contesté : le membre ne peut pas l’ignorer, l’administrateur annule ses versements', async ({
  page,
  serveur,
}) => {
  const avant = cotisations(serveur, DEMO.tresoriere).length;
  const chemin = `/g/cotisations?membre=${DEMO.tresoriere}`;
  await serveur.connecter(page, 'admin', chemin);
  // Her page is open before the payment, so the request has to appear there without a reload.
  const awa = await serveur.nouvellePage('tresoriere');
  await envoyer(page).click();
  await expect(recuMontre(page)).toBeVisible();

  const demande = awa.getByRole('alertdialog', { name: 'Paiement à confirmer' });
  await expect(demande).toContainText('Un paiement attend votre réponse');
  await awa.keyboard.press('Escape');
  // Sans réseau, elle ne peut ni répondre ni fermer : ce qui le dit passe devant.
  await awa.context().setOffline(true);
  // Escape came before this and the dialog is still there: it cannot be dismissed without an
  // answer.
  await expect(bouton(demande, 'Je confirme')).toBeDisabled();
  await expect.poll(() => devant(awa.locator('.hors'))).toBe(true);
  await awa.context().setOffline(false);
  // Being back on the network is not immediate for the page, so the clock moves until the button
  // can be pressed again.
  await serveur.avancerJusqua(bouton(demande, 'Je conteste').and(awa.locator(':enabled')));
  await bouton(demande, 'Je conteste').click();
  await demande.getByLabel("Qu'est-ce qui ne va pas ?").fill('Je n’ai rien remis');
  await bouton(demande, 'Envoyer').click();
  await expect(demande).toHaveCount(0);

  await expect(page.getByText('Contesté par le membre')).toBeVisible();
  const fiche = page.getByRole('dialog', { name: /^Fiche de/ });
  await fiche.getByText('Fermer', { exact: true }).click();
  await expect(fiche.getByText('« Je n’ai rien remis »')).toBeVisible();
  await bouton(fiche, 'Annuler les versements').click();
  const question = page.getByRole('alertdialog', { name: /^Annuler les versements du reçu/ });
  await bouton(question, 'Annuler les versements').click();
  await expect(question).toHaveCount(0);
  await expect(fiche.getByText('« Je n’ai rien remis »')).toHaveCount(0);
  // Back to the count from before the payment: the contested amount has left the cash, not just
  // the screen.
  expect(cotisations(serveur, DEMO.tresoriere)).toHaveLength(avant);
  verifierRecus(serveur);
});

test('le membre confirme son reçu dans son espace, et le trésorier le voit aussitôt', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'tresoriere', `/g/cotisations?membre=${DEMO.membre}`);
  const khady = await serveur.nouvellePage('membre');
  await envoyer(page).click();
  const demande = khady.getByRole('alertdialog', { name: 'Paiement à confirmer' });
  await bouton(demande, 'Je confirme').click();
  await expect(khady.getByText(/^Reçu n° \d+ confirmé, merci$/)).toBeVisible();
  await expect(demande).toHaveCount(0);
  // Nothing was done on the treasurer's page after sending: the member's answer has to arrive
  // there by itself.
  await expect(page.getByText('Confirmé par le membre')).toBeVisible();
});
