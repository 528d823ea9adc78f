import { adresseSure } from '@commun/regles/application/adresse-sure';

/** Où montrer une adresse : dans une autre fenêtre, ou à la place de l'application. */
type Ou = 'fenetre' | 'page';

/** Ouvre une adresse donnée par le serveur ; lève une erreur quand elle n'est pas sûre. */
export function ouvrirAdresse(adresse: string, ou: Ou): void {
  const sure = exigerSure(adresse);
  if (ou === 'page') location.assign(sure);
  else window.open(sure, '_blank', 'noopener');
}

/**
 * Ouvre une fenêtre dans le geste, et l'envoie à son adresse quand le serveur a répondu : après
 * l'attente, le navigateur la refuserait. Elle se ferme si l'adresse ne vient pas ou n'est pas sûre.
 * `sinon` : où aller quand le navigateur refuse la fenêtre. `attente` : ce qu'elle dit en attendant, car
 * elle cache l'application.
 *
 *   // directement dans le geste : avant lui, aucun `await`
 *   this.envoi.faire(
 *     () => ouvrirApres('page', async (aller) => {
 *       const { numero, lien } = await this.serveur.agir('mdp-oublie', 'lien-fiche', { uid });
 *       aller(lienWhatsapp(numero, message(lien)));
 *     }),
 *     'Le lien n’a pas pu être créé',
 *   );
 */
export async function ouvrirApres<T>(
  sinon: Ou,
  travail: (aller: (adresse: string) => void) => Promise<T>,
  attente = 'Un instant, la page s’ouvre…',
): Promise<T> {
  const fenetre = window.open('', '_blank');
  if (fenetre) {
    // La page qui s'y ouvrira ne doit pas pouvoir changer celle-ci.
    fenetre.opener = null;
    const { document } = fenetre;
    document.title = attente;
    document.body.textContent = attente;
    document.body.style.cssText = 'margin: 30vh 24px; font: 20px/1.4 system-ui; text-align: center';
  }
  let partie = false;
  try {
    return await travail((adresse) => {
      if (fenetre) fenetre.location.replace(exigerSure(adresse));
      else ouvrirAdresse(adresse, sinon);
      partie = true;
    });
  } finally {
    if (!partie) fenetre?.close();
  }
}

function exigerSure(adresse: string): string {
  const sure = adresseSure(adresse, location.origin);
  if (!sure) throw new Error('Cette adresse n’est pas sûre : elle n’a pas été ouverte');
  return sure;
}
