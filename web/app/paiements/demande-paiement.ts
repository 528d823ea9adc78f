import { DOCUMENT, inject, signal } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { enErreurApi } from '@commun/donnees/erreur-api';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import type { Envoi } from '@commun/regles/actions';
import type { PaiementOuvert } from '@commun/regles/argent/actions';
import { MOYEN_WAVE_LIEN } from '@commun/regles/argent/moyens-paiement';

/** Un paiement par lien, que le membre fait puis prouve. */
export type PaiementAttendu = PaiementOuvert & { paiementId: string };

/**
 * Demander à payer en ligne, et ouvrir la page de paiement. Une par écran qui fait payer :
 *
 *   protected readonly paiement = new DemandePaiement();
 *   const ouvert = await this.paiement.payer('cotisation', { groupeId, annee, mois, moyen });
 *
 * `payer` s'appelle dans le toucher même : le navigateur n'ouvre d'onglet qu'à ce moment. Il rend vrai
 * quand le membre doit maintenant payer par le lien puis joindre sa preuve (`attente` dit lequel) ; pour
 * une passerelle, toute l'application part vers elle.
 */
export class DemandePaiement {
  private readonly k = inject(ClientDonnees);
  private readonly serveur = inject(FonctionsServeur);
  private readonly fenetre = inject(DOCUMENT).defaultView!;

  private readonly _envoi = signal(false);
  readonly envoi = this._envoi.asReadonly();
  readonly erreur = signal('');
  readonly attente = signal<PaiementAttendu | null>(null);

  async payer<A extends 'cotisation' | 'evenement' | 'tontine'>(
    action: A,
    demande: Envoi<'paiement', A> & { moyen: string },
  ): Promise<boolean> {
    if (this._envoi()) return false;
    const onglet = demande.moyen === MOYEN_WAVE_LIEN ? this.preparerOnglet() : null;
    const uid = this.k.session()?.uid;
    this._envoi.set(true);
    this.erreur.set('');
    try {
      const recu: PaiementOuvert = await this.serveur.agir('paiement', action, demande);
      // Une autre personne a pris l'appareil : ce paiement n'est pas le sien.
      if (this.k.session()?.uid !== uid) {
        onglet?.close();
        return false;
      }
      const url = this.adresseSure(recu.url);
      // Seul Orange Money peut se payer sans page : le membre envoie lui-même à un numéro.
      if (!url && !(recu.attente && recu.om)) throw new Error('adresse refusée');
      if (!recu.attente || !recu.paiementId) {
        onglet?.close();
        this.fenetre.location.assign(url);
        return false;
      }
      if (recu.om) onglet?.close();
      else if (onglet) onglet.location.href = url;
      else this.ouvrir(url);
      this.attente.set({ ...recu, paiementId: recu.paiementId, url });
      return true;
    } catch (cause) {
      onglet?.close();
      const { code, message } = enErreurApi(cause);
      this.erreur.set(code === 'erreur' ? "Le paiement n'a pas pu s'ouvrir" : message);
      return false;
    } finally {
      this._envoi.set(false);
    }
  }

  /** Ouvre la page de paiement dans un nouvel onglet, qui ne peut rien sur l'application. */
  ouvrir(url: string): void {
    this.fenetre.open(url, '_blank', 'noopener,noreferrer');
  }

  private preparerOnglet(): Window | null {
    // Avec « noopener », le navigateur ne rendrait pas l'onglet à remplir.
    const onglet = this.fenetre.open('', '_blank');
    if (onglet) onglet.opener = null;
    return onglet;
  }

  /** Une adresse chiffrée, ou celle de l'application ; vide pour toute autre. */
  private adresseSure(url = ''): string {
    if (!url) return '';
    const siennes = [this.fenetre.location.origin, this.k.base].filter(Boolean);
    try {
      const lue = new URL(url, this.k.base || this.fenetre.location.origin);
      return lue.protocol === 'https:' || siennes.includes(lue.origin) ? lue.href : '';
    } catch {
      return '';
    }
  }
}
