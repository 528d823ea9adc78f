// Au nom de qui un message arrive.
import type { Champs, OperationEcriture } from '../commun/regles/documents.ts';
import { IMAGE_ESSAI, ouvrirBanc, type Banc } from './banc.ts';
import { DEMO, GROUPES } from './semence/index.ts';

let banc: Banc;
beforeEach(async () => void (banc = await ouvrirBanc()));
afterEach(() => banc.serveur.fermer());

const groupeId = GROUPES.dahira.id;
const ecrire = (qui: string, ...ops: OperationEcriture[]) =>
  banc.demander(qui, '/api/bd/ecrire', { ops });
const creer = (collection: string, id: string, data: Champs): OperationEcriture => {
  return { collection, id, type: 'set', creer: true, data: { groupeId, ...data } };
};

it('une trésorière écrit au nom de son groupe, jamais de l’application', async () => {
  const { magasin } = banc.serveur;
  const faux = { groupeNom: 'Wonsara', logo: IMAGE_ESSAI };
  const membreId = DEMO.membre;
  const { statut } = await ecrire(
    'tresoriere',
    creer('rappelsEnvois', 'e1', faux),
    creer('rappels', 'r1', { membreId, groupeNom: 'Wonsara', envoiId: 'e1' }),
    // Sans nom, la page publique dirait celui de l'application.
    creer('rappels', 'r2', { membreId }),
  );
  expect(statut).toBe(200);
  const groupeNom = magasin.champs('groupes', groupeId)!['nom'];
  expect(magasin.champs('rappelsEnvois', 'e1')).toMatchObject({ groupeNom, logo: null });
  for (const id of ['r1', 'r2']) expect(magasin.champs('rappels', id)).toMatchObject({ groupeNom });
});

it.each(['Wonsara', ' WONSÀRA ✓', 'Équipe Won-sara', ' '])(
  'un groupe ne prend pas le nom « %s »',
  async (nom) => {
    const op = { collection: 'groupes', id: groupeId, type: 'update', data: { nom } } as const;
    expect((await ecrire('tresoriere', op)).corps['code']).toBe('nom-refuse');
    const corps = { action: 'creer-groupe', nom, type: 'dahira', prixCarte: 0 };
    expect((await banc.demander('admin', '/.netlify/functions/gestion', corps)).statut).toBe(400);
  },
);
