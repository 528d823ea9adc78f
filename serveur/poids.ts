// Combien peut peser une demande, selon qui l'envoie : un inconnu ne remplit pas la mémoire du serveur.
import type { Context, MiddlewareHandler } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { CORPS_INCONNU_MAX, CORPS_MAX, CORPS_PREUVE_MAX } from './bornes.ts';
import { Refus } from './refus.ts';

const limiter = (maxSize: number, refus: Refus): MiddlewareHandler =>
  bodyLimit({
    maxSize,
    onError() {
      throw refus;
    },
  });
const tropLourd = new Refus(413, 'trop-lourd', 'Cet envoi est trop lourd');
const connu = limiter(CORPS_MAX, tropLourd);

/** `qui` refuse celui qui n'a pas de session valable. */
export function mesurerCorps(qui: (c: Context) => Promise<unknown>): MiddlewareHandler {
  return async (c, suite) => {
    const annonce = c.req.header('transfer-encoding')
      ? NaN
      : Number(c.req.header('content-length'));
    // Presque toutes les demandes : inutile d'y lire deux fois le jeton.
    if (annonce <= CORPS_INCONNU_MAX) return suite();
    try {
      await qui(c);
    } catch (erreur) {
      if (!(erreur instanceof Refus)) throw erreur;
      // Le payeur sans session joint sa capture avec le jeton de son paiement.
      const preuve = c.req.path === '/.netlify/functions/paiement';
      const max = preuve ? CORPS_PREUVE_MAX : CORPS_INCONNU_MAX;
      // Une session finie se dit comme telle : l'application se reconnecte.
      const refus = c.req.header('authorization') ? erreur : tropLourd;
      return limiter(max, refus)(c, suite);
    }
    return connu(c, suite);
  };
}
