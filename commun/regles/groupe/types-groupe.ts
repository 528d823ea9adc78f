// Les types de groupe et ce que chacun ouvre. Le serveur peut en redéfinir, en ajouter, en couper.
import { texteBorne } from '../textes/texte-borne.ts';

/** Les interrupteurs, dans l'ordre du catalogue. */
const CATALOGUE = [
  ['membres', 'Membres du groupe', 'Plusieurs membres : liste, comptes et état financier commun.'],
  ['cotisationsMensuelles', 'Cotisations mensuelles', 'Un montant par mois, retards et rappels.'],
  ['carteMembre', 'Carte de membre', 'Une carte payée chaque année, et sa carte électronique.'],
  ['evenements', 'Événements', 'Événements, participations, annonces et rappels.'],
  ['depenses', 'Dépenses', "Sorties d'argent de la caisse."],
  ['commissions', 'Commissions', 'Équipes du groupe : responsable, adjoint, membres.'],
  ['membresLies', 'Membres liés', 'Un parent cotise pour ses dépendants.'],
  ['messages', 'Messages et rappels', 'WhatsApp, notifications et rappels automatiques.'],
  ['paiementEnLigne', 'Paiement en ligne', 'Les membres paient eux-mêmes en ligne.'],
  ['recus', 'Reçus des remises', 'Reçus numérotés à confirmer, pour espèces et virements.'],
  ['tuvo', 'Tuvo guide', 'Visite guidée et questions fréquentes sur chaque page.'],
  ['tuvoIA', 'Tuvo IA écrit', 'Questions écrites au guide, réponses et tâches préparées.'],
  ['tuvoVoix', 'Tuvo IA vocal', 'Parler au guide et entendre ses réponses.'],
  ['prets', 'Prêts aux membres', 'Demandes, décisions, intérêts éventuels, remboursements.'],
  ['tontine', 'Tours de tontine', 'À chaque période, un bénéficiaire reçoit la cagnotte.'],
  ['financesPerso', 'Finances personnelles', "Entrées, dépenses et solde d'une seule personne."],
  ['business', 'Business', 'Un petit commerce : ventes, achats, loyer, produits, clients.'],
] as const;

/**
 * Derived from the first column of the catalogue, so a new row extends this union, and with it
 * each `FonctionsGroupe`, with no second list to keep in step.
 */
export type CleFonction = (typeof CATALOGUE)[number][0];
export type FonctionsGroupe = Record<CleFonction, boolean>;

export const FONCTIONS_GROUPE: readonly { id: CleFonction; nom: string; aide: string }[] =
  CATALOGUE.map(([id, nom, aide]) => ({ id, nom, aide }));

export type ImageTuvo = 'icone' | 'debout';

export interface TypeDeGroupe {
  id: string;
  nom: string;
  /** Les trois capitales qui commencent les codes des groupes. */
  prefixe: string;
  description: string;
  /** Faux : n'est plus proposé à l'inscription ; les groupes existants continuent. */
  actif: boolean;
  /** Images du guide ; `null` : celle par défaut. */
  tuvo: Record<ImageTuvo, string | null>;
  fonctions: FonctionsGroupe;
}

const IMAGES_TUVO: Readonly<Record<ImageTuvo, string>> = {
  icone: 'polo-icone.webp',
  debout: 'djellaba-salue-debout.webp',
};

/**
 * Starts from the whole catalogue and turns off what is named, so a new catalogue row is open
 * wherever `coupees` is a written list. The type `personnel` works the other way round: its filter
 * cuts a new key unless it begins with `tuvo`.
 */
function fonctions(coupees: readonly CleFonction[]): FonctionsGroupe {
  const liste = FONCTIONS_GROUPE.map(({ id }) => [id, !coupees.includes(id)]);
  return Object.fromEntries(liste) as FonctionsGroupe;
}

/** Ce qu'ouvre un type inconnu, là où le serveur ne dit rien. */
const PAR_DEFAUT = fonctions(['prets', 'tontine', 'financesPerso', 'business']);

function typeIntegre(
  id: string,
  nom: string,
  description: string,
  coupees: readonly CleFonction[],
): TypeDeGroupe {
  // « Association » gives `ASS`. Two built-in names with the same first three letters would share
  // a prefix, and nothing here checks for that.
  const prefixe = nom.slice(0, 3).toUpperCase();
  // Copied so that changing the images of one type leaves `IMAGES_TUVO`, the fallback for all of
  // them, as it was.
  const tuvo = { ...IMAGES_TUVO };
  return { id, nom, prefixe, description, actif: true, tuvo, fonctions: fonctions(coupees) };
}

/** Les types connus sans le serveur ; des copies neuves, que rien ne partage. */
const typesIntegres = (): TypeDeGroupe[] => [
  typeIntegre(
    'dahira',
    'Dahira',
    'Dahira, daara, kurel : cotisations, événements religieux, commissions.',
    ['prets', 'tontine', 'financesPerso', 'business'],
  ),
  typeIntegre(
    'association',
    'Association',
    'Association, GIE, amicale, club : cotisations, cartes, événements.',
    ['tontine', 'financesPerso', 'business'],
  ),
  typeIntegre(
    'tontine',
    'Tontine',
    'Tontine : versements réguliers des membres et caisse commune.',
    [
      'carteMembre',
      'evenements',
      'commissions',
      'membresLies',
      'prets',
      'financesPerso',
      'business',
    ],
  ),
  typeIntegre(
    'personnel',
    'Personnel',
    'Pour vous seul : vos entrées, vos dépenses, votre solde, et votre business.',
    FONCTIONS_GROUPE.map((f) => f.id).filter((id) => !/^(tuvo|financesPerso$|business$)/.test(id)),
  ),
];

/**
 * Built once at load, after the constants it reads, and kept as the reference for defaults.
 * `normaliserTypes` builds its own copies instead of handing these out.
 */
export const TYPES_GROUPE: readonly TypeDeGroupe[] = typesIntegres();

/**
 * `typeof` also answers « object » for null and for arrays, hence the two other tests.
 */
const estFiche = (valeur: unknown): valeur is Record<string, unknown> =>
  !!valeur && typeof valeur === 'object' && !Array.isArray(valeur);

const enTexte = (valeur: unknown): string =>
  typeof valeur === 'string' || typeof valeur === 'number' ? String(valeur) : '';

/**
 * A bare lower-case file name: no slash, at most 61 characters before the extension.
 */
const NOM_IMAGE = /^[a-z0-9][a-z0-9-]{0,60}\.(webp|png)$/;
const image = (valeur: unknown): string | null =>
  typeof valeur === 'string' && NOM_IMAGE.test(valeur) ? valeur : null;

/**
 * Walks the catalogue, not the received keys: the result has every switch, and unknown keys are
 * dropped. For `tontine` with `{ prets: true, business: 0 }`, both open, since 0 is not `false`,
 * while `carteMembre`, not mentioned, stays cut as in the built-in type.
 */
function lireFonctions(id: string, source: unknown): FonctionsGroupe {
  const donnees = estFiche(source) ? source : {};
  const defaut = TYPES_GROUPE.find((t) => t.id === id)?.fonctions ?? PAR_DEFAUT;
  // Seul « faux » coupe une fonction : une valeur abîmée ne doit pas fermer une page.
  const liste = FONCTIONS_GROUPE.map(({ id: cle }) => [
    cle,
    Object.hasOwn(donnees, cle) ? donnees[cle] !== false : defaut[cle],
  ]);
  return Object.fromEntries(liste) as FonctionsGroupe;
}

/** La liste du serveur, vérifiée, puis les types intégrés dont il n'a pris ni l'id ni le préfixe. */
export function normaliserTypes(source: unknown): TypeDeGroupe[] {
  // Takes either a bare list or an object holding it under `types`; anything else ends up as an
  // empty list, which leaves just the built-in types.
  const liste: unknown = estFiche(source) ? source['types'] : source;
  const pris = new Set<string>();
  const types: TypeDeGroupe[] = [];
  // The cut to 20 comes before the checks, so rejected entries count too.
  for (const entree of Array.isArray(liste) ? (liste as unknown[]).slice(0, 20) : []) {
    if (!estFiche(entree)) continue;
    const id = enTexte(entree['id']).toLowerCase();
    const prefixe = enTexte(entree['prefixe']).toUpperCase();
    const nom = texteBorne(entree['nom'], 40);
    if (!/^[a-z][a-z0-9-]{1,19}$/.test(id) || !/^[A-Z]{3}$/.test(prefixe) || !nom) continue;
    // The first entry to claim an id or a prefix keeps it; later ones are dropped whole.
    if (pris.has(id) || pris.has(prefixe)) continue;
    // One set serves both: ids are lower case and prefixes upper case by now, so they cannot be
    // mistaken for each other.
    pris.add(id).add(prefixe);
    const tuvo = estFiche(entree['tuvo']) ? entree['tuvo'] : {};
    types.push({
      id,
      nom,
      prefixe,
      description: texteBorne(entree['description'], 200),
      actif: entree['actif'] !== false,
      tuvo: { icone: image(tuvo['icone']), debout: image(tuvo['debout']) },
      fonctions: lireFonctions(id, entree['fonctions']),
    });
  }
  // Leaving a built-in type out of the list does not remove it; a valid entry with its id and
  // `actif: false` is what retires it. A server type `club` with the prefix `DAH` also displaces
  // `dahira`, so that no two types begin their codes alike.
  return [...types, ...typesIntegres().filter((t) => !pris.has(t.id) && !pris.has(t.prefixe))];
}

/** « Dahira (DAH-…) » */
export function libelleType(type: Pick<TypeDeGroupe, 'nom' | 'prefixe'>): string {
  return `${type.nom} (${type.prefixe}-…)`;
}

export function cheminImageTuvo(fichier: string | null | undefined, genre: ImageTuvo): string {
  // The name is checked again here, so null, undefined or a malformed name all lead to the
  // default: `null` with `icone` gives `tuvo/galerie/polo-icone.webp`.
  return `tuvo/galerie/${image(fichier) ?? IMAGES_TUVO[genre]}`;
}
