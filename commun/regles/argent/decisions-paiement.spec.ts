/*
 * Checks the French wording shown for an online payment, from its short and long labels to the
 * account of its decision, then the summary of followed payments. The tables pass partial records,
 * so they also fix what is displayed when a name, a year or a month is missing. One shared instant
 * and one shared decision feed the last two tests.
 */
import type { Paiement, VerificationPaiement } from '../enregistrements.ts';
import {
  bilanPaiementsSuivis,
  libellePaiement,
  objetPaiement,
  quoiPaye,
  texteDecision,
} from './decisions-paiement.ts';

// With a September start (8), November and December keep 2026 while January moves to 2027. Tontine
// keys carry their own year; one that cannot be read disappears from the short label but stays as
// typed in the long one.
it.each<{ paiement: Partial<Paiement>; debut?: number; court: string; long: string }>([
  {
    paiement: { type: 'cotisation', mois: ['Janvier', 'Mars'], annee: 2026 },
    court: 'Cotisation janv., mars',
    long: 'Cotisation · Janvier, Mars 2026',
  },
  {
    paiement: { type: 'cotisation', mois: ['Novembre', 'Décembre', 'Janvier'], annee: 2026 },
    debut: 8,
    court: 'Cotisation nov., déc., janv.',
    long: 'Cotisation · Novembre, Décembre 2026, Janvier 2027',
  },
  {
    paiement: { type: 'cotisation', mois: ['Mars'] },
    court: 'Cotisation mars',
    long: 'Cotisation · Mars',
  },
  { paiement: { type: 'cotisation' }, court: 'Cotisation', long: 'Cotisation · —' },
  {
    paiement: { type: 'evenement', evenementNom: 'Gamou' },
    court: 'Événement Gamou',
    long: 'Événement « Gamou »',
  },
  { paiement: { type: 'evenement' }, court: 'Événement', long: 'Événement « — »' },
  {
    paiement: { type: 'tontine', tontineNom: 'Natt', mois: ['2026-01', '2026-02'] },
    court: 'Tontine Natt · janv., févr.',
    long: 'Tontine « Natt » · Janvier 2026, Février 2026',
  },
  {
    paiement: { type: 'tontine', mois: ['bientôt'] },
    court: 'Tontine',
    long: 'Tontine « — » · bientôt',
  },
])('nomme $court', ({ paiement, debut = 0, court, long }) => {
  expect([libellePaiement(paiement), objetPaiement(paiement, debut)]).toEqual([court, long]);
});

// A payment without a type is worded as a contribution. Only the months are lowercased, so the
// names of tontines and events keep their capitals.
it.each<{ paiement: Partial<Paiement>; debut?: number; quoi: string }>([
  { paiement: { mois: ['Février', 'Mars'], annee: 2026 }, quoi: 'Février et mars 2026' },
  {
    paiement: { mois: ['Novembre', 'Décembre', 'Janvier'], annee: 2025 },
    debut: 8,
    quoi: 'Novembre et décembre 2025 et janvier 2026',
  },
  {
    paiement: { type: 'tontine', tontineNom: 'Tontine du marché', mois: ['2026-03'] },
    quoi: 'Tontine du marché, mars 2026',
  },
  { paiement: { type: 'evenement', evenementNom: 'Gamou' }, quoi: 'Gamou' },
])('dit au membre ce qu’il paie : $quoi', ({ paiement, debut, quoi }) => {
  expect(quoiPaye(paiement, debut)).toBe(quoi);
});

const leMs = new Date(2026, 2, 10, 9, 5).getTime();
const par = { leMs, par: 'awa', parNom: 'Awa Fall' };

// Without a time there is no text, even if a name is known. A missing decision reads as validated,
// and an empty reason adds no colon. For an automatic validation, the recording time replaces the
// decision time when present, and the day flag cuts off the hour.
it.each<[VerificationPaiement | null, string]>([
  [null, ''],
  [{ parNom: 'Awa Fall' }, ''],
  [par, 'Validé par Awa Fall le 10 mars à 09:05'],
  [{ leMs, decision: 'refuse', motif: '' }, 'Refusé par un responsable le 10 mars à 09:05'],
  [
    { ...par, decision: 'refuse', motif: 'introuvable' },
    'Refusé par Awa Fall le 10 mars à 09:05 : introuvable',
  ],
  [{ ...par, auto: true }, 'Validé par Awa Fall (mois enregistré le 10 mars à 09:05)'],
  [
    { ...par, auto: true, enregistreMs: leMs - 5 * 86_400_000, enregistreJour: true },
    'Validé par Awa Fall (mois enregistré le 5 mars)',
  ],
])('raconte la décision %o', (verification, texte) => {
  expect(texteDecision(verification)).toBe(texte);
});

// The unread ones are 'a' and 'd': 'b' has been seen, and 'c' was decided by the reader. So 'd' is
// quoted although 'c' is one millisecond later, and the newest unread time stays at leMs.
it('compte ce qui attend, et cite d’abord la décision que je n’ai pas vue', () => {
  const suivis: Paiement[] = [
    { id: 'a', statut: 'en_attente' },
    { id: 'b', statut: 'en_attente', vuPar: { moi: 1 } },
    {
      id: 'c',
      statut: 'paye',
      verification: { ...par, leMs: leMs + 1, par: 'moi', parNom: 'Moi' },
    },
    { id: 'd', statut: 'annule', verification: { ...par, decision: 'refuse' } },
  ];
  expect(bilanPaiementsSuivis(suivis, 'moi')).toEqual({
    attente: 2,
    decides: 2,
    nonLus: 2,
    nouveauMs: leMs,
    derniereDecision: 'Refusé par Awa Fall le 10 mars à 09:05',
  });
});
