// Des octets écrits en texte : base64url pour les clés et les jetons, base64 dans les adresses `data:`.

export function versB64u(octets: Uint8Array): string {
  const binaire = Array.from(octets, (o) => String.fromCharCode(o)).join('');
  return btoa(binaire).replace(/\+/g, '-').replace(/\//g, '_').replace(/=+$/, '');
}

export function deB64u(texte: string): Uint8Array<ArrayBuffer> {
  const binaire = atob(texte.replace(/-/g, '+').replace(/_/g, '/'));
  return Uint8Array.from(binaire, (c) => c.charCodeAt(0));
}

/** Poids réel d'une image écrite en adresse `data:`. */
export function octetsDataUrl(adresse: string): number {
  const virgule = adresse.indexOf(',');
  if (virgule < 0) return 0;
  const remplissage = Number(adresse.endsWith('=')) + Number(adresse.endsWith('=='));
  return Math.floor(((adresse.length - virgule - 1) * 3) / 4) - remplissage;
}
