/*
 * Lets a beneficiary, or someone acting in their place, confirm that a pot was received, with an
 * optional picture as proof. The turn awaiting confirmation is derived from the tontine and the
 * day, and the amount, name and progress all follow from it. `confirmer` sends the turn through
 * the store, then checks the store again before announcing a failure. The attached proof belongs
 * to one turn and is dropped when the turn changes.
 */
import { Component, booleanAttribute, computed, inject, input, linkedSignal } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { TontinesGroupe } from '@commun/donnees/tontines';
import { TempsDeVoir } from '@commun/kit/directives/temps-de-voir';
import type { ImageReduite } from '@commun/kit/images';
import { formatNombre, lireMontant } from '@commun/regles/argent/montants';
import type { Tontine } from '@commun/regles/tontine/enregistrements';
import { deMois, moisEnClair } from '@commun/regles/tontine/mois-tontine';
import { nomBeneficiaire, tourAConfirmer } from '@commun/regles/tontine/tours';
import { collecteDuMois, remisePossible } from '@commun/regles/tontine/versements';
import { heureParJour } from '../../partage/horloges';
import { Plateforme } from '../../plateforme/plateforme';
import { CaptureAvant } from './capture-avant';

const ERREUR_MS = 5_000;

/**
 * La cagnotte qui attend son « J'ai reçu » : le tirage du tour suivant l'attend aussi. Rien quand
 * aucun tour n'attend.
 *
 *   <w-tontine-recu [t]="t" [uid]="uid" [gestion]="true" [repere]="g.repere" [bloque]="…" />
 */
@Component({
  selector: 'w-tontine-recu',
  imports: [CaptureAvant, TempsDeVoir],
  templateUrl: './tontine-recu.html',
  styleUrl: './tontine-recu.css',
})
export class TontineRecu {
  private readonly store = inject(TontinesGroupe);
  private readonly plateforme = inject(Plateforme);
  private readonly jour = heureParJour();
  private readonly action = new ActionEnCours();

  readonly t = input.required<Tontine>();
  readonly uid = input('');
  readonly gestion = input(false, { transform: booleanAttribute });
  readonly bloque = input(false, { transform: booleanAttribute });
  /** Ce qui distingue un membre d'un autre du même nom : un responsable seul le lit. */
  readonly repere = input<(membreId?: string) => string>(() => '');

  protected readonly envoi = this.action.enCours;
  /**
   * Everything else hangs on this turn; when there is none, `nom` is empty and `confirmer` does
   * nothing.
   */
  protected readonly x = computed(() => tourAConfirmer(this.t(), new Date(this.jour())));
  protected readonly etat = computed(() =>
    remisePossible(this.t(), this.x(), new Date(this.jour())),
  );
  /**
   * `||` rather than `??`: a recorded amount that reads as 0 also falls back to the month's
   * collection.
   */
  protected readonly montant = computed(() => {
    const tour = this.x();
    return lireMontant(tour?.remis?.montant) || collecteDuMois(this.t(), null, tour?.mois ?? '');
  });
  protected readonly nom = computed(() => {
    const tour = this.x();
    return tour ? nomBeneficiaire(this.t(), tour) : '';
  });
  /** « : 150 000 sur 200 000 FCFA » */
  protected readonly progres = computed(() => {
    // With nothing expected the text is empty, which avoids « 0 sur 0 ». The no-break space keeps
    // the last figure and its currency on the same line.
    const { collecte, attendu } = this.etat();
    return attendu ? ` : ${formatNombre(collecte)} sur ${formatNombre(attendu)}\u00a0FCFA` : '';
  });
  /**
   * A text key, so that a refreshed tontine object with the same id and month gives an equal value
   * and `capture` is not reset. Another month or another tontine gives a different text and clears
   * it.
   */
  private readonly tour = computed(() => `${this.t().id} ${this.x()?.mois}`);
  // Une preuve ne vaut que pour son tour, et reste quand la tontine change ailleurs.
  protected readonly capture = linkedSignal<string, ImageReduite | null>({
    source: this.tour,
    computation: () => null,
  });

  protected readonly nombre = formatNombre;
  protected readonly moisEnClair = moisEnClair;
  protected readonly deMois = deMois;

  protected async confirmer(): Promise<void> {
    const tour = this.x();
    if (!tour) return;
    // Taken before the wait: once the store has been updated, `x` may point to another turn or to
    // none, and the message would then name the wrong person.
    const [nom, preuve, tontineId] = [this.nom(), this.capture()?.data, this.t().id];
    const sien = tour.membreId === this.uid();
    // The `preuve` key is present only when a picture is attached.
    const envoi = { tontineId, mois: tour.mois, ...(preuve && { preuve }) };
    // The proof is cleared only after `agir` has succeeded, so a failed attempt keeps it for the
    // next try.
    await this.action.faire(async () => {
      await this.store.agir('recu', envoi);
      this.capture.set(null);
      this.plateforme.succes(
        sien ? 'Merci : la remise est confirmée' : `Remise confirmée à la place de ${nom}`,
      );
    }, 'Confirmation impossible : réessayez.');
    const erreur = this.action.erreur();
    // La réponse du serveur s'est perdue, mais la réception est bien notée.
    const note = this.store.tontine(tontineId)?.tours.find(({ mois }) => mois === tour.mois);
    // An error is shown only if the store does not already mark this month as received. The turn
    // is found by its month in the store's current tontine, not in the `tour` read before sending.
    if (erreur && !note?.recu) this.plateforme.erreur(erreur, ERREUR_MS);
  }
}
