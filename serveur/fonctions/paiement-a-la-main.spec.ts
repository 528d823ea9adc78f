// L'argent d'un paiement en ligne qu'un responsable a aussi noté à la main : il ne compte qu'une fois, et
// ce qui s'annule attend de nouveau.
import { EFFACER_CHAMP, type Champs } from '../../commun/regles/documents.ts';
import type { Evenement } from '../../commun/regles/enregistrements.ts';
import { ouvrirBanc, type Banc } from '../banc.ts';
import { bancPaiements } from '../paiements/banc-paiements.ts';
import { DEMO, GROUPES } from '../semence/index.ts';
import { lireTontine } from '../tontine/geste.ts';

const groupeId = GROUPES.dahira.id;
let banc: Banc;
/**
 * Tied to the bench it was built from, so it has to be rebuilt after each new one is opened.
 */
let p: ReturnType<typeof bancPaiements>;
beforeEach(async () => {
  banc = await ouvrirBanc();
  p = bancPaiements(banc);
});
afterEach(() => banc.serveur.fermer());

/**
 * Goes through the API under the rights of the given user, unlike the direct writes to the store
 * made elsewhere in these tests.
 */
const ecrire = (qui: string, op: Champs) => banc.demander(qui, '/api/bd/ecrire', { ops: [op] });
/**
 * Undefined fields are ignored by toEqual, so this requires that the verification and the gap be
 * gone, not merely emptied to null. The proof must survive, since it is needed to decide again.
 */
const attendDeNouveau = (id: string) => {
  const { statut, verification, ecart, preuve } = p.paiement(id)!;
  expect({ statut, verification, ecart }).toEqual({ statut: 'en_attente' });
  expect(preuve).toBeTruthy();
};

describe('des mois', () => {
  // The id is composed from the group, the member, the year and the month in lower case: 'Mai'
  // ends in '_2026_mai'.
  const annuler = (mois: string) =>
    ecrire('admin', {
      collection: 'cotisations',
      id: `cot_${groupeId}_${DEMO.membre}_2026_${mois.toLowerCase()}`,
      type: 'delete',
    });

  it('annulés, ils laissent attendre le paiement qu’ils avaient réglé', async () => {
    const id = await p.ouvert(['Mai', 'Juin']);
    await p.joindre(id);
    await p.enregistrerAMain('Mai');
    await p.enregistrerAMain('Juin');
    // Nobody validated the payment: it was settled on its own once both of its months had been
    // noted by hand.
    expect(p.paiement(id)?.verification?.auto).toBe(true);
    // One missing month out of two is enough to put the whole payment back in waiting.
    await annuler('Juin');
    attendDeNouveau(id);
    await p.enregistrerAMain('Juin');
    await annuler('Juin');
    await annuler('Mai');
    expect((await p.decider('tresoriere', 'valider', id)).statut).toBe(200);
    // The type shows that these entries were created from the payment, and are not the ones typed
    // by hand, which had been cancelled.
    expect(p.mesCotisations(['mois', 'in', ['Mai', 'Juin']]).map((c) => c.type)).toEqual([
      'Wave',
      'Wave',
    ]);
    // Validé par quelqu'un, il ne dépend plus de ces mois.
    await annuler('Juin');
    expect(p.paiement(id)?.statut).toBe('paye');
  });

  it('une somme plus petite ne règle rien, et le refus dit comment finir', async () => {
    const id = await p.ouvert(['Mai']);
    await p.joindre(id);
    await p.enregistrerAMain('Mai', 500);
    const { statut, corps } = await p.decider('tresoriere', 'valider', id);
    // The amount may be formatted with special spaces, so every blank is turned into an ordinary
    // one before comparing.
    expect([statut, String(corps['erreur']).replace(/\s/g, ' ')]).toEqual([
      409,
      'Mai a déjà 500 FCFA notés à la main : un administrateur peut les annuler, puis valider.',
    ]);
    attendDeNouveau(id);
    await annuler('Mai');
    expect((await p.decider('tresoriere', 'valider', id)).statut).toBe(200);
    expect(p.mesCotisations(['mois', '==', 'Mai']).map((c) => c.montant)).toEqual([2000]);
  });
});

it('une carte de membre achetée en mai ne paie pas le mois de mai', async () => {
  const id = await p.ouvert(['Mai']);
  // The entry has the month 'Mai' but the nature 'carte'. Were it counted as a contribution, its
  // 500 would block the validation with a 409, as in the test above.
  const carte = { groupeId, membreId: DEMO.membre, date: '2026-03-10', nature: 'carte' };
  const data = { ...carte, mois: 'Mai', montant: 500 };
  banc.serveur.magasin.ecrire([{ collection: 'cotisations', id: 'carte', type: 'set', data }]);
  expect((await p.decider('tresoriere', 'valider', id)).statut).toBe(200);
});

describe('une part de tontine', () => {
  const mois = '2026-04';
  let tontineId: string;
  beforeEach(() => {
    const filtres: [string, '==', string][] = [['groupeId', '==', GROUPES.tontine.id]];
    tontineId = banc.serveur.magasin.chercher({ collection: 'tontines', filtres })[0]!.id;
  });
  const tontine = () => lireTontine(banc.serveur.magasin, tontineId);
  const agir = (corps: Champs) => p.appeler('admin', 'tontine', { tontineId, ...corps });
  const verser = (montant: number) =>
    agir({
      ...{ action: 'verser', membreId: DEMO.membreTontine, mode: 'Espèces' },
      ...{ lot: [{ mois, montant }], envoiId: `verser-${montant}` },
    });
  // Finds the member's payment by reading the round again, because the id is not known to the test
  // beforehand.
  const annuler = () => {
    const tour = tontine().tours.find((t) => t.mois === mois)!;
    const sien = tour.versements!.find((v) => v.membreId === DEMO.membreTontine)!;
    return agir({ action: 'annuler-versement', mois, versementId: sien.id });
  };
  const ouvrir = async () => {
    const quoi = { action: 'tontine', groupeId: GROUPES.tontine.id, tontineId, mois: [mois] };
    const { corps } = await p.appeler('membreTontine', 'paiement', { ...quoi, moyen: 'wave-lien' });
    const id = String(corps['paiementId']);
    await p.joindre(id, 'membreTontine');
    return id;
  };

  it('annulée, elle laisse attendre le paiement ; pas le cycle qui se range', async () => {
    const id = await ouvrir();
    await verser(25_000);
    expect(p.paiement(id)?.statut).toBe('paye');
    const data = { tours: [{ mois: '2028-01', versements: [] }] };
    // The rounds are read before the write that replaces them, so they can be restored afterwards.
    const [avant, op] = [tontine().tours, { collection: 'tontines', id: tontineId }];
    banc.serveur.magasin.ecrire([{ ...op, type: 'update', data }]);
    // April has left the record because the cycle was replaced, not because the payment was
    // cancelled, so it must remain settled.
    expect(p.paiement(id)?.statut).toBe('paye');
    // Puts April back, without which there would be no payment left to cancel.
    banc.serveur.magasin.ecrire([{ ...op, type: 'update', data: { tours: avant } }]);
    await annuler();
    attendDeNouveau(id);
  });

  it('en partie notée depuis, elle ne compte pas deux fois', async () => {
    const id = await ouvrir();
    await verser(10_000);
    const { corps } = await p.decider('admin', 'valider', id);
    // The dots in the pattern accept whichever character separates the thousands and the currency.
    expect(corps['erreur']).toMatch(/^Avril 2026 a déjà 10.000.FCFA notés à la main/);
    await annuler();
    expect((await p.decider('admin', 'valider', id)).statut).toBe(200);
  });
});

describe('un don à un événement', () => {
  let evenementId: string;
  let id: string;
  beforeEach(async () => {
    evenementId = banc.serveur.magasin
      .chercher({ collection: 'evenements', filtres: [['groupeId', '==', groupeId]] })
      .find(({ data }) => data['nom'] === 'Ndogou du dahira')!.id;
    // Every test of this group thus starts with one open payment of 1500, proof attached.
    id = await payer();
  });
  const payer = async () => {
    const don = { action: 'evenement', groupeId, evenementId, moyen: 'wave-lien', montant: 1500 };
    const { corps } = await p.appeler('membre', 'paiement', don);
    await p.joindre(String(corps['paiementId']));
    return String(corps['paiementId']);
  };
  const changer = (qui: string, __fv: string, don: Champs) => {
    const data = { contributions: { __fv, v: [don] } };
    return ecrire(qui, { collection: 'evenements', id: evenementId, type: 'update', data });
  };
  // The same arguments give an equal object with the same id, such as 'p15002026-03-10', so a
  // donation can be removed by building it a second time.
  const don = (montant = 1500, date = '2026-03-10'): Champs => ({
    ...{ id: `p${montant}${date}`, membreId: DEMO.membre, montant, date, type: 'Espèces' },
    ...{ tresorier: 'Awa Fall', tresorierId: DEMO.tresoriere },
  });
  // The default is read at the time of the call, so it designates the payment opened for the
  // current test.
  const valider = async (corps: Champs = {}, paiementId = id) =>
    p.appeler('tresoriere', 'paiement-groupe', { action: 'valider', paiementId, ...corps });
  // Dates compare as text in this format. Donations from before 10 March are left out, including
  // those that some tests add on the 8th or 9th.
  const dons = () =>
    (
      banc.serveur.magasin.champs('evenements', evenementId) as unknown as Evenement
    ).contributions!.filter((c) => c.membreId === DEMO.membre && c.date! >= '2026-03-10');
  const recus = () => dons().map((c) => c.montant);

  it('le même argent ne s’inscrit pas deux fois ; retiré, le paiement attend de nouveau', async () => {
    await changer('tresoriere', 'arrayUnion', don());
    // An empty 'autres' means that no donation has been set aside as different money. The server
    // then replies with the one it suspects and decides nothing.
    const { memeArgent } = (await valider({ autres: [] })).corps as { memeArgent: Champs };
    expect(memeArgent).toMatchObject({ montant: 1500, mode: 'Espèces', parNom: 'Awa Fall' });
    expect(p.paiement(id)?.statut).toBe('en_attente');
    // Naming the donation ties the payment to it: the payment becomes settled and no second entry
    // is added.
    await valider({ don: memeArgent['id'] });
    expect([p.paiement(id)?.statut, recus()]).toEqual(['paye', [1500]]);

    // Il n'a réglé que celui-là.
    const autre = await payer();
    // The noted donation already covers the first payment entirely, so it is not suggested again
    // and this one gets its own entry.
    expect((await valider({ autres: [] }, autre)).corps).toEqual({});
    expect(recus()).toEqual([1500, 1500]);

    await changer('admin', 'arrayRemove', don());
    attendDeNouveau(id);
    expect(p.paiement(autre)?.statut).toBe('paye');
  });

  it('deux paiements notés en une somme n’en font pas une troisième', async () => {
    const [autre, encore] = [await payer(), await payer()];
    // 3000 covers exactly two payments of 1500. The third finds nothing left and adds its own
    // line.
    await changer('tresoriere', 'arrayUnion', don(3000));
    for (const paiementId of [id, autre]) {
      const { memeArgent } = (await valider({ autres: [] }, paiementId)).corps;
      expect(memeArgent).toMatchObject({ montant: 3000 });
      expect((await valider({ don: don(3000)['id'] }, paiementId)).statut).toBe(200);
    }
    expect(recus()).toEqual([3000]);
    await valider({ autres: [] }, encore);
    expect(recus()).toEqual([3000, 1500]);
    await changer('admin', 'arrayRemove', don(3000));
    for (const paiementId of [id, autre]) attendDeNouveau(paiementId);
  });

  it('noté après coup sous un jour d’avant, il se reconnaît ; fait avant le paiement, non', async () => {
    const [fait, note] = [don(1500, '2026-03-08'), don(1500, '2026-03-09')];
    await changer('tresoriere', 'arrayUnion', fait);
    const autre = await payer();
    await changer('tresoriere', 'arrayUnion', note);
    // Two donations of the same amount exist, but only the one noted after this payment was opened
    // is suggested, although its date is earlier than the payment.
    const { memeArgent } = (await valider({ autres: [] }, autre)).corps as { memeArgent: Champs };
    expect(memeArgent['id']).toBe(note['id']);
    expect((await valider({ autres: [note['id']] }, autre)).corps).toEqual({});
    // Ouvert avant que le serveur ne les retienne, un paiement n'a que leur jour.
    const data = { donsConnus: EFFACER_CHAMP };
    banc.serveur.magasin.ecrire([{ collection: 'paiements', id, type: 'update', data }]);
    // With only days to compare, neither the 8th nor the 9th can be this payment, so it is
    // validated without a question.
    expect((await valider({ autres: [] })).corps).toEqual({});
  });

  it('un autre argent s’ajoute ; une application d’avant ne pose pas la question', async () => {
    const notes = [don(1500, '2026-03-09'), don()];
    for (const note of notes) await changer('tresoriere', 'arrayUnion', note);
    await valider({ autres: notes.map((note) => note['id']) });
    const autre = await payer();
    // Neither 'don' nor 'autres' is sent, so the validation goes straight through and adds an
    // entry.
    await valider({}, autre);
    // One noted by hand on the 10th plus one from each payment; the one dated the 9th is filtered
    // out by the helper.
    expect(recus()).toEqual([1500, 1500, 1500]);
    // Venu d'un paiement, un don s'annule comme les autres, et le paiement reste décidé.
    expect((await changer('admin', 'arrayRemove', { ...dons()[2]! })).statut).toBe(200);
    expect([recus().length, p.paiement(autre)?.statut]).toEqual([2, 'paye']);
  });

  it('noté pour moins, ce don ne tient pas lieu du paiement ; annulé entre-temps, il le dit', async () => {
    await changer('tresoriere', 'arrayUnion', don(1000));
    const refus = await valider({ don: don(1000)['id'] });
    expect(refus.corps['erreur']).toMatch(/^Ce don n’est noté que pour 1.000.FCFA : un admin/);
    await changer('admin', 'arrayRemove', don(1000));
    // The donation named no longer exists, so the server reports a change instead of settling the
    // payment on it.
    expect((await valider({ don: don(1000)['id'] })).corps['code']).toBe('change');
    expect((await valider({ autres: [] })).statut).toBe(200);
    expect(recus()).toEqual([1500]);
  });
});
