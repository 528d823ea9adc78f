import { Injectable, inject, signal } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { estNatif } from '@commun/donnees/pont-natif';
import { estInstallee } from '@commun/donnees/sessions-appareil';
import { AvisCourant } from '@commun/kit/avis';
import { surCheminRacine } from '../partage/chemins';
import { estIOS } from './appareil';
import { type PositionGlisse, suivreGlisseBord } from './glisse-bord';
import { DELAI_QUITTER_MS, TEXTE_QUITTER, fermerOuvert } from './retour';

const RETRAIT_MS = 350;

/**
 * Le retour du téléphone ferme d'abord ce qui est ouvert, et demande un second geste avant de
 * quitter. Pour le savoir à temps, une étape de garde est posée au-dessus de la page : le retour
 * ne retire qu'elle, et l'application décide de la suite.
 */
@Injectable({ providedIn: 'root' })
export class NavigationRetour {
  private readonly routeur = inject(Router);
  private readonly avis = inject(AvisCourant);

  private readonly _fleche = signal<PositionGlisse | null>(null);
  /** Un doigt glisse depuis le bord gauche. */
  readonly fleche = this._fleche.asReadonly();

  private branche = false;
  /** La garde est l'étape du dessus. */
  private haut = false;
  /** Le prochain changement d'historique est notre propre retrait de la garde. */
  private ignorerPop = false;
  private quitterJusqua = 0;
  private navigations = 0;
  private image = 0;
  private retrait: ReturnType<typeof setTimeout> | undefined;

  brancher(): void {
    if (this.branche || typeof document === 'undefined') return;
    this.branche = true;
    if (estIOS() && estInstallee()) {
      suivreGlisseBord(
        (position) => this._fleche.set(position),
        () => this.retourGeste(),
      );
    }
    // Dans la coque native, le bouton retour du téléphone passe par elle.
    if (!estNatif() && matchMedia('(pointer: coarse)').matches) this.garder();
  }

  private garder(): void {
    const planifier = () => this.planifier();
    addEventListener('popstate', (e) => this.surPop(e.state));
    this.routeur.events.subscribe((e) => {
      if (!(e instanceof NavigationEnd)) return;
      this.navigations++;
      this.planifier();
    });
    new MutationObserver(planifier).observe(document.body, {
      childList: true,
      subtree: true,
      attributeFilter: ['aria-modal', 'data-recule'],
    });
    document.addEventListener('pointerdown', planifier, { capture: true, passive: true });
    this.planifier();
  }

  private planifier(): void {
    this.image ||= requestAnimationFrame(() => {
      this.image = 0;
      this.ajuster();
    });
  }

  private besoin(): boolean {
    const racine = surCheminRacine(this.routeur.url) && Date.now() >= this.quitterJusqua;
    return racine || document.querySelector('[aria-modal="true"], [data-recule]') !== null;
  }

  private ajuster(): void {
    // Avant le premier écran, l'adresse peut encore changer : la garde resterait derrière.
    if (this.ignorerPop || !this.routeur.navigated) return;
    this.haut = estGarde(history.state);
    const besoin = this.besoin();
    if (besoin && !this.haut) {
      history.pushState({ ...history.state, wPrecedent: 1 }, '', location.href);
      this.haut = true;
    } else if (!besoin && this.haut) {
      clearTimeout(this.retrait);
      this.retrait = setTimeout(() => this.retirerGarde(), RETRAIT_MS);
    }
  }

  private retirerGarde(): void {
    if (this.ignorerPop || this.routeur.currentNavigation() || this.besoin()) return;
    if (!estGarde(history.state)) return;
    this.ignorerPop = true;
    history.back();
  }

  private surPop(etat: unknown): void {
    const voulu = !this.ignorerPop;
    const quittee = this.haut && !estGarde(etat);
    this.ignorerPop = false;
    this.haut = estGarde(etat);
    if (voulu && this.enPartance()) history.back();
    else if (voulu && quittee) this.agir();
    this.planifier();
  }

  /**
   * Le second retour a mené à un autre accueil : la connexion, d'où l'on vient d'entrer, ramènerait
   * aussitôt dans l'application que la personne quitte.
   */
  private enPartance(): boolean {
    return Date.now() < this.quitterJusqua && surCheminRacine(location.pathname) && !this.besoin();
  }

  /** La personne a fait le geste retour, et seule la garde est partie. */
  private agir(): void {
    if (fermerOuvert() || !surCheminRacine(this.routeur.url)) return;
    this.quitterJusqua = Date.now() + DELAI_QUITTER_MS;
    this.avis.montrer(TEXTE_QUITTER, DELAI_QUITTER_MS);
  }

  /** Le doigt a glissé depuis le bord jusqu'au bout. */
  private retourGeste(): void {
    if (!estNatif() && estGarde(history.state)) {
      history.back();
      return;
    }
    if (fermerOuvert() || surCheminRacine(this.routeur.url)) return;
    if (this.navigations > 1) history.back();
    else void this.routeur.navigateByUrl('/');
  }
}

function estGarde(etat: unknown): boolean {
  return Boolean((etat as { wPrecedent?: unknown } | null)?.wPrecedent);
}
