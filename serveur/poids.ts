// Combien peut peser une demande, selon qui l'envoie, et ce qui arrive à la fois : personne ne remplit la
// mémoire du serveur.
import type { Context, MiddlewareHandler } from 'hono';
import {
  CORPS_DEMANDE_MAX,
  CORPS_INCONNU_MAX,
  CORPS_MAX,
  CORPS_PREUVE_MAX,
  RECU_MAX,
  RECU_TOTAL_MAX,
  VALEURS_MAX,
} from './bornes.ts';
import { Refus, tropDeTravail } from './refus.ts';

const tropLourd = () => new Refus(413, 'trop-lourd', 'Cet envoi est trop lourd');
const interrompu = () => new Refus(503, 'unavailable', 'Envoi interrompu : réessayez');

interface Reception {
  octets: number;
  couper(): void;
}

/** Les demandes d'un compte qui arrivent encore, de la plus ancienne à la plus récente, et leur poids. */
interface Part {
  readonly uid: string;
  octets: number;
  readonly receptions: Set<Reception>;
}

/** Ce qui arrive, compte par compte : chaque morceau s'y ajoute, aucun ne fait tout recompter. */
export class Receptions {
  readonly #max: number;
  readonly #totalMax: number;
  readonly #parCompte = new Map<string, Part>();
  #total = 0;

  constructor(max = RECU_MAX, totalMax = RECU_TOTAL_MAX) {
    this.#max = max;
    this.#totalMax = totalMax;
  }

  /** Le corps entier ; `uid` est vide pour qui n'a pas de session : tout un quartier partage ce nom. */
  async lire(
    uid: string,
    corps: ReadableStream<Uint8Array>,
    poidsMax: number,
    refus?: Refus,
  ): Promise<Uint8Array<ArrayBuffer>> {
    const lecteur = corps.getReader();
    const reception: Reception = { octets: 0, couper: () => undefined };
    const part = this.#parCompte.get(uid) ?? { uid, octets: 0, receptions: new Set() };
    this.#parCompte.set(uid, part);
    const siennes = part.receptions.add(reception);
    const lire = () => {
      const { promise, resolve, reject } =
        Promise.withResolvers<Awaited<ReturnType<typeof lecteur.read>>>();
      reception.couper = () => reject(interrompu());
      // Le téléphone est parti : personne ne lira la réponse.
      lecteur.read().then(resolve, () => reject(interrompu()));
      return promise;
    };
    let recu = Buffer.alloc(0);
    try {
      // Coupé pendant qu'un morceau arrivait, il ne compte déjà plus.
      while (siennes.has(reception)) {
        const { done, value } = await lire();
        if (!siennes.has(reception)) break;
        const debut = reception.octets;
        if (done) return recu.subarray(0, debut);
        reception.octets += value.length;
        part.octets += value.length;
        this.#total += value.length;
        if (reception.octets > poidsMax) throw refus ?? tropLourd();
        // Un seul tampon : octet par octet, des millions de morceaux pèseraient cent fois l'envoi.
        if (reception.octets > recu.length) {
          const plusGrand = Buffer.alloc(Math.max(reception.octets, 2 * recu.length));
          recu.copy(plusGrand);
          recu = plusGrand;
        }
        recu.set(value, debut);
        while (uid && part.octets > this.#max) this.#couperUne(part);
        while (this.#total > this.#totalMax) this.#couperUne(this.#plusGrosse(part));
      }
      throw interrompu();
    } finally {
      this.#oublier(part, reception);
    }
  }

  #plusGrosse(part: Part): Part {
    return [...this.#parCompte.values()].reduce((a, b) => (b.octets > a.octets ? b : a), part);
  }

  #couperUne(part: Part): void {
    const [ancienne] = part.receptions;
    if (!ancienne) return;
    this.#oublier(part, ancienne);
    ancienne.couper();
  }

  #oublier(part: Part, reception: Reception): void {
    if (!part.receptions.delete(reception)) return;
    part.octets -= reception.octets;
    this.#total -= reception.octets;
    if (!part.receptions.size) this.#parCompte.delete(part.uid);
  }
}

const [GUILLEMET, ECHAPPE] = ['"', '\\'].map((signe) => signe.charCodeAt(0)) as [number, number];
const SEPARATEURS = [...Buffer.from(',[{')];

/** Compte sans rien lire des textes : une image n'est qu'une valeur, un message aussi. */
function exigerPeuDeValeurs(recu: Uint8Array): void {
  let valeurs = 0;
  for (let i = 0; i < recu.length; i++) {
    if (recu[i] === GUILLEMET) i = finDuTexte(recu, i);
    else if (SEPARATEURS.includes(recu[i] ?? 0) && ++valeurs > VALEURS_MAX) throw tropDeTravail();
  }
}

function finDuTexte(recu: Uint8Array, debut: number): number {
  for (let fin = debut; ;) {
    fin = recu.indexOf(GUILLEMET, fin + 1);
    if (fin < 0) return recu.length;
    let place = fin;
    while (recu[place - 1] === ECHAPPE) place--;
    if ((fin - place) % 2 === 0) return fin;
  }
}

/** Presque toutes les demandes tiennent en si peu d'octets que leur connexion pèse davantage. */
const PETITE = 4 * 1024;
const OCTETS = 'octetsRecus';

/** Cette demande a porté une image ou un lot. */
export const estGros = (c: Context): boolean => Number(c.get(OCTETS) ?? 0) > CORPS_INCONNU_MAX;

/** `qui` refuse celui qui n'a pas de session valable. */
export function mesurerCorps(qui: (c: Context) => Promise<{ uid: string }>): MiddlewareHandler {
  const receptions = new Receptions();
  return async (c, suite) => {
    const { method, path } = c.req;
    const taille = c.req.header('transfer-encoding') ? undefined : c.req.header('content-length');
    const annonce = Number(taille ?? Infinity);
    if (method === 'GET' || method === 'HEAD' || annonce <= PETITE) return suite();
    const recevoir = async (uid: string, max: number, refus?: Refus) => {
      if (annonce !== Infinity && annonce > max) throw refus ?? tropLourd();
      const { raw } = c.req;
      const recu = raw.body && (await receptions.lire(uid, raw.body, max, refus));
      if (recu) exigerPeuDeValeurs(recu);
      c.req.raw = new Request(raw, { body: recu });
      c.set(OCTETS, recu?.length);
      return suite();
    };
    // Inutile d'y lire deux fois le jeton : elles ne comptent que dans le tout.
    if (annonce <= CORPS_INCONNU_MAX) return recevoir('', CORPS_INCONNU_MAX);
    let uid: string;
    try {
      ({ uid } = await qui(c));
    } catch (erreur) {
      if (!(erreur instanceof Refus)) throw erreur;
      // Le payeur sans session joint sa capture avec le jeton de son paiement.
      const preuve = path === '/.netlify/functions/paiement';
      // Une session finie se dit comme telle : l'application se reconnecte.
      const refus = c.req.header('authorization') ? erreur : tropLourd();
      return recevoir('', preuve ? CORPS_PREUVE_MAX : CORPS_INCONNU_MAX, refus);
    }
    const porteImages = path === '/api/bd/ecrire' || !path.startsWith('/api/');
    return recevoir(uid, porteImages ? CORPS_MAX : CORPS_DEMANDE_MAX);
  };
}
