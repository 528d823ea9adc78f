import { Injectable, inject } from '@angular/core';
import {
  CLES_VERROU,
  VERIF_INACTIVITE_MS,
  inactif,
  retourApresDelai,
} from '@commun/regles/acces/verrou';
import { Activite } from './activite';
import { EtatVerrou } from './etat-verrou';
import { MemoireVerrou, estMarque, marquer } from './memoire-verrou';
import { cacherPage, montrerPage } from './page-cachee';
import { SortiesVerrou } from './sorties';
import { Verrouillage } from './verrouillage';

const IMAGES_MAX = 30;

/** Décide quand l'application se ferme : à l'ouverture, au retour d'une absence, sans activité. */
@Injectable({ providedIn: 'root' })
export class Veille {
  private readonly etat = inject(EtatVerrou);
  private readonly memoire = inject(MemoireVerrou);
  private readonly activite = inject(Activite);
  private readonly verrouillage = inject(Verrouillage);
  private readonly sorties = inject(SortiesVerrou);

  /** Cet onglet vient d'être ouvert. Lu avant que la session ne le marque. */
  private readonly ouverture = !estMarque(CLES_VERROU.onglet, 'session');
  /** La page est partie à l'arrière-plan : l'aperçu des applications ne montre rien du groupe. */
  private masquee = false;
  private demarree = false;

  demarrer(): void {
    if (this.demarree) return;
    this.demarree = true;
    void this.memoire.sonderBio();
    const ferme = this.fermerAuDepart();
    this.suivreActivite();
    this.suivreArrierePlan();
    // L'absence et l'inactivité d'avant une recharge comptent tout de suite.
    if (this.etat.compte() && !this.ouverture && !ferme) this.auRetour();
  }

  private fermerAuDepart(): boolean {
    if (!this.etat.compte()) return false;
    if (this.ouverture) return this.verrouillage.fermer('ouverture');
    if (!estMarque(CLES_VERROU.verrouille, 'session')) return false;
    const ferme = this.verrouillage.fermer('rechargement');
    if (!ferme) marquer(CLES_VERROU.verrouille, false, 'session');
    return ferme;
  }

  /**
   * Le premier geste après une longue absence ferme l'application au lieu de compter pour une
   * activité : un ordinateur qui a dormi n'a peut-être prévenu de rien.
   */
  private suivreActivite(): void {
    const surGeste = (geste: Event) => {
      if (this.masquee && geste.type !== 'keydown') this.auRetour();
      if (this.verifierInactivite()) geste.stopImmediatePropagation();
      else this.activite.noter();
    };
    for (const geste of ['pointerdown', 'keydown', 'wheel', 'touchstart']) {
      document.addEventListener(geste, surGeste, { capture: true, passive: true });
    }
    setInterval(() => this.verifierInactivite(), VERIF_INACTIVITE_MS);
  }

  /** Plusieurs chemins de retour : selon l'appareil, l'un ou l'autre manque et la page resterait vide. */
  private suivreArrierePlan(): void {
    const visible = () => document.visibilityState === 'visible';
    document.addEventListener('visibilitychange', () => {
      if (visible()) this.auRetour();
      else this.partir(Date.now());
    });
    addEventListener('pagehide', () => this.partir(this.activite.cacheeDepuis || Date.now()));
    addEventListener('pageshow', () => {
      if (visible()) this.auRetour();
    });
    addEventListener('focus', () => {
      if (this.masquee) this.auRetour();
    });
    setInterval(() => {
      if (this.masquee && visible()) this.auRetour();
    }, 1_000);
  }

  private partir(moment: number): void {
    this.activite.noterCachee(moment);
    this.activite.noter(true, this.activite.derniere);
    if (!this.etat.compte() || this.etat.ecran()) return;
    cacherPage();
    this.masquee = true;
    this.guetterImages(0);
  }

  private guetterImages(vues: number): void {
    requestAnimationFrame(() => {
      if (!this.masquee) return;
      if (document.visibilityState === 'visible' || vues >= IMAGES_MAX) this.auRetour();
      else this.guetterImages(vues + 1);
    });
  }

  private auRetour(): void {
    const { cacheeDepuis } = this.activite;
    this.masquee = false;
    this.activite.noterCachee(0);
    const uid = this.etat.compte()?.uid;
    if (uid && !this.etat.ecran() && retourApresDelai(cacheeDepuis, Date.now())) {
      if (this.memoire.ici(uid).bio) this.verrouillage.afficher(uid, true);
    }
    this.verifierInactivite();
    if (!this.etat.ecran() && !this.sorties.passage()) montrerPage();
  }

  /** Vrai quand l'application vient de se fermer. */
  private verifierInactivite(): boolean {
    if (!this.etat.compte() || this.etat.ecran()) return false;
    if (!inactif(this.activite.derniere, Date.now())) return false;
    if (this.verrouillage.fermer('inactivite')) return true;
    // Rien ne peut rouvrir ce compte ici : les 15 minutes repartent.
    this.activite.noter(true);
    return false;
  }
}
