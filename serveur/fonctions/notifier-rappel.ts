import { alerterTelephone } from '../avis.ts';
import { estFiche } from '../champs.ts';
import { texte } from '../lecture.ts';
import { illisible } from '../refus.ts';
import { gerantDe, type Methodes } from '../fonction.ts';

const MAX_DESTINATAIRES = 500;

/** Alerte les téléphones de ceux dont la boite vient de recevoir un message. */
export const notifierRappel: Methodes = {
  POST(appel) {
    const { corps, magasin } = appel;
    const groupeId = texte(corps, 'groupeId');
    gerantDe(appel, groupeId);
    const envois = corps['envois'];
    if (!Array.isArray(envois) || envois.length > MAX_DESTINATAIRES) throw illisible();

    // L'alerte dit toujours de quel groupe elle vient.
    const nom = texte(magasin.champs('groupes', groupeId) ?? {}, 'nom');
    const signe = (titre: string) => (titre.includes(nom) ? titre : `${nom} — ${titre}`);
    let notifies = 0;
    for (const envoi of envois.filter(estFiche)) {
      const membreId = texte(envoi, 'membreId');
      // Le message écrit dans la boite fait foi : on n'alerte que celui à qui il est adressé.
      const rappel = magasin.champs('rappels', texte(envoi, 'rappelId'));
      if (rappel?.['membreId'] !== membreId || rappel['groupeId'] !== groupeId) continue;
      const message = `${signe(texte(envoi, 'titre'))} — ${texte(envoi, 'corps')}`;
      if (alerterTelephone(appel, membreId, message)) notifies++;
    }
    return { notifies, echecs: 0 };
  },
};
