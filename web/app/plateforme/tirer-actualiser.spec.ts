/*
 * Drives the pull gesture through simulated touch events and reads the outcome from the label of
 * the status element in the component's host. Each test starts from a real router placed on a
 * group page, a stubbed data client and platform, and a small hand-built page whose elements serve
 * as touch targets. The events bubble up to the document, where the component listens, so the
 * targets need not belong to the component. One test walks through the cases where a pull must not
 * start, the other follows a release through to the installation of a new version.
 */
import { signal } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { Plateforme } from './plateforme';
import { TirerActualiser } from './tirer-actualiser';

const actualiser = vi.fn<() => Promise<boolean>>();
const chercherVersion = vi.fn<() => Promise<boolean>>();
/**
 * This promise never settles, so the component stays suspended on its await, as it would while a
 * page is about to reload.
 */
const mettreAJour = vi.fn(() => new Promise<void>(() => undefined));
let fixture: ComponentFixture<TirerActualiser>;

/**
 * Builds a plain event and attaches the touch list by hand, since the component reads only the
 * touches and the target. With no points the list is empty, which suits touchend.
 */
const toucher = (type: string, cible: Element, ...points: [x: number, y: number][]) => {
  const touches = points.map(([clientX, clientY]) => ({ clientX, clientY }));
  cible.dispatchEvent(Object.assign(new Event(type, { bubbles: true }), { touches }));
};

/** Tire de 200 px depuis cet élément et rend ce que dit le disque. */
async function tirer(cible: Element): Promise<string | null | undefined> {
  toucher('touchstart', cible, [100, 100]);
  // A single move is enough: 200 px down and 0 sideways settles the direction, and the same call
  // sets the distance to 100, past the threshold of 64.
  toucher('touchmove', cible, [100, 300]);
  return dit();
}

async function dit(): Promise<string | null | undefined> {
  await fixture.whenStable();
  const hote = fixture.nativeElement as HTMLElement;
  // Undefined means the host shows no status element at all, which is how the tests recognise that
  // no pull began.
  return hote.querySelector('[role="status"]')?.getAttribute('aria-label');
}

beforeEach(async () => {
  TestBed.configureTestingModule({
    providers: [
      provideRouter([{ path: '**', children: [] }]),
      {
        provide: ClientDonnees,
        useValue: { actualiser, horsLigne: signal(false), connecte: signal(true) },
      },
      { provide: Plateforme, useValue: { chercherVersion, mettreAJour } },
    ],
  });
  await TestBed.inject(Router).navigateByUrl('/g/membres');
  fixture = TestBed.createComponent(TirerActualiser);
  // Replaces the whole body after the component is created, so its host leaves the document. The
  // label is therefore looked up through the fixture, not through the document.
  document.body.innerHTML = `
    <main><input><nav class="w-tabbar"><a>Accueil</a></nav><p data-sans-tirer></p>
    <ul style="overflow-y: auto"><li></li></ul></main>`;
});

it('ne commence ni sur un champ, ni dans une liste déroulée, ni sous un dialogue', async () => {
  const un = (selecteur: string) => document.querySelector(selecteur)!;
  const page = un('main');
  for (const selecteur of ['input', '.w-tabbar a', '[data-sans-tirer]']) {
    expect(await tirer(un(selecteur)), selecteur).toBeUndefined();
  }
  // The touch lands on the item, but it is the scrolled parent list that must block the pull.
  un('ul').scrollTop = 10;
  expect(await tirer(un('li')), 'liste déroulée').toBeUndefined();

  page.setAttribute('aria-modal', 'true');
  expect(await tirer(page), 'dialogue ouvert').toBeUndefined();
  page.removeAttribute('aria-modal');
  await TestBed.inject(Router).navigateByUrl('/connexion');
  expect(await tirer(page), 'hors des espaces').toBeUndefined();

  await TestBed.inject(Router).navigateByUrl('/m/accueil');
  // The same pull on the same element now works, which shows that the refusals above came from
  // their conditions and not from the simulated gesture.
  expect(await tirer(page)).toBe('Tirer pour actualiser');
  toucher('touchstart', page, [100, 100], [200, 100]);
  expect(await dit(), 'un second doigt abandonne').toBeUndefined();
});

it('installe tout de suite la nouvelle version trouvée', async () => {
  actualiser.mockResolvedValue(true);
  chercherVersion.mockResolvedValue(true);
  const page = document.querySelector('main')!;
  await tirer(page);
  toucher('touchend', page);
  // The label first reads « Actualisation… » and changes only once both mocked calls have
  // resolved, hence the polling.
  await vi.waitFor(async () => expect(await dit()).toBe('Mise à jour de l’application…'));
  expect(mettreAJour).toHaveBeenCalledOnce();
});
