import { cleIndice } from '@commun/regles/acces/motifs-session';
import type { Role } from '@commun/regles/enregistrements';
import { ecrireJson, lireJson } from './stockage';
import type { ZoneStockage } from './stockage';

/** Le compte ouvert sur cet appareil. */
export interface Session {
  jeton: string;
  uid: string;
  role: Role;
  groupeId: string;
  /** Fiche de cet appareil dans `sessions` ; absente tant qu'elle n'est pas créée. */
  sid?: string;
}

const CLE = 'wonsara_session';
const CLE_PAR_OU = 'wonsara_par_ou_entrer';

const lireZone = (zone: ZoneStockage) => lireJson<Session>(CLE, zone);
const ecrireZone = (zone: ZoneStockage, session: Session | null) => ecrireJson(CLE, session, zone);

/** La session rangée : celle de l'onglet, sinon celle de l'appareil. */
export function lireSession(): Session | null {
  return lireZone('session') ?? lireZone('local');
}

/** Vrai quand la session de cet onglet survit à sa fermeture. */
export function sessionGardee(): boolean {
  return !lireZone('session') && !!lireZone('local');
}

export function rangerSession(session: Session, gardee: boolean): void {
  ecrireZone(gardee ? 'local' : 'session', session);
  ecrireZone(gardee ? 'session' : 'local', null);
}

/**
 * Range la même session après un changement de jeton ou de fiche d'appareil.
 * Tous les onglets partagent celle de l'appareil : si un autre onglet y a mis un autre compte,
 * le nôtre reste en mémoire. Sinon l'argent saisi après une recharge irait au mauvais groupe.
 */
export function actualiserSessionRangee(session: Session): void {
  if (lireZone('session')) ecrireZone('session', session);
  else if (lireZone('local')?.uid === session.uid) ecrireZone('local', session);
}

/** Oublie cette session ; celle qu'un autre onglet a ouverte depuis, même pour ce compte, reste. */
export function oublierSession({ uid, jeton }: Session): void {
  ecrireZone('session', null);
  const gardee = lireZone('local');
  const autre = gardee && cleIndice(gardee.uid, gardee.jeton) !== cleIndice(uid, jeton);
  if (!autre) ecrireZone('local', null);
}

export function oublierToutesSessions(): void {
  ecrireZone('session', null);
  ecrireZone('local', null);
}

/**
 * Par où entrer, depuis que le compte repart à neuf. Cela se retrouve une fois la page rechargée : lire son
 * code dans WhatsApp ferme l'application d'un petit téléphone.
 */
export interface ParOuEntrer {
  phrase: string;
  /** Celui du groupe dont parle la phrase. */
  matricule: string;
}

export const lireParOuEntrer = (): ParOuEntrer | null => lireJson(CLE_PAR_OU);
export const rangerParOuEntrer = (par: ParOuEntrer | null): void => ecrireJson(CLE_PAR_OU, par);
