/*
 * Asks the assistant endpoint questions in French as different demo people and checks its replies.
 * An answer carries either a `texte` or `propositions`, which are prepared entries that are not
 * saved. Expected values come from the store when they depend on the seed, and tests write or
 * delete documents directly to set the scene. The bench is opened anew before each test, so these
 * changes need no undoing.
 */
import type { Champs } from '../../commun/regles/documents.ts';
import { nomComplet } from '../../commun/regles/personnes/noms.ts';
import { ouvrirBanc, type Banc } from '../banc.ts';
import { DEMO, GROUPES, type NomDemo } from '../semence/index.ts';

let banc: Banc;
// `void` discards the value of the assignment, so the hook resolves to nothing instead of
// returning the bench to the test runner.
beforeEach(async () => void (banc = await ouvrirBanc()));
afterEach(() => banc.serveur.fermer());

const { id: groupeId } = GROUPES.dahira;
/**
 * Returns the body without checking the status, so refusals are recognised by their `code`.
 * `corps` is spread after `groupeId` and can therefore point the request at another group.
 */
const appeler = async (qui: NomDemo, corps: Champs) =>
  (await banc.demander(qui, '/.netlify/functions/tuvo-ia', { groupeId, ...corps })).corps;
const dire = (qui: NomDemo, message: string) =>
  appeler(qui, { action: 'demander', message, historique: [], page: '' });
const membre = () => banc.serveur.magasin.champs('members', DEMO.membre) ?? {};
const cotisations = () =>
  banc.serveur.magasin.chercher({
    collection: 'cotisations',
    filtres: [['membreId', '==', DEMO.membre]],
  });

it('offre ce que le type du groupe ouvre', async () => {
  const etat = { disponible: true, ecrit: true, vocal: true };
  expect(await appeler('tresoriere', { action: 'etat' })).toEqual({ ...etat, peutPreparer: true });
  expect(await appeler('membre', { action: 'etat' })).toEqual({ ...etat, peutPreparer: false });

  const types = [
    { id: 'dahira', prefixe: 'DAH', nom: 'Dahira', fonctions: { tuvoIA: false, tuvoVoix: false } },
  ];
  // Switches both assistant functions off for this type of group. Even the admin then loses
  // access, and a question is refused with the code `tuvo`.
  banc.serveur.magasin.ecrire([
    { collection: 'parametres', id: 'typesGroupe', type: 'set', data: { types } },
  ]);
  expect(await appeler('admin', { action: 'etat' })).toMatchObject({ disponible: false });
  expect(await dire('admin', 'Qui est en retard ?')).toMatchObject({ code: 'tuvo' });
});

it('prépare le mois dit, sans rien écrire', async () => {
  // Clears the member's contributions so that the year starts unpaid, whatever the seed contains.
  // Without this, the months expected below would depend on it.
  for (const { id } of cotisations()) {
    banc.serveur.magasin.ecrire([{ collection: 'cotisations', id, type: 'delete' }]);
  }
  const nom = nomComplet(membre());
  expect(await dire('tresoriere', `${nom} a payé mars`)).toEqual({
    texte: `${nom} doit d’abord janvier et février : les mois se paient dans l’ordre.`,
  });
  const montant = Number(membre()['montant']);
  expect(await dire('tresoriere', `${nom} a payé janvier et février en wave`)).toMatchObject({
    propositions: [
      {
        type: 'cotisation',
        membreId: DEMO.membre,
        nom,
        annee: 2026,
        mode: 'Wave',
        mois: ['Janvier', 'Février'],
        montantParMois: montant,
        total: 2 * montant,
        date: '2026-03-10',
      },
    ],
  });
  // An amount with no month is spread over the earliest unpaid months of the year: twice the
  // monthly sum gives January and February.
  expect(await dire('tresoriere', `${nom} a payé ${2 * montant}`)).toMatchObject({
    propositions: [{ mois: ['Janvier', 'Février'], montantParMois: montant }],
  });
  // In March 2026, a bare "décembre" is taken as the December just past, not the one to come. That
  // is why the months owed first run up to November 2025.
  expect(await dire('tresoriere', `${nom} a payé décembre`)).toMatchObject({
    texte: expect.stringMatching(/doit d’abord janvier, .* novembre 2025 :/) as string,
  });
  expect(await dire('admin', `${nom} a payé sa carte`)).toMatchObject({
    propositions: [{ type: 'carte', membreId: DEMO.membre, montant: 1000 }],
  });
  // Elle se paierait à la date du jour : ce serait celle de cette année.
  expect(await dire('admin', `${nom} a payé sa carte 2025`)).toEqual({
    texte: 'Je ne prépare que la carte 2026, celle de l’année en cours.',
  });
  expect(await dire('admin', 'Dépense 5 000 transport')).toMatchObject({
    propositions: [{ type: 'depense', motif: 'Transport', montant: 5000, date: '2026-03-10' }],
  });
  // After all the proposals above, the store still holds no contribution for this member.
  expect(cotisations()).toEqual([]);
});

it('ne dit à un membre que ce qu’il peut lire', async () => {
  const question = 'Qui est en retard ?';
  // The same question gives the supervisor a count of late members, but gives an ordinary member
  // nothing beyond their own situation.
  expect(await dire('superviseur', question)).toMatchObject({
    texte: expect.stringMatching(/^\d+ membres? en retard : /) as string,
  });
  expect(await dire('membre', question)).toEqual({
    texte: expect.stringMatching(/^(Vous êtes à jour|Il vous reste)/) as string,
  });
  // The supervisor may read the group's figures but not prepare entries, whether a contribution or
  // an expense.
  for (const phrase of [`${nomComplet(membre())} a payé mars`, 'Dépense 500 eau']) {
    expect(await dire('superviseur', phrase)).not.toHaveProperty('propositions');
  }
  expect(await dire('membre', 'Total des cotisations du mois')).toMatchObject({
    texte: expect.stringContaining('cherchez dans l’aide') as string,
  });
});

it('répond avec les règles de l’application, selon le groupe', async () => {
  const { magasin } = banc.serveur;
  // The id is fixed, so a second call on the same collection would replace the first document;
  // each collection is used once here.
  const poser = (collection: string, data: Champs) =>
    magasin.ecrire([{ collection, id: 'essai', type: 'set', data }]);
  const texte = async (qui: NomDemo, groupe: string, message: string) => {
    const corps = { action: 'demander', message, historique: [], page: '', groupeId: groupe };
    return String((await appeler(qui, corps))['texte']);
  };
  // Reads the amount before "FCFA" and removes its spaces, non-breaking ones included: "12 345
  // FCFA" gives 12345. A reply with no such amount gives NaN.
  const somme = (phrase: string) => Number(/([\d\s]+)FCFA/.exec(phrase)?.[1]?.replace(/\s/g, ''));
  const { id: perso } = GROUPES.perso;
  // Group money and personal money live in different collections, so each is tried with its own.
  // Comparing the balance before and after leaves the seeded amounts out of the result, and the
  // two wordings must lead to the same figure.
  for (const [qui, groupe, entree] of [
    ['admin', groupeId, { collection: 'entrees', data: { nature: 'don', date: '2026-02-01' } }],
    [
      'perso',
      perso,
      {
        collection: 'financesPerso',
        data: { sens: 'entree', date: '2026-02-01', uid: DEMO.perso },
      },
    ],
  ] as const) {
    const avant = await texte(qui, groupe, 'combien on a en caisse');
    poser(entree.collection, { ...entree.data, groupeId: groupe, montant: 12_345 });
    const apres = await texte(qui, groupe, 'Combien il me reste ?');
    expect(somme(apres) - somme(avant)).toBe(12_345);
  }
  const caisse = () => texte('admin', groupeId, 'combien on a en caisse');
  const toutes = await caisse();
  const fonctions = { depenses: false, prets: false, tontine: false };
  const types = [{ id: 'dahira', prefixe: 'DAH', nom: 'Dahira', fonctions }];
  magasin.ecrire([{ collection: 'parametres', id: 'typesGroupe', type: 'set', data: { types } }]);
  // Une fonction coupée ferme des pages : l'argent d'avant est toujours en caisse.
  expect(await caisse()).toBe(toutes);
  // Removes the setting so that the questions on expenses and contributions below are asked with
  // those functions back to their defaults.
  magasin.ecrire([{ collection: 'parametres', id: 'typesGroupe', type: 'delete' }]);

  const depense = { groupeId, montant: 700, date: '2026-03-02', evenement: 'Eau' };
  const avant = await texte('admin', groupeId, 'Total des dépenses du mois');
  expect(avant).toMatch(/^Les dépenses de mars 2026 font /);
  // Dated 2 March 2026, within the current month, so the total must grow by exactly 700, even when
  // the question is worded differently.
  poser('depenses', depense);
  expect(somme(await texte('admin', groupeId, 'Combien on a dépensé ce mois-ci ?'))).toBe(
    somme(avant) + 700,
  );
  // Une seule personne, un autre mois : ce n'est pas ce total-là.
  expect(await texte('admin', groupeId, 'Combien Awa a cotisé ?')).toContain('l’aide');
  // Selected by month name with no check on the year, so the expected sum holds as long as the
  // seed has January contributions for a single year.
  const janvier = magasin
    .chercher({ collection: 'cotisations', filtres: [['groupeId', '==', groupeId]] })
    .filter(({ data }) => data['mois'] === 'Janvier');
  expect(somme(await texte('admin', groupeId, 'Total des cotisations de janvier'))).toBe(
    janvier.reduce((total, { data }) => total + Number(data['montant']), 0),
  );
});
