import { inject } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import type { Envoi } from '@commun/regles/actions';
import type { PaiementOuvert } from '@commun/regles/argent/actions';
import { MOYEN_WAVE_LIEN } from '@commun/regles/argent/moyens-paiement';
import { ERREUR_MUETTE } from '@commun/regles/textes/erreur-muette';
import { ouvrirAdresse, ouvrirApres } from '../partage/ouvrir-apres';
import { OUVERTURE_MS, OUVERTURE_WAVE, PaiementsSuivis } from './en-cours/paiements-suivis';

type Payable = 'cotisation' | 'evenement' | 'tontine';

/**
 * Demander à payer en ligne, et ouvrir la page de paiement. Une par écran qui fait payer :
 *
 *   protected readonly paiement = new DemandePaiement();
 *   const ouvert = await this.paiement.payer('cotisation', { groupeId, annee, mois, moyen });
 *
 * `payer` s'appelle dans le toucher même : le navigateur n'ouvre d'onglet qu'à ce moment. Il rend vrai
 * quand le membre doit maintenant payer par le lien puis joindre sa preuve (`<w-paiements-en-cours>` le
 * montre) ; pour une passerelle, toute l'application part vers elle.
 */
export class DemandePaiement {
  private readonly k = inject(ClientDonnees);
  private readonly serveur = inject(FonctionsServeur);
  private readonly suivis = inject(PaiementsSuivis);
  private readonly action = new ActionEnCours();

  readonly envoi = this.action.enCours;
  readonly erreur = this.action.erreur;

  async payer<A extends Payable>(
    action: A,
    demande: Envoi<'paiement', A> & { moyen: string },
  ): Promise<boolean> {
    const demander = (aller: (adresse: string) => void) => this.demander(action, demande, aller);
    const parWave = demande.moyen === MOYEN_WAVE_LIEN;
    let attendu = false;
    await this.action.faire(async () => {
      attendu = await (parWave
        ? ouvrirApres('fenetre', demander, OUVERTURE_WAVE)
        : demander((adresse) => ouvrirAdresse(adresse, 'fenetre')));
    }, "Le paiement n'a pas pu s'ouvrir");
    return attendu;
  }

  private async demander<A extends Payable>(
    action: A,
    demande: Envoi<'paiement', A> & { moyen: string },
    aller: (adresse: string) => void,
  ): Promise<boolean> {
    const uid = this.k.session()?.uid;
    const recu: PaiementOuvert = await this.serveur.agir('paiement', action, demande, {
      delai: OUVERTURE_MS,
    });
    // Une autre personne a pris l'appareil : ce paiement n'est pas le sien.
    if (this.k.session()?.uid !== uid) return false;
    const { attente, paiementId: id, om, montant } = recu;
    const url = this.suivis.adresse(recu);
    if (attente && id && (url || om)) {
      const lien = { statut: 'en_attente', fournisseur: demande.moyen, montant };
      this.suivis.ouvrir({ ...demande, ...lien, id, type: action }, recu);
      // Orange Money se paie sans page : le membre envoie lui-même à un numéro.
      if (!om) aller(url);
      return true;
    }
    if (!url) throw new ErreurApi('erreur', ERREUR_MUETTE);
    ouvrirAdresse(url, 'page');
    return false;
  }
}
