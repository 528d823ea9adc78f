import { Component, ElementRef, computed, inject, input } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { type Suivie, estLa, premiereErreur } from '@commun/donnees/listes-suivies';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { Chargement } from './chargement';

/**
 * Ce que montre une liste suivie : chargement, refus, vide, ou le contenu placé dedans.
 *
 *   <w-suivi [liste]="depenses" [avec]="[membres]" vide="Aucune dépense" aide="Notez la première.">
 *     <button siVide type="button" class="w-btn">Ajouter une dépense</button>
 *     …le contenu…
 *   </w-suivi>
 *
 * Une liste refusée se dit toujours, et se redemande : aussi celles de `[complements]`. Sans contenu, il
 * ne dit que ce qui manque.
 */
@Component({
  selector: 'w-suivi',
  imports: [Chargement],
  template: `
    @switch (etat()) {
      @case ('chargement') {
        <w-chargement />
      }
      @case ('sans-reseau') {
        <div class="w-vide" role="status">
          <b>Pas de connexion internet</b>
          <span>Cette page se remplira au retour du réseau.</span>
        </div>
      }
      @case ('refus') {
        <div class="w-vide" role="alert">
          <b>Chargement impossible</b>
          <span>{{ raison() }}</span>
          <button type="button" class="w-btn" (click)="reessayer()">Réessayer</button>
        </div>
      }
      @case ('vide') {
        <div class="w-vide">
          <b>{{ vide() }}</b>
          @if (aide()) {
            <span>{{ aide() }}</span>
          }
          <ng-content select="[siVide]" />
        </div>
      }
      @default {
        @if (erreur()) {
          <div class="w-note orange" role="alert">
            <div>Cette page n'est pas à jour.</div>
            <button type="button" class="w-btn" (click)="reessayer()">Réessayer</button>
          </div>
        }
        <ng-content />
      }
    }
  `,
  styles: `
    :host {
      display: block;
      outline: 0;
    }
    :host:empty {
      display: none;
    }
    .w-note {
      margin-bottom: var(--e4);
    }
  `,
  host: { tabindex: '-1' },
})
export class Suivi {
  private readonly k = inject(ClientDonnees);
  private readonly hote = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** La liste que montre le contenu : c'est elle qui peut être vide. */
  readonly liste = input.required<Suivie>();
  /** Les autres listes dont il a besoin. */
  readonly avec = input<readonly Suivie[]>([]);
  /** Celles sans lesquelles il se montre quand même, avec un « … » à leur place. */
  readonly complements = input<readonly Suivie[]>([]);
  /** Ce qui manque, quand il n'y a rien ; sans lui, le contenu se montre aussi vide. */
  readonly vide = input('');
  readonly aide = input('');

  private readonly listes = computed(() => [this.liste(), ...this.avec()]);
  private readonly toutes = computed(() => [...this.listes(), ...this.complements()]);
  protected readonly erreur = computed(() => premiereErreur(this.toutes()));
  protected readonly raison = computed(() => texteErreurAppel(this.erreur()));
  protected readonly etat = computed(() => {
    const manquent = this.listes().filter((liste) => !estLa(liste));
    if (manquent.some((liste) => liste.erreur())) return 'refus';
    if (manquent.length) return this.k.horsLigne() ? 'sans-reseau' : 'chargement';
    return this.vide() && !this.liste().docs()?.length ? 'vide' : 'contenu';
  });

  protected reessayer(): void {
    // Le bouton touché va disparaître : le focus attend la suite ici.
    this.hote.focus({ preventScroll: true });
    for (const liste of this.toutes()) liste.reessayer();
  }
}
