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
  expect(tri.sousTitre()).toBe('0 sur 1 membres');

  g.ouvrirGroupe('h');
  TestBed.tick();
  remplir({ id: 'm2', montant: 0 }, { id: 'c2', nom: 'Accueil' });
  expect([tri.comm(), tri.etat(), tri.vide()]).toEqual(['', '', false]);
  tenue.fermer();
});
