// Les groupes de démonstration, et de quoi entrer dans chacun de leurs rôles.
import { avecId } from '../../commun/regles/documents.ts';
import type { Membre } from '../../commun/regles/enregistrements.ts';
import { contactsDe } from '../../commun/regles/personnes/nomination.ts';
import { nomComplet } from '../../commun/regles/personnes/noms.ts';
import { hacherMdp, type Comptes } from '../comptes.ts';
import type { Horloge } from '../horloge.ts';
import type { Magasin } from '../magasin.ts';
import { noterContact } from '../mdp/contacts.ts';
import { donnerMdpDepart } from '../mdp/depart.ts';
import { CONDITIONS_PRETS, semerAssociation, semerAutresPrets } from './association.ts';
import { semerAutresTontines } from './autres-tontines.ts';
import { semerCommerce } from './commerce.ts';
import { semerDahira, semerEvenements } from './dahira.ts';
import { semerDemandeMdp } from './demandes-mdp.ts';
import { rappelsAuto, semerEnvois } from './envois.ts';
import { semerEspacePerso, semerImprevus } from './espace-perso.ts';
import { Graine } from './graine.ts';
import { semerMessages } from './messages.ts';
import { EN_LIGNE, semerComptes, semerPaiements } from './paiements.ts';
import { ficheMembre, recommencerNumeros } from './personnes.ts';
import { semerRecus } from './recus.ts';
import { semerTontine } from './tontine.ts';

export interface OptionsSemence {
  magasin: Magasin;
  comptes: Comptes;
  horloge: Horloge;
  /** Mot de passe de tous les comptes de démonstration. */
  mdp: string;
  /** Membres du dahira. */
  taille?: number;
  /** Mois de cotisations du dahira. */
  mois?: number;
}

/** Ce que tape quelqu'un pour entrer. */
export interface CompteDemo {
  uid: string;
  qui: string;
  code: string;
  /**
   * The phone number from the account's record, without its spaces.
   */
  identifiant: string;
}

/**
 * Derived from the keys of DEMO, so a new demo account extends this type by itself.
 */
export type NomDemo = keyof typeof DEMO;

/** Les comptes de démonstration ; leurs ids ne changent pas, les essais les nomment. */
export const DEMO = {
  admin: 'demoAdministrateur01',
  tresoriere: 'demoTresoriere000001',
  superviseur: 'demoSuperviseur00001',
  membre: 'demoMembre0000000001',
  provisoire: 'demoProvisoire000001',
  jamaisVenu: 'demoJamaisVenu000001',
  membreTontine: 'demoMembreTontine001',
  perso: 'demoEspacePerso00001',
  association: 'demoAdminAssoc000001',
  emprunteuse: 'demoPretEnCours00001',
} as const;

/**
 * Fixed ids and codes: semer creates the groups with them and comptesDemo gives the same codes
 * back.
 */
export const GROUPES = {
  dahira: { id: 'demoDahira0000000001', code: 'DAH-7K2P' },
  tontine: { id: 'demoTontine000000001', code: 'TON-4M8R' },
  perso: { id: 'demoPersonnel0000001', code: 'PER-9T3B' },
  association: { id: 'demoAssociation00001', code: 'ASS-5N6D' },
} as const;

/**
 * Works in three stages. Records are first queued in the generator and poured into the store; then
 * come the seeders that read what has been written; last come the password, the accounts and the
 * proven contacts. Moving a reader ahead of the pour would make it miss the records it needs.
 */
export async function semer(options: OptionsSemence): Promise<Record<NomDemo, CompteDemo>> {
  const { magasin, comptes, horloge, taille = 48, mois = 18 } = options;
  // A single generator serves the whole run. Its sequence is fixed, so adding, removing or moving
  // a call that draws from it changes everything generated afterwards.
  const g = new Graine(magasin, horloge.maintenant());
  recommencerNumeros();
  const { dahira, tontine, perso, association } = GROUPES;

  // The fields passed in are spread last and can replace the defaults. Counting 31 days per month
  // puts the creation before the first month of contributions: 558 days back for 18 months.
  const groupe = (id: string, code: string, clientUid: string, champs: object) =>
    g.poser('groupes', id, {
      code,
      clientUid,
      debutAnnee: 0,
      jourLimite: 5,
      accent: 'foret',
      createdAt: g.heure(g.jour(-mois * 31)),
      ...champs,
    });
  // Writes the same person twice under one uid: a short identity in `clients` and the full record
  // in `admins`. The owner's fields are spread after the generated ones, so a drawn value cannot
  // replace them. The record is returned because callers need its amount or its name.
  const responsable = (uid: string, champs: object) => {
    const fiche = ficheMembre(g, { montant: 5000, ...champs });
    const { prenom, nom, tel, indicatif } = fiche;
    g.poser('clients', uid, { prenom, nom, tel, indicatif });
    const propre = { clientUid: uid, proprietaire: true, role: 'Administrateur', groupeId: null };
    g.poser('admins', uid, { ...fiche, ...propre, mdpProvisoire: false });
    return fiche;
  };

  // Mamadou Ndiaye tient deux groupes avec le même compte.
  const admin = responsable(DEMO.admin, { prenom: 'Mamadou', nom: 'Ndiaye', matricule: 'A1' });
  groupe(dahira.id, dahira.code, DEMO.admin, {
    nom: 'Dahira Nouroul Houda',
    type: 'dahira',
    prixCarte: 1000,
    paiementEnLigne: EN_LIGNE,
    ...rappelsAuto(g.aujourdhui),
  });
  semerComptes(g, magasin, dahira.id, 'Dahira Nouroul Houda');
  groupe(tontine.id, tontine.code, DEMO.admin, {
    nom: 'Tontine Jappo',
    type: 'tontine',
    prixCarte: 0,
    paiementEnLigne: EN_LIGNE,
  });
  semerComptes(g, magasin, tontine.id, 'Tontine Jappo');

  const tresorier = { id: DEMO.tresoriere, prenom: 'Awa', nom: 'Fall' };
  // Drawn in advance because the ids are needed twice: in the parent's `lies` and as the ids of
  // the children's own records.
  const enfants = [g.id(), g.id()];
  const venu = { mdpProvisoire: false };
  // The list of known members has eight entries and five of them are demo accounts, so `taille`
  // must be at least 8 for all of them to exist. Their order also sets their numbers, starting at
  // 1 with the treasurer.
  const inscrits = semerDahira(g, {
    id: dahira.id,
    taille,
    mois,
    tresorier,
    administrateurs: [{ id: DEMO.admin, montant: Number(admin['montant']) }],
    connus: [
      { id: tresorier.id, champs: { prenom: 'Awa', nom: 'Fall', profil: 'tresorier', ...venu } },
      {
        id: DEMO.superviseur,
        champs: { prenom: 'Ousmane', nom: 'Sy', profil: 'superviseur', ...venu },
      },
      {
        id: DEMO.membre,
        champs: {
          prenom: 'Khady',
          nom: 'Diop',
          email: 'khady.diop@example.org',
          montant: 2000,
          lies: enfants,
          ...venu,
        },
      },
      { id: DEMO.provisoire, champs: { prenom: 'Moussa', nom: 'Ba', mdpProvisoire: true } },
      { id: DEMO.jamaisVenu, champs: { prenom: 'Aïssatou', nom: 'Gueye', mdpProvisoire: true } },
      ...enfants.map((id, i) => ({
        id,
        champs: { prenom: ['Sokhna', 'Pape'][i], nom: 'Diop', montant: 1000, tel: '' },
      })),
      {
        id: g.id(),
        champs: { prenom: 'Ibrahima', nom: 'Seck', actif: false, desactiveLe: g.jour(-60) },
      },
    ],
  });

  const parNom = nomComplet(admin);
  const khady = { prenom: 'Khady', nom: 'Diop', profil: 'membre', ...venu };
  // The result is kept for semerAutresTontines, which runs near the end.
  const enTontine = semerTontine(g, tontine.id, parNom, { id: DEMO.membreTontine, champs: khady });

  responsable(DEMO.perso, { prenom: 'Cheikh', nom: 'Sarr', matricule: '' });
  groupe(perso.id, perso.code, DEMO.perso, {
    nom: 'Finances de Cheikh',
    type: 'personnel',
    prixCarte: 0,
  });
  semerEspacePerso(g, perso.id, DEMO.perso);
  semerAppareils(g, DEMO.tresoriere);

  const bineta = { prenom: 'Bineta', nom: 'Kane' };
  // The generated record supplies the amount that semerAssociation needs below.
  const { montant } = responsable(DEMO.association, { ...bineta, matricule: 'A1' });
  groupe(association.id, association.code, DEMO.association, {
    nom: 'Association Jamm Yoff',
    type: 'association',
    prixCarte: 1000,
    prets: CONDITIONS_PRETS,
  });
  const tientAssociation = { id: DEMO.association, ...bineta };
  semerAssociation(g, association.id, tientAssociation, Number(montant));

  // Adds to the default events already written by semerDahira, with the same members as possible
  // participants. The first draws about a quarter of them; the second has an announcement due in
  // 10 minutes and therefore no participants.
  semerEvenements(g, dahira.id, tresorier, inscrits, [
    { nom: 'Ziarra de Tivaouane', jours: 21, montant: 3000 },
    { nom: 'Journée de don de sang', jours: 45, montant: 1000, annonceMin: 10 },
  ]);
  // The generator holds records back until its batch is full. They must reach the store here
  // because the steps below read from it: nomDe, for one, looks up members by id.
  g.verser();
  semerPaiements(g, magasin, dahira.id, Object.values(DEMO));
  semerRecus(g, magasin, dahira.id, Object.values(DEMO));
  const nom = 'Dahira Nouroul Houda';
  semerMessages(g, magasin, { id: dahira.id, nom }, { id: DEMO.membre, prenom: 'Khady' });
  // Leaves out the demo accounts, so the messages seeded below never land in their inboxes.
  const autres = inscrits.filter(({ id }) => !Object.values<string>(DEMO).includes(id));
  const nomDe = (id: string) => nomComplet(magasin.champs('members', id));
  // Eighteen recipients at most. semerEnvois needs at least two, so a very small `taille` means no
  // messages.
  const boites = autres.slice(0, 18).map(({ id }) => ({ id, nom: nomDe(id) }));
  semerEnvois(g, dahira.id, tresorier, boites);
  semerAutresPrets(g, association.id, tientAssociation);
  semerAutresTontines(g, tontine.id, parNom, enTontine);
  semerImprevus(g, perso.id, DEMO.perso);
  semerCommerce(g, perso.id, DEMO.perso);
  // Pours the last, incomplete batch, which nothing else would write. It has to come before
  // semerDemandeMdp, which searches the stored members.
  g.verser();
  semerDemandeMdp(options, dahira.id, Object.values(DEMO));

  // Written straight to the store, since the generator has already been emptied. One entry per
  // group and its owner, so the administrator of two groups appears twice.
  magasin.ecrire([
    donnerMdpDepart(dahira.id, DEMO.admin),
    donnerMdpDepart(tontine.id, DEMO.admin),
    donnerMdpDepart(perso.id, DEMO.perso),
    donnerMdpDepart(association.id, DEMO.association),
  ]);

  // Hashed once, and the result is shared by every account that has a password.
  const mdp = await hacherMdp(options.mdp);
  for (const uid of Object.values(DEMO)) {
    // Les deux comptes de Khady sont reliés : elle passe de l'un à l'autre.
    const personne = uid === DEMO.membreTontine ? DEMO.membre : uid;
    // The account that has never signed in gets no password at all, unlike the one with a
    // temporary password, which gets the common one.
    comptes.creer(uid, { mdp: uid === DEMO.jamaisVenu ? null : mdp, personne });
  }
  // Comes after the members are in the store, since it finds them by searching there.
  prouverContacts(magasin);
  return comptesDemo(magasin);
}

/** Qui a choisi son mot de passe l'a fait avec un code : ses autres groupes se relient sans un autre. */
function prouverContacts(magasin: Magasin): void {
  // Only members explicitly marked as having chosen their password match; owners, kept in
  // `admins`, are not searched.
  const venus = magasin.chercher({
    collection: 'members',
    filtres: [['mdpProvisoire', '==', false]],
  });
  // One transaction covers all the contacts, so they are recorded together.
  magasin.transaction(() => {
    for (const membre of venus.map((d) => avecId<Membre>(d))) {
      for (const contact of contactsDe(membre)) noterContact(magasin, membre.id, contact);
    }
  });
}

/** Deux appareils encore connectés : une troisième connexion devra en libérer un. */
function semerAppareils(g: Graine, uid: string): void {
  const lieu = { ville: 'Dakar', region: 'Dakar', pays: 'SN', paysNom: 'Sénégal' };
  const appareils = [
    { appareil: 'Android', navigateur: 'Chrome', type: 'telephone', installee: true },
    { appareil: 'Windows', navigateur: 'Edge', type: 'ordinateur', installee: false },
  ];
  for (const [i, appareil] of appareils.entries()) {
    // The phone was last seen one hour ago and the computer two, so their order is clear. Creation
    // and last visit share the same time.
    const le = { __ts: g.aujourdhui.getTime() - (i + 1) * 3_600_000 };
    const fiche = { ...appareil, uid, lieu, appareilId: g.id(), garde: true, creeLe: le, vuLe: le };
    g.poser('sessions', g.id(), fiche);
  }
}

/** Relit dans les fiches de quoi entrer avec chaque compte de démonstration. */
export function comptesDemo(magasin: Magasin): Record<NomDemo, CompteDemo> {
  const { dahira, tontine, perso, association } = GROUPES;
  // Each row pairs a demo account with the group whose code it signs in with. An account that
  // belongs to two groups is listed with one code only.
  const entrees: [NomDemo, string, { code: string }][] = [
    ['admin', 'Administrateur (deux groupes)', dahira],
    ['tresoriere', 'Trésorière (deux autres appareils)', dahira],
    ['superviseur', 'Superviseur (lecture seule)', dahira],
    ['membre', 'Membre (deux groupes reliés)', dahira],
    ['provisoire', 'Mot de passe provisoire', dahira],
    ['jamaisVenu', 'Jamais connectée : « Première connexion »', dahira],
    ['membreTontine', 'Membre d’une tontine', tontine],
    ['perso', 'Espace personnel', perso],
    ['association', 'Administratrice d’une association (prêts)', association],
    ['emprunteuse', 'Membre d’une association (un prêt en cours)', association],
  ];
  // The cast hides a forgotten row from the type checker: a name added to DEMO needs its row
  // above, or it will be missing from the result.
  return Object.fromEntries(
    entrees.map(([nom, qui, { code }]) => {
      const uid = DEMO[nom];
      // Owners are looked up first because their record is in `admins`; the other accounts are
      // found in `members`.
      const fiche = magasin.champs('admins', uid) ?? magasin.champs('members', uid) ?? {};
      return [nom, { uid, qui, code, identifiant: String(fiche['tel']).replaceAll(' ', '') }];
    }),
  ) as Record<NomDemo, CompteDemo>;
}
