// Ce que le bouton et la feuille d'aide tirent des textes du guide.
import { correspondRecherche } from '@commun/regles/textes/recherche';
import { pluriel } from '@commun/regles/textes/pluriel';
import type { ContenuTuvo, IdAide, PageTuvo, QuestionTuvo } from './pages-tuvo';

/** Le texte de bienvenue n'annonce que les étapes à l'écran : `n`. */
export function texteBienvenue(page: PageTuvo, n = page.visite.length): string {
  const etapes = pluriel(Math.max(0, n), 'étape');
  const { texte } = page.bienvenue;
  if (!texte) return `Je vous montre la page en ${etapes} ?`;
  // Sans regard en arrière : avant 2023, un iPhone refuserait tout le fichier.
  const nombre = /(^|[^\p{L}\p{N}_])\d+ étapes?(?![\p{L}\p{N}_])/u;
  return texte.replace(nombre, (_, avant: string) => avant + etapes);
}

export interface ReponseTrouvee {
  page: IdAide;
  question: QuestionTuvo;
}

/** Les questions qui contiennent tous les mots ; celles de la page `courante` d'abord. */
export function chercherFaq(
  contenu: ContenuTuvo,
  terme: string,
  pages: readonly IdAide[],
  courante?: IdAide | null,
): ReponseTrouvee[] {
  if (terme.trim().length < 2) return [];
  const trouvees = pages.flatMap((page) =>
    (contenu.pages[page]?.faq ?? [])
      .filter(({ q, r, mots }) => correspondRecherche([q, r, mots].flat().join(' '), terme))
      .map((question) => ({ page, question })),
  );
  const dIci = ({ page }: ReponseTrouvee) => page === courante;
  return [...trouvees.filter(dIci), ...trouvees.filter((reponse) => !dIci(reponse))];
}
