/*
 * Checks how account settings reach a device: malformed fields are filtered out of a stored
 * document, then the valid ones are compared with what the device holds to decide what to remove
 * or declare. A last table covers the security in force on the device once the account's wishes
 * meet what it can do.
 */
import { effetsSecurite, lireReglages } from './regles-compte.ts';
import { securiteIci } from './verrou.ts';

it('ne garde que les réglages bien formés d’un document', () => {
  const lu = lireReglages({
    son: { actif: true, type: 'Déclic' },
    anim: { style: 'fluide', actif: false, autre: 1 },
    vibration: 'on',
    bio: false,
    code: { defini: false, le: '2000', retire: 'oui' },
    majLe: { __ts: 1 },
  });
  // `son` is gone because its type has a capital and an accent, and `vibration` because it is
  // text. In `code`, '2000' is converted to a number and 'oui' becomes false, since only true
  // counts as removed.
  expect(lu).toEqual({
    anim: { actif: false, style: 'fluide' },
    bio: false,
    code: { defini: false, le: 2000, retire: false },
  });
  // Comparées par leur JSON, deux valeurs égales ne doivent pas dépendre de l'ordre reçu.
  expect(JSON.stringify(lu.anim)).toBe('{"actif":false,"style":"fluide"}');
  // An array is an object in JavaScript, so it has to be refused explicitly.
  expect([null, [true], 'x'].map(lireReglages)).toEqual([{}, {}, {}]);
});

describe('ce que les réglages du compte demandent à l’appareil', () => {
  const rien = { retirerCle: false, declarerBio: false, retirerCode: false };
  const retire = { defini: false, le: 2000, retire: true };
  // The starting point asks for nothing: key present, biometrics on and confirmed by the server.
  // Rows change only the fields that matter.
  const ici = { cleBio: true, codeAppareil: null, bio: true, bioConnue: true, code: undefined };

  // The removal dates from 2000. The server time `srv` wins over the local `le` when present: 1000
  // is older and the code goes, 3000 is newer and it stays. Without `srv`, `le` decides, so 1999
  // goes.
  it.each([
    ['biométrie activée partout', {}, {}],
    ['coupée sur un autre appareil', { bio: false }, { retirerCle: true }],
    ['jamais déclarée', { bio: undefined }, { declarerBio: true }],
    ['changée ici, pas encore revenue', { bio: undefined, bioConnue: false }, {}],
    [
      'code retiré après celui d’ici',
      { codeAppareil: { le: 9, srv: 1000 }, code: retire },
      { retirerCode: true },
    ],
    ['code choisi ici après le retrait', { codeAppareil: { le: 9, srv: 3000 }, code: retire }, {}],
    [
      'code jamais confirmé, plus ancien',
      { codeAppareil: { le: 1999 }, code: retire },
      { retirerCode: true },
    ],
    [
      'code absent sans avoir été retiré',
      { codeAppareil: { le: 9 }, code: { ...retire, retire: false } },
      {},
    ],
  ])('%s', (_cas, change, effets) => {
    expect(effetsSecurite({ ...ici, ...change })).toEqual({ ...rien, ...effets });
  });
});

it.each([
  ['clé présente', { cleBio: true }, { bio: true, bioACreer: false }],
  ['clé à créer', {}, { bio: true, bioACreer: true }],
  ['création refusée ici', { bioRefusee: true }, { bio: false, bioACreer: false }],
  ['appareil sans biométrie', { bioDisponible: false }, { bio: false, bioACreer: false }],
])('sécurité en vigueur ici : %s', (_cas, change, attendu) => {
  // The account asks for both protections; the rows vary only what the device has or allows. The
  // code stays in force in each of them, although the device holds none.
  const compte = { bio: true, code: true };
  const ici = {
    cleBio: false,
    codeAppareil: false,
    compte,
    bioDisponible: true,
    bioRefusee: false,
  };
  expect(securiteIci({ ...ici, ...change })).toEqual({ ...attendu, code: true });
});
