// Les gestes réservés aux essais : pannes de réseau, refus, horloge, comptes, rappels automatiques.
// Les parcours les appellent sur l'objet ; un autre programme passe par `/essais/<geste>`.
import { setTimeout as attendre } from 'node:timers/promises';
import type { HttpBindings } from '@hono/node-server';
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response';
import type { Context, Hono } from 'hono';
import type { Champs, OperationEcriture } from '../commun/regles/documents.ts';
import { JOUR_MS } from '../commun/regles/mois/durees.ts';
import { idAleatoire } from '../commun/regles/textes/id-aleatoire.ts';
import { estFiche } from './champs.ts';
import { chaqueMinute } from './chaque-minute.ts';
import type { EtatCompte } from './comptes.ts';
import type { TempsReel } from './flux.ts';
import type { Outils } from './fonction.ts';
import { HorlogeReglable } from './horloge.ts';
import { texte } from './lecture.ts';
import { Refus } from './refus.ts';

type Panne =
  /** La demande n'arrive pas. */
  | { genre: 'coupure' }
  /** La demande est faite, sa réponse se perd. */
  | { genre: 'reponse-perdue' }
  | { genre: 'retard'; ms: number }
  | { genre: 'refus'; statut: number; code: string; message: string };

interface PanneArmee {
  /** Début du chemin visé, `/api/bd/ecrire`. */
  chemin: string;
  panne: Panne;
  /** Combien de demandes elle touchera encore. */
  fois: number;
}

export class Essais {
  readonly #outils: Outils & { tempsReel: TempsReel };
  #pannes: PanneArmee[] = [];
  #debit = Infinity;

  constructor(outils: Outils & { tempsReel: TempsReel }) {
    this.#outils = outils;
  }

  // ——— Réseau

  /** La prochaine réponse se perd après que le serveur a fait ce qu'on lui demandait. */
  perdreReponse(chemin: string, fois = 1): void {
    this.#pannes.push({ chemin, panne: { genre: 'reponse-perdue' }, fois });
  }

  retarder(chemin: string, ms: number, fois = 1): void {
    this.#pannes.push({ chemin, panne: { genre: 'retard', ms }, fois });
  }

  refuser(chemin: string, code: string, statut = 403, message = 'Refusé pour l’essai', fois = 1) {
    this.#pannes.push({ chemin, panne: { genre: 'refus', statut, code, message }, fois });
  }

  /** Plus aucune demande n'arrive, les flux tombent ; les fichiers du site répondent encore. */
  couperReseau(): void {
    for (const chemin of ['/api/', '/.netlify/']) {
      this.#pannes.push({ chemin, panne: { genre: 'coupure' }, fois: Infinity });
    }
    this.couperFlux();
  }

  /** Oublie toutes les pannes armées. */
  retablir(): void {
    this.#pannes = [];
    this.#debit = Infinity;
  }

  couperFlux(uid?: string): void {
    this.#outils.tempsReel.couper(uid);
  }

  /** Une ligne lente : les flux ouverts ensuite ne passent que tant d'octets par seconde, avant compression. */
  ralentirFlux(octetsParSeconde: number): void {
    this.#debit = octetsParSeconde;
  }

  /** Ce qui passe sur la ligne, à son allure. */
  ligne(corps: ReadableStream<Uint8Array>): ReadableStream<Uint8Array> {
    if (this.#debit === Infinity) return corps;
    return corps.pipeThrough(
      new TransformStream<Uint8Array, Uint8Array>({
        transform: async (octets, sortie) => {
          await attendre((1000 * octets.length) / this.#debit);
          sortie.enqueue(octets);
        },
      }),
    );
  }

  /** Le flux reste ouvert mais ne dit plus rien, pas même son battement. */
  taireFlux(uid?: string): void {
    this.#outils.tempsReel.taire(uid);
  }

  /** La panne que doit subir cette demande, comptée comme subie. */
  panneDe(chemin: string): Panne | null {
    const armee = this.#pannes.find((p) => chemin.startsWith(p.chemin));
    if (!armee) return null;
    armee.fois--;
    this.#pannes = this.#pannes.filter((p) => p.fois > 0);
    return armee.panne;
  }

  // ——— Ce que fait d'habitude l'équipe de la plateforme, ou le temps

  reglerHorloge(instant: number | string): void {
    this.#horloge().regler(instant);
    chaqueMinute(this.#outils);
  }

  avancerHorloge(ms: number): void {
    this.#horloge().avancer(ms);
    chaqueMinute(this.#outils);
  }

  #horloge(): HorlogeReglable {
    const { horloge } = this.#outils;
    if (!(horloge instanceof HorlogeReglable)) {
      throw new Refus(400, 'horloge-fixe', 'Ce serveur suit l’heure réelle');
    }
    return horloge;
  }

  /** Remplace un document de `parametres` : `textesApp`, `typesGroupe`, `messages`, `tuvo`. */
  ecrireParametre(id: string, data: Champs): void {
    this.#outils.magasin.ecrire([{ collection: 'parametres', id, type: 'set', data }]);
  }

  changerCompte(uid: string, etat: EtatCompte): void {
    this.#outils.comptes.changerEtat(uid, etat);
  }

  /** Fait comme si l'heure des rappels automatiques du groupe venait de sonner. */
  envoyerRappelsAuto(groupeId: string, genre: 'cotisation' | 'evenement', texte: string): void {
    const { magasin, horloge } = this.#outils;
    const maintenant = horloge.maintenant();
    const membres = magasin
      .chercher({ collection: 'members', filtres: [['groupeId', '==', groupeId]] })
      .filter(({ data }) => data['actif'] !== false && data['supprime'] !== true);
    const commun = {
      groupeId,
      groupeNom: magasin.champs('groupes', groupeId)?.['nom'] ?? '',
      texte,
      creeLe: { __ts: maintenant },
      expireLe: { __ts: maintenant + 30 * JOUR_MS },
    };
    const ops = membres.map(({ id, data }): OperationEcriture => {
      const rappel = { ...commun, membreId: id, prenom: data['prenom'] ?? '', envoiId: null };
      return { collection: 'rappels', id: idAleatoire(), type: 'set', creer: true, data: rappel };
    });
    const etat = {
      dernierEnvoi: new Date(maintenant).toISOString().slice(0, 10),
      dernierLe: { __ts: maintenant },
      nb: membres.length,
    };
    const data = { [`rappelAutoEtat.${genre}`]: etat };
    magasin.ecrire([...ops, { collection: 'groupes', id: groupeId, type: 'update', data }]);
  }

  lireEnvois(): object {
    return { envois: this.#outils.boite.envois, erreurs: this.#outils.erreurs };
  }
}

type Bindings = { Bindings: HttpBindings };

function raccrocher(c: Context<Bindings>): Response {
  c.env.outgoing.destroy();
  return RESPONSE_ALREADY_SENT;
}

export function routesEssais(app: Hono<Bindings>, essais: Essais): void {
  app.use(async (c, suite) => {
    const panne = essais.panneDe(c.req.path);
    if (panne?.genre === 'coupure') return raccrocher(c);
    if (panne?.genre === 'refus') throw new Refus(panne.statut, panne.code, panne.message);
    if (panne?.genre === 'retard') await attendre(panne.ms);
    await suite();
    if (c.req.path === '/api/flux' && c.res.body) {
      c.res = new Response(essais.ligne(c.res.body), c.res);
    }
    return panne?.genre === 'reponse-perdue' ? raccrocher(c) : undefined;
  });

  const n = (c: Champs, champ: string) => Number(c[champ] ?? 0);
  const fois = (c: Champs) => Number(c['fois'] ?? 1);
  const gestes: Record<string, (c: Champs) => object | void> = {
    'perdre-reponse': (c) => essais.perdreReponse(texte(c, 'chemin'), fois(c)),
    retarder: (c) => essais.retarder(texte(c, 'chemin'), n(c, 'ms'), fois(c)),
    refuser: (c) =>
      essais.refuser(
        texte(c, 'chemin'),
        texte(c, 'code'),
        Number(c['statut'] ?? 403),
        undefined,
        fois(c),
      ),
    'couper-reseau': () => essais.couperReseau(),
    retablir: () => essais.retablir(),
    'couper-flux': (c) => essais.couperFlux(texte(c, 'uid')),
    'ralentir-flux': (c) => essais.ralentirFlux(n(c, 'octetsParSeconde') || Infinity),
    'taire-flux': (c) => essais.taireFlux(texte(c, 'uid')),
    horloge: (c) =>
      c['avancer']
        ? essais.avancerHorloge(n(c, 'avancer'))
        : essais.reglerHorloge(texte(c, 'instant')),
    parametre: (c) => essais.ecrireParametre(texte(c, 'id'), c['data'] as Champs),
    compte: (c) => essais.changerCompte(texte(c, 'uid'), texte(c, 'etat') as EtatCompte),
    'rappels-auto': (c) =>
      essais.envoyerRappelsAuto(
        texte(c, 'groupeId'),
        c['genre'] as 'cotisation',
        texte(c, 'texte'),
      ),
    envois: () => essais.lireEnvois(),
  };
  // Une page vide de la même origine, pour préparer le stockage du navigateur.
  app.get('/essais', (c) =>
    c.html('<!doctype html><link rel="icon" href="data:,"><title>Essais</title>'),
  );
  app.post('/essais/:geste', async (c) => {
    const geste = c.req.param('geste');
    const corps: unknown = await c.req.json().catch(() => ({}));
    if (!Object.hasOwn(gestes, geste) || !estFiche(corps)) {
      throw new Refus(400, 'geste-inconnu', `Gestes connus : ${Object.keys(gestes).join(', ')}`);
    }
    return c.json(gestes[geste]?.(corps) ?? {});
  });
}
