/*
 * Hands the open group's state to exporterClasseur and relays its messages to the dialogues, one
 * export at a time.
 */
import { inject, signal } from '@angular/core';
import { exporterClasseur } from '@commun/donnees/export-classeur';
import { Dialogues } from '@commun/kit/dialogues';
import { EspaceGestion } from '../etat/gestion/espace-gestion';

/** Remet tout le groupe en un classeur, un à la fois, et dit lequel. */
export class ExportGroupe {
  private readonly g = inject(EspaceGestion);
  private readonly dialogues = inject(Dialogues);
  private readonly _enCours = signal(false);
  readonly enCours = this._enCours.asReadonly();

  async exporter(): Promise<void> {
    // A second call during an export leaves silently. The flag goes up before the first await, so
    // two quick clicks cannot both pass.
    if (this._enCours()) return;
    this._enCours.set(true);
    try {
      await exporterClasseur(this.g, (texte, erreur) => this.dialogues.dire(texte, erreur));
    } finally {
      // Lowered even when the export throws; the error still reaches the caller.
      this._enCours.set(false);
    }
  }
}
