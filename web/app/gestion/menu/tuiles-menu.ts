import type { NomIcone } from '@commun/regles/application/noms-icones';
import { type FonctionsGroupe, pageAutorisee } from '@commun/regles/groupe/types-groupe';

/** Une page que la barre d'onglets n'a pas, ou un réglage qui s'ouvre par-dessus. */
export interface TuileMenu {
  nom: string;
  icone: NomIcone;
  /** Vert, or, ou nuit. */
  teinte: 'v' | 'o' | 'n';
  /** Ce qui suit `/g/`. */
  lien?: string;
  action?: 'securite' | 'son' | 'tuvo';
}

interface Situation {
  /** Administrateur ou trésorier. */
  gere: boolean;
  tontine: boolean;
  guide: boolean;
  fonctions: Partial<FonctionsGroupe>;
}

const tuile = (
  nom: string,
  icone: NomIcone,
  teinte: TuileMenu['teinte'],
  lien: string,
): TuileMenu => ({ nom, icone, teinte, lien });

/** Les tuiles de chaque partie, sans les pages que le type du groupe n'a pas. */
export function tuilesMenu({ gere, tontine, guide, fonctions }: Situation) {
  const permises = (tuiles: readonly (TuileMenu | false)[]) =>
    tuiles.filter((t): t is TuileMenu => !!t && (!t.lien || pageAutorisee(fonctions, t.lien)));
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
      guide && { nom: 'Tuvo guide', icone: 'message', teinte: 'v', action: 'tuvo' },
    ]),
  };
}
