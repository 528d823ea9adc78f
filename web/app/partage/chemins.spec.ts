/*
 * Checks that cheminDuSite keeps an in-app path with its query and answers « / » to everything
 * else listed.
 */
import { cheminDuSite } from './chemins';

it.each([
  ['/g/accueil?verifier=wave', '/g/accueil?verifier=wave'],
  ['//hote.example/', '/'],
  ['/\\hote.example', '/'],
  ['/\t/hote.example', '/'],
  ['//', '/'],
  ['g/accueil', '/'],
  ['https://hote.example', '/'],
])('ouvre %j à %s', (chemin, attendu) => {
  expect(cheminDuSite(chemin, 'https://app.example')).toBe(attendu);
});
