/*
 * Lets someone pick a tontine, tick months in its calendar and settle what remains due on them.
 * The tontines in the store, the member and the current date give the tontines still to pay, then
 * the tours of the chosen one, then the ticked months and their total. `valider` sends that total
 * down one of two paths: an online payment when `membre` is set, a direct record in the store
 * otherwise. The person's choices sit in linked signals, which survive store updates as long as
 * they still make sense.
 */
import {
  Component,
  DestroyRef,
  booleanAttribute,
  computed,
  inject,
  input,
  linkedSignal,
  output,
  signal,
  untracked,
} from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { TontinesGroupe } from '@commun/donnees/tontines';
import { Glisser } from '@commun/kit/directives/glisser';
import { Etoiles } from '@commun/kit/etoiles';
import { Icone } from '@commun/kit/icone';
import { ChoixMode } from '@commun/kit/modes-paiement';
import { Suivi } from '@commun/kit/suivi';
import { encoreDu } from '@commun/regles/argent/encore-du';
import { formatNombre } from '@commun/regles/argent/montants';
import { MODE_ESPECES } from '@commun/regles/argent/moyens-paiement';
import { tontinePayee } from '@commun/regles/argent/objet-paye';
import type { Paiement } from '@commun/regles/enregistrements';
import { initialesMembre } from '@commun/regles/personnes/noms';
import {
  anneeAVerser,
  anneesDuCycle,
  casesDuCycle,
  resteDuTour,
} from '@commun/regles/tontine/cases';
import { nomTontine, tontinesAVerser, tontinesDuMembre } from '@commun/regles/tontine/liste';
import { jourLimiteTontine, moisAbrege } from '@commun/regles/tontine/mois-tontine';
import { partsTropTard } from '@commun/regles/tontine/phrases';
import { etoilesPonctualite, membreEnRetardTontine } from '@commun/regles/tontine/ponctualite';
import { partDuMembre, versementsParTour } from '@commun/regles/tontine/versements';
import { ChoixMoyen } from '../../paiements/choix-moyen';
import { DemandePaiement } from '../../paiements/demande-paiement';
import { PaiementsEnCours } from '../../paiements/en-cours/paiements-en-cours';
import { PaiementsSuivis } from '../../paiements/en-cours/paiements-suivis';
import { EnVue } from '../../partage/en-vue';
import { heureParJour } from '../../partage/horloges';
import { Plateforme } from '../../plateforme/plateforme';

/**
 * Passed with the error message when recording fails after the sheet has been closed.
 */
const ERREUR_MS = 5_000;

/**
 * Ce qu'un membre verse à ses tontines : un responsable l'enregistre, ou le membre (`membre`) paie en
 * ligne. Son hôte suit déjà les tontines du groupe (`TontinesGroupe.suivre`).
 *
 *   <w-volet titre="Cotiser" libre><w-tontine-cotiser membre [membreId]="uid" … /></w-volet>
 *
 * Elle apporte son `.t-corps`, qui défile, et son `.t-pied` ; avec l'attribut `incruste`, elle se pose
 * au milieu d'un contenu qui défile déjà.
 */
@Component({
  selector: 'w-tontine-cotiser',
  imports: [
    ...[ChoixMode, ChoixMoyen, EnVue, Etoiles, Glisser, Icone],
    ...[PaiementsEnCours, Suivi],
  ],
  templateUrl: './tontine-cotiser.html',
  styleUrl: './tontine-cotiser.css',
})
export class TontineCotiser {
  protected readonly store = inject(TontinesGroupe);
  private readonly plateforme = inject(Plateforme);
  /**
   * Tells `enregistrer`, once its wait is over, whether the component still exists.
   */
  private readonly fin = inject(DestroyRef);
  private readonly jour = heureParJour();
  private readonly action = new ActionEnCours();
  protected readonly paiement = new DemandePaiement();
  private readonly suivis = inject(PaiementsSuivis);

  readonly membreId = input.required<string>();
  readonly nom = input('Membre');
  readonly matricule = input<string | null>();
  /** Ce qui le distingue d'un autre du même nom : un responsable seul le lit. */
  readonly repere = input('');
  /**
   * Decides the path taken by `valider`: online payment when set, record by a responsable
   * otherwise.
   */
  readonly membre = input(false, { transform: booleanAttribute });
  /** Ceux qu'un responsable peut enregistrer. */
  readonly modes = input<readonly string[]>([MODE_ESPECES]);
  /** Ceux par lesquels le membre peut payer en ligne. */
  readonly moyens = input<readonly string[]>([]);
  readonly groupeId = input<string | null>();
  readonly bloque = input(false, { transform: booleanAttribute });
  readonly tontineDepart = input<string | null>();
  /** Les mois cochés d'avance. */
  readonly moisDepart = input<readonly string[]>([]);
  /** La phrase à dire quand un versement est enregistré. */
  readonly fait = output<string>();

  /**
   * One shared date for lateness, punctuality, the tontines to pay and the calendar year, so they
   * all change together when `jour` does.
   */
  private readonly maintenant = computed(() => new Date(this.jour()));

  // ——— Le membre

  protected readonly initiales = computed(() => initialesMembre({ prenom: this.nom(), nom: '' }));
  protected readonly nbTontines = computed(
    () => tontinesDuMembre(this.store.tontines(), this.membreId()).length,
  );
  protected readonly assid = computed(() =>
    etoilesPonctualite(this.store.tontines(), this.membreId(), this.maintenant()),
  );
  protected readonly retard = computed(() =>
    membreEnRetardTontine(this.store.tontines(), this.membreId(), this.maintenant()),
  );

  // ——— La tontine

  protected readonly aVerser = computed(() =>
    tontinesAVerser(this.store.tontines(), this.membreId(), this.maintenant()),
  );
  /**
   * Compared by content: a store update that leaves the same ids, start and member does not rerun
   * the choice below.
   */
  private readonly offre = computed(
    () => ({
      ids: this.aVerser().map((t) => t.id),
      depart: this.tontineDepart(),
      membreId: this.membreId(),
    }),
    { equal: memeContenu },
  );
  // Une nouvelle des autres ne défait pas le choix de la personne.
  private readonly tontineId = linkedSignal<ReturnType<typeof this.offre>, string>({
    source: this.offre,
    // The current choice is kept only if neither the starting tontine nor the member has changed,
    // and if it is still to pay. With ids A, B, C, a start on B and C picked by hand, C stays
    // through updates; once C leaves the list, B comes back, and if B has left too, A is taken.
    computation: ({ ids, depart, membreId }, avant) => {
      const garde =
        avant?.source.depart === depart && avant?.source.membreId === membreId && avant?.value;
      return [garde, depart].find((id) => id && ids.includes(id)) || (ids[0] ?? '');
    },
  });
  /**
   * Undefined when the member has nothing left to pay; the computations below each handle that
   * case.
   */
  protected readonly t = computed(() => this.aVerser().find((t) => t.id === this.tontineId()));
  protected readonly nomT = computed(() => nomTontine(this.t() ?? {}));
  /**
   * The content comparison protects the calendar: `an` is recomputed whenever this value changes,
   * so without it any store update could send the person back from the year they were browsing.
   */
  protected readonly tours = computed(
    () => {
      const t = this.t();
      return t ? versementsParTour(t, this.membreId()) : [];
    },
    { equal: memeContenu },
  );
  protected readonly verse = computed(() => this.tours().reduce((s, t) => s + t.verse, 0));
  /**
   * Goes from the first tour's month to the last one's, which are the same month in a cycle of one
   * tour. The non-breaking space keeps the amount and FCFA on one line.
   */
  protected readonly legende = computed(() => {
    const t = this.t();
    const [premier, dernier] = [t?.tours[0], t?.tours.at(-1)];
    if (!t || !premier || !dernier) return '';
    const part = formatNombre(partDuMembre(t, this.membreId()));
    return `${moisAbrege(premier.mois)} → ${moisAbrege(dernier.mois)} · ${part}\u00a0FCFA par membre · limite le ${jourLimiteTontine(t)} du mois`;
  });

  /** Des mois qu'il doit, et qui ne se choisissent plus. */
  protected readonly tropTard = computed(() => {
    const t = this.t();
    return t ? partsTropTard(t, this.membreId(), !this.membre()) : [];
  });

  // ——— Le calendrier

  protected readonly annees = computed(() => anneesDuCycle(this.tours()));
  /**
   * Starts on the year given by `anneeAVerser` and stays writable for `changerAn`; a change in the
   * tours or the date computes it afresh.
   */
  protected readonly an = linkedSignal(() => anneeAVerser(this.tours(), this.maintenant()));
  /**
   * Direction of the last change of year, 0 until there has been one.
   */
  protected readonly sens = signal<-1 | 0 | 1>(0);
  protected readonly cases = computed(() => casesDuCycle(this.tours(), this.an()));

  /**
   * `moisDepart` serves only for the first computation, and is read untracked so that a later
   * change of that input does not wipe the ticks. Another tontine or another member then starts
   * with nothing ticked, since a month of one cycle says nothing about another.
   */
  private readonly coches = linkedSignal<string, readonly string[]>({
    source: () => `${this.tontineId()} ${this.membreId()}`,
    computation: (_, avant) => (avant ? [] : untracked(this.moisDepart)),
  });
  /** Sans les mois qui viennent d'être enregistrés ailleurs. */
  private readonly choisis = computed(() =>
    this.tours().filter((t) => !t.paye && !t.remis && this.coches().includes(t.mois)),
  );
  protected readonly nbChoisis = computed(() => this.choisis().length);
  /**
   * Months with nothing left to pay are dropped. If the ticked months have 10 000, 4 000 and 0
   * remaining, the lot holds two lines and `total` is 14 000.
   */
  private readonly lot = computed(() =>
    this.choisis()
      .map((tour) => ({ mois: tour.mois, montant: resteDuTour(tour) }))
      .filter(({ montant }) => montant > 0),
  );
  protected readonly total = computed(() => this.lot().reduce((s, l) => s + l.montant, 0));
  /** D'autres mois sont une autre saisie. */
  private readonly feuille = computed(() => {
    // Read only to depend on it: a recomputed lot gives a new object, while an unchanged one keeps
    // the same object. A second try after a failure therefore hands `store.verser` the same
    // `feuille`, as long as neither the ticks nor the tours have moved.
    this.lot();
    return {};
  });

  // ——— Le paiement

  protected readonly mode = linkedSignal<readonly string[], string>({
    source: this.modes,
    // Keeps the mode already chosen while the list still offers it, otherwise takes the first of
    // the list, and cash if the list is empty.
    computation: (modes, avant) => {
      const mode = avant?.value ?? MODE_ESPECES;
      return modes.includes(mode) ? mode : (modes[0] ?? MODE_ESPECES);
    },
  });
  protected readonly moyenChoisi = signal('');
  /**
   * A chosen means that is no longer offered gives way to the first one in the list.
   */
  protected readonly moyen = computed(
    () => this.moyens().find((moyen) => moyen === this.moyenChoisi()) ?? this.moyens()[0] ?? '',
  );
  /** Ceux de cette tontine. */
  protected readonly pour = (p: Paiement): boolean =>
    tontinePayee(p, this.store.tontines())?.id === this.tontineId();
  /** Tant qu'un paiement attend sa preuve, l'or est à lui. */
  protected readonly enCours = computed(
    () => this.membre() && this.suivis.enAttente().some(this.pour),
  );
  /**
   * Each path has its own state, `action` for recording and `paiement` for paying online; the
   * template gets one flag and one message for both.
   */
  protected readonly envoi = computed(() => this.action.enCours() || this.paiement.envoi());
  protected readonly erreur = computed(() => this.action.erreur() || this.paiement.erreur());

  protected readonly nombre = formatNombre;
  protected readonly nomTontine = nomTontine;

  /**
   * Changing `tontineId` also changes the source of `coches`, so the ticked months are cleared
   * without a line for it here.
   */
  protected choisirTontine(id: string): void {
    this.tontineId.set(id);
    this.taireErreur();
  }

  protected choisi(mois: string): boolean {
    return this.choisis().some((tour) => tour.mois === mois);
  }

  protected basculer(mois: string): void {
    const choisi = this.choisi(mois);
    this.coches.update((coches) =>
      choisi ? coches.filter((autre) => autre !== mois) : [...coches, mois],
    );
  }

  protected readonly payable = (p: Paiement): boolean =>
    !this.bloque() && encoreDu(p, { uid: this.membreId(), tontines: this.store.tontines() });

  /** Refusé, un paiement se refait pour les mêmes mois. */
  protected choisirMois(mois: readonly string[] = []): void {
    // Replaces the ticks rather than adding to them; called without months, it clears them.
    this.coches.set(mois);
  }

  protected changerAn(pas: -1 | 1): void {
    // Stops at both ends of the cycle: with 2024 and 2025 in `annees`, a step of 1 from 2025 does
    // nothing.
    if (!this.annees().includes(this.an() + pas)) return;
    this.sens.set(pas);
    this.an.update((an) => an + pas);
  }

  /** Appelé dans le toucher même : la fenêtre du paiement s'ouvre avant toute attente. */
  protected async valider(): Promise<void> {
    const t = this.t();
    // A zero total covers both no month ticked and nothing left to pay on those ticked. `envoi`
    // stops a second tap while the first is still being handled.
    if (!t || this.envoi() || this.bloque() || !this.total()) return;
    this.taireErreur();
    if (this.membre()) await this.payer(t.id);
    else await this.enregistrer(t.id);
  }

  private async payer(tontineId: string): Promise<void> {
    const [moyen, groupeId] = [this.moyen(), this.groupeId() ?? ''];
    if (!moyen) return;
    const mois = this.lot().map((l) => l.mois);
    const demande = { groupeId, tontineId, mois, moyen };
    // The months are unticked only on success, so a failed payment can be tried again without
    // choosing them anew.
    if (await this.paiement.payer('tontine', demande)) this.coches.set([]);
  }

  private async enregistrer(tontineId: string): Promise<void> {
    // Everything is read before the wait: the store or the member may change meanwhile, and the
    // message must give the amount and the name that were sent.
    const [membreId, lot, total, nom] = [this.membreId(), this.lot(), this.total(), this.nom()];
    const feuille = this.feuille();
    // Any mode whose label begins with "Virement" is recorded under that single word.
    const mode = this.mode().startsWith('Virement') ? 'Virement' : this.mode();
    const fait = await this.action.faire(
      () => this.store.verser(feuille, { tontineId, membreId, mode, lot }),
      'Enregistrement impossible : réessayez.',
    );
    const dit = `Versement de ${nom} enregistré : ${formatNombre(total)} FCFA`;
    // An output can no longer emit once its component is destroyed, so a closed sheet speaks
    // through `plateforme`. While it is open, a failure already shows through `erreur`.
    if (!this.fin.destroyed) {
      if (!fait) return;
      // If the sheet has moved to another member during the wait, the ticks now belong to that
      // person and are left alone.
      if (this.membreId() === membreId) this.coches.set([]);
      this.fait.emit(dit);
      // Il a fermé la fiche sans attendre : l'issue se dit quand même.
    } else if (fait) this.plateforme.succes(dit);
    else this.plateforme.erreur(this.action.erreur(), ERREUR_MS);
  }

  private taireErreur(): void {
    this.action.erreur.set('');
    this.paiement.erreur.set('');
  }
}

/**
 * Compares through JSON, which suits the small plain values passed here; the order of keys and of
 * items counts.
 */
function memeContenu(a: unknown, b: unknown): boolean {
  return JSON.stringify(a) === JSON.stringify(b);
}
