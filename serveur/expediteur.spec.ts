// Au nom de qui un message arrive.
import type { Champs, OperationEcriture } from '../commun/regles/documents.ts';
import { IMAGE_ESSAI, ouvrirBanc, type Banc } from './banc.ts';
import { DEMO, GROUPES } from './semence/index.ts';

let banc: Banc;
// A new bench for each test, because they rename the treasurer and reuse fixed ids; `void` keeps
// the hook from returning the bench.
beforeEach(async () => void (banc = await ouvrirBanc()));
afterEach(() => banc.serveur.fermer());

const groupeId = GROUPES.dahira.id;
const ecrire = (qui: string, ...ops: OperationEcriture[]) =>
  banc.demander(qui, '/api/bd/ecrire', { ops });
/**
 * `data` is spread last, so a `groupeId` given there would win over the default one.
 */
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
  // The false name is not refused: the write succeeds, and the server stores the group's real name
  // and a null logo in place of what was sent.
  expect(statut).toBe(200);
  const groupeNom = magasin.champs('groupes', groupeId)!['nom'];
  expect(magasin.champs('rappelsEnvois', 'e1')).toMatchObject({ groupeNom, logo: null });
  for (const id of ['r1', 'r2']) expect(magasin.champs('rappels', id)).toMatchObject({ groupeNom });
});

// Case, accents, surrounding spaces, symbols, a hyphen or extra words do not get the name through,
// and a blank name is refused too.
it.each(['Wonsara', ' WONSÀRA ✓', 'Équipe Won-sara', ' '])(
  'un groupe ne prend pas le nom « %s »',
  async (nom) => {
    const op = { collection: 'groupes', id: groupeId, type: 'update', data: { nom } } as const;
    // Both ways in are checked: renaming an existing group, then creating one, which even the
    // admin cannot do under such a name.
    expect((await ecrire('tresoriere', op)).corps['code']).toBe('nom-refuse');
    const corps = { action: 'creer-groupe', nom, type: 'dahira', prixCarte: 0 };
    expect((await banc.demander('admin', '/.netlify/functions/gestion', corps)).statut).toBe(400);
  },
);

describe('une trésorière qui prend le nom de l’administrateur', () => {
  const prendre = (prenom: string, nom: string) => {
    const data = { prenom, nom };
    return ecrire('tresoriere', {
      collection: 'members',
      id: DEMO.tresoriere,
      type: 'update',
      data,
    });
  };
  // The `envoiId` comes from the action alone, so calling the same action twice in one test would
  // send the same id twice. A refusal fails here, at the step that caused it.
  const agir = async (fonction: string, action: string, plus: Champs) => {
    const corps = { action, envoiId: `envoi-${action}`, mode: 'Espèces', ...plus };
    const reponse = await banc.demander('tresoriere', `/.netlify/functions/${fonction}`, corps);
    expect(reponse.corps['erreur']).toBeUndefined();
  };

  it('laisse son compte à côté de chaque décision d’argent', async () => {
    const { magasin } = banc.serveur;
    const par = DEMO.tresoriere;
    await prendre('Mamadou', 'Ndiaye');
    const pret = { groupeId, membreId: DEMO.membre, montant: 5000, total: 5000 };
    // Placed straight in the store, still at the request stage, so that the decision and the
    // repayment are the only steps made through the treasurer's account.
    magasin.ecrire([creer('prets', 'p1', { ...pret, statut: 'demande', remboursements: [] })]);
    await agir('pret', 'decider', { pretId: 'p1', decision: 'accorder' });
    const date = '2026-03-10';
    await agir('pret', 'rembourser', { pretId: 'p1', montant: 500, date });
    // `par` holds the account id, which the rename leaves unchanged, so the borrowed name cannot
    // hide who decided or who recorded the 500 repaid.
    expect(magasin.champs('prets', 'p1')).toMatchObject({
      decision: { par },
      remboursements: [{ par }],
    });

    const participants = [DEMO.membre, DEMO.superviseur];
    const tours = ['2026-03', '2026-04'].map((mois) => ({ mois }));
    const tontine = { source: 'tontine', mode: 'affectation', montant: 1000, debut: '2026-03' };
    magasin.ecrire([creer('tontines', 't1', { ...tontine, participants, tours, cycle: 1 })]);
    const mars = { tontineId: 't1', mois: '2026-03', membreId: DEMO.membre };
    await agir('tontine', 'affecter', mars);
    await agir('tontine', 'verser', { ...mars, montant: 1000 });
    await agir('tontine', 'remettre', { ...mars, montant: 1000 });
    const tour = { affecte: { par }, versements: [{ par }], remis: { par } };
    // Only March goes through the three steps, each leaving its own `par`. The empty object
    // accepts whatever April holds, but the list must still have two turns.
    expect(magasin.champs('tontines', 't1')!['tours']).toMatchObject([tour, {}]);
  });

  it('le dit au journal, du nom qu’elle portait', async () => {
    await prendre('Mamadou', 'Ndiaye');
    // Sending the same name again changes nothing, so the single line expected below also proves
    // that no second one is written.
    await prendre('Mamadou', 'Ndiaye');
    const { magasin } = banc.serveur;
    // Un simple membre corrige le sien sans que tout le groupe l'apprenne.
    const data = { prenom: 'Khadija' };
    await ecrire('membre', { collection: 'members', id: DEMO.membre, type: 'update', data });
    const lignes = magasin
      .chercher({ collection: 'journal', filtres: [['groupeId', '==', groupeId]] })
      .filter(({ data }) => String(data['texte']).includes('s’appelle maintenant'));
    // The line is signed with the old name, Awa Fall; signed with the new one, it would look like
    // the administrator's own act.
    expect(lignes.map(({ data }) => [data['parNom'], data['texte']])).toEqual([
      ['Awa Fall', 'Awa Fall s’appelle maintenant Mamadou Ndiaye'],
    ]);
  });
});
