/*
 * Drives the calendar component through its rendered page, with the date held at 12 March 2026.
 * The helper mounts it, logs both outputs in one list and returns shortcuts for touching and
 * reading the screen.
 */
import { TestBed } from '@angular/core/testing';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { Evenement } from '@commun/regles/enregistrements';
import { CalendrierEvenements } from './calendrier-evenements';

const evt = (id: string, date: string): Evenement => ({ id, nom: `Événement ${id}`, date });
/**
 * Out of order on purpose, with one past event, one without a date and two sharing 4 April.
 */
const EVENEMENTS = [
  ...[evt('passe', '2026-03-07'), evt('bis', '2026-04-04'), evt('ce-jour', '2026-03-12')],
  ...[evt('illisible', ''), evt('ter', '2026-04-04')],
];

function ouvrir(evenements = EVENEMENTS, peutCreer = false) {
  const ecran = TestBed.createComponent(CalendrierEvenements);
  ecran.componentRef.setInput('evenements', evenements);
  ecran.componentRef.setInput('peutCreer', peutCreer);
  const recus: string[] = [];
  ecran.componentInstance.ouvrir.subscribe((id) => recus.push(`ouvrir ${id}`));
  ecran.componentInstance.creer.subscribe((jour) => recus.push(`créer ${jour}`));
  ecran.detectChanges();
  const vue = new EcranMonte(ecran);
  const toucher = (element: HTMLElement) => {
    element.click();
    ecran.detectChanges();
  };
  // Matches the end of the title, so a date alone finds the cell whichever verb precedes it.
  const case_ = (titre: string) =>
    vue.hote.querySelector<HTMLElement>(`[role=gridcell][title$="${titre}"]`);
  return { vue, recus, toucher, case_, vise: () => vue.textes('.w-ligne.vise b') };
}

// Must come before mounting, since the component picks its first month from the clock.
beforeEach(() => vi.useFakeTimers({ now: new Date(2026, 2, 12, 10) }));
afterEach(() => vi.useRealTimers());

it('« À venir » passe d’un événement à l’autre, puis recommence, sans jamais montrer un passé', () => {
  const { vue, toucher, vise } = ouvrir();
  // Three events are still to come, so the fourth touch shows the return to the first.
  const vus = [1, 2, 3, 4].map(() => {
    toucher(vue.bouton('À venir')!);
    return [...vue.textes('h2'), ...vise()].join(' : ');
  });
  expect(vus).toEqual([
    'Mars 2026 : Événement ce-jour',
    'Avril 2026 : Événement bis',
    'Avril 2026 : Événement ter',
    'Mars 2026 : Événement ce-jour',
  ]);
});

it('une case ouvre le premier événement de son jour, et un événement n’ouvre que lui', () => {
  const { vue, recus, toucher, case_ } = ouvrir();
  toucher(vue.hote.querySelector('[aria-label="Mois suivant"]')!);
  toucher(case_("Voir l'événement du samedi 4 avril")!);
  // Its cell would open bis; a click that also reached the cell would add a third entry.
  toucher(vue.bouton('Événement ter')!);
  expect(recus).toEqual(['ouvrir bis', 'ouvrir ter']);
});

it('un jour libre ne se touche que si l’on peut créer, et jamais hors du mois', () => {
  expect(ouvrir().case_('le dimanche 1 mars')).toBeNull();
  const { vue, recus, toucher, case_ } = ouvrir([], true);
  toucher(case_('Ajouter un événement le dimanche 1 mars')!);
  expect(recus).toEqual(['créer 2026-03-01']);
  // One per day of March: the cells of neighbouring months take no focus.
  expect(vue.hote.querySelectorAll('[role=gridcell][tabindex]')).toHaveLength(31);
  toucher(vue.bouton('À venir')!);
  expect(vue.dit()).toMatch(/Aucun événement à venir.*Aucun événement ce mois-ci/);
});
