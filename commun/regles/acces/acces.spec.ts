/*
 * Pins down the pure rules behind the access screens: group code formatting, waits after failed
 * sign-ins, prefilled fields, password and e-mail checks, and links. The functions take the clock
 * as an argument and return new values, so the tests pass fixed milliseconds and feed one result
 * into the next call. Links are checked both ways, built by lienConnexion and then read back by
 * accesDuLien.
 */
import {
  accesDeLaSuite,
  accesDuLien,
  codeGroupeValide,
  emailValide,
  type EssaisConnexion,
  formaterCode,
  formaterCodeSaisi,
  imposerAttente,
  lienAcces,
  lienConnexion,
  minutesSecondes,
  noterEchec,
  preremplissage,
  reglesMdp,
  secondesRestantes,
} from './acces.ts';

// The first three kept characters must all be letters before a hyphen appears: « d4h » loses its
// digit, leaves two letters, and stops at « DH ». After the hyphen, four characters are kept, so
// the 9 of « 7k3m9 » falls.
it.each([
  [undefined, ''],
  ['dah', 'DAH-'],
  ['d4h', 'DH'],
  [' dah 7k3m9 ', 'DAH-7K3M'],
  ['DAH—7k!', 'DAH-7K'],
])('matricule %j : %j', (tape, attendu) => expect(formaterCode(tape)).toBe(attendu));

// « | » marque le curseur, avant et après la frappe.
it.each([
  ['troisième lettre : le tiret vient, le curseur après lui', 'DA', 'DAh|', 'DAH-|'],
  ['premier chiffre', 'DAH-', 'DAH-7|', 'DAH-7|'],
  ['effacer le chiffre : le curseur passe devant le tiret', 'DAH-7', 'DAH-|', 'DAH|-'],
  ['reprendre devant le tiret', 'DAH-', 'DAH8|-', 'DAH-8|'],
  ['effacer le tiret', 'DAH-', 'DAH|', 'DAH|'],
  ['reprendre après le tiret effacé', 'DAH', 'DAH7|', 'DAH-7|'],
  ['corriger au milieu', 'DAH-7K3M', 'DAH-7|3M', 'DAH-7|3M'],
  ['coller un code entier', '', 'dah7k3m|', 'DAH-7K3M|'],
])('frappe, %s', (_cas, avant, tape, attendu) => {
  // The bar's index is the caret, and removing it gives the typed text. For « DAh| » after « DA »,
  // three characters precede the caret, which stops at 3 and then steps over the new hyphen to 4.
  // For « DAH-| » after « DAH-7 », the text got shorter, so the caret stays at 3.
  const { valeur, curseur } = formaterCodeSaisi(tape.replace('|', ''), tape.indexOf('|'), avant);
  expect(`${valeur.slice(0, curseur)}|${valeur.slice(curseur)}`).toBe(attendu);
});

it('un matricule est complet dès un caractère après le tiret, et au plus quatre', () => {
  const valides = ['DAH-', ' dah-7k3m ', 'DAH-7', 'DAH-7K3M9', 'DA-7K3M'].map(codeGroupeValide);
  expect(valides).toEqual([false, true, true, false, false]);
});

it('l’attente commence au cinquième essai manqué, double, et s’arrête à un quart d’heure', () => {
  let essais: EssaisConnexion = {};
  // Failures accumulate in essais while the clock stays at 1000, so the full wait is read back.
  // The fifth gives 30 × 2⁰ = 30 s, the ninth 30 × 2⁴ = 480 s; the tenth would give 960 s and is
  // capped at 900.
  const attentes = Array.from({ length: 12 }, () => {
    essais = noterEchec(essais, 1000);
    return secondesRestantes(essais, 1000);
  });
  expect(attentes).toEqual([0, 0, 0, 0, 30, 60, 120, 240, 480, 900, 900, 900]);
  // Une attente imposée ne raccourcit jamais celle qui court.
  expect(secondesRestantes(imposerAttente(essais, 60, 1000), 1000)).toBe(900);
  // 200 ms remain, rounded up to 1: the count reaches 0 only once the wait is really over.
  expect(secondesRestantes(essais, 1000 + 899_800)).toBe(1);
  expect([900, 65, 9].map(minutesSecondes)).toEqual(['15:00', '1:05', '0:09']);
});

it.each([
  ['responsable', { code: 'dah7k3m', identifiant: '77', gestion: true }, 'DAH-7K3M', '77'],
  ['accès accepté', { code: 'DAH-7K3M', identifiant: '77', rapide: true }, 'DAH-7K3M', '77'],
  ['accès refusé', { identifiant: '77', rapide: false }, 'TON-9', ''],
  ['rien de gardé', null, 'TON-9', ''],
])('préremplit la connexion : %s', (_cas, acces, code, identifiant) => {
  // gestion alone is enough to show the identifier, without rapide. After a refusal the identifier
  // is hidden, and the missing code falls back to the one kept apart, « TON-9 ».
  expect(preremplissage(acces, 'TON-9')).toEqual({ code, identifiant });
});

it('coche les règles du mot de passe', () => {
  expect(reglesMdp('abcdefg1', '')).toEqual({ long: true, mix: true, pareil: false });
  // Eight characters satisfy the length, but « é » is outside a-z, so the letter rule stays
  // unticked.
  expect(reglesMdp('éééé1234', 'éééé1234')).toEqual({ long: true, mix: false, pareil: true });
  // Two empty fields are equal, yet must not count as a confirmed password.
  expect(reglesMdp('', '').pareil).toBe(false);
});

it.each([
  ['awa@exemple.sn', true],
  ['awa@exemple.s', false],
  ['awa@exemple.s3n', false],
  ['awa ba@exemple.sn', false],
  [undefined, false],
])('e-mail %j : %j', (email, attendu) => expect(emailValide(email)).toBe(attendu));

it('un lien de connexion se relit comme il a été fait', () => {
  expect(lienConnexion('https://w.test//')).toBe('https://w.test/connexion');
  const lien = lienConnexion('https://w.test/', 'dah7k3m', '+221 70 123 45 67');
  // In a query, a raw « + » would read back as a space; URLSearchParams writes it %2B and turns
  // spaces into « + », so the phone number survives the round trip.
  expect(lien).toBe('https://w.test/connexion?code=DAH-7K3M&id=%2B221+70+123+45+67');
  const { searchParams } = new URL(lien);
  expect(accesDuLien(searchParams.get('code'), searchParams.get('id'))).toEqual({
    code: 'DAH-7K3M',
    identifiant: '+221 70 123 45 67',
  });
  expect(lienAcces('https://w.test/', 'dah7k3m')).toBe('https://w.test/acces?code=DAH-7K3M');
});

it.each([
  ['(70) 123.45-67', true],
  ['awa.ndiaye2', true],
  ['awa+caisse@mail.exemple.sn', true],
  ['awa ndiaye', false],
  ['<b>awa</b>', false],
  ['.awa', false],
])('un lien peut porter l’identifiant « %s » : %j', (id, garde) => {
  // Three shapes pass: a phone number of 7 to 15 digits, an e-mail, or a plain name starting with
  // a letter or digit. Anything else becomes an empty string, never a trimmed-down version.
  expect(accesDuLien('', id).identifiant).toBe(garde ? id : '');
});

it('après une suppression de compte, ne garde que l’accès de celui qui prend la suite', () => {
  const acces = { uid: 'u1', code: 'DAH-1111', identifiant: '77', gestion: true };
  expect(accesDeLaSuite(acces, { uid: 'u1', code: ' ton-22222 ' })).toEqual({
    code: 'TON-22222',
    acces: { ...acces, code: 'TON-22222' },
  });
  // Server codes follow a wider pattern than typed ones, so « AB-123 » passes with two letters.
  // The uid differs, so the code is kept but the former account's access is dropped.
  expect(accesDeLaSuite(acces, { uid: 'u2', code: 'AB-123' })).toEqual({
    code: 'AB-123',
    acces: null,
  });
  const rien = { code: null, acces: null };
  // Two characters after the hyphen are below the minimum of three: neither code nor access is
  // kept, even for the same uid.
  expect(accesDeLaSuite(acces, { uid: 'u1', code: 'DAH-12' })).toEqual(rien);
  expect(accesDeLaSuite(acces, null)).toEqual(rien);
});
