/*
 * Exercises import and export with the real workbook library, reading back the bytes that were
 * produced. FauxAtelier takes the place of the worker and answers through repondre inside the
 * page, while downloads are caught at the click on the link and kept in telecharges. A loaded
 * worker is shared from one test to the next, so the loading test has to come first, while none is
 * open yet.
 */
import { read, utils, write, type BookType, type CellObject } from '@e965/xlsx';
import type { FeuilleClasseur } from '@commun/regles/classeur/cellules';
import { exporterClasseur, type SourceExport } from './export-classeur';
import { modeleImportMembres } from './modele-import';
import { chargerTableur, enregistrerClasseur, lireFichierImport } from './tableur';
import { repondre, type Demande } from './travaux-tableur';

/** L'atelier, dans la page : jsdom n'a pas de Worker. */
class FauxAtelier extends EventTarget {
  /**
   * When set, the next worker built fires an error event with these fields instead of announcing
   * that it is ready.
   */
  static panne: ErrorEventInit | null = null;
  /**
   * Workers built minus workers terminated, which shows whether a failed one was closed.
   */
  static ouverts = 0;
  static dernier: FauxAtelier | undefined;

  constructor() {
    super();
    FauxAtelier.ouverts++;
    FauxAtelier.dernier = this;
    const { panne } = FauxAtelier;
    // Deferred so that the code building the worker has time to attach its listeners before the
    // first event.
    setTimeout(() =>
      panne ? this.dispatchEvent(new ErrorEvent('error', panne)) : this.dire('pret'),
    );
  }
  postMessage(demande: Demande): void {
    // Both directions are cloned, as between a page and a real worker: neither side can change the
    // other's objects, and a value that cannot be cloned throws here too.
    setTimeout(() => this.dire(structuredClone(repondre(structuredClone(demande)))));
  }
  terminate(): void {
    FauxAtelier.ouverts--;
  }
  private dire(data: unknown): void {
    this.dispatchEvent(new MessageEvent('message', { data }));
  }
}

const telecharges: { nom: string; contenu: Blob }[] = [];
beforeEach(() => {
  telecharges.length = 0;
  FauxAtelier.panne = null;
  vi.stubGlobal('Worker', FauxAtelier);
  let contenu = new Blob();
  // Assigned directly because jsdom does not provide this method, so there is nothing to spy on.
  // The last blob handed over is the one the next click records.
  URL.createObjectURL = (blob: Blob) => {
    contenu = blob;
    return 'blob:essai';
  };
  URL.revokeObjectURL = () => undefined;
  // A regular function, not an arrow, because the file name is read from the clicked link through
  // this.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (
    this: HTMLAnchorElement,
  ) {
    telecharges.push({ nom: this.download, contenu });
  });
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

// Tombé, il n'est pas gardé pour les essais d'ailleurs.
afterAll(() => FauxAtelier.dernier?.dispatchEvent(new ErrorEvent('error')));

const fichier = (contenu: BlobPart, name: string, type = '') => new File([contenu], name, { type });
/**
 * One byte per character, where a string given to File would be encoded as UTF-8. Codes above 255
 * keep their low byte: the ellipsis, U+2026, becomes 0x26.
 */
const octets = (texte: string) => Uint8Array.from(texte, (c) => c.charCodeAt(0));
const titres = ['Matricule', 'Prénom', 'Versé'];

describe('chargerTableur', () => {
  it('partage un seul chargement, et réessaie après une coupure', async () => {
    FauxAtelier.panne = {};
    // Two calls made together must share one worker and both receive its failure.
    const essais = await Promise.allSettled([chargerTableur(), chargerTableur()]);
    expect(essais.map((e) => e.status === 'rejected' && String(e.reason))).toEqual([
      'Error: Chargement de la bibliothèque Excel impossible',
      'Error: Chargement de la bibliothèque Excel impossible',
    ]);
    expect(FauxAtelier.ouverts).toBe(0);

    FauxAtelier.panne = null;
    // The failure must not be remembered: a new worker is opened, and again only one for the two
    // calls.
    const [a, b] = await Promise.all([chargerTableur(), chargerTableur()]);
    expect(a).toBe(b);
    expect(FauxAtelier.ouverts).toBe(1);
  });
});

describe('lireFichierImport', () => {
  const classeur = (bookType: BookType) => {
    const livre = utils.book_new();
    // The empty rows must come back as empty arrays, so that each line keeps its position in the
    // sheet. The second sheet must not appear at all.
    const lignes = [[], titres, ['007', 'Ndèye', 2500.5], [], [8, 'Élan', true]];
    utils.book_append_sheet(livre, utils.aoa_to_sheet(lignes), 'Membres');
    utils.book_append_sheet(livre, utils.aoa_to_sheet([['Autre feuille']]), 'Suite');
    return write(livre, { type: 'array', bookType }) as ArrayBuffer;
  };

  // The name ends in .xls for both formats, so the content decides how the file is read, not the
  // extension.
  it.each<BookType>(['xlsx', 'biff8'])('lit la première feuille d’un classeur %s', async (type) => {
    expect(await lireFichierImport(fichier(classeur(type), 'Membres.xls'))).toEqual([
      [],
      titres,
      ['007', 'Ndèye', 2500.5],
      [],
      [8, 'Élan', true],
    ]);
  });

  // The cases differ in what marks them as text: an extension in capitals, a plain one, then only
  // the MIME type. In the second, the byte 0xE9 followed by "n" is not valid UTF-8, so reading it
  // as such would damage the accents.
  it.each([
    {
      cas: 'UTF-8, virgules',
      contenu: '\ufeffMatricule,Prénom,Versé\n007,Élan,2.500',
      nom: 'M.CSV',
    },
    {
      cas: 'windows-1252, points-virgules',
      contenu: octets('Matricule;Pr\xe9nom;Vers\xe9\r\n007;\xc9lan;2.500\r\n'),
      nom: 'membres.csv',
    },
    {
      cas: 'tabulations, sans extension',
      contenu: 'Matricule\tPrénom\tVersé\n007\tÉlan\t2.500',
      nom: 'membres',
      type: 'text/plain',
    },
  ])('lit un texte : $cas', async ({ contenu, nom, type }) => {
    // Les zéros du matricule et les points des milliers restent ce qui est écrit.
    const lignes = [titres, ['007', 'Élan', '2.500']];
    expect(await lireFichierImport(fichier(contenu, nom, type))).toEqual(lignes);
  });

  // Without a type, the .xlsx name leads to the workbook path. There "Prénom;Nom" matches no
  // signature, while the damaged file passes the "PK" check and fails in the library. The text/csv
  // cases go past the extension: 100 semicolons make 101 columns, one more than allowed.
  it.each([
    { cas: 'une image', contenu: octets('\xff\xd8\xff\xe0'), raison: 'Fichier illisible' },
    { cas: 'un texte renommé', contenu: 'Prénom;Nom', raison: 'Fichier illisible' },
    { cas: 'un classeur abîmé', contenu: octets('PK\x03\x04…'), raison: 'Fichier illisible' },
    { cas: 'un octet de trop', contenu: new Uint8Array(2_097_153), raison: 'Fichier trop lourd' },
    {
      cas: 'trop de lignes',
      contenu: 'Awa\n'.repeat(10_001),
      type: 'text/csv',
      raison: 'trop long',
    },
    {
      cas: 'trop de colonnes',
      contenu: ';'.repeat(100) + 'Awa',
      type: 'text/csv',
      raison: 'trop large (100 colonnes au plus) : gardez',
    },
  ])('refuse $cas', async ({ contenu, type, raison }) => {
    await expect(lireFichierImport(fichier(contenu, 'm.xlsx', type))).rejects.toThrow(raison);
  });
});

it('refuse un petit classeur qui se déplierait en gigaoctets', async () => {
  const livre = utils.book_new(utils.aoa_to_sheet([titres]), 'Membres');
  const zip = new Uint8Array(write(livre, { type: 'array', compression: true }) as ArrayBuffer);
  // Shares its memory with zip, so the size written below changes the file itself.
  const vue = new DataView(zip.buffer);
  // Finds the first entry in the archive's table of files; the bound on i keeps the four-byte read
  // inside the buffer.
  const entree = zip.findIndex(
    (_, i) => i < zip.length - 4 && vue.getUint32(i, true) === 0x02014b50,
  );
  // Offset 24 is where poidsDeplie reads the unpacked size. It keeps the larger of the two
  // declared sizes, so raising this one to 2 GiB is enough to pass 64 MiB, though the real content
  // stays tiny.
  vue.setUint32(entree + 24, 2 ** 31, true);
  await expect(lireFichierImport(fichier(zip, 'm.xlsx'))).rejects.toThrow('64 Mo au plus');
});

describe('enregistrerClasseur', () => {
  const feuille: FeuilleClasseur = {
    nom: 'Dépenses',
    lignes: [
      ['=HYPERLINK("http://x")', 'demi \ud83c', ''],
      [],
      [
        { valeur: 46_023, format: 'dd/mm/yyyy' },
        { valeur: 7, format: '#,##0', formule: 'SUM(B1:B2)' },
        3,
      ],
    ],
    largeurs: [12, 34],
  };

  it('garde les textes en textes, les formules avec leur résultat', async () => {
    await enregistrerClasseur(await chargerTableur(), [feuille], 'Export.xlsx');
    expect(telecharges[0]?.nom).toBe('Export.xlsx');
    const ecrit = await telecharges[0]?.contenu.arrayBuffer();
    // Number formats and column widths are left out of the result unless these two options ask for
    // them.
    const lue = read(ecrit, { cellNF: true, cellStyles: true }).Sheets['Dépenses'];
    expect(lue?.['A1']).toMatchObject({ t: 's', v: '=HYPERLINK("http://x")' });
    // Text starting with "=" must never become a formula, or typed data would be calculated when
    // the workbook is opened.
    expect(lue?.['A1']).not.toHaveProperty('f');
    // The lone half of an emoji is replaced by U+FFFD.
    expect(lue?.['B1']).toMatchObject({ v: 'demi \ufffd' });
    expect(lue?.['A3']).toMatchObject({ t: 'n', v: 46_023, z: 'dd/mm/yyyy' });
    // The library does not calculate: 7 is the result supplied with the formula, stored beside it.
    expect(lue?.['B3']).toMatchObject({ t: 'n', v: 7, f: 'SUM(B1:B2)', z: '#,##0' });
    expect(lue?.['C3']).toMatchObject({ t: 'n', v: 3 });
    // Widths come back with a fractional part, so only the whole part is compared.
    expect(lue?.['!cols']?.map(({ width }) => Math.floor(Number(width)))).toEqual([12, 34]);
  });

  it('partage le fichier dans la coque native, et dit quand la personne renonce', async () => {
    vi.stubGlobal('pontNatif', { natif: () => true });
    // The first share succeeds and each later one is refused, as when the person closes the share
    // sheet.
    const share = vi
      .fn()
      .mockResolvedValueOnce(undefined)
      .mockRejectedValue(new Error('AbortError'));
    vi.stubGlobal('navigator', { canShare: () => true, share });
    const tableur = await chargerTableur();
    await enregistrerClasseur(tableur, [feuille], 'Export.xlsx');
    expect(share.mock.calls[0]?.[0]).toMatchObject({
      title: 'Export.xlsx',
      files: [{ name: 'Export.xlsx' }],
    });
    await expect(enregistrerClasseur(tableur, [feuille], 'E.xlsx')).rejects.toThrow(
      'Export annulé',
    );
    // Neither the completed share nor the abandoned one may fall back to a download.
    expect(telecharges).toEqual([]);

    // Without canShare, even the native shell has to download the file.
    vi.stubGlobal('navigator', {});
    await enregistrerClasseur(tableur, [feuille], 'Export.xlsx');
    expect(telecharges).toHaveLength(1);
  });
});

it('remet un modèle que l’import sait relire', async () => {
  const nom = await modeleImportMembres(titres, 'Groupe d’été');
  // Accents are dropped, and the space and apostrophe become hyphens.
  expect(nom).toBe('Modele-import-membres_Groupe-d-ete.xlsx');
  const remis = telecharges[0]?.contenu ?? '';
  expect(await lireFichierImport(fichier(remis, nom))).toEqual([titres]);
});

describe('exporterClasseur', () => {
  const dits: [texte: string, erreur: boolean][] = [];
  const exporter = (source: Partial<SourceExport>) => {
    dits.length = 0;
    // An empty list means loaded with nothing in it; undefined, used in a refusal case below,
    // means not yet arrived.
    const vide = () => [];
    const espace: SourceExport = {
      estAdmin: true,
      erreur: () => null,
      groupe: () => ({ id: 'g1', nom: 'Été 2026' }),
      membresTous: vide,
      membres: vide,
      cotisations: vide,
      depenses: vide,
      evenements: vide,
      entrees: vide,
      fonctions: () => ({}),
      lireDocs: () => Promise.reject(new Error('coupure')),
      ...source,
    };
    return exporterClasseur(espace, (...dit) => dits.push(dit));
  };

  it('remet tout le groupe, avec ses prêts, même si son type n’en propose plus', async () => {
    const lireDocs = vi.fn().mockResolvedValue([]);
    // Only the first read, for the loans, returns documents; the next one gets the empty list. p2
    // does not exist, so the total must say one loan.
    lireDocs.mockResolvedValueOnce([
      { id: 'p1', exists: true, data: { statut: 'demande', membreNom: 'Awa' } },
      { id: 'p2', exists: false, data: {} },
    ]);
    const reussi = await exporter({
      // Nommée administratrice, elle a changé de montant : sa fiche de membre garde l'ancien.
      membresTous: () => [{ id: 'a', prenom: 'Awa', montant: 1000 }],
      // Awa is in both lists and must appear once, with 2500 from this one. Modou is only here but
      // is an administrator, so he is added; Ali is neither an administrator nor in the other
      // list, so row 4 stays empty.
      membres: () => [
        { id: 'a', prenom: 'Awa', profil: 'admin', montant: 2500 },
        { id: 'b', prenom: 'Modou', profil: 'admin' },
        { id: 'c', prenom: 'Ali' },
      ],
      lireDocs,
    });
    const [remis] = telecharges;
    expect(remis?.nom).toMatch(/^Veno-Karilu_Ete-2026_\d{4}-\d\d-\d\d\.xlsx$/);
    expect([reussi, dits]).toEqual([true, [[`Export Excel : ${remis?.nom}`, false]]]);
    const filtres = [['groupeId', '==', 'g1']];
    expect(lireDocs.mock.calls).toEqual([
      [{ collection: 'prets', filtres }],
      [{ collection: 'tontines', filtres }],
    ]);

    const { SheetNames, Sheets } = read(await remis?.contenu.arrayBuffer());
    expect(SheetNames.slice(5)).toEqual(['Prêts', 'Remboursements']);
    const prenoms = ['B2', 'B3', 'B4'].map(
      (adresse) => (Sheets['Membres']?.[adresse] as CellObject)?.v,
    );
    expect(prenoms).toEqual(['Awa', 'Modou', undefined]);
    // Keeps the cells of row 2, so the amount is found without fixing its column.
    const rangAwa = Object.entries(Sheets['Membres'] ?? {}).filter(([place]) =>
      /^[A-Z]2$/.test(place),
    );
    expect(rangAwa.map(([, cellule]) => (cellule as CellObject).v)).toContain(2500);
    expect(Sheets['Prêts']?.['C3']).toMatchObject({ v: '1 prêt(s)' });
  });

  // Each case changes one part of a source that is otherwise complete. A refusal returns false,
  // gives a single message flagged as an error and leaves no partial file.
  it.each<[raison: string, source: Partial<SourceExport>]>([
    ["Réservé à l'administrateur", { estAdmin: false }],
    ['Aucun groupe sélectionné', { groupe: () => null }],
    [
      'Les données du groupe ne sont pas toutes arrivées : réessayez dans un instant',
      { cotisations: () => undefined },
    ],
    [
      'Lecture des prêts ou de la tontine impossible : réessayez',
      { fonctions: () => ({ tontine: true }) },
    ],
  ])('ne remet rien : %s', async (raison, source) => {
    expect(await exporter(source)).toBe(false);
    expect(dits).toEqual([[raison, true]]);
    expect(telecharges).toEqual([]);
  });
});
