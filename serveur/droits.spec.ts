// Qui demande quoi, et ce que le serveur répond : les droits, vus par l'API.
import type { Champs, Filtre, OperationEcriture } from '../commun/regles/documents.ts';
import { ouvrirBanc, type Banc } from './banc.ts';
import { ID_DEFAUT, reglerMdpDefaut } from './mdp/depart.ts';
import { poserMdp } from './mdp/poser.ts';
import { DEMO, GROUPES, type NomDemo } from './semence/index.ts';

/**
 * One bench serves the whole suite, so what a test writes stays for the next ones. Tests therefore
 * depend on their order, and several undo their own changes before ending.
 */
let banc: Banc;
beforeAll(async () => void (banc = await ouvrirBanc()));
afterAll(() => banc.serveur.fermer());

/**
 * Three groups of the demo data: most cases act inside `dahira`, while `perso` plays the
 * outsider's group and `tontine` the one with different roles.
 */
const [dahira, tontine, perso] = [GROUPES.dahira.id, GROUPES.tontine.id, GROUPES.perso.id];
const duGroupe: Filtre = ['groupeId', '==', dahira];
const deMembre = (uid: string): Filtre => ['membreId', '==', uid];
/**
 * The accounts tried on each query. Results are filtered from this list, so each `permis` array
 * must name people in this same order or toEqual fails.
 */
const TOUS: NomDemo[] = ['admin', 'tresoriere', 'superviseur', 'membre', 'perso'];

describe('lire une liste', () => {
  // Each row gives a query and the exact people it is open to. The same collection can change
  // hands with its filters: cotisations of the whole group are closed to `membre`, but open once
  // narrowed to that member's own id.
  it.each<{ collection: string; filtres: Filtre[]; permis: NomDemo[] }>([
    {
      collection: 'members',
      filtres: [duGroupe],
      permis: ['admin', 'tresoriere', 'superviseur', 'membre'],
    },
    {
      collection: 'cotisations',
      filtres: [duGroupe],
      permis: ['admin', 'tresoriere', 'superviseur'],
    },
    {
      collection: 'cotisations',
      filtres: [duGroupe, deMembre(DEMO.membre)],
      permis: ['admin', 'tresoriere', 'superviseur', 'membre'],
    },
    { collection: 'paiements', filtres: [duGroupe], permis: ['admin', 'tresoriere'] },
    { collection: 'rappels', filtres: [deMembre(DEMO.membre)], permis: ['membre'] },
    { collection: 'sessions', filtres: [['uid', '==', DEMO.membre]], permis: ['admin', 'membre'] },
    { collection: 'groupes', filtres: [['clientUid', '==', DEMO.admin]], permis: ['admin'] },
    {
      collection: 'admins',
      filtres: [['clientUid', '==', DEMO.admin]],
      permis: ['admin', 'tresoriere', 'superviseur'],
    },
    { collection: 'financesPerso', filtres: [['groupeId', '==', perso]], permis: ['perso'] },
    // Rien ne borne ces requêtes à ce que la personne peut lire.
    { collection: 'members', filtres: [], permis: [] },
    { collection: 'cotisations', filtres: [['groupeId', 'in', [dahira, perso]]], permis: [] },
    { collection: 'personnes', filtres: [duGroupe], permis: [] },
    { collection: 'constructor', filtres: [], permis: [] },
  ])('$collection $filtres : $permis', async ({ collection, filtres, permis }) => {
    // The five requests leave together; Promise.all keeps their order, so `reponses[i]` belongs to
    // `TOUS[i]`.
    const reponses = await Promise.all(
      TOUS.map((qui) => banc.demander(qui, '/api/bd/requete', { collection, filtres })),
    );
    // Comparing the full list checks both directions: someone wrongly admitted fails the row just
    // as much as someone wrongly refused.
    expect(TOUS.filter((_, i) => reponses[i]?.statut === 200)).toEqual(permis);
    // Replies without a code are dropped, then at most one distinct code may remain: those refused
    // must be refused for the same reason, whoever they are.
    expect(new Set(reponses.map((r) => r.corps['code']).filter(Boolean)).size).toBeLessThan(2);
  });

  it('les cotisations des personnes pour qui l’on paie', async () => {
    // The linked people are read straight from the store, without going through rights, so the
    // test follows the demo data instead of repeating its ids.
    const lies = banc.serveur.magasin.champs('members', DEMO.membre)?.['lies'] as string[];
    const lire = (membres: string[]) =>
      banc.demander('membre', '/api/bd/requete', {
        collection: 'cotisations',
        filtres: [duGroupe, ['membreId', 'in', membres]],
      });
    expect((await lire(lies)).statut).toBe(200);
    // One id outside the linked people is enough to refuse the whole query; the server does not
    // answer with just the permitted part.
    expect((await lire([...lies, DEMO.tresoriere])).statut).toBe(403);
    // Se relier soi-même quelqu'un d'un autre groupe n'ouvre rien de là-bas.
    const data = { lies: [DEMO.membre] };
    // The write itself is accepted, since people may edit `lies` on their own record here. What
    // matters is the next query: that link gives no reading right over a member of another group.
    const ops = [{ collection: 'admins', id: DEMO.perso, type: 'update', data }];
    expect((await banc.demander('perso', '/api/bd/ecrire', { ops })).statut).toBe(200);
    const filtres = [deMembre(DEMO.membre)];
    const ailleurs = { collection: 'cotisations', filtres };
    expect((await banc.demander('perso', '/api/bd/requete', ailleurs)).statut).toBe(403);
  });
});

describe('écrire', () => {
  // Shortens the rows below: data means an update, null means a delete, and the fourth argument
  // forces another type. A delete still sends an empty `data` object.
  const op = (
    collection: string,
    id: string,
    data: Champs | null,
    type: OperationEcriture['type'] = data ? 'update' : 'delete',
  ) => ({ collection, id, type, data: data ?? {} });
  // A `set` without the `creer` flag, unlike the operations of the money tests further down.
  const creer = (collection: string, id: string, data: Champs) => op(collection, id, data, 'set');
  const depense = { groupeId: dahira, montant: 500 };
  // The journal line that goes with an expense, in the same batch. `par` names its author, so it
  // has to match the person who sends the request.
  const racontee = (id: string, par: string) =>
    creer('journal', id, { groupeId: dahira, type: 'ajout', texte: 'Dépense', par });
  // Added to new members so that a row tests one thing at a time: a member created with
  // `mdpProvisoire: false` is refused for that alone, as one row below shows.
  const neuf = { mdpProvisoire: true };

  // The rows run in order on the same base and build on each other. Expense d1 is created by the
  // first, survives a refused change and a refused delete, then goes when the admin deletes it.
  // The member's number likewise goes from '70 1' to empty, then the treasurer may set a first
  // one, 77 100 00 01, but no longer replace it with 77 100 00 02.
  it.each<{ cas: string; qui: NomDemo; ops: object[]; permis: boolean }>([
    {
      cas: 'une dépense',
      qui: 'tresoriere',
      ops: [creer('depenses', 'd1', depense), racontee('j1', DEMO.tresoriere)],
      permis: true,
    },
    {
      cas: 'une dépense',
      qui: 'superviseur',
      ops: [creer('depenses', 'd2', depense)],
      permis: false,
    },
    { cas: 'une dépense', qui: 'membre', ops: [creer('depenses', 'd2', depense)], permis: false },
    {
      cas: 'une dépense d’un autre groupe',
      qui: 'perso',
      ops: [creer('depenses', 'd2', depense)],
      permis: false,
    },
    {
      cas: 'changer une dépense',
      qui: 'admin',
      ops: [op('depenses', 'd1', { montant: 1 })],
      permis: false,
    },
    {
      cas: 'effacer une dépense',
      qui: 'tresoriere',
      ops: [op('depenses', 'd1', null)],
      permis: false,
    },
    { cas: 'effacer une dépense', qui: 'admin', ops: [op('depenses', 'd1', null)], permis: true },
    {
      cas: 'tout le lot, si une seule écriture est refusée',
      qui: 'tresoriere',
      ops: [creer('depenses', 'd3', depense), op('groupes', dahira, { code: 'DAH-PRIS' })],
      permis: false,
    },
    {
      cas: 'son numéro',
      qui: 'membre',
      ops: [op('members', DEMO.membre, { tel: '70 1' })],
      permis: true,
    },
    {
      cas: 'un texte qui n’en est pas un, où tout le groupe se cherche pour entrer',
      qui: 'membre',
      ops: [op('members', DEMO.membre, { email: 5 })],
      permis: false,
    },
    {
      cas: 'une famille qui n’est pas une liste, et que tout le groupe relit',
      qui: 'tresoriere',
      ops: [op('members', DEMO.membre, { lies: 'x' })],
      permis: false,
    },
    {
      cas: 'plus de numéro',
      qui: 'membre',
      ops: [op('members', DEMO.membre, { tel: '' })],
      permis: true,
    },
    {
      cas: 'un premier numéro pour un membre',
      qui: 'tresoriere',
      ops: [op('members', DEMO.membre, { tel: '77 100 00 01' })],
      permis: true,
    },
    ...(['tresoriere', 'admin'] as const).map((qui) => ({
      cas: 'un autre numéro pour un membre qui a choisi son mot de passe',
      qui,
      ops: [op('members', DEMO.membre, { tel: '77 100 00 02' })],
      permis: false,
    })),
    {
      cas: 'le compte du groupe, qui le ferait administrateur à la prochaine passation',
      qui: 'tresoriere',
      ops: [op('members', DEMO.tresoriere, { clientUid: DEMO.admin })],
      permis: false,
    },
    {
      cas: 'un membre déjà chez lui, sans avoir choisi son mot de passe',
      qui: 'tresoriere',
      ops: [creer('members', 'nouveau', { groupeId: dahira, mdpProvisoire: false })],
      permis: false,
    },
    {
      cas: 'un membre dont l’id se lirait comme deux',
      qui: 'perso',
      ops: [creer('members', `a ${DEMO.admin}`, { groupeId: perso, ...neuf })],
      permis: false,
    },
    {
      cas: 'un autre numéro pour un membre au mot de passe provisoire',
      qui: 'tresoriere',
      ops: [op('members', DEMO.provisoire, { tel: '77 100 00 02' })],
      permis: true,
    },
    {
      cas: 'son propre rôle',
      qui: 'membre',
      ops: [op('members', DEMO.membre, { profil: 'tresorier' })],
      permis: false,
    },
    {
      cas: 'son propre rôle',
      qui: 'tresoriere',
      ops: [op('members', DEMO.tresoriere, { profil: 'admin' })],
      permis: false,
    },
    {
      cas: 'son propre groupe',
      qui: 'membre',
      ops: [op('members', DEMO.membre, { groupeId: perso })],
      permis: false,
    },
    {
      cas: 'la cotisation d’un membre',
      qui: 'tresoriere',
      ops: [op('members', DEMO.membre, { montant: 3000 })],
      permis: true,
    },
    {
      cas: 'l’adresse d’un membre',
      qui: 'tresoriere',
      ops: [op('members', DEMO.membre, { email: 'a@b.sn' })],
      permis: false,
    },
    {
      cas: 'un rôle',
      qui: 'admin',
      ops: [op('members', DEMO.jamaisVenu, { profil: 'superviseur' })],
      permis: true,
    },
    {
      cas: 'la fiche d’un administrateur',
      qui: 'tresoriere',
      ops: [op('admins', DEMO.admin, { tel: '70 1' })],
      permis: false,
    },
    {
      cas: 'un administrateur de plus, qui se nomme lui-même',
      qui: 'membre',
      ops: [creer('admins', DEMO.membre, { clientUid: DEMO.admin })],
      permis: false,
    },
    {
      cas: 'sa propre désactivation, qu’il annulerait aussi',
      qui: 'admin',
      ops: [op('admins', DEMO.admin, { actif: false })],
      permis: false,
    },
    {
      cas: 'l’administrateur d’un autre groupe pour membre du sien',
      qui: 'perso',
      ops: [creer('members', DEMO.admin, { groupeId: perso, tel: '77 100 00 03', ...neuf })],
      permis: false,
    },
    {
      cas: 'un événement et un message à l’administrateur',
      qui: 'tresoriere',
      ops: [
        creer('evenements', 'e1', { groupeId: dahira }),
        creer('rappels', 'r1', { groupeId: dahira, membreId: DEMO.admin }),
      ],
      permis: true,
    },
    // Les ids qui nomment un groupe, et les personnes d'un autre.
    ...[
      creer('affichesEvenements', 'e1', { groupeId: perso }),
      creer('cotisations', `cot_${dahira}_x_2026_mars`, { groupeId: perso }),
      creer('iconesGroupe', `${dahira}-192`, { groupeId: perso }),
      creer('identifiants', `${dahira}__awa`, { groupeId: perso }),
      creer('rappels', 'r2', { groupeId: perso, membreId: DEMO.membre }),
    ].map((ecriture) => ({
      cas: `${ecriture.collection}/${ecriture.id} au nom de son groupe`,
      qui: 'perso' as const,
      ops: [ecriture],
      permis: false,
    })),
    {
      cas: 'le mot de passe de départ du groupe',
      qui: 'admin',
      ops: [creer('motsDePasse', `groupe_${dahira}`, { mdp: 'depart' })],
      permis: true,
    },
    {
      cas: 'un membre au nom de ce mot de passe',
      qui: 'perso',
      ops: [creer('members', `groupe_${dahira}`, { groupeId: perso, ...neuf })],
      permis: true,
    },
    {
      cas: 'effacer le mot de passe de départ d’un autre groupe',
      qui: 'perso',
      ops: [op('motsDePasse', `groupe_${dahira}`, null)],
      permis: false,
    },
    {
      cas: 'le nom du groupe',
      qui: 'tresoriere',
      ops: [op('groupes', dahira, { nom: 'Dahira' })],
      permis: true,
    },
    {
      cas: 'les natures d’entrées',
      qui: 'tresoriere',
      ops: [op('groupes', dahira, { naturesEntree: [] })],
      permis: false,
    },
    {
      cas: 'le lien d’adhésion',
      qui: 'admin',
      ops: [op('groupes', dahira, { adhesion: {} })],
      permis: false,
    },
    {
      cas: 'les réglages de la plateforme',
      qui: 'admin',
      ops: [creer('parametres', 'textesApp', {})],
      permis: false,
    },
    {
      cas: 'une tontine',
      qui: 'admin',
      ops: [creer('tontines', 't', { groupeId: tontine })],
      permis: false,
    },
    {
      cas: 'la fiche d’appareil d’un autre',
      qui: 'membre',
      ops: [creer('sessions', 's', { uid: DEMO.admin })],
      permis: false,
    },
    {
      cas: 'les réglages d’un autre compte',
      qui: 'membre',
      ops: [creer('reglagesCompte', DEMO.admin, { bio: true })],
      permis: false,
    },
    {
      cas: 'le code de verrou, par la base',
      qui: 'membre',
      ops: [creer('reglagesCompte', DEMO.membre, { code: {} })],
      permis: false,
    },
  ])('$qui : $cas → $permis', async ({ qui, ops, permis }) => {
    const { statut, corps } = await banc.demander(qui, '/api/bd/ecrire', { ops });
    // A refusal has to be precisely 403 with 'permission-denied'. A row that failed for another
    // reason, such as a 409 conflict, would not pass as a missing right.
    expect([statut, corps['code']]).toEqual(permis ? [200, undefined] : [403, 'permission-denied']);
    // Expense d3 appears in a single row, beside a forbidden change of the group code. Finding it
    // absent shows that a permitted write falls with the refused one in its batch.
    expect(banc.serveur.magasin.champs('depenses', 'd3')).toBeNull();
  });

  // Follows one person through the whole cycle: appointment, new sign-in, change of number as
  // administrator, then removal. Each step needs the state left by the one before.
  it('un administrateur en nomme un autre, puis lui retire son rôle, sans toucher à ses contacts', async () => {
    const uid = DEMO.superviseur;
    // `qui` is a plain string because the bench takes either a demo name or a session token; `lui`
    // below is a token.
    const ecrire = async (qui: string, ...ops: object[]) =>
      (await banc.demander(qui, '/api/bd/ecrire', { ops })).statut;
    // The number already on the member record. The appointment must repeat it as it stands, and
    // any other gives a conflict.
    const { tel } = banc.serveur.magasin.champs('members', uid) ?? {};
    const nomme = { clientUid: DEMO.admin, groupeId: dahira, prenom: 'Ousmane', tel };
    // Two writes in one batch: the administrator record is created and the member record takes the
    // matching profile.
    const nommer = (fiche: Champs) => [
      creer('admins', uid, fiche),
      op('members', uid, { profil: 'admin' }),
    ];
    // The reverse batch: the administrator record goes, and the member record gets back a lower
    // profile together with a number, whose value the server checks.
    const destituer = (numero: string) => [
      op('admins', uid, null),
      op('members', uid, { profil: 'superviseur', tel: numero }),
    ];
    const [sien, autre] = ['77 100 00 04', '77 100 00 05'];
    // Three attempts, from least to most correct: the treasurer lacks the right (403), the admin
    // brings a number other than the member's (409), then the same batch with the right number
    // passes. The first two must leave nothing behind for the third to succeed.
    expect(await ecrire('tresoriere', ...nommer(nomme))).toBe(403);
    expect(await ecrire('admin', ...nommer({ ...nomme, tel: autre }))).toBe(409);
    expect(await ecrire('admin', ...nommer(nomme))).toBe(200);
    // Nommé, il entre de nouveau, par un mot de passe neuf.
    const { magasin, comptes } = banc.serveur;
    // Gives this account the `mdp` value stored for the admin's account, which spares the test
    // from preparing another. The empty string is there for the type, in case no account is found.
    poserMdp(banc.serveur, uid, comptes.compte(DEMO.admin)?.mdp ?? '');
    const lui = await banc.jeton('superviseur');
    // The number changes on the administrator record alone; the member record still holds the old
    // one. That gap is what the removal below has to settle.
    expect(await ecrire(lui, op('admins', uid, { tel: sien }))).toBe(200);
    // Il ne déconnecte pas le propriétaire du compte, même s'il a sa fiche parmi les membres.
    magasin.ecrire([
      { collection: 'members', id: DEMO.admin, type: 'set', data: { groupeId: dahira } },
      { collection: 'sessions', id: 's1', type: 'set', data: { uid: DEMO.admin } },
    ]);
    const revoquee = { revoquee: true };
    // The owner has been given a member record in the same group just above, so the refusal cannot
    // come from the target being a stranger to the group.
    expect(await ecrire(lui, op('sessions', 's1', revoquee))).toBe(403);
    // Removes the member record lent to the owner, so that the owner is again just an
    // administrator for what follows.
    magasin.ecrire([{ collection: 'members', id: DEMO.admin, type: 'delete' }]);
    expect(await ecrire('tresoriere', ...destituer(sien))).toBe(403);
    // The number sent back must be the one on the administrator record: `autre` is refused even
    // from the admin, while `sien`, set by the person, passes on the next line.
    expect(await ecrire('admin', ...destituer(autre))).toBe(403);
    expect(await ecrire('admin', ...destituer(sien))).toBe(200);
  });

  // Here the removal deletes the administrator record alone, without a write to the member record:
  // the server itself has to carry the contacts and the password state over.
  it('nommé, puis destitué, il garde le compte qu’il s’est ouvert', async () => {
    const uid = DEMO.jamaisVenu;
    const { magasin, comptes } = banc.serveur;
    // Kept before anything changes, as the reference for the comparison after the removal.
    const { tel, indicatif } = magasin.champs('members', uid) ?? {};
    const ecrire = async (...ops: object[]) =>
      (await banc.demander('admin', '/api/bd/ecrire', { ops })).statut;
    const nomme = { clientUid: DEMO.admin, groupeId: dahira, tel, indicatif };
    expect(await ecrire(creer('admins', uid, nomme))).toBe(200);
    // From here on the person has a password of their own, which is why `mdpProvisoire` must come
    // out false once they are a plain member again.
    poserMdp(banc.serveur, uid, comptes.compte(DEMO.admin)?.mdp ?? '');
    // Sa fiche de membre, écrite par d'autres, ne doit rien ouvrir ensuite.
    magasin.ecrire([
      { collection: 'members', id: uid, type: 'update', data: { tel: '77 100 00 07' } },
    ]);
    // A single deletion is sent, yet the member record changes too: the next line finds the number
    // held as administrator, not the 77 100 00 07 written meanwhile.
    expect(await ecrire(op('admins', uid, null))).toBe(200);
    expect(magasin.champs('members', uid)).toMatchObject({ tel, mdpProvisoire: false });
    // Since the password is no longer provisional, even the admin cannot put another number on the
    // record. Had the flag stayed true, this write would have been accepted.
    expect(await ecrire(op('members', uid, { tel: '77 100 00 07' }))).toBe(403);

    // Supprimé comme membre pendant qu'il administre, il n'entre plus dès qu'il n'administre plus.
    expect(await ecrire(creer('admins', uid, nomme))).toBe(200);
    // The member record is marked as deleted while the administrator record still exists, so the
    // account must stay active for now.
    expect(await ecrire(op('members', uid, { supprime: true, tel: '' }))).toBe(200);
    expect(comptes.compte(uid)?.etat).toBe('actif');
    expect(await ecrire(op('admins', uid, null))).toBe(200);
    // With the administrator record gone, the deleted member record is the one that counts, and
    // the account state follows it.
    expect(comptes.compte(uid)?.etat).toBe('supprime');
  });

  // The starting password of the whole installation is stored under ID_DEFAUT in the collection
  // that also holds members' passwords. A member given that same id would otherwise make the two
  // look alike.
  it('celui qui nomme un membre « defaut » n’efface pas le mot de passe de toute l’installation', async () => {
    const { magasin } = banc.serveur;
    reglerMdpDefaut(magasin, 'depart 26');
    const ecrire = async (ecriture: OperationEcriture) =>
      (await banc.demander('perso', '/api/bd/ecrire', { ops: [ecriture] })).statut;
    // The id is not reserved: creating the member succeeds. The protection is on the deletion that
    // follows, refused although the person manages a member of that name.
    expect(await ecrire(creer('members', ID_DEFAUT, { groupeId: perso, ...neuf }))).toBe(200);
    expect(await ecrire(op('motsDePasse', ID_DEFAUT, null))).toBe(403);
    // Undefined removes the default password, and the check after it confirms that later tests
    // start without one.
    reglerMdpDefaut(magasin, undefined);
    expect(magasin.champs('motsDePasse', ID_DEFAUT)).toBeNull();
  });

  it('une participation s’ajoute, et ne se retire que par un administrateur', async () => {
    // Builds a field transformation instead of a plain value: `__fv` names the operation and `v`
    // its elements. The same element serves to add and to remove, so the removal targets exactly
    // what was added.
    const union = (marque: string) => ({
      contributions: {
        __fv: marque,
        v: [{ id: 'p1', montant: 1000, tresorierId: DEMO.tresoriere }],
      },
    });
    const { magasin } = banc.serveur;
    const evenement =
      magasin.chercher({ collection: 'evenements', filtres: [duGroupe] })[0]?.id ?? '';
    const essai = (qui: string, marque: string) =>
      banc.demander(qui, '/api/bd/ecrire', { ops: [op('evenements', evenement, union(marque))] });
    // The order matters: the treasurer adds the participation, fails to remove it, then the admin
    // removes it. The same person and the same element get a different answer according to the
    // operation.
    expect((await essai('tresoriere', 'arrayUnion')).statut).toBe(200);
    expect((await essai('tresoriere', 'arrayRemove')).statut).toBe(403);
    expect((await essai('admin', 'arrayRemove')).statut).toBe(200);
  });
});

describe('l’argent', () => {
  // The default signature. The requests are sent by the treasurer, so this id makes a row valid on
  // that point unless the row replaces it.
  const signe = { tresorierId: DEMO.tresoriere };
  // A valid payment whose parts agree: the id ends in 2031_mars, `mois` is 'Mars' and the date
  // falls in March 2031. `plus` is spread last, so it can replace the date or the month, and
  // passing an empty object leaves the author out.
  const cotisation = (montant: number, plus: Champs = signe) => ({
    collection: 'cotisations',
    id: `cot_${dahira}_${DEMO.membre}_2031_mars`,
    data: {
      groupeId: dahira,
      membreId: DEMO.membre,
      mois: 'Mars',
      date: '2031-03-01',
      montant,
      ...plus,
    },
  });
  // The amount is `unknown` so that one row can send the text '1000' where a number is expected.
  const entree = (montant: unknown, par: string) => ({
    collection: 'entrees',
    id: 'x1',
    data: { groupeId: dahira, montant, par },
  });
  // The participation sits inside the event's list, so a check made on top-level fields alone
  // would miss its amount and its author.
  const participation = (montant: number, plus: Champs = signe) => ({
    collection: 'evenements',
    id: 'x1',
    data: {
      groupeId: dahira,
      contributions: [{ id: 'p9', membreId: DEMO.membre, montant, ...plus }],
    },
  });
  const depense = (montant?: number) => ({
    collection: 'depenses',
    id: 'x1',
    data: { groupeId: dahira, montant },
  });

  // Each row departs from a valid write on one point, so a refusal can be tied to that point:
  // sign, type, author, date or month.
  it.each([
    { cas: 'cotisation négative', op: cotisation(-189_000) },
    { cas: 'cotisation au nom d’un autre', op: cotisation(1000, { tresorierId: DEMO.admin }) },
    { cas: 'cotisation sans auteur', op: cotisation(1000, {}) },
    {
      cas: 'cotisation d’un jour impossible',
      op: cotisation(1000, { ...signe, date: '2031-99-99' }),
    },
    { cas: 'cotisation sans date', op: cotisation(1000, { ...signe, date: null }) },
    { cas: 'cotisation d’un mois inconnu', op: cotisation(1000, { ...signe, mois: 'MARS' }) },
    { cas: 'entrée négative', op: entree(-1, DEMO.tresoriere) },
    { cas: 'entrée en texte', op: entree('1000', DEMO.tresoriere) },
    { cas: 'entrée au nom d’un autre', op: entree(1000, DEMO.admin) },
    { cas: 'dépense négative', op: depense(-1) },
    { cas: 'dépense sans montant', op: depense() },
    { cas: 'participation négative', op: participation(-1) },
    { cas: 'participation à virgule', op: participation(0.5) },
    { cas: 'participation au nom d’un autre', op: participation(10, { tresorierId: DEMO.admin }) },
  ])('$cas : refusée', async ({ op }) => {
    const ops = [{ ...op, type: 'set', creer: true }];
    expect((await banc.demander('tresoriere', '/api/bd/ecrire', { ops })).statut).toBe(403);
    // Besides the status, the record must not exist. This also leaves these ids free for the
    // accepted batch at the end of the group.
    expect(banc.serveur.magasin.champs(op.collection, op.id)).toBeNull();
  });

  it('un mois payé ne s’écrit pas une seconde fois sous un autre id', async () => {
    const { id, ...reste } = cotisation(1000);
    // The data stay those of March 2031 while the id drifts: a suffix `_2`, the year 2032, or
    // `mai`. Under such ids the same month could be recorded twice, as the usual id would not be
    // seen as taken. The answer is a conflict, 409, not a missing right.
    for (const autre of [`${id}_2`, id.replace('2031', '2032'), id.replace('mars', 'mai')]) {
      const ops = [{ ...reste, id: autre, type: 'set', creer: true }];
      expect((await banc.demander('tresoriere', '/api/bd/ecrire', { ops })).statut).toBe(409);
    }
  });

  it('s’écrit en entier, sous le nom de qui le reçoit', async () => {
    const ligne = { groupeId: dahira, type: 'ajout', texte: 'Dépense', par: DEMO.tresoriere };
    // The valid counterpart of the refused rows, using the same builders. If a builder became
    // wrong on its own, this test would fail and show that the refusals above prove nothing.
    const justes = [
      cotisation(1000),
      entree(1000, DEMO.tresoriere),
      participation(10),
      depense(1),
      { collection: 'journal', id: 'x1', data: ligne },
    ];
    // Five collections go in one batch, so a single refusal among them would bring down the whole
    // test.
    const ops = justes.map((op) => ({ ...op, type: 'set', creer: true }));
    expect((await banc.demander('tresoriere', '/api/bd/ecrire', { ops })).statut).toBe(200);
  });
});

it('deux membres créés à la même seconde n’ont pas le même matricule ; un supprimé rend le sien', async () => {
  // Returns the error code instead of the status: undefined means accepted, and 'matricule-pris'
  // shows that the refusal is about the number itself.
  const creer = async (id: string, matricule: string) => {
    const data = { groupeId: dahira, prenom: id, matricule, profil: 'membre', mdpProvisoire: true };
    const ops = [{ collection: 'members', id, type: 'set', creer: true, data }];
    return (await banc.demander('tresoriere', '/api/bd/ecrire', { ops })).corps['code'];
  };
  // The awaits inside the array run one after the other, so 'un' holds 900 before 'deux' asks for
  // it. The space in ' 900' does not make it a different number.
  expect([await creer('un', '900'), await creer('deux', ' 900')]).toEqual([
    undefined,
    'matricule-pris',
  ]);
  // Ni dans un même lot.
  const jumeau = (id: string) => ({
    collection: 'members',
    id,
    type: 'set',
    data: { groupeId: dahira, matricule: '901', mdpProvisoire: true },
  });
  // Neither twin is in the base yet, so comparing with stored members alone would let both
  // through; the batch has to be compared with itself too.
  const ops = [jumeau('cinq'), jumeau('six')];
  expect((await banc.demander('tresoriere', '/api/bd/ecrire', { ops })).statut).toBe(409);
  // An empty number is not taken by anyone: two members can be without one.
  expect([await creer('trois', ''), await creer('quatre', '')]).toEqual([undefined, undefined]);
  // Marking 'un' as deleted frees 900. 'deux' can be created now because its first attempt wrote
  // nothing.
  const data = { supprime: true };
  banc.serveur.magasin.ecrire([{ collection: 'members', id: 'un', type: 'update', data }]);
  expect(await creer('deux', '900')).toBeUndefined();
});

it('un trésorier ne crée que ceux dont il gérerait l’accès : dans une tontine, chacun est superviseur', async () => {
  const { magasin, comptes } = banc.serveur;
  const id = 'tresoriereDeTontine1';
  const data = { groupeId: tontine, profil: 'tresorier', mdpProvisoire: false };
  // Written directly to the store, past the rights, because the demo data accounts used here
  // include no treasurer of a tontine.
  magasin.ecrire([{ collection: 'members', id, type: 'set', data }]);
  comptes.creer(id, {});
  // The account has no password: the session is opened directly, and its token then stands for the
  // person in the requests.
  const { jeton } = await comptes.ouvrir(id);
  const creer = async (qui: string, groupeId: string, profil: string) => {
    const neuf = { groupeId, profil, mdpProvisoire: true };
    // The id combines group and profile, so the three parallel creations do not collide. When the
    // admin repeats them in `dahira`, the first one rewrites the member already made by the
    // treasurer, which works because `creer` is not set.
    const ops = [{ collection: 'members', id: `${groupeId}-${profil}`, type: 'set', data: neuf }];
    return (await banc.demander(qui, '/api/bd/ecrire', { ops })).statut;
  };
  const profils = ['membre', 'superviseur', 'tresorier'];
  const statuts = (qui: string, groupeId: string) =>
    Promise.all(profils.map((profil) => creer(qui, groupeId, profil)));
  // In `dahira` the treasurer creates plain members alone. In the tontine, the next line adds
  // supervisors but still not another treasurer; the admin is refused none of the three.
  expect(await statuts('tresoriere', dahira)).toEqual([200, 403, 403]);
  expect(await statuts(jeton, tontine)).toEqual([200, 200, 403]);
  expect(await statuts('admin', dahira)).toEqual([200, 200, 200]);
});

it('un trésorier ne donne pas son numéro au compte d’un autre responsable', async () => {
  const { magasin } = banc.serveur;
  const id = 'tresorierSansNumero1';
  // This treasurer has an address but no number, which sets the case apart from replacing a
  // number: even a first one is at stake.
  const data = { groupeId: dahira, profil: 'tresorier', email: 'a@b.sn', mdpProvisoire: false };
  magasin.ecrire([{ collection: 'members', id, type: 'set', data }]);
  const ops = [{ collection: 'members', id, type: 'update', data: { tel: '77 100 00 09' } }];
  // The same first number on a plain member was accepted from the treasurer earlier. Here the
  // target's profile makes the difference, and the admin may still do it on the next line.
  expect((await banc.demander('tresoriere', '/api/bd/ecrire', { ops })).statut).toBe(403);
  expect((await banc.demander('admin', '/api/bd/ecrire', { ops })).statut).toBe(200);
  // Takes this extra treasurer out of the shared base.
  magasin.ecrire([{ collection: 'members', id, type: 'delete' }]);
});

it('un membre qui a répondu STOP accepte seul à nouveau les messages WhatsApp', async () => {
  // The state left by a STOP reply: no agreement, with `source` recording where the choice came
  // from. That source is what the later answers depend on.
  const stop = { whatsapp: { accord: false, le: 1, source: 'stop' } };
  const cible = { collection: 'members', id: DEMO.membre, type: 'update' } as const;
  banc.serveur.magasin.ecrire([{ ...cible, data: stop }]);
  const accepter = async (qui: NomDemo, source: string) => {
    const ops = [{ ...cible, data: { whatsapp: { accord: true, le: 2, source } } }];
    return (await banc.demander(qui, '/api/bd/ecrire', { ops })).statut;
  };
  // The same request is refused here and accepted two lines below. Between them the member agrees
  // in person from the profile, which replaces the STOP and gives the treasurer back the right to
  // record an agreement.
  expect(await accepter('tresoriere', 'gestion')).toBe(403);
  expect(await accepter('membre', 'profil')).toBe(200);
  expect(await accepter('tresoriere', 'gestion')).toBe(200);
  // Un STOP écrit pour lui ferait partir ses codes à l'adresse qu'un autre a mise sur sa fiche.
  expect(await accepter('tresoriere', 'stop')).toBe(403);
});

describe('l’adresse de notification d’un appareil', () => {
  const collection = 'jetonsPush';
  // The full record, with the token that must stay with its holder.
  const adresse = { uid: DEMO.membre, membreId: DEMO.membre, groupeId: dahira, token: 'secret' };
  // What someone in charge receives instead: the group and the member, without `token` or `uid`.
  const montree = { groupeId: dahira, membreId: DEMO.membre };
  beforeAll(() =>
    banc.serveur.magasin.ecrire([{ collection, id: 'a1', type: 'set', data: adresse }]),
  );

  it('ne se montre qu’à son titulaire ; un responsable sait seulement qu’elle existe', async () => {
    // Returns the documents, or undefined when the query is refused, since a refusal carries no
    // `docs`.
    const chercher = async (qui: NomDemo, ...filtres: Filtre[]) =>
      (await banc.demander(qui, '/api/bd/requete', { collection, filtres })).corps['docs'];
    expect(await chercher('tresoriere', duGroupe)).toMatchObject([{ id: 'a1', data: montree }]);
    // toMatchObject accepts extra fields, so the line above would not notice a leaked token.
    // Searching the whole reply as text does.
    expect(JSON.stringify(await chercher('tresoriere', duGroupe))).not.toContain('secret');
    expect(await chercher('membre', ['uid', '==', DEMO.membre])).toMatchObject([{ data: adresse }]);
    // Deviner l'adresse, une comparaison à la fois.
    expect(await chercher('tresoriere', duGroupe, ['token', '>=', 's'])).toBeUndefined();
    // A read by id takes another route than a query, so it has to hide the token as well. toEqual
    // leaves no room for an extra field.
    const lue = await banc.demander('tresoriere', '/api/bd/get', { collection, id: 'a1' });
    expect(lue.corps['data']).toEqual(montree);

    const flux = await banc.flux('tresoriere');
    // The first message of the stream gives its id, which the subscription must quote to be
    // attached to it.
    const { flux: id } = (await flux.suivant())?.data ?? {};
    const suivre = { flux: id, ab: 'a', collection, filtres: [duGroupe], diff: true };
    await banc.demander('tresoriere', '/api/flux/abonner', suivre);
    // A harmless field is changed so that the record is sent again, and the update must be masked
    // like the first list.
    const data = { appareil: 'Android' };
    banc.serveur.magasin.ecrire([{ collection, id: 'a1', type: 'update', data }]);
    // Two messages are expected: the list sent on subscribing, then the one caused by the write.
    for (let recu = 0; recu < 2; recu++) {
      expect((await flux.suivant())?.data['docs']).toMatchObject([{ id: 'a1', data: montree }]);
    }
    await flux.fermer();
  });

  it('ne passe qu’à celui qui la connaît', async () => {
    // Without an argument the token is left out of the data altogether, which is a different case
    // from sending a wrong one.
    const prendre = async (token?: string) => {
      const moi = { uid: DEMO.tresoriere, membreId: DEMO.tresoriere, groupeId: dahira };
      const ops = [
        { collection, id: 'a1', type: 'set', data: { ...moi, ...(token && { token }) } },
      ];
      return (await banc.demander('tresoriere', '/api/bd/ecrire', { ops })).statut;
    };
    // The three attempts run in this order: no token, a wrong one, then the right one. The
    // successful one must come last, since it hands the record over to the treasurer.
    expect([await prendre(), await prendre('autre'), await prendre('secret')]).toEqual([
      403, 403, 200,
    ]);
  });
});

it('dans un groupe que plus personne ne tient, un superviseur ne lit pas les autres comptes', async () => {
  // The marker asks for the field to be erased, so the group ends up with no clientUid at all
  // rather than an empty one.
  const sansTitulaire = { clientUid: { __fv: 'delete' } } as const;
  const groupe = { collection: 'groupes', id: dahira, type: 'update' as const };
  banc.serveur.magasin.ecrire([{ ...groupe, data: sansTitulaire }]);
  // Nommé plus haut, il s'est reconnecté depuis.
  const lui = await banc.jeton('superviseur');
  // No filter is given: the query asks for the whole collection of accounts, and a group without a
  // holder must not be taken as a reason to open it.
  const reponse = await banc.demander(lui, '/api/bd/requete', { collection: 'clients' });
  expect(reponse.statut).toBe(403);
  // Gives the group back to its holder, as the next test still reads and writes in it.
  banc.serveur.magasin.ecrire([{ ...groupe, data: { clientUid: DEMO.admin } }]);
});

it('un membre désactivé lit encore ce qui est à lui, et n’écrit plus rien du groupe', async () => {
  const data = { actif: false };
  banc.serveur.magasin.ecrire([
    { collection: 'members', id: DEMO.provisoire, type: 'update', data },
  ]);
  const lire = (collection: string, filtres: Filtre[]) =>
    banc.demander('provisoire', '/api/bd/requete', { collection, filtres });
  // Being deactivated does not cut the person off from their own payments, whereas the list of the
  // group's members is refused on the next line.
  expect((await lire('cotisations', [deMembre(DEMO.provisoire)])).statut).toBe(200);
  expect((await lire('members', [duGroupe])).statut).toBe(403);
  const ops = [
    { collection: 'members', id: DEMO.provisoire, type: 'update', data: { tel: '70 2' } },
  ];
  // The number on one's own record is something an active member may change, as an earlier row
  // shows; the deactivation alone explains this refusal.
  expect((await banc.demander('provisoire', '/api/bd/ecrire', { ops })).statut).toBe(403);
});
