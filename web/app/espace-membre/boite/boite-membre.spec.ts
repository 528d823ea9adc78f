/*
 * Exercises the notification list and the one-message viewer against a simulated member space. A
 * new `EspaceTenu` is built before each test and its `ouvrir` gives the state `e`; tests feed it
 * collections with `repondre` or `refuser`, mount one component with `monter`, then act by key,
 * tap or a new answer and read the result through `ecran`. `monter` has to run before `touche` or
 * any use of `ecran`, because it fills the shared fixture variables. Writes reach the simulated
 * server later than the screen changes, hence the `vi.waitUntil` calls.
 */
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { Champs } from '@commun/regles/documents';
import type { EspaceMembre } from '../../etat/membre/espace-membre';
import { EspaceTenu } from '../../etat/membre/essais/espace-tenu';
import { messagesAccueil } from './annonces-retirees';
import { Notifications } from './notifications';
import { Visionneuse } from './visionneuse';

/**
 * `champs` is spread last, so it can override any default. `lu` is left out by default, and such a
 * message is expected to count as new.
 */
const message = (id: string, heure: number, champs: Champs = {}): Champs => ({
  id,
  texte: `Texte ${id}`,
  creeLe: { __ts: new Date(2026, 5, 10, heure).getTime() },
  ...champs,
});
/**
 * Newest first, with the read one in the middle: c and a are new, b is read. The counts and the
 * order expected below rest on this.
 */
const TROIS = [message('c', 8), message('b', 7, { lu: true }), message('a', 6)];

let tenu: EspaceTenu;
let e: EspaceMembre;
let monte: ComponentFixture<unknown>;
let ecran: EcranMonte;

beforeEach(() => {
  tenu = new EspaceTenu();
  e = tenu.ouvrir();
});
afterEach(() => tenu.fermer());

function monter(composant: typeof Notifications | typeof Visionneuse): void {
  monte = TestBed.createComponent<unknown>(composant);
  ecran = new EcranMonte(monte);
  monte.detectChanges();
}
/**
 * The event goes to `document` because the viewer's host listens there, not on its own element.
 */
const touche = (key: string) => {
  document.dispatchEvent(new KeyboardEvent('keydown', { key }));
  monte.detectChanges();
};
const lus = () =>
  tenu.serveur.ecritures.filter((op) => op.collection === 'rappels').map((op) => op.id);

it('sépare les nouvelles, et les range dès qu’on les marque lues', async () => {
  tenu.repondre('rappels', TROIS);
  monter(Notifications);
  expect(ecran.textes('h2')).toEqual(['Nouvelles · 2 Tout marquer lu', 'Déjà lues']);
  ecran.toucher('Tout marquer lu');
  // The headings change before any write is awaited: the screen doesn't wait for the server.
  expect(ecran.textes('h2')).toEqual(['Déjà lues']);
  expect(ecran.textes('.w-ligne p')).toEqual(['Texte c', 'Texte b', 'Texte a']);
  // Two writes, for c and a; b was already read and needs none.
  await vi.waitUntil(() => lus().length === 2);
});

it('une boite refusée ne se dit pas vide', () => {
  tenu.refuser('rappels');
  monter(Notifications);
  expect(ecran.dit()).toContain('Chargement impossible');
  expect(ecran.dit()).not.toContain('Aucune notification');
});

describe('un message dont l’événement a disparu', () => {
  const annonce = message('annonce', 8, { envoiId: 'envoi', groupeId: 'g' });
  const retirees = () => ecran.textes('.w-etiquette');

  beforeEach(async () => {
    const envoi = { exists: true, data: { evenementId: 'gamou' } };
    vi.spyOn(TestBed.inject(ClientDonnees), 'lire').mockResolvedValue({ id: 'envoi', ...envoi });
    // Same announcement, but in another group: it has to survive when `gamou` leaves this group's
    // list.
    tenu.repondre('rappels', [annonce, { ...annonce, id: 'ailleurs', groupeId: 'autre' }]);
    // The mocked `lire` resolves asynchronously. Without this wait the component could be mounted
    // before the message is tied to its event.
    await vi.waitUntil(() => e.envois().size);
    monter(Notifications);
  });

  it('est retiré, et quitte l’accueil, dès que la liste du serveur ne l’a plus', () => {
    tenu.repondre('evenements', [{ id: 'gamou' }]);
    monte.detectChanges();
    expect([retirees(), messagesAccueil(e).length]).toEqual([[], 2]);
    tenu.repondre('evenements', []);
    monte.detectChanges();
    // Only the message of group `g` gets the label and leaves the home page; `ailleurs` stays.
    expect([retirees(), messagesAccueil(e).map(({ id }) => id)]).toEqual([
      ['Annonce retirée'],
      ['ailleurs'],
    ]);
  });

  it('l’est aussi quand tout s’est passé pendant que le téléphone dormait', () => {
    // Créé, annoncé, annulé : la liste n'a pas changé, le serveur ne la renvoie pas.
    vi.setSystemTime(new Date(2026, 5, 10, 7));
    tenu.repondre('evenements', []);
    monte.detectChanges();
    expect([retirees(), messagesAccueil(e).length]).toEqual([['Annonce retirée'], 1]);
  });

  it.each([
    {
      preuve: 'la copie de l’appareil',
      repondre: () => tenu.suivis.de('evenements')[0]!.recevoir([], true),
    },
    { preuve: 'une liste refusée', repondre: () => tenu.refuser('evenements') },
  ])('$preuve ne prouve rien', ({ repondre }) => {
    repondre();
    TestBed.tick();
    monte.detectChanges();
    // Both cases leave the event list empty without a server answer saying so, hence no label and
    // both messages kept.
    expect([retirees(), messagesAccueil(e).length]).toEqual([[], 2]);
  });
});

describe('la visionneuse', () => {
  const montre = () => [...ecran.textes('header span'), ...ecran.textes('.w-bulle')];

  it('marque lu ce qu’elle montre, qui reste « Nouveau » jusqu’au suivant', async () => {
    tenu.repondre('rappels', TROIS);
    e.vision.set({ id: null });
    monter(Visionneuse);
    monte.detectChanges();
    // With a null id the viewer picks the message itself, here c, the first unread one.
    expect([montre(), ecran.textes('.w-etiquette')]).toEqual([['1 / 3', 'Texte c'], ['Nouveau']]);
    touche('ArrowRight');
    touche('ArrowLeft');
    // Going to b, already read, clears the `nouveau` mark. On the way back c is read too, so its
    // label is gone.
    expect([montre(), ecran.textes('.w-etiquette')]).toEqual([['1 / 3', 'Texte c'], []]);
    // Already at index 0: the target is -1, no message is there, and the viewer stays put.
    touche('ArrowLeft');
    expect(montre()).toEqual(['1 / 3', 'Texte c']);
    // Only c is written: b was read beforehand and a was never shown.
    await vi.waitUntil(() => lus().length === 1);
  });

  it('après un long message lu jusqu’en bas, montre le début du suivant', () => {
    tenu.repondre('rappels', TROIS);
    e.vision.set({ id: 'c' });
    monter(Visionneuse);
    const scene = ecran.hote.querySelector('.scene')!;
    scene.scrollTop = 300;
    touche('ArrowRight');
    expect([montre()[1], scene.scrollTop]).toEqual(['Texte b', 0]);
  });

  it('mène où l’avis demande d’agir, et jamais hors de l’application', () => {
    const aller = vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
    const liens = ['/m/tontine?t=t1', 'https://ailleurs.example/m/tontine'];
    tenu.repondre(
      'rappels',
      liens.map((lien, rang) => message(`${rang}`, 9 - rang, { lien })),
    );
    e.vision.set({ id: '1' });
    monter(Visionneuse);
    // Message 1 carries the outside address, so its card offers no button at all. Message 0, one
    // step to the left, has the inner page.
    expect(ecran.textes('article button')).toEqual([]);
    touche('ArrowLeft');
    ecran.toucher('Ouvrir');
    expect([aller.mock.calls, e.vision()]).toEqual([[['/m/tontine?t=t1']], null]);
  });

  it('garde le message sous les yeux quand la boite change', () => {
    tenu.repondre('rappels', TROIS);
    e.vision.set({ id: 'b' });
    monter(Visionneuse);
    tenu.repondre('rappels', [message('d', 9), ...TROIS]);
    monte.detectChanges();
    // d enters at the front and pushes b from index 1 to 2, shown as 3 of 4.
    expect(montre()).toEqual(['3 / 4', 'Texte b']);
    tenu.repondre('rappels', [message('d', 9)]);
    monte.detectChanges();
    // b is gone, so its remembered index 1 is clamped to the last one left, 0.
    expect(montre()).toEqual(['1 / 1', 'Texte d']);
    tenu.repondre('rappels', []);
    monte.detectChanges();
    // The expected text is typed with a curly apostrophe and converted, since the screen uses a
    // straight one.
    expect(ecran.dit()).toContain('3 jours après l’événement'.replace('’', "'"));
  });

  it.each([
    { dx: -60, dy: 30, va: 'Texte b' },
    { dx: -50, dy: 0, va: 'Texte c' },
    { dx: -60, dy: 45, va: 'Texte c' },
  ])('un doigt de $dx, $dy montre « $va »', ({ dx, dy, va }) => {
    tenu.repondre('rappels', TROIS);
    e.vision.set({ id: 'c' });
    monter(Visionneuse);
    const doigt = (type: string, clientX: number, clientY: number) => {
      const geste = new Event(type, { bubbles: true });
      const points = [{ clientX, clientY }];
      // A plain `Event` has no touch lists, so they are attached by hand.
      Object.assign(geste, { touches: points, changedTouches: points });
      ecran.hote.querySelector('article')!.dispatchEvent(geste);
    };
    doigt('touchstart', 200, 200);
    doigt('touchend', 200 + dx, 200 + dy);
    monte.detectChanges();
    // With `px: 50` and `pente: 1.5`, 60 across for 30 down passes (1.5 × 30 = 45). Exactly 50 is
    // not enough, and 60 for 45 down fails because 67.5 would be needed.
    expect(ecran.textes('.w-bulle')).toEqual([va]);
  });
});
