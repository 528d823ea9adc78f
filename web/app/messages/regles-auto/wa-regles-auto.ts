/*
 * Backs a settings screen for automatic reminders, one tab per reminder type. The group's features
 * decide which types are offered, `onglet` settles on one of them, and the signals below it are
 * read for that tab. Edits go through `maj` into the draft's working rules, while the summary text
 * and the next date are worked out from the saved rules, so an unsaved edit does not change what
 * they announce.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { Choix } from '@commun/kit/directives/choix';
import { Fleches } from '@commun/kit/directives/fleches';
import { Icone } from '@commun/kit/icone';
import { Suivi } from '@commun/kit/suivi';
import {
  RECURRENCES_RAPPEL,
  type RecurrenceRappel,
  type RegleRappelAuto,
  TYPES_RAPPEL_AUTO,
  type TypeRappelAuto,
  dernierEnvoiAuto,
  prochainRappel,
  texteRappelAuto,
} from '@commun/regles/messages/rappels-auto';
import {
  JOURS_SEMAINE,
  heureCourte,
  heureLisible,
  jourEnToutesLettres,
  lireMoment,
} from '@commun/regles/mois/dates-fr';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { ApercuRegles } from './apercu-regles';
import { BrouillonRegles } from './brouillon-regles';

/**
 * Singular first, plural second; `dernier` picks the index from the count.
 */
const NOMS_ENVOIS: Readonly<Record<TypeRappelAuto, readonly [string, string]>> = {
  cotisation: ['rappel de cotisation', 'rappels de cotisation'],
  evenement: ["message d'événement", "messages d'événement"],
};

/** Les rappels que le serveur envoie seul : quand, à qui, et ce qui partirait aujourd'hui. */
@Component({
  selector: 'w-wa-regles-auto',
  imports: [Choix, Fleches, Icone, Suivi],
  templateUrl: './wa-regles-auto.html',
  styleUrl: './wa-regles-auto.css',
  host: { '(document:visibilitychange)': 'cachee()' },
})
export class WaReglesAuto {
  protected readonly g = inject(EspaceGestion);
  protected readonly s = new BrouillonRegles();
  protected readonly apercu = new ApercuRegles();

  /**
   * `v` is the two-digit form, from "00:00" to "23:00" (hour 7 gives "07:00"); `l` is its label.
   */
  protected readonly heures = Array.from({ length: 24 }, (_, h) => {
    const v = `${String(h).padStart(2, '0')}:00`;
    return { v, l: heureLisible(v) };
  });
  protected readonly recurrences = RECURRENCES_RAPPEL;
  /**
   * Days 1 to 28 exist in every month, February included.
   */
  protected readonly joursMois = Array.from({ length: 28 }, (_, i) => i + 1);
  protected readonly joursSemaine = JOURS_SEMAINE;

  private readonly choisi = signal<TypeRappelAuto | null>(null);
  /**
   * A type is withdrawn only when its feature is exactly `false`; an undefined feature still
   * counts as offered.
   */
  protected readonly types = computed(() => {
    const { cotisationsMensuelles, evenements } = this.g.fonctions();
    const offert = { cotisation: cotisationsMensuelles !== false, evenement: evenements !== false };
    return TYPES_RAPPEL_AUTO.filter(([type]) => offert[type]);
  });
  /**
   * A choice that is no longer offered is ignored but not erased, so it applies again if its type
   * comes back. With nothing offered the tab is still 'evenement', so the lookups by type always
   * have a key.
   */
  protected readonly onglet = computed((): TypeRappelAuto => {
    const offerts = this.types().map(([type]) => type);
    const choisi = this.choisi();
    return choisi && offerts.includes(choisi) ? choisi : (offerts[0] ?? 'evenement');
  });

  /** La règle montrée, telle que la personne la change ; puis telle que le serveur la suit. */
  protected readonly regle = computed(() => this.s.regles()[this.onglet()]);
  protected readonly suivie = computed(() => this.s.enregistrees()[this.onglet()]);
  protected readonly texte = computed(() => texteRappelAuto(this.suivie()));
  private readonly dernierEnvoi = computed(() =>
    dernierEnvoiAuto(this.g.groupe()?.rappelAutoEtat, this.onglet()),
  );
  protected readonly prochain = computed(() => {
    const { dernierEnvoi } = this.dernierEnvoi();
    const date = prochainRappel(this.suivie(), dernierEnvoi, new Date(this.g.minute()));
    // When there is no date, that empty value is returned as it is and no hour is attached to it.
    return date && `${jourEnToutesLettres(date)} à ${heureLisible(this.suivie().heure)}`;
  });
  protected readonly dernier = computed(() => {
    const { dernierLe, nb } = this.dernierEnvoi();
    const date = lireMoment(dernierLe);
    if (!date) return '';
    // A missing or non-numeric count becomes 0. Both 0 and 1 take the singular, 2 and above the
    // plural.
    const nombre = Number(nb) || 0;
    const nom = NOMS_ENVOIS[this.onglet()][nombre > 1 ? 1 : 0];
    const quand = `${jourEnToutesLettres(date)} à ${heureCourte(date)}`;
    return `Dernier envoi : ${quand} — ${nombre} ${nom}.`;
  });

  protected choisir(type: TypeRappelAuto): void {
    this.choisi.set(type);
  }

  protected maj(changement: Partial<RegleRappelAuto>): void {
    this.s.changer(this.onglet(), changement);
  }

  protected choisirRecurrence(recurrence: string): void {
    this.maj({ recurrence: recurrence as RecurrenceRappel });
  }

  protected basculerJour(jour: number): void {
    const { jours } = this.regle();
    // Either branch builds a new array and leaves the current rule's array untouched. An added day
    // goes last, so the order follows the taps, not the week.
    this.maj({ jours: jours.includes(jour) ? jours.filter((j) => j !== jour) : [...jours, jour] });
  }

  protected tousJours(): void {
    // Seven days selected means the whole week, so the same button then clears it; with fewer, it
    // selects all of them.
    const tous = this.regle().jours.length === 7;
    this.maj({ jours: tous ? [] : JOURS_SEMAINE.map(([numero]) => numero) });
  }

  /** Un téléphone peut ne jamais revenir à une page cachée. */
  protected cachee(): void {
    if (document.visibilityState === 'hidden') this.s.partir();
  }
}
