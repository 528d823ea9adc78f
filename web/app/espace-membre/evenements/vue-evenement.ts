import { contributionDuMembre, lireMontant } from '@commun/regles/argent/montants';
import type { Evenement } from '@commun/regles/enregistrements';
import type { ImagesEvenements } from '@commun/regles/evenements/affiches';
import { jourLimiteEvenement } from '@commun/regles/evenements/echeances';
import {
  LIBELLES_ETAT_EVENEMENT,
  couleurBarre,
  pourcentageVerse,
  resteAVerser,
} from '@commun/regles/evenements/evenements';
import { dateLocale, etatEvenement, joursAvant } from '@commun/regles/mois/mois';
import { badgeContribution } from '@commun/regles/personnes/statuts';

/** Une étiquette : les règles disent « orange » de ce qui est à moitié fait, que le membre voit en or. */
export const enOr = <S extends { couleur: string }>(statut: S): S => ({
  ...statut,
  couleur: statut.couleur === 'orange' ? 'or' : statut.couleur,
});

const COULEURS_ETAT = { 'en-cours': 'vert', 'a-venir': 'or', passe: '' } as const;

/** « Jour J − 8 », qui ne se coupe pas au bout de la ligne. */
export const jourJMoins = (jours: number): string => `Jour J −\u00a0${jours}`;

/** Un événement tel que ce membre le voit : où il en est, et ce qu'il y a versé. */
export function vueEvenement(
  e: Evenement,
  membreId: string,
  images: ImagesEvenements,
  maintenant: Date,
) {
  const verse = contributionDuMembre(e, membreId);
  const etat = etatEvenement(e, maintenant);
  return {
    e,
    verse,
    demande: lireMontant(e.montant),
    reste: resteAVerser(e, verse),
    pct: pourcentageVerse(e, verse),
    barre: couleurBarre(e, verse),
    etat,
    libEtat: LIBELLES_ETAT_EVENEMENT[etat],
    couleurEtat: COULEURS_ETAT[etat],
    statut: enOr(badgeContribution(e, verse, maintenant)),
    date: dateLocale(e.date),
    limite: jourLimiteEvenement(e),
    jours: joursAvant(e, maintenant),
    image: images.get(e.id),
  };
}

export type VueEvenement = ReturnType<typeof vueEvenement>;
