// Ce que lisent les appareils d'une personne dont le compte repart à neuf, et ses autres groupes.
import type { Champs, OperationEcriture } from '../commun/regles/documents.ts';
import { numeroComplet } from '../commun/regles/personnes/telephone.ts';
import { ouvrirBanc, type Banc } from './banc.ts';
import { relierComptes } from './espace/personne.ts';
import { poserMdp, reprendreAcces } from './mdp/poser.ts';
import { DEMO, GROUPES } from './semence/index.ts';

let banc: Banc;
// Each case gets its own bench, so linked accounts, closed sessions and changed roles do not carry
// over to the next.
beforeEach(async () => void (banc = await ouvrirBanc()));
afterEach(() => banc.serveur.fermer());

const { membre: uid, association, perso } = DEMO;
const NOM = 'Dahira Nouroul Houda';
const lire = (collection: string, id: string) => banc.serveur.magasin.champs(collection, id);
/**
 * Only the body comes back and the status is not checked: a refused action shows up later, as a
 * missing field.
 */
const espace = async (qui: string, action: string, corps: Champs = {}) =>
  (await banc.demander(qui, '/.netlify/functions/espace', { action, ...corps })).corps;
/**
 * Goes through the API with the rights of `qui`; a refused write fails the case here rather than
 * in a later assertion.
 */
const ecrire = async (qui: string, op: OperationEcriture) =>
  expect((await banc.demander(qui, '/api/bd/ecrire', { ops: [op] })).statut).toBe(200);
const changer = (data: Champs) =>
  ecrire('admin', { collection: 'members', id: uid, type: 'update', data });
/**
 * The number is read at the moment of the call and written as `contactConfirme` in the same update
 * as the role.
 */
const nommer = (profil: string) =>
  changer({ profil, contactConfirme: numeroComplet(lire('members', uid)) });
/** Sur un autre téléphone, elle choisit son mot de passe. */
const entrer = () => Promise.resolve(poserMdp(banc.serveur, uid, 'haché'));
/**
 * The call is synchronous; the promise lets the table chain it with `.then`. No contact reaches
 * `garderLiens`, and its empty default matches no contact of the linked accounts, so the links are
 * cut.
 */
const reprendre = () => Promise.resolve(reprendreAcces(banc.serveur, uid, 'numero-repris'));

/**
 * Stops right after « choisissez » because two endings follow: « un nouveau mot de passe » after a
 * space, or « -en un nouveau » joined to it.
 */
const suite = ' : pour entrer, touchez « Mot de passe oublié » et choisissez';
const devenu = (role: string) =>
  `Vous êtes maintenant ${role} du groupe « ${NOM} »${suite} un nouveau mot de passe.`;
const repris = `Votre mot de passe n'ouvre plus votre compte du groupe « ${NOM} »${suite}-en un nouveau.`;

// Each row gives a name, what happens to the account, and the sentence its devices must then read;
// `null` means that no reason is named and the ordinary closed-session answer is expected.
it.each<[string, () => Promise<unknown>, string | null]>([
  ['nommée trésorière', () => nommer('tresorier'), devenu('trésorier(e)')],
  [
    'montée encore avant de rouvrir son application',
    () => nommer('superviseur').then(() => nommer('tresorier')),
    devenu('trésorier(e)'),
  ],
  [
    'redevenue membre entre-temps',
    () => nommer('tresorier').then(() => changer({ profil: 'membre' })),
    repris,
  ],
  [
    'nommée, et déjà entrée sur un autre téléphone',
    () => nommer('tresorier').then(entrer),
    `Vous êtes maintenant trésorier(e) du groupe « ${NOM} » : connectez-vous avec votre nouveau mot de passe.`,
  ],
  ['son numéro repris', reprendre, repris],
  ['son numéro repris, et la personne entrée', () => reprendre().then(entrer), repris],
  [
    'son numéro repris, puis trésorière sans autre nomination',
    () => reprendre().then(() => poser({ profil: 'tresorier' })),
    repris,
  ],
  [
    'supprimée depuis de ce groupe',
    () => nommer('tresorier').then(() => changer({ profil: 'membre', supprime: true, tel: '' })),
    null,
  ],
])('%s : son téléphone, ouvert dans son autre groupe, dit pourquoi', async (_cas, agir, phrase) => {
  const { comptes } = banc.serveur;
  // The link has to exist before `basculer`, which moves from the member's session to the
  // `association` account. One phone then holds two tokens, `ici` and `jeton`.
  comptes.relier(association, uid);
  const ici = await banc.jeton('membre');
  const { jeton } = await espace(ici, 'basculer', { uid: association });
  // A session record of the linked account, written with that account's own token, to see later
  // what the closing leaves on it.
  const fiche = { collection: 'sessions', id: 'autre', type: 'set', data: { uid: association } };
  await ecrire(String(jeton), fiche as OperationEcriture);
  await agir();
  const dit = async (qui: unknown) => {
    const { statut, corps } = await banc.demander(String(qui), '/api/v2/moi');
    return [statut, corps['code'], corps['erreur'], corps['matricule']];
  };
  // The token belongs to `association`, yet the sentence and the code expected in `matricule` are
  // those of the group where the account started afresh.
  expect(await dit(jeton)).toEqual(
    phrase
      ? [401, 'nomination', phrase, GROUPES.dahira.code]
      : [401, 'auth/id-token-revoked', 'Votre session a été fermée', undefined],
  );
  if (phrase) expect(await dit(ici)).toEqual([401, 'nomination', phrase, GROUPES.dahira.code]);
  // Les administrateurs de son autre groupe lisent cette fiche.
  expect(lire('sessions', 'autre')).toMatchObject({ revoquee: true, motif: 'mdp' });
  // The whole record is turned into text, so the other account's id is caught in whichever field
  // it might appear.
  expect(JSON.stringify(lire('sessions', 'autre'))).not.toContain(uid);
});

/**
 * Writes straight to the store, past the API, so the role changes without a nomination. The motive
 * stays `numero-repris`, for which `refusRepris` ignores the role. The table can use this constant
 * before its declaration because its functions run only once the tests do.
 */
const poser = (data: Champs) =>
  banc.serveur.magasin.ecrire([{ collection: 'members', id: uid, type: 'update', data }]);

it('chacun de ses comptes apprend que les liens ont fini, jusqu’à ce qu’il l’ait lu ou qu’ils reviennent', async () => {
  const { comptes } = banc.serveur;
  comptes.relier(association, uid);
  comptes.relier(perso, uid);
  await nommer('tresorier');
  // The nomination ends the sessions opened before it, so this one is opened afterwards.
  const { jeton } = await comptes.ouvrir(uid);
  const finis = async (qui: string) => (await espace(qui, 'lister'))['liensFinis'];
  const tous = async () => [await finis(jeton), await finis('association'), await finis('perso')];
  // Same order as in `tous`: the account that was detached reads `tous`, and each of the two it
  // was linked to reads `un`.
  expect(await tous()).toEqual(['tous', 'un', 'un']);
  // Une réponse perdue se redit.
  expect(await finis('association')).toBe('un');
  // Marking as read clears the note of the calling account alone; the other two keep theirs.
  await espace('association', 'liens-lus');
  expect(await tous()).toEqual(['tous', undefined, 'un']);
  // Only two accounts are named here, yet the note of `perso`, which was never marked as read,
  // must go too.
  relierComptes(banc.serveur, association, uid);
  expect(await tous()).toEqual([undefined, undefined, undefined]);
});
