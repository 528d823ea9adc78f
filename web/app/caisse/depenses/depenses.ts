/*
 * Shows the group's expenses for a chosen year and month, and handles adding and deleting them.
 * The signals an and mois hold the chosen period; the list, total, statistics and period label are
 * computed from them and from the followed expense list, so they change together. An entry form
 * opens through a fresh key in nouvelles, montrer moves the period to the date of an expense, and
 * finAjout empties nouvelles again. Deletion is handed to the shared suppression object, with a
 * callback that notifies the people in charge.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { Aimant } from '@commun/kit/directives/aimant';
import { Choix } from '@commun/kit/directives/choix';
import { Icone } from '@commun/kit/icone';
import { ecranLarge } from '@commun/kit/largeur-ecran';
import { Suivi } from '@commun/kit/suivi';
import { anneesDepenses, depensesDeLaPeriode, statsDepenses } from '@commun/regles/argent/caisse';
import { sommeMontants } from '@commun/regles/argent/ecritures';
import { formatMontant, formatNombre } from '@commun/regles/argent/montants';
import { texteNotifDepense } from '@commun/regles/messages/messages-auto';
import { dateEnChiffres } from '@commun/regles/mois/dates-fr';
import { dateJuste } from '@commun/regles/mois/heure-juste';
import {
  MOIS,
  MOIS_COURTS,
  MOIS_MINUSCULES,
  anneeDe,
  numeroMoisDe,
} from '@commun/regles/mois/mois';
import { pluriel } from '@commun/regles/textes/pluriel';
import { EnteteGestion } from '../../etat/gestion/entete-gestion';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { surParametreUrl } from '../../partage/parametre-url';
import { GuideTuvo } from '../../guide/guide-tuvo';
import { Plateforme } from '../../plateforme/plateforme';
import { SuppressionCaisse } from '../suppression-caisse';
import { DepensesListe } from './depenses-liste';
import { DepensesTableau } from './depenses-tableau';
import { NouvelleDepense } from './nouvelle-depense';

/** Les dépenses du groupe, par année et par mois. */
@Component({
  selector: 'w-depenses',
  imports: [
    Aimant,
    Choix,
    DepensesListe,
    DepensesTableau,
    EnteteGestion,
    Icone,
    NouvelleDepense,
    Suivi,
  ],
  templateUrl: './depenses.html',
  styleUrl: './depenses.css',
})
export class Depenses {
  protected readonly g = inject(EspaceGestion);
  private readonly plateforme = inject(Plateforme);
  private readonly guide = inject(GuideTuvo);
  protected readonly suppression = new SuppressionCaisse();
  protected readonly large = ecranLarge();

  /**
   * Read once, so the starting year and month, annees and t work from the same instant.
   */
  private readonly maintenant = dateJuste();
  protected readonly an = signal(this.maintenant.getFullYear());
  /** De 0 à 11 ; `null` : toute l'année. */
  protected readonly mois = signal<number | null>(this.maintenant.getMonth());
  /** La saisie ouverte, une au plus ; celle que le guide vient de préparer prend la place. */
  protected readonly nouvelles = signal<readonly symbol[]>([]);

  protected readonly gestion = !this.g.lectureSeuleRole;
  protected readonly admin = computed(() => this.g.estAdmin && !this.g.lectureSeule());

  /**
   * The full list, not cut to the period: supprimer searches it too, so a deletion does not depend
   * on the year or month shown.
   */
  private readonly toutes = computed(() => dejaLa(this.g.depenses()));
  protected readonly annees = computed(() =>
    anneesDepenses(this.toutes(), this.an(), this.maintenant),
  );
  protected readonly liste = computed(() =>
    depensesDeLaPeriode(this.toutes(), this.an(), this.mois()),
  );
  protected readonly total = computed(() => sommeMontants(this.liste()));
  protected readonly t = computed(() =>
    statsDepenses(this.toutes(), this.an(), this.mois(), this.maintenant),
  );
  /**
   * With mois at null the index becomes -1, which no array entry has, so the label falls back to
   * the year, such as "2026". January is 0 and `??` lets 0 through, so it is not taken for the
   * whole year.
   */
  protected readonly periode = computed(
    () => MOIS_MINUSCULES[this.mois() ?? -1] ?? String(this.an()),
  );

  /**
   * numero is the array index, 0 to 11, the same scale as the mois signal.
   */
  protected readonly moisDeLAnnee = MOIS.map((nom, numero) => ({
    nom,
    numero,
    court: MOIS_COURTS[numero],
  }));
  protected readonly nombre = formatNombre;
  protected readonly montant = formatMontant;
  protected readonly compte = pluriel;

  constructor() {
    // The address goes through ajouter like other requests, so the rights are checked there as
    // well.
    surParametreUrl('nouvelle', () => this.ajouter());
  }

  protected ajouter(): void {
    // No two symbols are equal, so a second request can be told from the first and replace an
    // entry already open. The prepared expense is not taken in this branch: NouvelleDepense takes
    // it itself while it is being built.
    if (this.gestion && !this.g.lectureSeule()) this.nouvelles.set([Symbol()]);
    // « Enregistrer » fut touché dans l'aide : la personne doit savoir que rien ne l'est.
    else if (this.guide.prendre('depense')) {
      // `||` rather than `??`, because an empty text must also give way to the fallback sentence.
      const pourquoi = this.g.texteLectureSeule() || 'Pour vous, ce groupe se lit seulement';
      this.plateforme.erreur(`Rien n’a été enregistré. ${pourquoi}.`);
    }
  }

  /** Notée pour un autre mois, elle manquerait à la liste, et se taperait une seconde fois. */
  protected montrer(date: string): void {
    this.an.update((an) => anneeDe(date, an));
    // A null month already covers the whole year and stays null. Otherwise the month follows the
    // date: for 2026-02-10, a screen set on March (2) moves to February (1).
    this.mois.update((mois) => (mois === null ? null : numeroMoisDe(date)));
  }

  /**
   * Without a sentence the entry closes silently, which is the case when nothing was saved.
   */
  protected finAjout(dit?: string): void {
    this.nouvelles.set([]);
    if (dit) this.plateforme.succes(dit);
  }

  protected supprimer(id: string): void {
    // The id is looked up again and the right checked again at the moment of deleting: if the
    // expense has left the list, or the group has become read-only, nothing happens.
    const depense = this.toutes().find((d) => d.id === id);
    if (!depense || !this.admin()) return;
    const nom = `Dépense « ${depense.evenement ?? ''} »`;
    const somme = formatMontant(depense.montant);
    // Taken before the deletion starts, so that ensuite notifies the group the expense belonged
    // to, even if another group has been opened by the time it runs.
    const [groupe, membres] = [this.g.groupe(), this.g.membres()];
    void this.suppression.supprimer(id, {
      collection: 'depenses',
      fiche: depense,
      dit: `${nom} supprimée — ${somme}`,
      journal: `${nom} du ${dateEnChiffres(depense.date)} supprimée (${somme})`,
      ensuite: () => {
        // The text is built from the captured record, since the list may no longer hold it at this
        // point.
        const texte = texteNotifDepense('depenseSuppr', depense, this.g.nomTresorier());
        void this.g.notifierResponsables('depenseSuppr', texte, groupe, membres);
      },
    });
  }
}
