/*
 * Builds the member menu as two titled sections, passing each section's tiles through
 * `tuilesPermises` with the group's functions. A group being deleted keeps its security tile, but
 * marked inactive.
 */
import type { FonctionsGroupe } from '@commun/regles/groupe/types-groupe';
import { type PartieMenu, TUILE_GUIDE, tuile, tuilesPermises } from '../../etat/menu/tuile-menu';

interface Situation {
  fonctions: Partial<FonctionsGroupe>;
  /** Le groupe est en suppression. */
  supprime: boolean;
  /**
   * When false, the guide's slot in the list holds `false` instead of a tile, and goes through
   * `tuilesPermises` like the rest.
   */
  guide: boolean;
}

export function tuilesMembre({ fonctions, supprime, guide }: Situation): PartieMenu[] {
  return [
    {
      titre: 'Suivi',
      tuiles: tuilesPermises(fonctions, [
        tuile('Événements', 'calendar', 'v', 'evenements'),
        tuile('Messages', 'send', 'v', 'notifications'),
        tuile('Mes prêts', 'main-pieces', 'o', 'prets'),
        tuile('Tontine', 'cycle', 'o', 'tontine'),
      ]),
    },
    {
      titre: 'Administration',
      tuiles: tuilesPermises(fonctions, [
        {
          nom: 'Sécurité',
          icone: 'shield-check',
          teinte: 'n',
          action: 'securite',
          inactive: supprime,
        },
        tuile('Commissions', 'tag', 'o', 'commissions'),
        tuile('Paiements', 'card', 'o', 'paiements'),
        guide && TUILE_GUIDE,
      ]),
    },
  ];
}
