/*
 * Checks which presses make a sound, how close clicks are merged, and how a choice is saved or
 * silenced. The real service and synthesis run on a fake audio context, and the tests count the
 * notes it is asked for.
 */
import { TestBed } from '@angular/core/testing';
import { Sons } from './sons';

/** Un contexte audio qui ne fait que compter les notes. */
let notes = 0;
class FauxAudio {
  readonly currentTime = 0;
  state = 'running';

  /**
   * Only oscillators count. A sound with a noise voice would throw here for want of createBuffer,
   * and Sons would swallow the error; the tests therefore play 'goutte', which is a single note.
   */
  createOscillator() {
    notes++;
    return noeud;
  }
  createGain = () => noeud;
  createBiquadFilter = () => noeud;
  resume = () => Promise.resolve();
  suspend = () => Promise.resolve();
}
const rien = () => undefined;
const reglage = { value: 0, setValueAtTime: rien, exponentialRampToValueAtTime: rien };
const noeud = {
  frequency: reglage,
  gain: reglage,
  Q: reglage,
  connect: rien,
  start: rien,
  stop: rien,
};

/** Notes entendues pendant cette action. */
function entendre(action: () => void): number {
  notes = 0;
  action();
  return notes;
}

function ouvrir(stockage: Record<string, string> = { dunevarosi_son_type: 'goutte' }): Sons {
  // Storage comes first, because Sons reads it while being created.
  Object.entries(stockage).forEach((entree) => localStorage.setItem(...entree));
  const sons = TestBed.inject(Sons);
  sons.brancher();
  // The last sound is dated 0 at the start: without this step, the first click could fall within
  // the 45 ms gap and stay silent.
  vi.advanceTimersByTime(1_000);
  return sons;
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['performance'] });
  vi.stubGlobal('AudioContext', FauxAudio);
  localStorage.clear();
});
afterEach(() => {
  TestBed.resetTestingModule();
  vi.unstubAllGlobals();
  vi.useRealTimers();
  document.body.replaceChildren();
});

// The last column is the number of notes. A label also clicks its checkbox, but the second click
// comes too soon to sound; a select plays four notches.
it.each([
  ['bouton', '<button id="x">', 1],
  ['icône dans un bouton', '<button><i id="x"></i></button>', 1],
  ['lien sans adresse', '<a id="x">', 0],
  ['champ de saisie', '<input id="x">', 0],
  ['bouton éteint', '<a href="#" aria-disabled="true" id="x">', 0],
  ['fond d’un volet', '<div class="t-fond" data-son id="x">', 0],
  ['bouton dans un volet', '<div class="t-volet"><button id="x"></button></div>', 1],
  ['ligne muette', '<div data-sans-son><button id="x"></button></div>', 0],
  ['case et son libellé', '<label id="x"><input type="checkbox"></label>', 1],
  ['liste à choisir', '<select id="x">', 4],
])('appui sur : %s', (_cas, html, attendu) => {
  ouvrir();
  document.body.innerHTML = html;
  expect(entendre(() => document.getElementById('x')!.click())).toBe(attendu);
});

it('deux appuis trop proches ne font qu’un son', () => {
  const sons = ouvrir();
  const apres = (ms: number) => {
    vi.advanceTimersByTime(ms);
    return entendre(() => sons.clic());
  };
  // The refused press at 30 ms does not restart the gap: 20 ms later, 50 ms have passed since the
  // last sound, so the third one plays.
  expect([apres(0), apres(30), apres(20), apres(40)]).toEqual([1, 0, 1, 0]);
});

it('choisir un son le fait entendre une fois et rend les clics', () => {
  const sons = ouvrir({ dunevarosi_son: 'off', dunevarosi_son_type: 'inconnu' });
  expect([sons.actif(), sons.type()]).toEqual([false, 'declic']);
  sons.surReglage = vi.fn();
  // Choosing plays the sound and dates it, so the click that follows at once is refused: one note,
  // not two.
  expect(entendre(() => (sons.choisir('goutte'), sons.clic()))).toBe(1);
  expect(sons.surReglage).toHaveBeenCalledExactlyOnceWith({ actif: true, type: 'goutte' });
  expect(localStorage.getItem('dunevarosi_son')).toBe('on');
  sons.choisir('inconnu');
  expect(sons.type()).toBe('goutte');
});

it('se tait pendant que le guide écoute', () => {
  const sons = ouvrir();
  sons.taire(true);
  // jouer skips the spacing and on/off checks, but still gets no audio context while muted.
  expect(entendre(() => sons.jouer('goutte'))).toBe(0);
  sons.taire(false);
  expect(entendre(() => sons.jouer('goutte'))).toBe(1);
});
