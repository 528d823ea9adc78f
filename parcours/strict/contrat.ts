// Ce que l'application attend de tout serveur. Celui de ce dépôt en sait davantage, et le dit à `pret`
// (commun/regles/savoirs.ts) : rien de cela n'est ici. Les noms d'une ligne sont séparés par un blanc.

/** Ce qui s'envoie, puis ce qui se lit de la réponse. */
type Echange = readonly [envoi: string, reponse: string];

/**
 * Reply fields shared by `POST /api/v2/connexion` and the `basculer` action of `espace`, so a name
 * added here appears in both. `garder` in the strict server splits the string on single blanks
 * into a set: order is free, but the separator must stay one blank. A reply holding `jeton`,
 * `uid`, `role`, `groupeId` and `nom` arrives without `nom`, and no error is raised. Only
 * top-level names are compared, so whatever an accepted field contains passes whole.
 */
const SESSION = 'jeton uid role groupeId';
/**
 * Shared by the three actions of `paiement` that start a payment: `cotisation`, `evenement` and
 * `tontine`. It lists what may appear, not what must: a reply with only `attente` and `paiementId`
 * passes with those two, and nothing reports the absent ones. If the server renamed `url`, the new
 * name would be dropped and the application would receive neither. The list applies to successful
 * replies only; a JSON reply with an error status is cut down to `code` and `erreur` instead.
 * `preuve` and `capturer` follow other lists.
 */
const PAIEMENT_DEMANDE = 'attente paiementId url montant wave om';
/**
 * A whole exchange, because `simuler` and `demander` of `pret` take the same fields and give the
 * same reply; changing it changes both. The action name is not listed: `echange` puts `action` in
 * front of the sent fields, without which the filter would remove it before the server could read
 * it. A body with `action`, `groupeId`, `montant` 5000, `duree` 3 and `taux` 2 is passed on
 * without `taux`. In the reply, `simulation` is kept with everything inside it, since nested names
 * are not checked.
 */
const SIMULATION: Echange = ['groupeId montant duree debut motif', 'simulation'];

/**
 * Each key is the method, one blank and the path without its query, matched exactly: another
 * method or a trailing slash finds nothing, and the strict server answers 404 and reports the
 * request. A POST to a path under `/.netlify/functions/` never looks here, it goes to `ACTIONS`;
 * so `inscription` is here for GET and there for POST. A `*` keeps every field of the reply.
 * Documents under `docs` or `doc` are filtered again through `DOCUMENTS`, when their collection is
 * listed there. The event stream goes through `EVENEMENTS`, and other replies that are not JSON
 * pass unchanged.
 */
export const ADRESSES: Readonly<Record<string, Echange>> = {
  'POST /api/v2/connexion': ['code id mdp appareilId', SESSION],
  'GET /api/v2/moi': ['', 'uid profil'],
  'GET /api/auth/moi': ['', 'jeton'],
  'DELETE /api/auth/moi': ['', ''],
  'POST /api/auth/mdp': ['actuel nouveau', 'jeton'],
  'POST /api/auth/deconnexion': ['', ''],
  'POST /api/auth/creer': ['email mdp', 'uid email jeton'],
  'POST /api/auth/connexion': ['email mdp', 'uid email jeton'],
  'POST /api/bd/get': ['collection id', 'id exists version data'],
  'POST /api/bd/requete': ['collection filtres orderBy limit', 'docs'],
  'POST /api/bd/ecrire': ['ops preconditions', ''],
  'GET /api/flux': ['', ''],
  'POST /api/flux/abonner': ['flux ab collection id filtres orderBy limit diff', ''],
  'POST /api/flux/desabonner': ['flux ab', ''],
  'POST /api/flux/signe': ['flux', ''],
  'GET /api/public/types-groupe': ['', 'types'],
  'GET /api/public/textes-app': ['', 'textes'],
  'GET /api/public/reglages': ['', ''],
  'GET /api/push/cle': ['', 'cle'],
  'GET /.netlify/functions/lieu': ['', 'ville region pays paysNom'],
  'GET /.netlify/functions/inscription': ['', 'turnstile'],
  'GET /.netlify/functions/carte-visite': [
    '',
    'prenom nom fonction groupe logo carteAnnee verifieLe',
  ],
  'GET /.netlify/functions/manifest': ['', '*'],
  'GET /.netlify/functions/logo-groupe': ['', ''],
};

/** Les fonctions du serveur, par action ; sans nom quand elles n'en ont qu'une. */
export const ACTIONS: Readonly<Record<string, Readonly<Record<string, Echange>>>> = {
  adhesion: {
    ouvrir: ['jeton', 'plein groupe expireMs whatsapp waRecus turnstile'],
    'verifier-email': ['jeton email', 'pris'],
    'verifier-numero': ['jeton indicatif tel', 'pris'],
    demander: ['jeton prenom indicatif tel email turnstile', 'sansCode ref'],
    'verifier-code': ['jeton prenom indicatif tel email ref code', 'preuve'],
    inscrire: [
      'jeton prenom indicatif tel email whatsapp mdp preuve turnstile',
      'code identifiant attente',
    ],
    lien: ['groupeId', 'actif lien'],
    creer: ['groupeId heures places', 'lien'],
    desactiver: ['groupeId', ''],
  },
  'carte-visite': { jeton: ['uid groupeId', 'jeton'] },
  'code-verrou': {
    etat: ['', 'defini le'],
    definir: ['code actuel mdp', 'ok le'],
    verifier: ['code', 'ok le aucun bloque restant'],
    retirer: ['', ''],
  },
  compte: {
    reactiver: ['uid', 'ok erreur adhesion motDePasseParDefaut'],
    mdpDefaut: ['groupeId', 'ok appliques traites reste erreur'],
    codeGroupe: ['groupeId', 'code erreur'],
  },
  'compte-suppression': {
    etat: ['groupeId', 'role candidats principal suites'],
    supprimer: ['mdp motif groupeId cible suite', 'role suite compteFerme'],
  },
  coordonnees: {
    'proposer-email': ['uid groupeId email', ''],
    'proposer-tel': ['uid groupeId tel indicatif', ''],
    annuler: ['id', ''],
    confirmer: ['id', ''],
    refuser: ['id', ''],
  },
  'erreurs-app': { '': ['erreurs natif installee', ''] },
  espace: {
    lister: ['', 'groupes principal'],
    principal: ['uid groupeId', 'principal'],
    basculer: ['uid', SESSION],
    retirer: ['uid', ''],
    quitter: ['', ''],
    'demande-reactivation': ['', ''],
    'rejoindre-situer': ['code identifiant', 'trouve par groupeNom mdp'],
    'rejoindre-chercher': ['code par identifiant', 'ref canal vers groupeNom'],
    'rejoindre-verifier': ['ref code', 'preuve resume'],
    rejoindre: ['code identifiant mdp pour mdpActuel preuve', 'lie uid'],
  },
  gestion: { 'creer-groupe': ['nom prixCarte type', 'groupeId code'] },
  'groupe-secrets': {
    lire: [
      'groupeId',
      'paiementEnLigne waves wavesRecus om paytech paypal ipn webhookPaypal autorises',
    ],
    enregistrer: ['groupeId actif moyens waves virement om paytech paypal mdp', 'actif moyens'],
    tester: ['groupeId fournisseur cles', 'ok message erreur'],
  },
  'groupe-suppression': { etat: ['groupeId', 'createur'] },
  inscription: { '': ['groupe admin memeCompte site_web t0 turnstile', 'code identifiant'] },
  'mdp-oublie': {
    canaux: ['', 'whatsapp email turnstile'],
    existe: ['code email indicatif tel', 'groupe existe'],
    demander: ['code canal email tel indicatif turnstile', 'ok code ref message indisponible'],
    'verifier-code': ['ref code', 'comptes jeton'],
    verifier: ['jeton', 'activation prenom identifiant nom matricule'],
    changer: ['jeton mdp', 'code identifiant'],
    'lien-gerant': ['id', 'numero prenom lien'],
    'refuser-demande': ['id', ''],
    'lien-fiche': ['uid', 'numero prenom lien'],
  },
  'notifier-rappel': { '': ['groupeId envois', 'notifies echecs'] },
  paiement: {
    cotisation: ['groupeId annee mois moyen', PAIEMENT_DEMANDE],
    evenement: ['groupeId evenementId montant moyen', PAIEMENT_DEMANDE],
    tontine: ['groupeId tontineId mois moyen', PAIEMENT_DEMANDE],
    preuve: ['paiementId image jeton', 'le'],
    capturer: ['paiementId commande', ''],
  },
  'paiement-groupe': {
    vu: ['paiementIds', 'ok n'],
    valider: ['paiementId motif', 'message'],
    refuser: ['paiementId motif', 'message'],
  },
  pret: {
    simuler: SIMULATION,
    demander: SIMULATION,
    decider: ['pretId decision mode motif', ''],
    rembourser: ['pretId montant date mode envoiId', ''],
    'annuler-remboursement': ['pretId remboursementId', ''],
    annuler: ['pretId', ''],
  },
  recu: {
    creer: ['groupeId membreId cotisationIds', 'id numero total'],
    decider: ['recuId decision', ''],
    repondre: ['recuId reponse motif', ''],
  },
  tontine: {
    creer: ['groupeId nom montant jourLimite duree mode debut participants', 'tontineId'],
    modifier: ['groupeId tontineId nom mode debut participants montant jourLimite duree', ''],
    'demander-ajout': ['groupeId tontineId nouveaux', 'statut'],
    voter: ['groupeId tontineId choix', 'statut'],
    'appliquer-ajout': ['groupeId tontineId nouveaux', ''],
    verser: ['groupeId tontineId mois membreId montant mode lot envoiId', ''],
    'annuler-versement': ['groupeId tontineId mois versementId', ''],
    tirer: ['groupeId tontineId mois', 'membreNom'],
    affecter: ['groupeId tontineId mois membreId', ''],
    retirer: ['groupeId tontineId mois', ''],
    echanger: ['groupeId tontineId moisA moisB', ''],
    remettre: ['groupeId tontineId mois mode montant', 'montant'],
    'annuler-remise': ['groupeId tontineId mois', ''],
    recu: ['groupeId tontineId mois preuve', ''],
    'nouveau-cycle': ['groupeId tontineId', ''],
    supprimer: ['groupeId tontineId', ''],
  },
  'tuvo-ia': {
    etat: ['groupeId', 'disponible ecrit vocal peutPreparer'],
    demander: ['groupeId message historique page voix', 'texte propositions'],
  },
  whatsapp: {
    etat: ['groupeId', 'pret utilises'],
    acces: ['uid', 'ok message'],
    'etat-acces': ['uid', 'dernier'],
  },
};

/** Les documents que le serveur est seul à écrire : l'application n'y lit que ces champs. */
export const DOCUMENTS: Readonly<Record<string, string>> = {
  paiements:
    'groupeId membreId membreNom type statut fournisseur moyen montant annee mois evenementNom tontineNom libelle creeLe preuve vuPar verification',
  preuvesPaiement: 'data',
  recus:
    'groupeId numero membreId membreNom mode total parNom statut motif auto creeMs expireMs lignes',
  demandesMdp:
    'groupeId uid prenom nom matricule tel indicatif statut moyen creeMs expireMs envoyeMs reinitMs envoyeParNom traiteParNom',
  tontines:
    'groupeId nom source cycle mode debut montant montants participants noms jourLimite duree verrouillee demande tours historique',
  prets:
    'groupeId membreId membreNom matricule statut montant duree debut motif taux tauxMode interets total mensualite echeancier demandeMs decision versement remboursements',
};

/** Un paiement refusé n'a pas d'état à lui : son refus se lit dans la décision. */
export const ETATS_PAIEMENT = ['en_attente', 'paye', 'annule', 'echoue', 'remplace'];

/** Ce que porte chaque événement du flux. */
export const EVENEMENTS: Readonly<Record<string, string>> = {
  pret: 'flux vie',
  vie: '',
  snap: 'ab docs',
  chg: 'ab docs suppr',
  doc: 'ab doc',
  erreur: 'ab code message motif',
  reglages: 'textesApp',
};
