/*
 * Turns a few counts about a group into the ordered list of tasks for a home screen. One function
 * derives two of those counts from the member records; the other takes the complete set and keeps
 * a task for each count that calls for action. Both only read their arguments and return new
 * values, so the caller gathers the remaining counts and joins them in between.
 */
import type { Params } from '@angular/router';
import type { NomIcone } from '@commun/regles/application/noms-icones';
import type { Membre } from '@commun/regles/enregistrements';
import { pluriel } from '@commun/regles/textes/pluriel';

/** Une chose à faire, et la page où elle se fait. */
export interface TacheAccueil {
  icone: NomIcone;
  titre: string;
  detail: string;
  lien: string;
  /**
   * Query parameters that go with lien; set only on the two tasks about people waiting outside the
   * group.
   */
  q?: Params;
  genre: 'info' | 'retard' | 'demande';
  /**
   * A string because it holds either a number, as for late members, or a single sign such as '+'
   * or 'D'.
   */
  pastille: string;
}

export interface ComptesAFaire {
  /** Personne d'autre que les administrateurs. */
  sansMembre: boolean;
  enRetard: number;
  /** Le retard est celui du tour de tontine. */
  retardTontine: boolean;
  /** Changements de cotisation demandés. */
  montants: number;
  inscriptions: number;
  reintegrations: number;
}

const DESACTIVES: Params = { vue: 'desactive' };

/** Les personnes qui attendent d'entrer dans le groupe, ou d'y revenir. */
export function demandesEntree(fiches: readonly Membre[]) {
  // The test is strict: a record without actif is not taken as deactivated. A deleted record is
  // left out even if it still carries a request.
  const dehors = fiches.filter(({ actif, supprime }) => actif === false && !supprime);
  // The counts are independent: a record with both flags set adds one to each.
  return {
    inscriptions: dehors.filter(({ adhesionAttente }) => adhesionAttente).length,
    reintegrations: dehors.filter(({ demandeReactivation }) => demandeReactivation).length,
  };
}

export function tachesAccueil(comptes: ComptesAFaire): TacheAccueil[] {
  const { sansMembre, enRetard, retardTontine, montants, inscriptions, reintegrations } = comptes;
  // The order here is the order of the result. With enRetard at 3, sansMembre false and the rest
  // at 0, only the second entry is an object, and its pastille is '3'.
  const taches: (TacheAccueil | false)[] = [
    sansMembre && {
      icone: 'users',
      titre: 'Ajouter vos membres',
      detail: "Un par un, ou d'un coup depuis un fichier Excel (Réglages).",
      lien: '/g/membres',
      genre: 'info',
      pastille: '+',
    },
    enRetard > 0 && {
      icone: 'bell',
      titre: `Relancer ${pluriel(enRetard, 'membre')} en retard`,
      detail: retardTontine
        ? 'Part du tour pas versée après la date limite'
        : 'WhatsApp ou notification, prêt à envoyer',
      lien: '/g/rappels',
      genre: 'retard',
      pastille: String(enRetard),
    },
    montants > 0 && {
      icone: 'edit',
      titre: `${pluriel(montants, 'demande')} de cotisation`,
      detail: 'Changement de cotisation mensuelle demandé par un membre',
      lien: '/g/membres',
      genre: 'demande',
      pastille: 'D',
    },
    inscriptions > 0 && {
      icone: 'membre-plus',
      titre: `${pluriel(inscriptions, 'inscription')} à accepter`,
      detail: "Par le lien d'adhésion : ouvrez la fiche pour accepter",
      lien: '/g/membres',
      q: DESACTIVES,
      genre: 'demande',
      pastille: 'A',
    },
    reintegrations > 0 && {
      icone: 'membre-plus',
      titre: `${pluriel(reintegrations, 'demande')} de réintégration`,
      detail: 'Réactiver le membre ou laisser son compte désactivé',
      lien: '/g/membres',
      q: DESACTIVES,
      genre: 'demande',
      pastille: 'R',
    },
  ];
  return taches.filter((tache) => tache !== false);
}
