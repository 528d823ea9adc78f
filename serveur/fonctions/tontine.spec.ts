/*
 * Exercises the tontine endpoint by sending it requests as demo people, then reading the stored
 * record to see what changed. A bench is opened before each test and its server closed afterwards,
 * and each test starts with a three-person tontine already created by the admin. Its id lives in
 * the shared `tontineId`, which the request helper puts in each body and `fiche` uses to read the
 * record. Tests move the bench clock by hand to reach deadlines, and write straight to the store
 * for states the requests do not produce here. The automatic draws are run by calling
 * `passerLesTegui` directly.
 */
import type { Champs } from '../../commun/regles/documents.ts';
import { JOUR_MS } from '../../commun/regles/mois/durees.ts';
import type { Tontine } from '../../commun/regles/tontine/enregistrements.ts';
import { cagnotteAttendue } from '../../commun/regles/tontine/versements.ts';
import { IMAGE_ESSAI, ouvrirBanc, type Banc } from '../banc.ts';
import { DEMO, GROUPES, type NomDemo } from '../semence/index.ts';
import { passerLesTegui } from '../tontine/tegui.ts';

// Le 10 mars 2026 ; date limite le 15 : le Tegui de mars est encore devant.
const KHADY = DEMO.membreTontine;
const groupeId = GROUPES.tontine.id;
let banc: Banc;
/**
 * Ids of the group's members other than Khady, in the order the store returns them. The first two
 * join the tontine, while indexes 2 and 3 serve as outsiders to add, so the seed needs at least
 * four of them.
 */
let autres: string[];
/**
 * Reassigned by each `creer`, so after a second creation all the helpers below address the new
 * tontine.
 */
let tontineId: string;

// Un jeton neuf à chaque demande : un cycle dure plus qu'une session.
const demander = async (qui: NomDemo | null, action: string, corps: Champs = {}) =>
  banc.demander(qui && (await banc.jeton(qui)), '/.netlify/functions/tontine', {
    action,
    tontineId,
    ...corps,
  });
/**
 * Checks for status 200 before handing back the body, so a refused setup step stops the test there
 * instead of distorting a later assertion.
 */
const reussir = async (qui: NomDemo, action: string, corps?: Champs) => {
  const reponse = await demander(qui, action, corps);
  expect(reponse).toMatchObject({ statut: 200 });
  return reponse.corps;
};
/**
 * Looks the record up at each call; call it again after a request rather than relying on an
 * earlier result.
 */
const fiche = () => banc.serveur.magasin.champs('tontines', tontineId) as unknown as Tontine;
const mars = () => fiche().tours[0]!;
/**
 * Valid creation input: three participants at 5000 give a pot of 15,000, and three months from
 * March end in May. `corps` is spread last, so a test overrides just the fields it names.
 */
const saisie = (corps: Champs = {}) => ({
  groupeId,
  nom: 'Tontine des femmes',
  montant: 5000,
  jourLimite: 15,
  duree: { n: 3, unite: 'mois' },
  mode: 'affectation',
  debut: '2026-03',
  participants: [KHADY, autres[0], autres[1]],
  ...corps,
});
const creer = async (corps?: Champs) => {
  tontineId = (await reussir('admin', 'creer', saisie(corps)))['tontineId'] as string;
};
/**
 * By default the submission id is built from member and month, so repeating the same call counts
 * as resending the same payment. Pass the third argument to imitate a clash between two different
 * payments.
 */
const verser = (membreId: string | undefined, mois = '2026-03', envoiId = `${membreId}${mois}`) =>
  demander('admin', 'verser', { membreId, mois, montant: 5000, mode: 'Wave', envoiId });

// The order matters: `autres` is read from the bench's store, and `creer` needs both the bench and
// the first two entries of `autres`.
beforeEach(async () => {
  banc = await ouvrirBanc();
  autres = banc.serveur.magasin
    .chercher({ collection: 'members', filtres: [['groupeId', '==', groupeId]] })
    .map((m) => m.id)
    .filter((id) => id !== KHADY);
  tontineId = '';
  await creer();
});
afterEach(() => banc.serveur.fermer());

it('crée un tour par participant, ses noms et ses parts, et prévient chacun, une seule fois', async () => {
  const [premiere, { creeMs }] = [tontineId, fiche()];
  expect(creeMs).toBeGreaterThan(0);
  // A minute passes so that the second creation carries another timestamp. It must still be
  // recognised as the first one and give back the same id.
  banc.horloge.avancer(60_000);
  await creer();
  expect(tontineId).toBe(premiere);
  await reussir('admin', 'modifier', saisie());
  expect(fiche().creeMs).toBe(creeMs);
  expect(fiche().tours.map((t) => t.mois)).toEqual(['2026-03', '2026-04', '2026-05']);
  expect(fiche().noms[KHADY]).toBe('Khady Diop');
  expect(cagnotteAttendue(fiche())).toBe(15_000);
  // The single message expected here covers three requests: the creation, its repeat, and a
  // modification that changes nothing.
  const filtres: [string, '==', string][] = [['membreId', '==', KHADY]];
  const avis = banc.serveur.magasin.chercher({ collection: 'rappels', filtres });
  expect(avis).toHaveLength(1);
  expect(avis[0]?.data['texte']).toContain('5\u00a0000 FCFA par tour, à partir de mars 2026');
  expect(avis[0]?.data['lien']).toBe(`/m/tontine?t=${tontineId}`);
});

// `toString` is an unknown action that exists on every plain object through its prototype, so
// looking it up carelessly in a table of actions would find a function. It must be answered 400
// like any other unknown name.
it.each<{ cas: string; qui: NomDemo | null; action?: string; corps?: Champs; statut: number }>([
  { cas: 'sans session', qui: null, statut: 401 },
  { cas: 'participante', qui: 'membreTontine', statut: 403 },
  { cas: 'trésorière d’un autre groupe', qui: 'tresoriere', statut: 403 },
  { cas: 'participant étranger au groupe', qui: 'admin', statut: 409 },
  { cas: 'action inconnue', qui: 'admin', action: 'toString', statut: 400 },
])('refuse de changer la tontine : $cas', async ({ qui, action = 'modifier', statut }) => {
  // `DEMO.membre` is not in this group. The same body is used for each case, but just the plain
  // admin `modifier` gets far enough to be refused with 409 for that participant; the others fail
  // on session, rights or action name.
  const corps = saisie({ participants: [KHADY, DEMO.membre] });
  expect((await demander(qui, action, corps)).statut).toBe(statut);
  expect(fiche().participants).toHaveLength(3);
});

describe('un versement', () => {
  it('renvoyé après une réponse perdue, même un mois plus tard, ne compte qu’une fois', async () => {
    expect((await verser(KHADY)).statut).toBe(200);
    // Moves from 10 March to 10 April. The resent payment is still accepted, yet March keeps one
    // entry with its first date, 2026-03-10.
    banc.horloge.avancer(31 * JOUR_MS);
    expect((await verser(KHADY)).statut).toBe(200);
    expect(mars().versements).toMatchObject([
      { membreId: KHADY, montant: 5000, date: '2026-03-10', parNom: 'Mamadou Ndiaye' },
    ]);
    // The same submission id with another member is a conflict, not a repeat: answering 200 would
    // tell the sender that a payment was recorded when it was not.
    expect((await verser(autres[0], '2026-03', `${KHADY}2026-03`)).statut).toBe(409);
  });

  it('déjà enregistré par un autre responsable refuse tout le lot', async () => {
    await verser(KHADY, '2026-04');
    // March is free and April already paid. The batch has to be checked before anything is kept,
    // otherwise March would be recorded although the request was refused.
    const lot = ['2026-03', '2026-04'].map((mois) => ({ mois, montant: 5000 }));
    const corps = { membreId: KHADY, mode: 'Espèces', lot, envoiId: 'lot-de-khady' };
    expect((await demander('admin', 'verser', corps)).corps).toEqual({
      code: 'deja-paye',
      erreur: 'Avril 2026 est déjà versé.',
    });
    expect(mars().versements).toEqual([]);
  });

  it.each([
    { montant: 0 },
    { montant: 10.5 },
    { montant: '5000' },
    { mode: 'Chèque' },
    { mois: '2026-12' },
    { membreId: 'inconnu' },
    { envoiId: '' },
  ])('refusé : %o', async (corps) => {
    // Valid on its own, so each refusal comes from the one field the case replaces. For instance
    // `2026-12` falls outside the March to May tours.
    const bon = {
      membreId: KHADY,
      mois: '2026-03',
      montant: 5000,
      mode: 'Wave',
      envoiId: 'essai-1',
    };
    expect((await demander('admin', 'verser', { ...bon, ...corps })).statut).not.toBe(200);
    expect(mars().versements).toEqual([]);
  });
});

it('mène un cycle jusqu’au suivant, et garde l’argent dans l’historique', async () => {
  const { participants, creeMs } = fiche();
  // Each month is played on the 16th, the day after the deadline: participant number i receives
  // tour i, all three pay 5000, and 14,000 of the 15,000 collected is handed over.
  for (const [i, { mois }] of fiche().tours.entries()) {
    banc.horloge.regler(`${mois}-16T09:00:00Z`);
    await reussir('admin', 'affecter', { mois, membreId: participants[i] });
    for (const id of participants) expect((await verser(id, mois)).statut).toBe(200);
    const remise = { mois, mode: 'Espèces', montant: 14_000 };
    expect(await reussir('admin', 'remettre', remise)).toEqual({ montant: 14_000 });
  }
  // Après une pause, personne ne doit les mois qui n'ont pas eu lieu.
  banc.horloge.regler('2026-09-20T09:00:00Z');
  await reussir('admin', 'nouveau-cycle');
  // The history keeps both sums: `verse` is 3 months × 3 people × 5000 = 45,000, and `total` is 3
  // handovers × 14,000 = 42,000. The next cycle starts in October, after the pause, not in June
  // right after the old one, and `creeMs` survives the change.
  expect(fiche()).toMatchObject({
    creeMs,
    cycle: 2,
    debut: '2026-10',
    historique: [
      { cycle: 1, debut: '2026-03', fin: '2026-05', nb: 3, total: 42_000, verse: 45_000 },
    ],
  });
  // Le nouveau cycle n'a pas commencé, mais l'ancien compte dans la caisse.
  expect((await demander('admin', 'supprimer')).statut).toBe(409);
});

it('remet au plus ce qui est collecté, et ne rouvre que la dernière remise', async () => {
  await reussir('admin', 'affecter', { mois: '2026-03', membreId: KHADY });
  await verser(KHADY);
  // One franc more than the 5000 Khady has paid. The limit is the money collected so far, not the
  // 15,000 expected once everyone has paid.
  const remise = { mois: '2026-03', mode: 'Espèces', montant: 5001 };
  expect((await demander('admin', 'remettre', remise)).corps['erreur']).toContain('5\u00a0000');
  await reussir('admin', 'remettre', { ...remise, montant: 5000 });
  const versementId = mars().versements?.[0]?.id;
  const annuler = { mois: '2026-03', versementId };
  // A payment cannot be withdrawn while the pot that contains it is handed over. The handover has
  // to be undone first, which leaves the beneficiary in place, and then the same request succeeds.
  expect((await demander('admin', 'annuler-versement', annuler)).statut).toBe(409);
  await reussir('admin', 'annuler-remise', { mois: '2026-03' });
  expect(mars()).toMatchObject({ membreId: KHADY, statut: '', remis: null });
  await reussir('admin', 'annuler-versement', annuler);
  expect(mars().versements).toEqual([]);
});

it('laisse la bénéficiaire confirmer sa cagnotte, avec une preuve gardée à part', async () => {
  await reussir('admin', 'affecter', { mois: '2026-03', membreId: KHADY });
  const preuve = IMAGE_ESSAI;
  const recu = { mois: '2026-03', preuve };
  // Nobody has paid yet, so there is no pot to confirm and the answer is 409, even with a valid
  // proof.
  expect((await demander('membreTontine', 'recu', recu)).statut).toBe(409);
  for (const id of fiche().participants) await verser(id);
  expect((await demander('membreTontine', 'recu', { ...recu, preuve: '<svg>' })).statut).toBe(400);
  await reussir('membreTontine', 'recu', recu);
  // Sent twice on purpose: a repeated confirmation must succeed as well.
  await reussir('membreTontine', 'recu', recu);
  // No `remettre` was sent: confirming reception records the handover itself, for the full 3 ×
  // 5000 and in the beneficiary's name. The tour holds the proof as a mere `true`, and the image
  // stays out of the tontine record.
  expect(mars()).toMatchObject({
    recu: { par: KHADY, preuve: true },
    statut: 'remis',
    remis: { montant: 15_000, parNom: 'Khady Diop' },
  });
  expect(JSON.stringify(fiche())).not.toContain('UklGRg');
});

it('règle et remet une tontine ancienne d’après les cotisations du groupe', async () => {
  const { magasin } = banc.serveur;
  const dahira = GROUPES.dahira.id;
  // The payers and the participants overlap on one person: `membre` is in both lists, `tresoriere`
  // takes part without a contribution, and `provisoire` contributes without taking part.
  const participants = [DEMO.membre, DEMO.tresoriere];
  const mars2024 = { groupeId: dahira, mois: 'Mars', date: '2024-03-04', montant: 2000 };
  tontineId = 'ancienne';
  // Written directly to the store because `creer` would fill in the fields this old record lacks;
  // it has nothing but its group.
  magasin.ecrire([
    { collection: 'tontines', id: tontineId, type: 'set', data: { groupeId: dahira } },
    ...[DEMO.membre, DEMO.provisoire].map((membreId) => {
      const data = { ...mars2024, membreId };
      return { collection: 'cotisations', id: membreId, type: 'set' as const, data };
    }),
  ]);
  const cycle = { nom: '', mode: 'affectation', debut: '2024-03', participants };
  await reussir('tresoriere', 'modifier', cycle);
  expect(fiche().montants[DEMO.membre]).toBe(2000);
  // The request gave no deadline, so the modification must not invent one for the old record.
  expect(fiche()).not.toHaveProperty('jourLimite');

  await reussir('tresoriere', 'affecter', { mois: '2024-03', membreId: DEMO.membre });
  // Two contributions of 2000 exist for March 2024, but just the participant's counts: 2001 is
  // refused and 2000 accepted.
  const remise = { mois: '2024-03', mode: 'Espèces', montant: 2001 };
  expect((await demander('tresoriere', 'remettre', remise)).statut).toBe(409);
  await reussir('tresoriere', 'remettre', { ...remise, montant: 2000 });
});

describe('un tirage', () => {
  // Runs after the outer hook, so the group then holds two tontines; the different mode keeps this
  // from being taken as a repeat of the first. The helpers follow the new one.
  beforeEach(() => creer({ mode: 'tirage' }));

  it('attend la réception de la cagnotte précédente', async () => {
    expect((await demander('admin', 'tirer', { mois: '2026-04' })).corps['erreur']).toBe(
      "Tirez d'abord le tour de mars 2026.",
    );
    // The draw answers with the winner's name, which must match the stored tour. April is then
    // still blocked, this time because March's pot has not been confirmed.
    const { membreNom } = await reussir('admin', 'tirer', { mois: '2026-03' });
    expect(mars()).toMatchObject({ membreNom, tirage: { par: DEMO.admin } });
    expect((await demander('admin', 'tirer', { mois: '2026-04' })).corps['erreur']).toContain(
      'confirme « J',
    );
  });

  it('ne donne qu’un tour à chacun', async () => {
    for (const { mois } of fiche().tours) {
      await reussir('admin', 'tirer', { mois });
      // Everyone pays and reception is confirmed within each turn of the loop, since the next
      // month's draw would be refused without it.
      for (const id of fiche().participants) await verser(id, mois);
      banc.horloge.regler(`${mois}-20T09:00:00Z`);
      await reussir('admin', 'recu', { mois });
    }
    // Three tours with three distinct ids; anyone drawn twice would bring the size down to 2.
    expect(new Set(fiche().tours.map((t) => t.membreId)).size).toBe(3);
  });
});

it('échange deux bénéficiaires, et refuse deux tours au même', async () => {
  await reussir('admin', 'affecter', { mois: '2026-03', membreId: KHADY });
  expect((await demander('admin', 'affecter', { mois: '2026-04', membreId: KHADY })).statut).toBe(
    409,
  );
  // April is empty, so the swap simply moves Khady there and empties March.
  await reussir('admin', 'echanger', { moisA: '2026-03', moisB: '2026-04' });
  expect(fiche().tours.map((t) => t.membreId)).toEqual(['', KHADY, '']);
  await reussir('admin', 'retirer', { mois: '2026-04' });
  expect(fiche().tours[1]?.membreId).toBe('');
});

it('échange ce que la personne voyait : une fois seulement, et rien d’autre', async () => {
  await reussir('admin', 'affecter', { mois: '2026-03', membreId: KHADY });
  // Carries the beneficiaries shown on screen at the time of the request, which lets the server
  // tell a repeat from a swap based on an outdated view.
  const vu = { moisA: '2026-03', moisB: '2026-04', membreA: KHADY, membreB: '' };
  const echanger = async () => (await demander('admin', 'echanger', vu)).statut;
  // Both calls succeed but the exchange happens once; a second real swap would have put Khady back
  // in March.
  expect([await echanger(), await echanger()]).toEqual([200, 200]);
  expect(fiche().tours.map((t) => t.membreId)).toEqual(['', KHADY, '']);
  // March now has a beneficiary that matches neither what was seen nor the result of the swap, so
  // the same request becomes a conflict.
  await reussir('admin', 'affecter', { mois: '2026-03', membreId: autres[0] });
  expect(await echanger()).toBe(409);
});

describe('l’ajout d’un participant après le début', () => {
  const voter = (choix: string) => demander('membreTontine', 'voter', { choix });
  // A function rather than a constant, because `autres` is filled just before each test. Index 2
  // is the first member who is not yet a participant.
  const nouveaux = () => [autres[2]!];

  beforeEach(() => reussir('admin', 'affecter', { mois: '2026-03', membreId: KHADY }));

  /** Les autres participants n'ont pas de compte dans la démonstration. */
  const voteDesAutres = (choix: 'oui' | 'non') => {
    // The map holds this one vote, so call it before Khady votes through the endpoint, or her vote
    // may be lost.
    const votes = { [autres[0]!]: choix };
    banc.serveur.magasin.ecrire([
      { collection: 'tontines', id: tontineId, type: 'update', data: { 'demande.votes': votes } },
    ]);
  };

  it('attend la majorité, puis ajoute un tour et verrouille', async () => {
    expect(await reussir('admin', 'demander-ajout', { nouveaux: nouveaux() })).toEqual({
      statut: 'vote',
    });
    const trop = await demander('admin', 'appliquer-ajout', { nouveaux: nouveaux() });
    expect(trop.statut).toBe(409);
    voteDesAutres('oui');
    // Khady's yes joins the one written above, which makes 2 of 3 participants: her own request
    // closes the vote.
    expect((await voter('oui')).corps).toEqual({ statut: 'acceptee' });
    // The approval is for the people named in the request; swapping in someone else afterwards is
    // refused.
    const intrus = { nouveaux: [autres[3]] };
    expect((await demander('admin', 'appliquer-ajout', intrus)).statut).toBe(409);
    await reussir('admin', 'appliquer-ajout', { nouveaux: nouveaux() });
    // The newcomer adds a June tour after May, raises the pot to 4 × 5000 = 20,000, and has the
    // arrival month recorded.
    expect(fiche()).toMatchObject({ verrouillee: true, arrivees: { [autres[2]!]: '2026-03' } });
    expect(fiche().tours.at(-1)?.mois).toBe('2026-06');
    expect(cagnotteAttendue(fiche())).toBe(20_000);
  });

  it('refusé par la majorité, verrouille la tontine', async () => {
    await reussir('admin', 'demander-ajout', { nouveaux: nouveaux() });
    voteDesAutres('non');
    expect((await voter('non')).corps).toEqual({ statut: 'refusee' });
    expect(fiche().verrouillee).toBe(true);
  });

  it('expire au bout de sept jours, et peut se redemander', async () => {
    await reussir('admin', 'demander-ajout', { nouveaux: nouveaux() });
    // One millisecond beyond seven days. A late vote is refused, and the expired request does not
    // block a new one.
    banc.horloge.avancer(7 * 86_400_000 + 1);
    expect((await voter('oui')).statut).toBe(409);
    await reussir('admin', 'demander-ajout', { nouveaux: nouveaux() });
  });
});

describe('le tirage que le serveur fait de lui-même', () => {
  beforeEach(() => creer({ mode: 'tirage' }));

  // Keeps Khady's messages titled with the current tontine's name and starting with the draw
  // announcement, which leaves out the notice sent at creation.
  const annonces = () =>
    banc.serveur.magasin
      .chercher({ collection: 'rappels', filtres: [['membreId', '==', KHADY]] })
      .filter((r) => r.data['titre'] === fiche().nom)
      .map((r) => String(r.data['texte']))
      .filter((texte) => texte.startsWith('Tirage au sort'));
  // Takes times as month, day and hour in UTC, such as `03-16T09:00`, and runs one server pass at
  // each, in the order given. Nothing happens between two passes, so a gap in the list stands for
  // a stopped server.
  const passer = (...heures: string[]) =>
    heures.forEach((heure) => {
      banc.horloge.regler(`2026-${heure}:00Z`);
      passerLesTegui(banc.serveur);
    });

  it('s’annonce le matin du Tegui, puis se fait à midi, une seule fois', () => {
    // The deadline is the 15th, so the draw belongs to the 16th. After these four passes there is
    // one announcement and, a minute before noon, still no winner.
    passer('03-15T13:00', '03-16T08:59', '03-16T09:00', '03-16T11:59');
    expect(annonces()).toEqual(["Tirage au sort de mars 2026 aujourd'hui à 12 h."]);
    expect(mars().membreId).toBe('');
    passer('03-16T12:00');
    const { membreId, tirage } = mars();
    expect(tirage).toMatchObject({ par: 'wonsara' });
    // Neither a pass a minute later nor those of the next day may draw or announce again.
    passer('03-16T12:01', '03-17T09:00', '03-17T12:00');
    expect([mars().membreId, annonces().length]).toEqual([membreId, 1]);
  });

  it.each([
    { action: 'retirer', corps: { mois: '2026-03' } },
    { action: 'echanger', corps: { moisA: '2026-03', moisB: '2026-04' } },
  ])('laisse à l’administrateur le tour que « $action » a libéré', async ({ action, corps }) => {
    passer('03-16T09:00', '03-16T12:00');
    // Both actions leave March empty after its draw: `retirer` clears it, and `echanger` sends its
    // winner to April, which had nobody. The next pass must not fill it again.
    await reussir('admin', action, corps);
    passer('03-16T12:01');
    expect(mars().membreId).toBe('');
  });

  it('manqué, serveur arrêté, se fait le lendemain, annoncé de nouveau', () => {
    // The noon pass of the 16th never runs. On the 17th the server is back at 15:00 with no
    // announcement that morning, so it draws nothing; the two messages are those of the 16th and
    // the 18th.
    passer('03-16T09:00', '03-17T15:00');
    expect(mars().membreId).toBe('');
    passer('03-18T09:00', '03-18T12:00');
    expect(annonces()).toHaveLength(2);
    expect(mars().tirage).toMatchObject({ par: 'wonsara' });
  });

  it('attend la réponse à une demande de suppression du groupe', () => {
    const suppression = (statut: string) =>
      banc.serveur.magasin.ecrire([
        { collection: 'groupes', id: groupeId, type: 'update', data: { suppression: { statut } } },
      ]);
    suppression('demandee');
    // A pending deletion holds back the announcement as well as the draw. Once it is refused, the
    // draw resumes with a new morning announcement.
    passer('03-16T09:00', '03-16T12:00');
    expect([annonces(), mars().membreId]).toEqual([[], '']);
    suppression('refusee');
    passer('03-17T09:00', '03-17T12:00');
    expect(mars().tirage).toMatchObject({ par: 'wonsara' });
  });

  it('attend que la cagnotte d’avant soit reçue, et laisse au responsable un mois passé', async () => {
    const avril = () => fiche().tours[1]!;
    // March is drawn in March, but its pot is never confirmed, so April's tour stays empty on its
    // own day.
    passer('03-16T09:00', '03-16T12:00', '04-16T09:00', '04-16T12:00');
    expect(avril().membreId).toBe('');
    for (const id of fiche().participants) await verser(id);
    await reussir('admin', 'recu', { mois: '2026-03' });
    // Rien ne se tire le soir sans avoir été annoncé le matin.
    passer('04-16T23:00');
    expect(avril().membreId).toBe('');
    passer('04-17T09:00', '04-17T12:00');
    expect(avril().tirage).toMatchObject({ par: 'wonsara' });

    // Begins in February while the clock is in mid-April: its first two tours are already past and
    // are not drawn by the server, and April's stays empty too.
    await creer({ mode: 'tirage', nom: 'Déjà commencée ailleurs', debut: '2026-02' });
    passer('04-18T09:00', '04-18T12:00');
    expect(fiche().tours.map((t) => t.membreId)).toEqual(['', '', '']);
  });
});
