// Ce qui empêche les notifications sur cet appareil, et comment le dire.
import type { EnvInvitation } from '@commun/regles/messages/invite-notifications';

export type PermissionPush = EnvInvitation['permission'];

/** Comment s'est terminée la dernière inscription de cet appareil. */
export interface InscriptionPush {
  ok: boolean;
  /** L'étape où elle s'est arrêtée ; `ok` quand elle est allée au bout. */
  etape: string;
  erreur: string | null;
}

export interface ConseilPush {
  mode: 'ios' | 'reessayer' | 'activer';
  texte: string;
}

const TEXTES_ETAPE_PUSH: Readonly<Record<string, string>> = {
  'navigateur-non-pris-en-charge':
    "ce navigateur ne gère pas les notifications (sur iPhone : ajoutez l'app à l'écran d'accueil et ouvrez-la depuis l'icône)",
  'service-worker-inactif': "l'app finissait de s'installer — rechargez la page puis réessayez",
  'jeton-vide': "aucune adresse de notification n'a été donnée par le navigateur",
  'firebase-absent':
    "cette version d'essai de l'app ne reçoit pas les notifications (installez l'app depuis le Play Store)",
  'jeton-delai':
    "le téléphone n'a pas donné d'adresse de notification — vérifiez la connexion puis réessayez",
  'pas-de-service-worker': 'ce navigateur ne permet pas les notifications',
  'pas-de-notification': 'ce navigateur ne permet pas les notifications',
  'serveur-local': 'pas de service worker sur le serveur local',
};

/** Ce qui rend les notifications impossibles ici ; vide quand rien ne l'empêche. */
export function obstacleDe(appareil: {
  natif: boolean;
  greffon: boolean;
  serviceWorker: boolean;
  notifications: boolean;
  pushManager: boolean;
}): string {
  if (appareil.natif) return appareil.greffon ? '' : 'app-native';
  if (!appareil.serviceWorker) return 'pas-de-service-worker';
  if (!appareil.notifications) return 'pas-de-notification';
  return appareil.pushManager ? '' : 'navigateur-non-pris-en-charge';
}

/** Pourquoi l'inscription a échoué, à lire après deux points. */
export function texteEtapePush(inscription: InscriptionPush | null): string {
  if (!inscription) return '';
  const { etape, erreur } = inscription;
  const connu = TEXTES_ETAPE_PUSH[etape] ?? TEXTES_ETAPE_PUSH[erreur ?? ''];
  return connu ?? (erreur ? `erreur ${erreur}` : etape);
}

/** Ce que le bandeau propose à un membre qui ne reçoit pas encore les notifications. */
export function conseilPush(env: {
  obstacle: string;
  permission: PermissionPush;
  inscription: InscriptionPush | null;
  ios: boolean;
  installee: boolean;
}): ConseilPush | null {
  const { obstacle, permission, inscription, ios, installee } = env;
  if (obstacle) {
    return ios && !installee && obstacle !== 'app-native'
      ? {
          mode: 'ios',
          texte:
            "Sur iPhone et iPad, ajoutez l'app à l'écran d'accueil (Partager › « Sur l'écran d'accueil ») pour recevoir les rappels du trésorier.",
        }
      : null;
  }
  if (permission === 'granted') {
    return inscription && !inscription.ok && inscription.etape !== 'serveur-local'
      ? {
          mode: 'reessayer',
          texte: `Notifications autorisées, mais cet appareil n'est pas encore inscrit : ${texteEtapePush(inscription)}.`,
        }
      : null;
  }
  if (permission === 'denied') return null;
  return {
    mode: 'activer',
    texte: 'Recevez les rappels et messages du trésorier sur cet appareil.',
  };
}
