// Les textes du produit et leurs variables. Ce fichier n'importe rien : destinataires et messages
// en dépendent tous deux, et un import en retour bloquerait leur chargement.

export type CleModele = 'retard' | 'ajour' | 'termine' | 'carte' | 'evenement' | 'commission';

/**
 * One entry of MODELES_WA. The texts there are plain templates: nothing is filled until
 * remplirModele receives the values.
 */
export interface ModeleWa {
  nom: string;
  /** Le choix de destinataires qui va avec ; « commission » vaut pour n'importe laquelle. */
  dest: string;
  /**
   * Placeholders are written as {nom}. Those used in MODELES_WA all appear in VARIABLES_WA, so a
   * new one has to be added there as well.
   */
  texte: string;
}

/** Les messages que le trésorier envoie lui-même. */
export const MODELES_WA: Readonly<Record<CleModele, ModeleWa>> = {
  retard: {
    nom: 'Rappel des cotisations en retard',
    dest: 'en-retard',
    texte:
      'Bonjour {prenom}, ici {groupe}. Il vous reste {nb_mois_retard} mois de cotisation à régler pour {annee}, soit {montant_du} (dernier mois payé : {dernier_mois}). Merci de régulariser auprès du trésorier.',
  },
  ajour: {
    nom: 'Merci — cotisations à jour',
    dest: 'a-jour',
    texte:
      'Bonjour {prenom}, ici {groupe}. Merci pour votre régularité : vos cotisations {annee} sont à jour (dernier mois payé : {dernier_mois}). Continuez ainsi !',
  },
  termine: {
    nom: 'Année réglée — remerciements',
    dest: 'termine',
    texte:
      'Bonjour {prenom}, {groupe} vous remercie : vos 12 mois de cotisation {annee} sont réglés. Merci pour votre engagement !',
  },
  carte: {
    nom: 'Carte de membre',
    dest: 'sans-carte',
    texte:
      'Bonjour {prenom}, la carte de membre {annee} de {groupe} est à {prix_carte}. Pensez à la régler auprès du trésorier. Merci !',
  },
  evenement: {
    nom: 'Événement à venir',
    dest: 'tous',
    texte:
      "Bonjour {prenom}, {groupe} vous rappelle l'événement « {evenement} » le {date_evenement}. Date limite de participation : {date_limite}. Merci !",
  },
  commission: {
    nom: 'Message à une commission',
    dest: 'commission',
    texte: 'Bonjour {prenom}, ici {groupe}. Message aux membres de la commission {commission} : ',
  },
};

/**
 * Names are bare, without braces, which is the form erreurModele compares against in `permises`.
 * `nom`, `matricule` and `cotisation` are offered although no text of MODELES_WA uses them.
 */
export const VARIABLES_WA = [
  'prenom',
  'nom',
  'matricule',
  'groupe',
  'annee',
  'cotisation',
  'nb_mois_retard',
  'montant_du',
  'dernier_mois',
  'evenement',
  'date_evenement',
  'date_limite',
  'prix_carte',
  'commission',
] as const;

/**
 * Derived from the list, so adding or removing a name there changes this type with it.
 */
export type VariableWa = (typeof VARIABLES_WA)[number];

/**
 * Unlike ModeleWa, an entry carries its own list of variables, since what can be filled differs by
 * message: {numero} has a meaning for a receipt but none for a rejected request.
 */
export interface MessageAuto {
  nom: string;
  /**
   * Bare names, typed as plain strings: the compiler does not notice a placeholder of `texte` that
   * is missing here. Keep the two in step; at present each default text uses names from its own
   * list.
   */
  vars: readonly string[];
  texte: string;
}

/**
 * MESSAGES_AUTO is a Record over these keys, so a key added here does not compile until its
 * message exists.
 */
export type CleMessageAuto =
  | 'validation'
  | 'rejet'
  | 'cotisation'
  | 'participation'
  | 'carte'
  | 'evenement'
  | 'recu'
  | 'rappelEvenement'
  | 'rappelEvenementAJour'
  | 'veilleEvenement';

/** Les messages qui partent d'eux-mêmes ; le serveur envoie les trois derniers. */
export const MESSAGES_AUTO: Readonly<Record<CleMessageAuto, MessageAuto>> = {
  validation: {
    nom: 'Demande validée',
    vars: ['prenom', 'nom', 'groupe', 'ancien', 'nouveau', 'tresorier'],
    texte:
      "Bonjour {prenom}, votre demande de cotisation mensuelle ({ancien} → {nouveau}) a été validée par {tresorier} : elle s'applique dès maintenant.",
  },
  rejet: {
    nom: 'Demande rejetée',
    vars: ['prenom', 'nom', 'groupe', 'ancien', 'nouveau', 'tresorier'],
    texte:
      'Bonjour {prenom}, votre demande de cotisation mensuelle ({ancien} → {nouveau}) a été rejetée par {tresorier}.',
  },
  cotisation: {
    nom: 'Cotisation enregistrée',
    vars: ['prenom', 'nom', 'groupe', 'mois', 'montant', 'tresorier', 'date'],
    texte:
      'Bonjour {prenom}, votre cotisation de {mois} ({montant}) a été enregistrée par {tresorier} le {date}. Merci !',
  },
  participation: {
    nom: 'Participation à un événement',
    vars: ['prenom', 'nom', 'groupe', 'evenement', 'montant', 'tresorier', 'date'],
    texte:
      'Bonjour {prenom}, votre participation de {montant} à « {evenement} » a été enregistrée par {tresorier} le {date}. Merci !',
  },
  carte: {
    nom: 'Carte de membre enregistrée',
    vars: ['prenom', 'nom', 'groupe', 'annee', 'montant', 'tresorier', 'date'],
    texte:
      'Bonjour {prenom}, votre carte de membre {annee} ({montant}) a été enregistrée par {tresorier} le {date}. Merci !',
  },
  evenement: {
    nom: 'Nouvel événement (annonce)',
    vars: [
      'prenom',
      'nom',
      'groupe',
      'evenement',
      'date_evenement',
      'date_limite',
      'montant_demande',
    ],
    texte:
      'Bonjour {prenom}, {groupe} vous annonce « {evenement} » le {date_evenement}. Date limite de cotisation : {date_limite}. Montant demandé : {montant_demande}.',
  },
  recu: {
    nom: 'Reçu à confirmer',
    vars: ['prenom', 'nom', 'groupe', 'numero', 'texte'],
    texte:
      "Bonjour {prenom}, reçu n° {numero} : {texte} Confirmez-le (ou contestez-le) dans l'application sous 24 heures (sans réponse, il est validé).",
  },
  rappelEvenement: {
    nom: "Rappel d'événement — reste à verser (automatique)",
    vars: [
      'prenom',
      'nom',
      'groupe',
      'evenement',
      'date_evenement',
      'date_limite',
      'montant_demande',
      'deja_verse',
      'reste_a_cotiser',
      'compte_a_rebours',
    ],
    texte:
      'Bonjour {prenom}, {groupe} vous rappelle « {evenement} » le {date_evenement} ({compte_a_rebours}). Reste à verser : {reste_a_cotiser}, avant le {date_limite}. Merci !',
  },
  rappelEvenementAJour: {
    nom: "Rappel d'événement — date seulement (automatique)",
    vars: ['prenom', 'nom', 'groupe', 'evenement', 'date_evenement', 'compte_a_rebours'],
    texte:
      'Bonjour {prenom}, {compte_a_rebours} : « {evenement} » le {date_evenement}. {groupe} compte sur vous !',
  },
  veilleEvenement: {
    nom: "Veille de l'événement (automatique)",
    vars: ['prenom', 'nom', 'groupe', 'evenement', 'date_evenement'],
    texte:
      "Bonjour {prenom}, c'est demain : « {evenement} » ({date_evenement}). {groupe} compte sur vous !",
  },
};

/**
 * Overlaps CleMessageAuto without matching it: the two expense types have no automatic message,
 * and the three event reminders have no notification type. A value of one cannot index the other's
 * table without a check.
 */
export type TypeNotification =
  | 'cotisation'
  | 'carte'
  | 'participation'
  | 'validation'
  | 'rejet'
  | 'evenement'
  | 'recu'
  | 'depenseAjout'
  | 'depenseSuppr';

/**
 * Titles are kept apart from the `nom` of MESSAGES_AUTO and may differ from it: « Nouvel événement
 * » here, « Nouvel événement (annonce) » there.
 */
export const TITRES_NOTIFICATION: Readonly<Record<TypeNotification, string>> = {
  cotisation: 'Cotisation enregistrée',
  carte: 'Carte de membre enregistrée',
  participation: 'Participation enregistrée',
  validation: 'Demande validée',
  rejet: 'Demande rejetée',
  evenement: 'Nouvel événement',
  recu: 'Reçu à confirmer',
  depenseAjout: 'Dépense ajoutée',
  depenseSuppr: 'Dépense supprimée',
};

/** Le texte du groupe, dans son champ `messagesAuto`. */
export const CLE_PARTAGE_GROUPE = 'partageGroupe';
/**
 * These names include their braces, unlike VARIABLES_WA. Passed as they are to erreurModele, they
 * would match nothing, since it compares bare words.
 */
export const VARIABLES_PARTAGE = ['{groupe}', '{type}', '{matricule}', '{lien}'] as const;
/**
 * Separate from the limit of 1000 written in erreurModele, which does not read this constant.
 */
export const LONGUEUR_MAX_PARTAGE = 800;
export const PARTAGE_GROUPE_DEFAUT =
  "Bonjour ! C'est l'application Wonsara. Pour suivre vos cotisations de votre « {groupe} », connectez-vous à votre compte ici : {lien}\n" +
  'Le matricule de votre {type}, {matricule}, est déjà rempli : indiquez votre numéro de téléphone, vous recevrez un code sur WhatsApp pour choisir votre mot de passe.';

/**
 * null and undefined both mean "no value" and leave the placeholder visible. An empty string is a
 * value: the placeholder disappears.
 */
export type ValeursTexte = Readonly<Record<string, string | number | null | undefined>>;

/**
 * The g flag is required by matchAll and makes replace treat all occurrences. Letters are plain
 * ASCII, so {prénom} is not a variable. With g, calling test or exec on this shared constant would
 * keep a position from one call to the next; replace and matchAll do not suffer from that.
 */
const VARIABLE = /\{([A-Za-z0-9_]+)\}/g;

/**
 * Une variable sans valeur reste visible, pour que la faute se voie. Tout est rempli en un seul
 * passage : un nom de groupe qui contient « {lien} » ou « $& » sort tel quel.
 */
export function remplirModele(texte: string | null | undefined, valeurs: ValeursTexte): string {
  // The replacement is a function because its result is inserted literally, whereas `$&` in a
  // replacement string would be expanded. Object.hasOwn keeps {constructor} from finding the
  // member inherited from Object.prototype. `??` rather than `||` lets 0 and '' through: {annee}
  // with 0 gives « 0 ».
  return (texte ?? '').replace(VARIABLE, (ecrite, mot: string) =>
    String((Object.hasOwn(valeurs, mot) ? valeurs[mot] : null) ?? ecrite),
  );
}

/** Le premier défaut d'un texte de remplacement, ou un texte vide. */
export function erreurModele(texte: string, permises: readonly string[]): string {
  // The checks run in order and stop at the first defect. Spaces alone count as empty.
  if (!texte.trim()) return 'Le texte est vide.';
  // Exactly 1000 passes. The length counts UTF-16 units, so many emojis weigh two or more.
  if (texte.length > 1000) return '1000 caractères au plus.';
  if (/[<>`]/.test(texte)) return 'Les signes < > ` ne sont pas permis.';
  // Once the well-formed variables are removed, a remaining brace betrays a faulty one: « {prénom}
  // » stays whole, and « {{prenom}} » leaves « {} ». This comes before the search for unknown
  // names, which sees well-formed variables alone.
  if (/[{}]/.test(texte.replace(VARIABLE, '')))
    return 'Une variable est mal écrite : {prenom}, {groupe}…';
  // The Set names a repeated variable once, in order of first appearance: « {x} {prenom} {y} {x} »
  // with `prenom` allowed reports {x}, {y}.
  const mots = new Set([...texte.matchAll(VARIABLE)].map(([, mot = '']) => mot));
  const inconnues = [...mots].filter((mot) => !permises.includes(mot)).map((mot) => `{${mot}}`);
  return inconnues.length ? `Variable inconnue : ${inconnues.join(', ')}.` : '';
}
