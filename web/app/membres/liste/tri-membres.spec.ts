/*
 * Checks the state behind the members list in a test harness: server replies are pushed in, then
 * the computed signals are read back. One scenario switches group and looks at the filters, the
 * other lets tontines and payments arrive after the list exists.
 */
import { TestBed } from '@angular/core/testing';
import { GestionTenue } from '../../etat/gestion/essais/gestion-tenue';
import { TriMembres } from './tri-membres';

it('un autre groupe s’ouvre sans les filtres de celui d’avant', async () => {
  const tenue = new GestionTenue('admin');
  tenue.serveur.reponses['v2/moi'] = () => [200, { uid: 'awa', profil: { clientUid: 'c' } }];
  const g = await tenue.ouvrir();
  tenue.repondre('groupes', [{ id: 'g' }, { id: 'h' }], 'c');
  const remplir = (membre: object, commission: object) => {
    tenue.remplir({ members: [{ ...membre }], admins: [], commissions: [{ ...commission }] });
  };
  remplir({ id: 'm1', commissions: [{ commissionId: 'c1' }] }, { id: 'c1', nom: 'Social' });
  const tri = TestBed.runInInjectionContext(() => new TriMembres());
  tri.comm.set('c1');
  tri.etat.set('carte-payee');
  // Both filters are active, and m1 is in c1 but has no card payment, hence 0 out of 1.
  expect(tri.sousTitre()).toBe('0 sur 1 membres');

  g.ouvrirGroupe('h');
  TestBed.tick();
  remplir({ id: 'm2', montant: 0 }, { id: 'c2', nom: 'Accueil' });
  // c1 is absent from the new commissions and the group id changed, so both filters fall back to
  // empty and m2 shows.
  expect([tri.comm(), tri.etat(), tri.vide()]).toEqual(['', '', false]);
  tenue.fermer();
});

it('chaque ligne suit les tontines, arrivées après elle, puis versées', async () => {
  const tenue = new GestionTenue();
  await tenue.ouvrir({ type: 'tontine' });
  const tri = TestBed.runInInjectionContext(() => new TriMembres());
  TestBed.tick();
  tenue.remplir({ members: [{ id: 'm' }] });
  const ligne = () => tri.visibles()[0];
  expect(ligne()).toMatchObject({ tontine: { nb: 0 }, cotiser: false });

  const mai = { mois: '2026-05', membreId: 'm' };
  const tontine = { id: 't', groupeId: 'g', source: 'tontine', montant: 500, participants: ['m'] };
  tenue.repondre('tontines', [{ ...tontine, tours: [mai] }]);
  expect(ligne()).toMatchObject({ tontine: { nb: 1 }, cotiser: true, etat: 'en-retard' });
  const versements = [{ membreId: 'm', montant: 500, date: '2026-05-02' }];
  // A payment of 500 covers the amount due for that round, which ends the late state.
  tenue.repondre('tontines', [{ ...tontine, tours: [{ ...mai, versements }] }]);
  expect(ligne()).toMatchObject({ etat: 'a-jour' });
  tenue.fermer();
});
