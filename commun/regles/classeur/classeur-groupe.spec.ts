/*
 * Builds whole workbooks from small groups on 10 March 2026 and reads the sheets back as plain
 * rows. The classeur helper fills in an empty group around the data a test cares about, lire
 * reduces each cell to its formula or value, and valeur reaches the number stored beside a
 * formula. Row indexes in the tests start at 0 while formulas count from 1, so lignes[7] is row 8.
 * Inserting a row or column in a sheet therefore shifts both the indexes and the expected
 * formulas.
 */
import type { Cotisation } from '../enregistrements.ts';
import type { Pret } from '../prets/enregistrements.ts';
import { type CycleHistorique, tontineComplete } from '../tontine/enregistrements.ts';
import type { Cellule, FeuilleClasseur } from './cellules.ts';
import { classeurGroupe, nomFeuilleUnique } from './classeur-groupe.ts';
import type { DonneesClasseur } from './donnees.ts';

const jour = new Date(2026, 2, 10);
const awa = {
  id: 'a',
  matricule: '001',
  prenom: 'Awa',
  nom: 'Diop',
  montant: 5000,
  tel: '701234567',
};
const paye = (mois: string, date: string, montant = 5000, membreId = 'a'): Cotisation => ({
  id: date + mois,
  membreId,
  mois,
  date,
  montant,
  type: 'Wave',
});

/**
 * The given data is spread last and replaces the defaults. Loans and tontines have no default, so
 * their lines appear only in tests that pass them.
 */
function classeur(donnees: Partial<DonneesClasseur>) {
  return classeurGroupe(
    {
      groupe: { id: 'g', nom: 'Caisse Solidaire' },
      membres: [],
      cotisations: [],
      depenses: [],
      evenements: [],
      ...donnees,
    },
    jour,
  );
}

/** Les lignes d'une feuille, chaque cellule réduite à ce qu'on y lit : sa formule ou sa valeur. */
function lire(feuilles: readonly FeuilleClasseur[], nom: string): (string | number)[][] {
  // The formula wins over the value, so a test reading a computed cell must expect the formula
  // text; valeur gives the number.
  const lue = (c: Cellule) => (typeof c === 'object' ? (c.formule ?? c.valeur) : c);
  return feuilles.find((f) => f.nom === nom)?.lignes.map((ligne) => ligne.map(lue)) ?? [];
}
/** La valeur gardée à côté de la formule. */
function valeur(feuilles: readonly FeuilleClasseur[], nom: string, ligne: number, colonne: number) {
  // Indexes go through at(), so −1 reads the last row or column.
  const cellule = feuilles
    .find((f) => f.nom === nom)
    ?.lignes.at(ligne)
    ?.at(colonne);
  return typeof cellule === 'object' ? cellule.valeur : cellule;
}

describe('État financier', () => {
  it('compose ses formules avec les seules rubriques du groupe', () => {
    const lignes = lire(classeur({}).feuilles, 'État financier');
    // This is row 8: entries in B5, minus expenses in B6, plus events in B7. Row 9 holds the
    // arrears that the two later formulas reuse.
    expect(lignes[7]?.slice(0, 2)).toEqual(['Total en caisse', 'B5-B6+B7']);
    expect(lignes[11]?.slice(0, 2)).toEqual(['Montant si tous à jour', 'B8+B9']);
    expect(lignes[12]?.slice(0, 2)).toEqual(['Déficit', 'IF(B12>0,B9/B12,0)']);
  });

  it('ajoute les prêts, et les tontines sans versement propre', () => {
    // Empty lists are enough to add the loan and tontine lines. They take rows 8 to 10 and push
    // the total to row 11, so its formula must grow with them.
    const lignes = lire(classeur({ prets: [], tontines: [] }).feuilles, 'État financier');
    expect(lignes.slice(4, 11).map(([titre]) => titre)).toEqual([
      'Total entrées',
      'Total sorties',
      'Total événements',
      'Prêts accordés',
      'Remboursements de prêts',
      'Cagnottes de tontine',
      'Total en caisse',
    ]);
    expect(lignes[10]?.slice(1)).toEqual([
      'B5-B6+B7-B8+B9-B10',
      'Total entrées − Total sorties + Total événements − Prêts accordés + Remboursements de prêts − Cagnottes de tontine',
    ]);
  });
});

describe('Membres', () => {
  it('additionne les versements d’un mois et compte les mois en retard', () => {
    const cotisations = [
      paye('Janvier', '2026-01-03', 3000),
      paye('Janvier', '2026-01-20', 2000),
      paye('Février', '2026-02-03', 0),
      paye('Carte de membre', '2026-01-03', 1000),
      paye('Janvier', '2026-01-03', 700, 'parti'),
    ];
    const { feuilles } = classeur({ membres: [awa], cotisations });
    const [titres, ligne, total] = lire(feuilles, 'Membres');
    expect(titres).toHaveLength(7 + 12 + 2);
    expect(titres?.slice(7, 9)).toEqual(['Janvier', 'Février']);
    // January adds 3000 and 2000, while the zero payment of February leaves a blank cell.
    expect(ligne?.slice(5, 10)).toEqual(['+221 70 123 45 67', 5000, 5000, '', '']);
    // Mars est dû depuis le 6 ; février porte un versement, même nul.
    expect(ligne?.slice(-2)).toEqual([6000, 1]);
    expect(total?.[7]).toBe('SUM(H2:H2)');
    expect(valeur(feuilles, 'Membres', -1, 7)).toBe(5700);
    // T is index 19, just after the 7 identity columns and the 12 months.
    expect(total?.at(-2)).toBe('SUM(T2:T2)');
  });

  it('donne douze colonnes à chaque exercice, du plus ancien au plus récent', () => {
    const cotisations = [paye('Novembre', '2025-11-03'), paye('Mars', '2025-03-03')];
    const groupe = { id: 'g', debutAnnee: 9 };
    const [titres = []] = lire(classeur({ groupe, cotisations }).feuilles, 'Membres');
    expect(titres.slice(7, -2)).toHaveLength(24);
    // March 2025 falls in the year opened in October 2024, and November 2025 in the next, hence
    // two blocks of twelve. The second starts at index 7 + 12 = 19, and March sits five columns
    // after October.
    expect([titres[7], titres[12], titres[19]]).toEqual([
      'Octobre 2024-2025',
      'Mars 2024-2025',
      'Octobre 2025-2026',
    ]);
    expect(titres.at(-1)).toBe('Mois en retard (2025)');
  });

  it('range les membres par matricule, comme les écrans', () => {
    const membres = ['10', undefined, '9'].map((matricule, i) => ({
      ...awa,
      id: `${i}`,
      matricule,
    }));
    const lignes = lire(classeur({ membres }).feuilles, 'Membres');
    // The order is numeric, 9 before 10, where a text sort would reverse them; a member without a
    // number comes last. The slice removes the title and total rows.
    expect(lignes.slice(1, -1).map(([matricule]) => matricule)).toEqual(['9', '10', '']);
  });

  it('garde les membres partis, hors des comptes de l’état financier', () => {
    const membres = [
      awa,
      { ...awa, id: 'b', actif: false, desactiveLe: '2026-03-05' },
      { ...awa, id: 'c', actif: false, supprime: true, supprimeLe: '2026-03-05' },
    ];
    const cotisations = [paye('Janvier', '2026-01-03', 5000, 'c')];
    const { feuilles } = classeur({ membres, cotisations });
    expect(lire(feuilles, 'Membres').map((ligne) => ligne[4])).toEqual([
      'État',
      'Actif',
      'Désactivé le 05/03/2026',
      'Supprimé le 05/03/2026',
      '',
    ]);
    const etat = lire(feuilles, 'État financier');
    // The payment of the deleted member stays in the entries. The arrears cover Awa alone, three
    // months at 5000, and the last figure counts only her.
    expect(etat[4]?.[1]).toBe(5000);
    expect(etat[8]?.[1]).toBe(15_000);
    expect(etat[10]?.[1]).toBe('0/1');
  });
});

describe('Événements', () => {
  const gamou = { id: 'e1', nom: 'Gamou', date: '2026-01-20' };
  it('donne un sous-total à chacun, et leur somme', () => {
    const contributions = [
      { membreId: 'a', montant: 5000, date: '2026-07-01', type: 'Wave' },
      { membreId: 'parti', montant: 1000, date: '2026-06-01' },
    ];
    const magal = { id: 'e2', nom: 'Magal', date: '2026-08-20', montant: 5000, contributions };
    // Magal is passed first, yet Gamou, the earlier event, comes out first, and the June
    // contribution precedes the July one.
    const { feuilles } = classeur({ membres: [awa], evenements: [magal, gamou] });
    const lignes = lire(feuilles, 'Événements');
    expect(lignes[1]?.slice(3)).toEqual(['Libre', '', 'Aucun participant', '', '', '']);
    expect(lignes[2]?.slice(5, 7)).toEqual(['0 participant(s)', '0']);
    expect(lignes.slice(4, 6).map((ligne) => ligne.slice(4, 7))).toEqual([
      ['', 'Membre supprimé', 1000],
      ['001', 'Awa Diop', 5000],
    ]);
    expect(lignes[6]?.slice(5, 7)).toEqual(['2 participant(s)', 'SUM(G5:G6)']);
    // Only the rows whose first cell begins with Sous-total are added, otherwise each contribution
    // would count twice. The range ends at row 8, just above the total in row 9, so the total
    // never includes itself.
    expect(lignes[8]?.slice(5, 7)).toEqual(['2 événement(s)', 'SUMIF(A2:A8,"Sous-total*",G2:G8)']);
    expect(valeur(feuilles, 'Événements', -1, 6)).toBe(6000);
  });

  it('ne fait pas dépendre le total de lui-même quand il n’y en a aucun', () => {
    expect(lire(classeur({}).feuilles, 'Événements').at(-1)?.[6]).toBe('0');
  });
});

it('suit un prêt de la demande au reste dû', () => {
  const pret: Pret = {
    id: 'p',
    membreId: 'a',
    statut: 'accorde',
    montant: 100_000,
    total: 105_000,
    demandeMs: Date.UTC(2026, 0, 5),
    decision: { le: Date.UTC(2026, 0, 6), parNom: 'Modou', motif: 'commerce' },
    remboursements: [{ id: 'r', montant: 40_000, date: '2026-02-20', mode: 'Wave' }],
  };
  const demande: Pret = { id: 'q', membreNom: 'Ali Sow', statut: 'demande', montant: 9000 };
  const { feuilles } = classeur({ membres: [awa], prets: [pret, demande] });
  const [, ali, celui, total] = lire(feuilles, 'Prêts');
  // A request has no granted amount yet, so its 9000 does not show in that column. Without a
  // membreId, the name comes from the loan itself and the number stays blank.
  expect([ali?.[0], ali?.[2], ali?.[5]]).toEqual(['', 'Ali Sow', '']);
  expect([celui?.[0], celui?.[2], celui?.[5]]).toEqual([46_027, 'Awa Diop', 100_000]);
  // What remains is worked out from the total due, not from the amount lent: 105,000 − 40,000 =
  // 65,000.
  expect(celui?.slice(13)).toEqual([40_000, 65_000, 'Accordé par Modou le 06/01/2026 — commerce']);
  expect(total?.slice(13, 15)).toEqual(['SUM(N2:N3)', 'SUM(O2:O3)']);
  expect(lire(feuilles, 'Remboursements')[1]?.slice(1, 5)).toEqual(['001', 'Awa Diop', '', 40_000]);
});

it('montre le cycle d’une tontine, puis ceux qui sont terminés', () => {
  const tontine = tontineComplete({
    id: 't',
    source: 'tontine',
    mode: 'tirage',
    debut: '2026-02',
    montant: 10_000,
    participants: ['a', 'b'],
    montants: { a: 10_000, b: 10_000 },
    tours: [
      {
        mois: '2026-02',
        membreId: 'a',
        membreNom: 'Awa Diop',
        statut: 'remis',
        remis: { montant: 20_000, le: Date.UTC(2026, 1, 7), mode: 'Wave', parNom: 'Modou' },
        tirage: {},
      },
      { mois: '2026-03' },
    ],
    historique: [
      {
        cycle: 1,
        debut: '2025-11',
        fin: '2025-12',
        nb: 2,
        total: 40_000,
        tours: [{ mois: '2025-11', montant: 20_000, le: '2025-11-07' }],
      },
    ],
  });
  const lignes = lire(classeur({ tontines: [tontine] }).feuilles, 'Tontine');
  // The slice starts at row 11, which is why the cycle's sum covers E11:E12 and the finished cycle
  // sits in row 17. March is the current month and has no beneficiary yet. The old turn carries no
  // name, so it reads 'Membre'. Serials 46,060 and 45,968 are 7 February 2026 and 7 November 2025.
  expect(lignes.slice(10)).toEqual([
    ['Février 2026', 'Awa Diop', 'Tirage au sort (—)', 'Remis', 20_000, 46_060, 'Wave', 'Modou'],
    ['Mars 2026', 'Pas encore désigné', '', 'Ce mois-ci', '', '', '', ''],
    ['TOTAL du cycle', '1/2 remis', '', '', 'SUM(E11:E12)', '', '', ''],
    [],
    ['Cycles terminés'],
    ['Cycle', 'Premier mois', 'Dernier mois', 'Tours', 'Total remis'],
    [1, 'Novembre 2025', 'Décembre 2025', 2, 40_000],
    ['TOTAL', '', '', '', 'SUM(E17:E17)'],
    [],
    ['Bénéficiaires des cycles terminés'],
    ['Cycle', 'Mois', 'Bénéficiaire', 'Cagnotte remise', 'Remise le'],
    [1, 'Novembre 2025', 'Membre', 20_000, 45_968],
  ]);
});

it('laisse vides les comptes qui manquent à une fiche ancienne', () => {
  // The cast lets through a record with no cycle number, turn count or turn list; the missing
  // numbers must give blanks, not zeros.
  const ancien = { debut: '2025-01', fin: '2025-02', total: 4000 } as CycleHistorique;
  const tontine = tontineComplete({ id: 't', historique: [ancien] });
  const lignes = lire(classeur({ tontines: [tontine] }).feuilles, 'Tontine');
  expect(lignes.at(-2)).toEqual(['', 'Janvier 2025', 'Février 2025', '', 4000]);
});

it('donne aux feuilles des noms que les tableurs acceptent', () => {
  // Each call records the name it returns in this set, so the order of the calls decides which
  // sheet gets a suffix.
  const pris = new Set<string>();
  const longue = 'Tontine · Les grandes dames de Saint-Louis';
  const noms = [
    nomFeuilleUnique('Tontine · A/B', 1, pris),
    nomFeuilleUnique('Tontine · A/B', 2, pris),
    nomFeuilleUnique('TONTINE · a b', 3, pris),
    // Le nom que cette feuille recevrait est déjà celui d'une autre.
    nomFeuilleUnique('Tontine · A B (5)', 4, pris),
    nomFeuilleUnique('Tontine · A B', 5, pris),
    nomFeuilleUnique(longue, 6, pris),
    nomFeuilleUnique(longue, 10, pris),
    nomFeuilleUnique("Tontine · Les dames du lac à l'Île", 11, pris),
    nomFeuilleUnique('Tontine · Les voisines du lac 🎉', 12, pris),
  ];
  // A slash becomes a space, and names differing only by case collide. The fifth call finds (5)
  // taken and moves on to (6). Names stop at 31 characters, suffix included, so the stem is
  // shortened to make room for (10). A space or apostrophe left at the end by the cut is dropped,
  // and an emoji that straddles the limit goes entirely instead of being split in half.
  expect(noms).toEqual([
    'Tontine · A B',
    'Tontine · A B (2)',
    'TONTINE · a b (3)',
    'Tontine · A B (5)',
    'Tontine · A B (6)',
    'Tontine · Les grandes dames de',
    'Tontine · Les grandes dame (10)',
    'Tontine · Les dames du lac à l',
    'Tontine · Les voisines du lac',
  ]);
});

// Accents are removed, and spaces and punctuation turn into single hyphens with none left at the
// end. A name with nothing usable falls back to 'groupe'.
it.each([
  ['Caisse Solidaire', 'Veno-Karilu_Caisse-Solidaire_2026-03-10.xlsx'],
  ['Été 2026 !', 'Veno-Karilu_Ete-2026_2026-03-10.xlsx'],
  ['🎉', 'Veno-Karilu_groupe_2026-03-10.xlsx'],
])('nomme le fichier du groupe « %s »', (nom, attendu) => {
  expect(classeur({ groupe: { id: 'g', nom } }).nomFichier).toBe(attendu);
});
