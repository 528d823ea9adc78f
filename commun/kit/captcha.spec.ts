/*
 * Runs AntiRobot against a fake Turnstile global and a script address whose outcome the tests
 * decide by hand. Components are opened, load or error is fired on the script tags, then the
 * tokens received and the calls made to the fake are compared. The global, the tags and the call
 * records are shared, so afterEach resets them.
 */
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { AntiRobot, SCRIPT_ANTI_ROBOT } from './captcha';

type Options = Record<string, unknown> & { callback(jeton: string): void };
const fenetre = globalThis as { turnstile?: unknown };
/**
 * Matched by prefix because the loader adds ?render=explicit to the address.
 */
const scripts = () => document.head.querySelectorAll<HTMLScriptElement>('script[src^="essai.js"]');

let options: Options;
const turnstile = {
  render: vi.fn((_: HTMLElement, recues: Options) => {
    options = recues;
    return 'un';
  }),
  reset: vi.fn(),
  remove: vi.fn(),
};

beforeEach(() => {
  TestBed.configureTestingModule({
    providers: [{ provide: SCRIPT_ANTI_ROBOT, useValue: 'essai.js' }],
  });
});
afterEach(() => {
  delete fenetre.turnstile;
  for (const script of scripts()) script.remove();
  vi.clearAllMocks();
});

async function changer(vue: ComponentFixture<AntiRobot>, nom: string, valeur: unknown) {
  vue.componentRef.setInput(nom, valeur);
  await vue.whenStable();
}

async function ouvrir(cle = 'cle') {
  const vue = TestBed.createComponent(AntiRobot);
  const jetons: string[] = [];
  vue.componentInstance.jeton.subscribe((jeton) => jetons.push(jeton));
  await changer(vue, 'cle', cle);
  return { vue, jetons };
}

/** Le script arrive, ou l'adresse ne répond pas. */
async function finir(type: 'load' | 'error') {
  // The global has to exist before load fires, as the loader looks for it in its onload handler.
  if (type === 'load') fenetre.turnstile = turnstile;
  for (const script of scripts()) script.dispatchEvent(new Event(type));
  await new Promise((suite) => setTimeout(suite));
}

it('charge un seul script, dessine une fois, et rend chaque jeton', async () => {
  const sansCle = await ouvrir('');
  expect(scripts()).toHaveLength(0);

  const { vue, jetons } = await ouvrir();
  // The script is still on its way, so this component joins the same wait instead of adding a tag.
  await changer(sansCle.vue, 'cle', 'cle');
  expect([...scripts()].map((s) => s.getAttribute('src'))).toEqual(['essai.js?render=explicit']);
  await finir('load');
  await changer(vue, 'cle', 'autre');
  expect(turnstile.render).toHaveBeenCalledTimes(2);
  expect(options).toMatchObject({ appearance: 'interaction-only', action: 'inscription' });

  const rappel = turnstile.render.mock.calls[0]![1];
  rappel.callback('jeton');
  (rappel['expired-callback'] as () => void)();
  await changer(vue, 'remise', 1);
  await changer(vue, 'remise', 2);
  // One token, then an empty one for the expiry and for each of the two resets.
  expect(jetons).toEqual(['jeton', '', '', '']);
  expect(turnstile.reset).toHaveBeenCalledTimes(2);

  vue.destroy();
  expect(turnstile.remove).toHaveBeenCalledExactlyOnceWith('un');
  // Nothing may be emitted once the component is destroyed; emitting on its output then would
  // throw.
  rappel.callback('trop tard');
});

it('reste sans jeton quand le script ne vient pas, et réessaie pour le suivant', async () => {
  const premier = await ouvrir();
  await finir('error');
  expect(premier.jetons).toEqual(['']);
  const second = await ouvrir();
  // A failed load drops its tag and its promise, so the count is one again and not two.
  expect(scripts()).toHaveLength(1);
  await finir('load');
  expect(turnstile.render).toHaveBeenCalledOnce();
  expect(second.jetons).toEqual([]);
});
