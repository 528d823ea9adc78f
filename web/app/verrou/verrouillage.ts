import { Injectable, Injector, inject } from '@angular/core';
import { initialesMembre } from '@commun/regles/personnes/noms';
import { CLES_VERROU, issueVerrou } from '@commun/regles/acces/verrou';
import { lireAccesRapide } from '../partage/cet-appareil';
import { EtatVerrou, nomDuProfil } from './etat-verrou';
import { MemoireVerrou, marquer } from './memoire-verrou';
import { cacherPage, retirerFocus } from './page-cachee';

/** Montre l'écran de verrou. */
@Injectable({ providedIn: 'root' })
export class Verrouillage {
  private readonly etat = inject(EtatVerrou);
  private readonly memoire = inject(MemoireVerrou);
  private readonly injecteur = inject(Injector);

  /** Ferme l'application si quelque chose peut la rouvrir ici ; faux sinon. */
  fermer(moment: 'ouverture' | 'rechargement' | 'inactivite'): boolean {
    const uid = this.etat.compte()?.uid;
    if (!uid) return false;
    const issue = issueVerrou(moment, this.memoire.ici(uid));
    if (issue === 'direct') return false;
    if (moment === 'inactivite') rejouerIntro();
    this.afficher(uid, issue === 'bio');
    return true;
  }

  afficher(uid: string, preferBio: boolean): void {
    const { bio: aBio, code: aCode, bioACreer: aCreer } = this.memoire.ici(uid);
    const acces = lireAccesRapide();
    const parBio = aBio && (preferBio || !aCode);
    this.etat.aide.set('');
    cacherPage();
    retirerFocus();
    marquer(CLES_VERROU.verrouille, true, 'session');
    dispatchEvent(new Event('wonsara:verrou'));
    this.etat.ecran.set({
      uid,
      mode: parBio ? 'bio' : aCode ? 'code' : 'reprendre',
      aBio,
      aCode,
      aCreer,
      nom: '',
      ini: '',
      code: (acces?.uid === uid && acces.code) || '',
    });
    void this.nommer(uid);
    // Une clé à créer attend que la personne touche le bouton.
    if (preferBio && aBio && !aCreer) void this.essayerCle();
  }

  private async essayerCle(): Promise<void> {
    try {
      const { Deverrouillage } = await import('./deverrouillage');
      await this.injecteur.get(Deverrouillage).deverrouiller(true);
    } catch {
      // Son bouton est à l'écran.
    }
  }

  private async nommer(uid: string): Promise<void> {
    const profil = await this.etat.profilDe(uid);
    const nom = nomDuProfil(profil);
    const ini = nom && initialesMembre(profil);
    this.etat.ecran.update((ecran) => (ecran?.uid === uid ? { ...ecran, nom, ini } : ecran));
  }
}

/** L'animation d'ouverture, posée sur la fenêtre par la page d'accueil. */
function rejouerIntro(): void {
  (window as { wonsaraIntro?: () => void }).wonsaraIntro?.();
}
