// Ce que l'assistant de démonstration reconnaît dans une phrase, par des règles.
import { CATEGORIES_DEPENSE } from '../../commun/regles/argent/caisse.ts';
import { MODE_ESPECES, MODE_VIREMENT } from '../../commun/regles/argent/moyens-paiement.ts';
import { MOIS } from '../../commun/regles/mois/mois.ts';
import { normaliserRecherche } from '../../commun/regles/textes/recherche.ts';

export interface Versement {
  quoi: 'cotisation' | 'carte';
  /** Ce qui reste de la phrase : le nom du membre, ou son matricule. */
  nom: string;
  mois: string[];
  /** L'année dite après le mois ou la carte ; sinon, celle d'aujourd'hui. */
  annee: number | null;
  /** 0 : son montant habituel. */
  montant: number;
  mode: string;
}

export interface Depense {
  quoi: 'depense';
  montant: number;
  motif: string;
  categorie: string;
}

export type Demande =
  | Versement
  | Depense
  | {
      quoi: 'retards' | 'total' | 'a-jour' | 'ici' | 'comment-payer' | 'comment-depenser' | 'aide';
    };

const MODES: readonly (readonly [RegExp, string])[] = [
  [/\b(wave)\b/, 'Wave'],
  [/\b(orange money|orange|om)\b/, 'Orange Money'],
  [/\b(virement bancaire|virement|banque)\b/, MODE_VIREMENT],
  [/\b(especes?|cash|liquide)\b/, MODE_ESPECES],
];

const ANNEE = new RegExp(
  `\\b(${MOIS.map(normaliserRecherche).join('|')}|carte|annee) (20\\d\\d)\\b`,
);
const MONTANT = /\b(\d{1,3}(?:[ .]\d{3})+|\d{3,})( ?(?:f ?cfa|francs?|f))?\b/;

const DEBUT_DEPENSE =
  /^\W*(j['’]ai )?((note|ajoute|enregistre)[rz]? )?((une|la) )?(nouvelle )?d[ée]pens(es?|er|é)(?= |$)/i;

/** Les mots d'une telle phrase qui ne sont jamais un nom. */
const OUTILS = new Set(
  (
    'a ont ai paye payee payer cotise cotiser verse verser regle regler donne donner pour en par de ' +
    'du des d l le la les sa son ses et un une au mois cotisation cotisations carte membre annee ' +
    'enregistre enregistrer note noter ajoute ajouter que merci svp fcfa f'
  ).split(' '),
);

export function comprendre(message: string): Demande {
  const brute = normaliserRecherche(message)
    .replace(/[^a-z0-9.]+/g, ' ')
    .trim();
  const annee = ANNEE.exec(brute)?.[2];
  // « mars 2026 » n'est pas un montant.
  const phrase = brute.replace(ANNEE, '$1');
  const dit = (motif: RegExp) => motif.test(phrase);
  if (dit(/^que puis je faire/)) return { quoi: 'ici' };
  if (dit(/^comment (payer|cotiser)\b/)) return { quoi: 'comment-payer' };
  if (dit(/^comment .*\bdepenses?\b/)) return { quoi: 'comment-depenser' };
  if (dit(/^(comment|pourquoi|que |ou )/)) return { quoi: 'aide' };
  const montant = Number(MONTANT.exec(phrase)?.[1]?.replace(/\D/g, '') ?? 0);
  if (dit(/\b(depenses?|depenser|achat|achete|acheter)\b/)) {
    return { quoi: 'depense', montant, ...motifDe(message) };
  }
  if (dit(/\bretards?\b/)) return { quoi: 'retards' };
  if (dit(/\b(total|combien)\b/)) return { quoi: 'total' };
  if (dit(/\ba jour\b/)) return { quoi: 'a-jour' };
  const carte = dit(/\bcarte\b/);
  if (!carte && !dit(/\b(payee?|cotisee?|versee?|reglee?|donne|cotisation)\b/))
    return { quoi: 'aide' };

  const mode = MODES.find(([motif]) => dit(motif));
  const mots = phrase
    .replace(MONTANT, ' ')
    .replace(mode?.[0] ?? '', ' ')
    .split(' ');
  const moisDit = (mot: string) => MOIS.find((mois) => normaliserRecherche(mois) === mot);
  return {
    quoi: carte ? 'carte' : 'cotisation',
    nom: mots.filter((mot) => mot && !OUTILS.has(mot) && !moisDit(mot)).join(' '),
    mois: [...new Set(mots.flatMap((mot) => moisDit(mot) ?? []))],
    annee: annee ? Number(annee) : null,
    montant,
    mode: mode?.[1] ?? MODE_ESPECES,
  };
}

/** « Note une dépense de 5 000 FCFA pour le transport » : « Transport », et sa catégorie. */
function motifDe(message: string): { motif: string; categorie: string } {
  const motif = message
    .replace(/\s+/g, ' ')
    .replace(new RegExp(MONTANT, 'i'), '')
    .replace(DEBUT_DEPENSE, '')
    .replace(/^[\s:,-]*((de|pour|du|des|le|la|les|en) |[dl]['’]|[\s:,-]+)*/i, '')
    .replace(/\s+/g, ' ')
    .replace(/[\s.:,-]+$/, '')
    .slice(0, 80);
  const mots = normaliserRecherche(motif).split(/[^a-z]+/);
  const categorie = CATEGORIES_DEPENSE.find((nom) => mots.includes(normaliserRecherche(nom)));
  return { motif: motif.charAt(0).toUpperCase() + motif.slice(1), categorie: categorie ?? 'Autre' };
}
