import type { Page } from '@playwright/test';
import type { Tontine } from '../commun/src/lib/regles/tontine/enregistrements.ts';
import { attendreEspace, bouton, expect, GROUPES, test, type ServeurEssai } from './base.ts';

const TONTINE = '/.netlify/functions/tontine';
const MOIS_MS = 31 * 86_400_000;
const NOM = 'Tontine des trois';

test.use({ depart: '2026-03-02T10:00:00Z' });

/** Chaque mois, l'administrateur revient avec un autre téléphone : sa session d'avant a expiré. */
async function venir(serveur: ServeurEssai, chemin: string): Promise<Page> {
  const page = await serveur.nouvellePage('admin');
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await attendreEspace(page);
  await page.evaluate((id) => localStorage.setItem('wonsara_groupe', id), GROUPES.tontine.id);
  await page.goto(chemin);
  return page;
}

/** Rend les noms des participants. */
async function creerATrois(page: Page): Promise<string[]> {
  const form = page.getByRole('dialog', { name: 'Nouvelle tontine' });
  await form.getByLabel('Nom de la tontine').fill(NOM);
  await form.getByLabel('Versement par membre').fill('10000');
  await form.getByLabel('Premier tour').selectOption('Mars 2026');
  await form.getByRole('radio', { name: 'Affectation' }).click();
  const noms: string[] = [];
  for (const nb of [1, 2, 3]) {
    await form.getByRole('combobox', { name: 'Rechercher un membre à ajouter' }).focus();
    const liste = form.getByRole('listbox', { name: 'Membres du groupe' });
    const premier = liste.getByRole('option').first();
    noms.push((await premier.locator('.nom').innerText()).trim());
    await premier.click();
    await expect(form.getByRole('heading', { name: `Participants · ${nb}` })).toBeVisible();
    await expect(bouton(form, 'Créer la tontine')).toBeEnabled({ enabled: nb > 1 });
  }
  await expect(form.getByText('3 mois · Mars 26 → Mai 26')).toBeVisible();
  await bouton(form, 'Créer la tontine').click();
  return noms;
}

test('une tontine de trois, de sa création à sa dernière cagnotte, un versement sans réponse', async ({
  serveur,
}) => {
  test.slow();
  let page = await venir(serveur, '/g/tontine?creer=1');
  const noms = await creerATrois(page);

  for (const [i, nom] of noms.entries()) {
    if (i) {
      await page.close();
      await serveur.avancer(MOIS_MS);
      page = await venir(serveur, '/g/tontine');
      await bouton(page, new RegExp(NOM)).click();
    }
    const volet = page.getByRole('dialog', { name: NOM });
    await expect(volet.getByText(`Cycle 1 · tour ${i + 1} sur 3`)).toBeVisible();
    await bouton(volet, 'Choisir').click();
    await volet.getByLabel('Bénéficiaire du mois').selectOption({ label: nom });
    const remettre = bouton(volet, 'Tegui · remettre la cagnotte');
    await expect(remettre).toBeVisible();

    for (const [rang, qui] of noms.entries()) {
      await bouton(volet, `Cotiser pour ${qui}`).click();
      await expect(volet.getByLabel('Montant (FCFA)')).toHaveValue('10000');
      const enregistrer = bouton(volet, 'Enregistrer');
      if (!i && !rang) {
        // Le serveur l'a compté, personne ne l'a su : renvoyé tel quel, il ne compte pas deux fois.
        serveur.essais.perdreReponse(TONTINE, Infinity);
        await enregistrer.click();
        await expect(page.getByText('Le serveur ne répond pas')).toBeVisible();
        serveur.essais.retablir();
      }
      // Le navigateur a pu renvoyer de lui-même la demande sans réponse : la saisie est alors déjà fermée.
      await enregistrer
        .or(volet.getByText(`${rang + 1}/3`, { exact: true }))
        .first()
        .waitFor();
      if (await enregistrer.isVisible()) await enregistrer.click({ timeout: 5_000 }).catch(() => 0);
      await expect(volet.getByText(`${rang + 1}/3`, { exact: true })).toBeVisible();
      await expect(enregistrer).toHaveCount(0);
    }
    await remettre.click();
    await expect(volet.getByLabel('Montant remis').first()).toHaveValue(/^30.000$/);
    await bouton(volet, '✓ Confirmer').first().click();
    await expect(volet.getByText(`${i + 1}/3 remis`)).toBeVisible();
  }
  await expect(page.getByText('Toutes les cagnottes sont remises')).toBeVisible();

  const filtres: [string, '==', string][] = [['nom', '==', NOM]];
  const [fiche] = serveur.magasin.chercher({ collection: 'tontines', filtres });
  const { tours } = fiche?.data as unknown as Tontine;
  expect(tours.map((t) => [t.mois, t.versements?.length, t.remis?.montant])).toEqual([
    ['2026-03', 3, 30_000],
    ['2026-04', 3, 30_000],
    ['2026-05', 3, 30_000],
  ]);
});

test('deux tours échangés sans réponse, puis touchés de nouveau, ne s’échangent qu’une fois', async ({
  serveur,
}) => {
  test.slow();
  const groupeId = GROUPES.tontine.id;
  const filtres: [string, '==', string][] = [['groupeId', '==', groupeId]];
  const participants = serveur.magasin.chercher({ collection: 'members', filtres }).slice(0, 2);
  const ids = participants.map(({ id }) => id);
  const tours = ids.map((membreId, rang) => ({
    mois: `2026-0${rang + 3}`,
    membreId,
    membreNom: `Personne ${rang + 1}`,
  }));
  const data = {
    ...{ groupeId, nom: NOM, source: 'tontine', mode: 'affectation', debut: '2026-03' },
    ...{ montant: 10_000, cycle: 1, participants: ids, noms: {}, tours, historique: [] },
  };
  serveur.magasin.ecrire([{ collection: 'tontines', id: 'trois', type: 'set', data }]);
  const beneficiaires = () =>
    (serveur.magasin.champs('tontines', 'trois')?.['tours'] as { membreId: string }[]).map(
      (tour) => tour.membreId,
    );

  const page = await venir(serveur, '/g/tontine');
  await bouton(page, new RegExp(NOM)).click();
  const volet = page.getByRole('dialog', { name: NOM });
  await bouton(volet, 'Les tirages').click();
  await volet.locator('[data-mois="2026-03"]').click();
  const avec = volet.getByLabel('Échanger avec un autre mois');
  serveur.essais.perdreReponse(TONTINE, Infinity);
  await avec.selectOption('2026-04');
  await expect(page.getByText('Le serveur ne répond pas')).toBeVisible();
  expect(beneficiaires()).toEqual(ids.toReversed());

  serveur.essais.retablir();
  await avec.selectOption('2026-04');
  await expect(page.getByText(/^Tours de .* échangés$/)).toBeVisible();
  expect(beneficiaires()).toEqual(ids.toReversed());
});
