/*
 * These tests pin how a member import decides which file column holds what, and how a group's own
 * columns are kept, named and ordered. `associerColonnes` takes each title through recognition,
 * then through the active settings, and falls back on the configured order when fewer than two
 * columns match. The remaining cases cover stored or typed column names, whose ids must stay
 * distinct from the base keys because both share one order list.
 */
import {
  associerColonnes,
  colonnesExtras,
  colonnesImport,
  CONFIG_IMPORT_DEFAUT,
  type ConfigImport,
  deplacerColonne,
  nouvelleColonne,
  ordreColonnes,
} from './colonnes-import.ts';

const quartier = { id: 'cquartier', libelle: 'Quartier' };
const config: ConfigImport = { ...CONFIG_IMPORT_DEFAUT, extras: [quartier] };

describe('associerColonnes', () => {
  const lire = (titres: string[], reglages = config) => {
    const { parTitres, cols, ignorees } = associerColonnes([titres], reglages);
    return { parTitres, cols: cols.map((c) => `${c.lettre} ${c.extra ?? c.cle}`), ignorees };
  };

  // Matching is by fragment for some keys, so « Hôtel » lands on `tel`. A base key is taken once:
  // « Portable » comes second and is ignored.
  it.each([
    {
      titres: ['N°', 'Nom complet', ' Tél. ', 'Email', 'QUARTIER'],
      cols: ['A mat', 'B complet', 'C tel', 'E cquartier'],
      ignorees: ['Email'],
    },
    {
      titres: ['Téléphone', 'Portable', 'Nom de famille', "Année d'entrée", 'Montant'],
      cols: ['A tel', 'C nom', 'D anc', 'E cot'],
      ignorees: ['Portable'],
    },
    { titres: ['Hôtel', 'Carte 2026', 'Prénoms'], cols: ['A tel', 'B carte', 'C prenom'] },
  ])('reconnaît $titres', ({ titres, cols, ignorees = [] }) => {
    expect(lire(titres)).toEqual({ parTitres: true, cols, ignorees });
  });

  // Neither cell is a known title. The unknown key is dropped, the second `tel` collapses, and
  // `prenom` without `nom` becomes `complet`.
  it('lit dans l’ordre réglé un fichier sans titres', () => {
    const ordre = ['tel', 'inconnue', 'mat', 'tel'];
    const lu = lire(['001', 'Awa'], {
      actives: ['mat', 'prenom', 'tel'],
      extras: [quartier],
      ordre,
    });
    expect(lu.parTitres).toBe(false);
    expect(lu.cols).toEqual(['A tel', 'B mat', 'C complet', 'D cquartier']);
  });

  it('tient le prénom pour le nom entier quand il est seul', () => {
    const seul: ConfigImport = { actives: ['mat', 'prenom'], extras: [] };
    expect(lire(['Prénom', 'Matricule', 'Nom', 'Carte'], seul)).toEqual({
      parTitres: true,
      cols: ['A complet', 'B mat'],
      ignorees: ['Nom', 'Carte'],
    });
    expect(colonnesImport(seul).map(({ libelle }) => libelle)).toEqual(['Matricule', 'Prénom/Nom']);
  });
});

it('déplace une colonne sans la sortir de la liste', () => {
  expect(deplacerColonne(config, 'cquartier', -1).slice(-2)).toEqual(['cquartier', 'carte']);
  expect(deplacerColonne(config, 'mat', -1)).toEqual(ordreColonnes(config));
  expect(deplacerColonne(config, 'inconnue', 1)).toEqual(ordreColonnes(config));
});

it('ne garde du groupe que des colonnes lisibles', () => {
  const colonne = (id: unknown, libelle: unknown) => ({ id, libelle });
  // The label loses its angle brackets before being cut to 30, leaving `b` and 29 `x`. Invalid
  // entries go before the cap of 10, so `c0` comes first.
  const gardees = Array.from({ length: 12 }, (_, i) => colonne(`c${i}`, `<b>${'x'.repeat(40)}`));
  const lues = colonnesExtras([null, 'x', colonne('C1', 'a'), colonne('c1', 3), ...gardees]);
  expect(lues).toHaveLength(10);
  expect(lues[0]).toEqual({ id: 'c0', libelle: `b${'x'.repeat(29)}` });
  expect(colonnesExtras({ 0: quartier })).toEqual([]);
});

describe('nouvelleColonne', () => {
  it('donne un id encore libre', () => {
    const extras = [quartier];
    // « Quartiera » differs from « Quartier A » as a title but yields the same id, hence the
    // suffix 2. The Arabic name has no Latin form and falls back on `ccol`.
    for (const nom of ['Quartier A', 'Quartiera', 'الحي', 'ID', 'OT']) {
      const colonne = nouvelleColonne(nom, extras);
      if ('id' in colonne) extras.push(colonne);
    }
    expect(extras.map(({ id }) => id)).toEqual([
      'cquartier',
      'cquartiera',
      'cquartiera2',
      'ccol',
      'cid',
      'cot2',
    ]);
  });

  // « Contact urgence » is refused because the word contact already reads as a phone title.
  it.each([
    ['<x>', 'Nom de colonne : 2 à 30 caractères'],
    ['PRENOM  nom', '« PRENOM nom » est déjà une colonne'],
    ['Matricule', 'est déjà une colonne'],
    ['Contact urgence', 'est déjà une colonne'],
    ['quartier', 'La colonne « quartier » existe déjà'],
  ])('refuse « %s »', (nom, raison) => {
    expect(nouvelleColonne(nom, [quartier])).toEqual({
      erreur: expect.stringContaining(raison) as string,
    });
  });
});
