/*
 * Checks the order of the rows, the head count and the roles that `commissionsVuesPar` gives for
 * one member.
 */
import { commissionsVuesPar } from './lignes-commissions';

it('met les siennes d’abord, et ne compte ni les partis ni les désactivés', () => {
  const dans = (commissionId: string, role: string) => ({ commissions: [{ commissionId, role }] });
  const moi = { id: 'moi', prenom: 'Awa', ...dans('z', 'responsable') };
  const lignes = commissionsVuesPar(
    moi,
    [
      { id: 'a', nom: 'Accueil' },
      { id: 'z', nom: 'Zikr' },
      { id: 'e', nom: 'Études' },
    ],
    [
      moi,
      { id: 'b', prenom: 'Modou', ...dans('z', 'adjoint') },
      { id: 'c', prenom: 'Parti', supprime: true, ...dans('z', 'responsable') },
      { id: 'd', prenom: 'Absent', actif: false, ...dans('a', 'responsable') },
      { id: 'e', prenom: 'Ancien', commissionId: 'a', roleCommission: 'membre' },
    ],
  );
  // Zikr counts Awa and Modou but not the deleted Parti. Absent is deactivated, so Accueil has no
  // one in charge, yet counts Ancien, whose membership is in the single `commissionId` form.
  // Études has nobody and still gets a row.
  expect(lignes).toEqual([
    { id: 'z', nom: 'Zikr', responsable: 'Awa', adjoint: 'Modou', nb: 2, monRole: 'Responsable' },
    { id: 'a', nom: 'Accueil', responsable: '', adjoint: '', nb: 1, monRole: '' },
    { id: 'e', nom: 'Études', responsable: '', adjoint: '', nb: 0, monRole: '' },
  ]);
});
