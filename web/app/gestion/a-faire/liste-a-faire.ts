/*
 * Turns the group's lists into the items behind the bell, and remembers on the device which ones
 * were read. Data flows one way through computed signals: the raw items are ranked against the
 * stored record, and the result feeds the elements, the unread count and the total. Changes to the
 * record come back through a single private method that updates both storage and signal, called
 * either by an effect once the group's lists are ready or when an item is marked read. A
 * one-second clock runs only while a countdown may need it.
 */
import {
  Injectable,
  computed,
  effect,
  inject,
  linkedSignal,
  signal,
  untracked,
} from '@angular/core';
import type { Suivie } from '@commun/donnees/listes-suivies';
import { Signataires } from '@commun/donnees/signataires';
import { ecrireJson, heureServeur, lireJson } from '@commun/donnees/stockage';
import { decompteAnnonce } from '@commun/regles/evenements/evenements';
import { type SuiviLecture, rangerAFaire, suiviLu } from '@commun/regles/groupe/a-faire';
import { elementsAFaire } from '@commun/regles/groupe/elements-a-faire';
import { heureJuste } from '@commun/regles/mois/heure-juste';
import { MesGroupes } from '../../partage/mes-groupes';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { ComptesAFaire } from './comptes-a-faire';

const CLE_SUIVI = 'wonsara_afaire_suivi_';

export type OngletCloche = 'afaire' | 'notifs';

/**
 * Null, an array or a plain value gives an empty record, so everything counts as unread. The
 * entries inside an accepted object are cast, not checked.
 */
function lireSuivi(cle: string): SuiviLecture {
  const lu = lireJson(cle);
  return lu && typeof lu === 'object' && !Array.isArray(lu) ? (lu as SuiviLecture) : {};
}

/**
 * Ce que compte la cloche et ce que montre sa boîte. L'appareil retient ce que le responsable a déjà
 * lu, groupe par groupe.
 */
@Injectable()
export class ListeAFaire {
  private readonly g = inject(EspaceGestion);
  private readonly mesGroupes = inject(MesGroupes);
  private readonly signataires = inject(Signataires);
  /**
   * Must stay above the fields below, whose initialisers read it straight away.
   */
  private readonly comptes = new ComptesAFaire();

  readonly comptesAilleurs = this.comptes.comptesAilleurs;
  readonly avisWonsara = this.comptes.avisWonsara;

  private readonly _ouverte = signal(false);
  readonly ouverte = this._ouverte.asReadonly();
  readonly onglet = signal<OngletCloche>('afaire');
  readonly vue = signal<'liste' | 'paiements-wave'>('liste');
  /** L'heure des décomptes. */
  readonly maintenant = signal(heureJuste());

  /**
   * Roles outside management get an empty array before any list is read. The clock is read only
   * inside the map over announcements, so without one the one-second tick does not recompute the
   * items.
   */
  private readonly brut = computed(() => {
    if (!this.g.estGestion) return [];
    const { comptes } = this;
    return elementsAFaire(
      {
        avecMembres: this.g.fonctions().membres,
        charges: comptes.charges(),
        changementMoyens: this.signataires.nommer(
          this.g.groupe()?.paiementEnLigne?.dernierChangement,
        ),
        paiements: comptes.paiements(),
        autresGroupes: comptes.autresGroupes(),
        comptesAilleurs: this.comptesAilleurs(),
        avisWonsara: this.avisWonsara(),
        contestes: comptes.contestes(),
        annonces: comptes.annoncees().map((evenement) => ({
          id: evenement.id,
          nom: evenement.nom ?? '',
          reste: decompteAnnonce(evenement, this.maintenant()),
        })),
        prets: comptes.prets(),
        mdp: comptes.mdp(),
        adhesions: comptes.adhesions(),
        reactivations: comptes.reactivations(),
        demandes: comptes.demandes(),
        retard: comptes.retard(),
      },
      this.g.minute(),
    );
  });

  private readonly cle = computed(() => CLE_SUIVI + (this.g.groupeId() ?? ''));
  /**
   * Writable, yet tied to the key: a change of group discards the value in memory and reads that
   * group's record from storage.
   */
  private readonly suivi = linkedSignal(() => lireSuivi(this.cle()));
  private readonly rangement = computed(() =>
    rangerAFaire(this.brut(), this.suivi(), heureJuste(), this.comptes.complet()),
  );
  /** Les nouveaux d'abord. */
  readonly elements = computed(() => this.rangement().elements);
  /** De l'argent reçu manque aux comptes : toujours en tête, jamais « lu » tant que rien n'est réglé. */
  readonly aRapprocher = this.comptes.aRapprocher;
  /**
   * True also while lists are still loading. That is why docs below checks completeness before
   * giving an empty array, but shows items as soon as there is one.
   */
  readonly vide = computed(() => !this.elements().length && !this.aRapprocher());
  /** La même liste, pour `<w-suivi>` : elle n'est vide qu'une fois tout ce dont elle est tirée connu. */
  readonly liste: Suivie = {
    docs: computed(() => (!this.vide() || this.comptes.complet() ? this.elements() : undefined)),
    erreur: this.comptes.erreur,
    reessayer: () => this.comptes.reessayer(),
  };
  /** Ceux qui ne sont pas lus. */
  readonly nb = computed(
    () => this.elements().filter(({ lu }) => !lu).length + Number(this.aRapprocher()),
  );
  readonly nbNotifs = this.g.envoisNonVus;
  readonly total = computed(() => this.nb() + this.nbNotifs());

  constructor() {
    if (this.g.estGestion) void this.mesGroupes.charger();
    effect(() => {
      // Storing the record changes suivi, which recomputes this ranking and can rerun the effect.
      // It settles only because change becomes false once the record is up to date.
      const { change, suivi } = this.rangement();
      // Une liste à moitié arrivée ferait oublier ce qui fut lu.
      if (change && this.g.pret()) untracked(() => this.retenir(suivi));
    });
    // A computed boolean, so the effect below restarts its interval when the answer flips, not
    // each time the announcements change.
    const compte = computed(() => this.ouverte() || this.comptes.annoncees().length > 0);
    effect((arreter) => {
      if (!compte()) return;
      const minuteur = setInterval(() => this.maintenant.set(heureJuste()), 1000);
      arreter(() => clearInterval(minuteur));
    });
  }

  ouvrir(): void {
    // Les autres groupes ont pu recevoir des paiements depuis.
    void this.mesGroupes.charger();
    this.vue.set('liste');
    // The clock may have been stopped while the box was closed, so it is set at once instead of
    // after the first second.
    this.maintenant.set(heureJuste());
    // With 0 unread items and 3 unseen messages the box opens on notifs; with 0 and 0, or as soon
    // as one item is unread, on afaire.
    this.onglet.set(!this.nb() && this.nbNotifs() ? 'notifs' : 'afaire');
    this._ouverte.set(true);
  }

  fermer(): void {
    this._ouverte.set(false);
  }

  marquerLu(cle: string): void {
    // Starts from the ranked record, not the stored one, so that items tracked but not yet saved
    // are kept too. An unchanged object coming back means there is nothing to write.
    const { suivi } = this.rangement();
    const lu = suiviLu(suivi, cle);
    if (lu !== suivi) this.retenir(lu);
  }

  avisLu(id: string): void {
    const data = { lu: true, luLe: heureServeur() };
    // Perdu, il reste lu sur cet appareil.
    this.g.ecrire([{ collection: 'rappels', id, type: 'update', data }]).catch(() => undefined);
  }

  /**
   * Both writes go together: storage alone would leave the screen stale, and the signal alone
   * would be lost at the next reading of the key.
   */
  private retenir(suivi: SuiviLecture): void {
    ecrireJson(this.cle(), suivi);
    this.suivi.set(suivi);
  }
}
