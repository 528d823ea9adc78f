// Où arrive l'argent du groupe : seul son administrateur le change, avec son mot de passe.
import type { Champs } from '../../commun/regles/documents.ts';
import { MDP_ESSAI, ouvrirBanc, type Banc } from '../banc.ts';
import { COMPTES } from '../paiements/comptes.ts';
import { DEMO, GROUPES } from '../semence/index.ts';

const groupeId = GROUPES.dahira.id;
/**
 * WAVE, OM and VIREMENT match what the seeded group already has, so `enregistrer` without
 * arguments saves without changing anything.
 */
const WAVE = {
  lien: 'https://wave.example/groupe',
  numero: '70 000 90 01',
  titulaire: 'Dahira Nouroul Houda',
  plafond: 0,
  actif: true,
};
/**
 * `undefined` cancels the `plafond` copied from WAVE, since JSON leaves such keys out.
 */
const OM = { ...WAVE, lien: '', numero: '70 000 90 02', plafond: undefined };
const VIREMENT = { actif: false, banque: '', titulaire: '', rib: '' };
const CLES = { apiKey: 'cle-publique-8d3c', apiSecret: 'le-grand-secret', env: 'prod' };

let banc: Banc;
beforeEach(async () => void (banc = await ouvrirBanc()));
afterEach(() => banc.serveur.fermer());

const appeler = (action: string, corps: Champs = {}) =>
  banc.demander('admin', '/.netlify/functions/groupe-secrets', { action, groupeId, ...corps });
/**
 * Sends the full settings, and `corps` replaces whole entries. No password goes along unless a
 * test adds `mdp`.
 */
const enregistrer = (corps: Champs = {}) =>
  appeler('enregistrer', {
    actif: true,
    moyens: ['carte', 'paypal'],
    waves: [WAVE],
    virement: VIREMENT,
    om: OM,
    ...corps,
  });
const groupe = () => banc.serveur.magasin.champs('groupes', groupeId)!;
/**
 * Lists who was told of a change, one member id per notice.
 */
const avis = () =>
  banc.serveur.magasin
    .chercher({ collection: 'rappels', filtres: [['groupeId', '==', groupeId]] })
    .filter(({ data }) => data['titre'] === 'Moyens de paiement modifiés')
    .map(({ data }) => data['membreId']);

// Each row changes where money arrives or which keys are used, the kind of change that requires
// the password.
it.each<[string, Champs]>([
  ['un autre numéro Wave', { waves: [{ ...WAVE, numero: '77 111 11 11' }] }],
  ['un compte de secours', { waves: [WAVE, { ...WAVE, lien: 'https://wave.example/b' }] }],
  ['un autre numéro Orange Money', { om: { ...OM, numero: '77 111 11 11' } }],
  ['un RIB', { virement: { ...VIREMENT, rib: 'SN08 SN01 0100 1520' } }],
  ['d’autres clés', { paytech: CLES }],
  ['de vrais paiements', { paytech: { apiKey: '', apiSecret: '', env: 'prod' } }],
])('%s demande le mot de passe, et prévient ceux qui gèrent', async (_, corps) => {
  const avant = groupe();
  expect((await enregistrer(corps)).corps['code']).toBe('mdp-requis');
  const faux = await enregistrer({ ...corps, mdp: 'autre chose' });
  expect([faux.statut, faux.corps['code']]).toEqual([403, 'mdp-incorrect']);
  // Neither the missing nor the wrong password may write anything or warn anyone.
  expect([groupe(), avis()]).toEqual([avant, []]);

  expect((await enregistrer({ ...corps, mdp: MDP_ESSAI })).statut).toBe(200);
  // The admin who made the change is notified as well as the treasurer.
  expect(avis().sort()).toEqual([DEMO.admin, DEMO.tresoriere].sort());
  // La réponse s'est perdue : le même réglage revient, et n'est plus un changement.
  expect((await enregistrer(corps)).statut).toBe(200);
  expect(avis()).toHaveLength(2);
});

it('enregistrer sans rien changer ne demande à personne de vérifier', async () => {
  const avant = groupe();
  expect((await enregistrer()).statut).toBe(200);
  // The whole record is compared, so an idle save must not even leave a mark of a last change.
  expect(groupe()).toEqual(avant);
});

it('retirer, couper ou plafonner un compte ne détourne rien : sans mot de passe', async () => {
  const { corps } = await enregistrer({ waves: [{ ...WAVE, actif: false }], moyens: ['carte'] });
  // `wave-lien` disappears because its one account is switched off, and `om-lien` is there without
  // being asked for: the link methods follow from the accounts, the others from the request.
  expect(corps).toMatchObject({ actif: true, moyens: ['om-lien', 'carte'] });
  // Removes Orange Money and puts Wave back with a ceiling. This is the second real change, hence
  // `nb: 2` below.
  await enregistrer({ om: null, waves: [{ ...WAVE, plafond: 500 }] });
  expect(groupe()['paiementEnLigne']).toMatchObject({
    moyens: ['wave-lien', 'carte', 'paypal'],
    dernierChangement: { parNom: 'Mamadou Ndiaye', nb: 2 },
  });
  expect(avis()).toEqual([]);
});

it('aucune clé ne revient, ni ne se lit dans la base', async () => {
  const paypal = { clientId: 'client-12345-77ab', secret: 'autre-secret', env: 'live' };
  const garde = await enregistrer({ paytech: CLES, paypal, mdp: MDP_ESSAI });
  const lu = await appeler('lire');
  for (const { corps } of [garde, lu]) {
    // A key is recalled by its last four characters, enough to recognise it: "cle-publique-8d3c"
    // gives "••8d3c".
    expect(corps).toMatchObject({
      paytech: { configure: true, cle: '••8d3c', env: 'prod' },
      paypal: { configure: true, cle: '••77ab', env: 'live', webhook: false },
    });
  }
  // Gathers both replies and the stored record, so one search covers what leaves the server and
  // what rests in the base.
  const base = JSON.stringify([
    lu.corps,
    garde.corps,
    banc.serveur.magasin.champs(COMPTES, groupeId),
  ]);
  expect(base).not.toMatch(/secret"?:|grand-secret|autre-secret|cle-publique/);
  // Even the group's admin cannot read this collection through the general read route.
  const refus = await banc.demander('admin', '/api/bd/get', { collection: COMPTES, id: groupeId });
  expect(refus.statut).toBe(403);

  // Les champs vides testent les clés gardées, et les gardent.
  const cles = { apiKey: '', apiSecret: '' };
  expect((await appeler('tester', { fournisseur: 'paytech', cles })).corps['ok']).toBe(true);
});

it('un compte marchand sans toutes ses clés n’est ni gardé ni proposé', async () => {
  // Empties the stored merchant record, so that no kept key can complete the half sent below.
  banc.serveur.magasin.ecrire([{ collection: COMPTES, id: groupeId, type: 'set', data: {} }]);
  const moitie = { ...CLES, apiSecret: '' };
  const { corps } = await enregistrer({ waves: [], om: null, paytech: moitie });
  // Card and PayPal were requested, but without a complete merchant account neither is offered.
  expect(corps).toMatchObject({ moyens: [], paytech: { configure: false } });
  const essai = await appeler('tester', { fournisseur: 'paytech', cles: moitie });
  // A failed trial is an ordinary answer with `ok: false`, so the screen can show the reason.
  expect(essai.corps).toEqual({ ok: false, erreur: 'il manque une clé' });
});

it.each(['http://wave.example/groupe', 'javascript:alert(1)', 'wave'])(
  'le lien %s ne s’ouvrira sur aucun téléphone',
  async (lien) => {
    const refus = { code: 'lien-refuse' };
    // The same link is tried as a Wave account and as an Orange Money one, since both go through
    // the rule.
    expect((await enregistrer({ waves: [{ ...WAVE, lien }] })).corps).toMatchObject(refus);
    expect((await enregistrer({ om: { ...OM, lien } })).corps).toMatchObject(refus);
  },
);

it('un compte qui change de lien ou de rang garde ce qu’il a reçu ce mois-ci', async () => {
  const { magasin } = banc.serveur;
  // The payment is dated now on the bench's clock, so that it falls in the current month.
  const le = banc.horloge.maintenant();
  const data = {
    groupeId,
    fournisseur: 'wave-lien',
    statut: 'paye',
    compte: 'wave1',
    montant: 700,
  };
  const verification = { leMs: le };
  magasin.ecrire([
    { collection: 'paiements', id: 'recu', type: 'set', data: { ...data, verification } },
  ]);
  const secours = { ...WAVE, lien: 'https://wave.example/b', numero: '76 222 22 22' };
  // The old account moves to second place with a new link; its number is what still sets it apart
  // from the newcomer.
  const waves = [secours, { ...WAVE, lien: 'https://wave.example/neuf' }];
  await enregistrer({ waves, mdp: MDP_ESSAI });
  const { corps } = await appeler('lire');
  // It keeps the id `wave1` despite the new rank. Payments refer to that id, so the 700 received
  // stays with it and does not pass to the account now in first place.
  expect((corps['waves'] as { id: string }[])[1]?.id).toBe('wave1');
  expect(corps['wavesRecus']).toEqual({ wave1: 700 });
});
