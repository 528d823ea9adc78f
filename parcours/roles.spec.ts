/*
 * Checks that a profile changed on the server reaches an application already open. The admin page
 * changes Khady's profile while her own page is watched: losing a role reloads it into the
 * matching space, gaining one sends it to the sign-in page. The last test changes the profile
 * while the stream request is still held back.
 */
import { attendreEspace, bouton, DEMO, expect, test } from './base.ts';

const ECRANS = [
  { appareil: 'un téléphone', width: 360, height: 740 },
  { appareil: 'un ordinateur', width: 1280, height: 800 },
];

// `appareil` only feeds the title; the remaining width and height form the viewport.
for (const { appareil, ...taille } of ECRANS) {
  test(`un rôle retiré rouvre l’application de la personne, un rôle donné la déconnecte, sur ${appareil}`, async ({
    page: admin,
    serveur,
  }) => {
    serveur.ecrire('members', DEMO.membre, { profil: 'tresorier' });
    const khady = await serveur.nouvellePage('membre');
    await khady.setViewportSize(taille);
    await expect(khady).toHaveURL(/\/g\/accueil$/);
    await attendreEspace(khady);

    await admin.setViewportSize({ width: 1280, height: 800 });
    await serveur.connecter(admin, 'admin', '/g/comptes?recherche=Khady+Diop');
    // `rang` is the profile she holds before the change, checked first so that the selection
    // starts from a known state.
    const donner = async (rang: string, categorie: RegExp, profil: string) => {
      // Listening starts before the selection and is awaited after it; a reload quicker than the
      // next line would otherwise be missed.
      const rouverte = khady.waitForEvent('load');
      await admin.getByRole('tab', { name: categorie }).click();
      await expect(admin.getByLabel('Profil de Khady Diop')).toHaveValue(rang);
      await admin.getByLabel('Profil de Khady Diop').selectOption(profil);
      await rouverte;
      await attendreEspace(khady);
    };

    await donner('tresorier', /^Trésorier/, 'superviseur');
    await expect(khady).toHaveURL(/\/g\/accueil$/);
    await donner('superviseur', /^Superviseurs/, 'membre');
    await expect(khady).toHaveURL(/\/m\/accueil$/);
    await expect(khady.getByText('Bonjour Khady').locator('visible=true').first()).toBeVisible();

    // Nommée, elle est déconnectée, et sa page dit ce qu'elle est devenue.
    await admin.getByRole('tab', { name: /^Membres/ }).click();
    await admin.getByLabel('Profil de Khady Diop').selectOption('tresorier');
    await bouton(admin.getByRole('alertdialog'), 'Nommer trésorier(e)').click();
    await expect(khady).toHaveURL(/\/connexion$/);
    await expect(khady.getByText('Vous êtes maintenant trésorier(e) du groupe')).toBeVisible();
  });
}

test('un rôle retiré pendant que l’application ouvre son flux la rouvre aussi', async ({
  page,
  serveur,
}) => {
  serveur.ecrire('members', DEMO.membre, { profil: 'tresorier' });
  const retenu = Promise.withResolvers<void>();
  await page.route('**/api/flux?*', async (route) => {
    await retenu.promise;
    await route.continue();
  });
  // Both waits are armed before signing in, so neither exchange can slip by.
  await Promise.all([
    page.waitForRequest('**/api/flux?*'),
    page.waitForResponse('**/api/auth/moi'),
    serveur.connecter(page, 'membre'),
  ]);
  await expect(page).toHaveURL(/\/g\/accueil$/);
  // The profile changes after `moi` has answered but before the stream request goes on, so the
  // page has already settled on the old role.
  serveur.ecrire('members', DEMO.membre, { profil: 'membre' });
  retenu.resolve();
  await expect(page).toHaveURL(/\/m\/accueil$/);
});
