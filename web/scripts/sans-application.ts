// Le moins que puisse mettre une page : les mêmes éléments, avec les mêmes styles, posés tels quels par
// une page où aucune application ne tourne. Une mesure s'y compare, et dit la même chose partout.
import type { Browser, Page } from '@playwright/test';

/** Un geste, et ce qui se voit quand il a sa réponse : ces éléments disent alors ces textes. */
export interface Geste {
  evenement: 'keydown' | 'click';
  selecteur: string;
  textes: string[];
  faire: (page: Page) => Promise<unknown>;
}

/** Ce que la page pose à la place de l'application : dans `dans`, ce balisage. */
export interface Pose {
  dans: string;
  balisage: string;
}

/**
 * Le travail de la page entre chaque geste et l'image qui y répond, en millisecondes de processeur : ce
 * que la machine fait d'autre n'y compte pas.
 */
export async function chronometrer(
  navigateur: Browser,
  page: Page,
  gestes: Geste[],
  apres: (geste: number) => Promise<unknown>,
): Promise<number[]> {
  await navigateur.startTracing(page, { categories: ['blink.user_timing'] });
  for (const [rang, { evenement, selecteur, textes, faire }] of gestes.entries()) {
    await page.evaluate(guetter, { rang, evenement, selecteur, textes });
    await faire(page);
    await page.evaluate(() => (globalThis as unknown as { vu: Promise<void> }).vu);
    await apres(rang);
  }
  const trace = JSON.parse((await navigateur.stopTracing()).toString()) as {
    traceEvents: { name: string; tts?: number }[];
  };
  const instants = new Map(trace.traceEvents.map(({ name, tts }) => [name, tts ?? NaN]));
  return gestes.map(
    (_, rang) => (instants.get(`vu ${rang}`)! - instants.get(`geste ${rang}`)!) / 1_000,
  );
}

/** Dans la page : marque le geste, puis l'image où tout se lit. */
function guetter({
  rang,
  evenement,
  selecteur,
  textes,
}: Omit<Geste, 'faire'> & { rang: number }): void {
  const vu = new Promise<void>((finir, rater) => {
    let images = 0;
    const voir = () => {
      const elements = document.querySelectorAll(selecteur);
      const manque = textes.find((texte, n) => elements[n]?.textContent !== texte);
      if (manque !== undefined) {
        if (images++ < 600) requestAnimationFrame(voir);
        else rater(new Error(`${evenement} ${rang} : « ${manque} » n’est pas venu`));
        return;
      }
      // Un message posté pendant l'image arrive une fois celle-ci peinte.
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => {
        performance.mark(`vu ${rang}`);
        finir();
      };
      port2.postMessage(0);
    };
    addEventListener(
      evenement,
      () => {
        performance.mark(`geste ${rang}`);
        requestAnimationFrame(voir);
      },
      { once: true, capture: true },
    );
  });
  Object.assign(globalThis, { vu });
}

/** Cette page telle qu'elle se voit, réduite à ses styles, à ces éléments et à ce qui les porte. */
export function figer(page: Page, gardes: string[]): Promise<string> {
  return page.evaluate((selecteurs) => {
    const gardes = selecteurs.map((s) => document.querySelector(s)!);
    gardes.forEach((garde) => garde.setAttribute('data-garde', ''));
    const copie = document.documentElement.cloneNode(true) as HTMLElement;
    gardes.forEach((garde) => garde.removeAttribute('data-garde'));
    for (const element of copie.querySelectorAll('body *')) {
      if (!element.matches(':has([data-garde]), [data-garde]')) element.remove();
    }
    for (const script of copie.querySelectorAll('script')) script.remove();
    return `<!doctype html>${copie.outerHTML}`;
  }, gardes);
}

/** Ouvre la page figée avec son premier balisage ; chaque geste y pose le suivant. */
export async function ouvrirFigee(
  page: Page,
  adresse: string,
  figee: string,
  poses: Pose[],
): Promise<void> {
  await page.route(adresse, (route) => route.fulfill({ contentType: 'text/html', body: figee }));
  await page.goto(adresse);
  await page.evaluate((poses) => {
    const poser = () => {
      const { dans, balisage } = poses.shift()!;
      document.querySelector(dans)!.innerHTML = balisage;
    };
    poser();
    addEventListener('keydown', poser);
    addEventListener('click', poser);
  }, poses);
  await page.waitForTimeout(300);
}
