// Ce que les personnes écrivent elles-mêmes dans chaque collection : champs, types et longueurs. Un
// champ absent d'ici n'appartient qu'au serveur. `droits.ts` dit ensuite qui écrit quoi.
import { isDeepStrictEqual } from 'node:util';
import type { NomChamp, NomCollection } from '../commun/regles/collections.ts';
import type { Champs } from '../commun/regles/documents.ts';
import { CARTE_DE_MEMBRE, MOIS } from '../commun/regles/mois/mois.ts';
import { LONGUEUR_MOTIF_DEPENSE, LONGUEUR_NOM } from '../commun/regles/textes/longueurs.ts';
import { PARTICIPATIONS_MAX } from './bornes.ts';
import {
  parmi,
  unBooleen,
  uneFiche,
  uneListe,
  unEntier,
  uneTable,
  unId,
  unJour,
  unMois,
  unMoment,
  unMontant,
  unMotif,
  unNombre,
  unTexte,
  type Forme,
} from './formes.ts';
import { estImage } from './image.ts';

/**
 * Every field is optional: leaving one out is how it is kept for the server. A name unknown to the
 * collection is an error at compile time. The tables use `satisfies` rather than a type
 * annotation, so their exact keys are kept while still being checked.
 */
type FicheDe<C extends NomCollection> = { readonly [N in NomChamp<C>]?: Forme };
/**
 * A collection may be left out as well; `formeDe` then finds no form for any of its fields, and
 * `champRefuse` turns down each change to them.
 */
type Fiches = { readonly [C in NomCollection]?: FicheDe<C> };

/** Une image réduite par l'application, en data URL. */
const uneImage =
  (max: number) =>
  (v: unknown): v is string =>
    unTexte(max)(v) && estImage(v);

/**
 * Measures the data URL, not the picture. Base64 spends 4 characters on 3 bytes, so 700,000
 * characters hold a little under 525,000 bytes of image. The poster of an event and the image of a
 * sending share this limit and must move together if one is to be copied into the other.
 */
const AFFICHE_MAX = 700_000;
/**
 * Bounds two fields that are judged differently: the group's own `logo` must be an image, while
 * the `logo` of a sending may be any text of that length, including a web address.
 */
const LOGO_MAX = 400_000;
/**
 * Also serves for labels, login names, places and the `mdp` of `motsDePasse`, so changing the
 * shared constant moves all of these at once.
 */
const unNom = unTexte(LONGUEUR_NOM);
/** Le prénom et le nom d'une fiche, ensemble. */
const unNomEntier = unTexte(401);
/**
 * Applies to the journal, to notices and to each of the group's automatic messages. The `texte` of
 * `messagesEnvoyes` does not use it and stops at 2000.
 */
const unMessage = unTexte(5000);
/**
 * Spread into the forms of documents that carry `createdAt`. Members and administrators do not
 * include it, so that field is refused there.
 */
const heures = { createdAt: unMoment };
/**
 * Shared by the journal and the sent messages. The name gets the 401 characters of a full name,
 * since first and last name arrive joined by a space.
 */
const cible = uneFiche({ id: unTexte(64), nom: unNomEntier });
/**
 * The journal and the sent messages accept the same three words; adding one here opens it to both.
 */
const portee = parmi('individuel', 'selection', 'groupe');

// ——— Personnes

const COMMUN_PERSONNE = {
  groupeId: unId,
  prenom: unTexte(),
  nom: unTexte(),
  matricule: unTexte(40),
  identifiant: unNom,
  emailAuth: unTexte(),
  email: unTexte(190),
  tel: unTexte(40),
  indicatif: unMotif(/^\+?\d{0,6}$/),
  montant: unEntier(),
  anciennete: unEntier(0, 9999),
  commissions: uneListe(uneFiche({ commissionId: unTexte(64), role: unTexte(40) }), 200),
  commissionId: unTexte(64),
  roleCommission: unTexte(40),
  lies: uneListe(unTexte(64), 500),
  champs: uneTable(unTexte(120), 40),
  mdpMajLe: unNombre,
  mdpProvisoire: unBooleen,
  // Le serveur seul note un STOP répondu sur WhatsApp.
  whatsapp: uneFiche({
    accord: unBooleen,
    le: unNombre,
    source: parmi('creation', 'gestion', 'profil'),
  }),
} satisfies FicheDe<'members'>;

/**
 * A field added to the common part becomes writable for administrators too. One that concerns
 * members alone, such as `profil` or `demandeMontant`, belongs below the spread.
 */
const members = {
  ...COMMUN_PERSONNE,
  // People can remove a photo but not put one in. `champRefuse` lets null through before it calls
  // the form, so this function only meets other values, and refuses them. The entry is still
  // needed: without a form, even the null sent when a member is deleted would be turned down.
  photo: (v: unknown): v is null => v === null,
  profil: parmi('membre', 'tresorier', 'superviseur', 'admin'),
  demandeMontant: uneFiche({ montant: unEntier(), ancien: unEntier(), le: unMoment }),
  actif: unBooleen,
  desactiveLe: unMoment,
  supprimeLe: unMoment,
  supprime: unBooleen,
} satisfies FicheDe<'members'>;

/**
 * `montant` is one amount, while `montants` is a table of amounts by group id, up to 200 of them.
 * Writing `montants.<group>` with 5000 is judged as the whole table after the change, not as that
 * single number.
 */
const admins = {
  ...COMMUN_PERSONNE,
  adminId: unTexte(40),
  clientUid: unId,
  montants: uneTable(unEntier(), 200),
  role: unTexte(40),
  promuPar: unId,
  promuLe: unMoment,
  /** Une application ouverte depuis longtemps le joint encore. */
  numeroConfirme: unBooleen,
} satisfies FicheDe<'admins'>;

// ——— Groupe

const regleRappel = {
  actif: unBooleen,
  heure: unTexte(5),
  recurrence: unTexte(20),
  debut: unTexte(40),
  jours: uneListe(unEntier(0, 6), 7),
  jourMois: unEntier(1, 31),
};

/**
 * Only shapes are settled here: treasurers and administrators write different fields of this same
 * form. `jourLimite` stops at 28, a day every month has. `debutAnnee` counts months from 0, so 11
 * is December. Payment accounts have no entry, which refuses them even to an administrator.
 */
const groupes = {
  nom: unNom,
  prixCarte: unEntier(),
  jourLimite: unEntier(1, 28),
  logo: uneImage(LOGO_MAX),
  accent: unTexte(40),
  debutAnnee: unEntier(0, 11),
  moisLibres: unBooleen,
  tuvo: unTexte(20),
  whatsapp: uneTable(unBooleen, 20),
  naturesEntree: uneListe(
    uneFiche({ id: unTexte(64), nom: unNom, icone: unTexte(64), actif: unBooleen }),
    40,
  ),
  colonnesMembres: uneListe(uneFiche({ id: unTexte(40), libelle: unNom }), 20),
  prets: uneFiche({
    actif: unBooleen,
    tauxActif: unBooleen,
    taux: unNombre,
    tauxMode: unTexte(20),
    montantMax: unEntier(),
    dureeMax: unEntier(0, 1000),
    majPar: unTexte(),
    majLe: unMoment,
  }),
  rappelAuto: uneFiche({
    ...regleRappel,
    cotisation: uneFiche(regleRappel),
    evenement: uneFiche(regleRappel),
    evenements: unBooleen,
    cotisations: unBooleen,
    fuseau: unTexte(60),
    majPar: unTexte(64),
    majParNom: unNomEntier,
    majLe: unMoment,
  }),
  messagesAuto: uneTable(unMessage, 40),
} satisfies FicheDe<'groupes'>;

// ——— Argent

const cotisations = {
  ...heures,
  groupeId: unId,
  membreId: unId,
  date: unJour,
  montant: unMontant,
  type: unTexte(40),
  mois: parmi(...MOIS, CARTE_DE_MEMBRE),
  cle: unTexte(64),
  nature: unTexte(40),
  tresorier: unNomEntier,
  tresorierId: unId,
} satisfies FicheDe<'cotisations'>;

/**
 * `nature` holds an id and `natureNom` its label, for example `p-1` and `Tombola`. Each field is
 * judged by itself; their agreement is not a question of form.
 */
const entrees = {
  ...heures,
  groupeId: unId,
  date: unJour,
  montant: unMontant,
  nature: unTexte(64),
  motif: unTexte(),
  par: unId,
  parNom: unNomEntier,
  evenementId: unId,
  natureNom: unNom,
} satisfies FicheDe<'entrees'>;

/**
 * There is no `par` or `parNom`: sending them would have the expense refused, and its author is
 * given in the journal line that goes with it. `evenement` is the free text of the reason, such as
 * `Riz`, not the id of an event.
 */
const depenses = {
  ...heures,
  groupeId: unId,
  date: unJour,
  montant: unMontant,
  evenement: unTexte(LONGUEUR_MOTIF_DEPENSE),
  categorie: unNom,
} satisfies FicheDe<'depenses'>;

/** Une participation à un événement ; celles d'avant peuvent avoir une autre forme. */
export const estParticipation = uneFiche({
  id: unTexte(64),
  membreId: unId,
  montant: unMontant,
  date: unJour,
  type: unTexte(40),
  tresorier: unNomEntier,
  tresorierId: unId,
});

/**
 * Accepts any element that is defined, so the list is checked for its length only. Adding one
 * participation changes `contributions` as a whole; were each element held to `estParticipation`,
 * a single old one of another shape would block every later addition to that event.
 */
const unePiece = (piece: unknown): piece is unknown => piece !== undefined;

/**
 * `date` must be a day, while `dateLimite` is any text up to ten characters, the length of
 * `2026-05-01`. `annonce` is judged whole even when only `annonce.statut` was sent, so its other
 * values must have the right form as well.
 */
const evenements = {
  ...heures,
  groupeId: unId,
  nom: unNom,
  montant: unEntier(),
  rappels: unBooleen,
  date: unJour,
  dateLimite: unTexte(10),
  // Les participations s'ajoutent une à une, et se jugent une à une.
  contributions: uneListe(unePiece, PARTICIPATIONS_MAX),
  annonce: uneFiche({
    statut: parmi('prevue', 'envoyee', 'annulee'),
    prevueMs: unNombre,
    envoyeeLe: unMoment,
    par: unTexte(64),
    envoiId: unId,
  }),
} satisfies FicheDe<'evenements'>;

// ——— Tout ce qui s'écrit

const FICHES: Readonly<Record<string, Readonly<Record<string, Forme>>>> = {
  sessions: {
    uid: unId,
    appareilId: unTexte(),
    appareil: unTexte(),
    navigateur: unTexte(),
    type: unTexte(20),
    installee: unBooleen,
    garde: unBooleen,
    creeLe: unMoment,
    vuLe: unMoment,
    fermeLe: unMoment,
    lieu: uneFiche({ ville: unNom, region: unNom, pays: unNom, paysNom: unNom }),
    revoquee: unBooleen,
    revoqueeLe: unMoment,
    motif: unTexte(40),
    revoqueePar: unId,
  },
  reglagesCompte: {
    son: uneFiche({ actif: unBooleen, type: unTexte(24) }),
    anim: uneFiche({ actif: unBooleen, style: unTexte(24) }),
    vibration: unBooleen,
    bio: unBooleen,
    majLe: unMoment,
  },
  jetonsPush: {
    token: unTexte(4000),
    uid: unId,
    membreId: unId,
    groupeId: unId,
    majLe: unMoment,
    appareil: unTexte(),
    appareilId: unTexte(),
    installee: unBooleen,
    natif: unTexte(20),
  },
  diagnosticsPush: {
    membreId: unId,
    groupeId: unId,
    etape: unTexte(),
    erreur: unTexte(2000),
    le: unMoment,
    appareil: unTexte(),
    installee: unBooleen,
    permission: unTexte(40),
  },
  groupes,
  members,
  admins,
  identifiants: { email: unTexte(), uid: unId, groupeId: unId, majLe: unMoment },
  motsDePasse: { mdp: unNom, majLe: unMoment, majPar: unId },
  commissions: { ...heures, groupeId: unId, nom: unNom },
  journal: {
    groupeId: unId,
    texte: unMessage,
    par: unId,
    parNom: unNomEntier,
    parRole: unTexte(40),
    type: parmi('ajout', 'suppression', 'validation', 'notification', 'modification'),
    le: unMoment,
    leLocal: unMoment,
    cible,
    portee,
    nb: unEntier(),
  },
  iconesGroupe: {
    groupeId: unId,
    taille: unTexte(10),
    source: unTexte(),
    majLe: unMoment,
    data: uneImage(2_000_000),
  },
  cotisations,
  entrees,
  depenses,
  evenements,
  affichesEvenements: {
    groupeId: unId,
    image: uneImage(AFFICHE_MAX),
    par: unId,
    expireLe: unMoment,
    majLe: unMoment,
  },
  rappels: {
    envoiId: unId,
    membreId: unId,
    groupeId: unId,
    groupeNom: unTexte(),
    prenom: unTexte(),
    titre: unTexte(500),
    texte: unMessage,
    creeLe: unMoment,
    expireLe: unMoment,
    lu: unBooleen,
    luLe: unMoment,
    // Les autres genres parlent au nom de l'application.
    type: (v: unknown): v is string => unTexte(40)(v) && v !== 'compte' && v !== 'wonsara',
  },
  rappelsEnvois: {
    groupeId: unId,
    groupeNom: unTexte(),
    // Celui du groupe le remplace, même gardé autrefois sous une autre forme.
    logo: unTexte(LOGO_MAX),
    par: unId,
    image: uneImage(AFFICHE_MAX),
    evenementId: unId,
    creeLe: unMoment,
    expireLe: unMoment,
  },
  messagesEnvoyes: {
    groupeId: unId,
    mois: unMois,
    titre: unTexte(160),
    texte: unTexte(2000),
    type: parmi('rappel', 'whatsapp', 'annonce', 'activite'),
    nb: unEntier(),
    portee,
    cible,
    image: unBooleen,
    envoiId: unId,
    rappelIds: uneListe(unId, 5000),
    vuPar: uneListe(unId, 500),
    par: unId,
    parNom: unNomEntier,
    le: unMoment,
    leLocal: unMoment,
  },
  financesPerso: {
    ...heures,
    groupeId: unId,
    par: unId,
    sens: parmi('entree', 'depense'),
    montant: unMontant,
    categorie: unTexte(30),
    libelle: unTexte(80),
    date: unJour,
    majLe: unMoment,
    lien: unId,
  },
  business: {
    groupeId: unId,
    nom: unTexte(60),
    activite: unTexte(60),
    forme: unTexte(20),
    employes: unEntier(0, 10_000),
    jourLoyer: unEntier(1, 28),
    capital: unEntier(),
    loyer: unEntier(),
    salaires: unEntier(),
    anciennesCharges: uneListe(
      uneFiche({ type: parmi('loyer', 'salaire'), montant: unEntier(), avant: unMois }),
      1000,
    ),
    produits: uneListe(
      uneFiche({
        id: unTexte(64),
        nom: unTexte(60),
        prix: unEntier(),
        cout: unEntier(),
        stock: unEntier(-1_000_000_000),
      }),
      100,
    ),
    clients: uneListe(uneFiche({ id: unTexte(64), nom: unTexte(60), tel: unTexte(30) }), 500),
    majLe: unMoment,
    configureLe: unMoment,
  },
  operationsBusiness: {
    ...heures,
    type: parmi('vente', 'achat', 'loyer', 'salaire', 'charge', 'retrait'),
    groupeId: unId,
    date: unJour,
    montant: unMontant,
    libelle: unTexte(80),
    produitId: unTexte(64),
    quantite: unEntier(1, 1_000_000),
    prixUnitaire: unEntier(),
    payee: unBooleen,
    payeeLe: unJour,
    clientId: unTexte(64),
    clientNom: unTexte(60),
    lien: unId,
    majLe: unMoment,
  },
} satisfies Fiches;

/** La forme de ce champ ; aucune quand personne ne l'écrit. */
export function formeDe(collection: string, nom: string): Forme | undefined {
  // The name comes in as a plain string. Without `hasOwn`, a collection called `constructor` would
  // find what objects inherit and pass for a known one.
  const fiche = Object.hasOwn(FICHES, collection) ? FICHES[collection] : undefined;
  // The same care for the field: `toString` would otherwise return an inherited function, which
  // `champRefuse` would then call as if it were a form.
  return fiche && Object.hasOwn(fiche, nom) ? fiche[nom] : undefined;
}

/**
 * Compares top-level fields only: a change to `whatsapp.accord` is reported as `whatsapp`. From
 * `{a: 1, b: 2}` to `{a: 1, c: 3}` it gives `b`, which was removed, then `c`, which was added.
 */
export function champsChanges(avant: Champs, apres: Champs): string[] {
  // Names are taken from both sides, since those of `apres` alone would miss removals. The set
  // drops duplicates and keeps the order: old fields first, then new ones.
  const noms = new Set([...Object.keys(avant), ...Object.keys(apres)]);
  // The comparison goes into objects and arrays and ignores the order of keys, so a table sent
  // again unchanged is no change. 1 and `'1'` differ, and so do null and an absent field; an
  // absent field and one set to undefined are equal.
  return [...noms].filter((nom) => !isDeepStrictEqual(avant[nom], apres[nom]));
}

/**
 * Le premier champ changé que personne n'écrit, ou pas ainsi. Ce qui ne change pas ne se juge plus :
 * une fiche ancienne se corrige champ par champ.
 */
export function champRefuse(collection: string, avant: Champs, apres: Champs): string | undefined {
  // `find` stops at the first field refused, in the order of `champsChanges`. Undefined means that
  // nothing was refused, including when nothing changed.
  return champsChanges(avant, apres).find((nom) => {
    // Looked up before the value is considered, so a field kept for the server can be neither set
    // nor removed.
    const forme = formeDe(collection, nom);
    const valeur = apres[nom];
    // Undefined is a removed field and null an emptied one; both pass wherever a form exists, so
    // the forms need not provide for them. `logo: null` is accepted this way, although null is no
    // image.
    return !forme || !(valeur === undefined || valeur === null || forme(valeur));
  });
}
