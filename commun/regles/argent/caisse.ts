// La caisse du groupe : dons reçus pour un événement, dépenses et leurs chiffres, solde.
import type { NomIcone } from '../application/noms-icones.ts';
import { decroissant, sommeMontants, trierParDateEtId } from './ecritures.ts';
import type { Cotisation, Depense, Entree, Evenement, NatureEntree } from '../enregistrements.ts';
import { MOIS, dateLocale } from '../mois/mois.ts';
import { formatMontant, lireMontant, totalContributions } from './montants.ts';
import { natureDeLEntree } from './natures.ts';
import { dateJuste } from '../mois/heure-juste.ts';

/** Les entrées d'argent faites au nom d'un événement, les plus récentes d'abord. */
export function entreesDeLEvenement(entrees: readonly Entree[], evenementId: string): Entree[] {
  return trierParDateEtId(
    entrees.filter(
      (e) => e.nature === 'evenement' && String(e.evenementId) === String(evenementId),
    ),
  );
}

export function totalEntreesEvenement(entrees: readonly Entree[], evenementId: string): number {
  return sommeMontants(entreesDeLEvenement(entrees, evenementId));
}

export interface StyleCategorie {
  icone: NomIcone;
  fond: string;
  texte: string;
}

const AUTRE: StyleCategorie = { icone: 'points', fond: '#EEF1EF', texte: '#56665E' };

export const STYLES_CATEGORIES: Readonly<Record<string, StyleCategorie>> = {
  Événement: { icone: 'calendrier-m', fond: '#EEEDFE', texte: '#534AB7' },
  Matériel: { icone: 'outil', fond: '#E3F1EA', texte: '#1F6B4A' },
  Transport: { icone: 'camion', fond: '#E6F1FB', texte: '#185FA5' },
  Communication: { icone: 'bulle-m', fond: '#FBF4DD', texte: '#7A5A00' },
  Alimentation: { icone: 'couverts', fond: '#FAEEDA', texte: '#854F0B' },
  Autre: AUTRE,
};

/** Les catégories, dans l'ordre du formulaire. */
export const CATEGORIES_DEPENSE: readonly string[] = Object.keys(STYLES_CATEGORIES);

/** L'allure d'une dépense ; une catégorie inconnue prend celle d'« Autre ». */
export function styleCategorie(categorie?: string): StyleCategorie {
  return STYLES_CATEGORIES[categorie ?? ''] ?? AUTRE;
}

/** Ce que le journal en dit. */
export const recitDepense = ({ evenement = '', montant, categorie }: Partial<Depense>): string =>
  `Dépense « ${evenement} » : ${formatMontant(montant)} (${categorie || 'Autre'})`;

function depensesDe(depenses: readonly Depense[], annee: number, mois?: number | null): Depense[] {
  return depenses.filter((depense) => {
    const jour = dateLocale(depense.date);
    return jour.getFullYear() === annee && (mois == null || jour.getMonth() === mois);
  });
}

/** Dépenses d'une année civile, ou d'un de ses mois, les plus récentes d'abord. */
export function depensesDeLaPeriode(
  depenses: readonly Depense[],
  annee: number,
  mois?: number | null,
): Depense[] {
  return depensesDe(depenses, annee, mois).sort((a, b) => decroissant(a.date, b.date));
}

/** Les années à proposer, la plus récente d'abord. */
export function anneesDepenses(
  depenses: readonly Depense[],
  choisie: number,
  maintenant = dateJuste(),
): number[] {
  const annees = new Set([maintenant.getFullYear(), choisie]);
  for (const { date } of depenses) annees.add(dateLocale(date).getFullYear());
  annees.delete(NaN);
  return [...annees].sort((a, b) => b - a);
}

export interface StatsDepenses {
  totalAn: number;
  nbAn: number;
  /** Catégorie la plus lourde de l'année, son total et sa part en pour cent. */
  cat: string;
  mtCat: number;
  partCat: number;
  mois: number;
  periode: string;
  totalMois: number;
  nbMois: number;
}

export function statsDepenses(
  depenses: readonly Depense[],
  annee: number,
  mois?: number | null,
  maintenant = dateJuste(),
): StatsDepenses {
  const deLAnnee = depensesDe(depenses, annee);
  const totalAn = sommeMontants(deLAnnee);
  const totaux = new Map<string, number>();
  for (const { categorie, montant } of deLAnnee) {
    const nom = categorie || 'Autre';
    totaux.set(nom, (totaux.get(nom) ?? 0) + lireMontant(montant));
  }
  // Le tri est stable : à égalité, la catégorie rencontrée en premier.
  const [cat, mtCat] = [...totaux].sort((a, b) => b[1] - a[1])[0] ?? ['—', 0];

  const dernierMois = annee === maintenant.getFullYear() ? maintenant.getMonth() : 11;
  const moisLu = mois ?? dernierMois;
  const duMois = depensesDe(deLAnnee, annee, moisLu);
  return {
    totalAn,
    nbAn: deLAnnee.length,
    cat,
    mtCat,
    partCat: totalAn ? Math.round((mtCat / totalAn) * 100) : 0,
    mois: moisLu,
    periode: `${MOIS[moisLu]} ${annee}`,
    totalMois: sommeMontants(duMois),
    nbMois: duMois.length,
  };
}

/** Ce qui entre et sort hors cotisations, événements et dépenses. */
export interface AutresMouvements {
  entrees?: number;
  sorties?: number;
}

export function soldeCaisse(
  cotisations: readonly Cotisation[],
  depenses: readonly Depense[],
  evenements: readonly Evenement[],
  autres: AutresMouvements = {},
): number {
  const recu = evenements.reduce(
    (total, evenement) => total + totalContributions(evenement),
    sommeMontants(cotisations) + Math.max(0, lireMontant(autres.entrees)),
  );
  return recu - sommeMontants(depenses) - Math.max(0, lireMontant(autres.sorties));
}

/** Une ligne du relevé financier. */
export interface Mouvement {
  sens: 'entree' | 'sortie';
  montant: number;
  date: string;
  categorie: string;
}

export function entreesEnMouvements(
  entrees: readonly Entree[],
  natures?: readonly NatureEntree[],
): Mouvement[] {
  return entrees.map((entree) => ({
    sens: 'entree',
    montant: lireMontant(entree.montant),
    date: entree.date ?? '',
    categorie: natureDeLEntree(entree, natures).releve,
  }));
}
