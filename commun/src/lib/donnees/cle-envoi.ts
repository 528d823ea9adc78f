import { idAleatoire } from '@commun/regles/argent/ecritures';
import { cyrb53 } from '@commun/regles/hachage';

/**
 * Les clés des envois dont on ne sait pas encore s'ils ont réussi. Un nouvel essai de la même saisie
 * garde la même clé, et le serveur ne la traite qu'une fois ; après un succès, elle en reçoit une neuve.
 */
export class CleEnvoi {
  private readonly cles = new Map<string, string>();

  /** La clé de cette saisie, écrite comme un texte. */
  pour(saisie: string): string {
    const cle = this.cles.get(empreinte(saisie)) ?? idAleatoire();
    this.garder(saisie, cle);
    return cle;
  }

  /** La réponse de cet envoi s'est perdue : le prochain essai reprendra sa clé. */
  garder(saisie: string, cle: string): void {
    this.cles.set(empreinte(saisie), cle);
  }

  /** Cet envoi a reçu sa réponse. */
  repondu(saisie: string): void {
    this.cles.delete(empreinte(saisie));
  }

  /** Ce qui vient de changer permet de refaire la même chose exprès. */
  oublier(): void {
    this.cles.clear();
  }
}

/** Une saisie peut porter un mot de passe : seule son empreinte reste en mémoire. */
const empreinte = (saisie: string): string => `${cyrb53(saisie)}-${cyrb53(saisie, 1)}`;
