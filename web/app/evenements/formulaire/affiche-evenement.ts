import { type Signal, computed, inject, signal } from '@angular/core';
import { EcrituresArgent } from '@commun/donnees/ecritures-argent';
import { compresserImage } from '@commun/kit/images';
import type { Ecriture } from '@commun/regles/collections';
import {
  TAILLE_MAX_AFFICHE,
  documentAffiche,
  imageAfficheValide,
} from '@commun/regles/evenements/affiches';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';

const ILLISIBLE = 'Image illisible ou trop lourde : choisissez une photo (JPEG, PNG…)';

/** L'affiche que le formulaire montre : celle de l'événement, tant que la personne n'y a pas touché. */
export class AfficheEvenement {
  private readonly g = inject(EspaceGestion);
  private readonly envois = inject(EcrituresArgent);
  private readonly evenementId: Signal<string | undefined>;

  /** `undefined` : rien de changé ; `null` : retirée. */
  private readonly choix = signal<string | null | undefined>(undefined);
  private readonly actuelle = computed(
    () => this.g.affiches().get(this.evenementId() ?? '') ?? null,
  );
  readonly image = computed(() => {
    const choix = this.choix();
    return choix === undefined ? this.actuelle() : choix;
  });
  readonly changee = computed(() => this.image() !== this.actuelle());
  readonly charge = signal(false);

  constructor(evenementId: Signal<string | undefined>) {
    this.evenementId = evenementId;
  }

  retirer(): void {
    this.choix.set(null);
  }

  /** Réduit l'image choisie ; rend la phrase à montrer quand elle ne convient pas. */
  async choisir(champ: HTMLInputElement): Promise<string> {
    const fichier = champ.files?.[0];
    // Sans cela, choisir de nouveau le même fichier ne ferait rien.
    champ.value = '';
    if (!fichier || this.g.lectureSeule()) return '';
    this.charge.set(true);
    try {
      const image = await compresserImage(fichier, TAILLE_MAX_AFFICHE);
      if (!imageAfficheValide(image)) return ILLISIBLE;
      this.choix.set(image);
      return '';
    } finally {
      this.charge.set(false);
    }
  }

  /** Après l'événement, qui est déjà enregistré : faux quand l'affiche ne l'est pas. */
  async enregistrer(groupeId: string, id: string, date: string, avant?: string): Promise<boolean> {
    const image = this.image();
    // Sa date de fin suit celle de l'événement.
    if (!this.changee() && (!image || date === avant)) return true;
    const ref = { collection: 'affichesEvenements', id } as const;
    const op: Ecriture = image
      ? { ...ref, type: 'set', data: documentAffiche(groupeId, image, { date }, this.g.uid) }
      : { ...ref, type: 'delete' };
    return this.envois.ecrire([op]).then(
      () => true,
      () => false,
    );
  }
}
