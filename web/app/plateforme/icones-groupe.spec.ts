/*
 * Exercises IconesGroupe against a fake ClientDonnees, whose lire and ecrire are spies, and a
 * stubbed canvas, so the tests look at writes, link addresses and the stored key, not at pixels.
 * Each test gets a new service from TestBed, hence an empty verifies set. Spies, globals and the
 * document head are reset afterwards.
 */
import { TestBed } from '@angular/core/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { sourceIcones } from '@commun/regles/groupe/icone-app';
import { IconesGroupe } from './icones-groupe';

const GROUPE = { id: 'g', logo: 'data:image/png;base64,AAAA' };
const image = { naturalWidth: 200, naturalHeight: 100 } as HTMLImageElement;
let k: { lire: ReturnType<typeof vi.fn>; ecrire: ReturnType<typeof vi.fn> };
let icones: IconesGroupe;

beforeEach(() => {
  k = { lire: vi.fn(), ecrire: vi.fn(() => Promise.resolve()) };
  TestBed.configureTestingModule({ providers: [{ provide: ClientDonnees, useValue: k }] });
  icones = TestBed.inject(IconesGroupe);
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockImplementation(
    () =>
      ({
        fillRect() {},
        beginPath() {},
        rect() {},
        clip() {},
        drawImage() {},
        getImageData: () => ({ data: [0, 0, 0, 0] }),
      }) as never,
  );
  vi.spyOn(HTMLCanvasElement.prototype, 'toDataURL').mockReturnValue('data:image/png;base64,BB');
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  document.head.replaceChildren();
});

it('publie les trois icônes en une fois, et le groupe raté pourra se refaire', async () => {
  // Only the first write fails. publier swallows the error and takes the group out of verifies,
  // which is what lets a later check try again.
  k.ecrire.mockRejectedValueOnce(new Error('coupure'));
  await icones.publier(GROUPE, image);
  expect(icones.verifies.has('g')).toBe(false);
  await icones.publier(GROUPE, image);
  expect(icones.verifies.has('g')).toBe(true);
  const ops = k.ecrire.mock.lastCall![0] as { id: string; data: object }[];
  expect(ops.map(({ id }) => id)).toEqual(['g-192', 'g-512', 'g-m512']);
  expect(ops[0]!.data).toMatchObject({ taille: '192', source: sourceIcones(GROUPE.logo) });
});

it('ne demande qu’une fois si les icônes gardées sont de ce logo', async () => {
  // The stored source matches the logo, so the first call stops after reading; the second stops
  // earlier, on verifies, hence one read and no write.
  k.lire.mockResolvedValue({ exists: true, data: { source: sourceIcones(GROUPE.logo) } });
  await icones.verifier(GROUPE);
  await icones.verifier(GROUPE);
  expect([k.lire.mock.calls.length, k.ecrire.mock.calls.length]).toEqual([1, 0]);
});

it('montre les icônes du groupe, puis celles de l’application', () => {
  // There is no apple-touch-icon link here: maj skips a missing link, and index 0 below is the
  // manifest.
  document.head.innerHTML = '<link rel="manifest" href="a"><link rel="icon" href="b">';
  const adresses = () =>
    Array.from(document.querySelectorAll('link'), (lien) => lien.getAttribute('href'));
  icones.maj(GROUPE);
  expect(adresses()).toEqual(['a', 'b']);
  // Under the default test address maj returns before touching anything; an https address with an
  // outside host name gets past its guards.
  vi.stubGlobal('location', { protocol: 'https:', hostname: 'exemple.test' });
  icones.maj(GROUPE);
  expect(adresses()[0]).toBe('/.netlify/functions/manifest?g=g');
  expect(localStorage.getItem('dunevarosi_icone')).toBe('g');
  // Without a logo the group counts as having no icon: the application's manifest returns and the
  // stored key is removed.
  icones.maj({ id: 'g' });
  expect(adresses()[0]).toBe('manifest.webmanifest');
  expect(localStorage.getItem('dunevarosi_icone')).toBeNull();
});
