import type { Champs, SpecListe } from '../commun/regles/documents.ts';
import type { Appelant } from './appelant.ts';
import { estVoilee, partVisible } from './droits.ts';
import { texteDocument, type Ligne, type Magasin } from './magasin.ts';

/** Un document en JSON, avec ce que cette personne peut en voir. */
export function texteVisible(
  qui: Appelant,
  collection: string,
  { id, version, data }: Ligne,
): string {
  if (!estVoilee(collection)) return texteDocument(id, version, data);
  const vus = partVisible(qui, collection, JSON.parse(data) as Champs);
  return texteDocument(id, version, JSON.stringify(vus));
}

/** La liste en JSON, de même. */
export function chercherVisible(magasin: Magasin, qui: Appelant, spec: SpecListe): string {
  const textes = magasin.lignes(spec).map((ligne) => texteVisible(qui, spec.collection, ligne));
  return `[${textes.join(',')}]`;
}
