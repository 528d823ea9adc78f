// Le classeur qu'un administrateur emporte : tout le groupe, une feuille par sujet.
import { sommeMontants } from '../argent/ecritures.ts';
import { pourNomDeFichier } from '../fichiers/noms-fichiers.ts';
import { dateIso } from '../mois/mois.ts';
import { entreesCaisse, sortiesCaisse } from '../prets/bilan.ts';
import { syntheseAnnee } from '../argent/synthese-annee.ts';
import { entreesCaisseTontines, sortiesCaisseTontines } from '../tontine/caisse.ts';
import type { Tontine } from '../tontine/enregistrements.ts';
import { nomTontine } from '../tontine/liste.ts';
import type { FeuilleClasseur } from './cellules.ts';
import { type DonneesClasseur, rangerParId } from './donnees.ts';
import { type AutresFlux, feuilleEtatFinancier } from './etat-financier.ts';
import { feuilleMembres } from './feuille-membres.ts';
import { feuilleTontine } from './feuille-tontine.ts';
import {
  feuilleCotisations,
  feuilleDepenses,
  feuilleEntrees,
  feuilleEvenements,
} from './feuilles-caisse.ts';
import { feuillesPrets } from './feuilles-prets.ts';
import { dateJuste } from '../mois/heure-juste.ts';

/**
 * Builds the workbook of a whole group as plain data, a file name and an ordered list of sheets.
 * The cash flows of loans, tontines and other entries are worked out first, then fed with the
 * records into the yearly summary, and that one summary is handed to the sheet builders, so totals
 * shown on different sheets rest on the same figures. A single date serves the summary, the file
 * name and the sheets that depend on time.
 */
export interface ClasseurGroupe {
  nomFichier: string;
  feuilles: FeuilleClasseur[];
}

export function classeurGroupe(donnees: DonneesClasseur, maintenant = dateJuste()): ClasseurGroupe {
  const { groupe, membres, cotisations, depenses, evenements, prets, tontines } = donnees;
  const entrees = donnees.entrees ?? [];
  // prets and tontines stay undefined when the group has none, instead of becoming zeros: the
  // financial sheet uses that to leave their rows out.
  const flux: AutresFlux = {
    prets: prets && { accordes: sortiesCaisse(prets), rembourses: entreesCaisse(prets) },
    tontines: tontines && {
      versements: entreesCaisseTontines(tontines),
      cagnottes: sortiesCaisseTontines(tontines),
    },
    entrees: sommeMontants(entrees),
  };
  // Only members whose actif is not false count in the summary, while the sheets below still
  // receive the full list. The last argument adds the flows outside dues and events: with 10000 of
  // entries, 5000 repaid and 2000 paid into tontines, entrees is 17000.
  const synthese = syntheseAnnee(
    membres.filter((membre) => membre.actif !== false),
    cotisations,
    depenses,
    evenements,
    groupe,
    maintenant,
    {
      entrees: flux.entrees + (flux.prets?.rembourses ?? 0) + (flux.tontines?.versements ?? 0),
      sorties: (flux.prets?.accordes ?? 0) + (flux.tontines?.cagnottes ?? 0),
    },
  );
  const parId = rangerParId(membres);
  return {
    nomFichier: nomFichierClasseur(groupe.nom, maintenant),
    feuilles: [
      feuilleMembres(donnees, synthese, maintenant),
      feuilleDepenses(depenses, synthese.sorties),
      feuilleEvenements(evenements, parId),
      feuilleEtatFinancier(groupe, synthese, flux, maintenant),
      feuilleCotisations(donnees, parId, synthese.entrees),
      ...(entrees.length ? [feuilleEntrees(entrees, groupe.naturesEntree)] : []),
      ...(prets ? feuillesPrets(prets, membres, maintenant) : []),
      ...(tontines ? feuillesTontines(tontines, maintenant) : []),
    ],
  };
}

export function nomFichierClasseur(nomGroupe: string | undefined, date: Date): string {
  // The || also catches a name that cleaning has reduced to nothing, which ?? alone would let
  // through.
  return `Veno-Karilu_${pourNomDeFichier(nomGroupe ?? '') || 'groupe'}_${dateIso(date)}.xlsx`;
}

function feuillesTontines(tontines: readonly Tontine[], maintenant: Date): FeuilleClasseur[] {
  // A single tontine keeps the plain sheet name. An empty list lands here too: tontines[0] is then
  // undefined and feuilleTontine returns its one-line sheet.
  if (tontines.length < 2) return [feuilleTontine(tontines[0], maintenant)];
  const pris = new Set<string>();
  // nom must come after the spread to replace the fixed name, otherwise the sheets would share
  // one. The set pris lives for this one call and carries the names already used from one tontine
  // to the next.
  return tontines.map((tontine, i) => ({
    ...feuilleTontine(tontine, maintenant),
    nom: nomFeuilleUnique(`Tontine · ${nomTontine(tontine)}`, i + 1, pris),
  }));
}

const LONGUEUR_NOM = 31;

/**
 * Un nom que les tableurs acceptent : 31 caractères au plus, différent des autres même sans les
 * majuscules, sans apostrophe à la fin. Sinon le fichier s'ouvre comme endommagé.
 */
export function nomFeuilleUnique(nom: string, position: number, pris: Set<string>): string {
  // Trailing apostrophes and spaces are removed after the cut, because the cut itself can leave
  // one at the end.
  const base = couper(nom.replace(/[:\\/?*[\]\p{Cc}]/gu, ' '), LONGUEUR_NOM).replace(/['\s]+$/, '');
  let unique = base;
  // The base is shortened by the length of the suffix, so the result stays within 31 characters: "
  // (2)" leaves 27 for the name. A second tontine with the same name starts at position 2 and gets
  // " (2)"; if that is taken, n moves on to 3.
  for (let n = position; pris.has(unique.toLowerCase()); n++) {
    const suffixe = ` (${n})`;
    unique = couper(base, LONGUEUR_NOM - suffixe.length) + suffixe;
  }
  pris.add(unique.toLowerCase());
  return unique;
}

/** Sans laisser la moitié d'un émoji. */
const couper = (texte: string, longueur: number) =>
  texte.slice(0, longueur).replace(/[\ud800-\udbff]$/, '');
