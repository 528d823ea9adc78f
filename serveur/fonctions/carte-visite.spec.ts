/*
 * Follows one visiting card from the issue of its token to its public check, then to its refusal
 * once the holder is no longer a manager.
 */
import type { Champs } from '../../commun/regles/documents.ts';
import { ouvrirBanc } from '../banc.ts';
import { GROUPES } from '../semence/index.ts';

test('la carte de visite se vérifie tant que le responsable est en fonction', async () => {
  const banc = await ouvrirBanc();
  const groupeId = GROUPES.dahira.id;
  const carte = (qui: string | null, corps: Champs) =>
    banc.demander(qui, '/.netlify/functions/carte-visite', { action: 'jeton', ...corps });
  const { uid } = banc.comptes.tresoriere;
  const { jeton } = (await carte('superviseur', { uid, groupeId })).corps;
  // Sixteen bytes in unpadded base64url make 22 characters.
  expect(jeton).toMatch(/^[\w-]{22}$/);
  expect((await carte('admin', { uid, groupeId })).corps).toEqual({ jeton });
  const membre = banc.comptes.membre.uid;
  // Two separate refusals: the card's subject is an ordinary member, then the person asking is
  // one.
  expect((await carte('admin', { uid: membre, groupeId })).statut).toBe(403);
  expect((await carte('membre', { uid, groupeId })).statut).toBe(403);

  const lire = (t = jeton) =>
    banc.demander(null, `/.netlify/functions/carte-visite?t=${String(t)}`);
  expect((await lire()).corps).toMatchObject({
    prenom: 'Awa',
    nom: 'Fall',
    fonction: 'Trésorier(e)',
    groupe: 'Dahira Nouroul Houda',
  });
  expect((await lire('A'.repeat(22))).statut).toBe(404);
  // Only the profile changes; the token stays stored, so the 404 comes from the check made again
  // at each reading.
  banc.serveur.magasin.ecrire([
    { collection: 'members', id: uid, type: 'update', data: { profil: 'membre' } },
  ]);
  expect((await lire()).statut).toBe(404);
});
