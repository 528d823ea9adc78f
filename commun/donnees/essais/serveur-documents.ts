/*
 * Keeps documents in one map and plays the server's part in write tests, with failures that can be
 * placed on a chosen batch. Reads, queries and writes share that map, and a write runs all its
 * checks before touching it, so a refused batch leaves no partial result. Calls on paths other
 * than the two reading ones are logged as alerts and get a configurable answer.
 */
import { signal } from '@angular/core';
import type {
  Champs,
  DocAvecId,
  DocumentBrut,
  OperationEcriture,
  Precondition,
  SpecListe,
} from '@commun/regles/documents';
import type { ClientDonnees } from '../client-donnees';
import { ErreurApi, erreurReseau } from '../erreur-api';

/**
 * Two of these look alike to the caller but not in the map: coupure fails before anything is
 * written, reponse-perdue after everything is.
 */
type Panne = 'coupure' | 'reponse-perdue' | 'refus';

/**
 * Les documents d'un serveur, sans réseau : lots entiers ou rien, versions, ids déjà pris. À donner
 * en `ClientDonnees` ; `pannes` dit ce que subit le n-ième lot écrit, `alertes` garde les autres appels.
 * Awa seule y a des droits : ce qu'envoie un autre compte, ou personne, est refusé.
 */
export class ServeurDocuments {
  private readonly docs = new Map<string, DocumentBrut & { collection: string }>();
  readonly session = signal<{ uid: string } | null>({ uid: 'awa' });
  readonly lots: number[] = [];
  readonly alertes: Champs[] = [];
  pannes: Record<number, Panne> = {};
  reponseAlerte: Champs | Error = { notifies: 1 };

  readonly lire = async (collection: string, id: string): Promise<DocumentBrut> => {
    await Promise.resolve();
    const doc = this.docs.get(`${collection}/${id}`);
    // The data is cloned, so a caller that changes what it read does not alter the stored
    // document.
    return doc ? { ...doc, data: structuredClone(doc.data) } : { id, exists: false, data: {} };
  };

  readonly ecrire = async (
    ops: readonly OperationEcriture[],
    preconditions: Precondition[] = [],
  ): Promise<void> => {
    // push returns the new length, so batches are numbered from 1: pannes = { 2: 'coupure' } hits
    // the second. Failed batches count too.
    const panne = this.pannes[this.lots.push(ops.length)];
    await Promise.resolve();
    if (panne === 'coupure') throw erreurReseau();
    if (panne === 'refus' || !this.permis()) throw new ErreurApi('permission-denied', 'Non', 403);
    // A missing document has version 0, so a precondition of 0 means it must not exist yet, and a
    // stored one starts at 1.
    const version = ({ collection, id }: { collection: string; id: string }) =>
      this.docs.get(`${collection}/${id}`)?.version ?? 0;
    if (preconditions.some((p) => version(p) !== p.version))
      throw new ErreurApi('aborted', 'Changé', 409);
    if (ops.some((op) => op.creer && version(op)))
      throw new ErreurApi('already-exists', 'Déjà', 409);
    for (const op of ops) this.poser(op, version(op) + 1);
    // The other two failures have already thrown, so only the lost answer gets here, with the
    // batch in place.
    if (panne) throw erreurReseau();
  };

  readonly appel = (async (_methode: string, chemin: string, corps: Champs) => {
    if (chemin === '/api/bd/get')
      return this.lire(String(corps['collection']), String(corps['id']));
    if (chemin === '/api/bd/requete')
      return { docs: await this.requete(corps as unknown as SpecListe) };
    await Promise.resolve();
    if (!this.permis()) throw new ErreurApi('permission-denied', 'Non', 403);
    // Logged before the configured error is thrown, so a failed alert still shows as sent.
    this.alertes.push(corps);
    if (this.reponseAlerte instanceof Error) throw this.reponseAlerte;
    return this.reponseAlerte;
  }) as ClientDonnees['appel'];

  /**
   * The middle item of a filter, its operator, is not read: each filter is an equality test.
   */
  readonly requete = async ({ collection, filtres = [] }: SpecListe): Promise<DocumentBrut[]> => {
    await Promise.resolve();
    return [...this.docs.values()].filter(
      (doc) =>
        doc.collection === collection &&
        filtres.every(([champ, , valeur]) => doc.data[champ] === valeur),
    );
  };

  readonly horsLigne = () => false;

  /** Les documents d'une collection, comme un écran les lit. */
  de(collection: string): DocAvecId[] {
    return [...this.docs.values()]
      .filter((doc) => doc.collection === collection)
      .map(({ id, data }) => ({ ...data, id }));
  }

  private permis(): boolean {
    return this.session()?.uid === 'awa';
  }

  private poser({ collection, id, type, data = {} }: OperationEcriture, version: number): void {
    const cle = `${collection}/${id}`;
    if (type === 'delete') return void this.docs.delete(cle);
    // An update starts from a copy of the stored fields, a set from nothing, so a set drops the
    // fields it does not name.
    const champs = type === 'update' ? structuredClone(this.docs.get(cle)?.data ?? {}) : {};
    for (const [chemin, valeur] of Object.entries(data)) {
      const noms = chemin.split('.');
      const dernier = noms.pop()!;
      // Walks a dotted path and creates the missing levels: 'a.b' with 5 gives { a: { b: 5 } } and
      // keeps the neighbours of b during an update.
      const fiche = noms.reduce((f, nom) => (f[nom] ??= {}) as Champs, champs);
      fiche[dernier] = valeur;
    }
    this.docs.set(cle, { collection, id, exists: true, version, data: champs });
  }
}
