// Ce que l'assistant de démonstration reconnaît dans une phrase, par des règles. Une saisie ne se prépare
// que si chaque mot a son sens : un mot de trop peut tout changer (« pas », « la moitié », « pour Modou »).
import { CATEGORIES_DEPENSE } from '../../commun/regles/argent/caisse.ts';
import { MODE_ESPECES, MODE_VIREMENT } from '../../commun/regles/argent/moyens-paiement.ts';
import { MOIS, dateIso } from '../../commun/regles/mois/mois.ts';
import { normaliserRecherche } from '../../commun/regles/textes/recherche.ts';
import { NOMS_MOIS, Phrase, TELEPHONE, UN_MOIS } from './phrase.ts';

export interface Versement {
  quoi: 'cotisation' | 'carte';
  /** « Awa a payé avril ? » */
  question: boolean;
  /** Le nom du membre, son matricule ou son numéro. */
  nom: string;
  mois: string[];
  /** « Trois mois », sans dire lesquels. */
  nombre: number;
  /** L'année dite après le mois ou la carte ; sinon, celle d'aujourd'hui. */
  annee: number | null;
  /** 0 : son montant habituel. */
  montant: number;
  /** Cette somme est celle de chaque mois. */
  parMois: boolean;
  mode: string;
}

export interface Depense {
  quoi: 'depense';
  montant: number;
  motif: string;
  categorie: string;
  date: string;
}

export type Demande =
  | Versement
  | Depense
  | {
      quoi:
        | 'retards'
        | 'total'
        | 'total-depenses'
        | 'caisse'
        | 'a-jour'
        | 'ici'
        | 'comment-payer'
        | 'comment-depenser'
        | 'aide'
        /** Enlever, corriger, ou dire que ce n'est pas fait. */
        | 'defaire'
        /** De l'argent, mais quelque chose de la phrase n'est pas compris. */
        | 'flou'
        | 'flou-depense'
        | 'jour-flou';
    };

export const MODES: readonly (readonly [RegExp, string])[] = [
  [/\b(?:par |en |avec |via |sur )?wave\b/, 'Wave'],
  [/\b(?:par |en |avec |via |sur )?(?:orange money|orange|om)\b/, 'Orange Money'],
  [/\b(?:par |en )?(?:virement bancaire|virement|banque)\b/, MODE_VIREMENT],
  [/\b(?:en |par )?(?:especes?|cash|liquide)\b/, MODE_ESPECES],
];

export const QUESTION =
  /\?|^(?:qui|quand|combien|quels?|quelles?|ou|est-ce|est ce)\b|\best[- ]ce qu|-t-(?:il|elle|on)\b|\ba t (?:il|elle)\b/;
export const DEFAIRE =
  /\b(?:(?:enlev|supprim|effac|annul|retir|corrig|modifi|chang|remplac|rectifi|rembours|oubli|tromp)\w*|erreur|faux|fausse|doublon|au lieu|plutot|ne|pas|jamais|rien|aucune?|non)\b|\bn'(?:a|ai|as|ont|est|avons|avait|y|en)\b/;
const A_VENIR =
  /\b(?:doi[st]|doivent|devons|devra|va|vais|vont|allons|veut|veulent|faut|faudra|prevue?s?|prevoir|promet|promis|si)\b/;

const DEBUT_DEPENSE =
  /^\W*(?:(?:j'ai|on a|nous avons|(?:note|ajoute|enregistre|inscri)[rstz]?|une?|la|les|des|nouvelle) )*(?:depens(?:e[rs]?|ee)\b|achete[rz]?\b|(?=achats?\b))/;
/** De l'argent qui entre, ou qui se prête : pas une dépense. */
const RECU =
  /\b(?:donne\w*|don|dons|offert\w*|offre|recu\w*|cotis\w*|vers(?:e|ee|es|ement)|rendu\w*|prete\w*|pret|contribu\w*|particip\w*)\b/;

const PAYER = /\b(?:paye|cotise|verse|regle)(?:e?s?|r)\b|\bcotisations?\b/;
const REGLER = /\b(?:paye|verse|regle)(?:e?s?|r)\b/;
const DONNER = /\b(?:donne|remis|envoye|apporte)e?s?\b/;
const NOTER = /\b(?:enregistre|note|ajoute)[rz]?\b/;
const VERBE = /\b(?:(?:paye|cotise|verse|regle|donne|envoye|apporte)(?:e?s?|r)|remis)\b/;

/** Les mots d'un versement qui n'en changent pas le sens. */
const OUTILS =
  /\b(?:a|paye[er]?|cotise[er]?|verse[er]?|regle[er]?|donnee?|remis|envoyee?|apportee?|pour|par|en|de|du|des|d|l|le|la|les|une?|sa|son|ses|au|mois|cotisations?|carte|membre|somme|(?:enregistre|note|ajoute)[rz]?|que|qu|m|vient|merci|svp|stp|bonjour|tuvo)\b/g;
const PRONOMS = /^(?:j ai|j|je|il|elle|on|nous avons|nous|moi|ma|mon|mes)$/;
const NOMBRES = 'un deux trois quatre cinq six sept huit neuf dix onze douze'.split(' ');

export function comprendre(message: string, maintenant = new Date()): Demande {
  const phrase = new Phrase(message.trim());
  const dit = (motif: RegExp) => phrase.dit(motif);
  if (dit(/^que puis[- ]je faire/)) return { quoi: 'ici' };
  if (dit(/^comment (payer|cotiser)\b/)) return { quoi: 'comment-payer' };
  if (dit(/^comment .*\bdepenses?\b/)) return { quoi: 'comment-depenser' };
  if (dit(/^(comment|pourquoi|que |ou )/)) return { quoi: 'aide' };
  if (dit(/\bretards?\b|^(qui|combien|quels?) .*\b(pas|doit|doivent)\b/))
    return { quoi: 'retards' };
  if (dit(/\b(suis|moi|mes)\b.*\ba jour\b/)) return { quoi: 'a-jour' };
  const somme = dit(/\b(combien|total|soldes?|quel montant)\b/);
  if (somme) return { quoi: quelleSomme(phrase) };

  const question = dit(QUESTION);
  const argent = dit(PAYER) || dit(DONNER) || dit(/\b(cartes?|depense\w*|achats?|achete\w*)\b/);
  if (dit(DEFAIRE)) return { quoi: argent ? 'defaire' : 'aide' };
  if (!argent) return { quoi: 'aide' };
  if (dit(DEBUT_DEPENSE)) return question ? { quoi: 'aide' } : lireDepense(phrase, maintenant);
  return lireVersement(phrase, question, maintenant);
}

/** Une somme demandée ; celle d'une personne ou d'un autre mois se lit dans l'application. */
function quelleSomme(phrase: Phrase): 'total' | 'total-depenses' | 'caisse' | 'aide' {
  phrase.retirer(/\b(?:du|de ce|ce) mois(?:[- ]ci)?\b|\ble mois en cours\b/, '');
  const dite = phrase.plat.replace(/[^a-z']+/g, ' ').trim();
  if (
    /^(?:(?:le |quel est le )?total des cotisations|combien (?:de cotisations|(?:on a|avons nous) (?:cotise|collecte)))$/.test(
      dite,
    )
  )
    return 'total';
  if (
    /^(?:(?:le |quel est le )?total des depenses|combien (?:on a|j'ai|avons nous|ai je) depense)$/.test(
      dite,
    )
  )
    return 'total-depenses';
  const caisse =
    /^(?:(?:le |quel est le |mon |quel est mon )?solde(?: de la caisse| du groupe)?|combien (?:il )?(?:y a t il|y a|(?:nous |me )?reste(?: t il)?|on a|avons nous|nous avons|j'ai|ai je)(?: d'argent)?(?: (?:dans la|en) caisse)?|combien (?:dans la|en) caisse)$/;
  return caisse.test(dite) ? 'caisse' : 'aide';
}

/** « Note une dépense de 5 000 FCFA hier pour le transport » : « Transport », hier, et sa catégorie. */
function lireDepense(phrase: Phrase, maintenant: Date): Demande {
  if (phrase.dit(RECU) || phrase.dit(A_VENIR)) return { quoi: 'flou-depense' };
  const date = phrase.retirerJour(maintenant);
  const enMois = new RegExp(`\\ben ${UN_MOIS}\\b`);
  if (date === null || phrase.dit(enMois)) return { quoi: 'jour-flou' };
  const montant = phrase.retirerMontant();
  // « 3 chaises à 5 000 », « cinq cents », « 5 000 chacune » : la somme dite n'est pas celle payée.
  const unitaire =
    /\d.* a +\||\b(?:chacune?|l'unite|piece|cents?|mille|millions?|par|fois|demie?|environ|presque|plus|moins|euros?|dollars?)\b|[€$]/;
  if (montant === null || (montant && phrase.dit(unitaire))) return { quoi: 'flou-depense' };
  phrase.retirer(DEBUT_DEPENSE, '');
  const motif = phrase.brut
    .replace(/(?:^|(?<=\|))[\s:,-]*(?:(?:de|pour|du|des|le|la|les|en|a|à) |[dl]'|[\s:,|-]+)*/gi, '')
    .replace(/(?:\s+(?:de|pour|du|à|a|le))?[\s.:,!|-]*$/i, '')
    .replace(/[\s|]+/g, ' ')
    .slice(0, 80);
  const mots = normaliserRecherche(motif).split(/[^a-z]+/);
  const categorie = CATEGORIES_DEPENSE.find((nom) => mots.includes(normaliserRecherche(nom)));
  return {
    quoi: 'depense',
    montant,
    motif: motif.charAt(0).toUpperCase() + motif.slice(1),
    categorie: categorie ?? 'Autre',
    date: date || dateIso(maintenant),
  };
}

function lireVersement(phrase: Phrase, question: boolean, maintenant: Date): Demande {
  phrase.retirer(/^est[- ]ce qu(?:e |')/);
  const dite = phrase.plat.replace(/'/g, '');
  const carte = phrase.dit(/\bcarte\b/);
  const moisDit = phrase.dit(new RegExp(`\\b(?:${UN_MOIS}|mois)\\b`));
  // « Awa a donné 2 000 » : un don, peut-être. « À payer » : ce n'est pas fait.
  if (!carte && !phrase.dit(PAYER) && !moisDit) return { quoi: 'flou' };
  if (/à (?:payer|cotiser|verser|régler)/i.test(phrase.brut)) return { quoi: 'flou' };

  const numero =
    phrase.retirer(TELEPHONE, ' ')?.[0] ??
    phrase.retirer(/\(?\b(?:matricule|mat)\b[ .:]*([a-z]*\d+)\)?/, ' ')?.[1] ??
    // « Le 104 a payé mars »
    phrase.retirer(/\b(\d+)(?= a (?:paye|cotise|verse|regle|donne))/, ' ')?.[1] ??
    '';
  const courant = phrase.retirer(/\bce mois(?:[- ]ci)?\b|\b(?:le |du )?mois en cours\b/);
  const jour = phrase.retirerJour(maintenant);
  // L'application enregistre un versement à la date d'aujourd'hui.
  if (jour === null || (jour && jour !== dateIso(maintenant))) return { quoi: 'jour-flou' };

  const annees = lireAnnees(phrase);
  // « 5 000 en janvier pour février »
  const quand = phrase.dit(new RegExp(`\\ben ${UN_MOIS}\\b`));
  const mois = [...(courant ? [maintenant.getMonth()] : []), ...lireMois(phrase)];
  const parMois = !!phrase.retirer(
    /\b(?:par|chaque) mois\b|\/ ?mois\b|(?<=\d(?: ?f(?: ?cfa)?| francs)?) le mois\b/,
  );
  const compte =
    phrase.retirer(new RegExp(`\\b(\\d{1,2}|${NOMBRES.join('|')}) mois\\b`))?.[1] ?? '';
  const montant = phrase.retirerMontant();
  const modes = MODES.filter(([motif]) => phrase.retirer(motif));
  const nom = lireNom(phrase);

  const clair =
    nom !== null &&
    montant !== null &&
    modes.length < 2 &&
    annees.length < 2 &&
    new Set(mois).size === mois.length &&
    !(quand && mois.length > 1) &&
    !(carte && mois.length) &&
    (phrase.dit(NOTER) || montant || (carte ? phrase.dit(REGLER) : phrase.dit(VERBE))) &&
    aPaye(dite, nom || numero);
  if (!clair) return { quoi: 'flou' };
  return {
    quoi: carte ? 'carte' : 'cotisation',
    question,
    nom: `${nom} ${numero.replace(/[ .+]/g, '')}`.trim(),
    mois: mois.flatMap((m) => MOIS[m] ?? []),
    nombre: Number(compte) || NOMBRES.indexOf(compte) + 1,
    annee: annees[0] ?? null,
    montant,
    parMois,
    mode: modes[0]?.[1] ?? MODE_ESPECES,
  };
}

/** « Awa a payé », « payé par Awa » ; mais « payé 5 000 à Awa » est de l'argent qu'elle reçoit. */
function aPaye(dite: string, qui: string): boolean {
  const verbe = VERBE.exec(dite);
  const place = dite.indexOf(qui);
  return !verbe || place <= verbe.index || /\bpar $/.test(dite.slice(0, place));
}

function lireAnnees(phrase: Phrase): number[] {
  const annees = new Set<number>();
  const motif = new RegExp(`(?<=\\b(?:${UN_MOIS}|carte|annee|membre)) (20\\d\\d)\\b`);
  for (let lue; (lue = phrase.retirer(motif, ' '));) annees.add(Number(lue[1]));
  return [...annees];
}

/** « De février à avril », « janvier, mars et mai ». */
function lireMois(phrase: Phrase): number[] {
  const mois: number[] = [];
  const jusque = "(?:a|au|jusqu'a|jusqu'au|jusqu'en)(?: mois de| mois d')?";
  const plage = phrase.retirer(
    new RegExp(`\\b(?:de |du mois de |d'|depuis )?(${UN_MOIS}) +${jusque} +(${UN_MOIS})\\b`),
  );
  if (plage) {
    const [debut = 0, fin = 0] = plage.slice(1).map((nom) => NOMS_MOIS.indexOf(nom));
    const n = ((fin - debut + 12) % 12) + 1;
    mois.push(...Array.from({ length: n }, (_, i) => (debut + i) % 12));
  }
  const motif = new RegExp(`(?:\\bet +|, *)?\\b(?:de |d')?(${UN_MOIS})\\b`);
  for (let lu; (lu = phrase.retirer(motif));) mois.push(NOMS_MOIS.indexOf(lu[1] ?? ''));
  return mois;
}

/** Ce qui reste d'un seul tenant ; vide pour « j'ai payé », `null` s'il reste autre chose. */
function lireNom(phrase: Phrase): string | null {
  const restes = phrase.plat
    .replace(/\b([djl]|qu|m(?='a\b))'/g, '$1 ')
    .replace(/'/g, '')
    .replace(OUTILS, '|')
    .replace(/[^a-z0-9|]+/g, ' ')
    .split('|')
    .map((reste) => reste.trim())
    .filter(Boolean);
  const [seul = '', ...autres] = restes;
  if (autres.length) return null;
  return PRONOMS.test(seul) ? '' : seul;
}
