// Comment une saisie préparée se lit avant d'être enregistrée.
import { formatMontant } from '@commun/regles/argent/montants';
import { anneeCivileDuMois, etiquetteExercice } from '@commun/regles/mois/mois';
import { enumerer } from '@commun/regles/textes/enumerer';
import type { PropositionTuvo } from '../guide/proposition-tuvo';

/**
 * Keyed by the union of types, so a new kind of entry does not compile until it has a title here.
 */
const TITRES: Readonly<Record<PropositionTuvo['type'], string>> = {
  cotisation: 'Cotisation à enregistrer',
  carte: 'Carte de membre à enregistrer',
  depense: 'Dépense à enregistrer',
};

export const titreProposition = ({ type }: PropositionTuvo): string => TITRES[type];

/** Ce que la caisse recevra, ou paiera. */
export const montantProposition = (p: PropositionTuvo): number =>
  p.type === 'cotisation' ? p.total : p.montant;

export interface LigneProposition {
  lib: string;
  val: string;
}

/** « Novembre et Décembre 2025 et Janvier 2026 », quand l'année du groupe commence en octobre. */
function moisEtAnnees(mois: readonly string[], exercice: number, debut: number): string {
  // With year 2025 and start 9, Novembre falls in 2025 and Février in 2026.
  const annee = (m: string) => anneeCivileDuMois(exercice, m, debut);
  return enumerer(
    [exercice, exercice + 1].flatMap((an) => {
      // Filtering keeps the months in the order received within each year, while the years
      // themselves come out in ascending order.
      const siens = mois.filter((m) => annee(m) === an);
      // A year without months yields an empty array, which flatMap drops, so a single-year entry
      // shows no stray year.
      return siens.length ? `${enumerer(siens)} ${an}` : [];
    }),
  );
}

/** `debut` : le premier mois de l'année du groupe, de 0 à 11. */
export function lignesProposition(p: PropositionTuvo, debut = 0): LigneProposition[] {
  const montant = formatMontant(montantProposition(p));
  if (p.type === 'depense') {
    // A date that is not exactly yyyy-mm-dd does not match the pattern and is shown unchanged.
    return [
      { lib: 'Motif', val: p.motif },
      { lib: 'Montant', val: montant },
      { lib: 'Catégorie', val: p.categorie },
      { lib: 'Date', val: p.date.replace(/^(\d{4})-(\d{2})-(\d{2})$/, '$3/$2/$1') },
    ];
  }
  // A card counts as one, so it never gets the multiplication.
  const n = p.type === 'cotisation' ? p.mois.length : 1;
  // For 3 months at 5000 this gives "5 000 FCFA × 3 = ", placed before the total. The total is the
  // one carried by the entry, not recomputed here. Otherwise the value is false, hence the
  // fallback to an empty string below.
  const detail = p.type === 'cotisation' && n > 1 && `${formatMontant(p.montantParMois)} × ${n} = `;
  return [
    { lib: 'Membre', val: p.matricule ? `${p.nom} · mat. ${p.matricule}` : p.nom },
    p.type === 'cotisation'
      ? { lib: 'Mois', val: moisEtAnnees(p.mois, p.annee, debut) }
      : { lib: 'Carte', val: etiquetteExercice(p.annee, debut) },
    { lib: 'Montant', val: `${detail || ''}${montant}` },
    { lib: 'Paiement', val: p.mode },
  ];
}
