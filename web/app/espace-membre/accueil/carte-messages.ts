/*
 * Shows the member's messages one at a time and opens the one clicked in the viewer. The list
 * comes from `messagesAccueil`, which leaves out payments and announcements of withdrawn events;
 * `diapos` holds the position and `montre` cuts out the message at that place. When there is none,
 * `w-suivi` takes over with the underlying list, so that loading or a refusal is not mistaken for
 * an empty box.
 */
import { Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { Diaporama } from '@commun/kit/directives/diaporama';
import { Icone } from '@commun/kit/icone';
import { Suivi } from '@commun/kit/suivi';
import { tempsDe, titreMessage } from '@commun/regles/messages/boite';
import { heureCourte, jourEnToutesLettres } from '@commun/regles/mois/dates-fr';
import { EspaceMembre } from '../../etat/membre/espace-membre';
import { messagesAccueil } from '../boite/annonces-retirees';
import { Passages } from './passages';

/** Les messages du trésorier, l'un après l'autre. */
@Component({
  selector: 'w-carte-messages',
  imports: [Icone, Passages, RouterLink, Suivi],
  template: `
    <section class="w-carte">
      <header>
        <h2><w-icone nom="bell" /> Rappels / Messages</h2>
        <w-passages
          quoi="Message"
          [index]="diapos.index()"
          [nombre]="liste().length"
          (aller)="diapos.aller($event)"
        />
        @if (nonLus(); as n) {
          <span class="w-etiquette orange">{{ n }} non lu{{ n > 1 ? 's' : '' }}</span>
        }
      </header>
      @for (m of montre(); track m.id) {
        <button
          type="button"
          class="diapo"
          title="Ouvrir ce message"
          [class.recul]="diapos.sens() < 0"
          (click)="e.ouvrirVisionneuse(m.id)"
        >
          <span>
            <b>{{ titre(m) }}</b>
            @if (!m.lu) {
              <span class="w-etiquette orange">Nouveau</span>
            }
            <small>{{ quand(m.creeLe) }}</small>
            <span class="texte">{{ m.texte }}</span>
          </span>
          @if (m.envoi?.image; as image) {
            <img alt="Image jointe : touchez pour l'agrandir" [src]="image" />
          }
        </button>
        <a class="lien-btn" routerLink="/m/notifications">
          <w-icone nom="bell" [taille]="18" /> Toutes mes notifications
        </a>
      } @empty {
        <w-suivi [liste]="e.listes.messages">
          <p class="w-discret">
            Aucun rappel ni message pour le moment.<br />Les messages du trésorier s'affichent ici.
          </p>
        </w-suivi>
      }
    </section>
  `,
  styleUrls: ['./diapo.css', './carte-messages.css'],
})
export class CarteMessages {
  protected readonly e = inject(EspaceMembre);

  protected readonly liste = computed(() => messagesAccueil(this.e));
  protected readonly nonLus = computed(() => this.liste().filter(({ lu }) => !lu).length);
  protected readonly diapos = new Diaporama(
    () => this.liste().length,
    () => !!this.e.vision(),
  );
  protected readonly montre = computed(() => {
    const index = this.diapos.index();
    return this.liste().slice(index, index + 1);
  });

  protected readonly titre = titreMessage;

  /** « samedi 19 décembre à 09:05 » */
  protected quand(creeLe: unknown): string {
    const date = new Date(tempsDe(creeLe));
    // A time of 0 or NaN is falsy and gives an empty text, instead of a date in 1970 or an invalid
    // one.
    return date.getTime() ? `${jourEnToutesLettres(date)} à ${heureCourte(date)}` : '';
  }
}
