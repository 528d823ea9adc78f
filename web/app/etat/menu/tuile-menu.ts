import type { NomIcone } from '@commun/regles/application/noms-icones';
import { pageAutorisee } from '@commun/regles/groupe/pages-gestion';
import type { FonctionsGroupe } from '@commun/regles/groupe/types-groupe';

/** Une page que la barre d'onglets n'a pas, ou un réglage qui s'ouvre par-dessus. */
export interface TuileMenu {
  nom: string;
  icone: NomIcone;
  /** Vert, or, ou nuit. */
  teinte: 'v' | 'o' | 'n';
  /** La page, après `/g/` ou `/m/`. */
  lien?: string;
  action?: 'securite' | 'son' | 'tuvo';
  inactive?: boolean;
}

export interface PartieMenu {
  titre: string;
  tuiles: readonly TuileMenu[];
}

export const tuile = (
  nom: string,
  icone: NomIcone,
  teinte: TuileMenu['teinte'],
  lien: string,
): TuileMenu => ({ nom, icone, teinte, lien });

export const TUILE_GUIDE: TuileMenu = {
  nom: 'Tuvo guide',
  icone: 'message',
  teinte: 'v',
  action: 'tuvo',
};

/** Sans les pages que le type du groupe n'a pas. */
export const tuilesPermises = (
  fonctions: Partial<FonctionsGroupe>,
  tuiles: readonly (TuileMenu | false)[],
): TuileMenu[] =>
  tuiles.filter((t): t is TuileMenu => !!t && (!t.lien || pageAutorisee(fonctions, t.lien)));
