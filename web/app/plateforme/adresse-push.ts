// L'adresse où joindre cet appareil, demandée au téléphone ou au navigateur.
import {
  type GreffonNotifications,
  type PoigneeNative,
  retirerEcoute,
} from '@commun/donnees/pont-natif';
import { deB64u } from '@commun/regles/textes/base64';

const DELAI_MS = 20_000;
const ERREUR_NATIVE_MAX = 200;

/** Le code d'un échec, sinon son message ; le code d'une erreur du navigateur n'est qu'un nombre. */
export function texteEchec(cause: unknown): string {
  const { code, message } = (cause ?? {}) as { code?: unknown; message?: unknown };
  const estTexte = (t: unknown): t is string => typeof t === 'string' && t !== '';
  return [code, message, cause].find(estTexte) ?? '';
}

export async function adresseNative(greffon: GreffonNotifications): Promise<string> {
  const ecoutes: (PoigneeNative | Promise<PoigneeNative>)[] = [];
  const donnee = new Promise<string>((donner, echouer) => {
    ecoutes.push(
      greffon.ecouter?.('registration', (e) => donner(String(e?.value ?? ''))),
      greffon.ecouter?.('registrationError', (e) => {
        const code = texteEchec(e?.error) || 'inscription refusée par le système';
        echouer(new Error(code.slice(0, ERREUR_NATIVE_MAX)));
      }),
    );
    greffon.inscrire?.().catch(echouer);
  });
  try {
    return await avantDelai(donnee, 'jeton-delai');
  } finally {
    for (const ecoute of ecoutes) void retirerEcoute(ecoute);
  }
}

/** L'abonnement du navigateur, fait au besoin avec la clé du serveur. */
export async function abonner(cleServeur: () => Promise<string>): Promise<PushSubscription> {
  const pret = navigator.serviceWorker.ready;
  const { pushManager } = await avantDelai(pret, 'service-worker-inactif');
  return (
    (await pushManager.getSubscription()) ??
    (await pushManager.subscribe({
      userVisibleOnly: true,
      applicationServerKey: deB64u(await cleServeur()),
    }))
  );
}

/** L'abonnement déjà fait, s'il y en a un. */
export async function abonnement(): Promise<PushSubscription | null> {
  const inscrit = await navigator.serviceWorker?.getRegistration();
  return (await inscrit?.pushManager.getSubscription()) ?? null;
}

async function avantDelai<T>(attente: Promise<T>, code: string): Promise<T> {
  let minuteur: ReturnType<typeof setTimeout> | undefined;
  const limite = new Promise<never>((_, echouer) => {
    minuteur = setTimeout(() => echouer(new Error(code)), DELAI_MS);
  });
  try {
    return await Promise.race([attente, limite]);
  } finally {
    clearTimeout(minuteur);
  }
}
