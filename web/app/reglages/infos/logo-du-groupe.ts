import { inject } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { Dialogues } from '@commun/kit/dialogues';
import { carrerImage, chargerImage } from '@commun/kit/images';
import { TAILLES_ICONES } from '@commun/regles/groupe/icone-app';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { IconesGroupe } from '../../plateforme/icones-groupe';

const COTE = 256;
const QUALITE = 0.85;

/** Change le logo du groupe, et les icônes de l'application installée avec lui. */
export class LogoDuGroupe {
  private readonly g = inject(EspaceGestion);
  private readonly dialogues = inject(Dialogues);
  private readonly icones = inject(IconesGroupe);
  private readonly action = new ActionEnCours();
  readonly enCours = this.action.enCours;

  async choisir(fichier: File): Promise<void> {
    const groupeId = this.g.groupeId();
    const adresse = URL.createObjectURL(fichier);
    try {
      const image = await chargerImage(adresse);
      const logo = image && (await carrerImage(image, COTE, QUALITE));
      // Le logo était pour le groupe d'avant.
      if (!logo || groupeId !== this.g.groupeId()) return;
      await this.maj(logo, image);
    } finally {
      URL.revokeObjectURL(adresse);
    }
  }

  /** `null` rend au groupe ses initiales. */
  async maj(logo: string | null, image?: HTMLImageElement): Promise<void> {
    const id = this.g.groupeId();
    if (!id || this.enCours()) return;
    const { verifies } = this.icones;
    const dejaVu = verifies.has(id);
    // Avant l'écriture : sinon la coquille, prévenue par le flux, referait les icônes de la copie réduite.
    if (logo) verifies.add(id);
    const ecrit = await this.action.faire(
      () => this.g.ecrire([{ collection: 'groupes', id, type: 'update', data: { logo } }]),
      'Enregistrement impossible',
    );
    if (!ecrit) {
      if (!dejaVu) verifies.delete(id);
      this.dialogues.dire(this.action.erreur(), true);
      return;
    }
    this.dialogues.dire(logo ? 'Logo mis à jour' : 'Logo réinitialisé');
    if (logo) void this.icones.publier({ id, logo }, image);
    else {
      for (const taille of TAILLES_ICONES) {
        const op = { collection: 'iconesGroupe', id: `${id}-${taille}`, type: 'delete' } as const;
        // Une icône qui reste n'est plus montrée : la fiche du groupe n'a plus de logo.
        this.g.ecrire([op]).catch(() => undefined);
      }
    }
  }
}
