/*
 * Checks the message that hands out a group's code, from its template to the WhatsApp link that
 * carries it.
 */
import { lienPartageGroupe, messagePartageGroupe } from './partage-groupe.ts';

const groupe = { nom: 'Nouroul Houda', code: 'DAH-7K2P' };

it.each([
  {
    cas: 'avec ses variables',
    texte: '{type} {groupe} : {matricule} {lien}',
    attendu: 'dahira Nouroul Houda : DAH-7K2P https://w.sn/acces?code=DAH-7K2P',
  },
  {
    cas: 'sans lien : il s’ajoute',
    texte: 'Venez !',
    attendu: 'Venez !\nhttps://w.sn/acces?code=DAH-7K2P',
  },
])('le message du groupe, $cas', ({ texte, attendu }) => {
  // The type name goes in lower case, and the slash ending the base address is not doubled in the
  // link.
  expect(messagePartageGroupe(groupe, 'Dahira', 'https://w.sn/', texte)).toBe(attendu);
});

it('ouvre WhatsApp sans numéro, avec le texte du groupe ou celui d’origine', () => {
  // Without an argument the group has no text of its own, so the original wording is used.
  const lien = (messagesAuto = {}) =>
    new URL(lienPartageGroupe({ ...groupe, messagesAuto }, 'Dahira', 'https://w.sn'));
  expect(lien({ partageGroupe: 'Rejoignez {groupe}' }).searchParams.get('text')).toBe(
    'Rejoignez Nouroul Houda\nhttps://w.sn/acces?code=DAH-7K2P',
  );
  // A bare path means no recipient is set; the person picks the discussion.
  expect(lien().pathname).toBe('/');
  expect(lien().searchParams.get('text')).toContain('Le matricule de votre dahira, DAH-7K2P');
});
