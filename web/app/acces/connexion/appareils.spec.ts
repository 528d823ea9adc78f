/*
 * Covers the limit of two devices per account from both sides: PlaceAppareil, which decides
 * whether a sign-in may go on, and LimiteAppareils, the list where the person disconnects devices.
 * Both work on one fake ClientDonnees, whose records come from the shared `fiches` variable and
 * whose revocations are recorded.
 */
import { TestBed } from '@angular/core/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { ErreurApi } from '@commun/donnees/erreur-api';
import type { FicheAppareil } from '@commun/regles/acces/appareils';
import { LimiteAppareils } from './limite-appareils';
import { PlaceAppareil } from './place-appareil';

const signature = { appareil: 'Android', navigateur: 'Chrome', type: 'telephone' } as const;
/**
 * By default a record describes another browser than `signature`, so it counts as a different
 * device unless a test overrides its fields.
 */
const fiche = (id: string, champs: Partial<FicheAppareil> = {}): FicheAppareil => ({
  id,
  appareilId: id,
  appareil: 'Windows',
  navigateur: 'Edge',
  type: 'ordinateur',
  garde: true,
  vuLe: { __ts: Date.now() },
  ...champs,
});

let fiches: FicheAppareil[];
const k = {
  // Reads `fiches` at call time, so a test can reassign it between two calls.
  requete: () => Promise.resolve(fiches.map(({ id, ...data }) => ({ id, exists: true, data }))),
  moiAppareil: vi.fn(),
  revoquerSession: vi.fn(),
};

beforeEach(() => {
  // The reset also wipes mock results, so the defaults must be set again after it.
  vi.resetAllMocks();
  k.moiAppareil.mockResolvedValue({ sid: 'moi', appareilId: 'moi', signature });
  k.revoquerSession.mockResolvedValue(undefined);
  TestBed.configureTestingModule({ providers: [{ provide: ClientDonnees, useValue: k }] });
});

describe('la place d’un appareil de plus', () => {
  const place = () => TestBed.runInInjectionContext(() => new PlaceAppareil());

  it('ne se demande pas quand il en reste une, ni quand les appareils ne se lisent pas', async () => {
    // Three records, but `b` is revoked and `moi` is this device: only one other device holds a
    // place.
    fiches = [fiche('moi'), fiche('a'), fiche('b', { revoquee: true })];
    expect(await place().placePourAppareil('u')).toBe(true);
    // Two other devices fill both places, yet a failure to identify this one lets the person in
    // instead of locking them out.
    fiches = [fiche('a'), fiche('b')];
    k.moiAppareil.mockRejectedValue(new Error());
    expect(await place().placePourAppareil('u')).toBe(true);
  });

  it('se prend sur ce même navigateur, vu sous une ancienne identité', async () => {
    // `avant` has the same signature as this browser: its session is revoked without asking, which
    // leaves only `a`.
    fiches = [fiche('a'), fiche('avant', signature)];
    expect(await place().placePourAppareil('u')).toBe(true);
    expect(k.revoquerSession.mock.calls).toEqual([['avant']]);
  });

  it('attend la réponse de la personne ; quitter la page, c’est renoncer', async () => {
    fiches = [fiche('a'), fiche('b')];
    const attendue = place();
    // Not awaited here: the promise stays pending until the person answers or the page goes away.
    const reponse = attendue.placePourAppareil('u');
    await vi.waitFor(() => expect(attendue.limite()).toHaveLength(2));
    // Destroys the context the object was created in, which stands for leaving the page.
    TestBed.resetTestingModule();
    expect(await reponse).toBe(false);
  });
});

it('trois appareils : il faut en déconnecter deux, et un échec n’en retire aucun', async () => {
  const ecran = TestBed.createComponent(LimiteAppareils);
  const fini = vi.fn();
  ecran.componentInstance.fini.subscribe(fini);
  const liste = ['a', 'b', 'c'].map((cle) => ({ cle, ids: [cle], x: fiche(cle), ici: false }));
  ecran.componentRef.setInput('liste', liste);
  const hote = ecran.nativeElement as HTMLElement;
  const deconnecter = async () => {
    hote.querySelector<HTMLButtonElement>('li .w-btn')!.click();
    await ecran.whenStable();
  };
  await ecran.whenStable();
  // One place must be free for the newcomer: 3 connected, 2 allowed, so 3 - 2 + 1 = 2 to
  // disconnect.
  expect(hote.textContent).toContain('3 appareils (2 au plus). Déconnectez-en 2 pour');

  // Fails once only; the next revocations use the default success set in beforeEach.
  k.revoquerSession.mockRejectedValueOnce(new ErreurApi('erreur', 'Le serveur est occupé'));
  await deconnecter();
  expect(hote.querySelector('[role=alert]')?.textContent).toBe('Le serveur est occupé');
  expect(hote.querySelectorAll('li')).toHaveLength(3);

  await deconnecter();
  expect(hote.textContent).toContain('2 appareils, le maximum (2 au plus). Déconnectez-en un pour');
  expect(fini).not.toHaveBeenCalled();
  // The second success leaves one device, so there is room and the output fires, once.
  await deconnecter();
  expect(fini).toHaveBeenCalledExactlyOnceWith(true);
});
