/*
 * Mounts the notification switch with fake session, push and notice services, then checks what a
 * tap asks for and what the user is told. ouvrir prepares each case from a user id and the answer
 * activer should give. The table covers success and the refusals or failures; the last test covers
 * a missing session.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { InscriptionPush } from './conseil-push';
import { InterrupteurNotifs } from './interrupteur-notifs';
import { NotificationsPush } from './notifs-push';
import { Plateforme } from './plateforme';

function ouvrir(uid: string, reponse: Partial<InscriptionPush>) {
  const actives = signal(false);
  // Like a real activation, the fake changes the actives signal before its promise resolves, so
  // the button can follow it.
  const activer = vi.fn(() => {
    actives.set(reponse.ok === true);
    // Spread last, so each case overrides only the fields it names.
    return Promise.resolve({ ok: false, etape: 'ok', erreur: null, ...reponse });
  });
  const montrerAvis = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: ClientDonnees, useValue: { session: signal(uid ? { uid } : null) } },
      { provide: NotificationsPush, useValue: { activer, actives } },
      { provide: Plateforme, useValue: { montrerAvis } },
    ],
  });
  const monte = TestBed.createComponent(InterrupteurNotifs);
  monte.componentRef.setInput('groupeId', 'g');
  monte.detectChanges();
  const bouton = new EcranMonte(monte).hote.querySelector('button')!;
  return { activer, montrerAvis, bouton, monte };
}

it.each([
  { reponse: { ok: true }, dit: /^Notifications activées sur cet appareil$/, duree: 2500 },
  { reponse: { etape: 'permission-denied' }, dit: /sont refusées/, duree: 8000 },
  { reponse: { etape: 'permission-default' }, dit: /touchez de nouveau/, duree: 3500 },
  { reponse: { etape: 'serveur-local' }, dit: /aucun envoi/, duree: 3500 },
  {
    reponse: { etape: 'erreur', erreur: 'x' },
    dit: /impossibles sur cet appareil : erreur x/,
    duree: 5000,
  },
])('dit l’issue : $dit', async ({ reponse, dit, duree }) => {
  const { activer, montrerAvis, bouton, monte } = ouvrir('awa', reponse);
  bouton.click();
  // The second tap lands while the first request is pending and must not start another: the exact
  // list of calls below would then hold two entries.
  bouton.click();
  await vi.waitUntil(() => montrerAvis.mock.calls.length);
  // The notice may come before the button is redrawn, so its state is read only once the view has
  // settled.
  await monte.whenStable();
  expect(activer.mock.calls).toEqual([['awa', 'g']]);
  expect(montrerAvis).toHaveBeenCalledWith(expect.stringMatching(dit), duree);
  // Allumé, il le reste ; éteint, il se touche encore.
  expect([bouton.disabled, bouton.ariaChecked]).toEqual([!!reponse.ok, String(!!reponse.ok)]);
});

it('sans session, ne demande rien', () => {
  const { activer, bouton } = ouvrir('', {});
  bouton.click();
  expect(activer).not.toHaveBeenCalled();
});
