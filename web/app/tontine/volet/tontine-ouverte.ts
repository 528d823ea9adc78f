/*
 * Holds the state and the actions of one tontine for the components that receive it. The figures
 * are computed signals that start from `t`, found in the store by identifier, so they follow each
 * change of the list. The actions go through one shared `ActionEnCours`, which calls the store,
 * then announces success or reports the failure. An exchange left without a clear answer is kept
 * aside, and an effect closes it once the list shows it done. An instance needs an injection
 * context, since its fields call inject() and its constructor calls effect().
 */
import { computed, effect, inject, signal, untracked } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { aRefuse } from '@commun/donnees/cle-envoi';
import type { Feuille } from '@commun/donnees/envois-argent';
import { calculSur, dejaLa } from '@commun/donnees/listes-suivies';
import { TontinesGroupe } from '@commun/donnees/tontines';
import { Dialogues } from '@commun/kit/dialogues';
import type { Changement, Envoi } from '@commun/regles/actions';
import { formatNombre, lireMontant } from '@commun/regles/argent/montants';
import type { EchangeTours, SaisieVersement } from '@commun/regles/tontine/actions';
import type {
  Tontine,
  TourTontine,
  VersementTontine,
} from '@commun/regles/tontine/enregistrements';
import { nomTontine } from '@commun/regles/tontine/liste';
import { jourEtMoisAbrege } from '@commun/regles/mois/dates-fr';
import { dateJuste } from '@commun/regles/mois/heure-juste';
import {
  deMois,
  jourLimiteTontine,
  moisAvant,
  moisEnClair,
  moisSuivant,
  moisTontineDe,
  texteTegui,
} from '@commun/regles/tontine/mois-tontine';
import { cagnotteFermee } from '@commun/regles/tontine/phrases';
import {
  cycleCommence,
  cycleFini,
  estRemis,
  nomBeneficiaire,
  participantsSansTour,
  tourCourant,
  toursRemis,
} from '@commun/regles/tontine/tours';
import {
  cagnotteAttendue,
  collecteDuMois,
  sansVersement,
  tontineDuGroupe,
  versementsDuTour,
} from '@commun/regles/tontine/versements';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { dateParMois } from '../../partage/horloges';
import { Plateforme } from '../../plateforme/plateforme';
import { TirageTontine } from './tirage-tontine';

const ERREUR_MS = 5_000;
const ECHEC = 'Action impossible : réessayez.';
const ordreFrancais = new Intl.Collator('fr').compare;

/**
 * The conditional type makes Omit apply to each variant of a union separately; a plain Omit would
 * keep just the keys the variants share. `tontineId` is removed because the methods below add it
 * themselves.
 */
type SansId<T> = T extends unknown ? Omit<T, 'tontineId'> : never;

/**
 * Compares the current holders with the exchange asked for: if A held March and B held April, it
 * is done when March shows B and April shows A. A turn without a holder reads as '', the same
 * value `echanger` records for it, so a swap with a free turn is recognised too.
 */
function estFait({ tours }: Tontine, { moisA, moisB, membreA, membreB }: EchangeTours): boolean {
  const tient = (cle: string) => tours.find(({ mois }) => mois === cle)?.membreId ?? '';
  return tient(moisA) === membreB && tient(moisB) === membreA;
}

/** La tontine d'un volet : ses chiffres, et ce qu'on y fait, une action à la fois. */
export class TontineOuverte {
  readonly g = inject(EspaceGestion);
  readonly store = inject(TontinesGroupe);
  private readonly plateforme = inject(Plateforme);
  private readonly dialogues = inject(Dialogues);
  readonly tirage = new TirageTontine();
  private readonly maintenant = dateParMois();

  /** Un administrateur ou un trésorier. */
  readonly gestion = !this.g.lectureSeuleRole;
  readonly bloque = computed(() => !this.gestion || this.g.lectureSeule());
  /**
   * One instance serves all the actions of this class, so `envoi` covers them together and `tirer`
   * can refuse to start during another one. Its errors come out through `dire` as error messages.
   */
  private readonly action = new ActionEnCours((erreur) => this.dire(erreur, true));
  readonly envoi = this.action.enCours;

  /** `undefined` tant que la liste charge, `null` quand cette tontine n'existe plus. */
  readonly t = computed(() => this.store.tontine(this.id()));
  readonly nom = computed(() => nomTontine(this.t() ?? {}));
  readonly ancienne = computed(() => tontineDuGroupe(this.t()));
  readonly commencee = computed(() => this.calculer(cycleCommence, true));
  readonly participe = computed(() => !!this.t()?.participants.includes(this.g.uid));

  // ——— Le cycle

  readonly courant = computed(() => this.calculer((t) => tourCourant(t, this.maintenant()), null));
  readonly prog = computed(() => this.calculer(toursRemis, { remis: 0, total: 0 }));
  readonly fini = computed(() => this.calculer(cycleFini, false));
  readonly totalCycle = computed(() =>
    (this.t()?.tours ?? []).reduce((total, tour) => total + lireMontant(tour.remis?.montant), 0),
  );
  /** Ceux qui n'ont pas encore de tour. */
  readonly restants = computed(() => this.calculer(participantsSansTour, []));

  // ——— Le tour en cours

  /** `undefined` quand les cotisations qui l'alimentent ne sont pas là : rien ne se compte. */
  readonly versements = computed(() => {
    // No tontine or no current turn gives an empty list, which means nobody to show; undefined is
    // kept for figures that cannot be known yet.
    const [t, tour] = [this.t(), this.courant()];
    if (!t || !tour) return [];
    const cotisations = this.cotisations();
    if (this.ancienne() && !cotisations) return undefined;
    // false counts as 0 and true as 1, so those who have not paid come first, and names follow
    // French order within each group.
    return versementsDuTour(t, cotisations, tour.mois).sort(
      (a, b) => Number(a.aVerse) - Number(b.aVerse) || ordreFrancais(a.nom, b.nom),
    );
  });
  readonly manquants = computed(() => sansVersement(dejaLa(this.versements())));
  readonly collecte = computed(() => this.collecteDe(this.courant()?.mois ?? ''));
  readonly attendu = computed(() =>
    this.calculer((t) => cagnotteAttendue(t, this.courant()?.mois), 0),
  );
  /**
   * A set `montant` is returned as it is. Otherwise the expected pot is shared out and rounded:
   * 100 000 for 3 participants gives 33 333. The minimum of 1 avoids dividing by zero when nobody
   * takes part.
   */
  readonly partMoyenne = computed(() => {
    const t = this.t();
    if (!t) return 0;
    return t.montant || Math.round(cagnotteAttendue(t) / Math.max(1, t.participants.length));
  });
  /**
   * 45 000 collected out of 60 000 gives 75. The result stops at 100 when more comes in than
   * expected, and is 0 when nothing is expected, which avoids a division by zero. An unknown
   * collection counts as 0 here.
   */
  readonly pct = computed(() => {
    const [collecte, attendu] = [this.collecte() ?? 0, this.attendu()];
    return attendu ? Math.min(100, Math.round((collecte / attendu) * 100)) : 0;
  });
  readonly jourLimite = computed(() => jourLimiteTontine(this.t() ?? {}));

  // ——— Ce qui est déplié

  /** Le mois dont le formulaire de remise est ouvert. */
  readonly remise = signal<string | null>(null);
  readonly calOuvert = signal(false);
  /** Le mois ouvert dans la liste des tours. */
  readonly ouvert = signal<string | null>(null);

  /**
   * Undefined as long as the list is not there. Only an `ancienne` tontine has to wait for it; the
   * others are counted without it.
   */
  private readonly cotisations = calculSur([this.g.listes.cotisations], (docs) => docs);

  /** Demandé au serveur, qui n'a pas répondu : la liste dira s'il est fait. */
  private readonly echangeIncertain = signal<EchangeTours | null>(null);

  /**
   * Assigned after the field initialisers have run. This works because computed signals are lazy:
   * `t` calls `id` at its first reading, so no field initialiser may read `t()` directly.
   */
  private readonly id: () => string;

  constructor(id: () => string) {
    this.id = id;
    effect(() => {
      // Ce que la personne voit a changé : redemander la même chose est une nouvelle demande.
      this.t();
      this.store.oublier();
    });
    // Settles an exchange whose answer was lost: when the list shows both turns swapped, success
    // is announced late. `conclure` empties the signal, so this happens once, and untracked keeps
    // whatever it reads from becoming a dependency of the effect.
    effect(() => {
      const [t, echange] = [this.t(), this.echangeIncertain()];
      if (t && echange && estFait(t, echange)) untracked(() => this.conclure(echange));
    });
  }

  /**
   * Loading (undefined) and gone (null) both give the default, so a caller that must tell them
   * apart has to read `t` itself.
   */
  private calculer<R>(calcul: (t: Tontine) => R, defaut: R): R {
    const t = this.t();
    return t ? calcul(t) : defaut;
  }

  /** Rassemblé pour un mois ; `undefined` quand on ne le sait pas. */
  collecteDe(mois: string): number | undefined {
    // Unknown must not turn into 0: the handover form says contributions are still awaited in one
    // case, and that there is nothing to hand over in the other.
    const cotisations = this.cotisations();
    if (this.ancienne() && !cotisations) return undefined;
    return collecteDuMois(this.t(), cotisations, mois);
  }

  /** Il manque des parts à cette cagnotte, remise : pourquoi elles ne se notent plus. */
  fermeture(tour: TourTontine): string {
    const t = this.t();
    if (!t || this.ancienne() || !estRemis(tour)) return '';
    // An `ancienne` tontine has already left the method, so an empty list of contributions is
    // enough to count the missing shares.
    const manque = sansVersement(versementsDuTour(t, [], tour.mois)).length;
    return manque ? cagnotteFermee(t, tour.mois, this.gestion) : '';
  }

  nomTour(tour: TourTontine): string {
    return this.calculer((t) => nomBeneficiaire(t, tour), '');
  }

  nomDe(membreId: string, defaut = 'Membre'): string {
    return this.t()?.noms[membreId] || defaut;
  }

  tegui(mois: string): string {
    return `${texteTegui(this.t() ?? {}, mois)} · date limite le ${this.jourLimite()}`;
  }

  /** La cagnotte se remet dès le premier jour du mois du tour. */
  remettable(tour: TourTontine): boolean {
    // Only a month still to come is refused; a past turn that was never handed over stays open to
    // it.
    return !estRemis(tour) && !moisAvant(moisTontineDe(this.maintenant()), tour.mois);
  }

  date(): Date {
    return this.maintenant();
  }

  // ——— Ce qu'on y fait

  /** Vrai quand le serveur l'a fait ; l'échec se dit, et rien de ce qui est ouvert ne se ferme. */
  agir<A extends Changement<'tontine'>>(
    action: A,
    donnees: SansId<Envoi<'tontine', A>>,
    dit: string,
  ): Promise<boolean> {
    // The cast is needed because TypeScript cannot work out that the generic data plus `tontineId`
    // make up the full type again. The identifier is read before any waiting, so the request keeps
    // the tontine it was made for.
    const envoi = { tontineId: this.id(), ...donnees } as unknown as Envoi<'tontine', A>;
    return this.action.faire(async () => {
      await this.store.agir(action, envoi);
      this.plateforme.succes(dit);
    }, ECHEC);
  }

  /** Comme `agir` ; `feuille` : le formulaire qui l'envoie, et qui peut recommencer. */
  verser(feuille: Feuille, saisie: SansId<SaisieVersement>, dit: string): Promise<boolean> {
    const envoi = { tontineId: this.id(), ...saisie };
    return this.action.faire(async () => {
      await this.store.verser(feuille, envoi);
      this.plateforme.succes(dit);
    }, ECHEC);
  }

  nbVersements(membreId: string): number {
    return this.store.nbVersements({ tontineId: this.id(), membreId });
  }

  async echanger(a: TourTontine, b: TourTontine): Promise<void> {
    const { membreId: membreA = '', mois: moisA } = a;
    const { membreId: membreB = '', mois: moisB } = b;
    const echange = { moisA, moisB, membreA, membreB };
    await this.action.faire(async () => {
      // An earlier uncertain exchange is dropped, otherwise the effect could announce it in the
      // middle of this one.
      this.echangeIncertain.set(null);
      try {
        await this.store.agir('echanger', { tontineId: this.id(), ...echange });
      } catch (cause) {
        // A refusal settles the matter. After any other failure the swap may still have taken
        // place, so it is left for the effect to watch.
        if (!aRefuse(cause)) this.echangeIncertain.set(echange);
        // Without this the code would go on to `conclure` and announce an exchange that failed.
        throw cause;
      }
      this.conclure(echange);
    }, ECHEC);
  }

  /**
   * Opens `moisB`, where the member of the first turn now stands, so the view follows that person.
   */
  private conclure({ moisA, moisB }: EchangeTours): void {
    this.echangeIncertain.set(null);
    this.ouvert.set(moisB);
    this.plateforme.succes(`Tours de ${moisEnClair(moisA)} et ${moisEnClair(moisB)} échangés`);
  }

  async tirer(mois: string): Promise<void> {
    const noms = this.restants().map((id) => this.nomDe(id));
    // Checked before the animation starts, since names must not scroll for a draw that will not be
    // sent.
    if (this.envoi() || !noms.length) return;
    const tontineId = this.id();
    this.tirage.lancer(mois, noms);
    const tire = await this.action.faire(async () => {
      const { membreNom } = await this.store.agir('tirer', { tontineId, mois });
      // Awaited before the message, so the sentence does not give the name away while the others
      // are still scrolling.
      await this.tirage.montrer(mois, membreNom);
      this.plateforme.succes(`${membreNom} reçoit la cagnotte de ${moisEnClair(mois)}`);
    }, 'Tirage impossible : réessayez.');
    // After a failure `montrer` may not have run, and the names would go on scrolling.
    if (!tire) this.tirage.arreter();
  }

  /** La cagnotte est remise : son formulaire se ferme. */
  apres(dit: string): void {
    this.remise.set(null);
    this.plateforme.succes(dit);
  }

  async annulerVersement(mois: string, { id, montant, date = '' }: VersementTontine) {
    const oui = await this.dialogues.demander({
      titre: 'Annuler ce versement ?',
      texte: `${formatNombre(montant)} FCFA du ${jourEtMoisAbrege(date)} sortent de la tontine et de la caisse.`,
      bouton: 'Annuler le versement',
      danger: true,
    });
    if (oui) await this.agir('annuler-versement', { mois, versementId: id }, 'Versement annulé');
  }

  async nouveauCycle(): Promise<void> {
    const t = this.t();
    if (!t) return;
    // This month serves only the question put to the person; the request itself carries no date.
    const debut = deMois(moisSuivant(t, dateJuste()));
    const oui = await this.dialogues.demander({
      titre: 'Démarrer le cycle suivant ?',
      texte: `Le cycle terminé est rangé dans l'historique ; les participants repartent pour un nouveau tour, à partir ${debut}.`,
      bouton: 'Démarrer',
    });
    if (oui) await this.agir('nouveau-cycle', {}, 'Nouveau cycle démarré');
  }

  async supprimer(): Promise<boolean> {
    const oui = await this.dialogues.demander({
      titre: `Supprimer « ${this.nom()} » ?`,
      texte: "La tontine n'a pas commencé : elle disparaît pour tous les participants.",
      bouton: 'Supprimer',
      danger: true,
    });
    // False covers both a declined question and a failed deletion, so a caller can act on true
    // alone.
    return oui && this.agir('supprimer', {}, 'Tontine supprimée');
  }

  dire(texte: string, erreur = false): void {
    if (erreur) this.plateforme.erreur(texte, ERREUR_MS);
    else this.plateforme.succes(texte);
  }
}
