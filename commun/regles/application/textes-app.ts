// Les textes de l'application que le serveur peut changer sans nouvelle version.
import { SLOGAN } from '../produit.ts';

/**
 * One text of the catalogue, as flattened into `TEXTES_APP`. `cle` is also the key under which
 * `Surcharges` holds the server's replacement, so renaming it detaches any replacement stored
 * under the old name.
 */
export interface EntreeTexte {
  /** Rubrique, point, clé dans la rubrique. */
  cle: string;
  /**
   * The part of `cle` before the dot.
   */
  rubrique: string;
  /** Dit à qui modifie les textes où celui-ci se montre. */
  nom: string;
  /**
   * The default, shown when the server has no usable text. It may hold `{variable}` marks, filled
   * by `texteApp`, and `**bold**` marks, cut by `morceauxTexte`.
   */
  texte: string;
  /** Variables du texte, s'il en a. */
  vars?: string[];
}

/** Textes du serveur, par clé. */
export type Surcharges = Readonly<Record<string, unknown>>;
/**
 * Values by variable name, without the braces. A number goes through `String` with no formatting:
 * 1000 gives « 1000 », so a value that needs separators must arrive as text.
 */
export type Variables = Readonly<Record<string, string | number>>;

/** Par rubrique et par clé : le texte, puis l'endroit où il se montre. */
const RUBRIQUES: Record<string, Record<string, [texte: string, nom: string]>> = {
  connexion: {
    creer: ['Créer un groupe', 'Lien de création d’un groupe'],
    slogan: [SLOGAN, 'Slogan sous le logo'],
    titre: ['Connexion', 'Titre de la page de connexion'],
    'sous-titre': ['Bienvenue ! Accédez à la caisse de votre groupe.', 'Phrase sous le titre'],
    matricule: ['Matricule du groupe', 'Nom du champ du matricule'],
    'matricule-aide': [
      'Le matricule que votre trésorier vous a donné : 3 lettres (DAH, ASS, TON…).',
      "Bulle d'aide du matricule",
    ],
    'matricule-exemple': ['Votre Matricule', 'Exemple dans le champ du matricule'],
    identifiant: ['Téléphone ou e-mail', 'Nom du champ du téléphone ou de l’e-mail'],
    'identifiant-exemple': [
      '77 000 00 00 ou e-mail',
      'Exemple dans le champ du téléphone ou de l’e-mail',
    ],
    mdp: ['Mot de passe', 'Nom du champ du mot de passe'],
    bouton: ['Se connecter', 'Bouton de connexion'],
    'par-verrou': [
      'Se connecter avec Face ID, empreinte ou code',
      'Bouton de connexion par le verrou de l’appareil',
    ],
    oubli: ['Mot de passe oublié ?', 'Lien vers le mot de passe oublié'],
    'trop-essais': [
      "Trop d'essais infructueux. Réessayez dans **{attente}**, ou demandez à un administrateur de réinitialiser votre mot de passe.",
      'Message après trop d’essais',
    ],
  },
  oubli: {
    titre: ['Mot de passe oublié', 'Titre de la page du mot de passe oublié'],
    'titre-premiere': ['Première connexion', 'Titre de la page de première connexion'],
    'sous-titre-premiere': [
      'Indiquez votre numéro WhatsApp : vous recevrez un code pour choisir votre mot de passe.',
      'Phrase sous le titre, à la première connexion',
    ],
    'sous-titre-code': [
      'Vous recevrez un code pour choisir un nouveau mot de passe.',
      'Phrase sous le titre, mot de passe oublié',
    ],
    matricule: ['Matricule du groupe', 'Nom du champ du matricule'],
    par: ['Je me retrouve par', 'Choix entre téléphone et e-mail'],
    tel: ['Numéro WhatsApp *', 'Nom du champ du numéro'],
    email: ['E-mail *', 'Nom du champ de l’e-mail'],
    'info-code': [
      "Un code à 6 chiffres est envoyé à l'adresse e-mail de votre fiche.",
      'Note sur le code envoyé par e-mail',
    ],
    'info-gerant': [
      'Si votre fiche a un e-mail, le code y est envoyé. Sinon, un responsable du groupe vous envoie un lien sur WhatsApp.',
      'Note sur le lien envoyé par un responsable',
    ],
    'info-premiere': [
      'Un code à 6 chiffres vous est envoyé sur WhatsApp, au numéro enregistré sur votre fiche.',
      'Note sur le code envoyé sur WhatsApp',
    ],
    'bouton-code': ['Recevoir le code', 'Bouton de demande du code'],
  },
  inscription: {
    type: ['Type de groupe', 'Nom du champ du type'],
    'nom-dahira': ['Nom du dahira', 'Nom du champ du nom, pour un dahira'],
    'exemple-dahira': ['Ex. Dahira Nourou Ndar', 'Exemple de nom d’un dahira'],
    'nom-association': ["Nom de l'association", 'Nom du champ du nom, pour une association'],
    'exemple-association': ['Ex. Association Jappo', 'Exemple de nom d’une association'],
    'nom-tontine': ['Nom de la tontine', 'Nom du champ du nom, pour une tontine'],
    'exemple-tontine': ['Ex. Tontine Les Battantes', 'Exemple de nom d’une tontine'],
    'nom-personnel': ['Nom de votre espace', 'Nom du champ du nom, pour un espace personnel'],
    'exemple-personnel': ['Ex. Finances Awa Ndiaye', 'Exemple de nom d’un espace personnel'],
    'nom-autre': ['Nom du groupe', 'Nom du champ du nom, pour un autre type'],
    'exemple-autre': ['Ex. {type} de Pikine', 'Exemple de nom pour un autre type'],
    membres: ['Nombre de membres', 'Nom du champ du nombre de membres'],
    carte: ['Carte de membre', 'Nom du champ du prix de la carte'],
    responsable: ['Vous, le responsable', 'Titre de la partie du responsable'],
  },
  verrou: {
    'choisir-titre': ['Choisissez un code', 'Titre du choix d’un code'],
    'choisir-intro': [
      "4 chiffres pour rouvrir l'app — le même sur tous vos appareils.",
      'Phrase du choix d’un code',
    ],
    'choisir-regle': ['Pas 0000 ni 1234.', 'Règle du choix d’un code'],
    conseil: [
      "Obligatoire pour l'administrateur et le trésorier (« Définir plus tard » le repousse à la prochaine ouverture).",
      'Conseil aux responsables',
    ],
    'confirmer-titre': ['Confirmez votre code', 'Titre de la confirmation du code'],
    'compte-titre': ['Votre code', 'Titre, quand le compte a déjà un code'],
    'compte-intro': [
      "Saisissez le code à 4 chiffres déjà choisi pour votre compte : c'est le même sur tous vos appareils.",
      'Phrase, quand le compte a déjà un code',
    ],
    'actuel-titre': ['Code actuel', 'Titre de la demande du code actuel'],
    'actuel-intro': [
      "Saisissez d'abord votre code actuel. Le nouveau vaudra sur tous vos appareils.",
      'Phrase de la demande du code actuel',
    ],
    'nouveau-titre': ['Nouveau code', 'Titre du choix du nouveau code'],
    'code-oublie': ['Code oublié ?', 'Lien du code oublié'],
    'plus-tard': ['Définir plus tard', 'Bouton qui repousse le choix du code'],
    'ecran-code': ['Saisissez votre code', 'Titre de l’écran verrouillé'],
  },
  navigation: {
    accueil: ['Accueil', 'Onglet de l’accueil'],
    membres: ['Membres', 'Onglet des membres'],
    cotisations: ['Cotisations', 'Onglet des cotisations'],
    tontine: ['Tontine', 'Onglet de la tontine'],
    depenses: ['Dépenses', 'Onglet des dépenses'],
    finances: ['Finances', 'Onglet des finances personnelles'],
    business: ['Business', 'Onglet du business'],
    menu: ['Menu', 'Onglet du menu'],
  },
  accueil: {
    caisse: ['Caisse actuelle', 'Titre du solde de la caisse'],
    evenements: ['Vos événements', 'Titre des événements'],
    'action-cotiser': ['Cotiser', 'Raccourci vers une cotisation'],
    'action-membre': ['Membre', 'Raccourci vers un nouveau membre'],
    'action-depense': ['Dépense', 'Raccourci vers une dépense'],
    'action-evenement': ['Événement', 'Raccourci vers un événement'],
  },
  tuvo: {
    parler: ['Parler à Tuvo', 'Bouton pour parler au guide'],
    ecoute: ['Envoyer', 'Bouton pendant l’écoute'],
    'ecoute-titre': ['Je vous écoute', 'Titre pendant l’écoute'],
    'ecoute-aide': [
      'Parlez normalement : Tuvo attend la fin de votre phrase.',
      'Aide pendant l’écoute',
    ],
    astuce: [
      'Astuce : touchez le micro à côté de Tuvo pour lui parler sans ouvrir ce menu.',
      'Astuce sous le bouton',
    ],
    clavier: [
      'Touchez le micro du clavier, parlez, puis la flèche : Tuvo vous répondra à voix haute.',
      'Aide pour dicter au clavier',
    ],
  },
};

/**
 * `\w` without the `u` flag takes only ASCII letters, digits and « _ »: `{prénom}` or `{mon-type}`
 * would stay as written. The `g` flag is required by `matchAll` and makes `replace` treat every
 * mark. Both leave `lastIndex` at 0, which is why sharing this constant works; `test` or `exec`
 * would move it between calls.
 */
const VARIABLE = /\{(\w+)\}/g;

/**
 * Built once, when the module loads, in the order of `RUBRIQUES`. The prefix keeps apart short
 * keys that several headings use: `titre` gives « connexion.titre » and « oubli.titre ».
 */
export const TEXTES_APP: readonly EntreeTexte[] = Object.entries(RUBRIQUES).flatMap(
  ([rubrique, textes]) =>
    Object.entries(textes).map(([cle, [texte, nom]]) => {
      // Names come from the default text itself, so they cannot drift from it: « Ex. {type} de
      // Pikine » gives ['type']. A mark written twice would be listed twice.
      const vars = Array.from(texte.matchAll(VARIABLE), (trouve) => trouve[1] ?? '');
      // With no variable, `vars.length` is 0 and spreading 0 adds nothing: the entry has no `vars`
      // property at all, rather than an empty list.
      return { cle: `${rubrique}.${cle}`, rubrique, nom, texte, ...(vars.length && { vars }) };
    }),
);

/**
 * A `Map` has no inherited names to trip on: looking up « toString » gives undefined, where a
 * plain object would give a function.
 */
const DEFAUTS: ReadonlyMap<string, string> = new Map(TEXTES_APP.map((e) => [e.cle, e.texte]));

/** Le texte du serveur, sinon celui du catalogue, sinon la clé ; une variable sans valeur reste. */
export function texteApp(
  cle: string,
  surcharges?: Surcharges | null,
  vars?: Variables | null,
): string {
  // No server texts, or none under this exact key, gives undefined and leads to the catalogue.
  const surcharge = surcharges && Object.hasOwn(surcharges, cle) ? surcharges[cle] : undefined;
  // The server's values are `unknown`, hence the type test. `trim` only decides whether there is
  // something to show: « Entrer » with spaces around it keeps them, while a blank text or the
  // number 12 gives way to the default. A key absent from the catalogue is shown as is, so a
  // forgotten entry is visible on screen.
  const texte =
    typeof surcharge === 'string' && surcharge.trim() ? surcharge : DEFAUTS.get(cle) || cle;
  if (!vars) return texte;
  // The replacement is a function so that « $& » in a value is not read as a replacement pattern.
  // The text is scanned once: a value that itself contains `{type}` is not filled again. `hasOwn`
  // keeps a mark such as `{toString}` from receiving an inherited method. With type = « Dahira »,
  // « Ex. {type} de Pikine » becomes « Ex. Dahira de Pikine ».
  return texte.replace(VARIABLE, (trouve, nom: string) =>
    Object.hasOwn(vars, nom) ? String(vars[nom]) : trouve,
  );
}

/**
 * A run of text of a single weight, its asterisks already removed. `morceauxTexte` gives the runs
 * in reading order and none is empty.
 */
export interface MorceauTexte {
  /**
   * Spaces at the edges are kept, since the runs are meant to be put back side by side: « dans »
   * keeps the space before the bold part.
   */
  t: string;
  gras: boolean;
}

/** Le texte coupé autour de ce qui est entre deux paires d'astérisques. */
export function morceauxTexte(texte: string): MorceauTexte[] {
  // Because the pattern is captured, `split` keeps the bold parts and puts them at odd positions:
  // « dans **5 minutes**, ou » gives « dans », « **5 minutes** », « , ou ». Empty pieces must be
  // dropped last: « **a****b** » splits into '', '**a**', '', '**b**', '', and filtering first
  // would shift the positions that tell bold from plain. A lone « ** » or « **** » matches nothing
  // and stays plain.
  return texte
    .split(/(\*\*[^*]+\*\*)/)
    .map((t, i) => (i % 2 ? { t: t.slice(2, -2), gras: true } : { t, gras: false }))
    .filter((morceau) => morceau.t);
}
