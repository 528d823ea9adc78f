/*
 * Creates the device's biometric key for an account, records it locally, and forgets it on
 * request. `creerCle` does the work and returns an outcome without showing a message; `activerBio`
 * and `desactiverBio` act on the current account and turn the result into a notice. The lock state
 * and the lock memory are updated together, so both must change in any new path.
 */
import { Injectable, inject } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { AvisCourant } from '@commun/kit/avis';
import { nomBioTitre } from '@commun/regles/acces/ouvrir-verrou';
import { creerCleAppareil, estAnnulation } from './cle-appareil';
import { EtatVerrou, nomDuProfil } from './etat-verrou';
import { MARQUE_BIO_REFUSEE, MemoireVerrou, marquer } from './memoire-verrou';

/** La clé biométrique du compte sur cet appareil : la créer, l'oublier. */
@Injectable({ providedIn: 'root' })
export class Biometrie {
  private readonly k = inject(ClientDonnees);
  private readonly avis = inject(AvisCourant);
  private readonly etat = inject(EtatVerrou);
  private readonly memoire = inject(MemoireVerrou);

  async creerCle(uid: string): Promise<'ok' | 'annule' | 'indisponible'> {
    let id: string;
    try {
      // A profile without a usable name falls back to the application's name.
      id = await creerCleAppareil(uid, nomDuProfil(this.etat.profilConnu(uid)) || 'Wonsara');
    } catch (erreur) {
      // A cancellation leaves the refusal mark alone, so the person can be asked again.
      if (estAnnulation(erreur)) return 'annule';
      // L'appareil ne sait pas : ne plus le lui demander.
      marquer(MARQUE_BIO_REFUSEE);
      return 'indisponible';
    }
    // The device prompt may stay up for a while. If this account is no longer open when it
    // returns, the new key is not recorded and the outcome counts as cancelled.
    if (!this.etat.estOuvert(uid)) return 'annule';
    this.memoire.ecrireBio(uid, { id, le: Date.now() });
    // A success lifts the mark left by an earlier failure.
    marquer(MARQUE_BIO_REFUSEE, false);
    this.garderAppareil();
    this.etat.surBio(true);
    this.memoire.garderCompte(uid, { bio: true });
    return 'ok';
  }

  /**
   * `silencieux` hides only the success notice; a cancellation or an unavailable device is still
   * reported. Without a current account it returns false with no message.
   */
  async activerBio(silencieux = false): Promise<boolean> {
    const compte = this.etat.compte();
    if (!compte) return false;
    const issue = await this.creerCle(compte.uid);
    if (issue === 'ok') {
      this.etat.proposition.set(null);
      if (!silencieux) {
        this.avis.montrer(
          'Déverrouillage activé sur tous vos appareils : chacun demandera sa propre sécurité',
          4_000,
        );
      }
      return true;
    }
    const texte =
      issue === 'annule'
        ? `${nomBioTitre(this.etat.bio)} : activation annulée`
        : "Le déverrouillage par l'appareil n'est pas disponible ici";
    this.avis.montrer(texte, 3_500);
    return false;
  }

  desactiverBio(): void {
    const compte = this.etat.compte();
    if (!compte) return;
    this.memoire.ecrireBio(compte.uid, null);
    this.etat.surBio(false);
    this.memoire.garderCompte(compte.uid, { bio: false });
    this.avis.montrer(`${nomBioTitre(this.etat.bio)} désactivé sur tous vos appareils`);
  }

  /** Un appareil qui se rouvre d'un doigt reste parmi ceux du compte. */
  private garderAppareil(): void {
    const sid = this.k.session()?.sid;
    if (!sid) return;
    const data = { garde: true };
    // Not awaited, and a failure is swallowed: the key is already recorded, so activation succeeds
    // even if this write does not.
    this.k
      .ecrire([{ collection: 'sessions', id: sid, type: 'update', data }])
      .catch(() => undefined);
  }
}
