// Un versement dont la réponse s'est perdue revient avec la même clé : il ne compte qu'une fois.
import { isDeepStrictEqual } from 'node:util';
import type { Champs } from '../commun/src/lib/regles/documents.ts';
import { texte } from './lecture.ts';
import type { Magasin } from './magasin.ts';
import { illisible, Refus } from './refus.ts';

/** Aucun droit n'ouvre cette collection : elle n'appartient qu'au serveur. */
const COLLECTION = 'envoisArgent';

/**
 * Fait `travail` au premier envoi qui porte cette clé, dans une transaction ; rend `null` aux
 * suivants, dont le travail est déjà fait. `sujet` est l'id de la fiche que l'argent touche.
 */
export function uneFois<T>(
  magasin: Magasin,
  sujet: string,
  corps: Champs,
  travail: () => T,
): T | null {
  const envoiId = texte(corps, 'envoiId');
  if (!/^[\w-]{8,64}$/.test(envoiId)) throw illisible();
  const id = `${sujet}_${envoiId}`;
  return magasin.transaction(() => {
    const deja = magasin.champs(COLLECTION, id);
    if (deja) {
      if (isDeepStrictEqual(JSON.parse(texte(deja, 'corps')), corps)) return null;
      throw new Refus(409, 'envoi-different', 'Cet envoi a déjà servi : recommencez la saisie.');
    }
    const resultat = travail();
    const data = { corps: JSON.stringify(corps) };
    magasin.ecrire([{ collection: COLLECTION, id, type: 'set', creer: true, data }]);
    return resultat;
  });
}
