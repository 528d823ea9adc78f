/*
 * Draws one member as a phone row: avatar, name, a status line and, when allowed, a payment
 * button. All the data comes from the summary; the class adds only what the avatar holds and how
 * the row is announced. Whether the number fits in the avatar decides its text, its size and its
 * title. The status line prefers tontine figures, then lateness, then months paid with a role or a
 * monthly amount. Opening and paying leave as events without data, for the parent to tie to a
 * member.
 */
import { Component, computed, input, output } from '@angular/core';
import { Etoiles } from '@commun/kit/etoiles';
import { Faits } from '@commun/kit/faits';
import { Icone } from '@commun/kit/icone';
import { formatNombre } from '@commun/regles/argent/montants';
import { avecRepere } from '@commun/regles/personnes/homonymes';
import { pluriel } from '@commun/regles/textes/pluriel';
import type { ApercuMembre } from './apercu-membre';

/** Un membre de la liste, sur téléphone : toute la ligne ouvre sa fiche, sauf « Cotiser ». */
@Component({
  selector: 'w-ligne-membre',
  imports: [Etoiles, Faits, Icone],
  template: `
    @let a = l();
    <span
      class="w-avatar"
      [class.or]="a.resp"
      [class.rouge]="!a.resp && a.etat === 'en-retard'"
      [class.cm]="a.cm"
      [class.moyen]="taille() === 3"
      [class.petit]="taille() > 3"
      [attr.role]="titreAvatar() ? 'img' : null"
      [attr.aria-label]="titreAvatar() || null"
      [title]="titreAvatar()"
    >
      {{ matAv() || a.ini }}
    </span>
    <div>
      <b>
        <button
          type="button"
          class="w-etendu"
          [attr.aria-label]="a.repere ? qui() : null"
          (click)="ouvrir.emit()"
        >
          {{ a.nom }}
        </button>
        <span class="w-repere">{{ matAv() ? '' : a.repere }}</span>
        @if (a.demande) {
          <span
            class="demande"
            role="img"
            title="Demande en attente"
            aria-label="Demande en attente"
            >D</span
          >
        }
      </b>
      @if (a.tontine; as tontine) {
        <small>{{ pluriel(tontine.nb, 'tontine') }} · <w-etoiles [note]="tontine.note" /></small>
      } @else if (a.etat === 'en-retard' && a.retard > 0) {
        <small
          class="w-sort"
          [title]="a.retard + ' mois de retard'"
          [wFaits]="a.payes + '/12 mois · ' + (a.telComplet || a.retard + ' mois de retard')"
        ></small>
      } @else {
        <small class="w-fil">
          <span [class.w-entre]="a.payes === 12">{{ a.payes }}/12 mois</span>
          @if (a.badge) {
            <span
              ><i> · </i><b class="role">{{ a.badgeLong }}</b></span
            >
          } @else {
            <span><i> · </i>{{ formatNombre(a.m.montant) }} FCFA / mois</span>
          }
        </small>
      }
    </div>
    @if (a.cotiser) {
      <button
        type="button"
        class="w-btn-or-icone"
        title="Cotiser"
        data-tuvo="cotiser-ligne"
        [attr.aria-label]="'Cotiser pour ' + qui()"
        (click)="cotiser.emit()"
      >
        <w-icone nom="coins" [taille]="22" />
        <span class="w-plus-or"><w-icone nom="plus" [taille]="12" /></span>
      </button>
    }
  `,
  styles: `
    .w-avatar {
      font-variant-numeric: tabular-nums;
    }
    .cm {
      box-shadow: inset 0 0 0 2.5px var(--accent-dark);
    }
    .moyen {
      font-size: 15px;
    }
    .petit {
      font-size: 12px;
    }
    div > b {
      display: flex;
      align-items: center;
      gap: 6px;
    }
    .w-etendu {
      min-width: 0;
      overflow: hidden;
      text-align: left;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
    .demande {
      display: grid;
      place-items: center;
      flex: none;
      width: 20px;
      height: 20px;
      border-radius: 50%;
      background: var(--orange-pale);
      color: var(--orange);
      font-size: 12px;
    }
    .role {
      color: var(--or-encre);
    }
  `,
  host: { class: 'w-ligne w-arret' },
})
export class LigneMembre {
  readonly l = input.required<ApercuMembre>();
  readonly ouvrir = output<void>();
  readonly cotiser = output<void>();

  /** Le matricule, s'il tient dans le rond. */
  protected readonly matAv = computed(() => {
    // A missing number becomes an empty string rather than the text "undefined", and spaces are
    // trimmed before measuring. So " 0042 " shows as "0042", while "123456" is too long at six
    // characters and gives way to the initials.
    const matricule = String(this.l().m.matricule ?? '').trim();
    return matricule.length <= 5 ? matricule : '';
  });
  /**
   * Counts the characters really shown, number or initials. The template keeps the normal size up
   * to two, uses the medium one at exactly three and the small one beyond: "A12" is medium, "0042"
   * small.
   */
  protected readonly taille = computed(() => (this.matAv() || this.l().ini).length);
  /**
   * Empty when the avatar shows initials and no card is paid; the template then sets neither the
   * img role nor a label, and the initials remain ordinary text. Otherwise the title says what the
   * bare number or the ring around the avatar means, for example "Matricule 42 — carte de membre
   * payée".
   */
  protected readonly titreAvatar = computed(() => {
    const { cm } = this.l();
    if (!this.matAv()) return cm ? 'Carte de membre payée' : '';
    return `Matricule ${this.matAv()}${cm ? ' — carte de membre payée' : ''}`;
  });

  /**
   * Tells members of the same name apart in the spoken labels. The payment button uses it in every
   * case, the name button only when there is a repere. It stays in those labels even when a number
   * in the avatar hides the repere on screen.
   */
  protected readonly qui = computed(() => avecRepere(this.l().nom, this.l().repere));

  /**
   * A template sees only members of its class, so imported functions it calls must be exposed as
   * fields.
   */
  protected readonly formatNombre = formatNombre;
  protected readonly pluriel = pluriel;
}
