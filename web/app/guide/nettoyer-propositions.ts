/*
 * Turns whatever the assistant sent, of unknown shape, into at most five typed proposals ready to
 * show. Each entry is seen as a key/value object and read field by field through helpers that
 * answer '' or NaN for a wrong type; lire then drops the whole entry when a check fails.
 */
import { MOIS } from '@commun/regles/mois/mois';
import type { PropositionTuvo } from './proposition-tuvo';

const MAX_PROPOSITIONS = 5;

/** Les saisies que l'assistant propose : ce qui est abîmé, ou se contredit, ne se montre pas. */
export function nettoyerPropositions(recues: unknown): PropositionTuvo[] {
  if (!Array.isArray(recues)) return [];
  // The cut comes before the reading: a bad entry among the first five is not replaced by the
  // sixth. A null from lire becomes [], which flatMap removes.
  return recues.slice(0, MAX_PROPOSITIONS).flatMap((recue) => lire(champs(recue)) ?? []);
}

type Champs = Record<string, unknown>;
const champs = (valeur: unknown): Champs =>
  (valeur && typeof valeur === 'object' ? valeur : {}) as Champs;

function lire(c: Champs): PropositionTuvo | null {
  // Infinity leaves the string whole, so '2025-03-01T10:00' fails the pattern instead of being cut
  // into a match.
  const date = texte(c['date'], Infinity);
  if (!/^\d{4}-\d{2}-\d{2}$/.test(date)) return null;
  if (c['type'] === 'depense') {
    const [motif, categorie] = [texte(c['motif'], 80), texte(c['categorie'], 40)];
    const montant = entier(c['montant']);
    const complete = motif && categorie && montant > 0;
    return complete ? { type: 'depense', motif, montant, categorie, date } : null;
  }
  const pour = {
    membreId: texte(c['membreId'], 128),
    nom: texte(c['nom'], 120),
    matricule: texte(c['matricule'], 30),
    annee: entier(c['annee']),
    mode: texte(c['mode'], 40),
    date,
  };
  // Written as !(x > 2000) so that NaN is refused too.
  if (!pour.membreId || !pour.mode || !(pour.annee > 2000)) return null;
  if (c['type'] === 'carte') {
    const montant = entier(c['montant']);
    return montant > 0 ? { type: 'carte', ...pour, montant } : null;
  }
  if (c['type'] !== 'cotisation') return null;
  const mois = [...new Set(liste(c['mois']))].filter(estMois);
  const montantParMois = entier(c['montantParMois']);
  // Two distinct months at 2000 give 4000; an announced 6000 drops the entry, a missing total
  // (NaN) lets it through.
  const total = mois.length * montantParMois;
  const annonce = entier(c['total']);
  // Le bouton montre le total, le formulaire enregistre les mois : ils doivent dire la même somme.
  if (!(total > 0) || (!Number.isNaN(annonce) && annonce !== total)) return null;
  return { type: 'cotisation', ...pour, mois, montantParMois, total };
}

const estMois = (nom: unknown): nom is string => MOIS.some((mois) => mois === nom);
const liste = (valeur: unknown): unknown[] => (Array.isArray(valeur) ? valeur : []);
const texte = (valeur: unknown, limite: number): string =>
  typeof valeur === 'string' ? valeur.slice(0, limite) : '';
const entier = (valeur: unknown): number =>
  typeof valeur === 'number' && Number.isFinite(valeur) ? Math.round(valeur) : NaN;
