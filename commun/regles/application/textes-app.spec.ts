/*
 * Checks which text is shown for a key (server, catalogue or the key itself), how its variables
 * are filled, and how it is cut into plain and bold pieces.
 */
import { TEXTES_APP, morceauxTexte, texteApp } from './textes-app.ts';

it('une entrée du catalogue dit ses variables, s’il y en a', () => {
  const variables = (cle: string) => TEXTES_APP.find((e) => e.cle === cle)?.vars;
  expect(variables('inscription.exemple-autre')).toEqual(['type']);
  expect(TEXTES_APP.find((e) => e.cle === 'connexion.titre')).not.toHaveProperty('vars');
});

// Blank, numeric, null and undefined server values all fall back. « nouveau.texte » and « toString
// » are not in the catalogue: the first lives on its server text alone, the second shows its own
// key.
it.each([
  { cle: 'connexion.titre', surcharge: ' \n', texte: 'Connexion' },
  { cle: 'connexion.titre', surcharge: ' Entrer ', texte: ' Entrer ' },
  { cle: 'connexion.titre', surcharge: 12, texte: 'Connexion' },
  { cle: 'nouveau.texte', surcharge: 'Pour {type} et {autre}', texte: 'Pour $& {type} et {autre}' },
  { cle: 'toString', surcharge: undefined, texte: 'toString' },
  { cle: 'inscription.exemple-autre', surcharge: null, texte: 'Ex. $& {type} de Pikine' },
])('$cle, surcharge $surcharge : $texte', ({ cle, surcharge, texte }) => {
  // Une valeur qui ressemble à une variable ou à un motif de remplacement reste telle quelle.
  expect(texteApp(cle, { [cle]: surcharge }, { type: '$& {type}' })).toBe(texte);
});

it('laisse voir une variable sans valeur', () => {
  expect(texteApp('inscription.exemple-autre')).toBe('Ex. {type} de Pikine');
});

it.each([
  ['dans **5 minutes**, ou', ['dans ', '*5 minutes', ', ou']],
  ['**a****b**', ['*a', '*b']],
  ['un ** seul', ['un ** seul']],
  ['****', ['****']],
  ['', []],
])('coupe « %s »', (texte, morceaux) => {
  // A leading « * » stands for `gras`, so one string checks both fields of a piece.
  expect(morceauxTexte(texte).map((m) => (m.gras ? '*' : '') + m.t)).toEqual(morceaux);
});
