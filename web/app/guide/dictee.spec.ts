/*
 * Checks the dictation rules on plain strings, with no microphone: merging heard fragments,
 * choosing the pause that ends a sentence, and preparing text for reading aloud.
 */
import { DELAIS_ECOUTE, delaiSilence, fusionnerDictee, memesMots, texteParle } from './dictee';

// In the second row the fragments share two words, « payer la », so only « cotisation » is
// appended. An overlap of one word is not cut.
it.each([
  [['je veux', 'je veux payer', 'Je veux payer.'], 'Je veux payer.'],
  [['je veux payer la', 'payer la cotisation'], 'je veux payer la cotisation'],
  [['je veux payer', 'veux payer'], 'je veux payer'],
  [['payer', 'de novembre'], 'payer de novembre'],
  [['  ', 'Awa   Diop', '…', 'a payé'], 'Awa Diop a payé'],
  [[], ''],
])('%j se lit « %s »', (morceaux, phrase) => {
  expect(fusionnerDictee(morceaux)).toBe(phrase);
});

it('attend plus longtemps après un mot qui annonce une suite', () => {
  // Only the last piece counts: « d' » gives d and « jusqu'à » gives a, both linking words, while
  // « l'eau » gives eau.
  const suite = ['Awa a payé avec', 'jusqu’à', "jusqu'à", "l'argent d'", 'Euh…'];
  expect(suite.map(delaiSilence)).toEqual(suite.map(() => DELAIS_ECOUTE.silenceSuite));
  expect(['je paie demain', '', "l'eau"].map(delaiSilence)).toEqual(
    Array.from({ length: 3 }, () => DELAIS_ECOUTE.silence),
  );
  expect([memesMots('Déjà payé ?', 'deja paye'), memesMots('payé', 'payé mars')]).toEqual([
    true,
    false,
  ]);
});

it('dit les montants en un seul nombre', () => {
  expect(texteParle('Mars\u00a0: 10\u00a0000\u00a0FCFA · Awa\n• 2\u202f500')).toBe(
    'Mars : 10000 francs CFA , Awa , 2500',
  );
});
