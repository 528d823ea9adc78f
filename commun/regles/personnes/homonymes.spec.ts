/*
 * Checks that two members whose full names read alike both get a mark telling them apart, and that
 * a member with a different name gets none. The first Fatou Diop keeps matricule 12 throughout; a
 * case varies only the third record. `attendu` pairs the marks of those two, with undefined where
 * the map has no entry.
 */
import type { Membre } from '../enregistrements.ts';
import { reperesHomonymes } from './homonymes.ts';

const fatou = { prenom: 'Fatou', nom: 'Diop', tel: '77 123 45 67' };

it.each<[string, Omit<Membre, 'id'>, (string | undefined)[]]>([
  ['matricule', { ...fatou, matricule: '31' }, ['Mat. 12', 'Mat. 31']],
  ['sans matricule, son numéro', fatou, ['Mat. 12', '77 123 45 67']],
  [
    'd’un autre pays',
    { ...fatou, indicatif: '33', tel: '612345678' },
    ['Mat. 12', '+33 6 12 34 56 78'],
  ],
  [
    'casse, accents et blancs',
    { prenom: ' FATOU  Diôp ', matricule: '31' },
    ['Mat. 12', 'Mat. 31'],
  ],
  ['partie', { ...fatou, matricule: '31', actif: false }, ['Mat. 12', 'Mat. 31']],
  ['ni l’un ni l’autre', { prenom: 'Fatou', nom: 'Diop' }, ['Mat. 12', '']],
  ['supprimée pour de bon', { ...fatou, supprime: true }, [undefined, undefined]],
  ['un autre nom', { prenom: 'Fatou', nom: 'Diopp' }, [undefined, undefined]],
])('distingue Fatou Diop d’une autre : %s', (_cas, autre, attendu) => {
  const reperes = reperesHomonymes([
    { ...fatou, id: 'a', matricule: '12' },
    { id: 'b', prenom: 'Awa', nom: 'Diop' },
    { ...autre, id: 'c' },
  ]);
  expect([reperes.get('a'), reperes.get('c')]).toEqual(attendu);
  // Awa shares only the family name, and the comparison is on the whole name.
  expect(reperes.get('b')).toBeUndefined();
});
