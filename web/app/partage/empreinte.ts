/** L'empreinte SHA-256 d'un texte, en 64 chiffres hexadécimaux. */
export async function hacherSha256(texte: string): Promise<string> {
  const empreinte = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(texte));
  return Array.from(new Uint8Array(empreinte), (o) => o.toString(16).padStart(2, '0')).join('');
}
