import {
  ChangeDetectionStrategy,
  Component,
  computed,
  input,
  linkedSignal,
  signal,
} from '@angular/core';
import { RouterLink } from '@angular/router';
import { Icone } from '@commun/kit/icone';
import { formatNombre } from '@commun/regles/argent/montants';
import { jourEtMoisAbrege } from '@commun/regles/mois/dates-fr';
import type { TourTontine } from '@commun/regles/tontine/enregistrements';
import { deMois } from '@commun/regles/tontine/mois-tontine';
import { MODES_VERSEMENT_TONTINE } from '@commun/regles/tontine/saisie';
import { estRemis } from '@commun/regles/tontine/tours';
import { type LigneVersement, versementsDuMois } from '@commun/regles/tontine/versements';
import type { TontineOuverte } from './tontine-ouverte';

interface Saisie {
  id: string;
  /** Tel que tapé. */
  montant: string;
  mode: string;
}

/** Qui a versé sa part du tour : enregistrer un versement, ou en annuler un. */
@Component({
  selector: 'w-versements-tontine',
  imports: [Icone, RouterLink],
  templateUrl: './versements-tontine.html',
  styleUrls: ['./sections.css', './versements-tontine.css'],
  host: { 'data-tuvo': 'versements' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class VersementsTontine {
  readonly o = input.required<TontineOuverte>();
  readonly tour = input.required<TourTontine>();

  /** Le participant dont les versements sont dépliés. */
  protected readonly detail = signal<string | null>(null);
  // Comparé : un versement noté ailleurs change le tour, pas son mois, et n'efface pas ce qui se tape.
  private readonly mois = computed(() => this.tour().mois);
  // Un autre responsable a pu remettre la cagnotte : ce qui est tapé ne vaut pas pour le tour suivant.
  protected readonly saisie = linkedSignal<string, Saisie | null>({
    source: this.mois,
    computation: () => null,
  });

  protected readonly modes = MODES_VERSEMENT_TONTINE;
  protected readonly nombre = formatNombre;
  protected readonly deMois = deMois;
  protected readonly jour = jourEtMoisAbrege;
  protected readonly remis = estRemis;

  protected versementsDe(membreId: string) {
    const t = this.o().t();
    return t ? versementsDuMois(t, this.tour().mois).filter((v) => v.membreId === membreId) : [];
  }

  protected deplier(id: string): void {
    this.saisie.set(null);
    this.detail.update((ouvert) => (ouvert === id ? null : id));
  }

  protected saisir({ id, attendu, verse }: LigneVersement): void {
    this.detail.set(null);
    const montant = Math.max(0, attendu - verse) || attendu;
    this.saisie.set({ id, montant: montant ? String(montant) : '', mode: 'Espèces' });
  }

  protected majSaisie(champ: 'montant' | 'mode', valeur: string): void {
    this.saisie.update((saisie) => saisie && { ...saisie, [champ]: valeur });
  }

  /** Refusé, la saisie reste : la renvoyer telle quelle ne compte pas deux fois. */
  protected async verser(): Promise<void> {
    const saisie = this.saisie();
    if (!saisie) return;
    const { id: membreId, mode } = saisie;
    const montant = Math.round(Number(saisie.montant));
    if (!(montant > 0)) return this.o().dire('Indiquez le montant versé.', true);
    const nom = this.o().nomDe(membreId, 'le membre');
    const enregistre = await this.o().agir(
      'verser',
      { mois: this.tour().mois, membreId, montant, mode },
      `Versement de ${nom} enregistré : ${formatNombre(montant)} FCFA`,
    );
    if (enregistre && this.saisie()?.id === membreId) this.saisie.set(null);
  }
}
