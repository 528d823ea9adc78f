// Devenir administrateur, ou le faire devenir à quelqu'un dont on tient le compte.
import type { Champs, OperationEcriture } from '../commun/regles/documents.ts';
import { MDP_ESSAI, ouvrirBanc, type Banc } from './banc.ts';
import { DEMO, GROUPES } from './semence/index.ts';

let banc: Banc;
beforeEach(async () => void (banc = await ouvrirBanc()));
afterEach(() => banc.serveur.fermer());

const { id: groupeId, code } = GROUPES.dahira;
const HERS = 'awa.fall@exemple.sn';
const NOUVEAU = 'tabaski-2026';
const lire = (collection: string, id: string) => banc.serveur.magasin.champs(collection, id);
const poser = (collection: string, id: string, data: Champs) =>
  banc.serveur.magasin.ecrire([{ collection, id, type: 'set', merge: true, data }]);
const appeler = async (qui: string | null, fonction: string, action: string, corps: Champs) =>
  (await banc.demander(qui, `/.netlify/functions/${fonction}`, { action, ...corps })).corps;
const mdpOublie = (action: string, corps: Champs) => appeler(null, 'mdp-oublie', action, corps);
const ecrire = async (qui: string, ...ops: OperationEcriture[]) => {
  const { statut, corps } = await banc.demander(qui, '/api/bd/ecrire', { ops });
  return corps['code'] ?? statut;
};

/** Nomme la personne comme l'application, avec les contacts que la question a montrés. */
function nommer(uid: string, plus: Champs = {}, qui = 'admin') {
  const { tel = '', indicatif = '', email = '' } = lire('members', uid)!;
  const data = { clientUid: DEMO.admin, groupeId, tel, indicatif, email, ...plus };
  return ecrire(
    qui,
    { collection: 'admins', id: uid, type: 'set', creer: true, data },
    { collection: 'members', id: uid, type: 'update', data: { profil: 'admin' } },
  );
}

const demanderCode = async (par: Champs) => {
  const { ref } = await mdpOublie('demander', { code, ...par });
  const recu = { ref, code: banc.serveur.boite.dernier()?.code };
  return (await mdpOublie('verifier-code', recu))['jeton'];
};
const parNumero = (uid: string) => {
  const { tel, indicatif } = lire('members', uid)!;
  return { canal: 'whatsapp', tel, indicatif };
};
const parEmail = { canal: 'email', email: HERS };
const choisir = async (jeton: unknown, mdp = NOUVEAU) =>
  (await mdpOublie('changer', { jeton, mdp }))['code'];
const entrer = async (uid: string, mdp: string) => {
  const { tel: id } = lire('members', uid)!;
  return (await banc.demander(null, '/api/v2/connexion', { code, id, mdp })).corps['uid'];
};

it('n’est pas à celui d’un seul groupe, qui ne pourrait pas le défaire', async () => {
  poser('admins', DEMO.superviseur, { clientUid: DEMO.admin, groupeId });
  expect(await nommer(DEMO.membre, {}, 'superviseur')).toBe('permission-denied');
  expect(await nommer(DEMO.membre)).toBe(200);
});

describe('un membre dont la trésorière a écrit l’adresse, la sienne', () => {
  const uid = DEMO.jamaisVenu;
  beforeEach(() => poser('members', uid, { email: HERS }));

  it('se nomme une fois son mot de passe choisi avec un code, et n’entre que par là', async () => {
    const { corps } = await banc.demander('tresoriere', '/.netlify/functions/mdp-oublie', {
      action: 'lien-fiche',
      uid,
    });
    // Elle ouvre elle-même le lien personnel du membre.
    expect(await choisir(String(corps['lien']).split('/reinit/')[1])).toBe(code);
    expect(await nommer(uid)).toBe('mdp-provisoire');

    const { tel } = lire('members', uid)!;
    expect(await choisir(await demanderCode(parNumero(uid)))).toBe(code);
    // Corrigée pendant que la question était ouverte.
    expect(await nommer(uid, { email: '' })).toBe('change');
    expect(await nommer(uid)).toBe(200);
    expect(lire('admins', uid)).toMatchObject({ tel, email: '' });
    expect((await mdpOublie('demander', { code, ...parEmail }))['code']).toBe('email-inconnu');
    // Nul autre ne lui ajoute une adresse, même celle de sa fiche de membre.
    const adresse = {
      collection: 'admins',
      id: uid,
      type: 'update',
      data: { email: HERS },
    } as const;
    expect(await ecrire('admin', adresse)).toBe('permission-denied');
    const sien = String((await banc.serveur.comptes.ouvrir(uid)).jeton);
    expect(await ecrire(sien, { ...adresse, data: { email: 'a@b.sn' } })).toBe(200);
  });

  it('ne se rouvre pas par une clé prise à cette adresse avant sa nomination', async () => {
    await choisir(await demanderCode(parNumero(uid)));
    const cle = await demanderCode(parEmail);
    const relier = { code, identifiant: HERS, par: 'email' };
    const { ref } = await appeler('tresoriere', 'espace', 'rejoindre-chercher', relier);
    const recu = { ref, code: banc.serveur.boite.dernier()?.code };
    const { preuve } = await appeler('tresoriere', 'espace', 'rejoindre-verifier', recu);
    expect(preuve).toBeTypeOf('string');
    expect(await nommer(uid)).toBe(200);
    expect(await choisir(cle, 'korité-2027')).toBe('cle-perimee');
    const lien = await appeler('tresoriere', 'espace', 'rejoindre', { preuve, mdp: MDP_ESSAI });
    expect(lien['code']).toBe('preuve');
    expect(await entrer(uid, NOUVEAU)).toBe(uid);
  });
});

it('un mot de passe provisoire, que d’autres connaissent, n’ouvre pas un compte d’administrateur', async () => {
  const uid = DEMO.provisoire;
  const { tel } = lire('members', uid)!;
  // Ce numéro a reçu un code, mais pas pour choisir ce mot de passe-là.
  poser('contactsProuves', uid, { contacts: [`221${String(tel).replaceAll(' ', '')}`] });
  expect(await nommer(uid)).toBe('mdp-provisoire');
});

it('un compte relié avant que la personne vienne ne mène pas au sien une fois nommée', async () => {
  const [uid, ailleurs] = [DEMO.jamaisVenu, DEMO.association];
  const { comptes } = banc.serveur;
  comptes.relier(uid, ailleurs);
  // La fiche de là-bas porte aussi ce numéro : chacun écrit le sien.
  const { tel, indicatif } = lire('members', uid)!;
  poser('admins', ailleurs, { tel, indicatif });
  const ouverte = await banc.jeton('association');
  await choisir(await demanderCode(parNumero(uid)));
  expect(await nommer(uid)).toBe(200);
  expect(await appeler(ouverte, 'espace', 'basculer', { uid })).not.toHaveProperty('jeton');
  expect(await comptes.verifierMdp(ailleurs, MDP_ESSAI)).toBe(false);
});

describe('sans code possible : ni WhatsApp dans le groupe, ni e-mail', () => {
  const uid = DEMO.provisoire;
  beforeEach(() => poser('groupes', groupeId, { whatsapp: { acces: false } }));

  it('l’administrateur répond du numéro qu’il a lu ; tout ce qui ouvrait ce compte finit', async () => {
    const confirme = { numeroConfirme: true };
    expect(await nommer(uid)).toBe('mdp-provisoire');
    // La trésorière change le numéro pendant que la question est ouverte.
    expect(await nommer(uid, { ...confirme, tel: '77 100 00 08' })).toBe('change');
    banc.serveur.comptes.relier(uid, DEMO.tresoriere);
    const ouverte = await banc.jeton('provisoire');
    expect(await nommer(uid, confirme)).toBe(200);
    expect((await banc.demander(ouverte, '/api/v2/moi')).statut).toBe(401);
    expect(await entrer(uid, MDP_ESSAI)).toBeUndefined();
    const basculer = await appeler('tresoriere', 'espace', 'basculer', { uid });
    expect(basculer['code']).toBe('permission-denied');

    const oubli = { ...parNumero(uid), canal: 'email' };
    expect(await choisir(await demanderCode(oubli))).toBe(code);
    expect(await entrer(uid, NOUVEAU)).toBe(uid);
  });

  it('mais pas de celui d’une personne qui a refusé nos messages : elle n’entrerait plus', async () => {
    poser('members', uid, { whatsapp: { accord: false, le: 1, source: 'stop' } });
    expect(await nommer(uid, { numeroConfirme: true })).toBe('change');
  });
});

it('le groupe ne passe qu’à un trésorier qui a choisi son mot de passe avec un code', async () => {
  const uid = DEMO.superviseur;
  const { tel } = lire('members', uid)!;
  poser('members', uid, { profil: 'tresorier', email: HERS });
  const confier = () =>
    appeler('admin', 'compte-suppression', 'supprimer', { groupeId, cible: uid, mdp: MDP_ESSAI });
  poser('contactsProuves', uid, { contacts: [] });
  expect((await confier())['code']).toBe('mdp-provisoire');
  await choisir(await demanderCode(parNumero(uid)));
  expect((await confier())['role']).toBe('titulaire');
  expect(lire('admins', uid)).toMatchObject({ tel, email: '', proprietaire: true });
});
