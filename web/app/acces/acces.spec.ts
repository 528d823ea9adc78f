/*
 * Tests how the login password is kept in memory and how the choice to stay signed in is stored,
 * then applied on entry. The tests share one fake client, `k`, and a fake clock. Before each of
 * them the storage and the mocks are emptied, and member u1 is signed in again with a readable
 * record.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import type { AccesRapide as Garde } from '@commun/regles/acces/acces';
import { Acces } from '../partage/acces';
import { ecrireAccesRapide, lireAccesRapide } from '../partage/cet-appareil';
import { noterAccesRapide } from '../partage/noter-acces-rapide';
import { AccesRapide } from './acces-rapide';

const k = {
  session: signal<{ uid: string; role: string } | null>(null),
  moi: vi.fn(),
  lire: vi.fn(),
  garderSession: vi.fn(),
};
/**
 * The cast hides the members that `k` lacks: code that starts using another one fails when it
 * runs, not when it compiles.
 */
const client = k as unknown as ClientDonnees;

beforeEach(() => {
  // The clock stands at 1000 until a test moves it, hence `le: 1000` in the expected records.
  vi.useFakeTimers({ now: 1000 });
  localStorage.clear();
  // This also drops the answers given to the mocks, so `lire` must get its default one after it.
  vi.resetAllMocks();
  k.session.set({ uid: 'u1', role: 'membre' });
  k.lire.mockResolvedValue({ exists: true, data: { tel: '70 123 45 67', email: 'a@b.sn' } });
  TestBed.configureTestingModule({ providers: [{ provide: ClientDonnees, useValue: k }] });
});
afterEach(() => vi.useRealTimers());

describe('le mot de passe de la connexion', () => {
  it('reste dix minutes, en deux copies qui s’oublient séparément', () => {
    const acces = TestBed.inject(Acces);
    acces.noterMdpConnexion('tabaski-21');
    acces.oublierMdpConnexion();
    expect([acces.mdpConnexion(), acces.mdpPourCode()]).toEqual([null, 'tabaski-21']);
    // 600,000 ms is exactly ten minutes: the copy can still be read at that instant, and is gone
    // one millisecond later.
    vi.advanceTimersByTime(600_000);
    expect(acces.mdpPourCode()).toBe('tabaski-21');
    vi.advanceTimersByTime(1);
    expect(acces.mdpPourCode()).toBeNull();
  });

  it('ne sert plus au choix d’un autre une fois qu’il est bien celui de la personne', async () => {
    const acces = TestBed.inject(Acces);
    acces.noterMdpConnexion('tabaski-21');
    k.moi.mockRejectedValueOnce(new Error('hors ligne'));
    expect(await acces.estProvisoire()).toBe(false);
    k.moi.mockResolvedValue({ uid: 'u1', profil: { mdpProvisoire: true } });
    expect(await acces.estProvisoire()).toBe(true);
    expect(acces.mdpConnexion()).toBe('tabaski-21');
    acces.marquerChoisi('u1');
    expect(await acces.estProvisoire()).toBe(false);
    expect(acces.mdpConnexion()).toBeNull();
    // Three questions, two calls: the failure was not remembered, so the second question asked
    // again, and the third was answered by what `marquerChoisi` noted.
    expect(k.moi).toHaveBeenCalledTimes(2);
  });
});

describe('l’accès rapide', () => {
  it('accepté, garde de quoi préremplir et reste connecté', async () => {
    localStorage.setItem('dunevarosi_code', 'DAH-7K3M');
    await noterAccesRapide(client, true);
    const [code, identifiant] = ['DAH-7K3M', '70 123 45 67'];
    expect(lireAccesRapide()).toEqual({ le: 1000, uid: 'u1', code, identifiant, rapide: true });
    expect(k.garderSession).toHaveBeenCalledExactlyOnceWith(true);

    await noterAccesRapide(client, false);
    expect(lireAccesRapide()).toEqual({ le: 1000, uid: 'u1', rapide: false });
    expect(k.garderSession).toHaveBeenLastCalledWith(false);
  });

  it('retient le numéro d’un autre pays avec son indicatif', async () => {
    k.lire.mockResolvedValue({ exists: true, data: { tel: '351 234 5678', indicatif: '39' } });
    await noterAccesRapide(client, true);
    expect(lireAccesRapide()?.identifiant).toBe('+39 351 234 5678');
  });

  it('refusé pendant que la fiche se lit, reste refusé', async () => {
    // Not awaited on purpose: the acceptance is still reading the record when the refusal
    // completes, and must not overwrite it on resuming.
    const accepte = noterAccesRapide(client, true);
    await noterAccesRapide(client, false);
    await accepte;
    expect(lireAccesRapide()).toEqual({ le: 1000, uid: 'u1', rapide: false });
    expect(k.garderSession).toHaveBeenCalledExactlyOnceWith(false);
  });

  it('n’écrit rien pour un compte quitté pendant la lecture, ni pour un responsable', async () => {
    const enCours = noterAccesRapide(client, true);
    k.session.set({ uid: 'u2', role: 'tresorier' });
    await enCours;
    await noterAccesRapide(client, true);
    expect(lireAccesRapide()).toBeNull();
    expect(k.garderSession).not.toHaveBeenCalled();
  });

  // The last column lists the successive arguments of `garderSession`. A choice counts only for
  // the account it names: the refusal of u2 leaves the session of u1 alone.
  it.each<[string, Garde | null, boolean[]]>([
    ['accepté', { uid: 'u1', rapide: true }, [true]],
    ['refusé', { uid: 'u1', rapide: false }, [false]],
    ['choisi par un autre', { uid: 'u2', rapide: false }, []],
    ['jamais demandé', null, []],
  ])('%s : appliqué à l’entrée de l’espace', (_cas, garde, appels) => {
    if (garde) ecrireAccesRapide(garde);
    TestBed.createComponent(AccesRapide);
    expect(k.garderSession.mock.calls.flat()).toEqual(appels);
  });
});
