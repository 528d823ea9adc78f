// Ce que deviennent les paiements par passerelle quand l'application du payeur n'est plus là pour finir.
import { msHorodatage } from '../../commun/regles/documents.ts';
import type { Outils } from '../fonction.ts';
import { changerStatut, confirmer, lirePaiement, parLien } from './reglement.ts';

/** Une page de paiement ne sert plus le lendemain. */
const ABANDON_MS = 86_400_000;
const EN_ATTENTE = `collection = 'paiements' AND json_extract(data, '$.statut') = 'en_attente'`;

/** À appeler chaque minute : prend l'argent accepté chez PayPal, et clôt les paiements abandonnés. */
export function finirPasserelles(outils: Pick<Outils, 'magasin' | 'boite' | 'horloge'>): void {
  const { magasin, horloge } = outils;
  // L'index ne tient que les paiements en attente : des années de paiements n'y pèsent rien.
  magasin.base.exec(
    `CREATE INDEX IF NOT EXISTS paiements_en_attente ON documents (id) WHERE ${EN_ATTENTE}`,
  );
  const ids = magasin.requete(`SELECT id FROM documents WHERE ${EN_ATTENTE}`).all() as {
    id: string;
  }[];
  for (const { id } of ids) {
    const paiement = lirePaiement(magasin, id);
    if (!paiement || parLien(paiement)) continue;
    if (paiement.accepteLe) confirmer(outils, paiement);
    else if (horloge.maintenant() - msHorodatage(paiement.creeLe) > ABANDON_MS) {
      changerStatut(magasin, id, 'echoue');
    }
  }
}
