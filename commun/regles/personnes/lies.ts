// Les familles : un membre peut payer pour d'autres, les ids de ceux-ci sont dans ses `lies`.
import type { Membre } from '../enregistrements.ts';
import { nomComplet } from './noms.ts';

interface Familles {
  parId: Map<string, Membre>;
  parents: Map<string, Membre>;
}

// Rangé par liste, qui ne change jamais en place : les pages demandent la famille de chaque membre.
const index = new WeakMap<readonly Membre[], Familles>();

function familles(membres: readonly Membre[]): Familles {
  let f = index.get(membres);
  if (!f) {
    f = { parId: new Map(), parents: new Map() };
    for (const m of membres) {
      const id = String(m.id);
      if (!f.parId.has(id)) f.parId.set(id, m);
      if (m.supprime) continue;
      for (const lie of (m.lies ?? []).map(String)) {
        if (lie !== id && !f.parents.has(lie)) f.parents.set(lie, m);
      }
    }
    index.set(membres, f);
  }
  return f;
}

/** Les personnes pour qui ce membre paie, dans l'ordre de sa fiche. */
export function liesDe<M extends Membre>(
  membre: Pick<Membre, 'lies'> | null | undefined,
  membres: readonly M[],
): M[] {
  if (!membre?.lies?.length) return [];
  const { parId } = familles(membres);
  return membre.lies.flatMap((id) => {
    const lie = parId.get(String(id)) as M | undefined;
    return lie && !lie.supprime ? [lie] : [];
  });
}

/** Le membre qui paie pour celui-ci. */
export function parentDe<M extends Membre>(
  membre: Pick<Membre, 'id'> | null | undefined,
  membres: readonly M[],
): M | null {
  return membre ? ((familles(membres).parents.get(String(membre.id)) as M) ?? null) : null;
}

/** Les membres que `idParent` peut encore prendre à sa charge. */
export function candidatsLies<M extends Membre>(
  idParent: string | null | undefined,
  choisis: readonly string[],
  membres: readonly M[],
  avecSuperviseurs = false,
): M[] {
  const parent = String(idParent ?? '');
  const exclus = new Set([parent, ...choisis.map(String)]);
  const ordre = new Intl.Collator('fr');
  return membres
    .filter((m) => {
      const profil = m.profil || 'membre';
      if (profil !== 'membre' && !(avecSuperviseurs && profil === 'superviseur')) return false;
      if (exclus.has(String(m.id)) || liesDe(m, membres).length) return false;
      const sien = parentDe(m, membres);
      return !sien || String(sien.id) === parent;
    })
    .map((m) => ({ m, nom: nomComplet(m) }))
    .sort((a, b) => ordre.compare(a.nom, b.nom))
    .map(({ m }) => m);
}
