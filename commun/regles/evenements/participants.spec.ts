/*
 * Checks how payments become participant lines, using a small member list that holds an active, a
 * departed and a deleted person, then how identical payments are counted and removed one at a
 * time.
 */
import type { Membre } from '../enregistrements.ts';
import { nbPareils, participantsDe, sansUn } from './participants.ts';

const MEMBRES: readonly Membre[] = [
  { id: 'a', prenom: 'Awa', nom: 'Ndiaye', matricule: '031', profil: 'tresorier' },
  { id: 'parti', prenom: 'Modou', nom: 'Kane', actif: false, quitte: true },
  { id: 'efface', prenom: 'Ousmane', nom: 'Faye', supprime: true },
];
const chercher = (id: unknown) => MEMBRES.find((m) => m.id === id);

it('montre chaque membre qui a versé, même parti, et qui a reçu son argent', () => {
  // Listed oldest first, so the expected lines come out reversed. Payment 2 takes the treasurer's
  // current name through the id; payment 1 has only a stored name, which is trimmed.
  const contributions = [
    { id: '1', membreId: 'a', montant: 500, date: '2026-03-01', tresorier: ' Ancien nom ' },
    { id: '2', membreId: 'parti', montant: 300, date: '2026-03-02', tresorierId: 'a' },
    { id: '3', membreId: 'efface', montant: 100, date: '2026-03-03', tresorierId: 'inconnu' },
    { id: '4', membreId: 'sans-fiche', montant: 100, date: '2026-03-04' },
  ];
  const lignes = participantsDe({ contributions }, chercher).map((p) =>
    [p.nom, p.ini, p.ancien, p.ancienRouge, p.versePar].join('|'),
  );
  expect(lignes).toEqual([
    'Membre supprimé|MS||false|',
    'Ousmane Faye|OF|supprimé|true|',
    'Modou Kane|MK|désactivé|false|Awa Ndiaye',
    'Awa Ndiaye|AN||false|Ancien nom',
  ]);
});

it('de deux versements pareils, n’en retire qu’un', () => {
  const pareil = { membreId: 'a', montant: 500, date: '2026-03-01' };
  const autre = { ...pareil, montant: 200 };
  // The last entry has its fields in another order and still counts as identical, since fields are
  // sorted before comparison.
  const liste = [autre, pareil, { date: '2026-03-01', montant: 500, membreId: 'a' }];
  expect(nbPareils(liste, pareil)).toBe(2);
  // Only the first match goes, and the rest keep their order.
  expect(sansUn(liste, pareil)).toEqual([autre, pareil]);
});
