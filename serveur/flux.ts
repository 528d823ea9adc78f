// Le temps réel : un flux par onglet, des abonnements dessus, et à chaque lot les seuls changements.
import { randomBytes } from 'node:crypto';
import { SAVOIRS } from '../commun/regles/savoirs.ts';
import type { SpecDocument, SpecListe, SpecRequete } from '../commun/regles/documents.ts';
import { Appelant } from './appelant.ts';
import { ENTIERES_MAX, FLUX_MAX, SUIVIS_MAX } from './bornes.ts';
import { correspond } from './champs.ts';
import type { Fin } from './comptes.ts';
import { estVoilee, exigerLecture, partVisible } from './droits.ts';
import type { Reprise } from './lecture.ts';
import { ListeEnParts } from './liste-en-parts.ts';
import { texteDocument, type Changement, type Magasin } from './magasin.ts';
import { Refus } from './refus.ts';
import { Sorties } from './sorties.ts';
import { chacunSonTour } from './tour-de-role.ts';
import { chercherVisible } from './vue.ts';

interface Abonnement {
  flux: Flux;
  ab: string;
  spec: SpecRequete;
  /** Sa liste entière repartira bientôt, avec tout ce qui aura changé d'ici là. */
  aRefaire?: boolean;
}

interface Flux {
  id: string;
  qui: Appelant;
  abonnements: Map<string, Abonnement>;
  /** Les longues listes qui partent encore. Chacune donne une part à son tour : une courte n'attend pas la fin d'une longue. */
  enCours: ListeEnParts[];
  envoyer(evenement: string, data: string): void;
  terminer(): void;
  /** Les essais font taire un flux pour voir l'application s'en apercevoir. */
  muet: boolean;
}

/** Un changement et le texte de son document, écrit une fois pour tous ceux qui le suivent. */
interface Annonce extends Changement {
  texte: string;
}

/** Le texte commun à tous, sauf d'un document qui ne se montre pas entier à chacun. */
function texteAnnonce({ flux }: Abonnement, annonce: Annonce): string {
  const { collection, id, version, apres, texte } = annonce;
  if (!apres || !estVoilee(collection)) return texte;
  return texteDocument(id, version, JSON.stringify(partVisible(flux.qui, collection, apres)));
}

/** Les changements seuls ne suffisent pas à tenir une liste ordonnée ou limitée. */
const parChangements = (spec: SpecRequete): spec is SpecListe =>
  !('id' in spec) && !!spec.diff && !spec.orderBy?.length && spec.limit === undefined;

const seRefaitEntiere = (spec: SpecRequete): boolean => !('id' in spec) && !parChangements(spec);

/** Le jeton dit l'ancien rôle : l'application en redemande un, et se rouvre avec le nouveau. */
const ROLE_CHANGE = { code: 'auth/id-token-expired' };

function congedier(flux: Flux, { code, motif }: Pick<Fin, 'code' | 'motif'>): void {
  flux.envoyer('erreur', JSON.stringify({ code, motif }));
  flux.terminer();
}

const INCONNU = () => new Refus(404, 'not-found', 'Ce flux est fermé');

export class TempsReel {
  readonly #magasin: Magasin;
  readonly #vieMs: number;
  readonly #sorties: Sorties;
  readonly #flux = new Map<string, Flux>();
  /** Abonnements par collection : un changement n'interroge que ceux de la sienne. */
  readonly #parCollection = new Map<string, Set<Abonnement>>();
  readonly #battement: NodeJS.Timeout;
  readonly #sonTour: (uid: string) => Promise<void>;

  constructor(
    magasin: Magasin,
    vieMs = 15_000,
    sorties = new Sorties(),
    sonTour = chacunSonTour(),
  ) {
    this.#magasin = magasin;
    this.#sonTour = sonTour;
    this.#vieMs = vieMs;
    this.#sorties = sorties;
    magasin.ecouter((changements) => this.#publier(changements));
    this.#battement = setInterval(() => {
      for (const flux of this.#flux.values()) flux.envoyer('vie', '{}');
    }, vieMs).unref();
  }

  fermer(): void {
    clearInterval(this.#battement);
    for (const flux of [...this.#flux.values()]) flux.terminer();
  }

  // ——— Flux

  get ouverts(): number {
    return this.#flux.size;
  }

  ouvrir(qui: Appelant): ReadableStream<Uint8Array> {
    const siens = [...this.#flux.values()].filter((flux) => flux.qui.uid === qui.uid);
    if (siens.length >= FLUX_MAX) siens[0]?.terminer();
    const id = randomBytes(9).toString('base64url');
    const sortie = this.#sorties.ouvrir(
      () => this.#oublier(id),
      () => {
        const continuer = () => this.#continuer(flux);
        return flux.enCours[0]?.lente ? this.aSonTour(qui.uid, continuer) : continuer();
      },
    );
    const flux: Flux = {
      id,
      qui,
      abonnements: new Map(),
      enCours: [],
      muet: false,
      envoyer(evenement, data) {
        if (!flux.muet) sortie.envoyer(evenement, data);
      },
      terminer: () => sortie.terminer(),
    };
    this.#flux.set(id, flux);
    // Changé après la signature de son jeton, avant que ce flux puisse le lui dire.
    if (qui.autreRole) congedier(flux, ROLE_CHANGE);
    else flux.envoyer('pret', JSON.stringify({ flux: id, vie: this.#vieMs, sait: SAVOIRS }));
    return sortie.corps;
  }

  #oublier(id: string): void {
    const flux = this.#flux.get(id);
    this.#flux.delete(id);
    for (const abonnement of flux?.abonnements.values() ?? []) this.#retirer(abonnement);
  }

  /** Le flux nommé, s'il appartient bien à qui le nomme. */
  #leFlux(id: unknown, qui: Appelant): Flux {
    const flux = this.#flux.get(String(id));
    if (flux?.qui.uid !== qui.uid) throw INCONNU();
    return flux;
  }

  signe(id: unknown, qui: Appelant): void {
    this.#leFlux(id, qui).envoyer('vie', '{}');
  }

  /** Prévient les flux dont la connexion finit, puis les coupe. */
  finir(fin: Fin): void {
    const { uid, s, sauf } = fin;
    for (const flux of [...this.#flux.values()]) {
      if (flux.qui.uid !== uid || (s && flux.qui.s !== s) || flux.qui.s === sauf) continue;
      congedier(flux, fin);
    }
  }

  // ——— Abonnements

  /** Une longue liste se lit longtemps : personne n'en fait lire deux sans que les autres passent. */
  async aSonTour<T>(uid: string, travail: () => T): Promise<T> {
    await this.#sonTour(uid);
    return travail();
  }

  /** `reprise` : ce que l'application sait déjà de la liste, pour n'en recevoir que la suite. */
  abonner(id: unknown, ab: string, spec: SpecRequete, qui: Appelant, reprise: Reprise = {}): void {
    const flux = this.#leFlux(id, qui);
    // Les droits se lisent avec la fiche d'aujourd'hui, pas celle de l'ouverture du flux.
    flux.qui = new Appelant(this.#magasin, flux.qui);
    const document = 'id' in spec ? this.#magasin.champs(spec.collection, spec.id) : null;
    exigerLecture(flux.qui, spec, document);
    this.desabonner(id, ab, qui);
    this.#exigerMesure(qui, spec);
    const abonnement: Abonnement = { flux, ab, spec };
    flux.abonnements.set(ab, abonnement);
    const voisins = this.#parCollection.get(spec.collection) ?? new Set();
    this.#parCollection.set(spec.collection, voisins.add(abonnement));
    const { depuis, parts } = reprise;
    if (!parChangements(spec) || !(depuis || parts)) return this.#repondre(abonnement);
    const liste = new ListeEnParts(this.#magasin, ab, spec, reprise);
    if (liste.neuve && !parts) this.#repondre(abonnement);
    else this.#donner(flux, liste);
  }

  /** Chaque écriture du groupe répond à tous ceux qui la suivent : personne ne la suit mille fois. */
  #exigerMesure({ uid }: Appelant, spec: SpecRequete): void {
    const siens = [...this.#flux.values()]
      .filter((flux) => flux.qui.uid === uid)
      .flatMap((flux) => [...flux.abonnements.values()]);
    const entieres = siens.filter((a) => seRefaitEntiere(a.spec)).length;
    if (siens.length < SUIVIS_MAX && !(seRefaitEntiere(spec) && entieres >= ENTIERES_MAX)) return;
    throw new Refus(429, 'trop-de-suivis', 'Trop de listes suivies à la fois');
  }

  #donner(flux: Flux, liste: ListeEnParts): void {
    const [evenement, data] = liste.suivante(flux.qui);
    if (!liste.finie) flux.enCours.push(liste);
    flux.envoyer(evenement, data);
  }

  /** L'application a lu ce qui attendait : une part de plus. */
  #continuer(flux: Flux): void {
    const liste = flux.enCours.shift();
    if (liste) this.#donner(flux, liste);
  }

  desabonner(id: unknown, ab: string, qui: Appelant): void {
    const flux = this.#flux.get(String(id));
    const abonnement = flux?.qui.uid === qui.uid ? flux.abonnements.get(ab) : undefined;
    if (abonnement) this.#retirer(abonnement);
  }

  #retirer(abonnement: Abonnement): void {
    const { flux, ab } = abonnement;
    flux.abonnements.delete(ab);
    flux.enCours = flux.enCours.filter((liste) => liste.ab !== ab);
    const voisins = this.#parCollection.get(abonnement.spec.collection);
    voisins?.delete(abonnement);
    if (!voisins?.size) this.#parCollection.delete(abonnement.spec.collection);
  }

  #repondre({ flux, ab, spec }: Abonnement): void {
    const nom = JSON.stringify(ab);
    if ('id' in spec) {
      const { id, exists, version = 0, data } = this.#magasin.lire(spec.collection, spec.id);
      const visible = partVisible(flux.qui, spec.collection, data);
      const texte = texteDocument(id, version, exists ? JSON.stringify(visible) : null);
      flux.envoyer('doc', `{"ab":${nom},"doc":${texte}}`);
    } else {
      flux.envoyer(
        'snap',
        `{"ab":${nom},"docs":${chercherVisible(this.#magasin, flux.qui, spec)}}`,
      );
    }
  }

  // ——— Changements

  #publier(changements: readonly Changement[]): void {
    this.#relireDroits(changements);
    const parCollection = new Map<string, Annonce[]>();
    for (const changement of changements) {
      const { collection, id, version, apres } = changement;
      if (this.#parCollection.has(collection)) {
        const texte = texteDocument(id, version, apres && JSON.stringify(apres));
        const annonces = parCollection.get(collection) ?? [];
        parCollection.set(collection, annonces);
        annonces.push({ ...changement, texte });
      }
    }
    for (const [collection, annonces] of parCollection) {
      for (const abonnement of this.#parCollection.get(collection) ?? []) {
        const { spec } = abonnement;
        if ('id' in spec) this.#annoncerDocument(abonnement, spec, annonces);
        else this.#annoncerListe(abonnement, spec, annonces);
      }
    }
  }

  #annoncerDocument(abonnement: Abonnement, spec: SpecDocument, annonces: Annonce[]): void {
    const annonce = annonces.find((a) => a.id === spec.id);
    if (!annonce || !this.#permis(abonnement, annonce)) return;
    abonnement.flux.envoyer(
      'doc',
      `{"ab":${JSON.stringify(abonnement.ab)},"doc":${texteAnnonce(abonnement, annonce)}}`,
    );
  }

  #annoncerListe(abonnement: Abonnement, spec: SpecListe, annonces: Annonce[]): void {
    const entres: string[] = [];
    const sortis: string[] = [];
    for (const annonce of annonces) {
      const { id, avant, apres } = annonce;
      if (apres && correspond(apres, spec.filtres)) entres.push(texteAnnonce(abonnement, annonce));
      else if (avant && correspond(avant, spec.filtres)) sortis.push(id);
    }
    if (!entres.length && !sortis.length) return;
    const { flux, ab } = abonnement;
    if (parChangements(spec)) {
      const suppr = JSON.stringify(sortis);
      flux.envoyer(
        'chg',
        `{"ab":${JSON.stringify(ab)},"docs":[${entres.join(',')}],"suppr":${suppr}}`,
      );
    } else if (!abonnement.aRefaire) {
      abonnement.aRefaire = true;
      void this.aSonTour(flux.qui.uid, () => {
        abonnement.aRefaire = false;
        if (flux.abonnements.get(ab) === abonnement) this.#repondre(abonnement);
        // Rouvert, le flux reprend tout.
      }).catch(() => flux.terminer());
    }
  }

  /** Un rôle ou un groupe retiré ferme aussitôt ce qu'il ne permet plus de suivre. */
  #relireDroits(changements: readonly Changement[]): void {
    const fiches = changements.filter((c) => ['members', 'admins'].includes(c.collection));
    const touches = new Set(fiches.map((c) => c.id));
    const groupeCede = changements.some(
      ({ collection, avant, apres }) =>
        collection === 'groupes' && avant?.['clientUid'] !== apres?.['clientUid'],
    );
    if (!touches.size && !groupeCede) return;
    for (const flux of this.#flux.values()) {
      if (!groupeCede && !touches.has(flux.qui.uid)) continue;
      flux.qui = new Appelant(this.#magasin, flux.qui);
      if (flux.qui.autreRole) {
        congedier(flux, ROLE_CHANGE);
        continue;
      }
      for (const abonnement of [...flux.abonnements.values()]) this.#permis(abonnement, null);
    }
  }

  /** Garde l'abonnement s'il est encore permis ; sinon le ferme et le dit. */
  #permis(abonnement: Abonnement, annonce: Annonce | null): boolean {
    const { flux, ab, spec } = abonnement;
    try {
      const champs =
        'id' in spec
          ? (annonce ?? { apres: this.#magasin.champs(spec.collection, spec.id) })
          : null;
      exigerLecture(flux.qui, spec, champs?.apres ?? null);
      return true;
    } catch (erreur) {
      if (!(erreur instanceof Refus)) throw erreur;
      this.#retirer(abonnement);
      flux.envoyer('erreur', JSON.stringify({ ab, code: erreur.code, message: erreur.message }));
      return false;
    }
  }

  // ——— Essais

  /** Coupe les flux (d'un compte, ou tous) comme le ferait une panne de réseau. */
  couper(uid?: string): void {
    for (const flux of [...this.#flux.values()]) {
      if (!uid || flux.qui.uid === uid) flux.terminer();
    }
  }

  /** Fait taire les flux ouverts, battements compris, sans les fermer. */
  taire(uid?: string): void {
    for (const flux of this.#flux.values()) if (!uid || flux.qui.uid === uid) flux.muet = true;
  }
}
