// Comment autoriser les notifications sur cet appareil.
import { ADRESSE_PRODUIT } from '../produit.ts';

export interface EnvNotifs {
  /** iPhone, iPad ou iPod. */
  ios: boolean;
  android: boolean;
  /** Coque native, ou application web installée. */
  installee: boolean;
  /** L'hôte de la page ; vide dans la coque native. */
  hote: string;
}

export interface EnvInvitation extends EnvNotifs {
  permission: 'granted' | 'denied' | 'default' | 'absente';
  /** Ce qui empêche toute notification ; vide quand rien ne l'empêche. */
  obstacle: string;
}

export interface InvitationNotifs {
  mode: 'ios' | 'bloquees' | 'activer';
  texte: string;
}

const INSTALLER_SUR_IPHONE =
  "les notifications passent par l'app installée : touchez Partager › « Sur l'écran d'accueil », puis ouvrez Wonsara depuis son icône.";

export function conseilNotifsRefusees({ ios, android, installee, hote }: EnvNotifs): string {
  if (ios && !installee) return `Sur iPhone, ${INSTALLER_SUR_IPHONE}`;
  return `${etapes({ ios, android, installee, hote })}, puis revenez dans Wonsara.`;
}

function etapes({ ios, android, installee, hote }: EnvNotifs): string {
  if (ios)
    return 'Les notifications de Wonsara sont refusées sur cet iPhone. Ouvrez Réglages › Notifications › Wonsara et activez « Autoriser les notifications »';
  if (android && installee)
    return 'Les notifications de Wonsara sont refusées sur ce téléphone. Ouvrez Paramètres › Applications › Wonsara › Notifications et autorisez-les';
  if (android)
    return `Les notifications de Wonsara sont refusées dans Chrome. Touchez ⋮ › Paramètres › Paramètres des sites › Notifications et autorisez ${hote || new URL(ADRESSE_PRODUIT).host}`;
  return "Les notifications de Wonsara sont refusées dans ce navigateur. Cliquez sur l'icône à gauche de l'adresse, autorisez les notifications";
}

/** Ce qu'on propose à l'ouverture d'un espace ; rien quand il n'y a rien à demander. */
export function inviteNotifications(env: EnvInvitation): InvitationNotifs | null {
  const { ios, installee, obstacle, permission } = env;
  if (obstacle)
    return ios && !installee && obstacle !== 'app-native'
      ? { mode: 'ios', texte: `Sur iPhone et iPad, ${INSTALLER_SUR_IPHONE}` }
      : null;
  if (permission === 'granted') return null;
  if (permission === 'denied') return { mode: 'bloquees', texte: conseilNotifsRefusees(env) };
  return {
    mode: 'activer',
    texte:
      'Recevez sur ce téléphone les rappels, les événements et les confirmations de vos versements, même quand Wonsara est fermé.',
  };
}
