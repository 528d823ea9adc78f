// Les cotisations d'un groupe, additionnées par mois payé et par mois de paiement. Vingt mille
// cotisations tiennent en quelques dizaines de sommes : chaque chiffre se lit sur elles.
import type { Cotisation } from '../enregistrements.ts';
import { tireDeListe } from '../listes-voisines.ts';
import { type DateLisible, moisEcrit } from '../mois/mois.ts';
import { lireMontant } from './montants.ts';

/** Ce que valent ensemble des cotisations du même mois, payées dans le même mois. */
export interface SommeCotisations {
  mois: string | undefined;
  /** Celle de l'une d'elles. */
  date: string | undefined;
  montant: number;
}

interface Sommes {
  /** Par mois payé, puis par mois de paiement, ou par date quand elle s'écrit autrement. */
  table: Map<string | undefined, Map<DateLisible, SommeCotisations>>;
  liste: SommeCotisations[];
}

function ajouter({ table, liste }: Sommes, { mois, date, montant }: Cotisation, signe = 1): void {
  const duMois = table.get(mois) ?? new Map<DateLisible, SommeCotisations>();
  table.set(mois, duMois);
  const cle = moisEcrit(date) ?? date;
  let somme = duMois.get(cle);
  if (!somme) {
    somme = { mois, date, montant: 0 };
    duMois.set(cle, somme);
    liste.push(somme);
  }
  somme.montant += signe * lireMontant(montant);
}

const sommes = tireDeListe<Cotisation, Sommes>(
  (cotisations) => {
    const tout: Sommes = { table: new Map(), liste: [] };
    for (const cotisation of cotisations) ajouter(tout, cotisation);
    return tout;
  },
  (tout, retirees, ajoutees) => {
    // Retirer une fraction d'un total laisserait un reste : 0,1 + 0,2 − 0,2 ne rend pas 0,1.
    const entier = ({ montant }: Cotisation) => Number.isInteger(lireMontant(montant));
    if (!retirees.every(entier) || !ajoutees.every(entier)) return false;
    for (const cotisation of retirees) ajouter(tout, cotisation, -1);
    for (const cotisation of ajoutees) ajouter(tout, cotisation);
    return true;
  },
);

/** À lire aussitôt : les sommes suivent la liste suivante. */
export function cotisationsParMois(
  cotisations: readonly Cotisation[],
): readonly SommeCotisations[] {
  return sommes(cotisations).liste;
}
