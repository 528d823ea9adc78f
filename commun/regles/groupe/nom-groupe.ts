import { NOM_PRODUIT } from '../produit.ts';
import { normaliserRecherche } from '../textes/recherche.ts';

const lettres = (texte: string): string => normaliserRecherche(texte).replace(/[^a-z]/g, '');

/** Ses membres croiraient que l'application leur écrit. Vide quand le nom convient. */
export const erreurNomGroupe = (nom: string): string =>
  lettres(nom).includes(lettres(NOM_PRODUIT))
    ? `Un groupe ne peut pas s'appeler « ${NOM_PRODUIT} » : choisissez un autre nom.`
    : '';
