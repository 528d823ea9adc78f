import type { ClientDonnees } from '@commun/donnees/client-donnees';
import { estInstallee } from '@commun/donnees/sessions-appareil';
import { CLES_STOCKAGE, lireCle } from '@commun/donnees/stockage';
import type { Membre } from '@commun/regles/enregistrements';
import { ecrireAccesRapide } from './cet-appareil';

/** La session d'un membre ou d'un superviseur ; les responsables n'ont pas ce choix. */
export function sessionDuMembre(k: ClientDonnees) {
  const session = k.session();
  return session && ['membre', 'superviseur'].includes(session.role) ? session : null;
}

/** Rang du dernier choix : la fiche du membre peut n'arriver qu'après un refus. */
let dernierChoix = 0;

/** Retient que le membre veut, ou ne veut pas, rester connecté sur cet appareil. */
export async function noterAccesRapide(k: ClientDonnees, oui: boolean): Promise<void> {
  const uid = sessionDuMembre(k)?.uid;
  if (!uid) return;
  if (!oui) {
    // L'application installée n'est qu'à lui : elle reste connectée.
    if (estInstallee()) return;
    dernierChoix++;
    ecrireAccesRapide({ uid, rapide: false });
    k.garderSession(false);
    return;
  }
  const choix = ++dernierChoix;
  const identifiant = await identifiantDuMembre(k, uid);
  if (choix !== dernierChoix || k.session()?.uid !== uid) return;
  ecrireAccesRapide({ uid, code: lireCle(CLES_STOCKAGE.code), identifiant, rapide: true });
  k.garderSession(true);
}

async function identifiantDuMembre(k: ClientDonnees, uid: string): Promise<string> {
  try {
    // Les numéros du monde entier pèseraient sur le premier chargement.
    const { telAffiche } = await import('@commun/regles/personnes/telephone');
    const membre: Partial<Membre> = (await k.lire('members', uid)).data;
    return telAffiche(membre) || membre.email || membre.identifiant || '';
  } catch {
    return '';
  }
}
