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
    const rendre = (corps: Uint8Array<ArrayBuffer> | ReadableStream, serre = accepte) => {
      c.res = new Response(corps, { headers, status });
      if (!serre) return;
      c.res.headers.set('Content-Encoding', 'gzip');
      c.res.headers.delete('Content-Length');
    };
    if (type.startsWith('text/event-stream')) {
      if (accepte) rendre(body.pipeThrough(auFilDesEvenements()));
    } else if (type.startsWith('application/json')) {
      const clair = new Uint8Array(await c.res.arrayBuffer());
      if (clair.length > LONGUE) {
        const corps = sorties.repondre(clair);
        rendre(accepte ? corps.pipeThrough(new CompressionStream('gzip')) : corps);
      } else if (accepte && clair.length >= TROP_PEU) {
        rendre(new Uint8Array(await compresserTout(clair)));
      } else rendre(clair, false);
    }
  };

/** Chaque événement part aussitôt compressé, sans attendre le suivant. */
function auFilDesEvenements() {
  const gzip: unknown = Duplex.toWeb(createGzip({ flush: constants.Z_SYNC_FLUSH }));
  // Les mêmes flux, que Node et le navigateur décrivent chacun à sa façon.
  return gzip as ReadableWritablePair<Uint8Array<ArrayBuffer>, Uint8Array>;
}
