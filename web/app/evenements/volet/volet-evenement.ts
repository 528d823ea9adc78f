/*
 * Shows one event's panel: its figures, its participants, the payment form and its deletion. The
 * figures derive from the shared lists, and those that depend on a list not yet known show an
 * ellipsis instead of a misleading number. One progress object serves both the payment form and
 * the deletion, so the two cannot write together. Closing has two stages: the panel is asked to
 * close with an optional phrase kept aside, then the departure step emits that phrase to the
 * parent. The same departure step runs by itself when the event vanishes from the list.
 */
import {
  Component,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { calculSur, dejaLa, estConnue } from '@commun/donnees/listes-suivies';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { Confirmation, type DemandeConfirmation } from '@commun/kit/confirmation';
import { Barre } from '@commun/kit/directives/barre';
import { Faits } from '@commun/kit/faits';
import { Icone } from '@commun/kit/icone';
import { ecranLarge } from '@commun/kit/largeur-ecran';
import { Suivi } from '@commun/kit/suivi';
import { Volet } from '@commun/kit/volet';
import { entreesDeLEvenement, totalEntreesEvenement } from '@commun/regles/argent/caisse';
import {
  contributionsDe,
  formatMontant,
  formatNombre,
  lireMontant,
  totalContributions,
} from '@commun/regles/argent/montants';
import { dateLimiteDe } from '@commun/regles/evenements/echeances';
import {
  LIBELLES_ETAT_EVENEMENT,
  effectifEvenement,
  nbParticipants,
  refusSuppression,
} from '@commun/regles/evenements/evenements';
import { dateLongueFr, jourEnLettres, jourEtMois } from '@commun/regles/mois/dates-fr';
import { dateLocale, etatEvenement, joursAvant } from '@commun/regles/mois/mois';
import { pluriel } from '@commun/regles/textes/pluriel';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { heureParJour } from '../../partage/horloges';
import { Plateforme } from '../../plateforme/plateforme';
import { suivreVolet } from '../../guide/guide-tuvo';
import { FormParticipation } from './form-participation';
import { ParticipantsEvenement } from './participants-evenement';
import { REFUS_EVENEMENT, SaisieParticipation } from './saisie-participation';
import { SuppressionEvenement } from './suppression-evenement';

const ERREUR_MS = 5_000;

/**
 * La fiche d'un événement : ce qu'il demande, ce qu'il a reçu, qui a participé.
 *
 *   @if (ouvert(); as id) {
 *     <w-volet-evenement
 *       [evenementId]="id"
 *       retour="État financier"
 *       (ferme)="fermer($event)"        la phrase à dire, ou `null`
 *       (modifier)="modifier($event)"   l'id : retirer la fiche, ouvrir le formulaire
 *     />
 *   }
 */
@Component({
  selector: 'w-volet-evenement',
  imports: [
    Faits,
    Barre,
    Confirmation,
    FormParticipation,
    Icone,
    ParticipantsEvenement,
    Suivi,
    Volet,
  ],
  templateUrl: './volet-evenement.html',
  styleUrl: './volet-evenement.css',
})
export class VoletEvenement {
  readonly evenementId = input.required<string>();
  /** Le nom de la page dessous. */
  readonly retour = input('Événements');
  /** Ouvre tout de suite la saisie d'une participation. */
  readonly participer = input(false);

  readonly ferme = output<string | null>();
  readonly modifier = output<string>();

  protected readonly g = inject(EspaceGestion);
  private readonly plateforme = inject(Plateforme);
  private readonly volet = viewChild.required(Volet);
  protected readonly large = ecranLarge();
  private readonly heure = heureParJour();

  /**
   * Undefined both while the list is loading and once the event is deleted; the effect in the
   * constructor tells these two cases apart.
   */
  protected readonly evt = computed(() =>
    this.g.evenements()?.find(({ id }) => String(id) === this.evenementId()),
  );
  protected readonly dons = computed(() =>
    entreesDeLEvenement(dejaLa(this.g.entrees()), this.evenementId()),
  );

  // ——— Ses chiffres

  protected readonly demande = computed(() => lireMontant(this.evt()?.montant));
  /** Sans la liste des dons, le total n'est pas connu. */
  private readonly total = calculSur(
    [this.g.listes.entrees],
    (entrees) =>
      totalContributions(this.evt()) + totalEntreesEvenement(entrees, this.evenementId()),
  );
  /**
   * An unknown total appears as an ellipsis, whereas a known total of 0 appears as a number.
   */
  protected readonly collecte = computed(() => {
    const total = this.total();
    return total === undefined ? '…' : formatNombre(total);
  });
  protected readonly nb = computed(() => nbParticipants(this.evt() ?? {}));
  protected readonly nbVersements = computed(() => contributionsDe(this.evt()).length);
  private readonly effectif = calculSur([this.g.listes.membres], (membres) =>
    effectifEvenement(this.evt() ?? {}, membres),
  );
  /** « 12/48 » */
  protected readonly participants = computed(() => `${this.nb()}/${this.effectif() ?? '…'}`);
  /**
   * With 12 participants out of 48 this gives 25. A headcount that is unknown or zero gives 0,
   * which also avoids dividing by zero.
   */
  protected readonly pct = computed(() => {
    const effectif = this.effectif();
    return effectif ? Math.round((this.nb() / effectif) * 100) : 0;
  });
  /**
   * Reads the shared clock signal, so the count moves on without the event itself changing.
   */
  protected readonly jj = computed(() => {
    const evt = this.evt();
    return evt ? joursAvant(evt, new Date(this.heure())) : 0;
  });
  protected readonly etat = computed(() => etatEvenement(this.evt() ?? {}, new Date(this.heure())));
  protected readonly limite = computed(() => dateLimiteDe(this.evt() ?? {}));
  protected readonly affiche = computed(() => this.g.affichesVisibles().get(this.evenementId()));

  protected readonly libelles = LIBELLES_ETAT_EVENEMENT;
  protected readonly nombre = formatNombre;
  protected readonly montant = formatMontant;
  protected readonly limiteLongue = dateLongueFr;
  /** « jeudi 12 mars 2026 » */
  protected readonly dateLongue = (date: string | undefined) =>
    [dateLongueFr(date), dateLocale(date).getFullYear() || ''].join(' ').trim();
  protected readonly jourEnLettres = jourEnLettres;
  protected readonly jourEtMois = (date: string | undefined) => jourEtMois(dateLocale(date));

  // ——— Ce qu'on y fait

  /** Une écriture à la fois : participation ou suppression. */
  protected readonly envoi = new ActionEnCours();
  /**
   * Must come after the event and the progress object, since field initialisers run in order and
   * both are passed here.
   */
  protected readonly saisie = new SaisieParticipation(this.evt, this.envoi);
  private readonly suppression = new SuppressionEvenement();
  protected readonly confirmation = signal<DemandeConfirmation | null>(null);

  /**
   * Payments are named before donations: with 2 payments and 1 donation, only the 2 payments are
   * given as the reason.
   */
  protected readonly titrePoubelle = computed(() => {
    const [versements, dons] = [this.nbVersements(), this.dons().length];
    if (!versements && !dons) return "Supprimer l'événement";
    const raison = versements
      ? pluriel(versements, 'cotisation enregistrée', 'cotisations enregistrées')
      : pluriel(dons, 'don enregistré', 'dons enregistrés');
    return `Impossible de supprimer : ${raison}`;
  });
  protected readonly aRecu = computed(() => this.nbVersements() + this.dons().length > 0);

  /** Il se ferme, ou supprime lui-même son événement : l'événement peut disparaître. */
  private readonly sePrepare = signal(false);
  /**
   * Waits here between the request to close and the departure, and stays null when the panel
   * closes without anything to say.
   */
  private dit: string | null = null;

  constructor() {
    suivreVolet(() => 'v-participation');
    effect(() => {
      // An absent event counts as deleted only once the data is ready and its list has no error;
      // otherwise a slow or failed load would close the panel.
      const disparu = this.g.pret() && !this.g.listes.evenements.erreur() && !this.evt();
      // Untracked, so nothing read while leaving becomes a dependency of this effect.
      if (disparu && !this.sePrepare()) untracked(() => this.partir());
    });
    // Runs until the event is present and, if a payment was requested, writing is allowed. It then
    // destroys itself, so later changes to the event do not reopen a form the person has closed.
    const ouverture = effect(() => {
      // Demandée sans réseau, la saisie s'ouvre à son retour.
      if (!this.evt() || (this.participer() && this.g.lectureSeule())) return;
      // The rights check matters here because opening the form tests only read-only mode, not
      // whether the person is a manager.
      untracked(() => this.participer() && this.g.estGestion && this.saisie.ouvrirForm());
      ouverture.destroy();
    });
  }

  /**
   * A repeated close without a phrase is ignored. One with a phrase still goes through, because
   * the deletion marks the panel as closing before it calls this with its message.
   */
  protected fermer(texte: string | null = null): void {
    if (this.sePrepare() && !texte) return;
    this.sePrepare.set(true);
    this.dit = texte;
    this.volet().fermer();
  }

  /**
   * Marks the panel as closing before emitting, so the effect that watches for a vanished event
   * does not emit a second time.
   */
  protected partir(): void {
    this.sePrepare.set(true);
    this.ferme.emit(this.dit);
  }

  protected dire(texte: string, erreur = false): void {
    if (erreur) this.plateforme.erreur(texte, ERREUR_MS);
    else this.plateforme.succes(texte);
  }

  protected agrandir(image: string): void {
    this.g.afficheGrande.ouvrir(image, this.evt()?.nom);
  }

  /**
   * This first check uses the lists on screen and spares the person a pointless question; the
   * deletion counts again from the server before it writes.
   */
  protected demanderSuppression(): void {
    const evt = this.evt();
    if (!evt || !this.g.estAdmin || this.g.lectureSeule()) return;
    const nom = evt.nom ?? '';
    // Un don de cet événement est peut-être dans la liste qui manque.
    const refus = estConnue(this.g.listes.entrees)
      ? refusSuppression(nom, this.nbVersements(), this.dons().length)
      : 'La liste des dons manque : réessayez dans un instant';
    // Refusals go out as a message, and the confirmation is never opened for them.
    if (refus) return this.dire(refus, true);
    this.confirmation.set({
      titre: `Supprimer « ${nom} » ?`,
      texte:
        "L'événement disparaît du tableau, du calendrier et des rappels des membres. Action irréversible.",
      bouton: 'Supprimer',
      danger: true,
      ok: () => this.supprimer(),
    });
  }

  private async supprimer(): Promise<void> {
    const evt = this.evt();
    // Everything is tested again because rights, connection or the event may have changed while
    // the question was on screen.
    if (!evt || !this.g.estAdmin || this.g.lectureSeule() || this.envoi.enCours()) return;
    const texte = `Événement « ${evt.nom ?? ''} » supprimé`;
    // Set before the write: the event can leave the list before the reply arrives, and the effect
    // would then close the panel without the success phrase.
    this.sePrepare.set(true);
    await this.envoi.faire(async () => {
      // Failures are caught inside the action, so they do not become the shared error that the
      // payment form displays; they are shown as a message instead.
      try {
        await this.suppression.supprimer(evt);
        this.fermer(texte);
      } catch (cause) {
        // Hands control back to the effect: if the event has really gone, the panel now closes by
        // itself; if not, it can be closed normally again.
        this.sePrepare.set(false);
        this.dire(texteErreurAppel(cause, REFUS_EVENEMENT), true);
      }
    });
  }
}
