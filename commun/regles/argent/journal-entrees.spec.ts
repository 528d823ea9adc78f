/*
 * Builds journals from small sources through one helper, then checks what a reader would see:
 * titles, details, grouped payments, day headings and the figures at the top. The clock is fixed
 * at 12 March 2026, which sets what today, yesterday and the current year mean. The helper fills
 * in every source a test leaves out, so each test names only the records it is about. Searching,
 * paging and counting all start from rows made by journalEntrees, so those tests also depend on
 * its order.
 */
import type { Cotisation, Entree, Evenement } from '../enregistrements.ts';
import {
  type SourcesJournal,
  anneesDuJournal,
  chiffresTuiles,
  filtrerPeriode,
  joursDuJournal,
  journalEntrees,
  libelleJour,
  pastillesGenres,
  plageDeMois,
  premieresLignes,
} from './journal-entrees.ts';
import { lireNatures } from './natures.ts';

const LE_12_MARS = new Date(2026, 2, 12, 9);
const awa = { id: 'a', prenom: 'Awa', nom: 'Ndiaye', matricule: '001' };
const parti = { id: 'p', prenom: 'Pape', nom: 'Seck', supprime: true };

/**
 * Gives each payment its own id. Row keys are built from it, and they settle the order of rows
 * that share a date.
 */
let n = 0;
const paye = (mois: string, date: string, plus: Partial<Cotisation> = {}): Cotisation => ({
  id: `${n++}`,
  membreId: 'a',
  mois,
  date,
  montant: 5000,
  type: 'Espèces',
  ...plus,
});
/**
 * The given sources are spread last, so they replace the empty defaults; the members and the
 * default natures stay unless a test overrides them.
 */
const journal = (sources: Partial<SourcesJournal>) =>
  journalEntrees(
    {
      cotisations: [],
      evenements: [],
      entrees: [],
      membres: [awa, parti],
      debut: 0,
      natures: lireNatures(null),
      ...sources,
    },
    LE_12_MARS,
  );

it('réunit ce qu’une personne a payé le même jour, sauf sa carte', () => {
  // Three dues of 5000 on 11 March become one row of 15,000, while the card paid that day keeps
  // its own. The two payments for May cover a single month, so the row counts payments instead of
  // months.
  const lignes = journal({
    cotisations: [
      paye('Janvier', '2026-03-11'),
      paye('Mars', '2026-03-11', { type: 'Wave' }),
      paye('Février', '2026-03-11'),
      paye('Carte de membre', '2026-03-11', { montant: 2000 }),
      paye('Avril', '2026-03-10'),
      paye('Mai', '2026-03-09', { membreId: 'p' }),
      paye('Mai', '2026-03-09', { membreId: 'p' }),
      paye('Juin', '2026-03-08', { membreId: 'inconnu' }),
    ],
  });
  const vues = lignes.map(({ titre, detail, mode, montant }) => [titre, detail, mode, montant]);
  // On 11 March the card comes first because its key starts with c- and that of the joined row
  // with gc-.
  expect(vues).toEqual([
    ['Awa Ndiaye', 'Carte de membre 2026', 'Espèces', 2000],
    ['Awa Ndiaye', 'Cotisation · 3 mois · Janv. → Mars', 'Espèces + Wave', 15_000],
    ['Awa Ndiaye', 'Cotisation · Avril', 'Espèces', 5000],
    ['Pape Seck', 'Cotisation · Mai · 2 versements', 'Espèces', 10_000],
    ['Ancien membre', 'Cotisation · Juin', 'Espèces', 5000],
  ]);
  expect(lignes.map(({ mention }) => mention)[3]).toBe('supprimé');
});

it('dit d’où viennent un don et une entrée, même quand leur événement n’existe plus', () => {
  const evenements: Evenement[] = [
    {
      id: 'm',
      nom: 'Grand Magal',
      contributions: [{ membreId: 'a', montant: 300, date: '2026-03-01' }],
    },
  ];
  // Both entries share this gift. One points to an event in the list and takes its name; the other
  // points to an absent id, so it falls back on the name of its nature and gets no event link.
  const don = { nature: 'evenement', date: '2026-02-01', montant: 10 };
  const entrees: Entree[] = [
    { id: '1', ...don, evenementId: 'm', motif: ' Famille Diagne ' },
    { id: '2', ...don, evenementId: 'supprimé' },
  ];
  const lignes = journal({ evenements, entrees });
  expect(lignes.map((l) => [l.titre, l.detail, l.evenementId])).toEqual([
    ['Awa Ndiaye', 'Événement · Grand Magal', 'm'],
    ['Famille Diagne', 'Don · Grand Magal', 'm'],
    ['Événement', 'Événement', undefined],
  ]);
  // Chaque mot cherché se trouve, sans accent ni ordre.
  const trouve = (q: string) => filtrerPeriode(lignes, { q }, LE_12_MARS).length;
  // The first query has its words reversed, in capitals and with two spaces, yet finds one row:
  // the entry tied to the same event lacks the second word.
  expect([trouve('magal  AWA'), trouve('diagné'), trouve('001'), trouve('rien')]).toEqual([
    1, 1, 1, 0,
  ]);
  // Le groupe n'a jamais reçu de carte : elle ne se propose pas.
  expect(pastillesGenres([], lignes, ['entree']).map(({ lib }) => lib)).toEqual([
    'Tout',
    'Événements',
    'Entrées',
  ]);
});

// In a year starting at month 9, November, December and January have ranks 1, 2 and 3 and form one
// run. Starting at 0 they rank 10, 11 and 0, so January stands alone. An unknown name gives an
// empty text.
it.each([
  { noms: ['Mars'], debut: 0, lu: 'Mars' },
  { noms: ['Avril', 'Janvier', 'Février'], debut: 0, lu: 'Janv., Févr., Avr.' },
  { noms: ['Janvier', 'Novembre', 'Décembre'], debut: 9, lu: 'Nov. → Janv.' },
  { noms: ['Janvier', 'Novembre', 'Décembre'], debut: 0, lu: 'Janv., Nov., Déc.' },
  { noms: ['?'], debut: 0, lu: '' },
])('$noms depuis le mois $debut : $lu', ({ noms, debut, lu }) => {
  expect(plageDeMois(noms, debut)).toBe(lu);
});

it.each([
  ['2026-03-12', 'Aujourd’hui'],
  ['2026-03-11T08:00', 'Hier'],
  ['2026-03-02', 'Lundi 2 mars'],
  ['2025-12-12', 'Vendredi 12 décembre 2025'],
  ['', 'Sans date'],
])('le jour « %s » s’intitule « %s »', (jour, lu) => {
  expect(libelleJour(jour, LE_12_MARS)).toBe(lu);
});

it('coupe un jour sans rien lui ôter de son total', () => {
  // Three entries fall on the first day and five on the next. A limit of 5 leaves room for two
  // rows of the second day, which still reports 5 entries and 50.
  const date = (i: number) => (i < 3 ? '2026-03-11' : '2026-03-10');
  const entrees = Array.from({ length: 8 }, (_, i) => ({ id: `${i}`, montant: 10, date: date(i) }));
  const jours = premieresLignes(joursDuJournal(journal({ entrees }), LE_12_MARS), 5);
  expect(jours.map((j) => [j.lignes.length, j.nb, j.total])).toEqual([
    [3, 3, 30],
    [2, 5, 50],
  ]);
});

it('compte le mois et le premier poste de l’année choisie', () => {
  // In 2026 the due and the gift are both worth 5000. The gift is dated 4 March, after the due, so
  // its heading wins the tie.
  const lignes = journal({
    cotisations: [paye('Mars', '2026-03-01'), paye('Mars', '2025-03-01', { montant: 700 })],
    entrees: [{ id: 'd', nature: 'don', montant: 5000, date: '2026-03-04' }],
  });
  const tuiles = (an: number | null) => chiffresTuiles(lignes, an, null, LE_12_MARS);
  // À égalité, le poste de la dernière entrée.
  expect(tuiles(2026)).toMatchObject({ periode: 'Mars', totalMois: 10_000, poste: 'Dons' });
  expect(tuiles(2025)).toMatchObject({ totalMois: 700, totalAn: 700, partPoste: 100 });
  // With no year chosen, the month stays March 2026 at 10,000, while the larger total adds the 700
  // of 2025.
  expect(tuiles(null)).toMatchObject({ periode: 'Mars 2026', totalMois: 10_000, totalAn: 10_700 });
  // No row is dated 2024; it is listed because it is the chosen year.
  expect(anneesDuJournal(lignes, 2024, LE_12_MARS)).toEqual([2026, 2025, 2024]);
});
