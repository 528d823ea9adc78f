// Le motif d'une dépense est un nom, pas une phrase : quelques mots sans verbe, sans prix et sans jour.
import { NOMS_MOIS, estAnnee } from './phrase.ts';

/** Au-delà, c'est un récit. */
const MAX_MOTS = 6;

/** Ce qui relie les mots d'un nom. */
const PREPOSITION = /^(?:de|d|pour|a|et|en|avec|dans|sur|chez|sans)$/;
const ARTICLE = /^(?:l|le|la|les|un|une)$/;
const LIAISON = /^(?:du|des|au|aux|n|notre|nos)$/;

/** Seuls, ils ne disent pas à quoi l'argent a servi. */
const VAGUE =
  /^(?:mois|jours?|semaines?|annees?|groupe|caisse|argent|sommes?|montants?|francs?|fcfa|cfa|choses?|trucs?|habituelles?|exceptionnelles?|courantes?|importantes?|\d+)$/;

/** Qui parle, à qui, comment : jamais dans un nom. */
const PETITS_MOTS =
  'je|j|tu|t|il|ils|elles?|on|nous|vous|me|m|te|se|s|c|ca|cela|ceci|ce|cet|cette|ces|celui|celle|ceux|lui|leurs?|eux|moi|toi|y|ne|' +
  'mon|ma|mes|ton|ta|tes|son|sa|ses|votre|vos|qui|que|qu|quoi|dont|ou|si|comme|quand|comment|pourquoi|combien|' +
  'deja|encore|aussi|toujours|jamais|seulement|juste|vraiment|tres|trop|rien|tout|tous|toutes?|autres?|meme|memes|chaque|' +
  'environ|presque|plus|moins|par|fois|voici|voila|sauf|apres|avant|depuis|pendant|puis|ensuite|cher|' +
  'merci|ok|okay|oui|ouais|non|bonjour|bonsoir|salut|salam|svp|stp|plait|donc|alors|enfin|bref|euh|bien|daccord|accord|tant|pis';

/** Les verbes de tous les jours, comme on les entend. */
const VERBES =
  'suis|es|est|sommes|etes|sont|etai(?:s|t|ent)|ete|etre|sera(?:it|ient)?|soit|soient|' +
  'ai|as|avons|avez|ont|av(?:ais|ait|aient)|aura(?:it|ient)?|auront|eu|avoir|' +
  'fai(?:s|t|te|tes|ts|re|sait|saient|sons)|font|fera(?:it)?|' +
  'vais|vas|va|vont|allons|allez|ira|iront|allait|' +
  'peu[tx]|peuvent|pouv\\w+|pourra\\w*|veu[tx]|veulent|voul\\w+|voudr\\w+|doi[st]|doivent|dev(?:ons|ez|ait|aient|ra|ront|rait)|' +
  'faut|faudra\\w*|fallait|sai[st]|savent|savoir|savait|di[st]|disent|dire|disait|dites|voi[rst]|voient|vu|vue|croi[st]|croire|' +
  'vien[st]|viennent|ven(?:u|ue|us|ir|ait)|viendra|devien\\w+|revien\\w+|revenu|part(?:i|is|ie|ir|ira)|sort(?:i|is|ir|ira|ait)|' +
  'pren(?:d|ds|dre|ons|ait|nent)|pri[st]|mets?|mettre|mettent|mis|mise|attend\\w*|vend(?:u|ue|us|ues|s|re|ait|ent|ons)?|perdu\\w*|perdre|' +
  'cout(?:e|es|ent|er|era|ait|aient)|vaut|valent|valait|suffi\\w*|ser(?:t|vent|vi|vait)|' +
  'pay(?:e|es|ee|ees|er|ez|ons|ent|ait|era|erait)|paie|paiera|regle(?:r|e|es|ees)?|' +
  'achet(?:e|es|ee|ees|er|ez|ons|ait|era)|depens(?:e|es|er|ee|ees)|' +
  'not(?:er|ee|ees|ez)|inscri(?:t|te|re|vez)|enregistr\\w+|ajout(?:e|er|ee|ees|ez)|saisi\\w*|mettez|' +
  'valid\\w+|confirm\\w+|refus\\w+|approuv\\w+|autoris\\w+|engag(?:e|ee|er)|estim\\w+|effectu\\w+|partag\\w+|contest\\w+|justifi\\w+|' +
  'report\\w+|differ\\w+|repouss\\w+|decal\\w+|suspend\\w*|abandonn\\w+|manqu\\w+|rest(?:e|ent|er|era|ait|ant)|arriv(?:e|ent|er|ait|era)|pass(?:e|ent|er|ait|era)|entr(?:er|ait|ent)|tomb\\w+|laiss\\w+|trouv\\w+|' +
  'doubl\\w+|augment\\w+|baiss\\w+|depass\\w+|cherch\\w+|amen\\w+|ramen\\w+|apport\\w+|envoy\\w+|demand\\w+|pens(?:e|es|ent|er|ait|ons)|' +
  'parl(?:e|es|er|ait)|appel(?:e|er)|regard\\w+|ecout\\w+|arret\\w+|stop|commenc\\w+|continu\\w+|termin(?:e|er|ee|ees)|fini\\w*|' +
  'attente|devis|propositions?|moyennes?|mensuelles?|previsions?|budgets?|partiel\\w*|gratuit\\w*|minimum|maximum|pres|exemple|brouillon|' +
  'total(?:es?)?|totaux|reel(?:le)?|prevu\\w*|\\w+(?:aient|eront|erait|eraient|erez)';

const PAS_UN_NOM = new RegExp(`^(?:${PETITS_MOTS}|${VERBES})$`);

/** « Annulée », « remboursés » : dits avec leur accent, ils se reconnaissent ; sauf ces noms-là. */
const PARTICIPE = /ée?s?$/i;
const NOMS_EN_E =
  /^(?:th|caf|march|bl|cl|b[ée]b|canap|d[ée]fil|cur|tapis|foss|d[ée]c|mosqu|soir|journ|matin|ann|tourn|randonn|veill|assembl|lyc|mus|troph|pur|arriv|rentr|entr|dict|chauss|poup|id|all|chemin|lev|denr|vall|fus|bou|employ|talib|combin|abonn|.*(?:it|i[ée]t|aut)|sant|[ée]t|p[âa]t|c[ôo]t|propret|parent|libert)[ée]e?s?$/i;

/** Les mots d'un texte, avec leurs accents. */
const decouper = (texte: string) => texte.split(/[^\p{L}\d]+/u).filter(Boolean);
const aplatir = (mot: string) =>
  mot
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase();

/** « Transport », « 3 chaises », « Eau du gamou », « Gamou 2026 ». */
export function estUnMotif(texte: string, maintenant: Date): boolean {
  // Le jour ou la somme qu'on en a retirés.
  if (/[|§:]/.test(texte)) return false;
  const dits = decouper(texte);
  const mots = dits.map(aplatir);
  const pleins = mots.filter(
    (mot) => ![PREPOSITION, ARTICLE, LIAISON].some((relie) => relie.test(mot)),
  );
  const nombre = (mot: string) => Number(mot) < 100 || estAnnee(Number(mot), maintenant);
  return (
    pleins.length <= MAX_MOTS &&
    pleins.some((mot) => !VAGUE.test(mot) && !NOMS_MOIS.includes(mot)) &&
    pleins.every((mot) =>
      /\d/.test(mot) ? /^\d+$/.test(mot) && nombre(mot) : !PAS_UN_NOM.test(mot),
    ) &&
    dits.every((mot) => !PARTICIPE.test(mot) || NOMS_EN_E.test(mot)) &&
    // « Transport l'heure » est un prix, « transport à vérifier » une tâche.
    mots.every((mot, i) => !i || !ARTICLE.test(mot) || PREPOSITION.test(mots[i - 1] ?? '')) &&
    !/\ba (?:\w+er|credit)\b/.test(mots.join(' ')) &&
    // « Dépense du mois électricité »
    !/^(?:mois|jours?|annees?) (?!d)/.test(mots.join(' ')) &&
    // « Loyer de février » est un nom ; « transport février » dit peut-être le jour.
    mots.every((mot, i) => !NOMS_MOIS.includes(mot) || /^(?:de|d|et)$/.test(mots[i - 1] ?? ''))
  );
}
