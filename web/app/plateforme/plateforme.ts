import { Injectable, Injector, inject } from '@angular/core';
import { estNatif } from '@commun/donnees/pont-natif';
import { AvisCourant, type OptionsAvis } from '@commun/kit/avis';
import { VersionApp } from './version-app';

/** L'application là où elle tourne : avis à l'écran, nouvelles versions, coque native. */
@Injectable({ providedIn: 'root' })
export class Plateforme {
  private readonly courant = inject(AvisCourant);
  private readonly version = inject(VersionApp);
  private readonly injecteur = inject(Injector);
  private demarree = false;

  readonly avis = this.courant.avis;
  readonly nouvelleVersion = this.version.nouvelleVersion;
  readonly majEnCours = this.version.majEnCours;

  demarrer(): void {
    if (this.demarree) return;
    this.demarree = true;
    if (estNatif()) void this.demarrerNatif();
    else this.version.demarrer();
  }

  /** Le navigateur n'a pas à charger ce qui ne sert qu'à la coque. */
  private async demarrerNatif(): Promise<void> {
    const { CoqueNative } = await import('./coque-native');
    this.injecteur.get(CoqueNative).demarrerNatif();
  }

  /** Montre un avis 2 s, ou 3 s pour un succès ou une erreur ; un nombre seul vaut la durée. */
  montrerAvis(texte: string, options?: number | OptionsAvis): void {
    this.courant.montrer(texte, options);
  }

  succes(texte: string, options?: number | Omit<OptionsAvis, 'type'>): void {
    this.courant.succes(texte, options);
  }

  erreur(texte: string, duree?: number): void {
    this.courant.erreur(texte, duree);
  }

  /** Y a-t-il une nouvelle version ? */
  chercherVersion(): Promise<boolean> {
    return this.version.chercherVersion();
  }

  /** Passe à la nouvelle version : la page se recharge. */
  mettreAJour(): Promise<void> {
    return this.version.mettreAJour();
  }

  plusTard(): void {
    this.version.plusTard();
  }
}
