import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { GestionTenue } from '../../etat/gestion/essais/gestion-tenue';
import { SaisieTontine } from './saisie-tontine';

let tenue: GestionTenue;
let s: SaisieTontine;
beforeEach(async () => {
  tenue = new GestionTenue();
  await tenue.ouvrir({ type: 'tontine' });
  s = TestBed.runInInjectionContext(() => new SaisieTontine(signal(null)));
});
afterEach(() => tenue.fermer());

it('ne dit le numéro, ou le matricule, que de ceux qui portent le même nom', () => {
  const awa = { prenom: 'Awa', nom: 'Diop' };
  const members = [
    { ...awa, id: 'a', tel: '77 123 45 67' },
    { ...awa, id: 'b', matricule: 'M2' },
    { id: 'c', prenom: 'Khady', nom: 'Fall', matricule: 'M3' },
  ];
  tenue.remplir({ members });
  s.ajouter('a');
  // Même pris, l'autre se reconnaît encore.
  expect(s.candidats().map(({ repere }) => repere)).toEqual(['M2', '']);
  expect(s.lignes().map(({ repere }) => repere)).toEqual(['77 123 45 67']);
});

it('ne demande de chercher des participants qu’à un groupe qui en a', () => {
  const apres = (...ids: string[]) => {
    tenue.remplir({ members: ids.map((id) => ({ id })) });
    return s.peutChercher();
  };
  // Tant que les membres n'ont pas répondu, personne ne sait.
  expect([s.peutChercher(), apres('awa'), apres('awa', 'b')]).toEqual([true, false, true]);
});
