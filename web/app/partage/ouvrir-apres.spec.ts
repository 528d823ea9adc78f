/*
 * Checks that the window ouvrirApres opens during the gesture ends either sent to its address or
 * closed, never both. `window.open` is replaced, so nothing really opens.
 */
import { ouvrirApres } from './ouvrir-apres';

/**
 * `opener` starts as the application's window, so finding null later proves it was cut. The
 * document is a real, separate one, so the waiting text can be read.
 */
const fenetre = () => ({
  opener: window as unknown,
  document: document.implementation.createHTMLDocument(),
  location: { replace: vi.fn() },
  close: vi.fn(),
});
afterEach(() => vi.restoreAllMocks());

it.each([
  { cas: 'en https', adresse: 'https://paiement.sn/p/1', allee: true },
  { cas: 'chez elle', adresse: '/paiement-essai', allee: true },
  { cas: 'sans adresse', adresse: null, allee: false },
  { cas: 'en clair ailleurs', adresse: 'http://paiement.sn', allee: false },
  { cas: 'un programme', adresse: 'javascript:alert(1)', allee: false },
])('la fenêtre du geste, $cas : $allee', async ({ adresse, allee }) => {
  const ouverte = fenetre();
  const ouvrir = vi.spyOn(window, 'open').mockReturnValue(ouverte as unknown as Window);
  const attente = 'Ouverture de la page Wave…';
  const travail = ouvrirApres(
    'page',
    async (aller) => {
      await Promise.resolve();
      if (adresse) aller(adresse);
    },
    attente,
  );
  // Ouverte avant toute attente, sans lien vers l'application.
  expect([ouvrir.mock.calls.length, ouverte.opener]).toEqual([1, null]);
  expect(ouverte.document.body.textContent).toBe(attente);
  // An unsafe address makes `aller` throw and the work reject; only the fate of the window is
  // checked here.
  await travail.catch(() => undefined);
  expect([ouverte.location.replace.mock.calls.length, ouverte.close.mock.calls.length]).toEqual(
    allee ? [1, 0] : [0, 1],
  );
});

it('refusée par le navigateur, laisse une autre s’ouvrir, sans lien vers l’application', async () => {
  const ouvrir = vi.spyOn(window, 'open').mockReturnValue(null);
  await ouvrirApres('fenetre', (aller) => {
    aller('https://paiement.sn/');
    return Promise.resolve();
  });
  // The last call is the one to check: the first was the blank window that came back null.
  expect(ouvrir).toHaveBeenLastCalledWith('https://paiement.sn/', '_blank', 'noopener');
});
