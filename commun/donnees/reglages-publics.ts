import { Injectable, inject, signal, untracked } from '@angular/core';
import { ClientDonnees } from './client-donnees';

/** Ce que le serveur dit à tous, même sans compte. */
export interface ReglagesDuServeur {
  /** Change quand les textes de l'application changent. */
  textesApp?: string | number;
  /** Le serveur peut envoyer des e-mails. */
  email?: boolean;
  logo?: unknown;
}

/** Les réglages publics, reçus par un flux que tous ses détenteurs partagent. */
@Injectable({ providedIn: 'root' })
export class ReglagesPublics {
  private readonly k = inject(ClientDonnees);
  private readonly _reglages = signal<ReglagesDuServeur | null>(null);
  /** Les derniers reçus ; rien avant les premiers. */
  readonly reglages = this._reglages.asReadonly();

  private source: EventSource | null = null;
  private n = 0;

  /** Garde le flux ouvert jusqu'à l'appel de la fonction rendue. */
  ouvrir(): () => void {
    this.n++;
    this.brancher();
    let rendu = false;
    return () => {
      if (rendu) return;
      rendu = true;
      if (--this.n > 0) return;
      this.source?.close();
      this.source = null;
    };
  }

  /** Le peu qu'une seule question peut apprendre, quand le flux manque. */
  async lireUneFois(): Promise<void> {
    try {
      const { email } = await this.k.appel(
        'POST',
        '/.netlify/functions/mdp-oublie',
        { action: 'canaux' },
        { garderSession: true },
      );
      if (!untracked(this._reglages)) this._reglages.set({ email: email === true, logo: null });
    } catch {
      // Sans réponse, les pages gardent leur présentation ordinaire.
    }
  }

  private brancher(): void {
    if (this.source) return;
    if (typeof EventSource === 'undefined') {
      void this.lireUneFois();
      return;
    }
    const source = new EventSource(this.k.url('/api/public/reglages'));
    this.source = source;
    source.addEventListener('reglages', ({ data }: MessageEvent<string>) => {
      try {
        const recus = JSON.parse(data) as ReglagesDuServeur | null;
        if (recus && typeof recus === 'object') this._reglages.set(recus);
      } catch {
        // Message coupé en route : le suivant le remplacera.
      }
    });
    source.addEventListener('error', () => {
      // Une coupure se répare seule ; seul un flux fermé pour de bon est à remplacer.
      if (source.readyState !== EventSource.CLOSED || source !== this.source) return;
      this.source = null;
      if (!untracked(this._reglages)) void this.lireUneFois();
    });
  }
}
