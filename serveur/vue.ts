import type { SpecListe } from '../commun/regles/documents.ts';
import type { Appelant } from './appelant.ts';
import { estVoilee, partVisible } from './droits.ts';
import { texteDocument, type Magasin } from './magasin.ts';

/** La liste en JSON, avec ce que cette personne peut voir de chaque document. */
export function chercherVisible(magasin: Magasin, qui: Appelant, spec: SpecListe): string {
  if (!estVoilee(spec.collection)) return magasin.chercherTexte(spec);
  const textes = magasin.chercher(spec).map(({ id, version = 0, data }) => {
    return texteDocument(id, version, JSON.stringify(partVisible(qui, spec.collection, data)));
  });
  return `[${textes.join(',')}]`;
}
