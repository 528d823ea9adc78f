/*
 * Checks how new versions are announced, postponed and searched for, with a fake service worker
 * made of two subjects and one mocked check. The clock is simulated, so the five-minute spacing
 * and the fifteen-second limit are tested to the millisecond without waiting. Each test starts the
 * service itself, which already triggers one check.
 */
import { TestBed } from '@angular/core/testing';
import { SwUpdate } from '@angular/service-worker';
import { Subject } from 'rxjs';
import { VersionApp } from './version-app';

const versionUpdates = new Subject<object>();
const unrecoverable = new Subject<object>();
const checkForUpdate = vi.fn<() => Promise<boolean>>();

function demarrer(isEnabled = true): VersionApp {
  const travailleur = { isEnabled, versionUpdates, unrecoverable, checkForUpdate };
  TestBed.configureTestingModule({ providers: [{ provide: SwUpdate, useValue: travailleur }] });
  const version = TestBed.inject(VersionApp);
  version.demarrer();
  return version;
}

const prete = (hash: string) =>
  versionUpdates.next({ type: 'VERSION_READY', latestVersion: { hash } });

beforeEach(() => {
  vi.useFakeTimers();
  // The reset also discards answers queued by an earlier test; the default answer is then "nothing
  // new".
  checkForUpdate.mockReset().mockResolvedValue(false);
});
afterEach(() => vi.useRealTimers());

it('ne propose plus une version remise à plus tard, mais propose la suivante', () => {
  const version = demarrer();
  // A version merely detected is not yet ready to be served, so it must not raise the flag.
  versionUpdates.next({ type: 'VERSION_DETECTED', version: { hash: 'a' } });
  expect(version.nouvelleVersion()).toBe(false);
  prete('a');
  expect(version.nouvelleVersion()).toBe(true);
  version.plusTard();
  // Postponing remembered hash 'a', so the same announcement stays silent, while 'b' differs and
  // raises the flag again.
  prete('a');
  expect(version.nouvelleVersion()).toBe(false);
  prete('b');
  expect(version.nouvelleVersion()).toBe(true);
  version.plusTard();
  // An unrecoverable state skips the comparison with the postponed version: the flag rises even
  // just after a postponement.
  unrecoverable.next({});
  expect(version.nouvelleVersion()).toBe(true);
});

it('regarde au démarrage, puis au retour sur la page, au plus toutes les 5 minutes', () => {
  demarrer();
  const revenir = () => document.dispatchEvent(new Event('visibilitychange'));
  expect(checkForUpdate).toHaveBeenCalledTimes(1);
  // One millisecond short of 300,000 the return to the page is ignored; at exactly 300,000 the
  // check goes out, because the comparison is strict.
  vi.advanceTimersByTime(299_999);
  revenir();
  expect(checkForUpdate).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(1);
  revenir();
  expect(checkForUpdate).toHaveBeenCalledTimes(2);
});

it('cherche une version sans jamais attendre plus de 15 s', async () => {
  const version = demarrer();
  // Queued after the start on purpose: the check made at startup would otherwise use up this
  // answer.
  checkForUpdate.mockResolvedValueOnce(true);
  await expect(version.chercherVersion()).resolves.toBe(true);
  checkForUpdate.mockRejectedValueOnce(new Error('panne'));
  await expect(version.chercherVersion()).resolves.toBe(false);

  checkForUpdate.mockReturnValueOnce(new Promise(() => undefined));
  const sansReponse = version.chercherVersion();
  // The mocked check never answers, so only the timer can end the race. The async variant also
  // lets pending promises run.
  await vi.advanceTimersByTimeAsync(15_000);
  await expect(sansReponse).resolves.toBe(false);

  const enLigne = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  // The ready version is recorded even offline, but the search answers false until the network is
  // back, then true without asking the worker.
  prete('a');
  await expect(version.chercherVersion(), 'hors ligne').resolves.toBe(false);
  enLigne.mockRestore();
  await expect(version.chercherVersion(), 'déjà prête').resolves.toBe(true);
});
