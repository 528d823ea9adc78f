// Ce que coûte l'export de cinq ans de cotisations. L'atelier travaille hors de la page ; elle ne
// fait que lui copier les fiches, lot par lot : un lot est ce qui peut la figer.
import { ecrireClasseur } from '../../../commun/donnees/tableur-xlsx.ts';
import { classeurGroupe } from '../../../commun/regles/classeur/classeur-groupe.ts';
import { MOIS } from '../../../commun/regles/mois/mois.ts';
import { aBlanc } from '../promesses.ts';

const EFFECTIFS = aBlanc ? [5] : [200, 2000];
const ANNEES = [2022, 2023, 2024, 2025, 2026];
/**
 * The timed copy never exceeds this many records: 200 members over five years of twelve months
 * give 12,000 cotisations, so the clone covers a sixth of them. The dry run has only 300, and
 * slice then takes them all.
 */
const LOT = 2000;

function mesurer(effectif: number): Record<string, string> {
  const membres = Array.from({ length: effectif }, (_, i) => ({
    id: `m${i}`,
    matricule: String(i + 1),
    prenom: 'Ndèye Fatou',
    nom: `Sène ${i}`,
    tel: '70 123 45 67',
    montant: 5000,
  }));
  // One cotisation per member, month and year. The month index starts at 0, hence m + 1 padded to
  // two digits; i % 9 + 1 stays between 1 and 9, so the literal 0 before it always makes a
  // two-digit day.
  const cotisations = ANNEES.flatMap((annee) =>
    MOIS.flatMap((mois, m) =>
      membres.map(({ id }, i) => ({
        id: `cot_g_${id}_${annee}_${m}`,
        membreId: id,
        mois,
        date: `${annee}-${String(m + 1).padStart(2, '0')}-0${(i % 9) + 1}`,
        montant: 5000,
        type: ['Wave', 'Espèces', 'Orange Money'][i % 3],
        tresorierId: 'm0',
      })),
    ),
  );
  const listes = { membres, cotisations, depenses: [], evenements: [] };
  const depart = performance.now();
  // The clone is thrown away: only its duration matters, because structuredClone copies the way a
  // message to a worker does.
  structuredClone(cotisations.slice(0, LOT));
  const copie = performance.now();
  // Month 11 is December, since Date counts months from 0. A fixed day keeps this input the same
  // from run to run.
  const { feuilles } = classeurGroupe({ groupe: { id: 'g' }, ...listes }, new Date(2026, 11, 20));
  const compose = performance.now();
  const { byteLength } = ecrireClasseur(feuilles);
  const ecrit = performance.now();
  return {
    'un lot copié': `${(copie - depart).toFixed(1)} ms`,
    'feuilles composées': `${Math.round(compose - copie)} ms`,
    'classeur écrit': `${Math.round(ecrit - compose)} ms`,
    taille: `${(byteLength / 1e6).toFixed(1)} Mo`,
  };
}

console.table(
  Object.fromEntries(EFFECTIFS.map((effectif) => [`${effectif} membres`, mesurer(effectif)])),
);
