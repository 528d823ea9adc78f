/*
 * Exercises the event reminders in two settings, a native shell with a fake notifications plugin
 * and a browser with a fake `Notification` class. Each case builds its own `tenu` first, because
 * `ouvrir` loads the group and the event through it and `afterEach` closes it. Reminders are then
 * requested with `demander()`, whose promise can settle before the queued pass has run, so the
 * cases wait before looking at the results.
 */
import { TestBed } from '@angular/core/testing';
import type { Champs } from '@commun/regles/documents';
import { EspaceTenu } from '../../etat/membre/essais/espace-tenu';
import { RappelsEvenements } from './rappels-evenements';

const SANS_AUTO = { rappelAuto: { evenement: { actif: false } }, heureRappels: '12:00' };
const FETE = { id: 'a', nom: 'Fête', date: '2026-06-12', montant: 1000 };

let tenu: EspaceTenu;
afterEach(() => tenu.fermer());

/**
 * The service calls `inject` and `effect` while being constructed, so it must be created in an
 * injection context.
 */
function ouvrir(groupe: Champs = SANS_AUTO): RappelsEvenements {
  tenu.ouvrir({}, groupe);
  tenu.repondre('evenements', [FETE]);
  return TestBed.runInInjectionContext(() => new RappelsEvenements());
}

describe('dans la coque native', () => {
  let permission: string;
  let prevues: { id: number; title?: string }[];
  beforeEach(() => {
    tenu = new EspaceTenu();
    permission = 'granted';
    // Le premier est d'un passage d'avant, l'autre d'une autre partie de l'application.
    prevues = [{ id: 7003 }, { id: 12 }];
    // Reads `permission` at call time, so a case can still change it after `beforeEach`.
    const rendre = () => Promise.resolve({ display: permission });
    const NotificationsLocales = {
      verifier: rendre,
      demander: rendre,
      enAttente: () => Promise.resolve({ notifications: prevues }),
      annuler: ({ notifications }: { notifications: { id: number }[] }) => {
        const retirees = notifications.map(({ id }) => id);
        prevues = prevues.filter(({ id }) => !retirees.includes(id));
        return Promise.resolve();
      },
      programmer: ({ notifications }: { notifications: { id: number }[] }) => {
        // Appends without replacing equal ids, so a pass that skipped its cancellation would show
        // up as duplicates.
        prevues = [...prevues, ...notifications];
        return Promise.resolve();
      },
    };
    const pont = { natif: () => true, plateforme: () => 'android' };
    vi.stubGlobal('pontNatif', { ...pont, greffons: { NotificationsLocales } });
  });

  it('remplace les rappels d’avant, sans doublon, et les retire au départ', async () => {
    const rappels = ouvrir();
    await Promise.all([rappels.demander(), rappels.demander()]);
    // Once 7003 is cancelled only 12 remains; three new reminders bring the count to 4.
    await vi.waitUntil(() => prevues.length > 3);
    expect(prevues.map(({ id, title }) => [id, title])).toEqual([
      [12, undefined],
      [7000, 'Fête — dans 2 jours'],
      [7001, 'Fête — demain'],
      [7002, "Fête — c'est aujourd'hui"],
    ]);
    // Destroying the service queues a last cancellation behind any running pass, leaving only 12.
    TestBed.resetTestingModule();
    await vi.waitUntil(() => prevues.length === 1);
  });

  it('ne touche à rien sans permission', async () => {
    permission = 'denied';
    const rappels = ouvrir();
    expect([await rappels.demander(), rappels.etat()]).toEqual([false, 'denied']);
    expect(prevues).toHaveLength(2);
  });
});

it('dans un navigateur, montre une fois chaque rappel dont l’heure est venue', async () => {
  const montres: string[] = [];
  class Notification {
    static readonly permission = 'granted';
    static requestPermission = () => Promise.resolve('granted');
    constructor(titre: string) {
      montres.push(titre);
    }
  }
  const ouvrirLe = async (date: Date, groupe?: Champs) => {
    tenu = new EspaceTenu(date);
    vi.stubGlobal('Notification', Notification);
    await ouvrir(groupe).demander();
    // Le passage se fait à la suite, sans que rien ne l'attende.
    await new Promise((fini) => setTimeout(fini, 20));
  };
  await ouvrirLe(new Date(2026, 5, 10, 11));
  expect(montres).toEqual([]);
  const vus = () => localStorage.getItem('dunevarosi_rappels_vus');
  TestBed.resetTestingModule();
  await ouvrirLe(new Date(2026, 5, 10, 15));
  expect(montres).toEqual(['Fête — dans 2 jours']);
  expect(vus()).toContain('awa|a|2026-06-10');
  TestBed.resetTestingModule();
  // A new service instance, but the key kept in `localStorage` stops a second display.
  await ouvrirLe(new Date(2026, 5, 10, 16));
  expect(montres).toHaveLength(1);
  TestBed.resetTestingModule();
  // Le serveur s'en charge.
  await ouvrirLe(new Date(2026, 5, 11, 15), {});
  expect(montres).toHaveLength(1);
});
