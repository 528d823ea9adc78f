/*
 * Mounts the management header over a hand-made space and checks what its bar shows and where its
 * buttons lead. `monter` builds the fakes, provides them in place of the real space, bell and
 * forgotten-password tokens, and hands them back with the fixture. A test then changes a signal or
 * an input, calls `TestBed.tick()` so the template catches up, and reads the DOM through
 * `EcranMonte`. The real `EnteteGestion` code runs in between, so its choice between the space's
 * `revenir` and its own `retour` output is what gets tested.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { listeTenue } from '@commun/donnees/essais/liste-tenue';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { Groupe } from '@commun/regles/enregistrements';
import { CLOCHE, MDP_OUBLIES } from './attentes';
import { EnteteGestion } from './entete-gestion';
import { EspaceGestion } from './espace-gestion';

/** L'en-tête d'une page, dans un espace dont on choisit l'état. */
function monter(
  page: string,
  { racines = ['accueil', 'membres'], gere = true, nb = 12, connu = true } = {},
) {
  const espace = {
    page: signal(page),
    racines: signal(racines),
    retour: signal({ page: 'menu', libelle: 'Menu' }),
    revenir: vi.fn(),
    estGestion: gere,
    envoisNonVus: signal(2),
    listes: { envois: listeTenue([]) },
    fonctions: signal({ membres: true }),
    groupe: signal<Groupe | undefined>(undefined),
    moi: signal({ prenom: 'Awa', nom: 'Ndiaye' }),
    profilOuvert: signal(false),
  };
  // A count of zero and a list that has not answered are two different states: with `connu` false
  // the list holds `undefined`, and the bell must show « … » rather than « 0 ».
  const cloche = { nb: signal(nb), liste: listeTenue(connu ? [] : undefined), ouvrir: vi.fn() };
  const oublis = { nb: signal(0), ouvrir: vi.fn() };
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: EspaceGestion, useValue: espace },
      { provide: CLOCHE, useValue: cloche },
      { provide: MDP_OUBLIES, useValue: oublis },
    ],
  });
  const entete = TestBed.createComponent(EnteteGestion);
  entete.componentRef.setInput('titre', 'Membres');
  // `setInput` does not render by itself; without this tick the tests would query an empty host.
  TestBed.tick();
  return { espace, cloche, oublis, entete, ecran: new EcranMonte(entete) };
}
const barre = (ecran: EcranMonte) => ecran.hote.querySelector('.w-entete-barre')!;

it('montre le groupe sur une page racine, et d’où l’on vient sur les autres', () => {
  const { espace, ecran } = monter('membres');
  expect(barre(ecran).querySelector('.nom')?.textContent).toBe('…');
  espace.groupe.set({ id: 'g', nom: 'Dahira Keur Salam' });
  TestBed.tick();
  expect(barre(ecran).textContent).toContain('Dahira Keur Salam');
  // « journal » is not in `racines`, so `racine` turns false and the group's name gives way to a
  // button labelled by `retour().libelle`, here « Menu ».
  espace.page.set('journal');
  TestBed.tick();
  ecran.bouton('Menu')!.click();
  expect(espace.revenir).toHaveBeenCalledOnce();
});

it('laisse la page suivre le bouton de retour qu’elle a nommé', () => {
  const { espace, entete, ecran } = monter('membres');
  const retour = vi.fn();
  entete.componentInstance.retour.subscribe(retour);
  entete.componentRef.setInput('retourLibelle', 'Réglages');
  TestBed.tick();
  ecran.bouton('Réglages')!.click();
  // Once `retourLibelle` is set, `revenir()` emits the output and leaves the space alone: one call
  // for the page, zero for `espace.revenir`.
  expect([retour.mock.calls.length, espace.revenir.mock.calls.length]).toEqual([1, 0]);
});

it.each([
  { cas: 'dix et plus', nb: 12, pastille: '9+', nom: 'À faire et notifications, 12 en attente' },
  { cas: 'rien', nb: 0, pastille: '0', nom: 'À faire et notifications, rien en attente' },
  { cas: 'pas encore su', nb: 0, connu: false, pastille: '…', nom: 'À faire et notifications' },
])('la cloche d’un responsable : $cas', ({ nb, connu, pastille, nom }) => {
  // The first two cases omit `connu`, so it arrives `undefined` and the default `true` in `monter`
  // applies.
  const { cloche, ecran } = monter('membres', { nb, connu });
  const bouton = barre(ecran).querySelector<HTMLElement>('[title="À faire et notifications"]')!;
  // The badge is capped while the accessible name keeps the exact count: 12 reads « 9+ » on screen
  // and « 12 en attente » aloud.
  expect([
    bouton.textContent.trim(),
    bouton.ariaLabel ?? bouton.getAttribute('aria-label'),
  ]).toEqual([pastille, nom]);
  bouton.click();
  expect(cloche.ouvrir).toHaveBeenCalledOnce();
});

it('la cloche d’un superviseur mène aux messages envoyés', () => {
  const { ecran } = monter('membres', { gere: false });
  const lien = barre(ecran).querySelector('a[title="Messages envoyés"]')!;
  expect([lien.getAttribute('href'), lien.getAttribute('aria-label')]).toEqual([
    '/g/messages',
    'Messages envoyés, 2 pas encore ouverts',
  ]);
});

it('cherche un membre par la liste, puis rend le champ vide', () => {
  const { ecran } = monter('accueil');
  // The router is stubbed so that no route has to exist; the query parameters it receives are
  // enough.
  const aller = vi.spyOn(TestBed.inject(Router), 'navigate').mockResolvedValue(true);
  const champ = ecran.hote.querySelector<HTMLInputElement>('input')!;
  for (const texte of [' Fatou ', '  ']) {
    champ.value = texte;
    champ.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
  }
  // « Fatou » loses its spaces, and blank text still navigates with an empty `q`: that is how a
  // list already filtered comes back whole.
  expect(aller.mock.calls.map(([, options]) => options?.queryParams)).toEqual([
    { q: 'Fatou' },
    { q: '' },
  ]);
  expect(champ.value).toBe('');
});

it('annonce les mots de passe oubliés', () => {
  const { oublis, ecran } = monter('accueil');
  expect(ecran.bouton('Voir')).toBeUndefined();
  oublis.nb.set(3);
  TestBed.tick();
  expect(ecran.dit()).toContain('membres ont oublié leur mot de passe');
  ecran.bouton('Voir')!.click();
  expect(oublis.ouvrir).toHaveBeenCalledOnce();
});
