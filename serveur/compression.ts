// Ce que l'API envoie, compressé comme le ferait un serveur public.
import { Duplex } from 'node:stream';
import { promisify } from 'node:util';
import { constants, createGzip, gzip } from 'node:zlib';
import type { MiddlewareHandler } from 'hono';

/** En deçà, la réponse tient déjà dans un paquet. */
const TROP_PEU = 1024;
const compresserTout = promisify(gzip);

export const compresser: MiddlewareHandler = async (c, suite) => {
  await suite();
  const { body, headers, status } = c.res;
  const accepte = /\bgzip\b/.test(c.req.header('accept-encoding') ?? '');
  const type = headers.get('Content-Type') ?? '';
  if (!body || !accepte || headers.has('Content-Encoding')) return;
  if (type.startsWith('text/event-stream')) {
    c.res = new Response(body.pipeThrough(auFilDesEvenements()), { headers, status });
  } else if (type.startsWith('application/json')) {
    const clair = new Uint8Array(await c.res.arrayBuffer());
    const court = clair.length < TROP_PEU;
    c.res = new Response(court ? clair : new Uint8Array(await compresserTout(clair)), {
      headers,
      status,
    });
    if (court) return;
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
