import type { Champs } from '../commun/regles/documents.ts';
import { ouvrirBanc, type Banc } from './banc.ts';
import { DEMO, GROUPES } from './semence/index.ts';

let banc: Banc;
beforeAll(async () => void (banc = await ouvrirBanc()));
afterAll(() => banc.serveur.fermer());

const groupeId = GROUPES.dahira.id;
const duGroupe = ['groupeId', '==', groupeId];
const chercher = (plus: Champs) =>
  banc.demander('tresoriere', '/api/bd/requete', { collection: 'depenses', ...plus });
const mettreAJour = (data: Champs) => {
  const op = { collection: 'members', id: DEMO.membre, type: 'update', data };
  return banc.demander('admin', '/api/bd/ecrire', { ops: [op] });
};
const abonner = async (ab: string) => {
  const flux = await banc.flux('tresoriere');
  const id = (await flux.suivant())?.data['flux'];
  const demande = { flux: id, ab, collection: 'depenses', filtres: [duGroupe] };
  const reponse = await banc.demander('tresoriere', '/api/flux/abonner', demande);
  await flux.fermer();
  return reponse;
};

/** `faire(n)` réussit à la borne, et se refuse un cran plus loin. */
it.each([
  {
    quoi: 'le nom d’un champ écrit',
    borne: 200,
    faire: (n: number) => mettreAJour({ [`champs.${'a'.repeat(n - 7)}`]: { __fv: 'delete' } }),
  },
  {
    quoi: 'le champ d’un filtre',
    borne: 200,
    faire: (n: number) => chercher({ filtres: [duGroupe, ['a'.repeat(n), '==', 1]] }),
  },
  {
    quoi: 'la valeur d’un filtre',
    borne: 200,
    faire: (n: number) => chercher({ filtres: [duGroupe, ['motif', '==', 'a'.repeat(n)]] }),
  },
  {
    quoi: 'une des valeurs d’un filtre',
    borne: 200,
    faire: (n: number) => chercher({ filtres: [duGroupe, ['motif', 'in', ['a'.repeat(n)]]] }),
  },
  {
    quoi: 'le champ qui range une liste',
    borne: 200,
    faire: (n: number) => chercher({ filtres: [duGroupe], orderBy: ['a'.repeat(n)] }),
  },
  { quoi: 'le nom d’un abonnement', borne: 200, faire: (n: number) => abonner('a'.repeat(n)) },
])('$quoi : $borne', async ({ borne, faire }) => {
  expect((await faire(borne)).statut).toBe(200);
  expect((await faire(borne + 1)).statut).toBe(400);
});

it('mille champs d’une même fiche ne coûtent pas mille fois la fiche', async () => {
  const champs = Array.from({ length: 8000 }, (_, i) => [`champs.k${i}`, 'x']);
  const debut = process.cpuUsage();
  await mettreAJour(Object.fromEntries(champs) as Champs);
  const { user, system } = process.cpuUsage(debut);
  expect((user + system) / 1000).toBeLessThan(2000);
}, 120_000);
