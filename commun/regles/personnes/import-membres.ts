// Ce qu'un fichier de membres donnera, ligne par ligne, avant toute création.
import {
  associerColonnes,
  type ColonneLue,
  CONFIG_IMPORT_DEFAUT,
  type ConfigImport,
  type LigneBrute,
  sansSignesInterdits,
  debutFeuille,
  texteCellule,
  type ValeurBrute,
} from './colonnes-import.ts';
import { slugifier } from './identite.ts';
import { erreurAnciennete } from './membres.ts';
import { nomComplet } from './noms.ts';
import { type Inscrits, type LigneImport, Reconnaissance } from './reconnaitre-import.ts';
import {
  grouperChiffres,
  INDICATIF_DEFAUT,
  lireTelephone,
  longueurMaxNationale,
  longueurNationale,
} from './telephone.ts';
import { normaliserRecherche } from '../textes/recherche.ts';

export * from './colonnes-import.ts';
export { ETATS_LIGNE_IMPORT, type Inscrits, type LigneImport } from './reconnaitre-import.ts';

// --- Lecture des cellules ---

const SANS_INDICATIF = 'téléphone sans indicatif du pays reconnu (ex. +221 70 123 45 67)';

/** Le numéro d'une cellule, ce qui l'empêche d'être lu, ou rien. */
export function lireTelImport(
  valeur: ValeurBrute,
): { tel: string; indicatif: string } | { erreur: string } | null {
  const texte = texteCellule(valeur);
  if (!texte) return null;
  const chiffres = texte.replace(/\D/g, '');
  if (chiffres.length < 7) return { erreur: 'téléphone trop court' };
  // Looked up in the text, since the digits alone have lost the « + ».
  const international = /^(\+|00)/.test(texte);
  // Un numéro national ne dit pas son pays : mieux vaut le demander que le deviner.
  if (!international && chiffres.length < 10) return { erreur: SANS_INDICATIF };
  // Ten digits or more without a prefix are taken to include the country code: 221701234567 is
  // read as +221701234567.
  const lu = lireTelephone(international ? texte : `+${chiffres}`, INDICATIF_DEFAUT);
  const { ind, num, trouve } = lu;
  const longueur = longueurNationale(ind);
  // A country with a known length must match it exactly; for the others, anything from 6 digits to
  // the country's maximum is accepted.
  const juste = longueur
    ? num.length === longueur
    : num.length >= 6 && num.length <= longueurMaxNationale(ind);
  if (!trouve || !juste) return { erreur: SANS_INDICATIF };
  return { tel: grouperChiffres(num, ind), indicatif: ind };
}

/** Un montant entier, 0 quand il est négatif ou illisible : « 5 000 FCFA », « 1.234,56 ». */
export function lireMontantImport(valeur: ValeurBrute): number {
  // A numeric cell skips the text rules below, under which 1234.567 would become 1234567.
  if (typeof valeur === 'number')
    return Number.isFinite(valeur) && valeur > 0 ? Math.round(valeur) : 0;
  const texte = texteCellule(valeur);
  // Must come before the clean-up, which removes signs: « -500 » would otherwise be read as 500.
  if (/^[-−–]\s*\d|\d\s*[-−–]$/.test(texte)) return 0;
  // Only a final separator followed by one or two digits opens the decimals. « 1.234,56 » splits
  // into « 1.234 » and « 56 », then gives 1234.56, rounded to 1235; « 2.500 » has no decimals and
  // gives 2500.
  const [, entiers = '', decimales = '0'] =
    /^(.*?)(?:[.,](\d{1,2}))?$/.exec(texte.replace(/[^\d.,]/g, '')) ?? [];
  // With no digit at all the text is « .0 », which is 0 and not NaN.
  return Math.round(Number(`${entiers.replace(/[.,]/g, '')}.${decimales}`));
}

/**
 * Words are compared after `normaliserRecherche`, so entries are written in lower case without
 * accents: « Payée » matches « payee ».
 */
const OUI = new Set('oui o yes y x ✓ ✔ vrai true paye payee ok'.split(' '));
const NON = new Set('non n no faux false - —'.split(' '));

export function lireOuiNon(valeur: ValeurBrute): boolean {
  if (typeof valeur === 'number') return Number.isFinite(valeur) && valeur !== 0;
  const texte = normaliserRecherche(texteCellule(valeur));
  // Text in neither list is a yes only if it reads as a positive amount: « 2000 » is, « bof » is
  // not.
  return OUI.has(texte) || (!NON.has(texte) && lireMontantImport(texte) > 0);
}

// --- Analyse ---

const CHAMP_MAX = 120;

/**
 * « nom » must be the whole title, while the other words may appear anywhere in it. A single such
 * cell is enough to treat the row as titles.
 */
const estTitre = (valeur: ValeurBrute) => {
  const titre = slugifier(texteCellule(valeur));
  return titre === 'nom' || /matricule|prenom|cotisation|carte/.test(titre);
};

const NOM_MAX = 200;
const MATRICULE_MAX = 40;

function tropLong({ mat, prenom, nom }: LigneImport): string {
  if (Math.max(prenom.length, nom.length) > NOM_MAX)
    return `nom trop long : ${NOM_MAX} caractères au plus`;
  return mat.length > MATRICULE_MAX
    ? `matricule trop long : ${MATRICULE_MAX} caractères au plus`
    : '';
}

type Places = ReadonlyMap<ColonneLue['cle'], number>;

/** Ce que la ligne dit, sans regarder les autres. */
function lireLigne(
  row: LigneBrute,
  numero: number,
  cols: readonly ColonneLue[],
  places: Places,
): LigneImport {
  // A column absent from the file gives index -1, so the cell is undefined, just as when the row
  // is too short.
  const brute = (colonne: ColonneLue['cle']) => row[places.get(colonne) ?? -1];
  const texte = (colonne: ColonneLue['cle']) => texteCellule(brute(colonne));
  // A whole-name column replaces the two others: everything goes into `prenom`, and `nom` stays
  // empty.
  const enUnMot = places.has('complet');
  const ligne: LigneImport = {
    ligne: numero,
    mat: texte('mat'),
    prenom: texte(enUnMot ? 'complet' : 'prenom'),
    nom: enUnMot ? '' : texte('nom'),
    mensuel: lireMontantImport(brute('cot')),
    carte: lireOuiNon(brute('carte')),
    alertes: [],
    statut: 'creer',
  };
  // `champs` exists as soon as the file has an added column, even if the cell is empty. Forbidden
  // signs are removed before the cut to `CHAMP_MAX`.
  for (const { extra, index } of cols) {
    if (!extra) continue;
    ligne.champs ??= {};
    const champ = sansSignesInterdits(texteCellule(row[index])).slice(0, CHAMP_MAX);
    if (champ) ligne.champs[extra] = champ;
  }
  // A nameless row stops here, so it gets no alert, but it keeps its matricule, which decides
  // whether it survives at the end of the sheet.
  if (!ligne.prenom && !ligne.nom) return { ...ligne, statut: 'vide' };

  const tel = lireTelImport(brute('tel'));
  // An unreadable phone only adds an alert and the member can still be created. An empty cell
  // gives null, which `Object.assign` ignores.
  if (tel && 'erreur' in tel) ligne.alertes.push(tel.erreur);
  else Object.assign(ligne, tel);
  const anciennete = texte('anc');
  if (erreurAnciennete(anciennete)) {
    ligne.alertes.push("ancienneté ignorée : année d'entrée en 4 chiffres");
  } else if (anciennete) ligne.anciennete = anciennete;
  return ligne;
}

/** Lit les lignes d'un fichier ; celles à l'état `creer` peuvent l'être. */
export function analyserImport(
  rows: readonly LigneBrute[],
  inscrits: Inscrits,
  config: ConfigImport = CONFIG_IMPORT_DEFAUT,
): LigneImport[] {
  // Blank rows at the top are skipped but still counted. With two of them, `debut` is 2 and
  // `titres` 3, so the first data row (p = 0) gets number 0 + 1 + 3 = 4, its place in the sheet.
  const { parTitres, cols } = associerColonnes(rows, config);
  const debut = debutFeuille(rows);
  const titres = debut + (parTitres || rows[debut]?.some(estTitre) ? 1 : 0);
  const places: Places = new Map(cols.map(({ cle, index }) => [cle, index]));
  const lues = rows.slice(titres).map((row, p) => lireLigne(row, p + 1 + titres, cols, places));
  // Receives the non-empty rows together before any is judged, because a row may clash with
  // another row as well as with a registered member.
  const reconnaissance = new Reconnaissance(
    inscrits,
    lues.filter(({ statut }) => statut !== 'vide'),
  );

  const lignes = lues.map((ligne): LigneImport => {
    if (ligne.statut === 'vide') return ligne;
    const { mat, nom, mensuel, alertes } = ligne;
    const dejaLa = reconnaissance.dejaLa(ligne);
    // Null means not recognised, whereas an empty string means recognised with nothing to report.
    // A plain truth test would send the latter on to be created again.
    if (dejaLa !== null) {
      return { ...ligne, statut: 'existe', alertes: dejaLa ? [...alertes, dejaLa] : alertes };
    }
    // Comes after recognition, so a person already present is reported as `existe`, not as an
    // error on their own matricule.
    const refus = tropLong(ligne) || reconnaissance.refus(ligne);
    if (refus) return { ...ligne, statut: 'erreur', alertes: [...alertes, refus] };

    if (!mat) {
      const compte = reconnaissance.compteLesLignes;
      alertes.push(`sans matricule${compte ? ' : la colonne ne fait que compter les lignes' : ''}`);
    }
    // A missing value is reported only when the file has that column; otherwise the same alert
    // would appear on line after line.
    if (!nom && places.has('nom')) alertes.push('nom manquant');
    if (!mensuel && places.has('cot')) alertes.push('cotisation mensuelle vide (0)');
    const homonyme = reconnaissance.homonyme(ligne);
    if (homonyme) alertes.push(`homonyme de ${nomComplet(homonyme)} déjà inscrit`);
    return ligne;
  });
  // Only the tail is trimmed. Removing empty rows in the middle would hide them from the count,
  // and a nameless row with a matricule is kept for the user to see.
  const estVide = (ligne?: LigneImport) => ligne?.statut === 'vide' && !ligne.mat;
  while (estVide(lignes.at(-1))) lignes.pop();
  return lignes;
}

export function resumeImport(lignes: readonly LigneImport[]) {
  const compter = (statut: LigneImport['statut']) =>
    lignes.filter((ligne) => ligne.statut === statut).length;
  // Lines to check and cards are counted among the creatable ones only, so an error or a known
  // member does not add to them. `crees` counts a status that `analyserImport` does not set
  // itself.
  const aCreer = lignes.filter(({ statut }) => statut === 'creer');
  return {
    lues: lignes.length,
    aCreer: aCreer.length,
    aVerifier: aCreer.filter(({ alertes }) => alertes.length).length,
    crees: compter('cree'),
    existe: compter('existe'),
    vides: compter('vide'),
    erreurs: compter('erreur'),
    cartes: aCreer.filter(({ carte }) => carte).length,
  };
}
