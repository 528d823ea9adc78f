// La réponse d'une action faite s'est perdue, et la personne recommence.
import type { Champs, Filtre } from '../../commun/regles/documents.ts';
import { MDP_ESSAI, ouvrirBanc, type Banc } from '../banc.ts';
import { DEMO, GROUPES } from '../semence/index.ts';

const NOUVEAU = 'tabaski-2026';

let banc: Banc;
beforeEach(async () => void (banc = await ouvrirBanc()));
afterEach(() => banc.serveur.fermer());

const demander = (qui: string | null, fonction: string, corps: Champs) =>
  banc.demander(qui, `/.netlify/functions/${fonction}`, corps);

describe('la même demande, avec une autre clé', () => {
  it('son propre mot de passe : le nouveau est bon, un autre est refusé', async () => {
    const changer = (nouveau: string) =>
      banc.demander('membre', '/api/auth/mdp', { actuel: MDP_ESSAI, nouveau });
    // Both calls send MDP_ESSAI as the current password, which is out of date by the second one.
    // That one passes because the account already has the new password asked for; a different new
    // one with the same old password is refused.
    expect((await changer(NOUVEAU)).statut).toBe(200);
    expect((await changer(NOUVEAU)).statut).toBe(200);
    expect((await changer('encore-un-autre-1')).corps['code']).toBe('auth/invalid-credential');
    // Redemander ne permet pas de deviner sans limite.
    const essais = [];
    // Six more tries, each with a different new password so that none can pass as a repeat. The
    // last must be cut off with 429, not merely refused.
    for (let essai = 0; essai < 6; essai++)
      essais.push((await changer(`essai-${essai}-2026`)).statut);
    expect(essais.at(-1)).toBe(429);
  });

  it('un mot de passe choisi par un code reçu', async () => {
    const { identifiant: tel } = banc.comptes.jamaisVenu;
    const qui = { code: GROUPES.dahira.code, canal: 'whatsapp', tel, indicatif: '221' };
    const { ref } = (await demander(null, 'mdp-oublie', { action: 'demander', ...qui })).corps;
    const { code } = banc.serveur.boite.dernier() ?? {};
    const recu = await demander(null, 'mdp-oublie', { action: 'verifier-code', ref, code });
    const choisir = (mdp: string) =>
      demander(null, 'mdp-oublie', { action: 'changer', jeton: recu.corps['jeton'], mdp });
    // choisir reuses one jeton for three calls. With the password it has already set, the answer
    // is the same; with another, the key counts as spent.
    const premier = await choisir(NOUVEAU);
    expect(premier.statut).toBe(200);
    expect(await choisir(NOUVEAU)).toEqual(premier);
    expect((await choisir('encore-un-autre-1')).corps['code']).toBe('cle-perimee');
  });

  it('le code à 4 chiffres, le premier puis le suivant', async () => {
    const definir = async (code: string, actuel?: string) =>
      (await demander('membre', 'code-verrou', { action: 'definir', code, actuel })).corps;
    const premier = await definir('2580');
    // The repeats send what was right the first time: no current code here, then '2580' below
    // although '1470' has replaced it. They pass since the code asked for is already in place,
    // while '3690' with the old code is refused.
    expect(await definir('2580')).toEqual(premier);
    const suivant = await definir('1470', '2580');
    expect(await definir('1470', '2580')).toEqual(suivant);
    expect((await definir('3690', '2580'))['code']).toBe('code-actuel');
  });
});

it('un remboursement corrigé ne s’ajoute pas au premier, dans quelque ordre qu’ils arrivent', async () => {
  const filtres: Filtre[] = [['membreId', '==', DEMO.emprunteuse]];
  const prets = () => banc.serveur.magasin.chercher({ collection: 'prets', filtres });
  const { id: pretId } = prets().find(({ data }) => data['statut'] === 'accorde')!;
  // Keeps the amounts of this test, which run from 10 to 22, and sets aside repayments of 100 or
  // more.
  const sommes = () =>
    (banc.serveur.magasin.champs('prets', pretId)!['remboursements'] as { montant: number }[])
      .map(({ montant }) => montant)
      .filter((montant) => montant < 100);
  // The sending id is derived from the amount: rendre(10) goes out as 'rendre-10', so corrige can
  // name an earlier sending by its amount.
  const rendre = async (montant: number, corrige?: string[]) => {
    const saisie = { pretId, montant, date: '2026-03-10', mode: 'Wave' };
    const envoi = { action: 'rembourser', ...saisie, envoiId: `rendre-${montant}` };
    return (await demander('association', 'pret', { ...envoi, ...(corrige && { corrige }) })).corps;
  };
  await rendre(10);
  // 'rendre-10' has arrived, so a correction that claims to replace it is refused, and 11 isn't
  // added to 10.
  expect((await rendre(11, ['rendre-10']))['code']).toBe('envoi-precedent');
  // Jamais arrivé, le premier cède la place ; encore en route, il est refusé.
  await rendre(21, ['rendre-20']);
  expect((await rendre(20))['code']).toBe('envoi-different');
  // 'rendre-20' was set aside but 'rendre-21' is recorded, and one recorded sending in the list is
  // enough to refuse. That leaves 10 and 21.
  expect((await rendre(22, ['rendre-20', 'rendre-21']))['code']).toBe('envoi-precedent');
  expect(sommes()).toEqual([10, 21]);
});

describe('la même demande, avec la même clé', () => {
  it('un code faux ne compte qu’une fois', async () => {
    await demander('membre', 'code-verrou', { action: 'definir', code: '2580' });
    const essayer = async (envoiId: string) =>
      (await demander('membre', 'code-verrou', { action: 'verifier', code: '0000', envoiId }))
        .corps;
    // The second call carries the same envoiId and gets the first answer back, so the count goes
    // 2, 2, then 1 with a new id.
    expect([await essayer('essai-un'), await essayer('essai-un')]).toEqual([
      { restant: 2 },
      { restant: 2 },
    ]);
    expect(await essayer('essai-deux')).toEqual({ restant: 1 });
  });

  it('un groupe créé n’est pas refusé parce qu’il existe, et le journal le dit une fois', async () => {
    const demande = { action: 'creer-groupe', nom: 'Daara', prixCarte: 500, type: 'dahira' };
    const creer = () => demander('admin', 'gestion', { ...demande, envoiId: 'nouveau-groupe' });
    const premier = await creer();
    expect(premier.statut).toBe(200);
    // Run again, the creation would come up against the group that now exists. The same envoiId
    // returns the first answer instead, code included, and adds no second line to the journal.
    expect(await creer()).toEqual(premier);
    const { groupeId, code } = premier.corps;
    const filtres: Filtre[] = [['groupeId', '==', String(groupeId)]];
    const lignes = banc.serveur.magasin.chercher({ collection: 'journal', filtres });
    expect(lignes.map(({ data }) => data['texte'])).toEqual([
      `Groupe « Daara » créé (code ${String(code)})`,
    ]);
  });

  it('un compte supprimé l’est encore, son jeton fermé', async () => {
    // Taken before the deletion, so that the calls below use the token of an account that is gone.
    // The same envoiId still gets its first answer, while another is refused: it is the key that
    // brings the answer back, not the token.
    const jeton = await banc.jeton('membre');
    const demande = { action: 'supprimer', mdp: MDP_ESSAI, motif: '', envoiId: 'je-m-en-vais' };
    const premier = await demander(jeton, 'compte-suppression', demande);
    expect(premier.statut).toBe(200);
    expect(await demander(jeton, 'compte-suppression', demande)).toEqual(premier);
    const autre = await demander(jeton, 'compte-suppression', { ...demande, envoiId: 'autre-cle' });
    expect(autre.statut).not.toBe(200);
  });

  it('un mot de passe refusé, un membre réactivé : le serveur le note au journal, une fois', async () => {
    const { magasin } = banc.serveur;
    const [groupeId, uid] = [GROUPES.dahira.id, DEMO.superviseur];
    // 4e12 milliseconds falls in the year 2096, so the request is still open when it is refused.
    const demandeMdp = { groupeId, uid, prenom: 'Ousmane', statut: 'attente', expireMs: 4e12 };
    magasin.ecrire([
      { collection: 'demandesMdp', id: 'd', type: 'set', data: demandeMdp },
      { collection: 'members', id: uid, type: 'update', data: { actif: false } },
    ]);
    const filtres: Filtre[] = [['groupeId', '==', groupeId]];
    const journal = () => magasin.chercher({ collection: 'journal', filtres });
    // Lines already in the journal are set aside by id, so that the check bears on what the loop
    // adds.
    const avant = new Set(journal().map(({ id }) => id));
    // Two passes with the same key, then one with a new key on work already done: neither repeat
    // may add a line. Both functions get the same envoiId in a pass, and each must still do its
    // own work.
    for (const envoiId of ['un-essai', 'un-essai', 'un-autre']) {
      await demander('admin', 'mdp-oublie', { action: 'refuser-demande', id: 'd', envoiId });
      await demander('admin', 'compte', { action: 'reactiver', uid, envoiId });
    }
    const notees = journal().filter(({ id }) => !avant.has(id));
    expect(notees.map(({ data }) => data['texte']).sort()).toEqual([
      'Demande de mot de passe de Ousmane refusée',
      expect.stringMatching(/^Ousmane .* réactivé$/),
    ]);
    expect(notees.every(({ data }) => data['par'] === DEMO.admin)).toBe(true);
  });

  it('deux tours échangés ne reviennent pas à leur place', async () => {
    const { magasin } = banc.serveur;
    const [mars, avril] = [
      { mois: '2026-03', membreId: DEMO.membre, membreNom: 'Awa' },
      { mois: '2026-04', membreId: DEMO.tresoriere, membreNom: 'Khady' },
    ];
    const data = {
      groupeId: GROUPES.dahira.id,
      nom: 'Tabaski',
      source: 'tontine',
      mode: 'affectation',
      debut: '2026-03',
      montant: 5000,
      participants: [DEMO.membre, DEMO.tresoriere],
      tours: [mars, avril],
    };
    magasin.ecrire([{ collection: 'tontines', id: 't', type: 'set', data }]);
    const demande = { action: 'echanger', tontineId: 't', moisA: mars.mois, moisB: avril.mois };
    const echanger = () => demander('admin', 'tontine', { ...demande, envoiId: 'un-echange' });
    // An exchange done twice puts each turn back where it was, so two answers of 200 don't prove
    // enough. The order of the members below is what shows that it ran once.
    expect([(await echanger()).statut, (await echanger()).statut]).toEqual([200, 200]);
    const tours = magasin.champs('tontines', 't')?.['tours'] as { membreId: string }[];
    expect(tours.map((t) => t.membreId)).toEqual([DEMO.tresoriere, DEMO.membre]);
  });
});
