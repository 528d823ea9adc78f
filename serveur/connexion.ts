// L'entrée par le matricule du groupe, un numéro ou un e-mail, et le mot de passe.
import type { Champs } from '../commun/regles/documents.ts';
import type { Groupe, Membre } from '../commun/regles/enregistrements.ts';
import { chercherPersonnes, estArchive, groupeParCode } from './annuaire.ts';
import { appareilsConnus, estConnu } from './appareils-connus.ts';
import type { Appelant } from './appelant.ts';
import { pardonnerCodesFaux } from './codes-verrou.ts';
import { exigerTempsDeLire, type Comptes, type SessionOuverte } from './comptes.ts';
import { noterInconnu, questionsEpuisees } from './freins.ts';
import { texte } from './lecture.ts';
import type { Limiteur } from './limiteur.ts';
import type { Magasin } from './magasin.ts';
import { refusDuDepart } from './mdp/depart.ts';
import { Refus } from './refus.ts';

interface Acces {
  magasin: Magasin;
  comptes: Comptes;
  limiteur: Limiteur;
  /** Adresse réseau de la demande. */
  origine: string;
}

const CHAMPS_PROFIL = [
  'prenom',
  'nom',
  'tel',
  'indicatif',
  'email',
  'identifiant',
  'matricule',
  'adminId',
  'mdpProvisoire',
  'clientUid',
  'proprietaire',
  'groupeId',
];

/** Jamais 401 : l'application y verrait la fin de la session déjà ouverte. */
const refuser = (code: string, message: string, statut = 403) => new Refus(statut, code, message);

export function trouverGroupe(magasin: Magasin, code: string): Groupe {
  if (!code.trim()) throw refuser('groupe-requis', 'Indiquez le matricule de votre groupe', 400);
  const groupe = groupeParCode(magasin, code);
  if (!groupe) throw refuser('groupe-inconnu', 'Matricule du groupe inconnu');
  if (estArchive(groupe)) {
    throw refuser(
      'groupe-archive',
      'Ce groupe a été supprimé : il n’est plus possible de s’y connecter',
    );
  }
  return groupe;
}

/** Pourquoi cette personne n'entre pas, même avec le bon mot de passe ; `null` : elle entre. */
export function refusDEntrer(comptes: Comptes, personne: Membre): Refus | null {
  const fiche: Champs = { ...personne };
  const etat = comptes.compte(personne.id)?.etat;
  if (personne.supprime || fiche['suppressionCompte'] || etat === 'supprime') {
    return refuser(
      'compte-archive',
      'Ce compte a été supprimé : il n’est plus possible de s’y connecter',
    );
  }
  if (fiche['adhesionAttente']) {
    return refuser(
      'adhesion-attente',
      'Un responsable du groupe doit d’abord accepter votre inscription',
    );
  }
  if (personne.quitte || etat === 'desactive') {
    return refuser('compte-desactive', 'Ce compte a été désactivé');
  }
  return null;
}

/** `appareil` : connu de la personne, il a ses propres essais. */
const essaisDe = (uid: string, appareil = ''): string =>
  `entrer/${uid}${appareil && `/${appareil}`}`;

/** La personne vient de choisir son mot de passe : les essais de l'ancien ne la retiennent plus. */
export function pardonnerEssais(
  { magasin, limiteur }: Pick<Acces, 'magasin' | 'limiteur'>,
  uid: string,
): void {
  for (const appareil of ['', ...appareilsConnus(magasin, uid)]) {
    limiteur.oublier(essaisDe(uid, appareil));
  }
}

/**
 * Toute une famille entre par le même numéro : l'essai de l'un n'est pas un échec des autres. Mais qui
 * ouvre des comptes à volonté, un par mot de passe à essayer, ne se fait pas rendre les siens sans fin.
 */
function rendreEssais(limiteur: Limiteur, essais: readonly string[]): void {
  for (const cle of essais) {
    const rendus = `rendu/${cle}`;
    if (limiteur.epuise(rendus)) continue;
    limiteur.noterEchec(rendus);
    limiteur.rendre(cle);
  }
}

/**
 * Celle de ces personnes dont c'est le mot de passe, si elle peut entrer. Les essais se comptent par
 * personne : un numéro s'écrit de mille façons.
 */
export async function reconnaitre(
  acces: Pick<Acces, 'magasin' | 'comptes' | 'limiteur'> & { appareil?: string },
  groupe: Groupe,
  saisie: string,
  personnes: readonly Membre[],
  mdp: string,
  refusDeCeMdp: typeof refusDuDepart = refusDuDepart,
): Promise<Membre | null> {
  const { magasin, comptes, limiteur, appareil = '' } = acces;
  const inconnu = `${groupe.id}/${saisie.toLowerCase().slice(0, 100)}`;
  const siens = ({ id }: Membre) => essaisDe(id, estConnu(magasin, id, appareil) ? appareil : '');
  // Celui qui partage le numéro d'une personne retenue entre quand même.
  const retenues = personnes.filter((p) => limiteur.epuise(siens(p)));
  const joignables = personnes.filter((p) => !retenues.includes(p));
  const essais = personnes.length ? joignables.map(siens) : [essaisDe(inconnu)];
  exigerTempsDeLire();
  limiteur.essayer(essais);
  let refus: Refus | null = null;
  for (const personne of joignables) {
    if (!(await comptes.verifierMdp(personne.id, mdp))) continue;
    // Revenu par une invitation, un ancien membre a souvent gardé son numéro et son mot de passe.
    const ferme = refusDEntrer(comptes, personne) ?? refusDeCeMdp(magasin, personne, mdp);
    if (!ferme) {
      // Les autres gardent leurs propres essais manqués. Celui-ci aussi en est un pour eux quand la
      // personne vient de changer son mot de passe : elle essaierait ainsi le leur, sans limite.
      const recent = comptes.mdpRecent(personne.id, limiteur.pauseMs);
      if (!recent) rendreEssais(limiteur, essais);
      limiteur.oublier(siens(personne));
      return personne;
    }
    refus ??= ferme;
  }
  if (refus) throw refus;
  for (const p of retenues) limiteur.verifier(siens(p));
  // Une personne inconnue coûte le même temps qu'un mauvais mot de passe.
  if (!personnes.length) await comptes.verifierMdp('', mdp);
  return null;
}

export async function connecter(acces: Acces, corps: Champs): Promise<SessionOuverte> {
  try {
    return await entrer(acces, corps);
  } catch (erreur) {
    if (!(erreur instanceof Refus) || !DISENT_QUI_EXISTE.includes(erreur.code)) throw erreur;
    if (!questionsEpuisees(acces)) {
      if (erreur.code === 'groupe-inconnu') noterInconnu(acces);
      throw erreur;
    }
    // Tout un quartier sort par la même adresse : passé trop de matricules inconnus, ces refus se
    // ressemblent, jusqu'au temps qu'ils prennent et aux essais qu'ils comptent. Un bon mot de passe entre.
    if (erreur.code !== MDP_FAUX) {
      const groupe = { id: texte(corps, 'code').trim().toUpperCase().slice(0, 100) };
      await reconnaitre(acces, groupe, texte(corps, 'id').trim(), [], texte(corps, 'mdp'));
    }
    throw refuser(
      'invalid-credential',
      'Matricule du groupe, téléphone, e-mail ou mot de passe incorrect',
    );
  }
}

const MDP_FAUX = 'auth/invalid-credential';
const DISENT_QUI_EXISTE = ['groupe-inconnu', 'groupe-archive', MDP_FAUX];

async function entrer(acces: Acces, corps: Champs): Promise<SessionOuverte> {
  const { magasin, comptes } = acces;
  const groupe = trouverGroupe(magasin, texte(corps, 'code'));
  const saisie = texte(corps, 'id').trim();
  const personnes = chercherPersonnes(magasin, groupe, saisie);
  const depuis = { ...acces, appareil: texte(corps, 'appareilId') };
  const personne = await reconnaitre(depuis, groupe, saisie, personnes, texte(corps, 'mdp'));
  if (!personne) {
    throw refuser(MDP_FAUX, 'Téléphone, e-mail ou mot de passe incorrect');
  }
  pardonnerCodesFaux(magasin, personne.id);
  return comptes.ouvrir(personne.id, groupe.id);
}

export function profil({ uid, fiche }: Appelant): { uid: string; profil: Champs } {
  const champs = CHAMPS_PROFIL.filter((nom) => nom in fiche).map((nom) => [nom, fiche[nom]]);
  return { uid, profil: Object.fromEntries(champs) as Champs };
}

/** Le mot de passe de ce compte, que la personne connectée vient de redire. */
export async function mdpActuelJuste(
  { comptes, limiteur }: Pick<Acces, 'comptes' | 'limiteur'>,
  uid: string,
  mdp: string,
): Promise<boolean> {
  const essais = `redire/${uid}`;
  exigerTempsDeLire();
  limiteur.essayer([essais]);
  const juste = await comptes.verifierMdp(uid, mdp);
  if (juste) limiteur.oublier(essais);
  return juste;
}

/** La personne connectée redit son mot de passe avant un geste qui engage son compte. */
export async function exigerMdpActuel(
  acces: Pick<Acces, 'comptes' | 'limiteur'>,
  { uid }: Appelant,
  mdp: string,
): Promise<void> {
  if (await mdpActuelJuste(acces, uid, mdp)) return;
  throw mdpFaux();
}

export const mdpFaux = () => refuser(MDP_FAUX, 'Mot de passe actuel incorrect', 401);
