// Relier au compte ouvert, ou à celui d'une personne confiée, un compte tenu dans un autre groupe.
import type { Membre } from '../../commun/regles/enregistrements.ts';
import type { Appelant } from '../appelant.ts';
import { exigerMdpActuel, reconnaitre, refusDEntrer } from '../connexion.ts';
import type { Appel } from '../fonction.ts';
import { texte } from '../lecture.ts';
import { attendPremierMdp, poserMdp } from '../mdp/poser.ts';
import { lirePersonne } from '../mdp/retrouver.ts';
import { interdit, Refus } from '../refus.ts';
import {
  aucunCompte,
  dejaProuve,
  dejaRelie,
  estRelie,
  exigerPersonneLiee,
  lirePreuve,
  trouverAilleurs,
  type Ailleurs,
} from './ailleurs.ts';
import { comptesDe, relierComptes } from './personne.ts';

interface Lien {
  lie: true;
  uid: string;
}

/** Un compte relié prend le mot de passe de l'appelant : il lui en faut un à lui. */
export function exigerMdpChoisi(appel: Appel, { uid }: Appelant): void {
  if (!attendPremierMdp(appel, uid)) return;
  throw new Refus(403, 'mdp-provisoire', 'Choisissez d’abord votre propre mot de passe.');
}

/** Le code reçu a montré le compte ; le mot de passe actuel confirme, et devient le sien. */
export async function rejoindreParPreuve(appel: Appel, moi: Appelant): Promise<Lien> {
  await exigerMdpActuel(appel, moi, texte(appel.corps, 'mdp'));
  // Lue après : nommée pendant ce contrôle, la personne n'a peut-être plus le contact qui la montrait.
  const cible = lirePreuve(appel, moi, texte(appel.corps, 'preuve'));
  const { fiche } = lirePersonne(appel.magasin, cible);
  const refus = refusDEntrer(appel.comptes, fiche);
  if (refus) throw refus;
  // Relié depuis que le code est parti, il amènerait des comptes que le code n'a pas montrés.
  if (estRelie(appel, fiche) && !comptesDe(appel, moi.uid).has(cible)) throw dejaRelie();
  return lier(appel, moi, moi.uid, cible, true);
}

export async function rejoindreParMdp(appel: Appel, moi: Appelant): Promise<Lien> {
  const { corps, comptes } = appel;
  const pour = texte(corps, 'pour');
  if (pour) exigerPersonneLiee(appel, moi, pour);
  const ici = pour || moi.uid;
  // Un numéro de famille mène aussi à l'appelant : ses comptes ne passent pas à la personne confiée.
  const ailleurs = trouverAilleurs(appel, ici, pour ? comptesDe(appel, moi.uid) : undefined);
  if (!ailleurs) throw aucunCompte();
  const [premier] = ailleurs.personnes;
  // La même demande, renvoyée après une réponse perdue.
  if (comptesDe(appel, ici).has(premier.id)) return { lie: true, uid: premier.id };
  // Le compte à relier ouvrirait le sien, et un responsable choisit qui est confié à qui.
  if (pour && (comptesDe(appel, pour).size > 1 || !attendPremierMdp(appel, pour))) {
    throw interdit('Cette personne se connecte déjà elle-même : elle ajoute ce groupe elle-même.');
  }

  const mdp = texte(corps, 'mdp');
  if (!mdp && (pour || !dejaProuve(appel, moi, premier))) {
    if (estRelie(appel, premier)) throw dejaRelie();
    throw codeRequis();
  }
  const cible = mdp ? await exigerMdpDuGroupe(appel, ailleurs, mdp) : premier;
  const hache = comptes.compte(cible.id)?.mdp;
  const sansMdp = attendPremierMdp(appel, cible.id);
  if (sansMdp) {
    const actuel = texte(corps, 'mdpActuel');
    if (!actuel) {
      throw new Refus(403, 'mdp-actuel-requis', 'Indiquez aussi votre mot de passe actuel.');
    }
    await exigerMdpActuel(appel, moi, actuel);
  }
  // La même, que le navigateur a refaite pendant que la première finissait.
  if (comptesDe(appel, ici).has(cible.id)) return { lie: true, uid: cible.id };
  // Nommée pendant ces contrôles, l'une ou l'autre est repartie à neuf : ils n'ouvrent plus son compte.
  if (pour) exigerPersonneLiee(appel, moi, pour);
  const encore = mdp ? comptes.compte(cible.id)?.mdp === hache : dejaProuve(appel, moi, cible);
  if (!encore) throw codeRequis();
  return lier(appel, moi, ici, cible.id, sansMdp || !pour);
}

const codeRequis = () =>
  new Refus(403, 'mdp-groupe-requis', 'Montrez que ce compte est à vous : demandez un code.');

async function exigerMdpDuGroupe(
  appel: Appel,
  { groupe, personnes }: Ailleurs,
  mdp: string,
): Promise<Membre> {
  const saisie = texte(appel.corps, 'identifiant');
  const cible = await reconnaitre(appel, groupe, saisie, personnes, mdp);
  if (cible) return cible;
  throw new Refus(
    403,
    'auth/invalid-credential',
    'Ce n’est pas le mot de passe de ce compte dans ce groupe.',
  );
}

/** `avecMonMdp` : le compte relié prend le mot de passe de l'appelant. */
function lier(appel: Appel, moi: Appelant, ici: string, cible: string, avecMonMdp: boolean): Lien {
  const { magasin, comptes } = appel;
  return magasin.transaction(() => {
    // Nommé pendant le contrôle des mots de passe, il n'a plus le sien.
    exigerMdpChoisi(appel, moi);
    const hache = (uid: string) => comptes.compte(uid)?.mdp ?? '';
    if (avecMonMdp) poserMdp(appel, cible, hache(moi.uid), moi.s);
    // Une personne confiée, jamais venue, entre ici avec le mot de passe de son autre groupe.
    if (attendPremierMdp(appel, ici)) poserMdp(appel, ici, hache(cible), moi.s);
    relierComptes(appel, ici, cible);
    return { lie: true, uid: cible };
  });
}
