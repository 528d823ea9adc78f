/*
 * Mounts the accounts screen on a simulated group to follow a profile change the server refuses,
 * then checks when the reactivation text mentions the default password. The simulated server holds
 * its answer back, so the test can look at the screen between the request and the refusal.
 */
import { TestBed } from '@angular/core/testing';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { GestionTenue } from '../../etat/gestion/essais/gestion-tenue';
import { Comptes } from './comptes';
import { texteReactivation } from './textes-comptes';

it('un profil ne se rechoisit pas avant la réponse, et revient si elle est un refus', async () => {
  const tenue = new GestionTenue('admin');
  const large = { matches: true, addEventListener: () => 0, removeEventListener: () => 0 };
  vi.stubGlobal('matchMedia', () => large);
  await tenue.ouvrir();
  tenue.remplir({ members: [{ id: 'm1', prenom: 'Modou', profil: 'tresorier' }] });
  // Stays undefined until the write reaches the server, so waiting for it also proves that the
  // request has left.
  let refuser!: () => void;
  tenue.serveur.reponses['bd/ecrire'] = () =>
    new Promise((rendre) => (refuser = () => rendre([400, { code: 'x', erreur: 'Panne' }])));
  const monte = TestBed.createComponent(Comptes);
  monte.componentRef.setInput('integre', true);
  monte.componentRef.setInput('siege', 'tresorier');
  await monte.whenStable();
  const ecran = new EcranMonte(monte);
  const profil = ecran.hote.querySelector('select')!;

  // Setting value from code fires no event, so the change event is sent by hand.
  profil.value = 'superviseur';
  profil.dispatchEvent(new Event('change'));
  await vi.waitUntil(() => refuser);
  expect(tenue.ecrites()[0]).toMatchObject({ id: 'm1', data: { profil: 'superviseur' } });
  // Still no answer at this point: the list must stay locked.
  expect(profil.disabled).toBe(true);

  refuser();
  await vi.waitUntil(() => !profil.disabled);
  await monte.whenStable();
  // After the 400, the list shows the stored profile again and the server's own message appears as
  // an alert.
  expect([profil.value, ecran.textes('[role=alert]')]).toEqual(['tresorier', ['Panne']]);
  tenue.fermer();
});

it.each([
  [{ quitte: true }, true],
  [{ suppressionCompte: { le: 1 } }, true],
  [{ actif: false }, false],
  // Un responsable n'entre pas par un mot de passe que tout le groupe connaît.
  [{ quitte: true, profil: 'tresorier' }, false],
])('réactiver %o : le mot de passe à lui donner se dit, %s', (parti, dit) => {
  // Only a plain member who left, or asked for the account to be deleted, is told about the
  // default password; one merely deactivated is not.
  const { texte } = texteReactivation({ id: 'm1', ...parti }, false);
  expect(texte.includes('mot de passe par défaut')).toBe(dit);
});
