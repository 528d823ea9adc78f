// L'argent des membres. Une saisie ne se prépare que si chaque mot a son sens : un mot de trop peut tout
// changer (« pas », « la moitié », « pour Modou »).
import {
  MODE_ESPECES,
  MODE_OM,
  MODE_VIREMENT,
  MODE_WAVE,
} from '../../commun/regles/argent/moyens-paiement.ts';
import { MOIS, dateIso } from '../../commun/regles/mois/mois.ts';
import type { Demande } from './demandes.ts';
import { DEBUT, NOTER, POLI } from './mots.ts';
import { EN_LETTRES, NOMS_MOIS, type Phrase, TELEPHONE, UN_MOIS } from './phrase.ts';

const MODES: readonly (readonly [RegExp, string])[] = [
  [/\b(?:par |en |avec |via |sur )?wave\b/, MODE_WAVE],
  [/\b(?:par |en |avec |via |sur )?(?:orange money|orange|om)\b/, MODE_OM],
  [/\b(?:par |en )?(?:virement bancaire|virement|banque)\b/, MODE_VIREMENT],
  [/\b(?:en |par )?(?:especes?|cash|liquide)\b/, MODE_ESPECES],
];

const PAYER =
  /\b(?:(?:paye|cotise|verse|regle)(?:e?s?|r)|paie|cotisations?|paiements?|versements?)\b/;
const REGLER = /\b(?:paye|verse|regle)(?:e?s?|r)\b/;
const DONNER = /\b(?:(?:donne|envoye|apporte|vire|transfere|depose)(?:e?s?|r)|remis)\b/;
const VERBE =
  /\b(?:(?:paye|cotise|verse|regle|donne|envoye|apporte|vire|transfere|depose)(?:e?s?|r)|paie|remis)\b/;
const A_NOTER = new RegExp(`\\b${NOTER}\\b`);
/** « J'ai reçu 3 000 de Oumou » ; « Oumou a reçu 3 000 » est de l'argent qui sort. */
const J_AI_RECU = new RegExp(
  `^\\W*(?:${POLI}\\W+)*(?:${NOTER} (?:que )?)?(?:(?:j'ai|on a|nous avons) (?:(?:bien|deja) )*eu|(?:(?:j'ai|on a|nous avons) |paiement |versement |cotisation )?(?:(?:bien|deja) )*(?:recue?s?|encaissee?s?|percue?s?))\\b`,
);
/** « Oumou paie 3 000 » : chaque mois, peut-être. */
const AU_PRESENT = /\b(?:paie|paye|cotise|verse|regle|donne|apporte)\b/;
const AU_PASSE =
  /\b(?:a|ai|ont|avons|viens?t? d[e']) ?(?:\w+ )?(?:paye|cotise|verse|regle|donne|apporte)r?\b|\b(?:paye|verse|regle|donne) par\b/;
const PARTICIPE = /(?:pay|cotis|vers|r[ée]gl|donn|apport)ée?s?(?![a-zà-ÿ])/i;
const J_AI_PAYE = new RegExp(
  `${DEBUT}(?:(?:j ai|on a|nous avons) )?(?:deja )?(?:paye|regle|donne|verse|envoye|remis|vire)r?\\b`,
);

/** La même chose, dite simplement. */
const TOURNURES: readonly (readonly [RegExp, string])[] = [
  // « Oumou, elle a payé », « Oumou a-t-elle payé »
  [/(?<=[a-z],? )(?:il|elle) (?=a )|[- ]t[- ](?:il|elle)\b/, ''],
  [/\best venue? (?=(?:payer|cotiser|verser|regler|donner)\b)/, 'a '],
  [/\bfait (?:une? )?(?=(?:wave|orange|om|virement|transfert|depot)\b)/, 'envoye '],
  [/(?<=\b(?:cotisation|carte)\b.*)\best (?=(?:deja |bien )?payee?\b)/, ''],
  [/\bde la part (?=de |d')|\bsa part\b/, ''],
  [/\bm'(?=envoyer\b)/, ''],
  [/\b(?:je viens|on vient|nous venons) de recevoir\b/, "j'ai recu"],
];

/** Les mots d'un versement qui n'en changent pas le sens. */
const OUTILS = new RegExp(
  `\\b(?:a|paye[er]?|paie|cotise[er]?|verse[er]?|regle[er]?|remis|(?:donne|envoye|apporte|vire|transfere|depose)[er]?|pour|par|en|de|du|des|d|l|le|la|les|une?|sa|son|ses|au|` +
    `mois|cotisations?|paiements?|versements?|carte|membre|somme|${NOTER}|que|qu|m(?= a\\b)|me|nous|vient|deja|bien|aussi|merci|svp|stp|bonjour|tuvo)\\b`,
  'g',
);
const PRONOMS = /^(?:j ai|j|je|il|elle|on|nous avons|avons|nous|moi|ma|mon|mes)$/;
const SALUT = new RegExp(`^(?:${POLI}(?: |$))+$`);
const NOMBRES = 'un deux trois quatre cinq six sept huit neuf dix onze douze'.split(' ');

/** Rien : la phrase ne parle pas de ce qu'un membre a payé. */
export function lireVersement(dite: Phrase, maintenant: Date, question: boolean): Demande | null {
  const phrase = dite.copie();
  phrase.retirer(/^est[- ]ce qu(?:e |')/, '');
  for (const [tournure, simple] of TOURNURES) phrase.retirer(tournure, simple);
  const recu = !!phrase.retirer(J_AI_RECU);
  const entiere = enMots(phrase.plat);
  const carte = phrase.dit(/\bcarte\b/);
  const [paye, noter] = [phrase.dit(PAYER), phrase.dit(A_NOTER)];
  const donne = !paye && (recu || phrase.dit(DONNER));
  const sansVerbe = !paye && !donne && !noter && !carte;
  // « À payer » : ce n'est pas fait.
  if (/à (?:payer|cotiser|verser|régler)/i.test(phrase.brut)) return { quoi: 'flou' };
  // « Mets Oumou à 3 000 » : ce qu'elle paiera chaque mois, si aucun n'est nommé.
  const unMois = phrase.dit(new RegExp(`\\b(?:${UN_MOIS}|ce mois)\\b`));
  if (noter && !carte && !unMois && phrase.dit(/\ba \d/)) return { quoi: 'habitude' };

  const numero =
    phrase.retirer(TELEPHONE, ' ')?.[0] ??
    phrase.retirer(/\(?\b(?:matricule|mat)\b[ .:]*([a-z]*\d+)\)?/, ' ')?.[1] ??
    // « Le 104 a payé mars »
    phrase.retirer(/\b(\d+)(?= a (?:paye|cotise|verse|regle|donne))/, ' ')?.[1] ??
    '';
  const courant = phrase.retirer(/\bce mois(?:[- ]ci)?\b|\b(?:le |du )?mois en cours\b/);
  const jour = phrase.retirerJour(maintenant);
  // L'application enregistre un versement à la date d'aujourd'hui.
  const autreJour = jour === null || (jour && jour !== dateIso(maintenant));

  const annees = lireAnnees(phrase, maintenant);
  // « 5 000 en janvier pour février »
  const quand = phrase.dit(new RegExp(`\\ben ${UN_MOIS}\\b`));
  const mois = [...(courant ? [maintenant.getMonth()] : []), ...lireMois(phrase)];
  const souvent = phrase.dit(/\b(?:par|chaque|tous les) mois\b/);
  const parMois = !!phrase.retirer(
    /\b(?:par|chaque) mois\b|\btous les mois\b|\/ ?mois\b|(?<=\d(?: ?f(?: ?cfa)?| francs)?) le mois\b/,
  );
  const compte =
    phrase.retirer(new RegExp(`\\b(\\d{1,2}|${NOMBRES.join('|')}) mois\\b`))?.[1] ?? '';
  // Un second numéro n'est pas une somme.
  const montant = phrase.dit(TELEPHONE) ? null : phrase.retirerMontant(maintenant);
  const enLettres = phrase.dit(EN_LETTRES);
  const modes = MODES.filter(([motif]) => phrase.retirer(motif));
  const nom = lireNom(phrase);

  if (sansVerbe && !(nom && mois.length && (montant || enLettres))) return null;
  if (autreJour) return { quoi: 'jour-flou' };
  if (enLettres) return { quoi: 'en-lettres' };
  const fait = AU_PASSE.test(entiere) || PARTICIPE.test(dite.brut);
  const habitude =
    (souvent && mois.length === 1) ||
    (!fait && AU_PRESENT.test(entiere) && (parMois || !mois.length));
  if (habitude && nom && !carte && !question) return { quoi: 'habitude' };

  const clair =
    nom !== null &&
    montant !== null &&
    modes.length < 2 &&
    annees.length < 2 &&
    new Set(mois).size === mois.length &&
    !(quand && mois.length > 1) &&
    !(carte && mois.length) &&
    (noter || recu || montant || question || (carte ? phrase.dit(REGLER) : phrase.dit(VERBE))) &&
    aPaye(entiere, enMots(nom || numero), recu);
  if (!clair) return { quoi: nom !== '' && phrase.lire(J_AI_PAYE) ? 'paye-quoi' : 'flou' };
  const qui = `${nom} ${numero}`.trim();
  if (question && /^(?:qui|quoi|combien|quand)\b/.test(qui)) return null;
  if (question && (!qui || (!carte && !mois.length))) return { quoi: 'a-jour', nom: qui };
  return {
    quoi: carte ? 'carte' : 'cotisation',
    question,
    nom: qui,
    mois: mois.flatMap((m) => MOIS[m] ?? []),
    nombre: Number(compte) || NOMBRES.indexOf(compte) + 1,
    annee: annees[0] ?? null,
    montant,
    parMois,
    mode: modes[0]?.[1] ?? '',
    donne,
    sansVerbe,
  };
}

/** « Awa a payé », « payé par Awa » ; mais « payé 5 000 à Awa » est de l'argent qu'elle reçoit. */
function aPaye(entiere: string, qui: string, recu: boolean): boolean {
  const place = ` ${entiere} `.indexOf(` ${qui} `);
  const avant = entiere.slice(0, Math.max(0, place)).trimEnd();
  if (!qui) return true;
  if (place < 0 || /(?:^| )a$/.test(avant) || (recu && / pour$/.test(avant))) return false;
  const verbe = VERBE.exec(entiere);
  return !verbe || place <= verbe.index || / par$/.test(avant);
}

function lireAnnees(phrase: Phrase, maintenant: Date): number[] {
  const annees = new Set<number>();
  const [avant, pendant, apres] = [-1, 0, 1].map((n) => maintenant.getFullYear() + n);
  const motif = new RegExp(
    `(?<=\\b(?:${UN_MOIS}|carte|annee|membre)) (${avant}|${pendant}|${apres})\\b(?! ?(?:f|fr|cfa))`,
  );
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

/** « N'Diaye » est un mot, « l'eau » en est deux ; la barre sépare ce qui ne se touchait pas. */
const enMots = (plat: string): string =>
  plat
    .replace(/\b([djl]|qu|m(?='a\b))'/g, '$1 ')
    .replace(/'/g, '')
    .replace(/[^a-z0-9|]+/g, ' ')
    .trim();

/** Ce qui reste d'un seul tenant ; vide pour « j'ai payé », `null` s'il reste autre chose. */
function lireNom(phrase: Phrase): string | null {
  const restes = enMots(phrase.plat)
    .replace(OUTILS, '|')
    .split('|')
    .map((reste) => reste.trim())
    .filter((reste) => reste && !SALUT.test(reste));
  const [seul = '', ...autres] = restes;
  if (autres.length) return null;
  return PRONOMS.test(seul) ? '' : seul;
}
