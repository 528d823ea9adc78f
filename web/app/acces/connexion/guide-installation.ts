/*
 * Shows the steps for installing the app on a device, and offers the browser's own installation
 * when an invitation is held on `window`. The detected device seeds the choice; the chosen device
 * and the step index then drive the guide shown and the browser advice. The one-tap path ends in
 * the same closing method whatever its outcome, so the guide is recorded as seen before the parent
 * is told to close it.
 */
import { Component, DestroyRef, computed, inject, output, signal } from '@angular/core';
import { estInstallee } from '@commun/donnees/sessions-appareil';
import { CLES_STOCKAGE, ecrireCle } from '@commun/donnees/stockage';
import { Choix } from '@commun/kit/directives/choix';
import { Fleches } from '@commun/kit/directives/fleches';
import { Fond } from '@commun/kit/fond';
import { Icone } from '@commun/kit/icone';
import { Modale } from '@commun/kit/modale';
import {
  GUIDE_INSTALLATION,
  type GenreAppareil,
  conseilNavigateur,
  typeAppareil,
} from '@commun/regles/application/guide-installation';
import { Plateforme } from '../../plateforme/plateforme';

/** L'invitation du navigateur à installer l'application, que la page garde dès son ouverture. */
interface InvitationInstall {
  prompt(): Promise<unknown>;
  readonly userChoice: Promise<{ outcome: string }>;
}
/**
 * Only a typed view of `window`: the property is read at each call, so an invitation stored after
 * this module loads is still found.
 */
const fenetre = window as { invitationInstall?: InvitationInstall | null };

/** Comment installer l'application sur cet appareil, en quatre étapes. */
@Component({
  selector: 'w-guide-installation',
  imports: [Choix, Fleches, Fond, Icone, Modale],
  templateUrl: './guide-installation.html',
  styleUrl: './guide-installation.css',
})
export class GuideInstallation {
  private readonly plateforme = inject(Plateforme);
  private readonly vie = inject(DestroyRef);

  readonly fermer = output<void>();

  protected readonly guides = GUIDE_INSTALLATION;
  protected readonly appareils = Object.keys(GUIDE_INSTALLATION) as GenreAppareil[];
  protected readonly detecte = typeAppareil(
    navigator.userAgent,
    navigator.platform,
    navigator.maxTouchPoints,
  );
  protected readonly deja = estInstallee();

  protected readonly appareil = signal(this.detecte);
  protected readonly etape = signal(0);
  protected readonly guide = computed(() => GUIDE_INSTALLATION[this.appareil()]);
  protected readonly remarque = computed(() =>
    conseilNavigateur(this.appareil(), this.detecte, this.etape(), navigator.userAgent),
  );

  protected choisir(appareil: GenreAppareil): void {
    this.appareil.set(appareil);
    // A step reached in one device's guide means nothing in another's, so each choice restarts at
    // the first.
    this.etape.set(0);
  }

  /** Le navigateur sait installer l'application d'un seul geste. */
  protected unClic(): boolean {
    // Depends on the device chosen, not the one detected: picking iOS hides the one-tap path even
    // while an invitation is held.
    return !!fenetre.invitationInstall && this.appareil() !== 'ios';
  }

  protected async installer(): Promise<void> {
    const invitation = fenetre.invitationInstall;
    // Cleared before the first await, because a browser invitation can be shown only once. A
    // second tap finds null, skips both messages and simply closes the guide.
    fenetre.invitationInstall = null;
    try {
      await invitation?.prompt();
      const choix = await invitation?.userChoice;
      if (choix?.outcome === 'accepted') this.plateforme.succes('Wonsara est installée');
      else if (choix) this.plateforme.erreur('Installation annulée');
    } catch {
      // Le navigateur a repris son invitation : le guide reste le chemin à suivre.
    }
    this.terminer();
  }

  /** Fermer le guide, c'est l'avoir vu : il ne s'ouvrira plus seul. */
  protected terminer(): void {
    ecrireCle(CLES_STOCKAGE.guide, '1');
    // `installer` may still be waiting on the browser when the component goes away, and emitting
    // from a destroyed output throws. The key above is written in either case.
    if (!this.vie.destroyed) this.fermer.emit();
  }
}
