/*
 * Shows the lock screen, gathers a four-character code and keeps keystrokes and the return event
 * from reaching the page. Each key goes through `taper`, which extends or shortens `saisie`; the
 * fourth character sends the whole code to `Deverrouillage`. A refusal advances `secousse`, and
 * the entry is emptied whatever the outcome. The group line and the focus follow the signals of
 * `Verrou`.
 */
import { Component, ElementRef, afterRenderEffect, computed, inject, signal } from '@angular/core';
import { TextesApp } from '@commun/donnees/textes-app';
import { Icone } from '@commun/kit/icone';
import { ecranAuMoins } from '@commun/kit/largeur-ecran';
import { Modale } from '@commun/kit/modale';
import { SLOGAN } from '@commun/regles/produit';
import { iconeBio } from '@commun/regles/acces/ouvrir-verrou';
import { HaloOr } from '../plateforme/halo';
import { ecouterAvantLaPage } from './avant-la-page';
import { Deverrouillage } from './deverrouillage';
import { FondVerrou } from './fond-verrou';
import { PaveCode } from './pave-code';
import { Verrou } from './verrou';

/** L'application est fermée : la sécurité de l'appareil, le code du compte ou le mot de passe la rouvre. */
@Component({
  selector: 'w-ecran-verrou',
  imports: [FondVerrou, HaloOr, Icone, Modale, PaveCode],
  templateUrl: './ecran-verrou.html',
  styleUrl: './ecran-verrou.css',
})
export class EcranVerrou {
  protected readonly v = inject(Verrou);
  protected readonly deverrouillage = inject(Deverrouillage);
  protected readonly textes = inject(TextesApp);
  protected readonly slogan = SLOGAN;

  protected readonly icone = iconeBio(this.v.bio);
  /** « votre empreinte » devient « mon empreinte ». */
  protected readonly maBio = this.v.bio.replace(/^votre /, 'mon ');
  protected readonly aideWindows =
    this.v.bio === 'Windows Hello' ? 'Windows Hello : visage, empreinte ou code PIN' : '';

  protected readonly saisie = signal('');
  protected readonly secousse = signal(0);
  private verification = false;

  private readonly large = ecranAuMoins(1025);
  protected readonly groupe = computed(() => {
    // The array is rebuilt on each computation, so reversing it in place touches nothing shared.
    // An empty name or code is filtered out and leaves no stray separator.
    const groupe = [this.v.groupeNom(), this.v.ecran()?.code ?? ''];
    if (this.large()) groupe.reverse();
    return groupe.filter(Boolean).join(' · ');
  });
  /**
   * Isolates the mode: when `ecran` gets a new object with the same mode, for instance once the
   * profile name arrives, the focus effect below does not run again.
   */
  private readonly mode = computed(() => this.v.ecran()?.mode);

  constructor() {
    // Rien de ce qui est tapé ici n'atteint la page, même une couche ouverte depuis sous le verrou.
    ecouterAvantLaPage('keydown', (e) => {
      e.stopPropagation();
      if (e.key === 'Escape') e.preventDefault();
    });
    ecouterAvantLaPage('wonsara:retour', (e) => {
      e.preventDefault();
      e.stopImmediatePropagation();
    });
    const hote: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterRenderEffect(() => {
      if (!this.mode()) return;
      hote.querySelector<HTMLElement>('[cdkFocusInitial]')?.focus({ preventScroll: true });
    });
  }

  protected async taper(touche: string): Promise<void> {
    // Keys typed while a check is pending are dropped, so the code being verified cannot grow to
    // five characters or start a second check.
    if (this.verification) return;
    // With « 12 » typed, « x » leaves « 1 » and « 3 » gives « 123 »; on an empty entry « x »
    // changes nothing.
    this.saisie.update((s) => (touche === 'x' ? s.slice(0, -1) : s + touche));
    if (this.saisie().length < 4) return;
    this.verification = true;
    try {
      const ouvert = await this.deverrouillage.verifierCode(this.saisie());
      if (!ouvert) this.secousse.update((n) => n + 1);
    } finally {
      this.verification = false;
      this.saisie.set('');
    }
  }
}
