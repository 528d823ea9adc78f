// La feuille où les totaux du groupe se recalculent par formules.
import type { Groupe } from '../enregistrements.ts';
import { MOIS, dateIso } from '../mois/mois.ts';
import type { SyntheseCaisse } from '../argent/synthese-annee.ts';
import {
  celluleDate,
  celluleFormule,
  celluleNombre,
  type FeuilleClasseur,
  type LigneClasseur,
  texte,
} from './cellules.ts';

/**
 * Lays out the financial statement, where the cash total, the amount expected and the deficit are
 * formulas over the cells above them. A list of signed headings is built first, and its length
 * varies with the flows the group has. The row numbers, the cash formula and its wording are all
 * derived from that list, so they follow it when a heading is added. Each formula also carries the
 * value already computed in the summary.
 */
interface Rubrique {
  titre: string;
  montant: number;
  calcul: string;
  signe: '+' | '-';
}

/** L'argent qui ne vient ni des cotisations ni des événements ; absent quand le groupe n'en a pas l'usage. */
export interface AutresFlux {
  prets?: { accordes: number; rembourses: number };
  tontines?: { versements: number; cagnottes: number };
  entrees: number;
}

/**
 * The first heading must be an addition, since the cash formula drops its sign. Headings that
 * follow may come in any order, as long as signe matches the direction of the money.
 */
function rubriques(synthese: SyntheseCaisse, { prets, tontines, entrees }: AutresFlux): Rubrique[] {
  const liste: Rubrique[] = [
    {
      titre: 'Total entrées',
      montant: synthese.entrees,
      calcul: 'Cotisations mensuelles encaissées',
      signe: '+',
    },
    { titre: 'Total sorties', montant: synthese.sorties, calcul: 'Dépenses', signe: '-' },
    {
      titre: 'Total événements',
      montant: synthese.evts,
      calcul: 'Participations des membres aux événements (montants libres)',
      signe: '+',
    },
  ];
  if (prets) {
    liste.push(
      {
        titre: 'Prêts accordés',
        montant: prets.accordes,
        calcul: 'Montants prêtés aux membres (feuille Prêts)',
        signe: '-',
      },
      {
        titre: 'Remboursements de prêts',
        montant: prets.rembourses,
        calcul: 'Remboursements reçus, intérêts compris (feuille Remboursements)',
        signe: '+',
      },
    );
  }
  // A zero payment total leaves its row out without changing the sum, whereas the payouts row
  // below appears as soon as the group has tontines, even at zero.
  if (tontines?.versements) {
    liste.push({
      titre: 'Versements de tontine',
      montant: tontines.versements,
      calcul: 'Versements des participants aux tontines (feuilles Tontine)',
      signe: '+',
    });
  }
  if (tontines) {
    liste.push({
      titre: 'Cagnottes de tontine',
      montant: tontines.cagnottes,
      calcul: 'Cagnottes remises aux bénéficiaires (feuilles Tontine)',
      signe: '-',
    });
  }
  if (entrees) {
    liste.push({
      titre: 'Autres entrées',
      montant: entrees,
      calcul: 'Dépôt initial, dons, ventes, locations… (feuille Entrées)',
      signe: '+',
    });
  }
  return liste;
}

export function feuilleEtatFinancier(
  groupe: Groupe,
  synthese: SyntheseCaisse,
  flux: AutresFlux,
  maintenant: Date,
): FeuilleClasseur {
  const liste = rubriques(synthese, flux);
  // Four rows come before the headings (group, date, blank, column titles), so the first heading
  // is on row 5. With three headings they fill rows 5 to 7, the cash total is on row 8 and the
  // remainder on row 9.
  const caisse = 5 + liste.length;
  const reste = caisse + 1;
  // A blank row and the members row stand between the remainder and this one, hence 3: row 12 when
  // the remainder is on row 9. Adding a row between them means changing this offset.
  const siAJour = reste + 3;
  // With the three basic headings this gives B5-B6+B7.
  const formuleCaisse = liste.map(({ signe }, i) => (i ? signe : '') + `B${5 + i}`).join('');
  const calculCaisse = liste
    .map(({ signe, titre }, i) => (i ? ` ${signe === '-' ? '\u2212' : '+'} ` : '') + titre)
    .join('');
  const jusqua = `janvier à ${MOIS[maintenant.getMonth()]?.toLowerCase()} ${synthese.annee}`;
  // The position of each row here is what the formulas point to, so the blank rows count as well.
  // The deficit is divided by 100 because its cell has a percent format: 25 is stored as 0.25 and
  // shown as 25%. The IF avoids a division by zero when nothing is expected.
  const lignes: LigneClasseur[] = [
    ['Groupe', texte(groupe.nom)],
    ['Exporté le', celluleDate(dateIso(maintenant))],
    [],
    ['Rubrique', 'Montant (FCFA)', 'Calcul'],
    ...liste.map(({ titre, montant, calcul }) => [titre, celluleNombre(montant), calcul]),
    ['Total en caisse', celluleFormule(formuleCaisse, synthese.caisse), calculCaisse],
    [
      'Restant après calcul',
      celluleNombre(synthese.manque),
      `Cotisations mensuelles encore dues (${jusqua})`,
    ],
    [],
    ['Membres à jour', `${synthese.aJour}/${synthese.total}`, `Aucun mois impayé de ${jusqua}`],
    [
      'Montant si tous à jour',
      celluleFormule(`B${caisse}+B${reste}`, synthese.attendu),
      'Total en caisse + Restant après calcul',
    ],
    [
      'Déficit',
      celluleFormule(`IF(B${siAJour}>0,B${reste}/B${siAJour},0)`, synthese.deficit / 100, '0%'),
      'Restant après calcul ÷ Montant si tous à jour',
    ],
  ];
  return { nom: 'État financier', lignes, largeurs: [24, 18, 44] };
}
