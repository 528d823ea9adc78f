/*
 * Checks the built-in group types, the cleaning of the list sent by the server and the sales
 * points drawn from a type's functions. Server types come first, followed by the built-in ones
 * they do not replace.
 */
import { argumentaireType } from '../acces/argumentaire.ts';
import { TYPES_GROUPE, cheminImageTuvo, libelleType, normaliserTypes } from './types-groupe.ts';

const ids = (source: unknown) => normaliserTypes(source).map((t) => t.id);
const INTEGRES = ['dahira', 'association', 'tontine', 'personnel'];

it('ouvre ce que chaque type intégré promet', () => {
  const ouvertes = TYPES_GROUPE.map(({ prefixe, fonctions }) => [
    prefixe,
    Object.values(fonctions)
      .map((f) => (f ? '1' : '0'))
      .join(''),
  ]);
  // Each digit is one function, in the order the object declares them, so adding or moving a
  // function changes all four strings. Dahira and association differ only at the fourteenth.
  expect(ouvertes).toEqual([
    ['DAH', '11111111111110000'],
    ['ASS', '11111111111111000'],
    ['TON', '11001001111110100'],
    ['PER', '00000000001110011'],
  ]);
});

describe('liste du serveur', () => {
  it('garde les types intégrés dont il n’a pris ni l’id ni le préfixe', () => {
    const daara = { id: 'dahira', nom: 'Daara', prefixe: 'DAH' };
    expect(ids([daara])).toEqual(INTEGRES);
    // The entry gives no fonctions, so it takes those of the built-in type with the same id.
    expect(normaliserTypes([daara])[0]).toMatchObject({
      nom: 'Daara',
      fonctions: TYPES_GROUPE[0]!.fonctions,
    });
    // A new id with the prefix DAH still pushes out the built-in dahira, since either match is
    // enough.
    expect(ids({ types: [{ ...daara, id: 'daara' }] })).toEqual(['daara', ...INTEGRES.slice(1)]);
    expect([null, 'x', {}, { types: 3 }].map(ids)).toEqual([
      INTEGRES,
      INTEGRES,
      INTEGRES,
      INTEGRES,
    ]);
  });

  it('écarte les entrées fausses sans prendre leur place, et n’en lit que 20', () => {
    const bonne = { id: 'club', nom: 'Club', prefixe: 'clu' };
    const fausses = [
      null,
      { ...bonne, nom: '<>' },
      { ...bonne, id: '1a' },
      { ...bonne, prefixe: 'CL' },
    ];
    // The false entries reserve neither the id club nor the prefix, so the good one after them is
    // kept. The last is dropped because its prefix is already taken.
    expect(ids([...fausses, bonne, { ...bonne, id: 'autre' }])).toEqual(['club', ...INTEGRES]);
    // Unusable entries count towards the limit: these twenty use it up and the good one, in 21st
    // place, is never read.
    const remplie = Array.from({ length: 20 }, () => null);
    expect(ids([...remplie, bonne])).toEqual(INTEGRES);
  });

  it('nettoie les textes et n’éteint une fonction que sur « faux »', () => {
    // Only the angle brackets go, not the tag names, hence "bclub/b". The 0 and the null are not
    // false, so both leave their switch on, and an image name containing a path becomes null.
    const [type] = normaliserTypes([
      {
        id: 'CLUB',
        prefixe: 'CLU',
        nom: ' Le <b>club</b> \n d’ici ',
        actif: 0,
        tuvo: { icone: '../x.png', debout: 'salut-1.png' },
        fonctions: { tontine: null, evenements: false },
      },
    ]);
    expect(type).toMatchObject({
      id: 'club',
      nom: 'Le bclub/b d’ici',
      actif: true,
      tuvo: { icone: null, debout: 'salut-1.png' },
      fonctions: { tontine: true, evenements: false, prets: false, membres: true },
    });
  });
});

it('nomme un type et son image', () => {
  expect(libelleType(TYPES_GROUPE[0]!)).toBe('Dahira (DAH-…)');
  // A name with a path in it is replaced by a default image for the pose asked.
  expect(cheminImageTuvo('a/../b.png', 'debout')).toBe('tuvo/galerie/djellaba-salue-debout.webp');
  expect(cheminImageTuvo('b.png', 'icone')).toBe('tuvo/galerie/b.png');
});

it('vante ce que le type ouvre', () => {
  const [dahira, association, tontine, personnel] = TYPES_GROUPE;
  expect(argumentaireType(dahira)).toEqual({
    titre: 'Les cotisations de votre dahira, claires pour tous.',
    points: [
      'Membres, cotisations, dépenses et événements',
      'Rappels WhatsApp et notifications',
      'Paiement en ligne par Wave et Orange Money',
    ],
  });
  expect(argumentaireType(association).points[1]).toBe('Prêts aux membres et remboursements');
  expect(argumentaireType(tontine).points[2]).toBe('Paiement par Wave et Orange Money');
  expect(argumentaireType(personnel).points[0]).toBe('Entrées, dépenses et solde, mois par mois');
  const sobre = {
    ...dahira!.fonctions,
    messages: false,
    paiementEnLigne: false,
    evenements: false,
  };
  // A blank name reads as "groupe", and the points for functions that are off disappear, leaving
  // two instead of three.
  expect(argumentaireType({ nom: ' ', fonctions: sobre })).toEqual({
    titre: 'Les cotisations de votre groupe, claires pour tous.',
    points: ['Membres, cotisations et dépenses', 'Cartes de membre et reçus'],
  });
});
