/*
 * Lists the events whose announcement is still due and lets a manager call one off. The list is
 * derived from the group's events, keeping those that pass both the announcement rule and the date
 * check, while a one-second clock drives the countdowns. A cancellation runs through the shared
 * ActionEnCours under the event's id and ends in a message from the platform.
 */
import { Component, computed, inject, output } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { horloge } from '@commun/kit/horloge';
import type { Evenement } from '@commun/regles/enregistrements';
import { aDateValide, annoncePrevue, decompteAnnonce } from '@commun/regles/evenements/evenements';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { Plateforme } from '../../plateforme/plateforme';
import { AnnoncesEvenements } from '../annonces-evenements';

const ERREUR_MS = 5_000;
const REFUS = { 'permission-denied': 'Action refusée', autre: 'Opération impossible' };

/** Les annonces qui vont partir : les devancer, les retenir, ou corriger ce qu'elles diront. */
@Component({
  selector: 'w-annonces-prevues',
  templateUrl: './annonces-prevues.html',
  styleUrl: './annonces-prevues.css',
})
export class AnnoncesPrevues {
  readonly modifier = output<string>();

  protected readonly g = inject(EspaceGestion);
  protected readonly annonces = inject(AnnoncesEvenements);
  private readonly plateforme = inject(Plateforme);
  private readonly ms = horloge(1_000);
  protected readonly annulation = new ActionEnCours((erreur) =>
    this.plateforme.erreur(erreur, ERREUR_MS),
  );

  protected readonly prevues = computed(() =>
    dejaLa(this.g.evenements()).filter((e) => annoncePrevue(e) && aDateValide(e)),
  );

  protected compte(evenement: Evenement): string {
    // Reading the clock signal here is what makes a displayed countdown refresh as the second
    // changes.
    return decompteAnnonce(evenement, this.ms());
  }

  protected async annuler(evenement: Evenement): Promise<void> {
    const { id, nom } = evenement;
    // Without management rights, or in a read-only space, the call ends silently before any
    // request.
    if (!this.g.estGestion || this.g.lectureSeule()) return;
    const action = async () => {
      // The sending may win the race: 'envoyee' means the announcement has already left, so the
      // person is told so instead of reading a success.
      if ((await this.annonces.annuler(evenement)) === 'envoyee') {
        this.plateforme.erreur(`L'annonce de « ${nom} » vient de partir`, ERREUR_MS);
        return;
      }
      this.plateforme.succes(`L'annonce de « ${nom} » ne sera pas envoyée`);
    };
    await this.annulation.faire(action, REFUS, id);
  }
}
