/*
 * Proves that the formulas in the exported group workbook give the same totals as the application.
 * The sheets are built from the test store, written to disk, converted by LibreOffice with
 * recalculation forced, then read back. Each formula's recalculated result is compared with the
 * value the application had stored beside it.
 */
import { execFileSync, spawnSync } from 'node:child_process';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { pathToFileURL } from 'node:url';
import { read } from '@e965/xlsx';
import { ecrireClasseur } from '../commun/donnees/tableur-xlsx.ts';
import { classeurGroupe } from '../commun/regles/classeur/classeur-groupe.ts';
import type { Membre } from '../commun/regles/enregistrements.ts';
import type { Pret } from '../commun/regles/prets/enregistrements.ts';
import { tontineComplete } from '../commun/regles/tontine/enregistrements.ts';
import { DEMO, expect, GROUPES, test } from './base.ts';

// Ce réglage fait recalculer les formules à l'ouverture au lieu de croire les valeurs gardées.
const TOUT_RECALCULER = `<?xml version="1.0" encoding="UTF-8"?>
<oor:items xmlns:oor="http://openoffice.org/2001/registry"><item oor:path="/org.openoffice.Office.Calc/Formula/Load"><prop oor:name="OOXMLRecalcMode" oor:op="fuse"><value>0</value></prop></item></oor:items>`;

test('un tableur ouvre le classeur du groupe et retrouve chaque total', ({ serveur }, essai) => {
  // spawnSync reports a program it cannot start through error instead of throwing, so a machine
  // without LibreOffice skips the test.
  test.skip(!!spawnSync('soffice', ['--version']).error, 'LibreOffice n’est pas installé');

  const { magasin, horloge } = serveur;
  // The identifier is spread after the data so that it wins over a field of the same name. The
  // type T is asserted, not checked.
  const lire = <T>(collection: string, groupeId: string = GROUPES.dahira.id) =>
    magasin
      .chercher({ collection, filtres: [['groupeId', '==', groupeId]] })
      .map(({ id, data }) => ({ ...data, id }) as T);
  // A partly repaid loan: 105 000 due less 40 000 repaid leaves 65 000.
  const pret: Pret = {
    id: 'p',
    statut: 'accorde',
    montant: 100_000,
    total: 105_000,
    remboursements: [{ id: 'r', montant: 40_000, date: '2026-02-20' }],
  };
  const { nomFichier, feuilles } = classeurGroupe(
    {
      groupe: { ...magasin.champs('groupes', GROUPES.dahira.id), id: GROUPES.dahira.id },
      // L'administrateur n'a pas de fiche de membre, mais il cotise : il a sa ligne.
      membres: [
        ...lire<Membre>('members'),
        { ...magasin.champs('admins', DEMO.admin), id: DEMO.admin },
      ],
      cotisations: lire('cotisations'),
      depenses: lire('depenses'),
      evenements: lire('evenements'),
      entrees: lire('entrees'),
      prets: [pret],
      tontines: lire<{ id: string }>('tontines', GROUPES.tontine.id).map(tontineComplete),
    },
    new Date(horloge.maintenant()),
  );

  // A profile of its own keeps the user's settings out, and its registry file must exist before
  // LibreOffice starts.
  const profil = essai.outputPath('profil');
  mkdirSync(`${profil}/user`, { recursive: true });
  writeFileSync(`${profil}/user/registrymodifications.xcu`, TOUT_RECALCULER);
  writeFileSync(essai.outputPath(nomFichier), new Uint8Array(ecrireClasseur(feuilles)));
  const reglages = `-env:UserInstallation=${pathToFileURL(profil).href}`;
  // The converted file keeps the name of the source, so a separate folder is needed to avoid
  // overwriting it.
  const sortie = essai.outputPath('relu');
  const conversion = ['--headless', '--convert-to', 'xlsx', '--outdir', sortie];
  execFileSync('soffice', [reglages, ...conversion, essai.outputPath(nomFichier)], {
    stdio: 'pipe',
  });

  // With dense, cells sit in arrays by row and column from zero, the same indices as in lignes.
  const relu = read(readFileSync(`${sortie}/${nomFichier}`), { dense: true });
  expect(relu.SheetNames).toEqual(feuilles.map(({ nom }) => nom));
  const ecarts: unknown[] = [];
  let formules = 0;
  for (const { nom, lignes } of feuilles) {
    for (const [l, ligne] of lignes.entries()) {
      for (const [c, cellule] of ligne.entries()) {
        if (typeof cellule !== 'object' || !cellule.formule) continue;
        formules++;
        // A missing cell gives NaN. The comparison below is written as a negation so that NaN
        // counts as a gap instead of slipping through.
        const calcule = Number(relu.Sheets[nom]?.['!data']?.[l]?.[c]?.v);
        // Le déficit se garde en pour cent entiers.
        if (!(Math.abs(calcule - cellule.valeur) <= 0.005))
          ecarts.push([nom, l + 1, cellule, calcule]);
      }
    }
  }
  expect(ecarts).toEqual([]);
  // Without this floor, a workbook that had lost its formulas would pass with nothing compared.
  expect(formules).toBeGreaterThan(30);
});
