/*
 * Checks base64url on bytes whose plain base64 holds « + » and « / », then sizes of data addresses
 * with two, zero and one padding signs.
 */
import { deB64u, octetsDataUrl, versB64u } from './base64.ts';

it('écrit et relit du base64url sans « = »', () => {
  const octets = new Uint8Array([251, 255, 254, 0]);
  expect(versB64u(octets)).toBe('-__-AA');
  expect(deB64u('-__-AA')).toEqual(octets);
});

it.each([
  ['Wonsara', 7],
  ['Wonsar', 6],
  ['Wonsa', 5],
])('compte les octets de « %s »', (texte, octets) => {
  expect(octetsDataUrl(`data:;base64,${btoa(texte)}`)).toBe(octets);
});
