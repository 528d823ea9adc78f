// Tuvo a demandé « Qui donc ? » ou « Pour quels mois ? » : la réponse complète la demande d'avant.
import { dateIso } from '../../commun/regles/mois/mois.ts';
import type { TourTuvo } from '../../commun/regles/tuvo/actions.ts';
import { comprendre, DEFAIRE, QUESTION } from './comprendre.ts';
import type { Demande, Depense, Versement } from './demandes.ts';
import { DEBUT, FIN } from './mots.ts';
import { Phrase, UN_MOIS, type UnNom } from './phrase.ts';

/** Ce que chaque question de Tuvo attend. « Qui donc ? » : un nombre y est un matricule. */
const ATTENDUS: readonly (readonly [RegExp, 'nom' | 'versement' | 'somme' | 'depense'])[] = [
  [/^(?:Qui donc \?|Je ne trouve pas «)/, 'nom'],
  [/^Dites-moi qui a payé/, 'versement'],
  [/^(?:Pour quels mois|Combien pour chaque mois|Quel montant) /, 'somme'],
  [/^Dites-moi le montant et le motif/, 'depense'],
];
const attendu = (texte = '') => ATTENDUS.find(([motif]) => motif.test(texte))?.[1];

/** « Oumou est à jour ? », puis « Et Modou ? » */
const ET_LUI = new RegExp(`${DEBUT}et (?:pour )?(?!.*(?:\\d|\\b${UN_MOIS}\\b))(.+?)${FIN}`);

export function comprendreLaSuite(
  message: string,
  historique: readonly TourTuvo[],
  maintenant: Date,
  unNom: UnNom,
): Demande {
  const lire = (texte: string) => comprendre(texte, maintenant, unNom);
  const [question, demande] = [historique.at(-1), historique.at(-2)];
  const attend = question?.role === 'assistant' ? attendu(question.texte) : undefined;
  const neuve = lire(message);
  const phrase = new Phrase(message).deplier(unNom);
  // Une demande entière en commence une autre ; « merci » et « laisse tomber » n'en complètent aucune.
  const reste = neuve.quoi === 'aide' && !neuve.poli;
  // « Loyer nov 5 000 » complète une dépense ; « Modou 5 000 mars » n'en est pas une.
  const dUnMembre =
    'nom' in neuve && neuve.nom.split(' ').some((mot) => /\d/.test(mot) || unNom(mot));
  const sansVerbe =
    neuve.quoi === 'cotisation' && neuve.sansVerbe && !(attend === 'depense' && dUnMembre);
  const autre = reste && demande?.role === 'user' && phrase.lire(ET_LUI)?.[1];
  if (autre) {
    const avant = comprendreLaSuite(demande.texte, historique.slice(0, -2), maintenant, unNom);
    const lui = lire(`${autre} est à jour ?`);
    if (/^(?:a-jour|retards|payeurs)$/.test(avant.quoi)) return lui;
    // « Oumou a payé mars ? » ; « Et moi ? » ne nomme personne.
    if ('question' in avant && avant.question && 'nom' in lui)
      return lui.nom ? { ...avant, nom: lui.nom } : lui;
  }
  const suite = (reste || sansVerbe) && !phrase.dit(DEFAIRE) && !phrase.dit(QUESTION);
  if (!attend || demande?.role !== 'user' || !suite) return neuve;

  const avant = comprendreLaSuite(demande.texte, historique.slice(0, -2), maintenant, unNom);
  if (attend === 'depense') {
    const dite = lire(`dépense ${message.replace(/^\W*c['’]est /i, '')}`);
    return dite.quoi === 'depense' ? completerDepense(avant, dite, dateIso(maintenant)) : dite;
  }
  // « Sokhna », puis « Thiam » : à « Qui donc ? », la réponse précise le nom déjà dit.
  const precise = attend === 'nom' && 'nom' in avant && /^Qui donc/.test(question?.texte ?? '');
  const nom = precise ? `${avant.nom} ${message}` : message;
  if (avant.quoi === 'a-jour' && attend === 'nom') {
    // « Awa Diop (mat. 12) », « le 70 000 00 11 » : les mots d'un versement.
    const dite = /\d/.test(message) ? lire(`${nom} a payé ?`) : null;
    return dite?.quoi === 'a-jour' ? dite : { quoi: 'a-jour', nom: nom.trim() };
  }
  if (avant.quoi !== 'cotisation' && avant.quoi !== 'carte') return neuve;
  const seul = /^\W*(?:le )?\d+\W*$/i.test(message);
  const entiere = {
    nom: `${nom} a payé`,
    versement: seul ? `matricule ${message} a payé` : `${message}, a payé`,
    somme: `a payé ${message}`,
  }[attend];
  const dite = lire(entiere);
  if (dite.quoi !== 'cotisation') return dite;
  // « Combien pour chaque mois ? »
  if (dite.montant && /chaque mois \?/.test(question?.texte ?? '')) dite.parMois = true;
  return completerVersement(avant, dite);
}

function completerDepense(avant: Demande, dite: Depense, aujourdhui: string): Depense {
  if (avant.quoi !== 'depense') return dite;
  const { motif, categorie } = avant.motif ? avant : dite;
  const date = dite.date === aujourdhui ? avant.date : dite.date;
  return { ...dite, motif, categorie, montant: dite.montant || avant.montant, date };
}

function completerVersement(avant: Versement, dite: Versement): Versement {
  const somme = dite.montant ? dite : avant;
  return {
    ...avant,
    nom: dite.nom || avant.nom,
    mois: dite.mois.length ? dite.mois : avant.mois,
    nombre: dite.nombre || avant.nombre,
    annee: dite.annee ?? avant.annee,
    montant: somme.montant,
    parMois: somme.parMois,
    mode: dite.mode || avant.mode,
  };
}
