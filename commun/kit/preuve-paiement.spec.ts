/*
 * Follows a payment capture from chosen file to sent proof: reduction by reduireImage or
 * compresserImage, then preview, failed sending and retry in PreuvePaiement. Image decoding and
 * canvas calls are replaced before each test, so poids and typesConnus decide what an encoding
 * yields, and encodages records the attempts in order. The component gets a fake ClientDonnees,
 * whose appel is given one queued answer for each send the test expects.
 */
import { TestBed } from '@angular/core/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { erreurReseau } from '@commun/donnees/erreur-api';
import { EcranMonte } from './essais/ecran-monte';
import { compresserImage, reduireImage } from './images';
import { PreuvePaiement } from './preuve-paiement';

// Le navigateur des essais ne dessine pas : une surface pèse `poids` par pixel, en octets.
let poids: (type: string, qualite: number) => number;
let typesConnus: string[];
let encodages: string[];
const photo = { largeur: 4000, hauteur: 3000 };

beforeEach(() => {
  // At 0.1 byte per pixel, 1280 × 960 weighs 122,880 bytes, which is the 120 Ko the component
  // shows further down.
  poids = () => 0.1;
  typesConnus = ['image/webp', 'image/jpeg'];
  encodages = [];
  URL.createObjectURL = () => 'blob:photo';
  URL.revokeObjectURL = () => undefined;
  HTMLImageElement.prototype.decode = () => Promise.resolve();
  vi.spyOn(HTMLImageElement.prototype, 'naturalWidth', 'get').mockReturnValue(photo.largeur);
  vi.spyOn(HTMLImageElement.prototype, 'naturalHeight', 'get').mockReturnValue(photo.hauteur);
  const dessin = { fillRect: () => undefined, drawImage: () => undefined };
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(dessin as never);
  // A plain function rather than an arrow, because this must be the canvas being encoded. A type
  // missing from typesConnus comes back as PNG, as in browsers, so the caller has to look at the
  // type of the blob it receives.
  vi.spyOn(HTMLCanvasElement.prototype, 'toBlob').mockImplementation(function (
    this: HTMLCanvasElement,
    rendre,
    type = 'image/png',
    qualite = 1,
  ) {
    encodages.push(`${this.width} ${type.slice(6)} ${qualite}`);
    const octets = Math.round(this.width * this.height * poids(type, qualite));
    const rendu = typesConnus.includes(type) ? type : 'image/png';
    rendre(new Blob([new Uint8Array(octets)], { type: rendu }));
  });
});
afterEach(() => vi.restoreAllMocks());

const fichier = new File(['x'.repeat(5000)], 'photo.jpg', { type: 'image/jpeg' });

describe('reduireImage', () => {
  it('garde le premier encodage assez léger, d’un type que l’appareil connaît', async () => {
    expect(await reduireImage(fichier)).toMatchObject({ l: 1280, h: 960, avant: 5000 });
    expect(encodages).toEqual(['1280 webp 0.78']);

    typesConnus = ['image/jpeg'];
    // Weight now follows quality: at 0.54 it is 1,228,800 × 0.162 = 199,065.6 bytes, rounded to
    // the 199,066 expected below.
    poids = (_, qualite) => qualite * 0.3;
    const { data, apres } = await reduireImage(fichier);
    expect(data).toMatch(/^data:image\/jpeg;base64,/);
    expect(apres).toBe(199_066);
    expect(encodages.at(-1)).toBe('1280 jpeg 0.54');
  });

  it('rétrécit d’un cinquième à chaque passage, huit fois au plus', async () => {
    // Quality has no effect here, so only a smaller surface helps: 1280 × 960, then 1024 × 768,
    // then 819 × 614, which weighs about 201,000 bytes and is kept.
    poids = () => 0.4;
    expect(await reduireImage(fichier)).toMatchObject({ l: 819, h: 614 });
    poids = () => 10;
    await expect(reduireImage(fichier)).rejects.toThrow('Image trop lourde');
    // The list also holds the attempts of the first call, and may hold several per size; the Set
    // merges equal widths, so what remains is the number of sizes tried.
    expect(new Set(encodages.map((e) => e.split(' ')[0])).size).toBe(8);
  });
});

// At half a byte per pixel, 1280 × 960 weighs 614,400 bytes and is refused, then 960 × 720 weighs
// 345,600 and is kept. At one byte the second try still weighs 691,200, and the result is null.
it.each([
  { cas: 'plus petite la seconde fois', octets: 0.5, largeurs: [1280, 960], rendue: true },
  { cas: 'encore trop longue', octets: 1, largeurs: [1280, 960], rendue: false },
])('compresserImage : $cas', async ({ octets, largeurs, rendue }) => {
  poids = () => octets;
  expect((await compresserImage(fichier)) !== null).toBe(rendue);
  expect(encodages.map((e) => parseInt(e))).toEqual(largeurs);
});

describe('PreuvePaiement', () => {
  const appel = vi.fn();
  const envoyes: number[] = [];

  function ouvrir(entrees: Record<string, unknown> = {}) {
    TestBed.configureTestingModule({
      providers: [{ provide: ClientDonnees, useValue: { appel, session: () => null } }],
    });
    const vue = TestBed.createComponent(PreuvePaiement);
    const tout = { paiementId: 'p1', pour: 'cotisation', ...entrees };
    for (const [nom, valeur] of Object.entries(tout)) vue.componentRef.setInput(nom, valeur);
    vue.componentInstance.envoye.subscribe((le) => envoyes.push(le));
    const monte = new EcranMonte(vue);
    const calme = async () => {
      // Les promesses des images ne tiennent pas l'écran « en travail ».
      for (let i = 0; i < 5; i++) await new Promise((suite) => setTimeout(suite));
      await vue.whenStable();
      return monte.dit();
    };
    const toucher = (texte: string) => monte.bouton(texte)!.click();
    return { vue, hote: monte.hote, calme, toucher };
  }

  beforeEach(() => {
    appel.mockReset();
    // Emptied in place, because the subscriptions made in ouvrir push into this same array.
    envoyes.length = 0;
  });

  it('garde la capture après un échec, et la dit envoyée après le second essai', async () => {
    const { calme, toucher } = ouvrir({ fichier });
    expect(await calme()).toContain('Image réduite : 5 Ko → 120 Ko (1280 × 960)');

    appel.mockRejectedValueOnce(erreurReseau());
    toucher('Envoyer');
    expect(await calme()).toContain('Le serveur ne répond pas');

    // Month 2 is March, since Date.UTC counts months from 0.
    appel.mockResolvedValueOnce({ le: Date.UTC(2026, 2, 5, 14, 7) });
    toucher('Envoyer');
    // Tapped again before the answer arrives. The two calls expected below are the failed one and
    // the successful one, so this tap must add none.
    toucher('Envoyer');
    const texte = await calme();
    expect(texte).toContain('Preuve envoyéeLe 5 mars à 14:07 — ');
    expect(texte).toContain('Remplacer la capture');
    expect(appel).toHaveBeenCalledTimes(2);
    expect(appel.mock.lastCall?.[2]).toMatchObject({
      action: 'preuve',
      paiementId: 'p1',
      image: expect.stringMatching(/^data:image\/webp/) as string,
    });
    expect(envoyes).toHaveLength(1);
  });

  it('refuse ce qui n’est pas une image, et ne porte pas une capture à un autre paiement', async () => {
    const { vue, hote, calme } = ouvrir({ fichier });
    await calme();
    // The fichier input stays the same and charger reads paiementId untracked, so the effect does
    // not load the old photo again for p2.
    vue.componentRef.setInput('paiementId', 'p2');
    expect(await calme()).toContain("Joindre la capture d'écran");
    vue.componentRef.setInput('fichier', new File([fichier], 'autre.jpg', { type: fichier.type }));
    // Runs the effect now, so that charger starts while the payment is still p2. Without this the
    // reduction would start under p3, and its preview would be accepted there.
    vue.detectChanges();
    vue.componentRef.setInput('paiementId', 'p3');
    expect(await calme(), 'changé pendant la réduction').toContain("Joindre la capture d'écran");
    const liste = new File(['a'], 'liste.pdf', { type: 'application/pdf' });
    vue.componentRef.setInput('fichier', liste);
    await calme();
    expect(hote.querySelector('[role=alert]')?.textContent).toContain('Choisissez une image');
  });
});
