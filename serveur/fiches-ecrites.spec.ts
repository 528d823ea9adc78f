// Tout ce que les écrans écrivent dans la base, par qui ; et ce qui n'y entre pas.
import { HEURE_SERVEUR, type Champs } from '../commun/regles/documents.ts';
import { nouvelEvenement } from '../commun/regles/evenements/evenements.ts';
import { IMAGE_ESSAI, ouvrirBanc, type Banc } from './banc.ts';
import { DEMO, GROUPES, type NomDemo } from './semence/index.ts';

/**
 * One bench serves the whole file, so what a case writes stays for the next ones and the order of
 * both tables matters. Case "la caisse" needs the group year moved to December earlier on, "un
 * message ouvert" needs `me1`, "un message lu" needs `ra1`, and two refusals further down act on
 * `me1` and `ev1`. Run alone, such a case would miss what it builds on.
 */
let banc: Banc;
// `void` makes the hook resolve to undefined, so the assigned bench is not handed to the test
// runner as the hook's result.
beforeAll(async () => void (banc = await ouvrirBanc()));
afterAll(() => banc.serveur.fermer());

/**
 * `perso` is the id of a group, to be put in `groupeId`; the person of that name is `DEMO.perso`,
 * used in `par`. The last accepted case needs both, and swapping them would sign a document with a
 * group.
 */
const [g, perso] = [GROUPES.dahira.id, GROUPES.perso.id];
const heure = HEURE_SERVEUR;
/**
 * Stands in place of a value and asks that the field be removed. `demandeMontant: EFFACE` goes
 * with the new `montant` in one update, so the request for a change disappears in the same write
 * that grants it.
 */
const EFFACE = { __fv: 'delete' };
/**
 * Adds elements to a stored array without sending the whole array again. The arguments are
 * gathered into a list, so `union(DEMO.superviseur)` gives `v` with one id in it, and the elements
 * already stored need not be known here.
 */
const union = (...v: unknown[]) => ({ __fv: 'arrayUnion', v });
const PNG = IMAGE_ESSAI;
/**
 * 12 × 1024 × 1024 = 12,582,912 letters, one byte each in UTF-8. Two refusals use it: in `prenom`,
 * a field people do write, it must give the code `trop-long`; in `whatsapp.note`, a key the form
 * of `whatsapp` does not list, it must give the ordinary refusal.
 */
const LONG = 'x'.repeat(12 * 1024 * 1024);

/**
 * An update of named fields. A key with dots reaches inside a field: `champs.c1` touches one
 * column, where `champs` gives the whole table. The forms are listed by top-level name only, so a
 * dotted key has to be judged as the complete `champs` it results in.
 */
const changer = (collection: string, id: string, data: Champs) => ({
  collection,
  id,
  type: 'update',
  data,
});
/**
 * A whole new document, marked as a creation by `creer: true`. The ids are fixed by hand so that
 * later steps and later cases can name the same document, as `ev1` is created, then changed three
 * times.
 */
const creer = (collection: string, id: string, data: Champs) => ({
  collection,
  id,
  type: 'set',
  creer: true,
  data,
});
/**
 * A set with `merge`, for documents whose id is worked out from something else: the group with an
 * icon size, the group behind `groupe_`, the event for its poster, the personal group for
 * `business`. The writer can send it without first finding out whether the document exists.
 */
const poser = (collection: string, id: string, data: Champs) => ({
  collection,
  id,
  type: 'set',
  merge: true,
  data,
});
/**
 * Goes through the HTTP route as the named person, so identity, rights and forms all apply. The
 * operations given to one call travel in one request. A refusal comes back as a status and a body
 * for the caller to compare.
 */
const ecrire = (qui: NomDemo, ...ops: object[]) => banc.demander(qui, '/api/bd/ecrire', { ops });

/** Le prénom et le nom les plus longs d'une fiche, ensemble. */
const NOM_ENTIER = `${'a'.repeat(200)} ${'b'.repeat(200)}`;
/**
 * The signature spread into entries, journal lines and sent messages. `parNom` is 200 + 1 + 200 =
 * 401 characters, exactly what the form of a full name allows, so each accepted case that spreads
 * it also checks that the limit is inclusive.
 */
const awa = { par: DEMO.tresoriere, parNom: NOM_ENTIER };
/**
 * Used three times within `rappelAuto`: spread at its top level, then whole under `cotisation` and
 * `evenement`, as the form does with its own rule. The days 0 and 3 lie in the accepted range of 0
 * to 6, and `jourMois` in 1 to 31.
 */
const regle = {
  actif: true,
  heure: '12:00',
  recurrence: 'semaine',
  jours: [0, 3],
  jourMois: 1,
  debut: '2026-03-10',
};
/**
 * What the notices have in common. `type` and `envoiId` are left out on purpose for the cases to
 * add: `ra1` has only a sending, `ra2` a null sending and an ordinary type, and the refused `faux`
 * differs by its type `wonsara`, so that the type alone explains the refusal.
 */
const avis = {
  groupeId: g,
  groupeNom: 'Dahira',
  creeLe: heure,
  expireLe: { __ts: 1 },
  membreId: DEMO.membre,
  prenom: 'Khady',
  titre: 'Cotisation enregistrée',
  texte: 'Merci',
};

/** Une liste parmi `ops` : ce qui s'écrit d'un même lot. */
it.each<{ cas: string; qui: NomDemo; ops: (object | object[])[] }>([
  {
    cas: 'un nouveau membre',
    qui: 'tresoriere',
    ops: [
      creer('members', 'membreNeuf1', {
        groupeId: g,
        matricule: '50',
        identifiant: '',
        nom: '',
        photo: null,
        prenom: 'Cheikh Ahmadou Bamba Mbacké Fall',
        montant: 2000,
        anciennete: 0,
        tel: '77 123 45 67',
        indicatif: '221',
        email: 'c@exemple.sn',
        emailAuth: 'm-1@x.sn',
        profil: 'membre',
        commissions: [],
        lies: [],
        champs: { c1: 'Daara' },
        whatsapp: { accord: true, le: 1, source: 'creation' },
        mdpProvisoire: true,
      }),
    ],
  },
  {
    cas: 'une fiche, champ par champ',
    qui: 'tresoriere',
    ops: [
      changer('members', DEMO.membre, { 'champs.c1': 'Daara', anciennete: 2020, montant: 3000 }),
      changer('members', DEMO.membre, {
        commissions: [{ commissionId: 'c1', role: 'adjoint' }],
        commissionId: null,
        roleCommission: null,
        lies: [DEMO.provisoire],
      }),
      changer('members', DEMO.membre, { montant: 4000, demandeMontant: EFFACE }),
    ],
  },
  {
    cas: 'son profil',
    qui: 'membre',
    ops: [
      changer('members', DEMO.membre, {
        prenom: 'Khady Diop',
        nom: '',
        email: 'k@exemple.sn',
        tel: '',
        indicatif: '221',
        whatsapp: { accord: false, le: 2, source: 'profil' },
        demandeMontant: { montant: 5000, ancien: 2000, le: '2026-03-10T10:00:00.000Z' },
      }),
    ],
  },
  {
    cas: 'un membre désactivé, puis supprimé',
    qui: 'admin',
    ops: [
      changer('members', DEMO.provisoire, { actif: false, desactiveLe: '2026-03-10' }),
      changer('members', DEMO.provisoire, {
        supprime: true,
        supprimeLe: '2026-03-10',
        actif: false,
        desactiveLe: '2026-03-10',
        tel: '',
        photo: null,
        commissions: [],
        profil: 'membre',
      }),
    ],
  },
  {
    cas: 'un nouvel administrateur',
    qui: 'admin',
    ops: [
      creer('admins', DEMO.superviseur, {
        adminId: '3',
        matricule: '3',
        identifiant: '3',
        prenom: 'Ousmane',
        nom: 'Sy',
        clientUid: DEMO.admin,
        montant: 2000,
        anciennete: 2019,
        tel: '70 000 00 03',
        indicatif: '221',
        role: 'Administrateur',
        commissions: [],
        lies: [],
        groupeId: g,
        promuPar: DEMO.admin,
        promuLe: '2026-03-10',
        emailAuth: 'm@x.sn',
        mdpMajLe: 1,
      }),
      changer('members', DEMO.superviseur, { profil: 'admin' }),
    ],
  },
  {
    cas: 'sa fiche d’administrateur',
    qui: 'admin',
    ops: [changer('admins', DEMO.admin, { [`montants.${g}`]: 5000, 'champs.c1': 'a', tel: '' })],
  },
  {
    cas: 'les réglages du groupe',
    qui: 'tresoriere',
    ops: [
      changer('groupes', g, { nom: 'Dahira', prixCarte: 0, jourLimite: 28, logo: PNG }),
      changer('groupes', g, { 'prets.actif': true, logo: null }),
      changer('groupes', g, {
        prets: {
          actif: true,
          tauxActif: true,
          taux: 2.5,
          tauxMode: 'mensuel',
          montantMax: 0,
          dureeMax: 12,
          majPar: DEMO.tresoriere,
          majLe: heure,
        },
        colonnesMembres: [{ id: 'c1', libelle: 'Daara' }],
        rappelAuto: {
          ...regle,
          cotisation: regle,
          evenement: regle,
          evenements: true,
          cotisations: false,
          fuseau: 'Africa/Dakar',
          majPar: DEMO.tresoriere,
          majParNom: 'Awa',
          majLe: 'x',
        },
        'messagesAuto.partageGroupe': 'Rejoignez-nous',
      }),
      poser('iconesGroupe', `${g}-m512`, {
        groupeId: g,
        taille: 'm512',
        data: PNG,
        source: 'a1',
        majLe: heure,
      }),
    ],
  },
  {
    cas: 'les réglages réservés aux administrateurs',
    qui: 'admin',
    ops: [
      changer('groupes', g, {
        accent: 'nuit',
        debutAnnee: 11,
        moisLibres: true,
        tuvo: 'suivre',
        whatsapp: { acces: true, recus: false, rappels: false, waveRefuse: true },
        naturesEntree: [{ id: 'p-1', nom: 'Tombola', icone: 'coins', actif: true }],
      }),
      poser('motsDePasse', `groupe_${g}`, { mdp: 'depart 26', majLe: heure, majPar: DEMO.admin }),
    ],
  },
  {
    cas: 'la caisse',
    qui: 'tresoriere',
    ops: [
      // Plus haut, l'année du groupe s'est mise à commencer en décembre.
      creer('cotisations', `cot_${g}_${DEMO.membre}_2029_carte`, {
        createdAt: heure,
        cle: 'k1',
        groupeId: g,
        membreId: DEMO.membre,
        montant: 1000,
        date: '2030-03-10',
        type: 'Espèces',
        mois: 'Carte de membre',
        nature: 'carte',
        tresorier: NOM_ENTIER,
        tresorierId: DEMO.tresoriere,
      }),
      creer('entrees', 'en1', {
        createdAt: heure,
        groupeId: g,
        date: '2026-03-10',
        montant: 999_999_999_999,
        motif: '',
        nature: 'p-1',
        natureNom: 'Tombola',
        ...awa,
      }),
      [
        creer('depenses', 'de1', {
          createdAt: heure,
          groupeId: g,
          date: '2026-03-10',
          evenement: 'Riz',
          montant: 1,
          categorie: 'Alimentation',
        }),
        creer('journal', 'j1', {
          groupeId: g,
          type: 'ajout',
          texte: 'Dépense ajoutée',
          ...awa,
          parRole: 'tresorier',
          le: heure,
          leLocal: 1,
          cible: { id: 'a', nom: NOM_ENTIER },
          portee: 'groupe',
          nb: 2,
        }),
      ],
    ],
  },
  {
    cas: 'un événement et son affiche',
    qui: 'tresoriere',
    ops: [
      creer('evenements', 'ev1', {
        ...nouvelEvenement(g, {
          nom: 'Gamou',
          montant: '2000',
          date: '2026-05-10',
          dateLimite: '2026-05-01',
        }),
        createdAt: heure,
      }),
      changer('evenements', 'ev1', {
        annonce: { statut: 'envoyee', prevueMs: 1, envoyeeLe: heure, par: DEMO.tresoriere },
      }),
      changer('evenements', 'ev1', { 'annonce.statut': 'annulee', dateLimite: '2026-05-01' }),
      changer('evenements', 'ev1', {
        contributions: union({
          id: 'p1',
          membreId: DEMO.membre,
          montant: 2000,
          date: '2026-03-10',
          type: 'Wave',
          tresorier: 'Awa Fall',
          tresorierId: DEMO.tresoriere,
        }),
      }),
      poser('affichesEvenements', 'ev1', {
        groupeId: g,
        image: PNG,
        expireLe: { __ts: 1 },
        par: DEMO.tresoriere,
        majLe: heure,
      }),
      creer('commissions', 'co1', { createdAt: heure, groupeId: g, nom: 'Khassida' }),
    ],
  },
  {
    cas: 'un envoi à des membres',
    qui: 'tresoriere',
    ops: [
      creer('rappelsEnvois', 'envoi1', {
        groupeId: g,
        groupeNom: 'Dahira',
        logo: 'https://exemple.sn/logo.png',
        image: PNG,
        evenementId: null,
        creeLe: heure,
        expireLe: { __ts: 1 },
        par: DEMO.tresoriere,
      }),
      creer('rappels', 'ra1', { ...avis, envoiId: 'envoi1' }),
      creer('rappels', 'ra2', { ...avis, envoiId: null, type: 'depenseAjout' }),
      creer('messagesEnvoyes', 'me1', {
        groupeId: g,
        mois: '2026-03',
        type: 'activite',
        titre: 'Titre',
        texte: 'Texte',
        nb: 1,
        portee: 'individuel',
        cible: { id: 'a', nom: 'Awa' },
        image: false,
        envoiId: null,
        rappelIds: ['ra2'],
        ...awa,
        le: heure,
        leLocal: '2026-03-10T10:00Z',
      }),
    ],
  },
  {
    cas: 'un message ouvert',
    qui: 'superviseur',
    ops: [changer('messagesEnvoyes', 'me1', { vuPar: union(DEMO.superviseur) })],
  },
  {
    cas: 'un message lu',
    qui: 'membre',
    ops: [changer('rappels', 'ra1', { lu: true, luLe: heure })],
  },
  {
    cas: 'ses finances et son commerce',
    qui: 'perso',
    ops: [
      creer('financesPerso', 'fi1', {
        groupeId: perso,
        sens: 'entree',
        montant: 10,
        categorie: 'Business',
        libelle: '',
        date: '1990-01-01',
        par: DEMO.perso,
        createdAt: heure,
        lien: 'op1',
      }),
      changer('financesPerso', 'fi1', { montant: 20, majLe: 5, par: DEMO.perso }),
      poser('business', perso, {
        groupeId: perso,
        nom: 'Boutique',
        activite: 'Tissus',
        forme: 'employes',
        employes: 2,
        capital: 0,
        loyer: 0,
        salaires: 0,
        jourLoyer: 5,
        anciennesCharges: [{ type: 'loyer', montant: 10, avant: '2026-03' }],
        produits: [{ id: 'p', nom: 'Bazin', prix: 10, cout: 5, stock: -3 }],
        clients: [{ id: 'c', nom: 'Awa', tel: '' }],
        majLe: 1,
        configureLe: 1,
      }),
      creer('operationsBusiness', 'op1', {
        groupeId: perso,
        type: 'vente',
        date: '2026-03-10',
        montant: 10,
        libelle: '',
        createdAt: heure,
        produitId: 'p',
        quantite: 1,
        prixUnitaire: null,
        payee: false,
        clientId: 'c',
        clientNom: 'Awa',
      }),
      changer('operationsBusiness', 'op1', { payee: true, payeeLe: '2026-03-11' }),
    ],
  },
])('$qui écrit $cas', async ({ qui, ops }) => {
  // One request after another, each awaited, because later operations act on the result of earlier
  // ones: `ev1` must exist before its `annonce` is set, and `annonce` must be there before
  // `annonce.statut` changes it.
  for (const lot of ops) {
    // Wrapping then flattening accepts both shapes: a lone operation becomes a list of one, and
    // the pair `de1`, `j1` stays a pair, so an expense and its journal line leave in the same
    // request. The status is the real check here; the empty `corps` only asks for an object.
    expect(await ecrire(qui, ...[lot].flat())).toMatchObject({ statut: 200, corps: {} });
  }
});

// Each operation is meant to be wrong in one respect. A thousand columns meet a table limited to
// 40, `emailAttente` has no form among the members' fields, and the poster's address is short
// enough but is no image. The eye of another supervisor is different: a list holding that id has a
// valid form, so the refusal has to come from the rights. Cases that give no `code` expect
// `permission-denied`.
it.each<{ cas: string; qui: NomDemo; op: object; code?: string }>([
  {
    cas: 'douze mégaoctets sur sa fiche',
    qui: 'membre',
    code: 'trop-long',
    op: changer('members', DEMO.membre, { prenom: LONG }),
  },
  {
    cas: 'douze mégaoctets dans un champ que personne ne lit',
    qui: 'membre',
    op: changer('members', DEMO.membre, { 'whatsapp.note': LONG }),
  },
  {
    cas: 'une entrée de l’an 26',
    qui: 'tresoriere',
    op: creer('entrees', 'an26', { groupeId: g, montant: 1, date: '0026-03-10', ...awa }),
  },
  {
    cas: 'mille colonnes',
    qui: 'tresoriere',
    op: changer('members', DEMO.membre, {
      champs: Object.fromEntries(Array.from({ length: 1000 }, (_, i) => [`c${i}`, 'x'])),
    }),
  },
  {
    cas: 'un champ du serveur',
    qui: 'tresoriere',
    op: changer('members', DEMO.membre, { emailAttente: { email: 'a@b.sn' } }),
  },
  {
    cas: 'les comptes où le groupe reçoit l’argent',
    qui: 'admin',
    op: changer('groupes', g, { 'paiementEnLigne.waves': [] }),
  },
  {
    cas: 'un message au nom de l’application',
    qui: 'tresoriere',
    op: creer('rappels', 'faux', { ...avis, type: 'wonsara' }),
  },
  {
    cas: 'l’œil d’un autre responsable',
    qui: 'tresoriere',
    op: changer('messagesEnvoyes', 'me1', { vuPar: union(DEMO.admin) }),
  },
  {
    cas: 'une affiche qui n’est pas une image',
    qui: 'tresoriere',
    op: changer('affichesEvenements', 'ev1', { image: 'https://exemple.sn/a.png' }),
  },
])('$qui n’écrit pas $cas', async ({ qui, op, code = 'permission-denied' }) => {
  // Only the code is compared, not the status. A write that went through would fail here too,
  // unless its body carried that very code. One operation per request keeps a refusal from being
  // owed to a neighbour.
  expect((await ecrire(qui, op)).corps['code']).toBe(code);
});
