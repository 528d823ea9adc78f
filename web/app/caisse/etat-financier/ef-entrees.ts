/*
 * Turns the group's cash entries into display rows for one period and handles adding and deleting
 * them. The rows are recomputed whenever the period, the entries, the natures or the events
 * change, so neither action edits them by hand. Adding is left to the entry form, whose closing
 * sentence comes back through `finAjout`. Deleting asks for confirmation, then hands the record
 * and its messages to the deletion helper.
 */
import { Component, computed, inject, input, output, signal } from '@angular/core';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { Dialogues } from '@commun/kit/dialogues';
import { Cascade } from '@commun/kit/directives/cascade';
import { Faits } from '@commun/kit/faits';
import { Icone } from '@commun/kit/icone';
import { trierParDateEtId } from '@commun/regles/argent/ecritures';
import type { Periode } from '@commun/regles/argent/etat-financier';
import { formatMontant, formatNombre } from '@commun/regles/argent/montants';
import { lireNatures, natureDeLEntree } from '@commun/regles/argent/natures';
import type { Entree } from '@commun/regles/enregistrements';
import { dateEnChiffres } from '@commun/regles/mois/dates-fr';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { FocusArme } from '../../partage/focus-arme';
import { NouvelleEntree } from '../entrees/nouvelle-entree';
import { SuppressionCaisse } from '../suppression-caisse';

/** Les entrées de caisse d'une période : les voir, en ajouter, en supprimer. */
@Component({
  selector: 'w-ef-entrees',
  imports: [Faits, Cascade, FocusArme, Icone, NouvelleEntree],
  templateUrl: './ef-entrees.html',
  styles: `
    header {
      display: flex;
      align-items: center;
      justify-content: space-between;
      min-height: 44px;
      margin: -8px 0 4px;
    }
    h2 {
      color: var(--accent-dark);
    }
    .w-etendu {
      text-align: left;
    }
    .rouge {
      margin-right: -8px;
    }
  `,
})
export class EfEntrees {
  readonly periode = input.required<Periode>();
  /** Le jour de l'entrée qui part : sa période n'est peut-être pas celle-ci. */
  readonly partie = output<string>();

  protected readonly g = inject(EspaceGestion);
  private readonly dialogues = inject(Dialogues);
  protected readonly suppression = new SuppressionCaisse();

  /**
   * Needs all three: the spending feature in use, a role that may write, and a group not currently
   * read-only. The function and signal calls are tracked; the role flag is a plain value.
   */
  protected readonly ajout = computed(
    () => this.g.fonctions().depenses && !this.g.lectureSeuleRole && !this.g.lectureSeule(),
  );
  /**
   * Stricter than `ajout` on the role, but independent of the spending feature. `supprimer` checks
   * it again before doing anything.
   */
  protected readonly admin = computed(() => this.g.estAdmin && !this.g.lectureSeule());
  protected readonly nouvelle = signal(false);
  protected readonly nombre = formatNombre;

  /**
   * Entries are sorted, then filtered, then described. Dates are ISO text, so period 2025 keeps
   * `2025-11-02` by its prefix. An entry without a date matches no year and appears only under
   * `tout`.
   */
  protected readonly lignes = computed(() => {
    const periode = this.periode();
    const natures = lireNatures(this.g.groupe()?.naturesEntree);
    // An event without a name is stored as an empty string, so that `undefined` on lookup means
    // one thing: no event with this id is in the list, and the generic wording is used.
    const noms = new Map(dejaLa(this.g.evenements()).map(({ id, nom }) => [id, nom ?? '']));
    return trierParDateEtId(dejaLa(this.g.entrees()))
      .filter(({ date }) => periode === 'tout' || date?.startsWith(String(periode)))
      .map((entree) => {
        // The nature is resolved from the entry and the group's list. Its name replaces a missing
        // reason as the title, and its id decides whether the detail speaks of an event gift.
        const nature = natureDeLEntree(entree, natures);
        const nom = noms.get(entree.evenementId ?? '');
        const don = nom === undefined ? 'Don pour un événement' : `Don pour « ${nom} »`;
        return {
          entree,
          icone: nature.icone,
          releve: nature.releve,
          titre: entree.motif || nature.nom,
          detail: `${nature.id === 'evenement' ? don : nature.releve} · ${dateEnChiffres(entree.date)}`,
        };
      });
  });
  protected readonly vide = computed(() => {
    const periode = this.periode();
    return `Aucune entrée de caisse${periode === 'tout' ? '' : ` en ${periode}`}.`;
  });

  /**
   * Closing without a sentence, as when the person gives up, hides the form and shows no message.
   */
  protected finAjout(dit?: string): void {
    this.nouvelle.set(false);
    if (dit) this.dialogues.dire(dit);
  }

  /**
   * `releve` is the wording already shown on the row, so the question and the journal name the
   * entry alike. With the reason « Tombola », both contain the wording, then « Tombola », then the
   * date; without a reason that part disappears along with its space.
   */
  protected async supprimer(entree: Entree, releve: string): Promise<void> {
    if (!this.admin()) return;
    const motif = entree.motif ? ` « ${entree.motif} »` : '';
    const du = `${motif} du ${dateEnChiffres(entree.date)}`;
    const somme = formatMontant(entree.montant);
    // Nothing has been changed before this answer; a refusal simply ends the method.
    const oui = await this.dialogues.demander({
      titre: 'Supprimer cette entrée ?',
      texte: `${releve}${du} : ${somme} sortira de la caisse.`,
      bouton: 'Supprimer',
      danger: true,
    });
    if (!oui) return;
    // The whole record goes along with its id, together with two texts: the short one to say on
    // screen and the fuller one for the journal.
    await this.suppression.supprimer(entree.id, {
      collection: 'entrees',
      fiche: entree,
      dit: `Entrée supprimée — ${somme}`,
      journal: `Entrée de caisse (${releve})${du} supprimée (${somme})`,
    });
  }
}
