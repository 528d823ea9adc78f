/*
 * Checks a receipt from its displayed status to the message sent to the member. The sentence is
 * built from the list of months, and the message contains the sentence, so the later tests also
 * cover the earlier steps.
 */
import { etatRecu, messageRecu, moisDuRecu, phraseRecu, recusAConfirmerDe } from './recus.ts';

const mois = (date: string, nom: string) => ({ date, mois: nom });

// The deadline itself still counts as waiting; one millisecond later the receipt is "auto". An
// expiry of 0 means no deadline, and a contested receipt never turns "auto".
it.each([
  { statut: 'attente', expireMs: 1000, a: 1000, attendu: 'attente' },
  { statut: 'attente', expireMs: 1000, a: 1001, attendu: 'auto' },
  { statut: 'attente', expireMs: 0, a: 1001, attendu: 'attente' },
  { statut: 'conteste', expireMs: 1000, a: 1001, attendu: 'conteste' },
  { statut: 'confirme', auto: true, a: 0, attendu: 'auto' },
] as const)('reçu $statut à $a : $attendu', ({ a, attendu, ...recu }) => {
  expect(etatRecu(recu, a)).toBe(attendu);
});

it('ne propose que les reçus de la personne, les derniers d’abord', () => {
  const recus = [
    { id: 'ancien', membreId: 'a', statut: 'attente', creeMs: 1 },
    { id: 'recent', membreId: 'a', statut: 'attente', creeMs: 2 },
    { id: 'autre', membreId: 'b', statut: 'attente', creeMs: 3 },
    { id: 'fait', membreId: 'a', statut: 'confirme', creeMs: 4 },
  ] as const;
  expect(recusAConfirmerDe(recus, 'a').map((r) => r.id)).toEqual(['recent', 'ancien']);
});

// Months are grouped by year, and a repeated one is written once. With a year starting in October
// (debut 9, counted from 0), a payment of November 2024 puts "Janvier" in 2025 and gives the card
// the label 2024-2025. Without a date, the month stands alone.
it.each([
  {
    lignes: [
      mois('2025-01-05', 'Janvier'),
      mois('2025-01-05', 'Février'),
      mois('2025-01-05', 'Mars'),
      mois('2025-01-05', 'Mars'),
    ],
    debut: 0,
    attendu: 'janvier, février et mars 2025',
  },
  {
    lignes: [
      mois('2024-11-02', 'Novembre'),
      mois('2024-11-02', 'Janvier'),
      { date: '2024-11-02', mois: null, nature: 'carte' },
    ],
    debut: 9,
    attendu: 'novembre 2024 ; janvier 2025 ; carte de membre 2024-2025',
  },
  { lignes: [mois('', 'Mai')], debut: 0, attendu: 'mai' },
  { lignes: undefined, debut: 0, attendu: '' },
])('mois du reçu : $attendu', ({ lignes, debut, attendu }) => {
  expect(moisDuRecu({ lignes }, debut)).toBe(attendu);
});

// Number formatting may separate thousands with no-break spaces; the sentence turns each run of
// white space into one plain space, which this exact comparison relies on.
it('écrit la phrase du membre avec de simples espaces', () => {
  expect(phraseRecu({ mode: 'Espèces', total: 12_450_000 })).toBe(
    'Vous avez remis 12 450 000 FCFA en espèces à la gestion.',
  );
});

it('nomme dans le message les années que montre le panneau', () => {
  // The date is built in local time because the text reads it in local time, so the day stays the
  // 5th in any time zone. Paid in January 2025 with a year starting in October, "Novembre" is that
  // of 2024; dropping the last argument would change that year.
  const recu = {
    numero: 12,
    mode: 'Virement Bancaire',
    total: 5000,
    parNom: 'Awa Ndiaye',
    creeMs: new Date(2025, 0, 5).getTime(),
    lignes: [mois('2025-01-05', 'Novembre')],
  };
  expect(messageRecu(recu, { prenom: 'Ibra' }, 'Dahira', 'https://exemple.sn', 9)).toBe(
    'Bonjour Ibra, Dahira : reçu n° 12. Vous avez viré 5 000 FCFA par virement à Awa Ndiaye ' +
      'le 5 janvier 2025, pour novembre 2024. Merci de confirmer (ou de contester) dans ' +
      "l'application, sous 24 heures (sans réponse, il est validé) : https://exemple.sn",
  );
});
