// Un paiement qui attend : le membre le retrouve, et un seul règle ses mois.
import type { Champs } from '../../commun/regles/documents.ts';
import { ouvrirBanc, type Banc } from '../banc.ts';
import { chaqueMinute } from '../chaque-minute.ts';
import { bancPaiements } from '../paiements/banc-paiements.ts';
import { GROUPES } from '../semence/index.ts';

const groupeId = GROUPES.dahira.id;
let banc: Banc;
let p: ReturnType<typeof bancPaiements>;
beforeEach(async () => {
  banc = await ouvrirBanc();
  p = bancPaiements(banc);
});
afterEach(() => banc.serveur.fermer());

const statuts = (...ids: string[]) => ids.map((id) => p.paiement(id)?.statut);
const idDe = (url: unknown) => /guichet\/(\w+)/.exec(String(url))?.[1] ?? '';
const agir = (action: string, paiementId: string, qui = 'membre') =>
  p.appeler(qui, 'paiement', { action, paiementId });
const donner = (corps: Champs = {}) => {
  const { id } = banc.serveur.magasin
    .chercher({ collection: 'evenements', filtres: [['groupeId', '==', groupeId]] })
    .find(({ data }) => data['nom'] === 'Ndogou du dahira')!;
  const don = { action: 'evenement', groupeId, evenementId: id, moyen: 'wave-lien', montant: 1500 };
  return p.appeler('membre', 'paiement', { ...don, ...corps });
};

it('regarder un autre moyen ne retire rien ; redemander le même rend le paiement qui attend', async () => {
  const wave = (await p.cotiser(['Mai', 'Juin'])).corps;
  const carte = (await p.cotiser(['Mai'], 'carte')).corps;
  expect((await p.cotiser(['Juin', 'Mai'])).corps).toEqual(wave);
  expect((await p.cotiser(['Mai'], 'carte')).corps).toEqual(carte);
  expect(await p.ouvert(['Mai'])).not.toBe(wave['paiementId']);
  expect(statuts(String(wave['paiementId']), idDe(carte['url']))).toEqual([
    'en_attente',
    'en_attente',
  ]);
});

it.each<{ cas: string; regler: (id: string) => Promise<unknown>; statut: string }>([
  { cas: 'prouvé', regler: (id) => p.joindre(id), statut: 'en_attente' },
  { cas: 'validé', regler: (id) => p.decider('admin', 'valider', id), statut: 'paye' },
  { cas: 'enregistré à la main', regler: () => p.enregistrerAMain('Mai'), statut: 'paye' },
])(
  '$cas, un paiement prend ses mois à ceux qui n’ont pas de preuve',
  async ({ regler, statut }) => {
    const om = await p.ouvert(['Mai'], 'om-lien');
    const carte = idDe((await p.cotiser(['Mai', 'Juin'], 'carte')).corps['url']);
    const juin = await p.ouvert(['Juin'], 'om-lien');
    await regler(om);
    expect(statuts(om, carte, juin)).toEqual([statut, 'remplace', 'en_attente']);
    expect(p.mesCotisations(['mois', '==', 'Mai'])).toHaveLength(Number(statut === 'paye'));
  },
);

it('de deux demandes par lien pour un mois noté à la main, une seule se dit payée', async () => {
  const demandes = [await p.ouvert(['Mai']), await p.ouvert(['Mai'], 'om-lien')];
  await p.enregistrerAMain('Mai');
  expect(statuts(...demandes).sort()).toEqual(['paye', 'remplace']);
});

it('payé par carte, un mois remplace sa demande par lien, qui n’est pas dite payée', async () => {
  const wave = await p.ouvert(['Mai']);
  const { url } = (await p.cotiser(['Mai'], 'carte')).corps;
  await p.payer(url);
  expect(statuts(wave, idDe(url))).toEqual(['remplace', 'paye']);
  const { moyen, creeLe } = p.paiement(idDe(url))!;
  expect([moyen, p.paiement(wave)?.remplacePar]).toEqual(['carte', { moyen, creeLe }]);
});

it('le compte Wave fermé entre deux essais, le second dit de choisir un autre moyen', async () => {
  await p.ouvert(['Mai']);
  const data = { waves: [] };
  banc.serveur.magasin.ecrire([
    { collection: 'comptesEncaissement', id: groupeId, type: 'update', data },
  ]);
  const { statut, corps } = await p.cotiser(['Mai']);
  expect([statut, corps['erreur']]).toEqual([
    409,
    'Votre groupe n’a plus de compte pour ce moyen.',
  ]);
});

it('une preuve retient ses mois', async () => {
  await p.joindre(await p.ouvert(['Mai', 'Juin']));
  const { statut, corps } = await p.cotiser(['Juin', 'Juillet']);
  expect([statut, corps['erreur']]).toEqual([409, 'Juin : paiement en cours de vérification.']);
});

it('deux dons égaux sont deux dons ; une réponse perdue n’en fait qu’un, tant qu’il attend', async () => {
  const envoiId = 'un-seul-don';
  const premier = (await donner({ envoiId })).corps['paiementId'];
  expect((await donner({ envoiId })).corps['paiementId']).toBe(premier);
  expect((await donner({ envoiId: 'un-autre-don' })).corps['paiementId']).not.toBe(premier);
  await p.joindre(String(premier));
  expect((await donner({ envoiId })).corps['paiementId']).not.toBe(premier);
  await p.decider('admin', 'refuser', String(premier));
  const suivant = String((await donner({ envoiId })).corps['paiementId']);
  expect([suivant === premier, ...statuts(suivant)]).toEqual([false, 'en_attente']);
});

it('le payeur retrouve où payer, ou retire ce qu’il n’a pas payé', async () => {
  const ouverture = (await p.cotiser(['Mai'])).corps;
  const id = String(ouverture['paiementId']);
  expect((await agir('reprendre', id)).corps).toEqual(ouverture);
  expect((await agir('reprendre', id, 'admin')).statut).toBe(403);
  expect((await agir('retirer', id, 'admin')).statut).toBe(403);
  expect([(await agir('retirer', id)).statut, (await agir('retirer', id)).statut]).toEqual([
    200, 200,
  ]);
  expect(statuts(id)).toEqual(['annule']);
  expect((await agir('reprendre', id)).corps['code']).toBe('deja-decide');

  const prouve = await p.ouvert(['Mai']);
  await p.joindre(prouve);
  expect((await agir('retirer', prouve)).corps['code']).toBe('preuve-jointe');
  const carte = idDe((await p.cotiser(['Juin'], 'carte')).corps['url']);
  expect((await agir('retirer', carte)).corps['code']).toBe('passerelle');
});

it('l’argent pris pour un mois payé en espèces reste dû, jusqu’à ce qu’un responsable le règle', async () => {
  const { url } = (await p.cotiser(['Mai', 'Juin'], 'carte')).corps;
  const id = idDe(url);
  await p.enregistrerAMain('Mai');
  await p.enregistrerAMain('Juin');
  await p.payer(url);
  const raison = 'Mai, Juin sont déjà enregistrés.';
  expect(p.paiement(id)).toMatchObject({ statut: 'paye', ecart: { montant: 4000, raison } });
  const regler = (qui: string) =>
    p.appeler(qui, 'paiement-groupe', { action: 'regler', paiementId: id });
  expect((await regler('membre')).statut).toBe(403);
  await regler('tresoriere');
  await regler('admin');
  expect(p.paiement(id)?.ecart).toBeNull();
  const lignes = banc.serveur.magasin
    .chercher({ collection: 'journal', filtres: [['type', '==', 'validation']] })
    .filter(({ data }) => String(data['texte']).includes(raison));
  expect(lignes.map(({ data }) => data['parNom'])).toEqual(['Awa Fall']);
});

it('prouvé par lien puis payé par carte, un mois est payé deux fois : validé, il reste dû au membre', async () => {
  const carte = (await p.cotiser(['Mai'], 'carte')).corps['url'];
  const wave = await p.ouvert(['Mai', 'Juin']);
  await p.joindre(wave);
  await p.payer(carte);
  const { message } = (await p.decider('tresoriere', 'valider', wave)).corps;
  expect(message).toMatch(
    /Khady .* validé, mais 2.000.FCFA n’ont pas pu s’enregistrer : Mai est déjà enregistré\./,
  );
  expect(p.paiement(wave)).toMatchObject({ statut: 'paye', ecart: { montant: 2000 } });
  const recus = p.mesCotisations().filter(({ mois }) => ['Mai', 'Juin'].includes(mois ?? ''));
  expect(recus.map(({ mois, type }) => `${mois} ${type}`).sort()).toEqual([
    'Juin Wave',
    'Mai Carte bancaire',
  ]);
});

it('l’autre mois enregistré à la main règle ce paiement, mais pas l’argent du mois payé deux fois', async () => {
  const carte = (await p.cotiser(['Mai'], 'carte')).corps['url'];
  const wave = await p.ouvert(['Mai', 'Juin']);
  await p.joindre(wave);
  await p.payer(carte);
  await p.enregistrerAMain('Juin');
  expect(p.paiement(wave)).toMatchObject({ statut: 'paye', ecart: { montant: 2000 } });
});

it('l’événement supprimé, l’argent reçu se valide encore et reste à rendre', async () => {
  const id = String((await donner()).corps['paiementId']);
  await p.joindre(id);
  const { evenementId = '' } = p.paiement(id)!;
  banc.serveur.magasin.ecrire([{ collection: 'evenements', id: evenementId, type: 'delete' }]);
  expect((await p.decider('admin', 'valider', id)).statut).toBe(200);
  const raison = 'L’événement « Ndogou du dahira » n’existe plus.';
  expect(p.paiement(id)).toMatchObject({ statut: 'paye', ecart: { montant: 1500, raison } });
});

it('accepté chez PayPal, l’argent se prend même si l’application ne revient pas', async () => {
  const { url } = (await p.cotiser(['Mai'], 'paypal')).corps;
  await p.payer(url);
  // Sa page, restée ouverte, n’annule plus ce qui fut accepté.
  await p.payer(url, 'annuler');
  expect((await p.cotiser(['Mai'])).corps['code']).toBe('deja-paye');
  await p.enregistrerAMain('Mai');
  chaqueMinute(banc.serveur);
  chaqueMinute(banc.serveur);
  expect(p.paiement(idDe(url))).toMatchObject({ statut: 'paye', ecart: { montant: 2000 } });
  expect(p.mesCotisations(['mois', '==', 'Mai'])).toHaveLength(1);
});

it('un paiement par passerelle abandonné échoue le lendemain ; un lien attend sa preuve', async () => {
  const carte = idDe((await p.cotiser(['Mai'], 'carte')).corps['url']);
  const wave = await p.ouvert(['Mai']);
  chaqueMinute(banc.serveur);
  expect(statuts(carte, wave)).toEqual(['en_attente', 'en_attente']);
  banc.horloge.avancer(86_400_001);
  chaqueMinute(banc.serveur);
  expect(statuts(carte, wave)).toEqual(['echoue', 'en_attente']);
});
