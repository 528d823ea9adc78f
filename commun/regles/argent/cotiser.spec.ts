/*
 * Checks the payment rules against one family and a clock frozen at 10 May 2026, so no expected
 * value depends on the day the tests run. The tables and cases pass small records straight to the
 * pure functions and compare complete results, including their order. Many rules run twice, with a
 * year starting in January and one starting in October, because the same date then falls in
 * different exercises. The helpers build payments whose month name, not their date, says which
 * month is paid; the date only places them in an exercise.
 */
import {
  cartePossible,
  cartesDesPersonnes,
  choisirMois,
  collecteEtAttendu,
  cotisationPossible,
  cotisationsParAnnee,
  cotisationsRetirables,
  dateDansExercice,
  idAEnregistrer,
  idCotisation,
  lignesAEnregistrer,
  membreEtLies,
  moisEnRetardCourant,
  moisSautes,
  participationsDuMembre,
  premierMoisImpaye,
  quiAPayeLeMois,
  payeurDe,
} from './cotiser.ts';
import type { Cotisation, Membre } from '../enregistrements.ts';
import { CARTE_DE_MEMBRE, MOIS } from '../mois/mois.ts';

/**
 * Months count from 0 here, as in Date, so 9 starts the year in October and May 2026 belongs to
 * exercise 2025.
 */
const OCTOBRE = 9;
const mai = new Date(2026, 4, 10);

/**
 * Awa lists three people, but only Ali counts with her: Mor is inactive and Sira is deleted.
 * Changing these flags or amounts shifts the family, debt and expected-total cases below.
 */
const awa: Membre = {
  id: 'awa',
  montant: 1000,
  lies: ['ali', 'mor', 'sira'],
  prenom: 'Awa',
  nom: 'Diop',
};
const ali: Membre = { id: 'ali', montant: 500 };
/**
 * Having no amount also makes Mor the free-amount member in the late-month cases.
 */
const mor: Membre = { id: 'mor', actif: false };
const sira: Membre = { id: 'sira', supprime: true };
const membres = [awa, ali, mor, sira];

/**
 * Shared by all tests in the file, so two payments for the same month still get distinct ids; no
 * expectation relies on the number itself.
 */
let n = 0;
/**
 * The default date puts any month in exercise 2026 when the year starts in January, even June paid
 * on 5 January.
 */
const verse = (
  membreId: string,
  mois: string,
  date = '2026-01-05',
  montant = 1000,
): Cotisation => ({
  id: `${mois}-${++n}`,
  membreId,
  mois,
  date,
  montant,
});
const annee = (membreId: string) => MOIS.map((mois) => verse(membreId, mois));

// With an October start, February 2026 gives 2025 in the id. An empty date falls back to the
// current exercise: 2026 from January, 2025 from October. Slashes in a part become hyphens, and a
// card is recognised by its month name or by its nature.
it.each([
  { fiche: { mois: 'Mars', date: '2026-03-04' }, id: 'cot_g1_m9_2026_mars' },
  { fiche: { mois: 'Février', date: '2026-02-10' }, debut: OCTOBRE, id: 'cot_g1_m9_2025_fevrier' },
  { fiche: { mois: 'Août', date: '' }, id: 'cot_g1_m9_2026_aout' },
  { fiche: { mois: 'Août', date: '' }, debut: OCTOBRE, id: 'cot_g1_m9_2025_aout' },
  { fiche: { mois: CARTE_DE_MEMBRE, date: '2025-01-01' }, id: 'cot_g1_m9_2025_carte' },
  { fiche: { nature: 'carte', date: '2025-01-01' }, id: 'cot_g1_m9_2025_carte' },
  { fiche: { mois: 'Mai', date: '2026-05-01', groupeId: 'a/b/c' }, id: 'cot_a-b-c_m9_2026_mai' },
])('id $id', ({ fiche, debut, id }) => {
  expect(idCotisation({ groupeId: 'g1', membreId: 'm9', ...fiche }, mai, debut)).toBe(id);
});

it('l’année commence un autre mois : janvier 2027 ne prend pas la place de janvier 2026', () => {
  const fiche = { groupeId: 'g1', membreId: 'm9', mois: 'Janvier', date: '2027-01-05' };
  // Simulates the stored documents: the first date sits under the plain id, the second under the
  // one ending in _2. The two suffixes limit it to two dates.
  const idEn = (debut: number, ...dates: string[]) =>
    idAEnregistrer(
      fiche,
      (id) =>
        dates
          .map((date, i) => ({ date, id: `cot_g1_m9_2026_janvier${['', '_2'][i]}` }))
          .find((c) => c.id === id),
      mai,
      debut,
    );
  expect(idEn(0)).toBe('cot_g1_m9_2027_janvier');
  expect(idEn(OCTOBRE)).toBe('cot_g1_m9_2026_janvier');
  // The plain id is held by January 2026, which is exercise 2025, while the new payment is
  // exercise 2026, so the search moves on to rank 2.
  expect(idEn(OCTOBRE, '2026-01-05')).toBe('cot_g1_m9_2026_janvier_2');
  // Un autre responsable vient de l'enregistrer : c'est le même mois, donc le même document.
  expect(idEn(OCTOBRE, '2026-01-05', '2027-01-04')).toBe('cot_g1_m9_2026_janvier_2');
});

it('compte avec un membre les personnes actives pour qui il paie', () => {
  expect(membreEtLies(awa, membres)).toEqual([awa, ali]);
  expect(payeurDe(ali, membres)).toBe(awa);
  expect(payeurDe(awa, membres)).toBeUndefined();
});

it('ferme la cotisation et la carte quand toute la famille a payé', () => {
  const cotiser = (membre: Membre | undefined, payes: Cotisation[], permis = true) =>
    cotisationPossible(membre, membres, payes, 2026, permis);
  // Awa's twelve months alone leave the form open because Ali's are still due; it closes once both
  // years are complete.
  expect([cotiser(awa, annee('awa')), cotiser(awa, [...annee('awa'), ...annee('ali')])]).toEqual([
    true,
    false,
  ]);
  // Each case fails on its own condition: no member, inactive, deleted, then no permission.
  expect([
    cotiser(undefined, []),
    cotiser(mor, []),
    cotiser(sira, []),
    cotiser(awa, [], false),
  ]).toEqual([false, false, false, false]);

  const carte = (payes: Cotisation[], prix = 2000) =>
    cartePossible(awa, membres, payes, prix, 2026, true);
  const deAwa = verse('awa', CARTE_DE_MEMBRE);
  expect(cartesDesPersonnes(awa, membres, [deAwa], 2026)).toEqual([
    { p: awa, payee: true },
    { p: ali, payee: false },
  ]);
  // Ali's missing card keeps the purchase open, a price of 0 closes it whatever is unpaid, and so
  // does the last card being paid.
  expect([
    carte([deAwa]),
    carte([deAwa], 0),
    carte([deAwa, verse('ali', CARTE_DE_MEMBRE)]),
  ]).toEqual([true, false, false]);
});

it('sait qui a payé un mois, et n’enregistre que le reste', () => {
  const payes = [verse('awa', 'Janvier'), verse('ali', 'Janvier'), verse('awa', 'Février')];
  const qui = (mois: string) => quiAPayeLeMois([awa, ali], payes, mois, 2026);
  expect(qui('Janvier')).toEqual({ ont: ['awa', 'ali'], tous: true, partie: false });
  expect(qui('Février')).toEqual({ ont: ['awa'], tous: false, partie: true });
  // With nobody to check, zero payers equal zero people, so the month counts as paid by all; for
  // the same reason no first unpaid month exists below.
  expect(quiAPayeLeMois([], payes, 'Mars', 2026).tous).toBe(true);
  expect(premierMoisImpaye([awa, ali], payes, 2026)).toBe('Février');
  expect(premierMoisImpaye([], payes, 2026)).toBeUndefined();

  const personnes = [
    { p: awa, montant: 1000 },
    { p: ali, montant: 500 },
  ];
  const { lignes, ecartes, total } = lignesAEnregistrer(
    personnes,
    ['Février', 'Mars'],
    2026,
    payes,
  );
  // Lines follow the people first, then the months, so Awa's March comes before Ali's February.
  expect(lignes.map((l) => `${l.p.id} ${l.mois}`)).toEqual(['awa Mars', 'ali Février', 'ali Mars']);
  expect(ecartes).toEqual([{ p: awa, montant: 1000, mois: 'Février' }]);
  // 1000 for Awa's March plus 500 twice for Ali; the 1000 set aside for February stays out of the
  // total.
  expect(total).toBe(2000);
});

// On 10 May five months have begun. Paying March and June leaves 4, since June is not yet due.
// Without a set amount, a single payment clears the whole delay, and none leaves all 5.
it.each([
  { cas: 'rien versé', membre: awa, payes: [], retard: 5 },
  {
    cas: 'deux mois payés, dont un à venir',
    membre: awa,
    payes: [verse('awa', 'Mars'), verse('awa', 'Juin')],
    retard: 4,
  },
  { cas: 'montant libre, un versement', membre: mor, payes: [verse('mor', 'Mars')], retard: 0 },
  { cas: 'montant libre, rien versé', membre: mor, payes: [], retard: 5 },
])('mois en retard, $cas : $retard', ({ membre, payes, retard }) => {
  expect(moisEnRetardCourant(membre, payes, {}, mai)).toBe(retard);
});

// The current exercise proposes today, a past one its last day, a future one its first. From
// October, exercise 2024 ends on 30 September 2025.
it.each([
  { exercice: 2026, date: '2026-05-10' },
  { exercice: 2025, date: '2025-12-31' },
  { exercice: 2027, date: '2027-01-01' },
  { exercice: 2025, debut: OCTOBRE, date: '2026-05-10' },
  { exercice: 2024, debut: OCTOBRE, date: '2025-09-30' },
  { exercice: 2026, debut: OCTOBRE, date: '2026-10-01' },
])('propose le $date pour l’exercice $exercice', ({ exercice, debut, date }) => {
  expect(dateDansExercice(exercice, mai, debut)).toBe(date);
});

// In order, removing February also removes March, and adding April pulls in February and March but
// skips January, already paid. In free order only the touched month changes. Touching a paid month
// or a card leaves the choice as it was.
it.each([
  { choisis: 'Janvier Février Mars', touche: 'Février', dans: 'Janvier', libre: 'Janvier Mars' },
  { choisis: '', touche: 'Avril', dans: 'Février Mars Avril', libre: 'Avril' },
  { choisis: 'Mars', touche: 'Janvier', dans: 'Mars', libre: 'Mars' },
  { choisis: 'Mars', touche: 'Carte de membre', dans: 'Mars', libre: 'Mars' },
])('janvier payé, [$choisis] puis $touche : [$dans]', ({ choisis, touche, dans, libre }) => {
  // Splitting an empty string yields one empty entry, which the filter drops so that the starting
  // set is really empty.
  const avant = new Set(choisis.split(' ').filter(Boolean));
  const choisir = (ordreLibre: boolean) =>
    [...choisirMois(avant, touche, (mois) => mois === 'Janvier', 0, ordreLibre)].join(' ');
  expect([choisir(false), choisir(true)]).toEqual([dans, libre]);
});

it('suit l’ordre de l’exercice pour les mois choisis et sautés', () => {
  const paye = (mois: string) => mois === 'Novembre';
  expect([...choisirMois(new Set(), 'Janvier', paye, OCTOBRE)]).toEqual([
    'Octobre',
    'Décembre',
    'Janvier',
  ]);
  // Only the gaps before February, the last chosen month, are reported: October is chosen and
  // November is paid.
  expect(moisSautes(new Set(['Octobre', 'Février']), paye, OCTOBRE)).toEqual([
    'Décembre',
    'Janvier',
  ]);
  expect(moisSautes(new Set(), paye, OCTOBRE)).toEqual([]);
});

// November is neither last nor doubled, so removing it would leave a gap. December goes because it
// was recorded twice, January because it is the latest month.
it('ne laisse retirer que le dernier mois, les doublons et les cartes', () => {
  const siennes = [
    { id: 'a', mois: 'Novembre', date: '2025-11-01' },
    { id: 'b', mois: 'Décembre', date: '2025-12-01' },
    { id: 'b2', mois: 'Décembre', date: '2025-12-02' },
    { id: 'c', mois: 'Janvier', date: '2026-01-01' },
    { id: 'k', mois: CARTE_DE_MEMBRE, date: '2025-11-01' },
  ];
  expect([...cotisationsRetirables(siennes, mai, OCTOBRE)].sort()).toEqual(['b', 'b2', 'c', 'k']);
  expect(cotisationsRetirables(siennes, mai, OCTOBRE, true).size).toBe(5);
  expect(cotisationsRetirables([], mai).size).toBe(0);
});

// Within a year the newest day comes first, ignoring the time; then the latest written, which puts
// 'tard' ahead; then the later month, with the card last. 30 September 2025 still belongs to
// exercise 2024.
it('range les versements d’un membre par exercice', () => {
  const siennes: Cotisation[] = [
    { id: 'carte', mois: CARTE_DE_MEMBRE, date: '2026-02-01', montant: 10 },
    { id: 'jan', mois: 'Janvier', date: '2026-02-01', montant: 1 },
    { id: 'fev', mois: 'Février', date: '2026-02-01', montant: 1 },
    { id: 'tard', mois: 'Janvier', date: '2026-02-01T10:00', montant: 1, createdAt: { __ts: 9 } },
    { id: 'sept', mois: 'Septembre', date: '2025-09-30', montant: 1 },
  ];
  const { annees } = cotisationsParAnnee(siennes, mai, OCTOBRE);
  expect(annees.map((a) => [a.annee, a.total, a.liste.map((c) => c.id).join(' ')])).toEqual([
    [2025, 13, 'tard fev jan carte'],
    [2024, 1, 'sept'],
  ]);
});

// A payment is surplus if the rest still covers the 5000 due. Two of 5000 leave 5000 without
// either one, so both are listed; 3000 and 2000 leave too little, so neither is.
it.each<[string, Cotisation[], string]>([
  [
    'deux fois le même mois',
    [
      { id: 'a', mois: 'Janvier', date: '2026-01-05', montant: 5000 },
      { id: 'b', mois: 'Janvier', date: '2026-01-09', montant: 5000 },
      { id: 'c', mois: 'Février', date: '2026-01-09', montant: 5000 },
    ],
    'a b',
  ],
  [
    'les cartes de deux années, qu’un changement du premier mois réunit',
    [
      { id: 'a', mois: CARTE_DE_MEMBRE, date: '2025-11-02', montant: 1000 },
      { id: 'b', mois: CARTE_DE_MEMBRE, date: '2026-01-03', montant: 1000 },
      { id: 'c', mois: CARTE_DE_MEMBRE, date: '2026-01-04', montant: 1000 },
    ],
    '',
  ],
  [
    'le même mois, payé une seconde fois le mois suivant',
    [
      { id: 'a', mois: 'Janvier', date: '2026-01-05', montant: 5000 },
      { id: 'b', mois: 'Janvier', date: '2026-02-02', montant: 5000 },
    ],
    'a b',
  ],
  [
    'un mois payé en deux fois',
    [
      { id: 'a', mois: 'Janvier', date: '2026-01-05', montant: 3000 },
      { id: 'b', mois: 'Janvier', date: '2026-01-25', montant: 2000 },
    ],
    '',
  ],
])(
  'ne dit en trop qu’un versement sans lequel le mois reste payé : %s',
  (_cas, siennes, enTrop) => {
    const { doublons, enDouble } = cotisationsParAnnee(siennes, mai, OCTOBRE, 5000);
    expect([...enDouble].sort().join(' ')).toBe(enTrop);
    // Counts months, not payments: two surplus ids for January make one duplicate.
    expect(doublons).toBe(enTrop ? 1 : 0);
  },
);

it('retrouve ce qu’un membre a versé aux événements', () => {
  const contributions = [
    { id: 'x', membreId: 'awa', montant: 100, date: '2026-01-01', type: 'Wave' },
    { membreId: 'awa', montant: 50, date: '2026-01-01' },
    { id: 'z', membreId: 'awa', montant: 0, date: '2026-01-09' },
    { id: 'y', membreId: 'ali', montant: 70, date: '2026-01-09' },
  ];
  const { liste, total } = participationsDuMembre([{ id: 'e', contributions }], 'awa');
  expect(total).toBe(150);
  // Equal dates are settled by key in descending order. The contribution without an id takes its
  // position, 1, and the zero amount is dropped.
  expect(liste.map((p) => [p.cle, p.evenement, p.mode])).toEqual([
    ['e-x', 'Événement', 'Wave'],
    ['e-1', 'Événement', ''],
  ]);
});

it('attend douze mois des années passées où l’on a cotisé, et les mois entamés de celle-ci', () => {
  const payes = [
    verse('awa', 'Mars', '2024-03-01', 1000),
    verse('parti', 'Mars', '2026-03-01', 300),
    verse('awa', CARTE_DE_MEMBRE, '2026-03-01', 40),
  ];
  const actifs = [awa, ali];
  // 2024 counts twelve months and 2026 five, at 1500 a month for both members; 2025 has no payment
  // and adds nothing. The 340 from a former member and a card is added to both sides.
  expect(collecteEtAttendu(payes, actifs, null, mai)).toEqual({
    collecte: 1340,
    attendu: (12 + 5) * 1500 + 340,
  });
  expect(collecteEtAttendu(payes, actifs, 2026, mai)).toEqual({ collecte: 340, attendu: 7840 });
  // A future year has no month begun, so nothing is expected.
  expect(collecteEtAttendu(payes, actifs, 2027, mai)).toEqual({ collecte: 0, attendu: 0 });
});
