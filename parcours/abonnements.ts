// Ce que la page demande à suivre : une demande en porte souvent plusieurs.
import type { Page, Request } from '@playwright/test';

interface Abonnement extends Record<string, unknown> {
  ab: string;
  collection: string;
}

const CHEMIN = '**/api/flux/abonner';

export function abonnementsDe(demande: Request): Abonnement[] {
  const corps = demande.postDataJSON() as Abonnement & { demandes?: Abonnement[] };
  return corps.demandes ?? [corps];
}

/** Cette liste ne vient plus : sans réponse, ou refusée. Rend de quoi la laisser venir. */
export async function retenirListe(page: Page, collection: string, refusee: boolean) {
  let retenue = true;
  await page.route(CHEMIN, async (route) => {
    if (!retenue) {
      await route.continue();
      return;
    }
    const tous = abonnementsDe(route.request());
    const demandes = tous.filter((abonnement) => abonnement.collection !== collection);
    const refus = tous
      .filter((abonnement) => refusee && !demandes.includes(abonnement))
      .map(({ ab }) => ({
        ab,
        code: 'permission-denied',
        erreur: 'Refusé pour l’essai',
        statut: 403,
      }));
    const { flux } = route.request().postDataJSON() as { flux: string };
    await route.fetch({ postData: { flux, demandes } });
    await route.fulfill({ json: { refus } });
  });
  // La route reste : l'ôter répondrait à sa place à une demande qu'elle tient encore.
  return () => {
    retenue = false;
  };
}
