/*
 * Checks how field errors are shown, announced and cleared, on a small page rebuilt before each
 * test. One field sits in a label, the other in a wrapper beside a button, which covers both
 * places a message can go.
 */
import { marquerChampFaux, marquerErreurs } from './erreurs-champ';

beforeEach(() => {
  Element.prototype.scrollIntoView = vi.fn();
  document.body.innerHTML = `
    <label class="w-champ"><span>Nom</span><input id="nom" aria-describedby="aide" /></label>
    <div class="avec-oeil"><input id="mdp" /><button></button></div>`;
});

afterEach(() => {
  Reflect.deleteProperty(Element.prototype, 'scrollIntoView');
  document.body.replaceChildren();
});

const champ = (id: string) => document.getElementById(id) as HTMLInputElement;

it('mène au premier champ faux et rend les erreurs sans champ', () => {
  const absente = { id: 'parti', message: 'Ailleurs' };
  const absents = marquerErreurs([
    absente,
    { id: 'mdp', message: 'Trop court' },
    { id: 'nom', message: 'Indiquez le nom' },
  ]);
  expect(absents).toEqual([absente]);
  // First means first in the list given, not in the page: `mdp` precedes `nom` here.
  expect(document.activeElement).toBe(champ('mdp'));
  // The wrapper holds two children and is no known field container, so the message goes after it.
  expect(document.querySelector('.avec-oeil + .w-msg-champ')?.textContent).toBe('Trop court');
  expect(document.querySelector('#nom + .w-msg-champ')?.textContent).toBe('Indiquez le nom');
});

it('ne garde qu’un message, tenu par le champ jusqu’à la saisie suivante', () => {
  marquerChampFaux('nom', 'Un');
  marquerChampFaux(champ('nom'), 'Deux');
  expect([...document.querySelectorAll('.w-msg-champ')].map((p) => p.textContent)).toEqual([
    'Deux',
  ]);
  // The existing help id is kept, and comes back alone once the error clears.
  expect(champ('nom').getAttribute('aria-describedby')).toBe('aide nom-err');
  expect(champ('nom').getAttribute('aria-invalid')).toBe('true');

  champ('nom').dispatchEvent(new Event('input'));
  expect(document.querySelector('.w-msg-champ')).toBeNull();
  expect(champ('nom').getAttribute('aria-describedby')).toBe('aide');
  expect(champ('nom').className).toBe('');
  expect(marquerChampFaux('parti', 'Rien')).toBe(false);
});
