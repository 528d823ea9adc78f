// Trois cents membres arrivent d'un tableur, malgré un réseau qui perd des réponses et un serveur qui freine.
import type { Page } from '@playwright/test';
import { utils, write } from '@e965/xlsx';
import {
  bouton,
  expect,
  GROUPES,
  ouvrirMenu,
  seConnecter,
  test,
  type ServeurEssai,
} from './base.ts';

const groupeId = GROUPES.dahira.id;
const NB = 300;
const MINUTE = 60_000;

/** Comme un trésorier les a : des homonymes, des numéros absents, étrangers, ou sans leur pays. */
function membres(): string[][] {
  const noms = ['Fatou Diop', 'Modou Fall', 'Awa Ndiaye', 'Cheikh Ahmadou Bamba Mbacké Fall'];
  const numeros = [
    (fin: string) => `+221 77 41 ${fin}`,
    () => '',
    (fin: string) => `33 6 12 4${fin}`,
    (fin: string) => `7741${fin}`,
  ];
  const lignes = Array.from({ length: NB }, (_, i) => {
    const [prenom = '', ...nom] = noms[i % noms.length]!.split(' ');
    const tel = numeros[Math.floor(i / 7) % numeros.length]!(String(10_000 + i));
    return [`T-${i + 1}`, prenom, nom.join(' '), tel, '2 000', i % 10 ? '' : 'oui'];
  });
  // Le même matricule, deux fois.
  return [...lignes, ['t-7', 'Modou', 'Fall', '', '2 000', '']];
}

function classeur(lignes: string[][]) {
  const titres = ['N°', 'Prénoms', 'Nom de famille', 'Contact', 'Montant mensuel', 'Carte payée'];
  const livre = utils.book_new(utils.aoa_to_sheet([titres, ...lignes]), 'Membres');
  const buffer = write(livre, { type: 'buffer', bookType: 'xlsx' }) as Buffer;
  return { name: 'Membres.xlsx', mimeType: 'application/octet-stream', buffer };
}

/** `nb` membres, que la liste montre déjà tous : c'est à elle que le fichier se compare. */
async function choisir(page: Page, fichier: ReturnType<typeof classeur>, nb: number) {
  await page.getByRole('link', { name: 'Membres' }).click();
  await expect(bouton(page, `Tous ${nb}`)).toBeVisible();
  await ouvrirMenu(page);
  await page.getByRole('link', { name: 'Réglages' }).click();
  await bouton(page, /^Importer des membres/).click();
  const volet = page.getByRole('dialog', { name: 'Importer des membres' });
  await volet.getByLabel('Choisir un fichier Excel').setInputFiles(fichier);
  await expect(volet.getByText("Aperçu de l'import")).toBeVisible();
  return volet;
}

function inscrits({ magasin }: ServeurEssai) {
  return magasin
    .chercher({ collection: 'members', filtres: [['groupeId', '==', groupeId]] })
    .filter(({ data }) => String(data['matricule']).startsWith('T-'));
}

test('trois cents membres, un arrêt au milieu, une reprise : personne deux fois', async ({
  page,
  serveur,
}) => {
  // Hacher trois cents mots de passe prend son temps, surtout sur une machine occupée.
  test.setTimeout(6 * MINUTE);
  let demandes = 0;
  await page.route('**/api/auth/creer', async (route) => {
    demandes++;
    if (demandes === 40) serveur.essais.perdreReponse('/api/auth/creer');
    if (demandes === 150) {
      serveur.essais.refuser('/api/auth/creer', 'auth/too-many-requests', 429);
    }
    await route.continue();
  });
  const fichier = classeur(membres());
  await serveur.connecter(page, 'tresoriere');
  let volet = await choisir(page, fichier, 12);
  await expect(volet.getByText('301 lignes lues')).toContainText('300 à créer');
  await bouton(volet, 'Importer 300 membres').click();
  const question = page.getByRole('alertdialog', { name: 'Importer 300 membres ?' });
  await expect(question).toContainText('30 cartes de membre 2026');
  await bouton(question, 'Importer').click();
  // La barre d'onglets reste sous le doigt : la toucher n'arrête rien.
  await expect(volet.getByText(/^\d+ \/ 300 — /)).toBeVisible();
  await page.locator('.w-tabbar a').first().click();
  await expect(page.getByText('Import en cours : attendez la fin')).toBeVisible();
  await expect(volet.getByText('le serveur limite le nombre de comptes')).toBeVisible({
    timeout: 2.5 * MINUTE,
  });
  const arrives = inscrits(serveur).length;
  expect(arrives).toBeGreaterThan(140);

  // Elle ferme, et reprend le même fichier plus tard.
  await bouton(volet, 'Terminé').click();
  await expect(volet).toBeHidden();
  volet = await choisir(page, fichier, 12 + arrives);
  await expect(volet.getByText('301 lignes lues')).toContainText(
    `${arrives} déjà inscrits · 1 en erreur`,
  );
  await bouton(volet, `Importer ${NB - arrives} membres`).click();
  await bouton(page.getByRole('alertdialog'), 'Importer').click();
  await expect(volet.getByText(`Terminé : ${NB - arrives} membres créés.`)).toBeVisible({
    timeout: 2.5 * MINUTE,
  });
  const fiches = inscrits(serveur).map(({ data }) => data);
  expect(new Set(fiches.map((fiche) => fiche['matricule'])).size).toBe(NB);
  expect(fiches).toHaveLength(NB);
  const cartes = serveur.magasin
    .chercher({ collection: 'cotisations', filtres: [['groupeId', '==', groupeId]] })
    .filter(({ id }) => inscrits(serveur).some((membre) => id.includes(membre.id)));
  expect(cartes).toHaveLength(30);

  // L'une d'eux, en France, entre avec le mot de passe de départ.
  const { mdp } = serveur.magasin.champs('motsDePasse', `groupe_${groupeId}`) as { mdp: string };
  const membre = await serveur.nouvellePage();
  await membre.goto('/connexion');
  const { code } = GROUPES.dahira;
  await seConnecter(membre, { code, identifiant: '+33 6 12 41 00 16' }, mdp);
  await expect(membre.getByRole('heading')).toContainText('Choisissez votre mot de passe, Fatou');
});
