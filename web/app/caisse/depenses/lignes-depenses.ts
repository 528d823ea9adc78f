import { Directive, input, output } from '@angular/core';
import { styleCategorie } from '@commun/regles/argent/caisse';
import { formatNombre } from '@commun/regles/argent/montants';
import type { Depense } from '@commun/regles/enregistrements';

/** Ce que le tableau et la liste des dépenses reçoivent et demandent. */
@Directive()
export abstract class LignesDepenses {
  readonly liste = input.required<readonly Depense[]>();
  readonly total = input.required<number>();
  /** « mars », ou « 2026 ». */
  readonly periode = input.required<string>();
  /** Peut supprimer. */
  readonly admin = input(false);
  readonly arme = input<string | null>(null);
  readonly retire = input<string | null>(null);

  readonly armer = output<string>();
  readonly supprimer = output<string>();

  protected readonly style = styleCategorie;
  protected readonly nombre = formatNombre;
}
