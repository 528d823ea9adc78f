// Le calendrier des événements : sa grille, du lundi au dimanche, et le passage d'un mois à l'autre.
import { evenementsAVenir } from '../evenements/echeances.ts';
import type { Evenement } from '../enregistrements.ts';
import { dateLocale, MOIS, dateIso } from './mois.ts';
import { dateJuste } from './heure-juste.ts';

export interface CaseCalendrier<E = Evenement> {
  date: Date;
  iso: string;
  jour: number;
  /** Jour du mois d'avant ou d'après. */
  hors: boolean;
  auj: boolean;
  evts: E[];
}

export interface MoisCalendrier<E = Evenement> {
  cases: CaseCalendrier<E>[];
  /** Les événements du mois, le plus proche d'abord. */
  duMois: E[];
  /** « Avril 2025 » */
  titre: string;
}

/** `mois` va de 0 à 11. */
export function calendrierDuMois<E extends Pick<Evenement, 'date'>>(
  annee: number,
  mois: number,
  evenements: readonly E[],
  maintenant = dateJuste(),
): MoisCalendrier<E> {
  const datesDuMois = evenements
    .map((e) => ({ e, date: dateLocale(e.date) }))
    .filter(({ date }) => date.getFullYear() === annee && date.getMonth() === mois);
  const aujourdhui = dateIso(maintenant);
  const avant = (new Date(annee, mois, 1).getDay() + 6) % 7;
  const jours = new Date(annee, mois + 1, 0).getDate();
  const cases = Array.from({ length: Math.ceil((avant + jours) / 7) * 7 }, (_, i) => {
    const date = new Date(annee, mois, 1 - avant + i);
    const iso = dateIso(date);
    const jour = date.getDate();
    const hors = date.getMonth() !== mois;
    const evts = hors ? [] : datesDuMois.filter((d) => d.date.getDate() === jour).map(({ e }) => e);
    return { date, iso, jour, hors, auj: iso === aujourdhui, evts };
  });
  const duMois = [...datesDuMois]
    .sort((a, b) => a.date.getTime() - b.date.getTime())
    .map(({ e }) => e);
  return { cases, duMois, titre: `${MOIS[mois]} ${annee}` };
}

export function moisDecale(
  annee: number,
  mois: number,
  annees: number,
  plusMois: number,
): { annee: number; mois: number } {
  const date = new Date(annee + annees, mois + plusMois, 1);
  return { annee: date.getFullYear(), mois: date.getMonth() };
}

/** Celui qui suit l'événement mis en avant ; après le dernier, le premier. */
export function evenementSuivant<E extends Pick<Evenement, 'id' | 'date'>>(
  evenements: readonly E[],
  id: string | null | undefined,
  maintenant = dateJuste(),
): E | null {
  const aVenir = evenementsAVenir(evenements, maintenant);
  const rang = aVenir.findIndex((e) => String(e.id) === String(id));
  return aVenir[(rang + 1) % aVenir.length] ?? null;
}
