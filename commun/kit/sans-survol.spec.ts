/*
 * Runs sansSurvolTactile over style elements attached to the page, first as with a mouse, then as
 * on a touch screen, and compares the rules left. The order matters: the mouse call returns before
 * arming the module, while the touch call arms it for good and starts watching the head for later
 * sheets.
 */
import { sansSurvolTactile } from './sans-survol';

const regles = (style: HTMLStyleElement) =>
  [...style.sheet!.cssRules].map((regle) => regle.cssText.replace(/\s+/g, ' ')).join('\n');

function feuille(css: string): HTMLStyleElement {
  const style = document.createElement('style');
  style.textContent = css;
  document.head.append(style);
  return style;
}

it('retire les règles de survol, présentes et à venir, sur un écran tactile', async () => {
  const presente = feuille(`
    .a:hover, .b:focus { top: 1px }
    .a:hover { top: 2px }
    :is(.a:hover, .b) .c, .d { top: 3px }
    [title="x, y:hover"], .e { top: 4px }
    @media (hover: hover) { .f:hover { top: 5px } }
    @media (min-width: 768px) { .g:hover { top: 6px } .h { top: 7px } }
  `);
  const medias = vi.fn((requete: string) => ({ matches: requete === '(hover: hover)' }));
  vi.stubGlobal('matchMedia', medias);
  const intacte = regles(presente);
  sansSurvolTactile();
  expect(regles(presente), 'avec une souris').toBe(intacte);

  medias.mockImplementation((requete) => ({ matches: requete === '(hover: none)' }));
  sansSurvolTactile();
  // Commas inside :is() or quotes do not split a selector, so those parts go whole and leave .d
  // and .e.
  expect(regles(presente)).toBe(
    [
      '.b:focus { top: 1px; }',
      '.d { top: 3px; }',
      '.e { top: 4px; }',
      '@media (hover: hover) { .f:hover { top: 5px; } }',
      '@media (min-width: 768px) { .h { top: 7px; } }',
    ].join('\n'),
  );

  const tardive = feuille('.i:hover { top: 8px } .j { top: 9px }');
  // Appending the sheet queued the observer's callback as a microtask, so one turn is enough.
  await Promise.resolve();
  expect(regles(tardive)).toBe('.j { top: 9px; }');
});
