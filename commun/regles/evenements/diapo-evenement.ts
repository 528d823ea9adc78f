// Un événement à venir, tel que le tableau de bord l'annonce.
import { totalContributions } from '../argent/montants.ts';
import type { Evenement, Membre } from '../enregistrements.ts';
import { dateLocale, joursAvant } from '../mois/mois.ts';
import { effectifEvenement, nbParticipants } from './evenements.ts';
import { dateJuste } from '../mois/heure-juste.ts';

/**
 * Derived from the function's return value, so a field added there reaches this type too.
 */
export type DiapoEvenement = ReturnType<typeof diapoEvenement>;

export function diapoEvenement(
  evenement: Evenement,
  membres: readonly Pick<Membre, 'id'>[],
  maintenant = dateJuste(),
) {
  const jours = joursAvant(evenement, maintenant);
  // Day 30 still counts as under way; day 31 is the first shown as upcoming.
  const enCours = jours <= 30;
  const nb = nbParticipants(evenement);
  const effectif = effectifEvenement(evenement, membres);
  // Zero days is falsy, which selects the "today" wording. An empty headcount gives 0 % instead of
  // dividing by zero; 7 participants out of 12 give 58.
  return {
    e: evenement,
    jours,
    enCours,
    tag: enCours ? 'En cours' : 'À venir',
    jourJ: jours ? `Jour J \u2212 ${jours}` : "Jour J — c'est aujourd'hui\u00a0!",
    nb,
    effectif,
    pct: effectif ? Math.round((nb / effectif) * 100) : 0,
    recu: totalContributions(evenement),
    date: dateLocale(evenement.date),
  };
}
