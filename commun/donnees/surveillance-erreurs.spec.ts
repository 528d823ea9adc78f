/*
 * Runs the error reporter from page event to request body. A stubbed fetch gathers the posted
 * batches in lots, fake time drives the sending delays, and sessionStorage holds what one page
 * leaves to the next. Every test starts its own instance through demarrer, and destroying the test
 * module takes that instance's listeners away.
 */
import 'fake-indexeddb/auto';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { SurveillanceErreurs } from './surveillance-erreurs';

interface Lot {
  erreurs: { type: string; message: string; pile: string; page: string; version: string }[];
}
const lots: Lot[] = [];
/**
 * One inner array per request, so an assertion checks how reports were grouped as well as what
 * they say.
 */
const messages = () => lots.map((lot) => lot.erreurs.map((e) => e.message));

/**
 * Must match CLE_VIE in the service, which does not export it.
 */
const VIE = 'wonsara_vivant';
const SECOURS = 'wonsara_recharge_secours';
const patienter = vi.fn();

/** Laisse passer le temps, et les envois qui en découlent. */
const attendre = async (ms: number) => {
  await vi.advanceTimersByTimeAsync(ms);
  // The sender comes from a dynamic import, which fake time does not move; without this wait the
  // request could still be missing when the assertion runs.
  await vi.dynamicImportSettled();
};
const demarrer = () => {
  const surveillance = TestBed.inject(SurveillanceErreurs);
  surveillance.demarrer();
  return surveillance;
};
const rejeter = (reason: unknown) =>
  window.dispatchEvent(Object.assign(new Event('unhandledrejection'), { reason }));

describe('SurveillanceErreurs', () => {
  beforeEach(() => {
    // Date is faked along with the timers, so the service's age checks, such as the ten-second
    // window, advance with attendre.
    vi.useFakeTimers({
      toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'],
    });
    lots.length = 0;
    patienter.mockClear();
    sessionStorage.clear();
    localStorage.clear();
    vi.stubGlobal('wonsaraPatienter', patienter);
    vi.stubGlobal('fetch', (adresse: string, { body }: RequestInit) => {
      if (adresse.endsWith('/erreurs-app')) lots.push(JSON.parse(body as string) as Lot);
      return Promise.resolve(new Response('{}'));
    });
    TestBed.configureTestingModule({ providers: [provideRouter([])] });
  });
  afterEach(() => {
    // Destroying the service aborts its listeners, which would otherwise report the next test's
    // events too. It comes before the real timers return, because the pending timer belongs to the
    // fake clock.
    TestBed.resetTestingModule();
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });

  it('regroupe les envois, compte une fois la même erreur et s’arrête à quinze', async () => {
    // Un secours récent : la page ne se recharge pas.
    sessionStorage.setItem(SECOURS, String(Date.now()));
    const surveillance = demarrer();
    // The cap is reached at n = 14, so "panne 0" to "panne 14" are kept and the later calls return
    // at once.
    for (let n = 0; n < 20; n++) surveillance.signaler('erreur', `panne ${n % 17}`, '', '/g/x?a=1');
    await attendre(1_999);
    expect(lots).toEqual([]);
    // At exactly 2,000 ms the first ten leave; vider then arms a new timer for the other five,
    // hence the second wait.
    await attendre(1);
    await attendre(2_000);
    expect(lots.map((lot) => lot.erreurs.length)).toEqual([10, 5]);
    expect(lots[0]?.erreurs[0]).toEqual({
      type: 'erreur',
      message: 'panne 0',
      pile: '',
      page: '/g/x',
      version: 'dev',
    });
  });

  it('signale ce que la page laisse échapper, sauf l’attendu et le bruit', async () => {
    demarrer();
    rejeter({ code: 'permission-denied', message: 'refusé' });
    rejeter(new Error('promesse perdue'));
    window.dispatchEvent(new ErrorEvent('error', { message: 'Script error.' }));
    const feuille = document.createElement('link');
    feuille.href = '/styles-A1B2C3D4.css';
    // The link must be in the document: its error event does not bubble, and window sees it only
    // in the capture phase.
    document.head.append(feuille);
    // Ignored, since data-reessai is not set yet; the same event counts once the attribute is
    // there.
    feuille.dispatchEvent(new Event('error'));
    feuille.setAttribute('data-reessai', '1');
    feuille.dispatchEvent(new Event('error'));
    feuille.remove();
    await attendre(2_000);
    expect(messages()).toEqual([
      ['promesse perdue', expect.stringMatching(/^Fichier non chargé : .*styles-A1B2C3D4\.css$/)],
    ]);
  });

  it('n’envoie rien quand tout est du bruit', async () => {
    demarrer().signaler('promesse', 'TypeError: Failed to fetch');
    await attendre(2_000);
    expect(lots).toEqual([]);
  });

  it.each([
    { cas: 'morte il y a 30 s', ecart: 30_000, plantage: true },
    { cas: 'fermée il y a 3 min', ecart: 180_000, plantage: false },
  ])('au démarrage, page $cas : plantage $plantage', async ({ ecart, plantage }) => {
    const signe = { page: '/g/membres', vu: Date.now() - ecart };
    // Planted before demarrer, which reads the sign left behind before writing its own.
    sessionStorage.setItem(VIE, JSON.stringify(signe));
    demarrer();
    await attendre(2_000);
    const trouves = lots.flatMap((lot) => lot.erreurs).map((e) => [e.type, e.page, e.pile]);
    const detail = 'Arrêt moins de 30 s après le dernier signe de vie';
    expect(trouves).toEqual(plantage ? [['plantage', '/g/membres', detail]] : []);
  });

  it('donne signe de vie, et l’efface en partant avec les derniers rapports', async () => {
    const surveillance = demarrer();
    await attendre(5_000);
    // The sign written at start would be 5 s old by now, so equality proves that a later beat
    // rewrote it.
    expect(JSON.parse(sessionStorage.getItem(VIE)!)).toMatchObject({ vu: Date.now() });
    surveillance.signaler('erreur', 'au dernier moment');
    // Once the module is loaded, vider reaches the sender without waiting, so the report can leave
    // during pagehide itself.
    await vi.dynamicImportSettled();
    window.dispatchEvent(new Event('pagehide'));
    // La page est partie : rien de ce qui attendrait ne s'exécuterait.
    expect([sessionStorage.getItem(VIE), messages()]).toEqual([null, [['au dernier moment']]]);
  });

  // En dernier : la marque du rechargement voulu reste jusqu'à la fin de la page.
  describe('secours', () => {
    const code = 'Fichier non chargé : https://app.sn/chunk-CWZLeo_-.js';

    it('ne recharge pas pour un fichier manquant sans réseau', () => {
      vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
      demarrer().signaler('chargement', code);
      vi.restoreAllMocks();
      // Being offline is tested before the reload is reserved, so the single reload is still
      // available once the network returns.
      expect([patienter.mock.calls.length, sessionStorage.getItem(SECOURS)]).toEqual([0, null]);
    });

    it('recharge une fois pour un fichier manquant, et envoie d’abord le rapport', async () => {
      const surveillance = demarrer();
      surveillance.signaler('chargement', code);
      // The added text makes another key, so this is not dropped as a repeat; it stays queued and
      // must not cause a second reload.
      surveillance.signaler('chargement', `${code}?autre`);
      await attendre(0);
      expect(patienter).toHaveBeenCalledTimes(1);
      expect([sessionStorage.getItem(VIE), messages()]).toEqual([null, [[code]]]);
    });

    it('recharge à la cinquième erreur en dix secondes', async () => {
      const surveillance = demarrer();
      const panne = (n: number) => surveillance.signaler('erreur', `panne ${n}`);
      [1, 2, 3, 4].forEach(panne);
      // Reports aged exactly 10,000 ms fall out of the window, so 5 to 8 count as four and only 9
      // makes five.
      await attendre(10_000);
      [5, 6, 7, 8].forEach(panne);
      expect(patienter).not.toHaveBeenCalled();
      panne(9);
      expect(patienter).toHaveBeenCalledTimes(1);
    });
  });
});
