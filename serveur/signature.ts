// Ce qu'une personne écrit porte son nom et l'heure du serveur : les autres lisent ces textes, pas l'id
// qui les accompagne.
import type { Champs } from '../commun/regles/documents.ts';
import type { Appelant } from './appelant.ts';
import { empreinte, estFiche } from './champs.ts';
import type { Changement } from './magasin.ts';

const SIGNATURES = new Map<string, (qui: Appelant, heure: Champs) => Champs>([
  ['cotisations', ({ nom }, heure) => ({ tresorier: nom, createdAt: heure })],
  ['entrees', ({ nom }, heure) => ({ parNom: nom, createdAt: heure })],
  ['depenses', (_, heure) => ({ createdAt: heure })],
  ['messagesEnvoyes', ({ nom }, heure) => ({ parNom: nom, le: heure })],
  ['journal', ({ nom, role }, heure) => ({ parNom: nom, parRole: role, le: heure })],
]);

/** Un message arrive au nom et sous le logo du groupe, quoi que l'appareil en ait dit. */
const ENTETES = new Map<string, (groupe: Champs) => Champs>([
  ['rappels', ({ nom = '' }) => ({ groupeNom: nom })],
  ['rappelsEnvois', ({ nom = '', logo = null }) => ({ groupeNom: nom, logo })],
]);

const groupesLus = new WeakMap<Appelant, Map<unknown, Champs>>();

/** Lu une fois par demande : un même lot écrit à des centaines de membres. */
function groupeDe(qui: Appelant, id: unknown): Champs {
  const lus = groupesLus.get(qui) ?? new Map<unknown, Champs>();
  groupesLus.set(qui, lus);
  const groupe = lus.get(id) ?? qui.document('groupes', String(id));
  lus.set(id, groupe);
  return groupe;
}

/** Met le nom de sa fiche, et l'heure qu'il est, à la place de ce que l'appareil a envoyé. */
export function signer(qui: Appelant, changement: Changement, maintenant: number): void {
  const { collection, avant, apres } = changement;
  if (!apres) return;
  if (collection === 'evenements') {
    const contributions = signerParticipations(qui, avant?.['contributions'], apres);
    if (contributions) changement.apres = { ...apres, contributions };
  } else if (!avant) {
    const signature = SIGNATURES.get(collection)?.(qui, { __ts: maintenant }) ?? {};
    const groupe = ENTETES.get(collection)?.(groupeDe(qui, apres['groupeId'])) ?? {};
    changement.apres = { ...apres, ...remplaces(apres, signature), ...groupe };
  }
}

/** Ce qui n'a pas été donné ne s'ajoute pas. */
const remplaces = (fiche: Champs, signature: Champs): Champs =>
  Object.fromEntries(Object.entries(signature).filter(([champ]) => fiche[champ]));

function signerParticipations(qui: Appelant, avant: unknown, apres: Champs): unknown[] | null {
  const recues = apres['contributions'];
  if (!Array.isArray(recues)) return null;
  const deja = new Set(Array.isArray(avant) ? avant.map(empreinte) : []);
  const gardees = new Set<unknown>(recues.filter((recue) => deja.has(empreinte(recue))));
  const ids = new Set([...gardees].filter(estFiche).map(({ id }) => id));
  return recues.flatMap((recue: unknown) => {
    if (gardees.has(recue) || !estFiche(recue)) return [recue];
    // Renvoyée après une réponse perdue, elle ne ressemble plus tout à fait à celle qui est gardée.
    if (recue['id'] && ids.has(recue['id'])) return [];
    return [{ ...recue, ...remplaces(recue, { tresorier: qui.nom }) }];
  });
}
