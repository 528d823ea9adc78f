import type { Champs } from '../commun/regles/documents.ts';
import { GROUPES, expect, test } from './base.ts';

const origine = 'https://challenges.cloudflare.com';
test.use({ reglages: { turnstile: { cle: 'cle-essai', origine } } });

/** Ce que fait le script de Turnstile, vu de la page : une case, et un jeton à chaque coche. */
function fauxTurnstile(): void {
  // This function is sent to the page as text by `toString`, so its body can use only what it
  // declares itself and what the browser provides.
  interface Options {
    sitekey: string;
    callback: (jeton: string) => void;
  }
  const cases: HTMLInputElement[] = [];
  let jetons = 0;
  const turnstile = {
    render(zone: HTMLElement, { sitekey, callback }: Options) {
      const coche = document.createElement('input');
      Object.assign(coche, { type: 'checkbox', ariaLabel: 'Je ne suis pas un robot' });
      coche.onchange = () => callback(`${sitekey} ${++jetons}`);
      zone.append(coche);
      // `push` returns the new length, so the id is the box's index: "0" for the first. `reset`
      // and `remove` find the box by it, and entries are never taken out, which keeps the indexes
      // valid.
      return String(cases.push(coche) - 1);
    },
    // Unchecking from code fires no `change` event, so no token is issued until the box is checked
    // again.
    reset: (id: string) => Object.assign(cases[Number(id)]!, { checked: false }),
    remove: (id: string) => cases[Number(id)]!.remove(),
  };
  Object.assign(window, { turnstile });
}

test('une demande publique attend un jeton anti-robot, et chacune le sien', async ({
  page,
  serveur,
}) => {
  const jetons: unknown[] = [];
  page.on('request', (requete) => {
    const corps = requete.method() === 'POST' ? (requete.postDataJSON() as Champs) : {};
    if (corps['action'] === 'demander') jetons.push(corps['turnstile']);
  });
  await page.route(`${origine}/**`, (route) =>
    route.fulfill({ contentType: 'text/javascript', body: `(${fauxTurnstile.toString()})()` }),
  );
  await page.goto('/oubli');
  await page.getByLabel('Matricule du groupe').fill(GROUPES.dahira.code);
  await page.getByLabel('E-mail').fill('khady.diop@example.org');
  const coche = page.getByLabel('Je ne suis pas un robot');
  await expect(page.getByRole('button', { name: 'Vérification…' })).toBeDisabled();
  await coche.check();
  await page.getByRole('button', { name: 'Recevoir le code' }).click();

  await expect(page.getByRole('heading', { name: 'Saisissez le code' })).toBeVisible();
  await serveur.avancer(31_000);
  const renvoyer = page.getByRole('button', { name: 'Renvoyer un code', exact: true });
  // Time has passed, but the first token is spent: the button must stay disabled until the box is
  // checked again.
  await expect(renvoyer).toBeDisabled();
  await coche.check();
  await renvoyer.click();
  await expect(page.getByText('seul le dernier code reçu est valable')).toBeVisible();
  // The counter rises at each check, so this list shows two requests in all, each with its own
  // token.
  expect(jetons).toEqual(['cle-essai 1', 'cle-essai 2']);
});
