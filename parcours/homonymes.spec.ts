/*
 * Puts two members with the same name in one group and checks that money goes to the second one.
 * `ajouterFatou` creates both, with matricules in the tontine and without them in the association,
 * where the phone number has to tell them apart. Each test works through the screens, then reads
 * the server's records to compare member ids, since the name alone would prove nothing. The
 * tontine test also opens the same screens as an ordinary member, who must see the names without
 * matricule or number.
 */
import type { Cotisation } from '../commun/regles/enregistrements.ts';
import type { Pret } from '../commun/regles/prets/enregistrements.ts';
import type { Tontine } from '../commun/regles/tontine/enregistrements.ts';
import { bouton, DEMO, expect, GROUPES, test, type ServeurEssai } from './base.ts';

const NOM = 'Fatou Diop';
/**
 * Beginnings of ids: the group's id is added after them, so the same pair can exist in several
 * groups.
 */
const IDS = ['fatou1', 'fatou2'];

/** Deux Fatou Diop dans ce groupe : c'est toujours la seconde qui est venue. */
function ajouterFatou(serveur: ServeurEssai, groupeId: string, matricules: string[] = []): void {
  // The rank sets both the matricule and the end of the phone number. With ['101', '102'], rank 1
  // gives fatou2 matricule 102 and 77 100 00 02; without a list, the matricule is empty.
  for (const [rang, id] of IDS.entries()) {
    const nom = { prenom: 'Fatou', nom: 'Diop', matricule: matricules[rang] ?? '' };
    const tel = { tel: `77 100 00 0${rang + 1}`, indicatif: '221' };
    const compte = { profil: 'membre', actif: true, mdpProvisoire: true, montant: 2000 };
    serveur.ecrire('members', `${id}${groupeId}`, { groupeId, ...nom, ...tel, ...compte });
  }
}

test('dans une tontine, la part et la cagnotte vont à la bonne Fatou Diop, sans que les membres lisent de numéro', async ({
  page,
  serveur,
}) => {
  const groupeId = GROUPES.tontine.id;
  ajouterFatou(serveur, groupeId, ['101', '102']);
  const [premiere, seconde] = IDS.map((id) => id + groupeId) as [string, string];
  const participants = [premiere, seconde, DEMO.membreTontine];
  const noms = { [premiere]: NOM, [seconde]: NOM, [DEMO.membreTontine]: 'Khady Diop' };
  // One turn per participant, starting at the cycle's first month: ranks 0, 1 and 2 give 2026-03,
  // 2026-04 and 2026-05.
  const tours = participants.map((_, rang) => ({ mois: `2026-0${rang + 3}` }));
  const cycle = { debut: '2026-03', montant: 10_000, cycle: 1, participants, noms, tours };
  const tontine = { groupeId, nom: 'Les Fatou', source: 'tontine', mode: 'affectation', ...cycle };
  serveur.ecrire('tontines', 'fatou', tontine);
  // A function and not a value, because the record changes with each action and has to be read
  // again. The first turn is March, the month this test follows.
  const mars = () => (serveur.magasin.champs('tontines', 'fatou') as unknown as Tontine).tours[0];

  // Runs before the page's own scripts, so the application finds the tontine already chosen when
  // it starts.
  await page.addInitScript((id) => localStorage.setItem('wonsara_groupe', id), groupeId);
  await serveur.connecter(page, 'admin', '/g/tontine?t=fatou');
  const volet = page.getByRole('dialog', { name: 'Les Fatou' });
  await bouton(volet, 'Choisir').click();
  const choix = volet.getByLabel('Bénéficiaire du mois');
  await choix.selectOption(`${NOM}, Mat. 102`);
  await expect(volet.locator('w-cagnotte-tour')).toContainText(`${NOM} Mat. 102`);
  // The screen shows a label, the record holds an id: this ties « Mat. 102 » to the second Fatou.
  expect(mars()?.membreId).toBe(seconde);

  await bouton(volet, `Cotiser pour ${NOM}, Mat. 102`).click();
  await bouton(volet, 'Enregistrer').click();
  const sienne = volet.locator('w-versements-tontine .w-ligne', { hasText: 'Mat. 102' });
  await expect(sienne).toContainText('Versé');
  // An array given to `toMatchObject` must also have the same length, so this excludes a second
  // payment in the first Fatou's name.
  expect(mars()?.versements).toMatchObject([{ membreId: seconde, montant: 10_000 }]);

  await bouton(volet, 'Tegui · remettre la cagnotte').click();
  const remise = volet.locator('w-tontine-remise').first();
  await expect(remise).toContainText(`Montant remis à ${NOM} Mat. 102`);
  await bouton(remise, '✓ Confirmer').click();
  await expect(page.getByText(/^Cagnotte de Mars 2026 remise/)).toBeVisible();
  await expect(volet.locator('w-tontine-recu')).toContainText(`${NOM} Mat. 102 doit confirmer`);

  // Dans une tontine, tout membre est superviseur : il voit ces écrans, et les numéros de personne.
  serveur.ecrire('members', DEMO.membreTontine, { profil: 'superviseur' });
  const khady = await serveur.nouvellePage('membreTontine', '/g/tontine?t=fatou');
  const vue = khady.getByRole('dialog', { name: 'Les Fatou' });
  await bouton(vue, 'Les tirages').click();
  await expect(vue.locator('w-tours-tontine')).toContainText(NOM);
  // The dot in `77.100` accepts any character between the digits, including a non-breaking space.
  // The names are awaited just above, so this does not pass merely because the view is still
  // empty.
  await expect(vue).not.toContainText(/Mat\.|77.100/);
});

test('sans matricule, le numéro dit laquelle des deux a payé, et laquelle rembourse', async ({
  page,
  serveur,
}) => {
  const groupeId = GROUPES.association.id;
  ajouterFatou(serveur, groupeId);
  const numero = '77 100 00 02';
  // A granted loan already in the group serves as the model for both new ones. The test needs at
  // least one.
  const enCours = serveur.lire<Pret>('prets', groupeId).find((p) => p.statut === 'accorde')!;
  const prete = serveur.magasin.champs('prets', enCours.id);
  for (const id of IDS) {
    const sien = { groupeId, membreId: id + groupeId, membreNom: NOM };
    const paiement = { type: 'cotisation', annee: 2026, mois: ['Mars'], montant: 2000 };
    const lien = { statut: 'en_attente', fournisseur: 'wave-lien', moyen: 'wave-lien' };
    const creeLe = { __ts: serveur.horloge.maintenant() };
    serveur.ecrire('paiements', `paiement${id}`, { ...sien, ...paiement, ...lien, creeLe });
    // The order of the spreads matters: `sien` replaces the model's member, then the matricule and
    // the repayments are emptied. Both loans thus start from zero and differ by member.
    serveur.ecrire('prets', `pret${id}`, { ...prete, ...sien, matricule: '', remboursements: [] });
  }
  const seconde = { membreId: IDS[1] + groupeId };

  await serveur.connecter(page, 'association');
  const ligne = page.getByRole('listitem').filter({ hasText: `${NOM} ${numero}` });
  await bouton(ligne, `Valider le paiement de ${NOM}, ${numero}`).click();
  await expect(ligne).toHaveCount(0);
  const recues = serveur.lire<Cotisation>('cotisations', groupeId);
  // Other members may have contributions here, so the list is first cut down to the two Fatou.
  // Exactly one must remain, the second's.
  expect(recues.filter(({ membreId }) => membreId?.startsWith('fatou'))).toMatchObject([seconde]);

  await page.goto('/g/prets');
  await page.getByRole('tab', { name: 'En cours' }).click();
  await bouton(page, new RegExp(`${NOM} ${numero}`)).click();
  const volet = page.getByRole('dialog', { name: NOM });
  await expect(volet.locator('.tete')).toContainText(numero);
  await expect(volet.getByText(`de ${NOM} ${numero}`)).toBeVisible();
  await bouton(volet, 'Remboursement').click();
  await expect(volet.getByText('Remboursements · 1')).toBeVisible();
  const rendus = serveur
    .lire<Pret>('prets', groupeId)
    .filter(({ id }) => id.startsWith('pretfatou'));
  // Nothing on pretfatou1, one repayment on pretfatou2. Counting both also shows that the first
  // loan was left alone.
  expect(rendus.map((p) => p.remboursements?.length)).toEqual([0, 1]);
});
