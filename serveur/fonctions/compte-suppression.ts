// Supprimer son compte pour un groupe : ce que la personne doit choisir, puis ce qui se passe.
import type { Groupe, Membre } from '../../commun/regles/enregistrements.ts';
import type { GroupePrincipal } from '../../commun/regles/groupe/groupe-choisi.ts';
import { libelleDuProfil } from '../../commun/regles/personnes/membres.ts';
import { nomComplet } from '../../commun/regles/personnes/noms.ts';
import { estFerme, lireGroupe, personnesDuGroupe } from '../annuaire.ts';
import { Appelant } from '../appelant.ts';
import { prevenir } from '../avis.ts';
import { exigerMdpActuel, refusDEntrer } from '../connexion.ts';
import { compteTenu } from '../creation-groupe.ts';
import { confierGroupe, fermerGroupe, laisserFiche, noterDepart } from '../depart.ts';
import { choisirPrincipal, lirePrincipal } from '../espace/personne.ts';
import { texte } from '../lecture.ts';
import { attendPremierMdp, retirerAppareils } from '../mdp/poser.ts';
import { lirePersonne } from '../mdp/retrouver.ts';
import { Refus } from '../refus.ts';
import { connecte, parAction, type Appel } from '../fonction.ts';

interface Suite extends GroupePrincipal {
  groupeNom: string;
  roleNom: string;
}

/** Ce que la personne est dans ce groupe, et ce qui l'attend si elle le quitte. */
interface Situation {
  /** `titulaire` : le groupe est au compte qu'elle tient. */
  role: 'titulaire' | 'membre' | 'aucun';
  groupe: Groupe;
  /** Qui peut recevoir le groupe. */
  candidats: Membre[];
  /** Les administrateurs qui suivent le groupe quand il change de mains. */
  administrateurs: Membre[];
  /** Ses autres groupes, tous comptes confondus. */
  suites: Suite[];
  principal: boolean;
  /** Ce compte n'a pas d'autre groupe : il se ferme. */
  dernier: boolean;
}

export const compteSuppression = parAction({
  etat(appel) {
    const { role, candidats, principal, suites } = situer(appel, connecte(appel));
    return {
      role,
      candidats: candidats.map((p) => ({
        uid: p.id,
        nom: nomComplet(p),
        role: p.clientUid ? 'admin' : 'tresorier',
      })),
      principal,
      suites,
    };
  },

  async supprimer(appel) {
    const { magasin, comptes, corps } = appel;
    const qui = connecte(appel);
    await exigerMdpActuel(appel, qui, texte(corps, 'mdp'));
    const { suite, ...depart } = magasin.transaction(() =>
      // Relu ici : pendant le contrôle du mot de passe, le groupe a pu changer de mains.
      partir(appel, new Appelant(magasin, qui)),
    );
    if (!suite) return { ...depart, suite };
    const session = await comptes.ouvrir(suite.uid, suite.groupeId);
    const code = texte(magasin.champs('groupes', suite.groupeId) ?? {}, 'code');
    return { ...depart, suite: { ...session, code } };
  },
});

function situer(appel: Appel, qui: Appelant): Situation {
  const { magasin, comptes, corps } = appel;
  const groupeId = texte(corps, 'groupeId') || qui.groupeId;
  const groupe = lireGroupe(magasin, groupeId);
  const client = compteTenu(qui);
  const tenu = !!client && groupe.clientUid === client;
  const parti = !qui.estDe(groupeId) || qui.fiche['suppressionCompte'];
  const role = parti ? 'aucun' : tenu ? 'titulaire' : 'membre';
  if (role !== 'titulaire') {
    const vide = { candidats: [], administrateurs: [], suites: [], principal: false };
    return { role, groupe, dernier: true, ...vide };
  }
  const estLui = ({ uid, groupeId: id }: GroupePrincipal) => uid === qui.uid && id === groupeId;
  const suites = groupesDe(appel, qui.uid).filter((s) => !estLui(s));
  const choisi = lirePrincipal(appel, qui.uid);
  const principal = !!choisi && estLui(choisi);
  const dernier = !suites.some((s) => s.uid === qui.uid);
  const autres = personnesDuGroupe(magasin, groupe).filter((p) => p.id !== qui.uid);
  // Un administrateur de tout le compte garde ses autres groupes : il ne suit que le dernier.
  const administrateurs = autres.filter((p) => p.clientUid && (p.groupeId === groupeId || dernier));
  const tresoriers = autres.filter((p) => !p.clientUid && p.profil === 'tresorier');
  const candidats = [...administrateurs, ...tresoriers].filter(
    (p) => p.actif !== false && !refusDEntrer(comptes, p),
  );
  return { role, groupe, candidats, administrateurs, suites, principal, dernier };
}

/** Les groupes où la personne peut continuer. */
function groupesDe({ magasin, comptes }: Appel, uid: string): Suite[] {
  return comptes.delaPersonne(uid).flatMap((compte) => {
    const { fiche } = lirePersonne(magasin, compte.uid);
    if (fiche.actif === false || refusDEntrer(comptes, fiche)) return [];
    const qui = Appelant.titulaire(magasin, compte.uid);
    return [...qui.groupes].flatMap((groupeId) => {
      const groupe = lireGroupe(magasin, groupeId);
      if (estFerme(groupe)) return [];
      const groupeNom = groupe.nom ?? '';
      return [{ uid: qui.uid, groupeId, groupeNom, roleNom: libelleDuProfil(qui.role) }];
    });
  });
}

/** Fait ce que la personne a choisi ; rend le groupe où elle continue, quand elle change de session. */
function partir(appel: Appel, qui: Appelant) {
  const { magasin, comptes, corps } = appel;
  const situation = situer(appel, qui);
  const { role, groupe, dernier } = situation;
  if (role === 'aucun') {
    throw new Refus(409, 'deja-supprime', 'Votre compte n’est plus dans ce groupe');
  }
  const suite = suiteDe(appel, qui, situation);
  noterDepart(magasin, qui, {
    groupeId: groupe.id,
    clientUid: groupe.clientUid ?? null,
    role,
    motif: texte(corps, 'motif').slice(0, 300),
    cible: texte(corps, 'cible') || null,
  });
  laisserFiche(appel, qui, groupe.id);
  if (role === 'titulaire') transmettre(appel, qui, situation);
  if (dernier) {
    if (qui.role === 'admin') {
      magasin.ecrire([{ collection: 'admins', id: qui.uid, type: 'delete' }]);
    }
    comptes.changerEtat(qui.uid, 'supprime');
    retirerAppareils(magasin, qui.uid, 'suppression');
  }
  return { role, suite, compteFerme: dernier && !suite };
}

function transmettre(appel: Appel, qui: Appelant, situation: Situation): void {
  const { groupe, candidats, administrateurs } = situation;
  const choisi = texte(appel.corps, 'cible');
  // Celui qu'elle avait choisi n'est plus responsable : elle n'a pas demandé de fermer le groupe.
  if (!candidats.length && !choisi) return fermerGroupe(appel, groupe);
  const cible = candidats.find((p) => p.id === choisi);
  if (!cible) {
    const message = choisi
      ? 'Cette personne ne gère pas le groupe : vérifiez ce qui suit avant de recommencer'
      : 'Choisissez qui gérera le groupe après vous';
    throw new Refus(409, 'cible-inconnue', message);
  }
  exigerEntre(appel, cible);
  confierGroupe(appel, groupe, cible, administrateurs);
  prevenir(appel, groupe.id, {
    a: [cible.id],
    titre: 'Le groupe est à vous',
    texte: `${qui.nom} vous a passé la clé de « ${groupe.nom ?? ''} » : reconnectez-vous pour le gérer.`,
  });
}

/**
 * Qui reçoit le groupe est entré depuis qu'il est administrateur : un numéro confirmé par erreur ne
 * l'emporte pas avec lui.
 */
function exigerEntre(appel: Appel, cible: Membre): void {
  const nom = nomComplet(cible);
  if (!appel.magasin.lire('admins', cible.id).exists) {
    const message = `Nommez d’abord ${nom} administrateur, sur sa fiche dans « Membres » : il pourra recevoir le groupe une fois entré.`;
    throw new Refus(409, 'pas-administrateur', message);
  }
  if (!attendPremierMdp(appel, cible.id)) return;
  const message = `${nom} n’est pas encore entré depuis sa nomination : envoyez-lui sa fiche, depuis « Membres », puis recommencez quand il sera entré.`;
  throw new Refus(409, 'mdp-provisoire', message);
}

/** Le groupe principal se remplace ; un compte qui se ferme laisse la place à un autre. */
function suiteDe(
  appel: Appel,
  qui: Appelant,
  { principal, suites, dernier }: Situation,
): Suite | null {
  if (!suites.length) return null;
  const est = (choix: GroupePrincipal | null | undefined) =>
    suites.find((s) => s.uid === choix?.uid && s.groupeId === choix.groupeId);
  if (!principal) return dernier ? (est(lirePrincipal(appel, qui.uid)) ?? suites[0] ?? null) : null;
  const suite = est(appel.corps['suite'] as GroupePrincipal | undefined);
  if (!suite) {
    throw new Refus(409, 'suite-inconnue', 'Choisissez un autre groupe principal');
  }
  choisirPrincipal(appel, suite);
  return suite;
}
