import { pagesPermises } from '@commun/regles/groupe/pages-gestion';
import type { FonctionsGroupe } from '@commun/regles/groupe/types-groupe';
import { TUILE_GUIDE, type TuileMenu, tuile, tuilesPermises } from '../../etat/menu/tuile-menu';

interface Situation {
  /** Administrateur ou trésorier. */
  gere: boolean;
  tontine: boolean;
  guide: boolean;
  fonctions: Partial<FonctionsGroupe>;
}

/** Les tuiles de chaque partie, sans les pages que le type du groupe ou le rôle n'a pas. */
export function tuilesMenu({ gere, tontine, guide, fonctions }: Situation) {
  const pages = pagesPermises(fonctions, !gere);
  const tuilesDe = (partie: string, voulue: (page: string) => boolean): TuileMenu[] =>
    pages.flatMap(({ page, nom, icone, menu }) =>
      menu?.partie === partie && voulue(page)
        ? [tuile(nom, menu.icone ?? icone, menu.teinte, page)]
        : [],
    );
  // La barre d'onglets porte l'une des deux.
  const enBas = tontine ? 'tontine' : 'cotisations';
  return {
    suivi: tuilesDe('suivi', (page) => page !== enBas),
    administration: tuilesPermises(fonctions, [
      ...tuilesDe('administration', (page) => page === 'reglages'),
      gere && { nom: 'Sécurité', icone: 'shield-check', teinte: 'n', action: 'securite' },
      ...tuilesDe('administration', (page) => page !== 'reglages'),
      { nom: 'Son', icone: 'volume', teinte: 'v', action: 'son' },
      guide && TUILE_GUIDE,
    ]),
  };
}
