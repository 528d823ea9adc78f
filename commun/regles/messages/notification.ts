// Ce que l'écran d'envoi dit d'une notification : avant, après, et au journal.
import { pluriel } from '../textes/pluriel.ts';
import type { Portee } from './trace-envoi.ts';

const accorde = (n: number, un: string, plusieurs: string): string => (n > 1 ? plusieurs : un);

export function porteeNotification(coches: number, destinataires: number): Portee {
  if (coches === 1) return 'individuel';
  return coches < destinataires ? 'selection' : 'groupe';
}

/** Jusqu'à quand le message se lit. */
export function dureeNotification(evenement: boolean): string {
  return evenement ? "jusqu'à 3 jours après l'événement" : '24 h';
}

/** Sous les comptes, quand des membres n'auront pas d'alerte. */
export function aideSansAlerte(sansAlerte: number, evenement: boolean): string {
  const attend = accorde(sansAlerte, "l'attend dans sa", 'les attend dans leur');
  return `Sans notifications activées, le message ${attend} boîte de l'app (${dureeNotification(evenement)}).`;
}

export interface QuestionNotification {
  coches: number;
  /** Cochés sans notifications sur leur téléphone. */
  sansAlerte: number;
  image: boolean;
  evenement: boolean;
}

export function questionNotification(q: QuestionNotification): { titre: string; texte: string } {
  const image = q.image ? " et l'image" : '';
  const suite = accorde(
    q.sansAlerte,
    "n'a pas activé les notifications : pas d'alerte sur son téléphone, le message l'attend dans l'app.",
    "n'ont pas activé les notifications : pas d'alerte sur leur téléphone, le message les attend dans l'app.",
  );
  return {
    titre: `Notifier ${pluriel(q.coches, 'membre')} ?`,
    texte:
      `Chacun reçoit son message personnalisé${image} dans sa boîte de l'app, lisible ${dureeNotification(q.evenement)}` +
      ` (et sans se connecter en ouvrant la notification).${q.sansAlerte ? ` ${q.sansAlerte} ${suite}` : ''}`,
  };
}

/** `alertes` : les membres dont un téléphone a sonné. */
export function bilanNotification(membres: number, alertes: number, echecs: number): string {
  if (!alertes) {
    const personne = accorde(membres, "il n'a", "aucun n'a");
    return `${depose(membres)} ; ${personne} encore activé les notifications`;
  }
  const autres = membres - alertes;
  return [
    `Notification envoyée à ${pluriel(alertes, 'membre')}`,
    ...(autres > 0 ? [`message déposé dans l'app des ${pluriel(autres, 'autre')}`] : []),
    ...(echecs ? [pluriel(echecs, 'échec')] : []),
  ].join(' · ');
}

/** Les messages sont déposés, mais les téléphones n'ont pas été alertés. */
export function bilanSansAlerte(membres: number): string {
  return `${depose(membres)} ; l'alerte sur les téléphones n'a pas pu partir`;
}

const depose = (membres: number): string =>
  `Message déposé dans l'app de ${pluriel(membres, 'membre')}`;

/** `alertes` : `null` quand les téléphones n'ont pas pu être alertés ; `groupe` : à qui, pour un envoi à tous. */
export function journalNotification(
  modele: string,
  membres: number,
  alertes: number | null,
  groupe = '',
): string {
  const a = pluriel(membres, 'membre');
  if (alertes === null)
    return `Notification « ${modele} » déposée dans l'app de ${a} (alerte des téléphones en échec)`;
  const dont = alertes < membres ? ` (${pluriel(alertes, 'alerté')} sur leur téléphone)` : '';
  return `Notification « ${modele} » envoyée à ${a}${dont}${groupe && ` (${groupe})`}`;
}
