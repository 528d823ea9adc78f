import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { GestionTenue } from '../../etat/gestion/essais/gestion-tenue';
import { SaisieTontine } from './saisie-tontine';

it('ne dit le numéro, ou le matricule, que de ceux qui portent le même nom', async () => {
  const tenue = new GestionTenue();
  await tenue.ouvrir({ type: 'tontine' });
  const awa = { prenom: 'Awa', nom: 'Diop' };
  const members = [
    { ...awa, id: 'a', tel: '77 123 45 67' },
    { ...awa, id: 'b', matricule: 'M2' },
    { id: 'c', prenom: 'Khady', nom: 'Fall', matricule: 'M3' },
  ];
  tenue.remplir({ members });
  const s = TestBed.runInInjectionContext(() => new SaisieTontine(signal(null)));
  s.ajouter('a');
  // Même pris, l'autre se reconnaît encore.
  expect(s.candidats().map(({ repere }) => repere)).toEqual(['M2', '']);
  expect(s.lignes().map(({ repere }) => repere)).toEqual(['77 123 45 67']);
  tenue.fermer();
});
