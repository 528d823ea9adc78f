import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { Volet } from '@commun/kit/volet';
import { type TypeOperation, typesOp } from '@commun/regles/perso/operations';

/** Note une opération du commerce ; `fermer` porte la phrase d'un succès. */
@Component({
  selector: 'w-volet-operation',
  imports: [Volet],
  template: `<w-volet [titre]="noms[type()]" (ferme)="fermer.emit(undefined)" />`,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class VoletOperation {
  readonly type = input.required<TypeOperation>();
  /** Le mois que montre la page ; sans eux, le mois en cours. */
  readonly an = input<number | null>(null);
  readonly mois = input<number | null>(null);
  readonly fermer = output<string | undefined>();

  protected readonly noms = typesOp;
}
