import { Component, CUSTOM_ELEMENTS_SCHEMA, input, type OnInit, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';
import { listeTenue } from '@commun/donnees/essais/liste-tenue';
import { Suivi } from '@commun/kit/suivi';
import { EnteteGestion } from '../../etat/gestion/entete-gestion';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { Fiche } from '../../membres/fiche/fiche';
import { Plateforme } from '../../plateforme/plateforme';
import { Cotisations } from './cotisations';

/**
 * One line per sheet created, in order; a sheet that was merely updated would add none.
 */
const nees: string[] = [];

@Component({ selector: 'w-fiche', template: '' })
class FausseFiche implements OnInit {
  readonly compteId = input('');
  readonly cotiserDirect = input(false);

  /**
   * Inputs are not yet set in the constructor; here they hold their first values.
   */
  ngOnInit(): void {
    nees.push(`${this.compteId()} ${this.cotiserDirect()}`);
  }
}

it('le guide prépare une autre saisie par-dessus une fiche ouverte, du même membre ou non : une neuve la remplace', async () => {
  // A single empty list serves for all the followed lists, since this test depends on the sheet
  // and not on the figures.
  const liste = listeTenue([]);
  const g = {
    listes: {
      cotisations: liste,
      membres: liste,
      depenses: liste,
      evenements: liste,
      entrees: liste,
    },
    fonctions: signal({ depenses: false }),
    parTours: signal(false),
    groupe: signal({ id: 'g' }),
    groupeId: signal('g'),
    debutAnnee: signal(0),
    cotisations: liste.docs,
    evenements: liste.docs,
    entrees: liste.docs,
    recusContestes: liste.docs,
    membres: liste.docs,
    membresTous: liste.docs,
    lectureSeule: signal(false),
    pret: signal(true),
  };
  TestBed.configureTestingModule({
    providers: [
      provideRouter([{ path: 'g/cotisations', component: Cotisations }]),
      { provide: EspaceGestion, useValue: g },
      { provide: Plateforme, useValue: {} },
    ],
  }).overrideComponent(Cotisations, {
    remove: { imports: [EnteteGestion, Suivi, Fiche] },
    add: { imports: [FausseFiche], schemas: [CUSTOM_ELEMENTS_SCHEMA] },
  });
  // Le code de la fiche n'arrive qu'à son ouverture.
  await TestBed.compileComponents();
  const ecran = await RouterTestingHarness.create('/g/cotisations?membre=awa');
  await ecran.fixture.whenStable();
  // The second 'khady' repeats the current address: the router skips that navigation and the
  // parameters do not emit, so it exercises the screen's separate path for skipped navigations.
  for (const membre of ['khady', 'khady']) {
    await TestBed.inject(Router).navigateByUrl(`/g/cotisations?membre=${membre}`);
    await ecran.fixture.whenStable();
  }
  expect(nees).toEqual(['awa true', 'khady true', 'khady true']);
});
