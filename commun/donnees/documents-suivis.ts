import type { DocumentBrut } from '@commun/regles/documents';

/** Ordre des ids par points de code, celui du serveur ; `<` seul rangerait mal les emojis. */
export function comparerIds(a: string, b: string): number {
  const fin = Math.min(a.length, b.length);
  for (let i = 0; i < fin; i++) {
    const x = a.charCodeAt(i);
    const y = b.charCodeAt(i);
    if (x !== y) return rang(x) - rang(y);
  }
  return a.length - b.length;
}

// Les demi-codets (D800 à DFFF) appartiennent aux caractères qui viennent après tous les autres.
function rang(codet: number): number {
  return codet >= 0xd800 && codet <= 0xdfff ? codet + 0x10000 : codet;
}

/** Les documents d'une réponse entière, un par id, dans l'ordre des ids. */
export function ranger(docs: DocumentBrut[]): DocumentBrut[] {
  return [...new Map(docs.map((d) => [d.id, d])).values()].sort((a, b) => comparerIds(a.id, b.id));
}

/** La liste après des changements ; la même liste quand rien n'a changé. */
export function fusionner(
  liste: DocumentBrut[],
  changes: DocumentBrut[],
  supprimes: string[],
): DocumentBrut[] {
  let suite: DocumentBrut[] | null = null;
  const remplacer = (id: string, doc: DocumentBrut | null) => {
    const place = placeDe(suite ?? liste, id);
    const ancien = (suite ?? liste)[place];
    const present = ancien?.id === id;
    if (doc ? present && memeDocument(ancien, doc) : !present) return;
    suite ??= liste.slice();
    suite.splice(place, present ? 1 : 0, ...(doc ? [doc] : []));
  };
  for (const id of supprimes) remplacer(id, null);
  for (const doc of changes) remplacer(doc.id, doc.exists ? doc : null);
  return suite ?? liste;
}

/** Ce qui mène d'une liste à une autre ; `fusionner` refait le chemin. */
export interface Ecart {
  docs: DocumentBrut[];
  suppr: string[];
}

/** L'écart entre deux listes rangées, `null` s'il touche plus de `max` documents. */
export function ecart(avant: DocumentBrut[], apres: DocumentBrut[], max: number): Ecart | null {
  const docs: DocumentBrut[] = [];
  const suppr: string[] = [];
  let place = 0;
  for (const doc of apres) {
    // Presque tous sont les mêmes objets : leurs ids ne se comparent qu'autour d'un changement.
    while (avant[place] !== doc && place < avant.length) {
      const ordre = comparerIds(avant[place]!.id, doc.id);
      if (ordre > 0) break;
      if (ordre < 0) suppr.push(avant[place]!.id);
      place++;
    }
    if (avant[place] === doc) place++;
    else docs.push(doc);
    if (docs.length + suppr.length > max) return null;
  }
  for (; place < avant.length; place++) suppr.push(avant[place]!.id);
  return docs.length + suppr.length > max ? null : { docs, suppr };
}

/** Celle du dernier changement que la liste connaît ; 0 quand elle est vide. */
export function derniereVersion(liste: DocumentBrut[]): number {
  return liste.reduce((derniere, { version = 0 }) => Math.max(derniere, version), 0);
}

export function estRangee(liste: DocumentBrut[]): boolean {
  return liste.every((d, i) => i === 0 || comparerIds(liste[i - 1]!.id, d.id) < 0);
}

/** Place de l'id dans une liste rangée, ou celle où l'insérer. */
function placeDe(liste: DocumentBrut[], id: string): number {
  let debut = 0;
  let fin = liste.length;
  while (debut < fin) {
    const milieu = (debut + fin) >>> 1;
    if (comparerIds(liste[milieu]!.id, id) < 0) debut = milieu + 1;
    else fin = milieu;
  }
  return debut;
}

function memeDocument(a: DocumentBrut, b: DocumentBrut): boolean {
  return a.version === b.version && JSON.stringify(a.data) === JSON.stringify(b.data);
}
