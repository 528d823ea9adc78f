// Qui lit et qui écrit quoi : une ligne par collection. Ce qui n'y est pas n'appartient qu'au serveur.
import { isDeepStrictEqual } from 'node:util';
import { idAEnregistrer } from '../commun/regles/argent/cotiser.ts';
import type { NomCollection } from '../commun/regles/collections.ts';
import type { Champs, SpecListe, SpecRequete } from '../commun/regles/documents.ts';
import type { Cotisation, Membre } from '../commun/regles/enregistrements.ts';
import { erreurNomGroupe } from '../commun/regles/groupe/nom-groupe.ts';
import { whatsappStoppe } from '../commun/regles/messages/whatsapp.ts';
import { debutAnneeDe } from '../commun/regles/mois/mois.ts';
import { emailDe } from '../commun/regles/personnes/nomination.ts';
import { numeroComplet } from '../commun/regles/personnes/telephone.ts';
import type { Appelant } from './appelant.ts';
import { empreinte } from './champs.ts';
import { champRefuse, champsChanges, estParticipation, formeDe } from './fiches-ecrites.ts';
import { phraseTropLong, unMontant } from './formes.ts';
import { texte } from './lecture.ts';
import { CHAMPS_CLES, type Changement } from './magasin.ts';
import { ID_DEFAUT } from './mdp/depart.ts';
import { illisible, interdit, Refus } from './refus.ts';

type Droit = (qui: Appelant, champs: Champs, id: string) => boolean;
type DroitDeModifier = (qui: Appelant, avant: Champs, apres: Champs, id: string) => boolean;

interface Ligne {
  /** Ne lit que les champs indexés et l'id : une requête est accordée d'après ses seuls filtres. */
  lire: Droit;
  /** Les seuls champs qu'en voit un autre que la personne nommée par `uid`. */
  montrer?: readonly string[];
  creer?: Droit;
  modifier?: DroitDeModifier;
  supprimer?: Droit;
}

const tous: Droit = () => true;
const soi: Droit = (qui, d) => d['uid'] === qui.uid;
const sien: Droit = (qui, d) => d['membreId'] === qui.uid;
const sienParId: Droit = (qui, _, id) => id === qui.uid;
const duGroupe: Droit = (qui, d) => qui.estDe(d['groupeId']);
const responsables: Droit = (qui, d) => qui.voitTout && qui.estDe(d['groupeId']);
const gerants: Droit = (qui, d) => qui.gere && qui.estDe(d['groupeId']);
const administrateurs: Droit = (qui, d) => qui.administrateur && qui.estDe(d['groupeId']);
const desLies: Droit = (qui, d) =>
  Array.isArray(qui.fiche['lies']) &&
  qui.fiche['lies'].includes(d['membreId']) &&
  qui.estDe(d['groupeId']);
/** Celui que nomme le document est du même groupe, ou l'administre. */
const aUnDesSiens: Droit = (qui, d) => {
  const uid = String(d['membreId']);
  return (
    qui.document('members', uid)['groupeId'] === d['groupeId'] ||
    qui.clients.has(String(qui.document('admins', uid)['clientUid']))
  );
};

const ou =
  (...droits: Droit[]): Droit =>
  (qui, d, id) =>
    droits.some((droit) => droit(qui, d, id));
const et =
  (...droits: Droit[]): Droit =>
  (qui, d, id) =>
    droits.every((droit) => droit(qui, d, id));

/** Un id qui nomme son groupe ne se prend pas au nom d'un autre. */
const idDuGroupe =
  (avant: string, apres: string): Droit =>
  (_, d, id) =>
    id.startsWith(`${avant}${String(d['groupeId'])}${apres}`);

/** Le document garde son groupe, et l'appelant avait déjà ce droit sur l'ancienne version. */
const dAvantEtApres =
  (droit: Droit): DroitDeModifier =>
  (qui, avant, apres, id) =>
    avant['groupeId'] === apres['groupeId'] && droit(qui, avant, id) && droit(qui, apres, id);

const seulement = (changes: string[], permis: readonly string[]) =>
  changes.every((nom) => permis.includes(nom));
const aucunDe = (changes: string[], reserves: readonly string[]) =>
  !changes.some((nom) => reserves.includes(nom));

// ——— Groupes

const GROUPE_ADMIN = ['accent', 'debutAnnee', 'moisLibres', 'naturesEntree', 'tuvo', 'whatsapp'];

const modifierGroupe: DroitDeModifier = (qui, avant, apres, id) => {
  if (!qui.gere || !qui.estDe(id)) return false;
  const changes = champsChanges(avant, apres);
  const nom = texte(apres, 'nom').trim();
  const erreur = nom ? erreurNomGroupe(nom) : 'Le nom du groupe est obligatoire';
  if (changes.includes('nom') && erreur) throw new Refus(400, 'nom-refuse', erreur);
  return qui.role === 'admin' || aucunDe(changes, GROUPE_ADMIN);
};

// ——— Personnes

const MON_MDP = ['mdpMajLe', 'mdpProvisoire'];
const MA_FICHE = [
  ...MON_MDP,
  'prenom',
  'nom',
  'tel',
  'indicatif',
  'email',
  'whatsapp',
  'demandeMontant',
];
/** Écrits à la création de la fiche, et plus jamais par un autre que la personne. */
const MEMBRE_FIXE = [...MON_MDP, 'groupeId', 'emailAuth'];
/** Ce qui ouvre un accès ou le ferme : un trésorier n'y touche pas. */
const MEMBRE_ADMIN = ['profil', 'actif', 'desactiveLe', 'supprime', 'supprimeLe'];
/** Écrits à la nomination, et plus jamais. */
const ADMIN_FIXE = [
  ...['clientUid', 'groupeId', 'emailAuth', 'role'],
  ...['promuPar', 'promuLe', 'numeroConfirme'],
];

const tientAilleurs = (qui: Appelant, id: string): boolean => {
  const { clientUid } = qui.document('admins', id);
  return typeof clientUid === 'string' && !qui.clients.has(clientUid);
};

/**
 * Son numéro et son adresse ouvrent le compte d'une personne : dès qu'elle a choisi son mot de passe,
 * nul ne les remplace pour elle. Un premier numéro s'ajoute, sauf à qui administre un autre groupe ; en
 * changeant de rôle, elle garde ceux de son autre fiche.
 */
function gardeSesContacts(qui: Appelant, apres: Champs, id: string): boolean {
  const siennes = ['admins', 'members']
    .map((collection) => qui.document(collection, id) as unknown as Membre)
    .filter((fiche) => Object.keys(fiche).length);
  if (siennes.find((fiche) => 'mdpProvisoire' in fiche)?.mdpProvisoire === true) return true;
  const fiche = apres as unknown as Membre;
  const numeros = siennes.map(numeroComplet);
  return (
    (numeros.includes(numeroComplet(fiche)) ||
      (!numeros.some(Boolean) && !tientAilleurs(qui, id))) &&
    siennes.map(emailDe).includes(emailDe(fiche))
  );
}

const modifierMembre: DroitDeModifier = (qui, avant, apres, id) => {
  const changes = champsChanges(avant, apres);
  // Il se dirait jamais entré : un responsable corrigerait son numéro sans fermer son compte.
  if (changes.includes('mdpProvisoire') && apres['mdpProvisoire'] === true) return false;
  if (id === qui.uid && seulement(changes, qui.actif ? MA_FICHE : MON_MDP)) return true;
  if (!gerants(qui, avant, id) || !aucunDe(changes, MEMBRE_FIXE)) return false;
  // Supprimée pour de bon, la fiche rend son numéro et ne change plus.
  if (avant['supprime'] === true) return changes.length === 0;
  const rendu = apres['supprime'] === true && !apres['tel'];
  if (id !== qui.uid && !rendu && !gardeSesContacts(qui, apres, id)) return false;
  // Il a répondu STOP sur WhatsApp : lui seul accepte à nouveau les messages.
  const stop = whatsappStoppe(avant['whatsapp'] as Membre['whatsapp']);
  if (id !== qui.uid && stop && changes.includes('whatsapp')) return false;
  // Le numéro qu'un trésorier écrirait à un autre responsable lui ouvrirait son compte.
  const numero = changes.includes('tel') || changes.includes('indicatif');
  if (id !== qui.uid && numero && !qui.gereAcces(avant)) return false;
  // Un trésorier change sa propre adresse, pas celle par où un autre retrouve son mot de passe.
  const reserves = id === qui.uid ? MEMBRE_ADMIN : [...MEMBRE_ADMIN, 'email'];
  return qui.role === 'admin' || aucunDe(changes, reserves);
};

/** Un membre nouveau : sous l'uid d'un administrateur, sa fiche ouvrirait le compte de celui-ci. */
const creerMembre: Droit = (qui, d, id) =>
  gerants(qui, d, id) &&
  // Il choisira son mot de passe ; jusque-là, son compte n'est à personne.
  d['mdpProvisoire'] === true &&
  // Son id devient un uid, qui entre dans des clés et des signatures.
  /^[\w-]{1,64}$/.test(id) &&
  !Object.keys(qui.document('admins', id)).length &&
  // Il ne pourrait plus en corriger le numéro, ni lui envoyer de quoi entrer.
  qui.gereAcces(d);

const gereAdmin: Droit = (qui, d, id) => id !== qui.uid && qui.gereAdmin(d);

/**
 * L'administrateur d'un seul groupe n'en nomme pas un autre : il ne pourrait pas lui retirer son rôle.
 * `nomination.ts` dit ensuite qui peut l'être, et par où il entrera.
 */
const nommerAdmin: Droit = (qui, d, id) =>
  qui.administre(id) &&
  qui.clientUid !== '' &&
  d['clientUid'] === qui.clientUid &&
  d['mdpProvisoire'] !== true &&
  (!d['groupeId'] || qui.estDe(d['groupeId']));

const modifierAdmin: DroitDeModifier = (qui, avant, apres, id) => {
  const changes = champsChanges(avant, apres);
  if (!aucunDe(changes, ADMIN_FIXE)) return false;
  if (id === qui.uid) return qui.actif || seulement(changes, MON_MDP);
  // Ses contacts ouvrent l'accès à tout : il les change et les ajoute lui-même.
  return gereAdmin(qui, avant, id) && aucunDe(changes, [...MON_MDP, 'tel', 'indicatif', 'email']);
};

// ——— Argent et messages

/** De l'argent entre ou sort : jamais 0 ni moins, et sous le nom de qui l'écrit. */
const argent =
  (auteur?: string): Droit =>
  (qui, d) =>
    unMontant(d['montant']) && (!auteur || d[auteur] === qui.uid);

/** Un mois se paie une fois par exercice : son id en répond, et ne se choisit pas. */
const aSonId: Droit = (qui, d, id) => {
  const cotisation = d as unknown as Cotisation;
  const { groupeId = '', date, mois } = cotisation;
  if (!date || !mois) return false;
  const garde = (autre: string) => {
    const fiche = qui.document('cotisations', autre) as unknown as Cotisation;
    return fiche.date ? fiche : null;
  };
  const debut = debutAnneeDe(qui.document('groupes', groupeId));
  if (id === idAEnregistrer(cotisation, garde, new Date(), debut)) return true;
  // L'appareil n'a pas encore appris que l'année du groupe commence un autre mois.
  throw new Refus(409, 'change', 'Ces informations viennent de changer : réessayez');
};

/** Les participations de même contenu ensemble : deux fois la même font deux fois l'argent. */
const participations = (d: Champs): Map<string, unknown[]> => {
  const recues = d['contributions'];
  return Map.groupBy(Array.isArray(recues) ? (recues as unknown[]) : [], empreinte);
};
/** Combien `d` en a de plus que `deja`. */
const enPlus = (deja: Map<string, unknown[]>, marque: string, recues: unknown[]): number =>
  recues.length - (deja.get(marque)?.length ?? 0);

/** Chaque participation qui s'ajoute est écrite par celui qui l'a reçue. */
const sesParticipations = (
  qui: Appelant,
  deja: Map<string, unknown[]>,
  toutes: Map<string, unknown[]>,
): boolean =>
  [...toutes].every(
    ([marque, recues]) =>
      enPlus(deja, marque, recues) <= 0 ||
      recues.every((recue) => estParticipation(recue) && argent('tresorierId')(qui, recue, '')),
  );

/** Une participation reçue ne se retire que par un administrateur. */
const modifierEvenement: DroitDeModifier = (qui, avant, apres, id) => {
  if (!dAvantEtApres(gerants)(qui, avant, apres, id)) return false;
  const [deja, restent] = [participations(avant), participations(apres)];
  if (!sesParticipations(qui, deja, restent)) return false;
  const retirees = [...deja].some(([m, recues]) => enPlus(restent, m, recues) > 0);
  return qui.role === 'admin' || !retirees;
};

const marquerLu: DroitDeModifier = (qui, avant, apres, id) =>
  sien(qui, avant, id) && seulement(champsChanges(avant, apres), ['lu', 'luLe']);

/** Un responsable dit ce qu'il a vu lui-même. */
const marquerVu: DroitDeModifier = (qui, avant, apres, id) => {
  const vus = (d: Champs) => (Array.isArray(d['vuPar']) ? (d['vuPar'] as unknown[]) : []);
  return (
    responsables(qui, avant, id) &&
    seulement(champsChanges(avant, apres), ['vuPar']) &&
    isDeepStrictEqual(new Set(vus(apres)), new Set([...vus(avant), qui.uid]))
  );
};

/** Les responsables d'un groupe comptent ces fiches : celles d'ailleurs n'y ont pas leur place. */
const chezSoi: Droit = (qui, d) => !d['groupeId'] || qui.estDe(d['groupeId']);
const ADRESSES_MAX = 300;

const parSoi: Droit = (qui, d, id) => gerants(qui, d, id) && d['par'] === qui.uid;

const groupeDuMdp = (id: string) => ({ groupeId: /^groupe_(.+)$/.exec(id)?.[1] });

export const DROITS: Readonly<Record<NomCollection, Ligne>> = {
  // Les comptes et leurs appareils
  sessions: {
    lire: ou(soi, (qui, d) => qui.administre(d['uid'])),
    creer: soi,
    modifier: (qui, avant, apres) =>
      avant['uid'] === apres['uid'] &&
      avant['appareilId'] === apres['appareilId'] &&
      (soi(qui, avant, '') || qui.administre(avant['uid'])),
    supprimer: soi,
  },
  parametres: { lire: tous },
  reglagesCompte: {
    lire: sienParId,
    creer: sienParId,
    modifier: (qui, _a, _b, id) => id === qui.uid,
  },
  jetonsPush: {
    lire: ou(soi, gerants),
    // Les responsables comptent qui recevra une alerte ; l'adresse elle-même la détournerait.
    montrer: ['groupeId', 'membreId'],
    creer: et(soi, sien, chezSoi, (qui) => qui.nombre('jetonsPush') < ADRESSES_MAX),
    // L'appareil change de mains : seul celui qui connaît son adresse le tient.
    modifier: (qui, avant, d, id) =>
      et(soi, sien, chezSoi)(qui, d, id) &&
      (soi(qui, avant, id) || (!!avant['token'] && avant['token'] === d['token'])),
    supprimer: soi,
  },
  diagnosticsPush: {
    lire: sienParId,
    creer: sienParId,
    modifier: (qui, _a, _b, id) => id === qui.uid,
  },

  // Le groupe et ses personnes
  groupes: {
    lire: (qui, d, id) => qui.estDe(id) || (!!d['clientUid'] && d['clientUid'] === qui.clientUid),
    modifier: modifierGroupe,
  },
  clients: { lire: (qui, _, id) => qui.voitTout && qui.clients.has(id) },
  members: {
    lire: ou(sienParId, (qui, d) => qui.actif && qui.estDe(d['groupeId'])),
    creer: creerMembre,
    modifier: modifierMembre,
  },
  admins: {
    lire: ou(sienParId, (qui, d) => qui.voitTout && qui.clients.has(d['clientUid'] as string)),
    creer: nommerAdmin,
    modifier: modifierAdmin,
    supprimer: gereAdmin,
  },
  identifiants: {
    lire: gerants,
    creer: et(gerants, idDuGroupe('', '__')),
    modifier: dAvantEtApres(gerants),
    supprimer: gerants,
  },
  motsDePasse: {
    lire: (qui, _, id) => (id === ID_DEFAUT ? qui.gere : gerants(qui, groupeDuMdp(id), id)),
    creer: (qui, _, id) => administrateurs(qui, groupeDuMdp(id), id),
    modifier: (qui, _a, _b, id) => administrateurs(qui, groupeDuMdp(id), id),
    // Un membre peut porter cet id ; le mot de passe de tous les groupes ne s'efface pas avec lui.
    supprimer: (qui, _, id) => id !== ID_DEFAUT && !groupeDuMdp(id).groupeId && qui.administre(id),
  },
  demandesMdp: { lire: gerants },
  commissions: { lire: duGroupe, creer: gerants },
  journal: { lire: responsables, creer: parSoi },
  iconesGroupe: {
    lire: duGroupe,
    creer: et(gerants, idDuGroupe('', '-')),
    modifier: dAvantEtApres(gerants),
    supprimer: gerants,
  },

  // L'argent
  cotisations: {
    lire: ou(responsables, sien, desLies),
    creer: et(gerants, argent('tresorierId'), aSonId),
    supprimer: administrateurs,
  },
  entrees: { lire: responsables, creer: et(gerants, argent('par')), supprimer: administrateurs },
  depenses: { lire: responsables, creer: et(gerants, argent()), supprimer: administrateurs },
  paiements: { lire: ou(sien, gerants) },
  preuvesPaiement: {
    lire: (qui, _, id) => ou(sien, gerants)(qui, qui.document('paiements', id), id),
  },
  recus: { lire: ou(sien, responsables) },
  tontines: { lire: duGroupe },
  prets: { lire: ou(sien, responsables) },

  // Les événements et les messages
  evenements: {
    lire: duGroupe,
    creer: et(gerants, (qui, d) => sesParticipations(qui, new Map(), participations(d))),
    modifier: modifierEvenement,
    supprimer: administrateurs,
  },
  affichesEvenements: {
    lire: duGroupe,
    // L'affiche a l'id de son événement, créé avec elle ou avant.
    creer: et(gerants, (qui, d, id) =>
      [undefined, d['groupeId']].includes(qui.document('evenements', id)['groupeId']),
    ),
    modifier: dAvantEtApres(gerants),
    supprimer: gerants,
  },
  rappels: {
    lire: ou(sien, responsables),
    creer: et(gerants, aUnDesSiens),
    modifier: marquerLu,
    supprimer: administrateurs,
  },
  rappelsEnvois: { lire: duGroupe, creer: gerants, supprimer: administrateurs },
  messagesEnvoyes: {
    lire: responsables,
    creer: parSoi,
    modifier: marquerVu,
    supprimer: administrateurs,
  },

  // L'espace personnel
  financesPerso: {
    lire: responsables,
    creer: administrateurs,
    modifier: dAvantEtApres(administrateurs),
    supprimer: administrateurs,
  },
  business: {
    lire: (qui, _, id) => responsables(qui, { groupeId: id }, id),
    creer: (qui, _, id) => administrateurs(qui, { groupeId: id }, id),
    modifier: (qui, _a, _b, id) => administrateurs(qui, { groupeId: id }, id),
  },
  operationsBusiness: {
    lire: responsables,
    creer: administrateurs,
    modifier: dAvantEtApres(administrateurs),
    supprimer: administrateurs,
  },
};

const ligneDe = (collection: string): Ligne | undefined =>
  Object.hasOwn(DROITS, collection) ? DROITS[collection as NomCollection] : undefined;

/** Un document qui n'existe pas ne dit rien de personne : chacun peut apprendre son absence. */
export function peutLire(
  qui: Appelant,
  collection: string,
  id: string,
  champs: Champs | null,
): boolean {
  const ligne = ligneDe(collection);
  return ligne !== undefined && (champs === null || ligne.lire(qui, champs, id));
}

/** Une requête est permise quand tout document qu'elle peut trouver l'est. */
export function peutChercher(qui: Appelant, spec: SpecListe): boolean {
  const ligne = ligneDe(spec.collection);
  if (!ligne) return false;
  const fiches = fichesPossibles(spec);
  // Chercher ou ranger selon un champ caché finirait par le dire.
  const lus = [...(spec.filtres ?? []), ...(spec.orderBy ?? []).map((o) => [o].flat())];
  const visibles = [...(ligne.montrer ?? []), ...CHAMPS_CLES];
  const cherche =
    !ligne.montrer ||
    fiches.every((champs) => soi(qui, champs, '')) ||
    lus.every(([champ]) => visibles.includes(String(champ)));
  return cherche && fiches.every((champs) => ligne.lire(qui, champs, ''));
}

/** Ce que `qui` voit de ce document, dont la lecture lui est permise. */
export function partVisible(qui: Appelant, collection: string, champs: Champs): Champs {
  const montrer = ligneDe(collection)?.montrer;
  if (!montrer || soi(qui, champs, '')) return champs;
  return Object.fromEntries(montrer.map((nom) => [nom, champs[nom]]));
}

/** Cette collection ne se montre pas entière à tous ceux qui la lisent. */
export const estVoilee = (collection: string): boolean => !!ligneDe(collection)?.montrer;

/** Les champs indexés que les filtres fixent, une fiche par combinaison de leurs valeurs. */
function fichesPossibles({ filtres = [] }: SpecListe): Champs[] {
  let fiches: Champs[] = [{}];
  for (const [champ, operateur, valeur] of filtres) {
    if (operateur === '>=' || !(CHAMPS_CLES as readonly string[]).includes(champ)) continue;
    const valeurs = operateur === 'in' ? (valeur as unknown[]) : [valeur];
    if (fiches.length * valeurs.length > 1000) throw illisible();
    fiches = fiches.flatMap((fiche) => valeurs.map((v) => ({ ...fiche, [champ]: v })));
  }
  return fiches;
}

export function exigerLecture(
  qui: Appelant,
  spec: SpecRequete,
  champs: Champs | null = null,
): void {
  const permis =
    'id' in spec ? peutLire(qui, spec.collection, spec.id, champs) : peutChercher(qui, spec);
  if (!permis) throw interdit('Vous n’avez pas accès à ces informations');
}

/** Le contrôle que l'application fait passer à chaque document de ses lots. */
export function exigerEcriture(qui: Appelant, { collection, id, avant, apres }: Changement): void {
  // La forme d'abord : les droits lisent ces champs, et un texte sans fin les y tiendrait longtemps.
  const refuse = apres && champRefuse(collection, avant ?? {}, apres);
  const forme = refuse && formeDe(collection, refuse);
  const tropLong = forme && phraseTropLong(refuse, apres[refuse], forme);
  // Ses droits n'y sont pour rien : l'application le dirait à la place de la vraie raison.
  if (tropLong) throw new Refus(400, 'trop-long', tropLong);
  if (refuse) throw interdit(`Action refusée : le champ « ${refuse} » ne s’écrit pas ainsi`);
  const ligne = ligneDe(collection);
  const permis = !apres
    ? ligne?.supprimer?.(qui, avant ?? {}, id)
    : !avant
      ? ligne?.creer?.(qui, apres, id)
      : ligne?.modifier?.(qui, avant, apres, id);
  if (!permis) throw interdit();
}
