// Ce que chacun peut lire sans session : types de groupe, textes, réglages publics, clé des notifications.
import { generateKeyPairSync } from 'node:crypto';
import type { HttpBindings } from '@hono/node-server';
import type { Context, Hono } from 'hono';
import { FLUX_PUBLICS_MAX } from './bornes.ts';
import type { Magasin } from './magasin.ts';
import { Refus } from './refus.ts';

/**
 * Une réponse en flux d'événements. Une demande HEAD n'en lira rien : lui ouvrir un flux, c'est
 * l'écouter pour toujours.
 */
export const evenements = (c: Context, ouvrir: () => ReadableStream<Uint8Array>) =>
  new Response(c.req.method === 'HEAD' ? null : ouvrir(), {
    headers: { 'Content-Type': 'text/event-stream' },
  });

export function routesPubliques(app: Hono<{ Bindings: HttpBindings }>, magasin: Magasin): void {
  const parametre = (id: string) => magasin.champs('parametres', id) ?? {};
  app.get('/api/public/types-groupe', (c) =>
    c.json({ types: parametre('typesGroupe')['types'] ?? [] }),
  );
  app.get('/api/public/textes-app', (c) =>
    c.json({ textes: parametre('textesApp')['textes'] ?? {} }),
  );
  let ouverts = 0;
  app.get('/api/public/reglages', (c) =>
    evenements(c, () => {
      // Refusée, la page lit une fois le peu qu'il lui faut.
      if (ouverts >= FLUX_PUBLICS_MAX)
        throw new Refus(503, 'unavailable', 'Trop de pages ouvertes');
      ouverts++;
      return reglagesPublics(magasin, () => void ouverts--);
    }),
  );
  app.get('/api/push/cle', (c) => c.json({ cle: clePush(magasin) }));
}

/** Sans lui, un téléphone disparu garderait sa place pour toujours. */
const BATTEMENT_MS = 30_000;

/** Les réglages publics, renvoyés à chaque changement ; `textesApp` est la marque des textes. */
function reglagesPublics(magasin: Magasin, surFin: () => void): ReadableStream<Uint8Array> {
  const encodeur = new TextEncoder();
  const evenement = () => {
    const textesApp = String(magasin.lire('parametres', 'textesApp').version);
    return encodeur.encode(`event: reglages\ndata: ${JSON.stringify({ textesApp })}\n\n`);
  };
  let cesser: () => void;
  let battement: NodeJS.Timeout;
  return new ReadableStream<Uint8Array>({
    start(sortie) {
      sortie.enqueue(evenement());
      cesser = magasin.ecouter((changements) => {
        if (changements.some((c) => c.collection === 'parametres')) sortie.enqueue(evenement());
      });
      battement = setInterval(() => sortie.enqueue(encodeur.encode(':\n\n')), BATTEMENT_MS).unref();
    },
    cancel() {
      clearInterval(battement);
      cesser();
      surFin();
    },
  });
}

/** La clé que demande l'inscription aux notifications ; rien ne part, sa moitié secrète est inutile. */
function clePush(magasin: Magasin): string {
  let cle = magasin.lireReglage('cle-push');
  if (!cle) {
    const { publicKey } = generateKeyPairSync('ec', { namedCurve: 'prime256v1' });
    const { x = '', y = '' } = publicKey.export({ format: 'jwk' });
    const [bx, by] = [Buffer.from(x, 'base64url'), Buffer.from(y, 'base64url')];
    cle = Buffer.concat([Buffer.from([4]), bx, by]).toString('base64url');
    magasin.ecrireReglage('cle-push', cle);
  }
  return cle;
}
