// Un groupe et son premier responsable, créés ensemble : par un visiteur, ou par un compte déjà ouvert.
import type { Champs } from '../../commun/regles/documents.ts';
import {
  genererIdentifiant,
  identifiantConnexion,
  lireEmail,
} from '../../commun/regles/personnes/identite.ts';
import {
  erreursCreation,
  nombreMembres,
  slugIdentifiant,
  valeursCreation,
  type ValeursCreation,
} from '../../commun/regles/acces/inscription.ts';
import { jourLimiteDe } from '../../commun/regles/mois/mois.ts';
import { numeroComplet } from '../../commun/regles/personnes/telephone.ts';
import { idAleatoire } from '../../commun/regles/textes/id-aleatoire.ts';
import { estFiche } from '../champs.ts';
import { hacherMdp } from '../comptes.ts';
import { mdpActuelJuste } from '../connexion.ts';
import { compteTenu, creerGroupe, lireGroupeDemande } from '../creation-groupe.ts';
import { exigerHumain } from '../freins.ts';
import { texte } from '../lecture.ts';
import { illisible, Refus } from '../refus.ts';
import type { Appel, Methodes } from '../fonction.ts';

/** Aucun droit n'ouvre cette collection : elle n'appartient qu'au serveur. */
const COLLECTION = 'inscriptions';
/**
 * Applies to each text of the groupe and admin forms, before their values are interpreted.
 */
const MAX_CHAMP = 300;

const refuser = (message: string) => new Refus(400, 'saisie-refusee', message);

export const inscription: Methodes = {
  GET: ({ turnstile }) => ({ turnstile }),

  async POST(appel) {
    exigerHumain(appel);
    const { magasin, corps } = appel;
    // A field a person leaves blank, and that the tests fill to play a robot; any text in it ends
    // the request.
    if (texte(corps, 'site_web')) {
      throw refuser('Votre demande n’a pas pu être lue : rechargez la page et recommencez.');
    }
    const memeCompte = corps['memeCompte'] === true;
    const valeurs = lireValeurs(corps);
    // Only the first error is reported, even when several fields are wrong.
    const [erreur] = erreursCreation(valeurs, { memeCompte });
    if (erreur) throw refuser(erreur.message);
    const groupe = {
      ...lireGroupeDemande(magasin, champ(corps, 'groupe')),
      jourLimite: jourLimiteDe(valeurs),
      /** Ce que le responsable annonce ; les membres s'ajoutent ensuite. */
      membresPrevus: nombreMembres(valeurs),
    };
    // Neither branch writes anything yet: ouvrir is a promise to open the account, kept inside the
    // transaction only if the sign-up proves new.
    const { qui, identifiant, ouvrir } = memeCompte
      ? compteOuvert(appel, valeurs)
      : await nouveauVenu(appel, valeurs);

    const { t0 } = corps;
    // t0 becomes part of a document id, so null, a text or a fraction is refused instead of being
    // converted.
    if (!Number.isSafeInteger(t0)) throw illisible();
    // For t0 1773136800000 and an account u1 the id is 1773136800000_u1; a visitor's complete
    // phone number takes the place of u1.
    const id = `${Number(t0)}_${qui}`;
    const uid = texte(magasin.champs(COLLECTION, id) ?? {}, 'uid');
    // A visitor who resends must know the password of the account created the first time, since t0
    // and a phone number prove nothing. With memeCompte the session has already identified the
    // person. The check is awaited, so it stays outside the transaction.
    if (uid && !memeCompte && !(await mdpActuelJuste(appel, uid, valeurs.mdp))) {
      throw new Refus(
        409,
        'deja-cree',
        'Votre groupe est déjà créé, avec le premier mot de passe choisi : remettez-le ici pour continuer.',
      );
    }
    return magasin.transaction(() => {
      // La même page, renvoyée après une réponse perdue, ne crée pas un second groupe.
      const deja = magasin.champs(COLLECTION, id);
      // Read again because two simultaneous sends can both have found nothing above; the second to
      // enter finds the first one's record here.
      if (deja) return { code: deja['code'], identifiant: deja['identifiant'] };
      // Must come after the check on deja, or a resend would leave an extra account behind.
      const proprietaire = ouvrir();
      const { code } = creerGroupe(magasin, proprietaire, groupe);
      const reponse = { code, identifiant };
      // The uid is kept for the password check of a later resend, and is not part of the answer.
      const data = { ...reponse, uid: proprietaire };
      magasin.ecrire([{ collection: COLLECTION, id, type: 'set', data }]);
      return reponse;
    });
  },
};

/**
 * Anything that is not a record becomes an empty one, so the fields read from it are simply
 * missing.
 */
const champ = (corps: Champs, nom: string): Champs => {
  const valeur = corps[nom];
  return estFiche(valeur) ? valeur : {};
};

/** La demande, remise dans la forme que l'application contrôle avant de l'envoyer. */
function lireValeurs(corps: Champs): ValeursCreation {
  const [groupe, admin] = [champ(corps, 'groupe'), champ(corps, 'admin')];
  const saisis = [...Object.values(groupe), ...Object.values(admin)];
  if (saisis.some((v) => typeof v === 'string' && v.length > MAX_CHAMP)) throw illisible();
  const lu = (nom: string) => texte(admin, nom).trim();
  const { email, erreur } = lireEmail(lu('email'));
  if (erreur) throw refuser(erreur);
  // The password is taken exactly as typed, while the names are trimmed. It also fills mdp2 below,
  // as the request carries it once.
  const [prenom, nom, mdp] = [lu('prenom'), lu('nom'), texte(admin, 'mdp')];
  return {
    ...valeursCreation(),
    type: texte(groupe, 'type'),
    nomGroupe: texte(groupe, 'nom'),
    membres: String(groupe['membres']),
    jourLimite: Number(groupe['jourLimite']),
    prenom,
    nom,
    tel: lu('tel'),
    indicatif: lu('indicatif'),
    email,
    identifiant: slugIdentifiant(lu('identifiant')) || genererIdentifiant(prenom, nom, []),
    mdp,
    mdp2: mdp,
  };
}

interface Responsable {
  /** Ce qui le distingue d'une autre personne dont la page s'est ouverte au même instant. */
  qui: string;
  identifiant: string;
  /** Rend l'uid du compte qui possédera le groupe, après l'avoir ouvert s'il le faut. */
  ouvrir: () => string;
}

/**
 * Hashing is awaited, so it is done here and not in ouvrir, which runs inside a synchronous
 * transaction.
 */
async function nouveauVenu(appel: Appel, valeurs: ValeursCreation): Promise<Responsable> {
  const mdp = await hacherMdp(valeurs.mdp);
  const { identifiant } = valeurs;
  const ouvrir = () => ouvrirCompte(appel, valeurs, { mdp });
  return { qui: numeroComplet(valeurs), identifiant, ouvrir };
}

/** Le groupe s'ajoute au compte qui en tient déjà ; un membre reçoit un compte de responsable, relié au sien. */
function compteOuvert(appel: Appel, valeurs: ValeursCreation): Responsable {
  const { appelant, refus, comptes } = appel;
  if (!appelant) {
    throw new Refus(401, refus.code, 'Votre session est fermée : reconnectez-vous pour continuer.');
  }
  const { uid, fiche } = appelant;
  // Someone who already holds an account keeps it: ouvrir just returns its uid and the identifiant
  // typed in the form is ignored.
  const tenu = compteTenu(appelant);
  if (tenu) {
    const identifiant = identifiantConnexion({ ...fiche, id: uid });
    return { qui: uid, identifiant, ouvrir: () => tenu };
  }
  // mdp is the stored form of the password, passed on as it is to the new account, which therefore
  // opens with the same one.
  const { mdp, personne } = comptes.compte(uid) ?? {};
  if (!mdp || fiche['mdpProvisoire'] === true) {
    throw new Refus(403, 'mdp-provisoire', 'Choisissez d’abord votre propre mot de passe.');
  }
  const { identifiant } = valeurs;
  return { qui: uid, identifiant, ouvrir: () => ouvrirCompte(appel, valeurs, { mdp, personne }) };
}

/**
 * Creates the account and its two documents under one uid. The new responsable is their own
 * clientUid.
 */
function ouvrirCompte(
  { magasin, comptes, horloge }: Appel,
  { prenom, nom, tel, indicatif, email, identifiant }: ValeursCreation,
  acces: { mdp: string; personne?: string },
): string {
  const uid = idAleatoire();
  comptes.creer(uid, acces);
  const contact = { prenom, nom, tel, indicatif };
  const fiche = {
    ...contact,
    email,
    identifiant,
    role: 'Administrateur',
    groupeId: null,
    clientUid: uid,
    proprietaire: true,
    mdpProvisoire: false,
    mdpMajLe: horloge.maintenant(),
  };
  magasin.ecrire([
    { collection: 'clients', id: uid, type: 'set', data: contact },
    { collection: 'admins', id: uid, type: 'set', data: fiche },
  ]);
  return uid;
}
