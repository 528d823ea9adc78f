/*
 * Follows a proposed phone number or address from the manager who submits it to the person who
 * answers. Each test starts on a new bench, proposes a change, then replies under different names
 * to see who may close it and what remains on the record. The change's id links the steps: it is
 * read from the pending field and sent back with each answer.
 */
import type { Champs } from '../../commun/regles/documents.ts';
import { ouvrirBanc, type Banc } from '../banc.ts';
import { DEMO, GROUPES } from '../semence/index.ts';

const groupeId = GROUPES.dahira.id;
const uid = DEMO.membre;
const TEL = { tel: '771112233', indicatif: '221' };

let banc: Banc;
beforeEach(async () => void (banc = await ouvrirBanc()));
afterEach(() => banc.serveur.fermer());

/**
 * The caller comes first, so one change can be answered in turn by several people.
 */
const demander = (qui: string, action: string, corps: Champs) =>
  banc.demander(qui, '/.netlify/functions/coordonnees', { action, ...corps });
const fiche = (id: string = uid) => banc.serveur.magasin.champs('members', id) ?? {};
const idDe = (attente: unknown) => (attente as Champs | undefined)?.['id'];

/**
 * The endpoint's reply is checked for its status alone; the id needed to answer is taken from the
 * member's record.
 */
async function proposerTel(): Promise<Champs> {
  expect(await demander('tresoriere', 'proposer-tel', { uid, groupeId, ...TEL })).toMatchObject({
    statut: 200,
  });
  return { id: idDe(fiche()['telAttente']) };
}

it('le numéro proposé ne vaut qu’une fois confirmé par la personne', async () => {
  const avant = fiche()['tel'];
  // A push token gives the member's alert somewhere to go, so that its button can be inspected.
  const data = { uid, membreId: uid, groupeId, token: 't' };
  banc.serveur.magasin.ecrire([{ collection: 'jetonsPush', id: 'x', type: 'set', data }]);
  const { id } = await proposerTel();
  expect(fiche()['tel']).toBe(avant);
  // Le bouton de son alerte porte la clé du changement.
  const bouton = banc.serveur.boite.dernier(uid)?.actions?.[0];
  expect(bouton).toMatchObject({ action: 'confirmer' });
  expect(new URL(bouton!.url).searchParams.get('confirmer')).toBe(id);

  // Proposing gives no right to confirm: the change belongs to the member.
  expect((await demander('tresoriere', 'confirmer', { id })).statut).toBe(403);
  expect((await demander('membre', 'confirmer', { id })).statut).toBe(200);
  // Confirming copies the pending value as it stands, so 771112233 was already spaced out when it
  // was proposed.
  expect(fiche()).toMatchObject({ tel: '77 111 22 33', indicatif: '221' });
  expect(fiche()).not.toHaveProperty('telAttente');
  // The first answer cleared the pending field, so the same id no longer matches anything.
  expect((await demander('membre', 'confirmer', { id })).statut).toBe(409);
});

it.each([
  { cas: 'refusé', qui: 'membre', action: 'refuser' },
  { cas: 'retiré par un responsable', qui: 'tresoriere', action: 'annuler' },
])('$cas, le changement ne laisse rien', async ({ qui, action }) => {
  // The whole record is compared, so a leftover pending field would fail the test too.
  const avant = fiche();
  const demande = await proposerTel();
  expect((await demander(qui, action, demande)).statut).toBe(200);
  expect(fiche()).toEqual(avant);
});

it('une nouvelle proposition remplace l’ancienne, et personne n’attend plus d’un jour', async () => {
  const ancienne = await proposerTel();
  const { id } = await proposerTel();
  // The record now carries the second id, which makes the first one a closed request.
  expect((await demander('membre', 'confirmer', ancienne)).statut).toBe(409);
  // Exactly one lifetime later: the limit itself counts as expired.
  banc.horloge.avancer(24 * 3_600_000);
  expect((await demander('membre', 'confirmer', { id })).statut).toBe(410);
});

it('l’adresse d’un administrateur ne se propose que par qui le gère, et une fausse se refuse', async () => {
  const email = 'neuve@exemple.sn';
  const dAdmin = { uid: DEMO.admin, groupeId, email };
  expect((await demander('tresoriere', 'proposer-email', dAdmin)).statut).toBe(403);
  const fausse = { uid, groupeId, email: 'pas une adresse' };
  // The address is parsed before any write, so this refusal leaves no pending change.
  expect((await demander('admin', 'proposer-email', fausse)).statut).toBe(400);
  expect((await demander('admin', 'proposer-email', { uid, groupeId, email })).statut).toBe(200);
  expect(fiche()['emailAttente']).toMatchObject({ email, parNom: 'Mamadou Ndiaye' });
});
