/*
 * Exercises the payment rules from the group's settings down to a single member's choices. The
 * first tests turn those settings into online means and recordable modes. The middle one feeds the
 * months held by pending payments into the list of months still payable, so the two results must
 * agree on group and year. The last ones cover the limits on event payments, online amounts and
 * requests to change a monthly amount.
 */
import {
  actionDemandeMontant,
  erreurMontantEnLigne,
  evenementPayableEnLigne,
  modesPaiementGroupe,
  moisAPayer,
  moisEnVerificationDe,
  moyensEnLigne,
  moyensEnLigneDuMembre,
} from './moyens-paiement.ts';

const groupe = (paiementEnLigne: object) => ({ paiementEnLigne });
/**
 * The filter drops 'free' and the empty string and keeps the order of the rest, which leaves
 * 'wave' and 'om-lien'.
 */
const enLigne = groupe({ actif: true, moyens: ['wave', 'free', '', 'om-lien'] });
/**
 * Ten characters once the spaces are removed, the shortest length compteVirement accepts; the
 * "compte trop court" case has nine.
 */
const rib = 'SN01 2345 67';

it('ne propose en ligne que ce que le groupe a activé', () => {
  expect(moyensEnLigne(enLigne)).toEqual(['wave', 'om-lien']);
  expect(moyensEnLigne(groupe({ moyens: ['wave'] }))).toEqual([]);
  expect(moyensEnLigneDuMembre(enLigne, { montant: 0 })).toEqual([]);
  expect(moyensEnLigneDuMembre(enLigne, { montant: 500 })).toEqual(['wave', 'om-lien']);
});

it.each([
  { cas: 'rien', reglages: {}, modes: ['Espèces'] },
  {
    cas: 'tout',
    reglages: { moyens: ['om'], waves: [{ lien: 'x' }], virement: { actif: true, rib } },
    modes: ['Wave', 'Orange Money', 'Espèces', 'Virement Bancaire'],
  },
  {
    cas: 'un lien vide cache l’ancien',
    reglages: { waves: [{ lien: '' }], wave: { lien: 'x' } },
    modes: ['Espèces'],
  },
  { cas: 'ancien lien', reglages: { waves: [], wave: { lien: 'x' } }, modes: ['Wave', 'Espèces'] },
  {
    cas: 'compte trop court',
    reglages: { virement: { actif: true, rib: 'SN01 2345 6' } },
    modes: ['Espèces'],
  },
])('modes à enregistrer, $cas', ({ reglages, modes }) => {
  expect(modesPaiementGroupe(groupe(reglages))).toEqual(modes);
});

it("offre les mois de l'exercice courant que rien ne retient", () => {
  // Month index 1 is February. With years starting at index 9, October, this date still belongs to
  // 2025.
  const date = new Date(2026, 1, 20);
  // Octobre counts as taken even for an amount of 1. The second row is dated before October 2025,
  // so it belongs to the previous year and leaves Novembre payable; the third belongs to another
  // member.
  const cotisations = [
    { id: '1', membreId: 'a', date: '2025-10-03', mois: 'Octobre', montant: 1 },
    { id: '2', membreId: 'a', date: '2025-09-03', mois: 'Novembre', montant: 500 },
    { id: '3', membreId: 'b', date: '2025-12-03', mois: 'Décembre', montant: 500 },
  ];
  const paiement = {
    type: 'cotisation',
    statut: 'en_attente',
    groupeId: 'g',
    annee: 2025,
    preuve: {},
  };
  const verification = moisEnVerificationDe(
    [
      { ...paiement, id: '1', mois: ['Janvier', 'constructor'] },
      { ...paiement, id: '2', mois: ['Mars'], preuve: null },
      { ...paiement, id: '3', mois: ['Mars'], annee: 2024 },
      { ...paiement, id: '4', mois: ['Mars'], groupeId: 'h' },
    ],
    'g',
    2025,
  );
  // 'constructor' goes because names are matched against MOIS. The three Mars payments fail on
  // proof, year and group in turn.
  expect([...verification]).toEqual(['Janvier']);
  const mois = moisAPayer({ id: 'a' }, cotisations, 2025, date, verification, 9);
  expect(mois.slice(0, 4)).toEqual(['Novembre', 'Décembre', 'Février', 'Mars']);
  // Twelve months less Octobre, paid, and Janvier, under verification.
  expect(mois).toHaveLength(10);
  expect(moisAPayer({ id: 'a' }, cotisations, 2024, date, verification, 9)).toEqual([]);
});

it.each([
  { montant: 10_000, verse: 9_999, date: '2026-03-10', attendu: true },
  { montant: 10_000, verse: 10_000, date: '2026-03-10', attendu: false },
  { montant: 0, verse: 0, date: '2026-03-10', attendu: true },
  { montant: 0, verse: 100, date: '2026-03-10', attendu: false },
  { montant: 10_000, verse: 0, date: '2026-03-09', attendu: false },
  { montant: 10_000, verse: 0, date: '2026-03-10', actif: false, attendu: false },
])('événement payable en ligne : %o', ({ montant, verse, date, actif, attendu }) => {
  const payable = evenementPayableEnLigne(
    enLigne,
    { actif },
    { montant, date },
    verse,
    '2026-03-10',
  );
  expect(payable).toBe(attendu);
});

it.each([
  [NaN, 'Indiquez le montant à verser.'],
  [99, '100 FCFA au moins.'],
  [100, ''],
  [5_000_000, ''],
  [5_000_001, '5\u00a0000\u00a0000\u00a0FCFA au plus.'],
])('montant en ligne %d : %s', (montant, attendu) => {
  // Both bounds are inclusive, and NaN is caught first because it would pass either comparison
  // unnoticed.
  expect(erreurMontantEnLigne(montant)).toBe(attendu);
});

it.each([
  { demande: 7000, saisi: '8000', attendu: 'remplacer' },
  { demande: 7000, saisi: '7000', attendu: 'annuler' },
  { demande: 7000, saisi: 5000, attendu: 'annuler' },
  { demande: '', saisi: 8000, attendu: 'envoyer' },
  { demande: null, saisi: 5000, attendu: null },
  { demande: null, saisi: '', attendu: null },
])('demande de $demande, saisie de $saisi : $attendu', ({ demande, saisi, attendu }) => {
  const membre = { montant: 5000, demandeMontant: { montant: demande as number } };
  // The current amount is 5000, so typing 5000 against a request for 7000 changes nothing and
  // offers to cancel it.
  expect(actionDemandeMontant(membre, saisi)).toBe(attendu);
});
