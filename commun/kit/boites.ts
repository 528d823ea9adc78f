/*
 * Renders the question held by Dialogues and sends the answer back through the request itself:
 * confirming calls its resoudre with whatever the password field holds.
 */
import {
  Component,
  DestroyRef,
  ElementRef,
  effect,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { type DemandeDialogue, Dialogues } from './dialogues';
import { TempsDeVoir } from './directives/temps-de-voir';
import { Fond } from './fond';
import { IdConnexion } from './id-connexion';
import { Modale } from './modale';
import { ChampMdp, VoirMdp } from './voir-mdp';

/** Montre la question ouverte du `Dialogues` de la page. */
@Component({
  selector: 'w-boites',
  imports: [ChampMdp, Fond, IdConnexion, Modale, TempsDeVoir, VoirMdp],
  templateUrl: './boites.html',
  styleUrl: './boites.css',
})
export class Boites {
  protected readonly dialogues = inject(Dialogues);
  protected readonly voir = signal(false);
  private readonly champ = viewChild<ElementRef<HTMLInputElement>>('mdpChamp');

  constructor() {
    this.dialogues.montrer(inject(DestroyRef));
    // Chaque question de mot de passe repart d'un champ vide et masqué.
    effect(() => {
      // Both signals are read before the return, so the effect runs again whether the field or the
      // question comes last.
      const champ = this.champ()?.nativeElement;
      const demande = this.dialogues.confirmation();
      if (!champ || !demande?.mdp) return;
      this.voir.set(false);
      champ.value = '';
      // Deferred to a later task, once the effect is over.
      setTimeout(() => champ.focus());
    });
  }

  /**
   * Without a password field on screen, the second argument is an empty string.
   */
  protected confirmer(demande: DemandeDialogue): void {
    demande.resoudre(true, this.champ()?.nativeElement.value ?? '');
  }
}
