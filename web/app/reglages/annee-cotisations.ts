/*
 * Edits two settings of the group: the month its contribution year starts in, and whether ticking
 * a month also ticks the unpaid ones before it. What is displayed comes from EspaceGestion, and
 * both handlers go through one write method that checks the right to edit. The month list needs
 * more care than the switch, because the browser changes it before anything is saved, so a choice
 * that is not written must be put back by hand.
 */
import { Component, booleanAttribute, computed, inject, input } from '@angular/core';
import { calculSur } from '@commun/donnees/listes-suivies';
import { Dialogues } from '@commun/kit/dialogues';
import { Icone } from '@commun/kit/icone';
import type { DonneesDe } from '@commun/regles/collections';
import { MOIS, libelleExercice } from '@commun/regles/mois/mois';
import { estCarte } from '@commun/regles/personnes/statuts';
import { EspaceGestion } from '../etat/gestion/espace-gestion';
import { EcritureReglage } from './ecriture-reglage';

/**
 * Passed to the write as the wording for its failures, by kind of failure.
 */
const PHRASE = {
  'permission-denied': "Réglage réservé à l'administrateur du groupe",
  reseau: 'Pas de connexion au serveur : réessayez',
  autre: 'Enregistrement impossible',
};

/** Quand commence l'année des cotisations, et si ses mois se paient dans l'ordre. */
@Component({
  selector: 'w-annee-cotisations',
  imports: [Icone],
  template: `
    <h2 class="des-768"><w-icone nom="calendar" [taille]="20" /> Année des cotisations</h2>
    <p>
      L'année {{ g.anCot() }} va <b>{{ periode() }}</b>.
    </p>
    <div class="rang">
      <label for="cfg_debutAnnee">L'année commence en</label>
      <select
        #debut
        id="cfg_debutAnnee"
        class="w-select-court"
        [disabled]="bloque() || ecriture.enCours()"
        (change)="choisirDebut(debut)"
      >
        @for (nom of mois; track nom; let i = $index) {
          <option [value]="i" [selected]="i === g.debutAnnee()">{{ nom }}</option>
        }
      </select>
    </div>
    <button
      type="button"
      role="switch"
      class="rang"
      id="cfg_cochage"
      aria-labelledby="cfg_cochage_nom"
      aria-describedby="cfg_cochage_aide"
      [attr.aria-checked]="!g.moisLibres()"
      [disabled]="bloque()"
      [attr.aria-disabled]="ecriture.enCours() || null"
      (click)="basculerCochage()"
    >
      <span>
        <span id="cfg_cochage_nom">Cocher les mois précédents</span>
        <small id="cfg_cochage_aide">
          @if (g.moisLibres()) {
            Désactivé : les mois se paient dans n’importe quel ordre.
          } @else {
            Toucher un mois coche aussi les mois impayés d’avant.
          }
        </small>
      </span>
      <span class="w-interrupteur" [class.on]="!g.moisLibres()"></span>
    </button>
  `,
  styleUrl: './panneau.css',
  host: { class: 'w-carte' },
})
export class AnneeCotisations {
  protected readonly g = inject(EspaceGestion);
  private readonly dialogues = inject(Dialogues);
  /**
   * Shared by both controls, so a write in progress disables the list and marks the switch as
   * unavailable.
   */
  protected readonly ecriture = new EcritureReglage();

  readonly lectureSeule = input(false, { transform: booleanAttribute });

  protected readonly mois = MOIS;
  protected readonly bloque = computed(() => this.lectureSeule() || !this.g.estAdmin);
  protected readonly periode = computed(() => libelleExercice(this.g.anCot(), this.g.debutAnnee()));

  /**
   * True as soon as one contribution is not a card; an empty list gives false. Undefined means the
   * contributions have not loaded, which `choisirDebut` must not mistake for false.
   */
  private readonly dejaCotise = calculSur([this.g.listes.cotisations], (cotisations) =>
    cotisations.some((c) => !estCarte(c)),
  );

  /**
   * Takes the element rather than its value, because a refusal has to reset it: debutAnnee has not
   * changed, so the `[selected]` bindings would not move the list back.
   */
  protected async choisirDebut(liste: HTMLSelectElement): Promise<void> {
    const debutAnnee = Number(liste.value);
    // The option value is an index into MOIS: "3" becomes 3 and picks MOIS[3]. An index outside
    // the table gives no name, and the method stops there.
    const nom = MOIS[debutAnnee]?.toLowerCase();
    if (!nom || debutAnnee === this.g.debutAnnee()) return;
    // Kept before any waiting, to be compared once the question is answered.
    const groupeId = this.g.groupeId();
    const dejaCotise = this.dejaCotise();
    // Going on here would skip the warning for a group that may already have contributions, so the
    // list is reset and the person told to retry.
    if (dejaCotise === undefined) {
      liste.value = String(this.g.debutAnnee());
      return this.dialogues.dire(
        'Les cotisations ne sont pas là : réessayez dans un instant',
        true,
      );
    }
    // Without contributions there is nothing to reread, so the question is skipped and the write
    // follows directly.
    const oui =
      !dejaCotise ||
      (await this.dialogues.demander({
        titre: `Commencer l'année en ${nom} ?`,
        texte:
          'Le groupe a déjà des cotisations. Les mois payés gardent leur nom mais se relisent dans la nouvelle année : des mois manquants ou des retards peuvent apparaître chez certains membres.',
        bouton: 'Changer',
        danger: true,
      }));
    // La question a pu rester ouverte pendant que le groupe changeait.
    const ecrit =
      oui &&
      groupeId === this.g.groupeId() &&
      (await this.enregistrer({ debutAnnee }, `Année des cotisations : elle commence en ${nom}`));
    // Reached with false after a refusal, a change of group or a failed write. The month is read
    // again here, so the list shows the start of the group now open.
    if (!ecrit) liste.value = String(this.g.debutAnnee());
  }

  protected async basculerCochage(): Promise<void> {
    // The stored flag is the reverse of the switch: on means moisLibres is false, and a click then
    // writes true, with the text that says "désactivé". The switch is drawn from the stored value,
    // so a failed write leaves nothing to undo.
    const moisLibres = !this.g.moisLibres();
    await this.enregistrer(
      { moisLibres },
      moisLibres
        ? "Cochage des mois précédents désactivé : les mois se paient dans n'importe quel ordre"
        : "Cochage des mois précédents activé : les mois se paient dans l'ordre",
    );
  }

  /**
   * The same sentence serves as the message and as the journal entry. The result tells the caller
   * whether to restore its control.
   */
  private async enregistrer(data: DonneesDe<'groupes'>, texte: string): Promise<boolean> {
    // Checked again at the time of writing, since the right to edit may have gone while the
    // question was open.
    if (this.bloque()) return false;
    return this.ecriture.ecrire(data, texte, { journal: texte, phrase: PHRASE });
  }
}
