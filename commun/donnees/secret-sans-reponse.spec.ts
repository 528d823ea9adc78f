/*
 * Checks SecretSansReponse against a small fake server: `place` holds the account's password and
 * `essais` logs every current password sent. `choisir` plays one change and resolves to 'fait' or
 * to the error code, so the tests compare plain strings. With `perdue`, the server takes the new
 * password and the call still fails as a network error.
 */
import { ErreurApi, erreurReseau, mdpRefuse } from './erreur-api';
import { SecretSansReponse } from './secret-sans-reponse';

const FAUX = new ErreurApi('auth/invalid-credential', 'Mot de passe actuel incorrect', 401);
const FAIBLE = new ErreurApi('mdp-refuse', 'Trop court', 400);

/** Le mot de passe du compte ; le serveur le change, même quand sa réponse se perd. */
let place: string;
let essais: string[];
let secret: SecretSansReponse;
beforeEach(() => {
  place = 'ancien';
  essais = [];
  secret = new SecretSansReponse();
});

const choisir = (nouveau: string, { perdue = false, uid = 'awa', actuel = 'ancien' } = {}) =>
  secret
    .changer(
      { uid, actuel, nouveau },
      (donne) => {
        essais.push(donne);
        if (donne !== place) return Promise.reject(FAUX);
        if (nouveau.length < 4) return Promise.reject(FAIBLE);
        place = nouveau;
        return perdue ? Promise.reject(erreurReseau()) : Promise.resolve('fait');
      },
      mdpRefuse,
    )
    .catch((cause: ErreurApi) => cause.code);

it('après une réponse perdue, le même actuel laisse en choisir un autre', async () => {
  expect(await choisir('premier', { perdue: true })).toBe('reseau');
  // 'ancien' is refused, then 'premier' passes as the current password and 'x' fails for being
  // under four characters. That refusal must leave 'premier' remembered, as the next call depends
  // on it.
  expect(await choisir('x')).toBe('mdp-refuse');
  expect(await choisir('second', { perdue: true })).toBe('reseau');
  expect(await choisir('troisième')).toBe('fait');
  expect(place).toBe('troisième');
});

it.each([
  { cas: 'un autre actuel', options: { actuel: 'deviné' }, essaye: ['deviné'] },
  { cas: 'un autre compte', options: { uid: 'ibra' }, essaye: ['ancien'] },
])('$cas ne profite pas du secret gardé', async ({ options, essaye }) => {
  await choisir('premier', { perdue: true });
  essais = [];
  expect(await choisir('second', options)).toBe(FAUX.code);
  expect(essais).toEqual(essaye);
});

it('le secret gardé ne s’essaie qu’une fois', async () => {
  await choisir('premier', { perdue: true });
  place = 'changé ailleurs';
  essais = [];
  expect([await choisir('second'), await choisir('second')]).toEqual([FAUX.code, FAUX.code]);
  // The first call tries 'ancien', then 'premier'. Both are refused, which drops the kept secret,
  // so the second call sends 'ancien' alone.
  expect(essais).toEqual(['ancien', 'premier', 'ancien']);
});
