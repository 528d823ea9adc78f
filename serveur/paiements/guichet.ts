// La page qui joue Wave, Orange Money, la carte et PayPal : payer, annuler ou échouer, puis revenir.
import type { HttpBindings } from '@hono/node-server';
import type { Hono } from 'hono';
import { html } from 'hono/html';
import { objetPaiement } from '../../commun/regles/argent/decisions-paiement.ts';
import { formatMontant } from '../../commun/regles/argent/montants.ts';
import { libelleMoyen } from '../../commun/regles/argent/moyens-paiement.ts';
import { dateHeure } from '../../commun/regles/mois/dates-fr.ts';
import { debutAnneeDe } from '../../commun/regles/mois/mois.ts';
import { comptesDe } from './comptes.ts';
import { lireGroupe } from '../annuaire.ts';
import type { Outils } from '../fonction.ts';
import type { Magasin } from '../magasin.ts';
import { interdit } from '../refus.ts';
import { sceauJuste, sceller } from '../sceau.ts';
import type { PaiementGarde } from './livres.ts';
import { changerStatut, confirmer, lirePaiement, parLien, prenable } from './reglement.ts';

/**
 * Shared by both routes and by adresseGuichet, so the links handed out and the routes that answer
 * them stay on the same path.
 */
const CHEMIN = '/api/guichet';

/** Où payer : l'adresse ne vaut que pour ce paiement. */
export const adresseGuichet = (magasin: Magasin, id: string): string =>
  `${CHEMIN}/${id}?jeton=${sceller(magasin, 'guichet', id)}`;

/** Ce que PayPal rend quand le payeur a accepté ; l'argent ne se prend qu'à la capture. */
const commandePaypal = (magasin: Magasin, id: string) => sceller(magasin, 'paypal', id);
/**
 * True when `commande` is the seal that commandePaypal puts in the redirect for this same payment.
 * It is checked under the 'paypal' label, not the 'guichet' label that seals the page link.
 */
export const commandeAcceptee = (magasin: Magasin, id: string, commande: string): boolean =>
  sceauJuste(magasin, 'paypal', id, commande);

/**
 * GET shows the page and POST receives the button that was pressed, both on the same path. Each
 * handler calls `ouvrir` before it uses the payment, so a new route here must do the same.
 */
export function routesGuichet(app: Hono<{ Bindings: HttpBindings }>, outils: Outils): void {
  const { magasin } = outils;
  const ouvrir = (id: string, jeton = '') => {
    // The seal is checked before the payment is read, and a wrong seal ends in the same refusal as
    // an unknown payment. A link without `jeton` is checked as an empty one.
    const paiement = sceauJuste(magasin, 'guichet', id, jeton) ? lirePaiement(magasin, id) : null;
    if (!paiement) throw interdit('Ce lien de paiement ne vaut plus');
    return paiement;
  };

  app.get(`${CHEMIN}/:id`, (c) => {
    const paiement = ouvrir(c.req.param('id'), c.req.query('jeton'));
    return c.html(page(paiement, aPayer(outils, paiement)));
  });

  app.post(`${CHEMIN}/:id`, async (c) => {
    const { issue } = await c.req.parseBody();
    const id = c.req.param('id');
    const paiement = ouvrir(id, c.req.query('jeton'));
    // Link payments leave here before any write: 'payer' shows the receipt, every other button
    // says that nothing was debited, and the stored status does not move.
    if (parLien(paiement)) {
      // Personne ne confirme ces liens : au payeur d'en joindre la preuve.
      return c.html(page(paiement, issue === 'payer' ? recu(outils, paiement) : rienPris()));
    }
    // Worked out before the writes below, because it must describe the payment as the form found
    // it. Once accepted at PayPal it no longer counts as waiting, so the cancel button cannot undo
    // it.
    const attend = paiement.statut === 'en_attente' && !paiement.accepteLe;
    if (issue === 'payer' && prenable(paiement) && paiement.moyen === 'paypal') {
      // Le téléphone peut s'éteindre avant la capture : l'accord, lui, est donné.
      const data = { statut: 'en_attente', accepteLe: outils.horloge.maintenant() };
      // `accepteLe` makes `retient` true for this payment: remplacerLesAutres then leaves it alone
      // when another one takes the same months, and aPayer stops offering the buttons.
      magasin.ecrire([{ collection: 'paiements', id, type: 'update', data }]);
      // The token is the seal that commandeAcceptee checks. Status 303 makes the browser follow
      // with a GET, so reloading the next page does not send the form again.
      return c.redirect(`/?paiement=${id}&pp=1&token=${commandePaypal(magasin, id)}`, 303);
    }
    // If neither branch applies, nothing is written and the payer is simply sent back to the app.
    // In the second branch, any value other than 'annuler' ends as 'echoue'.
    if (prenable(paiement) && issue === 'payer') confirmer(outils, paiement);
    else if (attend) changerStatut(magasin, id, issue === 'annuler' ? 'annule' : 'echoue');
    // Only the request that really cancels carries the flag. If the button is sent twice, the
    // second request finds a payment that no longer waits, so `attend` is false and the address
    // has no `annule`.
    const annule = issue === 'annuler' && attend ? '&annule=1' : '';
    return c.redirect(`/?paiement=${id}${annule}`, 303);
  });
}

type Contenu = ReturnType<typeof html>;

/**
 * The `html` helper escapes inserted strings and browsers do not decode entities inside a style
 * element, so keep quotes, ampersands and angle brackets out of this text.
 */
const STYLE = `
  body { margin: 0; min-height: 100vh; display: grid; place-items: center; background: #eef1f5;
    color: #1b2330; font: 16px/1.5 system-ui, sans-serif; }
  main { box-sizing: border-box; width: min(420px, 100% - 24px); padding: 28px 24px; background: #fff;
    border-radius: 20px; box-shadow: 0 8px 40px #1b233022; text-align: center; overflow-wrap: anywhere; }
  h1 { margin: 0; font-size: 20px; } .montant { margin: 16px 0 4px; font-size: 32px; font-weight: 700; }
  p { margin: 8px 0; } small { color: #5b6575; } form { display: grid; gap: 10px; margin-top: 24px; }
  button, a { display: block; padding: 14px; border: 0; border-radius: 12px; background: #e5e9ef;
    color: inherit; font: inherit; font-weight: 600; text-decoration: none; cursor: pointer; }
  .payer { background: #14532d; color: #fff; }`;

/**
 * `contenu` must come from `html`: a plain string would be escaped and its tags shown as text.
 */
function page(paiement: PaiementGarde, contenu: Contenu): Contenu {
  const { lib } = libelleMoyen(paiement.moyen);
  return html`<!doctype html>
    <html lang="fr">
      <head>
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width" />
        <title>${lib} : page d’essai</title>
        <style>
          ${STYLE}
        </style>
      </head>
      <body>
        <main>
          <h1>${lib}</h1>
          <small>Page d’essai : aucun argent n’est pris.</small>
          ${contenu}
        </main>
      </body>
    </html>`;
}

const retour = () => html`<p><a href="/">Revenir à Wonsara</a></p>`;

const rienPris = () =>
  html`<p>Aucun montant n’a été débité.</p>
    ${retour()}`;

function aPayer({ magasin }: Outils, paiement: PaiementGarde): Contenu {
  // The exact opposite of `attend` in the POST route. Keep the two alike, or the page would offer
  // buttons that no longer do anything, or hide ones that still work.
  if (paiement.statut !== 'en_attente' || paiement.accepteLe) {
    return html`<p>Ce paiement n’attend plus de règlement.</p>
      ${retour()}`;
  }
  const debut = debutAnneeDe(lireGroupe(magasin, paiement.groupeId));
  // The form has no action, so the browser posts to the current address and the `jeton` in its
  // query comes back with the answer.
  return html`<p class="montant">${formatMontant(paiement.montant)}</p>
    <p>${objetPaiement(paiement, debut)}<br />${beneficiaire(magasin, paiement)}</p>
    <form method="post">
      <button class="payer" name="issue" value="payer">Payer</button>
      <button name="issue" value="annuler">Annuler</button>
      <button name="issue" value="echouer">Faire échouer le paiement</button>
    </form>`;
}

/** Ce que montre un téléphone après l'envoi : la capture que le membre joindra. */
function recu({ magasin, horloge }: Outils, paiement: PaiementGarde): Contenu {
  // The time shown is that of this request and is not kept on the payment, so sending the form
  // again shows a later one.
  return html`<p class="montant">${formatMontant(paiement.montant)}</p>
    <p>Envoyé à ${beneficiaire(magasin, paiement)}<br />le ${dateHeure(horloge.maintenant())}</p>
    <p>Faites une capture de cet écran, puis joignez-la dans Wonsara.</p>
    ${retour()}`;
}

function beneficiaire(magasin: Magasin, { groupeId, compte, moyen }: PaiementGarde): string {
  const groupe = lireGroupe(magasin, groupeId);
  const { waves, om } = comptesDe(magasin, groupe);
  // Orange Money has a single account per group, while Wave has several, so the payment's own
  // `compte` picks the one. For a payment with no matching account, `sien` is undefined and the
  // group's name is used below.
  const sien = moyen === 'om-lien' ? om : waves.find(({ id }) => id === compte);
  // Un numéro ne se coupe pas au bout de la ligne.
  const numero = sien?.numero.replaceAll(' ', '\u00a0');
  // An empty holder name also falls back to the group's name. Dropping a missing number before the
  // join avoids a dangling separator: the result is "holder · number", or the name alone.
  return [sien?.titulaire || groupe.nom, numero].filter(Boolean).join(' · ');
}
