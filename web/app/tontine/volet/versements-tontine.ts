import { Component, computed, input, linkedSignal, signal } from '@angular/core';
import { FormField, FormRoot, form, min } from '@angular/forms/signals';
import { RouterLink } from '@angular/router';
import type { Feuille } from '@commun/donnees/envois-argent';
import { Montant } from '@commun/kit/directives/montant';
import { TempsDeVoir } from '@commun/kit/directives/temps-de-voir';
import { montrerErreurs } from '@commun/kit/formulaire';
import { Icone } from '@commun/kit/icone';
import { formatNombre } from '@commun/regles/argent/montants';
import { jourEtMoisAbrege } from '@commun/regles/mois/dates-fr';
import { avecRepere } from '@commun/regles/personnes/homonymes';
import type { TourTontine } from '@commun/regles/tontine/enregistrements';
import { deMois } from '@commun/regles/tontine/mois-tontine';
import { MODES_VERSEMENT_TONTINE } from '@commun/regles/tontine/saisie';
import { estRemis } from '@commun/regles/tontine/tours';
import { type LigneVersement, versementsDuMois } from '@commun/regles/tontine/versements';
import { annulesDepuis } from '../../partage/annules-depuis';
import type { TontineOuverte } from './tontine-ouverte';

/** Ce que tient le formulaire ; sans l'`id` d'un participant, il est fermé. */
const FERMEE = { id: '', montant: 0, mode: 'Espèces' };

/** Qui a versé sa part du tour : enregistrer un versement, ou en annuler un. */
@Component({
  selector: 'w-versements-tontine',
  imports: [FormField, FormRoot, Icone, Montant, RouterLink, TempsDeVoir],
  templateUrl: './versements-tontine.html',
  styleUrls: ['./sections.css', './versements-tontine.css'],
  host: { 'data-tuvo': 'versements' },
})
export class VersementsTontine {
  readonly o = input.required<TontineOuverte>();
  readonly tour = input.required<TourTontine>();

  /** Le participant dont les versements sont dépliés. */
  protected readonly detail = signal<string | null>(null);
  // Comparé : un versement noté ailleurs change le tour, pas son mois, et n'efface pas ce qui se tape.
  private readonly mois = computed(() => this.tour().mois);
  // Un autre responsable a pu remettre la cagnotte : ce qui est tapé ne vaut pas pour le tour suivant.
  protected readonly saisie = linkedSignal({ source: this.mois, computation: () => FERMEE });
  protected readonly f = form(this.saisie, (champ) => min(champ.montant, 1), {
    submission: {
      action: () => this.verser(),
      onInvalid: (f) => montrerErreurs(f, () => this.o().dire('Indiquez le montant versé.', true)),
    },
  });

  /** Combien ce participant en avait à l'ouverture du formulaire. */
  private readonly vus = signal(0);
  private readonly annules = annulesDepuis(() => this.tour().versements ?? []);
  /** Ce qui est tapé de nouveau n'est pas un second essai : la liste, autour, montre peut-être le premier. */
  private readonly feuille = computed((): Feuille => {
    this.annules();
    return { ...this.saisie(), vus: this.vus() };
  });

  protected readonly fermee = FERMEE;
  protected readonly modes = MODES_VERSEMENT_TONTINE;
  protected readonly nombre = formatNombre;
  protected readonly deMois = deMois;
  protected readonly jour = jourEtMoisAbrege;
  protected readonly remis = estRemis;
  protected readonly avecRepere = avecRepere;

  protected versementsDe(membreId: string) {
    const t = this.o().t();
    return t ? versementsDuMois(t, this.tour().mois).filter((v) => v.membreId === membreId) : [];
  }

  protected deplier(id: string): void {
    this.saisie.set(FERMEE);
    this.detail.update((ouvert) => (ouvert === id ? null : id));
  }

  protected saisir({ id, attendu, verse }: LigneVersement): void {
    this.detail.set(null);
    this.vus.set(this.o().nbVersements(id));
    this.saisie.set({ ...FERMEE, id, montant: Math.max(0, attendu - verse) || attendu });
  }

  /** Refusé, la saisie reste : la renvoyer telle quelle ne compte pas deux fois. */
  private async verser(): Promise<void> {
    const { id: membreId, mode, ...saisie } = this.saisie();
    const montant = Math.round(saisie.montant);
    const nom = this.o().nomDe(membreId, 'le membre');
    const enregistre = await this.o().verser(
      this.feuille(),
      { mois: this.tour().mois, membreId, montant, mode },
      `Versement de ${nom} enregistré : ${formatNombre(montant)} FCFA`,
    );
    if (enregistre && this.saisie().id === membreId) this.saisie.set(FERMEE);
  }
}
