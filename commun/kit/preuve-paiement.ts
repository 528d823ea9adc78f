import {
  Component,
  booleanAttribute,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  output,
  signal,
  untracked,
} from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { dateHeure } from '@commun/regles/mois/dates-fr';
import { erreurImagePreuve, tailleLisible } from '@commun/regles/argent/preuve';
import { heureJuste } from '@commun/regles/mois/heure-juste';
import { Icone } from './icone';
import { type ImageReduite, reduireImage } from './images';

/** Ce que le paiement règle. */
export type ObjetPaiement = 'cotisation' | 'evenement' | 'tontine';

const VALIDE: Readonly<Record<ObjetPaiement, string>> = {
  cotisation: 'vos mois',
  evenement: 'votre versement',
  tontine: 'votre versement',
};
const ENSUITE: Readonly<Record<ObjetPaiement, string>> = {
  cotisation: 'vos mois sont marqués payés',
  evenement: "votre versement est ajouté à l'événement",
  tontine: 'votre versement est ajouté à la tontine',
};

/** Joindre la capture d'un paiement que le trésorier doit valider. */
@Component({
  selector: 'w-preuve-paiement',
  imports: [Icone],
  templateUrl: './preuve-paiement.html',
  styleUrl: './preuve-paiement.css',
})
export class PreuvePaiement {
  readonly paiementId = input.required<string>();
  /** Accès au paiement, pour qui n'a pas de session. */
  readonly jeton = input<string | null>();
  /** Heure d'une preuve déjà envoyée, en millisecondes. */
  readonly deja = input<number | null>();
  readonly pour = input.required<ObjetPaiement>();
  /** Au milieu d'un bloc qui dit déjà de quel paiement il s'agit. */
  readonly bref = input(false, { transform: booleanAttribute });
  /** Une image déjà choisie ailleurs, prise aussitôt. */
  readonly fichier = input<File | null>();
  /** Heure de la preuve qui vient de partir. */
  readonly envoye = output<number>();

  // Une capture ne vaut que pour son paiement.
  protected readonly apercu = linkedSignal<string, ImageReduite | null>({
    source: this.paiementId,
    computation: () => null,
  });
  private readonly envoyeIci = linkedSignal<string, number | null>({
    source: this.paiementId,
    computation: () => null,
  });
  protected readonly lecture = signal(false);
  private readonly depot = new ActionEnCours();
  protected readonly envoi = this.depot.enCours;
  protected readonly erreur = this.depot.erreur;

  protected readonly envoyeLe = computed(() => this.envoyeIci() ?? this.deja() ?? null);
  protected readonly aide = computed(() => {
    const le = this.envoyeLe();
    return le === null
      ? `Une capture d'écran du reçu Wave : votre trésorier valide ${VALIDE[this.pour()]} plus vite.`
      : `Le ${dateHeure(le)} — votre trésorier la compare à ses comptes, puis ${ENSUITE[this.pour()]}.`;
  });
  protected readonly poids = tailleLisible;
  protected readonly quand = dateHeure;

  private readonly serveur = inject(FonctionsServeur);
  private derniereLecture = 0;

  constructor() {
    effect(() => {
      const fichier = this.fichier();
      if (fichier) void this.charger(fichier);
    });
  }

  protected choisir(champ: HTMLInputElement): void {
    const fichier = champ.files?.[0];
    // Vidé, le champ signale aussi le même fichier choisi une seconde fois.
    champ.value = '';
    if (fichier) void this.charger(fichier);
  }

  protected annuler(): void {
    this.apercu.set(null);
    this.erreur.set('');
  }

  protected async envoyer(): Promise<void> {
    const apercu = this.apercu();
    if (!apercu) return;
    const paiementId = this.paiementId();
    const jeton = this.jeton();
    const preuve = { paiementId, image: apercu.data, ...(jeton ? { jeton } : {}) };
    await this.depot.faire(async () => {
      const recue = await this.serveur.agir('paiement', 'preuve', preuve, {
        garderSession: true,
      });
      const le = recue.le ?? heureJuste();
      if (this.paiementId() === paiementId) this.envoyeIci.set(le);
      if (this.apercu() === apercu) this.apercu.set(null);
      this.envoye.emit(le);
    });
  }

  private async charger(fichier: File): Promise<void> {
    const lecture = ++this.derniereLecture;
    const paiementId = untracked(this.paiementId);
    const refus = erreurImagePreuve(fichier.type, fichier.size);
    this.erreur.set(refus ?? '');
    this.lecture.set(!refus);
    if (refus) return;
    try {
      const reduite = await reduireImage(fichier);
      if (lecture !== this.derniereLecture) return;
      // L'écran a pu passer à un autre paiement pendant la réduction.
      if (this.paiementId() === paiementId) this.apercu.set(reduite);
    } catch (erreur) {
      if (lecture !== this.derniereLecture) return;
      this.erreur.set((erreur instanceof Error && erreur.message) || 'Image illisible.');
    } finally {
      if (lecture === this.derniereLecture) this.lecture.set(false);
    }
  }
}
