/*
 * Tests how receipts are created, answered and settled, with a bench opened afresh for each test.
 * Payments are written straight into the store, small helpers send the requests as a chosen
 * person, and others read back what was stored, so that the answer and the stored state are
 * checked apart. Deadlines are reached by moving the bench's clock, after which the tasks of the
 * minute are run by hand.
 */
import type { Recu } from '../../commun/regles/argent/recus.ts';
import { avecId, type Champs } from '../../commun/regles/documents.ts';
import type { Cotisation } from '../../commun/regles/enregistrements.ts';
import { ouvrirBanc, type Banc } from '../banc.ts';
import { chaqueMinute } from '../chaque-minute.ts';
import { DEMO, GROUPES } from '../semence/index.ts';

const groupeId = GROUPES.dahira.id;
const UN_JOUR = 86_400_000;
let banc: Banc;

/**
 * The HTTP status is written last and wins over any statut in the body. A receipt's own status is
 * therefore read with recu, not from this answer.
 */
const demander = async (qui: string | null, action: string, corps: Champs) => {
  const reponse = await banc.demander(qui, '/.netlify/functions/recu', { action, ...corps });
  return { ...reponse.corps, statut: reponse.statut } as Champs & { statut: number };
};

/** Un mois de 2027, que la semence n'a pas payé. */
const payer = (mois: string, champs: Partial<Cotisation> = {}) => {
  const membreId = champs.membreId ?? DEMO.membre;
  // The id varies with the member and the month alone: paying the same month again writes to the
  // same document, which the test of repeated decisions uses. A groupeId given in champs changes
  // the document's field but not its id.
  const id = `cot_${groupeId}_${membreId}_2027_${mois}`;
  const data = { groupeId, membreId, mois, montant: 2000, date: '2027-01-01', type: 'Espèces' };
  banc.serveur.magasin.ecrire([
    { collection: 'cotisations', id, type: 'set', data: { ...data, ...champs } },
  ]);
  return id;
};
const creer = (cotisationIds: string[], membreId: string = DEMO.membre) =>
  demander('tresoriere', 'creer', { groupeId, membreId, cotisationIds });
const recu = (id: unknown) => avecId<Recu>(banc.serveur.magasin.lire('recus', String(id)));
const cotisation = (id: string) => banc.serveur.magasin.champs('cotisations', id);
/**
 * Deletes through the write route and not through magasin, since the effect of that route on the
 * receipt is what gets tested.
 */
const annuler = (id: string) =>
  banc.demander('admin', '/api/bd/ecrire', {
    ops: [{ collection: 'cotisations', id, type: 'delete' }],
  });
const repondre = (recuId: unknown, reponse: string, motif = '', qui = 'membre') =>
  demander(qui, 'repondre', { recuId, reponse, motif });
const decider = (recuId: unknown, decision: string, qui = 'admin') =>
  demander(qui, 'decider', { recuId, decision });

beforeEach(async () => void (banc = await ouvrirBanc()));
afterEach(() => banc.serveur.fermer());

it('numérote les reçus, et rend le même pour les mêmes versements', async () => {
  const ids = [payer('Janvier'), payer('Février', { montant: 3000 })];
  const premier = await creer(ids);
  const numero = Number(premier['numero']);
  expect(premier['total']).toBe(5000);
  // Reversed, the ids still find the first receipt, since recuCommun doesn't look at their order.
  // The repeat takes no number either: the next receipt gets numero + 1.
  expect(await creer([...ids].reverse())).toEqual(premier);
  expect(cotisation(ids[0]!)).toMatchObject({ recuId: premier['id'], recuNumero: numero });
  expect(recu(premier['id'])).toMatchObject({
    membreId: DEMO.membre,
    membreNom: 'Khady Diop',
    parNom: 'Awa Fall',
    statut: 'attente',
    lignes: [{ cotisationId: ids[0] }, { cotisationId: ids[1], nature: 'mensuelle' }],
  });
  expect(await creer([payer('Mars')])).toMatchObject({ numero: numero + 1 });
  expect(await creer([...ids, payer('Avril')])).toMatchObject({ statut: 409 });
});

// Each case spoils one condition. The payment of the other group is refused while it is being
// read, the other two by the check on payer and mode.
it.each([
  { cas: 'd’une personne qui n’est pas liée', champs: { membreId: DEMO.superviseur } },
  { cas: 'payé par Wave', champs: { type: 'Wave' } },
  { cas: 'd’un autre groupe', champs: { groupeId: GROUPES.tontine.id } },
])('refuse le versement $cas', async ({ champs }) => {
  const id = payer('Janvier', champs);
  expect(await creer([id])).toMatchObject({ statut: 409 });
  expect(cotisation(id)).not.toHaveProperty('recuId');
});

it('le trésorier ne se fait pas de reçu à lui-même', async () => {
  const id = payer('Janvier', { membreId: DEMO.tresoriere });
  expect(await creer([id], DEMO.tresoriere)).toMatchObject({ statut: 403 });
});

it('le membre répond une fois : redire la même chose réussit, le contraire est refusé', async () => {
  const { id } = await creer([payer('Janvier')]);
  expect(await repondre(id, 'confirme', '', 'superviseur')).toMatchObject({ statut: 403 });
  // The first answer changes the receipt, the second finds it already contested and succeeds
  // without effect, the third contradicts it. The single notice checked below shows that the
  // repeat didn't warn the administrator again.
  for (const [reponse, statut] of [
    ['conteste', 200],
    ['conteste', 200],
    ['confirme', 409],
  ] as const) {
    expect(await repondre(id, reponse, ' Rien remis ')).toMatchObject({ statut });
  }
  expect(recu(id)).toMatchObject({ statut: 'conteste', motif: 'Rien remis' });
  const avis = banc.serveur.magasin.chercher({
    collection: 'rappels',
    filtres: [['membreId', '==', DEMO.admin]],
  });
  expect(avis.map(({ data }) => [data['titre'], data['lien']])).toEqual([
    ['Reçu contesté', `/g/cotisations?groupe=${groupeId}`],
  ]);
});

it('sans réponse en 24 heures, le reçu est validé ; le contester alors se refuse', async () => {
  // Both receipts are created before the clock moves, and each is validated by its own path: un by
  // the late answer, deux by chaqueMinute.
  const [{ id: un }, { id: deux }] = [
    await creer([payer('Janvier')]),
    await creer([payer('Février')]),
  ];
  banc.horloge.avancer(UN_JOUR + 1);
  // This refusal still leaves the receipt validated, because repondre throws it after its
  // transaction. That is why the confirmation that follows succeeds.
  expect(await repondre(un, 'conteste')).toMatchObject({ statut: 409, code: 'delai' });
  expect(await repondre(un, 'confirme')).toMatchObject({ statut: 200 });
  chaqueMinute(banc.serveur);
  for (const id of [un, deux]) expect(recu(id)).toMatchObject({ statut: 'confirme', auto: true });
});

it('une tâche de la minute qui échoue se signale, et ne retient pas les autres', async () => {
  const { id } = await creer([payer('Janvier')]);
  banc.horloge.avancer(UN_JOUR + 1);
  const panne = new Error('disque plein');
  // With chercher failing, the task of the tontine draws reports the error, while the validation
  // of receipts must still get through. The spy is removed before the checks.
  const lecture = vi.spyOn(banc.serveur.magasin, 'chercher').mockImplementation(() => {
    throw panne;
  });
  const signalees: unknown[] = [];
  chaqueMinute(banc.serveur, (tache, erreur) => signalees.push([tache, erreur]));
  lecture.mockRestore();
  expect(signalees).toEqual([['Tirages des tontines', panne]]);
  expect(recu(id)).toMatchObject({ statut: 'confirme', auto: true });
});

it('l’administrateur tranche une fois, et les versements annulés quittent la caisse', async () => {
  const ids = [payer('Janvier'), payer('Février')];
  const { id, numero } = await creer(ids);
  expect(await decider(id, 'annule')).toMatchObject({ statut: 409 });
  await repondre(id, 'conteste');
  expect(await decider(id, 'annule', 'tresoriere')).toMatchObject({ statut: 403 });
  const prise = { statut: 200, parNom: 'Mamadou Ndiaye' };
  expect(await decider(id, 'annule')).toEqual(prise);
  expect(ids.map(cotisation)).toEqual([null, null]);
  // Payé de nouveau, le mois reprend son id : la même décision renvoyée n'y touche pas.
  payer('Janvier');
  expect(await decider(id, 'annule')).toEqual(prise);
  expect(cotisation(ids[0]!)).not.toBeNull();
  expect(await decider(id, 'maintenu')).toMatchObject({ statut: 409, code: 'deja-decide' });
  // Two payments of 2000: the total stays on a receipt cancelled by decision, whereas a payment
  // deleted on its own lowers it.
  expect(recu(id)).toMatchObject({ statut: 'annule', total: 4000 });
  // The space after the number keeps receipt 1 from also matching receipt 12. One line is expected
  // although the decision was sent again.
  const lignes = banc.serveur.magasin
    .chercher({ collection: 'journal', filtres: [['groupeId', '==', groupeId]] })
    .filter(({ data }) => String(data['texte']).startsWith(`Reçu n° ${String(numero)} `));
  expect(lignes.map(({ data }) => data['type'])).toEqual(['suppression']);
  // Both payments belong to the same member, who must get one notice and not one for each payment.
  const dits = banc.serveur.magasin
    .chercher({ collection: 'rappels', filtres: [['membreId', '==', DEMO.membre]] })
    .filter(({ data }) => String(data['texte']).endsWith(': les versements sont annulés.'));
  expect(dits).toHaveLength(1);
});

it('maintenu, un reçu contesté garde ses versements', async () => {
  const janvier = payer('Janvier');
  const { id } = await creer([janvier]);
  await repondre(id, 'conteste');
  expect(await decider(id, 'maintenu')).toMatchObject({ statut: 200 });
  expect(await decider(id, 'annule')).toMatchObject({ statut: 409, code: 'deja-decide' });
  expect([recu(id).statut, cotisation(janvier)?.['recuId']]).toEqual(['maintenu', id]);
});

it('un versement annulé quitte son reçu, qui s’annule avec le dernier', async () => {
  const [janvier, fevrier] = [payer('Janvier'), payer('Février', { montant: 3000 })];
  const { id } = await creer([janvier, fevrier]);
  // The total falls from 5000 to 2000 when the 3000 payment goes. Once the last payment goes, the
  // receipt is cancelled with no decision recorded, which is what makes repondre refuse both
  // answers.
  await annuler(fevrier);
  expect(recu(id)).toMatchObject({ total: 2000, lignes: [{ cotisationId: janvier }] });
  await annuler(janvier);
  expect(recu(id).statut).toBe('annule');
  // Son téléphone le montrait encore : rien ne doit lui dire qu'il l'a contesté.
  for (const reponse of ['confirme', 'conteste']) {
    expect(await repondre(id, reponse)).toMatchObject({ statut: 409, code: 'annule' });
  }
});
