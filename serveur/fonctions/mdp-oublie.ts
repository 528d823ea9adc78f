// Choisir un mot de passe sans connaître l'ancien : par un code reçu, ou par le lien d'un responsable.
import type { Membre } from '../../commun/regles/enregistrements.ts';
import { nomDemandeur } from '../../commun/regles/acces/demandes-mdp.ts';
import { erreurMotDePasse } from '../../commun/regles/acces/mot-de-passe.ts';
import { vieDuLien } from '../../commun/regles/personnes/nomination.ts';
import { nomComplet } from '../../commun/regles/personnes/noms.ts';
import { estArchive, groupeParCode } from '../annuaire.ts';
import { Appelant } from '../appelant.ts';
import { codeFaux, oublierCode, verifierCode } from '../codes-envoyes.ts';
import { hacherMdp } from '../comptes.ts';
import { mdpActuelJuste, pardonnerEssais, refusDEntrer } from '../connexion.ts';
import { comptesDe } from '../espace/personne.ts';
import { exigerHumain, noterInconnu, verifierQuestions } from '../freins.ts';
import { noterAuJournal } from '../journal.ts';
import { texte } from '../lecture.ts';
import {
  clePerimee,
  creerCle,
  lireCle,
  lireCleAncienne,
  lireCleUsee,
  type CleMdp,
} from '../mdp/cles.ts';
import { noterContact, ouvrentCompte } from '../mdp/contacts.ts';
import { demanderCode, USAGE_MDP } from '../mdp/demander.ts';
import { lireDemande, majDemande } from '../mdp/demandes.ts';
import { creerLien, peutOuvrir } from '../mdp/liens.ts';
import { attendPremierMdp, garderLiens, poserMdp } from '../mdp/poser.ts';
import { identifiantDe, lirePersonne, retrouver, type Atteints } from '../mdp/retrouver.ts';
import { Refus } from '../refus.ts';
import { connecte, gerantDe, parAction, type Appel } from '../fonction.ts';

const VIE_APRES_CODE_MS = 30 * 60_000;
const HEURE_MS = 3_600_000;

export const mdpOublie = parAction({
  canaux: ({ turnstile }) => ({ email: true, whatsapp: true, turnstile }),

  existe(appel) {
    verifierQuestions(appel);
    const groupe = groupeParCode(appel.magasin, texte(appel.corps, 'code'));
    if (!groupe || estArchive(groupe)) {
      noterInconnu(appel);
      return { groupe: false, existe: false };
    }
    const existe = retrouver(appel, groupe, appel.corps).length > 0;
    if (!existe) noterInconnu(appel);
    return { groupe: true, existe };
  },

  demander(appel) {
    exigerHumain(appel);
    return demanderCode(appel);
  },

  async 'verifier-code'(appel) {
    const { magasin, corps } = appel;
    const [ref, code] = [texte(corps, 'ref'), texte(corps, 'code')];
    const atteints = (await verifierCode(appel, USAGE_MDP, ref, code)) as unknown as Atteints;
    const { uids, groupeId, contact } = atteints;
    const comptes = uids.flatMap((uid) => {
      const { fiche } = lirePersonne(magasin, uid);
      // Corrigé depuis que le code est parti : qui tient l'ancien numéro lirait le nouveau.
      if (!ouvrentCompte(fiche).includes(contact)) return [];
      const jeton = creerCle(appel, { uid, groupeId, ref, contact }, VIE_APRES_CODE_MS);
      // Le nom entier : une famille qui partage un numéro peut aussi partager un prénom.
      return { jeton, prenom: nomComplet(fiche), identifiant: identifiantDe(fiche) };
    });
    if (!comptes.length) throw codeFaux();
    return comptes.length === 1 ? { comptes, jeton: comptes[0]?.jeton } : { comptes };
  },

  verifier(appel) {
    const { fiche } = ouvrirCle(appel);
    const { id, prenom = '', nom = '', matricule = '' } = fiche;
    const activation = attendPremierMdp(appel, id);
    return { prenom, nom, matricule, identifiant: identifiantDe(fiche), activation };
  },

  'groupe-du-lien'(appel) {
    const cle = lireCleAncienne(appel, texte(appel.corps, 'jeton'));
    return attendPremierMdp(appel, cle.uid) ? { code: codeDuGroupe(appel, cle.groupeId) } : {};
  },

  async changer(appel) {
    const { magasin, corps } = appel;
    const mdp = texte(corps, 'mdp');
    const deja = await dejaChoisi(appel, mdp);
    if (deja) return deja;
    const erreur = erreurMotDePasse(mdp, ouvrirCle(appel).fiche);
    if (erreur) throw new Refus(400, 'mdp-refuse', erreur);
    const hache = await hacherMdp(mdp);
    return magasin.transaction(() => {
      // Relue après le hachage : deux envois de la même clé ne changent le mot de passe qu'une fois.
      const { uid, groupeId, ref, contact, fiche } = ouvrirCle(appel);
      garderLiens(appel, uid, contact);
      // Ce code rouvrirait aussi ceux qui restent reliés : avec son mot de passe d'avant, quelqu'un d'autre
      // pourrait encore passer de l'un à l'autre.
      for (const sien of comptesDe(appel, uid)) {
        poserMdp(appel, sien, hache);
        if (contact) noterContact(magasin, sien, contact);
      }
      if (ref) oublierCode(magasin, ref);
      pardonnerEssais(appel, uid);
      return accesDe(appel, groupeId, fiche);
    });
  },

  // ——— Aux responsables : le lien part ensuite de leur propre WhatsApp.

  'lien-gerant'(appel) {
    const { qui, id, demande } = demandeDe(appel, ['attente', 'envoye']);
    const lien = creerLien(appel, qui, texte(demande, 'uid'), texte(demande, 'groupeId'));
    const envoyeMs = appel.horloge.maintenant();
    majDemande(appel.magasin, id, { statut: 'envoye', envoyeMs, envoyeParNom: qui.nom });
    return lien;
  },

  'refuser-demande'(appel) {
    appel.magasin.transaction(() => {
      const { qui, id, demande } = demandeDe(appel, ['attente', 'refusee']);
      // La même, renvoyée après une réponse perdue : la ligne est déjà au journal.
      if (demande['statut'] === 'refusee') return;
      majDemande(appel.magasin, id, { statut: 'refusee', traiteParNom: qui.nom });
      const [prenom, nom] = [texte(demande, 'prenom'), texte(demande, 'nom')];
      const demandeur = nomDemandeur({ prenom, nom });
      noterAuJournal(appel, qui, {
        groupeId: texte(demande, 'groupeId'),
        type: 'validation',
        texte: `Demande de mot de passe de ${demandeur} refusée`,
        cible: { id: texte(demande, 'uid'), nom: demandeur },
      });
    });
    return { auJournal: true };
  },

  'lien-fiche'(appel) {
    const uid = texte(appel.corps, 'uid');
    const groupeId = texte(appel.magasin.champs('members', uid) ?? {}, 'groupeId');
    const qui = gerantDe(appel, groupeId);
    if (!attendPremierMdp(appel, uid)) {
      throw new Refus(
        409,
        'mdp-choisi',
        'Ce membre a déjà choisi son mot de passe : il touche « Mot de passe oublié » pour en changer.',
      );
    }
    const { fiche } = lirePersonne(appel.magasin, uid);
    return creerLien(appel, qui, uid, groupeId, vieDuLien(fiche) * HEURE_MS);
  },
});

const codeDuGroupe = ({ magasin }: Appel, groupeId: string) =>
  texte(magasin.champs('groupes', groupeId) ?? {}, 'code');

/** De quoi se connecter. */
const accesDe = (appel: Appel, groupeId: string, fiche: Membre) => ({
  code: codeDuGroupe(appel, groupeId),
  identifiant: identifiantDe(fiche),
});

/**
 * Redemandé après une réponse perdue, le changement est déjà fait, et sa clé usée. Qui la tient
 * encore ne doit pas pouvoir deviner le mot de passe : ses essais sont comptés.
 */
async function dejaChoisi(appel: Appel, mdp: string) {
  const cle = lireCleUsee(appel, texte(appel.corps, 'jeton'));
  if (!cle || !(await mdpActuelJuste(appel, cle.uid, mdp))) return null;
  return accesDe(appel, cle.groupeId, lirePersonne(appel.magasin, cle.uid).fiche);
}

/** Ce que la clé de la demande ouvre, si la personne peut encore entrer. */
function ouvrirCle(appel: Appel): CleMdp & { fiche: Membre } {
  const cle = lireCle(appel, texte(appel.corps, 'jeton'));
  const { fiche } = lirePersonne(appel.magasin, cle.uid);
  // Depuis que le lien est donné, la personne a pu devenir administrateur, ou son auteur partir.
  if (cle.par && !peutOuvrir(appel, Appelant.titulaire(appel.magasin, cle.par), cle)) {
    throw clePerimee();
  }
  // Elle vaut ce que vaut le contact où elle est partie : écarté, ou corrigé, il n'ouvre plus ce compte.
  const parti = cle.contact ?? cle.vers;
  if (parti && !ouvrentCompte(fiche).includes(parti)) throw clePerimee();
  const refus = refusDEntrer(appel.comptes, fiche);
  if (refus) throw refus;
  return { ...cle, fiche };
}

function demandeDe(appel: Appel, statuts: readonly string[]) {
  connecte(appel);
  const id = texte(appel.corps, 'id');
  const demande = lireDemande(appel.magasin, id);
  const ouverte = Number(demande?.['expireMs']) > appel.horloge.maintenant();
  if (!demande || !ouverte || !statuts.includes(texte(demande, 'statut'))) {
    throw new Refus(409, 'demande-traitee', 'Cette demande a expiré, ou a déjà été traitée');
  }
  return { qui: gerantDe(appel, texte(demande, 'groupeId')), id, demande };
}
