import { texte } from '../lecture.ts';
import { connecte, parAction } from './fonction.ts';

const QUOTA_MOIS = 500;

export const whatsapp = parAction({
  /** `pret` : l'envoi de messages WhatsApp est ouvert ; puis le compte du mois pour le groupe. */
  etat(appel) {
    const qui = connecte(appel);
    const groupeId = texte(appel.corps, 'groupeId') || qui.groupeId;
    const mois = new Date(appel.horloge.maintenant()).toISOString().slice(0, 7);
    const compteur = qui.estDe(groupeId)
      ? appel.magasin.champs('compteursWhatsapp', `${groupeId}_${mois}`)
      : null;
    return { pret: true, utilises: compteur?.['nb'] ?? 0, quota: QUOTA_MOIS };
  },
});
