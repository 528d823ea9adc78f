/*
 * Fills one person's finances with two kinds of movement: those that return each month and those
 * that happen once. The monthly ones are replayed over six months, with amounts scaled by a factor
 * for the month, except for salary and rent. The one-off ones are placed by a number of months
 * back and a day. Both go through the generator into the same collection, under the same group and
 * author, and can be seeded independently of each other.
 */
import { JOUR_MS } from '../../commun/regles/mois/durees.ts';
import { dateIso } from '../../commun/regles/mois/mois.ts';
import type { Graine } from './graine.ts';

const MOUVEMENTS = [
  { sens: 'entree', categorie: 'Salaire', libelle: 'Salaire', montant: 285_000, jour: 1 },
  { sens: 'depense', categorie: 'Logement', libelle: 'Loyer', montant: 90_000, jour: 3 },
  {
    sens: 'depense',
    categorie: 'Alimentation',
    libelle: 'Marché du mois',
    montant: 62_500,
    jour: 4,
  },
  { sens: 'depense', categorie: 'Factures', libelle: 'Électricité', montant: 14_300, jour: 9 },
  {
    sens: 'depense',
    categorie: 'Famille',
    libelle: 'Envoi à la famille',
    montant: 40_000,
    jour: 12,
  },
  { sens: 'depense', categorie: 'Transport', libelle: '', montant: 18_000, jour: 20 },
];

/** Aucun mois ne coûte comme un autre ; le loyer, lui, ne bouge pas. */
const DEPENSES_DU_MOIS = [1, 0.88, 1.34, 1.06, 0.92, 1.18];
/**
 * Matched against the category, not the label: these keep their exact amount every month.
 */
const FIXES = ['Salaire', 'Logement'];

/** Ce qui n'arrive qu'une fois : il y a tant de mois, tel jour. */
const IMPREVUS = [
  [5, 6, 'depense', 'Éducation', 'Scolarité de Mame Diarra', 60_000],
  [4, 23, 'depense', 'Santé', 'Dentiste', 35_000],
  [3, 19, 'entree', 'Salaire', 'Prime de fin d’année', 180_000],
  [3, 24, 'depense', 'Cérémonies', 'Baptême chez Cheikh Ahmadou Bamba Mbacké Fall', 75_000],
  [3, 27, 'depense', 'Famille', 'Voyage à Saint-Louis', 110_000],
  [2, 7, 'depense', 'Éducation', 'Scolarité de Mame Diarra', 60_000],
  [1, 14, 'entree', 'Cadeau', 'De Tonton Pape', 50_000],
  [1, 21, 'depense', 'Épargne', 'Tontine du quartier', 25_000],
  [0, 2, 'depense', 'Santé', 'Ordonnance de maman', 12_500],
  [0, 8, 'depense', 'Loisirs', 'Match au stade', 6_000],
] as const;

export function semerImprevus(g: Graine, groupeId: string, par: string): void {
  for (const [avant, jour, sens, categorie, libelle, montant] of IMPREVUS) {
    const mois = g.moisAvant(avant);
    const date = dateIso(new Date(mois.getFullYear(), mois.getMonth(), jour));
    // Only the current month can still hold days to come; an entry dated today is kept.
    if (date > dateIso(g.aujourdhui)) continue;
    const champs = { groupeId, par, sens, categorie, libelle, montant, date };
    g.poser('financesPerso', g.id(), { ...champs, createdAt: g.heure(date) });
  }
}

/** Six mois d'entrées et de dépenses d'une seule personne. */
export function semerEspacePerso(g: Graine, groupeId: string, par: string): void {
  for (let n = 5; n >= 0; n--) {
    const mois = g.moisAvant(n);
    for (const { jour, ...mouvement } of MOUVEMENTS) {
      const ecart = new Date(mois.getFullYear(), mois.getMonth(), jour).getTime();
      const jours = Math.round((ecart - g.aujourdhui.getTime()) / JOUR_MS);
      if (jours > 0) continue;
      const date = g.jour(jours);
      // The factors are indexed by months back, so the first one belongs to the current month. The
      // table needs one entry for each value of n, 0 to 5.
      const part = FIXES.includes(mouvement.categorie) ? 1 : DEPENSES_DU_MOIS[n]!;
      // Rounded to the nearest 500: 40,000 × 0.88 = 35,200 gives 35,000. Even with a factor of 1
      // the electricity bill moves, from 14,300 to 14,500.
      const montant = Math.round((mouvement.montant * part) / 500) * 500;
      const champs = { ...mouvement, montant, groupeId, date, par, createdAt: g.heure(date) };
      g.poser('financesPerso', g.id(), champs);
    }
  }
}
