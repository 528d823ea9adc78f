// L'application construite, servie sur la même origine que l'API.
import { createHash } from 'node:crypto';
import { readFile, stat } from 'node:fs/promises';
import { extname, join, sep } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';

/**
 * Extensions not listed here are sent as `application/octet-stream`.
 */
const TYPES: Readonly<Record<string, string>> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.mjs': 'text/javascript; charset=utf-8',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.webmanifest': 'application/manifest+json',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
};
/**
 * Tested against the content type, not the extension. Fonts and images other than SVG are left as
 * they are.
 */
const COMPRESSIBLES = /^(text|image\/svg|application\/(json|manifest))/;
/** Un nom qui porte l'empreinte de son contenu ne change jamais de contenu. */
const AVEC_EMPREINTE = /[-.][\w-]{8}\.(css|js|woff2)$/;

const brotli = promisify(brotliCompress);
const gzipper = promisify(gzip);

type Octets = Uint8Array<ArrayBuffer>;

/**
 * One file held in memory, with its tag and its compressed forms. It stands for the disk content
 * as long as the modification time is unchanged.
 */
interface Fichier {
  modifieMs: number;
  etag: string;
  clair: Octets;
  /** Ses formes compressées, faites à la première demande. */
  compresses: { br?: Promise<Octets>; gzip?: Promise<Octets> };
}

export class Site {
  readonly #dossier: string;
  /**
   * Keyed by full resolved path; a modified file replaces its former entry.
   */
  readonly #fichiers = new Map<string, Fichier>();

  constructor(dossier: string) {
    this.#dossier = dossier;
  }

  /** Fichiers gardés en mémoire. */
  get gardes(): number {
    return this.#fichiers.size;
  }

  /** Un fichier du site ; toute autre adresse ouverte comme une page montre l'application. */
  async servir(requete: Request): Promise<Response> {
    // Decoded once here, so the extension test, the lookup and the cache rule all work on the same
    // text.
    const chemin = decoder(new URL(requete.url).pathname);
    // The root is a folder, not a file, so it goes straight to the application page.
    const fichier = chemin === '/' ? null : await this.#trouver(chemin);
    if (fichier) return this.#repondre(requete, chemin, fichier);
    // Un fichier qui manque se dit ; une adresse d'écran ouvre l'application, robots compris.
    const page = !extname(chemin) || (requete.headers.get('accept') ?? '').includes('text/html');
    // An address without an extension counts as a page, as does one requested as HTML:
    // `/reinit/abc.0123` has a dot but still opens the application. A missing script gets a 404
    // instead of HTML.
    const coquille = page ? await this.#trouver('/index.html') : null;
    return coquille
      ? this.#repondre(requete, '/index.html', coquille)
      : new Response('Introuvable', { status: 404 });
  }

  async #trouver(chemin: string): Promise<Fichier | null> {
    const complet = join(this.#dossier, chemin);
    // `join` has already resolved any `..`, so `/../secret.txt` ends up outside the folder and is
    // refused. The separator matters: without it, a sibling folder whose name merely begins the
    // same way would pass.
    if (chemin.includes('\0') || !complet.startsWith(this.#dossier + sep)) return null;
    const infos = await stat(complet).catch(() => null);
    if (!infos?.isFile()) return null;
    // Sous son vrai nom : la même adresse s'écrit de mille façons.
    const connu = this.#fichiers.get(complet);
    // The disk is consulted on each request, but the content is read again only when the
    // modification time differs.
    if (connu?.modifieMs === infos.mtimeMs) return connu;
    const contenu = await readFile(complet);
    // Derived from the content, so rewriting a file with identical bytes keeps its tag. It is
    // marked weak (`W/`) because the plain and compressed forms share it.
    const etag = `W/"${createHash('sha256').update(contenu).digest('base64url').slice(0, 16)}"`;
    const clair = new Uint8Array(contenu);
    const br = await compresseDAvance(complet, infos.mtimeMs);
    // A ready-made Brotli form is wrapped in a promise to look like one computed on demand.
    const compresses = br ? { br: Promise.resolve(br) } : {};
    const fichier: Fichier = { modifieMs: infos.mtimeMs, etag, clair, compresses };
    this.#fichiers.set(complet, fichier);
    return fichier;
  }

  async #repondre(requete: Request, chemin: string, fichier: Fichier): Promise<Response> {
    const type = TYPES[extname(chemin)] ?? 'application/octet-stream';
    // For a page address, `chemin` is `/index.html`, which has no fingerprint: browsers must
    // revalidate it and so discover new script names.
    const headers = new Headers({
      'Content-Type': type,
      ETag: fichier.etag,
      'Cache-Control': AVEC_EMPREINTE.test(chemin)
        ? 'public, max-age=31536000, immutable'
        : 'no-cache',
    });
    if (requete.headers.get('if-none-match') === fichier.etag) {
      return new Response(null, { status: 304, headers });
    }
    let contenu = fichier.clair;
    if (COMPRESSIBLES.test(type)) {
      // Set even when the answer leaves uncompressed, so that shared caches keep the variants
      // apart.
      headers.set('Vary', 'Accept-Encoding');
      const accepte = requete.headers.get('accept-encoding') ?? '';
      // Brotli comes first in the list and wins when both are accepted.
      const forme = (['br', 'gzip'] as const).find((f) => accepte.includes(f));
      if (forme) {
        headers.set('Content-Encoding', forme);
        // The promise itself is stored, before it settles, so simultaneous requests share a single
        // compression.
        contenu = await (fichier.compresses[forme] ??= compresser(contenu, forme));
      }
    }
    return new Response(requete.method === 'HEAD' ? null : contenu, { headers });
  }
}

/** La construction compresse mieux, une fois pour toutes ; un fichier changé depuis n'en profite plus. */
async function compresseDAvance(chemin: string, modifieMs: number): Promise<Octets | null> {
  const infos = await stat(`${chemin}.br`).catch(() => null);
  // A `.br` file older than its source is ignored, as it would hold the previous content.
  return infos && infos.mtimeMs >= modifieMs
    ? new Uint8Array(await readFile(`${chemin}.br`))
    : null;
}

async function compresser(clair: Octets, forme: 'br' | 'gzip'): Promise<Octets> {
  // Used for Brotli only; gzip takes its own level.
  const params = { [constants.BROTLI_PARAM_QUALITY]: 9 };
  return new Uint8Array(
    await (forme === 'br' ? brotli(clair, { params }) : gzipper(clair, { level: 9 })),
  );
}

function decoder(chemin: string): string {
  // Malformed encoding such as `%zz` makes `decodeURIComponent` throw; the raw path is then used,
  // and the request is answered like any other.
  try {
    return decodeURIComponent(chemin);
  } catch {
    return chemin;
  }
}

/** Les en-têtes qu'enverrait un serveur public soigneux : rien que les scripts du site. */
export function entetesSecurite(origineCaptcha: string): Readonly<Record<string, string>> {
  // The leading space lets the origin be appended directly after `'self'`. With no origin, nothing
  // is appended and `frame-src` falls back to `'none'`.
  const captcha = origineCaptcha ? ` ${origineCaptcha}` : '';
  const regles = [
    "default-src 'self'",
    `script-src 'self'${captcha}`,
    "style-src 'self' 'unsafe-inline'",
    "img-src 'self' data: blob:",
    "font-src 'self'",
    `connect-src 'self'${captcha}`,
    `frame-src ${captcha.trim() || "'none'"}`,
    "object-src 'none'",
    "base-uri 'self'",
    "form-action 'self'",
    "frame-ancestors 'none'",
  ];
  return {
    'Content-Security-Policy': regles.join('; '),
    'Cross-Origin-Opener-Policy': 'same-origin-allow-popups',
    'Permissions-Policy': 'camera=(), geolocation=()',
    'Referrer-Policy': 'same-origin',
    'X-Content-Type-Options': 'nosniff',
    'X-Frame-Options': 'DENY',
  };
}
