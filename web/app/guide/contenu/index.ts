// Ce que le guide dit de chaque page, tant que la plateforme n'en dit pas autre chose.
import { AIDES, type IdAide, type PageTuvo } from '../pages-tuvo';
import { PAGES_ACCUEILS } from './accueils';
import { PAGES_CAISSE } from './caisse';
import { PAGES_CREDIT } from './credit';
import { PAGES_EVENEMENTS } from './evenements';
import { PAGES_MEMBRES } from './membres';
import { PAGES_MESSAGES } from './messages';
import { PAGES_PERSO } from './perso';
import { PAGES_REGLAGES } from './reglages';

const PAGES: Readonly<Record<IdAide, PageTuvo>> = {
  ...PAGES_ACCUEILS,
  ...PAGES_MEMBRES,
  ...PAGES_CAISSE,
  ...PAGES_EVENEMENTS,
  ...PAGES_MESSAGES,
  ...PAGES_CREDIT,
  ...PAGES_PERSO,
  ...PAGES_REGLAGES,
};

/** Une page pour chaque id, dans l'ordre où l'aide les montre. */
export const CONTENU_DEFAUT = {
  pages: Object.fromEntries(AIDES.map((id) => [id, PAGES[id]])) as Record<IdAide, PageTuvo>,
};
