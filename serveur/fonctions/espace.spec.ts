/*
 * Drives the `espace` function through a bench opened anew for each test, and checks how a person
 * lists, opens, links and removes accounts held in several groups. Requests go through the bench,
 * and a test then looks at the reply or at the store and accounts behind it. Several tests first
 * write one more tontine account under the id AUTRE, carrying the phone number of a dahira person,
 * and then try to link it. Codes are read from the bench's outbox, and time moves when a test
 * advances its clock.
 */
import type { Champs } from '../../commun/regles/documents.ts';
import { Appelant } from '../appelant.ts';
import { MDP_ESSAI, ouvrirBanc, type Banc } from '../banc.ts';
import { lirePreuve, prouver } from '../espace/ailleurs.ts';
import { oublierContacts } from '../mdp/contacts.ts';
import { DEMO, GROUPES, type NomDemo } from '../semence/index.ts';
import type { Appel } from '../fonction.ts';

const { dahira, tontine } = GROUPES;
const AUTRE = 'compteEnTontine00001';

let banc: Banc;
// `void` makes the hook resolve to undefined, so the bench itself is not handed to the test runner
// as a hook result.
beforeEach(async () => void (banc = await ouvrirBanc()));
afterEach(() => banc.serveur.fermer());

/**
 * Gives the whole reply, for tests that need the HTTP status; `appeler` below keeps the body
 * alone. `qui` may be a demo name or a raw token.
 */
const demander = (qui: string, action: string, corps: Champs = {}) =>
  banc.demander(qui, '/.netlify/functions/espace', { action, ...corps });
const appeler = async (qui: string, action: string, corps: Champs = {}) =>
  (await demander(qui, action, corps)).corps;
/**
 * Keeps one uid per listed group, so an account that belongs to two groups appears twice.
 */
const groupesDe = async (qui: string) => {
  const { groupes } = await appeler(qui, 'lister');
  return (groupes as Champs[]).map((g) => g['uid']);
};
/**
 * With `merge`, the named fields change and the rest of the card stays, so this both creates AUTRE
 * and alters a demo member in place.
 */
const ecrire = (id: string, data: Champs) =>
  banc.serveur.magasin.ecrire([{ collection: 'members', id, type: 'set', merge: true, data }]);
const numero = (qui: NomDemo) => banc.comptes[qui].identifiant;
/**
 * Signs in without a session and keeps the status, so a test can tell an accepted password (200)
 * from a refused one (403).
 */
const entrerEnTontine = async (id: string, mdp: string) =>
  (await banc.demander(null, '/api/v2/connexion', { code: tontine.code, id, mdp })).statut;

/** Un compte de la tontine, au numéro de cette personne du dahira. */
function ouvrirEnTontine(qui: NomDemo, champs: Champs = {}): Champs {
  const { prenom, nom, tel } = banc.serveur.magasin.champs('members', DEMO[qui]) ?? {};
  // `champs` is spread last, so a test can replace a copied field, such as the first name, or add
  // one, such as an email.
  ecrire(AUTRE, { groupeId: tontine.id, prenom, nom, tel, indicatif: '221', ...champs });
  // The result is the part of the body that designates the account when linking. The number is
  // sent with its prefix and a space, while the card holds `tel` and `indicatif` apart.
  return { code: tontine.code, identifiant: `+221 ${String(tel)}` };
}

/** Prouve son numéro en choisissant un nouveau mot de passe, par un code. */
async function prouverNumero(qui: NomDemo, mdp: string): Promise<void> {
  // Three calls feed one another: `demander` gives the ref, ref and code give the jeton, and the
  // jeton allows the new password.
  const oublie = async (corps: Champs) =>
    (await banc.demander(null, '/.netlify/functions/mdp-oublie', corps)).corps;
  const tel = { tel: numero(qui), indicatif: '221' };
  const demande = { action: 'demander', code: dahira.code, canal: 'whatsapp', ...tel };
  const { ref } = await oublie(demande);
  // Reads the last message sent, so nothing else may be sent between the request and this line.
  const code = banc.serveur.boite.dernier()?.code;
  const { jeton } = await oublie({ action: 'verifier-code', ref, code });
  await oublie({ action: 'changer', jeton, mdp });
}

it('liste les groupes d’une personne et ouvre ses autres comptes, pas ceux d’autrui', async () => {
  // `rejoint` is false for the account whose uid is also the person's identifier, here
  // DEMO.membre, and true for the accounts attached to it.
  expect((await appeler('membre', 'lister'))['groupes']).toMatchObject([
    { uid: DEMO.membre, groupeId: dahira.id, ici: true, rejoint: false, role: 'membre' },
    { uid: DEMO.membreTontine, groupeId: tontine.id, ici: false, rejoint: true },
  ]);
  const basculer = (uid: string) => appeler('membre', 'basculer', { uid });
  const ouverte = await basculer(DEMO.membreTontine);
  expect(ouverte).toMatchObject({ uid: DEMO.membreTontine, groupeId: tontine.id });
  // The token returned by `basculer` is used as a session of its own, which shows that the other
  // account is really open.
  expect((await banc.demander(String(ouverte['jeton']), '/api/v2/moi')).statut).toBe(200);
  // The treasurer's account is not linked to this person, so ownership fails before the state of
  // that account matters.
  expect((await basculer(DEMO.tresoriere))['code']).toBe('permission-denied');
  ecrire(DEMO.membreTontine, { quitte: true });
  expect((await basculer(DEMO.membreTontine))['code']).toBe('compte-desactive');

  // Un groupe supprimé pour de bon ne se montre plus et ne s'ouvre plus.
  const suppression = { statut: 'acceptee' };
  const op = { collection: 'groupes', id: tontine.id, type: 'update' as const };
  // The admin is one account in two groups, hence the same uid twice. Once the tontine's deletion
  // is accepted, one entry is left.
  expect(await groupesDe('admin')).toEqual([DEMO.admin, DEMO.admin]);
  banc.serveur.magasin.ecrire([{ ...op, data: { suppression } }]);
  expect(await groupesDe('admin')).toEqual([DEMO.admin]);
});

it('un trésorier n’a pas son propre paiement à vérifier, son administrateur oui', async () => {
  const aVerifier = async () => {
    const listes = await Promise.all(['tresoriere', 'admin'].map((qui) => appeler(qui, 'lister')));
    return listes.map(({ groupes }) => {
      const ici = (groupes as Champs[]).find(({ groupeId }) => groupeId === dahira.id);
      return Number(ici?.['wavesAVerifier']);
    });
  };
  // The starting counts are kept because the seed may already hold payments to verify; the test
  // compares differences.
  const [siens = 0, tous = 0] = await aVerifier();
  const paiement = { groupeId: dahira.id, statut: 'en_attente', fournisseur: 'wave-lien' };
  for (const id of [DEMO.tresoriere, DEMO.membre]) {
    const data = { ...paiement, membreId: id };
    banc.serveur.magasin.ecrire([{ collection: 'paiements', id, type: 'set', data }]);
  }
  // Two payments are added, one by the treasurer and one by a member. The treasurer may verify the
  // member's alone (+1), the admin both (+2).
  expect(await aVerifier()).toEqual([siens + 1, tous + 2]);
});

it('garde un groupe principal pour tous les comptes de la personne', async () => {
  const choix = { uid: DEMO.membreTontine, groupeId: tontine.id };
  expect(await appeler('membre', 'principal', choix)).toEqual({ principal: choix });
  // The choice was made from the dahira account and is read here from the tontine one, so it
  // belongs to the person and not to the account.
  expect((await appeler('membreTontine', 'lister'))['principal']).toEqual(choix);
  const ici = { uid: DEMO.membre, groupeId: dahira.id };
  await appeler('membreTontine', 'principal', ici);
  expect((await appeler('membre', 'lister'))['principal']).toEqual(ici);
  // Each pair breaks one of the two checks: the first joins the caller's own account to a group it
  // is not in, the second a correct group to someone else's account.
  for (const faux of [
    { ...ici, groupeId: tontine.id },
    { ...ici, uid: DEMO.tresoriere },
  ]) {
    expect((await appeler('membre', 'principal', faux))['code']).toBe('permission-denied');
  }
});

it('un mot de passe changé l’est pour tous les groupes reliés : l’ancien y passerait', async () => {
  const nouveau = 'tabaski-2026';
  await banc.demander('membre', '/api/auth/mdp', { actuel: MDP_ESSAI, nouveau });
  // The password is changed from the dahira account but tried in the tontine, so 403 then 200
  // shows that the change reached the linked account.
  const entrer = (mdp: string) => entrerEnTontine(numero('membreTontine'), mdp);
  expect([await entrer(MDP_ESSAI), await entrer(nouveau)]).toEqual([403, 200]);
});

it('retire un compte, même le premier de la personne', async () => {
  // An account cannot remove itself from its own session; the same removal succeeds below from the
  // linked account.
  expect((await demander('membre', 'retirer', { uid: DEMO.membre })).statut).toBe(403);
  await appeler('membreTontine', 'retirer', { uid: DEMO.membre });
  expect(await groupesDe('membreTontine')).toEqual([DEMO.membreTontine]);
  // DEMO.membre was the account that identified the person. After the separation each side still
  // works and lists itself alone.
  expect(await groupesDe('membre')).toEqual([DEMO.membre]);
});

it('un compte jamais ouvert ne se prend pas avec un matricule et un numéro', async () => {
  const cible = ouvrirEnTontine('superviseur');
  const situe = { trouve: true, par: 'tel', groupeNom: 'Tontine Jappo' };
  // Clears the contacts recorded for the supervisor, so both callers below have the right number
  // on their card and no proof that it is theirs.
  oublierContacts(banc.serveur.magasin, DEMO.superviseur);
  // Un autre met ce numéro sur sa propre fiche : il n'y a jamais reçu de code.
  ecrire(DEMO.tresoriere, { tel: cible['identifiant'] });
  for (const qui of ['tresoriere', 'superviseur']) {
    expect(await appeler(qui, 'rejoindre-situer', cible)).toEqual({ ...situe, mdp: true });
    // The caller's own password is correct here, yet it is not enough: without a proven number,
    // the password of the other group is required.
    const sansPreuve = await appeler(qui, 'rejoindre', { ...cible, mdpActuel: MDP_ESSAI });
    expect(sansPreuve['code']).toBe('mdp-groupe-requis');
  }

  // Le même numéro, prouvé par un code : le mot de passe actuel suffit.
  ecrire(DEMO.tresoriere, { tel: numero('tresoriere') });
  await prouverNumero('superviseur', 'tabaski-2026');
  // Taken after the password change made by `prouverNumero`, then passed wherever a demo name
  // would go.
  const moi = await banc.jeton('superviseur');
  expect(await appeler(moi, 'rejoindre-situer', cible)).toEqual({ ...situe, mdp: false });
  expect((await appeler(moi, 'rejoindre', cible))['code']).toBe('mdp-actuel-requis');
  const faux = await demander(moi, 'rejoindre', { ...cible, mdpActuel: 'autre chose 1' });
  expect([faux.statut, faux.corps['code']]).toEqual([401, 'auth/invalid-credential']);
  const juste = { ...cible, mdpActuel: 'tabaski-2026' };
  // La réponse perdue se redemande, même pendant que la première demande finit.
  const relier = () => appeler(moi, 'rejoindre', juste);
  // Two simultaneous requests and a later one get the same success, so a retry neither fails nor
  // reports the account as already linked.
  for (const recu of [...(await Promise.all([relier(), relier()])), await relier()]) {
    expect(recu).toEqual({ lie: true, uid: AUTRE });
  }
  // The linked account now opens with the password the person chose, although none was ever set
  // for it in the tontine.
  expect(await entrerEnTontine(numero('superviseur'), 'tabaski-2026')).toBe(200);
  expect(await groupesDe(moi)).toEqual([AUTRE, DEMO.superviseur]);
  expect((await appeler(moi, 'rejoindre-situer', cible))['code']).toBe('deja-relie');
});

it('qui cherche les comptes des autres n’arrête que lui, pas ceux qui sortent par la même adresse', async () => {
  const cible = ouvrirEnTontine('superviseur');
  const chercher = (qui: string, identifiant: unknown) =>
    appeler(qui, 'rejoindre-situer', { ...cible, identifiant });
  // Forty fruitless lookups use up the member's allowance, so even the right number is refused
  // next. The supervisor still gets an answer, because the count follows the person asking.
  for (let n = 0; n < 40; n++) await chercher('membre', `personne${n}@exemple.sn`);
  expect((await chercher('membre', cible['identifiant']))['code']).toBe('auth/too-many-requests');
  expect(await chercher('superviseur', cible['identifiant'])).toMatchObject({ trouve: true });
});

it('un code reçu relie un compte, à la seule personne qui l’a demandé', async () => {
  const cible = ouvrirEnTontine('superviseur', { email: 'ousmane@exemple.sn' });
  const envoi = await appeler('superviseur', 'rejoindre-chercher', { ...cible, par: 'tel' });
  expect(envoi).toMatchObject({ canal: 'whatsapp', groupeNom: 'Tontine Jappo' });
  // The reply shows the last two digits of the number and masks the others.
  expect(envoi['vers']).toMatch(/^•• ••• •• \d\d$/);
  const code = banc.serveur.boite.dernier(`221${numero('superviseur')}`)?.code ?? '';
  expect(JSON.stringify(envoi)).not.toContain(code);
  const recu = { ref: envoi['ref'], code };
  // The treasurer sends the right ref and code, but the code is tied to the uid that asked for it.
  // Her failed try does not use it up: the supervisor succeeds just after.
  expect((await appeler('tresoriere', 'rejoindre-verifier', recu))['code']).toBe('code-faux');
  const { preuve, resume } = await appeler('superviseur', 'rejoindre-verifier', recu);
  expect(resume).toMatchObject({ groupeCode: tontine.code, prenom: 'Ousmane', role: 'Membre' });

  // `mdp` is the caller's password. The proof is bound to the caller too, so the treasurer fails
  // on the proof although it is genuine.
  const confirmer = (qui: string, mdp = MDP_ESSAI) => appeler(qui, 'rejoindre', { preuve, mdp });
  expect((await confirmer('tresoriere'))['code']).toBe('preuve');
  expect((await confirmer('superviseur', 'faux'))['code']).toBe('auth/invalid-credential');
  // Relié entre-temps à d'autres comptes, il ne les amène pas.
  const { comptes } = banc.serveur;
  // Links the target to another person after the proof was made. The proof still holds, but the
  // state of the target is checked again on confirmation; once separated, the same proof works.
  comptes.creer(AUTRE, { personne: DEMO.perso });
  expect((await confirmer('superviseur'))['code']).toBe('cible-reliee');
  comptes.separer(AUTRE, DEMO.perso);
  expect(await confirmer('superviseur')).toEqual({ lie: true, uid: AUTRE });
  // The proof that worked a moment ago is refused 31 minutes later: it has a limited life.
  banc.horloge.avancer(31 * 60_000);
  expect((await confirmer('superviseur'))['code']).toBe('preuve');
});

const STOP = { whatsapp: { accord: false, le: 1, source: 'stop' } };
const EMAIL = { email: 'ousmane@exemple.sn' };

// Each row gives a title, the fields added to the target's card and what the reply must contain.
// Refusals are matched in the same way, because `appeler` returns the body in both cases.
it.each<[string, Champs, Champs]>([
  [
    'part à l’adresse de la fiche',
    { ...STOP, ...EMAIL },
    { canal: 'email', vers: 'o•••@exemple.sn' },
  ],
  ['ne part pas après un « stop »', STOP, { code: 'canal-indisponible' }],
  ['ne part pas vers un compte quitté', { quitte: true }, { code: 'aucun-compte' }],
])('le code %s', async (_, champs, attendu) => {
  const cible = ouvrirEnTontine('superviseur', champs);
  // The phone is asked for in all three rows. After a "stop" the code goes to the email on the
  // card if there is one, and otherwise no channel is left.
  const demande = await appeler('superviseur', 'rejoindre-chercher', { ...cible, par: 'tel' });
  expect(demande).toMatchObject(attendu);
});

it('une preuve faite pour deux comptes n’en relie pas deux autres', () => {
  // The server takes the place of a call, so it has to provide whatever `prouver` and `lirePreuve`
  // read from one.
  const appel = banc.serveur as unknown as Appel;
  const moi = (uid: string) => Appelant.titulaire(banc.serveur.magasin, uid);
  // The proof covers the pair "a" and "b c"; its seal is then presented for "a b" and "c". Joined
  // by a space, both pairs read "a b c", so the seal has to keep the boundary between the two ids.
  const [jusqua, , sceau] = prouver(appel, moi('a'), 'b c').split('.');
  expect(() => lirePreuve(appel, moi('a b'), `${jusqua}.c.${sceau}`)).toThrow('nouveau code');
});

it('un compte déjà relié ne suit que son mot de passe, avec tous les siens', async () => {
  const cible = { code: tontine.code, identifiant: numero('membreTontine') };
  const relier = (mdp: string) => appeler('superviseur', 'rejoindre', { ...cible, mdp });
  // This account is already linked to DEMO.membre, so a code is not offered for it, even to
  // someone who gives its exact number.
  const demande = await appeler('superviseur', 'rejoindre-chercher', { ...cible, par: 'tel' });
  expect([demande['code'], (await relier(''))['code']]).toEqual(['cible-reliee', 'cible-reliee']);
  expect((await relier('faux'))['code']).toBe('auth/invalid-credential');
  expect(await relier(MDP_ESSAI)).toEqual({ lie: true, uid: DEMO.membreTontine });
  // DEMO.membre comes along although it was not named: linking joins the whole set of the target.
  // The expected ids are sorted because the list comes in uid order.
  expect(await groupesDe('superviseur')).toEqual(
    [DEMO.superviseur, DEMO.membre, DEMO.membreTontine].sort(),
  );
});

it('un parent relie le compte d’une personne qui lui est confiée, pas d’une autre', async () => {
  const [enfant = ''] = banc.serveur.magasin.champs('members', DEMO.membre)?.['lies'] as string[];
  const cible = ouvrirEnTontine('membre', { prenom: 'Sokhna', mdpProvisoire: true });
  const { comptes } = banc.serveur;
  // Gives AUTRE the stored password of a demo account, which makes MDP_ESSAI the right password
  // there.
  comptes.creer(AUTRE, { mdp: comptes.compte(DEMO.perso)?.mdp ?? null });
  // `pour` names the person for whom the link is made; the caller stays the parent.
  const relier = (qui: string, pour: string, corps: Champs = {}) =>
    appeler(qui, 'rejoindre', { ...cible, mdp: MDP_ESSAI, pour, ...corps });

  // The first pair names a person not entrusted to the caller, the second a child entrusted to
  // someone else.
  for (const [qui, pour] of [
    ['membre', DEMO.superviseur],
    ['tresoriere', enfant],
  ] as const) {
    expect((await relier(qui, pour))['code']).toBe('permission-denied');
  }
  // Sokhna a déjà un autre groupe : qui se la fait confier n'y passe pas.
  comptes.creer(enfant, { personne: DEMO.perso });
  expect((await relier('membre', enfant))['code']).toBe('permission-denied');
  // Undoes the previous case, so that the next refusal comes from the chosen password alone.
  comptes.separer(enfant, DEMO.perso);
  // Elle a choisi son mot de passe : le compte relié ouvrirait le sien sans lui.
  comptes.changerMdp(enfant, comptes.compte(DEMO.perso)?.mdp ?? '');
  ecrire(enfant, { mdpProvisoire: false });
  expect((await relier('membre', enfant))['code']).toBe('permission-denied');
  ecrire(enfant, { mdpProvisoire: true });
  expect((await relier('membre', enfant, { mdp: '' }))['code']).toBe('mdp-groupe-requis');
  // Son mot de passe là-bas est provisoire : celui du parent le remplace.
  expect((await relier('membre', enfant))['code']).toBe('mdp-actuel-requis');
  const mdpActuel = MDP_ESSAI;
  // The second round repeats a link already made and must get the same answer.
  for (let envoi = 0; envoi < 2; envoi++) {
    expect(await relier('membre', enfant, { mdpActuel })).toEqual({ lie: true, uid: AUTRE });
  }
  // The parent's own list is unchanged, because the account was attached to the child and not to
  // the parent.
  expect(await groupesDe('membre')).toEqual([DEMO.membre, DEMO.membreTontine]);

  // Opens a session on the linked account directly, to see the set from the child's side.
  const { jeton } = await comptes.ouvrir(AUTRE);
  expect((await groupesDe(jeton)).sort()).toEqual([AUTRE, enfant].sort());
  expect((await demander(jeton, 'basculer', { uid: enfant })).statut).toBe(200);
});

it('désactivé, un membre demande une fois à revenir, puis part de tous ses appareils', async () => {
  const fiche = () => banc.serveur.magasin.champs('members', DEMO.membre) ?? {};
  ecrire(DEMO.membre, { actif: false });
  await appeler('membre', 'demande-reactivation');
  const demande = fiche()['demandeReactivation'];
  expect(demande).toMatchObject({ le: expect.any(Number) as number });
  // Moves the clock so that a second write would carry another `le`. Equality then proves that the
  // first request was kept.
  banc.horloge.avancer(60_000);
  await appeler('membre', 'demande-reactivation');
  expect(fiche()['demandeReactivation']).toEqual(demande);

  // The second call still gets 200, so the session that asked to leave is spared. The label inside
  // the array tells which try failed.
  for (const essai of ['le premier', 'le second, sa réponse perdue'])
    expect([essai, (await demander('membre', 'quitter')).statut]).toEqual([essai, 200]);
  // `actif` stays false beside `quitte`, so a card can carry both marks.
  expect(fiche()).toMatchObject({ actif: false, quitte: true });
  expect(fiche()['demandeReactivation']).toBeUndefined();
  const entree = { code: dahira.code, id: numero('membre'), mdp: MDP_ESSAI };
  const refus = await banc.demander(null, '/api/v2/connexion', entree);
  expect(refus.corps['code']).toBe('compte-desactive');
});
