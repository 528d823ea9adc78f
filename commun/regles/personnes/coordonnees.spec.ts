/*
 * These tests pin the life of a contact change proposed by someone else: whether it is still
 * pending, how it is worded, and whether a notification tap counts as confirmation. The stored
 * record goes through `changementEnAttente`, whose result feeds both the text for the person
 * waiting and the question put to the holder. Every clock-dependent call receives the same fixed
 * noon, so expiry and age limits are checked to the millisecond.
 */
import {
  affichageAttente,
  changementEnAttente,
  confirmationRequise,
  jetonConfirmation,
  telAvecIndicatif,
  texteDemandeTitulaire,
} from './coordonnees.ts';

/**
 * No zone in the text, so it is read as local time, like the hours the deadline displays; the
 * expected texts hold in any time zone.
 */
const MIDI = new Date('2026-03-10T12:00:00').getTime();
const attente = { id: 'abcdefghij1234567890', parNom: 'Awa Fall', parRole: 'Trésorier(e)' };
const telAttente = { ...attente, tel: '77 123 45 67', indicatif: '221', expireMs: MIDI + 1 };

// An empty number is a real request to remove it, so it gives an empty value, while no pending
// change gives undefined. Expiry equal to now already counts as expired.
it.each([
  { cas: 'qui attend', change: {}, valeur: '+221 77 123 45 67' },
  { cas: 'à retirer', change: { tel: '' }, valeur: '' },
  { cas: 'expiré', change: { expireMs: MIDI }, valeur: undefined },
  { cas: 'sans id', change: { id: '' }, valeur: undefined },
])('un numéro $cas', ({ change, valeur }) => {
  const fiche = { telAttente: { ...telAttente, ...change } };
  expect(changementEnAttente(fiche, 'tel', MIDI)?.valeur).toBe(valeur);
});

it.each([
  ['221', '77 123 45 67', '+221 77 123 45 67'],
  ['', '77 123 45 67', '+221 77 123 45 67'],
  ['221', '+33 6 12 34 56 78', '+33 6 12 34 56 78'],
  ['221', '', ''],
])('« %s » et « %s » se lisent « %s »', (indicatif, tel, lu) => {
  expect(telAvecIndicatif(indicatif, tel)).toBe(lu);
});

it('la personne ne confirme que ce qui ouvre déjà son propre compte', () => {
  const fiche = { mdpProvisoire: false, tel: '77 123 45 67' };
  expect(confirmationRequise(fiche, false)).toBe(true);
  expect(confirmationRequise(fiche, false, 'tel')).toBe(true);
  // With no digit in the current number, a first number needs no confirmation here; an `admin`
  // profile would still require it.
  expect(confirmationRequise({ ...fiche, tel: '' }, false, 'tel')).toBe(false);
  expect(confirmationRequise({ ...fiche, mdpProvisoire: true }, false)).toBe(false);
  expect(confirmationRequise(fiche, true)).toBe(false);
});

it('l’échéance se dit par son heure, et le lendemain par son nom', () => {
  const le = (iso: string) => {
    const fiche = { emailAttente: { ...attente, email: '', expireMs: new Date(iso).getTime() } };
    return affichageAttente(changementEnAttente(fiche, 'email', MIDI)!, 'Khady', MIDI);
  };
  expect(le('2026-03-10T23:40:00')).toEqual({
    valeur: 'Adresse retirée',
    suite: 'Khady doit confirmer avant 23\u00a0h\u00a040.',
  });
  expect(le('2026-03-11T09:05:00').suite).toContain('demain à\u00a09\u00a0h\u00a005');
});

// The wording depends on which side is empty: both filled replaces, no current value adds, no new
// value removes.
it.each([
  [
    '77 123 45 67',
    '+221 76 000 00 00',
    'veut remplacer votre numéro +221 76 000 00 00 par +221 77 123 45 67.',
  ],
  ['77 123 45 67', '', 'veut ajouter le numéro +221 77 123 45 67 à votre compte.'],
  ['', '+221 76 000 00 00', 'veut retirer le numéro +221 76 000 00 00 de votre compte.'],
])('« %s » à la place de « %s »', (tel, actuelle, texte) => {
  const changement = changementEnAttente({ telAttente: { ...telAttente, tel } }, 'tel', MIDI)!;
  const demande = texteDemandeTitulaire(changement, actuelle, MIDI);
  expect(demande.texte).toBe(`Awa Fall (Trésorier(e)) ${texte}`);
});

const url = 'https://exemple.sn/?confirmer=abcdefghij1234567890';
// The age must be at least 0 and under 120 000 ms, so exactly two minutes is already too late.
// Cases without `oui` expect an empty token.
it.each([
  { cas: 'touché à l’instant', geste: { action: 'confirmer', url, t: MIDI }, oui: true },
  { cas: 'il y a deux minutes', geste: { action: 'confirmer', url, t: MIDI - 120_000 } },
  { cas: 'dans le futur', geste: { action: 'confirmer', url, t: MIDI + 1 } },
  { cas: 'un autre bouton', geste: { action: 'voir', url, t: MIDI } },
  { cas: 'sans jeton', geste: { action: 'confirmer', url: 'https://exemple.sn/', t: MIDI } },
  { cas: 'aucun geste', geste: null },
])('le bouton de la notification, $cas', ({ geste, oui }) => {
  expect(jetonConfirmation(geste, MIDI)).toBe(oui ? attente.id : '');
});
