/*
 * Lets an administrator choose how the Tuvo guide is offered in the group, and lets anyone see its
 * presentations again on this device. The selected option is read from the group's record, not
 * from a local copy, so it moves when that record changes. Whether the guide is really offered
 * also depends on the group type and on the platform's general setting, which the status paragraph
 * spells out. Choices go through EcritureReglage, whose progress marks the options as busy.
 */
import { Component, DestroyRef, booleanAttribute, computed, inject, input } from '@angular/core';
import { Dialogues } from '@commun/kit/dialogues';
import { Choix } from '@commun/kit/directives/choix';
import { Fleches } from '@commun/kit/directives/fleches';
import { Icone } from '@commun/kit/icone';
import { EspaceGestion } from '../etat/gestion/espace-gestion';
import { GuideTuvo } from '../guide/guide-tuvo';
import {
  MODES_TUVO_GROUPE,
  type ModeTuvo,
  modeTuvoGroupe,
  tuvoActifGroupe,
} from '../guide/modes-groupe';
import { EcritureReglage } from './ecriture-reglage';

/** Le guide est-il proposé dans ce groupe ; et revoir ses présentations sur cet appareil. */
@Component({
  selector: 'w-tuvo-groupe',
  imports: [Choix, Fleches, Icone],
  template: `
    <header>
      <img alt="" width="44" height="44" [src]="guide.imageIcone()" />
      <div>
        <h2>Tuvo, le guide</h2>
        <p class="w-discret">Visite guidée et questions fréquentes sur chaque page.</p>
      </div>
    </header>
    <div role="radiogroup" aria-label="Tuvo dans ce groupe">
      @for (mode of options; track mode.id) {
        <button
          class="rang"
          [wChoix]="mode.id"
          [choisi]="actuel()"
          [disabled]="bloque()"
          [attr.aria-disabled]="ecriture.enCours() || null"
          (choisiChange)="choisir($event)"
        >
          <span>
            <b>{{ mode.nom }}</b>
            <small>{{ mode.aide }}</small>
          </span>
          <span class="rond">
            @if (mode.id === actuel()) {
              <w-icone nom="coche" [taille]="16" [trait]="3" />
            }
          </span>
        </button>
      }
    </div>
    <p class="etat" [class.w-discret]="!actifIci()">
      <w-icone [nom]="actifIci() ? 'check-circle' : 'ban'" [taille]="20" />
      <span>
        @if (!g.fonctions().tuvo) {
          Tuvo est coupé pour les groupes de type « {{ g.typeGroupe().nom }} » (plateforme).
        }
        Réglage général de la plateforme : <b>{{ guide.general() ? 'activé' : 'désactivé' }}</b>.
        Dans ce groupe, Tuvo <b>{{ actifIci() ? 'est proposé' : "n'est pas proposé" }}</b>.
      </span>
    </p>
    <button type="button" class="lien-btn" (click)="revoir()">
      <w-icone nom="refresh" [taille]="18" /> Revoir les présentations sur cet appareil
    </button>
  `,
  styleUrl: './panneau.css',
  styles: `
    header {
      display: flex;
      align-items: center;
      gap: var(--e3);
    }
    h2 {
      color: var(--accent-dark);
    }
    header img {
      flex: none;
      border-radius: 50%;
    }
    .rond {
      display: grid;
      place-items: center;
      flex: none;
      width: 26px;
      height: 26px;
      border: 1.5px solid var(--bord-fort);
      border-radius: 50%;
      color: var(--carte);
    }
    [aria-checked='true'] .rond {
      border-color: var(--accent);
      background: var(--accent);
    }
    .etat {
      display: flex;
      gap: 10px;
      padding-top: var(--e3);
      border-top: 1px solid var(--bord);
      font-size: 15px;
    }
    .etat w-icone {
      flex: none;
      color: var(--ok);
    }
    .etat.w-discret w-icone {
      color: inherit;
    }
    .lien-btn {
      margin: var(--e2) 0 0 -8px;
    }
  `,
  host: { class: 'w-carte' },
})
export class TuvoGroupe {
  /**
   * Source of the group, its type's functions and the person's role; the computed values below
   * follow its signals.
   */
  protected readonly g = inject(EspaceGestion);
  protected readonly guide = inject(GuideTuvo);
  /**
   * Required here: the panel cannot be created unless an injector supplies Dialogues.
   */
  private readonly dialogues = inject(Dialogues);
  /**
   * One per panel, so its enCours speaks for this setting. The template turns it into
   * aria-disabled rather than disabled, because a disabled button would lose the focus during the
   * write.
   */
  protected readonly ecriture = new EcritureReglage();

  readonly lectureSeule = input(false, { transform: booleanAttribute });

  protected readonly options = MODES_TUVO_GROUPE;
  /**
   * Stops the choice of mode only. The button that replays the presentations stays usable in
   * read-only mode.
   */
  protected readonly bloque = computed(() => this.lectureSeule() || !this.g.estAdmin);
  /**
   * Goes through modeTuvoGroupe because the record may have no tuvo value, or there may be no
   * record yet.
   */
  protected readonly actuel = computed(() => modeTuvoGroupe(this.g.groupe()?.tuvo));
  /**
   * The group type has the first word: if it excludes Tuvo, the result is false whatever mode is
   * chosen. Otherwise the general setting and the group's mode decide together.
   */
  protected readonly actifIci = computed(
    () => this.g.fonctions().tuvo && tuvoActifGroupe(this.guide.general(), this.actuel()),
  );

  /**
   * The guide is connected only if nothing has done it yet, and then with this panel's DestroyRef,
   * which ties the connection to the panel's lifetime. inject is legal here because the
   * constructor runs in an injection context.
   */
  constructor() {
    // Le bouton du guide le branche d'ordinaire ; ce panneau se lit aussi sans lui.
    if (!this.guide.branche()) this.guide.brancher(this.g.uid, inject(DestroyRef));
  }

  /**
   * Choosing the mode already in force writes nothing and adds no journal line. The guard is
   * repeated here, so the rule does not rest on the buttons being disabled.
   */
  protected async choisir(tuvo: ModeTuvo): Promise<void> {
    const groupe = this.g.groupe();
    if (!groupe || this.bloque() || tuvo === this.actuel()) return;
    const nom = MODES_TUVO_GROUPE.find((mode) => mode.id === tuvo)?.nom ?? '';
    // Only the tuvo field is passed as a change. For a mode named 'Activé' in a group 'Jappo', the
    // sentence would read 'Tuvo : activé pour « Jappo »', while the journal text keeps the
    // capital.
    await this.ecriture.ecrire(
      { tuvo },
      `Tuvo : ${nom.toLowerCase()} pour « ${groupe.nom ?? ''} »`,
      { journal: `Tuvo, le guide : « ${nom} »` },
    );
  }

  /**
   * Changes nothing in the group: it makes the guide forget which presentations were seen, so no
   * role is needed and no journal line is written.
   */
  protected revoir(): void {
    this.guide.oublierVues();
    this.dialogues.dire('Tuvo vous présentera de nouveau chaque page.');
  }
}
