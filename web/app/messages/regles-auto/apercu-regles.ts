/*
 * Computes what the automatic reminders would send today: how many members are late, and the next
 * event concerned with its split of members. Both results derive from the same filtered list of
 * members and from the current day, and recompute when a source list changes. Nothing is sent or
 * written. The class injects its dependencies in its fields, so it must be created in an injection
 * context.
 */
import { computed, inject } from '@angular/core';
import { calculSur, listeTiree } from '@commun/donnees/listes-suivies';
import {
  dateLimiteDe,
  evenementsAVenir,
  typeRappelEvenement,
} from '@commun/regles/evenements/echeances';
import { destinatairesRappel } from '@commun/regles/messages/destinataires';
import { retardsDesTontines } from '@commun/regles/messages/retard-tontine';
import { compteARebours, dateCourteFr, dateLongueFr } from '@commun/regles/mois/dates-fr';
import { dateLocale, joursAvant, dateIso } from '@commun/regles/mois/mois';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { tontinesDuGroupe } from '../tontines-du-groupe';

/** Ce que les rappels automatiques enverraient aujourd'hui. */
export class ApercuRegles {
  private readonly g = inject(EspaceGestion);
  /** Ces nombres changent avec le jour, pas avec la minute. */
  private readonly jour = computed(() => dateIso(new Date(this.g.minute())));

  /**
   * A member whose actif or supprime field is missing is kept: only an explicit false or true
   * excludes.
   */
  private readonly membres = listeTiree([this.g.listes.membres], (membres) =>
    membres.filter((m) => m.profil !== 'admin' && m.actif !== false && m.supprime !== true),
  );

  readonly tontines = tontinesDuGroupe();
  /**
   * The tontines are a source like the others, because the delays they cause enter the count.
   */
  readonly enRetard = calculSur(
    [this.membres, this.g.listes.cotisations, this.tontines],
    (membres, cotisations, tontines) => {
      // Rebuilt from the day and not from the clock, so the count is not redone each minute.
      const maintenant = dateLocale(this.jour());
      const contexte = {
        maintenant,
        groupe: this.g.groupe(),
        cotisations,
        evenements: [],
        commissions: [],
        dest: 'en-retard',
        ...retardsDesTontines(tontines, maintenant),
      };
      return destinatairesRappel(membres, contexte).length;
    },
  );

  /** Le prochain événement dont les rappels partiront ; `null` quand il n'y en a pas. */
  readonly evenement = calculSur(
    [this.membres, this.g.listes.evenements],
    (membres, evenements) => {
      const aujourdhui = dateLocale(this.jour());
      // Takes the first match in the order of evenementsAVenir. An event for which joursAvant
      // gives 1 is passed over, one at 2 is kept; a missing rappels field counts as reminders on.
      const evenement = evenementsAVenir(evenements, aujourdhui).find(
        (e) => e.rappels !== false && joursAvant(e, aujourdhui) >= 2,
      );
      if (!evenement) return null;
      // Members whose reminder type is 'complet' are the ones to chase, and the rest count as up
      // to date: out of 10 members with 4 'complet', relances is 4 and aJour 6.
      const relances = membres.filter(
        ({ id }) => typeRappelEvenement(evenement, String(id), aujourdhui).type === 'complet',
      ).length;
      return {
        nom: evenement.nom ?? '',
        quand: dateLongueFr(evenement.date),
        rebours: compteARebours(evenement.date ?? '', aujourdhui),
        limite: dateCourteFr(dateLimiteDe(evenement)),
        relances,
        aJour: membres.length - relances,
      };
    },
  );
}
