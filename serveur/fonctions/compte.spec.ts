import { MDP_ESSAI, ouvrirBanc } from '../banc.ts';
import { GROUPES } from '../semence/index.ts';

test('un groupe sans matricule en reçoit un, qui ne change plus', async () => {
  const banc = await ouvrirBanc();
  const { id: groupeId, code } = GROUPES.dahira;
  const demander = (qui: string) =>
    banc.demander(qui, '/.netlify/functions/compte', { action: 'codeGroupe', groupeId });
  expect((await demander('admin')).corps).toEqual({ code });
  const data = { code: { __fv: 'delete' } };
  banc.serveur.magasin.ecrire([{ collection: 'groupes', id: groupeId, type: 'update', data }]);
  expect((await demander('tresoriere')).statut).toBe(403);
  const { corps } = await demander('admin');
  expect(corps['code']).toMatch(/^DAH-[2-9A-Z]{4}$/);
  expect(banc.serveur.magasin.champs('groupes', groupeId)?.['code']).toBe(corps['code']);
  expect(
    await banc.demander(null, '/api/v2/connexion', {
      code: corps['code'],
      id: banc.comptes.membre.identifiant,
      mdp: MDP_ESSAI,
    }),
  ).toMatchObject({ statut: 200 });
});
