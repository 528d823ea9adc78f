import { inject } from '@angular/core';
import type { Ecriture } from '@commun/regles/collections';
import { heureJuste } from '@commun/regles/mois/heure-juste';
import { EspaceGestion } from './espace-gestion';

const MEME_LIGNE_MS = 15 * 60_000;

/**
 * Écrit ce que règle un panneau, avec sa ligne au journal. Quand il s'enregistre `seul`, la même ligne
 * ne se redit pas avant un quart d'heure.
 */
export class EcritureEspacee {
  private readonly g = inject(EspaceGestion);
  private derniere = { texte: '', le: 0 };

  async ecrire(
    ops: readonly Ecriture[],
    { texte, groupeId, seul }: { texte: string; groupeId: string; seul: boolean },
  ): Promise<void> {
    const maintenant = heureJuste();
    const { derniere } = this;
    const redite = texte === derniere.texte && maintenant - derniere.le < MEME_LIGNE_MS;
    const ligne = seul && redite ? [] : this.g.ligneJournal('modification', texte, { groupeId });
    const lot = [...ops, ...ligne];
    if (lot.length) await this.g.ecrire(lot);
    if (ligne.length) this.derniere = { texte, le: maintenant };
  }
}
