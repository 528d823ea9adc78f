// Des passages trouvés en attaquant le serveur comme le ferait un membre, une trésorière ou un inconnu.
import type { Champs, Filtre, OperationEcriture } from '../commun/regles/documents.ts';
import type { Membre } from '../commun/regles/enregistrements.ts';
import { numeroComplet } from '../commun/regles/personnes/telephone.ts';
import { MDP_ESSAI, ouvrirBanc, type Banc } from './banc.ts';
import { noterContact } from './mdp/contacts.ts';
import { DEMO, GROUPES } from './semence/index.ts';

let banc: Banc;
beforeEach(async () => void (banc = await ouvrirBanc()));
afterEach(() => banc.serveur.fermer());

const groupeId = GROUPES.dahira.id;
const { code } = GROUPES.dahira;
const appeler = (qui: string | null, fonction: string, corps: Champs) =>
  banc.demander(qui, `/.netlify/functions/${fonction}`, corps);
/**
 * Writes as a person would, through the server, so a refusal shows in the status. Direct calls to
 * magasin.ecrire only set the scene.
 */
const ecrire = (qui: string, ...ops: OperationEcriture[]) =>
  banc.demander(qui, '/api/bd/ecrire', { ops });
const creer = (collection: string, id: string, data: Champs): OperationEcriture => ({
  collection,
  id,
  type: 'set',
  creer: true,
  data,
});
/**
 * Reads what the store really holds, whatever the reply to the request said.
 */
const lire = (collection: string, id: string) => banc.serveur.magasin.champs(collection, id);

// A number may belong to several accounts, and the password given is tried on them. The successes
// of 'faux' must therefore not clear what is counted for the administrator: twenty entries pass,
// and the next attempt is held back with 429.
it('des comptes ouverts au numéro de l’administrateur n’aident pas à deviner son mot de passe', async () => {
  const { magasin, comptes } = banc.serveur;
  const { tel, indicatif } = lire('admins', DEMO.admin)!;
  const data = { groupeId, tel, indicatif, mdpProvisoire: true };
  expect((await ecrire('tresoriere', creer('members', 'faux', data))).statut).toBe(200);
  // Takes over the stored password of the demo member, so MDP_ESSAI opens this account too.
  comptes.creer('faux', { mdp: comptes.compte(DEMO.membre)!.mdp });
  // Makes sure MDP_ESSAI no longer matches the administrator, so that an entry can only come from
  // 'faux'.
  magasin.requete('UPDATE comptes SET mdp = ? WHERE uid = ?').run('x.x', DEMO.admin);
  const essayer = (mdp: string) => banc.demander(null, '/api/v2/connexion', { code, id: tel, mdp });
  // Chaque entrée est un mot de passe essayé aussi sur le compte de l'administrateur.
  for (let essai = 0; essai < 20; essai++) {
    expect((await essayer(MDP_ESSAI)).corps['uid']).toBe('faux');
  }
  expect((await essayer('autre chose 1')).statut).toBe(429);
}, 20_000);

it('un texte sans fin n’arrête pas le serveur', async () => {
  // One letter followed by 200,000 combining marks. Each pair is in the reverse of canonical
  // order, so normalising this text means sorting one very long run.
  const accents = `a${'\u0301\u0316'.repeat(100_000)}`;
  // Le temps du processeur : celui des autres programmes ne compte pas.
  const debut = process.cpuUsage();
  await banc.demander(null, '/api/v2/connexion', { code, id: '770000000', mdp: accents });
  // Three million digits where a phone number is expected: the length alone must not be costly.
  await banc.demander(null, '/api/v2/connexion', { code, id: '7'.repeat(3_000_000), mdp: 'x' });
  await appeler(null, 'inscription', { admin: { prenom: accents, nom: 'x' } });
  await appeler('membre', 'inscription', { groupe: { nom: accents } });
  const cotisation = { groupeId, membreId: DEMO.membre, date: '2026-03-01', montant: 5 };
  // The long text travels in the month of an otherwise ordinary payment, to reach the checks made
  // on a written record.
  const signee = { ...cotisation, mois: accents, tresorierId: DEMO.tresoriere };
  await ecrire('tresoriere', creer('cotisations', 'x', signee));
  const { user, system } = process.cpuUsage(debut);
  // cpuUsage counts in microseconds, so dividing by 1000 gives milliseconds: the five requests
  // together must take less than three seconds.
  expect((user + system) / 1000).toBeLessThan(3000);
}, 200_000);

it('un administrateur retiré pendant que son mot de passe se vérifie ne détourne plus l’argent', async () => {
  const { magasin } = banc.serveur;
  const data = { clientUid: DEMO.admin, groupeId, prenom: 'Khady' };
  // The demo member is an administrator when the request begins, and no longer one when it ends.
  magasin.ecrire([{ collection: 'admins', id: DEMO.membre, type: 'set', data }]);
  const om = { numero: '77 111 11 11', titulaire: 'Khady', lien: '', actif: true };
  const encaissement = { actif: true, moyens: [], waves: [], virement: {}, om };
  const { comptes } = banc.serveur;
  // bind keeps the real check tied to its object, since the replacement below still calls it.
  const verifierMdp = comptes.verifierMdp.bind(comptes);
  // The removal slips in after the password is judged and before the caller gets the answer.
  // Rights read before this wait are out of date, so they must be read again after it.
  comptes.verifierMdp = async (...recus) => {
    const juste = await verifierMdp(...recus);
    await ecrire('admin', { collection: 'admins', id: DEMO.membre, type: 'delete' });
    return juste;
  };
  const corps = { action: 'enregistrer', groupeId, ...encaissement, mdp: MDP_ESSAI };
  // The password was right: only the lost role explains the refusal.
  expect((await appeler('membre', 'groupe-secrets', corps)).statut).toBe(403);
});

describe('la trésorière, au nom de l’administrateur', () => {
  // Her own id beside someone else's name: a check of the id alone would let the false name
  // through.
  const parAwa = { tresorierId: DEMO.tresoriere, tresorier: 'Mamadou Ndiaye' };

  it('n’écrit ni versement, ni ligne de journal', async () => {
    const id = `cot_${groupeId}_${DEMO.membre}_2031_mars`;
    const mars = { groupeId, membreId: DEMO.membre, mois: 'Mars', date: '2031-03-01', montant: 5 };
    const moi = { par: DEMO.tresoriere, parNom: 'Mamadou Ndiaye', parRole: 'admin' };
    const { statut } = await ecrire(
      'tresoriere',
      creer('cotisations', id, { ...mars, ...parAwa }),
      creer('journal', 'j1', { groupeId, type: 'ajout', texte: 'x', le: { __ts: 5 }, ...moi }),
      creer('evenements', 'e1', { groupeId, contributions: [{ id: 'p1', montant: 5, ...parAwa }] }),
    );
    // Nothing is refused here. The server accepts the three records and puts the true name, role
    // and time in place of those sent.
    expect(statut).toBe(200);
    expect(lire('cotisations', id)).toMatchObject({ tresorier: 'Awa Fall' });
    const ligne = lire('journal', 'j1');
    expect(ligne).toMatchObject({ parNom: 'Awa Fall', parRole: 'tresorier' });
    expect(ligne!['le']).not.toEqual({ __ts: 5 });
    // The signature is also corrected inside a list, not only at the top of a record.
    const [recue] = lire('evenements', 'e1')!['contributions'] as Champs[];
    expect(recue).toMatchObject({ tresorier: 'Awa Fall' });
  });

  it('ne compte pas deux fois une participation, et la sienne renvoyée n’en fait qu’une', async () => {
    const recue = { id: 'p1', montant: 5000, tresorierId: DEMO.admin, tresorier: 'Mamadou Ndiaye' };
    // The same entry is there twice from the start. A comparison that only asks whether an entry
    // is already known would see no change between one, two or three copies, so the copies have to
    // be counted.
    const data = { groupeId, contributions: [recue, recue] };
    banc.serveur.magasin.ecrire([creer('evenements', 'e1', data)]);
    const changer = async (contributions: unknown) => {
      const op = { collection: 'evenements', id: 'e1', type: 'update' as const };
      return (await ecrire('tresoriere', { ...op, data: { contributions } })).statut;
    };
    // One copy more would add money under the administrator's name, and one copy fewer would
    // remove some: both are refused.
    expect(await changer([recue, recue, recue])).toBe(403);
    expect(await changer([recue])).toBe(403);
    // The same addition is sent twice, as after a lost reply. The kept entry bears the corrected
    // name and no longer equals the one sent, yet the second sending must add nothing: 2 + 1 = 3.
    const sienne = { __fv: 'arrayUnion', v: [{ id: 'p2', montant: 5, ...parAwa }] };
    expect([await changer(sienne), await changer(sienne)]).toEqual([200, 200]);
    expect(lire('evenements', 'e1')!['contributions']).toHaveLength(3);
  });
});

it('un appareil déconnecté sous le premier de ses noms l’est aussi', async () => {
  const perdu = await banc.jeton('membre');
  const fiche = (id: string, appareilId: string) =>
    creer('sessions', id, { uid: DEMO.membre, appareilId });
  await ecrire(perdu, fiche('s1', 'a1'));
  await ecrire(perdu, fiche('s2', 'a2'));
  // With its second record gone, the device can only be revoked through the first. The token must
  // still answer for s1, although it has since written s2 under another appareilId.
  await ecrire(perdu, { collection: 'sessions', id: 's2', type: 'delete' });
  const data = { revoquee: true };
  await ecrire('membre', { collection: 'sessions', id: 's1', type: 'update', data });
  // The token itself is refused, not just the session record marked.
  expect((await banc.demander(perdu, '/api/v2/moi')).statut).toBe(401);
});

it('un membre n’ensevelit pas les responsables sous les demandes', async () => {
  const { magasin } = banc.serveur;
  const data = { groupeId, nom: 'Magal', date: '2026-08-01' };
  magasin.ecrire([
    creer('evenements', 'e1', data),
    { collection: 'groupes', id: groupeId, type: 'update', data: { prets: { actif: true } } },
  ]);
  const payer = (montant: number) => {
    const corps = { action: 'evenement', groupeId, evenementId: 'e1', montant, moyen: 'wave-lien' };
    return appeler('membre', 'paiement', corps);
  };
  const emprunter = async (montant: number) => {
    const pret = { groupeId, montant, duree: 1, debut: '2026-04', motif: 'Semences' };
    const { statut } = await appeler('membre', 'pret', { action: 'demander', ...pret });
    // Each loan is cancelled at once in the store, so the final refusal cannot come from a request
    // still waiting: what counts is how many were made.
    for (const { id } of magasin.chercher({ collection: 'prets' })) {
      magasin.ecrire([{ collection: 'prets', id, type: 'update', data: { statut: 'annule' } }]);
    }
    return statut;
  };
  // 79 requests with amounts from 501 to 579, all different, so none can pass for a repeat of
  // another. Their replies are not read, as some are meant to fail.
  for (let n = 1; n < 80; n++) await payer(500 + n);
  const filtres: Filtre[] = [
    ['membreId', '==', DEMO.membre],
    ['statut', '==', 'en_attente'],
  ];
  // Of these 79, at most 60 may be left waiting for the managers.
  expect(magasin.chercher({ collection: 'paiements', filtres }).length).toBeLessThanOrEqual(60);
  const statuts = [];
  for (let n = 0; n < 21; n++) statuts.push(await emprunter(1000 + n));
  // Positions 0 and 19 are the first and twentieth requests, which pass; position 20 is the
  // twenty-first, and gets 429.
  expect([statuts[0], statuts[19], statuts[20]]).toEqual([200, 200, 429]);
});

it('les adresses de notification d’un inconnu n’entrent pas dans un autre groupe', async () => {
  const adresse = (n: number, ou: string) =>
    creer('jetonsPush', `a${n}`, { uid: DEMO.membre, membreId: DEMO.membre, groupeId: ou });
  // The uid is the member's own, and only the group is foreign: that is enough to refuse.
  expect((await ecrire('membre', adresse(0, GROUPES.perso.id))).statut).toBe(403);
  // Numbers 0 to 399 fill the allowance exactly in a single write. The address numbered 400 is
  // then one too many, even sent alone.
  const beaucoup = Array.from({ length: 400 }, (_, n) => adresse(n, groupeId));
  expect((await ecrire('membre', ...beaucoup)).statut).toBe(200);
  expect((await ecrire('membre', adresse(400, groupeId))).statut).toBe(403);
});

it('des filtres toujours nouveaux ne remplissent pas la mémoire', async () => {
  const cles = ['groupeId', 'membreId', 'uid', 'clientUid'];
  for (let n = 0; n < 600; n++) {
    // Each pair of bits of n picks one of the four fields. For n = 6 the first filter is on uid,
    // the second on membreId and the other three on groupeId. Five filters allow 4^5 = 1024
    // combinations, so the 600 values of n give 600 different queries.
    const filtres = Array.from({ length: 5 }, (_, k) => [cles[(n >> (2 * k)) & 3], '==', 'x']);
    await banc.demander('membre', '/api/bd/requete', { collection: 'parametres', filtres });
  }
  // 600 shapes have gone by and at most 500 may be kept, so older ones have to make room.
  expect(banc.serveur.magasin.pretes).toBeLessThanOrEqual(500);
});

it('le mot de passe de départ, que tout le groupe connaît, n’ouvre le compte d’aucun responsable', async () => {
  const { magasin } = banc.serveur;
  // One update on the same member, reused with a different profile each time: nothing else about
  // the account changes between attempts.
  const op = { collection: 'members', id: DEMO.jamaisVenu, type: 'update' as const };
  magasin.ecrire([{ ...op, data: { profil: 'tresorier' } }]);
  // Has the group's starting password set, which is then read from the store as any member would
  // know it.
  await appeler('admin', 'compte', { action: 'mdpDefaut', groupeId });
  const { mdp } = lire('motsDePasse', `groupe_${groupeId}`)!;
  const { tel: id, emailAuth } = lire('members', DEMO.jamaisVenu)!;
  // Gives back the refusal code, or undefined when the entry succeeds.
  const entrer = async () =>
    (await banc.demander(null, '/api/v2/connexion', { code, id, mdp })).corps['code'];
  expect(await entrer()).toBe('mdp-depart');
  magasin.ecrire([{ ...op, data: { profil: 'superviseur' } }]);
  expect(await entrer()).toBe('mdp-depart');
  // The same password tried by another route: a member already signed in asks to attach the
  // account to their own. Here too the profile must be looked at.
  const relier = { action: 'rejoindre', code, identifiant: id, mdp, mdpActuel: MDP_ESSAI };
  expect((await appeler('membre', 'espace', relier)).corps['code']).toBe('mdp-depart');
  // L'application reprend ainsi une création interrompue ; elle n'a pas besoin d'y entrer.
  magasin.requete('INSERT INTO adresses VALUES (?, ?)').run(String(emailAuth), DEMO.jamaisVenu);
  const reprise = await banc.demander(null, '/api/auth/connexion', { email: emailAuth, mdp });
  expect(reprise.corps).toMatchObject({ uid: DEMO.jamaisVenu, jeton: '' });
  magasin.ecrire([{ ...op, data: { profil: 'membre' } }]);
  // Same number and same password, but an ordinary member again: the refusals above did depend on
  // the profile.
  expect(await entrer()).toBeUndefined();
});

it('rendre son accès à un membre parti n’ouvre pas les autres groupes où son numéro l’attend', async () => {
  const { magasin } = banc.serveur;
  const { tel, indicatif } = lire('members', DEMO.membre)!;
  // The number is noted for this member beforehand, and the refusal at the end must hold in spite
  // of it.
  noterContact(magasin, DEMO.membre, numeroComplet({ tel, indicatif } as Membre));
  // A record in a second group under the same number, still on its provisional password and
  // waiting for its owner.
  const ailleurs = { groupeId: GROUPES.association.id, tel, indicatif, mdpProvisoire: true };
  magasin.ecrire([
    creer('members', 'khadyAilleurs', ailleurs),
    {
      collection: 'members',
      id: DEMO.membre,
      type: 'update',
      data: { actif: false, quitte: true },
    },
  ]);
  await appeler('admin', 'compte', { action: 'reactiver', uid: DEMO.membre });
  // L'administrateur connaît le mot de passe rendu : il entre à sa place, et en choisit un.
  const { mdp } = lire('motsDePasse', `groupe_${groupeId}`)!;
  const { corps } = await banc.demander(null, '/api/v2/connexion', { code, id: tel, mdp });
  const jeton = String(corps['jeton']);
  const nouveau = 'kaay demb 77';
  // Once this is done, whoever holds the session knows the current password of the account, so
  // asking for it again proves nothing about who they are.
  await banc.demander(jeton, '/api/auth/mdp', { actuel: mdp, nouveau });
  const relier = { code: GROUPES.association.code, identifiant: tel, mdpActuel: nouveau };
  // The request gives the right number and the right current password, but no password for the
  // other group. The reply must ask for that one instead of opening the record.
  const reponse = await appeler(jeton, 'espace', { action: 'rejoindre', ...relier });
  expect(reponse.corps['code']).toBe('mdp-groupe-requis');
});
