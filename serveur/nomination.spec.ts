// Qui entre, par où, et ce que devient son compte quand il monte en responsabilité.
import type { Champs, OperationEcriture } from '../commun/regles/documents.ts';
import { adresseInterneAleatoire } from '../commun/regles/personnes/identite.ts';
import {
  contactAConfirmer,
  premierAcces,
  premierMdp,
} from '../commun/regles/personnes/nomination.ts';
import { MDP_ESSAI, ouvrirBanc, type Banc } from './banc.ts';
import { DEMO, GROUPES } from './semence/index.ts';

/**
 * Drives a server bench over its HTTP routes to check what a nomination does to an account: which
 * password still opens it, where forgotten-password codes go, and which sessions, links and keys
 * stop working. Small helpers add a member, name them, ask for a code or link, choose a password
 * and sign in. They return short words or codes that the tests compare. A table runs the common
 * path for combinations of role, contacts and account state, and the later blocks take the harder
 * cases, up to taking an account back from whoever holds its old number. The helpers all reach the
 * server through this one variable, so they work only once the hook below has filled it.
 */
let banc: Banc;
// A fresh bench for each test keeps writes, sent messages and clock moves from leaking into the
// next one. `void` drops the value of the assignment, so the hook resolves to undefined instead of
// handing the bench to the runner.
beforeEach(async () => void (banc = await ouvrirBanc()));
afterEach(() => banc.serveur.fermer());

const { dahira, tontine } = GROUPES;
const HERS = 'awa.fall@exemple.sn';
const NOUVEAU = 'tabaski-2026';
const lire = (collection: string, id: string) => banc.serveur.magasin.champs(collection, id);
/**
 * Writes straight to the store, without the `/api/bd/ecrire` request that `ecrire` uses. It sets
 * up states the tests need without going through a caller's rights. The write is a merge, so
 * fields missing from `data` keep their value.
 */
const poser = (collection: string, id: string, data: Champs) =>
  banc.serveur.magasin.ecrire([{ collection, id, type: 'set', merge: true, data }]);
/**
 * `qui` is either a name the bench knows, such as 'admin', or a session token, as later tests
 * pass. Just the body comes back, so a refusal is read from its `code` or `erreur`, not from the
 * HTTP status.
 */
const appeler = async (qui: string | null, fonction: string, action: string, corps: Champs = {}) =>
  (await banc.demander(qui, `/.netlify/functions/${fonction}`, { action, ...corps })).corps;
const mdpOublie = (action: string, corps: Champs) => appeler(null, 'mdp-oublie', action, corps);
/**
 * Sends the operations in one request and folds the reply into one value: the refusal code if the
 * body has one, the HTTP status otherwise. A test can therefore compare with 200 or with a word
 * such as 'change'.
 */
const ecrire = async (qui: string, ...ops: OperationEcriture[]) => {
  const { statut, corps } = await banc.demander(qui, '/api/bd/ecrire', { ops });
  return corps['code'] ?? statut;
};
/**
 * Builds an update without sending it, so several can go into the same `ecrire` call next to a
 * creation or a deletion.
 */
const modifier = (id: string, data: Champs, collection = 'members'): OperationEcriture => ({
  collection,
  id,
  type: 'update',
  data,
});

/** Ajoute quelqu'un comme le fait la fiche d'un nouveau membre. */
async function ajouter(groupeId: string, champs: Champs): Promise<string> {
  // The starting password is shared by the group and stored under `groupe_<id>`. The new account
  // is created with it, which is why the table can later try that same password at the door.
  const mdp = lire('motsDePasse', `groupe_${groupeId}`)?.['mdp'];
  const emailAuth = adresseInterneAleatoire();
  const { corps } = await banc.demander('admin', '/api/auth/creer', { email: emailAuth, mdp });
  // The uid of the account becomes the id of the member's record. That shared id is what lets the
  // tests go from `lire('members', uid)` to `comptes.compte(uid)`.
  const uid = String(corps['uid']);
  // `champs` is spread last, so a caller can replace the defaults, including `mdpProvisoire`. The
  // default first name matters further down, where journal lines are found by it.
  const data = { groupeId, emailAuth, prenom: 'Modou Sarr', mdpProvisoire: true, ...champs };
  const op = { collection: 'members', id: uid, type: 'set', creer: true, data } as const;
  expect(await ecrire('admin', op)).toBe(200);
  return uid;
}

/** Le nomme comme l'application, avec le contact que la question a montré. */
function nommer(id: string, profil: string, { qui = 'admin', sans = false, plus = {} } = {}) {
  // The record is read at the moment of naming, so the contact confirmed is the one that stands
  // then. The id is added because `lire` is given it apart from the fields.
  const membre = { ...lire('members', id)!, id };
  const { tel = '', indicatif = '', email = '', groupeId } = membre as Champs;
  // `sans` leaves the confirmation out, as an application that asks no question would. The field
  // is then missing from the update altogether, not sent as undefined, thanks to the conditional
  // spread below.
  const contactConfirme = sans ? undefined : contactAConfirmer(membre, profil)?.valeur;
  // `plus` comes last and so can contradict the member's record: `{ email: '' }` creates an
  // administrator's record without the address that the member's record still has. It has an
  // effect only when `profil` is 'admin', since `data` goes nowhere else.
  const data = { clientUid: DEMO.admin, groupeId, tel, indicatif, email, ...plus };
  // Becoming an administrator takes two writes, the new `admins` record and then the role on the
  // member's record. They travel in one request, so a refusal can be checked against both records
  // at once.
  return ecrire(
    qui,
    ...(profil === 'admin'
      ? [{ collection: 'admins', id, type: 'set', creer: true, data } as const]
      : []),
    modifier(id, { profil, ...(contactConfirme && { contactConfirme }) }),
  );
}

const entrer = async (code: string, id: unknown, mdp: unknown) => {
  const { corps } = await banc.demander(null, '/api/v2/connexion', { code, id, mdp });
  return corps['uid'] ? 'entre' : corps['code'];
};
/**
 * The `code` field carries two meanings here: the group's code when the password was accepted, or
 * the reason for the refusal, such as 'cle-perimee'. That is why success is compared with
 * `groupe.code`.
 */
const choisir = async (jeton: unknown, mdp = NOUVEAU) =>
  (await mdpOublie('changer', { jeton, mdp }))['code'];
/** La clé que donne un code demandé ainsi ; vide quand aucun ne part. */
async function demanderCode(code: string, par: Champs): Promise<string> {
  // `par` is spread after `canal`, so a caller can ask for another channel, as one test does with
  // 'whatsapp'. The request is anonymous: whoever forgot a password has no session.
  const { ref } = await mdpOublie('demander', { code, canal: 'email', ...par });
  if (!ref) return '';
  // The code is taken from the last message in the outbox, so nothing else may be sent between the
  // request and this line. If the check is refused there is no `jeton`, and the function returns
  // the text 'undefined', not an empty string. Callers that care check the length or the shape of
  // the key.
  const recu = { ref, code: banc.serveur.boite.dernier()?.code };
  return String((await mdpOublie('verifier-code', recu))['jeton']);
}
/**
 * Keeps what follows '/reinit/' in the link, which is the key `choisir` expects. When no link is
 * given the split has no second part, and the result is undefined.
 */
const lienDe = async (uid: string, qui = 'admin') =>
  String((await appeler(qui, 'mdp-oublie', 'lien-fiche', { uid }))['lien']).split('/reinit/')[1];

const TEL = { tel: '77 123 45 67', indicatif: '221' };
const EMAIL = { email: 'modou@exemple.sn' };
const CONTACTS: Record<string, Champs> = {
  numéro: TEL,
  'e-mail': EMAIL,
  'les-deux': { ...TEL, ...EMAIL },
  aucun: {},
};
/**
 * Turns a recipient found in the outbox back into the words of the table. Numbers are sent there
 * as prefix and digits without spaces, so '77 123 45 67' with '221' is looked up as
 * '221771234567'.
 */
const OU: Record<string, string> = { '221771234567': 'numéro', [EMAIL.email]: 'e-mail' };

/*
 * « départ » : ce que fait le mot de passe de départ, que tout le groupe connaît ; « code » : où part celui
 * de « Mot de passe oublié », à lui ou chez les responsables ; puis le rôle où il monte, ce qu'on lui envoie
 * pour qu'il entre, et où partent alors ses codes. « tontinier » : chacun y est superviseur.
 */
const QUI = `
  qui          contacts  venu       départ      code          devient      reçoit        codes
  membre       numéro    jamais     entre       responsables  tresorier    lien          numéro
  membre       e-mail    jamais     entre       e-mail        tresorier    fiche         e-mail
  membre       les-deux  jamais     entre       e-mail        superviseur  lien          numéro
  membre       les-deux  jamais     entre       e-mail        admin        fiche         numéro
  membre       aucun     jamais     entre       personne      tresorier    sans-contact  -
  membre       numéro    entré      faux        responsables  admin        fiche         numéro
  membre       numéro    désactivé  entre       responsables  tresorier    lien          numéro
  tontinier    numéro    jamais     entre       responsables  tresorier    lien          numéro
  tontinier    e-mail    jamais     entre       e-mail        admin        fiche         e-mail
  tontinier    les-deux  entré      faux        e-mail        tresorier    lien          numéro
  tontinier    numéro    désactivé  entre       responsables  admin        fiche         numéro
  superviseur  numéro    jamais     mdp-depart  responsables  tresorier    lien          numéro
  superviseur  e-mail    désactivé  mdp-depart  e-mail        admin        fiche         e-mail
  tresorier    numéro    jamais     mdp-depart  responsables  admin        fiche         numéro
  tresorier    les-deux  entré      faux        e-mail        admin        fiche         numéro
  tresorier    numéro    désactivé  mdp-depart  responsables  admin        fiche         numéro
  tresorier    aucun     jamais     mdp-depart  personne      admin        sans-contact  -
  admin        numéro    jamais     faux        numéro        admin        fiche         numéro
  admin        e-mail    jamais     faux        e-mail        admin        fiche         e-mail
  admin        les-deux  jamais     faux        numéro        admin        fiche         numéro`;
/**
 * The first line gives the column names and the others the cells. Cells are cut at runs of spaces,
 * so a value cannot contain one: hence 'les-deux' and 'sans-contact' with hyphens.
 */
const [titres = [], ...lignes] = QUI.trim()
  .split('\n')
  .map((ligne) => ligne.trim().split(/ +/));

// Pairs each cell with its title, so a row becomes an object whose keys serve both the `$qui`
// marks of the test name and the destructuring below. A new column has to be added to both the
// title line and the rows.
it.each(lignes.map((ligne) => Object.fromEntries(titres.map((nom, i) => [nom, ligne[i] ?? '']))))(
  '$qui, $contacts, $venu : $départ ; nommé $devient, il reçoit : $reçoit',
  async ({ qui = '', contacts = '', venu, départ, code, devient = '', reçoit, codes }) => {
    const groupe = qui === 'tontinier' ? tontine : dahira;
    const siens = CONTACTS[contacts]!;
    const deja = qui === 'admin';
    // Two words of the first column are not stored as written. A 'tontinier' is a superviseur in
    // the tontine, and an 'admin' starts as a membre who is named before anything is measured.
    const profil = qui === 'tontinier' ? 'superviseur' : deja ? 'membre' : qui;
    const uid = await ajouter(groupe.id, { matricule: '99', profil, ...siens });
    // With both contacts, the code is asked for by the number. In the row 'membre, les-deux,
    // jamais' it still goes to the e-mail before the nomination and to the number after it, so the
    // column shows where the server sends, not what was typed.
    const par = siens['tel'] ? TEL : siens;
    // Sign-in uses the number if there is one, then the e-mail, then the matricule '99'. Without
    // that last choice the rows with no contact could not try the starting password.
    const id = siens['tel'] ?? siens['email'] ?? '99';
    const { mdp } = lire('motsDePasse', `groupe_${groupe.id}`)!;
    // Just one refusal is renamed to 'faux'. Other answers pass through as they are, which is how
    // 'entre' and 'mdp-depart' can stand in the table.
    const auDepart = async () =>
      String(await entrer(groupe.code, id, mdp)).replace('auth/invalid-credential', 'faux');
    // Counts the messages before the request and looks only at those added since, so earlier sends
    // do not blur the result. A recipient missing from `OU` is read as 'responsables', and a
    // request that is not accepted as 'personne'.
    const ouPart = async () => {
      const { envois } = banc.serveur.boite;
      const avant = envois.length;
      const recu = await mdpOublie('demander', { code: groupe.code, canal: 'email', ...par });
      if (!recu['ok']) return 'personne';
      return envois.slice(avant).map(({ a }) => OU[a])[0] ?? 'responsables';
    };
    // Tries to hand the group over: the admin asks to leave and names this account as the target.
    // It returns the refusal code, or the role given by a successful answer.
    const confier = async () => {
      const choix = { groupeId: groupe.id, cible: uid, mdp: MDP_ESSAI };
      const recu = await appeler('admin', 'compte-suppression', 'supprimer', choix);
      return recu['code'] ?? recu['role'];
    };

    // For the 'admin' rows the nomination comes first, so their 'départ' and 'code' columns
    // describe an administrator already named. The other rows are measured once before the
    // nomination and once after.
    if (deja) expect(await nommer(uid, devient)).toBe(200);
    // Choosing a password through the link is what counts as having entered. The starting password
    // is replaced by it, so these rows expect 'faux' even before the nomination.
    if (venu === 'entré') expect(await choisir(await lienDe(uid))).toBe(groupe.code);
    if (venu === 'désactivé') await ecrire('admin', modifier(uid, { actif: false }));
    expect([await auDepart(), await ouPart()]).toEqual([départ, code]);
    // With no contact to confirm, the nomination itself is refused, and the refusal code is the
    // very word of the 'reçoit' column. Nothing was granted, so the row ends here and its '-' is
    // not compared.
    if (reçoit === 'sans-contact') {
      expect(await nommer(uid, devient)).toBe(reçoit);
      return;
    }
    if (!deja) expect(await nommer(uid, devient)).toBe(200);
    // An administrator's record is preferred when it exists, the member's otherwise. The role and
    // the id are set by hand, so that `premierAcces` receives both whichever record was read.
    const fiche = { ...(lire('admins', uid) ?? lire('members', uid)), profil: devient, id: uid };
    expect(premierAcces(fiche, groupe === tontine)).toBe(reçoit);
    // The same two measures as before the nomination. The starting password must now fail whatever
    // it did earlier, and codes must leave for the confirmed contact.
    expect([await auDepart(), await ouPart()]).toEqual(['faux', codes]);
    // Le groupe ne passe qu'à un administrateur, et une fois entré depuis qu'il l'est.
    if (devient === 'admin') expect(await confier()).toBe('mdp-provisoire');
    // The key comes by the path that `premierAcces` announced: a link when it says 'lien', a
    // requested code when it says 'fiche'. Both kinds of key then go through the same `choisir`.
    const cle = reçoit === 'lien' ? await lienDe(uid) : await demanderCode(groupe.code, par);
    expect(await choisir(cle)).toBe(groupe.code);
    expect(await entrer(groupe.code, id, NOUVEAU)).toBe('entre');
    // The handover is tried again only after the new password has been chosen, so the change from
    // 'mdp-provisoire' to 'titulaire' comes from having entered. Those who are not administrators
    // are refused, with one of two codes.
    if (devient === 'admin') expect(await confier()).toBe('titulaire');
    else expect(await confier()).toMatch(/pas-administrateur|cible-inconnue/);
  },
);

it('descendre, revenir ou être créé avec son rôle ne change rien à ce qui ouvre un compte', async () => {
  const uid = await ajouter(dahira.id, { profil: 'tresorier', ...TEL });
  // Being created with the role is not a promotion, so no contact is marked as confirmed.
  expect(lire('members', uid)).not.toHaveProperty('contactConfirme');
  await choisir(await lienDe(uid));
  const { jeton } = await banc.serveur.comptes.ouvrir(uid);
  // The order matters: deactivated first, then from tresorier down to superviseur, then to membre.
  // The session opened just before must outlive the three writes and the reactivation, which the
  // 200 further down proves.
  for (const data of [{ actif: false }, { profil: 'superviseur' }, { profil: 'membre' }]) {
    expect(await ecrire('admin', modifier(uid, data))).toBe(200);
  }
  await appeler('admin', 'compte', 'reactiver', { uid });
  expect((await banc.demander(jeton, '/api/v2/moi')).statut).toBe(200);
  // Dans une tontine, en devenir superviseur n'est pas monter.
  const chacun = await ajouter(tontine.id, { profil: 'membre' });
  // This person was added without a number or an address. In the table, a promotion without a
  // contact is refused as 'sans-contact'; the 200 here shows that the step was not treated as one.
  expect(await nommer(chacun, 'superviseur')).toBe(200);
});

describe('un autre a pu entrer dans son compte, ou écrire sur sa fiche : il ne monte pas avec lui', () => {
  const uid = DEMO.jamaisVenu;
  const { code } = dahira;
  // A function and not a constant, because the record can be read only once the bench is open, and
  // its number may change during a test.
  const numero = () => {
    const { tel, indicatif } = lire('members', uid)!;
    return { tel, indicatif };
  };
  const parEmail = { email: HERS };
  // La trésorière a écrit son adresse à elle sur la fiche du membre.
  beforeEach(() => poser('members', uid, parEmail));

  it('entré par le mot de passe de départ, il perd sa connexion, ses clés et les autres groupes', async () => {
    // The seeded account has no password, as a later test checks. This call has to come first for
    // the starting password to open it.
    await appeler('admin', 'compte', 'mdpDefaut', { groupeId: dahira.id });
    const { mdp } = lire('motsDePasse', `groupe_${dahira.id}`)!;
    const entree = { code, id: numero().tel, mdp };
    const { jeton } = (await banc.demander(null, '/api/v2/connexion', entree)).corps;
    const { comptes } = banc.serveur;
    const sid = { collection: 'sessions', id: 'sienne', type: 'set', data: { uid } } as const;
    const alertes = { uid, membreId: uid, groupeId: dahira.id, token: 't' };
    const adresse = { collection: 'jetonsPush', id: 'a', type: 'set', data: alertes } as const;
    // The documents are written with the person's own session, as their device would do. The
    // nomination must later revoke one and delete the other.
    expect(await ecrire(String(jeton), sid, adresse)).toBe(200);
    // Two keys of different origin: a link the trésorière obtained, and a code received at the
    // address she wrote on the record. Both are collected before the nomination, so that they can
    // be shown to die with it.
    const cles = [await lienDe(uid, 'tresoriere'), await demanderCode(code, parEmail)];
    comptes.relier(uid, DEMO.association);

    expect(await nommer(uid, 'tresorier')).toBe(200);
    // L'application était fermée : la fiche de l'appareil lui dit ce qui s'est passé.
    const { statut, corps } = await banc.demander(String(jeton), '/api/v2/moi');
    // The 401 alone would not tell the person why. The message must name the new role, since it is
    // what the device can show once its session is refused.
    expect([statut, corps['erreur']]).toEqual([401, expect.stringContaining('trésorier(e)')]);
    expect(lire('jetonsPush', 'a')).toBeNull();
    expect(lire('sessions', 'sienne')).toMatchObject({ revoquee: true, motif: 'nomme-tresorier' });
    for (const cle of cles) expect(await choisir(cle)).toBe('cle-perimee');
    // Mort, le lien dit encore quel groupe ouvrir.
    expect(await mdpOublie('groupe-du-lien', { jeton: cles[0] })).toEqual({ code });
    // The account was linked to another one just before the nomination. A length of 1 means that
    // it is now alone in its set.
    expect(comptes.delaPersonne(uid)).toHaveLength(1);

    // Ses autres groupes ont quitté son menu : la liste le dit, la connexion non.
    await choisir(await lienDe(uid));
    const nouvelle = { ...entree, mdp: NOUVEAU };
    const recue = (await banc.demander(null, '/api/v2/connexion', nouvelle)).corps;
    expect(recue['role']).toBe('tresorier');
    const liste = await appeler(String(recue['jeton']), 'espace', 'lister');
    // Arrays in `toMatchObject` must have the same length, so this also proves that the list holds
    // one group and no more.
    expect(liste).toMatchObject({ groupes: [{ uid }], liensFinis: 'tous' });
  });

  it('un appareil déconnecté à l’instant n’a plus son sursis pour parler en trésorier', async () => {
    const { comptes } = banc.serveur;
    // Two sessions of the same account are needed: the second one revokes the first from outside,
    // as another device would.
    const [un, autre] = [await comptes.ouvrir(uid), await comptes.ouvrir(uid)];
    const fiche = { collection: 'sessions', id: 'sienne', type: 'set', data: { uid } } as const;
    expect(await ecrire(un.jeton, fiche)).toBe(200);
    const revoquer = modifier('sienne', { revoquee: true }, 'sessions');
    expect(await ecrire(autre.jeton, revoquer)).toBe(200);
    // This 200 is the heart of the test. It shows that a session just revoked still answers for a
    // while, so the 401 after the nomination can be put down to the nomination and not to the
    // revocation.
    expect((await banc.demander(un.jeton, '/api/v2/moi')).statut).toBe(200);
    expect(await nommer(uid, 'tresorier')).toBe(200);
    expect((await banc.demander(un.jeton, '/api/v2/moi')).statut).toBe(401);
  });

  it('un lien donné avant qu’il ait un mot de passe ne lui survit pas', async () => {
    // Sets the ground: there is no password yet, so the link cannot expire because one was
    // replaced. The nomination has to end it by itself.
    expect(banc.serveur.comptes.compte(uid)?.mdp).toBeNull();
    const lien = await lienDe(uid, 'tresoriere');
    expect(await nommer(uid, 'tresorier')).toBe(200);
    expect(await choisir(lien)).toBe('cle-perimee');
  });

  it('l’adresse écartée le nomme à la connexion, mais son code part au numéro confirmé', async () => {
    const relier = { code, identifiant: HERS, par: 'email' };
    const { ref } = await appeler('tresoriere', 'espace', 'rejoindre-chercher', relier);
    const recu = { ref, code: banc.serveur.boite.dernier()?.code };
    const { preuve } = await appeler('tresoriere', 'espace', 'rejoindre-verifier', recu);
    // Makes sure that a proof really was obtained. Without this line, the refusal further down
    // could simply come from a missing one.
    expect(preuve).toBeTypeOf('string');
    expect(await nommer(uid, 'admin')).toBe(200);
    // The address stays on the record but is marked as set aside. It can still identify the person
    // at sign-in, while codes no longer go to it.
    expect(lire('admins', uid)).toMatchObject({ email: HERS, contactEcarte: HERS });
    const preuvee = { preuve, mdp: MDP_ESSAI };
    expect((await appeler('tresoriere', 'espace', 'rejoindre', preuvee))['code']).toBe('preuve');

    const complet = `221${String(numero().tel).replaceAll(' ', '')}`;
    // Three ways of asking, by the address, by the number, and by the number on another channel,
    // must end at the same recipient. The length check rules out both '' and the text 'undefined',
    // which `demanderCode` can return when there is no key.
    for (const par of [parEmail, numero(), { ...numero(), canal: 'whatsapp' }]) {
      const cle = await demanderCode(code, par);
      expect([banc.serveur.boite.dernier()?.a, cle.length > 20]).toEqual([complet, true]);
    }
    // The search that reached the address before the nomination now answers with another channel,
    // though it was asked with the same address.
    const ailleurs = await appeler('tresoriere', 'espace', 'rejoindre-chercher', relier);
    expect(ailleurs['canal']).toBe('whatsapp');
    await choisir(await demanderCode(code, parEmail));
    expect(await entrer(code, HERS, NOUVEAU)).toBe('entre');

    // Nul autre ne la lui rend ; lui, oui.
    const effacer = { contactEcarte: { __fv: 'delete' } } as const;
    // Even an administrator may not remove the mark. The person does it from their own session
    // with 'reconnaitre', and the next code goes to the address again.
    expect(await ecrire('admin', modifier(uid, effacer, 'admins'))).toBe('permission-denied');
    const { jeton } = await banc.serveur.comptes.ouvrir(uid);
    await appeler(jeton, 'coordonnees', 'reconnaitre');
    await demanderCode(code, parEmail);
    expect(banc.serveur.boite.dernier()?.a).toBe(HERS);
  });

  describe('un autre ne relie pas ce compte au sien pour y entrer le premier', () => {
    const relier = (qui: string, corps: Champs) => appeler(qui, 'espace', 'rejoindre', corps);
    const ici = () => ({ code, identifiant: numero().tel, mdpActuel: MDP_ESSAI });
    // Each case has two stages. The outer function prepares what the other person holds before the
    // nomination; the function it returns makes the attempt, and can be run several times.
    const CAS: Record<string, () => Promise<() => Promise<Champs>>> = {
      'par le mot de passe de départ': async () => {
        await appeler('admin', 'compte', 'mdpDefaut', { groupeId: dahira.id });
        const { mdp } = lire('motsDePasse', `groupe_${dahira.id}`)!;
        return () => relier('association', { ...ici(), mdp });
      },
      'par un code reçu à l’adresse écartée': async () => {
        const chercher = { code, identifiant: HERS, par: 'email' };
        const { ref } = await appeler('association', 'espace', 'rejoindre-chercher', chercher);
        const recu = { ref, code: banc.serveur.boite.dernier()?.code };
        const { preuve } = await appeler('association', 'espace', 'rejoindre-verifier', recu);
        return () => relier('association', { preuve, mdp: MDP_ESSAI });
      },
      'par un code parti à l’adresse écartée, et donné seulement après': async () => {
        const chercher = { code, identifiant: HERS, par: 'email' };
        const { ref } = await appeler('association', 'espace', 'rejoindre-chercher', chercher);
        const recu = { ref, code: banc.serveur.boite.dernier()?.code };
        // Unlike the case above, the code is sent during the preparation but handed in during the
        // attempt. It checks that a code already on its way is worth no more than a proof already
        // obtained.
        return async () => {
          const { preuve } = await appeler('association', 'espace', 'rejoindre-verifier', recu);
          return relier('association', { preuve, mdp: MDP_ESSAI });
        };
      },
      'par ce numéro, qu’il avait autrefois': () => {
        // The other account is given the same number, and that number is recorded as proven for
        // it. Sharing a proven contact must not be enough to link the two accounts.
        const sien = `221${String(numero().tel).replaceAll(' ', '')}`;
        poser('admins', DEMO.association, numero());
        poser('contactsProuves', DEMO.association, { contacts: [sien] });
        return Promise.resolve(() => relier('association', ici()));
      },
      'parce que le groupe le lui avait confié': () => {
        // Here the membre attempts the link on behalf of this account, through `pour`, relying on
        // the `lies` entry written on their own record.
        poser('members', DEMO.membre, { lies: [uid] });
        const ailleurs = { code: GROUPES.association.code, mdp: MDP_ESSAI, pour: uid };
        const { identifiant } = banc.comptes.association;
        return Promise.resolve(() => relier('membre', { ...ailleurs, identifiant }));
      },
      'de l’intérieur, avec le mot de passe qu’il y avait choisi': async () => {
        const { comptes } = banc.serveur;
        // Copies the stored password of the other account, so the same password opens both, and
        // the next line marks this one as entered. The attempt then starts from inside, with this
        // account's own session.
        comptes.changerMdp(uid, comptes.compte(DEMO.association)!.mdp);
        poser('members', uid, { mdpProvisoire: false });
        const { jeton } = await comptes.ouvrir(uid);
        const { identifiant } = banc.comptes.association;
        const ailleurs = { code: GROUPES.association.code, identifiant, mdp: MDP_ESSAI };
        return () => relier(jeton, ailleurs);
      },
    };

    it.each(Object.keys(CAS))('%s, ni après sa nomination, ni pendant', async (cas) => {
      const essayer = await CAS[cas]!();
      const { comptes } = banc.serveur;
      // Keeps the real check, bound to its object, before the method is replaced. The replacement
      // must call this copy, or it would call itself without end.
      const verifierMdp = comptes.verifierMdp.bind(comptes);
      let nomme = 0;
      comptes.verifierMdp = async (...recus) => {
        // The password is checked first and the nomination slipped in before the answer is
        // returned. The caller thus receives a result that was right when computed, for an account
        // whose role has changed since. `||=` stops naming again once 200 has been recorded.
        const juste = await verifierMdp(...recus);
        // Nommé pendant que le dernier mot de passe se vérifie.
        if (recus[0] === DEMO.association) nomme ||= Number(await nommer(uid, 'superviseur'));
        return juste;
      };
      for (const quand of ['pendant', 'après']) {
        // The elements are evaluated from left to right, so `nomme` is read after the attempt. On
        // the first pass the nomination happens inside it, on the second it is already done; both
        // times there must be no link and a successful nomination.
        expect([quand, (await essayer())['lie'], nomme]).toEqual([quand, undefined, 200]);
      }
      // No password remains on the account, not even the one that the last case had put there.
      expect(comptes.compte(uid)?.mdp).toBeNull();
    });
  });

  it('à qui le groupe le confiait, on dit qu’il relie maintenant ses groupes lui-même', async () => {
    poser('members', DEMO.membre, { lies: [uid] });
    expect(await nommer(uid, 'superviseur')).toBe(200);
    // No group code or password is sent: the refusal has to come from the nomination, and its
    // message tells the person who held the account that its owner now does this alone.
    const recu = await appeler('membre', 'espace', 'rejoindre', { pour: uid });
    expect(recu['erreur']).toContain('elle-même');
  });

  it('son code à 4 chiffres et les contacts proposés à l’autre finissent aussi', async () => {
    poser('members', uid, { mdpProvisoire: false });
    const { jeton } = await banc.serveur.comptes.ouvrir(uid);
    await appeler(jeton, 'code-verrou', 'definir', { code: '4826' });
    const propose = { uid, groupeId: dahira.id, tel: '77 100 00 09', indicatif: '221' };
    await appeler('tresoriere', 'coordonnees', 'proposer-tel', propose);
    // The id of the pending change is read before the nomination, because the field that carries
    // it is gone afterwards and the second record could no longer be looked up.
    const { id } = lire('members', uid)?.['telAttente'] as Champs;
    expect(await nommer(uid, 'admin')).toBe(200);
    expect([lire('codesVerrou', uid), lire('changementsContact', String(id))]).toEqual([
      null,
      null,
    ]);
    // Son rôle repris, sa fiche de membre le lui redemanderait.
    expect(lire('members', uid)).not.toHaveProperty('telAttente');
  });

  it('redevenu membre, il retrouve ses deux contacts ; resté trésorier, un seul', async () => {
    expect(await nommer(uid, 'admin')).toBe(200);
    const retirer = { collection: 'admins', id: uid, type: 'delete' } as const;
    // Removing the administrator's record and writing the next role go in one request. As a
    // tresorier the person still holds a role, so the address stays set aside; the mark goes only
    // with the return to membre.
    expect(await ecrire('admin', retirer, modifier(uid, { profil: 'tresorier' }))).toBe(200);
    expect(lire('members', uid)).toMatchObject({ ...numero(), email: HERS, contactEcarte: HERS });
    expect(await ecrire('admin', modifier(uid, { profil: 'membre' }))).toBe(200);
    const fiche = lire('members', uid);
    expect(fiche).toMatchObject({ ...numero(), email: HERS });
    expect(fiche).not.toHaveProperty('contactEcarte');
    // Il n'est pas encore entré : sa fiche dit que le mot de passe de départ ne l'ouvre pas.
    expect(premierMdp({ ...fiche, id: uid }, false)).toBe('oubli');
    await choisir(await lienDe(uid));
    // Once back to membre, the confirmation lasts until the person has chosen a password, then it
    // is dropped.
    expect(lire('members', uid)).not.toHaveProperty('contactConfirme');
  });

  it('supprimé pour de bon avant d’être entré, sa fiche ne garde pas le numéro confirmé', async () => {
    expect(await nommer(uid, 'tresorier')).toBe(200);
    // The same write removes the person, empties the number and takes the role away. The confirmed
    // contact holds a copy of that number, so it has to go too.
    const data = { supprime: true, actif: false, tel: '', profil: 'membre' };
    expect(await ecrire('admin', modifier(uid, data))).toBe(200);
    expect(lire('members', uid)).not.toHaveProperty('contactConfirme');
  });

  it('nommé autrefois, il n’avait plus que son numéro : son adresse lui revient sans ouvrir son compte', async () => {
    const data = { clientUid: DEMO.admin, groupeId: dahira.id, ...numero(), email: '' };
    // Rebuilds by direct writes a state without any mark: an administrator's record with an empty
    // address, while the member's record still has the one written by the trésorière.
    poser('admins', uid, data);
    poser('members', uid, { profil: 'admin', mdpProvisoire: false });
    const retirer = { collection: 'admins', id: uid, type: 'delete' } as const;
    // Une application ouverte depuis longtemps efface ce que sa fiche d'administrateur n'a pas.
    const rendue = modifier(uid, { profil: 'tresorier', email: '' });
    expect(await ecrire('admin', retirer, rendue)).toBe(200);
    // The write asked for an empty address, yet the old one is kept and marked as set aside. The
    // information is not lost, and it does not become a way in.
    expect(lire('members', uid)).toMatchObject({ ...numero(), email: HERS, contactEcarte: HERS });
  });

  it('un numéro confirmé par erreur se corrige, et le lien qui y est parti ne sert plus', async () => {
    expect(await nommer(uid, 'tresorier')).toBe(200);
    const perdu = await lienDe(uid);
    const corrige = { tel: '77 100 00 09' };
    // Correcting a confirmed number is refused to the trésorière and allowed to the administrator.
    // The link given for the old number dies with the correction.
    expect(await ecrire('tresoriere', modifier(uid, corrige))).toBe('permission-denied');
    expect(await ecrire('admin', modifier(uid, corrige))).toBe(200);
    expect(await choisir(perdu)).toBe('cle-perimee');
    // Ses appareils lui disent d'entrer par « Mot de passe oublié » : le code va au bon numéro.
    await demanderCode(code, parEmail);
    expect(banc.serveur.boite.dernier()?.a).toBe('221771000009');
    // The clock moves by 71 hours before the new link is issued, then by 71 more. The link is
    // accepted at hour 142 after the correction, so its life is counted from its own issue and not
    // from the earlier change.
    banc.horloge.avancer(71 * 3_600_000);
    const lien = await lienDe(uid);
    banc.horloge.avancer(71 * 3_600_000);
    expect(await choisir(lien)).toBe(code);
  });

  it('la question montrait d’autres contacts, ou il vient de refuser nos messages : rien ne change', async () => {
    const change = async (profil: string, contactConfirme: string) =>
      ecrire('admin', modifier(uid, { profil, contactConfirme }));
    // The number sent is not one the record holds, so the confirmation no longer matches what the
    // question should have shown. The answer is 'change', and nothing is granted.
    expect(await change('tresorier', '221770000000')).toBe('change');
    // Corrigée pendant que la question était ouverte.
    expect(await nommer(uid, 'admin', { plus: { email: '' } })).toBe('change');
    expect(await nommer(uid, 'admin', { sans: true, plus: { tel: '77 100 00 08' } })).toBe(
      'change',
    );
    // The value is computed before the refusal of messages is recorded, then sent after it. This
    // reproduces a question answered on the strength of a record that has moved in between.
    const confirme = contactAConfirmer({ ...lire('members', uid), id: uid }, 'admin')!.valeur;
    poser('members', uid, { whatsapp: { accord: false, le: 1, source: 'stop' } });
    const data = { clientUid: DEMO.admin, groupeId: dahira.id, ...numero(), email: HERS };
    const creer = { collection: 'admins', id: uid, type: 'set', creer: true, data } as const;
    const suite = modifier(uid, { profil: 'admin', contactConfirme: confirme });
    expect(await ecrire('admin', creer, suite)).toBe('change');
    // The request carried two operations, and the role on the member's record has not moved: the
    // refusal of the confirmation holds back the promotion.
    expect(lire('members', uid)).toMatchObject({ profil: 'membre' });
    // Une application ouverte depuis longtemps ne confirme rien : l'ordre est le même.
    expect(await nommer(uid, 'admin', { sans: true, plus: { numeroConfirme: true } })).toBe(200);
    // Without a confirmation from the caller, the server picks the contact itself. The number has
    // just refused messages, so it takes the address.
    expect(lire('admins', uid)).toMatchObject({ contactConfirme: HERS });
    expect((await appeler('admin', 'mdp-oublie', 'lien-fiche', { uid }))['code']).toBe(
      'permission-denied',
    );
  });
});

it('aucun lien ne part à un numéro écarté', async () => {
  const uid = await ajouter(dahira.id, { ...TEL, ...EMAIL });
  // The address is confirmed although the record also has a number. The number is thereby set
  // aside, and asking for a link answers 'numero-ecarte'.
  const data = { profil: 'tresorier', contactConfirme: EMAIL.email };
  expect(await ecrire('admin', modifier(uid, data))).toBe(200);
  const recu = await appeler('admin', 'mdp-oublie', 'lien-fiche', { uid });
  expect(recu['code']).toBe('numero-ecarte');
});

it('redevenu membre avant d’entrer, et sans numéro, il reçoit sa fiche, et son code à son adresse', async () => {
  const uid = await ajouter(dahira.id, EMAIL);
  const fiche = () => ({ ...lire('members', uid), id: uid });
  // Le mot de passe de départ lui a été donné à sa création.
  expect(premierAcces(fiche(), false)).toBe('lien');
  expect(await nommer(uid, 'tresorier')).toBe(200);
  // The role is given and taken back before the person has ever entered. The starting password
  // worked before this detour and is not offered again after it, which is why 'lien' becomes
  // 'fiche' below.
  expect(await ecrire('admin', modifier(uid, { profil: 'membre' }))).toBe(200);
  expect(premierAcces(fiche(), false)).toBe('fiche');
  expect(await choisir(await demanderCode(dahira.code, EMAIL))).toBe(dahira.code);
});

it('son numéro n’a pas WhatsApp : monté encore, il entre toujours par son adresse', async () => {
  const uid = await ajouter(dahira.id, { ...TEL, ...EMAIL });
  // Both promotions confirm the address, although a nomination in the table picks the number when
  // there are two contacts. The second must accept that choice again and carry it to the
  // administrator's record.
  const monter = (profil: string) => modifier(uid, { profil, contactConfirme: EMAIL.email });
  expect(await ecrire('admin', monter('tresorier'))).toBe(200);
  const data = { clientUid: DEMO.admin, groupeId: dahira.id, ...TEL, ...EMAIL };
  const creer = { collection: 'admins', id: uid, type: 'set', creer: true, data } as const;
  expect(await ecrire('admin', creer, monter('admin'))).toBe(200);
  expect(lire('admins', uid)).toMatchObject({ contactConfirme: EMAIL.email });
});

it.each(['tresorier', 'admin'])(
  'parti de lui-même, il ne devient %s qu’une fois revenu : il n’entrerait pas',
  async (profil) => {
    const uid = await ajouter(dahira.id, TEL);
    await choisir(await lienDe(uid));
    const { jeton } = await banc.serveur.comptes.ouvrir(uid);
    // Leaving requires the password that the person has just chosen through the link, hence
    // `NOUVEAU` and not the starting one.
    const depart = { groupeId: dahira.id, mdp: NOUVEAU };
    await appeler(jeton, 'compte-suppression', 'supprimer', depart);
    expect(await nommer(uid, profil)).toBe('compte-ferme');
    // Neither half of the nomination remains: no administrator's record, and no role on the
    // member's record, which was created without one.
    expect([lire('admins', uid), lire('members', uid)?.['profil']]).toEqual([null, undefined]);
    await appeler('admin', 'compte', 'reactiver', { uid });
    expect(await nommer(uid, profil)).toBe(200);
    expect(await choisir(await demanderCode(dahira.code, TEL))).toBe(dahira.code);
  },
);

it('n’est pas à celui d’un seul groupe de nommer un administrateur : il ne pourrait pas le défaire', async () => {
  // Gives the superviseur an administrator's record limited to this group. That is enough to be an
  // administrator here, but not to name another, while the main admin succeeds on the same member.
  poser('admins', DEMO.superviseur, { clientUid: DEMO.admin, groupeId: dahira.id });
  expect(await nommer(DEMO.membre, 'admin', { qui: 'superviseur' })).toBe('permission-denied');
  expect(await nommer(DEMO.membre, 'admin')).toBe(200);
});

describe('le contact confirmé ne s’efface pas quand il ne resterait que l’écarté', () => {
  const NUMERO = { tel: '' };
  let uid = '';
  let elle = '';
  beforeEach(async () => {
    // With both contacts present, the nomination confirms the number and sets the address aside.
    // Emptying the number would leave only a contact that no code goes to.
    uid = await ajouter(dahira.id, { ...TEL, ...EMAIL });
    expect(await nommer(uid, 'tresorier')).toBe(200);
    elle = (await banc.serveur.comptes.ouvrir(uid)).jeton;
  });

  it('ni par elle, ni par un administrateur, ni par une demande qu’elle confirme', async () => {
    expect(await ecrire(elle, modifier(uid, NUMERO))).toBe('seul-contact');
    expect(await ecrire('admin', modifier(uid, NUMERO))).toBe('seul-contact');
    await choisir(await lienDe(uid));
    elle = (await banc.serveur.comptes.ouvrir(uid)).jeton;
    const retrait = { uid, groupeId: dahira.id, tel: '', indicatif: '' };
    await appeler('admin', 'coordonnees', 'proposer-tel', retrait);
    // The id is read again at each call. The second call therefore also proves that the refusal
    // left the pending request in place.
    const confirmer = async () => {
      const { id } = lire('members', uid)?.['telAttente'] as Champs;
      return (await appeler(elle, 'coordonnees', 'confirmer', { id }))['code'];
    };
    expect(await confirmer()).toBe('seul-contact');
    expect(lire('members', uid)).toMatchObject({ ...TEL, ...EMAIL });
    // Ce que dit le refus se fait : l'autre est bien à elle, et celui-ci s'en va.
    await appeler(elle, 'coordonnees', 'reconnaitre');
    // No code in the reply means that it was accepted. What changed in between is that she
    // recognised the address as hers, so the number is no longer the last usable contact.
    expect(await confirmer()).toBeUndefined();
    expect(lire('members', uid)).toMatchObject({ tel: '', ...EMAIL });
  });

  // The cases are functions because `uid` and `elle` are filled by the hook, after this table is
  // built. Read directly here, they would still be empty.
  it.each<[string, () => Promise<unknown>]>([
    ['un autre numéro', () => ecrire(elle, modifier(uid, { tel: '77 100 00 09' }))],
    ['redevenue membre', () => ecrire('admin', modifier(uid, { profil: 'membre', ...NUMERO }))],
    ['supprimée', () => ecrire('admin', modifier(uid, { supprime: true, ...NUMERO }))],
    [
      'déjà ainsi autrefois',
      () => {
        // The two writes end in a record with no number and just an address set aside. Changing
        // the first name on such a record must pass: the refusal concerns the act of erasing, not
        // a state that was already there.
        poser('members', uid, { ...NUMERO, email: '' });
        poser('members', uid, { ...EMAIL, contactEcarte: EMAIL.email });
        return ecrire(elle, modifier(uid, { prenom: 'Modou' }));
      },
    ],
    [
      'nommée administrateur autrefois, son rôle repris',
      async () => {
        await appeler(elle, 'coordonnees', 'reconnaitre');
        poser('members', uid, NUMERO);
        poser('admins', uid, { clientUid: DEMO.admin, groupeId: dahira.id });
        const retirer = { collection: 'admins', id: uid, type: 'delete' } as const;
        return ecrire('admin', retirer, modifier(uid, { profil: 'tresorier' }));
      },
    ],
  ])('%s : rien ne se refuse', async (_, faire) => {
    expect(await faire()).toBe(200);
  });
});

describe('l’ancien numéro n’est pas à elle, et celui qui le tient est entré', () => {
  const [BON, SIENNE, SIEN] = ['78 200 00 01', 'autre@exemple.sn', 'korité-2027'];
  const { code, id: groupeId } = dahira;
  let uid = '';
  let autre = '';
  // Returns 'fait' when the reply holds no code. `plus` comes last, so a case can aim at another
  // account or send an empty number.
  const reprendre = async (qui = 'admin', plus: Champs = {}) => {
    const corps = { uid, groupeId, tel: BON, indicatif: '221', ...plus };
    return (await appeler(qui, 'coordonnees', 'reprendre-numero', corps))['code'] ?? 'fait';
  };
  // Finds the journal lines by the start of their text, which contains the default first name
  // given by `ajouter`. Changing that default would make this list empty.
  const lignes = () =>
    banc.serveur.magasin
      .chercher({ collection: 'journal', filtres: [['groupeId', '==', groupeId]] })
      .filter(({ data }) => String(data['texte']).startsWith('Compte de Modou Sarr rendu'));
  const proposer = async () => {
    const propose = { uid, groupeId, tel: BON, indicatif: '221' };
    await appeler('admin', 'coordonnees', 'proposer-tel', propose);
    return { id: (lire('members', uid)?.['telAttente'] as Champs)['id'] };
  };

  // Builds the whole situation: the role is given, then the wrong person enters through the link,
  // chooses a password, opens a session, adds an address, refuses messages and has a linked
  // account. Taking the account back must undo what that person holds.
  beforeEach(async () => {
    uid = await ajouter(groupeId, TEL);
    expect(await nommer(uid, 'tresorier')).toBe(200);
    expect(await choisir(await lienDe(uid), SIEN)).toBe(code);
    autre = (await banc.serveur.comptes.ouvrir(uid)).jeton;
    expect(await ecrire(autre, modifier(uid, { email: SIENNE }))).toBe(200);
    poser('members', uid, { whatsapp: { accord: false, le: 1, source: 'stop' } });
    banc.serveur.comptes.relier(uid, DEMO.association);
  });

  it.each([
    ['tresorier', 'n’a pas répondu', ''],
    ['tresorier', 'a dit oui', 'confirmer'],
    ['tresorier', 'a dit non', 'refuser'],
    ['membre', 'a dit oui', 'confirmer'],
  ])('%s, l’autre %s : il reste dehors, et elle entre', async (profil, _, reponse) => {
    expect(await ecrire('admin', modifier(uid, { profil }))).toBe(200);
    // The proposed number is the same one that will be taken back afterwards. The other person's
    // answer, yes, no or none, must not change the outcome.
    const demande = await proposer();
    if (reponse) expect(await appeler(autre, 'coordonnees', reponse, demande)).toEqual({});
    const cle = await demanderCode(code, { email: SIENNE });
    expect(cle).toContain('.');
    // A second code is requested but not yet handed in, while the first has already become a key.
    // Both stages have to be closed, and they are refused with different words.
    const { ref } = await mdpOublie('demander', { code, canal: 'email', email: SIENNE });
    const enRoute = { ref, code: banc.serveur.boite.dernier()?.code };
    expect(await reprendre()).toBe('fait');
    // Un code juste, donné après, lui dirait le nouveau numéro.
    expect((await mdpOublie('verifier-code', enRoute))['code']).toBe('code-faux');

    const fiche = lire('members', uid)!;
    // The new number is at once the confirmed contact, stored as prefix and digits: '221' and '78
    // 200 00 01' give '221782000001'. The address the other person had added is emptied, not
    // merely set aside.
    expect(fiche).toMatchObject({ tel: BON, email: '', profil, contactConfirme: '221782000001' });
    for (const nom of ['telAttente', 'whatsapp', 'contactEcarte']) {
      expect(fiche).not.toHaveProperty(nom);
    }
    expect((await banc.demander(autre, '/api/v2/moi')).statut).toBe(401);
    expect(await choisir(cle)).toBe('cle-perimee');
    // The old password is tried with the former number, the address and the new number, so the
    // refusal does not depend on which name is used to find the account.
    for (const id of [TEL.tel, SIENNE, BON]) {
      expect(await entrer(code, id, SIEN)).toBe('auth/invalid-credential');
    }
    for (const par of [TEL, { email: SIENNE }]) expect(await demanderCode(code, par)).toBe('');
    expect(banc.serveur.comptes.delaPersonne(uid)).toHaveLength(1);

    // Une réponse perdue, ou un autre administrateur dont la fiche est restée ouverte : rien de plus.
    const lien = await lienDe(uid);
    // Repeating the call before she has entered answers 'fait' but does nothing more: the link
    // obtained just before still works. Once she has entered, the same call answers 'deja-entre'
    // and her session stays open.
    expect(await reprendre()).toBe('fait');
    expect(await choisir(lien)).toBe(code);
    const { jeton } = await banc.serveur.comptes.ouvrir(uid);
    expect(await reprendre()).toBe('deja-entre');
    expect((await banc.demander(jeton, '/api/v2/moi')).statut).toBe(200);
    expect(await entrer(code, BON, NOUVEAU)).toBe('entre');
    // Two calls answered 'fait', yet the journal holds one line, since the repetition changed
    // nothing.
    expect(lignes()).toHaveLength(1);
  });

  it('entré de nouveau, et le numéro changé entre-temps, il ressort encore', async () => {
    expect(await reprendre()).toBe('fait');
    await choisir(await lienDe(uid), SIEN);
    const { jeton } = await banc.serveur.comptes.ouvrir(uid);
    // The number goes away and comes back, so the record again shows the one being asked for. That
    // match must not be taken for a call already handled: the answer is 'fait', not 'deja-entre',
    // and the session is closed.
    for (const tel of [TEL.tel, BON]) {
      expect(await ecrire(jeton, modifier(uid, { tel }))).toBe(200);
    }
    expect(await reprendre()).toBe('fait');
    expect((await banc.demander(jeton, '/api/v2/moi')).statut).toBe(401);
  });

  it('celui à qui l’autre l’avait confiée n’y entre pas avant elle', async () => {
    poser('members', DEMO.membre, { lies: [uid] });
    expect(await ecrire('admin', modifier(uid, { profil: 'membre' }))).toBe(200);
    expect(await reprendre()).toBe('fait');
    const { identifiant } = banc.comptes.association;
    const ailleurs = { code: GROUPES.association.code, identifiant, mdp: MDP_ESSAI };
    const recu = await appeler('membre', 'espace', 'rejoindre', { ...ailleurs, pour: uid });
    expect(recu['erreur']).toContain('entre d’abord elle-même');
    // Taking the account back leaves it without a password. She has to choose one herself before
    // anybody can link the account on her behalf.
    expect(banc.serveur.comptes.compte(uid)?.mdp).toBeNull();
  });

  it('il ne se dit pas jamais entré, pour que le numéro s’écrive sans le mettre dehors', async () => {
    const jamais = modifier(uid, { mdpProvisoire: true });
    expect(await ecrire(autre, jamais)).toBe('permission-denied');
    // An account that has been entered does not get a new number through a plain write, even from
    // the administrator. `reprendre` is the path for that, because it also puts the other person
    // out.
    expect(await ecrire('admin', modifier(uid, { tel: BON }))).toBe('permission-denied');
  });

  it('un administrateur rend d’abord son rôle, et le refus le dit', async () => {
    expect(await nommer(uid, 'admin', { sans: true })).toBe(200);
    expect(await reprendre()).toBe('administrateur');
    const retirer = { collection: 'admins', id: uid, type: 'delete' } as const;
    // The role has to be given up first: the administrator's record goes and the person becomes
    // tresorier again in the same request. Then the same call that was refused succeeds.
    expect(await ecrire('admin', retirer, modifier(uid, { profil: 'tresorier' }))).toBe(200);
    expect(await reprendre()).toBe('fait');
    expect(await choisir(await lienDe(uid))).toBe(code);
  });

  // The cases share the starting state built by the hook, and some add one obstacle to it. The
  // calls are wrapped in functions so that they run after that hook.
  it.each<[string, string, () => unknown]>([
    ['pour soi', 'permission-denied', () => reprendre('admin', { uid: DEMO.admin })],
    ['d’un autre groupe', 'permission-denied', () => reprendre('association')],
    [
      'administrateur d’un autre groupe',
      'permission-denied',
      () => {
        poser('admins', uid, { clientUid: DEMO.association });
        return reprendre();
      },
    ],
    [
      'parti',
      'compte-ferme',
      () => {
        poser('members', uid, { actif: false, quitte: true });
        return reprendre();
      },
    ],
    ['sans numéro', 'saisie', () => reprendre('admin', { tel: '' })],
  ])('%s : %s, et rien ne change', async (_, attendu, faire) => {
    expect(await faire()).toBe(attendu);
    expect(lire('members', uid)).toMatchObject({ ...TEL, email: SIENNE });
    // Checking the password directly on the account proves that a refused call did not close the
    // door halfway: the contacts and the way in are as they were.
    expect(await banc.serveur.comptes.verifierMdp(uid, SIEN)).toBe(true);
  });
});
