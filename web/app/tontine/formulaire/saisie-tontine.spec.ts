/*
 * Checks the participant side of the form state: who can be chosen, how namesakes are told apart,
 * and when searching makes sense. A fresh `GestionTenue` is opened before each test and closed
 * after it. The form state is always built without an existing tontine, so the tests fill the
 * members and read its computed lists.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { GestionTenue } from '../../etat/gestion/essais/gestion-tenue';
import { ChercherParticipant } from './chercher-participant';
import { SaisieTontine } from './saisie-tontine';

let tenue: GestionTenue;
let s: SaisieTontine;
beforeEach(async () => {
  tenue = new GestionTenue();
  await tenue.ouvrir({ type: 'tontine' });
  // `SaisieTontine` calls `inject()` in a field initialiser, so it must be built inside an
  // injection context. The null signal puts it in creation mode.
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
  expect(s.candidats().map(({ repere }) => repere)).toEqual(['Mat. M2', '']);
  expect(s.lignes().map(({ repere }) => repere)).toEqual(['77 123 45 67']);
});

it.each([
  // « Mat. 8 » se lit sur sa ligne ; le début d'un prénom ne trouve que ce prénom.
  ['mat. 8', ['Fatou Diop Mat. 8']],
  ['mat', ['Matar Sy']],
  ['diop', ['Fatou Diop Mat. 7', 'Fatou Diop Mat. 8']],
])('« %s » trouve %o', async (cherche, attendu) => {
  const fatou = { prenom: 'Fatou', nom: 'Diop' };
  // Both Fatou share a full name, so each gets a « Mat. » mark. Matar's name is unique, so his
  // matricule 9 is expected nowhere.
  const members = ['7', '8'].map((matricule) => ({ ...fatou, id: matricule, matricule }));
  tenue.remplir({ members: [...members, { id: 'm', prenom: 'Matar', nom: 'Sy', matricule: '9' }] });
  const monte = TestBed.createComponent(ChercherParticipant);
  monte.componentRef.setInput('candidats', s.candidats());
  await monte.whenStable();
  const ecran = new EcranMonte(monte);
  const champ = ecran.hote.querySelector('input')!;
  champ.value = cherche;
  // Setting `value` from code fires no event, so the component would not see the search text
  // without this.
  champ.dispatchEvent(new Event('input'));
  await monte.whenStable();
  expect(ecran.textes('.nom')).toEqual(attendu);
});

it('ne demande de chercher des participants qu’à un groupe qui en a', () => {
  const apres = (...ids: string[]) => {
    tenue.remplir({ members: ids.map((id) => ({ id })) });
    return s.peutChercher();
  };
  // Tant que les membres n'ont pas répondu, personne ne sait.
  expect([s.peutChercher(), apres('awa'), apres('awa', 'b')]).toEqual([true, false, true]);
});
