// Les adresses de notification d'un appareil s'effacent quand une personne n'y est plus connectée :
// prêté ou perdu, il montrerait encore ses montants.
import { NOMS_MAX } from './bornes.ts';
import type { Magasin } from './magasin.ts';
import { Refus } from './refus.ts';

export class AdressesPush {
  readonly #magasin: Magasin;
  /** Les comptes dont une connexion vient de finir. */
  readonly #finis = new Set<string>();

  constructor(magasin: Magasin) {
    this.#magasin = magasin;
    magasin.base.exec(
      `CREATE TABLE IF NOT EXISTS postes (
        s TEXT, appareilId TEXT, PRIMARY KEY (s, appareilId)
      ) WITHOUT ROWID;
      CREATE INDEX IF NOT EXISTS postes_appareil ON postes (appareilId);`,
    );
  }

  /**
   * Retient d'où vient une connexion : quand elle finit, la fiche de l'appareil est déjà partie. Elle ne
   * se défait d'aucun des noms que son appareil s'est donnés : on la déconnecte par chacun. Un de trop se
   * refuse donc, au lieu d'en faire oublier un.
   */
  noterAppareil(s: string, appareilId: unknown): void {
    if (typeof appareilId !== 'string') return;
    this.#magasin.requete('INSERT OR REPLACE INTO postes VALUES (?, ?)').run(s, appareilId);
    const noms = this.#magasin.requete('SELECT count(*) AS total FROM postes WHERE s = ?').get(s);
    if (Number(noms?.['total']) <= NOMS_MAX) return;
    throw new Refus(
      429,
      'trop-d-appareils',
      'Trop d’appareils pour une connexion : reconnectez-vous',
    );
  }

  /**
   * Les noms d'un appareil partent avec la dernière des connexions qu'il a ouvertes l'une par l'autre. Il
   * en finit parfois des milliers ensemble : ils se cherchent une fois, après elles.
   */
  surFin(uid: string): void {
    if (this.#finis.has(uid)) return;
    this.#finis.add(uid);
    Promise.resolve()
      .then(() => {
        this.#finis.delete(uid);
        this.#oublierFinies(uid);
      })
      // La prochaine fin de ce compte les retrouvera.
      .catch(() => undefined);
  }

  #oublierFinies(uid: string): void {
    // Un appareil déconnecté garde un instant pour l'apprendre : le serveur a pu fermer entre-temps.
    if (!this.#magasin.base.isOpen) return;
    this.#magasin
      .requete(
        `WITH
          finies AS (
            SELECT DISTINCT coalesce(l.premiere, c.s) AS premiere
            FROM connexions c LEFT JOIN lignees l ON l.s = c.s
            WHERE c.uid = ? AND c.revoqueeLe IS NOT NULL
          ),
          suites AS (
            SELECT premiere, premiere AS s FROM finies
            UNION SELECT l.premiere, l.s FROM finies JOIN lignees l ON l.premiere = finies.premiere
          )
        DELETE FROM postes WHERE s IN (
          SELECT s FROM suites WHERE premiere NOT IN (
            SELECT premiere FROM suites JOIN connexions c ON c.s = suites.s WHERE c.revoqueeLe IS NULL
          )
        )`,
      )
      .run(uid);
  }

  connexionsDe(appareilId: unknown): string[] {
    if (typeof appareilId !== 'string') return [];
    const lignes = this.#magasin.requete('SELECT s FROM postes WHERE appareilId = ?');
    return lignes.all(appareilId).map((poste) => poste['s'] as string);
  }

  /** La personne quitte son compte sur cet appareil. */
  quitter(uid: string, s: string): void {
    const postes = this.#magasin.requete('DELETE FROM postes WHERE s = ? RETURNING appareilId');
    for (const poste of postes.all(s)) this.effacer(uid, poste['appareilId']);
  }

  effacer(uid: unknown, appareilId: unknown): void {
    const siennes = this.#magasin.chercher({
      collection: 'jetonsPush',
      filtres: [
        ['uid', '==', uid],
        ['appareilId', '==', appareilId],
      ],
    });
    if (!siennes.length) return;
    this.#magasin.ecrire(
      siennes.map(({ id }) => ({ collection: 'jetonsPush', id, type: 'delete' })),
    );
  }
}
