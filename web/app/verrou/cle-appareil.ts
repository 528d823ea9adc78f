import { deB64u, versB64u } from '@commun/regles/textes/base64';
// La clé que l'appareil garde lui-même : il la rend après un doigt, un visage ou son propre code.

const DELAI_MS = 60_000;
const hasard = () => crypto.getRandomValues(new Uint8Array(32));

/** Crée la clé du compte et rend son id ; lève l'erreur de l'appareil, ou du refus de la personne. */
export async function creerCleAppareil(uid: string, nom: string): Promise<string> {
  const cle = await navigator.credentials.create({
    publicKey: {
      challenge: hasard(),
      rp: { name: 'Wonsara' },
      user: { id: new TextEncoder().encode(uid), name: nom, displayName: nom },
      pubKeyCredParams: [
        { type: 'public-key', alg: -7 },
        { type: 'public-key', alg: -257 },
      ],
      authenticatorSelection: {
        authenticatorAttachment: 'platform',
        userVerification: 'required',
        residentKey: 'discouraged',
      },
      timeout: DELAI_MS,
      attestation: 'none',
    },
  });
  if (!cle) throw new Error('Clé non créée');
  return versB64u(new Uint8Array((cle as PublicKeyCredential).rawId));
}

/** Se résout quand l'appareil a reconnu la personne. */
export async function demanderCleAppareil(id: string): Promise<void> {
  const reponse = await navigator.credentials.get({
    publicKey: {
      challenge: hasard(),
      allowCredentials: [{ type: 'public-key', id: deB64u(id) }],
      userVerification: 'required',
      timeout: DELAI_MS,
    },
  });
  if (!reponse) throw new Error('Clé non rendue');
}

export const estAnnulation = (erreur: unknown): boolean =>
  ['NotAllowedError', 'AbortError'].includes((erreur as Error | null)?.name ?? '');
