// Les questions : où en est un membre, qui a payé, ce qu'il y a en caisse. Elles ne préparent rien.
import type { Demande } from './demandes.ts';
import { DEBUT, FIN, POLI } from './mots.ts';
import { NOMS_MOIS, Phrase, UN_MOIS } from './phrase.ts';

/** Une phrase faite de ces seuls mots, dans n'importe quel ordre. */
const faiteDe = (mots: string) => {
  const connu = new RegExp(`^(?:${mots}|s|il|te|vous|plait|${POLI})$`);
  return (phrase: Phrase) => phrase.mots.every((mot) => connu.test(mot));
};

const DES_GENS = '(?:gens|membres?|personnes?|ceux|celles|monde)';
/** « Qui a payé », « la liste des gens qui n'ont pas payé février », « combien de membres ont payé ». */
const QUI_A_PAYE = new RegExp(
  `${DEBUT}(?=.*\\b(?:qui|quels?|combien|liste|noms?|tout le monde)\\b)(?:(?:${DES_GENS}|est ce|que|tout|qui|quels?|quelles?|combien|sont|liste|noms?|l[ea]s?|des?|du|d|tous|` +
    `donne|montre|affiche|fais|moi|nous|je|veux|voudrais|voir|sait|savoir|dis|c|est|parmi) )+` +
    '(?:n )?(?:a|ont) ((?:toujours |encore )?pas )?(?:(?:encore|deja|bien) )*(?:paye|cotise|verse|regle|donne)(?: (?:l[ea]s?|leurs?|sa|pour|cotisations?|versements?|parts?|mois|ce|ci|du|de|d|en|tour))*' +
    `(?: (${UN_MOIS}))?${FIN}`,
);
const EST_A_JOUR = new RegExp(
  `${DEBUT}(?:est ce qu?e? )?(.+?) (?:n )?est(?: (?:il|elle|t il|t elle))?(?: (?:bien|deja|toujours|encore|pas))* (?:a jour|en retard|en regle)` +
    `(?: (?:de|du|dans|pour|sur|avec|ses|sa|la|les?|cotisations?|paiements?|versements?|ce|mois|ci|tontine|combien))*${FIN}`,
);
const ENCORE = '(?: (?:encore|deja|t il|t elle|il|elle))*';
const DE_QUOI =
  '(?: (?:de|d|argent|au|groupe|cotisations?|a|payer|verser|cotiser|ce|mois|ci|cette|annee))*';
const DOIT = [
  `(.+?) a paye (?:quels mois|combien)`,
  `(?:quels mois|combien) (.+?) a(?: t il| t elle)? paye`,
  `combien (?:nous |me )?doit${ENCORE} (.+?)`,
  `combien (?!on (?:nous|me) )(.+?) (?:nous |me )?doit${ENCORE}`,
  `(.+?) (?:nous |me )?doit${ENCORE} (?:combien|quoi|quelque chose|de l argent)`,
  `(?:il )?reste combien(?: a payer)? (?:a|pour) (?!payer)(.+?)`,
  `combien (?:il )?reste(?: t il)?(?: a payer)? (?:a|pour) (?!payer)(.+?)`,
  `(.+?) a combien de (?:mois )?(?:de |en )?retards?`,
  `ou en est (.+?)`,
].map((forme) => new RegExp(`${DEBUT}(?:est ce qu?e? )?${forme}${DE_QUOI}${FIN}`));

/** « Combien je dois », « suis-je à jour de mes cotisations », « il me reste combien à payer ». */
const DE_SOI = faiteDe(
  'combien|quoi|quels?|est|ce|qu?e?|paye|je|j|me|moi|m|mes|ma|mon|dois|ai|suis|il|y|a|t|de|d|du|en|l[ea]s?|des|pour|ci|c|reste|encore|bien|deja|' +
    'payer|cotiser|verser|regler|donner|cotise|verse|donne|annee|cette|argent|mois|jour|retards?|regle|cotisations?|parts?|versements?|paiements?|tontine|groupe|au|tour|quelque|chose|somme|total',
);
const SA_DETTE =
  /\b(?:paye.* (?:mois|combien)|(?:mois|combien) .*paye|dois|a jour|en regle|retards?|payer|cotiser|verser|regler|donner)\b/;

/** « La liste des retardataires », « qui doit encore de l'argent » ; « en retard de son prêt » n'en est pas. */
const DES_RETARDS = faiteDe(
  `${DES_GENS}|qui|quels?|quelles?|combien|est|sont|c|l[ea]s?|l|d|des?|du|en|liste|noms?|retards?|retardataires?|ce|mois|ci|n|ne|a|ont|y|il|t|pas|aucun|rien|plus|` +
    'encore|toujours|deja|payer?|cotiser?|verser?|regler?|doit|doivent|reste|argent|quelque|chose|tous|tout|donne|montre|affiche|dis|je|veux|voudrais|voir|' +
    'relancer?|moi|nous|me|au|dans|groupe|cotisations?|leurs?|sa|ses|son|jour|tour|tontine',
);
const EN_RETARD =
  /\ba jour\b|\bretard(?:s|ataires?)?\b|\b(?:qui|quels?)\b.*\b(?:pas|doit|doivent|reste)\b/;
const SANS_RETARD =
  /\ba jour\b|\b(?:doi(?:t|vent)|reste)\b.*\brien\b|\b(?:pas|aucun) (?:de |en )?retard\b/;
const QUI = new RegExp(`${DEBUT}(?:qui|quels?|quelles?) `);
const TOUS = new RegExp(`^(?:tout le monde|tous|qui|on|personne|(?:tous )?les ${DES_GENS})$`);
const SOI = /^(?:moi|je|j|nous|on)$/i;

const UNE_SOMME =
  'combien|quoi|quels?|quelles?|est|sont|ce|c|l|l[ea]s?|des?|du|d|on|nous|avons|a|t|il|y|j|ai|total|somme|montant|en|tout|au|font|fait|moi|dis';
const CAISSE = faiteDe(
  `${UNE_SOMME}|etat|soldes?|reste|me|mon|notre|groupe|argent|dans|caisse|actuel|actuellement|maintenant|encore|disponible|compte|dahira|association|aujourd|hui`,
);
const EN_CAISSE = /\b(?:caisse|soldes?|argent|reste|on a|avons|nous avons|j ai|ai je)\b/;
const COTISATIONS = faiteDe(
  `${UNE_SOMME}|cotisations?|cotise|collecte|recue?s?|encaissee?s?|versements?`,
);
const DEPENSES = faiteDe(`${UNE_SOMME}|depensee?s?|sorti`);

/** « Comment je fais pour payer » ; mais « comment faire payer Awa » est une autre question. */
const COMMENT_PAYER =
  /^(?:comment|ou) (?:(?:est ce que|je|on|peux|peut|puis|dois|doit) )*(?:fai(?:s|t|re) (?:je |on )?pour )?(?:payer?|paie|cotiser?)\b/;
/** Un membre se supprime, un mot de passe se change : ce n'est pas défaire un versement. */
const COMMENT_DEFAIRE =
  /^comment .*\b(?:(?:enleve|supprime|corrige|modifie|annule|change)r|trompee?)(?: .*\b(?:depenses?|achats?|cotisations?|paiements?|versements?|montants?|sommes?|erreurs?)\b|$)/;

export function lireQuestion(phrase: Phrase): Demande | null {
  const lire = (forme: RegExp) => phrase.lire(forme);
  if (lire(/^que puis je faire/)) return { quoi: 'ici' };
  if (lire(COMMENT_PAYER)) return { quoi: 'comment-payer' };
  if (lire(COMMENT_DEFAIRE)) return { quoi: 'defaire' };
  if (lire(/^comment .*\bdepenses?\b/)) return { quoi: 'comment-depenser' };
  if (lire(/^comment (?:enregistre|note|ajoute)r .*\b(?:cotisation|paiement|versement)/))
    return { quoi: 'comment-noter' };
  if (lire(/^(?:comment|pourquoi|que|ou(?! en est)) /)) return { quoi: 'aide' };

  const payeurs = lire(QUI_A_PAYE);
  if (payeurs) {
    const [entiere = '', nie, mois = ''] = payeurs;
    // « Tout le monde a payé ? » : on cherche ceux qui manquent.
    const pas = nie || /tout le monde/i.test(entiere);
    const ceMois = phrase.dit(/\b(?:ce mois|du mois|mois en cours)\b/);
    // « Qui n'a pas payé » : ceux qui le devraient déjà.
    if (pas && !mois && !ceMois) return { quoi: 'retards' };
    const rang = NOMS_MOIS.indexOf(new Phrase(mois).plat);
    return { quoi: 'payeurs', ont: !pas, mois: rang < 0 ? null : rang };
  }
  // Un numéro de téléphone nomme quelqu'un ; tout autre nombre dit autre chose.
  if (!phrase.dit(/(?<!\d)\d{1,8}(?!\d)/)) {
    const nom = [EST_A_JOUR, ...DOIT].map((forme) => lire(forme)?.[1]).find(Boolean);
    if (nom && SOI.test(nom)) return { quoi: 'a-jour', nom: '' };
    if (nom && !TOUS.test(new Phrase(nom).plat)) return { quoi: 'a-jour', nom };
    if (DE_SOI(phrase) && phrase.dit(/\b(?:je|j'|moi|me|mes|ma|mon)\b/) && phrase.dit(SA_DETTE))
      return { quoi: 'a-jour', nom: '' };
  }
  if (DES_RETARDS(phrase) && phrase.dit(EN_RETARD))
    return {
      quoi: 'retards',
      aJour: phrase.dit(SANS_RETARD) && !phrase.dit(/\bpas a jour\b|\btout\b/),
    };
  return quelleSomme(phrase) ?? (lire(QUI) ? { quoi: 'aide' } : null);
}

/** Une somme demandée ; celle d'une personne ou d'une année se lit dans l'application. */
function quelleSomme(dite: Phrase): Demande | null {
  if (!dite.dit(/\b(?:combien|total|soldes?|montant|somme|caisse|quel(?:le)?s?|les depenses)\b/))
    return null;
  const phrase = dite.copie();
  phrase.retirer(/\b(?:du|de ce|ce) mois(?:[- ]ci)?\b|\ble mois en cours\b/, ' ');
  const nomme = phrase.retirer(new RegExp(`(?:\\bpour |\\bd')?\\b(${UN_MOIS})\\b`), ' ')?.[1];
  const mois = nomme ? NOMS_MOIS.indexOf(nomme) : null;
  // « La cotisation est de combien » demande son prix ; « le total de la cotisation », non.
  const encaisse = phrase.dit(/cotis|collect|recu|encaiss|versement/);
  const prix = phrase.dit(/\bla cotisation\b/) && !phrase.dit(/\btotal\b/);
  if (COTISATIONS(phrase) && encaisse) return prix ? { quoi: 'aide' } : { quoi: 'total', mois };
  if (DEPENSES(phrase) && phrase.dit(/depens|sorti/)) return { quoi: 'total-depenses', mois };
  if (!nomme && CAISSE(phrase) && phrase.lire(EN_CAISSE)) return { quoi: 'caisse' };
  return dite.dit(/\b(?:combien|total|soldes?)\b/) ? { quoi: 'aide' } : null;
}
