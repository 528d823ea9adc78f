/*
 * Follows a member's message from its stored record to the screen: tapped from a phone
 * notification, read through its link without a session, and reached over a line that fails. Tests
 * write the message straight into the test server's store with ecrireMessage, then drive the page
 * and check the screen, the address or the stored record. The test server's clock decides when a
 * message ends, so expiry is reached by moving that clock and not by waiting.
 */
import type { Champs } from '../commun/regles/documents.ts';
import { bouton, DEMO, expect, GROUPES, test, type ServeurEssai } from './base.ts';
import { ouvrirMenu, seConnecter } from './ecrans.ts';
import { poserPont } from './pont-factice.ts';

const ID = 'messageDuJour0000001';
const MDP_CHOISI = 'baobab-du-village-7';

/**
 * Whatever is passed in champs is spread last and so replaces a default, which is how a test adds
 * lien. Without it, the message lives one hour from the server's present time.
 */
function ecrireMessage(serveur: ServeurEssai, champs: Champs = {}): void {
  const maintenant = serveur.horloge.maintenant();
  serveur.ecrire('rappels', ID, {
    groupeId: GROUPES.dahira.id,
    groupeNom: 'Dahira Nouroul Houda',
    membreId: DEMO.membre,
    texte: 'Réunion samedi à 17 h.',
    lu: false,
    envoiId: null,
    creeLe: { __ts: maintenant },
    expireLe: { __ts: maintenant + 3_600_000 },
    ...champs,
  });
}

test('un message touché dans les notifications du téléphone s’ouvre, puis se lit dans la boite', async ({
  page,
  serveur,
}) => {
  ecrireMessage(serveur, { lien: '/m/notifications' });
  const coque = await poserPont(page);
  await serveur.connecter(page, 'membre', '/m/evenements');
  await expect(page.getByRole('heading', { name: 'Événements' })).toBeVisible();
  // The tap carries the identifier and nothing else of the message, so its text and its link have
  // to be fetched.
  const touche = { notification: { data: { rappel: ID } } };
  await coque.annoncer('Notifications.pushNotificationActionPerformed', touche);
  await expect(page.getByText('Réunion samedi à 17 h.')).toBeVisible();
  await bouton(page, 'Ouvrir').click();

  await expect(page.getByRole('heading', { name: /Nouvelles · 3/ })).toBeVisible();
  await bouton(page, /Réunion samedi/).click();
  const vision = page.getByRole('dialog', { name: 'Mes notifications' });
  // The s flag lets the dots cross line breaks between the position, the label and the text.
  await expect(vision).toContainText(/1 \/ 6.*Nouveau.*Réunion samedi/s);
  await bouton(vision, 'Notification suivante').click();
  await bouton(vision, 'Image jointe').click();
  const image = page.getByRole('dialog', { name: 'Image jointe' });
  await expect(image).toBeVisible();
  // Escape must close the image and leave the dialog beneath it open, still on the second message.
  await page.keyboard.press('Escape');
  await expect(image).toBeHidden();
  await expect(vision).toContainText('2 / 6');
  await page.keyboard.press('Escape');
  await expect(vision).toBeHidden();
  // Two messages were shown, the first by touch and the second by the next button, so 3 new ones
  // become 1.
  await expect(page.getByRole('heading', { name: /Nouvelles · 1/ })).toBeVisible();
  await expect.poll(() => serveur.magasin.champs('rappels', ID)).toMatchObject({ lu: true });
});

test('le lien d’un message se lit sans session, jusqu’à sa fin', async ({ page, serveur }) => {
  ecrireMessage(serveur);
  await page.goto(`/?rappel=${ID}`);
  await expect(page).toHaveURL(`/rappel/${ID}`);
  await expect(page.getByText('Réunion samedi à 17 h.')).toBeVisible();
  await expect(page.getByText("Visible jusqu'au 10/03/2026 à 11:00.")).toBeVisible();
  // Exactly the lifetime given by ecrireMessage, 3 600 000 ms, so the reload falls no earlier than
  // expireLe.
  await serveur.avancer(3_600_000);
  await page.reload();
  await expect(page.getByText("Ce message n'est plus disponible")).toBeVisible();
  await bouton(page, "Se connecter pour voir l'état de mes cotisations").click();
  await expect(page).toHaveURL('/connexion');
});

test('lu sans session, un message mène à sa page une fois connecté, mot de passe choisi', async ({
  page,
  serveur,
}) => {
  ecrireMessage(serveur, { lien: '/m/cotisations' });
  const compte = serveur.acces.provisoire;
  await page.goto(`/rappel/${ID}`);
  await bouton(page, 'Se connecter pour ouvrir').click();
  await seConnecter(page, compte);
  await page.getByLabel('Nouveau mot de passe').fill(MDP_CHOISI);
  await page.getByLabel('Confirmer le nouveau').fill(MDP_CHOISI);
  await page.keyboard.press('Enter');
  await expect(page).toHaveURL('/m/cotisations');

  // La page n'a servi qu'une fois : la connexion suivante ouvre l'accueil.
  await ouvrirMenu(page);
  await bouton(page, 'Se déconnecter').click();
  // The password chosen above has replaced the provisional one, so it has to be given here.
  await seConnecter(page, compte, MDP_CHOISI);
  await expect(page).toHaveURL('/m/accueil');
});

test('sur une mauvaise ligne, un message ne se dit pas expiré : il vient avec le réseau', async ({
  page,
  serveur,
}) => {
  ecrireMessage(serveur);
  await page.route('**/api/**', (route) => route.abort());
  await page.goto(`/rappel/${ID}`);
  await expect(page.getByRole('main').getByText('Pas de connexion internet')).toBeVisible();
  // No reload follows: the page already open must recover and show the message by itself.
  await page.unrouteAll();
  await serveur.avancerJusqua(page.getByText('Réunion samedi à 17 h.'));
});
