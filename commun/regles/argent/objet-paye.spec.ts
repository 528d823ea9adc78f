/*
 * Traces a payment back to the event or tontine it pays for, by id if it has one, otherwise by
 * group and name. Several entries share a name, so the cases show which one wins the tie.
 */
import type { Evenement, Paiement } from '../enregistrements.ts';
import { tontineComplete } from '../tontine/enregistrements.ts';
import { evenementPaye, tontinePayee } from './objet-paye.ts';

const gamou = (id: string, cree: number, champs: Partial<Evenement> = {}): Evenement => ({
  ...{ id, groupeId: 'g', nom: 'Gamou', createdAt: { __ts: cree } },
  ...champs,
});
/**
 * "ailleurs" and "Magal" share the time 200 and come after "cette année"; since a later equal time
 * wins, either would be returned if group or name were not compared.
 */
const evenements = [
  gamou('cette année', 200),
  gamou('l’an dernier', 100),
  gamou('le prochain', 300),
  gamou('ailleurs', 200, { groupeId: 'autre' }),
  gamou('Magal', 200, { nom: 'Magal' }),
];

it.each<{ cas: string; p: Partial<Paiement>; trouve?: string }>([
  {
    cas: 'son id',
    p: { evenementId: 'l’an dernier', creeLe: { __ts: 250 } },
    trouve: 'l’an dernier',
  },
  { cas: 'son nom', p: { evenementNom: 'Gamou', creeLe: { __ts: 250 } }, trouve: 'cette année' },
  { cas: 'l’heure manque', p: { evenementNom: 'Gamou' }, trouve: 'le prochain' },
  { cas: 'supprimé', p: { evenementId: 'parti', evenementNom: 'Gamou' } },
  { cas: 'une cotisation', p: { type: 'cotisation', evenementNom: 'Gamou' } },
])('retrouve l’événement payé : $cas', ({ p, trouve }) => {
  const paiement = { id: 'p', type: 'evenement', groupeId: 'g', ...p };
  expect(evenementPaye(paiement, evenements)?.id).toBe(trouve);
});

it('retrouve la tontine payée, par son id, ou par son nom et ses mois', () => {
  const tontines = ['2025-01', '2026-03'].map((mois) =>
    tontineComplete({ id: mois, groupeId: 'g', nom: 'Natt', tours: [{ mois }] }),
  );
  // Only the second cycle has this month. With an id, the list is cut to that one tontine first,
  // so it is returned even though its months differ.
  const p = { id: 'p', type: 'tontine', groupeId: 'g', tontineNom: 'Natt', mois: ['2026-03'] };
  expect(tontinePayee(p, tontines)?.id).toBe('2026-03');
  expect(tontinePayee({ ...p, tontineId: '2025-01' }, tontines)?.id).toBe('2025-01');
});
