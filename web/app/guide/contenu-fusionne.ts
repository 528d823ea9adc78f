/*
 * Merges the guide content sent by the platform into the built-in content, page by page. The input
 * is typed unknown, so it goes down through the page, step and question cleaners, and what comes
 * back is rebuilt field by field instead of being copied from the input. Texts pass through
 * texteBorne with a limit from MAX, and lists are cut to a maximum length. Damaged steps and
 * questions disappear one at a time, while the rest of their page stays. The functions share no
 * changing state, only the constants AIDES, MAX and CONTENU_DEFAUT.
 */
import { texteBorne } from '@commun/regles/textes/texte-borne';
import { CONTENU_DEFAUT } from './contenu';
import {
  AIDES,
  type ContenuTuvo,
  type EtapeTuvo,
  type IdAide,
  LIMITES_CONTENU as MAX,
  type PageTuvo,
  type QuestionTuvo,
} from './pages-tuvo';

/** Une page que la plateforme a refaite remplace la nôtre tout entière. */
export function contenuFusionne(plateforme: unknown): ContenuTuvo {
  // Any falsy value ends here: null, undefined, an empty string, 0 or false. The caller then
  // receives the CONTENU_DEFAUT object itself, not a copy, so changing the result would change the
  // default content for everyone who reads it.
  if (!plateforme) return CONTENU_DEFAUT;
  // The order of the two spreads decides who wins: the platform's pages come second and overwrite
  // ours under the same id. The merge stops at page level. If the platform sends 'journal' with
  // two steps and no faq, the result has those two steps and an empty faq, and none of our own
  // questions come back. Pages it did not send are still the same objects as in CONTENU_DEFAUT.
  return { pages: { ...CONTENU_DEFAUT.pages, ...nettoyerContenu(plateforme) } };
}

/**
 * Values stay unknown on purpose: the compiler then refuses to use a field as text or as a list
 * until texteBorne, liste or champs has dealt with it.
 */
type Champs = Record<string, unknown>;
/**
 * The first test is there for null, because typeof null is also 'object' and reading a field from
 * it would throw. Callers either add ?? {} to go on with no fields, or skip the entry when null
 * comes back.
 */
const champs = (valeur: unknown): Champs | null =>
  valeur && typeof valeur === 'object' ? (valeur as Champs) : null;
/**
 * Anything that is not an array becomes an empty list, so callers can chain flatMap or map
 * directly. The cut comes before any cleaning, so damaged entries count towards the maximum: with
 * a maximum of 3 and a broken second entry, two entries remain and the fourth is not brought in to
 * replace it.
 */
const liste = (valeur: unknown, max: number): unknown[] =>
  Array.isArray(valeur) ? valeur.slice(0, max) : [];

/** Les seules pages que ce contenu définit ; ce qui y est abîmé s'enlève, le reste se garde. */
export function nettoyerContenu(contenu: unknown): Partial<Record<IdAide, PageTuvo>> {
  // Content that is not an object, or that has no usable 'pages', gives an empty object here. The
  // function then returns {}, and the merge keeps all the default pages.
  const pages = champs(champs(contenu)?.['pages']) ?? {};
  // The loop goes over the known ids, not over the keys received. A page under an unknown id is
  // therefore never read, and the order of the result follows AIDES, not the input.
  const propres = AIDES.flatMap((id) => {
    // Object.hasOwn accepts only keys the received object holds itself, so a value inherited from
    // its prototype cannot pass for a page. A key that is present but holds null or a plain text
    // gives null from champs, and the page counts as not defined.
    const page = Object.hasOwn(pages, id) && champs(pages[id]);
    // The double brackets matter: flatMap removes one level, which leaves an [id, page] pair for
    // Object.fromEntries. The empty array adds nothing for a page that is not there.
    return page ? [[id, nettoyerPage(id, page)]] : [];
  });
  // Ids without a page stay absent from the object and are not set to undefined. The merge depends
  // on this, since spreading a key that holds undefined would erase the default page. The cast is
  // needed because Object.fromEntries types its keys as plain strings.
  return Object.fromEntries(propres) as Partial<Record<IdAide, PageTuvo>>;
}

/**
 * Gives back a page whatever state the fields are in, so the decision to drop a page belongs to
 * the caller. The id serves only to find the default name.
 */
function nettoyerPage(id: IdAide, page: Champs): PageTuvo {
  // A missing or damaged 'bienvenue' becomes an empty object, so its two fields can be read
  // without throwing and go through texteBorne as undefined.
  const bienvenue = champs(page['bienvenue']) ?? {};
  // Only the name falls back on the default page, when the bounded text is empty. The welcome, the
  // visit and the questions come from the received page alone. In both lists, an entry that is not
  // an object is read as {}, and the two cleaners return arrays of zero or one item, which flatMap
  // joins into a single list.
  return {
    nom: texteBorne(page['nom'], MAX.nom) || CONTENU_DEFAUT.pages[id].nom,
    bienvenue: {
      titre: texteBorne(bienvenue['titre'], MAX.titre),
      texte: texteBorne(bienvenue['texte'], MAX.texte),
    },
    visite: liste(page['visite'], MAX.etapes).flatMap((etape) =>
      nettoyerEtape(champs(etape) ?? {}),
    ),
    faq: liste(page['faq'], MAX.questions).flatMap((entree) =>
      nettoyerQuestion(champs(entree) ?? {}),
    ),
  };
}

function nettoyerEtape(etape: Champs): EtapeTuvo[] {
  // Lower case must come before the filter, which keeps only a-z, digits and hyphens. 'Je-Cotise'
  // becomes 'je-cotise'; in the other order the capitals would be removed and 'e-otise' would
  // remain. Spaces and accented letters are removed, not replaced: 'Dépenses mois' gives
  // 'dpensesmois'. A target made only of such characters ends up empty, and the step is then
  // dropped below.
  const cible = texteBorne(etape['cible'], MAX.cible)
    .toLowerCase()
    .replace(/[^a-z0-9-]/g, '');
  const titre = texteBorne(etape['titre'], MAX.titre);
  // A step needs both a target and a title; without one of them the empty array makes it vanish
  // from the visit. The text is not required and may be empty.
  return cible && titre ? [{ cible, titre, texte: texteBorne(etape['texte'], MAX.texte) }] : [];
}

/**
 * Destructuring is possible on any entry because the caller replaces a damaged one with {}: q, r
 * and mots are then undefined and the question is dropped.
 */
function nettoyerQuestion({ q, r, mots }: Champs): QuestionTuvo[] {
  const question = texteBorne(q, MAX.question);
  // An answer keeps the shape it arrived in: an array stays a list of steps, anything else is
  // handled as one text. Each step has its own limit, MAX.etape, while a single text uses
  // MAX.texte. Empty steps are removed after the cut, so ['Ouvrez', '', 'Touchez'] becomes two
  // steps, in the same order.
  const reponse = Array.isArray(r)
    ? liste(r, MAX.reponses)
        .map((etape) => texteBorne(etape, MAX.etape))
        .filter(Boolean)
    : texteBorne(r, MAX.texte);
  // The length test covers both shapes, an empty text and an empty list. Testing !reponse would
  // let the list through, because an empty array is truthy in JavaScript.
  if (!question || !reponse.length) return [];
  // The search words are not required: a question without them is kept, with whatever texteBorne
  // returns for a missing value.
  return [{ q: question, r: reponse, mots: texteBorne(mots, MAX.mots) }];
}
