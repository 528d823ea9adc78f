/*
 * Steps through the coming events and prepares the one on display: date, poster, requested amount
 * and the fields from `diapoEvenement`. `evenements` and `jour` give `futurs`, `diapos` holds the
 * position in that list, and `diapo` joins the two. Registering a participation leaves through the
 * router, with the event's id in the query parameters.
 */
import { Component, booleanAttribute, computed, inject, input, signal } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { TextesApp } from '@commun/donnees/textes-app';
import { Barre } from '@commun/kit/directives/barre';
import { Diaporama } from '@commun/kit/directives/diaporama';
import { Icone } from '@commun/kit/icone';
import { ecranLarge } from '@commun/kit/largeur-ecran';
import { Vignette } from '@commun/kit/vignette';
import { formatNombre, lireMontant } from '@commun/regles/argent/montants';
import type { Evenement, Membre } from '@commun/regles/enregistrements';
import type { ImagesEvenements } from '@commun/regles/evenements/affiches';
import { diapoEvenement } from '@commun/regles/evenements/diapo-evenement';
import { evenementsAVenir } from '@commun/regles/evenements/echeances';
import { jourEnToutesLettres } from '@commun/regles/mois/dates-fr';
import { MOIS_ABREGES } from '@commun/regles/mois/mois';
import { FenetreCalendrier } from '../../evenements/calendrier/fenetre-calendrier';

/**
 * Les événements qui viennent, l'un après l'autre : le compte à rebours et ce qui est rassemblé.
 * Toute la carte mène à l'événement montré.
 */
@Component({
  selector: 'w-carte-evenement',
  imports: [Barre, FenetreCalendrier, Icone, RouterLink, Vignette],
  templateUrl: './carte-evenement-gestion.html',
  styleUrl: './carte-evenement-gestion.css',
})
export class CarteEvenementGestion {
  private readonly router = inject(Router);
  protected readonly textes = inject(TextesApp);

  readonly evenements = input.required<readonly Evenement[]>();
  readonly membres = input.required<readonly Membre[]>();
  readonly jour = input.required<Date>();
  /** La personne peut gérer : elle enregistre une participation ; les autres ont le calendrier. */
  readonly gestion = input(false, { transform: booleanAttribute });
  readonly lectureSeule = input(false, { transform: booleanAttribute });
  /**
   * Keyed by the event id as a string, so lookups must go through `String(id)`.
   */
  readonly affiches = input<ImagesEvenements>(new Map());

  protected readonly large = ecranLarge();
  protected readonly nombre = formatNombre;
  protected readonly calendrier = signal(false);

  protected readonly futurs = computed(() => evenementsAVenir(this.evenements(), this.jour()));
  /**
   * Given a function rather than a number, so the count can be read again when `futurs` changes.
   */
  protected readonly diapos = new Diaporama(() => this.futurs().length);
  /**
   * `null` when the position matches no event, as with an empty list. An amount of 5000 reads as
   * `5 000 par membre`; zero or less reads as `Libre`.
   */
  protected readonly diapo = computed(() => {
    const evenement = this.futurs()[this.diapos.index()];
    if (!evenement) return null;
    const diapo = diapoEvenement(evenement, this.membres(), this.jour());
    const { date } = diapo;
    const montant = lireMontant(evenement.montant);
    return {
      ...diapo,
      nom: evenement.nom ?? '',
      affiche: this.affiches().get(String(evenement.id)),
      moisAbr: MOIS_ABREGES[date.getMonth()]?.toUpperCase(),
      numero: date.getDate(),
      dateLongue: `${jourEnToutesLettres(date)} ${date.getFullYear()}`,
      demande: montant > 0 ? `${formatNombre(montant)} par membre` : 'Libre',
    };
  });

  /** D'un pas, ou jusqu'à une place. */
  protected allerDiapo(vers: number, absolu = false): void {
    // `Diaporama.aller` takes a step, so an absolute place is turned into a difference: from place
    // 1 to place 3 is a step of 2. With fewer than two events nothing moves.
    if (this.futurs().length > 1) this.diapos.aller(absolu ? vers - this.diapos.index() : vers);
  }

  protected participer(id: string): void {
    // Checked here as well, so the method does nothing in read-only mode, whatever the template
    // displays.
    if (this.lectureSeule()) return;
    const queryParams = { evt: id, participer: 1 };
    void this.router.navigate(['/g/evenements'], { queryParams });
  }
}
