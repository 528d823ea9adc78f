/** Ouvre WhatsApp avec ce texte. `numero` : les chiffres, indicatif compris ; vide, la personne choisit. */
export function lienWhatsapp(numero: string, texte: string): string {
  // Une moitié d'émoji, laissée par un texte coupé, ferait échouer l'encodage.
  return `https://wa.me/${numero}?text=${encodeURIComponent(texte.replace(/\p{Cs}/gu, ''))}`;
}

/** Le même, pour un numéro écrit avec son +, des espaces ou des tirets. */
export function lienWa(numero: string, texte: string): string {
  return lienWhatsapp(numero.replace(/\D/g, ''), texte);
}
