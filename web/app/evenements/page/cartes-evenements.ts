import { ChangeDetectionStrategy, Component, inject, input, output } from '@angular/core';
import { Icone } from '@commun/kit/icone';
import { VisionneuseAffiche } from '@commun/kit/visionneuse-affiche';
import { formatMontant } from '@commun/regles/argent/montants';
import type { CarteEvenement } from '@commun/regles/evenements/resume-evenement';

/** Les événements sur téléphone ; la page les compte, et ouvre celui qu'on touche. */
@Component({
  selector: 'w-cartes-evenements',
  imports: [Icone],
  templateUrl: './cartes-evenements.html',
  styleUrl: './cartes-evenements.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CartesEvenements {
  readonly cartes = input.required<readonly CarteEvenement[]>();
  readonly vue = input<'avenir' | 'passes'>('avenir');
  /** L'id de l'événement touché. */
  readonly ouvrir = output<string>();

  private readonly visionneuse = inject(VisionneuseAffiche);
  protected readonly montant = formatMontant;

  protected libAffiche(nom: string | undefined): string {
    return `Agrandir l'affiche de ${nom || "l'événement"}`;
  }

  protected agrandir(image: string, nom: string | undefined): void {
    this.visionneuse.ouvrir(image, nom);
  }
}
