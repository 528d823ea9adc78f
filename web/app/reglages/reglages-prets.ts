/*
 * Shows a group's loan conditions and saves each change as soon as it is made. The handlers clean
 * the input and pass it to maj, which applies it to brut first and then sends it with a journal
 * line. The screen reads brut through r, so a change and its worked example appear before the
 * server answers. If the write fails, brut goes back to the group's record and the status line
 * gives the reason.
 */
import { Component, booleanAttribute, computed, inject, input, linkedSignal } from '@angular/core';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { Dialogues } from '@commun/kit/dialogues';
import { Fleches } from '@commun/kit/directives/fleches';
import { Icone } from '@commun/kit/icone';
import { chiffresDeSomme, formatNombre } from '@commun/regles/argent/montants';
import type { DonneesDe } from '@commun/regles/collections';
import { heureJuste } from '@commun/regles/mois/heure-juste';
import {
  DUREE_MAX_ABSOLUE,
  dureesProposees,
  reglagesAEnregistrer,
  reglagesPrets,
  simuler,
  texteTaux,
} from '@commun/regles/prets/conditions';
import type { ConditionsLues, ConditionsPrets } from '@commun/regles/prets/enregistrements';
import { debutParDefaut } from '@commun/regles/prets/mois-prets';
import { EspaceGestion } from '../etat/gestion/espace-gestion';

/**
 * Rate used when interest is switched on and none has been set.
 */
const TAUX_DEPART = 5;
/**
 * Upper bounds of the worked example; a group with lower limits gets an example within them.
 */
const EXEMPLE = { montant: 100_000, duree: 10 };

/** Les conditions des prêts du groupe. Chaque réglage s'enregistre dès qu'il change. */
@Component({
  selector: 'w-reglages-prets',
  imports: [Fleches, Icone],
  templateUrl: './reglages-prets.html',
  styleUrls: ['./panneau.css', './reglages-prets.css'],
  host: { class: 'w-carte' },
})
export class ReglagesPrets {
  private readonly g = inject(EspaceGestion);
  /**
   * Optional, so the panel also works where no Dialogues is provided; errors then appear only in
   * the status line.
   */
  private readonly dialogues = inject(Dialogues, { optional: true });

  readonly lectureSeule = input(false, { transform: booleanAttribute });
  protected readonly bloque = computed(() => this.lectureSeule() || !this.g.estGestion);

  /** Ce que le groupe a, et ce qui vient d'être changé ici, le temps que sa fiche revienne. */
  private readonly brut = linkedSignal<ConditionsPrets>(() => ({ ...this.g.groupe()?.prets }));
  /**
   * Conditions with their defaults filled in, for display and calculation. brut may lack any
   * field, so it should not be read directly for those.
   */
  protected readonly r = computed(() => reglagesPrets({ prets: { ...this.brut() } }));
  protected readonly tauxOn = computed(() => this.brut().tauxActif === true);
  protected readonly tauxTexte = computed(() => String(this.r().taux).replace('.', ','));
  /**
   * 0 means no ceiling and shows as an empty field.
   */
  protected readonly montantTexte = computed(() =>
    this.r().montantMax ? formatNombre(this.r().montantMax) : '',
  );
  protected readonly durees = computed(() => dureesProposees(DUREE_MAX_ABSOLUE, this.r().dureeMax));
  /**
   * With a ceiling of 50,000 and 6 months at most, the example is 50,000 over 6 months. A ceiling
   * of 0 must not win the minimum, so it is replaced by 100,000 first.
   */
  protected readonly exemple = computed(() => {
    const { montantMax, dureeMax } = this.r();
    const montant = Math.min(montantMax || EXEMPLE.montant, EXEMPLE.montant);
    const duree = Math.min(dureeMax, EXEMPLE.duree);
    return simuler(montant, duree, debutParDefaut(), this.r());
  });

  /**
   * Tied to the group id, so that one group's message disappears when another is opened.
   */
  protected readonly etat = linkedSignal({ source: this.g.groupeId, computation: () => '' });

  protected readonly nombre = formatNombre;

  /**
   * Switching off keeps the rate, so switching on again finds it. Only a rate of 0 becomes 5 on
   * the way in.
   */
  protected basculerTaux(): void {
    const tauxActif = !this.tauxOn();
    const taux = this.r().taux || (tauxActif ? TAUX_DEPART : 0);
    void this.maj({ tauxActif, taux });
  }

  protected majTaux(champ: HTMLInputElement): void {
    // '2,5' becomes 2.5. '1.2.3' gives NaN, turned into 0 on the next line, and '150' comes back
    // from there as 100.
    const lu = Number(champ.value.replace(',', '.').replace(/[^\d.]/g, ''));
    const { taux } = reglagesAEnregistrer({ taux: Number.isFinite(lu) ? lu : 0 });
    // Written straight into the field: if the rate was already 100 and 150 is typed, the signal's
    // value does not change and the binding would leave 150 on screen.
    champ.value = String(taux).replace('.', ',');
    void this.maj({ taux });
  }

  protected majMontant(champ: HTMLInputElement): void {
    // Nine digits at most, so the ceiling cannot exceed 999,999,999.
    const montantMax = Number(chiffresDeSomme(champ.value).slice(0, 9));
    champ.value = montantMax ? formatNombre(montantMax) : '';
    void this.maj({ montantMax });
  }

  /** N'écrit que ce qui change : un autre responsable peut régler le reste au même moment. */
  protected async maj(champs: Partial<ConditionsLues>): Promise<void> {
    // Kept from before the write, since the person may open another group while waiting.
    const id = this.g.groupeId();
    if (!id || this.bloque()) return;
    // Comes before resume, which reads these values: the journal line must describe the new
    // conditions.
    this.brut.update((brut) => ({ ...brut, ...champs }));
    const texte = `Réglages des prêts : ${this.resume()}`;
    const ecrits = { ...champs, majPar: this.g.uid, majLe: heureJuste() };
    // { taux: 5 } becomes { 'prets.taux': 5 }, which targets that field and leaves the other
    // conditions out of the update.
    const data: DonneesDe<'groupes'> = Object.fromEntries(
      Object.entries(ecrits).map(([nom, valeur]) => [`prets.${nom}`, valeur]),
    );
    try {
      // A single batch, so a refused change leaves no journal line telling of it.
      await this.g.ecrire([
        { collection: 'groupes', id, type: 'update', data },
        ...this.g.ligneJournal('modification', texte, { groupeId: id }),
      ]);
    } catch (cause) {
      const erreur = texteErreurAppel(cause, 'Enregistrement impossible');
      this.dialogues?.dire(erreur, true);
      // The dialog has already announced the failure. brut and etat now belong to the other group
      // and must not be touched.
      if (id !== this.g.groupeId()) return;
      this.brut.set({ ...this.g.groupe()?.prets });
      this.etat.set(`⚠ ${erreur}`);
      return;
    }
    if (id === this.g.groupeId()) this.etat.set('✓ Enregistré automatiquement');
  }

  /**
   * Gives for example '5 % une fois, 6 mois au plus', with the ceiling added only when there is
   * one.
   */
  private resume(): string {
    const r = this.r();
    if (!r.actif) return 'prêts non proposés';
    const plafond = r.montantMax ? `, ${formatNombre(r.montantMax)} FCFA au plus` : '';
    return `${texteTaux(r)}, ${r.dureeMax} mois au plus${plafond}`;
  }
}
