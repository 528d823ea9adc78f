/*
 * Shows a request to add participants to a tontine and sends the person's yes or no. What is
 * displayed derives from the t input, with a minute clock added where time matters, so the state
 * can change without new data. A vote is not written into local state: it goes through the store,
 * and what the store then holds helps decide whether a failure is worth announcing.
 */
import { Component, booleanAttribute, computed, inject, input, output } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { TontinesGroupe } from '@commun/donnees/tontines';
import { jourEtMois } from '@commun/regles/mois/dates-fr';
import type { Tontine } from '@commun/regles/tontine/enregistrements';
import { decompteVote, doitVoter, etatDemande } from '@commun/regles/tontine/votes';
import { heureParMinute } from '../../partage/horloges';
import { Plateforme } from '../../plateforme/plateforme';

const ERREUR_MS = 5_000;
/** Au-delà, un vote sans majorité a expiré. */
const JOURS = 7;

/**
 * Just the two outcomes that settle the vote have their own sentence; for another statut, voter
 * falls back to the plain 'Réponse enregistrée'.
 */
const REPONSES: Readonly<Record<string, string>> = {
  acceptee: "Réponse enregistrée : la majorité accepte l'ajout",
  refusee: "Réponse enregistrée : la majorité refuse l'ajout",
};

/**
 * L'ajout de participants à une tontine commencée : le vote, puis son issue. Sans demande, rien.
 *
 *   <w-vote-tontine [t]="t" [uid]="uid" [gestion]="true" [peutAppliquer]="…" (modifier)="…" />
 *
 * `modifier` : il veut ajouter les membres acceptés, dans le formulaire de la tontine.
 */
@Component({
  selector: 'w-vote-tontine',
  templateUrl: './vote-tontine.html',
  styleUrl: './vote-tontine.css',
})
export class VoteTontine {
  private readonly store = inject(TontinesGroupe);
  private readonly plateforme = inject(Plateforme);
  private readonly minute = heureParMinute();
  private readonly action = new ActionEnCours();

  readonly t = input.required<Tontine>();
  readonly uid = input('');
  /**
   * booleanAttribute lets a bare attribute count as true, while the string 'false' stays false.
   */
  readonly peutAppliquer = input(false, { transform: booleanAttribute });
  readonly gestion = input(false, { transform: booleanAttribute });
  readonly modifier = output<void>();

  protected readonly jours = JOURS;
  protected readonly envoi = this.action.enCours;
  protected readonly d = computed(() => this.t().demande ?? null);
  /**
   * Reading minute() here makes the state recompute as time passes, so an expiry shows even if the
   * request itself does not change.
   */
  protected readonly statut = computed(() => etatDemande(this.d(), this.minute()));
  protected readonly c = computed(() => decompteVote(this.d()));
  private readonly nouveaux = computed(() => this.d()?.nouveaux ?? []);
  protected readonly plusieurs = computed(() => this.nouveaux().length > 1);
  /**
   * Names come from the request itself, and a missing or empty one becomes 'Membre': ids c and d
   * with a name for c alone, say Awa, give "Awa, Membre".
   */
  protected readonly noms = computed(() =>
    this.nouveaux()
      .map((id) => this.d()?.noms?.[id] || 'Membre')
      .join(', '),
  );
  protected readonly aVoter = computed(() => doitVoter(this.t(), this.uid(), this.minute()));
  protected readonly monVote = computed(() => this.d()?.votes?.[this.uid()]);
  /**
   * Empty when the request has no expireMs, so the template gets a string in either case.
   */
  protected readonly fin = computed(() => {
    const ms = this.d()?.expireMs;
    return ms ? jourEtMois(new Date(ms)) : '';
  });

  /**
   * A percentage of decompteVote's total: 2 votes out of 5 give 40. A total of 0 gives 0 rather
   * than the NaN of 0 / 0.
   */
  protected part(voix: number): number {
    const { total } = this.c();
    return total ? (100 * voix) / total : 0;
  }

  protected async voter(choix: 'oui' | 'non'): Promise<void> {
    // Taken before the wait, so that the check after it concerns the tontine voted on even if the
    // input has changed meanwhile.
    const tontineId = this.t().id;
    await this.action.faire(async () => {
      const { statut } = await this.store.agir('voter', { tontineId, choix });
      this.plateforme.succes(REPONSES[statut] ?? 'Réponse enregistrée');
    }, 'Réponse impossible : réessayez.');
    const erreur = this.action.erreur();
    // La réponse du serveur s'est perdue, mais sa voix est bien comptée.
    const comptee = this.store.tontine(tontineId)?.demande?.votes?.[this.uid()] === choix;
    // An error is shown if the store does not hold this same choice for the person. If the call
    // fails but votes[uid] already reads 'oui' after a 'oui', nothing is said.
    if (erreur && !comptee) this.plateforme.erreur(erreur, ERREUR_MS);
  }
}
