// Devenir membre par le lien d'invitation du groupe. Les actions publiques portent le jeton du lien.
import type { Groupe, Membre } from '../../commun/regles/enregistrements.ts';
import {
  DUREES_LIEN,
  emailNormalise,
  lienActif,
  PLAFOND_MAX,
  placesLien,
} from '../../commun/regles/acces/invitation.ts';
import { erreurMotDePasse } from '../../commun/regles/acces/mot-de-passe.ts';
import { numeroComplet } from '../../commun/regles/personnes/telephone.ts';
import { recusOuRappelsWhatsapp } from '../../commun/regles/messages/whatsapp.ts';
import { idAleatoire } from '../../commun/regles/textes/id-aleatoire.ts';
import {
  exigerLibre,
  exigerPreuve,
  ficheDuCandidat,
  lireCandidat,
  parEmail,
  parNumero,
  prouver,
} from '../adhesion/candidat.ts';
import {
  adresseDuLien,
  creerLien,
  desactiverLien,
  estPlein,
  exigerPlace,
  ouvrirLien,
} from '../adhesion/lien.ts';
import { lireGroupe } from '../annuaire.ts';
import { typeDuGroupe } from '../code-groupe.ts';
import { envoyerCodes, verifierCode } from '../codes-envoyes.ts';
import { hacherMdp } from '../comptes.ts';
import { mdpActuelJuste, refusDEntrer } from '../connexion.ts';
import { exigerHumain } from '../freins.ts';
import { unEntier, unId } from '../formes.ts';
import { lireChamps, texte } from '../lecture.ts';
import { noterContact } from '../mdp/contacts.ts';
import { illisible, Refus } from '../refus.ts';
import { administrateurDe, gerantDe, parAction, type Appel } from '../fonction.ts';

/**
 * Passed both when a code is sent and when it is checked, so the two calls must keep the same
 * value.
 */
const USAGE = 'adhesion';

/**
 * Resolves the link afresh from `jeton` in the request at each call. Nothing about it is kept
 * between two steps, and `inscrire` relies on this to read the group a second time.
 */
const lienDe = (appel: Appel) => ouvrirLien(appel, texte(appel.corps, 'jeton'));

/** Toute une réunion peut s'inscrire par le même réseau ; un curieux n'essaie pas tous les numéros. */
const MAX_QUESTIONS = 600;

/** Le groupe où chercher un numéro ou une adresse, tant que l'on ne questionne pas trop. */
function groupeAQuestionner(appel: Appel): Groupe {
  // The link is opened before the limiter counts, so a call that fails on its link uses up no
  // question. The counter is keyed by origin alone: number checks and email checks share the same
  // 600.
  const { groupe } = lienDe(appel);
  appel.limiteur.essayer([`adhesion/${appel.origine}`], MAX_QUESTIONS);
  return groupe;
}

/** `ferme` : ni la connexion ni « Mot de passe oublié » ne lui ouvrent ce compte, un responsable si. */
function dejaPris({ comptes }: Appel, personne: Membre | undefined) {
  // `refusDEntrer` is asked only about a person who was found. When `ferme` is false the spread
  // adds nothing, so the key is absent: a free number gives `{ pris: false }`, a member who can
  // still sign in gives `{ pris: true }`.
  const ferme = !!personne && !!refusDEntrer(comptes, personne);
  return { pris: !!personne, ...(ferme && { ferme }) };
}

/**
 * The public steps follow one another: `demander` sends a code and returns `ref`, `verifier-code`
 * trades `ref` and the code for `preuve`, and `inscrire` requires that `preuve`. When the link
 * does not use WhatsApp, `demander` answers `sansCode` and the middle step is skipped. The last
 * three actions serve signed-in managers, who name the group by `groupeId` instead of holding a
 * token.
 */
export const adhesion = parAction({
  ouvrir(appel) {
    const lien = lienDe(appel);
    const { nom = '', logo = '', type, adhesion, whatsapp } = lien.groupe;
    return {
      plein: estPlein(lien),
      groupe: { nom, logo, type: typeDuGroupe(appel.magasin, type).nom },
      expireMs: adhesion?.expireMs,
      whatsapp: lien.whatsapp,
      waRecus: recusOuRappelsWhatsapp(whatsapp),
      turnstile: appel.turnstile,
    };
  },

  'verifier-numero'(appel) {
    const [tel, indicatif] = [texte(appel.corps, 'tel'), texte(appel.corps, 'indicatif')];
    // `groupeAQuestionner` is evaluated as an argument, so the limit applies before the search
    // starts.
    return dejaPris(appel, parNumero(appel.magasin, groupeAQuestionner(appel), { tel, indicatif }));
  },

  'verifier-email'(appel) {
    const email = emailNormalise(texte(appel.corps, 'email'));
    return dejaPris(appel, parEmail(appel.magasin, groupeAQuestionner(appel), email));
  },

  // A message leaves only after the place, the human check, the form and the free number have all
  // been accepted. None of this reserves anything, which is why `inscrire` checks again.
  async demander(appel) {
    const lien = lienDe(appel);
    exigerPlace(lien);
    exigerHumain(appel);
    const candidat = lireCandidat(appel.corps);
    exigerLibre(appel, lien.groupe, candidat);
    if (!lien.whatsapp) return { sansCode: true };
    // The full number is both the recipient and the data stored with the code, so that
    // `verifier-code` can tell which number was really proved.
    const a = numeroComplet(candidat);
    const ref = await envoyerCodes(appel, USAGE, 'pour créer votre compte', [
      { canal: 'whatsapp', a, donnees: { numero: a } },
    ]);
    return { ref };
  },

  async 'verifier-code'(appel) {
    const { lienId } = lienDe(appel);
    const candidat = lireCandidat(appel.corps);
    const [ref, code] = [texte(appel.corps, 'ref'), texte(appel.corps, 'code')];
    const { numero } = await verifierCode(appel, USAGE, ref, code);
    // Without this comparison, a code received on one phone would validate a form filled in with
    // another number.
    if (numero !== numeroComplet(candidat)) {
      throw new Refus(403, 'preuve', 'Ce code a été envoyé à un autre numéro.');
    }
    // The proof is made from the link and the candidate together; `inscrire` hands the same pair
    // to `exigerPreuve`, so both steps must read the candidate in the same way.
    return { preuve: prouver(appel, lienId, candidat) };
  },

  async inscrire(appel) {
    const { magasin, comptes, horloge, corps } = appel;
    const candidat = lireCandidat(corps);
    const { lienId, groupe, whatsapp: verifie } = lienDe(appel);
    const mdp = texte(corps, 'mdp');
    // Built before any write because a repeated request and a new registration give the same
    // answer. `attente` is true when the link did not verify the number by WhatsApp.
    const inscrit = { code: groupe.code ?? '', identifiant: candidat.tel, attente: !verifie };
    if (verifie) {
      exigerPreuve(appel, lienId, candidat, texte(corps, 'preuve'));
      // La première réponse s'est perdue : le compte est déjà là, avec ce mot de passe.
      const deja = parNumero(magasin, groupe, candidat);
      // Only the same password makes the repeat succeed. With another one the code carries on to
      // `exigerLibre`, like any registration on a number already held.
      if (deja && (await mdpActuelJuste(appel, deja.id, mdp))) return inscrit;
    } else exigerHumain(appel);
    const erreur = erreurMotDePasse(mdp, { prenom: candidat.prenom, identifiant: candidat.tel });
    if (erreur) throw new Refus(400, 'mdp-refuse', erreur);
    // Hashing is awaited here because the transaction callback is synchronous. It also comes after
    // the password rules, so a refused password costs no hash.
    const hache = await hacherMdp(mdp);
    return magasin.transaction(() => {
      // Relu après le hachage : deux envois à la fois ne font ni deux comptes, ni une place de trop.
      const lien = lienDe(appel);
      // This `groupe` hides the one read before the hash, so the checks and the count below use
      // current data.
      const { groupe } = lien;
      exigerLibre(appel, groupe, candidat);
      exigerPlace(lien);
      const uid = idAleatoire();
      const choix = { verifie, whatsapp: corps['whatsapp'] === true, le: horloge.maintenant() };
      const fiche = ficheDuCandidat(magasin, groupe, candidat, choix);
      // An absolute count is written, not an increment: 11 registered become 12. It is right only
      // because the group was read again in this same transaction.
      const inscrits = placesLien(groupe.adhesion).inscrits + 1;
      comptes.creer(uid, { mdp: hache });
      magasin.ecrire([
        { collection: 'members', id: uid, type: 'set', creer: true, data: fiche },
        {
          collection: 'groupes',
          id: groupe.id,
          type: 'update',
          data: { 'adhesion.inscrits': inscrits },
        },
      ]);
      // Only a number proved by a code is recorded as a contact.
      if (verifie) noterContact(magasin, uid, numeroComplet(candidat));
      return inscrit;
    });
  },

  // ——— Aux responsables

  lien(appel) {
    // Reading the link asks for `gerantDe`, while creating or disabling it asks for
    // `administrateurDe`.
    const groupeId = texte(appel.corps, 'groupeId');
    gerantDe(appel, groupeId);
    const lien = lireGroupe(appel.magasin, groupeId).adhesion;
    const actif = lienActif(lien, appel.horloge.maintenant());
    return { actif, lien: actif ? adresseDuLien(appel, lien?.lienId ?? '') : '' };
  },

  creer(appel) {
    const { groupeId, heures, places } = lireChamps(appel.corps, {
      groupeId: unId,
      heures: unEntier(1),
      places: unEntier(1, PLAFOND_MAX),
    });
    administrateurDe(appel, groupeId);
    // `unEntier(1)` sets no upper bound for the hours, so the value must also equal one of the
    // durations in `DUREES_LIEN`.
    if (!DUREES_LIEN.some(({ h }) => h === heures)) throw illisible();
    return { lien: creerLien(appel, groupeId, heures, places) };
  },

  desactiver(appel) {
    const groupeId = texte(appel.corps, 'groupeId');
    administrateurDe(appel, groupeId);
    desactiverLien(appel, groupeId);
  },
});
