import { idAleatoire } from '@commun/regles/argent/ecritures';

/**
 * La clé d'un envoi d'argent. Un nouvel essai de la même saisie garde la même clé, et le serveur
 * ne l'enregistre qu'une fois ; une autre saisie, ou la suivante après un succès, en reçoit une neuve.
 */
export class CleEnvoi {
  private saisie: string | null = null;
  private id = '';

  /** La clé de cette saisie, écrite comme un texte. */
  pour(saisie: string): string {
    if (saisie !== this.saisie) {
      this.saisie = saisie;
      this.id = idAleatoire();
    }
    return this.id;
  }

  /** À appeler quand l'envoi a réussi. */
  reussi(): void {
    this.saisie = null;
  }
}
