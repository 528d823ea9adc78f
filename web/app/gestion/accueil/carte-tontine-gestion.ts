/*
 * Shows one active tontine at a time with its current turn, and leads to the tontine page.
 * `store.tontines()` is narrowed to `actives`, `diapos` holds the position and `montrer` builds
 * the displayed fields for that place. `ouvrir` then uses the same slide to choose the query
 * parameters.
 */
import { Component, booleanAttribute, computed, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { TontinesGroupe } from '@commun/donnees/tontines';
import { Diaporama } from '@commun/kit/directives/diaporama';
import { Glisser } from '@commun/kit/directives/glisser';
import { Icone } from '@commun/kit/icone';
import { formatNombre } from '@commun/regles/argent/montants';
import type { Tontine } from '@commun/regles/tontine/enregistrements';
import {
  LIBELLES_ETAT_TONTINE,
  etatTontine,
  nomTontine,
  tontinesActives,
} from '@commun/regles/tontine/liste';
import { deMois } from '@commun/regles/tontine/mois-tontine';
import { nomBeneficiaire } from '@commun/regles/tontine/tours';
import { chiffresTourCourant } from '@commun/regles/tontine/versements';
import { doitVoter } from '@commun/regles/tontine/votes';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';

/** Le tour du mois de chaque tontine : qui reçoit, et ce qui est déjà rassemblé. */
@Component({
  selector: 'w-carte-tontine-gestion',
  imports: [Glisser, Icone],
  templateUrl: './carte-tontine-gestion.html',
  styleUrl: './carte-tontine-gestion.css',
  host: { 'data-tuvo': 'tontine' },
})
export class CarteTontineGestion {
  private readonly router = inject(Router);
  private readonly g = inject(EspaceGestion);
  protected readonly store = inject(TontinesGroupe);

  /** La carte principale d'un groupe qui se suit par ses tontines. */
  readonly heros = input(false, { transform: booleanAttribute });

  /**
   * Read once when the card is built, so a later change of role is not picked up by this instance.
   */
  protected readonly gestion = !this.g.lectureSeuleRole;
  protected readonly nombre = formatNombre;
  /**
   * One shared time for the filter and the slide, so a tontine's state and its turn are judged at
   * the same moment.
   */
  private readonly maintenant = computed(() => new Date(this.g.minute()));
  protected readonly actives = computed(() =>
    tontinesActives(this.store.tontines(), this.maintenant()),
  );
  protected readonly diapos = new Diaporama(() => this.actives().length);
  protected readonly diapo = computed(() => {
    const place = this.diapos.index();
    const tontine = this.actives()[place];
    return tontine && this.montrer(tontine, place);
  });

  constructor() {
    this.store.suivre(this.g.groupeId);
  }

  private montrer(tontine: Tontine, place: number) {
    const maintenant = this.maintenant();
    const etat = etatTontine(tontine, maintenant);
    const { tour, ...chiffres } = chiffresTourCourant(tontine, this.g.cotisations(), maintenant);
    // The first test keeps a turn without a member from matching an empty `uid`.
    const moi = !!tour?.membreId && tour.membreId === this.g.uid;
    // `cle` joins id and place, so it changes when either does. `chiffres` is spread last and
    // would override a field of the same name above it. Without a turn, `quand` and `benef` are
    // empty.
    return {
      cle: `${tontine.id}:${place}`,
      id: tontine.id,
      nom: nomTontine(tontine),
      vote: doitVoter(tontine, this.g.uid, maintenant),
      lib: LIBELLES_ETAT_TONTINE[etat],
      chip: etat === 'en-cours' ? 'vert' : 'or',
      quand: tour ? `tour ${deMois(tour.mois)}` : '',
      benef: moi ? 'Vous' : tour ? nomBeneficiaire(tontine, tour) : '',
      ...chiffres,
    };
  }

  protected glisser(pas: number): void {
    if (this.actives().length > 1) this.diapos.aller(pas);
  }

  protected ouvrir(): void {
    const diapo = this.diapo();
    // `creer: 1` is sent when the list has loaded without error, holds no active tontine and the
    // person may manage. An empty array is truthy, which separates a loaded empty list from an
    // absent one. A pending vote comes first and passes the tontine's id in `t`; otherwise the
    // page opens without parameters.
    const rien = !diapo && this.gestion && !!this.store.tontines() && !this.store.erreur();
    const queryParams = diapo?.vote ? { t: diapo.id } : rien ? { creer: 1 } : {};
    void this.router.navigate(['/g/tontine'], { queryParams });
  }
}
