/** L'image SVG d'un QR code qui porte ce texte. Le dessin se charge au premier besoin. */
export const imageQr: (texte: string) => Promise<string> = () =>
  Promise.reject(new Error('aucun dessin de QR code'));
