/*
 * Runs encoreDu on a refused payment and checks whether the member still owes what it was meant to
 * settle. Three tables feed it: events, free events with a backdated gift, then monthly dues and
 * tontine shares. Each case spreads its own fields over a shared base, so a row states just what
 * differs. Whatever the debts leave out counts as not owed, which the last case relies on.
 */
import type { Evenement, Paiement } from '../enregistrements.ts';
import { tontineComplete } from '../tontine/enregistrements.ts';
import { encoreDu, type Dettes } from './encore-du.ts';

/**
 * Months count from zero here, so 5 is June: the refusal falls on 10 June 2026, the day that free
 * gifts are compared with.
 */
const refuse: Paiement = { id: 'p', verification: { leMs: new Date(2026, 5, 10, 9).getTime() } };
const verse = (montant: number, date: string) => ({ membreId: 'awa', montant, date });

describe('un paiement refusé est-il encore dû ?', () => {
  // A fixed amount looks at the total given, whatever its date: 3000 paid on 1 June settles it
  // although the refusal came later. A free event, with an amount of 0, looks at when the gift was
  // made.
  it.each<{ cas: string; evenement: Partial<Evenement>; du: boolean }>([
    { cas: 'rien versé', evenement: {}, du: true },
    { cas: 'une partie', evenement: { contributions: [verse(500, '2026-06-11')] }, du: true },
    { cas: 'tout', evenement: { contributions: [verse(3000, '2026-06-01')] }, du: false },
    { cas: 'passé', evenement: { date: '2026-06-11' }, du: false },
    {
      cas: 'libre, donné avant le refus',
      evenement: { montant: 0, contributions: [verse(500, '2026-06-09')] },
      du: true,
    },
    {
      cas: 'libre, donné depuis',
      evenement: { montant: 0, contributions: [verse(500, '2026-06-10')] },
      du: false,
    },
  ])('événement, $cas : $du', ({ evenement, du }) => {
    const evenements = [{ id: 'e', date: '2026-06-20', montant: 3000, ...evenement }];
    const p = { ...refuse, type: 'evenement', evenementId: 'e' };
    expect(encoreDu(p, { uid: 'awa', jourIso: '2026-06-12', evenements })).toBe(du);
  });

  it.each([
    { cas: 'fait avant le paiement', don: { id: 'd1' }, du: true },
    { cas: 'noté depuis', don: { id: 'd2' }, du: false },
    { cas: 'venu d’un autre paiement', don: { id: 'd2', paiementId: 'p2' }, du: true },
    { cas: 'sans id', don: {}, du: true },
  ])('libre, un don daté d’avant, $cas : $du', ({ don, du }) => {
    // The gift is dated 8 June, before the refusal, so only its id, its paiementId and the list of
    // known gifts can make it count as later.
    const contributions = [{ ...verse(500, '2026-06-08'), ...don }];
    const evenements = [{ id: 'e', date: '2026-06-20', contributions }];
    const p = { ...refuse, type: 'evenement', evenementId: 'e', donsConnus: ['d1'] };
    expect(encoreDu(p, { uid: 'awa', jourIso: '2026-06-12', evenements })).toBe(du);
  });

  const tours = [
    { mois: '2026-05', versements: [{ id: 'v', membreId: 'awa', montant: 1000 }] },
    { mois: '2026-06', statut: 'remis' },
    { mois: '2026-07' },
  ];
  // With a share of 1000, May is fully paid, June is already handed over and July is neither, so
  // July alone is still due.
  const tontines = [tontineComplete({ id: 't', montant: 1000, tours })];
  const exercice = { exercice: 2026, mois: ['Juin', 'Juillet'] };
  it.each<{ cas: string; p: Partial<Paiement>; dettes?: Partial<Dettes>; du: boolean }>([
    { cas: 'des mois dus', p: { annee: 2026, mois: ['Juin'] }, dettes: exercice, du: true },
    { cas: 'un mois payé', p: { annee: 2026, mois: ['Mai', 'Juin'] }, dettes: exercice, du: false },
    { cas: 'une autre année', p: { annee: 2025, mois: ['Juin'] }, dettes: exercice, du: false },
    {
      cas: 'une part due',
      p: { type: 'tontine', mois: ['2026-07'] },
      dettes: { tontines },
      du: true,
    },
    { cas: 'versée', p: { type: 'tontine', mois: ['2026-05'] }, dettes: { tontines }, du: false },
    { cas: 'remise', p: { type: 'tontine', mois: ['2026-06'] }, dettes: { tontines }, du: false },
    { cas: 'tontines inconnues', p: { type: 'tontine', mois: ['2026-07'] }, du: false },
  ])('$cas : $du', ({ p, dettes, du }) => {
    expect(encoreDu({ ...refuse, tontineId: 't', ...p }, { uid: 'awa', ...dettes })).toBe(du);
  });
});
