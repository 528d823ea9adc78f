import { Component, computed, input, linkedSignal, output } from '@angular/core';
import { Faits } from '@commun/kit/faits';
import { Icone } from '@commun/kit/icone';
import { ecranLarge } from '@commun/kit/largeur-ecran';
import {
  type GenreEntree,
  type LigneJournalEntrees,
  PAS_JOURNAL,
  joursDuJournal,
  premieresLignes,
} from '@commun/regles/argent/journal-entrees';
import { formatNombre } from '@commun/regles/argent/montants';
import { pluriel } from '@commun/regles/textes/pluriel';
import { SuiteListe } from '../../membres/liste/suite-liste';
import { FocusArme } from '../../partage/focus-arme';
import { heureParJour } from '../../partage/horloges';

const COULEURS: Readonly<Record<GenreEntree, string>> = {
  cotisation: 'vert',
  carte: 'or',
  evenement: 'violet',
  entree: 'gris',
};

/** Les entrées d'argent, jour par jour, soixante lignes à la fois. */
@Component({
  selector: 'w-entrees-journal',
  imports: [Faits, FocusArme, Icone, SuiteListe],
  templateUrl: './entrees-journal.html',
  styleUrl: './entrees-journal.css',
})
export class EntreesJournal {
  readonly lignes = input.required<readonly LigneJournalEntrees[]>();
  /** Change avec les filtres de la page : la liste repart alors du début. */
  readonly filtre = input('');
  /** Peut supprimer une entrée de caisse. */
  readonly admin = input(false);
  /** Les personnes qui ont une fiche à ouvrir. */
  readonly membres = input<ReadonlySet<string>>(new Set());
  readonly arme = input<string | null>(null);
  readonly retire = input<string | null>(null);

  readonly toucher = output<LigneJournalEntrees>();
  readonly supprimer = output<LigneJournalEntrees>();

  private readonly nb = linkedSignal({ source: this.filtre, computation: () => PAS_JOURNAL });
  private readonly heure = heureParJour();
  private readonly tousLesJours = computed(() =>
    joursDuJournal(this.lignes(), new Date(this.heure())),
  );
  protected readonly jours = computed(() => premieresLignes(this.tousLesJours(), this.nb()));
  protected readonly reste = computed(() => Math.max(0, this.lignes().length - this.nb()));

  private readonly large = ecranLarge();
  protected readonly couleur = (genre: GenreEntree) => COULEURS[genre];
  protected readonly nombre = formatNombre;
  protected readonly compte = pluriel;

  /** Sur téléphone, le mode n'a pas sa colonne. */
  protected detail({ detail, mode }: LigneJournalEntrees): string {
    return mode && !this.large() ? `${detail}\u00a0· ${mode}` : detail;
  }

  protected continuer(): void {
    this.nb.update((nb) => nb + PAS_JOURNAL);
  }

  /** Ce que fait une touche sur la ligne ; vide, elle ne se touche pas. */
  protected geste({ entreeId, membreId, evenementId, titre }: LigneJournalEntrees): string {
    if (entreeId) return this.admin() ? 'Cliquer pour pouvoir supprimer cette entrée' : '';
    if (this.membres().has(membreId ?? '')) return `Ouvrir les cotisations de ${titre}`;
    return evenementId ? "Ouvrir l'événement" : '';
  }
}
