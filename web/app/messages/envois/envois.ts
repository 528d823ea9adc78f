/*
 * Shows the sent messages by day, filtered by type and revealed in steps, with read counts. The
 * rows derive from two live lists of EspaceGestion: `tous` keeps the sendings still within their
 * retention, `liste` filters them, `nb` limits how many become rows, and `ligne` joins each with
 * the members' messages. Opening a row marks it as seen, locally first and then on the server.
 * Deletion and the purge of outdated sendings go through SuppressionEnvois.
 */
import {
  Component,
  computed,
  effect,
  inject,
  linkedSignal,
  signal,
  untracked,
} from '@angular/core';
import { dejaLa, estConnue } from '@commun/donnees/listes-suivies';
import { Boites } from '@commun/kit/boites';
import { Dialogues } from '@commun/kit/dialogues';
import { Cascade } from '@commun/kit/directives/cascade';
import { Choix } from '@commun/kit/directives/choix';
import { EnFinDePage } from '@commun/kit/directives/en-fin-de-page';
import { Faits } from '@commun/kit/faits';
import { Icone } from '@commun/kit/icone';
import { Suivi } from '@commun/kit/suivi';
import { formatNombre } from '@commun/regles/argent/montants';
import type { ValeurChamp } from '@commun/regles/documents';
import type { MessageEnvoye } from '@commun/regles/enregistrements';
import {
  TYPES_ENVOI,
  cochesLecture,
  dateEnvoi,
  envoiVuPar,
  envoisAEffacer,
  envoisConserves,
  joursConservationEnvois,
  texteConservation,
  texteDestinataires,
  typeEnvoi,
} from '@commun/regles/messages/messages-envoyes';
import { heureCourte, sectionsParJour } from '@commun/regles/mois/dates-fr';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { SuiteListe } from '../../membres/liste/suite-liste';
import { SuppressionEnvois } from './suppression-envois';

const PREMIERS = 40;
const SUIVANTS = 60;

/**
 * Les messages envoyés aux membres, jour par jour : qui les a reçus, qui les a lus. Un administrateur
 * peut en supprimer un partout. La classe `compact` garde une seule colonne.
 */
@Component({
  selector: 'w-envois',
  imports: [Boites, Cascade, Choix, EnFinDePage, Faits, Icone, SuiteListe, Suivi],
  templateUrl: './envois.html',
  styleUrl: './envois.css',
  providers: [Dialogues, SuppressionEnvois],
})
export class Envois {
  /**
   * Comes first: the fields below read `g` and `suppression` while they are being initialised, in
   * written order.
   */
  protected readonly g = inject(EspaceGestion);
  private readonly suppression = inject(SuppressionEnvois);

  protected readonly filtre = signal('');
  protected readonly ouverts = signal<ReadonlySet<string>>(new Set());
  protected readonly retirees = this.suppression.retirees;
  /** Ouverts ici : le serveur ne l'a pas encore confirmé. */
  private readonly vusIci = signal<ReadonlySet<string>>(new Set());
  protected readonly rappels = this.g.parGroupe('rappels');
  protected readonly connus = computed(() => estConnue(this.g.listes.envois));

  /**
   * Reading `minute` makes the list recompute as time passes, so a sending can drop out with no
   * change on the server.
   */
  private readonly tous = computed(() =>
    envoisConserves(dejaLa(this.g.envois()), joursConservationEnvois, new Date(this.g.minute())),
  );
  private readonly liste = computed(() => {
    const filtre = this.filtre();
    return filtre ? this.tous().filter((e) => cle(e) === filtre) : this.tous();
  });
  /**
   * Goes back to 40 when the filter changes; in between, `continuer` raises it to 100, then 160.
   */
  private readonly nb = linkedSignal({ source: this.filtre, computation: () => PREMIERS });
  /**
   * With 50 messages, 10 remain at first; one step brings `nb` to 100, and the floor gives 0
   * rather than -50.
   */
  protected readonly reste = computed(() => Math.max(0, this.liste().length - this.nb()));
  protected readonly jours = computed(() => {
    // Cut before the rows are built, so read counts are computed only for what is shown.
    const lignes = this.liste()
      .slice(0, this.nb())
      .map((envoi) => this.ligne(envoi));
    return sectionsParJour(lignes, ({ date }) => date, new Date(this.g.minute()), true);
  });

  protected readonly filtres = computed(() => {
    const nombres = new Map<string, number>();
    // Counts over `tous`, not `liste`, so the figures stay put when a filter is chosen.
    for (const envoi of this.tous()) nombres.set(cle(envoi), (nombres.get(cle(envoi)) ?? 0) + 1);
    const types = Object.entries(TYPES_ENVOI).map(([type, { l }]) => ({
      cle: type,
      lib: l,
      nb: nombres.get(type) ?? 0,
    }));
    return [{ cle: '', lib: 'Tout', nb: this.tous().length }, ...types];
  });
  protected readonly conservation = texteConservation(joursConservationEnvois);
  protected readonly nombre = formatNombre;

  constructor() {
    // Ids already handed over for purging. The effect runs again when the list changes, and may
    // still see sendings whose removal is under way.
    const purges = new Set<string>();
    effect(() => {
      const perimes = envoisAEffacer(dejaLa(this.g.envois()), joursConservationEnvois);
      const nouveaux = perimes.filter(({ id }) => !purges.has(id));
      if (!this.g.estAdmin || !nouveaux.length) return;
      for (const { id } of nouveaux) purges.add(id);
      // Signals read inside `purger` must not become dependencies of this effect.
      untracked(() => void this.suppression.purger(nouveaux));
    });
  }

  protected basculer(envoi: MessageEnvoye, vu: boolean): void {
    const ouvrir = !this.ouverts().has(envoi.id);
    this.ouverts.update((ids) => {
      // A new Set is needed: a signal compares by reference and would not notify after a change in
      // place.
      const suite = new Set(ids);
      if (ouvrir) suite.add(envoi.id);
      else suite.delete(envoi.id);
      return suite;
    });
    if (ouvrir && !vu) void this.marquerVu(envoi.id);
  }

  /** Sans la liste des messages, on ne saurait pas lesquels partent avec un envoi. */
  protected readonly supprimable = computed(
    () => !this.g.lectureSeule() && estConnue(this.rappels),
  );

  protected supprimer(envoi: MessageEnvoye): void {
    void this.suppression.demander(envoi, dejaLa(this.rappels.docs()));
  }

  protected continuer(): void {
    this.nb.update((nb) => nb + SUIVANTS);
  }

  private ligne(envoi: MessageEnvoye) {
    const date = dateEnvoi(envoi);
    const type = typeEnvoi(envoi.type);
    // Tant que les boites ne sont pas lues, on ne sait rien de ce qu'en ont fait les membres.
    const boites = this.rappels.erreur() ? undefined : this.rappels.docs();
    // Stays undefined while the messages are unknown or in error, which is not the same as nobody
    // having read.
    const lecture = boites && cochesLecture(envoi, boites);
    return {
      envoi,
      date,
      type,
      lecture,
      titre: envoi.titre || type.un,
      quand: `${heureCourte(date)} · ${texteDestinataires(envoi)}`,
      vu: envoiVuPar(envoi, this.g.uid) || this.vusIci().has(envoi.id),
    };
  }

  private async marquerVu(id: string): Promise<void> {
    // Marked before the write, so the row changes at once without waiting for the server.
    this.vusIci.update((ids) => new Set([...ids, id]));
    // arrayUnion adds this uid to the stored list, so two people opening the same message do not
    // erase each other.
    const vuPar: ValeurChamp = { __fv: 'arrayUnion', v: [this.g.uid] };
    try {
      await this.g.ecrire([{ collection: 'messagesEnvoyes', id, type: 'update', data: { vuPar } }]);
    } catch (cause) {
      // Il redeviendra « pas encore ouvert » à la prochaine visite.
      console.warn('Envoi lu :', cause);
    }
  }
}

/** Un genre inconnu se range avec les notifications. */
const cle = ({ type }: MessageEnvoye): string => (type && type in TYPES_ENVOI ? type : 'activite');
