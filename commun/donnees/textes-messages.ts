import { Injectable, computed, inject } from '@angular/core';
import { ClientDonnees } from './client-donnees';

/** Les textes des messages, tels que la plateforme les a changés. */
@Injectable({ providedIn: 'root' })
export class TextesMessages {
  private readonly k = inject(ClientDonnees);
  private readonly suivi = this.k.ecouterDocSelon(() =>
    this.k.connecte() ? { collection: 'parametres', id: 'messages' } : null,
  );
  /** `null` avant la réponse, et quand rien n'est changé. */
  readonly textes = computed(() => this.suivi() ?? null);
}
