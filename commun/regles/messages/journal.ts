// Le journal d'activité : ses types de lignes, la portée des envois, son filtre.
import type { NomIcone } from '../application/noms-icones.ts';
import { moisCle } from '../mois/cles-mois.ts';
import { lireMoment } from '../mois/dates-fr.ts';
import type { LigneJournal } from '../enregistrements.ts';
import { MOIS } from '../mois/mois.ts';
import { normaliserRecherche } from '../textes/recherche.ts';
import { dateJuste } from '../mois/heure-juste.ts';

export type TypeJournal = 'ajout' | 'suppression' | 'validation' | 'notification' | 'modification';

export interface DescriptionTypeJournal {
  lib: string;
  pluriel: string;
  etiquette: string;
  icone: NomIcone;
  pastille: string;
}

/**
 * The Record type makes the compiler demand one entry per log type, so a new type cannot be added
 * without its labels, icon and colours.
 */
export const TYPES_JOURNAL: Readonly<Record<TypeJournal, DescriptionTypeJournal>> = {
  ajout: {
    lib: 'Ajout',
    pluriel: 'Ajouts',
    etiquette: 'vert',
    icone: 'plus',
    pastille: 'vert',
  },
  suppression: {
    lib: 'Suppression',
    pluriel: 'Suppressions',
    etiquette: 'rouge',
    icone: 'trash',
    pastille: 'rouge',
  },
  validation: {
    lib: 'Validation',
    pluriel: 'Validations',
    etiquette: 'violet',
    icone: 'check-circle',
    pastille: 'violet',
  },
  notification: {
    lib: 'Notification',
    pluriel: 'Notifications',
    etiquette: 'or',
    icone: 'send',
    pastille: 'or',
  },
  modification: {
    lib: 'Modification',
    pluriel: 'Modifications',
    etiquette: 'orange',
    icone: 'edit',
    pastille: 'bleu',
  },
};

/**
 * Also read when sent messages describe their recipients; that caller relies on the "groupe" entry
 * as its fallback.
 */
export const LIBELLES_PORTEE: Readonly<Record<string, string>> = {
  groupe: 'envoi groupé',
  selection: 'sélection',
  individuel: 'individuel',
};

/** À qui est allée une notification : « sélection · 12 membres ». */
export function textePortee(ligne: LigneJournal): string {
  // Other log types have no recipients to describe, so they give an empty string even when a scope
  // is set.
  if (ligne.type !== 'notification' || !ligne.portee) return '';
  const cible = ligne.portee === 'individuel' && ligne.cible ? ` · à ${ligne.cible.nom ?? ''}` : '';
  // A count of 0 or 1 is not shown; an absent count becomes NaN, which fails the comparison too.
  const nb = Number(ligne.nb) > 1 ? ` · ${ligne.nb} membres` : '';
  // A scope without a label is shown as stored.
  return (LIBELLES_PORTEE[ligne.portee] ?? ligne.portee) + cible + nb;
}

export interface FiltreJournal {
  groupeId: string;
  /** AAAA-MM */
  mois: string;
  type?: string | null;
  recherche?: string;
}

export interface LigneDatee {
  e: LigneJournal;
  d: Date;
}

/** Les lignes du mois, la plus récente d'abord ; la recherche vaut pour la phrase entière. */
export function filtrerJournal(
  lignes: readonly LigneJournal[],
  { groupeId, mois, type, recherche }: FiltreJournal,
): LigneDatee[] {
  const cherche = normaliserRecherche(recherche);
  const retenues: LigneDatee[] = [];
  for (const e of lignes) {
    // A row without a group belongs to every group's log. Ids are compared as strings, so 7 and
    // "7" match.
    if (e.groupeId && String(e.groupeId) !== String(groupeId)) continue;
    if (type && e.type !== type) continue;
    // The device's own time serves only when the main timestamp cannot be read; a row with neither
    // is dropped below.
    const d = lireMoment(e.le) ?? lireMoment(e.leLocal);
    if (!d || moisCle(d) !== mois) continue;
    // join turns absent fields into empty strings. The search must appear as one run in this text,
    // so "sow aida" does not find "Aïda Sow".
    const texte = [e.texte, e.parNom, e.cible?.nom].join(' ');
    if (cherche && !normaliserRecherche(texte).includes(cherche)) continue;
    retenues.push({ e, d });
  }
  // Sorting touches only the new array, so the caller's list keeps its order.
  return retenues.sort((a, b) => b.d.getTime() - a.d.getTime());
}

/** Le mois courant, puis les onze d'avant. */
export function douzeDerniersMois(maintenant = dateJuste()): { v: string; l: string }[] {
  return MOIS.map((_, recul) => {
    // The first of the month exists in every month, and a negative month index rolls into the
    // previous year: March 2026 minus 11 is index -9, April 2025.
    const mois = new Date(maintenant.getFullYear(), maintenant.getMonth() - recul, 1);
    return { v: moisCle(mois), l: `${MOIS[mois.getMonth()]} ${mois.getFullYear()}` };
  });
}
