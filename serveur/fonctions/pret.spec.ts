/*
 * Follows loans through the HTTP function, from the request to the last repayment, including
 * refusals, cancellations and resent requests. Each test starts from a fresh bench where the
 * group's interest rate has just been switched on, then plays the borrower, the treasurer or the
 * admin in turn. The loan is read back from the store rather than trusted from the answer. Notices
 * and journal lines are checked too, since a resent request must not produce them twice.
 */
import type { Champs } from '../../commun/regles/documents.ts';
import type { Pret } from '../../commun/regles/prets/enregistrements.ts';
import { ouvrirBanc, type Banc } from '../banc.ts';
import { DEMO, GROUPES } from '../semence/index.ts';

// Le 10 mars 2026, dans un groupe qui prête à 5 %.
const groupeId = GROUPES.dahira.id;
let banc: Banc;

/**
 * `corps` comes last, so a test can override the group as well as add its own fields.
 */
const demander = (qui: string | null, action: string, corps: Champs = {}) =>
  banc.demander(qui, '/.netlify/functions/pret', { action, groupeId, ...corps });
/**
 * At 5 % these 100 000 make 105 000, or three instalments of 35 000 from April to June 2026.
 */
const demande = { montant: 100_000, duree: 3, debut: '2026-04', motif: 'Rentrée scolaire' };

const pretsDe = (uid: string) =>
  banc.serveur.magasin
    .chercher({ collection: 'prets', filtres: [['membreId', '==', uid]] })
    .map(({ id, data }): Pret => ({ ...data, id }));
/**
 * Takes the first loan found, which suits these tests because a member has at most one here. It is
 * `undefined` at run time if there is none.
 */
const pretDe = (uid: string) => pretsDe(uid)[0]!;

/** Khady a demandé ; l'administrateur a accordé. */
const accorder = async () => {
  // Later steps need the id, which the answer does not give, so it is read from the store.
  await demander('membre', 'demander', demande);
  const pretId = pretDe(DEMO.membre).id;
  await demander('admin', 'decider', { pretId, decision: 'accorder', mode: 'Wave', motif: '' });
  return pretId;
};
/**
 * Exactly one instalment. Its fixed `envoiId` makes a second sending of this object count as the
 * same repayment.
 */
const versement = {
  montant: 35_000,
  date: '2026-03-10',
  mode: 'Espèces',
  envoiId: 'premier-envoi',
};

beforeEach(async () => {
  banc = await ouvrirBanc();
  // The rate is set here so that the expected totals do not depend on the seed's own settings.
  const prets = { tauxActif: true, taux: 5 };
  banc.serveur.magasin.ecrire([
    { collection: 'groupes', id: groupeId, type: 'update', data: { prets } },
  ]);
});
afterEach(() => banc.serveur.fermer());

it('garde une seule demande, aux conditions du groupe, même renvoyée', async () => {
  const { corps } = await demander('membre', 'demander', demande);
  expect(corps['simulation']).toMatchObject({ total: 105_000, mensualite: 35_000, fin: '2026-06' });
  // The second answer is rebuilt from the stored loan, and must equal the one calculated the first
  // time.
  expect((await demander('membre', 'demander', demande)).corps).toEqual(corps);
  // Another amount makes it a different request, refused while the first is still waiting.
  const autre = await demander('membre', 'demander', { ...demande, montant: 5000 });
  expect([autre.statut, pretsDe(DEMO.membre).length]).toEqual([409, 1]);
  expect(pretDe(DEMO.membre)).toMatchObject({ statut: 'demande', membreNom: 'Khady Diop' });
});

it.each<{ cas: string; qui: string | null; corps?: Champs; statut: number }>([
  { cas: 'sans session', qui: null, statut: 401 },
  { cas: 'd’un autre groupe', qui: 'membreTontine', statut: 403 },
  { cas: 'au-delà de la durée', qui: 'membre', corps: { duree: 13 }, statut: 409 },
  { cas: 'montant en texte', qui: 'membre', corps: { montant: 'beaucoup' }, statut: 409 },
])('refuse une demande $cas', async ({ qui, corps, statut }) => {
  expect((await demander(qui, 'demander', { ...demande, ...corps })).statut).toBe(statut);
  // The refused request must leave no loan at all, not even a draft.
  expect(pretsDe(DEMO.membre)).toEqual([]);
});

it('laisse un autre responsable décider, une fois, et prévient l’emprunteur', async () => {
  await demander('tresoriere', 'demander', demande);
  const decision = { pretId: pretDe(DEMO.tresoriere).id, decision: 'accorder', mode: 'Wave' };
  // The treasurer manages the group but is the borrower here, while the other two may not decide.
  // All three refusals leave the request open for the admin.
  for (const qui of ['tresoriere', 'membre', 'superviseur']) {
    expect((await demander(qui, 'decider', decision)).statut).toBe(403);
  }
  expect((await demander('admin', 'decider', decision)).statut).toBe(200);
  // Even the opposite decision is refused: the first answer stands.
  expect((await demander('admin', 'decider', { ...decision, decision: 'refuser' })).statut).toBe(
    409,
  );
  // Ses remboursements aussi, un autre les enregistre.
  const rembourser = { pretId: decision.pretId, ...versement };
  // Being a manager is not enough, since she would be recording money received on her own loan.
  expect((await demander('tresoriere', 'rembourser', rembourser)).statut).toBe(403);
  expect(pretDe(DEMO.tresoriere)).toMatchObject({
    statut: 'accorde',
    decision: { parNom: 'Mamadou Ndiaye' },
    versement: { mode: 'Wave', le: expect.any(Number) as number },
  });
  const filtres: [string, '==', string][] = [
    ['membreId', '==', DEMO.tresoriere],
    ['titre', '==', 'Prêt accordé'],
  ];
  // Trésorière, elle le retrouve dans l'espace de gestion.
  expect(
    banc.serveur.magasin.chercher({ collection: 'rappels', filtres }).map((r) => r.data['lien']),
  ).toEqual([`/g/prets?pret=${pretDe(DEMO.tresoriere).id}&groupe=${groupeId}`]);
});

it('prévient les responsables, puis l’emprunteur, et tient le journal, chaque fois une seule fois', async () => {
  const pretId = await accorder();
  const rembourser = { pretId, ...versement };
  await demander('tresoriere', 'rembourser', rembourser);
  // The same `envoiId` again: no second repayment, notice or journal line may follow.
  await demander('tresoriere', 'rembourser', rembourser);
  const remboursementId = pretDe(DEMO.membre).remboursements?.[0]?.id;
  await demander('admin', 'annuler-remboursement', { pretId, remboursementId });

  // The filter on the titles leaves out the seed's other reminders, so the lists below hold loan
  // notices only.
  const avis = (uid: string) =>
    banc.serveur.magasin
      .chercher({ collection: 'rappels', filtres: [['membreId', '==', uid]] })
      .map(({ data }) => data['titre'])
      .filter((titre) => /[Pp]r[êe]t|Remboursement/.test(String(titre)));
  // The admin granted the loan and the treasurer recorded the repayment, yet both received just
  // the initial request. What follows is sent to the borrower.
  expect(avis(DEMO.admin)).toEqual(['Demande de prêt']);
  expect(avis(DEMO.tresoriere)).toEqual(['Demande de prêt']);
  expect(avis(DEMO.superviseur)).toEqual([]);
  expect(avis(DEMO.membre).sort()).toEqual([
    'Prêt accordé',
    'Remboursement annulé',
    'Remboursement enregistré',
  ]);
  const journal = banc.serveur.magasin
    .chercher({ collection: 'journal', filtres: [['groupeId', '==', groupeId]] })
    .map(({ data }) => `${data['parNom'] as string} : ${data['texte'] as string}`)
    .filter((ligne) => ligne.includes('Khady Diop'));
  // Amounts are formatted with no-break spaces, replaced here to keep the expected lines readable.
  // Sorting avoids relying on the order in which the store returns them.
  expect(journal.map((ligne) => ligne.replace(/\u00a0/g, ' ')).sort()).toEqual([
    'Awa Fall : Remboursement de Khady Diop : 35 000 FCFA (Espèces)',
    'Mamadou Ndiaye : Prêt de 100 000 FCFA accordé à Khady Diop (Wave)',
    'Mamadou Ndiaye : Remboursement de Khady Diop annulé : 35 000 FCFA du 10/03/2026',
  ]);
});

it('accordé après son premier mois, un prêt n’est pas en retard le jour même', async () => {
  await demander('membre', 'demander', demande);
  const pretId = pretDe(DEMO.membre).id;
  // The request asked for April, and the clock now moves to 2 June before the decision.
  banc.horloge.regler('2026-06-02T09:00:00Z');
  await demander('admin', 'decider', { pretId, decision: 'accorder', mode: 'Wave', motif: '' });
  const { debut, echeancier } = pretDe(DEMO.membre);
  // The three instalments move together to July, August and September: the duration is kept and
  // none is already due on the day of the grant.
  expect([debut, echeancier?.map(({ mois }) => mois)]).toEqual([
    '2026-07',
    ['2026-07', '2026-08', '2026-09'],
  ]);
});

it('compte une fois un remboursement renvoyé, solde le prêt, et le rouvre', async () => {
  const pretId = await accorder();
  const rembourser = (corps: Champs) =>
    demander('tresoriere', 'rembourser', { pretId, ...versement, ...corps });
  await rembourser({});
  expect((await rembourser({})).statut).toBe(200);
  expect(pretDe(DEMO.membre).remboursements).toHaveLength(1);
  // After 35 000 of the 105 000, 70 000 remain, so 70 001 is one franc too many. The new `envoiId`
  // ensures that the amount is what gets judged.
  expect((await rembourser({ montant: 70_001, envoiId: 'deuxieme-envoi' })).corps['erreur']).toBe(
    'Le reste à rembourser est de 70\u00a0000 FCFA.',
  );
  // The refused attempt did not use up its `envoiId`: the same one now serves for the right
  // amount.
  await rembourser({ montant: 70_000, envoiId: 'deuxieme-envoi' });
  expect(pretDe(DEMO.membre).statut).toBe('solde');

  const annulation = { pretId, remboursementId: pretDe(DEMO.membre).remboursements?.[1]?.id };
  // The treasurer may record repayments, but cancelling one is reserved for the admin.
  expect((await demander('tresoriere', 'annuler-remboursement', annulation)).statut).toBe(403);
  expect((await demander('admin', 'annuler-remboursement', annulation)).statut).toBe(200);
  // One repayment of 35 000 remains, so the settled loan is open again.
  expect(pretDe(DEMO.membre)).toMatchObject({ statut: 'accorde', remboursements: [{}] });
});

// The loan is granted on 10 March. The 12th is beyond the one day of tolerance after today, and
// the 8th beyond the one day before the loan. 30 February does not exist, and 'hier' is not a
// date. The last case has no sending id at all.
it.each([
  { date: '2026-03-12' },
  { date: '2026-03-08' },
  { date: '2026-02-30' },
  { date: 'hier' },
  { mode: 'Troc' },
  { montant: 0 },
  { envoiId: undefined },
])('refuse un remboursement : %o', async (corps) => {
  const pretId = await accorder();
  const { statut } = await demander('admin', 'rembourser', { pretId, ...versement, ...corps });
  expect(statut).not.toBe(200);
  // The list stays empty rather than absent, because a request is created with `remboursements:
  // []`.
  expect(pretDe(DEMO.membre).remboursements).toEqual([]);
});

it('laisse l’emprunteur seul retirer sa demande, tant que personne n’a décidé', async () => {
  await demander('membre', 'demander', demande);
  const pretId = pretDe(DEMO.membre).id;
  // Even the admin may not withdraw it: a manager refuses a request, the borrower cancels it.
  expect((await demander('admin', 'annuler', { pretId })).statut).toBe(403);
  expect((await demander('membre', 'annuler', { pretId })).statut).toBe(200);
  expect(pretDe(DEMO.membre).statut).toBe('annule');
  const decision = { pretId, decision: 'accorder', mode: 'Wave' };
  // A withdrawn request can no longer be granted, even by someone with the right to decide.
  expect((await demander('admin', 'decider', decision)).statut).toBe(409);
});
