/*
 * Fixes the rules for a member's dues: when a month falls due, what status and month grid follow
 * from the payments, how the history is ordered and which badge an event contribution gets. Small
 * builders turn short texts into payments for member 7, and the tests pass their own date, so
 * results do not depend on the day they run. Most expected values sit on a boundary: the limit day
 * and the day after, or a partial and a full amount.
 */
import type { Cotisation, Evenement, Membre } from '../enregistrements.ts';
import {
  badgeContribution,
  grilleDesMois,
  historiqueMembre,
  moisDus,
  paiementCarte,
  paiementsDuMembre,
  statutCotisation,
} from './statuts.ts';

/**
 * The two members differ only by the fixed amount. Without one, `libre` is judged on having paid
 * something, not month by month.
 */
const awa: Membre = { id: '7', montant: 5000 };
const libre: Membre = { id: '7' };
/**
 * Months count from 0, so 9 is October.
 */
const enOctobre = { debutAnnee: 9 };

/** « 2026-01-10 Janvier 5000 » */
function verse(...lignes: string[]): Cotisation[] {
  // Splits on spaces, so a month name must be one word. Without a third word the payment is 5000,
  // exactly the monthly amount of `awa`.
  return lignes.map((ligne, i) => {
    const [date, mois, montant = '5000'] = ligne.split(' ');
    return { id: `c${i}`, membreId: '7', date, mois, montant: Number(montant) };
  });
}
const carte: Cotisation = {
  id: 'k',
  membreId: '7',
  date: '2026-01-02',
  nature: 'carte',
  montant: 1,
};
const janvierEtFevrier = verse('2026-01-10 Janvier', '2026-02-10 Février');
const etats = (membre: Membre, payes: Cotisation[], date: Date) =>
  grilleDesMois(membre, payes, 2026, {}, date).cases.map((c) => c.etat);

it.each([
  { jour: 5, dus: 2, statut: 'a-jour', mars: 'a-payer', retard: 0 },
  { jour: 6, dus: 3, statut: 'en-retard', mars: 'retard', retard: 1 },
])('le $jour mars, avec deux mois payés : $statut', ({ jour, dus, statut, mars, retard }) => {
  const date = new Date(2026, 2, jour, 12);
  const grille = grilleDesMois(awa, janvierEtFevrier, 2026, {}, date);
  expect(moisDus(2026, {}, date)).toBe(dus);
  expect(statutCotisation(awa, janvierEtFevrier, 2026, {}, date)).toBe(statut);
  // `dus` stays 3 on both days because the current month counts from its first day, while `retard`
  // waits for the day after the limit: 0 on 5 March, 1 on the 6th, hence 0 or 5000 owed.
  expect(grille).toMatchObject({ payes: 2, retard, du: retard * 5000, dus: 3, jourLimite: 5 });
  expect(grille.cases.slice(1, 4)).toMatchObject([
    { mois: 'Février', etat: 'paye', dates: ['2026-02-10'] },
    { mois: 'Mars', etat: mars, courant: true },
    { mois: 'Avril', etat: 'futur', courant: false },
  ]);
});

/**
 * All twelve payments carry the date of 5 January: the date picks the year, the month name picks
 * the month paid.
 */
const annee = (an: number) =>
  verse(
    ...`Janvier Février Mars Avril Mai Juin Juillet Août Septembre Octobre Novembre Décembre`
      .split(' ')
      .map((mois) => `${an}-01-05 ${mois}`),
  );

it.each([
  { cas: 'année passée complète', payes: annee(2025), an: 2025, attendu: 'termine' },
  {
    cas: 'année passée moins un mois',
    payes: annee(2025).slice(1),
    an: 2025,
    attendu: 'en-retard',
  },
  { cas: 'année à venir', payes: [], an: 2027, attendu: 'a-jour' },
  {
    cas: 'date illisible, comptée dans l’année en cours',
    payes: verse('? Janvier'),
    an: 2026,
    attendu: 'a-jour',
  },
  { cas: 'montant libre, rien versé', membre: libre, payes: [], an: 2026, attendu: 'en-retard' },
  {
    cas: 'montant libre, une carte',
    membre: libre,
    payes: [carte],
    an: 2026,
    attendu: 'a-jour',
  },
  { cas: 'désactivé', membre: { ...awa, actif: false }, payes: annee(2026), an: 2026, attendu: '' },
  {
    cas: 'supprimé',
    membre: { ...awa, supprime: true },
    payes: annee(2026),
    an: 2026,
    attendu: '',
  },
])('$cas : « $attendu »', ({ membre = awa, payes, an, attendu }) => {
  // On 3 February 2026 only January is due, so a single January payment is enough for `a-jour`,
  // whereas all twelve months of 2025 are due.
  expect(statutCotisation(membre, payes, an, {}, new Date(2026, 1, 3))).toBe(attendu);
});

it('additionne les versements partiels d’un mois', () => {
  const payes = verse(
    '2026-01-10 Janvier 3000',
    '2026-01-20 Février 3000',
    '2026-02-02 Février 2000',
  );
  // On 1 April three months are due. January has 3000 of 5000, February reaches 3000 + 2000 =
  // 5000, March has nothing, and April is current but not yet due.
  expect(etats(awa, payes, new Date(2026, 3, 1)).slice(0, 4)).toEqual([
    'partiel',
    'paye',
    'retard',
    'a-payer',
  ]);
});

it('ne met pas en retard qui verse librement, une fois qu’il a versé', () => {
  const avril = new Date(2026, 3, 1);
  expect(etats(libre, [], new Date(2026, 0, 1)).slice(0, 2)).toEqual(['a-payer', 'futur']);
  expect(etats(libre, [], avril).slice(0, 4)).toEqual(['retard', 'retard', 'retard', 'a-payer']);
  // With no fixed amount, 100 pays January in full and lifts the lateness from February and March
  // too.
  expect(etats(libre, verse('2026-01-10 Janvier 100'), avril).slice(0, 4)).toEqual([
    'paye',
    'a-payer',
    'a-payer',
    'a-payer',
  ]);
});

it('suit un exercice qui commence en octobre', () => {
  const payes = verse('2024-10-01 Octobre', '2025-09-30 Septembre', '2025-10-01 Octobre');
  const grille = grilleDesMois(awa, payes, 2024, enOctobre, new Date(2026, 2, 1));
  // The 2024 exercise runs from October 2024 to September 2025, so the payment of 2025-10-01 falls
  // outside it: 2 months paid, 10 late.
  expect(grille).toMatchObject({ payes: 2, retard: 10, dus: 12 });
  expect(grille.cases.map((c) => c.index)).toEqual([9, 10, 11, 0, 1, 2, 3, 4, 5, 6, 7, 8]);
  // From October, March has rank 5; the 6th is past the limit day, which adds one.
  expect(moisDus(2025, enOctobre, new Date(2026, 2, 6))).toBe(6);
});

it('compte les mois payés d’avance parmi les mois dus', () => {
  expect(grilleDesMois(awa, annee(2026), 2026, {}, new Date(2026, 2, 31)).dus).toBe(12);
});

it('ne prend pas une carte de membre pour un mois', () => {
  const payes = [{ ...carte, mois: 'Janvier' }];
  expect(etats(awa, payes, new Date(2026, 1, 1))[0]).toBe('retard');
  expect(paiementCarte(awa, payes, 2026)).toBe(payes[0]);
  // The card is dated January 2026: outside 2025 by calendar year, but inside the exercise that
  // opens in October 2025.
  expect([paiementCarte(awa, payes, 2025), paiementCarte(awa, payes, 2025, 9)]).toEqual([
    undefined,
    payes[0],
  ]);
});

it('rapproche les ids par leur texte', () => {
  const payes = [{ id: 'a', membreId: 7 }, { id: 'b' }] as never;
  expect(paiementsDuMembre(payes, '7')).toHaveLength(1);
  expect(paiementsDuMembre(payes, '8')).toHaveLength(0);
});

it('range l’historique du plus récent au plus ancien, les événements en dernier à date égale', () => {
  const payes: Cotisation[] = [
    { id: 'a', membreId: '7', date: '2026-01-10', mois: 'Janvier', createdAt: { __ts: 1 } },
    { id: 'b', membreId: '7', date: '2026-01-10', mois: 'Février', createdAt: { __ts: 2 } },
    { id: 'c', membreId: '7', date: '2026-02-01', nature: 'carte', type: 'Wave', tresorier: 'Ali' },
    { id: 'd', membreId: '7', date: '2026-01-10', mois: 'Mars' },
  ];
  const magal: Evenement = {
    id: 'e',
    nom: 'Magal',
    contributions: [
      { id: 'x', membreId: '7', date: '2026-01-10', montant: 500 },
      { id: 'y', membreId: '8', date: '2026-01-10' },
    ],
  };
  const lignes = historiqueMembre(awa, payes, [magal], new Date(2026, 2, 1), 9);
  // `d` has no write time and counts as 0, like the event line. The sort keeps their insertion
  // order, so the event stays last.
  expect(lignes.map((l) => l.cle)).toEqual(['c', 'b', 'a', 'd', 'e/x']);
  expect(lignes[0]).toMatchObject({
    libelle: '2025-2026',
    mode: 'Wave',
    versA: 'Ali',
    annee: 2025,
  });
  expect(lignes[4]).toMatchObject({ libelle: 'Magal', montant: 500, versA: '—', annee: 2026 });
});

it.each([
  { verse: 1000, date: '2026-05-01', badge: 'vert ✓ Validé', montant: 0 },
  { verse: 1000, date: '2026-05-01', badge: 'orange À cotiser' },
  { verse: 1000, date: '2026-05-21', badge: 'orange Incomplet' },
  { verse: 0, date: '2026-05-10', badge: 'rouge À cotiser' },
  { verse: 0, date: '2026-05-11', badge: 'rouge Limite dépassée' },
  { verse: 0, date: '2026-05-20', badge: 'rouge À cotiser', dateLimite: '' },
  { verse: 0, date: '2026-05-21', badge: 'rouge Non cotisé' },
])(
  '$verse versés le $date : $badge',
  ({ verse, date, badge, montant = 2000, dateLimite = '2026-05-10' }) => {
    const evenement = { date: '2026-05-20', dateLimite, montant };
    // At 20:00 on the limit day the badge must still read "À cotiser": whole days are compared,
    // not hours.
    const { couleur, libelle } = badgeContribution(evenement, verse, new Date(`${date}T20:00`));
    expect(`${couleur} ${libelle}`).toBe(badge);
  },
);
