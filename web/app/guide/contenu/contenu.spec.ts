/*
 * Checks the default guide content against what the tour and the help search need from it. The
 * first tests read the page data directly: each id in AIDES is compared with its PLAN row, then
 * the FAQ entries are gathered across pages to test their keywords and look for repeated
 * questions. The last test goes through chercherFaq instead, so it covers the ranking as well as
 * the text. They all work on the one CONTENU_DEFAUT object and only read it, so their order does
 * not matter.
 */
import { CONTENU_DEFAUT } from '.';
import { AIDES, type IdAide, PAGES_GESTION, PAGES_MEMBRE } from '../pages-tuvo';
import { chercherFaq } from '../textes-aide';

/**
 * Taken once when the module loads and shared by the tests below, which index it by page id. The
 * last test declares its own local `pages`, a list of page ids, which hides this one inside that
 * callback.
 */
const { pages } = CONTENU_DEFAUT;

/** Les marques que suit la visite, dans l'ordre ; les questions, et celles qui répondent par étapes. */
const PLAN: Record<IdAide, [cibles: string, questions: number, parEtapes: number]> = {
  accueil: [
    'tontine caisse actions paiements evenements mois depenses-mois graphiques adhesion navigation',
    11,
    3,
  ],
  membres: ['ajouter recherche filtres commission liste cotiser-ligne', 9, 4],
  cotisations: ['cotiser conteste total recherche periode filtres liste', 10, 3],
  depenses: ['ajouter tuiles annees periode liste', 6, 2],
  'etat-financier': ['exporter annees tuiles releve entrees mois-par-mois evenements', 7, 3],
  evenements: ['annonce filtres calendrier liste creer', 7, 4],
  messages: [
    'onglets canal destinataires liste notifier rappels-types rappels-regles envois-filtres envois',
    8,
    3,
  ],
  journal: ['filtres recherche mois liste', 5, 1],
  commissions: ['liste commission creer', 5, 2],
  reglages: ['matricule infos paiement whatsapp annee natures prets import tuvo donnees', 12, 6],
  prets: ['demander tuiles regle onglets liste', 7, 3],
  tontine: ['creer filtres liste tour tirages versements calendrier', 8, 4],
  finances: ['solde ajouter tuiles periode liste categories mois-par-mois', 6, 1],
  business: ['assistant caisse configuration ajouter periode tuiles operations produits', 6, 1],
  'p-accueil': ['caisse actions mois business graphe navigation', 4, 1],
  'm-accueil': ['etat je-cotise evenement tontine prets messages entete navigation', 12, 3],
  'm-cotisations': ['etat je-cotise versements filtres', 6, 1],
  'm-evenements': ['calendrier liste statut', 7, 1],
  'm-carte': ['carte infos mois-payes', 4, 0],
  'm-notifications': ['notifs-appareil nouvelles liste', 7, 1],
  'm-prets': ['mon-pret demander conditions liste', 6, 1],
  'm-tontine': ['vote choix recu mon-tour ce-mois ordre cycles', 7, 1],
  'v-depense': ['montant motif categorie date caisse ajouter', 4, 1],
  'v-membre': ['identite telephone email matricule cotisation commissions lies creer', 10, 1],
  'v-cotiser': ['membre pour mois mode recap cotiser', 5, 0],
  'v-evenement': ['nom dates montant prevenir affiche creer', 5, 1],
  'v-participation': ['resume participation cotisants total participer modifier', 5, 1],
};

// Runs one case per id, so a failure names the page. Adding, moving or removing a tour stop or a
// question means changing the content and its PLAN row together; a changed number of stops also
// affects the count announced in the welcome text.
it.each(AIDES)('%s : la visite et les questions prévues', (id) => {
  const { bienvenue, visite, faq } = pages[id];
  // An answer `r` is either one string or a list of steps, and anything that is not a string
  // counts as a list. For `prets`, three of the seven answers are lists, which gives the 7 and 3
  // in its PLAN row.
  const parEtapes = faq.filter(({ r }) => typeof r !== 'string');
  // Joining with spaces keeps the order of the stops, so swapping two of them fails even when the
  // same targets are present. For `prets` the result is 'demander tuiles regle onglets liste'.
  const cibles = visite.map(({ cible }) => cible).join(' ');
  // The three values are compared as one array, so a single failure shows the targets and both
  // counts side by side.
  expect([cibles, faq.length, parEtapes.length]).toEqual(PLAN[id]);
  // The number is written by hand in the welcome text, so it is checked against the real length of
  // the tour: five stops require the text to end with « en 5 étapes ? ». The doubled backslash
  // leaves `\?` in the pattern, a literal question mark, and `$` allows nothing after it, not even
  // a space.
  expect(bienvenue.texte).toMatch(new RegExp(` en ${visite.length} étapes \\?$`));
  // A list of steps must hold from 2 to 6 items; a single step belongs in a plain string. The
  // question travels with the boolean so that a failure shows which answer is wrong. Pages planned
  // with 0 step answers, such as `m-carte`, skip the loop.
  for (const { q, r } of parEtapes) expect([q, r.length > 1 && r.length < 7]).toEqual([q, true]);
});

it('chaque question se cherche avec des mots tapés sans accents', () => {
  const questions = AIDES.flatMap((id) => pages[id].faq);
  // Accepts 2 to 13 words made of a-z and 0-9, separated by exactly one space. One word alone
  // fails because the group after it must match at least once. Accents, capitals, apostrophes,
  // hyphens, commas and a leading or trailing space fail too, hence 'interet' and 'depense'
  // spelled without accents in the keywords.
  const refusees = questions.filter(({ mots }) => !/^[a-z0-9]+( [a-z0-9]+){1,12}$/.test(mots));
  // Comparing the rejected entries with an empty list prints the questions at fault, where a plain
  // true or false would not.
  expect(refusees).toEqual([]);
});

// La recherche les montre ensemble.
it.each([true, false])('aucune question deux fois dans un espace (des membres : %s)', (membre) => {
  // With `membre` true this keeps the ids found in PAGES_MEMBRE; with false it keeps all the other
  // ids of AIDES, so each id is checked in exactly one of the two runs. The same question may
  // therefore appear once in each space.
  const ids = AIDES.filter((id) => PAGES_MEMBRE.some((page) => page === id) === membre);
  const questions = ids.flatMap((id) => pages[id].faq.map(({ q }) => q));
  // `indexOf` gives the first position of a text, so only later copies survive the filter: for [A,
  // B, A] the last A has index 2 but first position 0, and the result is [A]. The match is exact,
  // so two wordings of the same question count as different.
  expect(questions.filter((q, i) => questions.indexOf(q) !== i)).toEqual([]);
});

// Each row gives the page the user is on, what they type, and the full text of the question
// expected. The typed terms are deliberately loose, with missing accents, shorthand such as « mdp
// » or words absent from the question. « mdp oublié » appears for both home pages with a different
// answer expected, so the result has to depend on the pages searched. Rewording one of these
// questions in the content means updating its row here.
it.each<[IdAide, string, string]>([
  ['accueil', 'comment relancer les retards', 'Comment relancer les retards ?'],
  ['accueil', 'qui a pas payé', "Qui n'a pas encore payé ?"],
  ['accueil', 'effacer une depense', 'Comment supprimer une dépense ?'],
  ['accueil', 'mdp oublié', 'Quel est le mot de passe des nouveaux membres ?'],
  ['accueil', 'recu', 'À quoi sert le reçu à confirmer ?'],
  ['accueil', 'ajouter un membre', 'Comment ajouter un membre ?'],
  ['m-accueil', 'wave marche pas', 'Comment payer ma cotisation ?'],
  ['m-accueil', 'mdp oublié', "J'ai oublié mon mot de passe. Que faire ?"],
  ['m-accueil', "j'ai deja payé", "J'ai payé, mais je ne le vois pas. Que faire ?"],
  ['m-accueil', 'combien je dois', 'Que veulent dire les cases des mois ?'],
])('depuis %s, « %s » trouve sa réponse parmi les deux premières', (page, terme, attendue) => {
  // Only 'accueil' selects the management pages; any other id falls to the member pages. A new row
  // starting from another management page, such as 'prets', would search the wrong list unless
  // this condition is widened.
  const pages = page === 'accueil' ? PAGES_GESTION : PAGES_MEMBRE;
  // The list limits where to search, while the last argument gives the page the search starts
  // from. Taking the first two results makes the order count: a correct answer in third place
  // fails the test.
  const premieres = chercherFaq(CONTENU_DEFAUT, terme, pages, page).slice(0, 2);
  // Each result carries its FAQ entry under `question`. The text must be equal to the expected
  // one, not merely contain it, and an empty result fails because nothing can match.
  expect(premieres.map(({ question }) => question.q)).toContain(attendue);
});
