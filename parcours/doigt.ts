import type { Page } from '@playwright/test';

export interface Point {
  x: number;
  y: number;
}

/** Un doigt sur l'écran : `test.use({ hasTouch: true, isMobile: true })` d'abord. */
export async function poserDoigt(page: Page) {
  const lien = await page.context().newCDPSession(page);
  const envoyer = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints: Point[]) =>
    lien.send('Input.dispatchTouchEvent', { type, touchPoints });
  return {
    poser: (point: Point) => envoyer('touchStart', [point]),
    aller: (point: Point) => envoyer('touchMove', [point]),
    /** Va jusqu'à ce point en quelques pas, comme un vrai geste. */
    async glisser(de: Point, a: Point, pas = 6): Promise<void> {
      for (let i = 1; i <= pas; i++) {
        const part = i / pas;
        const x = de.x + (a.x - de.x) * part;
        const y = de.y + (a.y - de.y) * part;
        await envoyer('touchMove', [{ x, y }]);
      }
    },
    lever: () => envoyer('touchEnd', []),
  };
}

interface Glisse {
  de: [x: number, y: number];
  dx?: number;
  dy?: number;
}

/** Le geste entier, à la vitesse d'une main calme. */
export async function glisser(page: Page, { de: [x, y], dx = 0, dy = 0 }: Glisse): Promise<void> {
  const doigt = await poserDoigt(page);
  const pas = 12;
  await doigt.poser({ x, y });
  for (let i = 1; i <= pas; i++) {
    const point = { x: x + (dx * i) / pas, y: y + (dy * i) / pas };
    await doigt.glisser(point, point, 1);
    await page.waitForTimeout(40);
  }
  await doigt.lever();
}
