/** L'image SVG d'un QR code qui porte ce texte ; de quoi le dessiner se charge au premier besoin. */
export async function imageQr(texte: string): Promise<string> {
  const { renderSVG } = await import('uqr');
  return renderSVG(texte, { ecc: 'M', border: 2 });
}
