import { Component, computed, input } from '@angular/core';

/** La carte de membre de l'année. Elle remplit la largeur qu'on lui donne, et tout suit. */
@Component({
  selector: 'w-carte-membre',
  templateUrl: './carte-membre.html',
  styleUrl: './carte-membre.css',
  host: { role: 'img', '[attr.aria-label]': 'libelle()' },
})
export class CarteMembre {
  readonly groupe = input.required<string>();
  readonly logo = input<string | null>();
  readonly nom = input.required<string>();
  /** Le matricule court, ou les initiales. */
  readonly pastille = input.required<string>();
  /** Vide pour un simple membre. */
  readonly role = input('');
  readonly commission = input('');
  readonly grade = input('');
  readonly annee = input.required<string | number>();
  /** Image du QR code de la carte de visite. */
  readonly qr = input<string | null>();

  protected readonly capitales = computed(() => this.nom().toLocaleUpperCase('fr'));
  protected readonly libelle = computed(
    () => `Carte de membre ${this.groupe()} ${this.annee()}, ${this.nom()}`,
  );
}
