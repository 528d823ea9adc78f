/*
 * Checks when PersonneInvitee asks the server about a phone number or an address, and which fault
 * defaut() then reports. Every test gets a fresh instance on fake timers, with lireDuLien replaced
 * by a mock whose calls are counted. Typing goes through taper(): it writes the signal, runs the
 * effects that call surveiller(false), then moves the clock by a chosen pause.
 */
import { TestBed } from '@angular/core/testing';
import type { InvitationRecue } from './invitation-recue';
import { PersonneInvitee } from './personne-invitee';

let appel: ReturnType<typeof vi.fn>;
let personne: PersonneInvitee;

beforeEach(() => {
  vi.useFakeTimers();
  appel = vi.fn(() => Promise.resolve({ pris: false }));
  const invitation = { lireDuLien: appel } as unknown as InvitationRecue;
  // The constructor calls effect(), which throws outside an injection context.
  personne = TestBed.runInInjectionContext(() => new PersonneInvitee(invitation));
  // defaut() checks the name first, so a valid one is needed before a test can reach the answers
  // about numbers and addresses.
  personne.nom.set('Awa Ndiaye');
});
afterEach(() => {
  // Destroys the effects of this instance before the real clock comes back.
  TestBed.resetTestingModule();
  vi.useRealTimers();
});

async function taper(champ: 'tel' | 'email', texte: string, pause = 0): Promise<void> {
  personne[champ].set(texte);
  // Writing a signal does not run its effects at once; the tick does, and with them the watch on
  // the field.
  TestBed.tick();
  // Even with a pause of 0, the async form lets settled promises run, so the mock's answer is in
  // before the next expectation.
  await vi.advanceTimersByTimeAsync(pause);
}

// `tout` counts the calls right after typing, `apres` those 900 ms later. With 221, eight digits
// never ask and nine ask at once; with 351 the length decides nothing, so the pause does.
it.each([
  { cas: 'pas encore entier', indicatif: '221', tel: '78 123 45 6', tout: 0, apres: 0 },
  { cas: 'entier', indicatif: '221', tel: '78 123 45 67', tout: 1, apres: 1 },
  { cas: 'd’une longueur inconnue', indicatif: '351', tel: '91 234 56 78', tout: 0, apres: 1 },
])('un numéro $cas se cherche au bon moment', async ({ indicatif, tel, tout, apres }) => {
  personne.indicatif.set(indicatif);
  await taper('tel', tel);
  expect(appel).toHaveBeenCalledTimes(tout);
  await vi.advanceTimersByTimeAsync(900);
  expect(appel).toHaveBeenCalledTimes(apres);
});

it('une adresse se cherche une fois la frappe finie, et de nouveau après une panne', async () => {
  appel.mockRejectedValueOnce(new Error('réseau'));
  await taper('email', 'Awa@exemple.s', 500);
  // The second address comes 500 ms after the first, so 1399 ms have passed since the first: a
  // wait that did not restart on each change would already have called.
  await taper('email', 'Awa@exemple.sn', 899);
  expect(appel).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(appel).toHaveBeenCalledExactlyOnceWith('verifier-email', { email: 'awa@exemple.sn' });
  // The failed call left no answer, so leaving the field asks again; leaving it twice in a row
  // still adds one call only, 1 + 1 = 2.
  personne.quitterEmail();
  personne.quitterEmail();
  expect(appel).toHaveBeenCalledTimes(2);
});

it('ce que le serveur a dit pris arrête l’envoi, et lui seul', async () => {
  appel.mockResolvedValueOnce({ pris: true });
  await taper('tel', '78 123 45 67');
  expect(personne.defaut()).toMatchObject({ id: 'adhTel' });
  await taper('tel', '78 123 45 68');
  expect(personne.defaut()).toBeNull();
  // Back to the first number: it blocks again while the count stays at 2, so its answer was
  // remembered and not asked for twice.
  await taper('tel', '78 123 45 67');
  expect(personne.defaut()).toMatchObject({ id: 'adhTel' });
  expect(appel).toHaveBeenCalledTimes(2);
  // An input fault comes before a taken number, although the number typed is still the taken one.
  personne.nom.set('awa.ndiaye');
  expect(personne.defaut()).toMatchObject({ id: 'adhNom' });
});

it('un compte qui ne s’ouvre plus seul envoie vers un responsable, pas vers deux portes fermées', async () => {
  appel.mockResolvedValueOnce({ pris: true, ferme: true });
  await taper('tel', '78 123 45 67');
  expect(personne.defaut()?.message).toContain('demandez à un responsable');
});
