/*
 * Opens the card full size and, for an account entitled to a visiting card, asks the server for a
 * token and draws the address built from it as a QR image. The image is stored with the uid it was
 * requested for, so a reply that arrives after the sheet has moved to another account stays
 * hidden.
 */
import { computed, inject, signal } from '@angular/core';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { adresseServeur } from '@commun/donnees/pont-natif';
import { imageQr } from '../carte/code-qr';
import type { SocleFiche } from './socle-fiche';

/** La carte en grand ; celle d'un responsable porte le QR code de sa carte de visite. */
export class CarteVisiteFiche {
  private readonly s: SocleFiche;
  private readonly serveur = inject(FonctionsServeur);

  readonly cartePleine = signal(false);
  private readonly code = signal<{ uid: string; image: string } | null>(null);
  readonly qrCarte = computed(() => {
    const code = this.code();
    // With neither code nor account, both ids are undefined and the comparison holds; the inner
    // fallback is what still gives null.
    return code?.uid === this.s.compte()?.id ? (code?.image ?? null) : null;
  });

  constructor(socle: SocleFiche) {
    this.s = socle;
  }

  async ouvrirCarte(): Promise<void> {
    this.cartePleine.set(true);
    const [uid, groupeId] = [this.s.compte()?.id, this.s.e.groupeId()];
    if (!uid || !groupeId || !this.s.qui.carteVisite() || this.qrCarte()) return;
    try {
      const { jeton } = await this.serveur.lire('carte-visite', 'jeton', { uid, groupeId });
      // Only a token of exactly 22 word characters or hyphens goes into the address; with anything
      // else the card simply has no QR code.
      if (!/^[\w-]{22}$/.test(jeton)) return;
      const svg = await imageQr(`${adresseServeur() || location.origin}/cm/${jeton}`);
      this.code.set({ uid, image: `data:image/svg+xml;utf8,${encodeURIComponent(svg)}` });
    } catch {
      // La carte se montre sans son QR code.
    }
  }
}
