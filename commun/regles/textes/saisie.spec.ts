import { entierDe, nettoyerSaisie } from './saisie.ts';

it('ôte d’un nom les signes interdits et les blancs des bouts', () => {
  expect(nettoyerSaisie('  <b>Awa "Diop`  ')).toBe('bAwa Diop');
  expect(nettoyerSaisie(null)).toBe('');
});

it('lit un montant écrit avec ses espaces et sa monnaie', () => {
  expect(['12 450 000 FCFA', 'aucun', null, 2017].map(entierDe)).toEqual([12_450_000, 0, 0, 2017]);
  // Collés d'un relevé, les centimes ne font pas cinq cent mille francs par mois.
  expect(['5 000,00 FCFA', '5000.00', '5.000'].map(entierDe)).toEqual([5000, 5000, 5000]);
});
