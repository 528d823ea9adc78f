/*
 * Checks that names saved beside a payment or a decision give way to the name now on the member's
 * record, and that an author or treasurer who is not found keeps the saved text.
 */
import { nommerAuteurs, tresorierDuPaiement } from './signataires.ts';

it('chaque auteur se lit sous son nom d’aujourd’hui, aussi profond soit-il ; le reste ne bouge pas', () => {
  const awa = { id: 'awa', prenom: 'Awa', nom: 'Fall' };
  const faux = { par: 'awa', parNom: 'Mamadou Ndiaye' };
  const remis = { par: 'parti', parNom: 'Ibra Sow' };
  const pret = { decision: { ...faux, le: 3 }, remboursements: [{ ...faux, montant: 5 }], remis };
  const lu = nommerAuteurs([pret], [awa])[0]!;
  expect([lu.decision.parNom, lu.remboursements[0]?.parNom]).toEqual(['Awa Fall', 'Awa Fall']);
  expect(lu.remis).toBe(remis);
  // A second pass finds the names already right, so it must hand back the very same object, not an
  // equal copy.
  expect(nommerAuteurs(lu, [awa])).toBe(lu);
  expect(nommerAuteurs(undefined, [awa])).toBeUndefined();
});

it.each([
  [null, ''],
  [{ tresorierId: 'awa', tresorier: 'Ancien nom' }, 'Awa Diop'],
  [{ tresorierId: 'parti', tresorier: ' awa diop ' }, 'Awa Diop'],
  [{ tresorier: 'DIOP' }, 'Awa Diop'],
  [{ tresorier: 'Modou Fall' }, 'Modou Fall'],
  [{ tresorier: ' ' }, ''],
])('reçu par %o : « %s »', (paiement, nom) => {
  const awa = { id: 'awa', prenom: 'Awa', nom: 'Diop' };
  expect(tresorierDuPaiement(paiement, [awa])).toBe(nom);
});
