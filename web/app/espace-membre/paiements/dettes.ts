import type { Dettes } from '@commun/regles/argent/encore-du';
import type { EspaceMembre } from '../../etat/membre/espace-membre';

/** Ce que son espace sait de ce qu'il doit ; les tontines se suivent à part. */
export const dettesDe = (e: EspaceMembre): Dettes => ({
  uid: e.uid,
  jourIso: e.jourIso(),
  exercice: e.anCot(),
  // Ce qu'un autre paiement règle déjà ne se propose pas une seconde fois.
  mois: e.moisAPayer().filter((mois) => !e.moisEnCours().has(mois)),
  evenements: e.evenements(),
});
