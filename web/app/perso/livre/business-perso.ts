/*
 * Chooses between setup, book and editing for a small trade, and holds the month shown as one
 * YYYY-MM key from which year and month index are derived, so the two cannot disagree. The book
 * sends events up, which move the month, open the operation panel or start editing. Once an
 * operation is noted, the page goes to its month. When the assistant ends, editing and panel are
 * cleared and the view is worked out again from the data.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { Boites } from '@commun/kit/boites';
import { Dialogues } from '@commun/kit/dialogues';
import { Icone } from '@commun/kit/icone';
import { Suivi } from '@commun/kit/suivi';
import { decalerCleMois, estCleMois, moisCle } from '@commun/regles/mois/cles-mois';
import type { TypeOperation } from '@commun/regles/perso/operations';
import { EnteteGestion } from '../../etat/gestion/entete-gestion';
import { surParametreUrl } from '../../partage/parametre-url';
import { Plateforme } from '../../plateforme/plateforme';
import { AssistantBusiness } from '../assistant/assistant-business';
import { DonneesPerso } from '../donnees-perso';
import { VoletOperation } from '../operation/volet-operation';
import { LivreBusiness } from './livre-business';
import { MiseEnPlace } from './mise-en-place';

/**
 * Narrower than `TypeOperation`: the URL can ask for a sale or a purchase, not for a rent payment
 * or a withdrawal.
 */
const estAjoutDirect = (valeur: string): valeur is 'vente' | 'achat' =>
  valeur === 'vente' || valeur === 'achat';

/**
 * Keys of the same width sort as text in date order. "2000-01" passes the lower bound because a
 * longer string with the same start sorts after "2000"; "1999-12" fails, and so does a month after
 * the current one.
 */
const estMoisPasse = (valeur: string): valeur is string =>
  estCleMois(valeur) && valeur >= '2000' && valeur <= moisCle();

/** Le petit commerce d'une personne : sa mise en place, puis son livre, mois après mois. */
@Component({
  selector: 'w-business-perso',
  imports: [
    AssistantBusiness,
    Boites,
    EnteteGestion,
    Icone,
    LivreBusiness,
    MiseEnPlace,
    Suivi,
    VoletOperation,
  ],
  template: `
    <w-entete-gestion titre="Business">
      @if (vue() === 'livre') {
        <button
          action
          type="button"
          class="w-ajout vert"
          aria-label="Nouvelle vente"
          title="Nouvelle vente"
          [disabled]="d.lectureSeule()"
          (click)="ouvrir('vente')"
        >
          <w-icone nom="plus" />
        </button>
      }
    </w-entete-gestion>
    <div class="w-page">
      <w-suivi [liste]="d.listes.operations" [avec]="[d.listes.business]">
        @switch (vue()) {
          @case ('livre') {
            <w-livre-business
              [an]="an()"
              [mois]="mois()"
              [dernier]="cle() === courante"
              (decaler)="decaler($event)"
              (ouvrir)="ouvrir($event)"
              (modifier)="edition.set(d.gid())"
            />
          }
          @case ('edition') {
            <w-assistant-business
              [initial]="d.business()"
              [premiere]="false"
              (fini)="finAssistant($event)"
            />
          }
          @default {
            <!-- La saisie commencée pour un espace ne s'enregistre pas dans un autre. -->
            @for (espace of [d.gid()]; track espace) {
              <w-mise-en-place (fini)="finAssistant($event)" />
            }
          }
        }
      </w-suivi>
    </div>
    <!-- Demandée par l'adresse, elle attend que le commerce soit connu. -->
    @if (vue() === 'livre' && volet(); as type) {
      <w-volet-operation
        [type]="type"
        [an]="an()"
        [mois]="mois()"
        (partie)="montrer($event)"
        (fermer)="finVolet($event)"
      />
    }
    <w-boites />
  `,
  providers: [DonneesPerso, Dialogues],
})
export class BusinessPerso {
  protected readonly d = inject(DonneesPerso);
  private readonly plateforme = inject(Plateforme);

  /**
   * Computed once, then used as the upper limit in `decaler` and to tell the book that it shows
   * the last month.
   */
  protected readonly courante = moisCle();
  /** Le mois montré, AAAA-MM. */
  protected readonly cle = signal(this.courante);
  protected readonly an = computed(() => Number(this.cle().slice(0, 4)));
  /**
   * The key counts months from 1 and the child components from 0: "2026-03" gives "03", then 3 − 1
   * = 2.
   */
  protected readonly mois = computed(() => Number(this.cle().slice(5)) - 1);

  /** L'espace dont la personne change le commerce. */
  protected readonly edition = signal<string | null>(null);
  protected readonly volet = signal<TypeOperation | null>(null);
  protected readonly vue = computed(() => {
    // Une première mise en place finit elle-même, même quand son profil arrive avant sa réponse.
    if (!this.d.configure()) return 'mise-en-place';
    // Editing is remembered as the id of a space, not as a flag: after a change of space the ids
    // differ and the editing form closes by itself.
    if (this.edition() && this.edition() === this.d.gid()) return 'edition';
    // While `enregistre()` is true the setup stays on screen although the trade is already
    // configured. Switching to the book at that point would destroy the assistant before it could
    // emit its end event.
    return this.d.enregistre() ? 'mise-en-place' : 'livre';
  });

  constructor() {
    surParametreUrl('ajout', (type) => this.volet.set(type), estAjoutDirect);
    surParametreUrl('mois', (mois) => this.cle.set(mois), estMoisPasse);
  }

  protected decaler(n: number): void {
    const cle = decalerCleMois(this.cle(), n);
    // A step past the current month is ignored: with "2026-03" as the current month, a step of 1
    // gives "2026-04", which sorts after it, and the key does not move.
    if (cle <= this.courante) this.cle.set(cle);
  }

  protected ouvrir(type: TypeOperation): void {
    if (!this.d.lectureSeule()) this.volet.set(type);
  }

  /** Notée pour un autre mois, elle manquerait au livre, et se taperait une seconde fois. */
  protected montrer(date: string): void {
    // "2026-02-14" gives "2026-02". A text that yields no accepted month leaves the book where it
    // is.
    const mois = date.slice(0, 7);
    if (estMoisPasse(mois)) this.cle.set(mois);
  }

  protected finVolet(dit?: string): void {
    this.volet.set(null);
    if (dit) this.plateforme.succes(dit);
  }

  protected finAssistant(dit?: string): void {
    this.edition.set(null);
    // A panel requested while the assistant was on screen would otherwise open as soon as the book
    // appears.
    this.volet.set(null);
    scrollTo(0, 0);
    if (dit) this.plateforme.succes(dit);
  }
}
