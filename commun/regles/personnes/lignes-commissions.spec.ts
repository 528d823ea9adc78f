/*
 * Checks how members are grouped under their commissions with their roles, whether a record
 * carries a `commissions` list or the single `commissionId` and `roleCommission` pair.
 */
import type { Membre } from '../enregistrements.ts';
import { lignesCommissions } from './lignes-commissions.ts';

it('range chacun dans ses commissions, avec son rôle, sous l’une ou l’autre forme de fiche', () => {
  const membres: Membre[] = [
    { id: '1', prenom: 'Zeynab', commissions: [{ commissionId: 'c', role: 'trésorier' }] },
    { id: '2', prenom: 'Awa', matricule: '031', commissionId: 'c', roleCommission: 'adjoint' },
    { id: '3', prenom: 'Modou', commissions: [{ commissionId: 'c', role: 'responsable' }] },
    { id: '4', prenom: 'Khady', commissions: [{ commissionId: 'c', role: 'responsable' }] },
    { id: '5', prenom: 'Ibou', commissionId: 'c', commissions: [] },
  ];
  // Ibou appears nowhere: his empty list prevails over his `commissionId`. A commission without
  // members still gets a line.
  const [pleine, vide] = lignesCommissions([{ id: 'c', nom: 'Accueil' }, { id: 'd' }], membres);
  expect(pleine).toMatchObject({ resp: 'Modou, Khady', adj: 'Awa' });
  // File order is kept here, and « trésorier » is labelled as a plain member. The sorted list puts
  // those in charge first, then the deputy, with equal roles in name order.
  expect(pleine?.membres.map((e) => `${e.nom} ${e.libRole}`)).toEqual([
    ...['Zeynab Membre', 'Awa Adjoint', 'Modou Responsable', 'Khady Responsable'],
  ]);
  expect(pleine?.membresTries.map((e) => e.nom)).toEqual(['Khady', 'Modou', 'Awa', 'Zeynab']);
  expect(vide).toMatchObject({ membres: [], resp: '', adj: '' });
});
