/*
 * Checks the payment history in two stages: the grouping of payments into yearly data, then the
 * PDF drawn from that data. The layout cases read the generated bytes back through `textes`, so
 * they rely on page streams being plain text. A fixed date is passed wherever the issue date is
 * asserted, which keeps the results independent of the clock.
 */
import type { Cotisation, Evenement } from '../enregistrements.ts';
import { donneesHistorique, nomFichierHistorique, pdfHistorique } from './pdf-historique.ts';

const awa = { id: 'm1', prenom: ' Prénom ', nom: 'Nom', matricule: '0427' };
/**
 * Month indexes start at 0, so 2 is March.
 */
const mars = new Date(2026, 2, 1);
const paye = (champs: Partial<Cotisation>): Cotisation => ({
  id: 'c',
  membreId: 'm1',
  montant: 5000,
  mois: 'Mars',
  type: 'Wave',
  ...champs,
});

/** Les textes du document, page par page, dans l'ordre où ils s'écrivent. */
function textes(octets: Uint8Array): string[][] {
  // One character per byte, so a code in the string is the byte written in the file.
  const fichier = Array.from(octets, (o) => String.fromCharCode(o)).join('');
  // `[^]` also matches line breaks, and the lazy match stops at the first `endstream`, giving one
  // entry per stream. The inner replace removes the escaping backslashes.
  return [...fichier.matchAll(/stream\n([^]*?)endstream/g)].map(([, page = '']) =>
    [...page.matchAll(/\((.*)\) Tj ET/g)].map(([, texte = '']) => texte.replace(/\\(.)/g, '$1')),
  );
}

it('range les versements par année civile et laisse ceux qui n’ont ni jour ni montant', () => {
  // Three of these seven survive: the others belong to `m2`, have a day in another format, or have
  // an amount of zero or less. 1999.6 is rounded to 2000, hence 7000 for 2025.
  const cotisations = [
    paye({ date: '2026-01-05', mois: 'Décembre' }),
    paye({ date: '2025-11-02T10:00:00Z', mois: 'Octobre', montant: 1999.6 }),
    paye({ date: '2025-11-02', mois: 'Carte de membre', type: undefined }),
    paye({ date: '2026-01-05', membreId: 'm2' }),
    paye({ date: '05/01/2026' }),
    paye({ date: '2026-01-05', montant: 0 }),
    paye({ date: '2026-01-05', montant: -500 }),
  ];
  const versee = { membreId: 'm1', date: '2025-08-20', montant: 10_000, type: 'Espèces' };
  const evenements: Evenement[] = [{ id: 'e1', nom: '', contributions: [versee] }];
  const historique = donneesHistorique(awa, { nom: 'Dahira' }, cotisations, evenements, mars);

  expect(historique).toMatchObject({
    membre: 'Prénom Nom',
    etabliLe: '2026-03-01',
    totalCotisations: 12_000,
    totalParticipations: 10_000,
    total: 22_000,
  });
  expect(historique.annees).toEqual([
    {
      annee: 2025,
      cotisations: [
        { date: '2025-11-02', libelle: 'Carte de membre', mode: '', montant: 5000 },
        { date: '2025-11-02', libelle: 'Cotisation de octobre', mode: 'Wave', montant: 2000 },
      ],
      participations: [
        { date: '2025-08-20', libelle: 'Événement', mode: 'Espèces', montant: 10_000 },
      ],
      totalCotisations: 7000,
      totalParticipations: 10_000,
    },
    {
      annee: 2026,
      cotisations: [
        { date: '2026-01-05', libelle: 'Cotisation de décembre', mode: 'Wave', montant: 5000 },
      ],
      participations: [],
      totalCotisations: 5000,
      totalParticipations: 0,
    },
  ]);
});

it('reprend le titre et les colonnes d’une longue rubrique sur chaque page', () => {
  const cotisations = Array.from({ length: 100 }, () => paye({ date: '2026-01-05' }));
  const pages = textes(
    pdfHistorique(donneesHistorique(awa, { nom: 'Dahira' }, cotisations, [], mars)),
  );
  expect(pages).toHaveLength(3);
  for (const suite of pages.slice(1)) {
    expect(suite.slice(0, 3)).toEqual(['Cotisations (suite)', 'Date', 'Cotisation']);
  }
  expect(pages.flat().filter((texte) => texte === '05/01/2026')).toHaveLength(100);
  // Byte 0x97 is the long dash in the Windows-1252 encoding.
  expect(pages[2]).toContain('Total \x97 100 versements');
  // Footers are added once the body is finished, so they are the last text of each page.
  expect(pages.map((page) => page.at(-1))).toEqual(['Page 1 / 3', 'Page 2 / 3', 'Page 3 / 3']);
});

it('donne une page à qui n’a rien versé', () => {
  const historique = donneesHistorique({ id: 'm1' }, null, [], [], mars);
  const [page, ...suite] = textes(pdfHistorique(historique));
  expect(suite).toEqual([]);
  expect(page).toEqual(
    expect.arrayContaining([
      'Document établi le 1er mars 2026',
      'Groupe',
      'Membre',
      '0 FCFA',
      'Aucun versement enregistré dans ce groupe.',
    ]),
  );
});

it.each([
  [awa, "Groupe d'été", 'Historique-Prenom-Nom_Groupe-d-ete.pdf'],
  [{ id: 'm1' }, '', 'Historique-membre.pdf'],
])('nomme le fichier sans accent', (membre, nom, attendu) => {
  // An empty group name also drops the underscore before it.
  expect(nomFichierHistorique(donneesHistorique(membre, { nom }, [], []))).toBe(attendu);
});
