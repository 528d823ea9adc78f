/*
 * Pins how a template is filled and how a replacement text is refused; the refusal table follows
 * the order of the checks, because the first defect found is the one reported.
 */
import { erreurModele, remplirModele } from './modeles.ts';

it('remplit en un passage et laisse voir les variables sans valeur', () => {
  // 0 is a real value and prints, while undefined counts as none.
  const valeurs = { prenom: 'Awa {groupe} $&', groupe: 'Dahira', annee: 0, nom: undefined };
  expect(
    remplirModele('{prenom}, {groupe} {annee} {nom} {inconnu} {constructor} {prénom}', valeurs),
  ).toBe('Awa {groupe} $&, Dahira 0 {nom} {inconnu} {constructor} {prénom}');
});

it.each([
  ['  ', 'Le texte est vide.'],
  ['a'.repeat(1001), '1000 caractères au plus.'],
  ['{prenom} <b>', 'Les signes < > ` ne sont pas permis.'],
  ['Bonjour {prenom', 'Une variable est mal écrite : {prenom}, {groupe}…'],
  ['Bonjour {prénom}', 'Une variable est mal écrite : {prenom}, {groupe}…'],
  ['{x} {prenom} {y} {x}', 'Variable inconnue : {x}, {y}.'],
  ['Bonjour {prenom}', ''],
])('le texte « %.20s » donne « %s »', (texte, erreur) => {
  expect(erreurModele(texte, ['prenom'])).toBe(erreur);
});
