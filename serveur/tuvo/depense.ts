// L'argent qui sort. Une dépense se prépare quand la phrase entière en a la forme ; sinon, jamais.
import { CATEGORIES_DEPENSE } from '../../commun/regles/argent/caisse.ts';
import { dateIso } from '../../commun/regles/mois/mois.ts';
import { normaliserRecherche } from '../../commun/regles/textes/recherche.ts';
import type { Demande } from './demandes.ts';
import { estUnMotif } from './motif.ts';
import { DEBUT, FIN, NOTER } from './mots.ts';
import { EN_LETTRES, type Phrase, UN_MOIS } from './phrase.ts';

/** De l'argent qui entre, ou qui se prête : pas une dépense. */
const RECU =
  /\b(?:donne\w*|don|dons|offert\w*|offre|recu\w*|cotis\w*|vers(?:e|ee|es|ement)|rendu\w*|prete\w*|pret|contribu\w*|particip\w*|adhesions?|cartes? de membres?)\b/;
const A_VENIR =
  /\b(?:doi[st]|doivent|devons|devra|va|vais|vont|allons|veut|veulent|faut|faudra|prevue?s?|prevoir|promet|promis|si)\b/;
/** La somme dite n'est pas celle payée en tout (« des chaises à 2 500 », « 10 sacs de 4 500 »), ou pas en francs. */
const UNITAIRE =
  /\b(?:chacune?|l'unite|piece|par|fois|demie?|environ|presque|plus|moins|euros?|dollars?)\b|[€$/]|\b\d{1,3} [a-z ]+(?<!\b(?:montant|somme)) de +§|(?<!\b(?:une?|l[ea]) [a-z]+ +)\ba +§(?! +(?:en tout|au total))/;

/** « On a acheté 100 chaises » : un compte. « Acheté 5 000 F de pain », « acheté 5 000 de pain » : une somme. */
const ACHETE_TANT = /\bachete[a-z]* +§ +(?!de |d'|du |des |pour |en )[a-z]/;
const EN_FRANCS = /\d ?(?:f|frs?|fcfa|cfa|francs?|mil|milles?|k)\b/;

/** « Achète de l'eau », « paye la salle » : un ordre, pas une dépense faite. */
const ORDRE = /^\W*(?:achète|achete|paye|règle|regle)\b(?!é)/i;

const J_AI =
  '(?:j ai|on a|nous avons|(?:je viens|on vient|nous venons) (?:de|d))(?: (?:deja|bien|aussi))*';
/** « La dépense du transport » est déjà notée, sauf si l'on demande de la noter. */
const ANNONCE =
  `(?:(?:je )?${NOTER} (?:moi |nous )?(?:(?:une|la|les|des|cette) )?(?:nouvelles? )?depenses?|` +
  `(?:(?:${J_AI} (?:fait |eu )?|c est |il y a (?:eu )?)?une )?(?:nouvelle )?depenses?(?: du jour)?|sorties? (?:de (?:la )?caisse|d argent)|(?:${J_AI} )?(?:depense|achete)[rz]?|` +
  `(?:(?:je )?${NOTER} (?:une?|des|les?|la|l) )?(?=(?:achats?|frais|factures?) ))`;

/** « Payé » se dit aussi d'une cotisation : il y faut une somme, et la chose avec son article. */
const PAYE = `(?:(?:${J_AI} )?(?:paye|regle)r?|paiement)`;
const ARTICLE = '(?:l[ea]s?|l|des|du|de la|de l|une?|\\d\\d?)';
/** Payés aussi, mais à la caisse du groupe, ou par elle à un membre. */
const PAS_UNE_CHOSE =
  '(?:cotis\\w*|cartes?|mois|tours?|parts?|prets?|dettes?|contributions?|participations?|adhesions?|tontines?|cagnottes?|' +
  `avances?|restes?|arrieres?|retards?|soldes?|dons?|membres?|dahira|groupe|\\d|${UN_MOIS})`;
const PAYE_UNE_CHOSE = new RegExp(
  `${DEBUT}${PAYE} (?:[\\d ]+(?:f|fcfa|francs?|cfa|k|mil|milles?)? )?(?:pour )?${ARTICLE} (?!${PAS_UNE_CHOSE}\\b)`,
);

/** D'un seul côté de la somme. « 2 500 la chaise » : un prix suivi d'un article est celui d'une seule. */
const SOMME_PUIS_MOTIF = '(?:de |pour |d un montant de )?§ (?!l[ea]s? |l |du |de la |de l )(.+?)';
const MOTIF_PUIS_SOMME =
  '(.+?)(?: (?:pour|a|de|(?:d|pour) un montant de|pour la somme de))? §(?: (?:en tout|au total))?';
const SANS_MOTIF = '(?:de |pour )?§';
const SANS_SOMME = '([^§]*?)';
const formes = (debut: string, suites: string[]) =>
  suites.map((suite) => new RegExp(`${DEBUT}${debut} ?${suite}${FIN}`));
const FORMES = formes(ANNONCE, [SANS_MOTIF, SOMME_PUIS_MOTIF, MOTIF_PUIS_SOMME, SANS_SOMME]);
const FORMES_PAYE = formes(PAYE, [SOMME_PUIS_MOTIF, MOTIF_PUIS_SOMME]);

/** Rien : la phrase ne parle pas d'argent dépensé. */
export function lireDepense(dite: Phrase, maintenant: Date): Demande | null {
  // « Hier, on a acheté… » : le jour se dit aussi en premier.
  const phrase = dite.copie();
  const date = phrase.retirerJour(maintenant);
  const paye = !phrase.lire(new RegExp(`${DEBUT}${ANNONCE}\\b`));
  if (paye && !phrase.lire(PAYE_UNE_CHOSE)) return null;
  if (dite.dit(RECU) || dite.dit(A_VENIR) || ORDRE.test(phrase.brut))
    return { quoi: 'flou-depense' };
  if (date === null || phrase.dit(new RegExp(`\\ben ${UN_MOIS}\\b`))) return { quoi: 'jour-flou' };
  const montant = phrase.retirerMontant(maintenant, ' § ');
  if (phrase.dit(EN_LETTRES)) return { quoi: 'en-lettres' };
  if (montant === null || (montant && phrase.dit(UNITAIRE))) return { quoi: 'flou-depense' };
  if (phrase.dit(ACHETE_TANT) && !dite.dit(EN_FRANCS)) return { quoi: 'flou-depense' };

  const lue = (paye ? FORMES_PAYE : FORMES).map((forme) => phrase.lire(forme)).find(Boolean);
  const motif = (lue?.[1] ?? '')
    .replace(/^(?:(?:de|pour|du|des|le|la|les|une?|en|a|à|acheter|payer) |[dl]')*/i, '')
    .replace(/[\s()]+/g, ' ')
    .slice(0, 80);
  if (!lue || (motif && !estUnMotif(motif, maintenant))) return { quoi: 'flou-depense' };
  const mots = normaliserRecherche(motif).split(/[^a-z]+/);
  const categorie = CATEGORIES_DEPENSE.find((nom) => mots.includes(normaliserRecherche(nom)));
  return {
    quoi: 'depense',
    montant,
    motif: motif.charAt(0).toUpperCase() + motif.slice(1),
    categorie: categorie ?? 'Autre',
    date: date || dateIso(maintenant),
    paye,
  };
}
