/*
 * Covers how an item of the to-do list is recognised, marked as read and sorted. Times are small
 * numbers passed in by hand, and the `suivi` returned by one call feeds the next, as on successive
 * displays.
 */
import { type SuiviLecture, rangerAFaire, signatureElement, suiviLu } from './a-faire.ts';

it('reconnaît un élément changé, et ne note lu que ce qui est suivi', () => {
  expect(signatureElement({ titre: 'Retards', detail: '3 membres' })).toBe('Retards|3 membres');
  expect(signatureElement({ titre: 'Annonce', detail: 'dans 3 min', sig: '' })).toBe('');
  const suivi = { retards: { sig: 's', arrive: 1, lu: 0 } };
  expect(suiviLu(suivi, 'retards', 9)).toEqual({ retards: { sig: 's', arrive: 1, lu: 9 } });
  // `constructor` exists on every plain object by inheritance; only own keys count, so the same
  // object comes back.
  expect(suiviLu(suivi, 'constructor', 9)).toBe(suivi);
});

describe('ranger', () => {
  // The key is the first word: "a 4" keeps the key "a" but changes the signature.
  const de = (...titres: string[]) => titres.map((t) => ({ cle: t.split(' ')[0]!, titre: t }));
  const ordre = (brut: ReturnType<typeof de>, suivi: SuiviLecture, complet?: boolean) =>
    rangerAFaire(brut, suivi, 10, complet).elements.map(({ cle, lu }) => cle + (lu ? ' lu' : ''));

  it('met le nouveau d’abord, puis le dernier lu', () => {
    const premier = rangerAFaire(de('a', 'b', 'c', 'd'), {}, 1);
    expect(premier.elements.map(({ cle }) => cle)).toEqual(['a', 'b', 'c', 'd']);
    const suivi = suiviLu(suiviLu(premier.suivi, 'a', 5), 'c', 6);
    // "b" and "d" arrived together and keep their order; "c", read at 6, precedes "a", read at 5.
    expect(ordre(de('a', 'b', 'c', 'd'), suivi)).toEqual(['b', 'd', 'c lu', 'a lu']);
    // Le texte de « a » change : il redevient nouveau, et passe devant.
    expect(ordre(de('a 4', 'b', 'c', 'd'), suivi)).toEqual(['a', 'b', 'd', 'c lu']);
    expect(rangerAFaire(de('a', 'b', 'c', 'd'), suivi, 10).change).toBe(false);
  });

  it('finit de changer, même quand deux éléments ont la même clé', () => {
    const deux = de('a 1', 'a 2');
    const { suivi } = rangerAFaire(deux, {}, 1);
    expect(rangerAFaire(deux, suivi, 2).change).toBe(false);
  });

  it('oublie ce qui est parti, mais pas ce qui n’est pas encore arrivé', () => {
    const suivi = suiviLu(rangerAFaire(de('a', 'b'), {}, 1).suivi, 'b', 2);
    const partiel = rangerAFaire(de('a'), suivi, 3, false);
    // An incomplete answer keeps the entry of "b", though it is missing from the list.
    expect([partiel.suivi, partiel.change]).toEqual([suivi, false]);
    const entier = rangerAFaire(de('a'), suivi, 3);
    expect([Object.keys(entier.suivi), entier.change]).toEqual([['a'], true]);
  });
});
