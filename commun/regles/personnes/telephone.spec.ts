/*
 * Pins down how phone text becomes a dialling code plus national digits, and what the display,
 * validation, duplicate, contact and currency rules make of the result. Most cases are tables
 * giving the raw text, the default code and the expected outcome, so a row shows which code wins.
 * The real `PAYS` list is used instead of a fixture, so editing it can change the expected counts
 * and search results. The tests share no changing state and can run in any order.
 */
import type { Membre } from '../enregistrements.ts';
import { PAYS } from './pays.ts';
import {
  INDICATIFS_CONNUS,
  chercherPays,
  deviseDe,
  doublonTelephone,
  erreurTelephone,
  lireTelephone,
  normaliserSaisieTel,
  numeroComplet,
  telAffiche,
  telEtIndicatif,
  telephonesDistincts,
  texteDoublonTel,
} from './telephone.ts';

it('lit 180 pays et 178 indicatifs, dont aucun ne commence un autre', () => {
  expect(PAYS).toHaveLength(180);
  expect(PAYS).toContainEqual({ n: 'La Réunion, Mayotte', c: '262' });
  expect(INDICATIFS_CONNUS).toHaveLength(178);
  // `lireTelephone` tries one to four leading digits and stops at the first known code. If one
  // code began another, the longer one could not be reached.
  const ambigus = INDICATIFS_CONNUS.filter((a) =>
    INDICATIFS_CONNUS.some((b) => a !== b && b.startsWith(a)),
  );
  expect(ambigus).toEqual([]);
});

describe('lecture et saisie', () => {
  // A code typed after "+" or "00" beats the default, and an unknown default such as 999 falls
  // back to 221. Code 49 has no grouping, so its 11 digits, an odd count, start with a group of
  // three and go on in pairs.
  it.each([
    ['701234567', '221', '221', '70 123 45 67'],
    ['0701234567', '221', '221', '70 123 45 67'],
    ['221701234567', '221', '221', '70 123 45 67'],
    [' +221 70 123 45 67', '33', '221', '70 123 45 67'],
    ['00221701234567', '221', '221', '70 123 45 67'],
    ['+33612345678', '221', '33', '6 12 34 56 78'],
    ['0612345678', '33', '33', '6 12 34 56 78'],
    ['+1 202 555 0123', '221', '1', '202 555 0123'],
    ['+4915123456789', '221', '49', '151 23 45 67 89'],
    ['701234567', '999', '221', '70 123 45 67'],
  ])('%s (%s) : +%s %s', (texte, code, indicatif, tel) => {
    expect(telEtIndicatif(texte, code)).toEqual({ tel, indicatif });
    expect(normaliserSaisieTel(texte, code)).toMatchObject({ ind: indicatif, tel, trouve: true });
  });

  // For 221 a full number has 9 digits, or 12 with the code. Eleven digits starting with 221 are
  // therefore kept whole, while thirteen are cut to twelve and then lose the code.
  it.each([
    ['07012', '07 012'],
    ['70123456789', '70 123 45 67'],
    // L'indicatif tapé sans « + » reste jusqu'au dernier chiffre.
    ['22170123456', '221 70 12 34 56'],
    ['2217012345678', '70 123 45 67'],
  ])('pendant la frappe, %s devient %s', (texte, tel) => {
    expect(normaliserSaisieTel(texte, '221').tel).toBe(tel);
  });

  it('attend un indicatif connu après « + »', () => {
    expect(lireTelephone('+22', '33')).toEqual({ ind: '33', num: '22', trouve: false });
  });

  // Code 49 has no fixed length, so its upper limit is 15 - 2 = 13 digits.
  it.each([
    ['', '221', 'Saisissez le numéro.'],
    ['7', '221', 'Le numéro doit avoir 9 chiffres pour ce pays (1 saisi).'],
    ['07012', '221', 'Le numéro doit avoir 9 chiffres pour ce pays (5 saisis).'],
    ['12345', '49', 'Numéro de 6 à 13 chiffres pour ce pays.'],
    ['70 123 45 67', '', ''],
  ])('erreur de « %s » (%s) : %s', (texte, code, erreur) => {
    expect(erreurTelephone(texte, code)).toBe(erreur);
  });
});

it('montre et compose le numéro d’un membre', () => {
  const ici = { tel: '70 123 45 67', indicatif: '221' };
  const ailleurs = { tel: '0151 23 45 67 89', indicatif: '49' };
  expect([telAffiche(ici), telAffiche(ici, true), telAffiche({}, true)]).toEqual([
    '70 123 45 67',
    '+221 70 123 45 67',
    '',
  ]);
  expect(telAffiche({ tel: '612345678', indicatif: '33' })).toBe('+33 6 12 34 56 78');
  // Leading zeros go when the national length is unknown, as for 49. Fewer than 6 national digits
  // give an empty result.
  expect([ici, ailleurs, { tel: '12345' }, null].map(numeroComplet)).toEqual([
    '221701234567',
    '4915123456789',
    '',
    '',
  ]);
});

describe('doublon', () => {
  const tel = '70 123 45 67';
  // The deleted record comes first on purpose: the search must pass over it and reach `mere`.
  const membres: Membre[] = [
    { id: 'parti', tel, supprime: true },
    { id: 'mere', tel, lies: ['fils', 'fille'], prenom: ' Awa ', nom: 'Ndiaye', matricule: '7' },
    { id: 'fils', tel },
    { id: 'fille' },
    { id: 'gerant', adminId: 'compte' },
    { id: 'autre' },
  ];
  // Relatives are excluded from both directions: through the edited record's own `lies`, and
  // through its parent's, which is how `fille` is covered without any links of her own.
  it.each([
    { cas: 'un inconnu', enCours: { id: 'autre' }, doublon: 'mere' },
    { cas: 'une fiche neuve', enCours: null, doublon: 'mere' },
    { cas: 'une fiche neuve déjà liée', enCours: { lies: ['mere', 'fils'] }, doublon: undefined },
    { cas: 'un enfant', enCours: membres[3], doublon: undefined },
    { cas: 'la mère', enCours: membres[1], doublon: undefined },
  ])('$cas', ({ enCours, doublon }) => {
    expect(doublonTelephone('+221701234567', '221', membres, enCours)?.id).toBe(doublon);
  });

  it('ignore les deux fiches d’un même responsable, et un numéro incomplet', () => {
    // The `adminId` link must work whichever of the two records is being edited.
    const fiches: Membre[] = [{ id: 'm', tel, adminId: 'a' }];
    expect(doublonTelephone(tel, '221', fiches, { id: 'a' })).toBeNull();
    expect(doublonTelephone(tel, '221', [{ id: 'a', tel }], { id: 'm', adminId: 'a' })).toBeNull();
    expect(doublonTelephone('70 123', '221', [{ id: 'x', tel: '70 123' }])).toBeNull();
  });

  it('nomme l’autre membre', () => {
    expect(texteDoublonTel(membres[1]!)).toBe(
      'Ce numéro est déjà celui de Awa Ndiaye (matricule\u00a07).',
    );
    expect(texteDoublonTel({ id: 'x', actif: false })).toBe(
      'Ce numéro est déjà celui de un autre membre, membre désactivé.',
    );
  });
});

it('garde cinq numéros distincts des contacts', () => {
  // The first two entries share one key once "00" is dropped, "123" is under four digits, and
  // reading stops at the fifth number, before "7777".
  const contacts = [
    { tel: ['+221\u00a070-123.45.67', '00221 70 123 45 67', '123', null] },
    { nom: 'sans numéro' },
    null,
    { tel: ['(33) 123', '4444', '5555', '6666', '7777'] },
  ];
  expect(telephonesDistincts(contacts)).toEqual([
    '+221 70 123 45 67',
    '33 123',
    '4444',
    '5555',
    '6666',
  ]);
  expect(telephonesDistincts(undefined)).toEqual([]);
});

describe('recherche d’un pays', () => {
  const noms = (q: string) => chercherPays(PAYS, q, '33').vus.map((p) => p.n);
  // Names starting with the query come before those merely containing it. Words may match in any
  // order, as "sud cor" shows.
  it.each([
    ['guinee', ['Guinée', 'Guinée équatoriale', 'Guinée-Bissau', 'Papouasie-Nouvelle-Guinée']],
    ['+33', ['France']],
    ['0033', ['France']],
    ['sud cor', ['Corée du Sud']],
    ['zzz', []],
  ])('%s', (q, attendus) => {
    expect(noms(q)).toEqual(attendus);
  });

  it('sans recherche, montre tout et désigne l’indicatif courant', () => {
    const { vus, actif } = chercherPays(PAYS, ' ', '33');
    expect([vus.length, vus[actif]?.n]).toEqual([180, 'France']);
  });
});

it('donne la devise du groupe, sinon celle du pays', () => {
  // 81 is in no currency list, so it gets the FCFA fallback.
  expect([
    deviseDe({ devise: 'XAF' }, '33'),
    deviseDe(null, '+33'),
    deviseDe({}, '1'),
    deviseDe({}, '81'),
  ]).toEqual(['XAF', '€', '$', 'FCFA']);
});
