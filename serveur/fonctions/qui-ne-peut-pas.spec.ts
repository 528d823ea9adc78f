// Qui ne peut pas appeler une fonction serveur. Chaque nouvelle action a sa ligne dans `REFUS`.
import type { Champs } from '../../commun/regles/documents.ts';
import { ouvrirBanc, type Banc } from '../banc.ts';
import { DEMO, GROUPES, type NomDemo } from '../semence/index.ts';
import { FONCTIONS } from './index.ts';

let banc: Banc;
// One bench serves the whole file, so these steps run before the first test, in this order. The
// payment is written straight into the store, which gives the rows that carry DECISION a real
// pending payment. The email proposal goes through the function itself, because the id it creates
// is what the annuler, confirmer and refuser rows send.
beforeAll(async () => {
  banc = await ouvrirBanc();
  const data = { groupeId, statut: 'en_attente', fournisseur: 'wave-lien' };
  const { paiementId: id } = DECISION;
  banc.serveur.magasin.ecrire([{ collection: 'paiements', id, type: 'set', data }]);
  await appeler('admin', 'coordonnees', { action: 'proposer-email', ...PROPOSEE });
  // The field is filled in on the existing object, not by replacing the object: REFUS was built
  // when the module loaded, and its rows hold this same reference.
  CHANGEMENT.id = String(lireAttente()['id']);
});
afterAll(() => banc.serveur.fermer());

const groupeId = GROUPES.dahira.id;
const appeler = (qui: NomDemo | null, nom: string, corps: Champs) =>
  banc.demander(qui, `/.netlify/functions/${nom}`, corps);

/** `perso` administre un autre groupe. */
const SAUF_GERANTS = ['superviseur', 'membre', 'perso'] as const;
/**
 * Both lists name who is refused, not who may pass: a row with SAUF_ADMIN expects 403 for
 * tresoriere, superviseur, membre and perso, a row with SAUF_GERANTS for the last three.
 */
const SAUF_ADMIN = ['tresoriere', ...SAUF_GERANTS] as const;

const COTISATION = { groupeId, annee: 2026, mois: ['Mai'], moyen: 'wave-lien' };
const DECISION = { paiementId: 'paiementDuDahira' };

const ENCAISSEMENT = { actif: true, moyens: [], waves: [], virement: {}, om: null };

const PROPOSEE = { groupeId, uid: DEMO.membre, email: 'autre@exemple.sn' };
const CHANGEMENT = { id: '' };
/**
 * Read from the member's record once the proposal is made. If the proposal left no emailAttente,
 * reading its id throws and stops the file in beforeAll, instead of letting the rows run with a
 * wrong id.
 */
const lireAttente = () =>
  banc.serveur.magasin.champs('members', DEMO.membre)?.['emailAttente'] as Champs;

/** Fonction, action (vide : elle n'en a pas), demande que d'autres pourraient faire, et refusés. */
const REFUS: [fonction: string, action: string, corps: Champs, refuses: readonly NomDemo[]][] = [
  ['adhesion', 'lien', { groupeId }, SAUF_GERANTS],
  ['adhesion', 'creer', { groupeId, heures: 24, places: 10 }, SAUF_ADMIN],
  ['adhesion', 'desactiver', { groupeId }, SAUF_ADMIN],
  ['carte-visite', 'jeton', { groupeId, uid: DEMO.tresoriere }, ['membre', 'perso']],
  ['compte', 'codeGroupe', { groupeId }, SAUF_ADMIN],
  ['compte', 'reactiver', { uid: DEMO.membre }, SAUF_ADMIN],
  ['compte', 'mdpDefaut', { groupeId }, SAUF_ADMIN],
  ['coordonnees', 'proposer-email', PROPOSEE, SAUF_ADMIN],
  [
    'coordonnees',
    'proposer-tel',
    { groupeId, uid: DEMO.membre, tel: '771234567', indicatif: '221' },
    SAUF_GERANTS,
  ],
  [
    'coordonnees',
    'reprendre-numero',
    { groupeId, uid: DEMO.membre, tel: '771234567', indicatif: '221' },
    SAUF_ADMIN,
  ],
  ['coordonnees', 'annuler', CHANGEMENT, SAUF_ADMIN],
  ['coordonnees', 'confirmer', CHANGEMENT, ['admin', 'tresoriere', 'perso']],
  ['coordonnees', 'refuser', CHANGEMENT, ['admin', 'tresoriere', 'perso']],
  ['espace', 'basculer', { uid: DEMO.admin }, SAUF_ADMIN],
  ['espace', 'principal', { uid: DEMO.admin, groupeId }, SAUF_ADMIN],
  ['espace', 'retirer', { uid: DEMO.admin }, SAUF_ADMIN],
  ['espace', 'demande-reactivation', {}, ['admin', 'membre']],
  ['espace', 'quitter', {}, ['admin', 'membre']],
  [
    'gestion',
    'creer-groupe',
    { nom: 'Autre', type: 'dahira' },
    ['tresoriere', 'superviseur', 'membre'],
  ],
  ['groupe-secrets', 'lire', { groupeId }, SAUF_ADMIN],
  ['groupe-secrets', 'enregistrer', { groupeId, ...ENCAISSEMENT }, SAUF_ADMIN],
  ['groupe-secrets', 'tester', { groupeId, fournisseur: 'paypal', cles: {} }, SAUF_ADMIN],
  ['groupe-suppression', 'etat', { groupeId }, SAUF_ADMIN],
  ['mdp-oublie', 'lien-fiche', { uid: DEMO.provisoire }, SAUF_GERANTS],
  ['notifier-rappel', '', { groupeId, envois: [] }, SAUF_GERANTS],
  ['paiement', 'cotisation', COTISATION, ['perso', 'membreTontine']],
  ['paiement', 'evenement', { ...COTISATION, evenementId: 'x', montant: 500 }, ['perso']],
  ['paiement', 'tontine', { ...COTISATION, tontineId: 'x', mois: ['2026-04'] }, ['perso']],
  ['paiement', 'capturer', { paiementId: 'x', commande: 'x' }, ['admin', 'membre']],
  ['paiement', 'reprendre', DECISION, ['admin', 'membre']],
  ['paiement', 'retirer', DECISION, ['admin', 'membre']],
  ['paiement-groupe', 'vu', { paiementIds: [] }, ['superviseur', 'membre']],
  ['paiement-groupe', 'valider', DECISION, SAUF_GERANTS],
  ['paiement-groupe', 'refuser', DECISION, SAUF_GERANTS],
  ['paiement-groupe', 'regler', DECISION, SAUF_GERANTS],
  ['pret', 'simuler', { groupeId, montant: 1000, duree: 1, debut: '2026-04' }, ['perso']],
  ['pret', 'demander', { groupeId, montant: 1000, duree: 1, debut: '2026-04' }, ['perso']],
  ['recu', 'creer', { groupeId, membreId: DEMO.membre, cotisationIds: ['x'] }, SAUF_GERANTS],
  ['tontine', 'creer', { groupeId, nom: 'Natt' }, SAUF_GERANTS],
  ['tuvo-ia', 'etat', { groupeId }, ['perso', 'membreTontine']],
  ['tuvo-ia', 'demander', { groupeId, message: 'Qui est en retard ?' }, ['perso']],
  ['whatsapp', 'acces', { uid: DEMO.provisoire }, SAUF_GERANTS],
  ['whatsapp', 'acces', { uid: DEMO.superviseur }, ['tresoriere']],
  ['whatsapp', 'etat-acces', { uid: DEMO.provisoire }, SAUF_GERANTS],
];

// One test per row, one call per refused person. A row without an action adds no action key to the
// body. Accounts left out of a row aren't checked here, so a missing name isn't proof that the
// person may call.
it.each(REFUS)('%s %s', async (fonction, action, corps, refuses) => {
  for (const qui of refuses) {
    const reponse = await appeler(qui, fonction, { ...corps, ...(action && { action }) });
    // Status and code are both fixed: a 404 for the unknown id 'x', or a 409, would fail the row,
    // so the refusal has to be about the person's rights. qui stands on both sides so that a
    // failure shows whose call it was.
    expect([qui, reponse.statut, reponse.corps['code']]).toEqual([qui, 403, 'permission-denied']);
  }
});

it('dans un groupe dont la suppression est demandée, personne ne change plus rien', async () => {
  const { magasin } = banc.serveur;
  const ferme = GROUPES.tontine.id;
  // Writes straight into the store, past the checks under test, which is how records can still be
  // added below once the group is marked. merge matters for the group, whose write carries
  // suppression alone.
  const ecrire = (collection: string, id: string, data: Champs) =>
    magasin.ecrire([{ collection, id, type: 'set', merge: true, data }]);
  ecrire('groupes', ferme, { suppression: { statut: 'demandee' } });
  ecrire('tontines', 'duFerme', { groupeId: ferme });
  const op = (collection: string, id: string, data: Champs) => ({
    collection,
    id,
    type: 'set',
    data,
  });
  // Two batches for the general write route: a new record inside the group, then a change to the
  // group itself, where 'update' replaces the 'set' that op puts in.
  for (const ops of [
    [op('depenses', 'duFerme', { groupeId: ferme, montant: 500 })],
    [{ ...op('groupes', ferme, { nom: 'Autre' }), type: 'update' }],
  ]) {
    expect((await banc.demander('admin', '/api/bd/ecrire', { ops })).corps['code']).toBe('ferme');
  }
  ecrire('prets', 'duFerme', { groupeId: ferme, membreId: DEMO.admin, statut: 'demande' });
  const attente = { groupeId: ferme, statut: 'en_attente', fournisseur: 'wave-lien' };
  ecrire('paiements', 'duFerme', attente);
  // The receipt has to be contested: decider refuses one that is waiting or confirmed with the
  // code 'recu', before it looks at whether the group is open.
  ecrire('recus', 'duFerme', { groupeId: ferme, statut: 'conteste' });
  const demandes: [fonction: string, corps: Champs][] = [
    ['groupe-secrets', { action: 'enregistrer', groupeId: ferme, ...ENCAISSEMENT }],
    ['tontine', { action: 'creer', groupeId: ferme, nom: 'Natt' }],
    ['tontine', { action: 'supprimer', tontineId: 'duFerme' }],
    ['pret', { action: 'demander', groupeId: ferme, montant: 1000, duree: 1, debut: '2026-04' }],
    ['pret', { action: 'annuler', pretId: 'duFerme' }],
    ['paiement-groupe', { action: 'valider', paiementId: 'duFerme' }],
    ['recu', { action: 'decider', recuId: 'duFerme', decision: 'annule' }],
  ];
  for (const [fonction, corps] of demandes) {
    const reponse = await appeler('admin', fonction, corps);
    expect([fonction, reponse.corps['code']]).toEqual([fonction, 'ferme']);
  }
});

/** Ouvertes à tous : elles se protègent par un jeton, un mot de passe ou un code reçu. */
const PUBLIQUES = ['erreurs-app', 'mdp-oublie canaux', 'mdp-oublie existe'];

it('sans session, aucune action ne répond, sauf les publiques', async () => {
  const ouvertes: string[] = [];
  // The loop walks the registry, so a function added to FONCTIONS is tested without a new line
  // here. One that declares no actions gets a single call, thanks to the default.
  for (const [nom, { POST, actions = [''] }] of Object.entries(FONCTIONS)) {
    if (!POST) continue;
    for (const action of actions) {
      const corps = { action, groupeId, uid: DEMO.membre, id: 'x', erreurs: [{}] };
      const { statut } = await appeler(null, nom, corps);
      // Any status from 400 up counts as no answer, whatever the reason given. trim removes the
      // space left by a function without actions: 'erreurs-app ' becomes 'erreurs-app'.
      if (statut < 400) ouvertes.push(`${nom} ${action}`.trim());
    }
  }
  // toEqual compares order too, so PUBLIQUES follows the order of FONCTIONS and, inside one
  // function, that of its actions.
  expect(ouvertes).toEqual(PUBLIQUES);
});
