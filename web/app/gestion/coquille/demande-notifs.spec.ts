/*
 * Checks that the notification prompt gives the screen back when the browser leaves the permission
 * request unanswered, and that a late answer still registers the device. Stubbed services and fake
 * timers let the test decide when each thing happens.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { PermissionPush } from '../../plateforme/conseil-push';
import { NotificationsPush } from '../../plateforme/notifs-push';
import { Plateforme } from '../../plateforme/plateforme';
import { Verrou } from '../../verrou/verrou';
import { DemandeNotifs } from './demande-notifs';

beforeEach(() => {
  // Has to come before the component is created, since its constructor starts a timer.
  vi.useFakeTimers();
  // A mark left in the session by an earlier run would keep the prompt hidden.
  sessionStorage.clear();
});
afterEach(() => vi.useRealTimers());

it('une question que le navigateur laisse sans réponse ne bloque pas l’application', async () => {
  // Receives the promise's resolver when demander is called; until the test calls it, the request
  // stays pending.
  let repondre!: (permission: PermissionPush) => void;
  const push = {
    obstacle: () => '',
    permission: signal<PermissionPush>('default'),
    coupees: () => false,
    demander: () => new Promise<PermissionPush>((finir) => (repondre = finir)),
    inscrire: vi.fn(() => Promise.resolve({ ok: true })),
  };
  const montrerAvis = vi.fn();
  const libre = { ecran: () => null, decision: () => false };
  // Each of these four must be falsy, or the prompt would stay hidden behind the lock.
  const verrou = { ...libre, proposition: () => null, choixCode: () => false };
  TestBed.configureTestingModule({
    providers: [
      { provide: NotificationsPush, useValue: push },
      { provide: Plateforme, useValue: { montrerAvis } },
      { provide: Verrou, useValue: verrou },
      { provide: ClientDonnees, useValue: { session: () => ({ uid: 'moi', groupeId: 'g' }) } },
    ],
  });
  const ecran = TestBed.createComponent(DemandeNotifs);
  const vue = new EcranMonte(ecran);
  const dit = async (ms: number) => {
    // The async variant also lets promise callbacks run, so the view is refreshed after they have
    // settled.
    await vi.advanceTimersByTimeAsync(ms);
    ecran.detectChanges();
    return vue.dit();
  };
  expect(await dit(1_200)).toContain('Activez les notifications');
  vue.toucher('Activer les notifications');
  // 5 s after the click the limit is not reached; the next 10 s bring the total to exactly 15 s.
  expect(await dit(5_000)).toContain('Activation…');
  expect(await dit(10_000)).toBe('');
  // Acceptée plus tard, elle sert quand même.
  repondre('granted');
  // No time passes here: this only lets the steps that follow the answer run.
  await dit(0);
  expect(push.inscrire).toHaveBeenCalledWith('moi', 'g');
  expect(montrerAvis.mock.calls[0]![0]).toBe('Notifications activées sur cet appareil');
});
