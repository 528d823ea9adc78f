// Sur un écran tactile, le survol reste collé après l'appui : ses règles quittent les feuilles de style.

interface Porteur {
  readonly cssRules: CSSRuleList;
  deleteRule(rang: number): void;
}

const REQUETE_SURVOL = /(^|[\s(])(any-)?hover\s*:\s*hover\b/i;

let arme = false;

/** Retire les règles de survol, présentes et à venir, quand le pointeur principal ne survole pas. */
export function sansSurvolTactile(): void {
  if (arme || typeof document === 'undefined' || typeof matchMedia !== 'function') return;
  if (!matchMedia('(hover: none)').matches) return;
  arme = true;
  for (const feuille of document.styleSheets) nettoyer(feuille);
  // Un lien déjà posé mais encore en route n'est pas dans la liste des feuilles.
  for (const lien of document.querySelectorAll('link')) if (!lien.sheet) suivre(lien);
  new MutationObserver((changements) => {
    for (const { addedNodes } of changements) for (const noeud of addedNodes) suivre(noeud);
  }).observe(document.head, { childList: true });
}

function suivre(noeud: Node): void {
  if (noeud instanceof HTMLStyleElement) nettoyer(noeud.sheet);
  if (!(noeud instanceof HTMLLinkElement) || !noeud.relList.contains('stylesheet')) return;
  if (noeud.sheet) nettoyer(noeud.sheet);
  else noeud.addEventListener('load', () => nettoyer(noeud.sheet), { once: true });
}

function nettoyer(feuille: CSSStyleSheet | null): void {
  try {
    if (feuille) retirerSurvol(feuille);
  } catch {
    // Feuille d'un autre site, illisible d'ici : elle reste comme elle est.
  }
}

function retirerSurvol(porteur: Porteur): void {
  const regles = porteur.cssRules;
  // De la dernière à la première : une suppression ne décale aucune règle encore à voir.
  for (let rang = regles.length - 1; rang >= 0; rang--) {
    const regle = regles[rang];
    if (regle instanceof CSSStyleRule) {
      if (!garderSansSurvol(regle)) porteur.deleteRule(rang);
      else if (regle.cssRules?.length) retirerSurvol(regle);
    } else if (regle instanceof CSSGroupingRule) {
      const condition = regle instanceof CSSConditionRule ? regle.conditionText : '';
      if (!REQUETE_SURVOL.test(condition)) retirerSurvol(regle);
    }
  }
}

/** Réduit le sélecteur à ses parties sans survol ; faux quand il n'en reste aucune. */
function garderSansSurvol(regle: CSSStyleRule): boolean {
  if (!regle.selectorText.includes(':hover')) return true;
  const reste = selecteurSansSurvol(regle.selectorText);
  if (!reste) return false;
  regle.selectorText = reste;
  // Un sélecteur refusé par le navigateur laisse l'ancien en place.
  return !regle.selectorText.includes(':hover');
}

function selecteurSansSurvol(selecteur: string): string {
  return partiesDuSelecteur(selecteur)
    .map((partie) => partie.trim())
    .filter((partie) => partie && !partie.includes(':hover'))
    .join(', ');
}

/** Coupe aux virgules du premier niveau, hors parenthèses, crochets et textes entre guillemets. */
function partiesDuSelecteur(selecteur: string): string[] {
  const parties: string[] = [];
  let debut = 0;
  let profondeur = 0;
  let guillemet = '';
  for (let i = 0; i < selecteur.length; i++) {
    const c = selecteur.charAt(i);
    if (c === '\\') i++;
    else if (guillemet) guillemet = c === guillemet ? '' : guillemet;
    else if (c === '"' || c === "'") guillemet = c;
    else if (c === '(' || c === '[') profondeur++;
    else if (c === ')' || c === ']') profondeur--;
    else if (c === ',' && profondeur === 0) {
      parties.push(selecteur.slice(debut, i));
      debut = i + 1;
    }
  }
  parties.push(selecteur.slice(debut));
  return parties;
}
