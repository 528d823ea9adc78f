import { Component, input, output } from '@angular/core';
import type { NomIcone } from '@commun/regles/application/noms-icones';
import { Icone } from '@commun/kit/icone';
import { LogoMode } from '@commun/kit/logo-mode';

/** Une façon d'encaisser : son nom, où elle en est, son interrupteur ; ses réglages quand elle sert. */
@Component({
  selector: 'w-moyen-encaissement',
  imports: [Icone, LogoMode],
  template: `
    <header>
      @if (icone(); as nom) {
        <span class="ti gris"><w-icone [nom]="nom" /></span>
      } @else {
        <w-logo-mode [mode]="logo()" />
      }
      <div>
        <h3>{{ titre() }}</h3>
        <small>{{ sous() }}</small>
        @if (etat()) {
          <span class="w-etiquette" [class.vert]="pret()" [class.orange]="actif() && !pret()">
            {{ etat() }}
          </span>
        }
      </div>
      <button
        type="button"
        role="switch"
        class="w-interrupteur"
        [class.on]="actif()"
        [attr.aria-checked]="actif()"
        [attr.aria-label]="titre() + ' : ' + (actif() ? 'activé' : 'désactivé')"
        (click)="bascule.emit(!actif())"
      ></button>
    </header>
    @if (actif()) {
      <div class="detail"><ng-content /></div>
    }
  `,
  styleUrl: './moyen-encaissement.css',
})
export class MoyenEncaissement {
  readonly titre = input.required<string>();
  readonly sous = input.required<string>();
  /** Le mode dont la marque se montre ; une icône à la place quand il n'en a pas. */
  readonly logo = input('');
  readonly icone = input<NomIcone | null>(null);
  readonly etat = input('');
  readonly pret = input(false);
  readonly actif = input.required<boolean>();
  readonly bascule = output<boolean>();
}
