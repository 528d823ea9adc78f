// Une part de tontine payée en ligne, quand la tontine a changé entre-temps.
import type { Filtre } from '../../commun/regles/documents.ts';
import type { Tontine, TourTontine } from '../../commun/regles/tontine/enregistrements.ts';
import { ouvrirBanc, type Banc } from '../banc.ts';
import { bancPaiements } from '../paiements/banc-paiements.ts';
import { DEMO, GROUPES } from '../semence/index.ts';
import { lireTontine } from '../tontine/geste.ts';

const groupeId = GROUPES.tontine.id;
/**
 * Both months are opened by default. `verses` also filters on them, so a month added here changes
 * what the tests expect.
 */
const MOIS = ['2026-04', '2026-05'];
let banc: Banc;
let p: ReturnType<typeof bancPaiements>;
let tontineId: string;
beforeEach(async () => {
  banc = await ouvrirBanc();
  p = bancPaiements(banc);
  const filtres: Filtre[] = [['groupeId', '==', groupeId]];
  // The `!` relies on the seed holding at least one tontine for this group.
  tontineId = banc.serveur.magasin.chercher({ collection: 'tontines', filtres })[0]!.id;
});
afterEach(() => banc.serveur.fermer());

/**
 * Reads the store again at each call, so an assertion sees what the last request left there.
 */
const tontine = () => lireTontine(banc.serveur.magasin, tontineId);
const changer = (data: Partial<Tontine>) =>
  banc.serveur.magasin.ecrire([
    { collection: 'tontines', id: tontineId, type: 'update', data: { ...data } },
  ]);
/**
 * The array is replaced whole, so the new tours are built from the ones stored at that moment.
 */
const changerTours = (faire: (tour: TourTontine) => TourTontine) =>
  changer({ tours: tontine().tours.map(faire) });
const ouvrir = async (moyen: string, mois = MOIS) => {
  const corps = { action: 'tontine', groupeId, tontineId, mois, moyen };
  return (await p.appeler('membreTontine', 'paiement', corps)).corps;
};
/**
 * `envoiId` comes from the month, so April and May count as two distinct sendings. `dans` can aim
 * the same payment at another tontine.
 */
const verser = (mois: string, dans = tontineId) =>
  p.appeler('admin', 'tontine', {
    ...{ action: 'verser', tontineId: dans, membreId: DEMO.membreTontine, mode: 'Espèces' },
    ...{ lot: [{ mois, montant: 25_000 }], envoiId: `verser-${mois}` },
  });
/**
 * Gives one list of payment modes per month, in the order of the tours. A month this member has
 * not paid gives an empty list, which keeps the positions comparable.
 */
const verses = () =>
  tontine()
    .tours.filter(({ mois }) => MOIS.includes(mois))
    .map(({ versements = [] }) =>
      versements.filter((v) => v.membreId === DEMO.membreTontine).map(({ mode }) => mode),
    );

it('se valide après la remise de la cagnotte : l’argent reste dans la caisse', async () => {
  const id = String((await ouvrir('wave-lien'))['paiementId']);
  changerTours((tour) => ({ ...tour, statut: 'remis', remis: { montant: 100_000, le: 1 } }));
  expect((await p.decider('admin', 'valider', id)).statut).toBe(200);
  expect(verses()).toEqual([['Wave'], ['Wave']]);
});

it('se valide après la fin du cycle, qui compte l’argent', async () => {
  const id = String((await ouvrir('wave-lien'))['paiementId']);
  // The first and last months are read before `changer` replaces the tours, because the history
  // entry needs them to cover the months being paid.
  const [debut, fin] = [tontine().tours[0]!.mois, tontine().tours.at(-1)!.mois];
  changer({
    tours: [{ mois: '2028-01', versements: [] }],
    historique: [{ cycle: 1, debut, fin, nb: 6, total: 500_000, verse: 450_000 }],
  });
  expect((await p.decider('admin', 'valider', id)).statut).toBe(200);
  // Two months at 25 000 bring the archived 450 000 up to 500 000, while the new cycle's tour
  // stays empty.
  expect(tontine()).toMatchObject({
    tours: [{ versements: [] }],
    historique: [{ total: 500_000, verse: 500_000 }],
  });
});

it('versés en espèces, ses mois la règlent ; un seul, et le refus dit comment finir', async () => {
  const id = String((await ouvrir('wave-lien'))['paiementId']);
  await verser(MOIS[0]!);
  const refus = await p.decider('admin', 'valider', id);
  expect(refus.corps['erreur']).toBe(
    'Avril 2026 est déjà versé : enregistrez l’autre mois à la main, ce paiement sera réglé.',
  );
  await verser(MOIS[1]!);
  // No second validation is sent: recording May in cash is what settles the payment, under the
  // name of the admin who recorded it.
  expect(p.paiement(id)).toMatchObject({
    statut: 'paye',
    verification: { auto: true, par: DEMO.admin },
  });
  expect(verses()).toEqual([['Espèces'], ['Espèces']]);
});

it('le même mois versé dans une autre tontine ne touche pas ce paiement, même si la sienne n’existe plus', async () => {
  const { magasin } = banc.serveur;
  const data = magasin.champs('tontines', tontineId)!;
  // The copy has the same group, months and members, so the tontine's id is what tells the two
  // apart.
  magasin.ecrire([{ collection: 'tontines', id: 'autre', type: 'set', data }]);
  const id = String((await ouvrir('wave-lien', [MOIS[0]!]))['paiementId']);
  magasin.ecrire([{ collection: 'tontines', id: tontineId, type: 'delete' }]);
  expect((await verser(MOIS[0]!, 'autre')).statut).toBe(200);
  expect(p.paiement(id)?.statut).toBe('en_attente');
});

it('une réponse perdue, un second toucher : un seul paiement', async () => {
  const premier = await ouvrir('wave-lien');
  // The reversed months must give the same answer, `paiementId` included: their order does not
  // make a new request.
  expect(await ouvrir('wave-lien', MOIS.toReversed())).toEqual(premier);
});

it('payée par carte, un mois déjà versé n’empêche pas l’autre', async () => {
  const { url } = await ouvrir('carte');
  await verser(MOIS[0]!);
  await p.payer(url);
  // April keeps its cash entry and May receives the card payment. The card also paid for April, so
  // those 25 000 appear below as `ecart`.
  expect(verses()).toEqual([['Espèces'], ['Carte bancaire']]);
  const id = /guichet\/(\w+)/.exec(String(url))![1]!;
  expect(p.paiement(id)).toMatchObject({ statut: 'paye', ecart: { montant: 25_000 } });
});
