import { inject, signal } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import type { Envoi } from '@commun/regles/actions';
import { adresseSure } from '@commun/regles/application/adresse-sure';
import type { PaiementOuvert } from '@commun/regles/argent/actions';
import { MOYEN_WAVE_LIEN } from '@commun/regles/argent/moyens-paiement';
import { ERREUR_MUETTE } from '@commun/regles/textes/erreur-muette';
import { ouvrirAdresse, ouvrirApres } from '../partage/ouvrir-apres';

/** Un paiement par lien, que le membre fait puis prouve. */
export type PaiementAttendu = PaiementOuvert & { paiementId: string };

/** Au-delà, mieux vaut le dire : le membre attend devant un onglet vide. */
const OUVERTURE_MS = 20_000;

type Payable = 'cotisation' | 'evenement' | 'tontine';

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
  private readonly action = new ActionEnCours();

  readonly envoi = this.action.enCours;
  readonly erreur = this.action.erreur;
  readonly attente = signal<PaiementAttendu | null>(null);

  async payer<A extends Payable>(
    action: A,
    demande: Envoi<'paiement', A> & { moyen: string },
  ): Promise<boolean> {
    const demander = (aller: (adresse: string) => void) => this.demander(action, demande, aller);
    const parWave = demande.moyen === MOYEN_WAVE_LIEN;
    let attendu = false;
    await this.action.faire(async () => {
      attendu = await (parWave
        ? ouvrirApres('fenetre', demander, 'Ouverture de la page Wave…')
        : demander((adresse) => ouvrirAdresse(adresse, 'fenetre')));
    }, "Le paiement n'a pas pu s'ouvrir");
    return attendu;
  }

  private async demander<A extends Payable>(
    action: A,
    demande: Envoi<'paiement', A>,
    aller: (adresse: string) => void,
  ): Promise<boolean> {
    const uid = this.k.session()?.uid;
    const recu: PaiementOuvert = await this.serveur.agir('paiement', action, demande, {
      delai: OUVERTURE_MS,
    });
    // Une autre personne a pris l'appareil : ce paiement n'est pas le sien.
    if (this.k.session()?.uid !== uid) return false;
    const { attente, paiementId, om } = recu;
    const url = (recu.url && adresseSure(recu.url, this.k.base || location.origin)) || '';
    if (attente && paiementId && (url || om)) {
      // Orange Money se paie sans page : le membre envoie lui-même à un numéro.
      if (!om) aller(url);
      this.attente.set({ ...recu, paiementId, url });
      return true;
    }
    if (!url) throw new ErreurApi('erreur', ERREUR_MUETTE);
    ouvrirAdresse(url, 'page');
    return false;
  }
}
