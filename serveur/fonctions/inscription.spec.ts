/*
 * Exercises group creation through the server's own routes, first by the public sign-up form, then
 * by the management space. Each test gets a fresh server from ouvrirBanc, sends variations of one
 * valid request and checks both the answer and what the store holds. The helpers share the
 * variable banc, so they act on whichever server is current. Several tests count documents before
 * and after, because a correct answer alone would not show that a second group or account was
 * created.
 */
import type { Champs } from '../../commun/regles/documents.ts';
import { MDP_ESSAI, ouvrirBanc, type Banc } from '../banc.ts';
import { DEMO, GROUPES } from '../semence/index.ts';

const MDP = 'tabaski-2026';
const groupe = {
  type: 'dahira',
  nom: ' Dahira Nour ',
  prixCarte: 1500,
  jourLimite: 10,
  membres: 45,
};
const admin = { prenom: 'Astou', nom: 'Kane', tel: '76 123 45 67', indicatif: '221' };
/**
 * The blank identifiant makes the server derive one from the names, which gives astou.kane in the
 * first test.
 */
const visiteur = { ...admin, email: 'astou@exemple.sn', identifiant: '', mdp: MDP };
/**
 * t0 stays the same from call to call: together with the person it identifies one opened page, so
 * repeating this request plays a resend.
 */
const demande = { groupe, admin: visiteur, site_web: '', t0: 1_773_136_800_000, turnstile: '' };

let banc: Banc;
beforeEach(async () => void (banc = await ouvrirBanc()));
afterEach(() => banc.serveur.fermer());

/**
 * champs replaces whole top-level fields, without a deep merge; a test changing one field of admin
 * must spread visiteur again.
 */
const inscrire = (champs: Champs = {}, qui: string | null = null) =>
  banc.demander(qui, '/.netlify/functions/inscription', { ...demande, ...champs });
const entrer = (code: unknown, id: string, mdp: string) =>
  banc.demander(null, '/api/v2/connexion', { code, id, mdp });
const nombre = (collection: string) => banc.serveur.magasin.chercher({ collection }).length;
const groupesDe = async (qui: string) => {
  const { corps } = await banc.demander(qui, '/.netlify/functions/espace', { action: 'lister' });
  return corps['groupes'] as Champs[];
};

it('crée un groupe que son responsable ouvre avec son numéro, tapé comme au formulaire', async () => {
  const { statut, corps } = await inscrire();
  expect([statut, corps['identifiant']]).toEqual([200, 'astou.kane']);
  expect(corps['code']).toMatch(/^DAH-[A-Z0-9]{4}$/);
  const { statut: entree, corps: session } = await entrer(corps['code'], admin.tel, MDP);
  expect([entree, session['role']]).toEqual([200, 'admin']);
  const fiche = banc.serveur.magasin.champs('groupes', String(session['groupeId']));
  expect(fiche).toMatchObject({
    nom: 'Dahira Nour',
    type: 'dahira',
    code: corps['code'],
    clientUid: session['uid'],
    prixCarte: 1500,
    jourLimite: 10,
    membresPrevus: 45,
  });
});

it('une page renvoyée reçoit sa première réponse, même deux fois à la fois', async () => {
  const avant = nombre('groupes');
  // Both requests may find no earlier sign-up at first; the check inside the transaction has to
  // settle which one creates.
  const reponses = await Promise.all([inscrire(), inscrire()]);
  // The same phone number written another way must still be recognised as the same person.
  reponses.push(await inscrire({ admin: { ...visiteur, tel: '+221 76 1234567' } }));
  expect(new Set(reponses.map(({ corps }) => corps['code'])).size).toBe(1);
  expect(nombre('groupes')).toBe(avant + 1);
  const autreMdp = () => inscrire({ admin: { ...visiteur, mdp: 'tamarinier 2026' } });
  expect((await autreMdp()).corps['code']).toBe('deja-cree');
  // Le premier mot de passe ne se devine pas non plus par ici.
  for (let essai = 1; essai < 10; essai++) await autreMdp();
  // One wrong password above and nine in the loop make ten; the eleventh is held back.
  expect((await autreMdp()).statut).toBe(429);
  // Another opening time, then another phone number, each count as a new sign-up: with the first
  // group, that makes three.
  await inscrire({ t0: demande.t0 + 1 });
  await inscrire({ admin: { ...visiteur, tel: '76 765 43 21' } });
  expect(nombre('groupes')).toBe(avant + 3);
});

it('sous un compte ouvert : le responsable garde le sien, un membre en reçoit un relié', async () => {
  // No password is sent: the open session stands in for it.
  const corps = { memeCompte: true, admin: { ...admin, email: '', identifiant: '' } };
  const avant = nombre('admins');
  const { code } = (await inscrire(corps, 'admin')).corps;
  // The administrator already holds an account, so only a group was added.
  expect(nombre('admins')).toBe(avant);
  expect((await groupesDe('admin')).map((g) => g['code'])).toContain(code);
  expect((await inscrire(corps, 'admin')).corps['code']).toBe(code);

  // Same t0 as the administrator's request, yet a different sign-up, because the key also contains
  // the account's uid.
  const autre = (await inscrire(corps, 'membre')).corps['code'];
  const ajoute = (await groupesDe('membre')).find((g) => g['code'] === autre);
  expect(ajoute).toMatchObject({ role: 'admin', rejoint: true, ici: false });
  // The new account opens with the password the member already had.
  expect((await entrer(autre, admin.tel, MDP_ESSAI)).corps['uid']).toBe(ajoute?.['uid']);
});

// The optional last column names the session to use. Without it inscrire falls back to null, which
// is how 'un compte fermé' asks for memeCompte with nobody signed in.
it.each<[string, Champs, number, string?]>([
  ['un nom trop court', { groupe: { ...groupe, nom: 'ab' } }, 400],
  ['un type inconnu', { groupe: { ...groupe, type: 'gie' } }, 400],
  ['un prix négatif', { groupe: { ...groupe, prixCarte: -5 } }, 400],
  ['un mot de passe faible', { admin: { ...visiteur, mdp: 'AstouKane1' } }, 400],
  ['le champ des robots rempli', { site_web: 'http://exemple.com' }, 400],
  ['une heure d’ouverture absente', { t0: null }, 400],
  ['un compte fermé', { memeCompte: true }, 401],
  ['un mot de passe encore provisoire', { memeCompte: true }, 403, 'provisoire'],
])('refuse %s', async (_, champs, attendu, qui) => {
  const { statut, corps } = await inscrire(champs, qui);
  expect([statut, corps['erreur']]).toEqual([attendu, expect.stringMatching(/.{10}/)]);
  // Compared with the seeded groups, so a refusal that still created something would show.
  expect(nombre('groupes')).toBe(Object.keys(GROUPES).length);
});

it('sans carte de membre, le prix gardé du type précédent ne compte pas', async () => {
  // The request still carries prixCarte 1500; only the type changes.
  const { code } = (await inscrire({ groupe: { ...groupe, type: 'tontine' } })).corps;
  const filtres: [string, '==', unknown][] = [['code', '==', code]];
  const [cree] = banc.serveur.magasin.chercher({ collection: 'groupes', filtres });
  expect(cree?.data['prixCarte']).toBe(0);
});

it('demande la vérification anti-robot quand le serveur a une clé', async () => {
  // afterEach closes only the server banc points to, so the first must be closed before being
  // replaced.
  banc.serveur.fermer();
  banc = await ouvrirBanc({ turnstile: { cle: 'cle-site', origine: 'https://exemple.com' } });
  const { corps } = await banc.demander(null, '/.netlify/functions/inscription');
  expect(corps).toEqual({ turnstile: 'cle-site' });
  expect((await inscrire()).corps['code']).toBe('anti-robot');
  expect((await inscrire({ turnstile: 'jeton' })).statut).toBe(200);
});

describe('un groupe de plus, depuis l’espace de gestion', () => {
  const creer = (qui: string | null, champs: Champs = {}) =>
    banc.demander(qui, '/.netlify/functions/gestion', {
      action: 'creer-groupe',
      nom: 'Tontine Jokko',
      prixCarte: 0,
      type: 'tontine',
      ...champs,
    });

  it('rejoint ceux du compte ; le même envoi n’en crée pas deux', async () => {
    const { corps } = await creer('admin');
    const [groupeId, code] = [corps['groupeId'], corps['code']];
    expect(await groupesDe('admin')).toContainEqual(
      expect.objectContaining({ uid: DEMO.admin, groupeId, code }),
    );
    // Only the case differs from the name just created, and that is enough to be refused.
    expect((await creer('admin', { nom: 'tontine jokko' })).corps['code']).toBe('nom-pris');
    // The same name under another account is accepted: names are compared within one account.
    expect((await creer('perso')).statut).toBe(200);
  });

  it.each([
    [null, 401],
    ['membre', 403],
    ['tresoriere', 403],
  ])('refusé à : %s', async (qui, statut) => expect((await creer(qui)).statut).toBe(statut));

  it('refusé à un administrateur qui n’est pas le responsable du compte', async () => {
    // Turns the demo administrator into one whose account belongs to someone else, the case where
    // role alone is not enough.
    const fiche = { proprietaire: false, clientUid: DEMO.perso };
    banc.serveur.magasin.ecrire([
      { collection: 'admins', id: DEMO.admin, type: 'update', data: fiche },
    ]);
    expect((await creer('admin')).corps['erreur']).toBe(
      'Seul le responsable du compte crée un groupe',
    );
  });
});
