/*
 * Drives the account endpoint through a test bench, then checks both the reply and what the store
 * holds. The first test covers the group code. The others share one group whose default password
 * is seeded before each test, put a member's record into a given state by writing it directly,
 * then call the endpoint as the administrator. Most finish by signing in for real, since the point
 * is which password opens which account afterwards.
 */
import type { Champs } from '../../commun/regles/documents.ts';
import { MDP_ESSAI, ouvrirBanc, type Banc } from '../banc.ts';
import { DEMO, GROUPES, type NomDemo } from '../semence/index.ts';

test('un groupe sans matricule en reçoit un, qui ne change plus', async () => {
  const banc = await ouvrirBanc();
  const { id: groupeId, code } = GROUPES.dahira;
  const demander = (qui: string) =>
    banc.demander(qui, '/.netlify/functions/compte', { action: 'codeGroupe', groupeId });
  expect((await demander('admin')).corps).toEqual({ code });
  // With the field removed, the next allowed call has to draw a code instead of returning the
  // stored one.
  const data = { code: { __fv: 'delete' } };
  banc.serveur.magasin.ecrire([{ collection: 'groupes', id: groupeId, type: 'update', data }]);
  // The role is checked before the transaction opens, so this refused call draws no code.
  expect((await demander('tresoriere')).statut).toBe(403);
  const { corps } = await demander('admin');
  expect(corps['code']).toMatch(/^DAH-[2-9A-Z]{4}$/);
  expect(banc.serveur.magasin.champs('groupes', groupeId)?.['code']).toBe(corps['code']);
  // Signing in with the drawn code shows that it identifies the group, beyond being stored on it.
  expect(
    await banc.demander(null, '/api/v2/connexion', {
      code: corps['code'],
      id: banc.comptes.membre.identifiant,
      mdp: MDP_ESSAI,
    }),
  ).toMatchObject({ statut: 200 });
});

describe('revenir dans le groupe', () => {
  const groupeId = GROUPES.dahira.id;
  const DEPART = 'depart-2026';
  let banc: Banc;
  beforeEach(async () => {
    banc = await ouvrirBanc();
    // Both the return of a departed member and `mdpDefaut` hand out this password, so the tests
    // need to know it in clear.
    const data = { mdp: DEPART };
    const id = `groupe_${groupeId}`;
    banc.serveur.magasin.ecrire([{ collection: 'motsDePasse', id, type: 'set', data }]);
  });
  afterEach(() => banc.serveur.fermer());

  // Keeps only the body: a refusal shows through its `code` field, not through the status.
  const agir = async (corps: Champs) =>
    (await banc.demander('admin', '/.netlify/functions/compte', corps)).corps;
  const fiche = (qui: NomDemo) => banc.serveur.magasin.champs('members', DEMO[qui]) ?? {};
  const changer = (qui: NomDemo, data: Champs) =>
    banc.serveur.magasin.ecrire([{ collection: 'members', id: DEMO[qui], type: 'update', data }]);
  const entrer = async (qui: NomDemo, mdp: string) => {
    const { code, identifiant: id } = banc.comptes[qui];
    return (await banc.demander(null, '/api/v2/connexion', { code, id, mdp })).statut;
  };
  const reactiver = (qui: NomDemo) => agir({ action: 'reactiver', uid: DEMO[qui] });

  it('désactivé, il retrouve son mot de passe, et ses jours d’absence se comptent une fois', async () => {
    // Five days already counted plus ten whole days since 28 February on the bench's clock give
    // the 15 expected below.
    changer('superviseur', { actif: false, desactiveLe: '2026-02-28', inactifJours: 5 });
    const repondu = { ok: true, adhesion: false, motDePasseParDefaut: false, auJournal: true };
    expect(await reactiver('superviseur')).toEqual(repondu);
    // The record is active by now, so the call returns early and adds no days a second time.
    expect(await reactiver('superviseur')).toEqual({ ok: true, auJournal: true });
    expect(fiche('superviseur')).toMatchObject({ actif: true, inactifJours: 15 });
    expect(fiche('superviseur')).not.toHaveProperty('desactiveLe');
    expect(await entrer('superviseur', MDP_ESSAI)).toBe(200);
  });

  it('parti de lui-même, il revient avec le mot de passe du groupe, qui n’ouvre que celui-ci', async () => {
    // A departure leaves two traces, the mark on the record and the closed account; both are
    // reproduced here.
    changer('membre', { actif: false, suppressionCompte: { le: 1 } });
    banc.serveur.comptes.changerEtat(DEMO.membre, 'supprime');
    expect(await reactiver('membre')).toMatchObject({ ok: true, motDePasseParDefaut: true });
    expect(fiche('membre')['mdpProvisoire']).toBe(true);
    // The password from before the departure is refused, and the group's one replaces it.
    expect([await entrer('membre', MDP_ESSAI), await entrer('membre', DEPART)]).toEqual([403, 200]);
    expect(await entrer('membreTontine', MDP_ESSAI)).toBe(200);
    expect(banc.serveur.comptes.delaPersonne(DEMO.membre)).toHaveLength(1);
  });

  it('inscrit par le lien, il est accepté avec le mot de passe qu’il a choisi', async () => {
    // A pending membership skips the password reset, which is why the person's own password works
    // once accepted.
    changer('superviseur', { actif: false, adhesionAttente: { le: 1 } });
    expect(await entrer('superviseur', MDP_ESSAI)).toBe(403);
    expect(await reactiver('superviseur')).toMatchObject({ ok: true, adhesion: true });
    expect(await entrer('superviseur', MDP_ESSAI)).toBe(200);
  });

  it('supprimé définitivement, il ne revient pas', async () => {
    changer('superviseur', { actif: false, supprime: true });
    expect((await reactiver('superviseur'))['code']).toBe('supprime');
  });

  it('seuls ceux qui n’ont jamais choisi leur mot de passe reçoivent celui du groupe, une fois', async () => {
    // At least two, because `jamaisVenu` and `provisoire` both qualify; `reste` at 0 means a
    // single batch was enough.
    const { appliques, reste } = await agir({ action: 'mdpDefaut', groupeId });
    expect([Number(appliques) >= 2, reste]).toEqual([true, 0]);
    expect(await entrer('jamaisVenu', DEPART)).toBe(200);
    expect(await entrer('provisoire', DEPART)).toBe(200);
    expect(await entrer('membre', MDP_ESSAI)).toBe(200);
    // Accounts that have signed in or already hold this hash are filtered out, so a repeat applies
    // nothing.
    expect(await agir({ action: 'mdpDefaut', groupeId })).toMatchObject({ ok: true, appliques: 0 });
  });
});
