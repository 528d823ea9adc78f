/*
 * Drives the page that lists a group's tontines by state and opens a panel or a form over the
 * list. `voletId` and `form` say what is open, and the methods that set one clear the other.
 * Requests coming from the address wait in `demande` until the tontines are loaded, and a new
 * tontine waits in `creee` until the list contains it. Closing methods decide what the user
 * returns to and which message is shown.
 */
import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { TontinesGroupe } from '@commun/donnees/tontines';
import { Cascade } from '@commun/kit/directives/cascade';
import { Choix } from '@commun/kit/directives/choix';
import { Fleches } from '@commun/kit/directives/fleches';
import { Icone } from '@commun/kit/icone';
import { Suivi } from '@commun/kit/suivi';
import type { Tontine } from '@commun/regles/tontine/enregistrements';
import { type EtatTontine, nomTontine, tontinesParEtat } from '@commun/regles/tontine/liste';
import { moisAvant, moisTontineDe } from '@commun/regles/tontine/mois-tontine';
import { estRemis, tourCourant } from '@commun/regles/tontine/tours';
import { doitVoter } from '@commun/regles/tontine/votes';
import { EnteteGestion } from '../../etat/gestion/entete-gestion';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { dateParMois } from '../../partage/horloges';
import { surParametreUrl } from '../../partage/parametre-url';
import { Plateforme } from '../../plateforme/plateforme';
import { type FinFormTontine, FormTontine } from '../formulaire/form-tontine';
import { VoletTontine } from '../volet/volet-tontine';
import { VoteTontine } from '../vote/vote-tontine';
import { carteTontine } from './cartes-tontines';

const ERREUR_MS = 5_000;

/**
 * The order here is the order of the tabs, and `rang` is an index into it: 'a-venir' gives 1.
 * `satisfies` checks each key against `EtatTontine` while keeping the literal types.
 */
const ONGLETS = [
  { k: 'en-cours', l: 'En cours', vide: 'Aucune tontine en cours.' },
  { k: 'a-venir', l: 'À venir', vide: 'Aucune tontine à venir.' },
  { k: 'terminee', l: 'Terminées', vide: 'Aucune tontine terminée.' },
] as const satisfies readonly { k: EtatTontine; l: string; vide: string }[];

/** Les tontines du groupe ; un volet ou un formulaire s'ouvre par-dessus, jamais les deux. */
@Component({
  selector: 'w-tontine-gestion',
  imports: [
    Cascade,
    Choix,
    EnteteGestion,
    Fleches,
    FormTontine,
    Icone,
    Suivi,
    VoletTontine,
    VoteTontine,
  ],
  templateUrl: './tontine-gestion.html',
  styleUrl: './tontine-gestion.css',
})
export class TontineGestion {
  protected readonly g = inject(EspaceGestion);
  protected readonly store = inject(TontinesGroupe);
  private readonly plateforme = inject(Plateforme);
  private readonly maintenant = dateParMois();

  /**
   * Read once at construction, unlike `bloque`, which follows the read-only signal. `g` must stay
   * declared above it, as initialisers run in order.
   */
  protected readonly gestion = !this.g.lectureSeuleRole;
  protected readonly bloque = computed(() => !this.gestion || this.g.lectureSeule());

  protected readonly onglet = signal<EtatTontine>('en-cours');
  protected readonly onglets = computed(() =>
    ONGLETS.map((o) => ({ ...o, n: this.selon(o.k).length })),
  );
  protected readonly rang = computed(() => ONGLETS.findIndex(({ k }) => k === this.onglet()));
  /**
   * `includes` compares references, so the vote mark appears only while `selon` and `mesVotes`
   * hold the same objects from the store.
   */
  protected readonly cartes = computed(() =>
    this.selon(this.onglet()).map((t) => ({
      ...carteTontine(t, this.g.uid, this.g.cotisations(), this.maintenant()),
      vote: this.mesVotes().includes(t),
    })),
  );
  protected readonly mesVotes = computed(() =>
    dejaLa(this.store.tontines()).filter((t) => doitVoter(t, this.g.uid, this.g.minute())),
  );
  protected readonly nomTontine = nomTontine;

  protected readonly voletId = signal<string | null>(null);
  protected readonly tegui = signal(false);
  /**
   * Null means no form; an object with a null `t` means a creation. `depuisVolet` remembers that
   * the panel was open, so that cancelling returns to it.
   */
  protected readonly form = signal<{ t: Tontine | null; depuisVolet: boolean } | null>(null);
  /** Celle qui vient d'être créée, tant que la liste ne la montre pas encore. */
  private readonly creee = signal<string | null>(null);
  /** Demandé par l'adresse, avant que les tontines soient là. */
  private readonly demande = signal<(() => void) | null>(null);

  /**
   * Creating needs no existing tontine, so 'creer' runs directly. The two other parameters look
   * through the list, so their action is stored and run later. `demande` holds a single function:
   * a later request replaces one still waiting.
   */
  constructor() {
    this.store.suivre(this.g.groupeId);
    surParametreUrl('creer', () => this.creer());
    surParametreUrl('t', (id, parametres) =>
      this.demande.set(() => (parametres.get('modifier') ? this.modifier(id) : this.ouvrir(id))),
    );
    surParametreUrl('tegui', () => this.demande.set(() => this.teguiDirect()));
    // Runs again when a request arrives or when the tontines load, whichever comes last.
    // `untracked` keeps the signals read by the action from becoming triggers, and clearing
    // `demande` first makes each request run once.
    effect(() => {
      const demande = this.demande();
      if (!demande || !this.store.tontines()) return;
      untracked(() => {
        this.demande.set(null);
        demande();
      });
    });
    // `ouvrir` resets `creee`, so the panel opens once and later updates of the list do not reopen
    // it.
    effect(() => {
      const id = this.creee();
      if (id && this.store.tontine(id)) untracked(() => this.ouvrir(id));
    });
  }

  /**
   * Reads signals, so the computed values that call it follow both the list and the month.
   */
  private selon(etat: EtatTontine): Tontine[] {
    return tontinesParEtat(this.store.tontines(), etat, this.maintenant());
  }

  /**
   * A role without management rights is ignored silently. Past that test `bloque` can only mean
   * that the group is read-only, which deserves a message.
   */
  protected creer(): void {
    if (!this.gestion) return;
    if (this.bloque()) return this.plateforme.erreur(this.g.texteLectureSeule(), ERREUR_MS);
    this.creee.set(null);
    this.voletId.set(null);
    this.form.set({ t: null, depuisVolet: false });
  }

  /**
   * `tegui` is set on every call, so an ordinary opening does not inherit the value of an earlier
   * one.
   */
  protected ouvrir(id: string, tegui = false): void {
    this.form.set(null);
    this.creee.set(null);
    this.tegui.set(tegui);
    this.voletId.set(id);
  }

  /**
   * An id unknown to the store does nothing. `depuisVolet` has to be read before the panel is
   * closed, otherwise it would always be false.
   */
  protected modifier(id: string): void {
    const t = this.store.tontine(id);
    if (!this.gestion || !t) return;
    const depuisVolet = this.voletId() === id;
    this.voletId.set(null);
    this.form.set({ t, depuisVolet });
  }

  protected fermerVolet(dit?: string): void {
    this.voletId.set(null);
    this.tegui.set(false);
    if (dit) this.plateforme.succes(dit);
  }

  /**
   * `form` is read before being cleared because its content decides what follows. A successful
   * creation waits in `creee`; a successful change opens the panel of the saved tontine; a cancel
   * reopens the panel only if the form was started from it, and otherwise leaves the list.
   */
  protected fermerForm(fin?: FinFormTontine): void {
    const form = this.form();
    this.form.set(null);
    if (fin) this.plateforme.succes(fin.message);
    if (fin && !form?.t) return this.creee.set(fin.id);
    const id = fin?.id ?? (form?.depuisVolet ? form.t?.id : null);
    if (id) this.voletId.set(id);
  }

  /** Remettre la cagnotte du mois, sans chercher laquelle quand il n'y en a qu'une. */
  private teguiDirect(): void {
    const maintenant = this.maintenant();
    // A pot is due when its turn has a beneficiary, is not handed over yet, and its month has
    // begun: a turn still ahead of the current month is left out.
    const dues = this.selon('en-cours').filter((t) => {
      const tour = tourCourant(t, maintenant);
      return tour?.membreId && !estRemis(tour) && !moisAvant(moisTontineDe(maintenant), tour.mois);
    });
    this.onglet.set('en-cours');
    // Exactly one due pot opens its panel with `tegui` true. Two or more leave the choice to the
    // user on the tab selected just above, and none gives the other message.
    const [seule] = dues;
    if (seule && dues.length === 1) return this.ouvrir(seule.id, true);
    this.plateforme.succes(
      seule
        ? 'Choisissez la tontine dont vous remettez la cagnotte'
        : 'Aucune cagnotte à remettre pour le moment',
    );
  }
}
