/*
 * Lays out a computed financial result as titled groups of lines, each with a label, a note and a
 * signed amount. `parties` builds the groups from the result, the screen width and the group's
 * features, and the template prints them in that order. Money going out is negated here, so the
 * result's positive amounts become negative lines, which the template styles as outflows. A narrow
 * screen gets the same figures with fewer details: no opening balance, no subtotals and one line
 * for all spending.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Cascade } from '@commun/kit/directives/cascade';
import { ecranLarge } from '@commun/kit/largeur-ecran';
import {
  CAGNOTTES,
  type PosteEtat,
  PRETS_ACCORDES,
  REMBOURSEMENTS,
  type ResultatEtat,
  VERSEMENTS_TONTINE,
} from '@commun/regles/argent/etat-financier';
import { formatNombre } from '@commun/regles/argent/montants';
import { pluriel } from '@commun/regles/textes/pluriel';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';

/**
 * The keys are the constants that name the items in the calculation, so a renamed item keeps its
 * unit.
 */
const UNITES: Readonly<Record<string, string>> = {
  [VERSEMENTS_TONTINE]: 'versement',
  [REMBOURSEMENTS]: 'remboursement',
  [PRETS_ACCORDES]: 'prêt',
  [CAGNOTTES]: 'remise',
};

/**
 * Shared with the page, whose summary counts outflows in the same words. A name outside the table
 * counts as a plain `sortie`.
 */
export const uniteSortie = (nom: string): string => UNITES[nom] ?? 'sortie';
/**
 * Same table, other fallback: an unlisted item is income here.
 */
const uniteEntree = (nom: string): string => UNITES[nom] ?? 'entrée';

/**
 * A group without `total` prints no subtotal; one without `titre` prints no heading, which the
 * opening balance uses.
 */
interface Partie {
  titre: string;
  lignes: { lib: string; note?: string; montant: number }[];
  total?: { lib: string; montant: number };
}

/** Le relevé d'une période, poste par poste, comme dans le cahier du trésorier. */
@Component({
  selector: 'w-ef-releve',
  imports: [Cascade],
  template: `
    <section class="w-carte">
      <h2>Relevé {{ r().tout ? '· toutes les années' : r().an }}</h2>
      @for (partie of parties(); track partie.titre) {
        @if (large() && partie.titre) {
          <h3>{{ partie.titre }}</h3>
        }
        @if (partie.lignes.length) {
          <dl wCascade>
            @for (ligne of partie.lignes; track ligne.lib) {
              <div>
                <dt>
                  {{ ligne.lib }}
                  @if (ligne.note) {
                    <small>{{ ligne.note }}</small>
                  }
                </dt>
                <dd class="w-montant" [class.w-sort]="ligne.montant < 0">
                  {{ nombre(ligne.montant) }} <small>FCFA</small>
                </dd>
              </div>
            }
          </dl>
        } @else {
          <p class="w-discret">Aucune dépense</p>
        }
        @if (large() && partie.total; as total) {
          <p class="w-total">
            <span>{{ total.lib }}</span>
            <span class="w-montant" [class.w-sort]="total.montant < 0">
              {{ nombre(total.montant) }} FCFA
            </span>
          </p>
        }
      }
      @if (large()) {
        <p class="w-total fin">
          <span>{{ r().finPer }}</span>
          <span class="w-montant">{{ nombre(r().solde) }} FCFA</span>
        </p>
      }
    </section>
  `,
  styles: `
    h3 {
      margin: 22px 0 2px;
      color: var(--muted);
      font: 600 14px/1.3 var(--texte);
    }
    dl > div {
      display: flex;
      align-items: baseline;
      justify-content: space-between;
      gap: var(--e3);
      padding: 11px 0;
      border-top: 1px solid var(--bord);
      line-height: 1.35;
    }
    h2 + dl > div:first-child,
    h3 + dl > div:first-child {
      border: 0;
    }
    small {
      display: block;
      color: var(--muted);
      font-size: 13px;
    }
    .fin {
      margin-top: 22px;
    }
  `,
})
export class EfReleve {
  readonly r = input.required<ResultatEtat>();
  private readonly g = inject(EspaceGestion);
  protected readonly large = ecranLarge();
  protected readonly nombre = formatNombre;

  /**
   * The conditional spreads drop a whole group when it has nothing to say. Without a year there is
   * no 1 January, so the opening balance needs both a wide screen and a non-null `an`.
   */
  protected readonly parties = computed((): Partie[] => {
    const r = this.r();
    const large = this.large();
    // These amounts leave the cash without being spending, so they have their own group and stay
    // out of the spending total. A loan of 5 000 becomes a line of -5 000.
    const sorties = r.autresSorties.map(({ nom, montant, nb }) => ({
      lib: nom,
      note: `${pluriel(nb, uniteSortie(nom))} · pas une dépense`,
      montant: -montant,
    }));
    // On a wide screen with no category, the spending lines are empty and the template prints its
    // « Aucune dépense » text. On a narrow one there is always a single line, even with a count of
    // 0.
    return [
      ...(large && r.an !== null ? [{ titre: '', lignes: [this.report(r.an, r.report)] }] : []),
      {
        titre: 'Entrées',
        lignes: this.entrees(r),
        total: { lib: 'Total entrées', montant: r.entrees },
      },
      {
        titre: 'Dépenses',
        lignes: large
          ? r.categories.map(depense)
          : [depense({ nom: 'Dépenses', montant: r.deps, nb: r.nbDeps })],
        total: { lib: 'Total dépenses', montant: -r.deps },
      },
      ...(sorties.length ? [{ titre: 'Autres sorties', lignes: sorties }] : []),
      ...(r.suivantes ? [{ titre: 'Années suivantes', lignes: [avance(r.suivantes)] }] : []),
    ];
  });

  /**
   * For 2026 this gives the balance on 1 January 2026, noted as carried over from 2025.
   */
  private report(an: number, montant: number) {
    return { lib: `Solde au 1er janvier ${an}`, note: `report de ${an - 1}`, montant };
  }

  /** Ce que le groupe n'utilise pas ne se montre que s'il a déjà rapporté. */
  private entrees(r: ResultatEtat): Partie['lignes'] {
    // A feature that is switched off still keeps its line if its amount is not zero, since that
    // money is part of the total below.
    const utilise = this.g.fonctions();
    const ligne = (lib: string, nb: number, unite: string, montant: number) => ({
      lib,
      note: pluriel(nb, unite),
      montant,
    });
    // Monthly contributions are listed even at zero. Cards and events follow the rule above, then
    // come the other items in the order received. The last line shows repayments at 0 when loans
    // are in use but nothing has been repaid.
    return [
      ligne('Cotisations mensuelles', r.nbMens, 'versement', r.mens),
      ...(utilise.carteMembre || r.cartes
        ? [ligne('Cartes de membre', r.nbCartes, 'carte', r.cartes)]
        : []),
      ...(utilise.evenements || r.evts
        ? [ligne('Participations Événements', r.nbEvts, 'versement', r.evts)]
        : []),
      ...r.autresEntrees.map(({ nom, montant, nb }) => ligne(nom, nb, uniteEntree(nom), montant)),
      ...(utilise.prets && !r.remb ? [ligne(REMBOURSEMENTS, 0, 'remboursement', 0)] : []),
    ];
  }
}

/**
 * The amount keeps its sign, unlike spending. This constant and the next are declared after the
 * class, which works because `parties` reads them only when it is first evaluated.
 */
const avance = (montant: number) => ({
  lib: 'Daté des années suivantes',
  note: 'déjà compté dans la caisse',
  montant,
});

/**
 * Used for each category and, on a narrow screen, for the single line that sums them up, so both
 * get the same sign and the same note.
 */
const depense = ({ nom, montant, nb }: PosteEtat) => ({
  lib: nom,
  note: pluriel(nb, 'dépense'),
  montant: -montant,
});
