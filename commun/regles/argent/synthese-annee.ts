// La caisse du groupe et les retards de l'exercice en cours.
import type { AutresMouvements } from './caisse.ts';
import { cotisationsParMois } from './cotisations-par-mois.ts';
import { sommeMontants } from './ecritures.ts';
import type { Cotisation, Depense, Evenement, Groupe, Membre } from '../enregistrements.ts';
import { debutAnneeDe, exerciceCourant } from '../mois/mois.ts';
import { lireMontant, totalContributions } from './montants.ts';
import { moisImpayes, moisPayesPar, paiementsDeLExercice } from '../personnes/statuts.ts';
import { dateJuste } from '../mois/heure-juste.ts';

export interface SyntheseCaisse {
  /** Exercice en cours. */
  annee: number;
  /** Toutes les cotisations, de toutes les années. */
  entrees: number;
  /** Contributions aux événements. */
  evts: number;
  sorties: number;
  autresEntrees: number;
  autresSorties: number;
  caisse: number;
  /** Cotisations échues de l'exercice, pas encore payées. */
  manque: number;
  attendu: number;
  /** Part de `manque` dans `attendu`, en pour cent. */
  deficit: number;
  aJour: number;
  enRetard: number;
  total: number;
}

/** Un membre sans montant mensuel est à jour dès qu'il a versé quelque chose dans l'exercice. */
export function syntheseAnnee(
  membres: readonly Membre[],
  cotisations: readonly Cotisation[],
  depenses: readonly Depense[],
  evenements: readonly Evenement[],
  groupe: Pick<Groupe, 'debutAnnee' | 'jourLimite'> | null | undefined,
  date = dateJuste(),
  autres: AutresMouvements = {},
): SyntheseCaisse {
  const debut = debutAnneeDe(groupe);
  const annee = exerciceCourant(date, debut);
  let manque = 0;
  let aJour = 0;
  for (const membre of membres) {
    const montant = lireMontant(membre.montant);
    const payes = paiementsDeLExercice(cotisations, membre.id, annee, debut);
    if (montant <= 0) {
      if (payes.length) aJour++;
      continue;
    }
    const impayes = moisImpayes(moisPayesPar(payes), annee, groupe, date).length;
    if (!impayes) aJour++;
    manque += impayes * montant;
  }

  const entrees = sommeMontants(cotisationsParMois(cotisations));
  const evts = evenements.reduce((total, e) => total + totalContributions(e), 0);
  const sorties = sommeMontants(depenses);
  const autresEntrees = Math.max(0, lireMontant(autres.entrees));
  const autresSorties = Math.max(0, lireMontant(autres.sorties));
  const caisse = entrees + evts - sorties + autresEntrees - autresSorties;
  const attendu = caisse + manque;
  return {
    annee,
    entrees,
    evts,
    sorties,
    autresEntrees,
    autresSorties,
    caisse,
    manque,
    attendu,
    deficit: manque > 0 && attendu > 0 ? Math.round((manque / attendu) * 100) : 0,
    aJour,
    enRetard: membres.length - aJour,
    total: membres.length,
  };
}
