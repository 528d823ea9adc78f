import { type GroupeAppareil, ICONE_APPAREIL } from '@commun/regles/acces/appareils';
import {
  activiteAppareil,
  dateHeureAppareil,
  lieuAppareil,
  nomAppareil,
} from '@commun/regles/acces/appareil-lisible';
import { dateJuste } from '@commun/regles/mois/heure-juste';

/** Ce qu'une liste montre d'un appareil connecté ; `sid` : la session ouverte ici, si elle en est. */
export function ligneAppareil(
  groupe: GroupeAppareil,
  sid: string | null = null,
  maintenant = dateJuste(),
) {
  const { x } = groupe;
  const activite = activiteAppareil(x, sid, maintenant);
  return {
    groupe,
    icone: (x.type && ICONE_APPAREIL[x.type]) || ICONE_APPAREIL.ordinateur,
    nom: nomAppareil(x),
    installee: x.installee === true,
    etat: `Connecté ${dateHeureAppareil(x.creeLe, maintenant)}${activite && ` · ${activite}`}`,
    lieu: lieuAppareil(x),
  };
}
