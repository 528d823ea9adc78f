/*
 * These tests close accounts and hand over groups through the deletion action, then check the
 * result from outside: sign-in, session status, read rights and stored records. Helpers prepare
 * the starting state by writing directly to the store, and each test gets its own bench. Several
 * tests chain two deletions, where the second depends on what the first one left.
 */
import type { Champs } from '../../commun/regles/documents.ts';
import { MDP_ESSAI, ouvrirBanc, type Banc } from '../banc.ts';
import { DEMO, GROUPES, type NomDemo } from '../semence/index.ts';

const { dahira, tontine, perso } = GROUPES;

let banc: Banc;
beforeEach(async () => void (banc = await ouvrirBanc()));
afterEach(() => banc.serveur.fermer());

const demander = (qui: string, action: string, corps: Champs = {}) =>
  banc.demander(qui, '/.netlify/functions/compte-suppression', { action, ...corps });
/**
 * Sends the right password by default; `corps` is spread after it, so a test can replace it with a
 * wrong one.
 */
const supprimer = (qui: string, corps: Champs = {}) =>
  demander(qui, 'supprimer', { mdp: MDP_ESSAI, ...corps });
/**
 * Tries the password sign-in and returns the body whether it succeeds or fails, so tests read
 * `uid` or `role` on success and `code` on refusal.
 */
const entrer = async (qui: NomDemo, code: string) => {
  const { identifiant: id } = banc.comptes[qui];
  return (await banc.demander(null, '/api/v2/connexion', { code, id, mdp: MDP_ESSAI })).corps;
};
const lire = (collection: string, id: string) => banc.serveur.magasin.champs(collection, id) ?? {};
/** Il administre ce groupe avec le titulaire, et y est déjà entré. */
const nommer = (id: string, groupeId: string = dahira.id, plus: Champs = {}) => {
  // Copies the identity from the member record into `admins` under the same id, as named by the
  // demo administrator. `plus` comes last and can override, for instance to make the password
  // provisional again.
  const { prenom, nom, tel, indicatif } = lire('members', id);
  const fiche = { prenom, nom, tel, indicatif, clientUid: DEMO.admin, groupeId };
  const data = { ...fiche, mdpProvisoire: false, ...plus };
  banc.serveur.magasin.ecrire([{ collection: 'admins', id, type: 'set', merge: true, data }]);
};
/**
 * Tells whether a session is alive: 200 when it is, 401 once it has been closed.
 */
const statut = async (jeton: unknown) => (await banc.demander(String(jeton), '/api/v2/moi')).statut;

it('ferme le compte d’un membre, dont le groupe garde la fiche et les versements', async () => {
  // The token is taken before the deletion, to see this very session survive the wrong password
  // and then end with the account.
  const jeton = await banc.jeton('membre');
  expect(await supprimer(jeton, { mdp: 'autre' })).toMatchObject({
    corps: { code: 'auth/invalid-credential' },
  });
  expect(await statut(jeton)).toBe(200);

  const { corps } = await supprimer(jeton, { motif: 'je déménage' });
  expect(corps).toEqual({ role: 'membre', suite: null, compteFerme: true });
  expect(await statut(jeton)).toBe(401);
  expect((await entrer('membre', dahira.code))['code']).toBe('compte-archive');
  // Son autre groupe, relié, ne change pas.
  expect((await entrer('membreTontine', tontine.code))['uid']).toBe(DEMO.membreTontine);
  const fiche = lire('members', DEMO.membre);
  expect(fiche).toMatchObject({ prenom: 'Khady', groupeId: dahira.id, actif: false });
  // Tous les membres lisent cette fiche : le motif n'est que pour l'équipe.
  expect(JSON.stringify(fiche)).not.toContain('déménage');
  // The departure record is keyed by person and group joined with an underscore, and it alone
  // holds the reason.
  expect(lire('departs', `${DEMO.membre}_${dahira.id}`)['motif']).toBe('je déménage');
});

it('passe le groupe à un autre responsable, et laisse les autres groupes à leur titulaire', async () => {
  const ici = { groupeId: dahira.id };
  // `candidats` lists who could take over this group; `suites` lists where the holder could go
  // next.
  expect((await demander('admin', 'etat', ici)).corps).toEqual({
    role: 'titulaire',
    candidats: [{ uid: DEMO.tresoriere, nom: 'Awa Fall', role: 'tresorier' }],
    principal: false,
    suites: [
      {
        uid: DEMO.admin,
        groupeId: tontine.id,
        groupeNom: 'Tontine Jappo',
        roleNom: 'Administrateur',
      },
    ],
  });
  // While another manager exists, leaving out the successor is refused just like naming an
  // ordinary member, so the group can't be closed by oversight.
  for (const cible of [undefined, DEMO.membre]) {
    expect((await supprimer('admin', { ...ici, cible })).corps['code']).toBe('cible-inconnue');
  }
  // The successor must already be an administrator, a condition the next test examines.
  nommer(DEMO.tresoriere);
  expect((await supprimer('admin', { ...ici, cible: DEMO.tresoriere })).corps).toEqual({
    role: 'titulaire',
    suite: null,
    compteFerme: false,
  });

  expect(await entrer('tresoriere', dahira.code)).toMatchObject({ role: 'admin' });
  expect((await demander('tresoriere', 'etat', ici)).corps['role']).toBe('titulaire');
  // The same account is refused in the group it gave up and still enters the other one, which is
  // what `compteFerme: false` announced.
  expect((await entrer('admin', dahira.code))['code']).toBe('compte-archive');
  expect((await entrer('admin', tontine.code))['uid']).toBe(DEMO.admin);
  // Read rights must move with the group: the former holder loses the expenses and the successor
  // can read them.
  const lireDahira = { collection: 'depenses', filtres: [['groupeId', '==', dahira.id]] };
  expect((await banc.demander('admin', '/api/bd/requete', lireDahira)).statut).toBe(403);
  expect((await banc.demander('tresoriere', '/api/bd/requete', lireDahira)).statut).toBe(200);
  // Ses versements gardent son nom ; ses appareils, connectés ailleurs, ne regardent plus ce groupe.
  expect(lire('members', DEMO.admin)).toMatchObject({ nom: 'Ndiaye', groupeId: dahira.id });
  const appareils = { collection: 'sessions', filtres: [['uid', '==', DEMO.admin]] };
  expect((await banc.demander('tresoriere', '/api/bd/requete', appareils)).statut).toBe(403);
  // Repeating the deletion gives its own code instead of running the handover again.
  expect((await supprimer('admin', ici)).corps['code']).toBe('deja-supprime');
});

it('ne passe la clé qu’à un administrateur déjà entré, et ne ferme rien pour autant', async () => {
  const { magasin } = banc.serveur;
  const tresorier = (id: string, data: Champs) =>
    magasin.ecrire([{ collection: 'members', id, type: 'update', data }]);
  const confier = (cible: string) => supprimer('admin', { groupeId: dahira.id, cible });
  // Returns code and message together, because the message must tell the holder what to do next.
  const refus = async () => {
    const { code, erreur } = (await confier(DEMO.tresoriere)).corps;
    return [code, erreur];
  };
  expect(await refus()).toEqual([
    'pas-administrateur',
    expect.stringContaining(
      'Nommez d’abord Awa Fall administrateur, sur sa fiche dans « Membres »',
    ),
  ]);
  nommer(DEMO.tresoriere, dahira.id, { mdpProvisoire: true });
  expect(await refus()).toEqual([
    'mdp-provisoire',
    expect.stringContaining('envoyez-lui sa fiche, depuis « Membres »'),
  ]);
  // After two refusals the group still has its holder and the holder's record carries no trace of
  // a deletion: the checks come before the writes.
  expect(lire('groupes', dahira.id)).toMatchObject({ clientUid: DEMO.admin });
  expect(lire('members', DEMO.admin)['suppressionCompte']).toBeUndefined();
  // Withdraws the appointment, so that the next part starts without any administrator but the
  // holder.
  magasin.ecrire([{ collection: 'admins', id: DEMO.tresoriere, type: 'delete' }]);

  // Ceux qu'il pouvait choisir ne sont plus responsables : le groupe ne se ferme pas sans qu'il le sache.
  for (const id of [DEMO.membre, DEMO.tresoriere]) tresorier(id, { profil: 'membre' });
  // No candidate is left, yet a successor was named. The request is refused instead of being
  // treated as a closure without successor.
  expect((await confier(DEMO.membre)).corps['code']).toBe('cible-inconnue');
  // Being in `admins` is enough: the profile is still `membre` and the handover succeeds.
  nommer(DEMO.membre);
  expect((await confier(DEMO.membre)).statut).toBe(200);
});

it('ceux qui suivent le groupe n’entrent pas dans les autres groupes de qui le reçoit', async () => {
  const { magasin } = banc.serveur;
  // `aide` follows the holder's groups as a whole, hence the null `groupeId` below. `heritier`
  // receives the tontine while already holding a group of their own.
  const [aide, heritier] = [DEMO.superviseur, DEMO.perso];
  const fiche = { groupeId: tontine.id, profil: 'tresorier', mdpProvisoire: false };
  magasin.ecrire([
    {
      collection: 'admins',
      id: aide,
      type: 'set',
      data: { clientUid: DEMO.admin, groupeId: null },
    },
    { collection: 'members', id: heritier, type: 'set', data: fiche },
  ]);
  // The first group is given away beforehand, so the tontine is the last one the holder leaves.
  nommer(DEMO.tresoriere);
  await supprimer('admin', { groupeId: dahira.id, cible: DEMO.tresoriere });
  expect((await supprimer('admin', { groupeId: tontine.id, cible: heritier })).statut).toBe(200);
  const depenses = async (qui: string, groupeId: string) => {
    const demande = { collection: 'depenses', filtres: [['groupeId', '==', groupeId]] };
    return (await banc.demander(qui, '/api/bd/requete', demande)).statut;
  };
  // In order: the helper keeps the group they followed, can't read the new holder's own group, and
  // the new holder reads both.
  expect([
    await depenses('superviseur', tontine.id),
    await depenses('superviseur', perso.id),
    await depenses('perso', tontine.id),
    await depenses('perso', perso.id),
  ]).toEqual([200, 403, 200, 200]);
});

it('remplace le groupe principal et y ouvre une session', async () => {
  const ici = { groupeId: dahira.id };
  // The group is made the main one through the `espace` function, because only then does leaving
  // it call for a replacement.
  const principal = { action: 'principal', uid: DEMO.admin, ...ici };
  await banc.demander('admin', '/.netlify/functions/espace', principal);
  expect((await demander('admin', 'etat', ici)).corps['principal']).toBe(true);
  nommer(DEMO.tresoriere);
  const choix = { ...ici, cible: DEMO.tresoriere };
  // A group that is not among the holder's own. The refusal must change nothing, since the next
  // call repeats the same handover with a valid choice.
  const ailleurs = { uid: DEMO.perso, groupeId: perso.id };
  expect((await supprimer('admin', { ...choix, suite: ailleurs })).corps['code']).toBe(
    'suite-inconnue',
  );
  const suite = { uid: DEMO.admin, groupeId: tontine.id };
  const { corps } = await supprimer('admin', { ...choix, suite });
  expect(corps['suite']).toMatchObject({ ...suite, code: tontine.code, role: 'admin' });
  // The answer carries a token for the new main group, and that token must open a working session.
  expect(await statut((corps['suite'] as Champs)['jeton'])).toBe(200);
});

it('sans autre responsable, ferme le groupe à tous ses écrits et le laisse lire à ses membres', async () => {
  // No successor is named and none exists here, so the group itself closes. The account stays open
  // because the holder still has another group.
  const { corps } = await supprimer('admin', { groupeId: tontine.id });
  expect(corps).toMatchObject({ role: 'titulaire', compteFerme: false });
  expect(lire('groupes', tontine.id)['suppression']).toMatchObject({ statut: 'demandee' });
  // An ordinary member can still sign in to the closed group and finds the notice in their
  // reminders.
  const { jeton } = await entrer('membreTontine', tontine.code);
  const boite = { collection: 'rappels', filtres: [['membreId', '==', DEMO.membreTontine]] };
  const recus = (await banc.demander(String(jeton), '/api/bd/requete', boite)).corps['docs'];
  expect((recus as { data: Champs }[]).map((d) => d.data['titre'])).toContain('Groupe supprimé');
  const { groupes } = (
    await banc.demander('admin', '/.netlify/functions/espace', { action: 'lister' })
  ).corps;
  // The closed group disappears from the holder's list while the other one remains.
  expect((groupes as Champs[]).map((g) => g['groupeId'])).toEqual([dahira.id]);
});

it('au dernier groupe, ferme le compte ; un autre compte de la personne prend la suite', async () => {
  const appareils = await banc.jeton('perso');
  // Two identical deletions sent together. Replies without a role contribute nothing to the list,
  // so a single `titulaire` proves that only one went through.
  const envois = await Promise.all([supprimer('perso'), supprimer('perso')]);
  expect(envois.flatMap(({ corps }) => corps['role'] ?? [])).toEqual(['titulaire']);
  // De quoi tout rouvrir, que le second envoi n'a pas recouvert.
  expect(lire('departs', `${DEMO.perso}_${perso.id}`)['clientUid']).toBe(DEMO.perso);
  expect(await statut(appareils)).toBe(401);

  nommer(DEMO.tresoriere);
  // Links the two accounts as belonging to one person, which lets the second take over when the
  // first closes.
  banc.serveur.comptes.relier(DEMO.tresoriere, DEMO.admin);
  await supprimer('admin', { groupeId: tontine.id });
  const { corps } = await supprimer('admin', { groupeId: dahira.id, cible: DEMO.tresoriere });
  // The administrator has now left both groups, so even a token requested after the closure is
  // refused.
  expect(await statut(await banc.jeton('admin'))).toBe(401);
  // The token is taken out first because its value can't be predicted; it is tested by using it.
  const { jeton, ...suite } = corps['suite'] as Champs;
  expect(suite).toMatchObject({ uid: DEMO.tresoriere, groupeId: dahira.id, role: 'admin' });
  expect(await statut(jeton)).toBe(200);
});
