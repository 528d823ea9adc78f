// Ce qu'une personne écrit porte son nom : les autres lisent ce texte, pas l'id qui l'accompagne.
import type { Champs } from '../commun/src/lib/regles/documents.ts';
import type { Appelant } from './appelant.ts';
import { empreinte, estFiche } from './champs.ts';
import type { Changement } from './magasin.ts';

const SIGNATURES = new Map<string, (qui: Appelant) => Champs>([
  ['cotisations', ({ nom }) => ({ tresorier: nom })],
  ['entrees', ({ nom }) => ({ parNom: nom })],
  ['messagesEnvoyes', ({ nom }) => ({ parNom: nom })],
  ['journal', ({ nom, role }) => ({ parNom: nom, parRole: role })],
]);

/** Met le nom de sa fiche à la place de celui que l'appareil a envoyé. */
export function signer(qui: Appelant, changement: Changement): void {
  const { collection, avant, apres } = changement;
  if (!apres) return;
  if (collection === 'evenements') {
    const contributions = signerParticipations(qui, avant?.['contributions'], apres);
    if (contributions) changement.apres = { ...apres, contributions };
  } else if (!avant) {
    const signature = SIGNATURES.get(collection)?.(qui) ?? {};
    changement.apres = { ...apres, ...nommes(apres, signature) };
  }
}

/** Qui n'a pas donné de nom n'en prend pas un autre. */
const nommes = (fiche: Champs, signature: Champs): Champs =>
  Object.fromEntries(Object.entries(signature).filter(([champ]) => fiche[champ]));

function signerParticipations(qui: Appelant, avant: unknown, apres: Champs): unknown[] | null {
  const recues = apres['contributions'];
  if (!Array.isArray(recues)) return null;
  const deja = new Set(Array.isArray(avant) ? avant.map(empreinte) : []);
  const gardees = recues.filter((recue) => deja.has(empreinte(recue)));
  const ids = new Set(gardees.filter(estFiche).map(({ id }) => id));
  return recues.flatMap((recue: unknown) => {
    if (deja.has(empreinte(recue)) || !estFiche(recue)) return [recue];
    // Renvoyée après une réponse perdue, elle ne ressemble plus tout à fait à celle qui est gardée.
    if (recue['id'] && ids.has(recue['id'])) return [];
    return [{ ...recue, ...nommes(recue, { tresorier: qui.nom }) }];
  });
}
