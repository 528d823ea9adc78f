/*
 * Checks what a members' sheet is read as, from single cells up to whole files. The cell readers
 * are tried alone first, then `analyserImport` turns rows into lines with a status and alerts,
 * judged against the people already registered. The last group replays an import interrupted at
 * different points, feeding the members created by the first pass back in as registered, and
 * expects the same people as an uninterrupted run.
 */
import type { Membre } from '../enregistrements.ts';
import {
  analyserImport,
  type Inscrits,
  type LigneBrute,
  lireMontantImport,
  lireOuiNon,
  lireTelImport,
  resumeImport,
} from './import-membres.ts';

// Nine digits without a prefix do not tell their country and are refused, while twelve digits
// starting with 221 are read as if « + » came before them. A blank cell gives null, which is not
// an error.
it.each([
  [701234567, { erreur: expect.stringMatching(/^téléphone sans indicatif/) as string }],
  ['12 34 56', { erreur: 'téléphone trop court' }],
  [221701234567, { tel: '70 123 45 67', indicatif: '221' }],
  ['+221 70 123-45-67', { tel: '70 123 45 67', indicatif: '221' }],
  ['0033 6 12 34 56 78', { tel: '6 12 34 56 78', indicatif: '33' }],
  ['+221 70 123 45', { erreur: expect.stringContaining('(ex. +221 ') as string }],
  ['+999 70 123 45 67', { erreur: expect.stringContaining('(ex. +221 ') as string }],
  [' ', null],
])('téléphone %s', (cellule, attendu) => expect(lireTelImport(cellule)).toEqual(attendu));

// A separator followed by three digits groups thousands, so « 2.500 » is 2500; followed by one or
// two it marks decimals, so « 12,50 » is 12.5 and rounds to 13. A minus sign on either side gives
// 0.
it.each([
  [1499.5, 1500],
  [-3, 0],
  ['5 000 FCFA', 5000],
  ['2.500', 2500],
  ['12,50', 13],
  ['1.234,56', 1235],
  ['10 000,5', 10_001],
  ['-500', 0],
  ['500 −', 0],
  ['abc', 0],
])('montant %s : %i', (cellule, attendu) => expect(lireMontantImport(cellule)).toBe(attendu));

it('lit les façons de cocher la carte', () => {
  // A positive amount counts as a yes, whether the cell holds text or a number.
  expect(['Oui', ' x', 'Payée', '✓', '2000', 2000, true].filter(lireOuiNon)).toHaveLength(7);
  expect(['non', '-', '—', '', '0', 0, NaN, false, undefined, 'bof'].filter(lireOuiNon)).toEqual(
    [],
  );
});

describe('analyserImport', () => {
  // The third name has no Latin letter. It guards against names that would all reduce to the same
  // empty key: another Arabic name must still come out as a new person.
  const membres: Membre[] = [
    { id: 'a', matricule: 'M7', prenom: 'Awa', nom: 'Diop' },
    { id: 'b', matricule: 'M8', prenom: 'Ali', nom: 'Sow', supprime: true },
    { id: 'c', prenom: 'محمد' },
  ];
  const inscrits: Inscrits = { membres, admins: [{ id: 'chef', adminId: 'AD1', prenom: 'Modou' }] };
  const titres = ['Matricule', 'Prénom', 'Nom'];
  const analyser = (...rows: LigneBrute[]) => analyserImport(rows, inscrits);

  it.each<{ cas: string; ligne: LigneBrute; statut: string; alertes?: string[] }>([
    { cas: 'son matricule et son nom', ligne: [' m7 ', 'AWA', 'Diop'], statut: 'existe' },
    {
      cas: 'matricule d’une autre',
      ligne: [' m7 ', 'Fatou', 'Fall'],
      statut: 'erreur',
      alertes: ['matricule déjà donné à Awa Diop'],
    },
    {
      cas: 'id d’un responsable',
      ligne: ['ad1', 'Fatou', 'Fall'],
      statut: 'erreur',
      alertes: ['matricule déjà donné à Modou'],
    },
    { cas: 'matricule d’un membre supprimé', ligne: ['M8', 'Fatou', 'Fall'], statut: 'creer' },
    { cas: 'même nom, sans matricule', ligne: ['', 'AWA', 'Diop'], statut: 'existe' },
    {
      cas: 'homonyme',
      ligne: ['M9', 'awa', 'diop'],
      statut: 'creer',
      alertes: ['homonyme de Awa Diop déjà inscrit'],
    },
    {
      cas: 'nom trop long',
      ligne: ['M9', 'A'.repeat(201), 'Fall'],
      statut: 'erreur',
      alertes: ['nom trop long : 200 caractères au plus'],
    },
    { cas: 'prénom seul, déjà là', ligne: ['', 'Modou'], statut: 'existe' },
    {
      cas: 'prénom seul',
      ligne: ['', 'Fatou'],
      statut: 'creer',
      alertes: ['sans matricule', 'nom manquant'],
    },
    {
      cas: 'autre nom sans lettre latine',
      ligne: ['', 'أحمد', 'علي'],
      statut: 'creer',
      alertes: ['sans matricule'],
    },
  ])('$cas : $statut', ({ ligne, statut, alertes = [] }) => {
    expect(analyser(titres, ligne)).toMatchObject([{ ligne: 2, statut, alertes }]);
  });

  it('garde les numéros de la feuille et laisse les lignes vides de la fin', () => {
    const lues = analyser(
      titres,
      ['M1', 'A', 'B'],
      [],
      ['m01 '],
      ['m1', 'C', 'D'],
      ['M2'],
      ['', ' '],
      [],
    );
    expect(lues.map(({ ligne, statut }) => [ligne, statut])).toEqual([
      [2, 'creer'],
      [3, 'vide'],
      [4, 'vide'],
      [5, 'erreur'],
      [6, 'vide'],
    ]);
    expect(lues[3]?.alertes).toEqual(['matricule en double dans le fichier']);
    expect(analyser([], ['', ' '], titres, ['M1', 'A', 'B'])).toMatchObject([
      { ligne: 4, mat: 'M1' },
    ]);
    expect(analyser(titres)).toEqual([]);
    expect(analyser()).toEqual([]);
  });

  it('lit toutes les colonnes d’un fichier sans titres', () => {
    // Without titles the columns are taken in their default order, and the first row is already a
    // member, hence `ligne: 1` below.
    const ligne = ['M1', 'Fatou', 'Fall', '+221 70 123 45 67', 2019, '2.500', 'oui'];
    const refusee = ['M2', 'Ali', 'Ba', '70 123 45 67', '19', '', ''];
    const lues = analyser(ligne, refusee);
    expect(lues[0]).toEqual({
      ligne: 1,
      mat: 'M1',
      prenom: 'Fatou',
      nom: 'Fall',
      tel: '70 123 45 67',
      indicatif: '221',
      anciennete: '2019',
      mensuel: 2500,
      carte: true,
      alertes: [],
      statut: 'creer',
    });
    expect(lues[1]?.alertes).toEqual([
      expect.stringContaining('téléphone sans indicatif'),
      "ancienneté ignorée : année d'entrée en 4 chiffres",
      'cotisation mensuelle vide (0)',
    ]);
    // Both lines can be created, but only the second carries alerts, so one is left to check.
    expect(resumeImport(lues)).toMatchObject({ lues: 2, aCreer: 2, aVerifier: 1, cartes: 1 });
    // Un seul titre reconnu : la ligne n'en est pas moins une ligne de titres.
    expect(analyser(['', 'Nom'], ligne)).toMatchObject([{ ligne: 2, mat: 'M1' }]);
  });

  it('range les colonnes ajoutées sous leur id', () => {
    // The single « Membre » column holds the whole name, which stays in `prenom` with an empty
    // `nom`. The added column is stored under « cq » without its angle brackets, and an empty cell
    // leaves `champs` empty.
    const config = { actives: ['prenom'] as const, extras: [{ id: 'cq', libelle: 'Quartier' }] };
    const rows = [
      ['Membre', 'Quartier'],
      ['Awa Ba', '<Médina>'],
      ['Ali Ba', ''],
    ];
    expect(analyserImport(rows, inscrits, config)).toMatchObject([
      { prenom: 'Awa Ba', nom: '', champs: { cq: 'Médina' }, alertes: ['sans matricule'] },
      { prenom: 'Ali Ba', champs: {} },
    ]);
  });
});

// The property checked here is that resuming neither duplicates nor loses anyone. A row created by
// the first pass must be recognised in the second, and a row refused in the full run must not slip
// in after a cut.
describe('un fichier repris après une coupure', () => {
  const titres = ['N°', 'Prénom', 'Nom', 'Téléphone'];
  const tel = (n: number) => `+221 70 000 00 0${n}`;
  const anciens = ['Sokhna Ba', 'Ali Sow', 'Coumba Sy'].map((prenom, i): Membre => ({
    id: `ancien${i}`,
    prenom,
    matricule: String(i + 1),
  }));

  /** Crée les lignes qui peuvent l'être, au plus `combien`, comme le ferait l'import. */
  function importer(rows: LigneBrute[], presents: Membre[], combien = Infinity): Membre[] {
    const lignes = analyserImport([titres, ...rows], { membres: presents, admins: [] });
    const crees = lignes
      .filter(({ statut }) => statut === 'creer')
      .slice(0, combien)
      .map(({ ligne, mat, prenom, nom, tel, indicatif }): Membre => {
        const id = `ligne${ligne}-${presents.length}`;
        return { id, matricule: mat, prenom, nom, tel, indicatif };
      });
    return [...presents, ...crees];
  }
  // Ids and creation order may differ between a resumed run and a full one, so people are compared
  // by their content, sorted.
  const personnes = (membres: Membre[]) =>
    membres
      .map(({ matricule, prenom, nom, tel }) => [matricule, prenom, nom, tel].join('|'))
      .sort();

  // `total` includes those present beforehand: in the fourth case, 3 former members plus 4 new
  // ones, since Sokhna Ba is recognised.
  it.each<{ cas: string; avant?: Membre[]; rows: LigneBrute[]; total: number }>([
    {
      cas: 'noms portés par plusieurs, avec et sans numéro',
      rows: [
        ['', 'Awa', 'Diop', tel(1)],
        ['', 'Awa', 'Diop', ''],
        ['', 'Awa', 'Diop', tel(2)],
        ['', 'Awa', 'Diop', ''],
        ['', 'Awa', '', ''],
      ],
      total: 5,
    },
    {
      cas: 'la même personne deux fois',
      rows: [
        ['A1', 'Awa', 'Diop', tel(1)],
        ['', 'AWA', 'Diop', tel(1)],
        ['A3', 'Awa', 'Diop', tel(1)],
        ['A1', 'Awa', 'Diop', ''],
      ],
      total: 1,
    },
    {
      cas: 'un numéro pour deux noms',
      rows: [
        ['', 'Awa', 'Diop', tel(1)],
        ['', 'Modou', 'Kane', tel(1)],
      ],
      total: 1,
    },
    {
      cas: 'une colonne qui compte les lignes, dans un groupe qui a ces matricules',
      avant: anciens,
      rows: [
        ['1', 'Awa', 'Diop', tel(1)],
        ['2', 'Modou', 'Kane', ''],
        ['3', 'Sokhna', 'Ba', ''],
        ['4', 'Modou', 'Kane', ''],
        ['5', 'Adja', 'Fall', tel(2)],
      ],
      total: 7,
    },
    {
      cas: 'de vrais matricules qui se suivent, et un nom corrigé depuis',
      avant: anciens,
      rows: [
        ['1', 'Sokhna', 'Ba', ''],
        ['2', 'Aly', 'Sow', ''],
        ['3', 'Coumba', 'Sy', ''],
        ['4', 'Awa', 'Diop', ''],
      ],
      total: 4,
    },
  ])('$cas : $total personnes, où qu’il soit coupé', ({ avant = [], rows, total }) => {
    const entier = importer(rows, avant);
    expect(entier).toHaveLength(total);
    // The cut counts lines created, not rows read. Both ends matter: 0 stops before anyone is
    // created, and `rows.length` replays a finished file, which must add nobody.
    for (let coupure = 0; coupure <= rows.length; coupure++) {
      const repris = importer(rows, importer(rows, avant, coupure));
      expect(personnes(repris)).toEqual(personnes(entier));
    }
  });

  it('nomme qui a déjà ce numéro', () => {
    const membres = [{ id: 'a', prenom: 'Awa', nom: 'Diop', tel: '70 000 00 01' }];
    const rows = [
      titres,
      ['', 'Ali', 'Sow', tel(1)],
      ['', 'Ba', '', tel(2)],
      ['', 'Sy', '', tel(2)],
    ];
    // The refusal is added after the alerts from reading the row, so the last alert is the one to
    // look at.
    const alertes = analyserImport(rows, { membres, admins: [] }).map((l) => l.alertes.at(-1));
    expect([alertes[0], alertes[2]]).toEqual([
      'téléphone déjà donné à Awa Diop',
      'téléphone déjà donné à Ba, ligne 3',
    ]);
  });
});
