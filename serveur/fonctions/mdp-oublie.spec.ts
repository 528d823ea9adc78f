/*
 * Drives the forgotten password flow through real requests: asking for a code, trading it for a
 * key, choosing a password, and the links that managers hand out. A new bench is opened for each
 * test and closed afterwards, so records, sent messages and counters start afresh. Tests prepare
 * records directly in the store, act through the function, then check the answers, the store and
 * the outbox. Time moves when the bench clock is advanced, which lets expiries be reached without
 * waiting.
 */
import type { Champs } from '../../commun/regles/documents.ts';
import { MDP_ESSAI, ouvrirBanc, type Banc } from '../banc.ts';
import { DEMO, GROUPES, type NomDemo } from '../semence/index.ts';

const { code: groupe } = GROUPES.dahira;
const NOUVEAU = 'tabaski-2026';
const MINUTE = 60_000;

let banc: Banc;
beforeEach(async () => void (banc = await ouvrirBanc()));
afterEach(() => banc.serveur.fermer());

const demanderA = (qui: string | null, action: string, corps: Champs = {}) =>
  banc.demander(qui, '/.netlify/functions/mdp-oublie', { action, ...corps });
const appeler = async (action: string, corps: Champs = {}) =>
  (await demanderA(null, action, corps)).corps;
/**
 * Writes straight to the store, without going through a request. The merge keeps the other fields,
 * so a test names only what it changes.
 */
const ecrire = (id: string, data: Champs, collection = 'members') =>
  banc.serveur.magasin.ecrire([{ collection, id, type: 'set', merge: true, data }]);
const tel = (qui: NomDemo) => ({ tel: banc.comptes[qui].identifiant, indicatif: '221' });
const codesPartis = () => banc.serveur.boite.envois.map(({ canal, a, code }) => [canal, a, code]);
const entrer = async (qui: NomDemo, mdp: string) => {
  const { code, identifiant: id } = banc.comptes[qui];
  return (await banc.demander(null, '/api/v2/connexion', { code, id, mdp })).statut;
};
/**
 * Gives the first request found for the person, or undefined when there is none, hence the
 * fallbacks in the callers. It reads the store at each call, so a status change shows up on the
 * next call.
 */
const demandeDe = (qui: NomDemo) =>
  banc.serveur.magasin.chercher({
    collection: 'demandesMdp',
    filtres: [['uid', '==', DEMO[qui]]],
  })[0];

/** Demande un code par WhatsApp et rend sa référence et ses chiffres. */
async function recevoirCode(qui: NomDemo): Promise<{ ref: unknown; code: string }> {
  const reponse = await appeler('demander', { code: groupe, canal: 'whatsapp', ...tel(qui) });
  const code = banc.serveur.boite.dernier()?.code ?? '';
  expect(reponse).toMatchObject({ ok: true, code: true });
  // The digits may travel only by message. If the answer carried them, anyone typing a number
  // could open its account without holding the phone.
  expect(JSON.stringify(reponse)).not.toContain(code);
  return { ref: reponse['ref'], code };
}

it('première connexion : le code du numéro de la fiche laisse choisir un mot de passe', async () => {
  const { jeton } = await appeler('verifier-code', await recevoirCode('jamaisVenu'));
  const fiche = { prenom: 'Aïssatou', activation: true };
  expect(await appeler('verifier', { jeton })).toMatchObject(fiche);
  // Un refus n'use pas le jeton ; un succès, si.
  const refus = await appeler('changer', { jeton, mdp: 'aïssatou-2026' });
  // The candidate contains the first name Aïssatou. The function rejects it before hashing and
  // before its transaction, so nothing has been written and the same key can serve again below.
  expect(refus['erreur']).toContain('ni votre nom');
  const { identifiant } = banc.comptes.jamaisVenu;
  // Les mots de passe essayés avant ne la font pas attendre.
  for (let essai = 0; essai < 10; essai++) await entrer('jamaisVenu', 'au hasard');
  expect(await appeler('changer', { jeton, mdp: NOUVEAU })).toEqual({ code: groupe, identifiant });
  expect(await entrer('jamaisVenu', NOUVEAU)).toBe(200);
  // The password has to differ from the one just chosen: a used key sent with the password now in
  // force is answered as a success, to cover a lost reply.
  expect(await demanderA(null, 'changer', { jeton, mdp: 'autre-2026' })).toMatchObject({
    statut: 410,
  });
});

it('un mot de passe changé ferme les autres appareils et libère leur place', async () => {
  const ancien = await banc.jeton('tresoriere');
  const { jeton } = await appeler('verifier-code', await recevoirCode('tresoriere'));
  // L'application joint encore l'ancien jeton à ces actions publiques.
  expect((await demanderA(ancien, 'changer', { jeton, mdp: NOUVEAU })).statut).toBe(200);
  expect((await banc.demander(ancien, '/api/v2/moi')).corps['code']).toBe('auth/id-token-revoked');
  // The session sent along is already revoked, yet the refusal is about the used key: the public
  // action did run instead of stopping at the session.
  expect((await demanderA(ancien, 'verifier', { jeton })).corps['code']).toBe('cle-perimee');
  expect(await entrer('tresoriere', MDP_ESSAI)).toBe(403);
  const appareils = banc.serveur.magasin.chercher({ collection: 'sessions' });
  expect(appareils.map((x) => x.data['motif'])).toEqual(['mdp', 'mdp']);
});

it('un numéro qui n’est que d’ici ne rouvre pas les autres groupes de la personne', async () => {
  // Goes through the whole flow with a WhatsApp code and returns how many accounts remain linked
  // to the person afterwards.
  const rouvrir = async (mdp: string) => {
    const { jeton } = await appeler('verifier-code', await recevoirCode('membre'));
    await appeler('changer', { jeton, mdp });
    return banc.serveur.comptes.delaPersonne(DEMO.membre).length;
  };
  // Read before being overwritten, so that the second half of the test can put the other group's
  // own number back.
  const { tel: ailleurs } = banc.serveur.magasin.champs('members', DEMO.membreTontine) ?? {};
  // Both records now carry the number that receives the code, so the code proves a hold on both
  // accounts and the link between them survives: 2. Once the former number is restored, the code
  // proves only the local one: 1.
  ecrire(DEMO.membreTontine, tel('membre'));
  expect(await rouvrir(NOUVEAU)).toBe(2);
  ecrire(DEMO.membreTontine, { tel: ailleurs });
  expect(await rouvrir('korité-2027')).toBe(1);
});

it('un numéro partagé : chaque adresse reçoit son code, qui n’ouvre que ses comptes', async () => {
  const numero = tel('membre');
  ecrire(DEMO.membre, { email: 'khady@exemple.sn' });
  ecrire(DEMO.tresoriere, { ...numero, email: 'awa@exemple.sn' });
  // Same address as the line above but for a capital and a trailing space. The two must be treated
  // as one address, otherwise three messages would leave instead of two.
  ecrire(DEMO.superviseur, { ...numero, email: 'Awa@exemple.sn ' });
  const demande = { code: groupe, canal: 'email', ...numero };
  const { ref, message } = await appeler('demander', demande);
  expect(message).toContain('à k•••@exemple.sn et à a•••@exemple.sn');
  // Taken once, before any code is tried, so each address can be matched to the digits it
  // received.
  const envois = codesPartis();
  expect(envois.map(([canal, a]) => [canal, a]).sort()).toEqual([
    ['email', 'awa@exemple.sn'],
    ['email', 'khady@exemple.sn'],
  ]);
  // Returns the first names opened by the code sent to that address, and whether the answer has a
  // key at its top level. That key is there only when a single account opens; with several, each
  // account carries its own and the person has to choose.
  const ouverts = async (adresse: string) => {
    const code = envois.find(([, a]) => a === adresse)?.[2];
    const reponse = await appeler('verifier-code', { ref, code });
    const comptes = reponse['comptes'] as Champs[];
    return [comptes.map((c) => c['prenom']).sort(), 'jeton' in reponse];
  };
  expect(await ouverts('khady@exemple.sn')).toEqual([['Khady Diop'], true]);
  expect(await ouverts('awa@exemple.sn')).toEqual([['Awa Fall', 'Ousmane Sy'], false]);
});

it('sans e-mail, un responsable envoie un lien de 6 heures, qui sert une fois', async () => {
  // A treasurer may not reopen another manager's account, so the supervisor is first made a plain
  // member.
  ecrire(DEMO.superviseur, { profil: 'membre' });
  const demande = { code: groupe, canal: 'email', ...tel('superviseur') };
  // The strict comparison matters: no reference comes back, because no code has left. The request
  // waits for a manager instead.
  expect(await appeler('demander', demande)).toEqual({ ok: true });
  await appeler('demander', demande);
  expect(codesPartis()).toEqual([]);
  const { id = '', data } = demandeDe('superviseur') ?? {};
  expect(data).toMatchObject({ statut: 'attente', prenom: 'Ousmane', moyen: 'whatsapp' });

  expect((await demanderA(null, 'lien-gerant', { id })).statut).toBe(401);
  expect((await demanderA('membre', 'lien-gerant', { id })).statut).toBe(403);
  // Returns the key in the shape the other actions expect, cut from what follows '/reinit/' in the
  // address, so that it can be sent as is or spread into a body.
  const lien = async () => {
    const { corps } = await demanderA('tresoriere', 'lien-gerant', { id });
    expect(corps).toMatchObject({ numero: `221${demande.tel}`, prenom: 'Ousmane' });
    return { jeton: String(corps['lien']).split('/reinit/')[1] };
  };
  const perime = await lien();
  expect(demandeDe('superviseur')?.data).toMatchObject({
    statut: 'envoye',
    envoyeParNom: 'Awa Fall',
  });
  // Exactly 6 × 60 × 60,000 = 21,600,000 ms: the link is already dead at the very instant its life
  // ends, not just after it.
  banc.horloge.avancer(6 * 60 * MINUTE);
  expect((await appeler('verifier', perime))['code']).toBe('cle-perimee');
  // The request accepts the status 'envoye' as well as 'attente', so a manager can produce further
  // links. The awaits run one after the other, and both links are alive together until one is
  // used.
  const [premier, second] = [await lien(), await lien()];
  expect(await appeler('verifier', premier)).toMatchObject({ activation: false });
  // Un responsable a pu lire ce lien : il n'ouvre pas les autres groupes de la personne.
  const { comptes } = banc.serveur;
  comptes.relier(DEMO.superviseur, DEMO.membreTontine);
  expect((await demanderA(null, 'changer', { ...premier, mdp: NOUVEAU })).statut).toBe(200);
  // The link between the two accounts, made just above, is cut by the change: only the account the
  // link was given for remains.
  expect(comptes.delaPersonne(DEMO.superviseur)).toHaveLength(1);
  expect((await appeler('verifier', second))['code']).toBe('cle-perimee');
  expect(demandeDe('superviseur')?.data['statut']).toBe('reinitialise');

  // Une demande oubliée ne donne plus de lien.
  await appeler('demander', { ...demande, ...tel('provisoire') });
  // The id is kept before the clock moves, then sent after three days. An expired request gets the
  // same refusal as one already handled.
  const vieille = { id: demandeDe('provisoire')?.id };
  banc.horloge.avancer(3 * 24 * 60 * MINUTE);
  const { corps } = await demanderA('tresoriere', 'lien-gerant', vieille);
  expect(corps['code']).toBe('demande-traitee');
});

it('un lien ne donne à personne le compte d’un administrateur, ni un mot de passe déjà choisi', async () => {
  // Sans e-mail, l'administrateur reçoit un code : aucun responsable ne peut le dépanner.
  await appeler('demander', { code: groupe, canal: 'email', ...tel('admin') });
  // The third element, the code itself, is left out since it differs from one sending to the next.
  expect(codesPartis()[0]?.slice(0, 2)).toEqual(['whatsapp', `221${tel('admin').tel}`]);
  // Yields the refusal code, or undefined when a link was actually given.
  const lienFiche = async (qui: NomDemo, uid: string) =>
    (await demanderA(qui, 'lien-fiche', { uid })).corps['code'];
  // With the treasurer's own group and a provisional password, the first two checks of
  // 'lien-fiche' pass, so the refusal can come only from the person being an administrator.
  const provisoire = { groupeId: GROUPES.dahira.id, mdpProvisoire: true };
  for (const ou of ['members', 'admins']) ecrire(DEMO.admin, provisoire, ou);
  expect(await lienFiche('tresoriere', DEMO.admin)).toBe('permission-denied');
  expect(await lienFiche('tresoriere', DEMO.membre)).toBe('mdp-choisi');
  expect(await lienFiche('perso', DEMO.provisoire)).toBe('permission-denied');
  expect(await lienFiche('tresoriere', DEMO.provisoire)).toBeUndefined();
  // Khady tient la caisse d'un autre groupe : par son compte d'ici, on passerait à celui de là-bas.
  ecrire(DEMO.membre, { email: '', mdpProvisoire: true });
  expect(await lienFiche('tresoriere', DEMO.membre)).toBeUndefined();
  // The same request passed one line earlier. Only the role held in the other group has changed,
  // and that is enough to refuse the link.
  ecrire(DEMO.membreTontine, { profil: 'tresorier' });
  expect(await lienFiche('tresoriere', DEMO.membre)).toBe('permission-denied');
  await appeler('demander', { code: groupe, canal: 'email', ...tel('membre') });
  // Index 1, because the administrator's code was the first to leave. Since no manager may help
  // this member any more, a code goes to WhatsApp even though e-mail was asked for.
  expect(codesPartis()[1]?.[0]).toBe('whatsapp');
});

it('un lien donné ne sert plus quand son auteur ne pourrait plus le donner', async () => {
  const lien = async () => {
    const { corps } = await demanderA('tresoriere', 'lien-fiche', { uid: DEMO.jamaisVenu });
    return { jeton: String(corps['lien']).split('/reinit/')[1] };
  };
  const choisir = async (jeton: Champs) =>
    (await appeler('changer', { ...jeton, mdp: NOUVEAU }))['code'];
  const tardif = await lien();
  banc.horloge.avancer(7 * 60 * MINUTE);
  // A newer link must not erase what the expired one can still tell.
  await lien();
  // Trop tard pour elle, qui n'est jamais entrée : le lien dit encore de quel groupe il venait.
  expect((await appeler('verifier', tardif))['code']).toBe('cle-perimee');
  expect(await appeler('groupe-du-lien', tardif)).toEqual({ code: groupe });
  // Keeps the part before the dot and replaces the rest: knowing half of a key must not be enough
  // to learn the group.
  const devine = { jeton: `${tardif.jeton?.split('.')[0]}.autre` };
  expect((await appeler('groupe-du-lien', devine))['code']).toBe('cle-perimee');
  // Both links are obtained while everything is still in order. The right to give them is checked
  // again when they are used, which is what the next steps provoke.
  const [promue, partie] = [await lien(), await lien()];
  const admin = { clientUid: DEMO.admin, groupeId: GROUPES.dahira.id };
  ecrire(DEMO.jamaisVenu, admin, 'admins');
  expect(await choisir(promue)).toBe('cle-perimee');
  // Undoes the promotion, so that the next refusal can be due only to the author having lost her
  // role.
  banc.serveur.magasin.ecrire([{ collection: 'admins', id: DEMO.jamaisVenu, type: 'delete' }]);
  ecrire(DEMO.tresoriere, { profil: 'membre' });
  expect(await choisir(partie)).toBe('cle-perimee');
  ecrire(DEMO.tresoriere, { profil: 'tresorier' });
  // The earlier refusal did not use up the key: once the author has her role back, the very same
  // link works.
  expect(await choisir(partie)).toBe(groupe);
});

it('un trésorier ne rouvre pas le compte d’un autre responsable', async () => {
  await appeler('demander', { code: groupe, canal: 'email', ...tel('superviseur') });
  const { id = '' } = demandeDe('superviseur') ?? {};
  expect((await demanderA('tresoriere', 'lien-gerant', { id })).statut).toBe(403);
  expect((await demanderA('admin', 'lien-gerant', { id })).statut).toBe(200);
});

it('un refus de messages, sur une autre fiche au même numéro, n’arrête pas les codes', async () => {
  const STOP = { accord: false, le: 1, source: 'stop' };
  ecrire(DEMO.membre, { ...tel('admin'), whatsapp: STOP });
  const demande = { code: groupe, canal: 'whatsapp', ...tel('admin') };
  const { ref } = await appeler('demander', demande);
  const { comptes } = await appeler('verifier-code', {
    ref,
    code: banc.serveur.boite.dernier()?.code,
  });
  // An array must match in length too, so this also proves that the other record sharing the
  // number, the one that refused messages, is not opened by the code.
  expect(comptes).toMatchObject([{ prenom: 'Mamadou Ndiaye' }]);
});

it.each<[string, NomDemo, Champs, string[]]>([
  ['un administrateur', 'admin', {}, ['whatsapp', 'whatsapp']],
  ['un administrateur, son e-mail perdu', 'admin', { email: 'm@ici.sn' }, ['email', 'whatsapp']],
  ['qui tient la caisse d’un autre groupe', 'membre', { email: '' }, ['whatsapp', 'whatsapp']],
])(
  'nul ne peut envoyer de lien à %s : son refus de messages ne l’enferme pas dehors',
  async (_, qui, champs, canaux) => {
    const data = { ...champs, whatsapp: { accord: false, le: 1, source: 'stop' } };
    ecrire(DEMO[qui], data, qui === 'admin' ? 'admins' : 'members');
    // Makes the member someone whom no manager of this group may help; without it a link would be
    // possible and the refusal of messages would hold. The administrator rows do not depend on it.
    ecrire(DEMO.membreTontine, { profil: 'tresorier' });
    const demander = (canal: string) => appeler('demander', { code: groupe, canal, ...tel(qui) });
    const { whatsapp } = await demander('email');
    await demander('whatsapp');
    expect(codesPartis().map(([canal]) => canal)).toEqual(canaux);
    // For ['email', 'whatsapp'] this expects true, the offer to use WhatsApp as well. For
    // ['whatsapp', 'whatsapp'] the comparison gives false, hence undefined: the code already left
    // that way.
    expect(whatsapp).toBe(canaux[0] === 'email' || undefined);
  },
);

it('un nouveau code n’annule pas celui d’avant ; le mot de passe choisi, plus aucun ne sert', async () => {
  const [premier, second] = [await recevoirCode('membre'), await recevoirCode('membre')];
  const { jeton } = await appeler('verifier-code', premier);
  expect((await appeler('changer', { jeton, mdp: NOUVEAU }))['code']).toBe(groupe);
  expect((await appeler('verifier-code', second))['code']).toBe('code-faux');
});

it('les codes ne se devinent pas', async () => {
  const { ref, code } = await recevoirCode('membre');
  const essayer = async (corps: Champs) => (await appeler('verifier-code', corps))['code'];
  // Picks a guess that is certain to be wrong, even if the code drawn happens to be the first
  // choice.
  const faux = code === '000000' ? '000001' : '000000';
  // Sent together on purpose: the limit must hold for simultaneous attempts. Of the 8, exactly 5
  // are judged as wrong codes, and from then on even the right one is turned down.
  const essais = await Promise.all(Array.from({ length: 8 }, () => essayer({ ref, code: faux })));
  expect(essais.filter((refus) => refus === 'code-faux')).toHaveLength(5);
  expect(await essayer({ ref, code })).toBe('code-epuise');

  const vieux = await recevoirCode('membre');
  banc.horloge.avancer(10 * MINUTE);
  // An expired code gets the same answer as a wrong one.
  expect(await essayer(vieux)).toBe('code-faux');
  // Two codes were sent above, so these are the third to fifth; the sixth is refused.
  for (let envoi = 3; envoi <= 5; envoi++) await recevoirCode('membre');
  const sixieme = { code: groupe, canal: 'whatsapp', ...tel('membre') };
  expect((await appeler('demander', sixieme))['code']).toBe('auth/too-many-requests');
});

it('dit si un compte existe, mais pas à la chaîne', async () => {
  const existe = (corps: Champs) => appeler('existe', { code: groupe, ...corps });
  expect(await existe(tel('membre'))).toEqual({ groupe: true, existe: true });
  expect(await existe({ ...tel('membre'), indicatif: '33' })).toMatchObject({ existe: false });
  expect(await existe({ code: 'DAH-0000' })).toEqual({ groupe: false, existe: false });
  ecrire(DEMO.superviseur, { quitte: true });
  expect(await existe(tel('superviseur'))).toMatchObject({ existe: false });
  // The function notes each question that finds nothing. Past the limit, even a number that does
  // exist is refused an answer.
  for (let i = 0; i < 40; i++) await existe({ email: `personne${i}@exemple.sn` });
  expect((await existe(tel('membre')))['code']).toBe('auth/too-many-requests');
});

it.each<[string, Champs]>([
  ['groupe-inconnu', { code: 'DAH-0000' }],
  ['numero-inconnu', { tel: '70 999 99 99' }],
  ['email-inconnu', { canal: 'email', email: 'x@exemple.sn' }],
  ['stop', {}],
])('refuse la demande avec le code « %s »', async (attendu, corps) => {
  if (attendu === 'stop')
    ecrire(DEMO.membre, { whatsapp: { accord: false, le: 1, source: 'stop' } });
  // The row comes last so that it overrides the defaults. In the e-mail row the member's valid
  // number is still present, yet the unknown address decides.
  const demande = { code: groupe, canal: 'whatsapp', ...tel('membre'), ...corps };
  expect((await appeler('demander', demande))['code']).toBe(attendu);
});

it('le refus d’un code sur WhatsApp dit une porte qui s’ouvre', async () => {
  ecrire(DEMO.superviseur, { whatsapp: { accord: false, le: 1, source: 'stop' } });
  const demander = (canal: string) =>
    appeler('demander', { code: groupe, canal, ...tel('superviseur') });
  expect((await demander('whatsapp'))['erreur']).toContain('« Mot de passe oublié »');
  expect(await demander('email')).toEqual({ ok: true });
  expect(demandeDe('superviseur')?.data).toMatchObject({ statut: 'attente' });
});

it('parti à l’e-mail de qui a tapé son numéro, le code peut aussi venir sur WhatsApp', async () => {
  ecrire(DEMO.membre, { email: 'adresse@morte.sn' });
  const demander = async (corps: Champs) =>
    (await appeler('demander', { code: groupe, canal: 'email', ...corps }))['whatsapp'];
  expect(await demander(tel('membre'))).toBe(true);
  // Without a typed number, WhatsApp is not offered, whereas the same account reached by its
  // number gets the offer.
  expect(await demander({ email: 'adresse@morte.sn' })).toBeUndefined();
  expect(await demander({ ...tel('membre'), canal: 'whatsapp' })).toBeUndefined();
  ecrire(DEMO.membre, { whatsapp: { accord: false, le: 1, source: 'stop' } });
  expect(await demander(tel('membre'))).toBeUndefined();
  // Passé trop de questions, la réponse ne dit plus qui existe : elle le propose à tous.
  for (let i = 0; i < 41; i++) await demander({ email: `personne${i}@exemple.sn` });
  expect(await demander({ tel: '70 999 99 99', indicatif: '221' })).toBe(true);
});

it('un refus redemandé après une réponse perdue ne se raconte qu’une fois', async () => {
  await appeler('demander', { code: groupe, canal: 'email', ...tel('provisoire') });
  const refuser = async () =>
    (await demanderA('tresoriere', 'refuser-demande', { id: demandeDe('provisoire')?.id })).corps;
  // The second call accepts the status 'refusee' and returns before writing, so both answers are
  // identical while the journal keeps a single line.
  expect([await refuser(), await refuser()]).toEqual([{ auJournal: true }, { auJournal: true }]);
  const lignes = banc.serveur.magasin
    .chercher({ collection: 'journal' })
    .filter(({ data }) => String(data['texte']).startsWith('Demande de mot de passe'));
  expect(lignes).toHaveLength(1);
});
