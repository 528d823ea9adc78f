import type { FonctionsGroupe } from '@commun/regles/groupe/types-groupe';
import { TUILE_GUIDE, type TuileMenu, tuile, tuilesPermises } from '../../etat/menu/tuile-menu';

interface Situation {
  /** Administrateur ou trésorier. */
  gere: boolean;
  tontine: boolean;
  guide: boolean;
  fonctions: Partial<FonctionsGroupe>;
}

/** Les tuiles de chaque partie, sans les pages que le type du groupe n'a pas. */
export function tuilesMenu({ gere, tontine, guide, fonctions }: Situation) {
  const permises = (tuiles: readonly (TuileMenu | false)[]) => tuilesPermises(fonctions, tuiles);
  return {
    suivi: permises([
      // La barre d'onglets porte l'une des deux.
      tontine && tuile('Cotisations', 'coins', 'o', 'cotisations'),
      tuile('État financier', 'wallet', 'v', 'etat-financier'),
      tuile('Événements', 'calendar', 'v', 'evenements'),
      tuile('Messages', 'send', 'v', gere ? 'rappels' : 'messages'),
      tuile("Journal d'activité", 'clock', 'v', 'journal'),
      tuile('Prêts', 'main-pieces', 'o', 'prets'),
      !tontine && tuile('Tontine', 'cycle', 'o', 'tontine'),
      tuile('Mes finances', 'wallet', 'v', 'finances'),
      tuile('Business', 'briefcase', 'o', 'business'),
    ]),
    administration: permises([
      gere && tuile('Réglages', 'settings', 'n', 'reglages'),
      gere && { nom: 'Sécurité', icone: 'shield-check', teinte: 'n', action: 'securite' },
      tuile('Commissions', 'tag', 'o', 'commissions'),
      { nom: 'Son', icone: 'volume', teinte: 'v', action: 'son' },
      guide && TUILE_GUIDE,
    ]),
  };
}
