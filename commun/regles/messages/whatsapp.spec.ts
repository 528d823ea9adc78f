/*
 * Checks how missing WhatsApp settings fall back to their defaults, how consent is read and how
 * the monthly count is worded.
 */
import {
  accordWhatsappDonne,
  basculerTypeWhatsapp,
  compteurWhatsappMois,
  recusOuRappelsWhatsapp,
} from './whatsapp.ts';

it('complète les quatre réglages en inversant un seul', () => {
  expect(recusOuRappelsWhatsapp(null)).toBe(false);
  expect(basculerTypeWhatsapp({ acces: false }, 'recus')).toEqual({
    acces: false,
    recus: true,
    rappels: false,
    waveRefuse: false,
  });
  // Access is on by default, so inverting it with no saved settings gives `false`.
  expect(basculerTypeWhatsapp(undefined, 'acces').acces).toBe(false);
});

it('ne prend pour accord que le vrai booléen', () => {
  // The text 'true' is truthy, yet must not pass for consent.
  const accord = { accord: 'true', le: 0, source: 'gestion' } as unknown as { accord: boolean };
  expect(accordWhatsappDonne(accord)).toBe(false);
});

// 43 / 50 is 0.86, just over the 0.85 threshold for 'proche'; a zero quota counts as full.
it.each([
  [0, 0, '0 / 0 message ce mois', 'plein', 1],
  [43, 50, '43 / 50 messages ce mois', 'proche', 0.86],
  [50, 50, '50 / 50 messages ce mois', 'plein', 1],
  [12.6, 100, '13 / 100 messages ce mois', 'ok', 0.13],
])('compte %s sur %s', (utilises, quota, texte, niveau, part) => {
  expect(compteurWhatsappMois(utilises, quota)).toEqual({ texte, niveau, part });
});
