/*
 * Takes one w-suivi through its states by changing the signals of three fake lists and of the
 * client, then reading the displayed text. The steps build on each other: a list keeps its
 * documents and its error until a later line changes them. The complement prets never receives
 * documents, which shows that the content does not wait for it.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { EcranMonte } from './essais/ecran-monte';
import { Suivi } from './suivi';

const horsLigne = signal(false);
const liste = () => ({
  docs: signal<unknown[] | undefined>(undefined),
  erreur: signal<ErreurApi | null>(null),
  reessayer: vi.fn<() => void>(),
});

/**
 * The siVide button is projected only in the empty state, which is why Ajouter is absent whenever
 * the total shows.
 */
@Component({
  imports: [Suivi],
  template: `
    <w-suivi [liste]="depenses" [avec]="[membres]" [complements]="[prets]" vide="Aucune dépense">
      <button siVide type="button">Ajouter</button>
      Total 0 FCFA
    </w-suivi>
  `,
})
class Page {
  readonly depenses = liste();
  readonly membres = liste();
  readonly prets = liste();
}

it('ne montre le contenu qu’une fois toutes ses listes arrivées, et dit laquelle manque', () => {
  const arrivee = signal<number | null>(null);
  const client = { provide: ClientDonnees, useValue: { horsLigne, arrivee } };
  TestBed.configureTestingModule({ providers: [client] });
  const vue = TestBed.createComponent(Page);
  const { depenses, membres, prets } = vue.componentInstance;
  const monte = new EcranMonte(vue);
  const lu = () => {
    vue.detectChanges();
    return monte.dit();
  };

  const pasAJour = "Cette page n'est pas à jour.Réessayer Total 0 FCFA";
  depenses.docs.set([{}]);
  expect(lu()).toBe('Chargement…');
  // Zero is a real progress and must show as 0 %, unlike null, which shows no figure.
  arrivee.set(0);
  expect(lu()).toMatch(/^Chargement…\s0\s%$/);
  horsLigne.set(true);
  expect(lu()).toContain('Pas de connexion internet');
  horsLigne.set(false);

  // An error together with an empty list counts as missing, so the content gives way to the
  // refusal. Further down, depenses has an error but one document, and stays on screen.
  membres.erreur.set(new ErreurApi('permission-denied', 'Accès refusé'));
  membres.docs.set([]);
  expect(lu()).toBe('Chargement impossibleAccès refuséRéessayer');
  monte.bouton('Réessayer')!.click();
  expect(membres.reessayer).toHaveBeenCalledOnce();

  membres.erreur.set(null);
  expect(lu()).toBe('Total 0 FCFA');
  depenses.docs.set([]);
  expect(lu()).toBe('Aucune dépenseAjouter');

  // Ce qui était déjà là reste, avec l'avertissement.
  depenses.docs.set([{}]);
  depenses.erreur.set(new ErreurApi('permission-denied', 'Accès refusé'));
  expect(lu()).toBe(pasAJour);

  // Sans un complément, le reste se montre, et son refus se dit aussi.
  depenses.erreur.set(null);
  expect(lu()).toBe('Total 0 FCFA');
  prets.erreur.set(new ErreurApi('permission-denied', 'Accès refusé'));
  expect(lu()).toBe(pasAJour);
  // The first Réessayer click already reached this complement, since it asks all the lists again;
  // without clearing, the count would be 2.
  prets.reessayer.mockClear();
  monte.bouton('Réessayer')!.click();
  expect(prets.reessayer).toHaveBeenCalledOnce();
});
