/*
 * Displays the turns of the current cycle and turns the gestures made on them into calls to the
 * `TontineOuverte` received as input. Each row is computed from that object, which also holds the
 * open month and the open handover form, so this component keeps only the cancellation awaiting
 * confirmation. The select lists are native elements that change before the server answers, and
 * the handlers therefore put their value back by hand when needed.
 */
import { Component, computed, input, signal } from '@angular/core';
import { Faits } from '@commun/kit/faits';
import { TempsDeVoir } from '@commun/kit/directives/temps-de-voir';
import { formatMontant } from '@commun/regles/argent/montants';
import { avecRepere, choixAvecRepere } from '@commun/regles/personnes/homonymes';
import type { TourTontine } from '@commun/regles/tontine/enregistrements';
import { moisEnClair } from '@commun/regles/tontine/mois-tontine';
import {
  COULEURS_ETAT_TOUR,
  attenteTirage,
  jourDuGeste,
  moisSeul,
  origineTour,
} from '@commun/regles/tontine/phrases';
import { LIBELLES_TOUR, derniereRemise, estRemis, etatTour } from '@commun/regles/tontine/tours';
import type { TontineOuverte } from './tontine-ouverte';
import { TontineRemise } from './tontine-remise';

const ordreFrancais = new Intl.Collator('fr').compare;

/** Les tours du cycle, dans l'ordre ; celui qu'on ouvre se désigne, s'échange, se remet. */
@Component({
  selector: 'w-tours-tontine',
  imports: [Faits, TempsDeVoir, TontineRemise],
  templateUrl: './tours-tontine.html',
  styleUrls: ['./sections.css', './tours-tontine.css'],
  host: { 'data-tuvo': 'calendrier' },
})
export class ToursTontine {
  readonly o = input.required<TontineOuverte>();

  /** Le mois dont la remise attend confirmation avant de s'annuler. */
  protected readonly annulation = signal<string | null>(null);

  /**
   * The state is worked out once per turn from its data and the current date, then picks both
   * label and colour, so the two cannot disagree.
   */
  protected readonly lignes = computed(() =>
    (this.o().t()?.tours ?? []).map((tour) => {
      const etat = etatTour(tour, this.o().date());
      return {
        tour,
        etat,
        lib: LIBELLES_TOUR[etat],
        couleur: COULEURS_ETAT_TOUR[etat],
        nom: this.o().nomTour(tour),
        repere: this.o().g.repere(tour.membreId),
        detail: detailDuTour(tour),
      };
    }),
  );
  /** En tirage au sort, seul un administrateur corrige ce qui est sorti. */
  protected readonly corrige = computed(
    () => this.o().t()?.mode !== 'tirage' || this.o().g.estAdmin,
  );

  protected readonly clair = moisEnClair;
  protected readonly moisSeul = moisSeul;
  protected readonly origine = origineTour;
  protected readonly remis = estRemis;
  protected readonly avecRepere = avecRepere;

  protected basculer(mois: string): void {
    const { ouvert, remise } = this.o();
    ouvert.update((actuel) => (actuel === mois ? null : mois));
    // A form opened for March closes when April is clicked; clicking March itself leaves the
    // signal as it is.
    if (remise() !== mois) remise.set(null);
  }

  protected attente(mois: string): string {
    const t = this.o().t();
    return t ? attenteTirage(t, mois) : '';
  }

  protected remise({ remis }: TourTontine): string {
    if (!remis) return '';
    // An absent mode is filtered out, which avoids a separator with nothing before it.
    const faits = [remis.mode, formatMontant(remis.montant)].filter(Boolean).join(' · ');
    return `Remise le ${jourDuGeste(remis.le)} par ${remis.parNom} · ${faits}`;
  }

  protected annulable({ mois }: TourTontine): boolean {
    const t = this.o().t();
    // Only the latest handover qualifies, so several are undone from the last one backwards. It
    // also takes an administrator and a tontine that is not blocked.
    return !!t && this.o().g.estAdmin && mois === derniereRemise(t) && !this.o().bloque();
  }

  /** Son bénéficiaire, et ceux qui n'ont pas encore de tour. */
  protected choixPour({ membreId }: TourTontine): { id: string; nom: string }[] {
    // `restants` leaves out whoever already has a turn, so the current holder is added; otherwise
    // the list would lack its own selected value. Sorting comes before the distinguishing mark is
    // added, so it rests on names alone.
    return [...(membreId ? [membreId] : []), ...this.o().restants()]
      .map((id) => ({ id, nom: this.o().nomDe(id) }))
      .sort((a, b) => ordreFrancais(a.nom, b.nom))
      .map(({ id, nom }) => ({ id, nom: choixAvecRepere(nom, this.o().g.repere(id)) }));
  }

  protected echanges({ mois }: TourTontine): TourTontine[] {
    // A turn already handed over can no longer move, but a free one can be exchanged.
    return (this.o().t()?.tours ?? []).filter((t) => t.mois !== mois && !estRemis(t));
  }

  protected moisEtNom(tour: TourTontine): string {
    const nom = avecRepere(this.o().nomTour(tour), this.o().g.repere(tour.membreId));
    return [moisEnClair(tour.mois), nom].filter(Boolean).join(' · ');
  }

  protected async choisir(tour: TourTontine, { target }: Event): Promise<void> {
    const choix = target as HTMLSelectElement;
    const { mois } = tour;
    const membreId = choix.value;
    // Nobody is '' on both sides, so choosing the value already in place sends nothing.
    if (membreId === (tour.membreId ?? '')) return;
    const clair = moisEnClair(mois);
    // A chosen member is assigned to the turn; the empty choice frees it.
    const fait = membreId
      ? await this.o().agir(
          'affecter',
          { mois, membreId },
          `${this.o().nomDe(membreId, 'Le membre')} reçoit la cagnotte de ${clair}`,
        )
      : await this.o().agir('retirer', { mois }, `${clair} est de nouveau libre`);
    // After a failure the browser still displays the rejected choice, as no signal has changed to
    // correct it.
    if (fait) return;
    // Le tour a pu changer pendant l'attente : le choix redit ce qu'il en est.
    choix.value =
      this.o()
        .t()
        ?.tours.find((t) => t.mois === mois)?.membreId ?? '';
  }

  protected async echanger(tour: TourTontine, { target }: Event): Promise<void> {
    const choix = target as HTMLSelectElement;
    // Searched again among the turns open to exchange: the empty option, or a turn handed over in
    // the meantime, finds nothing and stops here.
    const autre = this.echanges(tour).find(({ mois }) => mois === choix.value);
    if (!autre) return;
    await this.o().echanger(tour, autre);
    // Emptied after success and failure alike, because this list triggers an action and does not
    // show a state. Left in place, the same month could not be picked again, for want of a change
    // event.
    choix.value = '';
  }

  protected async annulerRemise({ mois }: TourTontine): Promise<void> {
    const dit = `Remise de ${moisEnClair(mois)} annulée : le tour est de nouveau ouvert`;
    // On failure the confirmation stays open, so the person can try again.
    if (!(await this.o().agir('annuler-remise', { mois }, dit))) return;
    this.annulation.set(null);
    this.o().remise.set(null);
  }
}

/**
 * The first case that applies wins: a turn drawn by lot and then handed over shows only the
 * handover. Each text brings its own leading separator, and a turn with nothing to add gives an
 * empty text.
 */
function detailDuTour(tour: TourTontine): string {
  if (estRemis(tour)) {
    const remis = `${formatMontant(tour.remis?.montant)} remis`;
    // The non-breaking space ties the dot to the word before it, so a new line cannot begin with
    // the separator.
    return ` · ${remis}\u00a0· ${tour.recu ? 'reçu' : '« J’ai reçu » attendu'}`;
  }
  if (tour.tirage) return ' · tiré au sort';
  return tour.affecte ? ' · choisi' : '';
}
