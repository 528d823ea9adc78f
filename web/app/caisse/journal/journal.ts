/*
 * Shows what was done in the group for one month at a time, narrowed by type and by search text.
 * The constructor asks the space for the journal; the month, type and search signals then feed
 * filtrer, which reads the entries and applies the group and month. The lines it returns are cut
 * into day sections, while the pills count a separate pass that ignores type and search.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { dejaLa, estConnue } from '@commun/donnees/listes-suivies';
import { Aimant } from '@commun/kit/directives/aimant';
import { Cascade } from '@commun/kit/directives/cascade';
import { Choix } from '@commun/kit/directives/choix';
import { OutilsColles } from '@commun/kit/directives/outils-colles';
import { Faits } from '@commun/kit/faits';
import { Icone } from '@commun/kit/icone';
import { ecranLarge } from '@commun/kit/largeur-ecran';
import { Recherche } from '@commun/kit/recherche';
import { Suivi } from '@commun/kit/suivi';
import { formatNombre } from '@commun/regles/argent/montants';
import type { LigneJournal } from '@commun/regles/enregistrements';
import {
  LIBELLES_PORTEE,
  TYPES_JOURNAL,
  type TypeJournal,
  douzeDerniersMois,
  filtrerJournal,
  textePortee,
} from '@commun/regles/messages/journal';
import { dateNumerique, heureCourte, sectionsParJour } from '@commun/regles/mois/dates-fr';
import { moisCle } from '@commun/regles/mois/cles-mois';
import { EnteteGestion } from '../../etat/gestion/entete-gestion';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';

/**
 * Look given to a line whose type is absent or has no entry in TYPES_JOURNAL.
 */
const ACTIVITE = {
  lib: 'Activité',
  etiquette: 'violet',
  icone: 'plus',
  pastille: 'vert',
} as const;

/** Qui a fait quoi dans le groupe, mois par mois. */
@Component({
  selector: 'w-journal',
  imports: [Faits, Aimant, Cascade, Choix, EnteteGestion, Icone, OutilsColles, Recherche, Suivi],
  templateUrl: './journal.html',
  styleUrl: './journal.css',
})
export class Journal {
  protected readonly g = inject(EspaceGestion);
  protected readonly large = ecranLarge();

  /** Mois gardés. */
  protected readonly garde = 12;
  protected readonly listeMois = douzeDerniersMois();
  protected readonly mois = signal(moisCle());
  protected readonly type = signal<TypeJournal | ''>('');
  protected readonly recherche = signal('');

  protected readonly connu = computed(() => estConnue(this.g.listes.journal));
  /** Les comptes des types ne dépendent pas de la recherche. */
  private readonly duMois = computed(() => this.filtrer({}));
  /**
   * The search is trimmed, so one made of spaces reaches the filter as an empty string.
   */
  protected readonly lignes = computed(() =>
    this.filtrer({ type: this.type(), recherche: this.recherche().trim() }),
  );
  /**
   * The time comes from g.minute() because a computed cannot notice a bare new Date() growing old.
   */
  protected readonly jours = computed(() =>
    sectionsParJour(this.lignes(), ({ d }) => d, new Date(this.g.minute()), true),
  );
  /**
   * The empty key is the value type starts with. A line of unlisted type counts in 'Tout' alone:
   * with 5 lines, one of them unlisted, the other pills add up to 4.
   */
  protected readonly pastilles = computed(() => {
    const lignes = this.duMois();
    const types = Object.entries(TYPES_JOURNAL) as [TypeJournal, { pluriel: string }][];
    return [
      { cle: '' as const, lib: 'Tout', nb: lignes.length },
      ...types.map(([cle, { pluriel }]) => ({
        cle,
        lib: pluriel,
        nb: lignes.filter(({ e }) => e.type === cle).length,
      })),
    ];
  });

  protected readonly nombre = formatNombre;
  protected readonly heure = heureCourte;
  protected readonly date = dateNumerique;
  protected readonly portee = textePortee;

  constructor() {
    this.g.demanderJournal();
  }

  /**
   * hasOwn keeps out inherited names: a plain lookup of 'toString' would return a function instead
   * of a look.
   */
  protected allure({ type = '' }: LigneJournal) {
    return Object.hasOwn(TYPES_JOURNAL, type) ? TYPES_JOURNAL[type as TypeJournal] : ACTIVITE;
  }

  /**
   * Empty unless the line is a notification with a scope; a scope without a label is shown as its
   * raw code.
   */
  protected porteeCourte({ type, portee }: LigneJournal): string {
    return type === 'notification' && portee ? ` · ${LIBELLES_PORTEE[portee] ?? portee}` : '';
  }

  /**
   * The filter is spread last, so {} keeps just the group and month criteria. With no group
   * chosen, an empty id is passed.
   */
  private filtrer(filtre: { type?: string; recherche?: string }) {
    const groupeId = this.g.groupeId() ?? '';
    return filtrerJournal(dejaLa(this.g.journal()), { groupeId, mois: this.mois(), ...filtre });
  }
}
