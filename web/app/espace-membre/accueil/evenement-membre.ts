/*
 * Builds what the home page shows of one event to one member: the shared event view, plus its
 * name, short month, button label and whether it can be paid online. The exported type is inferred
 * from the result, so changing a field here changes what the components that receive it can read.
 */
import type { Evenement, Membre } from '@commun/regles/enregistrements';
import { evenementPayableEnLigne } from '@commun/regles/argent/moyens-paiement';
import { MOIS_ABREGES } from '@commun/regles/mois/mois';
import type { EspaceMembre } from '../../etat/membre/espace-membre';
import { vueEvenement } from '../evenements/vue-evenement';

/** Un événement à venir, tel que l'accueil le montre à ce membre. */
export function evenementAccueil(e: EspaceMembre, membre: Membre, evenement: Evenement) {
  const aujourdhui = new Date(e.aujourdhui());
  const vue = vueEvenement(evenement, membre.id, e.imagesEvenements(), aujourdhui);
  // `getMonth()` runs from 0 to 11 and serves directly as the index. An entry such as 'févr.' is
  // then shown as 'FÉVR'.
  const mois = MOIS_ABREGES[vue.date.getMonth()] ?? '';
  const nom = evenement.nom ?? '';
  return {
    ...vue,
    nom,
    mois: mois.replace('.', '').toLocaleUpperCase('fr'),
    cotisable: evenementPayableEnLigne(e.groupe(), membre, evenement, vue.verse, e.jourIso()),
    libCotiser: `Cotiser pour ${nom || 'cet événement'}`,
  };
}

export type EvenementAccueil = ReturnType<typeof evenementAccueil>;
