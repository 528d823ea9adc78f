// Ce que l'assistant de démonstration reconnaît dans une phrase, par des règles : une question, de l'argent
// qui sort, ou celui des membres. Chaque lecture reconnaît la phrase entière, ou la laisse.
import type { Demande } from './demandes.ts';
import { lireDepense } from './depense.ts';
import { REQUETE, RIEN_DEMANDE, SAVOIR } from './mots.ts';
import { Phrase, type UnNom } from './phrase.ts';
import { lireQuestion } from './questions.ts';
import { lireVersement } from './versement.ts';

export const QUESTION =
  /\?|^(?:qui|quand|combien|quels?|quelles?|ou|est-ce|est ce)\b|\best[- ]ce qu|-t-(?:il|elle|on)\b|\ba t (?:il|elle)\b/;
const CORRIGER =
  /\b(?:(?:enlev|supprim|effac|annul|retir|corrig|modifi|chang|remplac|rectifi|rembours|oubli|tromp)\w*|erreur|faux|fausse|doublon|en double|au lieu|plutot)\b/;
const NIER = /\b(?:ne|pas|jamais|rien|aucune?|non)\b|\bn'(?:a|ai|as|ont|est|avons|avait|y|en)\b/;
export const DEFAIRE = new RegExp(`${CORRIGER.source}|${NIER.source}`);
/** « N'a pas encore payé » : la réponse est dans les comptes, comme à « a payé ? ». */
const PAS_PAYE =
  /(?:\bn'|\b)(a|ai) (?:(?:toujours|encore) )?pas (?:encore )?(?=(?:paye|cotise|verse|regle)e?s?\b)/;
/** « Oumou a payé ou pas » */
const OU_PAS = /\bou (?:pas|non)\W*$/;
const ARGENT =
  /\b(?:depens\w*|achats?|achete\w*|cotis\w*|pa(?:ye|ie)\w*|verse\w*|cartes?|donne\w*)\b/;
/** « La dépense du transport », « déjà noté », « j'ai noté » : c'est fait. */
const DEJA_NOTEE =
  /^\W*(?:l[ae]s?|cette|ma|mes) (?:depenses?|achats?)\b|\b(?:deja|ai|as|a|est|sont|ete) (?:deja |bien )?(?:note|enregistre|ajoute|marque|inscrit)e?s?\b/;

export function comprendre(
  message: string,
  maintenant = new Date(),
  unNom: UnNom = () => false,
): Demande {
  const phrase = new Phrase(message.trim());
  if (phrase.lire(RIEN_DEMANDE)) return { quoi: 'aide', poli: true };
  const requete = !!phrase.retirer(REQUETE, '');
  const savoir = phrase.retirer(SAVOIR, '');
  const demandee = phrase.retirer(OU_PAS, '') ?? savoir;
  // Une dépense garde ses mots : « loyer nov » est son motif.
  const depliee = phrase.deplier(unNom);
  const lue = lireQuestion(depliee);
  if (lue) return lue;

  const pasPaye = depliee.copie();
  if (pasPaye.retirer(PAS_PAYE, 'a ') && !pasPaye.dit(DEFAIRE)) {
    const demande = lireVersement(pasPaye, maintenant, true);
    if (demande?.quoi === 'a-jour') return demande;
    if (demande && 'nom' in demande) return { ...demande, nie: !phrase.dit(QUESTION) };
  }
  if (phrase.dit(CORRIGER) || phrase.dit(DEJA_NOTEE))
    return { quoi: phrase.dit(ARGENT) ? 'defaire' : 'aide' };
  if (phrase.dit(NIER)) return { quoi: 'aide' };
  const question = !!demandee || (!requete && phrase.dit(QUESTION));
  const depense = lireDepense(phrase, maintenant);
  if (depense) return question ? { quoi: 'aide' } : depense;
  const versement = lireVersement(depliee, maintenant, question);
  const sortie = phrase.dit(/\b(?:depens\w*|achats?|achete\w*)\b/);
  if (sortie && (!versement || versement.quoi === 'flou')) return { quoi: 'flou-depense' };
  if (versement) return versement;
  return { quoi: 'aide', somme: !!phrase.copie().retirerMontant(maintenant) };
}
