/*
 * Checks which server messages reach the person: bare refusals become empty, explained ones are
 * kept, and known account codes win over the message sent with them.
 */
import { nettoyerErreurServeur, texteErreurCompte } from './erreurs.ts';

// Just the angle brackets go, not the tag names, and long texts stop at 200 signs.
it.each([
  ['Permission-denied', ''],
  ['accès refusé.', ''],
  ['Missing or insufficient permissions', ''],
  ['Accès refusé : groupe fermé', 'Accès refusé : groupe fermé'],
  [' <b>Trop tard</b> ', 'bTrop tard/b'],
  ['x'.repeat(300), 'x'.repeat(200)],
  [undefined, ''],
])('%s : « %s »', (texte, montre) => {
  expect(nettoyerErreurServeur(texte)).toBe(montre);
});

it.each([
  [{ code: 'identifiant-pris', message: 'Conflit' }, 'Cet identifiant est déjà utilisé'],
  [{ code: 'x', message: 'Matricule trop long' }, 'Matricule trop long'],
  // Un relais en panne n'explique rien.
  [{ code: 'erreur', message: 'Erreur' }, 'Enregistrement impossible'],
])('%o : « %s »', (erreur, montre) => {
  expect(texteErreurCompte(erreur)).toContain(montre);
});
