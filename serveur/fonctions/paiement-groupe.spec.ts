// Un paiement en ligne, de la demande du membre aux comptes du groupe.
import type { Champs, Filtre } from '../../commun/regles/documents.ts';
import { ouvrirBanc, type Banc } from '../banc.ts';
import { bancPaiements } from '../paiements/banc-paiements.ts';
import { COMPTES } from '../paiements/comptes.ts';
import { DEMO, GROUPES } from '../semence/index.ts';

const groupeId = GROUPES.dahira.id;
const annee = 2026;
let banc: Banc;
let p: ReturnType<typeof bancPaiements>;

beforeEach(async () => {
  banc = await ouvrirBanc();
  p = bancPaiements(banc);
});
afterEach(() => banc.serveur.fermer());

it('des mois payés par lien deviennent des cotisations, une seule fois', async () => {
  const { corps } = await p.cotiser(['Juin', 'Mai']);
  expect(corps).toMatchObject({ attente: true, montant: 4000, wave: { numero: '70 000 90 01' } });
  const id = String(corps['paiementId']);
  await p.joindre(id);

  // Les deux responsables touchent « Valider » au même moment.
  const [un, deux] = await Promise.all([
    p.decider('tresoriere', 'valider', id),
    p.decider('admin', 'valider', id),
  ]);
  expect([un.statut, deux.statut]).toEqual([200, 200]);
  expect(`${String(un.corps['message'])}${String(deux.corps['message'])}`).toMatch(/Validé par /);
  expect(p.paiement(id)).toMatchObject({ statut: 'paye', mois: ['Mai', 'Juin'] });
  const recues = p.mesCotisations(['cle', '==', id]);
  expect(recues.map(({ mois, montant, type }) => [mois, montant, type])).toEqual([
    ['Juin', 2000, 'Wave'],
    ['Mai', 2000, 'Wave'],
  ]);

  const refus = await p.decider('admin', 'refuser', id);
  expect(refus.statut).toBe(409);
  expect(refus.corps['erreur']).toMatch(/^Validé par .+ le 10 mars à 10:00$/);
  expect((await p.cotiser(['Mai', 'Juillet'])).corps['erreur']).toBe('Mai est déjà enregistré.');
});

it('l’année du groupe commence un autre mois : mai dernier ne prend pas la place de mai prochain', async () => {
  const { magasin } = banc.serveur;
  const data = { groupeId, membreId: DEMO.membre, mois: 'Mai', montant: 2000, date: '2025-05-04' };
  const id = `cot_${groupeId}_${DEMO.membre}_2025_mai`;
  magasin.ecrire([
    { collection: 'cotisations', id, type: 'set', data },
    { collection: 'groupes', id: groupeId, type: 'update', data: { debutAnnee: 5 } },
  ]);
  const { corps } = await p.cotiser(['Mai'], 'wave-lien', { annee: 2025 });
  expect((await p.decider('admin', 'valider', String(corps['paiementId']))).statut).toBe(200);
  expect(p.mesCotisations(['mois', '==', 'Mai']).map(({ date }) => date)).toEqual([
    '2025-05-04',
    '2026-03-10',
  ]);
});

it('un refus prévient le membre, et ne se retourne pas', async () => {
  const id = await p.ouvert(['Mai'], 'om-lien');
  expect((await p.decider('tresoriere', 'refuser', id, ' introuvable ')).statut).toBe(200);
  expect(p.paiement(id)).toMatchObject({
    statut: 'refuse',
    verification: { decision: 'refuse', motif: 'introuvable', par: DEMO.tresoriere },
  });
  const filtres: Filtre[] = [
    ['membreId', '==', DEMO.membre],
    ['type', '==', 'rejet'],
  ];
  const [avis] = banc.serveur.magasin.chercher({ collection: 'rappels', filtres });
  expect(avis?.data['texte']).toContain(
    '(Cotisation mai) n’a pas été retrouvé par Awa Fall : introuvable.',
  );
  expect((await p.decider('admin', 'refuser', id)).statut).toBe(200);
  expect((await p.decider('admin', 'valider', id)).statut).toBe(409);
  expect(p.mesCotisations(['mois', '==', 'Mai'])).toEqual([]);
});

it('payés en espèces entre-temps, les mois valident le paiement ou l’empêchent', async () => {
  const id = await p.ouvert(['Mai', 'Juin']);
  await p.enregistrerAMain('Mai');
  const refus = await p.decider('admin', 'valider', id);
  expect([refus.statut, p.paiement(id)?.statut]).toEqual([409, 'en_attente']);
  expect(p.mesCotisations(['mois', '==', 'Juin'])).toEqual([]);
  await p.enregistrerAMain('Juin');
  expect(p.paiement(id)).toMatchObject({
    statut: 'paye',
    verification: { auto: true, par: DEMO.tresoriere, parNom: 'Awa Fall' },
  });
  expect(p.mesCotisations(['mois', 'in', ['Mai', 'Juin']])).toHaveLength(2);
});

it('une trésorière ne décide pas de son propre paiement', async () => {
  const corps = { action: 'cotisation', groupeId, annee, mois: ['Décembre'], moyen: 'wave-lien' };
  const id = String((await p.appeler('tresoriere', 'paiement', corps)).corps['paiementId']);
  expect((await p.decider('tresoriere', 'valider', id)).statut).toBe(403);
  expect((await p.decider('admin', 'valider', id)).statut).toBe(200);
});

it.each<{ cas: string; corps: Champs; statut?: number }>([
  { cas: 'une autre année', corps: { annee: 2027 } },
  { cas: 'un moyen que le groupe n’offre pas', corps: { moyen: 'wave' } },
  { cas: 'un groupe qui n’est pas le sien', corps: { groupeId: GROUPES.perso.id }, statut: 403 },
  { cas: 'un mois inconnu', corps: { mois: ['Ventôse'] }, statut: 400 },
  { cas: 'aucun mois', corps: { mois: [] }, statut: 400 },
])('refuse $cas', async ({ corps, statut = 409 }) => {
  expect((await p.cotiser(['Mai'], 'wave-lien', corps)).statut).toBe(statut);
});

it('la passerelle règle le paiement, et dit comment revenir', async () => {
  const issues = [
    ['payer', 'paye', ''],
    ['annuler', 'annule', '&annule=1'],
    ['echouer', 'echoue', ''],
  ] as const;
  for (const [i, [issue, statut, suite]] of issues.entries()) {
    const { url, attente } = (await p.cotiser([['Mai', 'Juin', 'Juillet'][i]!], 'carte')).corps;
    expect(attente).toBeUndefined();
    const retour = await p.payer(url, issue);
    const id = /paiement=([A-Za-z0-9]{20})/.exec(retour ?? '')?.[1] ?? '';
    expect([retour, p.paiement(id)?.statut]).toEqual([`/?paiement=${id}${suite}`, statut]);
    // Revenu en arrière, le payeur touche encore : rien ne change.
    await p.payer(url, issue === 'payer' ? 'annuler' : 'payer');
    expect(p.paiement(id)?.statut).toBe(statut);
  }
  const types = p.mesCotisations(['type', '==', 'Carte bancaire']).map(({ mois }) => mois);
  expect(types).toEqual(['Mai']);
});

it('PayPal ne prend l’argent qu’à la capture, avec sa propre commande', async () => {
  const { url } = (await p.cotiser(['Mai'], 'paypal')).corps;
  const retour = new URLSearchParams((await p.payer(url))?.slice(2));
  const [paiementId, commande] = [retour.get('paiement') ?? '', retour.get('token') ?? ''];
  const capturer = (qui: string, jeton: string) =>
    p.appeler(qui, 'paiement', { action: 'capturer', paiementId, commande: jeton });
  expect(p.paiement(paiementId)?.statut).toBe('en_attente');
  expect((await capturer('membre', 'inventee')).statut).toBe(409);
  expect((await capturer('tresoriere', commande)).statut).toBe(403);
  expect((await capturer('membre', commande)).statut).toBe(200);
  expect((await capturer('membre', commande)).statut).toBe(200);
  expect(p.mesCotisations(['type', '==', 'PayPal'])).toHaveLength(1);
});

it('l’argent déjà pris s’enregistre, et les responsables apprennent ce qui reste', async () => {
  const { url } = (await p.cotiser(['Mai', 'Juin'], 'carte')).corps;
  await p.enregistrerAMain('Mai');
  await p.payer(url);
  expect(p.mesCotisations(['mois', 'in', ['Mai', 'Juin']]).map(({ type }) => type)).toEqual([
    'Carte bancaire',
    'Espèces',
  ]);
  const filtres: Filtre[] = [['titre', '==', 'Paiement en ligne à rapprocher']];
  const avis = banc.serveur.magasin.chercher({ collection: 'rappels', filtres });
  expect(avis.map(({ data }) => data['membreId']).sort()).toEqual([DEMO.admin, DEMO.tresoriere]);
  expect(avis[0]?.data['lien']).toBe(`/g/accueil?verifier=argent&groupe=${groupeId}`);
});

it('un versement à un événement et une part de tontine entrent dans leurs comptes', async () => {
  const { magasin } = banc.serveur;
  const dans = (collection: string, id: string) =>
    magasin.chercher({ collection, filtres: [['groupeId', '==', id]] });
  const evenement = dans('evenements', groupeId).find(
    ({ data }) => data['nom'] === 'Ndogou du dahira',
  )!;
  const demande = { action: 'evenement', groupeId, evenementId: evenement.id, moyen: 'wave-lien' };
  expect((await p.appeler('membre', 'paiement', { ...demande, montant: 99 })).statut).toBe(409);
  const verse = await p.appeler('membre', 'paiement', { ...demande, montant: 1500 });
  await p.decider('admin', 'valider', String(verse.corps['paiementId']));
  const recues = magasin.champs('evenements', evenement.id)?.['contributions'] as Champs[];
  expect(recues.at(-1)).toMatchObject({ membreId: DEMO.membre, montant: 1500, type: 'Wave' });

  const groupe = GROUPES.tontine.id;
  const { id: tontineId } = dans('tontines', groupe)[0]!;
  const corps = { action: 'tontine', groupeId: groupe, tontineId, moyen: 'wave-lien' };
  const part = await p.appeler('membreTontine', 'paiement', {
    ...corps,
    mois: ['2026-04', '2026-05'],
  });
  expect(part.corps['montant']).toBe(50_000);
  await p.decider('admin', 'valider', String(part.corps['paiementId']));
  const tours = magasin.champs('tontines', tontineId)?.['tours'] as { versements: Champs[] }[];
  const siens = tours
    .flatMap((t) => t.versements)
    .filter((v) => v['membreId'] === DEMO.membreTontine);
  expect(siens.slice(-2)).toMatchObject([{ montant: 25_000 }, { montant: 25_000, mode: 'Wave' }]);
});

const numero = (corps: Champs) => (corps['wave'] as Champs)['numero'];
function deuxWaves(premier: Champs) {
  const compte = { lien: 'https://wave.example/a', titulaire: '', actif: true };
  const waves = [
    { ...compte, id: 'a', numero: '1', plafond: 2000, ...premier },
    { ...compte, id: 'b', numero: '2', plafond: 0 },
  ];
  banc.serveur.magasin.ecrire([
    { collection: COMPTES, id: groupeId, type: 'set', data: { waves } },
  ]);
}

it('fermé pendant qu’un paiement l’attend, un compte laisse sa place à l’autre, qui compte l’argent', async () => {
  deuxWaves({});
  const id = await p.ouvert(['Mai']);
  deuxWaves({ actif: false });
  const reprise = await p.appeler('membre', 'paiement', { action: 'reprendre', paiementId: id });
  expect([numero(reprise.corps), p.paiement(id)?.compte]).toEqual(['2', 'b']);
});

it('au plafond du mois, le compte de secours prend la suite', async () => {
  deuxWaves({});
  const premier = (await p.cotiser(['Mai'])).corps;
  await p.decider('admin', 'valider', String(premier['paiementId']));
  expect([numero(premier), numero((await p.cotiser(['Juin'])).corps)]).toEqual(['1', '2']);
  banc.horloge.avancer(25 * 86_400_000);
  expect(numero((await p.cotiser(['Juillet'])).corps)).toBe('1');
});

it('« vu » ne touche que les paiements de ses groupes', async () => {
  const id = await p.ouvert(['Mai']);
  const voir = (qui: string) =>
    p.appeler(qui, 'paiement-groupe', { action: 'vu', paiementIds: [id, 'inconnu'] });
  expect((await voir('perso')).corps).toEqual({ ok: true, n: 0 });
  expect((await voir('admin')).corps).toEqual({ ok: true, n: 1 });
  expect(Object.keys(p.paiement(id)?.vuPar ?? {})).toEqual([DEMO.admin]);
});
