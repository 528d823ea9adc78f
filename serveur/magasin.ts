// Les documents, gardés par SQLite : un lot est une transaction, un lot accordé survit à une coupure.
import { DatabaseSync, type SQLInputValue, type StatementSync } from 'node:sqlite';
import {
  TOUR_VERSIONS,
  sommeVersions,
  type Champs,
  type DocumentBrut,
  type Filtre,
  type OperationEcriture,
  type Precondition,
  type SpecListe,
} from '../commun/regles/documents.ts';
import { JOUR_MS } from '../commun/regles/mois/durees.ts';
import { DOCUMENT_MAX } from './bornes.ts';
import { Travail, appliquer, comparer, correspond, lireChemin } from './champs.ts';
import { horlogeReelle, type Horloge } from './horloge.ts';
import { Refus, tropDeTravail } from './refus.ts';

/** Les champs qui disent à qui est un document : indexés, et seuls lus par les droits d'une requête. */
export const CHAMPS_CLES = ['groupeId', 'membreId', 'uid', 'clientUid'] as const;
type ChampCle = (typeof CHAMPS_CLES)[number];

/** Ce qu'un lot a changé d'un document ; `null` : il n'existait pas, ou n'existe plus. */
export interface Changement {
  collection: string;
  id: string;
  version: number;
  avant: Champs | null;
  apres: Champs | null;
}

export interface OptionsEcriture {
  preconditions?: readonly Precondition[];
  /** Premier mot, avant de rien calculer ; `avant` : les champs du document, s'il existe. */
  admettre?: (op: OperationEcriture, avant: Champs | null) => void;
  /** Ce que pèsent ensemble, en caractères, les documents que le lot peut toucher. */
  touchesMax?: number;
  /** Dernier mot avant d'accorder le lot : refuse en levant une erreur. */
  controler?: (changement: Changement) => void;
}

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS documents (
    collection TEXT NOT NULL, id TEXT NOT NULL, version INTEGER NOT NULL, data TEXT NOT NULL,
    ${CHAMPS_CLES.map((c) => `${c} TEXT`).join(', ')},
    PRIMARY KEY (collection, id)
  );
  ${CHAMPS_CLES.map(
    (c) => `CREATE INDEX IF NOT EXISTS documents_${c} ON documents (collection, ${c}, id)
            WHERE ${c} IS NOT NULL;`,
  ).join('\n')}
  CREATE INDEX IF NOT EXISTS documents_suite ON documents (collection, groupeId, version, id)
    WHERE groupeId IS NOT NULL;
  CREATE INDEX IF NOT EXISTS groupes_code ON documents (json_extract(data, '$.code'))
    WHERE collection = 'groupes';
  CREATE TABLE IF NOT EXISTS retires (
    collection TEXT NOT NULL, id TEXT NOT NULL, version INTEGER NOT NULL,
    ${CHAMPS_CLES.map((c) => `${c} TEXT`).join(', ')},
    PRIMARY KEY (collection, id)
  ) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS retires_suite ON retires (collection, version);
  CREATE TABLE IF NOT EXISTS reglages (cle TEXT PRIMARY KEY, valeur TEXT NOT NULL) WITHOUT ROWID;
`;

/** Le texte JSON d'un document, tel qu'il part vers l'application. */
export function texteDocument(id: string, version: number, data: string | null): string {
  return `{"id":${JSON.stringify(id)},"exists":${data !== null},"version":${version},"data":${data ?? '{}'}}`;
}

/** Une copie plus ancienne ne se relit plus sur les appareils : elle n'a rien à apprendre d'un retrait. */
const RETIRES_MS = 30 * JOUR_MS;

/** L'application en écrit quelques dizaines. */
const REQUETES_MAX = 500;

/** Une place dans une liste rangée par version, puis par id : les changements y viennent toujours à la fin. */
export interface Repere {
  id: string;
  version: number;
}

/** Un document, ses champs encore en texte. */
export interface Ligne extends Repere {
  data: string;
}

export class Magasin {
  /** La base elle-même, pour les tables que les comptes gardent à côté des documents. */
  readonly base: DatabaseSync;
  readonly #horloge: Horloge;
  readonly #requetes = new Map<string, StatementSync>();
  readonly #ecouteurs = new Set<(changements: readonly Changement[]) => void>();
  readonly #suites: ((changements: readonly Changement[]) => void)[] = [];
  /** Changements de la transaction en cours, annoncés une fois accordés. */
  #enCours: Changement[] | null = null;

  constructor(chemin = ':memory:', horloge: Horloge = horlogeReelle) {
    this.#horloge = horloge;
    this.base = new DatabaseSync(chemin);
    // FULL : un lot accordé est sur le disque avant que la réponse ne parte.
    this.base.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL;');
    this.base.exec('PRAGMA busy_timeout = 2000;');
    this.base.exec(SCHEMA);
  }

  fermer(): void {
    this.#requetes.clear();
    this.#ecouteurs.clear();
    this.base.close();
  }

  /** Requêtes gardées prêtes à servir. */
  get pretes(): number {
    return this.#requetes.size;
  }

  requete(sql: string): StatementSync {
    let requete = this.#requetes.get(sql);
    if (requete) return requete;
    // Les filtres d'une liste s'écrivent de mille façons : ceux d'un curieux rempliraient la mémoire.
    if (this.#requetes.size >= REQUETES_MAX) this.#requetes.clear();
    this.#requetes.set(sql, (requete = this.base.prepare(sql)));
    return requete;
  }

  /** Suit les changements, un appel par lot accordé ; rend de quoi cesser. */
  ecouter(surChangements: (changements: readonly Changement[]) => void): () => void {
    this.#ecouteurs.add(surChangements);
    return () => this.#ecouteurs.delete(surChangements);
  }

  /** Ce que des changements entraînent, fait dans le même lot : une coupure ne les sépare pas. */
  entrainer(suite: (changements: readonly Changement[]) => void): void {
    this.#suites.push(suite);
  }

  /** Tout ou rien, écritures de documents comprises. Le travail est synchrone : rien ne s'y glisse. */
  transaction<T>(travail: () => T): T {
    if (this.#enCours) return travail();
    // Une base occupée refuse ici : la transaction ne se note qu'une fois ouverte.
    this.base.exec('BEGIN IMMEDIATE');
    const changements: Changement[] = (this.#enCours = []);
    let resultat: T;
    try {
      resultat = travail();
      if (changements.length) for (const suite of this.#suites) suite(changements);
      this.base.exec('COMMIT');
    } catch (erreur) {
      if (this.base.isTransaction) this.base.exec('ROLLBACK');
      throw erreur;
    } finally {
      this.#enCours = null;
    }
    const annonces = parDocument(changements);
    if (annonces.length) for (const annoncer of this.#ecouteurs) annoncer(annonces);
    return resultat;
  }

  lire(collection: string, id: string): DocumentBrut {
    const ligne = this.#ligne(collection, id);
    return ligne
      ? { id, exists: true, version: ligne.version, data: JSON.parse(ligne.data) as Champs }
      : { id, exists: false, version: 0, data: {} };
  }

  /** Les champs d'un document, `null` s'il n'existe pas. */
  champs(collection: string, id: string): Champs | null {
    const document = this.lire(collection, id);
    return document.exists ? document.data : null;
  }

  chercher(spec: SpecListe): DocumentBrut[] {
    return this.lignes(spec).map(({ id, version, data }) => ({
      id,
      exists: true,
      version,
      data: JSON.parse(data) as Champs,
    }));
  }

  /** Les index ne suffisent pas à ces filtres : trouver leurs documents, c'est tous les lire. */
  seLitEntiere({ collection, filtres }: SpecListe): boolean {
    return conditions(collection, filtres).reste.length > 0;
  }

  /** La liste après ce repère, dans l'ordre des versions ; lue à mesure qu'on la demande. */
  *apres({ collection, filtres }: SpecListe, { version, id }: Repere): Generator<Ligne> {
    const { ou, valeurs, reste } = conditions(collection, filtres);
    const sql = `SELECT id, version, data FROM documents WHERE ${ou} AND (version, id) > (?, ?) ORDER BY version, id`;
    for (const lue of this.requete(sql).iterate(...valeurs, version, id)) {
      const ligne = lue as unknown as Ligne;
      if (garde(ligne, reste)) yield ligne;
    }
  }

  /** De quoi reconnaître la liste entière : combien de documents, et la somme de leurs versions. */
  marque({ collection, filtres }: SpecListe): { total: number; somme: number } {
    const { ou, valeurs, reste } = conditions(collection, filtres);
    if (!reste.length) {
      // La base compte dix fois plus vite qu'elle ne rend douze mille lignes.
      const sql = `SELECT count(*) AS total, coalesce(sum(version % ${TOUR_VERSIONS}) % ${TOUR_VERSIONS}, 0) AS somme FROM documents WHERE ${ou}`;
      const { total, somme } = this.requete(sql).get(...valeurs) as Record<string, number>;
      return { total: Number(total), somme: Number(somme) };
    }
    const sql = `SELECT id, version, data FROM documents WHERE ${ou}`;
    const lignes = (this.requete(sql).all(...valeurs) as unknown as Ligne[]).filter((l) =>
      garde(l, reste),
    );
    return { total: lignes.length, somme: sommeVersions(lignes) };
  }

  /** Ce qui a été supprimé de la liste depuis cette version, et n'est pas revenu. */
  retires({ collection, filtres }: SpecListe, depuis: number): string[] {
    const { ou, valeurs } = conditions(collection, filtres);
    const sql = `SELECT id FROM retires WHERE ${ou} AND version > ? AND NOT EXISTS
      (SELECT 1 FROM documents d WHERE d.collection = retires.collection AND d.id = retires.id)`;
    return this.requete(sql)
      .all(...valeurs, depuis)
      .map((ligne) => String(ligne['id']));
  }

  ecrire(ops: readonly OperationEcriture[], options: OptionsEcriture = {}): void {
    this.transaction(() => {
      for (const { collection, id, version } of options.preconditions ?? []) {
        if (this.#version(collection, id) !== version) {
          throw new Refus(409, 'aborted', 'Ces informations viennent de changer : réessayez');
        }
      }
      const changements = this.#calculer(ops, options);
      // Tout se contrôle d'abord : une écriture du lot ne donne pas le droit d'en faire une autre.
      for (const changement of changements) options.controler?.(changement);
      for (const changement of changements) this.#ranger(changement);
      this.#enCours?.push(...changements);
    });
  }

  /** L'état de chaque document touché après tout le lot : une opération voit les précédentes. */
  #calculer(
    ops: readonly OperationEcriture[],
    { admettre, touchesMax = Infinity }: OptionsEcriture,
  ): Changement[] {
    const travail = new Travail(this.#horloge.maintenant());
    const version = this.#versionSuivante();
    const touches = new Map<string, Changement>();
    let poids = 0;
    for (const op of ops) {
      const cle = `${op.collection}/${op.id}`;
      let touche = touches.get(cle);
      if (!touche) {
        const ligne = this.#ligne(op.collection, op.id);
        poids += ligne?.data.length ?? 0;
        if (poids > touchesMax) throw tropDeTravail();
        const avant = ligne ? (JSON.parse(ligne.data) as Champs) : null;
        touche = { collection: op.collection, id: op.id, version, avant, apres: avant };
        touches.set(cle, touche);
      }
      admettre?.(op, touche.avant);
      if (op.type === 'set' && op.creer && touche.apres) {
        throw new Refus(409, 'already-exists', 'Cet enregistrement existe déjà');
      }
      if (op.type === 'update' && !touche.apres) {
        throw new Refus(404, 'not-found', 'Cet enregistrement n’existe plus');
      }
      touche.apres = appliquer(op, touche.apres, travail);
    }
    return [...touches.values()].filter((t) => t.avant ?? t.apres);
  }

  /**
   * Un numéro par lot, jamais repris : un document recréé ne retrouve pas une ancienne version. Il suit
   * l'heure, pour qu'une base refaite ou restaurée ne reprenne pas non plus ceux que des appareils
   * connaissent.
   */
  #versionSuivante(): number {
    const version = Math.max(
      Number(this.lireReglage('version') ?? 0) + 1,
      this.#horloge.maintenant(),
    );
    this.ecrireReglage('version', String(version));
    return version;
  }

  #ranger({ collection, id, version, avant, apres }: Changement): void {
    if (!apres) {
      this.requete('DELETE FROM documents WHERE collection = ? AND id = ?').run(collection, id);
      this.#noterRetrait(collection, id, version, avant);
      return;
    }
    const texte = JSON.stringify(apres);
    // Un document plus lourd, écrit autrefois, peut encore maigrir.
    if (texte.length > DOCUMENT_MAX && texte.length > JSON.stringify(avant).length) {
      throw new Refus(413, 'trop-lourd', 'Cet enregistrement est trop lourd');
    }
    this.requete(
      `INSERT OR REPLACE INTO documents (collection, id, version, data, ${CHAMPS_CLES.join(', ')})
       VALUES (?, ?, ?, ?, ${CHAMPS_CLES.map(() => '?').join(', ')})`,
    ).run(collection, id, version, texte, ...clesDe(apres));
  }

  /** Un appareil absent l'apprendra à son retour, au lieu de reprendre toute la liste. */
  #noterRetrait(collection: string, id: string, version: number, avant: Champs | null): void {
    this.requete(
      `INSERT OR REPLACE INTO retires (collection, id, version, ${CHAMPS_CLES.join(', ')})
       VALUES (?, ?, ?, ${CHAMPS_CLES.map(() => '?').join(', ')})`,
    ).run(collection, id, version, ...clesDe(avant ?? {}));
    this.requete('DELETE FROM retires WHERE collection = ? AND version < ?').run(
      collection,
      version - RETIRES_MS,
    );
  }

  #version(collection: string, id: string): number {
    const sql = 'SELECT version FROM documents WHERE collection = ? AND id = ?';
    return Number(this.requete(sql).get(collection, id)?.['version'] ?? 0);
  }

  #ligne(collection: string, id: string): Ligne | undefined {
    return this.requete(
      'SELECT id, version, data FROM documents WHERE collection = ? AND id = ?',
    ).get(collection, id) as Ligne | undefined;
  }

  /** La liste sans relire les documents quand les index suffisent : leurs champs restent en texte. */
  lignes({ collection, filtres, orderBy, limit }: SpecListe): Ligne[] {
    const { ou, valeurs, reste } = conditions(collection, filtres);
    // L'ordre des octets UTF-8 est celui des points de code, que suit aussi l'application.
    const sql = `SELECT id, version, data FROM documents WHERE ${ou} ORDER BY id`;
    let lignes = this.requete(sql).all(...valeurs) as unknown as Ligne[];
    if (reste.length) lignes = lignes.filter((l) => garde(l, reste));
    if (orderBy?.length) lignes = trier(lignes, orderBy);
    return limit === undefined ? lignes : lignes.slice(0, limit);
  }

  lireReglage(cle: string): string | null {
    const ligne = this.requete('SELECT valeur FROM reglages WHERE cle = ?').get(cle);
    return (ligne?.['valeur'] as string | undefined) ?? null;
  }

  /** Sans en laisser de trace dans le fichier : un réglage peut être un secret. */
  effacerReglage(cle: string): void {
    if (this.lireReglage(cle) === null) return;
    this.base.exec('PRAGMA secure_delete = ON');
    this.requete('DELETE FROM reglages WHERE cle = ?').run(cle);
    this.base.exec('PRAGMA secure_delete = OFF; PRAGMA wal_checkpoint(TRUNCATE);');
  }

  ecrireReglage(cle: string, valeur: string): void {
    this.requete('INSERT OR REPLACE INTO reglages (cle, valeur) VALUES (?, ?)').run(cle, valeur);
  }
}

/** Écrit plusieurs fois dans la même transaction, un document n'a changé qu'une fois pour qui le suit. */
function parDocument(changements: readonly Changement[]): Changement[] {
  const reunis = new Map<string, Changement>();
  for (const changement of changements) {
    const cle = `${changement.collection}/${changement.id}`;
    const { avant } = reunis.get(cle) ?? changement;
    // À la place de son dernier état : les versions se suivent.
    reunis.delete(cle);
    reunis.set(cle, { ...changement, avant });
  }
  return [...reunis.values()];
}

const clesDe = (champs: Champs) =>
  CHAMPS_CLES.map((c) => (typeof champs[c] === 'string' ? champs[c] : null));

/** Ce que les index savent des filtres, et ce qui reste à lire dans les documents. */
function conditions(collection: string, filtres: readonly Filtre[] = []) {
  const ou = ['collection = ?'];
  const valeurs: SQLInputValue[] = [collection];
  const reste: Filtre[] = [];
  const cles = filtres.map((filtre) => [filtre, clesAttendues(filtre)] as const);
  const precis = cles.some(([[champ], attendues]) => attendues && champ !== 'groupeId');
  for (const [filtre, attendues] of cles) {
    if (!attendues) reste.push(filtre);
    else {
      const [champ] = filtre;
      // « + » détourne de son index : les fiches d'un membre ne se cherchent pas parmi toutes celles du groupe.
      const colonne = precis && champ === 'groupeId' ? `+${champ}` : champ;
      ou.push(`${colonne} IN (${attendues.map(() => '?').join(', ')})`);
      valeurs.push(...attendues);
    }
  }
  return { ou: ou.join(' AND '), valeurs, reste };
}

const garde = ({ data }: Ligne, reste: readonly Filtre[]) =>
  !reste.length || correspond(JSON.parse(data) as Champs, reste);

/** Les textes qu'un filtre attend d'un champ indexé ; `null` : l'index ne peut pas répondre. */
function clesAttendues([champ, operateur, valeur]: Filtre): string[] | null {
  if (!CHAMPS_CLES.includes(champ as ChampCle) || operateur === '>=') return null;
  const valeurs: unknown[] = operateur === 'in' ? (valeur as unknown[]) : [valeur];
  return valeurs.every((v) => typeof v === 'string') ? valeurs : null;
}

/** `orderBy` : des champs, seuls ou suivis de leur sens, `["date", "desc"]` ; sans le champ, le document n’est pas rendu. */
function trier(lignes: Ligne[], orderBy: readonly unknown[]): Ligne[] {
  const champs = orderBy.map((o) => (Array.isArray(o) ? o : [o]) as [string, string?]);
  const lues = lignes
    .map((ligne) => ({ ligne, data: JSON.parse(ligne.data) as Champs }))
    .filter(({ data }) => champs.every(([champ]) => lireChemin(data, champ) !== undefined));
  lues.sort((a, b) => {
    for (const [champ, sens] of champs) {
      const ecart = comparer(lireChemin(a.data, champ), lireChemin(b.data, champ));
      if (ecart) return sens === 'desc' ? -ecart : ecart;
    }
    return 0;
  });
  return lues.map((l) => l.ligne);
}
