/*
 * Checks that half an emoji is dropped while accents, spaces and ampersands are percent-encoded.
 */
import { lienWhatsapp } from './lien-whatsapp.ts';

it('écrit un lien même si le texte a été coupé au milieu d’un émoji', () => {
  expect(lienWhatsapp('221770000000', 'Merci & à bientôt 🎉'.slice(0, -1))).toBe(
    'https://wa.me/221770000000?text=Merci%20%26%20%C3%A0%20bient%C3%B4t%20',
  );
});
