// Le pont vers la coque native. Il peut manquer, ainsi que chaque greffon et chaque opération :
// ces fonctions le relisent à chaque appel et ne lèvent jamais.
import { ADRESSE_PRODUIT } from '@commun/regles/produit';

/** Ce que rend l'inscription d'un écouteur : de quoi l'arrêter, tout de suite ou plus tard. */
export type PoigneeNative = { remove?: () => unknown } | undefined;
type Ecouter<E> = <N extends keyof E & string>(
  evenement: N,
  action: (valeur: E[N]) => void,
) => PoigneeNative | Promise<PoigneeNative>;

export interface GreffonNotifications {
  verifier?(): Promise<{ receive?: string }>;
  demander?(): Promise<{ receive?: string }>;
  creerCanal?(canal: Record<string, unknown>): Promise<unknown>;
  inscrire?(): Promise<unknown>;
  desinscrire?(): Promise<unknown>;
  ecouter?: Ecouter<{
    registration: { value?: string };
    registrationError: { error?: unknown };
    pushNotificationActionPerformed: { notification?: { data?: { rappel?: unknown } } };
  }>;
}

/** Notifications que l'appareil montre lui-même, à l'heure dite. */
export interface GreffonNotificationsLocales {
  verifier?(): Promise<{ display?: string }>;
  demander?(): Promise<{ display?: string }>;
  programmer?(liste: {
    notifications: {
      id: number;
      title: string;
      body: string;
      schedule: { at: Date; allowWhileIdle: boolean };
    }[];
  }): Promise<unknown>;
  enAttente?(): Promise<{ notifications: { id: number }[] }>;
  annuler?(liste: { notifications: { id: number }[] }): Promise<unknown>;
}

export interface Greffons {
  EcranLancement?: { cacher?(options: { fadeOutDuration: number }): Promise<unknown> };
  BarreEtat?: {
    couleur?(options: { color: string }): Promise<unknown>;
    style?(options: { style: 'DARK' | 'LIGHT' }): Promise<unknown>;
  };
  Application?: {
    ecouter?: Ecouter<{
      backButton: { canGoBack?: boolean };
      appUrlOpen: { url?: string };
      appStateChange: { isActive?: boolean };
    }>;
    lienDeLancement?(): Promise<{ url?: string } | undefined>;
    quitter?(): Promise<unknown>;
  };
  Notifications?: GreffonNotifications;
  NotificationsLocales?: GreffonNotificationsLocales;
  Vibreur?: { impact?(options: { style: 'LIGHT' }): Promise<unknown> };
  /** Greffons de l'application elle-même. */
  FondBarres?: { poser?(couleurs: { haut: string; bas: string }): Promise<unknown> };
  PartageCapture?: {
    etat?(): Promise<{ present?: boolean; le?: number }>;
    lire?(): Promise<{ present?: boolean; data?: string; type?: string }>;
    effacer?(): Promise<unknown>;
  };
  EtatPush?: { pret?(): Promise<{ pret?: boolean }> };
}

/** Ce que la coque native pose sur la fenêtre avant les scripts du site. */
export interface PontNatif {
  natif(): boolean;
  plateforme(): string;
  greffons?: Greffons;
}

interface FenetreNative {
  pontNatif?: PontNatif;
  URL_SERVEUR?: unknown;
}

const fenetre = (): FenetreNative => globalThis as unknown as FenetreNative;

export function estNatif(): boolean {
  try {
    return fenetre().pontNatif?.natif() === true;
  } catch {
    return false;
  }
}

/** « android » ou « ios » dans la coque, « web » ailleurs. */
export function nomPlateforme(): string {
  try {
    return fenetre().pontNatif?.plateforme() || 'web';
  } catch {
    return 'web';
  }
}

export function greffons(): Greffons {
  try {
    return (estNatif() && fenetre().pontNatif?.greffons) || {};
  } catch {
    return {};
  }
}

/**
 * Appelle la coque sans rien exiger d'elle : un greffon absent, une opération absente ou un échec
 * rendent `undefined`.
 */
export async function essayerNatif<T>(
  appel: (greffons: Greffons) => T | Promise<T> | undefined,
): Promise<T | undefined> {
  try {
    return await appel(greffons());
  } catch {
    return undefined;
  }
}

/** Retire une écoute, même quand la coque ne l'a pas encore rendue. */
export function retirerEcoute(ecoute: PoigneeNative | Promise<PoigneeNative>): Promise<unknown> {
  return essayerNatif(async () => (await ecoute)?.remove?.());
}

/** La coque sert-elle les fichiers embarqués, et non l'adresse du site ? */
export function natifEmbarque(): boolean {
  return estNatif() && !(/^https?:$/.test(location.protocol) && location.hostname !== 'localhost');
}

/** Préfixe des appels au serveur ; vide quand la page vient déjà de lui. */
export function adresseServeur(): string {
  if (!natifEmbarque()) return '';
  const reglee = fenetre().URL_SERVEUR;
  const adresse = typeof reglee === 'string' && reglee ? reglee : ADRESSE_PRODUIT;
  return adresse.replace(/\/+$/, '');
}

export function estLocal(): boolean {
  const hote = typeof location === 'undefined' ? '' : location.hostname;
  return ['localhost', '127.0.0.1', '[::1]'].includes(hote) || hote.endsWith('.localhost');
}
