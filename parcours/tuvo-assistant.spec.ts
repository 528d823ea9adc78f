/*
 * Exercises the Tuvo assistant by typed and spoken questions. The first tests follow a sentence
 * until it becomes a stored contribution or expense, comparing the store before and after,
 * including when a reply is lost. The others replace speech recognition and speech output with
 * fakes kept on `window`, which lets a test play the microphone and read what would have been
 * said. `simulerLaVoix` must run before the page connects, because its script only takes effect on
 * pages loaded afterwards.
 */
import type { Page } from '@playwright/test';
import type { Cotisation, Depense, LigneJournal } from '../commun/regles/enregistrements.ts';
import { bouton, DEMO, expect, test, type ServeurEssai } from './base.ts';
import { poserPont } from './pont-factice.ts';

/** Aïssatou ne s'est jamais connectée : son reçu n'attend personne à l'écran. */
const siennes = (serveur: ServeurEssai) =>
  serveur.lire<Cotisation>('cotisations').filter((c) => c.membreId === DEMO.jamaisVenu);

const demander = async (page: Page, question: string) => {
  await page.getByLabel('Question pour Tuvo').fill(question);
  await bouton(page, 'Envoyer à Tuvo').click();
};

test('une phrase devient une cotisation et son reçu, une fois qu’on l’a confirmée', async ({
  page,
  serveur,
}) => {
  const avant = siennes(serveur).map(({ id }) => id);
  await serveur.connecter(page, 'tresoriere', '/g/accueil');
  await bouton(page, "Ouvrir l'aide de Tuvo").click();
  await expect(page.getByLabel('Question pour Tuvo')).toBeVisible();
  serveur.essais.perdreReponse('/.netlify/functions/tuvo-ia', Infinity);
  await demander(page, 'Aïssatou Gueye a payé 5000 en espèces');
  await expect(page.getByText('Pas de connexion au serveur : réessayez.')).toBeVisible();
  serveur.essais.retablir();
  await demander(page, 'Aïssatou Gueye a payé avril en espèces');
  const enregistrer = bouton(page, /^Enregistrer · /);
  await expect(enregistrer).toBeVisible();
  // The prepared card has stored nothing yet: only the confirmation below may add a contribution.
  expect(siennes(serveur)).toHaveLength(avant.length);

  // Removing everything but digits turns a label such as `Enregistrer · 5 000 FCFA` into 5000. The
  // stored amount must equal what the button announced.
  const annonce = Number((await enregistrer.innerText()).replace(/\D/g, ''));
  await enregistrer.click();
  await expect(page.getByText(/^Reçu n° \d+ · /)).toBeVisible();
  // Comparing ids rather than counts isolates the new record, and the match below also requires
  // that there be exactly one.
  const nouvelles = siennes(serveur).filter(({ id }) => !avant.includes(id));
  expect(nouvelles).toMatchObject([{ montant: annonce, type: 'Espèces' }]);
  const journal = serveur.lire<LigneJournal>('journal').map(({ texte }) => texte);
  expect(journal).toContainEqual(expect.stringMatching(/ — préparée par Tuvo$/));
});

test('une dépense enregistrée ne se propose plus, même apprise après coup ; annulée, si', async ({
  page,
  serveur,
}) => {
  const ecrire = '/api/bd/ecrire';
  const pains = () =>
    serveur.lire<Depense>('depenses').filter(({ evenement }) => evenement === 'Pain').length;
  const enregistrer = bouton(page, /^Enregistrer · /);
  const faites = page.getByText('Ouvert pour enregistrement.');
  const rouvrir = async () => {
    await bouton(page, 'Annuler').click();
    await expect(page.getByRole('dialog')).toHaveCount(0);
    await bouton(page, "Ouvrir l'aide de Tuvo").click();
  };
  await serveur.connecter(page, 'tresoriere', '/g/accueil');
  await bouton(page, "Ouvrir l'aide de Tuvo").click();
  await demander(page, 'depense 1200 pain');
  await bouton(page, "Vérifier d'abord").click();
  await rouvrir();

  // The expense reaches the store but its reply is lost, so the page believes that it failed.
  serveur.essais.perdreReponse(ecrire, Infinity);
  await enregistrer.click();
  await serveur.avancerJusqua(page.getByText('Pas de connexion au serveur : réessayez'));
  await serveur.retablir();
  await rouvrir();
  // The same card is confirmed again. The page answers that the earlier entry was saved, and the
  // count further down stays at one.
  await enregistrer.click();
  await expect(page.getByRole('alert')).toContainText('Votre saisie précédente était bien');
  await rouvrir();
  await expect(faites).toHaveCount(1);
  // Once the page knows that the expense exists, the card no longer offers its button, even after
  // the panel is reopened.
  await expect(enregistrer).toHaveCount(0);
  expect(pains()).toBe(1);

  // Un second pain, au même prix, a sa propre carte.
  await demander(page, 'depense 1200 pain');
  await enregistrer.click();
  await expect(page.getByText('Dépense enregistrée avec succès')).toBeVisible();
  await bouton(page, "Ouvrir l'aide de Tuvo").click();
  await expect(faites).toHaveCount(2);
  expect(pains()).toBe(2);
});

/** Le micro est dans `window.micro`, et ce qui se lit à voix haute dans `window.dits`. */
const simulerLaVoix = (page: Page) =>
  page.addInitScript(() => {
    const w = window as unknown as Record<string, unknown>;
    w['dits'] = [];
    // Each recogniser the app creates leaves itself in `window.micro`, so a test can call the
    // handlers the app has set on it.
    w['SpeechRecognition'] = class {
      constructor() {
        w['micro'] = this;
      }
      start() {}
      abort() {}
      stop() {
        // Stopping reports the end to the app, as a real recogniser does. The `?.` covers an app
        // that has set no handler.
        (this as unknown as { onend?: () => void }).onend?.();
      }
    };
    speechSynthesis.speak = (lecture) => void (w['dits'] as string[]).push(lecture.text);
  });

test('une question dite à voix haute se montre, s’envoie au silence, et sa réponse se lit', async ({
  page,
  serveur,
}) => {
  await simulerLaVoix(page);
  await serveur.connecter(page, 'admin', '/g/accueil');
  await bouton(page, 'Parler à Tuvo').click();
  await page.evaluate(() => {
    const { micro } = window as unknown as { micro: { onresult(e: object): void } };
    // Copies the nesting of the browser's event: a list of results, each a list of alternatives
    // with a `transcript`.
    micro.onresult({ results: [[{ transcript: 'Qui est en retard ce mois-ci' }]] });
  });
  const panneau = page.getByRole('dialog', { name: 'Tuvo' });
  await expect(panneau.getByText('Qui est en retard ce mois-ci')).toBeVisible();
  // No one presses send: moving the clock past the pause is what makes the question go.
  await serveur.avancer(2_200);
  await expect(panneau.getByText(/en retard\s:/)).toBeVisible();
  const dits = () => page.evaluate(() => (window as unknown as { dits: string[] }).dits);
  // The whole array is compared, so an answer read aloud twice would fail.
  await expect.poll(dits).toEqual([expect.stringMatching(/en retard\s:/)]);
});

test('dans l’application installée, le clavier s’ouvre sur le champ, et la réponse se lit', async ({
  page,
  serveur,
}) => {
  await poserPont(page);
  await simulerLaVoix(page);
  await serveur.connecter(page, 'tresoriere', '/g/accueil');
  await bouton(page, 'Parler à Tuvo').click();
  await expect(page.getByText(/^Touchez le micro du clavier/)).toBeVisible();
  const champ = page.getByLabel('Question pour Tuvo');
  await expect(champ).toBeFocused();
  // `insertText` delivers the sentence in one go without key presses, much as dictation from a
  // keyboard does.
  await page.keyboard.insertText('on a combien en caisse');
  await page.keyboard.press('Enter');
  await expect(page.getByText(/^La caisse du groupe a/)).toBeVisible();
  const dits = () => page.evaluate(() => (window as unknown as { dits: string[] }).dits);
  await expect.poll(dits).toEqual([expect.stringMatching(/^La caisse du groupe a/)]);
});

test('ce que Tuvo n’a pas entendu se dit sans couvrir son panneau', async ({ page, serveur }) => {
  await page.setViewportSize({ width: 1280, height: 800 });
  await simulerLaVoix(page);
  await serveur.connecter(page, 'admin', '/g/accueil');
  const panneau = page.getByRole('dialog', { name: 'Tuvo' });
  const avis = page.locator('.avis.vu');
  // L'avis ne reste que quelques secondes : parler de nouveau le ramène, si la mesure vient trop tard.
  await expect(async () => {
    await bouton(page, 'Parler à Tuvo').first().click();
    await page.evaluate(() => {
      const { micro } = window as unknown as { micro: { onend(): void } };
      micro.onend();
    });
    await expect(avis).toBeVisible({ timeout: 2_000 });
    const [dit, lu] = await Promise.all([avis.boundingBox(), panneau.boundingBox()]);
    // The notice's bottom edge must not pass the panel's top edge. If the notice has vanished, its
    // box is null, the line throws and `toPass` starts over.
    expect(dit!.y + dit!.height).toBeLessThanOrEqual(lu!.y);
  }).toPass();
});
