/*
 * Lists the operations of one month by day, with each day's effect on the till, and lets a row be
 * armed and then deleted. The month's operations feed both the day groups and the step counter
 * that limits the display. One row at most is armed at a time. Deletion asks for confirmation
 * first, then goes through `EcritureLivre`, which announces the success or the failure.
 */
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { Dialogues } from '@commun/kit/dialogues';
import { Cascade } from '@commun/kit/directives/cascade';
import { Faits } from '@commun/kit/faits';
import { Icone } from '@commun/kit/icone';
import { MOIS } from '@commun/regles/mois/mois';
import { effetCaisse } from '@commun/regles/perso/bilan-business';
import { grouperParJour, premiersElements } from '@commun/regles/perso/mouvements';
import {
  type OperationBusiness,
  estACredit,
  filtrerOperations,
  iconesOp,
  libelleOperation,
  typesOp,
} from '@commun/regles/perso/operations';
import { positif } from '@commun/regles/perso/valeurs';
import { ParEtapes, SuiteListe } from '../../membres/liste/suite-liste';
import { FocusArme } from '../../partage/focus-arme';
import { DonneesPerso } from '../donnees-perso';
import { EcritureLivre } from './ecriture-livre';

/** Les opérations d'un mois, jour après jour ; une touche montre de quoi supprimer. */
@Component({
  selector: 'w-operations-mois',
  imports: [Faits, Cascade, FocusArme, Icone, SuiteListe],
  templateUrl: './operations-mois.html',
  styles: `
    .w-section {
      margin: 8px 0 12px;
    }
    li li + li {
      border-top: 1px solid var(--bord);
    }
    .titre::first-letter {
      text-transform: uppercase;
    }
    .w-etendu {
      text-align: left;
    }
    .w-rond {
      margin-right: -8px;
    }
    .aide {
      margin-top: var(--e3);
      text-align: center;
    }
  `,
})
export class OperationsMois {
  readonly an = input.required<number>();
  readonly mois = input.required<number>();

  protected readonly d = inject(DonneesPerso);
  private readonly dialogues = inject(Dialogues);
  /**
   * `EcritureLivre` calls `inject` in its own field, so it has to be created during construction,
   * as here, and not later in a method.
   */
  protected readonly ecriture = new EcritureLivre();

  /** Un autre mois désarme. */
  protected readonly arme = linkedSignal<unknown, string | null>({
    // The source is text, "2026-2" for March 2026, so arming is reset when the year or month
    // changes and not when the list of operations does.
    source: () => `${this.an()}-${this.mois()}`,
    computation: () => null,
  });
  protected readonly nomMois = computed(() => MOIS[this.mois()]);
  private readonly duMois = computed(() =>
    filtrerOperations(dejaLa(this.d.operations()), { an: this.an(), mois: this.mois() }),
  );
  /**
   * Sums the effect on the till, not the amounts: a sale of 10 000 on credit counts for 0. The
   * whole month is grouped before the cut, so a day shown in part keeps its full total.
   */
  private readonly tousLesJours = computed(() => grouperParJour(this.duMois(), effetCaisse));
  protected readonly etapes = new ParEtapes(this.duMois, () => `${this.an()}-${this.mois()}`);
  protected readonly jours = computed(() =>
    premiersElements(this.tousLesJours(), this.etapes.visibles().length),
  );

  protected readonly types = typesOp;
  protected readonly icones = iconesOp;
  protected readonly aCredit = estACredit;
  protected readonly montant = positif;

  protected libelle(op: OperationBusiness): string {
    return libelleOperation(op, this.d.business());
  }

  protected armer(id: string): void {
    // Pressing the armed row again disarms it; pressing another moves the arming there.
    this.arme.update((armee) => (armee === id ? null : id));
  }

  protected async supprimer(op: OperationBusiness): Promise<void> {
    // An operation with a `lien` warns that the linked income goes too; the others are recalled by
    // label and amount.
    const oui = await this.dialogues.demander({
      titre: 'Supprimer cette opération ?',
      texte: op.lien
        ? 'C’est un versement vers vos finances : l’entrée liée de « Mes finances » sera supprimée aussi.'
        : `${this.libelle(op)} · ${this.d.fmt(positif(op.montant))}`,
      bouton: 'Supprimer',
      danger: true,
    });
    if (!oui) return;
    // The deletion is passed as a function for the helper to start. If it fails, `fait` is false
    // and the row stays armed for another try.
    const fait = await this.ecriture.faire(
      () => this.d.supprimerOperation(op),
      'Opération supprimée',
    );
    // During the wait the person may have armed another row, which must stay armed: only the
    // deleted one is cleared.
    if (fait && this.arme() === op.id) this.arme.set(null);
  }
}
