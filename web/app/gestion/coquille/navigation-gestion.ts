import type { FonctionsGroupe } from '@commun/regles/groupe/types-groupe';
import {
  pageAutorisee,
  pageGestion,
  pagesPermises,
  racinesDe,
} from '@commun/regles/groupe/pages-gestion';

type Fonctions = Partial<FonctionsGroupe>;

/** La colonne des écrans larges. */
export function partiesDeLaColonne(fonctions: Fonctions, superviseur: boolean) {
  const pages = pagesPermises(fonctions, superviseur);
  return (['Membres', 'Finances', 'Activités'] as const)
    .map((titre) => ({ titre, liens: pages.filter(({ colonne }) => colonne === titre) }))
    .filter(({ liens }) => liens.length);
}

/** La barre du bas ; le nom de chaque onglet est un texte de l'application. */
export function ongletsGestion(fonctions: Fonctions, tontine: boolean) {
  return racinesDe(tontine)
    .filter((page) => pageAutorisee(fonctions, page))
    .map((page) => ({ page, icone: pageGestion(page)!.icone }));
}
