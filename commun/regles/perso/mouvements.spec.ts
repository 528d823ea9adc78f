/*
 * Runs the personal money rules on small hand-made lists and compares the totals, titles, order
 * and messages with values worked out in advance. The lists come from one builder that makes a
 * valid salary entry, which each case bends as needed. Cases that depend on the current day pass a
 * fixed date, so they give the same result whenever they run.
 */
import {
  enteteDuJour,
  filtrerMouvements,
  grouperParJour,
  moisParMois,
  montantSigne,
  parCategorie,
  type SaisieMouvement,
  sixMoisMouvements,
  soldeMouvements,
  totauxMouvements,
  verifierMouvement,
} from './mouvements.ts';

/**
 * Months start at 0, so 1 is February. The hour is mid-afternoon, which makes the day titles
 * depend on the time being removed first.
 */
const LE_10_FEVRIER = new Date(2027, 1, 10, 15);

/**
 * `autres` is spread last, so it can replace any default, the date and amount included.
 */
const mouvement = (date: string, montant: number, autres: Partial<SaisieMouvement> = {}) => ({
  sens: 'entree' as const,
  categorie: 'Salaire',
  date,
  montant,
  ...autres,
});

/**
 * Sense and category change together, because 'Salaire' is not an expense category.
 */
const depense = { sens: 'depense' as const, categorie: 'Transport' };

it('montre d’abord, dans un jour, ce qui vient d’être noté', () => {
  const note = (montant: number, ts: number) => ({
    ...mouvement('2027-02-10', montant),
    createdAt: { __ts: ts },
  });
  const [jour] = grouperParJour([note(1, 10), note(2, 30), note(3, 20)], montantSigne);
  expect(jour?.elements.map(({ montant }) => montant)).toEqual([2, 3, 1]);
});

it('compte une date illisible dans le solde, jamais dans une période', () => {
  // The balance is 500 + 40 + 0 - 100 = 440: the negative amount counts as 0 but still adds to
  // `nb`. The '?' line drops out as soon as dates matter, hence 400 in the last check.
  const liste = [
    mouvement('2027-02-31', 500),
    mouvement('?', 40),
    mouvement('2027-02-01', -9),
    mouvement('2026-12-31', 100, depense),
  ];
  expect(soldeMouvements(liste)).toBe(440);
  expect(totauxMouvements(liste, 2027, 1)).toEqual({
    entrees: 500,
    depenses: 0,
    solde: 500,
    nb: 2,
  });
  expect(totauxMouvements(liste).solde).toBe(400);
});

it('porte le solde des années passées jusqu’au mois en cours', () => {
  const liste = [
    mouvement('2025-06-01', 1000),
    mouvement('2027-01-05', 200, depense),
    mouvement('2027-02-05', 50),
  ];
  // 2025 leaves 1000; January takes it to 800 and February to 850. The list stops there because
  // the fixed day is in February.
  expect(moisParMois(liste, 2027, LE_10_FEVRIER).map(({ cumul }) => cumul)).toEqual([800, 850]);
  expect(moisParMois(liste, 2026, LE_10_FEVRIER)).toHaveLength(12);
  expect(moisParMois(liste, 2028, LE_10_FEVRIER)).toEqual([]);
  const six = sixMoisMouvements(liste, LE_10_FEVRIER);
  expect(six.map(({ court, a }) => `${court} ${a}`).join()).toBe(
    'Sep 2026,Oct 2026,Nov 2026,Déc 2026,Jan 2027,Fév 2027',
  );
  expect(six.at(-2)).toMatchObject({ cot: 0, dep: 200 });
});

it('range les catégories par montant, puis par nom', () => {
  // The amounts are 100, 200, 600 and 100, out of 1000. Santé adds up to 200 and ties with
  // Éducation, so the name decides, with É sorted as E.
  const liste = ['Santé', 'Éducation', '', 'Santé'].map((categorie, i) =>
    mouvement('2027-02-01', i === 2 ? 600 : i === 1 ? 200 : 100, { ...depense, categorie }),
  );
  expect(parCategorie(liste, 'depense', 2027).map((p) => [p.categorie, p.part, p.icone])).toEqual([
    ['Autre', 0.6, 'points'],
    ['Éducation', 0.2, 'folder'],
    ['Santé', 0.2, 'shield-check'],
  ]);
});

it('nomme les jours, et met à la fin ce qui n’a pas de date', () => {
  const noms = ['2027-02-10', '2027-02-09', '2027-02-11', '2026-12-05', 'hier'];
  expect(noms.map((jour) => enteteDuJour(jour, LE_10_FEVRIER))).toEqual([
    "Aujourd'hui",
    'Hier',
    'jeudi 11 février',
    '5 décembre 2026',
    'hier',
  ]);
  expect(enteteDuJour('2026-12-31', new Date(2027, 0, 1))).toBe('Hier');
  const jours = grouperParJour(
    [
      { montant: 1 },
      mouvement('2027-02-09', 5),
      mouvement('2027-02-10', 3),
      mouvement('2027-02-09', 2),
    ],
    montantSigne,
    LE_10_FEVRIER,
  );
  // The undated element has no sense either, so it counts as an expense of 1 and comes last.
  expect(jours.map(({ titre, solde }) => [titre, solde])).toEqual([
    ["Aujourd'hui", 3],
    ['Hier', 7],
    ['', -1],
  ]);
});

it('cherche sans accents dans le libellé et la catégorie', () => {
  const liste = [mouvement('2027-02-01', 5, { ...depense, categorie: 'Cérémonies' })];
  expect(filtrerMouvements(liste, { cherche: 'ceremonie' })).toHaveLength(1);
});

// The first row changes nothing and proves that the base entry is valid, so each other message
// comes from its own change.
it.each([
  ['', {}, null],
  ['un sens inconnu', { sens: 'pret' as 'entree' }, 'Choisissez entrée ou dépense'],
  ['rien', { montant: 0 }, 'Indiquez le montant'],
  ['un montant à virgule', { montant: 1.5 }, 'Montant invalide'],
  ['la catégorie de l’autre sens', { categorie: 'Alimentation' }, 'Choisissez une catégorie'],
  ['sans date', { date: '' }, 'Indiquez la date'],
  ['avant 1990', { date: '1989-12-31' }, 'Date invalide'],
  ['au-delà d’un an', { date: '2028-02-12' }, 'Date invalide'],
  ['un an après, à minuit', { date: '2028-02-11' }, null],
  ['un libellé trop long', { libelle: 'a'.repeat(81) }, 'Libellé : 80 caractères au plus'],
])('vérifie un mouvement : %s', (_cas, change, attendu) => {
  const saisie = { ...mouvement('2027-02-10', 500), libelle: '', ...change };
  expect(verifierMouvement(saisie, LE_10_FEVRIER.getTime())).toBe(attendu);
});
