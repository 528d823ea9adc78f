// Ce qu'un rapport d'erreur garde : rien de personnel ne quitte l'appareil.
import { FICHIER_NON_CHARGE } from './erreurs-app.ts';

export const MAX_MESSAGE = 300;
export const MAX_PILE_LIGNES = 12;
export const MAX_LIGNE = 200;

/** Les fichiers que sert l'application elle-même ; l'empreinte d'un écran contient aussi « _ » et « - ». */
export const FICHIER_APP =
  /(^|\/)((main|polyfills|styles|runtime|scripts|chunk)-[\w-]{8}\.(js|css)|vendor\/.+|(demarrage|intro)\.(js|css)|(sw|ngsw-worker)\.js)$/;

/** Masque adresses, jetons, paramètres et numéros. L'ordre compte : un jeton contient des chiffres. */
export function masquer(texte: string): string {
  return texte
    .replace(/[\u0000-\u001f\u007f]/g, ' ')
    .replace(/[A-Za-z0-9._%+-]+@[A-Za-z0-9.-]+\.[A-Za-z]{2,}/g, '[e-mail]')
    .replace(/\b(?:eyJ[\w-]{8,}\.){1,2}[\w-]{8,}/g, '[jeton]')
    .replace(/[\w-]{32,}/g, '[jeton]')
    .replace(/([?&])[^\s#"')]+/g, '$1…')
    .replace(/\+?\d[\d\s.-]{5,}\d/g, (suite) =>
      suite.replace(/\D/g, '').length >= 7 ? '[numéro]' : suite,
    )
    .replace(/[<>"`]/g, '')
    .replace(/\s+/g, ' ')
    .trim();
}

export function nettoyerMessage(texte: string): string {
  return masquer(texte).slice(0, MAX_MESSAGE) || 'Erreur sans message';
}

export function nettoyerPile(pile: string): string {
  return pile
    .split(/\r?\n/)
    .map((ligne) => masquer(ligne.replace(/https?:\/\/[^/\s)]*/gi, '')).slice(0, MAX_LIGNE))
    .filter(Boolean)
    .slice(0, MAX_PILE_LIGNES)
    .join('\n');
}

/** Le chemin d'une page, ses ids remplacés. */
export function pageDe(adresse: string): string {
  const chemin = adresse.replace(/^https?:\/\/[^/?#]*/i, '').replace(/[?#].*$/s, '') || '/';
  return chemin
    .split('/')
    .map((partie) => (partie.length >= 16 || /\d{3}/.test(partie) ? ':id' : partie))
    .join('/')
    .slice(0, 80);
}

/** Vrai pour ce qui ne vient pas de l'application : extensions, services extérieurs, réseau coupé. */
export function estBruit(message: string, pile = ''): boolean {
  if (message.startsWith(FICHIER_NON_CHARGE)) {
    const chemin = message.slice(FICHIER_NON_CHARGE.length).replace(/[?#].*$/s, '');
    if (!FICHIER_APP.test(chemin)) return true;
  }
  return (
    /^Script error\.?$/i.test(message) ||
    /ResizeObserver loop/i.test(message) ||
    /(chrome|moz|safari|safari-web)-extension:\/\//.test(`${message}\n${pile}`) ||
    /^Non-Error promise rejection captured/i.test(message) ||
    /^(TypeError: )?(Failed to fetch|Load failed|NetworkError when attempting to fetch resource)\.?$/i.test(
      message.trim(),
    )
  );
}
