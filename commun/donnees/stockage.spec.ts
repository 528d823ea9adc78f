/*
 * Checks the device storage helpers, along with the sentences shown for failed calls. Reads must
 * fall back to null or 0 and writes must stay silent, even when the browser's storage throws. Both
 * stores are emptied before each test, and the spies on Storage are lifted after it.
 */
import {
  ecrireJson,
  garderSessionParDefaut,
  lireJson,
  lireNombre,
  rechargementVoulu,
} from './stockage';
import { texteErreurAppel } from './texte-erreur';

describe('stockage de l’appareil', () => {
  beforeEach(() => [localStorage, sessionStorage].forEach((magasin) => magasin.clear()));
  afterEach(() => vi.restoreAllMocks());

  it('lit vide ce qui manque, est illisible ou refusé', () => {
    // Three roads to null: 'null' parses to it, '{mal' makes JSON.parse throw, and the absent 'z'
    // is read as an empty text, which does not parse either. For 'c', Number('abc') is NaN, turned
    // into 0.
    localStorage.setItem('a', 'null');
    localStorage.setItem('b', '{mal');
    localStorage.setItem('c', 'abc');
    expect([lireJson('a'), lireJson('b'), lireJson('z'), lireNombre('c')]).toEqual([
      null,
      null,
      null,
      0,
    ]);
    vi.spyOn(Storage.prototype, 'getItem').mockImplementation(() => {
      throw new Error('refusé');
    });
    vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
      throw new Error('plein');
    });
    // Must not throw although setItem does: the value is simply lost.
    ecrireJson('a', { x: 1 });
    expect(lireJson('a')).toBeNull();
  });

  it('n’efface que la zone demandée', () => {
    ecrireJson('a', 1);
    ecrireJson('a', 2, 'session');
    // Writing null removes the key, here in the tab's store only; the 1 kept under the same name
    // on the device stays.
    ecrireJson('a', null, 'session');
    expect([lireJson('a'), lireJson('a', 'session')]).toEqual([1, null]);
  });

  it('efface la marque de vie avant un rechargement voulu', () => {
    sessionStorage.setItem('wonsara_vivant', '{}');
    rechargementVoulu();
    expect(sessionStorage.getItem('wonsara_vivant')).toBeNull();
  });

  it.each([
    [{ code: 'reseau' }, 'Le serveur ne répond pas : réessayez dans un instant'],
    [{ code: 'permission-denied', message: '' }, 'Erreur du serveur'],
    [{ code: 'x', message: 'Code déjà pris' }, 'Code déjà pris'],
    [null, 'Erreur du serveur'],
  ])('dit l’échec %j', (erreur, phrase) => expect(texteErreurAppel(erreur)).toBe(phrase));

  // `installee` is false throughout, so only the quick access decides. The uid is compared as
  // text, so 12 matches '12', but `rapide` must be the boolean true: the text 'true' is not
  // enough.
  it.each([
    [{ rapide: true, uid: 12 as unknown as string }, '12', true],
    [{ rapide: 'true' as unknown as boolean, uid: '12' }, '12', false],
    [{ rapide: true, uid: '13' }, '12', false],
    [null, '12', false],
  ])('garde la session de %j pour %s : %s', (acces, uid, attendu) =>
    expect(garderSessionParDefaut(acces, uid, false)).toBe(attendu),
  );
});
