/** Cet appareil peut-il garder une clé ? */
export function clePossible(): boolean {
  return typeof PublicKeyCredential === 'function' && isSecureContext && 'credentials' in navigator;
}

/** L'appareil sait-il reconnaître la personne qui le tient ? */
export async function bioDisponible(): Promise<boolean> {
  if (!clePossible()) return false;
  try {
    return await PublicKeyCredential.isUserVerifyingPlatformAuthenticatorAvailable();
  } catch {
    return false;
  }
}
