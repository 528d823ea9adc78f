/*
 * Checks that the menu lets the user open groups of the current account while the request for the
 * other accounts' groups is still unanswered. The test holds the server's reply in `repondre`,
 * first failing it, then answering the retry with one group.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { GestionTenue } from '../etat/gestion/essais/gestion-tenue';
import { GroupesDuMenu } from './groupes-du-menu';

let tenue: GestionTenue;
beforeEach(() => void (tenue = new GestionTenue()));
afterEach(() => tenue.fermer());

it('sur une ligne muette, ses propres groupes s’ouvrent sans attendre les autres', async () => {
  let repondre: (groupes: object[] | null) => void = () => undefined;
  // Each request replaces `repondre` with its own resolver: `null` stands for a lost reply, a list
  // for a 200.
  tenue.serveur.reponses['espace'] = () =>
    new Promise((fini) => (repondre = (groupes) => fini(groupes && [200, { groupes }])));
  await tenue.ouvrir({}, provideRouter([]));
  const ecran = TestBed.createComponent(GroupesDuMenu);
  // These keys do not start with `u:`, so a touch emits `ouvrir` instead of switching account.
  const siennes = ['Dahira', 'Natt'].map((nom) => {
    return { cle: `g:${nom}`, groupeId: nom, nom, poste: true, role: 'Trésorier(e)' };
  });
  ecran.componentRef.setInput('siennes', siennes);
  const ouverts: string[] = [];
  ecran.componentInstance.ouvrir.subscribe((id) => ouverts.push(id));
  const vue = new EcranMonte(ecran);
  ecran.detectChanges();
  expect(vue.dit()).toContain('Chargement de vos autres groupes…');
  vue.toucher('Natt');
  expect(ouverts).toEqual(['Natt']);

  repondre(null);
  await vi.waitUntil(() => (ecran.detectChanges(), vue.bouton('Réessayer')));
  vue.toucher('Réessayer');
  const autre = { uid: 'u2', groupeId: 'x', groupeNom: 'Kurel', role: 'membre', roleNom: 'Membre' };
  // The retry's request may not have left at the first pass, so the reply is given again at each
  // one; resolving a settled promise again has no effect.
  await vi.waitUntil(() => {
    repondre([autre]);
    ecran.detectChanges();
    return vue.dit().includes('Groupes membre 1');
  });
});
