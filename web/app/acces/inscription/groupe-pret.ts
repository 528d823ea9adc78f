/*
 * Presents the new group's code and two ways to pass it on: a clipboard copy, confirmed by a flag
 * that drops after two seconds, and a ready-written message opened in WhatsApp.
 */
import { Component, DestroyRef, inject, input, output, signal } from '@angular/core';
import { AvisCourant } from '@commun/kit/avis';
import { copier } from '@commun/kit/copier';
import { Icone } from '@commun/kit/icone';
import { ADRESSE_PRODUIT, NOM_PRODUIT } from '@commun/regles/produit';
import { ouvrirAdresse } from '../../partage/ouvrir-apres';
import { HaloOr } from '../../plateforme/halo';
import { lienWhatsapp } from '@commun/regles/messages/lien-whatsapp';

const COPIE_MS = 2_000;

/** Le groupe existe : son matricule, à donner aux membres. */
@Component({
  selector: 'w-groupe-pret',
  imports: [HaloOr, Icone],
  templateUrl: './groupe-pret.html',
  styleUrl: './groupe-pret.css',
})
export class GroupePret {
  readonly code = input.required<string>();
  readonly seConnecter = output<void>();

  protected readonly copie = signal(false);
  private readonly avis = inject(AvisCourant);
  /**
   * Each successful copy adds its own timer, so they are all kept for clearing when the component
   * is destroyed.
   */
  private readonly minuteurs: ReturnType<typeof setTimeout>[] = [];

  constructor() {
    inject(DestroyRef).onDestroy(() => this.minuteurs.forEach(clearTimeout));
  }

  protected async copier(): Promise<void> {
    // A failed copy raises a notice and returns early, so the confirmation flag never shows for a
    // code that was not copied.
    if (!(await copier(this.code()))) {
      this.avis.erreur('Copie impossible sur cet appareil');
      return;
    }
    this.copie.set(true);
    this.minuteurs.push(setTimeout(() => this.copie.set(false), COPIE_MS));
  }

  protected partager(): void {
    // Removes only the leading scheme, so the address reads more naturally inside the sentence.
    const adresse = ADRESSE_PRODUIT.replace(/^https?:\/\//, '');
    const texte = `Rejoignez notre groupe sur ${NOM_PRODUIT} (${adresse}) avec le matricule ${this.code()}.`;
    ouvrirAdresse(lienWhatsapp('', texte), 'fenetre');
  }
}
