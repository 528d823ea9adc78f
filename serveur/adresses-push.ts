// Les adresses de notification d'un appareil s'effacent quand une personne n'y est plus connectée :
// prêté ou perdu, il montrerait encore ses montants.
import type { Magasin } from './magasin.ts';

export class AdressesPush {
  readonly #magasin: Magasin;

  constructor(magasin: Magasin) {
    this.#magasin = magasin;
    magasin.base.exec(
      `CREATE TABLE IF NOT EXISTS postes (
        s TEXT, appareilId TEXT, PRIMARY KEY (s, appareilId)
      ) WITHOUT ROWID`,
    );
  }

  /**
   * Retient d'où vient une connexion : quand elle finit, la fiche de l'appareil est déjà partie. Elle ne
   * se défait d'aucun des noms que son appareil s'est donnés : on la déconnecte par chacun.
   */
  noterAppareil(s: string, appareilId: unknown): void {
    if (typeof appareilId !== 'string') return;
    this.#magasin.requete('INSERT OR REPLACE INTO postes VALUES (?, ?)').run(s, appareilId);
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
