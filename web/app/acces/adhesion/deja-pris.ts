import { DestroyRef, inject } from '@angular/core';
import { marquerChampFaux } from '@commun/kit/directives/erreurs-champ';
import { MESSAGE_COMPTE_FERME } from '@commun/regles/acces/invitation';

const PAUSE_MS = 900;

interface Question {
  /** Id du champ. */
  id: string;
  /** Ce qui se lit dessous quand la valeur est prise. */
  message: string;
  /** La valeur à chercher ; vide tant qu'il en manque. `finie` : la personne ne tape plus. */
  cle: (finie: boolean) => string;
  demander: () => Promise<{ pris?: unknown; ferme?: unknown }>;
}

/** Dit, pendant la frappe, que cette valeur a déjà un compte dans le groupe. */
export class DejaPris {
  private readonly question: Question;
  private vu = '';
  private pris = '';
  /** Pourquoi cette valeur ne s'inscrit pas. */
  message = '';
  private pause: ReturnType<typeof setTimeout> | undefined;

  constructor(question: Question) {
    this.question = question;
    inject(DestroyRef).onDestroy(() => this.arreter());
  }

  surveiller(finie: boolean): void {
    this.arreter();
    const cle = this.question.cle(finie);
    if (cle) void this.verifier(cle);
    else if (!finie) this.pause = setTimeout(() => this.surveiller(true), PAUSE_MS);
  }

  arreter(): void {
    clearTimeout(this.pause);
  }

  /** Le champ contient une valeur que le serveur a dite prise. */
  estPris(): boolean {
    return !!this.pris && this.pris === this.question.cle(true);
  }

  private async verifier(cle: string): Promise<void> {
    if (cle === this.pris) {
      const champ = document.getElementById(this.question.id);
      if (!champ?.classList.contains('w-champ-faux')) this.marquer();
    } else if (cle !== this.vu) {
      this.vu = cle;
      try {
        const { pris, ferme } = await this.question.demander();
        if (pris !== true) return;
        this.pris = cle;
        this.message = ferme === true ? MESSAGE_COMPTE_FERME : this.question.message;
        if (this.estPris()) this.marquer();
      } catch {
        // La même valeur sera redemandée à la prochaine occasion.
        this.vu = '';
      }
    }
  }

  private marquer(): void {
    // Le formulaire a pu laisser sa place : rien n'est alors marqué.
    marquerChampFaux(this.question.id, this.message);
  }
}
