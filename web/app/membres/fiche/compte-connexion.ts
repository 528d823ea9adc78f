import { aRefuse } from '@commun/donnees/cle-envoi';
import type { ClientDonnees } from '@commun/donnees/client-donnees';
import { ErreurApi, enErreurApi, mdpRefuse } from '@commun/donnees/erreur-api';
import { type Methode, transmettre } from '@commun/donnees/transport';
import type { DonneesDe, Ecriture } from '@commun/regles/collections';
import { type Champs, EFFACER_CHAMP, HEURE_SERVEUR } from '@commun/regles/documents';
import { cleIdentifiant } from '@commun/regles/personnes/identite';
import type { FicheNouvelle } from './brouillon';

interface CompteOuvert {
  uid: string;
  email?: string;
  jeton: string;
}

/**
 * Crée le compte de connexion d'un membre et sa fiche ; rend son uid. Redemandée avec la même adresse
 * interne après une réponse perdue, elle finit la même création : il n'y a jamais deux membres.
 * `ligne` : celle du journal, qui s'écrit avec la fiche.
 */
export async function creerCompteMembre(
  k: ClientDonnees,
  fiche: FicheNouvelle,
  mdp: string,
  ligne: readonly Ecriture[] = [],
): Promise<string> {
  const { emailAuth, groupeId, identifiant } = fiche;
  const data = { ...fiche, mdpProvisoire: true };
  const cle = identifiant ? cleIdentifiant(identifiant, groupeId) : '';
  if (cle) await exigerLibre(k, cle, emailAuth);
  let compte: CompteOuvert;
  try {
    compte = await k.appel('POST', '/api/auth/creer', { email: emailAuth, mdp });
  } catch (cause) {
    if (enErreurApi(cause).code !== 'auth/email-already-exists') throw cause;
    compte = await reprendre(k, emailAuth, mdp);
    await finir(k, compte.uid, data, ligne);
    await indexer(k, cle, compte, fiche);
    return compte.uid;
  }
  try {
    await ecrireFiche(k, compte.uid, data, ligne);
  } catch (cause) {
    // Sans réponse, la fiche est peut-être écrite : le compte reste, le prochain essai le reprendra.
    if (aRefuse(cause)) await supprimer(k, compte.jeton);
    throw cause;
  }
  await indexer(k, cle, compte, fiche);
  return compte.uid;
}

async function exigerLibre(k: ClientDonnees, cle: string, email: string): Promise<void> {
  const { exists, data } = await k.lire('identifiants', cle);
  if (!exists || data['email'] === email) return;
  throw new ErreurApi('identifiant-pris', 'Cet identifiant est déjà utilisé par un autre compte');
}

/** Écrit une fiche qui n'existe pas encore. Sans réponse, redemande, puis regarde si elle est là. */
async function ecrireFiche(
  k: ClientDonnees,
  id: string,
  data: DonneesDe<'members'>,
  ligne: readonly Ecriture[],
): Promise<void> {
  const ecrire = () =>
    k.ecrire([{ collection: 'members', id, type: 'set', creer: true, data }, ...ligne]);
  try {
    await ecrire();
  } catch (cause) {
    if (aRefuse(cause)) throw cause;
    try {
      await ecrire();
    } catch (encore) {
      if (!(await k.lire('members', id)).exists) throw encore;
    }
  }
}

/** L'adresse a déjà un compte : celui d'un essai d'avant, qui n'a pas pu finir. */
async function reprendre(k: ClientDonnees, email: string, mdp: string): Promise<CompteOuvert> {
  const essayer = async (essai: string): Promise<CompteOuvert | null> => {
    if (!essai) return null;
    try {
      return await direct<CompteOuvert>(k, 'POST', '/api/auth/connexion', { email, mdp: essai });
    } catch (cause) {
      if (mdpRefuse(cause)) return null;
      throw cause;
    }
  };
  const compte = await essayer(mdp);
  if (compte) return compte;
  const defaut = await lireMdp(k, ID_DEFAUT);
  const ancien = defaut === mdp ? null : await essayer(defaut);
  if (ancien) {
    const corps = { actuel: defaut, nouveau: mdp };
    await direct(k, 'POST', '/api/auth/mdp', corps, ancien.jeton);
    return ancien;
  }
  throw new ErreurApi(
    'compte-orphelin',
    `Un compte de connexion ${email} existe déjà sans fiche : supprimez-le dans le back-office, puis recommencez.`,
  );
}

/** L'essai d'avant a pu écrire une adresse, un accord ou une valeur que la personne a retirés depuis. */
const SANS_FACULTATIFS = { email: EFFACER_CHAMP, whatsapp: EFFACER_CHAMP, champs: EFFACER_CHAMP };

/** Donne sa fiche au compte repris ; celle que l'essai d'avant a écrite reçoit ce qui fut corrigé depuis. */
async function finir(
  k: ClientDonnees,
  id: string,
  data: DonneesDe<'members'>,
  ligne: readonly Ecriture[],
): Promise<void> {
  const [membre, admin] = await Promise.all([k.lire('members', id), k.lire('admins', id)]);
  if (admin.exists || (membre.exists && membre.data['emailAuth'] !== data['emailAuth'])) {
    throw new ErreurApi('email-already-in-use', 'Ce matricule existe déjà');
  }
  if (membre.exists) {
    const corrige = { ...SANS_FACULTATIFS, ...data };
    await k.ecrire([{ collection: 'members', id, type: 'update', data: corrige }]);
  } else await ecrireFiche(k, id, data, ligne);
}

/** Sans cet index, le membre entre encore par son numéro ou son adresse : son échec n'annule rien. */
async function indexer(
  k: ClientDonnees,
  cle: string,
  { uid, email }: CompteOuvert,
  { emailAuth, groupeId }: FicheNouvelle,
): Promise<void> {
  if (!cle) return;
  const data = { email: email ?? emailAuth, uid, groupeId, majLe: HEURE_SERVEUR };
  await k
    .ecrire([{ collection: 'identifiants', id: cle, type: 'set', data }])
    .catch(() => undefined);
}

async function supprimer(k: ClientDonnees, jeton: string): Promise<void> {
  // Resté là, le compte ne sert à personne : le prochain essai le reprendra.
  await direct(k, 'DELETE', '/api/auth/moi', undefined, jeton).catch(() => undefined);
}

/** Une demande au nom du nouveau compte : la session du responsable n'y touche pas. */
async function direct<T>(
  k: ClientDonnees,
  methode: Methode,
  chemin: string,
  corps?: Champs,
  jeton?: string,
): Promise<T> {
  try {
    return (await transmettre(methode, k.url(chemin), { corps, jeton })) as T;
  } catch (cause) {
    const { code } = enErreurApi(cause);
    throw code === 'reseau' ? new ErreurApi('reseau', 'Pas de connexion au serveur') : cause;
  }
}

// ——— Le mot de passe de départ

/** Celui de la mise en ligne, pour les groupes qui n'ont pas le leur. */
const ID_DEFAUT = 'defaut';

async function lireMdp(k: ClientDonnees, id: string): Promise<string> {
  const { data } = await k.lire('motsDePasse', id).catch(() => {
    throw new ErreurApi(
      'reseau',
      'Mot de passe par défaut du groupe illisible (connexion) : réessayez dans un instant.',
    );
  });
  return typeof data['mdp'] === 'string' ? data['mdp'] : '';
}

/** Le mot de passe de départ que reçoit chaque nouveau membre du groupe. */
export async function lireMdpGroupe(k: ClientDonnees, groupeId: string): Promise<string> {
  const mdp = (await lireMdp(k, `groupe_${groupeId}`)) || (await lireMdp(k, ID_DEFAUT));
  if (mdp) return mdp;
  throw new ErreurApi(
    'mdp-absent',
    'Ce groupe n’a pas de mot de passe de départ : donnez-lui-en un dans Réglages › Infos du groupe',
  );
}
