/*
 * Drives the group sign-up link through the server's HTTP-style requests, from its creation by an
 * administrator to the first login of the person who registered. A test usually creates a link,
 * keeps the function that carries its token, then plays the visitor's steps with it and without an
 * account. Results are checked twice where it matters: in the replies, and in the store, the
 * outbox or the group's counter. The helpers read the shared `banc` when they are called, so they
 * follow whichever bench is current.
 */
import type { Champs } from '../../commun/regles/documents.ts';
import { MDP_ESSAI, ouvrirBanc, type Banc } from '../banc.ts';
import { DEMO, GROUPES } from '../semence/index.ts';

const { id: groupeId, code } = GROUPES.dahira;
const CORPS = {
  prenom: '  Ndèye  Coumba Thiam ',
  indicatif: '221',
  tel: '78 123 45 67',
  email: '',
};
const MDP = 'tabaski-21';
/**
 * One hour in milliseconds, the unit `horloge.avancer` is given below to outlive a one-hour link.
 */
const HEURE_MS = 3_600_000;

let banc: Banc;
beforeEach(async () => {
  banc = await ouvrirBanc();
});

/**
 * A null `qui` sends the request with no account, which is how a visitor holding just the link
 * calls.
 */
const adhesion = (qui: string | null, action: string, corps: Champs = {}) =>
  banc.demander(qui, '/.netlify/functions/adhesion', { action, ...corps });

/** Un lien neuf, et de quoi parler avec son jeton. */
async function creerLien({ heures = 12, places = 50 } = {}) {
  const { corps } = await adhesion('admin', 'creer', { groupeId, heures, places });
  // The token is what follows `/adhesion#`: a link ending in `/adhesion#abc` gives `abc`.
  const jeton = String(corps['lien']).split('/adhesion#')[1];
  // Spread order matters: `plus` comes last, so passing `{ tel }` replaces the default number
  // while the other fields of `CORPS` stay valid.
  return (action: string, plus: Champs = {}) =>
    adhesion(null, action, { jeton, ...CORPS, ...plus });
}

/**
 * Reads the store at every call, so an assertion sees the state after the latest write.
 */
const groupe = () => banc.serveur.magasin.champs('groupes', groupeId) ?? {};
const sansCodes = () =>
  banc.serveur.magasin.ecrire([
    { collection: 'groupes', id: groupeId, type: 'update', data: { whatsapp: { acces: false } } },
  ]);
/**
 * Logs in with the same spaced number that was registered; pass another password to try a wrong
 * one.
 */
const entrer = (mdp = MDP) =>
  banc.demander(null, '/api/v2/connexion', { code, id: CORPS.tel, mdp, appareilId: 'a' });

test('le code reçu sur WhatsApp ouvre le compte, qui entre aussitôt', async () => {
  const lien = await creerLien();
  expect((await lien('ouvrir')).corps).toMatchObject({
    plein: false,
    groupe: { nom: 'Dahira Nouroul Houda', type: 'Dahira' },
    whatsapp: true,
    waRecus: false,
  });
  const { ref } = (await lien('demander')).corps;
  // The outbox is keyed by country code and digits without spaces: 221 and 78 123 45 67 become
  // 221781234567.
  const envoi = banc.serveur.boite.dernier('221781234567');
  expect(envoi?.canal).toBe('whatsapp');
  const { preuve } = (await lien('verifier-code', { ref, code: envoi?.code })).corps;

  // La preuve ne vaut que pour ce numéro.
  const ailleurs = await lien('inscrire', { preuve, mdp: MDP, tel: '78 123 45 68' });
  expect(ailleurs).toMatchObject({ statut: 403, corps: { code: 'preuve' } });
  // La réponse perdue se redemande, avec le même mot de passe.
  for (let envoi = 0; envoi < 2; envoi++) {
    // Replaying the same proof and password gives the same success, so a visitor whose reply was
    // lost can retry. The `inscrits: 1` check further down proves that the second pass created
    // nothing.
    const { corps } = await lien('inscrire', { preuve, mdp: MDP });
    expect(corps).toEqual({ code, identifiant: CORPS.tel, attente: false });
  }
  const { uid, role } = (await entrer()).corps;
  expect(role).toBe('membre');
  // The first name was sent with outer and doubled spaces and is stored with single ones. The
  // member number 13 depends on the seeded data, so it moves if the seed does.
  expect(banc.serveur.magasin.champs('members', String(uid))).toMatchObject({
    prenom: 'Ndèye Coumba Thiam',
    matricule: '13',
    groupeId,
    actif: true,
    mdpProvisoire: false,
  });
  expect(groupe()['adhesion']).toMatchObject({ inscrits: 1 });
  const deviner = () => lien('inscrire', { preuve, mdp: 'autre-mot-2' });
  expect((await deviner()).corps['code']).toBe('deja-membre');
  // One wrong password was tried just above and nine more go here, ten in all; the eleventh gets
  // 429.
  for (let essai = 1; essai < 10; essai++) await deviner();
  expect((await deviner()).statut).toBe(429);
});

test('sans code, le compte attend qu’un responsable l’accepte', async () => {
  sansCodes();
  const lien = await creerLien();
  expect((await lien('demander')).corps).toEqual({ sansCode: true });
  // Un groupe qui se remet aux codes ne renvoie pas au début la page déjà ouverte.
  banc.serveur.magasin.ecrire([
    { collection: 'groupes', id: groupeId, type: 'update', data: { whatsapp: { acces: true } } },
  ]);
  // Codes are required again by now, yet this registration carries no proof and still passes, at
  // the price of waiting for approval.
  expect((await lien('inscrire', { mdp: MDP })).corps).toMatchObject({ attente: true });
  expect(await entrer()).toMatchObject({ statut: 403, corps: { code: 'adhesion-attente' } });
  // The waiting state is told to whoever gives the right password; a wrong one gets the ordinary
  // credential error.
  expect((await entrer('autre-mot-2')).corps).toMatchObject({ code: 'auth/invalid-credential' });
});

test('le lien finit avec son temps, ses places, son remplaçant ou le groupe', async () => {
  sansCodes();
  const court = await creerLien({ heures: 1, places: 1 });
  expect((await court('inscrire', { mdp: MDP })).statut).toBe(200);
  // A full link still opens and says so with `plein`; it is the registration that is refused.
  expect((await court('ouvrir')).corps).toMatchObject({ plein: true });
  const autre = { tel: '78 123 45 68', mdp: MDP };
  expect((await court('inscrire', autre)).corps).toMatchObject({ code: 'lien-plein' });
  // Moving the clock by exactly the link's one hour is enough: the limit itself already counts as
  // expired.
  banc.horloge.avancer(HEURE_MS);
  expect(await court('ouvrir')).toMatchObject({ statut: 410, corps: { code: 'lien-expire' } });

  const long = await creerLien({ heures: 168, places: 120 });
  // Creating a new link replaces the old one, whose answer changes from `lien-expire` to
  // `lien-invalide`.
  expect((await court('ouvrir')).corps).toMatchObject({ code: 'lien-invalide' });
  expect((await long('ouvrir')).statut).toBe(200);
  await adhesion('admin', 'desactiver', { groupeId });
  expect(groupe()['adhesion']).toMatchObject({ actif: false, plafond: 120 });
  expect((await long('demander')).corps).toMatchObject({ code: 'lien-invalide' });
});

test('deux envois à la fois ne font qu’un compte', async () => {
  sansCodes();
  const lien = await creerLien();
  const reponses = await Promise.all([1, 2].map(() => lien('inscrire', { mdp: MDP })));
  // Which request wins is not fixed, hence the sort. Unlike the sequential replay in the first
  // test, the simultaneous loser gets 409, and the counter must still read 1.
  expect(reponses.map((r) => r.statut).sort()).toEqual([200, 409]);
  expect(groupe()['adhesion']).toMatchObject({ inscrits: 1 });
});

test('un numéro ou une adresse du groupe ne sert pas deux fois', async () => {
  const lien = await creerLien();
  const tel = banc.comptes.membre.identifiant;
  banc.serveur.magasin.ecrire([
    {
      collection: 'members',
      id: banc.comptes.membre.uid,
      type: 'update',
      data: { email: 'Khady@exemple.sn' },
    },
  ]);
  // Same address as the stored one except for the capital K, so the match has to ignore case.
  const email = 'khady@exemple.sn';
  expect((await lien('verifier-numero', { tel })).corps).toEqual({ pris: true });
  expect((await lien('verifier-numero')).corps).toEqual({ pris: false });
  expect((await lien('verifier-email', { email })).corps).toEqual({ pris: true });
  expect((await lien('demander', { tel })).corps).toMatchObject({ code: 'deja-membre' });
  expect((await lien('demander', { email })).corps).toMatchObject({ code: 'email-pris' });
  const erreur = 'Le numéro doit avoir 9 chiffres pour ce pays (8 saisis).';
  expect(await lien('demander', { tel: '78 123 45 6' })).toMatchObject({
    statut: 400,
    corps: { erreur },
  });
  // None of the refused requests above may have sent a message.
  expect(banc.serveur.boite.envois).toEqual([]);
});

test('qui avait supprimé son compte revient, même avec son ancien mot de passe', async () => {
  sansCodes();
  const { uid, identifiant: id } = banc.comptes.membre;
  banc.serveur.magasin.ecrire([
    { collection: 'members', id: uid, type: 'update', data: { suppressionCompte: true } },
  ]);
  const connexion = () => banc.demander(null, '/api/v2/connexion', { code, id, mdp: MDP_ESSAI });
  expect((await connexion()).corps).toMatchObject({ code: 'compte-archive' });
  const lien = await creerLien();
  expect((await lien('inscrire', { tel: id, mdp: MDP_ESSAI })).statut).toBe(200);
  const [nouvelle] = banc.serveur.magasin
    .chercher({ collection: 'members' })
    .filter(({ data }) => data['adhesionAttente']);
  // Plays the manager's acceptance directly in the store: the account becomes active and its
  // waiting mark is removed.
  const data = { actif: true, adhesionAttente: { __fv: 'delete' } };
  banc.serveur.magasin.ecrire([{ collection: 'members', id: nouvelle!.id, type: 'update', data }]);
  // Both records now share a number and a password, so the login must pick the new account and not
  // the archived one.
  expect((await connexion()).corps).toMatchObject({ uid: nouvelle!.id });
});

test('seul un administrateur ouvre et ferme le lien ; la trésorière lit son adresse', async () => {
  await creerLien();
  const { corps } = await adhesion('tresoriere', 'lien', { groupeId });
  expect(corps).toMatchObject({ actif: true });
  // The treasurer can read the link, but its last part, after the final dot, must not appear in
  // clear in the group's record.
  expect(JSON.stringify(groupe())).not.toContain(String(corps['lien']).split('.').at(-1));
  const demande = { groupeId, heures: 12, places: 5 };
  for (const [qui, action, statut] of [
    ['tresoriere', 'creer', 403],
    ['tresoriere', 'desactiver', 403],
    ['superviseur', 'lien', 403],
    ['membre', 'lien', 403],
    ['perso', 'creer', 403],
    [null, 'lien', 401],
  ] as const) {
    // Caller and action are compared along with the status so that a failure names the case that
    // broke.
    expect([qui, action, (await adhesion(qui, action, demande)).statut]).toEqual([
      qui,
      action,
      statut,
    ]);
  }
  // Each entry spoils one field of a valid request: a duration that is not offered, then places at
  // zero, above 500, or not whole.
  for (const faux of [{ heures: 5 }, { places: 0 }, { places: 501 }, { places: 2.5 }]) {
    expect((await adhesion('admin', 'creer', { ...demande, ...faux })).statut).toBe(400);
  }
});

test('un robot sans jeton n’inscrit personne', async () => {
  // Replaces the bench from `beforeEach`, and must come before `sansCodes` and `creerLien`, which
  // write to the current one.
  banc = await ouvrirBanc({ turnstile: { cle: 'cle-du-site', origine: 'https://exemple.sn' } });
  sansCodes();
  const lien = await creerLien();
  expect((await lien('ouvrir')).corps).toMatchObject({ turnstile: 'cle-du-site' });
  expect((await lien('demander')).corps).toMatchObject({ code: 'anti-robot' });
  expect((await lien('inscrire', { mdp: MDP })).corps).toMatchObject({ code: 'anti-robot' });
  expect((await lien('inscrire', { mdp: MDP, turnstile: 'oui' })).statut).toBe(200);
});

test('qui est parti apprend qu’un responsable seul lui ouvre son compte', async () => {
  const lien = await creerLien();
  const { tel, indicatif } = banc.serveur.magasin.champs('members', DEMO.membre) ?? {};
  const pris = { pris: true };
  expect((await lien('verifier-numero', { tel, indicatif })).corps).toEqual(pris);
  const data = { actif: false, quitte: true, email: 'khady@exemple.sn' };
  banc.serveur.magasin.ecrire([{ collection: 'members', id: DEMO.membre, type: 'update', data }]);
  const ferme = { pris: true, ferme: true };
  expect((await lien('verifier-numero', { tel, indicatif })).corps).toEqual(ferme);
  expect((await lien('verifier-email', { email: data.email })).corps).toEqual(ferme);
  const { corps } = await lien('demander', { tel, indicatif });
  // The code is the same as for an active member; just the message differs, sending the person to
  // a manager.
  expect(corps).toMatchObject({ code: 'deja-membre' });
  expect(corps['erreur']).toContain('demandez à un responsable');
});
