/*
 * Holds the state of the settings panel and passes each choice on to the shared services for
 * sound, animations and vibration. Every setter follows the same path: change the service, replay
 * the preview for animations, then announce the result in a short notice. The component keeps only
 * display state of its own, namely the current tab and the preview counter.
 */
import { Component, inject, signal } from '@angular/core';
import { Choix } from '@commun/kit/directives/choix';
import { Fleches } from '@commun/kit/directives/fleches';
import { Icone } from '@commun/kit/icone';
import { Volet } from '@commun/kit/volet';
import { Animations, STYLES } from './animations';
import { LigneChoix } from './ligne-choix';
import { Plateforme } from './plateforme';
import { SONS } from './sons/presets';
import { Sons } from './sons/sons';
import { Vibration } from './vibration';

type Onglet = 'son' | 'anim';

/** Le volet où l'on règle le son des clics, la vibration et les animations du compte. */
@Component({
  selector: 'w-volet-sons',
  imports: [Choix, Fleches, Icone, LigneChoix, Volet],
  templateUrl: './volet-sons.html',
  styleUrl: './volet-sons.css',
})
export class VoletSons {
  private readonly plateforme = inject(Plateforme);
  protected readonly son = inject(Sons);
  protected readonly anim = inject(Animations);
  protected readonly vibration = inject(Vibration);

  protected readonly sons = SONS;
  protected readonly styles = STYLES;

  protected readonly onglet = signal<Onglet>('son');
  /** On a changé d'onglet : le contenu arrive de son côté. */
  protected readonly bascule = signal(false);
  /** Chaque valeur refait l'aperçu, avec son entrée. */
  protected readonly rejeu = signal(0);

  protected choisirOnglet(onglet: Onglet): void {
    // Choosing the tab already open must not count as a change: bascule would turn true, and
    // nothing here sets it back to false.
    if (onglet === this.onglet()) return;
    this.bascule.set(true);
    this.onglet.set(onglet);
  }

  protected basculer(): void {
    this.son.basculer();
    // The state is read after the toggle, so the notice tells the new setting. Reversing the two
    // calls would announce the opposite; the same order matters for vibration and animations.
    this.dire(`Son des clics ${this.son.actif() ? 'activé' : 'coupé'}`);
  }

  protected choisir(id: string): void {
    this.son.choisir(id);
    this.dire(`Son des clics : « ${this.son.nomDuSon(id)} »`);
  }

  protected basculerVibration(): void {
    this.vibration.basculer();
    this.dire(`Vibration ${this.vibration.actif() ? 'activée' : 'coupée'}`);
  }

  protected basculerAnim(): void {
    this.anim.basculer();
    // Replays the preview when animations are turned off as well as on, so that it reflects the
    // setting just made.
    this.rejouer();
    this.dire(`Animations ${this.anim.actif() ? 'activées' : 'coupées'}`);
  }

  protected choisirAnim(id: string): void {
    this.anim.choisir(id);
    this.rejouer();
    this.dire(`Animations : « ${this.anim.nomDuStyle(id)} »`);
  }

  protected rejouer(): void {
    // Only the change of value counts, not the number itself. Choosing the same style twice still
    // goes from 4 to 5, for instance, and so replays the preview.
    this.rejeu.update((n) => n + 1);
  }

  private dire(texte: string): void {
    this.plateforme.montrerAvis(texte);
  }
}
