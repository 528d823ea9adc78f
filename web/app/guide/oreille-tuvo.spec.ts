/*
 * Drives OreilleTuvo with fake timers and a fake speech recognition. Each fake that starts is
 * pushed to ouvertes, and the helpers speak or fail through the last one. Notices and calls to the
 * guide land in a shared array and shared mocks, emptied before each test. Time moves through
 * attendre, so a delay can be checked to the millisecond. After each test the listening is
 * cancelled, and nothing may be left running.
 */
import { TestBed } from '@angular/core/testing';
import { TextesApp } from '@commun/donnees/textes-app';
import { Plateforme } from '../plateforme/plateforme';
import { Sons } from '../plateforme/sons/sons';
import { OreilleTuvo } from './oreille-tuvo';
import type { ErreurVoix, Reconnaissance, ResultatsVoix } from './voix-navigateur';

/** Les reconnaissances ouvertes, dans l'ordre ; l'essai parle par la dernière. */
let ouvertes: FausseReconnaissance[] = [];
/**
 * start() throws once this many recognitions are open: 0 refuses them all, Infinity none.
 */
let refuseDe = Infinity;

class FausseReconnaissance implements Partial<Reconnaissance> {
  onaudiostart: (() => void) | null = null;
  onresult: ((e: ResultatsVoix) => void) | null = null;
  onerror: ((e: ErreurVoix) => void) | null = null;
  onend: (() => void) | null = null;
  readonly abort = vi.fn();

  start(): void {
    if (ouvertes.length >= refuseDe) throw new Error('occupé');
    ouvertes.push(this);
  }
  /**
   * Ends at once, inside the call, so finir() concludes without waiting in these tests.
   */
  stop(): void {
    this.onend?.();
  }
}

const micro = () => ouvertes.at(-1)!;
/**
 * Each text becomes one result with a single alternative, and each call gives the full list again,
 * as a continuous recognition does.
 */
const dire = (...textes: string[]) =>
  micro().onresult?.({ results: textes.map((transcript) => [{ transcript }]) });
/**
 * Error first, then end: the ear notes the code in onerror and decides what to do in onend.
 */
const echouer = (error: string, message = '') => {
  micro().onerror?.({ error, message });
  micro().onend?.();
};
const attendre = (ms: number) => vi.advanceTimersByTime(ms);

const avis: string[] = [];
/**
 * Keeps the notice up to its first full stop or colon, so the tests compare short openings rather
 * than whole messages.
 */
const noter = (texte: string) => void avis.push(texte.split(/[.:]/)[0]!.trim());
const autour = { taire: vi.fn(), demander: vi.fn(), versLeClavier: vi.fn(), versLeChamp: vi.fn() };
const sons = { taire: vi.fn() };
let oreille: OreilleTuvo;

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('SpeechRecognition', FausseReconnaissance);
  // avis is a const, so it is emptied through its length, not replaced.
  [ouvertes, refuseDe, avis.length] = [[], Infinity, 0];
  vi.clearAllMocks();
  TestBed.configureTestingModule({
    providers: [
      { provide: Plateforme, useValue: { montrerAvis: noter, erreur: noter } },
      { provide: Sons, useValue: sons },
      { provide: TextesApp, useValue: { t: (cle: string) => cle } },
    ],
  });
  oreille = TestBed.runInInjectionContext(() => new OreilleTuvo(autour));
});
afterEach(() => {
  // Quoi qu'il arrive, l'écoute finie ne laisse ni minuteur, ni sons coupés.
  oreille.annuler();
  expect([oreille.ecoute(), vi.getTimerCount(), sons.taire.mock.lastCall]).toEqual([
    ...[false, 0, [false]],
  ]);
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it('envoie la phrase après un vrai silence, plus long quand elle n’est pas finie', () => {
  oreille.basculer();
  expect([oreille.ecoute(), sons.taire.mock.lastCall]).toEqual([true, [true]]);
  dire('Awa a payé avec');
  expect(oreille.silence()).toEqual({ n: 1, ms: 3600 });
  // 3000 ms is under the 3600 of an unfinished phrase, so the new word arrives in time and starts
  // a second count.
  attendre(3_000);
  dire('Awa a payé avec', 'Wave');
  attendre(2_000);
  // La ponctuation seule ne relance pas l'attente.
  dire('Awa a payé avec Wave.');
  expect(oreille.silence()).toEqual({ n: 2, ms: 2200 });
  // 2000 + 199 + 1 = 2200: the count still runs from « Wave », not from the full stop.
  attendre(199);
  expect(autour.demander).not.toHaveBeenCalled();
  attendre(1);
  expect(autour.demander).toHaveBeenCalledExactlyOnceWith('Awa a payé avec Wave.');
  expect([oreille.ecoute(), oreille.dictee(), oreille.silence()]).toEqual([false, '', null]);
});

it('reprend quand l’appareil s’arrête avant la fin de la phrase', () => {
  oreille.basculer();
  dire('je veux');
  attendre(1_000);
  // One second after the last word the phrase is still under way, so this end opens a second
  // recognition instead of sending.
  micro().onend?.();
  expect([ouvertes.length, oreille.ecoute()]).toEqual([2, true]);
  dire('payer');
  // Les signes d'une reconnaissance remplacée ne comptent plus.
  ouvertes[0]!.onresult?.({ results: [[{ transcript: 'bruit' }]] });
  expect(oreille.dictee()).toBe('je veux payer');
  oreille.basculer();
  expect(autour.demander).toHaveBeenCalledExactlyOnceWith('je veux payer');
});

it('n’attend ni le premier mot, ni la fin, sans limite', () => {
  oreille.basculer();
  attendre(9_000);
  expect([oreille.ecoute(), avis]).toEqual([false, ["Je n'ai rien entendu"]]);

  oreille.basculer();
  // One more word each second keeps pushing back the silence, so the overall limit has to end
  // this: the last of the 44 « mot » is said at second 44, and the text is sent by second 45.
  for (let mots = 'un'; oreille.ecoute(); mots += ' mot') {
    dire(mots);
    attendre(1_000);
  }
  expect(autour.demander.mock.calls[0]?.[0]).toMatch(/^un( mot){44}$/);
});

it('conclut seule quand l’appareil ne rend pas la main', () => {
  oreille.basculer();
  dire('bonjour');
  // With stop() mute, onend never comes; the 1500 ms grace timer concludes and aborts.
  micro().stop = () => undefined;
  oreille.finir();
  attendre(1_500);
  expect([autour.demander.mock.calls, micro().abort.mock.calls.length]).toEqual([[['bonjour']], 1]);
});

it.each([
  ['not-allowed', 'Micro refusé'],
  ['network', 'Pas de connexion'],
  ['audio-capture', 'Aucun micro trouvé sur cet appareil'],
  ['no-speech', "Je n'ai rien entendu"],
  ['autre', 'Le micro ne marche pas ici'],
])('%s : le dit une fois, et n’envoie rien', (code, phrase) => {
  oreille.basculer();
  echouer(code);
  expect([avis, oreille.ecoute(), autour.demander.mock.calls]).toEqual([[phrase], false, []]);
  // « Tapez votre question » : il y a alors un champ.
  const taper = !['network', 'no-speech'].includes(code);
  expect(autour.versLeChamp).toHaveBeenCalledTimes(taper ? 1 : 0);
});

it('un micro coupé se rouvre une fois, puis dit pourquoi', () => {
  oreille.basculer();
  echouer('aborted');
  attendre(350);
  expect([ouvertes.length, avis]).toEqual([2, []]);
  echouer('aborted', 'Siri and Dictation are disabled');
  expect([oreille.ecoute(), avis]).toEqual([
    false,
    ['Siri et la dictée sont désactivés sur cet iPhone'],
  ]);

  avis.length = 0;
  oreille.basculer();
  echouer('aborted');
  // The second attempt now fails in start(), so the device gives no reason and the general message
  // is used.
  refuseDe = 0;
  attendre(350);
  expect([oreille.ecoute(), avis]).toEqual([false, ['Le téléphone a coupé le micro']]);
});

it('sur iPhone, un micro resté muet se relance', () => {
  vi.stubGlobal('navigator', { userAgent: 'iPhone', platform: 'iPhone', maxTouchPoints: 5 });
  oreille.basculer();
  // 1500 ms without audio, then 400 ms before the relaunch.
  attendre(1_900);
  expect([ouvertes.length, ouvertes[0]!.abort.mock.calls.length]).toEqual([2, 1]);
  dire('bonjour');
  attendre(2_200);
  expect(autour.demander).toHaveBeenCalledWith('bonjour');
});

it('renoncer n’envoie rien ; sans reconnaissance, la question se tape', () => {
  oreille.basculer();
  dire('bonjour');
  oreille.annuler();
  expect(autour.demander).not.toHaveBeenCalled();

  refuseDe = 0;
  oreille.basculer();
  expect([oreille.ecoute(), avis]).toEqual([false, ["Le micro n'a pas démarré"]]);

  vi.stubGlobal('SpeechRecognition', undefined);
  oreille.basculer();
  expect([autour.versLeClavier.mock.calls.length, avis.at(-1)]).toEqual([
    1,
    'Le micro ne marche pas dans ce navigateur',
  ]);
});
