/*
 * These tests drive the lock code through its HTTP actions, as the treasurer's account, on a bench
 * rebuilt for each test. They cover its life from definition to removal, the proof needed to
 * change it, and the block after three wrong tries. The state of one call feeds the next, so the
 * order inside a test matters.
 */
import type { Champs } from '../../commun/regles/documents.ts';
import { MDP_ESSAI, ouvrirBanc, type Banc } from '../banc.ts';
import { DEMO } from '../semence/index.ts';

let banc: Banc;
beforeEach(async () => void (banc = await ouvrirBanc()));
afterEach(() => banc.serveur.fermer());

const appeler = async (action: string, corps: Champs = {}) => {
  const demande = { action, ...corps };
  return (await banc.demander('tresoriere', '/.netlify/functions/code-verrou', demande)).corps;
};
/**
 * Reads the settings record straight from the store, to compare what the devices learn with what
 * the actions answer.
 */
const reglage = () => banc.serveur.magasin.champs('reglagesCompte', DEMO.tresoriere)?.['code'];

it('le compte a un code, que ses appareils apprennent par ses réglages', async () => {
  expect(await appeler('etat')).toEqual({ defini: false, le: 0 });
  // Without a code, checking one answers `aucun` instead of counting a wrong try.
  expect(await appeler('verifier', { code: '2580' })).toEqual({ aucun: true });
  expect((await appeler('definir', { code: '1234' }))['code']).toBe('code-refuse');

  const { le } = await appeler('definir', { code: '2580' });
  expect(await appeler('verifier', { code: '2580' })).toEqual({ ok: true, le });
  expect(await appeler('etat')).toEqual({ defini: true, le });
  expect(reglage()).toEqual({ defini: true, le, retire: false });
  // The stored record must not contain the code in readable form.
  expect(
    JSON.stringify(banc.serveur.magasin.chercher({ collection: 'codesVerrou' })),
  ).not.toContain('2580');

  await appeler('retirer');
  expect(await appeler('verifier', { code: '2580' })).toEqual({ aucun: true });
  expect(reglage()).toMatchObject({ defini: false, retire: true });
  // After removal a new code is accepted without proof, since there is no current one left to
  // protect.
  expect(await appeler('definir', { code: '1470' })).toMatchObject({ ok: true });
});

it('changer de code demande l’actuel ou le mot de passe', async () => {
  await appeler('definir', { code: '2580' });
  // No proof, a wrong code, a wrong password. Only the second is a code try, so the account stays
  // below the three that would block it.
  const refus = [{}, { actuel: '9999' }, { mdp: 'autre chose 1' }];
  for (const preuve of refus) {
    expect((await appeler('definir', { code: '1470', ...preuve }))['code']).toBe('code-actuel');
  }
  expect(await appeler('definir', { code: '1470', actuel: '2580' })).toMatchObject({ ok: true });
  expect(await appeler('definir', { code: '3690', mdp: MDP_ESSAI })).toMatchObject({ ok: true });
  expect(await appeler('verifier', { code: '3690' })).toMatchObject({ ok: true });
});

it('trois codes faux bloquent tout jusqu’à une entrée par le mot de passe', async () => {
  await appeler('definir', { code: '2580' });
  // Three tries are allowed: the first error leaves 2, the second 1, the third blocks.
  expect(await appeler('verifier', { code: '0000' })).toEqual({ restant: 2 });
  expect(await appeler('verifier', { code: '0001' })).toEqual({ restant: 1 });
  expect(await appeler('verifier', { code: '0002' })).toEqual({ bloque: true });
  // Once blocked, even the right code is refused, both for opening and as proof for a change.
  expect(await appeler('verifier', { code: '2580' })).toEqual({ bloque: true });
  expect((await appeler('definir', { code: '1470', actuel: '2580' }))['code']).toBe('bloque');

  const { code, identifiant: id } = banc.comptes.tresoriere;
  // Signing in with the password lifts the block and keeps the code: 2580 works again.
  await banc.demander(null, '/api/v2/connexion', { code, id, mdp: MDP_ESSAI });
  expect(await appeler('verifier', { code: '2580' })).toMatchObject({ ok: true });
});

it('des essais envoyés ensemble ne contournent pas le compte', async () => {
  await appeler('definir', { code: '2580' });
  const codes = ['0000', '0001', '0002', '0003', '0004'];
  // Of five simultaneous errors only two may still announce tries left. If each call read the
  // counter before the others had written it, more would.
  const reponses = await Promise.all(codes.map((code) => appeler('verifier', { code })));
  expect(reponses.filter((r) => 'restant' in r)).toHaveLength(2);
  expect(await appeler('verifier', { code: '2580' })).toEqual({ bloque: true });
});
