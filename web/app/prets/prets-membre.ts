/*
 * Shows a member their open loan with its progress, the group's loan terms, and their earlier
 * loans. One followed list feeds everything: it is split into the open loan and the history, and
 * searched again for the loan shown in the panel. Which loan is viewed is kept as an id in a
 * signal, written by the page or by the address parameter, so the panel follows the list as it
 * changes.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { pretsDuMembre } from '@commun/donnees/prets';
import { Boites } from '@commun/kit/boites';
import { Dialogues } from '@commun/kit/dialogues';
import { Cascade } from '@commun/kit/directives/cascade';
import { Faits } from '@commun/kit/faits';
import { Icone } from '@commun/kit/icone';
import { Suivi } from '@commun/kit/suivi';
import { formatNombre } from '@commun/regles/argent/montants';
import { dateAbregee } from '@commun/regles/mois/dates-fr';
import { reglagesPrets, texteTaux } from '@commun/regles/prets/conditions';
import { moisLisible } from '@commun/regles/prets/mois-prets';
import {
  avancement,
  pretOuvert,
  pretOuvertDu,
  prochaineEcheance,
  remboursePret,
  resteDu,
  statutLisible,
} from '@commun/regles/prets/suivi';
import { EnteteMembre } from '../etat/membre/entete-membre';
import { EspaceMembre } from '../etat/membre/espace-membre';
import { surParametreUrl } from '../partage/parametre-url';
import { DemandePret } from './demande-pret';
import { VoletPret } from './volet-pret';

/** Le prêt du membre, ou ce que le groupe propose ; puis ses prêts précédents. */
@Component({
  selector: 'w-prets-membre',
  imports: [Faits, Boites, Cascade, DemandePret, EnteteMembre, Icone, Suivi, VoletPret],
  providers: [Dialogues],
  templateUrl: './prets-membre.html',
  styleUrl: './prets-membre.css',
})
export class PretsMembre {
  protected readonly e = inject(EspaceMembre);

  /** Tant que la liste n'est pas là, on ne sait pas s'il a déjà un prêt : rien ne lui est proposé. */
  protected readonly suivis = pretsDuMembre(() => {
    const { groupeId, uid } = this.e;
    // Null when the group has no loans function or there is no group id yet; otherwise the pair
    // that names whose loans to follow.
    return this.e.fonctions().prets && groupeId ? { groupeId, uid } : null;
  });
  private readonly prets = computed(() => dejaLa(this.suivis.docs()));
  private readonly date = computed(() => new Date(this.e.aujourdhui()));

  protected readonly reglages = computed(() => this.e.groupe()?.prets ?? null);
  protected readonly r = computed(() => reglagesPrets(this.e.groupe()));
  protected readonly taux = computed(() => texteTaux(this.r()));

  protected readonly ouvert = computed(() => {
    // Null when the member has no open loan; the figures below are otherwise all derived from the
    // same record and the same day.
    const p = pretOuvertDu(this.prets(), this.e.uid);
    if (!p) return null;
    return {
      p,
      statut: statutLisible(p, this.date()),
      prochaine: prochaineEcheance(p, this.date()),
      reste: resteDu(p),
      rembourse: remboursePret(p),
      avance: avancement(p),
    };
  });
  /**
   * Newest request first, and a loan with no request date counts as 0, so it goes last. The filter
   * makes a new array, which lets sort work in place without reordering the followed list.
   */
  protected readonly historique = computed(() =>
    this.prets()
      .filter((p) => !pretOuvert(p))
      .sort((a, b) => (b.demandeMs ?? 0) - (a.demandeMs ?? 0))
      .map((p) => ({ p, statut: statutLisible(p), demande: dateAbregee(p.demandeMs) })),
  );

  protected readonly voir = signal<string | null>(null);
  /**
   * An id may be set before its loan is in the list; this stays null until then, and turns null
   * again if the loan leaves it.
   */
  protected readonly pretVu = computed(
    () => this.prets().find(({ id }) => id === this.voir()) ?? null,
  );
  protected readonly demande = signal(false);

  protected readonly nombre = formatNombre;
  protected readonly mois = (cle?: string) => moisLisible(cle).toLowerCase();

  constructor() {
    // Un avis nomme le prêt dont il parle : il s'ouvre dès que la liste l'apporte.
    surParametreUrl('pret', (id) => this.voir.set(id));
  }
}
