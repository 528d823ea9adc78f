// Une action dont la réponse s'est perdue revient avec la même clé : elle ne se fait qu'une fois.
import { CORRIGES_MAX } from '../commun/regles/argent/ecritures.ts';
import type { Champs, OperationEcriture } from '../commun/regles/documents.ts';
import { JOUR_MS } from '../commun/regles/mois/durees.ts';
import { estFiche } from './champs.ts';
import type { Horloge } from './horloge.ts';
import { texte } from './lecture.ts';
import type { Magasin } from './magasin.ts';
import { illisible, Refus } from './refus.ts';
import { sceller } from './sceau.ts';

/** Aucun droit n'ouvre cette collection : elle n'appartient qu'au serveur. */
const COLLECTION = 'envoisArgent';

const CLE = /^[\w-]{8,64}$/;
const MEMOIRE_MS = 10 * 60_000;
const RECENTES_MAX = 10_000;
const REPONSE_MAX = 20_000;
const GARDE_MS = 30 * JOUR_MS;
/** Un champ de ce nom ouvre quelque chose : sa réponse ne s'écrit pas dans la base. */
const SECRET = /jeton|mdp|motDePasse|preuve|secret|cle|code|ref|lien|url/i;
/** Le matricule d'un groupe neuf est connu de tous ses membres ; refaite, sa création serait refusée. */
const sansSecret = (fonction: string, corps: Champs): boolean =>
  fonction === 'gestion' && corps['action'] === 'creer-groupe';

/**
 * Le corps peut porter un mot de passe : seule cette empreinte en reste. Le jeton anti-robot, lui,
 * change à chaque essai de la même demande.
 */
const empreinte = (magasin: Magasin, corps: Champs): string =>
  sceller(magasin, 'envoi', JSON.stringify({ ...corps, turnstile: undefined }));

const differente = () =>
  new Refus(409, 'envoi-different', 'Cet envoi a déjà servi : recommencez la saisie.');

/** Les envois restés sans réponse, que celui-ci corrige. */
function lireCorriges(corps: Champs): string[] {
  const cles: unknown = corps['corrige'] ?? [];
  if (!Array.isArray(cles) || cles.length > CORRIGES_MAX) throw illisible();
  return cles.map((cle: unknown) => {
    if (typeof cle !== 'string' || !CLE.test(cle)) throw illisible();
    return cle;
  });
}

/**
 * De l'argent : fait `travail` au premier envoi qui porte cette clé, dans la même transaction que sa
 * trace, qu'une coupure ne sépare donc pas ; rend `null` aux suivants. `sujet` est l'id de la fiche
 * que l'argent touche. Les autres actions n'ont rien à faire : `Envois` les couvre toutes.
 *
 * La somme corrigée ne s'ajoute pas à la première : l'une des deux est faite, jamais les deux.
 */
export function uneFois<T>(
  magasin: Magasin,
  sujet: string,
  corps: Champs,
  travail: () => T,
): T | null {
  const envoiId = texte(corps, 'envoiId');
  if (!CLE.test(envoiId)) throw illisible();
  const idDe = (cle: string) => `${sujet}_${cle}`;
  const h = empreinte(magasin, corps);
  const corriges = lireCorriges(corps).map(idDe);
  return magasin.transaction(() => {
    const deja = magasin.champs(COLLECTION, idDe(envoiId));
    if (deja) {
      if (deja['h'] === h) return null;
      throw differente();
    }
    if (corriges.some((id) => magasin.champs(COLLECTION, id)?.['h'])) {
      throw new Refus(409, 'envoi-precedent', 'La saisie précédente était bien enregistrée.');
    }
    const resultat = travail();
    const noter = (id: string, trace: string): OperationEcriture => ({
      ...{ collection: COLLECTION, id, type: 'set', data: { h: trace } },
    });
    // Encore en route, un envoi corrigé sera refusé.
    magasin.ecrire([noter(idDe(envoiId), h), ...corriges.map((id) => noter(id, ''))]);
    return resultat;
  });
}

/** Qui envoie : son compte, et le jeton présenté, que l'action elle-même a pu fermer. */
export interface Expediteur {
  uid: string;
  jeton: string;
}

interface Trace extends Expediteur {
  h: string;
  reponse: unknown;
  le: number;
  /** Rien n'a été fait : la clé peut servir à une saisie corrigée. */
  refuse?: boolean;
}

/** Les réponses des actions déjà faites, rendues telles quelles à qui les redemande avec la même clé. */
export class Envois {
  readonly #magasin: Magasin;
  readonly #horloge: Horloge;
  /** Les plus récentes, refus et secrets compris, et celles qui se font encore. */
  readonly #recentes = new Map<string, Trace>();

  constructor(magasin: Magasin, horloge: Horloge) {
    this.#magasin = magasin;
    this.#horloge = horloge;
    magasin.base.exec(`
      CREATE TABLE IF NOT EXISTS envois (
        id TEXT PRIMARY KEY, h TEXT NOT NULL, uid TEXT NOT NULL, jeton TEXT NOT NULL,
        reponse TEXT NOT NULL, le INTEGER NOT NULL
      ) WITHOUT ROWID;
      CREATE INDEX IF NOT EXISTS envois_le ON envois (le);`);
  }

  /**
   * Fait `travail`, ou rend la réponse qu'il a déjà eue. S'il ne répond rien, il peut appeler `garder`
   * dans sa propre transaction : une coupure ne sépare alors pas ce qu'il a fait de sa trace.
   */
  async faire(
    fonction: string,
    corps: Champs,
    qui: Expediteur,
    travail: (garder: () => void) => unknown,
  ): Promise<unknown> {
    const envoiId = texte(corps, 'envoiId');
    if (!CLE.test(envoiId)) return travail(() => undefined);
    const id = `${fonction}/${envoiId}`;
    const h = empreinte(this.#magasin, corps);
    const { uid } = qui;
    const jeton = qui.jeton && sceller(this.#magasin, 'jeton', qui.jeton);
    this.#oublier();
    const deja = this.#recentes.get(id) ?? this.#relire(id);
    if (deja && !(deja.refuse && deja.h !== h)) {
      // La clé se tire au hasard : qui la tient sans être l'expéditeur l'a prise ailleurs.
      const sienne = uid ? deja.uid === uid : deja.jeton === jeton;
      if (deja.h !== h || !sienne) throw differente();
      return deja.reponse;
    }
    const le = this.#horloge.maintenant();
    let gardee = false;
    const garder = () => {
      this.#garder(id, { h, uid, jeton, reponse: {}, le });
      gardee = true;
    };
    const reponse = new Promise((fini) => fini(travail(garder)));
    const trace: Trace = { h, uid, jeton, reponse, le };
    this.#recentes.set(id, trace);
    try {
      const recue = await reponse;
      // Une longue réponse est celle d'une lecture : la refaire ne change rien, la garder pèserait.
      if (JSON.stringify(recue ?? {}).length > REPONSE_MAX) this.#recentes.delete(id);
      // Un visiteur n'écrit rien dans la base : il pourrait la remplir.
      else if (uid && !gardee && (sansSecret(fonction, corps) || !porteSecret(recue)))
        this.#garder(id, { ...trace, reponse: recue });
      return recue;
    } catch (erreur) {
      // Une panne, ou trop de monde à la fois, n'a rien décidé : le prochain essai refait le travail.
      if (erreur instanceof Refus && erreur.statut < 500) trace.refuse = true;
      else this.#recentes.delete(id);
      throw erreur;
    }
  }

  #relire(id: string): Trace | null {
    const ligne = this.#magasin
      .requete('SELECT h, uid, jeton, reponse, le FROM envois WHERE id = ?')
      .get(id) as (Trace & { reponse: string }) | undefined;
    return ligne ? { ...ligne, reponse: JSON.parse(ligne.reponse) as unknown } : null;
  }

  #garder(id: string, { h, uid, jeton, reponse, le }: Trace): void {
    this.#magasin
      .requete('INSERT INTO envois (id, h, uid, jeton, reponse, le) VALUES (?, ?, ?, ?, ?, ?)')
      .run(id, h, uid, jeton, JSON.stringify(reponse ?? {}), le);
  }

  #oublier(): void {
    const maintenant = this.#horloge.maintenant();
    for (const [id, { le }] of this.#recentes) {
      if (le > maintenant - MEMOIRE_MS && this.#recentes.size < RECENTES_MAX) break;
      this.#recentes.delete(id);
    }
    this.#magasin.requete('DELETE FROM envois WHERE le < ?').run(maintenant - GARDE_MS);
  }
}

function porteSecret(valeur: unknown): boolean {
  if (Array.isArray(valeur)) return valeur.some(porteSecret);
  if (!estFiche(valeur)) return false;
  return Object.entries(valeur).some(([nom, dedans]) => SECRET.test(nom) || porteSecret(dedans));
}
