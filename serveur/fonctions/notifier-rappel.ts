import type { Champs } from '../../commun/regles/documents.ts';
import { alerterTelephone } from '../avis.ts';
import { estFiche } from '../champs.ts';
import { formeDe } from '../fiches-ecrites.ts';
import { texte } from '../lecture.ts';
import { illisible } from '../refus.ts';
import { gerantDe, type Methodes } from '../fonction.ts';

const MAX_DESTINATAIRES = 500;

/**
 * Ce qu'en garde la boite du membre : le téléphone n'en montre pas davantage. Recopié, car un morceau de
 * texte retient en mémoire le texte entier.
 */
function couper(envoi: Champs, champ: string, dans: string): string {
  const debut = texte(envoi, champ).slice(0, formeDe('rappels', dans)?.max);
  return Buffer.from(debut.replace(/[\ud800-\udbff]$/, '')).toString();
}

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
      const [titre, suite] = [couper(envoi, 'titre', 'titre'), couper(envoi, 'corps', 'texte')];
      const message = `${signe(titre)} — ${suite}`;
      if (alerterTelephone(appel, membreId, message)) notifies++;
    }
    return { notifies, echecs: 0 };
  },
};
