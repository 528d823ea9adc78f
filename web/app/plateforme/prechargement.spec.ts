/*
 * Checks when pages get loaded ahead of time, how often, and what holds that back. The router is a
 * plain object with one space, 'g', whose pages record their loads, and a fake clock drives every
 * delay.
 */
import type { Router } from '@angular/router';
import type { ClientDonnees } from '@commun/donnees/client-donnees';

const page = (path: string) => ({ path, loadComponent: vi.fn(() => Promise.resolve()) });
const k = (horsLigne = false) => ({ horsLigne: () => horsLigne }) as unknown as ClientDonnees;
let pages: ReturnType<typeof page>[];
let routeur: Router;
let m: typeof import('./prechargement');
const chargees = () => pages.filter((p) => p.loadComponent.mock.calls.length).map((p) => p.path);

beforeEach(async () => {
  vi.useFakeTimers();
  // The module remembers the spaces it has prepared, so each test needs a fresh copy; otherwise
  // 'g' would count as done after the first.
  vi.resetModules();
  m = await import('./prechargement');
  pages = ['accueil', 'membres', 'menu'].map(page);
  // The redirect has no loadComponent: it must be skipped, not called.
  const children = [{ path: '', redirectTo: 'accueil' }, ...pages];
  routeur = { config: [{ path: 'g', children }] } as unknown as Router;
  localStorage.setItem('wonsara_sw_local', '1');
  vi.stubGlobal('requestIdleCallback', (action: () => void) => setTimeout(action, 1));
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  localStorage.clear();
});

function navigateur(champs: object): void {
  vi.stubGlobal('navigator', { onLine: true, serviceWorker: { controller: {} }, ...champs });
}

it('garde toutes les pages de l’espace, une à une, une seule fois', async () => {
  navigateur({});
  m.prechargerEspace(routeur, 'g', k());
  m.prechargerEspace(routeur, 'g', k());
  // The first page loads at 12,000 ms and the others follow 700 ms apart. One millisecond earlier,
  // nothing has moved.
  await vi.advanceTimersByTimeAsync(11_999);
  expect(chargees()).toEqual([]);
  await vi.advanceTimersByTimeAsync(1 + 700);
  expect(chargees()).toEqual(['accueil', 'membres']);
  await vi.advanceTimersByTimeAsync(700);
  expect(pages.map((p) => p.loadComponent.mock.calls.length)).toEqual([1, 1, 1]);
});

it('renonce quand aucun travailleur ne vient garder les pages', async () => {
  navigateur({ serviceWorker: { controller: null } });
  m.prechargerEspace(routeur, 'g', k());
  // The first try comes at 12 s, then six more 10 s apart, the last at 72 s. After that no timer
  // may remain.
  await vi.advanceTimersByTimeAsync(600_000);
  expect([chargees(), vi.getTimerCount()]).toEqual([[], 0]);
});

it('prépare les pages demandées, même si l’une manque, et laisse celles que l’espace n’a pas', async () => {
  navigateur({});
  // A failed load must not break the chain: 'menu' is tried first, and 'membres' still follows.
  pages[2]!.loadComponent.mockRejectedValue(new Error('coupure'));
  m.prechargerPages(routeur, 'g', ['menu', 'inconnue', 'membres']);
  await vi.advanceTimersByTimeAsync(10);
  expect(chargees()).toEqual(['membres', 'menu']);
});

it('hors ligne ou à l’économie, ne compte pas la demande', async () => {
  // The order matters: the first two states must return before 'g' is marked as prepared, or the
  // third would load nothing.
  for (const etat of [{ onLine: false }, { connection: { saveData: true } }, {}]) {
    navigateur(etat);
    m.prechargerPages(routeur, 'g', ['menu']);
    await vi.advanceTimersByTimeAsync(10);
    expect(chargees()).toEqual(Object.keys(etat).length ? [] : ['menu']);
  }
});
