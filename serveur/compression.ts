// Ce que l'API envoie, compressé comme le ferait un serveur public.
import { Duplex } from 'node:stream';
import { promisify } from 'node:util';
import { constants, createGzip, gzip } from 'node:zlib';
import type { MiddlewareHandler } from 'hono';
import type { Sorties } from './sorties.ts';

/** En deçà, la réponse tient déjà dans un paquet. */
const TROP_PEU = 1024;
/** Au-delà, la réponse part à mesure qu'on la lit, et cède la place quand la mémoire manque. */
const LONGUE = 1024 * 1024;
const compresserTout = promisify(gzip);

export const compresser =
  (sorties: Sorties): MiddlewareHandler =>
  async (c, suite) => {
    await suite();
    const { body, headers, status } = c.res;
    const accepte = /\bgzip\b/.test(c.req.header('accept-encoding') ?? '');
    const type = headers.get('Content-Type') ?? '';
    if (!body || headers.has('Content-Encoding')) return;
    if (type.startsWith('text/event-stream')) {
      if (!accepte) return;
      c.res = new Response(body.pipeThrough(auFilDesEvenements()), { headers, status });
    } else if (type.startsWith('application/json')) {
      const clair = new Uint8Array(await c.res.arrayBuffer());
      const court = clair.length < TROP_PEU;
      const longue = clair.length > LONGUE && sorties.repondre(clair);
      if (court || !accepte) {
        c.res = new Response(longue || clair, { headers, status });
        return;
      }
      const serre = longue
        ? longue.pipeThrough(new CompressionStream('gzip'))
        : new Uint8Array(await compresserTout(clair));
      c.res = new Response(serre, { headers, status });
    } else return;
    c.res.headers.set('Content-Encoding', 'gzip');
    c.res.headers.delete('Content-Length');
  };

/** Chaque événement part aussitôt compressé, sans attendre le suivant. */
function auFilDesEvenements() {
  const gzip: unknown = Duplex.toWeb(createGzip({ flush: constants.Z_SYNC_FLUSH }));
  // Les mêmes flux, que Node et le navigateur décrivent chacun à sa façon.
  return gzip as ReadableWritablePair<Uint8Array<ArrayBuffer>, Uint8Array>;
}
