/*
 * Shows the group's cash summary: late payers, a share gauge and a one-line text of the same
 * figures. `remis` decides whether the gauge has the two tontine parts or the three parts of a
 * year, and `resume` reads the amounts back from whichever was chosen. For `remis` and `legende`,
 * `null` selects another display or source, while `undefined` means the data has not arrived.
 */
import { Component, booleanAttribute, computed, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { TextesApp } from '@commun/donnees/textes-app';
import { Barre } from '@commun/kit/directives/barre';
import { Compteur } from '@commun/kit/directives/compteur';
import { formatNombre, nombreSecable } from '@commun/regles/argent/montants';
import type { SyntheseCaisse } from '@commun/regles/argent/synthese-annee';
import {
  type RepartitionCaisse,
  partsCaisse,
  texteRetard,
} from '@commun/regles/argent/tableau-de-bord';

interface Part {
  genre: 'cot' | 'evt' | 'dep';
  nom: string;
  /**
   * Already formatted, or the unknown mark, so nothing can be computed from it; `part` carries the
   * number.
   */
  montant: string;
  /** En pour cent de la jauge. */
  part: number;
  titre: string;
}

const INCONNU = '…';

/**
 * La caisse du groupe, et d'où vient son argent. `etat`, `remis` et `legende` sont `undefined` tant
 * qu'une de leurs listes manque : un « … » tient alors leur place, jamais un zéro.
 */
@Component({
  selector: 'w-carte-caisse',
  imports: [Barre, Compteur, RouterLink],
  templateUrl: './carte-caisse.html',
  styleUrl: './carte-caisse.css',
})
export class CarteCaisse {
  readonly etat = input.required<SyntheseCaisse | undefined>();
  /** Les cagnottes remises ; `null` : le groupe ne se suit pas par ses tontines. */
  readonly remis = input<number | null | undefined>(null);
  /** La répartition de l'année ; `null` : celle de toute la caisse. */
  readonly legende = input<RepartitionCaisse | null | undefined>(null);
  /** Posée sur la page, quand une autre carte porte déjà la calebasse. */
  readonly clair = input(false, { transform: booleanAttribute });

  protected readonly entreMilliers = nombreSecable;

  protected readonly textes = inject(TextesApp);
  protected readonly retard = computed(() => {
    const etat = this.etat();
    return etat ? texteRetard(etat) : '';
  });
  /**
   * A zero `manque` makes `somme` the number 0, and `somme || ''` turns that into nothing. With 1
   * late out of 2 and no shortfall the text is `1 membre(s) sur 2 en retard`.
   */
  protected readonly infobulle = computed(() => {
    const etat = this.etat();
    if (!etat) return null;
    const { enRetard, total, manque } = etat;
    const somme = manque && ` — ${formatNombre(manque)} FCFA de cotisations échues non payées`;
    return `${enRetard} membre(s) sur ${total} en retard${somme || ''}`;
  });

  /**
   * The strict comparison matters: `undefined` must go to the tontine side and show two unknown
   * parts, whereas a loose test would show the three yearly ones.
   */
  protected readonly parts = computed((): Part[] =>
    this.remis() === null ? this.partsAnnee() : this.partsTontine(),
  );
  /**
   * Reads the parts by position, so their order in `partsAnnee` and `partsTontine` is binding. In
   * tontine mode there are two parts and `dep` is undefined, which is why that case returns first.
   */
  protected readonly resume = computed(() => {
    const [cot, evt, dep] = this.parts().map(({ montant }) => montant);
    if (this.remis() !== null) return `Cotisations ${cot} FCFA, Tegui ${evt} FCFA remis`;
    return (
      `En ${this.annee()?.annee ?? INCONNU} : cotisations et cartes de membre ${cot} FCFA, ` +
      `événements et autres entrées ${evt} FCFA, dépenses ${dep} FCFA`
    );
  });

  /**
   * `legende` wins unless it is `null`. When it is `undefined` it is returned as such, so the
   * parts show as unknown even if `etat` is there.
   */
  private readonly annee = computed((): RepartitionCaisse | undefined => {
    const [legende, etat] = [this.legende(), this.etat()];
    if (legende !== null) return legende;
    if (!etat) return undefined;
    const { annee, entrees, evts, sorties } = etat;
    return { annee, cot: entrees, evt: evts, dep: sorties, parts: partsCaisse(etat) };
  });

  private partsAnnee(): Part[] {
    const annee = this.annee();
    const de = annee ? ` de ${annee.annee}` : '';
    const part = (genre: Part['genre'], nom: string, quoi: string): Part => ({
      genre,
      nom,
      titre: quoi + de,
      part: annee?.parts[genre] ?? 0,
      montant: annee ? formatNombre(annee[genre]) : INCONNU,
    });
    return [
      part('cot', 'Cotisations', 'Cotisations mensuelles et cartes de membre'),
      part('evt', 'Événements et autres', 'Événements et autres entrées'),
      part('dep', 'Dépenses', 'Dépenses'),
    ];
  }

  /**
   * A share is taken of receipts plus payouts: 3 500 in and 1 500 paid out make 5 000, so 70 and
   * 30. An unknown side counts as 0 in that sum yet is still displayed as `…`. Testing `valeur &&
   * somme` gives 0 for an unknown or zero amount and avoids dividing by zero.
   */
  private partsTontine(): Part[] {
    const [etat, remis] = [this.etat(), this.remis() ?? undefined];
    const verse = etat && etat.entrees + etat.evts + (etat.autresEntrees || 0);
    const somme = (verse ?? 0) + (remis ?? 0);
    const part = (genre: Part['genre'], nom: string, valeur: number | undefined): Part => ({
      genre,
      nom,
      titre: '',
      montant: valeur === undefined ? INCONNU : formatNombre(valeur),
      part: valeur && somme ? Math.round((valeur / somme) * 100) : 0,
    });
    return [part('cot', 'Cotisations', verse), part('evt', 'Tegui', remis)];
  }
}
