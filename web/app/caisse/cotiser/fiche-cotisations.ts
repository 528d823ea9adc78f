import { Component, computed, effect, inject, input, untracked } from '@angular/core';
import { estLa } from '@commun/donnees/listes-suivies';
import { TontinesGroupe } from '@commun/donnees/tontines';
import { TempsDeVoir } from '@commun/kit/directives/temps-de-voir';
import { Icone } from '@commun/kit/icone';
import { Suivi } from '@commun/kit/suivi';
import { formatMontant, formatNombre } from '@commun/regles/argent/montants';
import { nomComplet } from '@commun/regles/personnes/noms';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { TontineCotiser } from '../../tontine/cotiser/tontine-cotiser';
import { suivreVolet } from '../../guide/guide-tuvo';
import { SaisieCotisations } from './saisie-cotisations';
import { VoletCotiser } from './volet-cotiser';
import { VoletHisto } from './volet-histo';
import { VoletRecu } from './volet-recu';

/**
 * L'onglet « Cotisations » d'une fiche de membre. Il apporte son `.t-corps`, qui défile, et son
 * `.t-pied` : le cadre de la fiche le pose tel quel sous ses onglets.
 *
 *   <w-fiche-cotisations [membreId]="id" [cotiser]="demandes" />
 *
 * `cotiser` compte les demandes de cotiser : chaque valeur nouvelle ouvre le formulaire, une fois.
 */
@Component({
  selector: 'w-fiche-cotisations',
  imports: [Icone, Suivi, TempsDeVoir, TontineCotiser, VoletCotiser, VoletHisto, VoletRecu],
  providers: [SaisieCotisations],
  templateUrl: './fiche-cotisations.html',
  styleUrl: './fiche-cotisations.css',
})
export class FicheCotisations {
  protected readonly c = inject(SaisieCotisations);
  protected readonly g = inject(EspaceGestion);

  readonly membreId = input.required<string>();
  readonly cotiser = input(0);

  /** La dernière demande servie. */
  private servie = 0;

  /** Sans l'une de ses listes, un mois payé passerait pour dû. */
  protected readonly connu = computed(
    () => this.g.pret() && this.g.listes.essentielles.every(estLa),
  );
  protected readonly tontine = this.g.parTours;
  /** Ceux pour qui quelque chose s'enregistre : un autre, coché, a pu déjà payer ces mois. */
  protected readonly pourQui = computed(() => {
    const [premier, ...autres] = new Set(this.c.form.lecture().lignes.map(({ p }) => p));
    if (!premier) return null;
    const [nom, repere] = [nomComplet(premier), this.g.repere(premier.id)];
    const reste = autres.length ? ` + ${autres.length}` : '';
    return repere ? { nom: `${nom},`, suite: repere + reste } : { nom: nom + reste, suite: '' };
  });

  protected readonly nomComplet = nomComplet;
  protected readonly formatMontant = formatMontant;
  protected readonly formatNombre = formatNombre;

  constructor() {
    inject(TontinesGroupe).suivre(() => (this.tontine() ? this.g.groupeId() : null));
    effect(() => {
      this.c.membreId.set(String(this.membreId()));
      this.c.mode.set('histo');
      untracked(() => this.c.desarmer());
    });
    effect(() => {
      const demande = this.cotiser();
      if (!demande || demande === this.servie || !this.connu() || !this.c.m()) return;
      this.servie = demande;
      untracked(() => this.servir());
    });
    suivreVolet(() => (this.c.mode() === 'cotiser' ? 'v-cotiser' : null));
  }

  private servir(): void {
    if (this.tontine()) {
      this.c.refuserTuvo();
      return;
    }
    if (this.c.appliquerTuvo()) return;
    if (this.c.peut() && this.c.mode() !== 'cotiser') this.c.afficherFormCot();
  }
}
