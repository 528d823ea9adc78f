// Les messages que le serveur envoie lui-même sur WhatsApp, et le compte du mois.
import { lienConnexion } from '../../commun/regles/acces/acces.ts';
import { accesWhatsappActif, accordWhatsappDonne } from '../../commun/regles/messages/whatsapp.ts';
import { messageAcces } from '../../commun/regles/messages/message-acces.ts';
import { numeroComplet, telAffiche } from '../../commun/regles/personnes/telephone.ts';
import { lireGroupe } from '../annuaire.ts';
import { unId } from '../formes.ts';
import { lireChamps, texte } from '../lecture.ts';
import { creerLien } from '../mdp/liens.ts';
import { attendPremierMdp } from '../mdp/poser.ts';
import { lirePersonne } from '../mdp/retrouver.ts';
import { interdit, Refus } from '../refus.ts';
import { connecte, gerantDe, parAction, type Appel } from '../fonction.ts';

const QUOTA_MOIS = 500;
/**
 * 72 × 3,600,000 = 259,200,000 ms. The message states '72 heures' in words of its own, so the two
 * must change together.
 */
const VIE_LIEN_MS = 72 * 3_600_000;
/** Aucun droit n'ouvre ces collections : elles n'appartiennent qu'au serveur. */
const COMPTEURS = 'compteursWhatsapp';
/**
 * One row per member, under their uid: it holds the last attempt, not a history.
 */
const ACCES = 'accesWhatsapp';

export const whatsapp = parAction({
  /** `pret` : l'envoi de messages WhatsApp est ouvert ; puis le compte du mois pour le groupe. */
  etat(appel) {
    const qui = connecte(appel);
    const groupeId = texte(appel.corps, 'groupeId') || qui.groupeId;
    // Someone outside the requested group gets 0 instead of a refusal, and so learns nothing of
    // its real count.
    const utilises = qui.estDe(groupeId) ? compteur(appel, groupeId).nb : 0;
    return { pret: true, utilises, quota: QUOTA_MOIS };
  },

  /** Envoie son accès à un membre : de quoi choisir son mot de passe, tant qu'il ne l'a pas fait. */
  acces(appel) {
    const { magasin, boite, horloge, adresse } = appel;
    // Rights come first: the replies below speak of the group's settings and the member's consent,
    // which only a manager of this member may learn.
    const { qui, uid, groupeId } = membreGere(appel);
    const { fiche } = lirePersonne(magasin, uid);
    const groupe = lireGroupe(magasin, groupeId);
    if (!accesWhatsappActif(groupe.whatsapp)) {
      return { ok: false, message: 'Votre groupe n’envoie pas les accès par WhatsApp.' };
    }
    if (!accordWhatsappDonne(fiche.whatsapp)) {
      return { ok: false, message: 'Ce membre n’accepte pas les messages WhatsApp.' };
    }
    const a = numeroComplet(fiche);
    if (!a) throw new Refus(409, 'sans-tel', 'Ajoutez d’abord son numéro sur sa fiche');
    // The count is read and written back in one transaction. Otherwise two sends could both read
    // 499, both pass and both write 500, for 501 messages sent.
    return magasin.transaction(() => {
      const noter = (statut: string, message = '') => {
        // An empty message spreads to nothing, so the field exists only when there is a reason to
        // give.
        const data = { statut, le: horloge.maintenant(), ...(message && { message }) };
        magasin.ecrire([{ collection: ACCES, id: uid, type: 'set', data }]);
      };
      const { id, nb } = compteur(appel, groupeId);
      // At 499 the send passes and the count becomes 500; the next one stops here, before any link
      // is created.
      if (nb >= QUOTA_MOIS) {
        const message = 'Le groupe a envoyé tous ses messages WhatsApp du mois.';
        noter('bloque', message);
        return { ok: false, message };
      }
      // A personal link is made only while the member has yet to choose a first password. For the
      // others, the empty string also keeps the lien field out of the deposited message.
      const lien = attendPremierMdp(appel, uid)
        ? creerLien(appel, qui, uid, groupeId, VIE_LIEN_MS).lien
        : '';
      const [code, tel] = [groupe.code ?? '', telAffiche(fiche, true)];
      const message = messageAcces({
        prenom: fiche.prenom,
        groupe: groupe.nom,
        code,
        tel,
        perso: lien,
        vie: '72 heures',
        lien: lienConnexion(adresse, code, tel),
      });
      boite.deposer({ canal: 'whatsapp', a, texte: message, ...(lien && { lien }) });
      // A month without a row reads as 0, so its first message creates the row with 1.
      magasin.ecrire([{ collection: COMPTEURS, id, type: 'set', data: { groupeId, nb: nb + 1 } }]);
      noter('envoye');
      return { ok: true, message: `Accès envoyé par WhatsApp au ${tel}` };
    });
  },

  'etat-acces'(appel) {
    return { dernier: appel.magasin.champs(ACCES, membreGere(appel).uid) };
  },
});

/** Le membre demandé, si l'appelant en gère l'accès. */
function membreGere(appel: Appel) {
  const { uid } = lireChamps(appel.corps, { uid: unId });
  // The group is taken from the stored record, not from the request: a caller cannot name a group
  // they manage to reach a member of another one.
  const fiche = appel.magasin.champs('members', uid) ?? {};
  const groupeId = texte(fiche, 'groupeId');
  const qui = gerantDe(appel, groupeId);
  // Managing access does not extend to oneself: the caller's own uid is refused even with the
  // right.
  if (!qui.gereAcces(fiche) || uid === qui.uid) throw interdit();
  return { qui, uid, groupeId };
}

function compteur({ magasin, horloge }: Appel, groupeId: string): { id: string; nb: number } {
  // The first seven characters of the ISO date are the month, as in '2026-03'. The date is in UTC,
  // so a new row, and a count from 0, begins at midnight UTC on the first.
  const id = `${groupeId}_${new Date(horloge.maintenant()).toISOString().slice(0, 7)}`;
  return { id, nb: Number(magasin.champs(COMPTEURS, id)?.['nb'] ?? 0) };
}
