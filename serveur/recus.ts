// Ce que deviennent les reçus sans que personne n'y touche.
import { sommeMontants } from '../commun/regles/argent/ecritures.ts';
import type { Recu } from '../commun/regles/argent/recus.ts';
import type { Champs, OperationEcriture } from '../commun/regles/documents.ts';
import type { Outils } from './fonction.ts';
import type { Changement, Magasin } from './magasin.ts';

/** Le délai a tenu lieu de réponse. */
export const VALIDE_SANS_REPONSE = { statut: 'confirme', auto: true } as const;

export const estEchu = ({ expireMs }: Recu, maintenant: number): boolean =>
  !!expireMs && maintenant > expireMs;

const EN_ATTENTE = `collection = 'recus' AND json_extract(data, '$.statut') = 'attente'`;
const EXPIRE = `json_extract(data, '$.expireMs')`;

/** À appeler chaque minute : valide les reçus restés sans réponse. */
export function validerRecusEchus({ magasin, horloge }: Pick<Outils, 'magasin' | 'horloge'>): void {
  // L'index ne tient que les reçus en attente : des années de reçus n'y pèsent rien.
  magasin.base.exec(
    `CREATE INDEX IF NOT EXISTS recus_en_attente ON documents (${EXPIRE}) WHERE ${EN_ATTENTE}`,
  );
  const echus = magasin
    .requete(
      // Nommé : la base lui préférerait celui de tous les reçus.
      `SELECT id FROM documents INDEXED BY recus_en_attente WHERE ${EN_ATTENTE} AND ${EXPIRE} < ?`,
    )
    .all(horloge.maintenant()) as { id: string }[];
  if (!echus.length) return;
  magasin.ecrire(
    echus.map(({ id }): OperationEcriture => ({
      collection: 'recus',
      id,
      type: 'update',
      data: VALIDE_SANS_REPONSE,
    })),
  );
}

/** Retire de la caisse ce que liste ce reçu ; un mois payé de nouveau depuis n'y est pas. */
export function annulerCotisations(magasin: Magasin, recu: Recu): void {
  const ids = (recu.lignes ?? []).map(({ cotisationId }) => cotisationId ?? '');
  const siennes = ids.filter((id) => magasin.champs('cotisations', id)?.['recuId'] === recu.id);
  magasin.ecrire(
    siennes.map((id): OperationEcriture => ({ collection: 'cotisations', id, type: 'delete' })),
  );
}

/** Un versement annulé quitte son reçu : le membre ne confirme que ce qui reste compté. */
export function retirerDesRecus(magasin: Magasin, changements: readonly Changement[]): void {
  const annulees = changements.filter((c) => c.collection === 'cotisations' && !c.apres);
  for (const { id, avant } of annulees) {
    const recuId = avant?.['recuId'];
    const recu = typeof recuId === 'string' && (magasin.champs('recus', recuId) as Recu | null);
    // Annulé en entier, il garde ce qu'il disait.
    if (!recu || recu.statut === 'annule') continue;
    const lignes = (recu.lignes ?? []).filter((ligne) => ligne.cotisationId !== id);
    const data: Champs = lignes.length
      ? { lignes, total: sommeMontants(lignes) }
      : { statut: 'annule' };
    magasin.ecrire([{ collection: 'recus', id: String(recuId), type: 'update', data }]);
  }
}
