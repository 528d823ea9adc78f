/*
 * Runs MesGroupes against a fake ClientDonnees whose session signal and server call the tests
 * control. The real FonctionsServeur sits between them, so the assertions count and read what
 * reaches `appel`. Switching account is simulated by writing another uid to the session, and the
 * scenarios follow a list through loading, account change, failure and the delayed notice about
 * ended links.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { AvisCourant } from '@commun/kit/avis';
import { MesGroupes } from './mes-groupes';

/**
 * Shared by all the tests, signal included, so whatever one test leaves in it has to be reset
 * before the next.
 */
const k = {
  session: signal<{ uid: string } | null>(null),
  appel: vi.fn(),
  basculer: vi.fn(),
};
const ICI = { uid: 'u1', ici: true };
const AUTRE = { uid: 'u2', ici: false };
let groupes: MesGroupes;

beforeEach(() => {
  // The reset also drops programmed answers, which is why the default answer is set again just
  // below it.
  vi.resetAllMocks();
  k.session.set({ uid: 'u1' });
  k.appel.mockResolvedValue({ groupes: [ICI, AUTRE], principal: { uid: 'u2', groupeId: 'g2' } });
  TestBed.configureTestingModule({ providers: [{ provide: ClientDonnees, useValue: k }] });
  groupes = TestBed.inject(MesGroupes);
});

it('charge la liste une fois pour tous, et l’oublie avec le compte', async () => {
  expect([groupes.liste(), groupes.autres()]).toEqual([undefined, []]);
  // The three calls start before any answer, so the second and third receive the promise kept in
  // `enCours`.
  await Promise.all([groupes.charger(), groupes.charger(), groupes.charger()]);
  expect(k.appel).toHaveBeenCalledTimes(1);
  expect([groupes.autres(), groupes.principal()?.groupeId]).toEqual([[AUTRE], 'g2']);
  // The linked signals depend on the uid, so reading them after the change gives their empty
  // values without a new call.
  k.session.set({ uid: 'u2' });
  expect([groupes.liste(), groupes.principal()]).toEqual([undefined, null]);
});

it('laisse tomber la réponse d’un compte quitté, et demande pour le nouveau', async () => {
  const premiere = groupes.charger();
  k.session.set({ uid: 'u2' });
  // This answer serves the u2 request. It has no `groupes`, which becomes []: a list that arrived
  // empty, unlike undefined, which means no answer yet.
  k.appel.mockResolvedValueOnce({});
  await Promise.all([premiere, groupes.charger()]);
  expect([k.appel.mock.calls.length, groupes.liste()]).toEqual([2, []]);
});

it('un échec se lit, sans passer pour une liste vide', async () => {
  k.appel.mockRejectedValueOnce(new ErreurApi('erreur', ''));
  await groupes.charger();
  expect([groupes.liste(), groupes.erreur()]).toEqual([
    undefined,
    'Liste des groupes indisponible',
  ]);
  await groupes.charger();
  expect(groupes.erreur()).toBe('');
});

it('choisir de nouveau le même groupe principal est un nouveau choix : un autre appareil a pu le changer', async () => {
  k.appel.mockRejectedValueOnce(new ErreurApi('reseau', ''));
  // The failure is swallowed because only the key sent with the attempt matters here.
  await groupes.definirPrincipal('u2', 'g2').catch(() => undefined);
  await groupes.definirPrincipal('u2', 'g2');
  const cles = k.appel.mock.calls.map(([, , corps]) => (corps as { envoiId: string }).envoiId);
  // A repeated send that kept its key would give a set of size 1; forgetting the earlier send
  // before each call gives 2.
  expect(new Set(cles).size).toBe(2);
});

it('un lien qui a fini se dit avec la liste, quand rien ne le cache, et le serveur apprend qu’il a été dit', async () => {
  vi.useFakeTimers();
  const { classList } = document.documentElement;
  classList.add('intro');
  const avis = TestBed.inject(AvisCourant);
  k.appel.mockResolvedValue({ groupes: [ICI], liensFinis: 'un' });
  // Each answer announces an ended link, and the second load cancels the timer set by the first,
  // so a single wait remains.
  await groupes.charger();
  // Le menu la redemande avant que ce soit dit.
  await groupes.charger();
  // The page is rechecked every 500 ms: four checks pass here under `intro` and none may speak.
  // The two calls are the two loads, so nothing has been acknowledged either.
  await vi.advanceTimersByTimeAsync(2_000);
  expect([avis.avis(), k.appel.mock.calls.length]).toEqual([null, 2]);
  classList.remove('intro');
  // Passée à une autre application, la personne reviendrait trop tard pour le lire.
  const cachee = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  await vi.advanceTimersByTimeAsync(1_000);
  expect(avis.avis()).toBeNull();
  cachee.mockRestore();
  await vi.advanceTimersByTimeAsync(1_000);
  expect(avis.avis()).toMatchObject({
    n: 1,
    texte:
      "Un de vos groupes n'est plus relié à celui-ci : « Lier un groupe » le relie de nouveau.",
  });
  // The acknowledgement goes out only once the notice is shown, so it is the latest call.
  expect(k.appel.mock.lastCall?.[2]).toEqual({ action: 'liens-lus' });
  vi.useRealTimers();
});
