/*
 * Runs the WhatsApp access action as the treasurer, on a server opened anew for each test. Records
 * are set straight in the store, then the replies, the outbox and the last noted status are
 * compared. One test follows the link up to its use, the other stops at the ceiling of the month.
 */
import { numeroComplet } from '../../commun/regles/personnes/telephone.ts';
import type { Champs } from '../../commun/regles/documents.ts';
import { ouvrirBanc, type Banc } from '../banc.ts';
import { DEMO, GROUPES } from '../semence/index.ts';

let banc: Banc;
beforeEach(async () => void (banc = await ouvrirBanc()));
afterEach(() => banc.serveur.fermer());

const uid = DEMO.provisoire;
const agir = async (action: string) =>
  (await banc.demander('tresoriere', '/.netlify/functions/whatsapp', { action, uid })).corps;
const changer = (collection: string, id: string, data: Champs) =>
  banc.serveur.magasin.ecrire([{ collection, id, type: 'update', data }]);

it('envoie au membre de quoi choisir son mot de passe, s’il accepte les messages', async () => {
  changer('members', uid, { whatsapp: { accord: false, le: 1, source: 'stop' } });
  expect(await agir('acces')).toMatchObject({ ok: false });
  // A refusal for lack of consent returns before anything is noted, so there is still no last
  // status.
  expect(await agir('etat-acces')).toEqual({ dernier: null });

  changer('members', uid, { whatsapp: { accord: true, le: 1, source: 'gestion' } });
  expect(await agir('acces')).toMatchObject({ ok: true });
  const { magasin, boite } = banc.serveur;
  const envoi = boite.dernier(numeroComplet(magasin.champs('members', uid) ?? {}));
  expect(envoi?.texte).toContain(envoi?.lien);
  expect(await agir('etat-acces')).toMatchObject({ dernier: { statut: 'envoye' } });
  expect(await agir('etat')).toMatchObject({ utilises: 1 });

  const jeton = envoi?.lien?.split('/').pop();
  const corps = { action: 'verifier', jeton };
  // The link lives 72 hours: one hour before its end it must still be accepted.
  banc.horloge.avancer(71 * 3_600_000);
  expect(await banc.demander(null, '/.netlify/functions/mdp-oublie', corps)).toMatchObject({
    corps: { activation: true },
  });
});

it('le plafond du mois atteint, le message ne part pas et le dit', async () => {
  changer('members', uid, { whatsapp: { accord: true, le: 1, source: 'gestion' } });
  // The counter looks for the group and the current month, so this row counts only while the bench
  // clock stands in March 2026.
  const id = `${GROUPES.dahira.id}_2026-03`;
  const data = { nb: 500 };
  banc.serveur.magasin.ecrire([{ collection: 'compteursWhatsapp', id, type: 'set', data }]);
  expect(await agir('acces')).toMatchObject({ ok: false });
  // Unlike a missing consent, the ceiling leaves a trace that the managers can read back.
  expect(await agir('etat-acces')).toMatchObject({ dernier: { statut: 'bloque' } });
  expect(banc.serveur.boite.envois).toEqual([]);
});
