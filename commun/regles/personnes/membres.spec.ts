/*
 * Exercises the member rules on small literal records: search, sorting, badges and labels,
 * commissions, seniority and months paid. Most cases are tables of input and expected result, so a
 * new edge case is one more row. The year or the date is passed in wherever a result depends on
 * it, which keeps the outcomes independent of the day the tests run.
 */
import type { Cotisation, Membre } from '../enregistrements.ts';
import {
  badgeCommission,
  badgeMembre,
  badgeStatutMembre,
  correspondMembre,
  demandeMontantDe,
  dureeAnciennete,
  erreurAnciennete,
  gradeProfil,
  moisEnRetard,
  moisPayesAnnee,
  texteAnciennete,
  trierMembres,
  membreContient,
} from './membres.ts';

describe('recherche', () => {
  const awa: Membre = {
    id: '1',
    prenom: 'Aïssatou',
    nom: 'Ndiaye',
    matricule: 'A12',
    tel: '70 123 45 67',
  };
  // The whole query is first tried as one phone number, with separators removed: "5 67" becomes
  // 567, found in 701234567. Otherwise every word must match the text or the number, as "ndiaye
  // 4567" does. A lone digit never counts as a number, hence "7" fails.
  it.each([
    ['', true],
    ['ndia aissa', true],
    ['ndiaye diop', false],
    ['a12', true],
    ['70 123', true],
    ['+221 (70) 123-45.67', true],
    ['00221 70', true],
    ['ndiaye 4567', true],
    ['221', true],
    ['5 67', true],
    ['7', false],
    ['99', false],
    // Dans l'indicatif, ou à cheval sur lui : tout le monde y serait.
    ['22', false],
    ['17', false],
    ['0022', false],
    ['70 00 22', false],
  ])('« %s » : %s', (recherche, trouve) => {
    expect(correspondMembre(awa, recherche)).toBe(trouve);
  });
});

it('trie : demandes de montant, puis matricules, puis noms', () => {
  // An amount of 0 is still a pending request, so it leads. Numeric collation puts 9 before 10,
  // and the two without matricule fall back to their names, where the accent on "émile" does not
  // matter.
  const membres: Membre[] = [
    { id: 'zoe', prenom: 'Zoé' },
    { id: 'emile', prenom: 'émile' },
    { id: '10', matricule: '10' },
    { id: '9', matricule: '9' },
    { id: 'demande', demandeMontant: { montant: 0 } },
  ];
  expect(trierMembres(membres).map((m) => m.id)).toEqual(['demande', '9', '10', 'emile', 'zoe']);
});

it('ne lit qu’une demande de montant chiffrée', () => {
  const lue = (demande: unknown) => demandeMontantDe({ demandeMontant: demande } as Membre);
  expect(lue({ montant: '500', ancien: 'x', le: 'hier' })).toEqual({
    montant: 500,
    ancien: 0,
    le: 'hier',
  });
  // A blank amount is turned into NaN before the comparison, because `Number('')` would give 0 and
  // pass for a real request.
  expect([{ montant: '' }, { montant: -1 }, {}, null].map(lue)).toEqual([null, null, null, null]);
});

// Seven characters is over the limit of six, so "abcdefg" gives way to initials. A single word
// yields its first two letters; with four words the first three count and the surname drops out.
it.each([
  [{ matricule: '7' }, '007'],
  [{ matricule: 'ab12' }, 'AB12'],
  [{ matricule: 'abcdefg', prenom: 'Awa', nom: 'ndiaye' }, 'AN'],
  [{ prenom: 'élise' }, 'ÉL'],
  [{ prenom: 'Awa Marie Fatou', nom: 'Diop' }, 'AMF'],
  [{}, '?'],
])('badge de %o : %s', (membre, badge) => {
  expect(badgeMembre(membre)).toBe(badge);
});

it('dit l’état et le grade', () => {
  const libelles = [
    { supprime: true },
    { suppressionCompte: true },
    { actif: false, quitte: true },
    { actif: false },
    {},
    null,
  ].map((m) => badgeStatutMembre(m)?.lib);
  expect(libelles).toEqual([
    'supprimé',
    'compte supprimé',
    'a quitté le groupe',
    'désactivé',
    undefined,
    undefined,
  ]);
  // An unknown profile is labelled "Membre", while a plain or absent one stays empty: the test for
  // an empty grade runs before the profile is normalised.
  expect(['admin', 'membre', undefined, 'inconnu'].map(gradeProfil)).toEqual([
    'Administrateur',
    '',
    '',
    'Membre',
  ]);
});

describe('commissions', () => {
  const commissions = [
    { id: 'f', nom: 'Commission Finances' },
    { id: 'o', nom: 'Commissions  Organisation' },
    { id: 'c', nom: 'Commission' },
  ];
  it('montre le plus haut poste et compte les autres', () => {
    // The commission that no longer exists is dropped before counting, so the badge says +1 and
    // not +2.
    const membre = {
      commissions: [
        { commissionId: 'f', role: 'adjoint' },
        { commissionId: 'o', role: 'responsable' },
        { commissionId: 'disparue', role: 'responsable' },
      ],
    };
    expect(badgeCommission(membre, commissions)).toEqual({
      nom: 'Organisation +1',
      grade: 'Responsable',
    });
  });
  it('lit la forme ancienne, et un nom réduit au mot « commission »', () => {
    // "chef" is not a known role and is read as "membre", which shows no grade.
    const ancien = { commissionId: 'c', roleCommission: 'chef' };
    expect(badgeCommission(ancien, commissions)).toEqual({ nom: 'Commission', grade: '' });
    expect(badgeCommission({}, commissions)).toBeNull();
  });
});

describe('ancienneté en 2027', () => {
  // The lower bound is 2027 - 90 = 1937, itself accepted. Empty and "0" both mean that nothing was
  // entered.
  it.each([
    ['', ''],
    ['0', ''],
    ['2027', ''],
    ['17', "L'ancienneté est l'année d'entrée, en 4 chiffres (ex. 2017)"],
    ['2028', "L'année d'entrée ne peut pas dépasser 2027"],
    ['1936', "L'année d'entrée ne peut pas être avant 1937"],
    ['1937', ''],
  ])('saisie « %s » : %s', (texte, erreur) => {
    expect(erreurAnciennete(texte, 2027)).toBe(erreur);
  });

  // 400 days off remove one full year, so 10 becomes 9; negative days remove nothing. Values from
  // 1900 to 2027 are entry years, those up to 150 are durations, and 1899 or 2028 fit neither.
  it.each([
    { valeur: 10, jours: 400, texte: '9 ans', duree: '9 ans' },
    { valeur: '2017', jours: 0, texte: 'depuis 2017 (10 ans)', duree: '10 ans' },
    { valeur: 2027, jours: 0, texte: 'depuis 2027 (moins d’un an)', duree: 'moins d’un an' },
    { valeur: 1, jours: -5, texte: '1 an', duree: '1 an' },
    { valeur: 1899, jours: 0, texte: '—', duree: '—' },
    { valeur: 2028, jours: 0, texte: '—', duree: '—' },
    { valeur: '', jours: 0, texte: '—', duree: '—' },
  ])('$valeur et $jours jours désactivé : $texte', ({ valeur, jours, texte, duree }) => {
    expect(texteAnciennete(valeur, 2027, jours)).toBe(texte);
    expect(dureeAnciennete(valeur, 2027, jours)).toBe(duree);
  });
});

describe('mois', () => {
  // Exercice d'octobre à septembre, le 6 décembre 2026 : octobre, novembre et décembre sont dus.
  const groupe = { debutAnnee: 9, jourLimite: 5 };
  const le = new Date(2026, 11, 6);
  // October paid twice counts once. The November payment is dated 30 September 2026, so it belongs
  // to the exercice begun in October 2025.
  const payes: Cotisation[] = [
    { id: 'a', membreId: '1', mois: 'Octobre', date: '2026-10-03' },
    { id: 'b', membreId: '1', mois: 'Octobre', date: '2026-10-20' },
    { id: 'c', membreId: '1', mois: 'Carte de membre', date: '2026-10-20' },
    { id: 'd', membreId: '1', mois: 'Novembre', date: '2026-09-30' },
  ];
  it('compte les mois payés de l’exercice, sans la carte', () => {
    expect(moisPayesAnnee({ id: '1' }, payes, 2026, 9)).toBe(1);
    expect(moisPayesAnnee({ id: '1' }, payes, 2025, 9)).toBe(1);
  });
  // Three months are due and October is paid, which leaves 2. Without a fixed amount, one payment
  // clears everything.
  it.each([
    { cas: 'montant fixe', membre: { id: '1', montant: 500 }, retard: 2 },
    { cas: 'sans montant, a versé', membre: { id: '1' }, retard: 0 },
    { cas: 'sans montant, rien versé', membre: { id: '2' }, retard: 3 },
  ])('retard, $cas : $retard', ({ membre, retard }) => {
    expect(moisEnRetard(membre, payes, 2026, groupe, le)).toBe(retard);
  });
});

it('cherche un membre par ce que montre sa ligne : son matricule, ou son numéro à la place', () => {
  const awa = { id: 'a', prenom: 'Awa', nom: 'Mbacké', tel: '77 123 45 67' };
  const trouve = (texte: string) =>
    [{ ...awa, matricule: 'M12' }, awa].map((membre) => membreContient(membre, texte));
  // The text must appear in one piece, so reversing the names finds nothing, unlike the
  // word-by-word search above.
  expect(['', ' WA MBACKE', 'mbacké awa', 'undefined', 'fall'].map(trouve)).toEqual([
    [true, true],
    [true, true],
    [false, false],
    [false, false],
    [false, false],
  ]);
  expect(['m12', '77 123 45 67', '771234567'].map(trouve)).toEqual([
    [true, false],
    [false, true],
    [false, true],
  ]);
});
