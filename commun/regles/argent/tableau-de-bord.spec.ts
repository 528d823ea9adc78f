/*
 * Runs the dashboard figures on one small group frozen at 10 March 2026. The same members,
 * payments, expenses and event feed the summary, the month's statistics, the yearly shares and the
 * six-month series, so a changed fixture moves the expected numbers of several tests. The axis,
 * short amount and trend cases take plain numbers instead.
 */
import type { Cotisation, Depense, Evenement, Membre } from '../enregistrements.ts';
import { diapoEvenement } from '../evenements/diapo-evenement.ts';
import { syntheseAnnee } from './synthese-annee.ts';
import {
  echelleAxe,
  montantCourt,
  repartitionAnnee,
  resumeSixMois,
  retardsEtDemandes,
  serieSixMois,
  statsMois,
  tendanceMois,
  texteRetard,
} from './tableau-de-bord.ts';

const LE_10_MARS = new Date(2026, 2, 10, 9);

const membres: Membre[] = [
  { id: 'a', montant: 1000 },
  { id: 'b', montant: 2000, demandeMontant: { montant: 500 } },
  { id: 'c', montant: 0 },
];
const paye = (membreId: string, mois: string, date: string, montant: number): Cotisation => ({
  id: `${membreId}-${mois}`,
  membreId,
  mois,
  date,
  montant,
});
const cotisations = [
  paye('a', 'Janvier', '2026-01-03', 1000),
  paye('a', 'Février', '2026-02-04', 1000),
  paye('a', 'Mars', '2026-03-02', 1000),
  paye('b', 'Janvier', '2026-01-20', 2000),
];
const depenses: Depense[] = [
  { id: '1', date: '2026-02-10', montant: 1000 },
  { id: '2', date: '2026-03-05', montant: 500 },
];
/**
 * The contribution is dated in the previous calendar year and comes from someone absent from
 * membres; both facts matter to the yearly shares and to the event's head count.
 */
const evenements: Evenement[] = [
  {
    id: 'e',
    date: '2026-03-10',
    contributions: [{ membreId: 'parti', montant: 2500, date: '2025-12-30' }],
  },
];

it('donne la caisse, les retards et le mois d’un petit groupe', () => {
  const autres = { entrees: 1000, sorties: 0 };
  const synthese = syntheseAnnee(
    membres,
    cotisations,
    depenses,
    evenements,
    null,
    LE_10_MARS,
    autres,
  );
  expect(synthese).toMatchObject({
    caisse: 7000,
    manque: 4000,
    deficit: 36,
    aJour: 1,
    enRetard: 2,
  });
  expect(texteRetard(synthese)).toBe('67 % en retard');
  // One late member in 500 is 0.2 %, which would round to 0; the text never goes below 1 % while
  // someone is late.
  expect(texteRetard({ ...synthese, enRetard: 1, total: 500 })).toBe('1 % en retard');
  expect(retardsEtDemandes(membres, cotisations, null, LE_10_MARS)).toEqual({
    retard: 2,
    demandes: 1,
  });
  // C'est le montant demandé qui fait la demande, pas celui d'aujourd'hui.
  const demandeurs = [
    { id: 'd', demandeMontant: { montant: 500 } },
    { id: 'e', montant: 1000, demandeMontant: { montant: '' } },
  ] as Membre[];
  expect(retardsEtDemandes(demandeurs, [], null, LE_10_MARS).demandes).toBe(1);

  const mois = statsMois(membres, cotisations, depenses, LE_10_MARS);
  expect(mois).toMatchObject({
    totalMois: 1000,
    totalPrec: 1000,
    attendu: 3000,
    ontCotise: 1,
    ratio: 33,
    depMois: 500,
    nbDepMois: 1,
    depPrec: 1000,
    depAnnee: 1500,
  });
  // Spending fell from 1000 to 500; with the last argument true, a fall is judged good.
  expect(tendanceMois(mois.depMois, mois.depPrec, mois.moisPrec, true)).toMatchObject({
    sens: 'baisse',
    bon: 'bon',
    texte: '50 %',
    vs: 'Fév',
  });
});

it('place une cotisation dans l’exercice de son versement, l’argent d’un événement à sa date', () => {
  const tot = [paye('a', 'Mars', '2025-09-28', 900), paye('b', 'Mars', '2025-11-02', 100)];
  // The year starts in October here, so the payment of 28 September 2025 belongs to the previous
  // one and only the 100 of November counts for March 2026.
  expect(statsMois(membres, tot, [], LE_10_MARS, 9).totalMois).toBe(100);
  // The event money dates from 2025 and drops out, leaving 5000 / 6500 = 76.9 % and 1500 / 6500 =
  // 23.1 %.
  expect(repartitionAnnee(cotisations, evenements, depenses, [], LE_10_MARS)).toEqual({
    annee: 2026,
    cot: 5000,
    evt: 0,
    dep: 1500,
    parts: { cot: 76.9, evt: 0, dep: 23.1 },
  });
  const serie = serieSixMois(cotisations, depenses, LE_10_MARS);
  expect(serie.map(({ court, cot, dep }) => [court, cot, dep])).toEqual([
    ['Oct', 0, 0],
    ['Nov', 0, 0],
    ['Déc', 0, 0],
    ['Jan', 3000, 0],
    ['Fév', 1000, 1000],
    ['Mar', 1000, 500],
  ]);
  expect(resumeSixMois(serie)).toMatchObject({ solde: 3500, meilleurMois: 'Janvier' });
});

it('compare deux mois, avec des demis arrondis vers le haut', () => {
  expect(tendanceMois(0, 0, 1)).toBeNull();
  expect(tendanceMois(500, 0, 1)).toMatchObject({ sens: 'hausse', texte: 'nouveau' });
  // The change is −2.5 %, and Math.round takes that half up to −2 before the sign is removed.
  expect(tendanceMois(975, 1000, 1)?.texte).toBe('2 %');
});

it.each([
  [35_000, 40_000, 5],
  [12_345, 15_000, 4],
  [999, 1000, 5],
  [0, 1, 5],
])('gradue un axe jusqu’à %d', (max, haut, nombre) => {
  const axe = echelleAxe(max);
  expect([axe.haut, axe.ticks.length]).toEqual([haut, nombre]);
});

it('abrège les montants des graphiques', () => {
  expect([1_250_000, 35_000, 1500, 900].map(montantCourt)).toEqual([
    '1,3 M',
    '35 k',
    '1,5 k',
    '900',
  ]);
});

it('annonce un événement et compte qui a payé, même parti', () => {
  // The head count is the three members plus the contributor who left, hence 1 / 4 = 25 %.
  expect(diapoEvenement(evenements[0]!, membres, LE_10_MARS)).toMatchObject({
    jours: 0,
    tag: 'En cours',
    nb: 1,
    effectif: 4,
    pct: 25,
  });
  expect(diapoEvenement({ id: 'f', date: '2026-04-10' }, [], LE_10_MARS)).toMatchObject({
    tag: 'À venir',
    jourJ: 'Jour J − 31',
  });
});
